using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>The readers that serve every type without a reader of its own. Generated wrappers and adapters call them.</summary>
public partial class SarvilObject
{
    public static T checkSelf<T>(nint l) where T : class
    {
        object o = checkObj(l, 1) ?? throw new LuaException("arg 1 expect self, but get null");
        return (T)o;
    }

    /// <summary>Whether the argument is there and isn't nil. A missing one takes the parameter's default value.</summary>
    protected static bool IsGiven(nint l, int p) => LuaDLL.lua_type(l, p) > LuaTypes.LUA_TNIL;

    /// <summary>The failure for an argument that was read as null, where the member's declaration allows none.</summary>
    protected static LuaException NullRefused(nint l, int p, string member, string expected) =>
        new($"{member} expect {expected}, got {LuaDLL.luaL_typename(l, p)}");

    protected static void RefuseNullElements<T>(T[]? array, string member) where T : class
    {
        int hole = array == null ? -1 : Array.IndexOf(array, null);
        if (hole >= 0) throw new LuaException($"{member} expect {typeof(T).Name} at index {hole + 1}, got nil");
    }

    /// <summary>Whether the arguments fit the types. Arguments that were left out fit.</summary>
    protected static bool Fits(nint l, int first, params ReadOnlySpan<Type> types)
    {
        int count = Math.Min(types.Length, LuaDLL.lua_gettop(l) - first + 1);
        for (int i = 0; i < count; i++)
            if (!matchType(l, first + i, types[i])) return false;
        return true;
    }

    /// <summary>Whether no number has a fraction. To scripts all numbers are alike, but an overload may take whole ones only.</summary>
    protected static bool AreWhole(nint l, int first)
    {
        for (int p = LuaDLL.lua_gettop(l); p >= first; p--)
            if (LuaDLL.lua_type(l, p) == LuaTypes.LUA_TNUMBER && !double.IsInteger(LuaDLL.lua_tonumber(l, p))) return false;
        return true;
    }

    public static bool checkType<T>(nint l, int p, out T? o) where T : class
    {
        object? v = checkVar(l, p);
        o = v as T;
        return o != null || v == null ? true : throw new LuaException($"arg {p} is not type of {typeof(T).Name}");
    }

    /// <summary>An enumeration value from its number.</summary>
    public static bool checkEnum<T>(nint l, int p, out T v) where T : unmanaged, Enum
    {
        checkType(l, p, out long number);
        v = Unsafe.As<long, T>(ref number);
        return true;
    }

    /// <summary>A copy of the structure in a userdata, which must be exactly of this type.</summary>
    public static bool checkValueType<T>(nint l, int p, out T v) where T : struct
    {
        v = (T)(checkObj(l, p) ?? throw new LuaException($"arg {p} expect {typeof(T).Name}, but get null"));
        return true;
    }

    public static bool checkNullable<T>(nint l, int p, out T? v) where T : struct
    {
        v = LuaDLL.lua_isnil(l, p) ? null : (T?)checkVar(l, p, typeof(T));
        return true;
    }

    /// <summary>A host array as it is, or a new one from a script table. Anything else gives null.</summary>
    public static bool checkArray<T>(nint l, int p, out T[]? a)
    {
        if (!LuaDLL.lua_istable(l, p))
        {
            a = checkObj(l, p) as T[];
            return a != null;
        }
        a = new T[LuaDLL.lua_rawlen(l, p)];
        for (int k = 0; k < a.Length; k++)
        {
            LuaDLL.lua_rawgeti(l, p, k + 1);
            a[k] = Converted<T>(checkVar(l, -1));
            LuaDLL.lua_pop(l, 1);
        }
        return true;
    }

    /// <summary>Bytes may also come as a script string.</summary>
    public static bool checkArray(nint l, int p, out byte[]? a) =>
        LuaDLL.lua_type(l, p) == LuaTypes.LUA_TSTRING ? checkBinaryString(l, p, out a) : checkArray<byte>(l, p, out a);

    private static T Converted<T>(object? element)
    {
        if (element is T fitting) return fitting;
        if (typeof(T).IsEnum) return (T)Enum.ToObject(typeof(T), Convert.ToInt64(element, s_invariant));
        return (T)(element is IConvertible ? Convert.ChangeType(element, typeof(T), s_invariant) : element)!;
    }

    /// <summary>All arguments from a position to the last.</summary>
    public static bool checkParams<T>(nint l, int p, out T?[] a) where T : class => Each<T?>(l, p, out a, checkType<T>);

    public static bool checkValueParams<T>(nint l, int p, out T[] a) where T : struct =>
        Each(l, p, out a, typeof(T).IsPrimitive || typeof(T).IsEnum || isImplByLua(typeof(T)) ? checkConverted<T> : checkValueType<T>);

    private static bool checkConverted<T>(nint l, int p, out T v) where T : struct
    {
        v = Converted<T>(checkVar(l, p));
        return true;
    }

    /// <summary>
    /// A delegate, and what is to be done with it: 0 assign, 1 add, 2 remove. A script function always gives the same delegate, so that
    /// what was added can be removed.
    /// </summary>
    public static int checkDelegate<T>(nint l, int p, out T? d) where T : Delegate
    {
        int operation = extractFunction(l, p);
        switch (LuaDLL.lua_type(l, p))
        {
            case LuaTypes.LUA_TNIL or LuaTypes.LUA_TNONE:
                d = null;
                return operation;
            case LuaTypes.LUA_TUSERDATA:
                d = (T?)checkObj(l, p);
                return operation;
        }
        checkType(l, -1, out LuaDelegate handle);
        LuaDLL.lua_pop(l, 1);
        handle.d ??= delegateCast(handle, typeof(T));
        d = (T?)handle.d;
        return operation;
    }
}
