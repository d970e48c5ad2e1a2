using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// Whom an actor may attack, and what one sees when he is hit, healed, killed or revived.
public abstract partial class CustomActor
{
    public BattleMode userBattleMode;

    /// <summary>The area of the scene that he stands in.</summary>
    public int sceneAreaId;

    public bool IsDead() => battleModule is { IsDie: true };

    public bool CanMove() => battleModule.CanMove();

    public bool IsAttacking() => battleModule.IsAttacking();

    public void StopSkillAttack() => battleModule.StopAttack();

    public virtual bool CanAttack(CustomActor target, bool bCheckState) =>
        !(bCheckState && target.IsDead())
        && target.actorType is not (ActorType.eFunNpc or ActorType.ePet or ActorType.eWujiang or ActorType.eAdvanceBF);

    /// <param name="isHuiXin">A critical hit.</param>
    /// <param name="isYinZhi">It makes him stagger.</param>
    public virtual void Struck(CustomActor? sponsor, long damage, bool isHuiXin, bool isYinZhi, DamageSource ds)
    {
        // A blow that was under way may be reported after the death.
        if (isYinZhi && !IsDead())
            SetAction(ActionType.Hurt, 0);

        NumTextType colour = UseLocalPlayerShow() ? NumTextType.eRed : isHuiXin ? NumTextType.eDeepYellow : NumTextType.eYellow;
        (FloatTipType tip, colour) = sponsor?.actorType switch
        {
            _ when isHuiXin => (this == ActorMgr.localPlayer ? FloatTipType.eBeiBaoji : FloatTipType.eBaoji, colour),
            ActorType.eWujiang => (FloatTipType.eWuJiang, NumTextType.ePurple),
            ActorType.eAdvanceBF => (FloatTipType.eNum, NumTextType.ePurple),
            _ => (FloatTipType.eNum, colour),
        };
        PanelFloatTip.Show(tip, GetPositon(), AwayFrom(sponsor), damage, colour);
    }

    public void OnMiss(uint sponsorId) => ShowTip(sponsorId, FloatTipType.eShanbi, this == ActorMgr.localPlayer ? 0 : 1, NumTextType.eRed);

    public void OnInvincible(uint sponsorId) => ShowTip(sponsorId, FloatTipType.eInvincible, 0, NumTextType.eRed);

    /// <summary>So much damage was absorbed.</summary>
    public void OnXiShow(uint sponsorId, long xishou) => ShowTip(sponsorId, FloatTipType.eXiShou, xishou, NumTextType.eBlue);

    public void OnRecover(long recoverHp)
    {
        if (IsVisible())
            PanelFloatTip.Show(FloatTipType.eRecover, GetPositon(), AwayFrom(null), recoverHp, NumTextType.eGreen, true, 1);
    }

    /// <param name="immediately">He is found lying there.</param>
    public virtual void Die(uint sponsorId, bool immediately)
    {
        // Who is thrown still lands.
        if (IsWalking)
            StopMove(true);
        ShowHeadInfo(false);
        SetAction(ActionType.Die, 0, showLastFrame: immediately);
    }

    public virtual void OnReviviscent()
    {
        ShowHeadInfo(IsVisible());
        Recover();
        clearCharMaterialDissolve();
    }

    public void SetUserBattleMode(BattleMode bm, bool initiative)
    {
        if (userBattleMode == bm)
            return;
        userBattleMode = bm;
        onUserBattleModeChanged(initiative);
    }

    /// <summary>An area may force a mode on everybody in it.</summary>
    public BattleMode GetRealBattleMode() =>
        AreaProperty(SceneAreaPropertyType.eBattleMode) is { value.n: not 0 and var forced } ? (BattleMode)forced : userBattleMode;

    public void SetSceneAreaId(int sid)
    {
        if (sceneAreaId == sid)
            return;
        sceneAreaId = sid;
        onSceneAreaChanged();
    }

    public virtual void onUserBattleModeChanged(bool initiative) => ShowBattleMode();

    public virtual void onSceneAreaChanged() => ShowBattleMode();

    internal SceneAreaProperty? AreaProperty(SceneAreaPropertyType type) =>
        DataManager.sceneDataProvider.GetSceneAreaDataProperty(sceneAreaId, (int)type);

    /// <summary>He may be a friend now who was a foe, or the other way round. Bar and ring tell it.</summary>
    internal virtual void OnSidesChanged()
    {
        SetHpBarColor();
        UpdateSelectedEffect();
    }

    private void ShowBattleMode()
    {
        OnSidesChanged();
        ScriptCall.Run("CBattleModule.RefreshBattleModeFromHost");
    }

    private void ShowTip(uint sponsorId, FloatTipType tip, long number, NumTextType colour)
    {
        if (ActorMgr.GetActor(sponsorId) is { } sponsor)
            PanelFloatTip.Show(tip, GetPositon(), AwayFrom(sponsor), number, colour);
    }

    private Vector3 AwayFrom(CustomActor? sponsor) => sponsor is null ? -GetForward() : (GetPositon() - sponsor.GetPositon()).normalized;
}
