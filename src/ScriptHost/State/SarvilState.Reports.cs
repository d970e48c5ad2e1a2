using System.Text;
using Engine;

namespace Sarvil;

/// <summary>What scripts print, and what is written when one fails.</summary>
public partial class SarvilState
{
    /// <summary>The message handler that a new state takes. A state keeps the one it started with.</summary>
    public static LuaCSFunction errorFunc = errorReport;

    /// <summary>Whether every printed text is followed by where it was printed.</summary>
    public static bool printTrace;

    public OutputDelegate? logDelegate;
    public OutputDelegate? errorDelegate;
    public OutputDelegate? warnDelegate;

    private int _handler;
    private LuaFunction? _dumpStack;

    public delegate void OutputDelegate(string text);

    /// <summary>The prelude's lookup functions, shared by the metatables of all host types.</summary>
    internal LuaFunction index_func { get; private set; } = null!;

    internal LuaFunction newindex_func { get; private set; } = null!;

    private void RunPrelude(nint l)
    {
        int handler = pushTry(l);
        byte[] prelude = ScriptText.Bytes("Prelude.lua");
        if (LuaDLL.luaL_loadbuffer(l, prelude, prelude.Length, DefaultChunkName) != 0) throw new LuaException(LuaDLL.lua_tostring(l, -1));
        PushHostFunctions(l);
        if (lua_pcall(l, 1, 3, handler) != 0) throw new LuaException("The script prelude failed.");
        SarvilObject.checkType(l, -3, out LuaFunction? index);
        SarvilObject.checkType(l, -2, out LuaFunction? newIndex);
        SarvilObject.checkType(l, -1, out _dumpStack);
        (index_func, newindex_func) = (index!, newIndex!);
        LuaDLL.lua_settop(l, 0);

        LuaDLL.lua_pushlightuserdata(l, l);
        LuaDLL.lua_setglobal(l, "__main_state");
    }

    private static void PushHostFunctions(nint l)
    {
        LuaDLL.lua_newtable(l);
        Add("print", print, false);
        Add("printerror", printerror, false);
        Add("warn", warn, false);
        Add("logError", logError, false);
        Add("allowsCompiled", allowsCompiled, false);
        Add("quit", quit, false);
        Add("import", import, true);
        Add("loadfile", loadfile, true);
        Add("loader", loader, true);
        LuaDLL.lua_getref(l, Reserved.Traceback);
        LuaDLL.lua_setfield(l, -2, "traceback");

        void Add(string name, LuaCSFunction function, bool answersFlag)
        {
            if (answersFlag) pushcsfunction(l, function);
            else LuaDLL.lua_pushcfunction(l, function);
            LuaDLL.lua_setfield(l, -2, name);
        }
    }

    // Printing

    internal static int print(nint l)
    {
        string text = Printed(l);
        Logger.Log(text);
        Of(l).logDelegate?.Invoke(text);
        return 0;
    }

    internal static int printerror(nint l)
    {
        string text = Printed(l);
        Logger.LogError(text);
        Of(l).errorDelegate?.Invoke(text);
        return 0;
    }

    internal static int warn(nint l)
    {
        string text = Printed(l);
        Logger.LogWarning(text);
        Of(l).warnDelegate?.Invoke(text);
        return 0;
    }

    private static string Printed(nint l)
    {
        StringBuilder text = new();
        int count = LuaDLL.lua_gettop(l);
        for (int i = 1; i <= count; i++)
        {
            if (i > 1) text.Append("    ");
            LuaDLL.lua_getglobal(l, "tostring");
            LuaDLL.lua_pushvalue(l, i);
            LuaDLL.lua_call(l, 1, 1);
            text.Append(LuaDLL.lua_tostring(l, -1));
            LuaDLL.lua_pop(l, 1);
        }
        if (printTrace) text.Append('\n').Append(Traceback(l, null, 1));
        return text.ToString();
    }

    // Services of the prelude

    private static int logError(nint l)
    {
        Logger.LogError(LuaDLL.lua_tostring(l, 1));
        return 0;
    }

    private static int allowsCompiled(nint l)
    {
        LuaDLL.lua_pushboolean(l, LuaDLL.AllowCompiledChunks);
        return 1;
    }

    private static int quit(nint l)
    {
        Runtime.Current.Quit();
        return 0;
    }

    // Errors

    /// <summary>Pushes this state's message handler and answers its position.</summary>
    public int pushTry(nint l)
    {
        if (_handler == 0)
        {
            LuaDLL.lua_pushcfunction(l, errorFunc);
            _handler = LuaDLL.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX);
        }
        LuaDLL.lua_getref(l, _handler);
        return LuaDLL.lua_gettop(l);
    }

    /// <summary>Runs a host function protected, without arguments and results. A failure is reported like a script error.</summary>
    public static void pcall(nint l, LuaCSFunction function)
    {
        int top = LuaDLL.lua_gettop(l);
        int handler = SarvilObject.pushTry(l);
        LuaDLL.lua_pushcfunction(l, function);
        Of(l).lua_pcall(l, 0, 0, handler);
        LuaDLL.lua_settop(l, top);
    }

    /// <summary>A protected call. Lua calls no handler when memory runs out or the handler itself fails, so that is logged here.</summary>
    public int lua_pcall(nint l, int nArgs, int nResults, int errfunc)
    {
        const int outOfMemory = 4;
        const int handlerFailed = 5;
        int status = LuaDLL.lua_pcall(l, nArgs, nResults, errfunc);
        if (status is outOfMemory or handlerFailed) Logger.LogError($"script error without a report: {LuaDLL.lua_tostring(l, -1)}");
        return status;
    }

    /// <summary>
    /// Writes one report of a script error: message, traceback and the variables of every level. The failed call gives nil.
    /// </summary>
    [MessageHandler]
    internal static int errorReport(nint l)
    {
        SarvilState state = Of(l);
        if (!LuaDLL.HasRoom(l)) return LuaDLL.ShortReport(l);
        string report = $"{Traceback(l, ErrorText(l), 2)}\n{state.DumpStack(l)}";
        Logger.LogError(report);
        state.errorDelegate?.Invoke(report);
        return 0;
    }

    /// <summary>The error value that a message handler was given, as a text.</summary>
    internal static string ErrorText(nint l)
    {
        LuaDLL.lua_getref(l, Reserved.Text);
        LuaDLL.lua_pushvalue(l, 1);
        string text = LuaDLL.lua_pcall(l, 1, 1, 0) == 0 ? LuaDLL.lua_tostring(l, -1) : LuaDLL.luaL_typename(l, 1);
        LuaDLL.lua_pop(l, 1);
        return text;
    }

    /// <summary>The message and where the script was. Level 1 is the function that called the host, or the host function itself.</summary>
    internal static string Traceback(nint l, string? message, int level)
    {
        int top = LuaDLL.lua_gettop(l);
        LuaDLL.lua_getref(l, Reserved.Traceback);
        LuaDLL.lua_pushstring(l, message ?? "");
        LuaDLL.lua_pushinteger(l, level);
        string text = LuaDLL.lua_pcall(l, 2, 1, 0) == 0 ? LuaDLL.lua_tostring(l, -1) : message ?? "";
        LuaDLL.lua_settop(l, top);
        return text;
    }

    private string DumpStack(nint l)
    {
        if (_dumpStack is null) return "";
        int top = LuaDLL.lua_gettop(l);
        _dumpStack.push(l);
        string text = LuaDLL.lua_pcall(l, 0, 1, 0) == 0 ? LuaDLL.lua_tostring(l, -1) : "";
        LuaDLL.lua_settop(l, top);
        return text;
    }
}
