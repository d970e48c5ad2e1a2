using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// Reads and writes members of host objects: the "__index" and "__newindex" of every registered type. A type's metatables form a chain
/// of parents, so each type remembers the members that scripts found so far in one flat table. There a method stands as the function
/// that scripts get, and a property as the address of its getter or setter, which is called on the spot.
/// </summary>
internal static unsafe class MemberLookup
{
    // A property in a metatable is a table { getter, setter, address of the getter, address of the setter }. Only those of generated
    // wrappers have addresses.
    internal const int Getter = 1;
    internal const int Setter = 2;
    internal const int GetterAddress = 3;
    internal const int SetterAddress = 4;

    /// <summary>The flat table.</summary>
    private const int Known = LuaIndexes.LUA_GLOBALSINDEX - 1;

    internal static void PushReader(nint l) => Push(l, &Read);

    internal static void PushWriter(nint l) => Push(l, &Write);

    private static void Push(nint l, delegate* unmanaged[Cdecl]<nint, int> lookup)
    {
        LuaNative.lua_createtable(l, 0, 0);
        LuaNative.lua_pushcclosure(l, lookup, 1);
    }

    /// <summary>A known method, the most frequent case, needs no try block: calls of native code are slower in there.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Read(nint l)
    {
        LuaNative.lua_pushvalue(l, 2);
        LuaNative.lua_rawget(l, Known);
        return LuaNative.lua_type(l, -1) == (int)LuaTypes.LUA_TFUNCTION ? 1 : ReadGuarded(l);
    }

    private static int ReadGuarded(nint l)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try { return ReadOther(l); }
        catch (Exception failure) { return ScriptError.Raise(l, failure); }
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static int ReadOther(nint l)
    {
        nint getter = LuaNative.lua_touserdata(l, -1);
        if (getter == 0)
        {
            LuaTypes kind = Learn(l, GetterAddress);
            if (kind == LuaTypes.LUA_TFUNCTION) return 1;
            if (kind != LuaTypes.LUA_TLIGHTUSERDATA) return Ask(l, SarvilState.Of(l).index_func, 2, 1);
            getter = LuaNative.lua_touserdata(l, -1);
        }
        return ((delegate*<nint, int>)getter)(l);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Write(nint l)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try { return WriteMember(l); }
        catch (Exception failure) { return ScriptError.Raise(l, failure); }
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static int WriteMember(nint l)
    {
        LuaNative.lua_pushvalue(l, 2);
        LuaNative.lua_rawget(l, Known);
        nint setter = LuaNative.lua_touserdata(l, -1);
        if (setter == 0)
        {
            if (Learn(l, SetterAddress) != LuaTypes.LUA_TLIGHTUSERDATA) return Ask(l, SarvilState.Of(l).newindex_func, 3, 0);
            setter = LuaNative.lua_touserdata(l, -1);
        }
        return ((delegate*<nint, int>)setter)(l);
    }

    /// <summary>
    /// Searches the metatables of object 1 for member 2. Leaves what it found on the stack top and remembers it; nil when there is no
    /// such member, or one that only script code can answer.
    /// </summary>
    private static LuaTypes Learn(nint l, int addressKey)
    {
        if (LuaNative.lua_getmetatable(l, 1) == 0) return LuaTypes.LUA_TNIL;
        while (LuaNative.lua_type(l, -1) == (int)LuaTypes.LUA_TTABLE)
        {
            LuaNative.lua_pushvalue(l, 2);
            LuaNative.lua_rawget(l, -2);
            LuaTypes kind = (LuaTypes)LuaNative.lua_type(l, -1);
            if (kind == LuaTypes.LUA_TTABLE)
            {
                LuaNative.lua_rawgeti(l, -1, addressKey);
                kind = (LuaTypes)LuaNative.lua_type(l, -1);
                if (kind == LuaTypes.LUA_TNIL) return kind;
            }
            if (kind == LuaTypes.LUA_TLIGHTUSERDATA || (kind == LuaTypes.LUA_TFUNCTION && addressKey == GetterAddress))
            {
                LuaNative.lua_pushvalue(l, 2);
                LuaNative.lua_pushvalue(l, -2);
                LuaNative.lua_rawset(l, Known);
                return kind;
            }
            LuaNative.lua_settop(l, -2);
            LuaDLL.lua_pushstring(l, "__parent");
            LuaNative.lua_rawget(l, -2);
            LuaNative.lua_remove(l, -2);
        }
        return LuaTypes.LUA_TNIL;
    }

    /// <summary>Leaves the access to the prelude's lookup function, which knows every kind of member and reports what is missing.</summary>
    private static int Ask(nint l, LuaFunction lookup, int argumentCount, int resultCount)
    {
        LuaNative.lua_settop(l, argumentCount);
        lookup.push(l);
        LuaNative.lua_insert(l, 1);
        return LuaDLL.lua_pcall(l, argumentCount, resultCount, 0) == 0 ? resultCount : ScriptError.Raise(l, LuaDLL.lua_tostring(l, -1));
    }
}
