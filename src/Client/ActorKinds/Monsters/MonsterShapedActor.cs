using System.Numerics;
using Corelay.Formats;
using static Corelay.Resources.MonsterInfo;

namespace Corelay.ActorKinds;

/// <summary>An actor that takes model, size, name and the rules of its plate from a row of the monster table.</summary>
public abstract class MonsterShapedActor : CustomActor
{
    protected const float DissolveSeconds = 2.5f;
    private const float DefaultHeight = 2.2f;

    /// <summary>The lasting effect that the actor wears.</summary>
    private protected EffectInstance? descEffect;

    /// <summary>A blank row until <c>Init</c> has found the real one.</summary>
    public MonsterInfo monsterInfo { get; private set; } = new() { Height = DefaultHeight };

    protected float ScaleFactor => monsterInfo.Scale == 0 ? 1 : monsterInfo.Scale / 1000f;

    protected string PlateName => monsterInfo.bNotShowLevel ? monsterInfo.Name : PlateText.NameAndLevel(monsterInfo);

    protected virtual bool ShowsNameWhenStruck => monsterInfo.nShowName == VisibleType.eAttackShow;

    protected virtual bool ShowsHpBarWhenStruck => monsterInfo.nShowHpBar == VisibleType.eAttackShow;

    protected virtual bool ShowsHpBarAtRest => monsterInfo.nShowHpBar == VisibleType.eVisible;

    public override float GetBodyHeight() => monsterInfo.Height * ScaleFactor;

    public override float GetOriBodyHeight() => monsterInfo.Height;

    /// <summary>The effects of skills belong to the model.</summary>
    public override uint GetSkillEffectsId() => monsterInfo.ModelId;

    public override void Struck(CustomActor? sponsor, long damage, bool isHuiXin, bool isYinZhi, DamageSource source)
    {
        base.Struck(sponsor, damage, isHuiXin, isYinZhi, source);
        if (sponsor != null && sponsor.IsLocalPlayerGroup())
            OnStruckByOwnSide(sponsor, damage, source);
    }

    public override void Reset()
    {
        ClearEffect();
        base.Reset();
    }

    public void ClearEffect()
    {
        descEffect?.Destory();
        descEffect = null;
    }

    /// <summary>Whether its owner is a player in the local player's team, outside a fight between camps.</summary>
    public bool GetTeamFightRel() =>
        userBattleMode != BattleMode.eCamp
        && ActorMgr.GetActor(ownGlobalId) is Player { playerTeamId: not 0 } owner
        && owner.playerTeamId == ActorMgr.localPlayer?.playerTeamId;

    /// <summary>The first step of every <c>Init</c>. False when the table has no such row.</summary>
    protected bool TakeRow(uint monsterId)
    {
        if (DataManager.monsterDataProvider.GetMonsterInfo(monsterId) is not { } row)
            return MissingRow.Refuse("monster.csv", monsterId);
        monsterInfo = row;
        return true;
    }

    protected void WearRowModel()
    {
        setModelId(monsterInfo.ModelId, false);
        TF.LocalScale = new Vector3(monsterInfo.Scale / 1000f);
    }

    /// <summary>For kinds that start hidden: a model that was asked for meanwhile is loaded when they are shown.</summary>
    protected void LoadModelOnlyIf(bool isShown)
    {
        bInitVisible = isShown;
        if (isShown && nDirtyModelId != 0)
            setModelId(nDirtyModelId, false);
    }

    protected bool HasFlag(FlagType flag) => Util.IsBid(monsterInfo.flag, (int)flag);

    /// <summary>The portrait for the target frame. A boss has none of this kind.</summary>
    protected string GetMonsterHeadIcon(out string icon)
    {
        icon = HasFlag(FlagType.eBoss) ? "" : "monsterHead_13";
        return "UI/Textures/Battle";
    }

    protected void ShowPlateAtRest()
    {
        ShowName(monsterInfo.nShowName == VisibleType.eVisible);
        ShowHp(ShowsHpBarAtRest);
    }

    protected void ApplyRowNameColor()
    {
        if (monsterInfo.sNameColor.Length > 0)
            SetNameColor(monsterInfo.sNameColor);
    }

    protected void PlayRowEffect()
    {
        if (monsterInfo.nDescEffectId != 0 && model != null)
            descEffect = PlayEffectInBone(monsterInfo.nDescEffectId, monsterInfo.sDescEffectBone);
    }

    /// <summary>Struck by the local player, or by one of his companions.</summary>
    protected virtual void OnStruckByOwnSide(CustomActor sponsor, long damage, DamageSource source)
    {
        if (ShowsNameWhenStruck)
            ShowName(true);
        if (ShowsHpBarWhenStruck)
            ShowHp(true);
    }
}
