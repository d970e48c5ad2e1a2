using System.Collections.Concurrent;
using Engine;

namespace Corelay.Platform;

/// <summary>Does work on a thread of its own, in order, and finishes each piece on the main thread.</summary>
internal sealed class CodecThread : IDisposable
{
    private readonly BlockingCollection<SegmentTask> _waiting = [];
    private readonly ConcurrentQueue<SegmentTask> _done = [];
    private readonly Thread _thread;
    private volatile bool _isEnding;

    public CodecThread()
    {
        _thread = new Thread(Work) { IsBackground = true, Name = "Voice codec" };
        _thread.Start();
    }

    /// <param name="process">Gives a count of bytes or samples.</param>
    /// <param name="complete">Gets that count; 0 when the work has failed.</param>
    public void Queue(Func<int> process, Action<int> complete) => _waiting.Add(new SegmentTask(process, complete));

    public void CompleteFinished()
    {
        while (_done.TryDequeue(out SegmentTask? task))
        {
            if (task.Failure is not null)
                Log.Exception(task.Failure, "The voice codec");
            try
            {
                task.Complete(task.Count);
            }
            catch (Exception e)
            {
                Log.Exception(e, "A voice message");
            }
        }
    }

    /// <summary>Waits for the piece at hand and drops the rest.</summary>
    public void Dispose()
    {
        if (_isEnding)
            return;
        _isEnding = true;
        _waiting.CompleteAdding();
        _thread.Join();
        _waiting.Dispose();
    }

    private void Work()
    {
        foreach (SegmentTask task in _waiting.GetConsumingEnumerable().TakeWhile(_ => !_isEnding))
        {
            try
            {
                _done.Enqueue(task with { Count = task.Process() });
            }
            catch (Exception e)
            {
                _done.Enqueue(task with { Failure = e });
            }
        }
    }

    private sealed record SegmentTask(Func<int> Process, Action<int> Complete, int Count = 0, Exception? Failure = null);
}
