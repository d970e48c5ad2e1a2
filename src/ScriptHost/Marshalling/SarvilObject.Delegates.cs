namespace Sarvil;

/// <summary>
/// Script functions as host delegates. While the handle of a function lives, every read of the function gives that handle, and the
/// handle keeps the delegate made for it: so what a script adds to an event it can also remove.
/// </summary>
public partial class SarvilObject
{
    public static bool checkType(nint l, int p, out LuaDelegate v)
    {
        p = LuaDLL.lua_absindex(l, p);
        LuaDLL.luaL_checktype(l, p, LuaTypes.LUA_TFUNCTION);
        int top = LuaDLL.lua_gettop(l);
        LuaDLL.lua_getglobal(l, DelgateTable);
        LuaDLL.lua_pushvalue(l, p);
        LuaDLL.lua_rawget(l, -2);
        int key = LuaDLL.lua_tointeger(l, -1);
        bool known = !LuaDLL.lua_isnil(l, -1);
        LuaDLL.lua_settop(l, top);
        v = known && SarvilState.Of(l).delgateMap.TryGetValue(key, out LuaDelegate? living)
            && living.Ref == key ? living : newDelegate(l, p);
        return true;
    }

    public static LuaDelegate newDelegate(nint l, int p)
    {
        p = LuaDLL.lua_absindex(l, p);
        int key = Reference(l, p);
        LuaDelegate handle = new(l, key);
        LuaDLL.lua_getglobal(l, DelgateTable);
        LuaDLL.lua_pushvalue(l, p);
        LuaDLL.lua_pushinteger(l, key);
        LuaDLL.lua_rawset(l, -3);
        LuaDLL.lua_pop(l, 1);
        SarvilState.Of(l).delgateMap.Add(key, handle);
        return handle;
    }

    /// <summary>Forgets the handle with this reference. A newer handle of the same function stays known.</summary>
    public static void removeDelgate(nint l, int r)
    {
        int top = LuaDLL.lua_gettop(l);
        LuaDLL.lua_getglobal(l, DelgateTable);
        LuaDLL.lua_getref(l, r);
        LuaDLL.lua_pushvalue(l, -1);
        LuaDLL.lua_rawget(l, -3);
        if (LuaDLL.lua_tointeger(l, -1) == r)
        {
            LuaDLL.lua_pop(l, 1);
            LuaDLL.lua_pushnil(l);
            LuaDLL.lua_rawset(l, -3);
        }
        LuaDLL.lua_settop(l, top);
        SarvilState.Of(l).delgateMap.Remove(r);
    }

    /// <summary>
    /// What a script wants done with a delegate member: 0 assign, 1 add, 2 remove. Pushes the function, if the argument has one.
    /// </summary>
    public static int extractFunction(nint l, int p)
    {
        p = LuaDLL.lua_absindex(l, p);
        switch (LuaDLL.lua_type(l, p))
        {
            case LuaTypes.LUA_TNIL or LuaTypes.LUA_TUSERDATA:
                return 0;
            case LuaTypes.LUA_TFUNCTION:
                LuaDLL.lua_pushvalue(l, p);
                return 0;
            case LuaTypes.LUA_TTABLE:
                LuaDLL.lua_rawgeti(l, p, 1);
                bool adds = LuaDLL.lua_type(l, -1) == LuaTypes.LUA_TSTRING && LuaDLL.lua_tostring(l, -1) == "+=";
                LuaDLL.lua_pop(l, 1);
                LuaDLL.lua_rawgeti(l, p, 2);
                return adds ? 1 : 2;
            default:
                throw new LuaException("expect valid Delegate");
        }
    }

    /// <summary>A wrong answer is the script's mistake, like an error in it: the delegate's caller gets the default value.</summary>
    protected static void ReportWrongAnswer(Exception failure) =>
        Logger.LogError($"A script's callback gave a wrong answer: {failure.Message}");

    /// <summary>A delegate of type <paramref name="t"/> that calls the function; null when no exposed member takes its signature.</summary>
    public static Delegate? delegateCast(LuaFunction f, Type t) => ObjectCache.Of(f.L).getDelegateMethod(t)?.CreateDelegate(t, f);
}
