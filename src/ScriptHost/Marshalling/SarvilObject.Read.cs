using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using System.Reflection;
using Engine;

namespace Sarvil;

/// <summary>
/// Script arguments to host values. A wrong argument is a host exception, which the wrapper around the host function turns into a
/// script error; the readers of texts and bytes answer false instead.
/// </summary>
public partial class SarvilObject
{
    /// <summary>The host object behind a value, or null.</summary>
    public static object? checkObj(nint l, int p) => ObjectCache.Of(l).get(l, p);

    public static object checkSelf(nint l) => checkObj(l, 1) ?? throw new LuaException("expect self, but get null");

    // Numbers. Text that reads as a number is accepted; a number too large for its target loses the higher bits.

    public static bool checkType(nint l, int p, out sbyte v) { v = unchecked((sbyte)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out byte v) { v = unchecked((byte)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out short v) { v = unchecked((short)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out ushort v) { v = unchecked((ushort)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out char v) { v = unchecked((char)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out int v) { v = unchecked((int)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out uint v) { v = unchecked((uint)Integer(l, p)); return true; }
    public static bool checkType(nint l, int p, out float v) { v = (float)Number(l, p); return true; }
    public static bool checkType(nint l, int p, out double v) { v = Number(l, p); return true; }
    public static bool checkType(nint l, int p, out long v) { v = (long)Number(l, p); return true; }

    public static bool checkType(nint l, int p, out ulong v)
    {
        double number = Number(l, p);
        v = number < 0 ? unchecked((ulong)(long)number) : (ulong)number;
        return true;
    }

    public static bool checkType(nint l, int p, out bool v)
    {
        v = LuaDLL.lua_toboolean(l, p);
        return LuaDLL.lua_isboolean(l, p) ? true : throw Wrong(l, p, "boolean");
    }

    // Texts and bytes

    public static bool checkType(nint l, int p, [NotNullWhen(true)] out string? v)
    {
        v = LuaDLL.TextAt(l, p) ?? (LuaDLL.lua_type(l, p) == LuaTypes.LUA_TUSERDATA ? checkObj(l, p) as string : null);
        return v != null;
    }

    public static bool checkBinaryString(nint l, int p, [NotNullWhen(true)] out byte[]? v)
    {
        v = LuaDLL.lua_tobytes(l, p);
        return v != null;
    }

    public static bool checkType(nint l, int p, out nint v)
    {
        v = LuaDLL.lua_touserdata(l, p);
        return true;
    }

    // Handles: each read makes a new one

    public static bool checkType(nint l, int p, out LuaFunction? v)
    {
        v = Holds(l, p, LuaTypes.LUA_TFUNCTION) ? new LuaFunction(l, Reference(l, p)) : null;
        return true;
    }

    public static bool checkType(nint l, int p, out LuaTable? v)
    {
        v = Holds(l, p, LuaTypes.LUA_TTABLE) ? new LuaTable(l, Reference(l, p)) : null;
        return true;
    }

    public static bool checkType(nint l, int p, out LuaThread? v)
    {
        v = Holds(l, p, LuaTypes.LUA_TTHREAD) ? new LuaThread(l, Reference(l, p)) : null;
        return true;
    }

    // Value types

    public static bool checkType(nint l, int p, out Vector2 v)
    {
        if (LuaDLL.luaS_checkVector2(l, p, out v.X, out v.Y) == 0) return true;
        throw new LuaException($"Invalid vector2 argument at {p}");
    }

    public static bool checkType(nint l, int p, out Vector3 v)
    {
        if (LuaDLL.luaS_checkVector3(l, p, out v.X, out v.Y, out v.Z) == 0) return true;
        throw new LuaException($"Invalid vector3 argument at {p}");
    }

    public static bool checkType(nint l, int p, out Vector4 v)
    {
        if (LuaDLL.luaS_checkVector4(l, p, out v.X, out v.Y, out v.Z, out v.W) == 0) return true;
        throw new LuaException($"Invalid vector4 argument at {p}");
    }

    public static bool checkType(nint l, int p, out Quaternion v)
    {
        if (LuaDLL.luaS_checkQuaternion(l, p, out v.X, out v.Y, out v.Z, out v.W) == 0) return true;
        throw new LuaException($"Invalid quaternion argument at {p}");
    }

    /// <summary>A colour, or a host colour in bytes.</summary>
    public static bool checkType(nint l, int p, out Color v)
    {
        v = default;
        if (LuaDLL.luaS_checkColor(l, p, out v.R, out v.G, out v.B, out v.A) == 0) return true;
        if (checkObj(l, p) is not Color32 bytes) throw new LuaException($"Invalid color argument at {p}");
        v = bytes;
        return true;
    }

    // Types

    /// <summary>A type by its name, its type table or its type object. False when the name names no type.</summary>
    public static bool checkType(nint l, int p, [NotNullWhen(true)] out Type? v)
    {
        switch (LuaDLL.lua_type(l, p))
        {
            case LuaTypes.LUA_TSTRING:
                v = FindType(LuaDLL.lua_tostring(l, p));
                return v != null;
            case LuaTypes.LUA_TTABLE:
                v = TypeOfTable(l, LuaDLL.lua_absindex(l, p));
                return v != null;
            case LuaTypes.LUA_TUSERDATA:
                object o = checkObj(l, p) ?? throw new LuaException($"{p} expect Type, got null");
                v = o as Type ?? throw new LuaException($"{p} expect Type, got {o.GetType().Name}");
                return true;
            default:
                throw new LuaException("expect string or type table");
        }
    }

    /// <summary>The type that a type table stands for. The table remembers it, so the name is looked up once.</summary>
    private static Type? TypeOfTable(nint l, int table)
    {
        int top = LuaDLL.lua_gettop(l);
        LuaDLL.lua_pushstring(l, "__type");
        LuaDLL.lua_rawget(l, table);
        Type? type = checkObj(l, -1) as Type;
        if (type == null)
        {
            LuaDLL.lua_pushstring(l, "__fullname");
            LuaDLL.lua_rawget(l, table);
            if (LuaDLL.lua_isnil(l, -1)) throw new LuaException("expect string or type table");
            type = FindType(LuaDLL.lua_tostring(l, -1));
            if (type != null)
            {
                LuaDLL.lua_pushstring(l, "__type");
                pushLightObject(l, type);
                LuaDLL.lua_rawset(l, table);
            }
        }
        LuaDLL.lua_settop(l, top);
        return type;
    }

    /// <summary>A type by its qualified or full name.</summary>
    public static Type? FindType(string name)
    {
        if ((ScriptNames.Find(name) ?? Type.GetType(name)) is { } type) return type;
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
            if (assembly.GetType(name) is { } found) return found;
        return null;
    }

    public static bool isTypeTable(nint l, int p)
    {
        if (!LuaDLL.lua_istable(l, p)) return false;
        LuaDLL.lua_pushvalue(l, p);
        LuaDLL.lua_pushstring(l, "__fullname");
        LuaDLL.lua_rawget(l, -2);
        bool found = !LuaDLL.lua_isnil(l, -1);
        LuaDLL.lua_pop(l, 2);
        return found;
    }

    public static bool luaTypeCheck(nint l, int p, string? name) => LuaDLL.luaS_checkluatype(l, p, name) != 0;

    // Any value

    /// <summary>Any script value as a host value: a boolean, double, text, host object or handle.</summary>
    public static object? checkVar(nint l, int p)
    {
        switch (LuaDLL.lua_type(l, p))
        {
            case LuaTypes.LUA_TBOOLEAN:
                return LuaDLL.lua_toboolean(l, p);
            case LuaTypes.LUA_TNUMBER:
                return LuaDLL.lua_tonumber(l, p);
            case LuaTypes.LUA_TSTRING:
                return LuaDLL.lua_tostring(l, p);
            case LuaTypes.LUA_TTABLE:
                if (luaTypeCheck(l, p, null)) return ValueOf(l, p);
                return LuaDLL.luaS_subclassof(l, p, null) == 1 ? checkObj(l, p) : new LuaTable(l, Reference(l, p));
            case LuaTypes.LUA_TFUNCTION:
                return new LuaFunction(l, Reference(l, p));
            case LuaTypes.LUA_TTHREAD:
                return new LuaThread(l, Reference(l, p));
            case LuaTypes.LUA_TUSERDATA:
                return checkObj(l, p);
            default:
                return null;
        }
    }

    private static object? ValueOf(nint l, int p)
    {
        if (LuaDLL.luaS_checkVector2(l, p, out float x, out float y) == 0) return new Vector2(x, y);
        if (LuaDLL.luaS_checkVector3(l, p, out x, out y, out float z) == 0) return new Vector3(x, y, z);
        if (LuaDLL.luaS_checkVector4(l, p, out x, out y, out z, out float w) == 0) return new Vector4(x, y, z, w);
        if (LuaDLL.luaS_checkQuaternion(l, p, out x, out y, out z, out w) == 0) return new Quaternion(x, y, z, w);
        if (LuaDLL.luaS_checkColor(l, p, out x, out y, out z, out w) == 0) return new Color(x, y, z, w);
        Logger.LogError("unknown lua value type");
        return null;
    }

    /// <summary>Any script value, converted to a host type.</summary>
    public static object? checkVar(nint l, int p, Type t)
    {
        object? v = checkVar(l, p);
        try
        {
            if (t.IsEnum) return Enum.ToObject(t, Convert.ToInt32(v, s_invariant));
            return v == null || t.IsInstanceOfType(v) ? v : Convert.ChangeType(v, t, s_invariant);
        }
        catch (Exception failure)
        {
            string got = v == null ? "null" : v.GetType().Name;
            throw new LuaException($"parameter {p} expected {t.Name}, got {got}, exception: {failure.Message}");
        }
    }

    /// <summary>The value converted to a type, or unchanged when it can't be.</summary>
    public static object? changeType(object? obj, Type t)
    {
        if (obj == null || t == typeof(object) || obj.GetType() == t) return obj;
        try { return Convert.ChangeType(obj, t, s_invariant); }
        catch (Exception failure) when (failure is InvalidCastException or FormatException or OverflowException) { return obj; }
    }

    // All arguments from a position to the last

    public static bool checkParams(nint l, int p, out float[] v) => Each<float>(l, p, out v, checkType);
    public static bool checkParams(nint l, int p, out int[] v) => Each<int>(l, p, out v, checkType);
    public static bool checkParams(nint l, int p, out string?[] v) => Each<string?>(l, p, out v, checkType);
    public static bool checkParams(nint l, int p, out Vector2[] v) => Each<Vector2>(l, p, out v, checkType);
    public static bool checkParams(nint l, int p, out Vector4[] v) => Each<Vector4>(l, p, out v, checkType);

    /// <summary>The characters of one text.</summary>
    public static bool checkParams(nint l, int p, out char[] v)
    {
        LuaDLL.luaL_checktype(l, p, LuaTypes.LUA_TSTRING);
        v = LuaDLL.lua_tostring(l, p).ToCharArray();
        return true;
    }

    public static bool checkArray(nint l, int p, out char[] v) => checkParams(l, p, out v);

    private delegate bool Reader<T>(nint l, int p, out T v);

    private static bool Each<T>(nint l, int p, out T[] v, Reader<T> read)
    {
        v = new T[Math.Max(0, LuaDLL.lua_gettop(l) - p + 1)];
        for (int i = 0; i < v.Length; i++) read(l, p + i, out v[i]);
        return true;
    }

    // Steps of the readers above

    private static long Integer(nint l, int p)
    {
        long value = LuaNative.lua_tointeger(l, p);
        return value != 0 || LuaDLL.lua_isnumber(l, p) ? value : throw Wrong(l, p, "number");
    }

    private static double Number(nint l, int p)
    {
        double value = LuaNative.lua_tonumber(l, p);
        return value != 0 || LuaDLL.lua_isnumber(l, p) ? value : throw Wrong(l, p, "number");
    }

    private static bool Holds(nint l, int p, LuaTypes type)
    {
        LuaTypes actual = LuaDLL.lua_type(l, p);
        if (actual is LuaTypes.LUA_TNIL or LuaTypes.LUA_TNONE) return false;
        return actual == type ? true : throw Wrong(l, p, LuaDLL.lua_typename(l, type));
    }

    private static int Reference(nint l, int p)
    {
        LuaDLL.lua_pushvalue(l, p);
        return LuaDLL.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX);
    }

    private static LuaException Wrong(nint l, int p, string expected) =>
        new($"arg {p} expect {expected}, got {LuaDLL.luaL_typename(l, p)}");
}
