using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>
/// The wedding procession: a figure that the scripts dress, on a mount with four bearers. The real player whom it stands for is hidden
/// and carried along.
/// </summary>
public partial class PlayerWeddingObj : Player
{
    private static readonly string[] s_seatBones = ["ride_11", "ride_12", "ride_21", "ride_22"];

    private readonly PlayerWeddingFollow?[] _bearers = new PlayerWeddingFollow?[s_seatBones.Length];
    private ushort _jobId;

    /// <summary>What the scripts know the procession by. The actor's own config id is the job of its figure.</summary>
    private ushort _processionId;

    /// <summary>Null until the server has named one.</summary>
    private uint? _dress;
    private float _plateHeight;
    private bool _hasBearers;

    /// <summary>The player who is carried along.</summary>
    public CustomActor? oFollow { get; set; }

    public void PreInit(ushort jobConfigId) => _jobId = jobConfigId;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        _processionId = configId;
        if (!base.Init(actorType, globalId, _jobId, configType))
            return false;
        ShowHp(false);
        return true;
    }

    public override void OnDestroy()
    {
        base.OnDestroy();

        // Only now: a transformed figure has just put on its own body again, which asks for the clips.
        ClearAnimation();
        oFollow = null;
    }

    public override void onMouseDown()
    {
        if (ScriptCall.AskBool("GetFollowState", false, _processionId))
            ActorMgr.localPlayer?.SetFollowActor(globalId);
    }

    public override void _SetPosition(Vector3 pos)
    {
        base._SetPosition(pos);
        if (oFollow?.IsDestroyed() == true)
            oFollow = null;
        oFollow?.SetPosition(pos);
    }

    public override void UpdateHeadTitlePos(bool bMountUp, float offset) =>
        RefreshHeadTitleOffsetPos((_plateHeight > 0 ? _plateHeight : GetBodyHeight()) + offset);

    public void UpdateWeddingObjDesc(Monster.DescType descType, uint value)
    {
        if (descType == Monster.DescType.eMonFollowerId)
            UpdateMonsterFollow(value);
        else if (descType == Monster.DescType.eDynamicValue)
            UpdateDynamicValue(value);
    }

    public void AddFollow(CustomActor? actor) => oFollow = actor;

    /// <summary>The procession never shows him again.</summary>
    public void UpdateMonsterFollow(uint playerId)
    {
        AddFollow(playerId == globalId ? null : ActorMgr.GetActor(playerId) as Player);
        oFollow?.SetVisible(false);
    }

    /// <summary>
    /// Asks the scripts what a dress consists of. Parts with the id 0 stay as they are, and all do when there is no answer.
    /// </summary>
    public void UpdateDynamicValue(uint dress)
    {
        if (dress == (_dress ?? 0))
            return;
        double[]? parts = ScriptCall.AskNumbers("GetDressIdsById", 5, _processionId, dress);
        if (parts is not [var bodyId, var backId, var weaponId, var mount, var height])
            return;

        (_dress, _plateHeight) = (dress, (float)height);
        if (backId != 0)
            SetBackId((ushort)backId, false);
        if (weaponId != 0)
            SetWeaponId((ushort)weaponId, false);
        if (bodyId != 0)
            SetBodyId((ushort)bodyId, true);
        if (mount == 0)
            return;
        SetMountId((ushort)mount);
        onModelLoadedCallBack();
    }

    public override void onMountLoaded(SceneObject mount)
    {
        base.onMountLoaded(mount);
        showMount();
        onModelLoadedCallBack();
        playRunAction();
    }

    /// <summary>The bearers hang on the mount, so they go with it. The next mount brings new ones.</summary>
    public override void releaseMount()
    {
        DismissBearers();
        base.releaseMount();
    }

    /// <summary>Fills the free seats, once there is both a mount and a dress.</summary>
    public void onModelLoadedCallBack()
    {
        if (mountModel == null || _dress is not { } dress
            || ScriptCall.AskList("GetJiaofuMon", _processionId, dress) is not [double, double, double, double, ..] monsterIds)
        {
            return;
        }

        _hasBearers = true;
        for (int seat = 0; seat < s_seatBones.Length; seat++)
            AddActorSpePart((ushort)(double)monsterIds[seat]!, s_seatBones[seat], seat);
        RefreshSpePartAction();
    }

    public void AddActorSpePart(ushort monsterId, string boneName, int seat)
    {
        if (_bearers[seat] != null || mountModel == null)
            return;
        var bearer = new PlayerWeddingFollow();
        if (!bearer.Init(ActorType.eMonster, (uint)seat + 1, monsterId, 0))
        {
            bearer.OnDestroyFromPool();
            return;
        }

        _bearers[seat] = bearer;

        // A bearer whose body comes when the procession is under way would be dragged along stiff.
        bearer.ModelLoadedListener += RefreshSpePartAction;
        bearer.SetMountId(mountId);
        bearer.SetMountObj(mountModel, boneName);
    }

    /// <summary>The bearers take up what the procession is doing.</summary>
    public void RefreshSpePartAction()
    {
        foreach (PlayerWeddingFollow? bearer in _bearers)
            bearer?.SetAction(currentAction, currentActionName, 0, 0, currentActionLoop, currentActionShowLastFrame);
    }

    private void DismissBearers()
    {
        foreach (PlayerWeddingFollow? bearer in _bearers)
            bearer?.OnDestroyFromPool();
        Array.Clear(_bearers);
        _hasBearers = false;
    }
}
