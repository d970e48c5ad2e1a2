using Engine;

namespace Corelay.Actors;

// What the cache keeps of a model, and when it lets go of it.
internal sealed partial class ModelCache : IDisposable
{
    private const int IdleSeconds = 120;
    private const float UnloadDelaySeconds = 60;
    private const float SecondsBetweenChecks = 0.1f;

    private float _nextCheckTime;

    /// <summary>
    /// Idle clones expire first; a minute after the last one the template and the archive follow. Forced, all that is at once.
    /// </summary>
    public void CheckUnused(float time, bool force)
    {
        if (!force && time < _nextCheckTime)
            return;
        _nextCheckTime = time + SecondsBetweenChecks;

        foreach (Entry entry in _entries.Values)
        {
            entry.Frees.Update(time);
            if (entry.RefCount > 0 || (!force && entry.Frees.Count > 0))
                entry.UnloadTime = null;
            else if (force || time >= (entry.UnloadTime ??= time + UnloadDelaySeconds))
                Unload(entry);
        }
    }

    public void Dispose() => ResHelper.Put(_archives);

    private void Unload(Entry entry)
    {
        _entries.Remove(entry.Key.Archive);
        entry.Frees.Destroy();
        EngineObject.Destroy(entry.Template);
        _archives.UnloadPrefab(entry.Key.Archive, isThorough: true);
    }

    private sealed class Entry(ModelKey key)
    {
        public ModelKey Key { get; } = key;

        /// <summary>Clones that are out, and requests that wait for one.</summary>
        public int RefCount { get; set; }

        public SceneObject? Template { get; set; }

        public PoolEx<ModelObj> Frees { get; } = new(autoAlloc: false) { latten = IdleSeconds };

        public List<Actions.BoolAction<SceneObject?>> Callbacks { get; } = [];

        public float? UnloadTime { get; set; }

        public SceneObject? TakeIdle()
        {
            while (Frees.Get() is { } idle)
            {
                if (idle.obj.IsAlive())
                    return idle.obj;
            }
            return null;
        }
    }

    private sealed class ModelObj : IPoolExObject
    {
        public SceneObject? obj;

        public void OnCreateFromPool() { }

        public void OnDestroyFromPool()
        {
            EngineObject.Destroy(obj);
            obj = null;
        }
    }
}
