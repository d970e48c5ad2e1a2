using System.Diagnostics;

namespace Engine;

/// <summary>Time of the present frame. Constant within a frame; a test sets it through <see cref="ManualStep"/>.</summary>
public sealed class Clock
{
    /// <summary>A stall of the machine does not throw things about.</summary>
    private const double LongestStep = 0.33;

    private readonly long _started = Stopwatch.GetTimestamp();
    private readonly float[] _lastSteps = new float[10];
    private double _unscaledTime;
    private double _levelLoadedAt;

    /// <summary>Seconds of game time since the start.</summary>
    public double Time { get; private set; }

    /// <summary>The same for shaders. It begins anew each hour, since their numbers would be too coarse after some days.</summary>
    public float ShaderTime => (float)(Time % 3600);

    /// <summary>Game time of this frame's step.</summary>
    public float DeltaTime { get; private set; }

    public float UnscaledDeltaTime { get; private set; }

    /// <summary>The mean of the last ten steps.</summary>
    public float SmoothDeltaTime { get; private set; }

    /// <summary>Seconds since the start, not scaled, read at this moment.</summary>
    public double RealTime => ManualStep is null ? Stopwatch.GetElapsedTime(_started).TotalSeconds : _unscaledTime;

    /// <summary>From 0 to 100. Anything else would spoil <see cref="Time"/> for the rest of the run.</summary>
    public float TimeScale { get; set => field = float.IsNaN(value) ? 1 : Math.Clamp(value, 0, 100); } = 1;

    public double TimeSinceLevelLoad => Time - _levelLoadedAt;

    public long FrameCount { get; private set; }

    /// <summary>Frames a second; 0 is that of the display.</summary>
    public int TargetFrameRate { get; set; }

    public DateTime Now => UtcNow.ToLocalTime();

    /// <summary>Follows the machine's clock; with <see cref="ManualStep"/> it goes on from what it was set to.</summary>
    public DateTime UtcNow { get; set; } = DateTime.UtcNow;

    /// <summary>When set, every frame takes exactly this many seconds and nothing reads the machine's clock.</summary>
    public float? ManualStep { get; set; }

    /// <summary>Milliseconds of the wall clock, for budgets inside a frame.</summary>
    public static double WallMilliseconds => Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;

    /// <summary>The fine clock that budgets of game work read. A test puts its own in place of the wall clock.</summary>
    public double BudgetMilliseconds => BudgetClock?.Invoke() ?? WallMilliseconds;

    public Func<double>? BudgetClock { get; set; }

    internal void Read()
    {
        double step = ManualStep ?? Math.Max(0, RealTime - _unscaledTime);
        _unscaledTime += step;
        UtcNow = ManualStep is null ? DateTime.UtcNow : UtcNow.AddSeconds(step);

        double scaled = TimeScale * (ManualStep is null ? Math.Min(step, LongestStep) : step);
        Time += scaled;
        UnscaledDeltaTime = (float)step;
        DeltaTime = (float)scaled;

        _lastSteps[FrameCount % _lastSteps.Length] = DeltaTime;
        FrameCount++;
        float sum = 0;
        foreach (float one in _lastSteps)
            sum += one;
        SmoothDeltaTime = sum / Math.Min(FrameCount, _lastSteps.Length);
    }

    internal void LevelLoaded() => _levelLoadedAt = Time;
}
