using System.Numerics;
using Engine;

namespace Sarvil;

/// <summary>Host values to scripts. Each of these pushes exactly one value.</summary>
public partial class SarvilObject
{
    public static void pushValue(nint l, bool v) => LuaDLL.lua_pushboolean(l, v);
    public static void pushValue(nint l, sbyte v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, byte v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, short v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, ushort v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, char v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, int v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushEnum(nint l, int v) => LuaDLL.lua_pushinteger(l, v);
    public static void pushValue(nint l, uint v) => LuaDLL.lua_pushnumber(l, v);
    public static void pushValue(nint l, long v) => LuaDLL.lua_pushnumber(l, v);
    public static void pushValue(nint l, ulong v) => LuaDLL.lua_pushnumber(l, v);
    public static void pushValue(nint l, float v) => LuaDLL.lua_pushnumber(l, v);
    public static void pushValue(nint l, double v) => LuaDLL.lua_pushnumber(l, v);
    public static void pushValue(nint l, string? v) => LuaDLL.lua_pushstring(l, v);
    public static void pushValue(nint l, LuaCSFunction v) => SarvilState.pushcsfunction(l, v);

    public static void pushValue(nint l, Vector2 v) => LuaDLL.luaS_pushVector2(l, v.X, v.Y);
    public static void pushValue(nint l, Vector3 v) => LuaDLL.luaS_pushVector3(l, v.X, v.Y, v.Z);
    public static void pushValue(nint l, Vector4 v) => LuaDLL.luaS_pushVector4(l, v.X, v.Y, v.Z, v.W);
    public static void pushValue(nint l, Quaternion v) => LuaDLL.luaS_pushQuaternion(l, v.X, v.Y, v.Z, v.W);
    public static void pushValue(nint l, Color v) => LuaDLL.luaS_pushColor(l, v.R, v.G, v.B, v.A);

    /// <summary>Pushes the value that a handle keeps; nil for no handle.</summary>
    public static void pushValue(nint l, SarvilVar? v)
    {
        if (v is null) LuaDLL.lua_pushnil(l);
        else v.push(l);
    }

    /// <summary>Pushes an engine object; nil for a destroyed one.</summary>
    public static void pushValue(nint l, EngineObject? v) => pushObject(l, v.IsAlive() ? v : null);

    public static void pushValue(nint l, Array? v) => pushObject(l, v);

    /// <summary>Pushes any host value in the form scripts expect of its type.</summary>
    public static void pushValue(nint l, object? v) => pushVar(l, v);

    /// <inheritdoc cref="pushValue(nint, object)"/>
    public static void pushVar(nint l, object? o)
    {
        if (o == null) LuaDLL.lua_pushnil(l);
        else if (SarvilState.Of(l).tryGetTypePusher(o.GetType(), out SarvilState.PushVarDelegate? push)) push(l, o);
        else if (o is Enum) LuaDLL.lua_pushinteger(l, EnumNumber(o));
        else pushObject(l, o);
    }

    /// <summary>Pushes the object itself through the cache, whatever its type.</summary>
    public static void pushObject(nint l, object? o) => ObjectCache.Of(l).push(l, o);

    public static void pushObject(nint l, Array? o) => ObjectCache.Of(l).push(l, o);

    public static void pushLightObject(nint l, object? o) => pushObject(l, o);

    /// <summary>Pushes an object as one of its interfaces or base types.</summary>
    public static void pushInterface(nint l, object? o, Type t) => ObjectCache.Of(l).pushInterface(l, o, t);

    /// <summary>Stores a changed value object under argument 1, from where it was read.</summary>
    public static void setBack(nint l, object o) => ObjectCache.Of(l).setBack(l, 1, o);

    public static void setBack(nint l, Vector2 v) => LuaDLL.luaS_setDataVec(l, 1, v.X, v.Y, float.NaN, float.NaN);
    public static void setBack(nint l, Vector3 v) => LuaDLL.luaS_setDataVec(l, 1, v.X, v.Y, v.Z, float.NaN);
    public static void setBack(nint l, Vector4 v) => LuaDLL.luaS_setDataVec(l, 1, v.X, v.Y, v.Z, v.W);
    public static void setBack(nint l, Quaternion v) => LuaDLL.luaS_setDataVec(l, 1, v.X, v.Y, v.Z, v.W);
    public static void setBack(nint l, Color v) => LuaDLL.luaS_setDataVec(l, 1, v.R, v.G, v.B, v.A);

    /// <summary>The low 32 bits of an enumeration value, whatever number it is based on.</summary>
    private static int EnumNumber(object value) => value.GetType().GetEnumUnderlyingType() == typeof(ulong)
        ? unchecked((int)Convert.ToUInt64(value, s_invariant))
        : unchecked((int)Convert.ToInt64(value, s_invariant));
}
