using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>
/// Raises a script error for a host function. Host code can't do that itself, because the machine raises by jumping over the frames
/// in between, and a jump over managed frames ends the process. So the failed function leaves the message with a small script
/// function, has the machine call that one as soon as the host function has returned, and returns. Calls that succeed pay nothing.
/// </summary>
internal static unsafe class ScriptError
{
    private const int AtReturn = 2;

    private static nint s_hook;

    internal static void Open(nint l)
    {
        byte[] script = ScriptText.Bytes("Raise.lua");
        if (LuaDLL.luaL_loadbuffer(l, script, script.Length, "@Raise.lua") != 0 || LuaDLL.lua_pcall(l, 0, 1, 0) != 0)
            throw new LuaException(LuaDLL.lua_tostring(l, -1));
        LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, Reserved.Raise);
        s_hook = LuaNative.lua_gethook(l);
        LuaNative.lua_sethook(l, 0, 0, 0);
    }

    /// <summary>Ends a host function: return what this returns. Never throws.</summary>
    internal static int Raise(nint l, string message)
    {
        LuaNative.lua_settop(l, 0);
        LuaDLL.lua_pushstring(l, message);
        return RaiseTop(l);
    }

    /// <summary>The same for a function that was called too deep. This allocates nothing outside a protected call.</summary>
    internal static int RaiseTooDeep(nint l)
    {
        LuaNative.lua_settop(l, 0);
        LuaDLL.lua_getref(l, Reserved.TooDeep);
        return RaiseTop(l);
    }

    private static int RaiseTop(nint l)
    {
        LuaDLL.lua_getref(l, Reserved.Raise);
        LuaNative.lua_insert(l, -2);
        LuaNative.lua_pushlightuserdata(l, l);
        LuaNative.lua_insert(l, -2);
        if (LuaNative.lua_pcall(l, 2, 0, 0) == 0) LuaNative.lua_sethook(l, s_hook, AtReturn, 0);
        LuaNative.lua_settop(l, 0);
        return 0;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    internal static int Raise(nint l, Exception failure) => Raise(l, HostFunctions.TextOf(failure));
}
