using Engine;

namespace Sarvil;

/// <summary>Where the bridge writes to the engine's log.</summary>
public static class Logger
{
    public static void Log(string text, bool hasStacktrace = false) => Engine.Log.Info(text);

    public static void LogWarning(string text) => Engine.Log.Warning(text);

    public static void LogError(string text, bool hasStacktrace = false) => Engine.Log.Error(text);
}
