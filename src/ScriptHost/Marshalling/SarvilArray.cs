namespace Sarvil;

/// <summary>Host arrays as scripts see them: elements from 1 on, and the properties Length and Table.</summary>
public class SarvilArray : SarvilObject
{
    private const string Metatable = "SarvilArray";

    private static readonly Dictionary<string, Func<nint, Array?, int>> propMethod = new()
    {
        ["Table"] = pushTable,
        ["Length"] = (l, array) =>
        {
            pushValue(l, array!.Length);
            return 1;
        },
    };

    public static new void init(nint l)
    {
        LuaDLL.lua_createtable(l, 0, 5);
        SetAccessors(l, luaIndex, luaNewIndex);
        LuaDLL.lua_pushcfunction(l, tostring);
        LuaDLL.lua_setfield(l, -2, "__tostring");
        LuaDLL.lua_pushcfunction(l, len);
        LuaDLL.lua_setfield(l, -2, "__len");
        LuaDLL.lua_setfield(l, LuaIndexes.LUA_REGISTRYINDEX, Metatable);
    }

    private static int luaIndex(nint l)
    {
        Array? array = checkObj(l, 1) as Array;
        if (LuaDLL.lua_type(l, 2) != LuaTypes.LUA_TSTRING) return Answer(l, array!.GetValue(Place(l)));
        string name = LuaDLL.lua_tostring(l, 2);
        return propMethod.TryGetValue(name, out Func<nint, Array?, int>? property)
            ? ok(l, property(l, array))
            : throw new LuaException($"Can't find property named {name}");
    }

    private static int luaNewIndex(nint l)
    {
        Array array = (Array)checkSelf(l);
        int place = Place(l);
        array.SetValue(changeType(checkVar(l, 3), array.GetType().GetElementType()!), place);
        return ok(l);
    }

    private static int Place(nint l)
    {
        checkType(l, 2, out int index);
        return index > 0 ? index - 1 : throw new LuaException("index base 1");
    }

    private static int pushTable(nint l, Array? array)
    {
        if (array == null)
        {
            LuaDLL.lua_pushnil(l);
            return 1;
        }
        LuaDLL.lua_createtable(l, array.Length, 0);
        for (int i = 0; i < array.Length; i++)
        {
            pushVar(l, array.GetValue(i));
            LuaDLL.lua_rawseti(l, -2, i + 1);
        }
        return 1;
    }

    private static int tostring(nint l)
    {
        pushValue(l, $"Array<{checkSelf(l).GetType().GetElementType()!.Name}>");
        return 1;
    }

    private static int len(nint l)
    {
        pushValue(l, ((Array)checkSelf(l)).Length);
        return 1;
    }
}
