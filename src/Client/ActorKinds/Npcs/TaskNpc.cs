/*
 * Shows a task companion to his owner alone and hides him while the NPC named by nHideNpcId is
 * near. Init reads the row, then InitEnd either hides him from other players or gives him a
 * sensor. OnUpdate drives that sensor by hand, and it reports to OnPassing, which switches his
 * visibility.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>Somebody who walks with one player for a task. Nobody else sees him, and he vanishes near his standing double.</summary>
public class TaskNpc : CustomActor
{
    public const float TaskNpc_CHECK_DISTANCE = 6;
    private const float WalkSpeed = 700;

    private TaskNPCInfo _info = new();
    private SensorComponent? _sensor;

    private bool IsOwn => ownGlobalId == ActorMgr.localPlayerId;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.npcDataProvider.GetTaskNpcInfo(configId) is not { } info)
            return MissingRow.Refuse("sceneTaskNpc.csv", configId);
        _info = info;
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        updateHeadInfo();
        setModelId(info.nModelId, true);
        TF.LocalScale = new Vector3(info.nScale / 1000f);
        Speed = WalkSpeed;
        return true;
    }

    public override void InitEnd()
    {
        // The owner's id has to be set before this call, because only here is he hidden from
        // others and the sensor added.
        if (!IsOwn)
        {
            SetVisible(false);
        }
        else if (_sensor == null)
        {
            _sensor = SensorComponent.Add(
                this, TaskNpc_CHECK_DISTANCE, actor => OnPassing(actor, isNear: true), actor => OnPassing(actor, isNear: false));
            // OnPassing waits for an NPC, not a player, so the sensor has to look at all kinds of
            // actors.
            _sensor.SetCheckOption(ActorMgr.CheckOption.eAll);
            _sensor.SetManualUpdate();
        }
    }

    public override void OnUpdate(float time)
    {
        // Null for other players' companions. The sensor was set to manual, so this call is what
        // makes it check.
        _sensor?.ManaulUpdate();
        base.OnUpdate(time);
    }

    public override float GetOriBodyHeight() => _info.nHeight;

    public override void updateHeadInfo()
    {
        ShowHp(false);
        SetHeaderName(_info.sName);
    }

    private void OnPassing(CustomActor actor, bool isNear)
    {
        // With nHideNpcId 30, only the standing NPC 30 hides him on coming near and shows him
        // again on leaving; other actors are ignored.
        if (IsOwn && actor.actorType == ActorType.eFunNpc && actor.configId == _info.nHideNpcId)
            SetVisible(!isNear);
    }
}
