/*
 * Checks the thin layer over the Lua library directly, without the bridge for host objects. Each
 * test gets its own state with the standard libraries, opened in the constructor and closed in
 * Dispose. Run leaves the results of a script on the stack, where the tests read them.
 */
using Sarvil;

namespace ScriptHost.Tests.Native;

[Collection("Runtime")]
public sealed class LuaDLLTests : IDisposable
{
    private readonly nint _l = LuaDLL.luaL_newstate();

    public LuaDLLTests() => LuaDLL.luaL_openlibs(_l);

    public void Dispose() => LuaDLL.lua_close(_l);

    /// <summary>
    /// The message argument is evaluated even when the script succeeds, so reading the top value as
    /// text must not change it: a returned 5 has to remain a number.
    /// </summary>
    private void Run(string script) =>
        Assert.True(LuaDLL.lua_dostring(_l, script) == 0, LuaDLL.lua_tostring(_l, -1));

    [Fact]
    public void A_zero_byte_ends_a_text_but_not_the_bytes()
    {
        // Lua gets the escape \0, so the text is five bytes long with a zero in the middle.
        Run("return 'ab\\0cd'");
        Assert.Equal("ab", LuaDLL.lua_tostring(_l, -1));
        Assert.Equal("ab\0cd"u8.ToArray(), LuaDLL.lua_tobytes(_l, -1));
    }

    [Fact]
    public void Reading_a_number_key_as_text_keeps_a_table_walk_going()
    {
        Run("return { 10, 20, 30 }");
        int sum = 0;
        LuaDLL.lua_pushnil(_l);
        while (LuaDLL.lua_next(_l, 1))
        {
            // lua_next needs the unchanged key to find the following one. A read that turned the
            // number into text in place would break the walk.
            _ = LuaDLL.lua_tostring(_l, -2);
            sum += LuaDLL.lua_tointeger(_l, -1);
            // Removes the value but leaves the key for the next step. After the last entry
            // lua_next removes the key too, so only the table remains.
            LuaDLL.lua_pop(_l, 1);
        }
        Assert.Equal(60, sum);
        Assert.Equal(1, LuaDLL.lua_gettop(_l));
    }

    [Fact]
    public void A_numeric_text_is_no_integer_argument()
    {
        // Stricter than SarvilObject.checkType, which reads '12' as 12.
        LuaDLL.lua_pushstring(_l, "12");
        Assert.Equal("arg 1 expect number, got string", Assert.Throws<LuaException>(() => LuaDLL.luaL_checkinteger(_l, 1)).Message);
    }

    /// <summary>
    /// No pcall surrounds the read, so the failure has to come out as a host exception. Level 0 in
    /// error keeps the position out of the message.
    /// </summary>
    [Theory]
    [InlineData("return 5", "attempt to index a number value")]
    [InlineData("return setmetatable({}, { __index = function() error('no luck', 0) end })", "no luck")]
    public void A_failing_read_is_an_exception(string value, string reason)
    {
        Run(value);
        LuaException failure = Assert.Throws<LuaException>(() => LuaDLL.lua_getfield(_l, -1, "x"));
        Assert.Equal($"unprotected error in call to Lua API ({reason})", failure.Message);
    }

    [Fact]
    public void A_host_function_reads_its_upvalues_and_its_failure_is_a_script_error()
    {
        LuaDLL.lua_pushstring(_l, "Ferry");
        LuaDLL.lua_pushinteger(_l, 7);
        // Takes both values off the stack and binds them in the order of pushing: the text becomes
        // upvalue 1, the number upvalue 2.
        LuaDLL.lua_pushcclosure(_l, Upvalues, 2);
        LuaDLL.lua_setglobal(_l, "upvalues");
        LuaDLL.lua_pushcfunction(_l, _ => throw new InvalidOperationException("sunk"));
        LuaDLL.lua_setglobal(_l, "fail");
        Run("""
            assert(upvalues() == 'Ferry 7')
            assert(select('#', pcall(upvalues, true)) == 1, 'no result stays no result')
            local ok, message = pcall(fail)
            assert(not ok and message:find('sunk'), message)
            """);
    }

    private static int Upvalues(nint l)
    {
        // With any argument it returns no results, so that the script can check that pcall then
        // yields nothing but its own true.
        if (LuaDLL.lua_gettop(l) > 0) return 0;
        string name = LuaDLL.lua_tostring(l, LuaDLL.lua_upvalueindex(1));
        LuaDLL.lua_pushstring(l, $"{name} {LuaDLL.lua_tointeger(l, LuaDLL.lua_upvalueindex(2))}");
        return 1;
    }
}
