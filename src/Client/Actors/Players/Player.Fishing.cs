using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// Fishing. Rod, basket and the clips are loaded when he begins, in whichever order they come, and unloaded when he stops.
public partial class Player
{
    private const string FishingGear = "Props/Prefabs/Other/DiaoYu";
    private const string RodBone = "diao_yu";

    private SceneObject? _rod;
    private SceneObject? _basket;

    /// <summary>The archive of the clips that he holds.</summary>
    private string? _fishingClips;

    /// <summary>Rises when he stops, so that what comes after that is refused.</summary>
    private int _fishingTrip;

    private bool _hasAskedForGear;
    private bool _hasAskedForClips;

    /// <summary>The steps. Each has the clip "DiaoYu" with its number.</summary>
    public enum FishType
    {
        Start = 1,
        Idle = 2,
        GoodIdle = 3,
        GoodIdle2 = 4,
        FishPars = 5,
        FishAwardBox = 6,
        Count = 7,
    }

    private string FishingClip => GetActionName(ActionType.DiaoYu, stateValue);

    /// <summary>Begins to fish, facing the middle of the water, or goes on to another step.</summary>
    public void DiaoYu(byte value)
    {
        if (value >= (byte)FishType.Count)
            return;
        stateValue = value;
        if (value == (byte)FishType.Start && DataManager.sceneDataProvider.GetSceneAreaData(sceneAreaId) is { } water)
            SetDirection(new Vector3(water.fCenterX, 0, water.fCenterY) - GetPositon(), true);

        ShowFishing();
        int trip = _fishingTrip;
        if (!_hasAskedForGear)
        {
            _hasAskedForGear = true;
            resHelper?.AsyncLoadPrefab(FishingGear, null, loaded => trip == _fishingTrip && TakeGear(loaded));
        }
        if (!_hasAskedForClips && m_ActorAnimation is not null && !HasAction(FishingClip))
        {
            _hasAskedForClips = true;
            string archive = $"Props/Art/Character/Role/Animation/{(IsMale() ? "nan" : "nv")}/diaoyu";
            resHelper?.AsyncLoadAnima(archive, null, loaded => trip == _fishingTrip && TakeFishingClips(archive, loaded));
        }
    }

    public void StopDiaoYu()
    {
        StopAction();
        setToIdleAction();
        PutFishingGearAway();
    }

    /// <summary>The bone that holds the rod.</summary>
    public Transform? GetAttachDiaoYu() => model?.FindInTree(RodBone)?.Transform;

    private bool TakeGear(EngineObject?[] loaded)
    {
        if (Named("yu_gan") is not { } rod)
            return false;
        _rod = SceneObject.Copy(rod);
        StowRod();
        if (Named("yu_lou") is { } basket)
        {
            _basket = SceneObject.Copy(basket);
            _basket.HangOn(TF);
            _basket.Transform.LocalPosition = Vector3.UnitX;
        }
        ShowFishing();
        return true;

        SceneObject? Named(string name) => loaded.OfType<SceneObject>().FirstOrDefault(o => o.Name == name);
    }

    private bool TakeFishingClips(string archive, EngineObject?[] loaded)
    {
        _fishingClips = archive;
        AddDynamicAnima(ActionType.DiaoYu, loaded);
        ShowFishing();
        return true;
    }

    /// <summary>Plays the step, once rod and clip are both there. A body without the bone fishes empty-handed.</summary>
    private void ShowFishing()
    {
        if (_rod is null || !HasAction(FishingClip) || !HasPlayerState(PlayerState.eFish) || IsDead())
            return;
        if (GetAttachDiaoYu() is { } hand)
            _rod.HangOn(hand);
        SetAction(ActionType.DiaoYu, stateValue, loopAnimation: true);
        _rod.GetComponent<Animation>()?.Play(FishingClip);
    }

    /// <summary>On another body.</summary>
    private void ResumeFishing()
    {
        if (!HasPlayerState(PlayerState.eFish))
            return;
        AddToBody(_addedClips.GetValueOrDefault(ActionType.DiaoYu) ?? []);
        DiaoYu(stateValue);
    }

    /// <summary>A step's clip is over. The local player goes on by himself; others wait for the server.</summary>
    private void AdvanceFishing()
    {
        if (this is not LocalPlayer player)
            return;
        switch ((FishType)stateValue)
        {
            case FishType.FishPars or FishType.FishAwardBox:
                ScriptCall.Run("OnStopFish");
                stateValue = 0;
                break;
            case FishType.Start or FishType.GoodIdle:
                stateValue = stateValue == (byte)FishType.Start ? (byte)player.nextFishAct : (byte)FishType.GoodIdle2;
                ShowFishing();
                ScriptCall.Run("CBattleModule.OnFish", stateValue);
                break;
        }
    }

    private void StowRod()
    {
        _rod?.SetActive(false);
        _rod?.AttachTo(TF);
    }

    private void PutFishingGearAway()
    {
        _fishingTrip++;
        EngineObject.Destroy(_basket);
        EngineObject.Destroy(_rod);
        RemoveDynamicAnima(ActionType.DiaoYu);
        if (_rod is not null)
            resHelper?.UnloadPrefab(FishingGear, isThorough: false);
        if (_fishingClips is not null)
            resHelper?.UnloadPrefab(_fishingClips, isThorough: false);
        (_rod, _basket, _fishingClips, _hasAskedForGear, _hasAskedForClips) = (null, null, null, false, false);
    }
}
