/*
 * Drives script timers from the host and counts their calls in the script global count, which the
 * constructor sets up with step for each case. Time passes tick by tick through LuaTimer.tick or
 * in whole frames through Frames. LuaTimer.Add with a delay and a function runs the function once;
 * with a second number in between it repeats.
 */
using Sarvil;

namespace ScriptHost.Tests.Libraries;

/// <summary>Timer time moves by two ticks of 20 ms in each frame of 20 ms.</summary>
[Collection("Runtime")]
public sealed class TimerTests : ScriptFixture
{
    private double Count => (double)State["count"]!;

    public TimerTests() => Run("count = 0  function step() count = count + 1 end");

    /// <summary>
    /// The due tick is delay / 20 + 1 in whole numbers: 999 gives 49 + 1 = 50, and 1000 gives 50 +
    /// 1 = 51. A negative delay counts as none.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(-5, 1)]
    [InlineData(999, 50)]
    [InlineData(1000, 51)]
    [InlineData(6000, 301)]
    public void A_timer_is_due_after_its_delay_in_whole_ticks(int delay, int ticks)
    {
        Run($"LuaTimer.Add({delay}, step)");
        for (int tick = 1; tick < ticks; tick++) LuaTimer.tick(FrameSeconds);
        Assert.Equal(0, Count);
        LuaTimer.tick(FrameSeconds);
        Assert.Equal(1, Count);
    }

    [Fact]
    public void A_second_of_timer_time_is_half_a_second_of_play()
    {
        Run("LuaTimer.Add(1000, step)");
        // 25 frames make 50 ticks, one short of the 51 that a delay of 1000 needs.
        Frames(25);
        Assert.Equal(0, Count);
        Frames(1);
        Assert.Equal(1, Count);
    }

    /// <summary>
    /// Returning no value keeps the timer, but an explicit nil stops it just as false does. An
    /// error keeps it too. The 25 ticks are 500 ms, room for five calls 100 ms apart.
    /// </summary>
    [Theory]
    [InlineData("", 5)]
    [InlineData("return true", 5)]
    [InlineData("error('late')", 5)]
    [InlineData("return false", 1)]
    [InlineData("return nil", 1)]
    [InlineData("LuaTimer.Delete(serial) return true", 1)]
    public void A_repeating_timer_stops_when_its_function_says_so(string answer, int calls)
    {
        Run($"LuaTimer.Add(0, 100, function(serial) step() {answer} end)");
        for (int tick = 0; tick < 25; tick++) LuaTimer.tick(FrameSeconds);
        Assert.Equal(calls, Count);
        Assert.Equal(0, State.Top);
    }

    [Fact]
    public void A_timer_in_a_coarse_wheel_comes_down_in_time()
    {
        Run("LuaTimer.Add(2000000, step)");
        // 2000000 / 20 + 1 makes 100001 the due tick, the second of the last three.
        for (int tick = 0; tick < 99_999; tick++) LuaTimer.tick(FrameSeconds);
        Assert.Equal(0, Count);
        for (int tick = 0; tick < 3; tick++) LuaTimer.tick(FrameSeconds);
        Assert.Equal(1, Count);
    }

    [Fact]
    public void A_thread_deletes_its_own_timers_only()
    {
        Run("""
            LuaTimer.Add(10, step)
            coroutine.wrap(function() LuaTimer.Add(10, step) LuaTimer.DeleteAll() end)()
            """);
        Frames(2);
        Assert.Equal(1, Count);
    }

    [Fact]
    public void A_later_thread_at_the_address_of_an_ended_one_leaves_its_timers_alone()
    {
        // Collecting the ended threads lets new ones take their addresses, so a timer matched by
        // address alone would be deleted here.
        Run("""
            for _ = 1, 20 do coroutine.wrap(function() LuaTimer.Add(10, step) end)() end
            collectgarbage()
            for _ = 1, 100 do coroutine.wrap(LuaTimer.DeleteAll)() end
            """);
        Frames(2);
        Assert.Equal(20, Count);
    }

    [Fact]
    public void A_timer_does_not_keep_the_coroutine_that_added_it()
    {
        // The suspended coroutine still has screen on its stack, so the weak key vanishes only if
        // nothing holds the coroutine.
        Run("""
            screens = setmetatable({}, { __mode = "k" })
            coroutine.wrap(function()
              local screen = {}
              screens[screen] = true
              LuaTimer.Add(0, 10, step)
              coroutine.yield()
              screen.isOpen = true
            end)()
            collectgarbage()
            """);
        Assert.Equal("nil", Text("next(screens)"));
    }

    [Fact]
    public void Wrong_arguments_are_script_errors()
    {
        Assert.Equal("Argument error", Run("return select(2, pcall(LuaTimer.Add, 1))"));
        Assert.Contains("function", (string)Run("return select(2, pcall(LuaTimer.Add, 1, 2))")!, StringComparison.Ordinal);
        Run("LuaTimer.Add(10, step)");
        Assert.Contains("InvalidCast", (string)Run("return select(2, pcall(LuaTimer.Add, 1, 2, step))")!, StringComparison.Ordinal);
    }
}
