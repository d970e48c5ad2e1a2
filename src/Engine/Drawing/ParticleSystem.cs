using System.Numerics;

namespace Engine;

public enum ParticleSource
{
    Point,

    /// <summary>
    /// From a disc of <see cref="ParticleSystem.SourceSize"/> upwards along the object's forward axis, spread by an angle.
    /// </summary>
    Cone,
    Sphere,
    Box,
}

public enum ParticleFacing
{
    Camera,

    /// <summary>Lies in the object's ground plane, with the top of its texture ahead: rings, footprints, the sweep of a blade.</summary>
    Flat,

    /// <summary>Faces the camera, with the top of its texture where it is going: sparks and rain.</summary>
    Velocity,
}

/// <summary>Emits, moves and draws billboard particles.</summary>
/// <remarks>
/// Lists "over life" and "over time" hold values at even distances, the first for the beginning and the last for the end. Ranges are
/// pairs of minimum and maximum. Play and stop reach the systems below the object too.
/// </remarks>
public sealed partial class ParticleSystem : Renderer
{
    public bool PlaysByItself { get; set; } = true;

    public bool Loop { get; set; } = true;

    /// <summary>Seconds for which it emits, or after which it starts over.</summary>
    public float Length { get; set; } = 5;

    /// <summary>Seconds between the play call and the first particle.</summary>
    public float Delay { get; set; }

    public Vector2 Life { get; set; } = new(1, 1);

    public Vector2 Speed { get; set; } = new(1, 1);

    public Vector2 Size { get; set; } = new(0.2f, 0.2f);

    /// <summary>A particle's height, as a multiple of its size.</summary>
    public float Stretch { get; set; } = 1;

    public ParticleFacing Facing { get; set; }

    /// <summary>Draws them that much nearer to the camera, so that a flash isn't hidden by the body that it lies in.</summary>
    public float DepthOffset { get; set; }

    /// <summary>Degrees at the start.</summary>
    public Vector2 StartRotation { get; set; }

    /// <summary>Degrees a second.</summary>
    public Vector2 RotationSpeed { get; set; }

    public Color StartColor { get; set; } = Color.White;

    /// <summary>Units a second squared, downwards.</summary>
    public float Gravity { get; set; }

    /// <summary>Slows particles down: without gravity, each comes to rest after its speed divided by this.</summary>
    public float Drag { get; set; }

    /// <summary>Particles a second.</summary>
    public float Rate { get; set; } = 10;

    /// <summary>Takes the place of <see cref="Rate"/> when it holds values.</summary>
    public float[] RateOverTime { get; set; } = [];

    /// <summary>Seconds after the start, and how many at once.</summary>
    public Vector2[] Bursts { get; set; } = [];

    public ParticleSource Source { get; set; }

    /// <summary>Full size of a box; of spheres and discs, x is the radius.</summary>
    public Vector3 SourceSize { get; set; } = Vector3.One;

    /// <summary>Of a cone, in degrees from its middle.</summary>
    public float SourceAngle { get; set; } = 25;

    public Color[] ColorOverLife { get; set; } = [];

    public float[] SizeOverLife { get; set; } = [];

    /// <summary>The texture may hold several frames, played once over the life of a particle, the upper row first.</summary>
    public int FrameColumns { get; set; } = 1;

    public int FrameRows { get; set; } = 1;

    /// <summary>Particles move along with the object.</summary>
    public bool LocalSpace { get; set; } = true;

    public int MaxCount { get; set; } = 1000;

    public float SimulationSpeed { get; set; } = 1;

    /// <summary>All lengths follow the scale of the parents too, not just the object's own.</summary>
    public bool ScalesWithHierarchy { get; set; }

    public int Count => _count;

    /// <summary>Emits, or waits for its delay to do so.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>From the play call until the last particle of the system and of those below it is gone.</summary>
    public bool IsAlive
    {
        get
        {
            if (IsDestroyed || !IsActiveAndEnabled)
                return false;
            return IsPlaying || _count > 0 || AnyBelow(Transform, static system => system.IsPlaying || system._count > 0);
        }
    }

    /// <summary>Starts over when it had ended or was stopped.</summary>
    public void Play()
    {
        StartHere();
        AnyBelow(Transform, static system =>
        {
            system.StartHere();
            return false;
        });
    }

    /// <summary>Stops emitting; existing particles live on unless they are to be cleared.</summary>
    public void Stop(bool clear = false)
    {
        StopHere(clear);
        if (clear)
            AnyBelow(Transform, static system => system.StopHere(true));
        else
            AnyBelow(Transform, static system => system.StopHere(false));
    }

    protected internal override void OnEnabled()
    {
        if (PlaysByItself)
            StartHere();
    }

    protected internal override void OnDisabled() => StopHere(true);

    private void StartHere()
    {
        if (IsPlaying)
            return;
        IsPlaying = true;
        _time = -Delay;
        _owed = 0;
    }

    /// <summary>Answers false, so that a walk over all systems goes on.</summary>
    private bool StopHere(bool clear)
    {
        IsPlaying = false;
        if (clear)
            _count = 0;
        return false;
    }

    private static bool AnyBelow(Transform node, Func<ParticleSystem, bool> test)
    {
        for (int i = 0; i < node.ChildCount; i++)
        {
            Transform child = node.GetChild(i);
            if (child.SceneObject.IsActiveInHierarchy && child.GetComponent<ParticleSystem>() is { Enabled: true } system && test(system))
                return true;
            if (AnyBelow(child, test))
                return true;
        }

        return false;
    }
}
