namespace Engine.Tests;

/// <summary>A fresh runtime whose frames take a tenth of a second.</summary>
[Collection("Runtime")]
public abstract class RuntimeTest : IDisposable
{
    protected Runtime Runtime { get; } = new(new RuntimeOptions { ManualStep = 0.1f });

    public void Dispose()
    {
        Runtime.Dispose();
        GC.SuppressFinalize(this);
    }

    protected void Frames(int count)
    {
        for (int i = 0; i < count; i++)
            Runtime.Frame();
    }

    /// <summary>What is logged at the given level or above while the action runs.</summary>
    protected List<string> Logged(Action action, LogKind lowest = LogKind.Warning)
    {
        var lines = new List<string>();
        void Keep(LogEntry entry)
        {
            if (entry.Kind >= lowest)
                lines.Add(entry.Text);
        }

        Runtime.Log.Written += Keep;
        action();
        Runtime.Log.Written -= Keep;
        return lines;
    }
}
