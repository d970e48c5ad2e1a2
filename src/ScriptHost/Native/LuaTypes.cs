namespace Sarvil;

/// <summary>A host function that scripts can call: takes the native state, returns the number of results it pushed.</summary>
public delegate int LuaCSFunction(nint luaState);

/// <summary>The kinds of script values, with Lua's own codes.</summary>
public enum LuaTypes
{
    LUA_TNONE = -1,
    LUA_TNIL = 0,
    LUA_TBOOLEAN = 1,
    LUA_TLIGHTUSERDATA = 2,
    LUA_TNUMBER = 3,
    LUA_TSTRING = 4,
    LUA_TTABLE = 5,
    LUA_TFUNCTION = 6,
    LUA_TUSERDATA = 7,
    LUA_TTHREAD = 8,
}

/// <summary>What <see cref="LuaDLL.lua_gc"/> can be asked for.</summary>
public enum LuaGCOptions
{
    LUA_GCSTOP = 0,
    LUA_GCRESTART = 1,
    LUA_GCCOLLECT = 2,
    LUA_GCCOUNT = 3,
    LUA_GCCOUNTB = 4,
    LUA_GCSTEP = 5,
    LUA_GCSETPAUSE = 6,
    LUA_GCSETSTEPMUL = 7,
}

/// <summary>Stack positions that stand for the registry and the globals.</summary>
public static class LuaIndexes
{
    public const int LUA_REGISTRYINDEX = -10000;
    public const int LUA_GLOBALSINDEX = -10002;
}

/// <summary>
/// Marks a host function that Lua calls while a script error is on its way. Such a function is pushed bare, so that
/// traceback levels count from the handler itself; when it fails, the failure is logged and the handler answers nothing.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class MessageHandlerAttribute : Attribute;

/// <summary>A script error, or a misuse of Lua, that reached host code.</summary>
public class LuaException(string message) : Exception(message);
