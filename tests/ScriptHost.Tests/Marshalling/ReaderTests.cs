/*
 * Checks the conversion of script values into host parameters, both where it succeeds and where it
 * is refused. Read evaluates an expression in the script state and passes the result to the
 * checkType overload for the wanted type, much as a bound function would. The remaining tests
 * cover vectors read with a type given at run time and operators on host objects.
 */
using System.Numerics;
using Sarvil;

namespace ScriptHost.Tests.Marshalling;

/// <summary>What host functions get for the arguments that scripts pass.</summary>
[Collection("Runtime")]
public sealed class ReaderTests : ScriptFixture
{
    /// <summary>
    /// Fractions are cut towards zero, so -2.9 becomes -2. Numbers too large keep their low bits:
    /// 300 becomes 300 - 256 = 44 as a byte, and 2 ^ 32 + 5 becomes 5. A table read as text gives
    /// null, and a null expectation therefore selects string as the type.
    /// </summary>
    [Theory]
    [InlineData("2.9", 2)]
    [InlineData("'12'", 12)]
    [InlineData("2 ^ 32 + 5", 5)]
    [InlineData("300", (byte)44)]
    [InlineData("-2.9", -2L)]
    [InlineData("-1", ulong.MaxValue)]
    [InlineData("12", "12")]
    [InlineData("{}", null)]
    [InlineData("'é'", "é")]
    public void A_value_is_read_as_the_type_that_the_host_wants(string value, object? expected) =>
        Assert.Equal(expected, Read(value, expected?.GetType() ?? typeof(string)));

    [Theory]
    [InlineData("'much'", typeof(int), "arg 1 expect number, got string")]
    [InlineData("1", typeof(bool), "arg 1 expect boolean, got number")]
    [InlineData("nil", typeof(bool), "arg 1 expect boolean, got nil")]
    [InlineData("Engine.Vector3.one", typeof(Vector2), "Invalid vector2 argument at 1")]
    public void A_wrong_value_is_refused(string value, Type type, string message) =>
        Assert.Equal(message, Assert.Throws<LuaException>(() => Read(value, type)).Message);

    [Fact]
    public void A_vector_becomes_no_other_vector()
    {
        Assert.Equal(new Vector3(1, 2, 3), Run("return Engine.Vector3(1, 2, 3)"));
        LuaDLL.lua_dostring(State.L, "return Engine.Vector3(1, 2, 3)");
        string message = Assert.Throws<LuaException>(() => SarvilObject.checkVar(State.L, -1, typeof(Vector2))).Message;
        Assert.StartsWith("parameter -1 expected Vector2, got Vector3, exception: ", message, StringComparison.Ordinal);
        // The refused read leaves the vector on the stack, which has to be emptied by hand.
        LuaDLL.lua_settop(State.L, 0);
    }

    /// <summary>
    /// A value compared with itself is equal without asking for an operator, so boat == boat works
    /// although boat == other fails.
    /// </summary>
    [Theory]
    [InlineData("boat + boat", "No add operator")]
    [InlineData("1 + boat", "expect luaobject as first argument")]
    [InlineData("boat == other", "No eq operator")]
    [InlineData("boat == boat and boat ~= vessel", "true")]
    public void Operators_are_those_of_the_host_type(string expression, string result)
    {
        (State["boat"], State["other"], State["vessel"]) = (new Boat(), new Boat(), new Vessel());
        // pcall turns the failure into a value, so result holds either the answer or the message.
        Assert.Contains(result, (string)Run($"local _, result = pcall(function() return {expression} end) return tostring(result)")!,
            StringComparison.Ordinal);
    }

    /// <summary>
    /// Expects an empty stack, since the result is read from index 1, and empties it again even
    /// when the conversion throws.
    /// </summary>
    private object? Read(string value, Type type)
    {
        nint l = State.L;
        Assert.Equal(0, LuaDLL.lua_dostring(l, $"return {value}"));
        try
        {
            // The type of the out variable picks the overload at compile time, so each type needs
            // its own case. A type without one is read as Vector2.
            switch (Type.GetTypeCode(type))
            {
                case TypeCode.Byte: SarvilObject.checkType(l, 1, out byte small); return small;
                case TypeCode.Int32: SarvilObject.checkType(l, 1, out int number); return number;
                case TypeCode.Int64: SarvilObject.checkType(l, 1, out long large); return large;
                case TypeCode.UInt64: SarvilObject.checkType(l, 1, out ulong huge); return huge;
                case TypeCode.Boolean: SarvilObject.checkType(l, 1, out bool truth); return truth;
                case TypeCode.String: SarvilObject.checkType(l, 1, out string? text); return text;
                default: SarvilObject.checkType(l, 1, out Vector2 vector); return vector;
            }
        }
        finally { LuaDLL.lua_settop(l, 0); }
    }
}
