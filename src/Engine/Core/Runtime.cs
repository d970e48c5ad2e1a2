namespace Engine;

public sealed class RuntimeOptions
{
    /// <summary>Without a window everything but the drawing runs the same.</summary>
    public bool Window { get; init; }

    public string Title { get; init; } = "";

    public int Width { get; init; } = 1334;

    public int Height { get; init; } = 750;

    /// <summary>Uses OpenGL ES 3.0, the OpenGL of phones.</summary>
    public bool Embedded { get; init; }

    /// <summary>Whether to treat the driver as one that draws on the CPU; null goes by its name. Tests take both paths with it.</summary>
    public bool? SoftwareDriver { get; init; }

    /// <summary>Takes the paths and habits of another kind of device; null: those of this machine.</summary>
    public DevicePlatform? Platform { get; init; }

    /// <summary>Shows what each frame costs as a line on the screen.</summary>
    public bool ShowCounters { get; init; }

    /// <summary>Start with a clock that only moves by <see cref="Clock.ManualStep"/>.</summary>
    public float? ManualStep { get; init; }

    /// <summary>Decodes assets on the main thread and without a time limit, so that a load always takes the same frames.</summary>
    public bool LoadsInline { get; init; }

    /// <summary>Where stored settings, caches and logs go; null keeps them in a temporary folder of this run.</summary>
    public string? DataFolder { get; init; }

    public string? ReadOnlyDataFolder { get; init; }

    /// <summary>Where downloads go; null is ".Cache" beside the program, for all who start it.</summary>
    public string? CacheFolder { get; init; }

    /// <summary>Assemblies whose components JSON templates may name, besides the engine's own.</summary>
    public IReadOnlyList<System.Reflection.Assembly> ComponentAssemblies { get; init; } = [];
}

/// <summary>One running engine: it owns the clock and every service. Tests make a fresh one each.</summary>
public sealed partial class Runtime : IDisposable
{
    private static readonly TimeSpan s_longestGoodbye = TimeSpan.FromSeconds(10);
    private static Runtime? s_current;
    private readonly FramePacer _pacer;
    private bool _isRunning;

    public Runtime(RuntimeOptions? options = null)
    {
        Options = options ?? new RuntimeOptions();
        Folders = new Folders(Options);
        s_current = this;
        Clock.ManualStep = Options.ManualStep;
        Settings = new StoredSettings(Folders);
        Device = new Device(Settings, Options.Platform);
        _pacer = new FramePacer(Clock);
        Routines = new Routines(Clock);
        RepeatedCalls = new RepeatedCalls(Clock);
        Tweens = new Tweens(Clock);
        Scenes = new Scenes();
        var standIn = new DeviceStandIn(this);
        Bridge = standIn;
        Post(() => standIn.ReportStart(this));
        if (!Options.Window)
            return;
        OpenWindow();
        OpenSoundDevice();
    }

    public static Runtime Current => s_current ?? throw new InvalidOperationException("No Runtime was started.");

    public static bool IsRunning => s_current is not null;

    public RuntimeOptions Options { get; }

    public Clock Clock { get; } = new();

    public Log Log { get; } = new();

    public Scenes Scenes { get; }

    public StoredSettings Settings { get; }

    public Folders Folders { get; }

    public Device Device { get; }

    public RandomSource Random { get; } = new();

    public bool IsQuitting { get; private set; }

    internal Routines Routines { get; }

    internal RepeatedCalls RepeatedCalls { get; }

    internal Tweens Tweens { get; }

    /// <summary>Frames until somebody quits.</summary>
    public void Run()
    {
        _isRunning = true;
        while (!IsQuitting)
            Frame();
        _isRunning = false;
    }

    /// <summary>The present frame is the last one.</summary>
    public void Quit() => IsQuitting = true;

    /// <summary>Runs the "quit" hooks and ends every object.</summary>
    public void Dispose()
    {
        if (s_current != this)
            return;
        Scenes.RunOnAll(Hook.Quit);
        Scenes.EndAll();
        Find<BackgroundJobs>()?.WaitForAll(s_longestGoodbye);
        EndState();
        Assets.CloseAll();
        Settings.Write();
        Folders.RemoveThoseOfThisRun();
        Microphone.Dispose();
        Sound.Dispose();
        CloseWindow();
        s_current = null;
    }
}
