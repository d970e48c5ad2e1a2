using Engine;

namespace Sarvil;

/// <summary>Where the bridge writes to the engine's log.</summary>
public static class Logger
{
    public static void Log(string text, bool hasStacktrace = false) => Engine.Log.Info(text);

    public static void LogWarning(string text) => Engine.Log.Warning(text);

    /// <summary>Whether a script of this run has failed or reported an error.</summary>
    public static bool HasErrors => Runtime.Current.Find<RunState>()?.HasErrors == true;

    public static void LogError(string text, bool hasStacktrace = false)
    {
        Runtime.Current.Get<RunState>().HasErrors = true;
        Engine.Log.Error(text);
    }

    private sealed class RunState
    {
        public volatile bool HasErrors;
    }
}
