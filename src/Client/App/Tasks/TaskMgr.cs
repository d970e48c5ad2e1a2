using System.Collections.Concurrent;
using Engine;

namespace Corelay.App;

/// <summary>Work in two halves: the first on a worker thread, the second on the main thread.</summary>
public abstract class TaskBase
{
    /// <summary>On a worker thread.</summary>
    public abstract void OnStart();

    /// <summary>On the main thread, in the first frame after <see cref="OnStart"/> has ended.</summary>
    public abstract void OnFinish();
}

/// <summary>Runs the tasks of the start-up. Once the scripts have started, no worker is left.</summary>
public class TaskMgr : Manager
{
    private static readonly TimeSpan s_longestGoodbye = TimeSpan.FromSeconds(10);

    private readonly BlockingCollection<TaskBase> _waiting = [];
    private readonly ConcurrentQueue<TaskBase> _done = new();
    private readonly List<Thread> _workers = [];

    /// <summary>Tasks that were accepted and have not ended yet.</summary>
    private int _open;
    private bool _finishing;

    public void Setup(int workerCount)
    {
        for (int i = 0; i < workerCount; i++)
        {
            // In the background, so that a task that hangs never keeps the process alive.
            var worker = new Thread(Work) { IsBackground = true, Name = $"Task worker {i + 1}" };
            _workers.Add(worker);
            worker.Start();
        }
    }

    /// <summary>Queues a task. After <see cref="Release"/> it is dropped.</summary>
    public void AddTask(TaskBase task)
    {
        if (_waiting.IsAddingCompleted)
            return;
        Interlocked.Increment(ref _open);
        _waiting.Add(task);
    }

    /// <summary>Whether no task waits, runs or has its second half still to come.</summary>
    public bool AllTaskFinish() => Volatile.Read(ref _open) == 0;

    /// <summary>Lets the workers end what is queued and go. Finished tasks still get their second half.</summary>
    public void Release()
    {
        if (_waiting.IsAddingCompleted)
            return;
        _waiting.CompleteAdding();

        long deadline = Environment.TickCount64 + (long)s_longestGoodbye.TotalMilliseconds;
        foreach (Thread worker in _workers)
        {
            if (!worker.Join((int)Math.Max(0, deadline - Environment.TickCount64)))
                Log.Error($"{worker.Name} is still busy and is left alone.");
        }

        if (!_finishing)
            FinishTasks();
    }

    protected override void OnFrame() => FinishTasks();

    protected override void OnDestroyed() => Release();

    private void Work()
    {
        foreach (TaskBase task in _waiting.GetConsumingEnumerable())
        {
            try
            {
                task.OnStart();
                _done.Enqueue(task);
            }
            catch (Exception e)
            {
                Interlocked.Decrement(ref _open);
                Log.Exception(e, $"{task.GetType().Name} failed on its worker and is given up");
            }
        }
    }

    private void FinishTasks()
    {
        _finishing = true;
        for (int count = _done.Count; count > 0 && _done.TryDequeue(out TaskBase? task); count--)
        {
            try
            {
                task.OnFinish();
            }
            catch (Exception e)
            {
                Log.Exception(e, $"{task.GetType().Name} failed at its end");
            }
            Interlocked.Decrement(ref _open);
        }
        _finishing = false;
    }
}
