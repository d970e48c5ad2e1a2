using System.Text.RegularExpressions;
using Engine;

namespace Corelay.Platform;

/// <summary>Hands every error of the log to the error upload.</summary>
public static partial class LogSaver
{
    public static void Start()
    {
        Runtime.Current.Log.Written -= Forward;
        Runtime.Current.Log.Written += Forward;
    }

    private static void Forward(LogEntry entry) => Log2File(entry.Text, entry.Stack, entry.Kind);

    internal static void Log2File(string message, string stack, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Assertion or LogKind.Exception)
            Main.main?.LogError($"logString:{WithoutVariables(message)}\r\nstackTrace:{stack}");
    }

    /// <summary>The report of a script error ends with the values of its variables. They may be anybody's secrets and stay here.</summary>
    private static string WithoutVariables(string message) =>
        FirstLevel().Match(message) is { Success: true } level ? message[..level.Index] : message;

    [GeneratedRegex(@"^- stack\d", RegexOptions.Multiline)]
    private static partial Regex FirstLevel();
}
