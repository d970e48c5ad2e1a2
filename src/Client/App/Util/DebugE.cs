using System.Diagnostics;

namespace Corelay.App;

/// <summary>Debug output that only a build with the symbol DEBUG_OUTPUT writes. The calls are left out of all others.</summary>
public static class DebugE
{
    private const string Symbol = "DEBUG_OUTPUT";

    [Conditional(Symbol)]
    public static void Log(object message, object? context = null) => Engine.Log.Info(Text(message, context));

    [Conditional(Symbol)]
    public static void LogFormat(string format, params object[] args) => Engine.Log.Info(string.Format(format, args));

    [Conditional(Symbol)]
    public static void LogFormat(object context, string format, params object[] args) =>
        Engine.Log.Info(Text(string.Format(format, args), context));

    [Conditional(Symbol)]
    public static void LogWarning(object message, object? context = null) => Engine.Log.Warning(Text(message, context));

    [Conditional(Symbol)]
    public static void LogWarningFormat(string format, params object[] args) => Engine.Log.Warning(string.Format(format, args));

    [Conditional(Symbol)]
    public static void LogWarningFormat(object context, string format, params object[] args) =>
        Engine.Log.Warning(Text(string.Format(format, args), context));

    [Conditional(Symbol)]
    public static void LogError(object message, object? context = null) => Engine.Log.Error(Text(message, context));

    [Conditional(Symbol)]
    public static void LogErrorFormat(string format, params object[] args) => Engine.Log.Error(string.Format(format, args));

    [Conditional(Symbol)]
    public static void LogErrorFormat(object context, string format, params object[] args) =>
        Engine.Log.Error(Text(string.Format(format, args), context));

    [Conditional(Symbol)]
    public static void LogException(Exception exception, object? context = null) =>
        Engine.Log.Exception(exception, context?.ToString());

    private static string Text(object message, object? context) => context == null ? $"{message}" : $"{message} ({context})";
}
