/*
 * Gives the call codec access to a script stack, in both directions. For a call being sent, Enter
 * puts one argument or table item on top, the readers inspect that top value, and Leave restores
 * the height before it. For a received call, the result methods push values that become the
 * handler's arguments. Only the reading side uses the remembered heights.
 */
using Corelay.Formats;
using Sarvil;

namespace Corelay.Net;

/// <summary>The values of a call on a script stack.</summary>
internal sealed class ScriptCallValues(nint l, int firstArgument = 0) : ICallArguments, ICallResults
{
    // A message leaves more than one value behind, so each step remembers where it began.
    private readonly Stack<int> _tops = new();

    /// <summary>Starts over for the next call, which may come from another coroutine.</summary>
    public void Reset(nint stack)
    {
        l = stack;
        // A height left by a call that broke off would make Enter take the next call's first
        // argument for a table item.
        _tops.Clear();
    }

    public void Enter(int n)
    {
        // Eight slots are what TryMessage needs at its peak: the value, key, fields, handler,
        // library table, function and two copies.
        LuaDLL.lua_checkstack(l, 8);
        int top = LuaDLL.lua_gettop(l);
        // At depth zero n counts arguments: with firstArgument 2, n = 1 reads slot 2. Deeper, n
        // indexes the table on top.
        if (_tops.Count == 0)
            LuaDLL.lua_pushvalue(l, firstArgument + n - 1);
        else
            LuaDLL.lua_rawgeti(l, -1, n);
        _tops.Push(top);
    }

    public void Leave() => LuaDLL.lua_settop(l, _tops.Pop());

    double ICallArguments.Number() => LuaDLL.lua_tonumber(l, -1);

    public bool TryBoolean(out bool value)
    {
        // The value is mere truthiness, so a number yields true here; it counts only if the method
        // returns true.
        value = LuaDLL.lua_toboolean(l, -1);
        return LuaDLL.lua_isboolean(l, -1);
    }

    public bool TryBytes(out ReadOnlySpan<byte> bytes) => LuaDLL.TryGetBytes(l, -1, out bytes);

    /// <summary>
    /// -1 tells a value that is no table from an empty table, which gives 0.
    /// </summary>
    public int TableLength() => LuaDLL.lua_istable(l, -1) ? LuaDLL.lua_rawlen(l, -1) : -1;

    /// <summary>The value is a table { name = fields }; the scripts' own library encodes the fields.</summary>
    public bool TryMessage(out ReadOnlySpan<byte> name, out ReadOnlySpan<byte> data)
    {
        name = data = default;
        if (!LuaDLL.lua_istable(l, -1))
            return false;
        LuaDLL.lua_pushnil(l);
        if (!LuaDLL.lua_next(l, -2) || LuaDLL.lua_type(l, -2) != LuaTypes.LUA_TSTRING || !LuaDLL.lua_istable(l, -1))
            return false;
        int fields = LuaDLL.lua_gettop(l);

        LuaDLL.lua_pushcfunction(l, LuaDLL.LuaErrorHandler);
        int handler = LuaDLL.lua_gettop(l);
        LuaDLL.lua_getglobal(l, "protobuf");
        if (!LuaDLL.lua_istable(l, -1))
            return false;
        LuaDLL.lua_getfield(l, -1, "encode");
        if (!LuaDLL.lua_isfunction(l, -1))
            return false;
        // Absolute positions still find the name and fields beneath what was pushed since.
        LuaDLL.lua_pushvalue(l, fields - 1);
        LuaDLL.lua_pushvalue(l, fields);
        return LuaDLL.lua_pcall(l, 2, 1, handler) == 0
            && LuaDLL.TryGetBytes(l, -1, out data)
            && LuaDLL.TryGetBytes(l, fields - 1, out name);
    }

    void ICallResults.Number(double value) => LuaDLL.lua_pushnumber(l, value);

    public void Boolean(bool value) => LuaDLL.lua_pushboolean(l, value);

    public void Bytes(ReadOnlySpan<byte> bytes) => LuaDLL.lua_pushlstring(l, bytes);

    public void Message(ReadOnlySpan<byte> name, ReadOnlySpan<byte> data)
    {
        LuaDLL.lua_createtable(l, 0, 1);
        LuaDLL.lua_pushlstring(l, name);
        LuaDLL.lua_pushlstring(l, data);
        LuaDLL.lua_rawset(l, -3);
    }

    public void BeginTable(int count)
    {
        LuaDLL.lua_checkstack(l, 3);
        LuaDLL.lua_createtable(l, count, 0);
    }

    /// <summary>
    /// Pops the top value into the table right below it, so each value must be pushed after
    /// BeginTable and stored before the next.
    /// </summary>
    public void Store(int index) => LuaDLL.lua_rawseti(l, -2, index);
}
