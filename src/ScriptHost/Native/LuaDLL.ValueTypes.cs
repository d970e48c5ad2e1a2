using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>Host objects, value types and script classes as the scripts hold them.</summary>
public static unsafe partial class LuaDLL
{
    /// <summary>What a host object's userdata holds. The mark tells it from the userdata of others.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 4)]
    private struct ObjectReference
    {
        public long Mark;
        public int Id;
    }

    private const long ObjectMark = 0x6C697672_61537721;

    /// <summary>How far "__base" and "__parent" are followed. Scripts can make these chains circular.</summary>
    internal const int MaxChainLength = 100;

    /// <summary>There are no native extension modules here.</summary>
    public static void luaS_openextlibs(nint l) { }

    /// <summary>
    /// Replaces the metatable on the stack top by a new userdata for the host object with this id, which has that metatable. It also goes
    /// into the weak table that <paramref name="cacheReference"/> refers to, unless that is 0.
    /// </summary>
    internal static void PushObject(nint l, int id, int cacheReference)
    {
        ObjectReference* reference = (ObjectReference*)LuaNative.lua_newuserdata(l, (nuint)sizeof(ObjectReference));
        reference->Mark = ObjectMark;
        reference->Id = id;
        LuaNative.lua_insert(l, -2);
        LuaNative.lua_setmetatable(l, -2);
        if (cacheReference == 0) return;
        lua_getref(l, cacheReference);
        LuaNative.lua_pushvalue(l, -2);
        LuaNative.lua_rawseti(l, -2, id);
        LuaNative.lua_settop(l, -2);
    }

    /// <summary>Pushes the living userdata of an id and answers 1; answers 0 and pushes nothing when there is none.</summary>
    public static int luaS_getcacheud(nint l, int id, int cacheReference)
    {
        lua_getref(l, cacheReference);
        LuaNative.lua_rawgeti(l, -1, id);
        if (LuaNative.lua_type(l, -1) == (int)LuaTypes.LUA_TUSERDATA)
        {
            LuaNative.lua_remove(l, -2);
            return 1;
        }
        lua_pop(l, 2);
        return 0;
    }

    /// <summary>The id inside a host object's userdata; -1 for every other value.</summary>
    public static int luaS_rawnetobj(nint l, int index)
    {
        ObjectReference* reference = (ObjectReference*)LuaNative.lua_touserdata(l, index);
        if (reference == null || LuaNative.lua_objlen(l, index) != (nuint)sizeof(ObjectReference)) return -1;
        return reference->Mark == ObjectMark ? reference->Id : -1;
    }

    // Value types: a plain table with the components in its array part and the type's instance metatable.

    /// <summary>Makes the instance metatable on the stack top the one that values of this type carry, and pops it.</summary>
    internal static void SetValueMetatable(nint l, ValueType type)
    {
        SarvilState.Of(l).ValueMetatables[(int)type] = LuaNative.lua_topointer(l, -1);
        LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, Reserved.ValueTypes + (int)type);
    }

    public static int luaS_checkVector2(nint l, int index, out float x, out float y) =>
        Components(l, index, ValueType.Vector2, 2, out x, out y, out _, out _);

    public static int luaS_checkVector3(nint l, int index, out float x, out float y, out float z) =>
        Components(l, index, ValueType.Vector3, 3, out x, out y, out z, out _);

    public static int luaS_checkVector4(nint l, int index, out float x, out float y, out float z, out float w) =>
        Components(l, index, ValueType.Vector4, 4, out x, out y, out z, out w);

    public static int luaS_checkQuaternion(nint l, int index, out float x, out float y, out float z, out float w) =>
        Components(l, index, ValueType.Quaternion, 4, out x, out y, out z, out w);

    public static int luaS_checkColor(nint l, int index, out float r, out float g, out float b, out float a) =>
        Components(l, index, ValueType.Color, 4, out r, out g, out b, out a);

    public static void luaS_pushVector2(nint l, float x, float y) => PushComponents(l, ValueType.Vector2, 2, x, y, 0, 0);
    public static void luaS_pushVector3(nint l, float x, float y, float z) => PushComponents(l, ValueType.Vector3, 3, x, y, z, 0);
    public static void luaS_pushVector4(nint l, float x, float y, float z, float w) => PushComponents(l, ValueType.Vector4, 4, x, y, z, w);
    public static void luaS_pushQuaternion(nint l, float x, float y, float z, float w) =>
        PushComponents(l, ValueType.Quaternion, 4, x, y, z, w);
    public static void luaS_pushColor(nint l, float r, float g, float b, float a) => PushComponents(l, ValueType.Color, 4, r, g, b, a);

    /// <summary>Writes components into a value's table. NaN stands for a component that the type doesn't have.</summary>
    public static void luaS_setDataVec(nint l, int index, float x, float y, float z, float w)
    {
        index = Absolute(l, index);
        ExpectTable(l, index);
        SetComponent(l, index, 1, x);
        SetComponent(l, index, 2, y);
        SetComponent(l, index, 3, z);
        SetComponent(l, index, 4, w);
    }

    /// <summary>1 for a value of the value type with this name; any of them when the name is null.</summary>
    public static int luaS_checkluatype(nint l, int index, string? typeName)
    {
        if (lua_type(l, index) != LuaTypes.LUA_TTABLE || LuaNative.lua_getmetatable(l, index) == 0) return 0;
        nint metatable = LuaNative.lua_topointer(l, -1);
        lua_pop(l, 1);
        int type = Array.IndexOf(SarvilState.Of(l).ValueMetatables, metatable);
        return type >= 0 && (typeName == null || typeName == ((ValueType)type).ToString()) ? 1 : 0;
    }

    /// <summary>1 for an instance of a script class whose host object is of the type with this short name, or derives from it.</summary>
    public static int luaS_subclassof(nint l, int index, string? typeName)
    {
        int top = LuaNative.lua_gettop(l);
        bool found = PushBaseObject(l, index) && (typeName == null || DerivesFrom(l, typeName));
        LuaNative.lua_settop(l, top);
        return found ? 1 : 0;
    }

    /// <summary>Pushes the host object behind an instance of a script class; false when the value is no such instance.</summary>
    internal static bool PushBaseObject(nint l, int index)
    {
        if (lua_type(l, index) != LuaTypes.LUA_TTABLE) return false;
        LuaNative.lua_pushvalue(l, index);
        int length = 0;
        do
        {
            lua_pushstring(l, "__base");
            LuaNative.lua_rawget(l, -2);
            LuaNative.lua_remove(l, -2);
        }
        while (lua_istable(l, -1) && ++length < MaxChainLength);
        if (lua_type(l, -1) == LuaTypes.LUA_TUSERDATA) return true;
        lua_pop(l, 1);
        return false;
    }

    private static bool DerivesFrom(nint l, string typeName)
    {
        if (LuaNative.lua_getmetatable(l, -1) == 0) return false;
        int length = 0;
        do
        {
            lua_pushstring(l, "__typename");
            LuaNative.lua_rawget(l, -2);
            if (lua_type(l, -1) == LuaTypes.LUA_TSTRING && lua_tostring(l, -1) == typeName) return true;
            lua_pop(l, 1);
            lua_pushstring(l, "__parent");
            LuaNative.lua_rawget(l, -2);
            LuaNative.lua_remove(l, -2);
        }
        while (lua_istable(l, -1) && ++length < MaxChainLength);
        return false;
    }

    private static int Components(nint l, int index, ValueType type, int count, out float x, out float y, out float z, out float w)
    {
        x = y = z = w = 0;
        if (LuaNative.lua_type(l, index) != (int)LuaTypes.LUA_TTABLE) return 1;
        nint metatable = SarvilState.Of(l).ValueMetatables[(int)type];
        double* numbers = TableMemory.Numbers(LuaNative.lua_topointer(l, index), metatable, count);
        if (numbers != null)
        {
            x = (float)numbers[0];
            y = (float)numbers[TableMemory.Step];
            if (count > 2) z = (float)numbers[2 * TableMemory.Step];
            if (count > 3) w = (float)numbers[3 * TableMemory.Step];
            return 0;
        }
        if (!HasMetatable(l, index, metatable)) return 1;
        x = Component(l, index, 1);
        y = Component(l, index, 2);
        if (count > 2) z = Component(l, index, 3);
        if (count > 3) w = Component(l, index, 4);
        return 0;
    }

    private static bool HasMetatable(nint l, int index, nint metatable)
    {
        if (LuaNative.lua_getmetatable(l, index) == 0) return false;
        bool same = LuaNative.lua_topointer(l, -1) == metatable;
        LuaNative.lua_settop(l, -2);
        return same;
    }

    private static float Component(nint l, int index, int key)
    {
        LuaNative.lua_rawgeti(l, index, key);
        float value = (float)LuaNative.lua_tonumber(l, -1);
        LuaNative.lua_settop(l, -2);
        return value;
    }

    private static void PushComponents(nint l, ValueType type, int count, float x, float y, float z, float w)
    {
        LuaNative.lua_createtable(l, count, 0);
        AddComponent(l, 1, x);
        AddComponent(l, 2, y);
        if (count > 2) AddComponent(l, 3, z);
        if (count > 3) AddComponent(l, 4, w);
        lua_getref(l, Reserved.ValueTypes + (int)type);
        LuaNative.lua_setmetatable(l, -2);
    }

    private static void AddComponent(nint l, int key, float value)
    {
        LuaNative.lua_pushnumber(l, value);
        LuaNative.lua_rawseti(l, -2, key);
    }

    private static void SetComponent(nint l, int index, int key, float value)
    {
        if (float.IsNaN(value)) return;
        LuaNative.lua_pushnumber(l, value);
        LuaNative.lua_rawseti(l, index, key);
    }
}
