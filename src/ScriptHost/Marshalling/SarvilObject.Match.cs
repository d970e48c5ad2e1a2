using System.Reflection;

namespace Sarvil;

/// <summary>Which of several host overloads fits the arguments of a script's call. Nothing is converted here.</summary>
public partial class SarvilObject
{
    public static bool matchType(nint l, int p, Type t) => matchType(l, p, LuaDLL.lua_type(l, p), t);

    /// <summary>Whether the argument at a position, of that script type, fits a host type.</summary>
    public static bool matchType(nint l, int p, LuaTypes lt, Type t)
    {
        if (t == typeof(object)) return true;
        if (t == typeof(Type) && isTypeTable(l, p)) return true;
        if (t == typeof(char[]) || t == typeof(byte[])) return lt is LuaTypes.LUA_TSTRING or LuaTypes.LUA_TUSERDATA;
        return lt switch
        {
            LuaTypes.LUA_TNIL => !t.IsValueType,
            LuaTypes.LUA_TBOOLEAN => t == typeof(bool),
            LuaTypes.LUA_TNUMBER => t.IsPrimitive || t.IsEnum,
            LuaTypes.LUA_TSTRING => t == typeof(string),
            LuaTypes.LUA_TTABLE => t == typeof(LuaTable) || t.IsArray
                || (t.IsValueType ? luaTypeCheck(l, p, t.Name) : LuaDLL.luaS_subclassof(l, p, t.Name) == 1),
            LuaTypes.LUA_TFUNCTION => t == typeof(LuaFunction) || t.BaseType == typeof(MulticastDelegate),
            LuaTypes.LUA_TUSERDATA => t.IsInstanceOfType(checkObj(l, p) ?? throw new LuaException($"arg {p} is a released object")),
            LuaTypes.LUA_TTHREAD => t == typeof(LuaThread),
            _ => false,
        };
    }

    /// <summary>Whether exactly the arguments from <paramref name="from"/> to <paramref name="total"/> fit the types, in order.</summary>
    public static bool matchType(nint l, int total, int from, params ReadOnlySpan<Type> types)
    {
        if (total - from + 1 != types.Length) return false;
        for (int i = 0; i < types.Length; i++)
            if (!matchType(l, from + i, types[i])) return false;
        return true;
    }

    public static bool matchType(nint l, int total, int from, ParameterInfo[] parameters) =>
        matchType(l, total, from, Array.ConvertAll(parameters, parameter => parameter.ParameterType));
}
