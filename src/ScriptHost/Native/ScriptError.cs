using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>
/// Raises a script error for a host function. Host code can't do that itself, because Lua raises by jumping over the frames in
/// between, and a jump over managed frames ends the process. So the failed function leaves the message on its stack, sets a return
/// hook (Raise.lua) and returns; the hook raises the error. Calls that succeed pay nothing.
/// </summary>
internal static class ScriptError
{
    private const int AtReturn = 2;

    /// <summary>The debug library's native hook, which calls the script function that its table holds for the running coroutine.</summary>
    private static nint s_hook;

    internal static void Open(nint l)
    {
        byte[] script = ScriptText.Bytes("Raise.lua");
        if (LuaDLL.luaL_loadbuffer(l, script, script.Length, "@Raise.lua") != 0 || LuaDLL.lua_pcall(l, 0, 2, 0) != 0)
            throw new LuaException(LuaDLL.lua_tostring(l, -1));
        LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, Reserved.Hooks);
        LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, Reserved.Raise);
        s_hook = LuaNative.lua_gethook(l);
        LuaNative.lua_sethook(l, 0, 0, 0);
        StateMemory.CheckLayout(l, s_hook);
    }

    /// <summary>Ends a host function: return what this returns. Never throws.</summary>
    internal static int Raise(nint l, string message)
    {
        LuaNative.lua_settop(l, 0);
        LuaDLL.lua_pushstring(l, message);
        return RaiseTop(l);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    internal static int Raise(nint l, Exception failure) => Raise(l, HostFunctions.TextOf(failure));

    /// <summary>The same for a function that was called too deep. This starts neither the collector nor a call.</summary>
    internal static int RaiseTooDeep(nint l)
    {
        LuaNative.lua_settop(l, 0);
        LuaDLL.lua_getref(l, Reserved.TooDeep);
        return RaiseTop(l);
    }

    /// <summary>
    /// Leaves what the hook reads: the message, the hook itself as a mark, and the script's own hook with its mask and count.
    /// </summary>
    private static int RaiseTop(nint l)
    {
        const int raise = 2, hooks = 5;
        LuaDLL.lua_getref(l, Reserved.Raise);
        LuaNative.lua_pushinteger(l, LuaNative.lua_gethookmask(l));
        LuaNative.lua_pushinteger(l, LuaNative.lua_gethookcount(l));
        LuaDLL.lua_getref(l, Reserved.Hooks);
        LuaNative.lua_pushlightuserdata(l, l);
        LuaNative.lua_rawget(l, hooks);

        LuaNative.lua_pushlightuserdata(l, l);
        LuaNative.lua_pushvalue(l, raise);
        LuaNative.lua_rawset(l, hooks);
        LuaNative.lua_remove(l, hooks);
        LuaNative.lua_sethook(l, s_hook, AtReturn, 0);
        StateMemory.AllowHooks(l);
        return 0;
    }
}
