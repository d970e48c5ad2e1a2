/*
 * Runs a general from two table rows: his own row names a monster row, which supplies his look and
 * name. Setting the owner works out whether he is shown, and showing him allows his model to load;
 * the row's effect then follows the model's life. Quality and sign only change the name on his
 * plate. Skill id and level are kept and passed on only when the owner is the local player.
 */
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>A general who fights beside a player. The local player's own brings the special skill of the skill bar.</summary>
/// <remarks>Like a pet, he loads no model until he is first shown.</remarks>
public class Wujiang : MonsterShapedActor
{
    private const int Layer = 12;

    private byte _quality;
    private byte _sign;
    private uint _skillId;
    private uint _skillLevel;

    public Wujiang() => bInitVisible = false;

    public new enum DescType
    {
        eWuJiangQuality = 1,
        eWuJiangSkillId = 2,
        eWuJiangSkillLevel = 3,
        eWuJiangSign = 4,
    }

    public WujiangInfo? wujiangInfo { get; private set; }

    /// <summary>
    /// Null when the owner is somebody else or can't be found, which is what keeps other players'
    /// generals away from the skill bar.
    /// </summary>
    private LocalPlayer? LocalOwner => ActorMgr.GetActor(ownGlobalId) as LocalPlayer;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        wujiangInfo = DataManager.wujiangDataProvider.GetWujiangInfo(configId);
        if (wujiangInfo == null)
            return MissingRow.Refuse("wujiang.csv", configId);
        // The monster row is taken by nMonsterId, but the base gets the general's own configId,
        // which SetWuJiangSkillId later hands to the player.
        if (!TakeRow(wujiangInfo.nMonsterId) || !base.Init(actorType, globalId, configId, configType))
            return false;
        WearRowModel();
        RefreshHeadInfo();
        RefreshHeaderName();
        return true;
    }

    public override bool CanClick() => false;

    public override void setLayer(SceneObject obj) => obj.Layer = Layer;

    public override void SetOwnerGlobalId(uint ownGlobalId)
    {
        base.SetOwnerGlobalId(ownGlobalId);
        // Must run between the two calls: the constructor left bInitVisible false, and SetVisible
        // uses the value as it stands after this check.
        CheckInitVisibility();
        SetVisible(bInitVisible);
    }

    public override bool SetVisible(bool show)
    {
        LoadModelOnlyIf(show);
        return base.SetVisible(show);
    }

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        // Model id 0 gets no effect.
        if (modelId != 0)
            CheckShowEffect();
    }

    public override void destroyModel()
    {
        // The effect is cleared while the model still exists.
        ClearEffect();
        base.destroyModel();
    }

    public void CheckShowEffect()
    {
        // Clearing first leaves one effect at most, however often this is called.
        ClearEffect();
        PlayRowEffect();
    }

    public override void Die(uint sponsorId, bool immediately)
    {
        base.Die(sponsorId, immediately);
        startMaterialDissolve(DissolveSeconds);
    }

    public override void OnReviviscent()
    {
        base.OnReviviscent();
        RefreshHeadInfo();
        RefreshHeaderName();
    }

    public void RefreshHeadInfo() => ShowPlateAtRest();

    public void RefreshHeaderName()
    {
        ApplyRowNameColor();
        SetHeaderName(PlateText.General(_sign, _quality, monsterInfo.Name));
    }

    /// <summary>
    /// The first match wins, so the PvP camps outrank the group: a group member in PvpB shows red.
    /// Purple means that he can attack the local player but the player can't attack him. Without a
    /// plate none of this is evaluated.
    /// </summary>
    public override void SetHpBarColor() => headTitleComp?.SetHpBarColor(campId switch
    {
        CampDefine.PvpB => HpBarType.eRed,
        CampDefine.PvpA => HpBarType.eGreen,
        _ when IsLocalPlayerGroup() => HpBarType.eGreen,
        _ when GetTeamFightRel() => HpBarType.eYellow,
        _ when ActorMgr.localPlayer is { } player && player.CanAttack(this, false) => HpBarType.eRed,
        _ when ActorMgr.localPlayer is { } player && CanAttack(player, false) => HpBarType.ePurple,
        _ => HpBarType.eGreen,
    });

    public void UpdateWuJiangDesc(DescType descType, uint value)
    {
        switch (descType)
        {
            case DescType.eWuJiangQuality:
                SetWuJiangQuality((byte)value);
                break;
            case DescType.eWuJiangSkillId:
                SetWuJiangSkillId(value);
                break;
            case DescType.eWuJiangSkillLevel:
                SetWuJiangSkillLevel(value);
                break;
            case DescType.eWuJiangSign:
                SetWuJiangSign((byte)value);
                break;
        }
    }

    public void SetWuJiangQuality(byte quality)
    {
        _quality = quality;
        RefreshHeaderName();
    }

    public void SetWuJiangSign(byte sign)
    {
        _sign = sign;
        RefreshHeaderName();
    }

    /// <summary>Counts for the local player's general only.</summary>
    public void SetWuJiangSkillId(uint skillId)
    {
        // For another player's general the id isn't stored, so the same id still takes effect if
        // it comes again once the local player is the owner.
        if (skillId == _skillId || LocalOwner is not { } player)
            return;
        _skillId = skillId;
        player.SetEquipHeroId(configId);
        LendSkillTo(player);
    }

    /// <summary>Counts for the local player's general only.</summary>
    public void SetWuJiangSkillLevel(uint level)
    {
        if (level == _skillLevel || LocalOwner is not { } player)
            return;
        _skillLevel = level;
        LendSkillTo(player);
    }

    private void LendSkillTo(LocalPlayer player)
    {
        // Id and level arrive separately, but both are sent each time. Id 7 followed by level 3
        // gives (7, 0) and then (7, 3).
        player.SetSpecialSkillId(_skillId, _skillLevel);
        // Comes after the player has the new values; without a controller only the player is
        // updated.
        player.actorController?.OnUpdateSpecialSkillId();
    }
}
