/*
 * Checks that the task manager and the timer manager survive entries that fail, stop or release
 * them. Work turns two delegates into a task, and what its finish step writes to the shared list
 * shows which tasks came through. The timer tests read the tick count kept in each TimerInfo.
 * Nothing moves by itself here: a test runs frames or calls Run, and tasks need frames before
 * their finish can be seen.
 */
using Engine;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class TaskTests : IDisposable
{
    private readonly TestRun _world = new();
    private readonly List<string> _finished = [];

    public void Dispose() => _world.Dispose();

    [Fact]
    public void One_bad_task_stops_neither_the_workers_nor_the_others()
    {
        TaskMgr tasks = new SceneObject("tasks").AddComponent<TaskMgr>();
        // With a single worker, an exception that ended it would leave all later tasks undone.
        tasks.Setup(1);
        tasks.AddTask(new Work(() => throw new InvalidOperationException("start"), () => _finished.Add("never")));
        tasks.AddTask(new Work(() => { }, () => throw new InvalidOperationException("finish")));
        // More than any counter of 8 bits holds.
        for (int i = 0; i < 300; i++)
            tasks.AddTask(new Work(() => { }, () => _finished.Add("done")));

        _world.Until(tasks.AllTaskFinish);
        _world.Frames(2);
        Assert.Equal(300, _finished.Count);
        // One error comes from the failed start and one from the failed finish. The count of 300
        // also shows that a task whose start failed is not finished.
        Assert.Equal(2, _world.Errors.Count());
    }

    [Fact]
    public void The_last_task_can_send_the_workers_home()
    {
        TaskMgr tasks = new SceneObject("tasks").AddComponent<TaskMgr>();
        tasks.Setup(5);
        // The release comes from within a finish step, while the manager is still busy with that
        // task. A task added afterwards is dropped without an error.
        tasks.AddTask(new Work(() => { }, () =>
        {
            tasks.Release();
            _finished.Add("released");
        }));
        _world.Until(() => _finished.Count > 0);
        tasks.AddTask(new Work(() => { }, () => _finished.Add("too late")));
        _world.Frames(3);
        Assert.Equal(["released"], _finished);
        Assert.Empty(_world.Errors);
    }

    [Fact]
    public void A_timer_entry_that_fails_leaves_the_others_running()
    {
        TimerManager timers = new SceneObject("timers").AddComponent<TimerManager>();
        var broken = new TimerInfo("broken", new SceneObject("no timer"));
        var ticking = new TimerInfo("ticking", new SceneObject("clock").AddComponent<Ticking>());
        timers.AddTimerEvent(broken);
        timers.AddTimerEvent(ticking);
        // Adding the same entry again must not make it tick twice in a run.
        timers.AddTimerEvent(ticking);

        timers.Run();
        timers.StopTimerEvent(ticking);
        timers.Run();
        timers.ResumeTimerEvent(ticking);
        timers.RemoveTimerEvent(broken);
        timers.Run();
        // The ticking entry runs in the first and third pass and is stopped in the second, which
        // makes 2. The broken one fails in the first two passes, once each, and is removed before
        // the third.
        Assert.Equal((0, 2), (broken.tick, ticking.tick));
        Assert.Equal(2, _world.Errors.Count());
    }

    [Fact]
    public void Entries_run_every_second()
    {
        TimerManager timers = new SceneObject("timers").AddComponent<TimerManager>();
        var ticking = new TimerInfo("ticking", new SceneObject("clock").AddComponent<Ticking>());
        timers.AddTimerEvent(ticking);
        _world.Frames(35);
        // At a tenth of a second per frame, 35 frames are 3.5 s: one tick at the start and one
        // each after 1, 2 and 3 s.
        Assert.Equal(4, ticking.tick);
        timers.StopTimer();
        _world.Frames(35);
        Assert.Equal(4, ticking.tick);
    }

    private sealed class Work(Action start, Action finish) : TaskBase
    {
        public override void OnStart() => start();
        public override void OnFinish() => finish();
    }

    private sealed class Ticking : Component, ITimerBehaviour
    {
        /// <summary>
        /// Empty because the tests count TimerInfo.tick, which the manager raises.
        /// </summary>
        public void TimerUpdate() { }
    }
}
