using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace Sarvil;

/// <summary>
/// The script tables of host types. Every registered type has a type table, reachable by its dotted name; the type table's metatable
/// with the static members; and the metatable of its objects with the instance members. Both metatables link to those of the nearest
/// registered ancestor. While a type is registered the three tables are on the stack, in this order.
/// </summary>
public partial class SarvilObject
{
    private const string BaseTable = "__luabaseobject";
    private const int ObjectTable = -1;
    private const int StaticTable = -2;

    private static readonly (string Event, LuaCSFunction Function)[] s_operators =
    [
        ("__add", lua_add), ("__sub", lua_sub), ("__mul", lua_mul), ("__div", lua_div),
        ("__unm", lua_unm), ("__eq", lua_eq), ("__le", lua_le), ("__lt", lua_lt), ("__tostring", ToString),
    ];

    // The members of every host object

    /// <summary>Makes the table that every object's members end in. Runs once for each state, before any registration.</summary>
    public static void init(nint l)
    {
        LuaDLL.lua_newtable(l);
        foreach (LuaCSFunction member in new LuaCSFunction[] { ToString, GetHashCode, Equals, GetType, Unlink })
        {
            SarvilState.pushcsfunction(l, member);
            LuaDLL.lua_setfield(l, -2, member.Method.Name);
        }
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, BaseTable);
    }

    private static int ToString(nint l) => Answer(l, checkVar(l, 1)?.ToString());

    private static int GetHashCode(nint l) => Answer(l, checkVar(l, 1)?.GetHashCode());

    private static int Equals(nint l) => Answer(l, Equals(checkVar(l, 1), checkVar(l, 2)));

    private static int GetType(nint l) => Answer(l, checkVar(l, 1)?.GetType());

    private static int Unlink(nint l)
    {
        ObjectCache.Of(l).destoryObject(l, 1);
        return ok(l);
    }

    // Type tables

    /// <summary>Pushes the type table of a dotted name and two new tables for its static and its instance members.</summary>
    public static void getTypeTable(nint l, string name)
    {
        newTypeTable(l, name);
        LuaDLL.lua_newtable(l);
        LuaDLL.lua_newtable(l);
    }

    public static void getEnumTable(nint l, string name) => newTypeTable(l, name);

    /// <summary>Pushes the table at a dotted path and makes what is missing of the path.</summary>
    public static void newTypeTable(nint l, string name)
    {
        LuaDLL.lua_pushglobaltable(l);
        foreach (string segment in name.Split('.'))
        {
            LuaDLL.lua_pushstring(l, segment);
            LuaDLL.lua_rawget(l, -2);
            if (LuaDLL.lua_isnil(l, -1))
            {
                LuaDLL.lua_pop(l, 1);
                LuaDLL.lua_newtable(l);
                LuaDLL.lua_pushstring(l, segment);
                LuaDLL.lua_pushvalue(l, -2);
                LuaDLL.lua_rawset(l, -4);
            }
            LuaDLL.lua_remove(l, -2);
        }
    }

    // Members written by hand. Their functions answer a success flag first.

    /// <summary>Adds a method under its own name. "_s" at the end makes it static and is no part of what scripts see.</summary>
    public static void addMember(nint l, LuaCSFunction func)
    {
        string name = func.Method.Name;
        bool isStatic = name.EndsWith("_s", StringComparison.Ordinal);
        AddFunction(l, isStatic ? name[..^2] : name, func, !isStatic);
    }

    public static void addMember(nint l, LuaCSFunction func, bool instance) => AddFunction(l, func.Method.Name, func, instance);

    /// <summary>Adds a property; either half may be missing.</summary>
    public static void addMember(nint l, string name, LuaCSFunction? get, LuaCSFunction? set, bool instance)
    {
        LuaDLL.lua_pushstring(l, name);
        LuaDLL.lua_createtable(l, 2, 0);
        AddHalf(MemberLookup.Getter, get);
        AddHalf(MemberLookup.Setter, set);
        LuaDLL.lua_rawset(l, TableFor(instance) - 2);

        void AddHalf(int place, LuaCSFunction? half)
        {
            if (half == null) return;
            SarvilState.pushcsfunction(l, half);
            LuaDLL.lua_rawseti(l, -2, place);
        }
    }

    /// <summary>Adds a value to the enumeration table on the stack top.</summary>
    public static void addMember(nint l, int v, string name)
    {
        LuaDLL.lua_pushinteger(l, v);
        LuaDLL.lua_setfield(l, -2, name);
    }

    /// <summary>Puts a function into the table that the dotted path names. Scripts call it by its C# name.</summary>
    public static void reg(nint l, LuaCSFunction func, string ns)
    {
        newTypeTable(l, ns);
        SarvilState.pushcsfunction(l, func);
        LuaDLL.lua_setfield(l, -2, func.Method.Name);
        LuaDLL.lua_pop(l, 1);
    }

    private static void AddFunction(nint l, string name, LuaCSFunction function, bool instance)
    {
        LuaDLL.lua_pushstring(l, name);
        SarvilState.pushcsfunction(l, function);
        LuaDLL.lua_rawset(l, TableFor(instance) - 2);
    }

    private static int TableFor(bool instance) => instance ? ObjectTable : StaticTable;

    // Members of generated wrappers. Their functions answer just the results and end with Fail when something went wrong.

    protected static unsafe void AddMethod(nint l, string name, delegate* unmanaged[Cdecl]<nint, int> function, bool instance)
    {
        LuaDLL.lua_pushstring(l, name);
        LuaNative.lua_pushcclosure(l, function, 0);
        LuaDLL.lua_rawset(l, TableFor(instance) - 2);
    }

    protected static unsafe void AddProperty(nint l, string name, delegate*<nint, int> get, delegate*<nint, int> set, bool instance)
    {
        LuaDLL.lua_pushstring(l, name);
        LuaDLL.lua_createtable(l, 2, 0);
        AddAccessor(l, MemberLookup.Getter, get);
        AddAccessor(l, MemberLookup.Setter, set);
        LuaDLL.lua_rawset(l, TableFor(instance) - 2);
    }

    private static unsafe void AddAccessor(nint l, int half, delegate*<nint, int> accessor)
    {
        if (accessor == null) return;
        MemberLookup.PushAccessor(l, half, accessor);
        LuaDLL.lua_rawseti(l, -2, half);
    }

    /// <summary>Ends a generated function with a script error: return what this returns.</summary>
    protected static int Fail(nint l, Exception failure) => ScriptError.Raise(l, failure);

    protected static int Fail(nint l, string message) => ScriptError.Raise(l, message);

    /// <summary>The answer of a generated function that was called too deep; see <see cref="LuaDLL.HasRoom"/>.</summary>
    protected static int TooDeep(nint l) => ScriptError.RaiseTooDeep(l);

    // Completing a type

    public static void createTypeMetatable(nint l, Type self) => createTypeMetatable(l, null, self, null);

    public static void createTypeMetatable(nint l, LuaCSFunction? con, Type self) => createTypeMetatable(l, con, self, null);

    /// <summary>Ends the registration of the type on the stack. Ancestors must be registered already to be found.</summary>
    public static void createTypeMetatable(nint l, LuaCSFunction? con, Type self, Type? parent)
    {
        SarvilState.pushcsfunction(l, con ?? noConstructor);
        Complete(l, self, parent);
    }

    protected static unsafe void CompleteType(nint l, delegate* unmanaged[Cdecl]<nint, int> constructor, Type self, Type? parent)
    {
        if (constructor == null) SarvilState.pushcsfunction(l, noConstructor);
        else LuaNative.lua_pushcclosure(l, constructor, 0);
        Complete(l, self, parent);
    }

    /// <summary>Takes the constructor and the three tables off the stack.</summary>
    private static void Complete(nint l, Type self, Type? parent)
    {
        LuaDLL.lua_setfield(l, StaticTable - 1, "__call");
        LinkParent(l, parent);
        CompleteObjects(l, self);
        CompleteStatics(l, self);
        LuaDLL.lua_pop(l, 1);
        ObjectCache.Of(l).ForgetMetatable(l, self);
    }

    private static void LinkParent(nint l, Type? parent)
    {
        for (Type? ancestor = parent; ancestor?.BaseType != null && ancestor != typeof(System.ValueType); ancestor = ancestor.BaseType)
        {
            LuaDLL.luaL_getmetatable(l, ObjectCache.getAQName(ancestor));
            if (LuaDLL.lua_istable(l, -1))
            {
                LuaDLL.lua_setfield(l, ObjectTable - 1, "__parent");
                LuaDLL.luaL_getmetatable(l, ScriptNames.FullNameOf(ancestor));
                LuaDLL.lua_setfield(l, StaticTable - 1, "__parent");
                return;
            }
            LuaDLL.lua_pop(l, 1);
        }
        LuaDLL.luaL_getmetatable(l, BaseTable);
        LuaDLL.lua_setfield(l, ObjectTable - 1, "__parent");
    }

    private static void CompleteObjects(nint l, Type self)
    {
        LuaDLL.lua_pushstring(l, self.Name);
        LuaDLL.lua_setfield(l, -2, "__typename");
        SetLookup(l);
        // Each type gets functions of its own: Lua compares two objects by "__eq" only when both have the same one.
        foreach ((string name, LuaCSFunction function) in s_operators)
        {
            SarvilState.pushcsfunction(l, function);
            LuaDLL.lua_setfield(l, -2, name);
        }
        PushFinaliser(l);
        LuaDLL.lua_setfield(l, -2, "__gc");
        if (isImplByLua(self))
        {
            LuaDLL.lua_pushvalue(l, -1);
            LuaDLL.lua_setglobal(l, ScriptNames.FullNameOf(self) + ".Instance");
        }
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, ObjectCache.getAQName(self));
    }

    private static void CompleteStatics(nint l, Type self)
    {
        LuaDLL.lua_pushstring(l, ObjectCache.getAQName(self));
        LuaDLL.lua_setfield(l, -3, "__fullname");
        SetLookup(l);
        LuaDLL.lua_pushcfunction(l, typeToString);
        LuaDLL.lua_setfield(l, -2, "__tostring");
        LuaDLL.lua_pushvalue(l, -1);
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, ScriptNames.FullNameOf(self));
        LuaDLL.lua_setmetatable(l, -2);
    }

    private static void SetLookup(nint l)
    {
        MemberLookup.PushReader(l);
        LuaDLL.lua_setfield(l, -2, "__index");
        MemberLookup.PushWriter(l);
        LuaDLL.lua_setfield(l, -2, "__newindex");
    }

    /// <summary>Makes the table on the stack top a metatable for host objects that these two functions read and write.</summary>
    private protected static void SetAccessors(nint l, LuaCSFunction read, LuaCSFunction write)
    {
        SarvilState.pushcsfunction(l, read);
        LuaDLL.lua_setfield(l, -2, "__index");
        SarvilState.pushcsfunction(l, write);
        LuaDLL.lua_setfield(l, -2, "__newindex");
        PushFinaliser(l);
        LuaDLL.lua_setfield(l, -2, "__gc");
    }

    /// <summary>Whether scripts have an implementation of their own for the type.</summary>
    public static bool isImplByLua(Type t) => t == typeof(Color) || t == typeof(Vector2) || t == typeof(Vector3) || t == typeof(Vector4)
        || t == typeof(Quaternion);

    private static int noConstructor(nint l) => error(l, "Can't new this object");

    private static int typeToString(nint l)
    {
        LuaDLL.lua_pushstring(l, "__fullname");
        LuaDLL.lua_rawget(l, 1);
        return 1;
    }

    // Releasing objects

    /// <summary>Detaches a userdata from the engine object behind it.</summary>
    public static void gc(nint l, int p, EngineObject o)
    {
        p = LuaDLL.lua_absindex(l, p);
        LuaDLL.lua_pushnil(l);
        LuaDLL.lua_setmetatable(l, p);
        ObjectCache.Of(l).gc(o);
    }

    internal static unsafe void PushFinaliser(nint l) => LuaNative.lua_pushcclosure(l, &luaGC, 0);

    /// <summary>The script collector ended a userdata. It may do so inside any host call, and nobody would catch an error.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int luaGC(nint l)
    {
        try
        {
            int id = LuaDLL.luaS_rawnetobj(l, 1);
            if (id > 0) ObjectCache.get(l)?.gc(id);
        }
        catch (Exception failure)
        {
            HostFunctions.Log(HostFunctions.TextOf(failure));
        }
        return 0;
    }
}
