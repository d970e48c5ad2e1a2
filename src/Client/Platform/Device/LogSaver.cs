using System.Text.RegularExpressions;
using Engine;

namespace Corelay.Platform;

/// <summary>Hands the main thread's errors to the error upload. The log doesn't hand back what goes wrong on the way.</summary>
public static partial class LogSaver
{
    /// <summary>The client keeps no log file of its own, so nobody sets it.</summary>
    public static string? logTextName { get; set; }

    public static void Start()
    {
        Runtime.Current.Log.Written -= Forward;
        Runtime.Current.Log.Written += Forward;
    }

    /// <summary>Does nothing: there is no file to write to.</summary>
    public static void Log(string text) { }

    public static void Log2File(string message, string stack, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Assertion or LogKind.Exception)
            Main.main?.LogError($"logString:{WithoutVariables(message)}\r\nstackTrace:{stack}");
    }

    private static void Forward(LogEntry entry)
    {
        if (!entry.FromOtherThread)
            Log2File(entry.Text, entry.Stack, entry.Kind);
    }

    /// <summary>The report of a script error ends with the values of its variables. They may be anybody's secrets and stay here.</summary>
    private static string WithoutVariables(string message) =>
        FirstLevel().Match(message) is { Success: true } level ? message[..level.Index] : message;

    [GeneratedRegex(@"^- stack\d", RegexOptions.Multiline)]
    private static partial Regex FirstLevel();
}
