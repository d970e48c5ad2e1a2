using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>
/// How deep scripts and host functions may call each other. Lua ends the nesting of native calls after 200 levels by raising an error.
/// A host function needs a few levels for its protected calls and for reporting its failure, so it asks <see cref="HasRoom"/> before
/// anything else and leaves the last ones alone.
/// </summary>
public static unsafe partial class LuaDLL
{
    // 200 levels take more stack than this, whatever they are made of. Below it no check is needed.
    private const long ShallowStackBytes = 16 * 1024;

    // Every coroutine counts its levels anew, so the levels alone don't keep the process's own stack from running out.
    private const long MaxStackBytes = 768 * 1024;

    private const int RunError = 2;

    private static nint s_stackStart;

    /// <summary>Protected calls that have not returned yet. While there are any, no state may be closed.</summary>
    internal static int RunningCalls { get; private set; }

    private static long StackUsed
    {
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        get
        {
            byte here;
            return Math.Abs(s_stackStart - (nint)(&here));
        }
    }

    /// <summary>False when a host function must answer <see cref="ScriptError.RaiseTooDeep"/> and do nothing else.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool HasRoom(nint l) => StackUsed < ShallowStackBytes || FindsRoom(l);

    /// <summary>Tries a few more levels in a protected call.</summary>
    private static bool FindsRoom(nint l)
    {
        lua_getref(l, Reserved.Room);
        bool found = LuaNative.lua_pcall(l, 0, 1, 0) == 0 && LuaNative.lua_toboolean(l, -1) != 0;
        LuaNative.lua_settop(l, -2);
        return found;
    }

    /// <summary>Calls the function below its arguments: 0 and the results, or an error code and the error value.</summary>
    public static int lua_pcall(nint l, int argumentCount, int resultCount, int handler)
    {
        if (!Enter(l, argumentCount + 1)) return RunError;
        int status = LuaNative.lua_pcall(l, argumentCount, resultCount, handler);
        RunningCalls--;
        return status;
    }

    /// <summary>Starts or continues a coroutine: 0 when it ended, 1 when it yielded, else an error code.</summary>
    public static int lua_resume(nint l, int argumentCount)
    {
        if (!Enter(l, argumentCount)) return RunError;
        int status = LuaNative.lua_resume(l, argumentCount);
        RunningCalls--;
        return status;
    }

    private static bool Enter(nint l, int valuesOnTop)
    {
        if (RunningCalls == 0)
        {
            byte here;
            s_stackStart = (nint)(&here);
        }
        else if (StackUsed > MaxStackBytes)
        {
            lua_pop(l, valuesOnTop);
            lua_getref(l, Reserved.TooDeep);
            return false;
        }
        RunningCalls++;
        return true;
    }
}
