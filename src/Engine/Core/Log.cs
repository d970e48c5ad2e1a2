using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.Json;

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
    private const int MaxRepeated = 1000;
    private readonly int _mainThread = Environment.CurrentManagedThreadId;
    private readonly List<Subscriber> _subscribers = [];
    private readonly ConcurrentQueue<LogEntry> _fromOtherThreads = [];
    private readonly Dictionary<string, int> _repeated = [];
    private readonly HashSet<string> _written = [];

    /// <summary>What a subscriber logs does not come back to it.</summary>
    public event Action<LogEntry>? Written
    {
        add => _subscribers.Add(new Subscriber(value!));
        remove => _subscribers.RemoveAll(s => s.Call == value);
    }

    public LogKind LowestKind { get; set; }

    public static void Info(string text) => Runtime.Current.Log.Write(LogKind.Information, text);

    public static void Warning(string text) => Runtime.Current.Log.Write(LogKind.Warning, text);

    public static void Error(string text) => Runtime.Current.Log.Write(LogKind.Error, text);

    /// <summary>Something that can't be has happened; the game goes on.</summary>
    public static void Assertion(string text) => Runtime.Current.Log.Write(LogKind.Assertion, text);

    public static void Exception(Exception exception, string? where = null) => Runtime.Current.Log.Write(exception, where);

    /// <summary>
    /// An exception's message with its root cause, which is where network errors keep the reason. Of a mistake in JSON it tells only the
    /// place: the reader's message quotes the text behind it, which may hold keys.
    /// </summary>
    public static string Reason(Exception exception) =>
        exception is JsonException mistake ? $"mistake in line {mistake.LineNumber + 1}, position {mistake.BytePositionInLine + 1}"
        : exception.GetBaseException().Message is var cause && !exception.Message.Contains(cause, StringComparison.Ordinal)
            ? $"{exception.Message} ({cause})"
            : exception.Message;

    public void Write(LogKind kind, string? text, string? stack = null)
    {
        if (kind < LowestKind)
            return;
        bool fromOther = Environment.CurrentManagedThreadId != _mainThread;
        var entry = new LogEntry(text ?? "", stack ?? (kind >= LogKind.Error ? new StackTrace(1, false).ToString() : ""), kind, fromOther);
        string line = $"{DateTime.Now:HH:mm:ss.fff} {kind}: {text}";
        Print(Console.Error, kind == LogKind.Exception ? $"{line}\n{stack}" : line);
        if (fromOther)
            _fromOtherThreads.Enqueue(entry);
        else
            Tell(entry);
    }

    public void Write(Exception exception, string? where) =>
        Write(LogKind.Exception, $"{(where is null ? "" : $"{where}: ")}{exception.GetType().Name}: {exception.Message}",
            exception.StackTrace ?? "");

    /// <summary>For errors that may come again in every frame: the first in full, then a count at 10, 100, 1000 and so on.</summary>
    public void WriteRepeated(Exception exception, string where)
    {
        if (_repeated.Count > MaxRepeated)
            _repeated.Clear();
        string key = $"{where}: {exception.GetType().Name}: {exception.Message}";
        int count = _repeated[key] = _repeated.GetValueOrDefault(key) + 1;
        if (count == 1)
            Write(exception, where);
        else if (Math.Log10(count) % 1 == 0)
            Write(LogKind.Error, $"{key} ({count} times by now)", "");
    }

    /// <summary>For what is wrong in the same way whenever it is met, such as a missing row. On the main thread.</summary>
    public void WriteOnce(LogKind kind, string text)
    {
        if (_written.Count > MaxRepeated)
            _written.Clear();
        if (_written.Add(text))
            Write(kind, text);
    }

    /// <summary>With a full disk or a closed terminal the line is lost, and the game goes on.</summary>
    internal static void Print(TextWriter terminal, string line)
    {
        try
        {
            terminal.WriteLine(line);
        }
        catch (IOException)
        {
            // There is nowhere left to tell it.
        }
    }

    internal void DeliverFromOtherThreads()
    {
        for (int waiting = _fromOtherThreads.Count; waiting > 0 && _fromOtherThreads.TryDequeue(out LogEntry? entry); waiting--)
            Tell(entry);
    }

    private void Tell(LogEntry entry)
    {
        for (int i = 0; i < _subscribers.Count; i++)
        {
            Subscriber subscriber = _subscribers[i];
            if (subscriber.IsBusy)
                continue;
            subscriber.IsBusy = true;
            try
            {
                subscriber.Call(entry);
            }
            catch (Exception e)
            {
                Print(Console.Error, $"A subscriber of the log failed: {e}");
            }

            subscriber.IsBusy = false;
        }
    }

    private sealed class Subscriber(Action<LogEntry> call)
    {
        public Action<LogEntry> Call { get; } = call;

        public bool IsBusy { get; set; }
    }
}
