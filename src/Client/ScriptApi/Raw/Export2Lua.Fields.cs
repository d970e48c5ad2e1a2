using Sarvil;

// Fields of the table on top of the stack. A field that is absent or of another type gives 0 or null; the stack stays as it was.
public partial class Export2Lua
{
    internal static double GetTableNumber(nint L, string key) => ReadField(L, key, LuaDLL.lua_tonumber);

    private static int GetTableInt(nint L, string key) => ReadField(L, key, LuaDLL.lua_tointeger);

    private static string? GetTableString(nint L, string key) => ReadField(L, key, TextOrNull);

    private static string? TextOrNull(nint L, int index) => LuaDLL.lua_isstring(L, index) ? LuaDLL.lua_tostring(L, index) : null;

    private static T ReadField<T>(nint L, string key, Func<nint, int, T> read)
    {
        LuaDLL.lua_pushstring(L, key);
        LuaDLL.lua_rawget(L, -2);
        T value = read(L, -1);
        LuaDLL.lua_pop(L, 1);
        return value;
    }
}
