using System.Diagnostics.CodeAnalysis;
using System.Xml;
using Corelay.Formats;
using Engine;
using Sarvil;

// Configuration tables and the server list for scripts.
public partial class Export2Lua
{
    /// <summary>Drops the tables that <c>LoadCsvMap</c> has read ahead.</summary>
    public static void UnLoadCsvMap() => CsvLoaderManager.Unload();

    /// <summary>Stops reading ahead, and waits for the table that is being read.</summary>
    public static void StopLoadCsvMap() => CsvLoaderManager.StopLoadCsv();

    /// <summary>The cell of a table's column in a row, counted from 0. The first argument isn't used.</summary>
    [LuaOverride("PushCSVValue")]
    public static object CellOf(object? state, CSVDocument.Column column, int row) => column.Type switch
    {
        CSVDocument.ValueType.String => column.GetString(row),
        CSVDocument.ValueType.Boolean => column.GetBoolean(row),
        _ => column.GetNumber(row),
    };

    // LoadCSVObject(name[, key column]): a handle whose rows are made into script tables when they are asked for.
    private static int LoadCSVObject(nint L)
    {
        if (!TryOpenTable(L, out CSVDocument? document, out CSVDocument.Column? key))
            return 0;
        if (document.RowCount == 0)
            LuaDLL.lua_newtable(L);
        else
            SarvilObject.pushObject(L, LuaCSVObject.Open(LuaDLL.lua_tostring(L, 1), document, key));
        return 1;
    }

    // GetCSVRow(handle, key or row number from 1): true and the row, or false after a failure.
    private static int GetCSVRow(nint L)
    {
        try
        {
            var table = (LuaCSVObject)SarvilObject.checkSelf(L);
            int row = table.FindRow(L, 2);
            LuaDLL.lua_pushboolean(L, true);
            table.PushRow(L, row);
            return 2;
        }
        catch (Exception error)
        {
            Log.Error($"GetCSVRow error {error.Message}, {error.StackTrace}");
            LuaDLL.lua_pushboolean(L, false);
            return 1;
        }
    }

    // LoadCSV(name[, key column]): all rows, by key or from 1.
    private static int LoadCSV(nint L)
    {
        if (!TryOpenTable(L, out CSVDocument? document, out CSVDocument.Column? key))
            return 0;

        // The column names go to the stack once, not with every row.
        CSVDocument.Column[] columns = [.. LuaCSVObject.RowColumns(document, key)];
        LuaDLL.lua_settop(L, 0);
        if (!LuaDLL.lua_checkstack(L, columns.Length + 10))
            throw new InvalidOperationException($"A table of {columns.Length} columns is too wide for the scripts");
        foreach (CSVDocument.Column column in columns)
            LuaDLL.lua_pushstring(L, column.Name);

        LuaDLL.lua_createtable(L, key is null ? document.RowCount : 0, key is null ? 0 : document.RowCount);
        int result = LuaDLL.lua_gettop(L);
        for (int row = 0; row < document.RowCount; row++)
        {
            if (key is null)
                LuaDLL.lua_pushinteger(L, row + 1);
            else
                LuaCSVObject.PushCSVValue(L, key, row);

            LuaDLL.lua_createtable(L, 0, columns.Length);
            for (int i = 0; i < columns.Length; i++)
            {
                LuaDLL.lua_pushvalue(L, i + 1);
                LuaCSVObject.PushCSVValue(L, columns[i], row);
                LuaDLL.lua_rawset(L, -3);
            }
            LuaDLL.lua_rawset(L, result);
        }
        return 1;
    }

    // LoadCsvMap(names): reads tables ahead on another thread.
    private static int LoadCsvMap(nint L)
    {
        int names = LuaDLL.lua_gettop(L);
        if (!LuaDLL.lua_istable(L, names))
            return 0;
        var paths = new string[LuaDLL.lua_rawlen(L, names)];
        for (int i = 0; i < paths.Length; i++)
        {
            LuaDLL.lua_rawgeti(L, names, i + 1);
            paths[i] = LuaDLL.lua_tostring(L, -1);
            LuaDLL.lua_pop(L, 1);
        }
        CsvLoaderManager.LoadCsv(paths);
        return 0;
    }

    // GetGroupServers(): the groups of the server list with their attributes; each has its servers under "servers".
    private static int GetGroupServers(nint L)
    {
        if (DataManager.serverListXml?.SelectSingleNode("Servers") is not { } servers)
            return 0;
        LuaDLL.lua_newtable(L);
        int groupNumber = 0;
        foreach (XmlElement group in servers.ChildNodes.OfType<XmlElement>().Where(node => node.Name == "Group"))
        {
            PushAttributes(L, group);
            LuaDLL.lua_pushstring(L, "servers");
            LuaDLL.lua_newtable(L);
            int serverNumber = 0;
            foreach (XmlElement server in group.ChildNodes.OfType<XmlElement>())
            {
                PushAttributes(L, server);
                LuaDLL.lua_rawseti(L, -2, ++serverNumber);
            }
            LuaDLL.lua_rawset(L, -3);
            LuaDLL.lua_rawseti(L, -2, ++groupNumber);
        }
        return 1;
    }

    private static void PushAttributes(nint L, XmlElement element)
    {
        LuaDLL.lua_createtable(L, 0, element.Attributes.Count);
        foreach (XmlAttribute attribute in element.Attributes)
        {
            LuaDLL.lua_pushstring(L, attribute.Name);
            LuaDLL.lua_pushstring(L, attribute.Value);
            LuaDLL.lua_rawset(L, -3);
        }
    }

    /// <summary>Opens the table of argument 1 and finds the key column of argument 2, if one is named there.</summary>
    private static bool TryOpenTable(nint L, [NotNullWhen(true)] out CSVDocument? document, out CSVDocument.Column? key)
    {
        (document, key) = (null, null);
        if (!LuaDLL.lua_isstring(L, 1))
            return false;
        document = DataManager.GetCSVLoader(LuaDLL.lua_tostring(L, 1), cache: false);
        string keyName = LuaDLL.lua_isstring(L, 2) ? LuaDLL.lua_tostring(L, 2) : "";
        if (document is null || keyName.Length == 0 || document.RowCount == 0)
            return document is not null;
        key = document.GetColumn(keyName);
        return key is not null;
    }
}
