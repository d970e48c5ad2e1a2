using Engine;

namespace Corelay.Startup;

/// <summary>Whether the start stands at one of its boxes. A client that ends there has failed.</summary>
internal sealed class StartOutcome
{
    public event Action? Stopped;

    public static StartOutcome Current => Runtime.Current.Get<StartOutcome>();

    public bool HasStopped { get; private set; }

    /// <summary>The boxes are Chinese; the log says the same in English.</summary>
    public void Stop(string reason)
    {
        Log.Warning($"The start has stopped: {reason}");
        HasStopped = true;
        Stopped?.Invoke();
    }

    public void Resume() => HasStopped = false;
}
