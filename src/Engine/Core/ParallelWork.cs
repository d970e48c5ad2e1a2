namespace Engine;

/// <summary>Spreads numbered pieces of work over the processor's cores, without garbage. The work itself must not throw.</summary>
internal sealed class ParallelWork(Action<int> work) : IThreadPoolWorkItem
{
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
        SpinWait wait = default;
        while (Volatile.Read(ref _unfinished) > 0)
            wait.SpinOnce(sleep1Threshold: -1);
    }

    void IThreadPoolWorkItem.Execute() => Help();

    // Counts down: a helper that comes too late finds nothing, even when the next run is just being set up.
    private void Help()
    {
        int piece;
        while ((piece = Interlocked.Decrement(ref _waiting)) >= 0)
        {
            work(piece);
            Interlocked.Decrement(ref _unfinished);
        }
    }
}
