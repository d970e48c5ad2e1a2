using Engine;

namespace Client.Tests.App;

/// <summary>A fresh engine without a window, on a clock that only the test moves, and a client that has not started yet.</summary>
internal sealed class TestWorld : IDisposable
{
    public TestWorld(float secondsPerFrame = 0.1f)
    {
        AppFacade.Reset();
        Runtime = new Runtime(new RuntimeOptions { ManualStep = secondsPerFrame, ComponentAssemblies = [typeof(GameClient).Assembly] });
        Runtime.Assets.AddBuiltIn(typeof(GameClient).Assembly);
        Runtime.Log.Written += Entries.Add;
    }

    public Runtime Runtime { get; }

    public List<LogEntry> Entries { get; } = [];

    public IEnumerable<string> Errors => Entries.Where(e => e.Kind >= LogKind.Error).Select(e => e.Text);

    public void Frames(int count)
    {
        for (; count > 0; count--)
            Runtime.Frame();
    }

    /// <summary>Moves the clock until it is so, at most for the given number of frames. Work of other threads gets the time it needs.</summary>
    public void Until(Func<bool> isSo, int frames = 1000)
    {
        for (; frames > 0 && !isSo(); frames--)
        {
            Runtime.Frame();
            Thread.Sleep(1);
        }
        Assert.True(isSo());
    }

    public void Dispose()
    {
        Runtime.Dispose();
        AppFacade.Reset();
    }
}
