namespace Sarvil;

/// <summary>Script values by path, by reference and from the stack. Whatever the outcome, the stack keeps its height.</summary>
public partial class SarvilState
{
    /// <summary>The global at a dotted path.</summary>
    public object? this[string path]
    {
        get => getObject(path);
        set => setObject(path, value);
    }

    /// <summary>The function at a path; null when there is nothing.</summary>
    public LuaFunction? getFunction(string path) => (LuaFunction?)getObject(path);

    /// <summary>The table at a path; null when there is nothing.</summary>
    public LuaTable? getTable(string path) => (LuaTable?)getObject(path);

    /// <summary>Calls a global function without arguments, if it exists.</summary>
    public object? run(string entry)
    {
        using LuaFunction? function = getFunction(entry);
        return function?.call();
    }

    /// <summary>Like <see cref="run"/>, but drops the results and leaves no garbage. False when there is no such function.</summary>
    public bool TryRun(string path)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            MakeRoom(4);
            int handler = SarvilObject.pushTry(l);
            LuaDLL.lua_pushglobaltable(l);
            if (!Descend(l, path, wholekey: false, raw: false) || !LuaDLL.lua_isfunction(l, -1)) return false;
            lua_pcall(l, 0, 0, handler);
            return true;
        }
        finally
        {
            LuaDLL.lua_settop(l, top);
            CloseIfAsked();
        }
    }

    public object? getObject(string path, bool wholekey = false, bool rawget = false)
    {
        nint l = L;
        LuaDLL.lua_pushglobaltable(l);
        return ReadPath(l, path, wholekey, rawget);
    }

    public void setObject(string path, object? v, bool wholekey = false, bool rawset = false)
    {
        nint l = L;
        LuaDLL.lua_pushglobaltable(l);
        WritePath(l, path, v, wholekey, rawset);
    }

    public object? getObject(int reference, string field, bool wholekey = false, bool rawget = false)
    {
        nint l = L;
        LuaDLL.lua_getref(l, reference);
        return ReadPath(l, field, wholekey, rawget);
    }

    public void setObject(int reference, string field, object? v, bool wholekey = false, bool rawset = false)
    {
        nint l = L;
        LuaDLL.lua_getref(l, reference);
        WritePath(l, field, v, wholekey, rawset);
    }

    public object? getObject(int reference, int index, bool rawget = false)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            LuaDLL.lua_getref(l, reference);
            LuaDLL.lua_pushinteger(l, index);
            // Only the array part is read raw.
            Get(l, rawget && index >= 1);
            return SarvilObject.checkVar(l, -1);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    public void setObject(int reference, int index, object? v, bool rawset = false)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            LuaDLL.lua_getref(l, reference);
            LuaDLL.lua_pushinteger(l, index);
            SarvilObject.pushVar(l, v);
            Set(l, rawset);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    /// <summary>Reads the entry whose key is a host object.</summary>
    public object? getObject(int reference, object key, bool rawget = false)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            LuaDLL.lua_getref(l, reference);
            SarvilObject.pushObject(l, key);
            Get(l, rawget);
            return SarvilObject.checkVar(l, -1);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    /// <summary>Stores a host object under another one, with metamethods.</summary>
    public void setObject(int reference, object key, object? v)
    {
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            LuaDLL.lua_getref(l, reference);
            SarvilObject.pushObject(l, key);
            SarvilObject.pushObject(l, v);
            Set(l, raw: false);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    /// <summary>Pops the values above a position: null for none, the value itself for one, else an array.</summary>
    public object? topObjects(int from)
    {
        nint l = L;
        int count = LuaDLL.lua_gettop(l) - from;
        if (count <= 0) return null;
        object?[] values = new object?[count];
        for (int i = 0; i < count; i++) values[i] = SarvilObject.checkVar(l, from + 1 + i);
        LuaDLL.lua_settop(l, from);
        return count == 1 ? values[0] : values;
    }

    /// <summary>A script function's stack has room for 20 values; more have to be asked for.</summary>
    internal void MakeRoom(int values)
    {
        if (!LuaDLL.lua_checkstack(L, values)) throw new LuaException($"No room for {values} more values on the script stack.");
    }

    /// <summary>Reads from the table on the stack top, and pops it.</summary>
    private static object? ReadPath(nint l, string path, bool wholekey, bool raw)
    {
        int top = LuaDLL.lua_gettop(l) - 1;
        try { return Descend(l, path, wholekey, raw) ? SarvilObject.checkVar(l, -1) : null; }
        finally { LuaDLL.lua_settop(l, top); }
    }

    /// <summary>Replaces the table on the stack top by the value at the path. False when a nil is met.</summary>
    private static bool Descend(nint l, ReadOnlySpan<char> path, bool wholekey, bool raw)
    {
        while (true)
        {
            int dot = wholekey ? -1 : path.IndexOf('.');
            LuaDLL.lua_pushstring(l, dot < 0 ? path : path[..dot]);
            Get(l, raw);
            if (LuaDLL.lua_isnil(l, -1)) return false;
            if (dot < 0) return true;
            path = path[(dot + 1)..];
        }
    }

    /// <summary>Writes into the table on the stack top, and pops it.</summary>
    private static void WritePath(nint l, string path, object? v, bool wholekey, bool raw)
    {
        int top = LuaDLL.lua_gettop(l) - 1;
        try
        {
            string[] keys = wholekey ? [path] : path.Split('.');
            foreach (string key in keys.AsSpan(0, keys.Length - 1))
            {
                LuaDLL.lua_pushstring(l, key);
                Get(l, raw);
            }
            LuaDLL.lua_pushstring(l, keys[^1]);
            SarvilObject.pushVar(l, v);
            Set(l, raw);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    /// <summary>Replaces the table and the key on the stack top by the value.</summary>
    private static void Get(nint l, bool raw)
    {
        if (raw) LuaDLL.lua_rawget(l, -2);
        else LuaDLL.lua_gettable(l, -2);
        LuaDLL.lua_remove(l, -2);
    }

    private static void Set(nint l, bool raw)
    {
        if (raw) LuaDLL.lua_rawset(l, -3);
        else LuaDLL.lua_settable(l, -3);
    }
}
