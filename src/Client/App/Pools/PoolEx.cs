using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.App;

/// <summary>What a type offers to be kept in a <see cref="PoolEx{T}"/>.</summary>
public interface IPoolExObject
{
    /// <summary>Called once on every object that the pool makes.</summary>
    void OnCreateFromPool();

    /// <summary>The pool lets go of the object: it gives back its engine objects here.</summary>
    void OnDestroyFromPool();
}

/// <summary>
/// A pool whose idle objects expire some time after their return, down to a reserve that never does.
/// For objects that are costly to keep and costly to rebuild: name plates, bubbles, tips, pooled monsters, models.
/// </summary>
public class PoolEx<T>(bool autoAlloc) where T : class, IPoolExObject, new()
{
    /// <summary>Picks the idle object that suits a request best, such as a monster that already wears the wanted model.</summary>
    public interface IPoolExBestCachedFilter
    {
        bool matchBest(T obj);
    }

    private readonly record struct Idle(T Obj, float FreeTime);

    /// <summary>Oldest returned first.</summary>
    private readonly List<Idle> _idle = [];
    private int _minReserveCount;

    /// <summary>Earliest game time at which <see cref="Update"/> looks for an expired object. 0 until the first return.</summary>
    private float _checkTime;

    /// <summary>Seconds that an object stays idle before it may be freed. A change counts for later returns.</summary>
    public int latten = 30;

    public bool allocWhenEmpty { get; set; } = autoAlloc;

    public int Count => _idle.Count;

    /// <summary>How many idle objects never expire. Raising it creates what is missing, lowering it frees what is above.</summary>
    public int minReserveCount
    {
        get => _minReserveCount;
        set
        {
            if (value > _minReserveCount)
            {
                for (int missing = value - _minReserveCount - Count; missing > 0; missing--)
                    _idle.Add(new Idle(AllocNewOne(), 0));
            }
            else if (value < _minReserveCount)
            {
                while (Count > Math.Max(value, 0))
                    FreeOne(TakeAt(Count - 1));
            }
            _minReserveCount = value;
        }
    }

    /// <summary>The first idle object that the filter likes, else the one returned last, else a new one or none.</summary>
    public T? Get(IPoolExBestCachedFilter? bestFilter = null)
    {
        if (bestFilter != null)
        {
            for (int i = 0; i < _idle.Count; i++)
            {
                if (bestFilter.matchBest(_idle[i].Obj))
                    return TakeAt(i);
            }
        }
        if (_idle.Count > 0)
            return TakeAt(_idle.Count - 1);
        return allocWhenEmpty ? AllocNewOne() : null;
    }

    public void Put(T obj)
    {
        if (obj is null)
            return;
        foreach (Idle idle in _idle)
        {
            if (ReferenceEquals(idle.Obj, obj))
            {
                PoolFaults.ReturnedTwice(obj);
                return;
            }
        }
        _checkTime = (float)Runtime.Current.Clock.Time;
        _idle.Add(new Idle(obj, _checkTime + latten));
    }

    /// <summary>Called by the owner every frame with the game time. Frees one expired object at most.</summary>
    public void Update(float time)
    {
        if (_checkTime == 0 || time <= _checkTime)
            return;
        int surplus = _idle.Count - _minReserveCount;
        if (surplus <= 0)
            return;
        // The surplus is worked off over about ten seconds.
        _checkTime = time + 10f / surplus;
        if (_idle[0].FreeTime <= time)
            FreeOne(TakeAt(0));
    }

    /// <summary>Frees every idle object and ends the reserve.</summary>
    public void Destroy()
    {
        _minReserveCount = 0;
        while (Count > 0)
            FreeOne(TakeAt(Count - 1));
    }

    private T TakeAt(int index)
    {
        T obj = _idle[index].Obj;
        _idle.RemoveAt(index);
        return obj;
    }

    private static T AllocNewOne()
    {
        var obj = new T();
        obj.OnCreateFromPool();
        return obj;
    }

    private static void FreeOne(T obj) => obj.OnDestroyFromPool();
}
