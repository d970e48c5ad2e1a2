namespace Engine;

/// <summary>Time of the present frame. Constant within a frame; a test sets it through <see cref="ManualStep"/>.</summary>
public sealed class Clock
{
    /// <summary>Seconds of game time since the start.</summary>
    public double Time { get; internal set; }

    /// <summary>Game time of this frame's step.</summary>
    public float DeltaTime { get; internal set; }

    public float UnscaledDeltaTime { get; internal set; }

    /// <summary>The mean of the last ten steps.</summary>
    public float SmoothDeltaTime { get; internal set; }

    /// <summary>Seconds since the start, not scaled, read at this moment.</summary>
    public double RealTime { get; internal set; }

    public float TimeScale { get; set; } = 1;

    public double TimeSinceLevelLoad { get; internal set; }

    public long FrameCount { get; internal set; }

    /// <summary>Frames a second; 0 is that of the display.</summary>
    public int TargetFrameRate { get; set; }

    public DateTime Now => UtcNow.ToLocalTime();

    public DateTime UtcNow { get; internal set; } = DateTime.UtcNow;

    /// <summary>When set, every frame takes exactly this many seconds and nothing reads the machine's clock.</summary>
    public float? ManualStep { get; set; }

    /// <summary>Milliseconds of the wall clock, for budgets inside a frame.</summary>
    public static double WallMilliseconds => Environment.TickCount64;
}
