using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

/// <summary>A fired event, on a child object of the manager. It ends by destroying that object, or stays until the plot ends.</summary>
public abstract class PlotEventBase : Component
{
    /// <summary>Real seconds after which no event waits any longer for a model, a walk or a turn.</summary>
    public const float MaxWaitSeconds = 60;

    public PlotManager manager = null!;
    public PlotEvent event_data = null!;

    private readonly double _firedAt = Runtime.Current.Clock.RealTime;

    private protected bool HasWaitedTooLong => Runtime.Current.Clock.RealTime - _firedAt >= MaxWaitSeconds;

    /// <summary>The plot ends: leaves the world as the event's end would have. One not yet due is fired first.</summary>
    public virtual void OnRelease() { }

    public virtual void OnFire() { }

    /// <summary>In every frame from the one after firing.</summary>
    public virtual void OnUpdate() { }

    private protected static void StreamTilesAround(Vector3 place) => Managers.Tiles.SetPosition(place.X, place.Z);

    private protected void Finish() => Destroy(SceneObject);

    /// <summary>"rot" reads the Euler angles rot_x, rot_y and rot_z.</summary>
    private protected Quaternion ReadRotation(string name) => Quaternion.Euler(event_data.GetVector(name));

    /// <summary>The forward axis, turned by those angles.</summary>
    private protected Vector3 ReadDirection(string name) => Vector3.Transform(Vector3.UnitZ, ReadRotation(name));

    /// <summary>A speed of 0 would never end.</summary>
    private protected float ReadSpeed() => event_data.GetFloat("speed") is > 0 and var speed ? speed : 1;
}

/// <summary>An event that lasts for its parameter "time", counted from when it was due.</summary>
public abstract class PlotEventTimed : PlotEventBase
{
    private protected float Duration { get; private set; }

    private protected float StartTime { get; set; }

    private protected float Elapsed => manager.GetTime() - StartTime;

    /// <summary>From 0 to 1. Without a duration it is 1 at once.</summary>
    private protected float Progress => Duration > 0 ? Math.Clamp(Elapsed / Duration, 0, 1) : 1;

    private protected bool IsOver => Progress >= 1;

    /// <summary>For events that have an end of their own, and that the duration only cuts short.</summary>
    private protected bool IsCutShort => Duration > 0 && IsOver;

    public override void OnFire() => (Duration, StartTime) = (event_data.GetFloat("time"), event_data.GetTime());
}
