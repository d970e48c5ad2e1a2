using System.Collections;
using System.Reflection;
using System.Text;
using Engine;

namespace Sarvil;

/// <summary>The table "Tolk": what scripts need for host types beyond calling their members.</summary>
public class Helper : SarvilObject
{
    private static readonly LuaOut luaOut = new();

    public static void reg(nint l)
    {
        getTypeTable(l, "Tolk");
        LuaCSFunction[] members = [CreateAction, CreateClass, GetClass, iter, ToString, As, IsNull, MakeArray, ToBytes];
        foreach (LuaCSFunction member in members) addMember(l, member, false);
        addMember(l, "out", get_out, null, false);
        addMember(l, "version", get_version, null, false);

        using LuaFunction makeClass = (LuaFunction)SarvilState.Of(l).doString(Encoding.UTF8.GetString(ScriptText.Bytes("Class.lua")))!;
        makeClass.push(l);
        LuaDLL.lua_setfield(l, -3, "Class");
        createTypeMetatable(l, typeof(Helper));
    }

    private static int CreateAction(nint l)
    {
        checkType(l, 1, out LuaFunction? f);
        return Answer(l, (Action)(() => f!.call()));
    }

    /// <summary>Makes an object of any host type; nothing when no constructor fits the arguments.</summary>
    private static int CreateClass(nint l)
    {
        if (!TryFindType(l, out Type? type, out string name)) return error(l, $"Can't find {name} to create");
        int count = LuaDLL.lua_gettop(l);
        foreach (ConstructorInfo constructor in type!.GetConstructors())
        {
            ParameterInfo[] parameters = constructor.GetParameters();
            if (!matchType(l, count, 2, parameters)) continue;
            object?[] arguments = new object?[parameters.Length];
            for (int i = 0; i < arguments.Length; i++)
                arguments[i] = changeType(checkVar(l, i + 2, parameters[i].ParameterType), parameters[i].ParameterType);
            return Answer(l, constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, arguments, null));
        }
        return ok(l);
    }

    private static int GetClass(nint l) =>
        TryFindType(l, out Type? type, out string name) ? Answer(l, new LuaClassObject(type!)) : error(l, $"Can't find {name} to create");

    private static bool TryFindType(nint l, out Type? type, out string name)
    {
        checkType(l, 1, out string? text);
        name = text ?? "";
        type = FindType(name);
        return type != null;
    }

    /// <summary>An iterator for the generic "for" over anything that host code can enumerate.</summary>
    private static int iter(nint l)
    {
        if (checkObj(l, 1) is not IEnumerable items) return error(l, "passed in object isn't enumerable");
        pushObject(l, items.GetEnumerator());
        LuaDLL.lua_pushcclosure(l, Next, 1);
        return ok(l, 1);
    }

    private static int Next(nint l)
    {
        IEnumerator items = (IEnumerator)checkObj(l, LuaDLL.lua_upvalueindex(1))!;
        if (items.MoveNext())
        {
            pushVar(l, items.Current);
            return 1;
        }
        (items as IDisposable)?.Dispose();
        return 0;
    }

    /// <summary>The text of a host object. Bytes become a script string of the same length.</summary>
    private static int ToString(nint l)
    {
        object? o = checkObj(l, 1);
        if (o is byte[] bytes) LuaDLL.lua_pushlstring(l, bytes, bytes.Length);
        else LuaDLL.lua_pushstring(l, o?.ToString());
        return ok(l, 1);
    }

    /// <summary>Shows an object as another of its types, to every script that holds it.</summary>
    private static int As(nint l)
    {
        checkSelf(l);
        if (!isTypeTable(l, 2)) return error(l, "No matched type of param 2");
        LuaDLL.lua_getfield(l, 2, "__fullname");
        LuaDLL.luaL_getmetatable(l, LuaDLL.lua_tostring(l, -1));
        if (!IsInstanceMetatable(l)) return error(l, "No matched type of param 2");
        LuaDLL.lua_setmetatable(l, 1);
        LuaDLL.lua_pushvalue(l, 1);
        return ok(l, 1);
    }

    /// <summary>
    /// Whether the stack top is the metatable of a host type's objects. With any other, an object would never be released, or by a
    /// finaliser that takes it for something else.
    /// </summary>
    private static bool IsInstanceMetatable(nint l)
    {
        if (!LuaDLL.lua_istable(l, -1)) return false;
        LuaDLL.lua_pushstring(l, "__typename");
        LuaDLL.lua_rawget(l, -2);
        bool isNamed = !LuaDLL.lua_isnil(l, -1);
        LuaDLL.lua_pop(l, 1);
        return isNamed;
    }

    /// <summary>Whether a value is nil or an engine object that was destroyed.</summary>
    private static int IsNull(nint l)
    {
        bool isObject = LuaDLL.lua_type(l, 1) == LuaTypes.LUA_TUSERDATA || LuaDLL.luaS_subclassof(l, 1, null) == 1;
        return Answer(l, isObject ? checkSelf(l) is EngineObject o && !o.IsAlive() : !IsGiven(l, 1));
    }

    private static int MakeArray(nint l)
    {
        if (!checkType(l, 1, out Type? type)) throw new LuaException("arg 1 names no type");
        LuaDLL.luaL_checktype(l, 2, LuaTypes.LUA_TTABLE);
        Array array = Array.CreateInstance(type, LuaDLL.lua_rawlen(l, 2));
        for (int i = 0; i < array.Length; i++)
        {
            LuaDLL.lua_rawgeti(l, 2, i + 1);
            array.SetValue(changeType(checkVar(l, -1), type), i);
            LuaDLL.lua_pop(l, 1);
        }
        return Answer(l, array);
    }

    private static int ToBytes(nint l)
    {
        checkBinaryString(l, 1, out byte[]? bytes);
        return Answer(l, bytes);
    }

    private static int get_out(nint l) => Answer(l, luaOut);

    private static int get_version(nint l) => Answer(l, VersionNumber);
}
