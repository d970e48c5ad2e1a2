/*
 * Splits the text of a table into cells and hands them to one CellReader for each column. Parse
 * drops a byte order mark, then ReadTable checks the encoding, reads the heading line and reads
 * row after row. NextCell drives this through two shared fields: it moves the position behind the
 * cell and records whether the cell ended its row. Every refusal is a FormatException that names
 * the line, which the document's load turns into its Problem text.
 */
using System.Buffers;
using System.Text;
using System.Text.Unicode;

namespace Corelay.Formats;

/// <summary>Turns the text of a table into columns, in one pass over the bytes.</summary>
internal ref struct CsvParser
{
    // Most cells are short; only the rest of a long one is worth a vector search.
    private const int ShortCell = 12;
    /// <summary>
    /// The quote is among the ends so that one inside an unquoted cell stops the search and is
    /// refused by PassCellEnd.
    /// </summary>
    private static readonly SearchValues<byte> s_cellEnds = SearchValues.Create(",\r\n\""u8);

    private readonly ReadOnlySpan<byte> _text;
    private int _position;
    /// <summary>
    /// Whether the cell read last was the last of its row; PassCellEnd sets it anew for each cell.
    /// </summary>
    private bool _endsRow;

    private CsvParser(ReadOnlySpan<byte> text) => _text = text;

    public static (CSVDocument.Column[] Columns, int Rows) Parse(ReadOnlySpan<byte> text)
    {
        ReadOnlySpan<byte> byteOrderMark = [0xEF, 0xBB, 0xBF];
        var parser = new CsvParser(text.StartsWith(byteOrderMark) ? text[byteOrderMark.Length..] : text);
        return parser.ReadTable();
    }

    private (CSVDocument.Column[] Columns, int Rows) ReadTable()
    {
        // This comes first because decoding would otherwise replace broken bytes without an error.
        CheckEncoding();
        List<Heading> headings = ReadHeadings();

        // A row takes a line, and at least a byte for each column.
        ReadOnlySpan<byte> body = _text[_position..];
        // The 1 added is for a last line without a line feed: 10 line feeds and 60 bytes under 3
        // columns give min(10, 20) + 1 = 11. Line feeds inside quotes or on empty lines only make
        // the room larger. Without headings, Max prevents a division by zero.
        int room = Math.Min(body.Count((byte)'\n'), body.Length / Math.Max(headings.Count, 1)) + 1;
        CellReader[] columns = [.. headings.Select(heading => CellReader.Create(heading.Type, room))];

        int rows = 0;
        for (; SkipEmptyLines(); rows++)
        {
            for (int i = 0; i < columns.Length; i++)
            {
                int start = _position;
                ReadOnlySpan<byte> cell = NextCell();
                if (!columns[i].Read(rows, cell))
                    throw Problem(start,
                        $"column {headings[i].Name}: \"{Encoding.UTF8.GetString(cell)}\" is no {CellReader.NameOf(headings[i].Type)}");
                // The row must end at the last column and nowhere before. Under 3 columns, "1,2"
                // ends at the second cell and has fewer; "1,2,3,4" goes on after the third and has
                // more.
                if (_endsRow != (i == columns.Length - 1))
                    throw Problem(start, $"{(_endsRow ? "fewer" : "more")} cells than the {columns.Length} columns of the heading");
            }
        }
        return ([.. headings.Zip(columns, (heading, column) =>
            new CSVDocument.Column(heading.Name, heading.Type, heading.Commented, column.Finish(rows)))], rows);
    }

    private readonly void CheckEncoding()
    {
        if (Utf8.IsValid(_text))
            return;
        // Decodes one character at a time up to the first broken one, only to find its line.
        int position = 0;
        while (Rune.DecodeFromUtf8(_text[position..], out _, out int length) == OperationStatus.Done)
            position += length;
        throw Problem(position, "the text isn't UTF-8");
    }

    private List<Heading> ReadHeadings()
    {
        var headings = new List<Heading>();
        // A text without any heading is a table of no columns and no rows, not an error.
        if (!SkipEmptyLines())
            return headings;
        do
        {
            int start = _position;
            string heading = Encoding.UTF8.GetString(NextCell());
            // The last colon counts, so a name may hold colons itself: "a:b:i32" is the column
            // "a:b".
            int colon = heading.LastIndexOf(':');
            if (colon < 0 || !CellReader.TryFindType(heading[(colon + 1)..], out CSVDocument.ValueType type))
                throw Problem(start, $"heading \"{heading}\" doesn't end in a colon and one of {CellReader.TypeNames}");

            // A colon was found, so the heading has a first character.
            bool commented = heading[0] == '#';
            headings.Add(new Heading(heading[(commented ? 1 : 0)..colon], type, commented));
        }
        while (!_endsRow);
        return headings;
    }

    /// <summary>Whether another row follows. A line of commas only is empty too: spreadsheets leave such lines behind.</summary>
    private bool SkipEmptyLines()
    {
        for (int i = _position; i < _text.Length; i++)
        {
            // The position moves only behind line breaks. Commas before a row's first other byte
            // stay unread and become its empty cells, as in ",,5".
            if (_text[i] is (byte)'\n' or (byte)'\r')
                _position = i + 1;
            else if (_text[i] != ',')
                return true;
        }
        _position = _text.Length;
        return false;
    }

    /// <summary>The next cell without its quotes. The position moves behind its comma or line break.</summary>
    private ReadOnlySpan<byte> NextCell()
    {
        int start = _position;
        // After a comma at the very end of the text the start equals the length; the cell is then
        // empty and ends the row.
        if (start < _text.Length && _text[start] == '"')
            return NextQuotedCell();

        _position = EndOfCell(start);
        ReadOnlySpan<byte> cell = _text[start.._position];
        PassCellEnd(start);
        return cell;
    }

    private readonly int EndOfCell(int start)
    {
        int near = Math.Min(start + ShortCell, _text.Length);
        for (int i = start; i < near; i++)
        {
            // Of all bytes up to the comma, hardly any but the ends occurs.
            if (_text[i] <= ',' && _text[i] is (byte)',' or (byte)'\n' or (byte)'\r' or (byte)'"')
                return i;
        }
        // Without a further end, the cell runs to the end of the text.
        int length = _text[near..].IndexOfAny(s_cellEnds);
        return length < 0 ? _text.Length : near + length;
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
            // A quote followed by another is part of the cell; any other quote closes it. Commas
            // and line breaks before that belong to the cell.
            if (_position == _text.Length || _text[_position] != '"')
                break;
            hasQuotes = true;
            _position++;
        }

        ReadOnlySpan<byte> cell = _text[(start + 1)..(_position - 1)];
        PassCellEnd(start);
        // Only a cell with doubled quotes is copied, so that a""b becomes a"b; others stay slices
        // of the text.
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
            case (byte)'\r' when _position == _text.Length || _text[_position] == '\n':
                // The line feed goes with the empty lines.
                break;
            case (byte)'\r':
                throw Problem(start, "the line ends in a carriage return without a line feed");
            default:
                // Reached by a quote inside an unquoted cell, or by any other byte right after a
                // closing quote.
                throw Problem(start, "a quote stands inside a cell; write the whole cell in quotes and double those inside");
        }
    }

    /// <summary>
    /// Callers pass the cell's start, so a quoted cell over several lines is reported at its first
    /// line.
    /// </summary>
    private readonly FormatException Problem(int position, string what) =>
        new($"line {_text[..position].Count((byte)'\n') + 1}, {what}");

    private readonly record struct Heading(string Name, CSVDocument.ValueType Type, bool Commented);
}
