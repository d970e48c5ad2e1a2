/*
 * Tests the handles by which the host holds script functions and tables: calling, comparing,
 * walking, releasing, and closing the state beneath them. Scripts run through helpers of
 * ScriptFixture, and the results are compared on the host side, where script numbers arrive as
 * doubles. Many tests end by checking that State.Top is 0, because a call that leaves values on
 * the script stack would disturb later ones. Released references come back into use through
 * State.checkRef.
 */
using Sarvil;

namespace ScriptHost.Tests.Handles;

/// <summary>
/// Classes of one xUnit collection do not run in parallel with each other, so the script tests take
/// turns.
/// </summary>
[Collection("Runtime")]
public sealed class HandleTests : ScriptFixture
{
    [Theory]
    [InlineData("", null)]
    [InlineData("return nil", null)]
    [InlineData("return 'one'", "one")]
    [InlineData("error('sunk')", null)]
    public void A_call_gives_its_result_or_null(string body, object? result)
    {
        using LuaFunction function = Function($"return function() {body} end");
        Assert.Equal(result, function.call());
        // Null alone cannot tell a failed call from one that returns nothing. The log can: a
        // script error adds one entry and does not throw to the host.
        Assert.Equal(body.Contains("error", StringComparison.Ordinal) ? 1 : 0, Logged.Count);
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void Several_results_are_an_array_and_arguments_arrive_in_order()
    {
        using LuaFunction function = Function("return function(...) return select('#', ...), ... end");
        // The null in the middle must still count as an argument. The function returns the count 3
        // and then the three values, hence an array of four.
        object?[] results = (object?[])function.call("a", null, 3)!;
        Assert.Equal([3.0, "a", null, 3.0], results);
        using LuaTable self = new(State);
        self["name"] = "ferry";
        using LuaFunction method = Function("return function(self, text) return self.name .. text end");
        // The table passed first becomes the script's `self`, so the result joins its name "ferry"
        // and "!".
        Assert.Equal("ferry!", method.call(self, "!"));
    }

    [Fact]
    public void More_arguments_than_the_stack_starts_with_fit()
    {
        using LuaFunction count = Function("return function(...) return select('#', ...) end");
        // The array is spread into 500 nil arguments, far more than the 20 free slots Lua
        // guarantees to a host function.
        Assert.Equal(500.0, count.call(new object[500]));
    }

    [Fact]
    public void A_released_handle_can_neither_be_called_nor_release_another_value()
    {
        LuaFunction function = Function("return function() end");
        int reference = function.Ref;
        function.Dispose();
        // The second Dispose must do nothing. If it released the reference twice, two later
        // handles could be given the same number, which the last assertion would catch.
        function.Dispose();
        Assert.Equal("Call invalid function.", Assert.Throws<LuaException>(() => function.call(1, 2)).Message);
        Assert.Equal(0, State.Top);
        using LuaFunction kind = Function("return type");
        // A released handle passed as an argument arrives as nil, not as whatever value its old
        // number may hold.
        Assert.Equal("nil", kind.call(function));
        State.checkRef();
        using LuaFunction next = Function("return function() return 1 end");
        using LuaFunction other = Function("return function() return 2 end");
        // `kind` was made before checkRef and is still held. That `next` gets the old number shows
        // that the number became free only with checkRef.
        Assert.Equal(reference, next.Ref);
        Assert.NotEqual(next.Ref, other.Ref);
    }

    [Fact]
    public void Handles_are_equal_when_their_values_are()
    {
        Run("a = {}  b = {}");
        using LuaTable one = State.getTable("a")!, same = State.getTable("a")!, other = State.getTable("b")!;
        // Two fetches of the same table compare equal through the operators and through Equals,
        // and comparing with null must work too.
        Assert.True(one == same && one.Equals((object)same) && one != other && one != null);
    }

    [Fact]
    public void A_table_is_walked_while_the_host_calls_scripts_and_a_changed_table_is_an_error()
    {
        Run("t = { 10, 20, name = 'ferry' }");
        using LuaTable table = State.getTable("t")!;
        double sum = 0;
        // The script run inside the loop shares the state with the walk and must not upset it. The
        // string key is skipped, so the sum is (10 + 1) + (20 + 1) = 32.
        foreach ((object? key, object? value) in table)
            if (key is double) sum += (double)value! + (double)Run("return 1")!;
        Assert.Equal(32, sum);
        Assert.Equal(2, table.length());
        Assert.False(table.IsEmpty);
        Assert.Throws<LuaException>(() =>
        {
            // Removes the keys being walked and adds 50 others, so that the table is rebuilt and
            // the walk cannot find its place again.
            foreach (LuaTable.TablePair _ in table) Run("t[1], t[2], t.name = nil  for i = 1, 50 do t['x' .. i] = i end  collectgarbage()");
        });
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void A_function_inside_the_table_is_invoked_by_its_path()
    {
        Run("t = { inner = { add = function(a, b) return a + b end }, text = 'x' }");
        using LuaTable table = State.getTable("t")!;
        // The path is followed through the nested table. A missing last step gives an error with
        // the whole path, while a value that is no function fails in the cast.
        Assert.Equal(5.0, table.invoke("inner.add", 2, 3));
        Assert.Equal("Can't find inner.sub function", Assert.Throws<LuaException>(() => table.invoke("inner.sub")).Message);
        Assert.Throws<InvalidCastException>(() => table.invoke("text"));
    }

    [Fact]
    public void Other_threads_may_only_release()
    {
        LuaFunction function = Function("return function() end");
        Thread thread = new(() =>
        {
            // On a foreign thread call throws and pcall returns false, but Dispose is accepted.
            // checkRef then runs on the test's own thread, after the join.
            Assert.Throws<LuaException>(() => function.call());
            Assert.False(function.pcall(0, 0));
            function.Dispose();
        });
        thread.Start();
        thread.Join();
        Assert.Equal(0, State.Top);
        State.checkRef();
    }

    [Fact]
    public void Closing_waits_for_the_running_script()
    {
        Define("close", l =>
        {
            // Close is called while the script that asked for it is still running. The script must
            // reach its return, and only afterwards does State.L throw.
            State.Close();
            return SarvilObject.ok(l);
        });
        Assert.Equal("still here", Run("close() return 'still here'"));
        Assert.Throws<LuaException>(() => State.L);
    }

    [Fact]
    public void A_timer_may_close_the_state()
    {
        Define("close", l =>
        {
            State.Close();
            return SarvilObject.ok(l);
        });
        // With a delay of 0 the timer fires within the two frames, so the state is closed from
        // inside a timer callback.
        Run("LuaTimer.Add(0, close)");
        Frames(2);
        Assert.Throws<LuaException>(() => State.L);
    }

    /// <summary>
    /// The script has to return a function; a value of another type fails in the cast.
    /// </summary>
    private LuaFunction Function(string script) => (LuaFunction)Run(script)!;
}
