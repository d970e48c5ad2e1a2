using Engine;
using Sarvil;

// The scripts' own text files.
public partial class Export2Lua
{
    private static LocalFiles Files => Runtime.Current.Get<LocalFiles>();

    // OpenLocalFile(name): begins the file anew.
    private static int OpenLocalFile(nint L)
    {
        Files.Open(LuaDLL.lua_tostring(L, 1));
        return 0;
    }

    // SaveDataToLocal(name, record): adds a line to a file that is open.
    private static int SaveDataToLocal(nint L)
    {
        Files.Save(LuaDLL.lua_tostring(L, 1), LuaDLL.lua_tostring(L, 2));
        return 0;
    }

    // CloseLocalFile(name)
    private static int CloseLocalFile(nint L)
    {
        Files.Close(LuaDLL.lua_tostring(L, 1));
        return 0;
    }

    // DeleteLocalFile(name)
    private static int DeleteLocalFile(nint L)
    {
        Files.Delete(LuaDLL.lua_tostring(L, 1));
        return 0;
    }

    // LoadDataFromLocal(name): the records, or nothing when there is no such file.
    private static int LoadDataFromLocal(nint L)
    {
        if (LocalFiles.Load(LuaDLL.lua_tostring(L, 1)) is not { } records)
            return 0;
        LuaDLL.lua_createtable(L, records.Count, 0);
        for (int i = 0; i < records.Count; i++)
        {
            LuaDLL.lua_pushstring(L, records[i]);
            LuaDLL.lua_rawseti(L, -2, i + 1);
        }
        return 1;
    }
}
