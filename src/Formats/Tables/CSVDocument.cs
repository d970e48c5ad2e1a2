using System.Text;

namespace Corelay.Formats;

/// <summary>
/// A configuration table as typed columns. Once loaded it is only read, from any thread.
/// The text is UTF-8 with commas between cells; its first line names the columns and their types:
/// <code>nId:i32,sName:string,#sNote:string</code>
/// A <c>#</c> marks a commented column: the host loads it, the scripts' row tables leave it out.
/// </summary>
public sealed partial class CSVDocument
{
    private readonly Dictionary<string, int> _columnByName = [];
    private Column[] _columns = [];

    /// <summary>The type of a column's cells. Scripts and tools know the numbers.</summary>
    public enum ValueType
    {
        Float = 0,
        Integer8 = 1,
        UInteger8 = 2,
        Integer16 = 3,
        UInteger16 = 4,
        Integer32 = 5,
        UInteger32 = 6,
        Integer64 = 7,
        UInteger64 = 8,
        String = 9,
        Boolean = 10,
    }

    /// <summary>In file order.</summary>
    public IReadOnlyList<Column> Columns => _columns;

    public int ColumnCount => _columns.Length;

    public int RowCount { get; private set; }

    /// <summary>What was wrong with the text of the last failed load, with its line.</summary>
    public string? Problem { get; private set; }

    public bool LoadFromString(string text) => LoadFromBytes(Encoding.UTF8.GetBytes(text));

    public bool LoadFromBytes(ReadOnlySpan<byte> utf8)
    {
        Destroy();
        try
        {
            (_columns, RowCount) = CsvParser.Parse(utf8);
        }
        catch (FormatException error)
        {
            Problem = error.Message;
            return false;
        }

        FetchData();
        return true;
    }

    /// <summary>Builds the map of column names. Of two columns with one name, the later one is found.</summary>
    public void FetchData()
    {
        _columnByName.Clear();
        for (int i = 0; i < _columns.Length; i++)
            _columnByName[_columns[i].Name] = i;
    }

    public void Destroy()
    {
        _columns = [];
        _columnByName.Clear();
        RowCount = 0;
        Problem = null;
    }

    public Column? GetColumn(int index) => (uint)index < (uint)_columns.Length ? _columns[index] : null;

    public Column? GetColumn(string name) => GetColumn(GetColumnIndex(name));

    public int GetColumnIndex(string name) => _columnByName.GetValueOrDefault(name, -1);
}
