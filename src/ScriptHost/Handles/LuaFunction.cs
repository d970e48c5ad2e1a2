namespace Sarvil;

/// <summary>A script function that the host keeps and calls.</summary>
public class LuaFunction : SarvilVar
{
    public LuaFunction(nint l, int r) : base(l, r) { }

    public LuaFunction(SarvilState l, int r) : base(l, r) { }

    /// <summary>
    /// Calls the function with the arguments that are on the stack top, under the message handler at <paramref name="errfunc"/>.
    /// True leaves all results on the stack; false leaves nothing, and the handler has reported the error.
    /// </summary>
    public bool pcall(int nArgs, int errfunc)
    {
        if (!State.isMainThread())
        {
            Logger.LogError("Can't call lua function in bg thread");
            return false;
        }
        nint l = L;
        push(l);
        if (!LuaDLL.lua_isfunction(l, -1))
        {
            LuaDLL.lua_pop(l, 1);
            throw new LuaException("Call invalid function.");
        }
        LuaDLL.lua_insert(l, -nArgs - 1);
        if (State.lua_pcall(l, nArgs, LuaDLL.LUA_MULTRET, errfunc) == 0) return true;
        LuaDLL.lua_pop(l, 1);
        return false;
    }

    /// <summary>The same, and takes the message handler off the stack.</summary>
    public bool innerCall(int nArgs, int errfunc)
    {
        bool succeeded = pcall(nArgs, errfunc);
        LuaDLL.lua_remove(L, errfunc);
        return succeeded;
    }

    /// <summary>
    /// Calls the function. Null for an error (already reported) and for no result, an array for several results.
    /// </summary>
    public object? call(params object?[]? args) => Call(null, args);

    /// <summary>The same with a table as first argument, the way scripts call methods.</summary>
    public object? call(LuaTable self, params object?[]? args) => Call(self, args);

    public object? call() => Call(null, null);

    private object? Call(LuaTable? self, object?[]? args)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        int count = (args?.Length ?? 0) + (self is null ? 0 : 1);
        try
        {
            State.MakeRoom(count + 4);
            int handler = SarvilObject.pushTry(l);
            if (self is not null) self.push(l);
            foreach (object? argument in args ?? []) SarvilObject.pushVar(l, argument);
            return innerCall(count, handler) ? State.topObjects(handler - 1) : null;
        }
        finally
        {
            LuaDLL.lua_settop(l, top);
            State.CloseIfAsked();
        }
    }
}

/// <summary>
/// A script function behind a host delegate. There is one for each function, so that removing a delegate finds what adding it added.
/// </summary>
public class LuaDelegate(nint l, int r) : LuaFunction(l, r)
{
    /// <summary>The host delegate made for this function; null until first needed.</summary>
    public object? d;

    protected override SarvilState.UnRefAction ReleaseAction => unref;

    public static new void unref(nint l, int r)
    {
        SarvilObject.removeDelgate(l, r);
        LuaDLL.lua_unref(l, r);
    }
}
