using System.Collections;

namespace Sarvil;

/// <summary>A script table that the host keeps, reads and writes.</summary>
public class LuaTable : SarvilVar, IEnumerable<LuaTable.TablePair>
{
    public LuaTable(nint l, int r) : base(l, r) { }

    public LuaTable(SarvilState l, int r) : base(l, r) { }

    /// <summary>A new, empty table.</summary>
    public LuaTable(SarvilState state)
    {
        this.state = state;
        LuaDLL.lua_newtable(L);
        valueref = LuaDLL.luaL_ref(L, LuaIndexes.LUA_REGISTRYINDEX);
    }

    public readonly record struct TablePair(object? key, object? value);

    /// <summary>The value at a dotted path, metamethods honoured.</summary>
    public object? this[string key]
    {
        get => get(key, false, false);
        set => set(key, value, false, false);
    }

    public object? this[int index]
    {
        get => State.getObject(valueref, index, false);
        set => State.setObject(valueref, index, value, false);
    }

    public object? get(string key, bool wholekey, bool rawget) => State.getObject(valueref, key, wholekey, rawget);

    public void set(string key, object? v, bool wholekey, bool rawset) => State.setObject(valueref, key, v, wholekey, rawset);

    /// <summary>Calls the function at a dotted path inside the table. The table itself is not passed.</summary>
    public object? invoke(string func, params object?[]? args)
    {
        object? value = this[func];
        if (value is null) throw new LuaException($"Can't find {func} function");
        using LuaFunction function = (LuaFunction)value;
        return function.call(args);
    }

    /// <summary>The length of the array part; "__len" is not asked.</summary>
    public int length()
    {
        nint l = L;
        push(l);
        int length = LuaDLL.lua_rawlen(l, -1);
        LuaDLL.lua_pop(l, 1);
        return length;
    }

    public bool IsEmpty
    {
        get
        {
            using Enumerator entries = GetEnumerator();
            return !entries.MoveNext();
        }
    }

    public Enumerator GetEnumerator() => new(this);

    IEnumerator<TablePair> IEnumerable<TablePair>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>
    /// Walks the entries. The walk has a coroutine of its own as its stack, so the caller may use the main stack meanwhile.
    /// </summary>
    public sealed class Enumerator : IEnumerator<TablePair>
    {
        private const int TableIndex = 1;

        private readonly LuaThread _walk;
        private readonly nint _stack;
        private bool _ended;

        internal Enumerator(LuaTable table)
        {
            nint l = table.L;
            _stack = LuaDLL.lua_newthread(l);
            _walk = new LuaThread(l, LuaDLL.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX));
            table.push(l);
            LuaDLL.lua_xmove(l, _stack, 1);
            LuaDLL.lua_pushnil(_stack);
        }

        /// <summary>The entry reached last. Tables and functions in it are new handles.</summary>
        public TablePair Current => new(SarvilObject.checkVar(_stack, TableIndex + 1), SarvilObject.checkVar(_stack, TableIndex + 2));

        object IEnumerator.Current => Current;

        public bool MoveNext()
        {
            _ = _walk.L;
            if (_ended) return false;
            LuaDLL.lua_settop(_stack, TableIndex + 1);
            _ended = !LuaDLL.lua_next(_stack, TableIndex);
            return !_ended;
        }

        public void Reset()
        {
            _ = _walk.L;
            LuaDLL.lua_settop(_stack, TableIndex);
            LuaDLL.lua_pushnil(_stack);
            _ended = false;
        }

        public void Dispose() => _walk.Dispose();
    }
}
