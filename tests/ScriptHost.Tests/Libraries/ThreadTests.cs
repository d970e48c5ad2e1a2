/*
 * Tests script coroutines that wait for the engine, both those made with sCoroutine.create and
 * those a component starts with StartRoutine. A coroutine runs at once up to its first yield, and
 * Frames then advances the engine to let it go on. Scripts record their progress in globals, which
 * the tests read between frames to see that nothing resumes too early, too late or twice.
 */
using System.Collections;
using Engine;
using Sarvil;
using Tolk;

namespace ScriptHost.Tests.Libraries;

[Collection("Runtime")]
public sealed class ThreadTests : ScriptFixture
{
    [Fact]
    public void A_script_thread_waits_for_frames_for_the_engine_and_for_other_threads()
    {
        Run("""
            steps = ""
            local function step(name) steps = steps .. name end
            local other = sCoroutine.create(function() step("a") sCoroutine.yield(Engine.WaitSeconds(0.05)) step("d") end)
            sCoroutine.create(function() step("b") sCoroutine.yield(nil) step("c") sCoroutine.yield(other) step("e") end)
            """);
        // No frame has passed yet, so both threads have only run up to their first yield.
        Assert.Equal("ab", State["steps"]);
        Frames(1);
        Assert.Equal("abc", State["steps"]);
        // Long enough for the 0.05 seconds of `other`. "d" has to come before "e", because the
        // second thread waits for the first to end.
        Frames(6);
        Assert.Equal("abcde", State["steps"]);
        Assert.EndsWith("Can not yield in main thread", Text("sCoroutine.yield()"));
        Assert.Equal("should put Yield call into lua coroutine.", Text("Engine.Yieldk(nil, print)"));
    }

    [Fact]
    public void Waiting_for_a_routine_that_ends_at_once_goes_on_in_a_later_frame()
    {
        // An empty enumerator is finished at its first step, possibly before the waiting thread
        // has yielded. Resuming it right then would fail, so it has to go on in a later frame.
        State["nothing"] = Array.Empty<object>().GetEnumerator();
        Run("sCoroutine.create(function() sCoroutine.yield(nothing) done = true end)");
        Assert.Null(State["done"]);
        Frames(2);
        Assert.Equal(true, State["done"]);
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_component_runs_a_script_function_as_a_routine()
    {
        State["place"] = new SceneObject("Pier").Transform;
        State["routine"] = Loading();
        Run("""
            place:StartRoutine(function()
              one, two = coroutine.yield(routine)
              coroutine.yield()
              done = true
            end)
            """);
        // Loading yields null first, so its values cannot arrive before the next frame.
        Assert.Null(State["one"]);
        Frames(1);
        // The values given to YieldBreak become the results of coroutine.yield. The script then
        // waits at its second yield, so `done` is still nil.
        Assert.Equal("1 a nil", Text("one, two, done"));
        Frames(1);
        Assert.Equal(true, State["done"]);
    }

    /// <summary>
    /// After the wait under test the routine waits 0.2 seconds for itself. A second wake-up from
    /// the first wait would cut that short and add "c" too soon.
    /// </summary>
    [Theory]
    [InlineData("sCoroutine.yield(Engine.WaitSeconds(0.05))")]
    [InlineData("Engine.Yield(other)")]
    public void A_component_s_routine_waits_its_time_and_nothing_wakes_it_later(string wait)
    {
        State["place"] = new SceneObject("Pier").Transform;
        Run($"""
            steps = ""
            local function step(name) steps = steps .. name end
            local other = sCoroutine.create(function() sCoroutine.yield(Engine.WaitSeconds(0.05)) end)
            place:StartRoutine(function() step("a") {wait} step("b") coroutine.yield(Engine.WaitSeconds(0.2)) step("c") end)
            """);
        Frames(2);
        Assert.Equal("a", State["steps"]);
        // Ten frames in total: the first wait is over, the second is not.
        Frames(8);
        Assert.Equal("ab", State["steps"]);
        Frames(5);
        Assert.Equal("abc", State["steps"]);
    }

    private static IEnumerator Loading()
    {
        yield return null;
        // Ends the routine with two results; the line after it is reached only if the runner
        // wrongly continues.
        yield return new EngineExtension.YieldBreak(1, "a");
        Assert.Fail("A routine that was ended must not go on.");
    }

    [Fact]
    public void A_failing_thread_ends_its_wrapper()
    {
        using LuaFunction function = (LuaFunction)Run("return function(a) local b, c = coroutine.yield(a, 2) error(b .. c, 0) end")!;
        using LuaThreadWrapper thread = new(function);
        // The argument 1 becomes `a`, which the script yields together with 2.
        Assert.True(thread.Resume(out object? yielded, [1]));
        Assert.Equal([1.0, 2.0], (object[])yielded!);
        // "x" and "y" become the results of the yield. The script joins them into its error, and
        // level 0 keeps a source position out of the message.
        Assert.False(thread.Resume(out yielded, ["x", "y"]));
        Assert.Null(yielded);
        Assert.Equal("wrong result ?= 2 err: xy", Logged[^1]);
        // Resuming a thread that has ended reports false again and does not throw.
        Assert.False(thread.Resume(out _));
    }
}
