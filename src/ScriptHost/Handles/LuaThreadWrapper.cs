using Sarvil;

namespace Tolk;

/// <summary>A script function that host code runs as a coroutine, from yield to yield.</summary>
public class LuaThreadWrapper : SarvilVar
{
    private const int Finished = 0;
    private const int Yielded = 1;

    private nint _thread;

    public LuaThreadWrapper(LuaFunction func)
    {
        state = func.State;
        nint l = func.L;
        _thread = LuaDLL.lua_newthread(l);
        valueref = LuaDLL.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX);
        func.push(l);
        LuaDLL.lua_xmove(l, _thread, 1);
    }

    public bool EqualsTo(nint l) => l == _thread;

    /// <summary>
    /// Runs the thread until it yields: true and what it yielded. False when it has ended or failed, which is logged.
    /// </summary>
    public bool Resume(out object? retVal, object?[]? args = null)
    {
        retVal = null;
        if (_thread == 0) return false;
        _ = L; // Refuses a closed state, whose threads are gone.
        int status = LuaDLL.lua_status(_thread);
        if (status is not (Finished or Yielded))
        {
            Logger.LogError($"thread: wrong status ?= {status}");
            return false;
        }
        int count = args?.Length ?? 0;
        LuaDLL.lua_checkstack(_thread, count + 1);
        foreach (object? argument in args ?? []) SarvilObject.pushVar(_thread, argument);
        nint outer = State.RoutineThread;
        State.RoutineThread = _thread;
        int result = LuaDLL.lua_resume(_thread, count);
        State.RoutineThread = outer;
        if (result == Finished) return false;
        if (result == Yielded)
        {
            retVal = TopObjects(LuaDLL.lua_gettop(_thread));
            return true;
        }
        Logger.LogError($"wrong result ?= {result} err: {LuaDLL.lua_tostring(_thread, -1)}");
        return false;
    }

    /// <summary>The values on the thread's stack: null for none, the value itself for one, else an array.</summary>
    public object? TopObjects(int n)
    {
        if (n == 0) return null;
        if (n == 1) return SarvilObject.checkVar(_thread, -1);
        object?[] values = new object?[n];
        for (int i = 0; i < n; i++) values[i] = SarvilObject.checkVar(_thread, i + 1);
        return values;
    }

    public override void Dispose(bool disposeManagedResources)
    {
        base.Dispose(disposeManagedResources);
        _thread = 0;
    }
}
