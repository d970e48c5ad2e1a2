using System.Text;
using Engine;
using Sarvil;

// Small text files that scripts keep for themselves: a record a line, in the client's data folder.
public partial class Export2Lua
{
    private const string LineBreak = "\r\n";
    private const string line2charupdate = "%0d%0a";

    // OpenLocalFile(name): begins the file anew.
    private static int OpenLocalFile(nint L)
    {
        string name = LuaDLL.lua_tostring(L, 1);
        if (!Raw.OpenFiles.ContainsKey(name) && LocalPath(name) is { } path)
            Raw.OpenFiles.Add(name, new StreamWriter(path, append: false, new UTF8Encoding(false)));
        return 0;
    }

    // SaveDataToLocal(name, record)
    private static int SaveDataToLocal(nint L)
    {
        string record = LuaDLL.lua_tostring(L, 2);
        if (record.Length > 0 && Raw.OpenFiles.TryGetValue(LuaDLL.lua_tostring(L, 1), out StreamWriter? writer))
            writer.WriteLine(record.Replace(LineBreak, line2charupdate, StringComparison.Ordinal));
        return 0;
    }

    // CloseLocalFile(name)
    private static int CloseLocalFile(nint L)
    {
        if (Raw.OpenFiles.Remove(LuaDLL.lua_tostring(L, 1), out StreamWriter? writer))
            writer.Dispose();
        return 0;
    }

    // LoadDataFromLocal(name): the records, or nothing when there is no such file.
    private static int LoadDataFromLocal(nint L)
    {
        if (LocalPath(LuaDLL.lua_tostring(L, 1)) is not { } path || !File.Exists(path))
            return 0;
        string[] records;
        try
        {
            records = File.ReadAllLines(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error(e.Message);
            return 0;
        }

        LuaDLL.lua_createtable(L, records.Length, 0);
        for (int i = 0; i < records.Length; i++)
        {
            LuaDLL.lua_pushstring(L, records[i].Replace(line2charupdate, LineBreak, StringComparison.Ordinal));
            LuaDLL.lua_rawseti(L, -2, i + 1);
        }

        return 1;
    }

    // DeleteLocalFile(name)
    private static int DeleteLocalFile(nint L)
    {
        if (LocalPath(LuaDLL.lua_tostring(L, 1)) is { } path)
            File.Delete(path);
        return 0;
    }

    /// <summary>Null for a name that leaves the data folder: scripts come over the network.</summary>
    private static string? LocalPath(string name)
    {
        string folder = Path.GetFullPath(Runtime.Current.Folders.Persistent) + Path.DirectorySeparatorChar;
        string path = Path.GetFullPath(folder + name);
        if (name.Length > 0 && path.StartsWith(folder, StringComparison.Ordinal))
            return path;
        Log.Error($"Scripts can't use a local file named \"{name}\"");
        return null;
    }
}
