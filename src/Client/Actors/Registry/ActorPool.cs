namespace Corelay.Actors;

/// <summary>Actors of one kind that have left the world and wait, hidden and with their models, for two minutes to be used again.</summary>
internal sealed class ActorPool<T> : PoolEx<T>, PoolEx<T>.IPoolExBestCachedFilter where T : CustomActor, new()
{
    private ushort _searchingId;

    public ActorPool() : base(autoAlloc: true) => latten = 120;

    /// <summary>If possible one that was this very thing before: it needs no other model.</summary>
    public T Take(ushort configId)
    {
        _searchingId = configId;
        return Get(this)!;
    }

    public void Retire(T actor)
    {
        actor.Reset();
        Put(actor);
        actor.SetVisible(false);
        actor.m_EffectMgr.EndOn(actor.TF);
    }

    public bool matchBest(T obj) => obj.configId == _searchingId;
}
