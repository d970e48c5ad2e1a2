namespace Sarvil;

/// <summary>The operators of host objects: each looks the host type's own operator method up in the metatables and calls it.</summary>
public partial class SarvilObject
{
    public static readonly LuaCSFunction lua_add = luaAdd;
    public static readonly LuaCSFunction lua_sub = luaSub;
    public static readonly LuaCSFunction lua_mul = luaMul;
    public static readonly LuaCSFunction lua_div = luaDiv;
    public static readonly LuaCSFunction lua_unm = luaUnm;
    public static readonly LuaCSFunction lua_eq = luaEq;
    public static readonly LuaCSFunction lua_lt = luaLt;
    public static readonly LuaCSFunction lua_le = luaLe;

    public static int luaAdd(nint l) => luaOp(l, "op_Addition", "add");
    public static int luaSub(nint l) => luaOp(l, "op_Subtraction", "sub");
    public static int luaMul(nint l) => luaOp(l, "op_Multiply", "mul");
    public static int luaDiv(nint l) => luaOp(l, "op_Division", "div");
    public static int luaEq(nint l) => luaOp(l, "op_Equality", "eq");
    public static int luaLt(nint l) => luaOp(l, "op_LessThan", "lt");
    public static int luaLe(nint l) => luaOp(l, "op_LessThanOrEqual", "le");
    public static int luaUnm(nint l) => luaUnaryOp(l, "op_UnaryNegation", "unm");

    private static int luaOp(nint l, string method, string name) => Operate(l, method, name, 2);

    private static int luaUnaryOp(nint l, string method, string name) => Operate(l, method, name, 1);

    private static int Operate(nint l, string method, string name, int operandCount)
    {
        try
        {
            checkLuaObject(l, 1);
            getOpFunction(l, method, name);
        }
        catch (LuaException failure)
        {
            return error(l, failure);
        }
        for (int operand = 1; operand <= operandCount; operand++) LuaDLL.lua_pushvalue(l, operand);
        if (LuaDLL.lua_pcall(l, operandCount, 1, 0) == 0) return ok(l, 1);
        return error(l, LuaDLL.lua_tostring(l, -1));
    }

    private static void checkLuaObject(nint l, int p)
    {
        if (!LuaDLL.lua_getmetatable(l, p)) throw new LuaException("expect luaobject as first argument");
    }

    /// <summary>Replaces the metatable on the stack top by the first operator method along its parents.</summary>
    private static void getOpFunction(nint l, string method, string name)
    {
        for (int length = 0; LuaDLL.lua_istable(l, -1) && length < LuaDLL.MaxChainLength; length++)
        {
            LuaDLL.lua_pushstring(l, method);
            LuaDLL.lua_rawget(l, -2);
            if (!LuaDLL.lua_isnil(l, -1))
            {
                LuaDLL.lua_remove(l, -2);
                return;
            }
            LuaDLL.lua_pop(l, 1);
            LuaDLL.lua_pushstring(l, "__parent");
            LuaDLL.lua_rawget(l, -2);
            LuaDLL.lua_remove(l, -2);
        }
        throw new LuaException($"No {name} operator");
    }
}
