using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

/// <summary>
/// Anybody or anything in the world that the server knows by an id. An actor owns a scene object and is stepped by <see cref="ActorMgr"/>.
/// He is constructed, then initialised; one out of a pool is reset and initialised again.
/// </summary>
public abstract partial class CustomActor : IPoolExObject, SkillActor
{
    /// <summary>World units to the server's pixels.</summary>
    public const float GridScals = 100;

    /// <summary>The server's pixels to world units.</summary>
    public const float PixelScals = 0.01f;

    public readonly LogicManager logicMgr = LogicManager.Instance!;
    public readonly EffectManager m_EffectMgr = Managers.Effect;
    public readonly SoundManager m_SoundMgr = Managers.Sound;

    /// <summary>It stays readable after it was destroyed; ask <see cref="IsDestroyed"/>.</summary>
    public readonly SceneObject gameObject = new("CustomActor");

    /// <summary>Null before the first <see cref="Init"/>, as are the other modules.</summary>
    public BattleModule battleModule = null!;

    /// <summary>Counts the archives that the actor has loaded, from <see cref="Init"/> to <see cref="OnDestroy"/>.</summary>
    public ResHelper? resHelper;

    public CampDefine campId;

    /// <summary>A proximity sensor has him on its list.</summary>
    public bool bInSensorList;

    private readonly Dictionary<ActorModule.ModuleId, ActorModule> _modules = [];
    private readonly Clock _clock = Runtime.Current.Clock;

    protected CustomActor()
    {
        TF = gameObject.Transform;
        TF.SetParent(ActorMgr.Root.Transform, keepWorldPlacement: false);
        _body = new ModelSlot(destroyModel);
        _mount = new ModelSlot(releaseMount);
        _flyBack = new ModelSlot(destroyFlyBackModel);
    }

    public enum DescType
    {
        eOwnerGlobalId = 1,
    }

    public uint globalId { get; set; }

    public ActorType actorType { get; set; }

    public SceneObjType sceneObjType { get; set; }

    /// <summary>His row in the table of his kind.</summary>
    public ushort configId { get; set; }

    /// <summary>The master of a pet or a general; 0 for none.</summary>
    public uint ownGlobalId { get; set; }

    public uint GroupId { get; set; }

    public ushort level { get; set; }

    public ValueModule valueModule { get; set; } = null!;

    public LineModule lineModule { get; set; } = null!;

    public Transform TF { get; }

    /// <summary>The manager removes him after this pass.</summary>
    public bool destroyFlag { get; set; }

    /// <summary>Game time in seconds.</summary>
    protected static float Now => GameTime.Now;

    /// <summary>False when there can't be such an actor. He is destroyed then.</summary>
    public virtual bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        (this.actorType, this.globalId, this.configId) = (actorType, globalId, configId);
        resHelper ??= ResHelper.Get();
        TakePlate();
        AddModule(battleModule = new BattleModule(this));
        AddModule(valueModule = new ValueModule());
        AddModule(lineModule = new LineModule());

        gameObject.Tag = "Actor";
        TF.LocalScale = Vector3.One;
        ListenForClicks();
        m_effects = DataManager.effectDataProvider.GetSkillEffects(GetSkillEffectsId());
        return true;
    }

    /// <summary>The server has said all that it says about a newcomer.</summary>
    public virtual void InitEnd() { }

    public void FrameInitEnd()
    {
        if (!ActorMgr.Instance.GetVisibleInfo(globalId))
            SetVisible(false);
    }

    public virtual void OnAddToManager() { }

    public virtual void OnRemoveFromManager() { }

    public virtual void OnUpdate(float time)
    {
        EndTimedAction(time);
        processAction(time);
        if (battleModule.IsMovingSkill())
            readPostureMoveInput();
        battleModule.UpdateBattle();
        UpdateMoving();

        UpdateSelectionRing();
        DropFinishedEffects();
        updateHighLight();
        updateDissolve();
        DestroyDueObjects(time);
        DropExpiredLines(time);
        FollowWithFlyBack(time);
    }

    /// <summary>After the camera has moved.</summary>
    public virtual void OnLateUpdate(float time)
    {
        headTitleComp?.onUpdate();
        talkController?.onUpdate();
    }

    /// <summary>Undoes what a life in the world has left on him. His models stay, for the next life out of a pool.</summary>
    public virtual void Reset()
    {
        ReturnPlateAndBubble();
        foreach (ActorModule module in _modules.Values)
            module.OnDestroy();
        _modules.Clear();

        setMaterialHighLight(0);
        clearCharMaterialDissolve();
        DestroyEffects();
        DestroyDueObjects(float.PositiveInfinity);
        destorySelectedEffect();
        RemoveAllLines();
        ForgetAction();
        (ownGlobalId, GroupId, destroyFlag, UnreachableUntil) = (0, 0, false, 0);
    }

    /// <summary>False puts his removal off; he then marks himself when he is ready.</summary>
    public virtual bool BeforeDestroy() => true;

    /// <summary>Gives everything back. The scene object stays.</summary>
    public virtual void OnDestroy()
    {
        _body.Cancel();
        _mount.Cancel();
        _flyBack.Cancel();
        Reset();
        releaseMount();
        destroyModel();
        destroyFlyBackModel();
        ResHelper.Put(resHelper);
        resHelper = null;
    }

    public virtual void OnCreateFromPool() { }

    public virtual void OnDestroyFromPool()
    {
        OnDestroy();
        DestroyGameObject();
    }

    /// <summary>A pooled actor is about to be used again.</summary>
    public virtual void ResetCacheData() { }

    public void DestroyGameObject() => EngineObject.Destroy(gameObject);

    public void MarkDestroy() => destroyFlag = true;

    public bool IsDestroyed() => TF.IsDestroyed;

    /// <summary>One of each id.</summary>
    public void AddModule(ActorModule actorModule)
    {
        _modules.Add(actorModule.GetModuleId(), actorModule);
        actorModule.Init(this);
    }

    public ActorModule? GetModule(ActorModule.ModuleId id) => _modules.GetValueOrDefault(id);

    public T AddComponent<T>() where T : Component, new() => gameObject.AddComponent<T>();

    public ActorType GetActorType() => actorType;

    /// <summary>The local player himself, or somebody who belongs to him.</summary>
    public bool IsLocalPlayerGroup()
    {
        uint player = ActorMgr.localPlayerId;
        return globalId == player || ownGlobalId == player || GroupId == player;
    }

    public void UpdateActorDesc(DescType descType, uint value)
    {
        if (descType == DescType.eOwnerGlobalId)
            SetOwnerGlobalId(value);
    }

    public virtual void SetOwnerGlobalId(uint ownGlobalId)
    {
        this.ownGlobalId = ownGlobalId;
        OnSidesChanged();
    }

    public virtual void SetLevel(ushort level) => this.level = level;

    public virtual void SetCampId(CampDefine campId)
    {
        this.campId = campId;
        OnSidesChanged();
    }

    /// <summary>What his step is about to read; see <see cref="CpuCache"/>.</summary>
    internal void PrefetchFields()
    {
        CpuCache.Prefetch(battleModule, lines: 4);
        CpuCache.Prefetch(_flyBack, lines: 2);
        if (!IsPathing)
            return;
        CpuCache.Prefetch(gameObject, lines: 2);
        CpuCache.PrefetchTransform(TF);
    }

    /// <summary>The next stage: what those refer to.</summary>
    internal void PrefetchContents()
    {
        battleModule.Prefetch();
        if (IsPathing)
            CpuCache.PrefetchFirstChild(TF);
    }

    public override string ToString() => $"{GetType().Name} {globalId} (row {configId})";
}
