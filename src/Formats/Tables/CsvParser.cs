using System.Buffers;
using System.Buffers.Text;
using System.Globalization;
using System.Text;

namespace Corelay.Formats;

/// <summary>Turns the text of a table into columns, in one pass over the bytes.</summary>
internal ref struct CsvParser
{
    private static readonly SearchValues<byte> s_cellEnds = SearchValues.Create(",\r\n\""u8);

    private static readonly (string Name, CSVDocument.ValueType Type)[] s_types =
    [
        ("float", CSVDocument.ValueType.Float),
        ("i8", CSVDocument.ValueType.Integer8),
        ("u8", CSVDocument.ValueType.UInteger8),
        ("i16", CSVDocument.ValueType.Integer16),
        ("u16", CSVDocument.ValueType.UInteger16),
        ("i32", CSVDocument.ValueType.Integer32),
        ("u32", CSVDocument.ValueType.UInteger32),
        ("i64", CSVDocument.ValueType.Integer64),
        ("u64", CSVDocument.ValueType.UInteger64),
        ("string", CSVDocument.ValueType.String),
        ("bool", CSVDocument.ValueType.Boolean),
    ];

    private readonly ReadOnlySpan<byte> _text;
    private int _position;
    private bool _endsRow;

    private CsvParser(ReadOnlySpan<byte> text) => _text = text;

    public static (CSVDocument.Column[] Columns, int Rows) Parse(ReadOnlySpan<byte> text)
    {
        ReadOnlySpan<byte> byteOrderMark = [0xEF, 0xBB, 0xBF];
        if (text.StartsWith(byteOrderMark))
            text = text[byteOrderMark.Length..];

        var parser = new CsvParser(text);
        return parser.ReadTable();
    }

    private (CSVDocument.Column[] Columns, int Rows) ReadTable()
    {
        List<Heading> headings = ReadHeadings();

        // There are never more rows than line breaks left, but for a last line without one.
        int room = _text[_position..].Count((byte)'\n') + 1;
        var cells = new Array[headings.Count];
        for (int i = 0; i < cells.Length; i++)
            cells[i] = CellsOf(headings[i].Type, room);

        int rows = 0;
        for (; SkipEmptyLines(); rows++)
        {
            for (int i = 0; i < cells.Length; i++)
            {
                int start = _position;
                ReadOnlySpan<byte> cell = NextCell();
                if (!Store(headings[i].Type, cells[i], rows, cell))
                    throw Problem(start, $"column {headings[i].Name}: \"{Encoding.UTF8.GetString(cell)}\" is no {TypeName(headings[i].Type)}");
                if (_endsRow != (i == cells.Length - 1))
                    throw Problem(start, $"{(_endsRow ? "fewer" : "more")} cells than the {cells.Length} columns of the heading");
            }
        }

        var columns = new CSVDocument.Column[cells.Length];
        for (int i = 0; i < cells.Length; i++)
            columns[i] = new(headings[i].Name, headings[i].Type, headings[i].Commented, Shorten(cells[i], headings[i].Type, rows));
        return (columns, rows);
    }

    private List<Heading> ReadHeadings()
    {
        var headings = new List<Heading>();
        if (!SkipEmptyLines())
            return headings;
        do
        {
            int start = _position;
            string heading = Encoding.UTF8.GetString(NextCell());
            int colon = heading.LastIndexOf(':');
            string typeName = heading[(colon + 1)..];
            int type = Array.FindIndex(s_types, known => known.Name == typeName);
            if (colon < 0 || type < 0)
                throw Problem(start, $"heading \"{heading}\" doesn't end in one of :{string.Join(", :", s_types.Select(known => known.Name))}");

            bool commented = heading[0] == '#';
            headings.Add(new Heading(heading[(commented ? 1 : 0)..colon], s_types[type].Type, commented));
        }
        while (!_endsRow);
        return headings;
    }

    /// <summary>Whether another row follows.</summary>
    private bool SkipEmptyLines()
    {
        while (_position < _text.Length && _text[_position] is (byte)'\n' or (byte)'\r')
            _position++;
        return _position < _text.Length;
    }

    /// <summary>The next cell without its quotes. The position moves behind its comma or line break.</summary>
    private ReadOnlySpan<byte> NextCell()
    {
        if (_position < _text.Length && _text[_position] == '"')
            return NextQuotedCell();

        ReadOnlySpan<byte> rest = _text[_position..];
        int length = rest.IndexOfAny(s_cellEnds);
        if (length < 0)
            length = rest.Length;
        int start = _position;
        _position += length;
        PassCellEnd(start);
        return rest[..length];
    }

    private ReadOnlySpan<byte> NextQuotedCell()
    {
        int start = _position++;
        bool hasQuotes = false;
        while (true)
        {
            int length = _text[_position..].IndexOf((byte)'"');
            if (length < 0)
                throw Problem(start, "a quoted cell has no end");
            _position += length + 1;
            if (_position == _text.Length || _text[_position] != '"')
                break;
            hasQuotes = true;
            _position++;
        }

        ReadOnlySpan<byte> cell = _text[(start + 1)..(_position - 1)];
        PassCellEnd(start);
        return hasQuotes ? Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(cell).Replace("\"\"", "\"", StringComparison.Ordinal)) : cell;
    }

    private void PassCellEnd(int start)
    {
        _endsRow = true;
        if (_position == _text.Length)
            return;
        switch (_text[_position++])
        {
            case (byte)',':
                _endsRow = false;
                break;
            case (byte)'\n':
                break;
            case (byte)'\r':
                if (_position < _text.Length && _text[_position] == '\n')
                    _position++;
                break;
            default:
                throw Problem(start, "a quote stands inside a cell; write the whole cell in quotes and double those inside");
        }
    }

    private readonly FormatException Problem(int position, string what) =>
        new($"line {_text[..position].Count((byte)'\n') + 1}, {what}");

    private static string TypeName(CSVDocument.ValueType type) => s_types.First(known => known.Type == type).Name;

    private static Array CellsOf(CSVDocument.ValueType type, int count) => type switch
    {
        CSVDocument.ValueType.Float => new float[count],
        CSVDocument.ValueType.Integer8 or CSVDocument.ValueType.Boolean => new sbyte[count],
        CSVDocument.ValueType.UInteger8 => new byte[count],
        CSVDocument.ValueType.Integer16 => new short[count],
        CSVDocument.ValueType.UInteger16 => new ushort[count],
        CSVDocument.ValueType.Integer32 => new int[count],
        CSVDocument.ValueType.UInteger32 => new uint[count],
        CSVDocument.ValueType.Integer64 => new long[count],
        CSVDocument.ValueType.UInteger64 => new ulong[count],
        _ => new string[count],
    };

    private static Array Shorten(Array cells, CSVDocument.ValueType type, int rows)
    {
        if (cells.Length == rows)
            return cells;
        Array exact = CellsOf(type, rows);
        Array.Copy(cells, exact, rows);
        return exact;
    }

    /// <summary>Writes one cell; an empty one is 0, false or the empty text.</summary>
    private static bool Store(CSVDocument.ValueType type, Array cells, int row, ReadOnlySpan<byte> cell)
    {
        if (type == CSVDocument.ValueType.String)
        {
            ((string[])cells)[row] = Encoding.UTF8.GetString(cell);
            return true;
        }
        if (cell.IsEmpty)
            return true;

        int used;
        return type switch
        {
            CSVDocument.ValueType.Float => TryParseFloat(cell, out ((float[])cells)[row]),
            CSVDocument.ValueType.Boolean => TryParseBoolean(cell, out ((sbyte[])cells)[row]),
            CSVDocument.ValueType.Integer8 => Utf8Parser.TryParse(cell, out ((sbyte[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.UInteger8 => Utf8Parser.TryParse(cell, out ((byte[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.Integer16 => Utf8Parser.TryParse(cell, out ((short[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.UInteger16 => Utf8Parser.TryParse(cell, out ((ushort[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.Integer32 => Utf8Parser.TryParse(cell, out ((int[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.UInteger32 => Utf8Parser.TryParse(cell, out ((uint[])cells)[row], out used) && used == cell.Length,
            CSVDocument.ValueType.Integer64 => Utf8Parser.TryParse(cell, out ((long[])cells)[row], out used) && used == cell.Length,
            _ => Utf8Parser.TryParse(cell, out ((ulong[])cells)[row], out used) && used == cell.Length,
        };
    }

    private static bool TryParseFloat(ReadOnlySpan<byte> cell, out float value) =>
        float.TryParse(cell, NumberStyles.Float & ~NumberStyles.AllowLeadingWhite & ~NumberStyles.AllowTrailingWhite, CultureInfo.InvariantCulture, out value);

    private static bool TryParseBoolean(ReadOnlySpan<byte> cell, out sbyte value)
    {
        bool isTrue = cell is [(byte)'1'] || Ascii.EqualsIgnoreCase(cell, "true"u8);
        value = isTrue ? (sbyte)1 : (sbyte)0;
        return isTrue || cell is [(byte)'0'] || Ascii.EqualsIgnoreCase(cell, "false"u8);
    }

    private readonly record struct Heading(string Name, CSVDocument.ValueType Type, bool Commented);
}
