/*
 * Lends scripts copies of scene objects from fixed-size pools, each found by its name. CreatePool
 * makes all copies at once and parks them, inactive, under one shared root node. Get and Release
 * only look the pool up and leave the rest to it, so a name must be created first, or they just
 * log.
 */
using System.Numerics;
using Corelay.Game.ObjectPool;
using Engine;
using Sarvil;

/// <summary>Named pools of copies of scene objects, for the scripts.</summary>
[CustomLuaClass]
public class ObjectPoolManager : Manager
{
    private readonly Dictionary<string, GameObjectPool> _pools = [];
    private Transform? _root;

    /// <summary>The idle copies wait under this node.</summary>
    [NotForScripts]
    public Transform PoolRootObject
    {
        get
        {
            // Makes the node on first use, and again if the earlier one is no longer alive.
            if (!_root.IsAlive())
            {
                _root = new SceneObject("ObjectPool").Transform;
                _root.SetParent(Transform, false);
                _root.LocalScale = Vector3.One;
                _root.LocalPosition = Vector3.Zero;
            }
            return _root!;
        }
    }

    /// <summary>A pool of the same name is replaced; its copies stay under the root.</summary>
    public GameObjectPool CreatePool(string poolName, int initSize, int maxSize, SceneObject prefab) =>
        _pools[poolName] = new GameObjectPool(poolName, prefab, initSize, maxSize, PoolRootObject);

    public GameObjectPool? GetPool(string poolName) => _pools.GetValueOrDefault(poolName);

    /// <summary>
    /// Null means an unknown name or a pool with all copies out: with 5 copies, the sixth Get
    /// without a Release gives null.
    /// </summary>
    public SceneObject? Get(string poolName)
    {
        if (GetPool(poolName) is not { } pool)
        {
            Log.Error("Invalid pool name specified: " + poolName);
            return null;
        }
        SceneObject? copy = pool.NextAvailableObject();
        if (copy == null)
            Log.Warning("No object available in pool. Consider setting fixedSize to false.: " + poolName);
        return copy;
    }

    /// <summary>
    /// A copy taken before its pool was replaced joins the new pool of that name.
    /// </summary>
    public void Release(string poolName, SceneObject go)
    {
        if (GetPool(poolName) is { } pool)
            pool.ReturnObjectToPool(poolName, go);
        else
            Log.Warning("No pool available with name: " + poolName);
    }
}
