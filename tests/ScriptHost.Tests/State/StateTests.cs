using System.Runtime.CompilerServices;
using Engine;
using Sarvil;

namespace ScriptHost.Tests.State;

[Collection("Runtime")]
public sealed class StateTests : ScriptFixture
{
    [Fact]
    public void Values_are_read_and_written_by_path()
    {
        Run("a = { b = { c = 5 } }  t = setmetatable({}, { __index = function(_, k) return 'meta' .. k end })");
        Assert.Equal(5.0, State["a.b.c"]);
        Assert.Null(State["a.x.c"]);
        State["a.b.d"] = "new";
        Assert.Equal("new", Run("return a.b.d"));
        using LuaTable table = State.getTable("t")!;
        Assert.Equal("meta0", State.getObject(table.Ref, 0, rawget: true));
        Assert.Null(State.getObject(table.Ref, 1, rawget: true));
        Assert.Equal("unprotected error in call to Lua API (attempt to index a number value)",
            Assert.Throws<LuaException>(() => State["a.b.c.d"]).Message);
        Assert.Throws<InvalidCastException>(() => State.getFunction("a"));
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void Host_objects_are_keys_and_values_of_tables()
    {
        (Ship ship, Vessel tender) = (new Ship(), new Vessel());
        State["ship"] = ship;
        using LuaTable fleet = (LuaTable)Run("fleet = setmetatable({}, { __index = function() return 'none' end }) return fleet")!;
        State.setObject(fleet.Ref, ship, tender);
        Assert.Same(tender, Run("return fleet[ship]"));
        Assert.Same(tender, State.getObject(fleet.Ref, ship));
        Assert.Equal(("none", null), (State.getObject(fleet.Ref, tender), State.getObject(fleet.Ref, tender, rawget: true)));
        Assert.Equal(0, State.Top);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_state_of_its_own_binds_everything(bool asRoutine)
    {
        using SarvilState state = new();
        if (asRoutine) state.Proxy!.StartRoutine(state.bindAll(_ => { }, null));
        else state.bindAll();
        Frames(25);
        Assert.Equal("Anna 1", state.doString("return Ship('Anna'):ToString() and Ship('Anna').Name .. ' ' .. Engine.Vector3.up.y"));
    }

    [Fact]
    public void A_host_function_that_is_run_protected_is_reported_when_it_fails()
    {
        SarvilState.pcall(State.L, _ => throw new InvalidOperationException("sunk"));
        Assert.Contains("sunk", Assert.Single(Logged), StringComparison.Ordinal);
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void What_a_host_function_captured_ends_with_the_run()
    {
        WeakReference captured = DefineCapturing();
        Runtime.Dispose();
        GC.Collect();
        Assert.False(captured.IsAlive);

        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference DefineCapturing()
        {
            Ship ship = new();
            Define("crew", l => SarvilObject.ok(l, ship.Crew));
            return new WeakReference(ship);
        }
    }

    [Fact]
    public void A_failed_chunk_is_reported_once_with_its_variables_and_without_secrets()
    {
        Assert.Null(Run("""
            local ferry, port, loginToken, idCard, realName, phoneNum = "Dawn", "West", "abc123", "abc123", "abc123", "abc123"
            local bad = setmetatable({}, { __tostring = function() error("no text") end })
            local identityNumber, legalName, id_card, real_name = "abc123", "abc123", "abc123", "abc123"
            local function sail() local speed = 12 error("sunk in " .. port) end
            sail()
            """));
        string report = Assert.Single(Logged);
        Assert.Contains("sunk in West\nstack traceback:", report, StringComparison.Ordinal);
        Assert.Contains("- stack2\n    speed=12\n    port=West\n", report, StringComparison.Ordinal);
        Assert.Contains(
            "    ferry=Dawn\n    port=West\n    loginToken=***\n    idCard=***\n    realName=***\n    phoneNum=***\n    bad=?\n",
            report, StringComparison.Ordinal);
        Assert.DoesNotContain("abc123", report, StringComparison.Ordinal);
        Assert.Equal(0, State.Top);
        Assert.Throws<LuaException>(() => Run("x ="));
    }

    /// <summary>A build without the expected hook fields is imitated by a hook that isn't there. The next state checks anew.</summary>
    [Fact]
    public void An_unusual_build_of_the_library_is_named_once()
    {
        for (int i = 0; i < 2; i++) StateMemory.CheckLayout(State.L, anyHook: 0);
        Assert.False(StateMemory.IsKnown);
        Assert.Contains("Lua 5.1.5", Assert.Single(Logged), StringComparison.Ordinal);
    }
}
