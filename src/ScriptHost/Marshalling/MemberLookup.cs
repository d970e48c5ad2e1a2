using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// Reads and writes members of host objects: the "__index" and "__newindex" of every registered type. A type's metatables form a chain
/// of parents, in which a method is a function and a property is a table { getter, setter }. Nothing is cached, because scripts may
/// replace a member at any time. Methods and generated accessors are served here; the rest is left to the prelude.
/// </summary>
internal static unsafe class MemberLookup
{
    internal const int Getter = 1;
    internal const int Setter = 2;

    /// <summary>Each level leaves two values on the stack, which has room for 20.</summary>
    private const int MaxLevels = 8;

    /// <summary>The upvalue that holds the text "__parent".</summary>
    private const int ParentKey = LuaIndexes.LUA_GLOBALSINDEX - 1;

    private static readonly delegate* unmanaged[Cdecl]<nint, int> s_get = &Get;
    private static readonly delegate* unmanaged[Cdecl]<nint, int> s_set = &Set;

    internal static void PushReader(nint l) => Push(l, &Read);

    internal static void PushWriter(nint l) => Push(l, &Write);

    /// <summary>Pushes a generated getter or setter as a script function. Its address is an upvalue, which no script can change.</summary>
    internal static void PushAccessor(nint l, int half, delegate*<nint, int> accessor)
    {
        LuaNative.lua_pushlightuserdata(l, (nint)accessor);
        LuaNative.lua_pushcclosure(l, half == Getter ? s_get : s_set, 1);
    }

    private static void Push(nint l, delegate* unmanaged[Cdecl]<nint, int> lookup)
    {
        LuaDLL.lua_pushstring(l, "__parent");
        LuaNative.lua_pushcclosure(l, lookup, 1);
    }

    /// <summary>A method, the most frequent case, needs no try block: calls of native code are slower in there.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Read(nint l)
    {
        LuaTypes kind = Find(l);
        if (kind == LuaTypes.LUA_TFUNCTION) return 1;
        nint getter = kind == LuaTypes.LUA_TTABLE ? AddressOf(l, Getter, s_get) : 0;
        LuaNative.lua_settop(l, 2);
        return Guarded(l, getter != 0 ? (delegate*<nint, int>)getter : &ReadInScript);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Write(nint l)
    {
        nint setter = Find(l) == LuaTypes.LUA_TTABLE ? AddressOf(l, Setter, s_set) : 0;
        LuaNative.lua_settop(l, 3);
        return Guarded(l, setter != 0 ? (delegate*<nint, int>)setter : &WriteInScript);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Get(nint l) => Guarded(l, OwnAccessor(l));

    /// <summary>Setters expect the value where "__newindex" has it, after the object and the member's name.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Set(nint l)
    {
        LuaNative.lua_settop(l, 2);
        LuaNative.lua_pushvalue(l, 2);
        return Guarded(l, OwnAccessor(l));
    }

    private static delegate*<nint, int> OwnAccessor(nint l) =>
        (delegate*<nint, int>)LuaNative.lua_touserdata(l, LuaDLL.lua_upvalueindex(1));

    private static int Guarded(nint l, delegate*<nint, int> access)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try { return access(l); }
        catch (Exception failure) { return ScriptError.Raise(l, failure); }
    }

    /// <summary>Searches the metatables of object 1 for member 2 and leaves it on the stack top.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static LuaTypes Find(nint l)
    {
        if (LuaNative.lua_getmetatable(l, 1) == 0) return LuaTypes.LUA_TNIL;
        for (int level = 0; level < MaxLevels; level++)
        {
            LuaNative.lua_pushvalue(l, 2);
            LuaNative.lua_rawget(l, -2);
            LuaTypes kind = LuaDLL.lua_type(l, -1);
            if (kind != LuaTypes.LUA_TNIL) return kind;
            LuaNative.lua_pushvalue(l, ParentKey);
            LuaNative.lua_rawget(l, -3);
            if (!LuaDLL.lua_istable(l, -1)) break;
        }
        return LuaTypes.LUA_TNIL;
    }

    /// <summary>The generated accessor behind one half of the property on the stack top; 0 when that half is anything else.</summary>
    private static nint AddressOf(nint l, int half, delegate* unmanaged[Cdecl]<nint, int> entry)
    {
        LuaNative.lua_rawgeti(l, -1, half);
        if (LuaNative.lua_tocfunction(l, -1) != (nint)entry) return 0;
        LuaNative.lua_getupvalue(l, -1, 1);
        return LuaNative.lua_touserdata(l, -1);
    }

    private static int ReadInScript(nint l) => CallPrelude(l, SarvilState.Of(l).index_func, 2, 1);

    private static int WriteInScript(nint l) => CallPrelude(l, SarvilState.Of(l).newindex_func, 3, 0);

    /// <summary>The prelude's lookup functions know every kind of member and report what is missing.</summary>
    private static int CallPrelude(nint l, LuaFunction lookup, int argumentCount, int resultCount)
    {
        lookup.push(l);
        LuaNative.lua_insert(l, 1);
        return LuaDLL.lua_pcall(l, argumentCount, resultCount, 0) == 0 ? resultCount : ScriptError.Raise(l, LuaDLL.lua_tostring(l, -1));
    }
}
