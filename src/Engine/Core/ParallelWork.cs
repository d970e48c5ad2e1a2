namespace Engine;

/// <summary>Spreads numbered pieces of work over the processor's cores, without garbage. The work itself must not throw.</summary>
internal sealed class ParallelWork(Action<int> work) : IThreadPoolWorkItem
{
    private readonly object _finished = new();
    private int _waiting;
    private int _unfinished;

    /// <summary>Works through all pieces, in any order, and returns when the last one is done. One caller at a time.</summary>
    public void Run(int pieces)
    {
        _unfinished = pieces;
        Volatile.Write(ref _waiting, pieces);
        for (int helper = Math.Min(pieces, Environment.ProcessorCount); helper > 1; helper--)
            ThreadPool.UnsafeQueueUserWorkItem(this, preferLocal: false);
        Help();
        for (SpinWait wait = default; Volatile.Read(ref _unfinished) > 0 && !wait.NextSpinWillYield;)
            wait.SpinOnce();

        // On a busy machine a helper may have lost its core in the middle of a piece. Spinning on would keep one from it.
        lock (_finished)
        {
            while (Volatile.Read(ref _unfinished) > 0)
                Monitor.Wait(_finished);
        }
    }

    void IThreadPoolWorkItem.Execute() => Help();

    // Counts down: a helper that comes too late finds nothing, even when the next run is just being set up.
    private void Help()
    {
        int piece;
        while ((piece = Interlocked.Decrement(ref _waiting)) >= 0)
        {
            work(piece);
            if (Interlocked.Decrement(ref _unfinished) > 0)
                continue;
            lock (_finished)
                Monitor.Pulse(_finished);
        }
    }
}
