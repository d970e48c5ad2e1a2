/*
 * Dresses the cart from its monster row and keeps one changing value, whether it is being robbed.
 * Init takes the row, then sets model and plate. Later news comes through UpdateEscortDesc or
 * straight to SetEscortBeRobbery, which swaps the mark on the plate and then calls OnSidesChanged.
 */
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>The cart that a player escorts. While it is robbed it wears a mark and can't be attacked.</summary>
public class EcsortObject : MonsterShapedActor
{
    private byte _robbed;

    public new enum DescType
    {
        eEscortRob = 1,
    }

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (!TakeRow(configId) || !base.Init(actorType, globalId, configId, configType))
            return false;
        WearRowModel();
        RefreshHeadInfo();
        return true;
    }

    /// <summary>
    /// The scale counts here, unlike in the base class: a row Height of 2 with Scale 1500 gives 3.
    /// </summary>
    public override float GetOriBodyHeight() => GetBodyHeight();

    public override uint GetSkillEffectsId() => configId;

    public void RefreshHeadInfo()
    {
        ShowPlateAtRest();
        actorName = monsterInfo.Name;
        SetHeaderName(PlateName);
        SetLevel(monsterInfo.Level);
    }

    /// <summary>
    /// The first match wins, so the player's own group stays green even where a later test would
    /// also hold.
    /// </summary>
    public override void SetHpBarColor() => headTitleComp?.SetHpBarColor(
        IsLocalPlayerGroup() ? HpBarType.eGreen
        : GetTeamFightRel() ? HpBarType.eYellow
        : ActorMgr.localPlayer?.CanAttack(this, false) == true ? HpBarType.eRed
        : HpBarType.eGreen);

    public void UpdateEscortDesc(DescType descType, uint value)
    {
        if (descType == DescType.eEscortRob)
            SetEscortBeRobbery((byte)value);
    }

    public void SetEscortBeRobbery(byte robbed)
    {
        // A repeated value must not touch the plate or call OnSidesChanged again.
        if (robbed == _robbed)
            return;
        _robbed = robbed;
        if (IsBeRobbery())
            headTitleComp?.ShowOtherImage("beRobbery");
        else
            headTitleComp?.HideOtherImg();
        OnSidesChanged();
    }

    public bool IsBeRobbery() => _robbed != 0;
}
