using Engine;

namespace Corelay.Game.ObjectPool;

/// <summary>A fixed number of copies of a template. The copy returned last is handed out first.</summary>
public class GameObjectPool
{
    private readonly string _name;
    private readonly Transform _root;
    private readonly SceneObject _prefab;
    private readonly Stack<SceneObject> _idle = new();

    /// <param name="maxSize">Scripts pass it; the pool never grows beyond its initial copies.</param>
    public GameObjectPool(string poolName, SceneObject poolObjectPrefab, int initialCount, int maxSize, Transform pool)
    {
        // More copies than this would stop the game for seconds.
        const int MaxInitialCount = 10_000;
        ArgumentOutOfRangeException.ThrowIfGreaterThan(initialCount, MaxInitialCount);
        _ = maxSize;
        _name = poolName;
        _prefab = poolObjectPrefab;
        _root = pool;
        for (int i = 0; i < initialCount; i++)
            AddObjectToPool(NewObjectInstance());
    }

    public SceneObject? NextAvailableObject()
    {
        if (!_idle.TryPop(out SceneObject? copy))
        {
            Log.Warning("No object available & cannot grow pool: " + _name);
            return null;
        }
        copy.SetActive(true);
        return copy;
    }

    /// <summary>A copy that ended with its scene doesn't come back: nobody could use it.</summary>
    public void ReturnObjectToPool(string pool, SceneObject po)
    {
        if (pool != _name)
            Log.Error($"Trying to add object to incorrect pool {_name} ");
        else if (_idle.Contains(po))
            PoolFaults.ReturnedTwice(po);
        else if (po.IsAlive())
            AddObjectToPool(po);
    }

    private void AddObjectToPool(SceneObject go)
    {
        go.SetActive(false);
        _idle.Push(go);
        go.Transform.SetParent(_root, false);
    }

    private SceneObject NewObjectInstance() => SceneObject.Copy(_prefab);
}
