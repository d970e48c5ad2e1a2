namespace Corelay.Game.ObjectPool;

/// <summary>A last-in first-out pool that tells its owner of every taking and returning. It makes no objects.</summary>
public class ObjectPool<T>(Action<T>? actionOnGet, Action<T>? actionOnRelease) where T : class
{
    private readonly Stack<T> _idle = new();
    private readonly HashSet<T> _known = new(ReferenceEqualityComparer.Instance);

    public T Get()
    {
        T element = _idle.Pop();
        _known.Remove(element);
        actionOnGet?.Invoke(element);
        return element;
    }

    public void Release(T element)
    {
        if (!_known.Add(element))
        {
            PoolFaults.ReturnedTwice(element);
            return;
        }
        actionOnRelease?.Invoke(element);
        _idle.Push(element);
    }
}
