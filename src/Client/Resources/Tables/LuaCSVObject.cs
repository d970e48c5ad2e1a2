using Corelay.Formats;
using Sarvil;

/// <summary>
/// A table in the hands of the scripts. Its rows become script tables one by one, when a script asks for them, so that a large
/// table costs no script memory.
/// </summary>
[CustomLuaClass]
public sealed class LuaCSVObject
{
    public string Name { get; set; } = "";

    /// <summary>The column that rows are found by, or null when they are found by number.</summary>
    public CSVDocument.Column? KeyCol { get; set; }

    public CSVDocument? Loader { get; set; }

    /// <summary>Finds the rows of integer keys.</summary>
    public CSVDocument.CSVKeyIndexer? Indexer { get; set; }

    /// <summary>Finds the rows of keys with fractions.</summary>
    public Dictionary<double, int> DoubleKeys { get; set; } = [];

    /// <summary>Finds the rows of text keys.</summary>
    public Dictionary<string, int> StringKeys { get; set; } = [];

    internal static LuaCSVObject Open(string name, CSVDocument document, CSVDocument.Column? key)
    {
        var table = new LuaCSVObject { Name = name, Loader = document, KeyCol = key, Indexer = key?.CreateIndexer() };
        for (int row = 0; row < document.RowCount; row++)
        {
            if (key?.Type == CSVDocument.ValueType.String)
                table.StringKeys[key.GetString(row)] = row;
            else if (key?.Type == CSVDocument.ValueType.Float)
                table.DoubleKeys[key.GetFloat(row)] = row;
        }
        return table;
    }

    /// <summary>The row of the key at that place of the script stack, or -1. Without a key column it is a row number from 1.</summary>
    internal int FindRow(nint L, int position) => KeyCol?.Type switch
    {
        null => LuaDLL.lua_tointeger(L, position) - 1,
        CSVDocument.ValueType.String => StringKeys.GetValueOrDefault(LuaDLL.lua_tostring(L, position), -1),
        // The table's numbers are narrower than the scripts': 0.1 has to find 0.1.
        CSVDocument.ValueType.Float => DoubleKeys.GetValueOrDefault((float)LuaDLL.lua_tonumber(L, position), -1),
        _ => Indexer?.FindIndex((long)LuaDLL.lua_tonumber(L, position)) ?? -1,
    };

    /// <summary>Pushes the row as a new script table without its key and the commented columns, or nil when there is no such row.</summary>
    internal void PushRow(nint L, int row)
    {
        if (Loader is null || (uint)row >= (uint)Loader.RowCount)
        {
            LuaDLL.lua_pushnil(L);
            return;
        }
        LuaDLL.lua_createtable(L, 0, Loader.ColumnCount);
        foreach (CSVDocument.Column column in RowColumns(Loader, KeyCol))
        {
            LuaDLL.lua_pushstring(L, column.Name);
            PushCSVValue(L, column, row);
            LuaDLL.lua_rawset(L, -3);
        }
    }

    internal static void PushCSVValue(nint L, CSVDocument.Column column, int row)
    {
        switch (column.Type)
        {
            case CSVDocument.ValueType.String:
                LuaDLL.lua_pushstring(L, column.GetString(row));
                break;
            case CSVDocument.ValueType.Boolean:
                LuaDLL.lua_pushboolean(L, column.GetBoolean(row));
                break;
            default:
                LuaDLL.lua_pushnumber(L, column.GetNumber(row));
                break;
        }
    }

    /// <summary>The columns that a row's script table has.</summary>
    internal static IEnumerable<CSVDocument.Column> RowColumns(CSVDocument document, CSVDocument.Column? key) =>
        document.Columns.Where(column => column != key && !column.Commented);
}
