/*
 * Drives the plot camera over time: it moves, turns or shakes it, or glides it back to the game's
 * view. Firing keeps the camera's transform and its placement at that moment. Each update then
 * computes the view afresh from that start and the event's progress, so nothing adds up from frame
 * to frame. A subclass that reads parameters does so after the base OnFire, which sets the
 * duration and start that Place relies on.
 */
using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>Moves the plot camera from where it stands at firing. It ends early when the view is handed back to the game.</summary>
public abstract class PlotEventCamera : PlotEventTimed
{
    private protected Transform View { get; private set; } = null!;

    private protected Vector3 StartPosition { get; private set; }

    private protected Quaternion StartRotation { get; private set; }

    private protected virtual bool IsInCharge => manager.CanControlCamera();

    public override void OnFire()
    {
        base.OnFire();
        View = manager.GetCamera()?.Transform ?? throw new InvalidOperationException($"Plot {manager.playingId} has no camera");
        (StartPosition, StartRotation) = (View.Position, View.Rotation);
    }

    public override void OnUpdate()
    {
        // Progress is clamped to 1, so the last update sets the exact end value before the event
        // finishes.
        if (IsInCharge)
            Place(Progress);
        if (!IsInCharge || IsOver)
            Finish();
    }

    private protected abstract void Place(float progress);
}

public sealed class PlotEventCameraMove : PlotEventCamera
{
    private Vector3 _target;

    public override void OnFire()
    {
        base.OnFire();
        _target = event_data.GetVector("pos");
        // Points the tile streaming at the destination once, ahead of the camera. From the next
        // update on, Place points it at the camera itself.
        StreamTilesAround(_target);
    }

    public override void OnRelease() => Place(1);

    private protected override void Place(float progress)
    {
        View.Position = Vector3.Lerp(StartPosition, _target, progress);
        StreamTilesAround(View.Position);
    }
}

public sealed class PlotEventCameraRotate : PlotEventCamera
{
    private Quaternion _target;

    public override void OnFire()
    {
        base.OnFire();
        _target = ReadRotation("rot");
    }

    private protected override void Place(float progress) => View.Rotation = Quaternion.Slerp(StartRotation, _target, progress);
}

/// <summary>With a time of 0 it is a cut: the camera is there before the next event fires.</summary>
public sealed class PlotEventCameraMoveAndRotate : PlotEventCamera
{
    private Vector3 _position;
    private Quaternion _rotation;

    public override void OnFire()
    {
        base.OnFire();
        (_position, _rotation) = (event_data.GetVector("pos"), ReadRotation("rot"));
        // OnUpdate first runs a frame after firing, too late for a cut, so it is placed and
        // finished here.
        if (Duration != 0)
            return;
        Place(1);
        Finish();
    }

    public override void OnRelease() => Place(1);

    private protected override void Place(float progress)
    {
        View.Position = Vector3.Lerp(StartPosition, _position, progress);
        View.Rotation = Quaternion.Slerp(StartRotation, _rotation, progress);
        StreamTilesAround(View.Position);
    }
}

/// <summary>Shakes along a direction, less and less.</summary>
public sealed class PlotEventCameraShock : PlotEventCamera
{
    private Vector3 _swing;
    private float _frequency;

    public override void OnFire()
    {
        base.OnFire();
        (_swing, _frequency) = (ReadDirection("dir") * event_data.GetFloat("amp"), event_data.GetFloat("freq"));
    }

    /// <summary>
    /// The swing is a sine that shrinks in step with progress. With freq 5 and time 2, at 0.05 s
    /// the sine is at its peak of 1 and the factor is 0.975. At progress 1 the factor is 0, which
    /// leaves the camera exactly at its start position.
    /// </summary>
    private protected override void Place(float progress) =>
        View.Position = StartPosition + (_swing * MathF.Sin(Elapsed * _frequency * MathF.Tau) * (1 - progress));
}

/// <summary>Glides to the game's camera, wherever that goes meanwhile. A later camera event cuts it off.</summary>
public sealed class PlotEventCameraRelease : PlotEventCamera
{
    private protected override bool IsInCharge => !manager.CanControlCamera();

    /// <summary>
    /// Completes on destruction rather than in OnUpdate, so that it happens whichever way the event
    /// ends.
    /// </summary>
    protected override void OnDestroyed() => event_data.Complete();

    private protected override void Place(float progress)
    {
        View.Position = Vector3.Lerp(StartPosition, manager.GetDefaultCameraPos(), progress);
        View.Rotation = Quaternion.Slerp(StartRotation, manager.GetDefaultCameraRot(), progress);
    }
}
