using System.Globalization;
using System.Text;

namespace Corelay.Formats;

/// <summary>A mistake in a plot file. The message begins with the file and the line.</summary>
public sealed class PlotFormatException(string message) : FormatException(message);

/// <summary>The "name:value" lines of a plot file, which follow a preamble of three bytes.</summary>
public sealed class PlotReader
{
    private const int PreambleLength = 3;

    private readonly string _file;
    private readonly string[] _lines;
    private readonly int _linesInPreamble;
    private int _next;

    public PlotReader(byte[] bytes, string file, Func<int, PlotEventDef?> definitions)
    {
        (_file, Definitions) = (file, definitions);
        HasPreamble = bytes is [(byte)'1', ..];
        IsPreambleALine = bytes is [_, _, (byte)'\n', ..];
        int start = Math.Min(PreambleLength, bytes.Length);
        _linesInPreamble = bytes.AsSpan(0, start).Count((byte)'\n');
        _lines = Encoding.UTF8.GetString(bytes.AsSpan(start)).Split(["\r\n", "\r", "\n"], StringSplitOptions.None);
    }

    /// <summary>For tools: also refuses what the client would pass over in silence, or meet only while the plot plays.</summary>
    public bool IsStrict { get; init; }

    public bool HasPreamble { get; }

    /// <summary>The number of the line that was read last.</summary>
    public int Line => Math.Max(1, _linesInPreamble + _next);

    internal Func<int, PlotEventDef?> Definitions { get; }

    /// <summary>An editor that changes CR LF to LF moves the first letter of the header into the preamble.</summary>
    internal bool IsPreambleALine { get; }

    internal bool IsAtEnd => _lines.Skip(_next).All(line => line.Length == 0);

    /// <summary>Null when the text is no value of that kind.</summary>
    internal static object? Convert(string text, Type? kind) => Type.GetTypeCode(kind) switch
    {
        TypeCode.String => text,
        TypeCode.Int32 when int.TryParse(text, CultureInfo.InvariantCulture, out int whole) => whole,
        TypeCode.Single when float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float real)
            && float.IsFinite(real) => real,
        TypeCode.Boolean when bool.TryParse(text, out bool truth) => truth,
        _ => null,
    };

    internal (string Name, string Value) ReadLine()
    {
        bool isAtEnd = IsAtEnd;
        _next++;
        if (isAtEnd)
            throw Mistake("the file ends too early");
        return _lines[_next - 1].Split(':', 2) is [string name, string value] ? (name, value) : throw Mistake("the line has no ':'");
    }

    /// <summary>The value of the next line, which is meant to have that name.</summary>
    internal string ReadValue(string expected)
    {
        (string name, string value) = ReadLine();
        Doubt(name != expected, $"\"{expected}\" is due here, not \"{name}\"");
        return value;
    }

    internal T Parse<T>(string text) => Convert(text, typeof(T)) is T value ? value : throw Mistake(NotA(typeof(T), text));

    internal void Doubt(bool isWrong, string problem)
    {
        if (IsStrict && isWrong)
            throw Mistake(problem);
    }

    internal PlotFormatException Mistake(string problem) => new($"{_file}:{Line}: {problem}");

    internal static string NotA(Type? kind, string text) => Type.GetTypeCode(kind) switch
    {
        TypeCode.Int32 => $"\"{text}\" is no whole number",
        TypeCode.Single => $"\"{text}\" is no number",
        TypeCode.Boolean => $"\"{text}\" is neither True nor False",
        _ => $"{PlotEventDef.Table} gives this parameter no known letter",
    };
}
