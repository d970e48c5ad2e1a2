using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>Something to gather: a herb, a chest. One that belongs to a task shows only while the scripts allow it.</summary>
public class CollectionObj : SceneObj
{
    public const float Collection_CHECK_DISTANCE = 2;
    private const float ArrivalTolerance = 1;
    private const int MaxRemembered = 10;

    /// <summary>Null before <c>Init</c> and after <see cref="OnDestroy"/>.</summary>
    private CollectionInfo? _info;
    private SensorComponent? _sensor;
    private EffectInstance? _idleEffect;
    private bool _isShown = true;

    /// <summary>A mark that the scripts set on a thing that is used up.</summary>
    public bool bIsDispose { get; set; }

    public bool IsDispose => bIsDispose;

    /// <summary>By global id, the collection ids of the things that the local player has come near; 0 where he has left again.</summary>
    public static Dictionary<uint, ushort> CanCollectionIds => Runtime.Current.Get<Shared>().InReach;

    /// <summary>Has the local player walk to the nearest thing of a kind, unless he is gathering already.</summary>
    public static void TrackNearestCollection(int collectionId, int nCount)
    {
        if (ActorMgr.localPlayer is not { } player)
            return;
        CollectionObj? nearest = ActorMgr.GetNearestCollect(collectionId);
        player.SetAutoDoActionWait(0);
        if (!player.HasPlayerState(PlayerState.eCollect))
            nearest?.TrackCollection(nCount);
    }

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        int number = ++Runtime.Current.Get<Shared>().Made;
        _info = DataManager.collectionDataProvider.GetConfigInfo(configId);
        if (_info == null)
            return MissingRow.Refuse("collection.csv", configId);
        if (!base.Init(actorType, globalId, configId, 0))
            return false;
        BecomeThing(SceneObjType.eCollect, $"CollectionObj{number}", _info.nShowName == CollectionInfo.VisibleType.eVisible);
        updateHeadInfo();
        setModelId(_info.nModelId, true);
        TF.LocalScale = new Vector3(_info.nScale / 1000f);
        if (_info.nShowTaskId > 0)
            CheckCollectionShow(ScriptCall.AskBool("CollAddCheck", false, _info.nShowTaskId, globalId));
        return true;
    }

    public override void InitEnd() => _sensor ??= SensorComponent.Add(this, Collection_CHECK_DISTANCE, OnPlayerCame, OnPlayerLeft);

    public override void OnDestroy()
    {
        ClearEffect();
        base.OnDestroy();
        if (_info == null)
            return;
        if (_info.nShowTaskId > 0)
            ScriptCall.Run("CollRemoveCheck", _info.nShowTaskId, globalId);
        if (IsPlayerInReach)
            ScriptCall.Run("CloseCollectionPanel");
        _info = null;
        CanCollectionIds.Remove(globalId);
        OfferNextInReach();
    }

    public int GetShowTaskId() => _info?.nShowTaskId ?? 0;

    public ushort GetConfigId() => configId;

    public override float GetOriBodyHeight() => _info?.nHeight ?? 1;

    public override void SetActorDisposeState(bool isDispose) => bIsDispose = isDispose;

    public override void updateHeadInfo()
    {
        ShowHp(false);
        SetHeaderName(_info?.sName ?? "");
    }

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        CheckShowEffect();
    }

    /// <summary>Also a thing that is nothing but an effect can be clicked.</summary>
    public override void CreateBoxColldier()
    {
        BoxCollider collider = GetBoxCollider();
        float height = GetBodyHeight() / GetBodyScale();
        (collider.IsTrigger, collider.Size, collider.Center) = (true, new Vector3(1, height, 1), new Vector3(0, height / 2, 0));
    }

    public override void _SetPosition(Vector3 pos)
    {
        base._SetPosition(pos);
        _idleEffect?.ChangeParentPos();
    }

    public override void onMouseDown()
    {
        base.onMouseDown();
        TrackCollection(1);
    }

    public void CheckCollectionShow(bool isShow)
    {
        _isShown = isShow;
        SetVisible(isShow);
        ShowHeadInfo(isShow);
        CheckShowEffect();
    }

    public void CheckShowEffect()
    {
        if (!_isShown)
            ClearEffect();
        else if (model != null && _info is { nEffectId: not 0 })
            _idleEffect ??= PlayEffect(_info.nEffectId, true, Vector3.Zero);
    }

    public void ClearEffect()
    {
        _idleEffect?.Destory();
        _idleEffect = null;
    }

    /// <summary>Whether the actor is near enough to gather.</summary>
    public bool CheckExistActor(CustomActor actor) => _sensor?.CheckDistance(actor) ?? false;

    /// <summary>Has the local player walk here and gather, as soon as he is free to.</summary>
    public void TrackCollection(int nCount)
    {
        if (ActorMgr.localPlayer is not { } player || _sensor == null)
            return;
        player.InputWaitAction = () => _info != null && Approach.Start(
            player, LogicManager.sceneId, GetPlanePositon(), ArrivalTolerance, () => Collection(nCount), () => TrackCollection(nCount));
    }

    /// <summary>Opens the gathering panel if the local player is in reach.</summary>
    public void Collection(int nCount)
    {
        if (_info is not { } info || !IsPlayerInReach)
            return;
        ScriptCall.Run("OpenCollectionPanel", configId, globalId, nCount);
        if (info.nShowName == CollectionInfo.VisibleType.eCollectShow)
            ShowName(true);
    }

    private bool IsPlayerInReach => ActorMgr.localPlayer is { } player && CheckExistActor(player);

    /// <summary>The gathering button moves on to another thing.</summary>
    private static void OfferNextInReach()
    {
        (uint actorId, ushort collectionId) = CanCollectionIds.FirstOrDefault(entry => entry.Value != 0);
        if (collectionId != 0)
            ScriptCall.Run("PlayerEnterCollection", collectionId, actorId);
        if (CanCollectionIds.Count > MaxRemembered)
            CanCollectionIds.Clear();
    }

    private void OnPlayerCame(CustomActor player)
    {
        CanCollectionIds[globalId] = configId;
        ScriptCall.Run("PlayerEnterCollection", configId, globalId);
    }

    private void OnPlayerLeft(CustomActor player)
    {
        ScriptCall.Run("CloseCollectionPanel");
        if (CanCollectionIds.ContainsKey(globalId))
            CanCollectionIds[globalId] = 0;
    }

    private sealed class Shared
    {
        public Dictionary<uint, ushort> InReach { get; } = [];

        public int Made { get; set; }
    }
}
