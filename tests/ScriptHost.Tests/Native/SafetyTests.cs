/*
 * Puts the bridge between scripts and host under stress: errors thrown across it in both
 * directions, forced collections, endless recursion, failing finalisers and tampered metatables.
 * The usual pattern is to put a Boat into the state or Define a host function, run a hostile
 * script, and then show that the state still works and its stack is empty. The constructor
 * silences reports below exceptions, so tests that read Logged for errors first lower
 * Runtime.Log.LowestKind.
 */
using Engine;
using Sarvil;

namespace ScriptHost.Tests.Native;

/// <summary>Nothing that scripts or host functions do to each other may end the process, whenever one of the collectors runs.</summary>
[Collection("Runtime")]
public sealed class SafetyTests : ScriptFixture
{
    /// <summary>
    /// Counts the calls of collect. It picks the depth of each collection and finally proves that
    /// the script ran to its end.
    /// </summary>
    private int _collections;

    // Thousands of reports would only slow this down.
    public SafetyTests() => Runtime.Log.LowestKind = LogKind.Exception;

    [Fact]
    public void Errors_in_both_directions_survive_forced_collections()
    {
        State["boat"] = new Boat();
        Define("collect", l =>
        {
            // The first and then every tenth call collects all generations, the others just the
            // youngest.
            GC.Collect(_collections++ % 10 == 0 ? 2 : 0);
            return SarvilObject.ok(l);
        });
        Define("fail", _ => throw new InvalidOperationException("sunk"));
        // Registered without Define, so that a raw function that throws is covered as well.
        LuaDLL.lua_pushcfunction(State.L, _ => throw new InvalidOperationException("sunk"));
        LuaDLL.lua_setglobal(State.L, "failRaw");
        // Any module now loads as an unfinished statement, so require fails while compiling.
        SarvilState.loaderDelegate = (string _, ref string _) => "local x ="u8.ToArray();

        // The 14 steps take turns for 14000 rounds, 1000 each. unexpected gathers a traceback for
        // calls that should have failed but did not. An assert that fails ends the script, and Run
        // then gives null, which does not match either.
        Assert.Equal("", Run("""
            local unexpected = ""
            local function fails(f, ...)
              if pcall(f, ...) then unexpected = unexpected .. debug.traceback("no error") end
            end
            local steps = {
              function() fails(fail) end,
              function() fails(failRaw) end,
              function() fails(boat.Sink, boat) end,
              function() fails(function() return boat.Broken end) end,
              function() fails(function() boat.Crew = {} end) end,
              function() fails(boat.Next, nil) end,
              function() fails(require, "broken") end,
              function() assert(boat:Next().Crew == 1) end,
              function() assert(boat:Call(function(b) return b:Next() end).Crew == 1) end,
              function() assert(boat:Call(function(b) b:Sink() end) == nil) end,
              function() assert(boat:Call(function(b) return pcall(b.Sink, b) end)) end,
              function() getmetatable(newproxy(true)).__gc = function() boat:Sink() end end,
              function() getmetatable(newproxy(true)).__gc = function() error("late") end end,
              function() local thread = coroutine.wrap(function() boat:Next() coroutine.yield() boat:Sink() end) thread() fails(thread) end,
            }
            for round = 1, 14000 do
              steps[round % #steps + 1]()
              if round % 50 == 0 then collect() end
              if round % 700 == 0 then collectgarbage() end
            end
            return unexpected
            """));
        // One call in every 50 of 14000 rounds makes 280.
        Assert.Equal(280, _collections);
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void A_host_function_that_fails_in_a_finaliser_fails_there_alone()
    {
        // Called without arguments, row forces a script collection while it is itself still
        // running. The finaliser then calls row again with an argument, which throws inside the
        // outer call.
        Define("row", l =>
        {
            if (LuaDLL.lua_gettop(l) > 0) throw new InvalidOperationException("sunk");
            LuaDLL.lua_gc(l, LuaGCOptions.LUA_GCCOLLECT, 0);
            return SarvilObject.ok(l);
        });
        // The inner failure ends the finaliser before wentOn is set, but the outer row() must
        // return normally so that rowed is reached.
        Run("getmetatable(newproxy(true)).__gc = function() row('too far') wentOn = true end  row()  rowed = true");
        Assert.Equal(true, State["rowed"]);
        Assert.Null(State["wentOn"]);
    }

    [Fact]
    public void No_failure_gets_lost_while_finalisers_fail_too()
    {
        State["boat"] = new Boat();
        // A tiny pause and a large step keep the collector at work almost all the time, so failing
        // finalisers run in the midst of other failures. boat.Next without its object must fail
        // each time; lost counts the calls for which pcall reported success.
        Assert.Equal(0.0, Run("""
            collectgarbage("setpause", 1)
            collectgarbage("setstepmul", 1000)
            local lost = 0
            for i = 1, 5000 do
              getmetatable(newproxy(true)).__gc = function() boat:Sink() end
              if pcall(boat.Next, nil) then lost = lost + 1 end
            end
            return lost
            """));
    }

    /// <summary>
    /// Nested pcalls lead to depths of 170 to 199, close to the limit that Lua sets for nested C
    /// calls. There the host call may be refused with an error text, but it must not break
    /// anything.
    /// </summary>
    [Theory]
    [InlineData("return boat:Next()")]
    [InlineData("return boat.Crew")]
    [InlineData("return boat:Call(function(b) return b:Next() end)")]
    [InlineData("return make()")]
    public void The_last_levels_of_nesting_are_out_of_bounds_for_host_functions(string innermost)
    {
        State["boat"] = new Boat();
        Define("make", l =>
        {
            SarvilObject.pushVar(l, new Boat());
            return SarvilObject.ok(l, 1);
        });
        double refused = (double)Run($$"""
            local function innermost() {{innermost}} end
            local function deep(n) if n > 0 then return pcall(deep, n - 1) end return innermost() end
            local refused = 0
            for i = 1, 2000 do
              local results = { deep(170 + i % 30) }
              if type(results[#results]) == "string" then refused = refused + 1 end
            end
            return refused
            """)!;
        // At least one refusal proves that the limit was reached, and at most half shows that
        // calls at lesser depths still succeed.
        Assert.InRange(refused, 1, 1000);
    }

    /// <summary>
    /// Covers endless calls, endless lookups, coroutines within coroutines, recursion through the
    /// host, and errors that have no usable text. Each must end as one failed Run that returns
    /// null, with the stack empty and the state ready for another script.
    /// </summary>
    [Theory]
    [InlineData("local function f() return 1 + f() end f()")]
    [InlineData("local t = setmetatable({}, { __index = function(t, k) return t[k .. k:sub(1, 1)] end }) return t.x")]
    [InlineData("local function f() return coroutine.wrap(f)() end f()")]
    [InlineData("local function f(b) b:Call(f) error('again') end f(boat)")]
    [InlineData("error(setmetatable({}, { __tostring = function() error('no text') end }))")]
    [InlineData("error()")]
    public void A_script_without_an_end_is_one_failed_call(string script)
    {
        State["boat"] = new Boat();
        Assert.Null(Run(script));
        Assert.Equal(0, State.Top);
        Assert.Equal(1.0, Run("return 1"));
    }

    /// <summary>
    /// Scripts can reach the metatables of host types and can call their functions with wrong
    /// arguments. With m.__parent = m the chain of ancestors becomes a circle, so a lookup that
    /// simply followed it would not end. Raw pointers such as __main_state and foreign userdata
    /// stand where the bridge expects its own values.
    /// </summary>
    [Theory]
    [InlineData("local function f() local b = Sarvil.ByteArray() f() end for i = 1, 40 do pcall(f) end")]
    [InlineData("collectgarbage('setpause', 0) local function f() pcall(boat.Next, boat) pcall(boat.Sink) return 1 + f() end pcall(f)")]
    [InlineData("local t = {} t.__base = t assert(not Tolk.IsNull(t))")]
    [InlineData("local m = getmetatable(boat) m.__parent = m local _ = boat.Oars pcall(function() return boat + boat end)")]
    [InlineData("local m = getmetatable(boat) m.__parent = m Tolk.Class(Boat)().Oars = 2")]
    [InlineData("assert(not pcall(Tolk.As, boat, { __fullname = 'FILE*' }))")]
    [InlineData("assert(not pcall(getmetatable(boat).Crew[2])) assert(not pcall(getmetatable(boat).Crew[1]))")]
    [InlineData("pcall(getmetatable(boat).__index) pcall(getmetatable(boat).__newindex, boat)")]
    [InlineData("getmetatable(boat).Oars = __main_state local _ = boat.Oars pcall(function() boat.Oars = 1 end)")]
    [InlineData("local p = __main_state getmetatable(boat).Oars = { p, p, p, p } assert(not pcall(function() return boat.Oars end))")]
    [InlineData("assert(not pcall(import, ('_G.'):rep(5000) .. '_G'))")]
    public void Misuse_of_the_bridge_is_a_script_error_at_most(string script)
    {
        State["boat"] = new Boat();
        Assert.Equal("alive", Run($"{script} return 'alive'"));
        // After the misuse, an ordinary host failure must still arrive in the script with its
        // message.
        Assert.Equal("sunk", Text("select(2, pcall(boat.Sink, boat)):match('sunk')"));
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void A_path_of_any_length_stays_within_the_stack()
    {
        // _G contains itself, so the long path simply ends at the global far. A walk that left one
        // value on the stack for each of the 50000 steps would outgrow it.
        string path = string.Concat(Enumerable.Repeat("_G.", 50_000)) + "far";
        State[path] = "away";
        Assert.Equal("away", State[path]);
    }

    /// <summary>
    /// The finaliser can be set by plain assignment, by rawset, through the debug library or on the
    /// metatable of a host type. In each case its error must be reported.
    /// </summary>
    [Theory]
    [InlineData("getmetatable(newproxy(true)).__gc = finalise")]
    [InlineData("rawset(getmetatable(newproxy(true)), '__gc', finalise)")]
    [InlineData("debug.getmetatable(newproxy(true)).__gc = finalise")]
    [InlineData("getmetatable(Boat()).__gc = finalise")]
    public void A_failing_finaliser_is_logged_however_it_was_set(string setting)
    {
        Runtime.Log.LowestKind = LogKind.Error;
        Run($"collectgarbage() local function finalise() error('too late') end {setting}");
        // Creating tables drives the collector forward in its normal small steps until the
        // finaliser has run. The bound keeps a missing report from looping forever.
        for (int i = 0; i < 100_000 && Logged.Count == 0; i++)
        {
            LuaDLL.lua_newtable(State.L);
            LuaDLL.lua_pop(State.L, 1);
        }
        Assert.Matches("^error in a finaliser: .*too late", Assert.Single(Logged));
    }

    /// <summary>
    /// The failing call happens inside an error handler, inside a hook and inside a finaliser. Lua
    /// runs no further hooks during a hook or a finaliser, so raising a host failure must not
    /// depend on one. In the second case the line break brings the event that starts the hook.
    /// </summary>
    [Theory]
    [InlineData("xpcall(sink, function() failed = not pcall(sink) end)")]
    [InlineData("debug.sethook(function() debug.sethook() failed = not pcall(sink) end, 'l')\nlocal nextLine")]
    [InlineData("debug.getmetatable(newproxy(true)).__gc = function() failed = not pcall(sink) end collectgarbage()")]
    public void A_host_function_also_fails_where_hooks_are_off(string script)
    {
        Run($"local function sink() Boat():Sink() end {script}");
        Assert.Equal(true, State["failed"]);
    }

    /// <summary>
    /// The function, the mask and the count of 500 must all be the same after the failure as
    /// before. Clearing the hook before returning keeps it from running in later code.
    /// </summary>
    [Fact]
    public void A_host_failure_leaves_the_hook_of_the_script() => Assert.Equal("true cl 500 true", Run("""
        local function hook() end
        debug.sethook(hook, "cl", 500)
        local failed = not pcall(Boat().Sink, Boat())
        local found, mask, count = debug.gethook()
        debug.sethook()
        return tostring(found == hook) .. " " .. mask .. " " .. count .. " " .. tostring(failed)
        """));

    [Theory]
    [InlineData("sink()")]
    [InlineData("coroutine.resume(coroutine.create(sink))")]
    public void The_report_of_a_host_failure_begins_at_the_failed_call(string call)
    {
        Runtime.Log.LowestKind = LogKind.Error;
        // The leading @ tells Lua that the chunk name is a file name, so positions read
        // voyage.lua:1. In the second case resume returns the failure instead of raising it, and
        // yet one report must appear.
        State.doString($"local function sink() Boat():Sink() end {call}", "@voyage.lua");
        string report = Assert.Single(Logged);
        // The trace has to start at Sink and go on with the script line that called it, without
        // the bridge's own functions in between.
        Assert.Contains("stack traceback:\n\t[C]: in function 'Sink'\n\tvoyage.lua:1:", report);
        Assert.DoesNotContain("scriptHook", report);
    }

    /// <summary>
    /// An empty table is a wrong first argument for all of these. The error must carry the position
    /// of the calling script line, not that of a function in between.
    /// </summary>
    [Theory]
    [InlineData("coroutine.create")]
    [InlineData("coroutine.wrap")]
    [InlineData("coroutine.resume")]
    [InlineData("loadstring")]
    [InlineData("load")]
    [InlineData("newproxy")]
    public void A_wrong_argument_of_a_replaced_standard_function_names_the_caller(string function) => Assert.StartsWith(
        "voyage.lua:1: bad argument #1 to ",
        (string)State.doString($"return select(2, pcall(function() {function}({{}}) end))", "@voyage.lua")!);

    [Fact]
    public void Endless_calls_between_scripts_and_host_end_as_a_script_error()
    {
        State["boat"] = new Boat();
        // again passes through the host at every level on one thread, while threads also starts a
        // new coroutine each time. depth shows how far each one got before it was stopped.
        Run("""
            depth = 0
            function again(b) depth = depth + 1 b:Call(again) end
            function threads(b) depth = depth + 1 coroutine.wrap(function() b:Call(threads) end)() end
            """);
        Run("again(boat)");
        // The lower bound leaves room for reasonable nesting, the upper one shows that the
        // recursion is stopped early.
        Assert.InRange((double)State["depth"]!, 50, 250);
        Run("depth = 0 threads(boat)");
        Assert.True((double)State["depth"]! > 50);
        Assert.Equal(1.0, Run("return 1"));
    }
}
