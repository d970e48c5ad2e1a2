namespace Corelay.Game.ObjectPool;

/// <summary>A first-in first-out pool of idle objects, for one thread.</summary>
public class TUSObjectPool<T>(bool autoAlloc) where T : class, new()
{
    private readonly Queue<T> _idle = new();
    private readonly HashSet<T> _known = new(ReferenceEqualityComparer.Instance);

    /// <summary>Whether <see cref="Get"/> makes a new object when none is idle.</summary>
    public bool allocWhenEmpty { get; set; } = autoAlloc;

    public int Count => _idle.Count;

    public T? Get() => TakeIdle() ?? (allocWhenEmpty ? new T() : null);

    public void Put(T obj)
    {
        if (obj is null)
            return;
        if (_known.Add(obj))
            _idle.Enqueue(obj);
        else
            PoolFaults.ReturnedTwice(obj);
    }

    public void Clear()
    {
        _idle.Clear();
        _known.Clear();
    }

    internal T? TakeIdle()
    {
        if (_idle.TryDequeue(out T? obj))
            _known.Remove(obj);
        return obj;
    }
}
