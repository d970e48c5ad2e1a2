using Engine;

namespace Corelay.Actors;

/// <summary>Lightning between the bodies of two actors. It shows while both are there, and follows them to new bodies.</summary>
internal sealed class ActorLine
{
    private readonly CustomActor _owner;
    private readonly uint _ownerId;
    private readonly uint _targetId;
    private readonly LineData _look;
    private readonly SceneObject _holder;
    private LightningChain? _chain;

    public ActorLine(CustomActor owner, LineInfo info, LineData look, float? disappearTime)
    {
        (_owner, _ownerId, _targetId, _look) = (owner, owner.globalId, info.destId, look);
        (Id, DisappearTime) = (info.lineId, disappearTime);
        _holder = new SceneObject(disappearTime is null ? "line" : "lineLimit");
        _holder.HangOn(owner.TF);

        // The archive is kept even when it comes too late: a flash is often shorter than the first load, and the next one shall show.
        owner.resHelper!.AsyncLoadPrefab(look.AssetBundleName, look.AssetName, loaded =>
        {
            if (_holder.IsAlive() && loaded is [SceneObject template, ..])
                Build(template.GetComponent<MeshRenderer>()?.SharedMaterial);
            return true;
        });
    }

    public uint Id { get; }

    /// <summary>Null for a line that stays until the server unties it.</summary>
    public float? DisappearTime { get; }

    public void Remove()
    {
        EngineObject.Destroy(_holder);
        ActorMgr.RemoveActorEvent(_ownerId, ActorMgr.ModelChangedEvent, Aim);
        ActorMgr.RemoveActorEvent(_targetId, ActorMgr.ModelChangedEvent, Aim);
        ActorMgr.RemoveActorEvent(_targetId, ActorMgr.DestroyedEvent, SwitchOff);
    }

    private static Transform? NodeOf(CustomActor? actor, string name) =>
        (actor?.model?.FindChild(name) ?? actor?.model?.FindInTree(name))?.Transform;

    private void Build(Material? material)
    {
        _chain = _holder.AddComponent<LightningChain>();
        (_chain.displacement, _chain.detail, _chain.material) = ((float)_look.nDisplacement, MathF.Pow(0.5f, _look.nCount), material);
        Aim(_owner);
        ActorMgr.AddActorEvent(_ownerId, ActorMgr.ModelChangedEvent, Aim);
        ActorMgr.AddActorEvent(_targetId, ActorMgr.ModelChangedEvent, Aim);
        ActorMgr.AddActorEvent(_targetId, ActorMgr.DestroyedEvent, SwitchOff);
    }

    private void Aim(CustomActor changed)
    {
        _chain!.start = NodeOf(_owner, _look.sStartAttachPosName);
        _chain.target = NodeOf(ActorMgr.GetActor(_targetId), _look.sEndAttachPosName);
        _chain.Enabled = _chain.start is not null && _chain.target is not null;
    }

    private void SwitchOff(CustomActor leaving) => _chain!.Enabled = false;
}
