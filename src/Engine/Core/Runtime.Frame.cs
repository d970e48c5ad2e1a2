using System.Collections.Concurrent;

namespace Engine;

public sealed partial class Runtime
{
    private readonly ConcurrentQueue<Action> _posted = [];
    private readonly ColliderClicks _colliderClicks = new();
    private bool _isPaused;
    private int _backgroundJobs;

    /// <summary>Loading may take most of each frame: for a loading screen, where nothing else needs the time.</summary>
    public bool FavoursLoading { get; set; }

    /// <summary>Steps go on slowly, for the link to the servers and for sounds, but nothing is drawn.</summary>
    private bool IsMinimised => Window is { IsMinimised: true };

    /// <summary>One frame, from top to bottom.</summary>
    public void Frame()
    {
        Clock.Read();
        Step("window events", static r => r.ReadWindowEvents());
        Step("posted calls", static r => r.RunPostedCalls());
        Step("uploads", static r => r.UploadAssets());
        Step("input", static r => r.DeliverInput());
        Step("frame hooks", static r => r.Scenes.RunFrameSteps());
        Step("timed calls", static r => r.RunTimedCalls());
        Step("animation", static r => r.Animate());
        Step("late hooks", static r => r.Scenes.RunLateSteps());
        Step("particles", static _ => Drawing.StepEffects());
        Step("sound", static r => r.UpdateSound());
        Step("canvases", static r => r.BuildCanvases());
        Step("drawing", static r => r.Draw());
        Step("end-of-frame routines", static r => r.Routines.Run(endOfFrame: true));
        Step("destroyed objects", static r => r.Scenes.EndDestroyed());
        Step("presenting", static r => r.Present());
        if (Clock.ManualStep is null && (Window is not null || _isRunning))
            _pacer.Wait(Window);
    }

    /// <summary>Runs a call on the main thread in the next frame, in order of arrival. From any thread.</summary>
    public void Post(Action call) => _posted.Enqueue(call);

    /// <summary>Runs a call on the main thread, in the frame after another thread has done a job.</summary>
    internal void PostAfter(Task job, Action call)
    {
        Interlocked.Increment(ref _backgroundJobs);
        job.ContinueWith(_ =>
        {
            Post(call);
            Interlocked.Decrement(ref _backgroundJobs);
        }, CancellationToken.None, TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
    }

    /// <summary>
    /// Waits for the files that are being decoded and the web requests that run, and makes their objects. For whoever turns the clock
    /// by hand: a load then takes the same frames however busy the machine is. False when the time wasn't enough.
    /// </summary>
    internal bool FinishLoads(TimeSpan limit)
    {
        if (!SpinWait.SpinUntil(() => Volatile.Read(ref _backgroundJobs) == 0, limit))
            return false;
        Find<BackgroundJobs>()?.WaitForAll(limit);
        Drawing.Upload(limit.TotalMilliseconds);
        Assets.Loads.Run(limit.TotalMilliseconds);
        return true;
    }

    private void ReadWindowEvents()
    {
        Window?.PumpEvents(this);
        Input.Read();
        if (_isPaused == (IsMinimised || Device.IsInBackground))
            return;
        _isPaused = !_isPaused;
        Scenes.RunOnAll(Hook.Pause, _isPaused);
    }

    private void RunPostedCalls()
    {
        Log.DeliverFromOtherThreads();
        for (int waiting = _posted.Count; waiting > 0 && _posted.TryDequeue(out Action? call); waiting--)
            Guard(call, "a call from another thread");
    }

    /// <summary>Makes objects out of decoded files and moves textures to the GPU, but never so long that the frame is late.</summary>
    private void UploadAssets()
    {
        double maxMilliseconds = FavoursLoading ? 14 : 3;
        double start = Clock.WallMilliseconds;
        Assets.Loads.Run(Options.LoadsInline ? int.MaxValue : maxMilliseconds / 2);
        Drawing.Upload(maxMilliseconds - (Clock.WallMilliseconds - start));
    }

    /// <summary>The world is asked first: a click may close the window that kept it from whoever stands behind.</summary>
    private void DeliverInput()
    {
        _colliderClicks.Update(Input);
        Events.Update();
    }

    private void RunTimedCalls()
    {
        Scenes.RunDelayedDestroys();
        RepeatedCalls.Run();
        Routines.Run(endOfFrame: false);
        Tweens.Run();
    }

    private void UpdateSound()
    {
        Sound.Update(Clock.UnscaledDeltaTime);
        Microphone.Read();
    }

    /// <summary>Nothing is drawn before its "first frame" ran.</summary>
    private void BuildCanvases()
    {
        Scenes.RunFirstFrames();
        if (!IsMinimised)
            Canvases.BuildDrawLists();
    }

    private void Draw()
    {
        if (!IsMinimised)
            Drawing.DrawFrame();
    }

    private void Present()
    {
        Settings.WriteIfDue(Clock.RealTime);
        if (!IsMinimised)
            Drawing.Present(nextFrameIsDue: Clock.ManualStep is null && _pacer.IsLate(Window));
    }

    /// <summary>A step that fails is logged, and the next one runs.</summary>
    private void Step(string name, Action<Runtime> step)
    {
        try
        {
            step(this);
        }
        catch (Exception e)
        {
            Log.WriteRepeated(e, $"The frame's step \"{name}\"");
        }
    }

    /// <summary>What fails is logged, and the frame goes on.</summary>
    internal void Guard(Action call, string what)
    {
        try
        {
            call();
        }
        catch (Exception e)
        {
            Log.WriteRepeated(e, what);
        }
    }
}
