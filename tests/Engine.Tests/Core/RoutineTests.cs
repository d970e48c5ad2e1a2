/*
 * Tests how routines, repeated calls and posted work advance with the frames of a runtime that the
 * tests step by hand. Iterators add words to a shared list; AssertSeen compares that list and then
 * empties it, so an expectation covers just what happened since the previous check. The frame
 * counts matter: they fit a step of 0.1 s, and a clearly different step would break the expected
 * numbers.
 */
using System.Collections;
using System.IO.Pipes;

namespace Engine.Tests.Core;

public sealed class RoutineTests : RuntimeTest
{
    private readonly List<string> _seen = [];

    [Fact]
    public void A_routine_waits_for_frames_seconds_iterators_and_operations()
    {
        var operation = new Operation();
        Worker worker = new SceneObject("w").AddComponent<Worker>();
        IEnumerator Inner()
        {
            _seen.Add("inner");
            yield return "unknown";
            _seen.Add("inner end");
        }

        IEnumerator Steps()
        {
            _seen.Add("start");
            yield return null;
            _seen.Add("frame");
            yield return new WaitSeconds(0.25f);
            _seen.Add("seconds");
            yield return Inner();
            yield return operation;
            _seen.Add("done");
        }

        Routine routine = worker.StartRoutine(Steps());
        AssertSeen("start");
        Frames(1);
        AssertSeen("frame");
        // The wait of 0.25 s is not over after two frames (0.2 s), but it is after a third (0.3
        // s).
        Frames(2);
        AssertSeen();
        // An inactive object does not hold up its routines, so the wait still ends in the next
        // frame.
        worker.SceneObject.SetActive(false);
        Frames(1);
        AssertSeen("seconds", "inner");
        Frames(3);
        AssertSeen("inner end");
        operation.IsDone = true;
        Frames(1);
        AssertSeen("done");
        Assert.True(routine.IsDone);
    }

    [Fact]
    public void A_routine_ends_with_its_component_when_stopped_or_by_an_exception()
    {
        Worker worker = new SceneObject("w").AddComponent<Worker>();
        Worker other = new SceneObject("o").AddComponent<Worker>();
        // StartRoutine runs the iterator up to its first yield, which puts it inside the try. An
        // iterator that had not started would skip the finally block when ended.
        IEnumerator Endless(string name)
        {
            try
            {
                while (true)
                    yield return null;
            }
            finally
            {
                _seen.Add(name);
            }
        }

        IEnumerator Failing()
        {
            yield return null;
            throw new InvalidOperationException("lost the way");
        }

        Routine stopped = worker.StartRoutine(Endless("stopped"));
        Routine orphan = worker.StartRoutine(Endless("orphan"));
        Routine waiting = other.StartRoutine(Waits(orphan));
        other.StartRoutine(Failing());
        // Stopping runs the finally block at once, before another frame.
        worker.StopRoutine(stopped);
        AssertSeen("stopped");
        EngineObject.Destroy(worker);
        List<string> lines = Logged(() => Frames(2));
        AssertSeen("orphan");
        // The waiting routine belongs to another component and is released although the one it
        // waited for was ended from outside.
        Assert.True(waiting.IsDone);
        Assert.Contains("lost the way", Assert.Single(lines), StringComparison.Ordinal);
    }

    [Fact]
    public void A_routine_that_fails_as_it_is_stopped_holds_up_nobody()
    {
        Worker worker = new SceneObject("w").AddComponent<Worker>();
        IEnumerator Careless()
        {
            try
            {
                yield return null;
            }
            finally
            {
                // The list is empty here, so this index throws while the routine is being ended.
                _seen[5] = "there is no such line";
            }
        }

        // Two routines of one component fail. The waiter depends on the second, so the first
        // failure must not keep the second from being ended.
        worker.StartRoutine(Careless());
        Routine other = new SceneObject("o").AddComponent<Worker>().StartRoutine(Waits(worker.StartRoutine(Careless())));
        EngineObject.Destroy(worker);
        Assert.NotEmpty(Logged(() => Frames(2)));
        Assert.True(other.IsDone);
    }

    [Fact]
    public void Every_start_of_a_repeated_call_adds_a_schedule_and_one_stop_ends_them()
    {
        Worker worker = new SceneObject("w").AddComponent<Worker>();
        worker.RepeatCall("Count", 0, 0.2f);
        worker.RepeatCall("Count", 0, 0.2f);
        Frames(1);
        Assert.Equal(2, worker.Counted);
        // Two schedules with a call every 0.2 s make two rounds in four frames: 2 + 2 * 2 = 6.
        Frames(4);
        Assert.Equal(6, worker.Counted);
        worker.Enabled = false;
        Frames(4);
        Assert.Equal(6, worker.Counted);
        worker.Enabled = true;
        // Rounds missed while disabled are not made up: two frames bring one round, 6 + 2 = 8.
        Frames(2);
        Assert.Equal(8, worker.Counted);
        worker.CancelRepeat("Count");
        Frames(4);
        Assert.Equal(8, worker.Counted);
    }

    [Fact]
    public void Calls_and_log_lines_of_other_threads_arrive_in_the_next_frame()
    {
        var lines = new List<LogEntry>();
        Runtime.Log.Written += entry =>
        {
            lines.Add(entry);
            // Logging from inside a subscriber must not reach that subscriber again, or
            // Assert.Single below would find more than one line.
            Log.Info("written by a subscriber");
        };
        var other = new Thread(() =>
        {
            Runtime.Post(() => _seen.Add("posted"));
            Log.Warning("from afar");
        });
        other.Start();
        other.Join();
        Assert.Empty(lines);
        AssertSeen();
        Frames(1);
        AssertSeen("posted");
        Assert.Equal(("from afar", true), (Assert.Single(lines).Text, lines[0].FromOtherThread));
    }

    [Fact]
    public void A_line_that_the_terminal_refuses_is_lost_and_the_game_goes_on()
    {
        TextWriter terminal = Console.Error;
        using var pipe = new AnonymousPipeServerStream(PipeDirection.Out);
        // With no reader left, a write to the pipe fails, and AutoFlush makes it fail in the write
        // itself instead of staying in a buffer.
        pipe.DisposeLocalCopyOfClientHandle();
        Console.SetError(new StreamWriter(pipe) { AutoFlush = true });
        try
        {
            Assert.Equal(["still told"], Logged(() => Log.Warning("still told")));
        }
        finally
        {
            Console.SetError(terminal);
        }
    }

    private static IEnumerator Waits(Routine routine)
    {
        yield return routine;
    }

    private void AssertSeen(params string[] expected)
    {
        Assert.Equal(expected, _seen);
        _seen.Clear();
    }

    private sealed class Worker : Component
    {
        public int Counted { get; private set; }

        /// <summary>
        /// RepeatCall and CancelRepeat find this method by the text "Count", so a rename has to
        /// reach those strings too.
        /// </summary>
        public void Count() => Counted++;
    }
}
