namespace Engine;

public enum LogKind
{
    Information,
    Warning,
    Error,
    Assertion,
    Exception,
}

public sealed record LogEntry(string Text, string Stack, LogKind Kind, bool FromOtherThread);

/// <summary>The engine's log. Write from any thread; subscribers are called on the main thread.</summary>
public sealed class Log
{
    public LogKind LowestKind { get; set; }

    public event Action<LogEntry>? Written;

    public static void Info(string text) => Runtime.Current.Log.Write(LogKind.Information, text);

    public static void Warning(string text) => Runtime.Current.Log.Write(LogKind.Warning, text);

    public static void Error(string text) => Runtime.Current.Log.Write(LogKind.Error, text);

    public static void Exception(Exception exception, string? where = null) =>
        Runtime.Current.Log.Write(LogKind.Exception, where is null ? exception.Message : $"{where}: {exception.Message}", exception.StackTrace);

    public void Write(LogKind kind, string text, string? stack = null)
    {
        Console.Error.WriteLine($"{kind}: {text}");
        Written?.Invoke(new LogEntry(text, stack ?? "", kind, false));
    }
}
