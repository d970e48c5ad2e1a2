using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>An item on the ground. It only asks to be picked up: the scripts and the server decide.</summary>
/// <remarks>
/// It falls, lands, and is ready a moment later. Until then it stays even if the server has removed it, so that the player sees what
/// he got. Drops are pooled, so <see cref="Reset"/> must leave nothing of a life behind.
/// </remarks>
public partial class DropObj : SceneObj
{
    private DropShowWayInfo? _look;
    private uint _showId;
    private bool _hasInitEnded;

    /// <summary>Null until it has landed.</summary>
    private float? _readyTime;
    private bool _isRemovalPutOff;
    private DestroyHandle? _onDestroyed;

    public delegate void DestroyHandle(uint globalId);

    /// <summary>The item's whole id; the actor's config id has only its low 16 bits. Set before <c>Init</c>.</summary>
    public uint ConfigBigId { get; set; }

    public byte configType { get; private set; }

    public int Quality { get; private set; }

    /// <summary>
    /// It has a model, a name and effects, and counts against the limit. Drops beyond that are unseen, but are picked up.
    /// </summary>
    public bool bShowModel { get; private set; }

    /// <summary>It has landed.</summary>
    public bool CanPick => _readyTime != null;

    private bool IsReady => Now >= _readyTime;

    private static Shared All => Runtime.Current.Get<Shared>();

    public static void SetShowDropModelNum(int count) => All.MaxModels = count;

    public static bool IsCanShowDropModel()
    {
        All.Models = Math.Min(All.Models, ActorMgr.GetAllDropsCount());
        return All.Models < All.MaxModels;
    }

    /// <summary>A drop whose look fails stays in the world, so that it can still be picked up.</summary>
    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        (sceneObjType, this.configType) = (SceneObjType.eDrop, (byte)configType);
        bool isActor = false;
        string step = "step 1: try to get modelInfo !";
        try
        {
            if (DataManager.itemDataProvider.GetItemModelInfo(configType, ConfigBigId) == null)
            {
                Log.Error(
                    $"modelInfo not find actorType {(int)actorType} configId {configId} configType {configType} ConfigBigId{ConfigBigId}");
                return false;
            }

            step = "step 2: try to base.Init obj !";
            isActor = base.Init(actorType, globalId, configId, configType);
            if (!isActor)
                return false;
            step = "step 3: try to call lua func !";
            Item item = AskScriptsForItem();
            step = "step 4.3 : try GetDropShowWayInfo! ";
            ChooseLook(item);
            step = "step 4.8 : try get SetHeaderName ";
            PreparePlate(item);
            step = $"step 4.4 : try setModelId! {(_look == null ? " showWayInfo is null " : " showWayInfo is obj")}";
            if (bShowModel)
                setModelId(_look?.nModelId ?? 0, true);
        }
        catch (Exception e)
        {
            Log.Error($"DropObj:Init Error! error msg: {e.Message}  step: {step}  configId: {configId}  configType: {configType}"
                + $"  showId : {_showId}this.ConfigBigId{ConfigBigId}IsCanShowDropModel()={IsCanShowDropModel()}");
        }

        return isActor;
    }

    public override void InitEnd()
    {
        if (_hasInitEnded)
            return;
        _hasInitEnded = true;
        _sensor ??= SensorComponent.Add(this, dropDistance, PickUp);
        _sensor.Enabled = true;
        Appear();
        if (moduleId != 0)
            ScriptCall.Run("DropAppear", moduleId, globalId, bShowModel);
    }

    public override void OnUpdate(float time)
    {
        base.OnUpdate(time);
        if (time >= _landingTime)
            Land();
        if (_isRemovalPutOff && IsReady)
            MarkDestroy();
        else
            CollectIfDue(time);
    }

    /// <summary>The handler is called once, when the drop is removed; not when it goes with its scene.</summary>
    public void AddDestroyHandle(DestroyHandle handler) => _onDestroyed += handler;

    public override bool BeforeDestroy()
    {
        _isRemovalPutOff = _hasInitEnded && !IsReady;
        if (_isRemovalPutOff)
            return false;
        DestroyHandle? handlers = _onDestroyed;
        _onDestroyed = null;
        handlers?.Invoke(globalId);
        return true;
    }

    /// <summary>The server names the id anew. If it has removed this drop before, that goes now and makes room.</summary>
    internal void YieldId()
    {
        if (!_isRemovalPutOff)
            return;
        _readyTime = Now;
        ActorMgr.RemoveActor(globalId, true);
    }

    public override void ResetCacheData()
    {
        ChangeDropDistance(dropDistance);
        gameObject.SetActive(true);
    }

    public override void Reset()
    {
        if (bShowModel)
            All.Models--;
        ResetAppearance();
        ResetPickUp();
        (_look, _showId, bShowModel, Quality, moduleId) = (null, 0, false, 0, 0);
        (_hasInitEnded, _readyTime, _isRemovalPutOff, _onDestroyed) = (false, null, false, null);
        base.Reset();
    }

    public override float GetOriBodyHeight() => _look?.nHeight ?? DefaultHeight;

    private void BecomeReadySoon() => _readyTime ??= Now + WireUnits.FromMilliseconds(GlobalValues.Integer("nDropWaitTime"));

    private Item AskScriptsForItem()
    {
        const string Function = "GetItemNameAndColorQualityByType";
        if (ScriptCall.AskList(Function, configType, ConfigBigId) is [string name, string color, double quality, double showId, ..])
            return new Item(name, color[..Math.Min(color.Length, 6)], (int)quality, (uint)showId);
        Runtime.Current.Log.WriteOnce(LogKind.Warning, $"{Function} gives no name, colour, quality and look for item {ConfigBigId}");
        return new Item("", "", 0, null);
    }

    private void ChooseLook(Item item)
    {
        Quality = item.Quality;
        if (item.ShowId is not { } showId || !IsCanShowDropModel())
            return;
        All.Models++;
        (bShowModel, _showId, _look) = (true, showId, DataManager.itemDataProvider.GetDropShowWayInfo(showId));
        if (_look == null)
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"DropShowWay.csv has no row {showId}; such drops show only their name");
        else if (_look.nScale > 0)
            TF.LocalScale = new Vector3(_look.nScale >= 1000 ? MathF.Floor(_look.nScale / 1000f) : _look.nScale / 1000f);
    }

    /// <summary>The name shows when the drop has landed.</summary>
    private void PreparePlate(Item item)
    {
        ShowHp(false);
        ShowName(false);
        if (!bShowModel)
            return;
        SetHeaderName(item.Name);
        SetNameColor(item.Color);
    }

    private readonly record struct Item(string Name, string Color, int Quality, uint? ShowId);

    private sealed class Shared
    {
        public int Models { get; set; }

        public int MaxModels { get; set; } = 100;

        public float PickUpDistance { get; set; }
    }
}
