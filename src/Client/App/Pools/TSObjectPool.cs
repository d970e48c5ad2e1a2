namespace Corelay.Game.ObjectPool;

/// <summary>A first-in first-out pool of idle objects that several threads share.</summary>
public class TSObjectPool<T>(bool autoAlloc) where T : class, new()
{
    private readonly Lock _lock = new();
    private readonly TUSObjectPool<T> _pool = new(autoAlloc);

    /// <summary>Whether <see cref="Get"/> makes a new object when none is idle.</summary>
    public bool allocWhenEmpty { get => _pool.allocWhenEmpty; set => _pool.allocWhenEmpty = value; }

    public int Count => _pool.Count;

    public T? Get()
    {
        T? obj;
        lock (_lock)
            obj = _pool.TakeIdle();
        return obj ?? (allocWhenEmpty ? new T() : null);
    }

    public void Put(T obj)
    {
        lock (_lock)
            _pool.Put(obj);
    }

    public void Clear()
    {
        lock (_lock)
            _pool.Clear();
    }
}
