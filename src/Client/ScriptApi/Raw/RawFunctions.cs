using System.Collections.Concurrent;
using Engine;
using Sarvil;

namespace Corelay.ScriptApi;

/// <summary>
/// Registers the functions that work on the script stack themselves. A wrong argument is the script's error; any other failure is
/// logged, and the script gets no result.
/// </summary>
internal sealed class RawFunctions
{
    // The bridge keeps every function that it has been given, so each is wrapped once for all runs.
    private static readonly ConcurrentDictionary<LuaCSFunction, LuaCSFunction> s_guarded = [];

    private readonly HashSet<string> _names = [];

    /// <summary>Puts a function among the globals or, emptying the stack, into a global table. A name counts once.</summary>
    public static void RegisterFunc(nint L, LuaCSFunction func, string funcName, string? tableName)
    {
        if (!CheckFuncName(funcName, tableName))
            return;
        LuaCSFunction guarded = s_guarded.GetOrAdd(func, function => state => Guard(state, function, funcName));
        if (string.IsNullOrEmpty(tableName))
        {
            LuaDLL.lua_pushcfunction(L, guarded);
            LuaDLL.lua_setglobal(L, funcName);
            return;
        }

        LuaDLL.lua_getglobal(L, tableName);
        if (!LuaDLL.lua_istable(L, -1))
        {
            LuaDLL.lua_newtable(L);
            LuaDLL.lua_pushvalue(L, -1);
            LuaDLL.lua_setglobal(L, tableName);
        }

        // The table of a bound class refuses ordinary assignments.
        LuaDLL.lua_pushstring(L, funcName);
        LuaDLL.lua_pushcfunction(L, guarded);
        LuaDLL.lua_rawset(L, -3);
        LuaDLL.lua_settop(L, 0);
    }

    /// <summary>True the first time that this run sees the name.</summary>
    public static bool CheckFuncName(string funcName, string? tableName) =>
        Runtime.Current.Get<RawFunctions>()._names.Add(string.IsNullOrEmpty(tableName) ? funcName : $"{tableName}.{funcName}");

    private static int Guard(nint L, LuaCSFunction function, string name)
    {
        try
        {
            return function(L);
        }
        catch (Exception e) when (e is not LuaException)
        {
            Runtime.Current.Log.WriteRepeated(e, $"The script function {name}");
            return 0;
        }
    }
}
