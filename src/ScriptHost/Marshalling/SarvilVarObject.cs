using System.Collections;
using System.Globalization;
using System.Reflection;

namespace Sarvil;

/// <summary>
/// Gives scripts the members of host objects that have no bindings, by the host's own type information. Also lets them reach the static
/// side of a type (<see cref="LuaClassObject"/>), index lists and dictionaries, and call host functions that they hold as objects.
/// </summary>
public class SarvilVarObject : SarvilObject
{
    private const BindingFlags Declared =
        BindingFlags.DeclaredOnly | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static;

    private static readonly Dictionary<Type, Dictionary<string, List<MemberInfo>>> cachedMemberInfos = [];

    public static new void init(nint l)
    {
        LuaDLL.lua_createtable(l, 0, 3);
        SetAccessors(l, luaIndex, luaNewIndex);
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, "SarvilVarObject");

        LuaDLL.lua_createtable(l, 0, 2);
        SarvilState.pushcsfunction(l, methodWrapper);
        LuaDLL.lua_setfield(l, -2, "__call");
        PushFinaliser(l);
        LuaDLL.lua_setfield(l, -2, "__gc");
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, ObjectCache.getAQName(typeof(LuaCSFunction)));
    }

    /// <summary>Calls the host function that argument 1 holds.</summary>
    private static int methodWrapper(nint l) => ((LuaCSFunction)checkSelf(l))(l);

    // Members

    private static Type getType(object o) => o is LuaClassObject type ? type.GetClsType() : o.GetType();

    /// <summary>All members of one name; those of the most derived type come first.</summary>
    private static List<MemberInfo> GetCacheMembers(Type type, string name)
    {
        if (!cachedMemberInfos.TryGetValue(type, out Dictionary<string, List<MemberInfo>>? members))
        {
            cachedMemberInfos.Add(type, members = []);
            CollectTypeMembers(type, members);
        }
        return members.GetValueOrDefault(name) ?? throw new LuaException($"Can't find {name}");
    }

    private static void CollectTypeMembers(Type? type, Dictionary<string, List<MemberInfo>> members)
    {
        for (; type != null; type = type.BaseType)
            foreach (MemberInfo member in type.GetMembers(Declared))
            {
                if (!members.TryGetValue(member.Name, out List<MemberInfo>? named)) members.Add(member.Name, named = []);
                named.Add(member);
            }
    }

    // Reading

    private static int luaIndex(nint l)
    {
        object o = checkSelf(l);
        return LuaDLL.lua_type(l, 2) switch
        {
            LuaTypes.LUA_TNUMBER => indexInt(l, o, LuaDLL.lua_tointeger(l, 2)),
            LuaTypes.LUA_TSTRING => indexString(l, o, LuaDLL.lua_tostring(l, 2)),
            _ => indexObject(l, o, checkObj(l, 2)),
        };
    }

    private static int indexString(nint l, object o, string key)
    {
        if (o is IDictionary entries && (KeyType(entries) ?? typeof(string)) == typeof(string) && entries[key] is { } entry)
            return Answer(l, entry);
        List<MemberInfo> members = GetCacheMembers(getType(o), key);
        switch (members[0])
        {
            case FieldInfo field:
                return Answer(l, field.GetValue(o));
            case PropertyInfo property:
                MethodInfo getter = property.GetGetMethod(true) ?? throw new LuaException($"property {key} is write only");
                return Answer(l, Call(getter, o));
            case MethodInfo:
                pushObject(l, (LuaCSFunction)new MethodWrapper(o, members).invoke);
                return ok(l, 1);
            default:
                return ok(l);
        }
    }

    /// <summary>No results at all tell the script that the object can't be indexed this way.</summary>
    private static int indexInt(nint l, object o, int i) => o switch
    {
        IList list => Answer(l, list[i]),
        IDictionary entries => Answer(l, entries[NumberKey(entries, i)]),
        _ => 0,
    };

    private static int indexObject(nint l, object o, object? key) => o is IDictionary entries ? Answer(l, entries[key!]) : 0;

    private static object NumberKey(IDictionary entries, int i)
    {
        Type? type = KeyType(entries);
        if (type == null) return i;
        return type.IsEnum ? Enum.Parse(type, i.ToString(CultureInfo.InvariantCulture)) : changeType(i, type)!;
    }

    private static Type? KeyType(IDictionary entries) => entries.GetType().GetGenericArguments().FirstOrDefault();

    private static Type ValueType(IDictionary entries) => entries.GetType().GetGenericArguments().ElementAtOrDefault(1) ?? typeof(object);

    // Writing

    private static int luaNewIndex(nint l)
    {
        object o = checkSelf(l);
        switch (LuaDLL.lua_type(l, 2))
        {
            case LuaTypes.LUA_TNUMBER:
                newindexInt(l, o, LuaDLL.lua_tointeger(l, 2));
                break;
            case LuaTypes.LUA_TSTRING:
                newindexString(l, o, LuaDLL.lua_tostring(l, 2));
                break;
            default:
                newindexObject(o, checkVar(l, 2), checkVar(l, 3));
                break;
        }
        return ok(l);
    }

    private static void newindexString(nint l, object o, string key)
    {
        if (o is IDictionary entries)
        {
            entries[key] = checkVar(l, 3, ValueType(entries));
            return;
        }
        switch (GetCacheMembers(getType(o), key)[0])
        {
            case EventInfo:
                throw new LuaException("Event can't set");
            case MethodBase:
                throw new LuaException("Method can't set");
            case FieldInfo field:
                field.SetValue(o, checkVar(l, 3, field.FieldType));
                break;
            case PropertyInfo property:
                MethodInfo setter = property.GetSetMethod(true) ?? throw new LuaException($"property {key} is read only");
                Call(setter, o, checkVar(l, 3, property.PropertyType));
                break;
        }
    }

    private static void newindexInt(nint l, object o, int i)
    {
        object? value = checkVar(l, 3);
        if (o is IList list)
            list[i] = changeType(value, list.GetType().GetGenericArguments().FirstOrDefault() ?? typeof(object));
        else if (o is IDictionary entries)
            entries[changeType(i, KeyType(entries) ?? typeof(object))!] = changeType(value, ValueType(entries));
    }

    private static void newindexObject(object o, object? key, object? value)
    {
        if (o is IDictionary entries) entries[key!] = changeType(value, ValueType(entries));
    }

    // Steps of both

    private static object? Call(MethodInfo method, object target, params object?[] arguments) =>
        method.Invoke(method.IsStatic ? null : target, BindingFlags.DoNotWrapExceptions, null, arguments, CultureInfo.InvariantCulture);

    /// <summary>A method that a script read from an object, with all its overloads.</summary>
    private sealed class MethodWrapper(object self, List<MemberInfo> mis)
    {
        private const int FirstArgument = 2;

        /// <summary>Calls the first overload that fits, or the first of all.</summary>
        public int invoke(nint l)
        {
            foreach (MemberInfo member in mis)
            {
                MethodInfo method = (MethodInfo)member;
                if (matchType(l, FirstArgument, method.GetParameters(), method.IsStatic)) return forceInvoke(l, method);
            }
            return forceInvoke(l, (MethodInfo)mis[0]);
        }

        /// <summary>Scripts pass the object itself before an instance method's arguments.</summary>
        private static int First(int from, bool isStatic) => isStatic ? from : from + 1;

        private static bool matchType(nint l, int from, ParameterInfo[] parameters, bool isStatic)
        {
            from = First(from, isStatic);
            if (LuaDLL.lua_gettop(l) - from + 1 != parameters.Length) return false;
            for (int i = 0; i < parameters.Length; i++)
                if (!matchType(l, from + i, LuaDLL.lua_type(l, from + i), parameters[i].ParameterType)) return false;
            return true;
        }

        private static bool matchType(nint l, int p, LuaTypes lt, Type t)
        {
            if (t == typeof(bool)) return lt == LuaTypes.LUA_TBOOLEAN;
            if (t.IsPrimitive) return lt == LuaTypes.LUA_TNUMBER;
            if (t == typeof(string)) return lt == LuaTypes.LUA_TSTRING;
            return t == typeof(object) || lt switch
            {
                LuaTypes.LUA_TTABLE => t == typeof(LuaTable) || luaTypeCheck(l, p, t.Name),
                LuaTypes.LUA_TUSERDATA => true,
                LuaTypes.LUA_TFUNCTION => t == typeof(LuaFunction) || t.BaseType == typeof(MulticastDelegate),
                _ => false,
            };
        }

        private int forceInvoke(nint l, MethodInfo method)
        {
            ParameterInfo[] parameters = method.GetParameters();
            object?[] arguments = checkArgs(l, First(FirstArgument, method.IsStatic), parameters);
            object? result = Call(method, self, arguments);
            LuaDLL.lua_pushboolean(l, true);
            if (result == null) return 1;
            pushVar(l, result);
            int count = 2;
            for (int i = 0; i < parameters.Length; i++)
            {
                if (!parameters[i].ParameterType.IsByRef) continue;
                pushVar(l, arguments[i]);
                count++;
            }
            return count;
        }

        private static object?[] checkArgs(nint l, int from, ParameterInfo[] parameters)
        {
            object?[] arguments = new object?[parameters.Length];
            int given = Math.Min(arguments.Length, LuaDLL.lua_gettop(l) - from + 1);
            for (int i = 0; i < given; i++)
            {
                Type type = parameters[i].ParameterType;
                arguments[i] = parameters[i].IsOut ? null : checkVar(l, from + i, type.IsByRef ? type.GetElementType()! : type);
            }
            return arguments;
        }

        private static object? checkVar(nint l, int p, Type t) => t.Name switch
        {
            "Int64" => (long)LuaDLL.lua_tonumber(l, p),
            "UInt64" => LuaDLL.lua_tonumber(l, p) is var number && number < 0 ? unchecked((ulong)(long)number) : (ulong)number,
            "Int32" => LuaDLL.lua_tointeger(l, p),
            "UInt32" => unchecked((uint)LuaDLL.lua_tointeger(l, p)),
            "Int16" => unchecked((short)LuaDLL.lua_tointeger(l, p)),
            "UInt16" => unchecked((ushort)LuaDLL.lua_tointeger(l, p)),
            "Byte" => unchecked((byte)LuaDLL.lua_tointeger(l, p)),
            "Double" => LuaDLL.lua_tonumber(l, p),
            "Single" => (float)LuaDLL.lua_tonumber(l, p),
            "Decimal" => (decimal)LuaDLL.lua_tonumber(l, p),
            "Boolean" => LuaDLL.lua_toboolean(l, p),
            "String" => checkType(l, p, out string? text) ? text : null,
            _ when t.IsEnum => Enum.ToObject(t, LuaDLL.lua_tointeger(l, p)),
            _ when typeof(Delegate).IsAssignableFrom(t) && LuaDLL.lua_isfunction(l, p) => DelegateOf(l, p, t),
            _ => SarvilObject.checkVar(l, p),
        };

        private static Delegate? DelegateOf(nint l, int p, Type t)
        {
            checkType(l, p, out LuaDelegate handle);
            return (Delegate?)(handle.d ??= delegateCast(handle, t));
        }
    }
}
