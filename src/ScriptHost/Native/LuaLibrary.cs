namespace Sarvil;

/// <summary>The native library of Lua.</summary>
public static class LuaLibrary
{
    /// <summary>Loads it now, so that a program can say what is missing before it opens a window.</summary>
    /// <exception cref="DllNotFoundException">With a message that tells what to install.</exception>
    public static void Require() => LuaNative.lua_close(LuaNative.luaL_newstate());
}
