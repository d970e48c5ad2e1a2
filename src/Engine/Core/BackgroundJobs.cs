namespace Engine;

/// <summary>
/// Short work on other threads: reading, decoding, copying. The run waits for it when it ends, so that none of it writes to a folder
/// or a log that is gone, or that belongs to the next run.
/// </summary>
public sealed class BackgroundJobs
{
    private readonly List<Task> _running = [];

    /// <summary>From any thread. The job must end without the main thread's help.</summary>
    public static T Add<T>(T job) where T : Task
    {
        List<Task> running = Runtime.Current.Get<BackgroundJobs>()._running;
        lock (running)
        {
            running.RemoveAll(static other => other.IsCompleted);
            running.Add(job);
        }
        return job;
    }

    /// <summary>A job's failure is left to whoever started it.</summary>
    internal void WaitForAll(TimeSpan limit)
    {
        Task all;
        lock (_running)
            all = Task.WhenAll(_running);
        Task.WaitAny([all], limit);
    }
}
