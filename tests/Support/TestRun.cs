using System.Diagnostics;
using Engine;

namespace Corelay.TestSupport;

/// <summary>An engine without a window, on a clock that only the test moves, with seeded chance and all that it logs.</summary>
public class TestRun : IDisposable
{
    /// <summary>The client's built-in files and components are known, but nothing of it has started.</summary>
    public TestRun(float secondsPerFrame = 0.1f) : this(() => new Runtime(Options(secondsPerFrame))) =>
        Runtime.Assets.AddBuiltIn(typeof(GameClient).Assembly);

    public TestRun(Func<Runtime> start)
    {
        StaticSwitches.PutBack();
        Runtime = start();
        Runtime.Random.Seed(1);
        Runtime.Log.Written += Entries.Add;
    }

    public Runtime Runtime { get; }

    public List<LogEntry> Entries { get; } = [];

    public IEnumerable<string> Errors => Entries.Where(e => e.Kind >= LogKind.Error).Select(e => e.Text);

    /// <summary>Raised after every frame.</summary>
    public event Action? Stepped;

    public void Frames(int count)
    {
        for (; count > 0; count--)
        {
            Runtime.Frame();
            Stepped?.Invoke();
        }
    }

    /// <summary>Runs frames until so many seconds of unscaled time have passed.</summary>
    public void Advance(float seconds) => Frames((int)MathF.Ceiling((seconds / Runtime.Clock.ManualStep!.Value) - 0.001f));

    public virtual void Until(Func<bool> isSo) => UntilInRealTime(isSo);

    /// <summary>Runs frames until it is so. Work of other threads gets the time it needs.</summary>
    public void UntilInRealTime(Func<bool> isSo)
    {
        var time = Stopwatch.StartNew();
        while (!isSo())
        {
            if (time.Elapsed > Waiting.Limit)
                throw WaitedTooLong();
            Frames(1);
            Thread.Sleep(1);
        }
    }

    public virtual void Dispose()
    {
        Runtime.Dispose();
        StaticSwitches.PutBack();
    }

    protected static RuntimeOptions Options(float secondsPerFrame, bool loadsInline = false) =>
        new() { ManualStep = secondsPerFrame, LoadsInline = loadsInline, ComponentAssemblies = [typeof(GameClient).Assembly] };

    protected TimeoutException WaitedTooLong() =>
        new($"Waited too long. The log ends:\n{string.Join('\n', Entries.TakeLast(40).Select(e => e.Text))}");
}
