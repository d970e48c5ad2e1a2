/*
 * Applies what the server has decided about hits, health, shields, death, states and buffs;
 * nothing is calculated here. Health and shield arrive as new totals with their maximum and
 * overwrite the old values, while damage and healing amounts are only passed on to the actor's
 * reaction. States are checked against the known range before they reach the module.
 */
using Corelay.Formats;
using Engine;

namespace Corelay.Battle;

// Hits, health, shields, death, states and buffs.
public sealed partial class BattleModule
{
    private static void OnSyncStruck(S2CBattle.Struck m)
    {
        if (Find(m.ActorId) is not { } victim)
            return;
        // Health comes first, so that the reaction to the hit already sees the new value.
        victim.battleModule.SetCurrentHp(m.Hp, m.MaxHp);
        // The sponsor may be null when he isn't here; the hit still counts for the victim.
        victim.Struck(Find(m.SponsorId), m.Damage, m.Critical, m.Stagger, (DamageSource)m.DamageStyle);
    }

    private static void OnSyncSkillEffect(S2CBattle.SyncSkillEffect m)
    {
        // Only these two effects are shown, and only on a visible actor. Others are ignored.
        if (m.Effect == SkillEffect.Invincible)
            FindVisible(m.ActorId)?.OnInvincible(m.SponsorId);
        else if (m.Effect == SkillEffect.eMiss)
            FindVisible(m.ActorId)?.OnMiss(m.SponsorId);
    }

    private static void OnXiShou(S2CBattle.XiShou m) => Find(m.ActorId)?.OnXiShow(m.SponsorId, m.Absorbed);

    private static void OnSyncHP(S2CBattle.SyncHP m) => ModuleOf(m.ActorId)?.SetCurrentHp(m.Hp, m.MaxHp);

    private static void OnRecoverHP(S2CBattle.RecoverHP m)
    {
        if (Find(m.ActorId) is not { } healed)
            return;
        // The total is set first; the healed amount then only tells OnRecover how much it was and
        // is not added again.
        healed.battleModule.SetCurrentHp(m.Hp, m.MaxHp);
        healed.OnRecover(m.Healed);
    }

    /// <summary>
    /// The three shield commands do the same: they overwrite the shield and its maximum.
    /// </summary>
    private static void OnHuDunDiKang(S2CBattle.HuDunDiDang m) => ModuleOf(m.ActorId)?.SetCurrentHuDun(m.Shield, m.MaxShield);

    private static void OnSyncHuDun(S2CBattle.SyncHuDun m) => ModuleOf(m.ActorId)?.SetCurrentHuDun(m.Shield, m.MaxShield);

    private static void OnRecoverHuDun(S2CBattle.RecoverHuDun m) => ModuleOf(m.ActorId)?.SetCurrentHuDun(m.Shield, m.MaxShield);

    private static void OnSyncDie(S2CBattle.Die m)
    {
        if (ModuleOf(m.ActorId) is not { } victim)
            return;
        // The victim dies first, then the local player lets go of him.
        victim.OnDie(m.KillerId, immediately: false);
        if (ActorMgr.SelectedTarget == m.ActorId)
            ActorMgr.SetCurrentSelectTarget(null, true);
        // The skill's target is kept apart from the selected one and may be another actor, so it
        // has its own check.
        if (Hero is { } hero && hero.GetSkillTargetId() == m.ActorId)
            hero.CancelSkillTarget();
    }

    private static void OnReviviscent(S2CBattle.Reviviscent m) => ModuleOf(m.ActorId)?.OnReviviscent();

    private static void OnSyncAddBattleState(S2CBattle.AddBattleState m)
    {
        // An unknown state is dropped before it reaches the module.
        if (IsKnown(m.State))
            ModuleOf(m.ActorId)?.AddState(m.State);
    }

    private static void OnSyncRemoveBattleState(S2CBattle.RemoveBattleState m)
    {
        if (IsKnown(m.State))
            ModuleOf(m.ActorId)?.RemoveState(m.State);
    }

    private static void OnSyncChangeCamp(S2CBattle.ChangeCampId m) => Find(m.ActorId)?.SetCampId(m.Camp);

    private static void OnSyncBuffEvent(S2CBattle.SyncBuffEvent m) =>
        ModuleOf(m.ActorId)?.OnBuffEvent(m.BuffId, m.BuffGlobalId, m.Event, m.MillisecondsLeft);

    private static void OnSyncBuffsEvent(S2CBattle.SyncBuff m)
    {
        if (ModuleOf(m.ActorId) is not { } module)
            return;
        // The message holds the full list, so the old buffs go first. An empty list leaves the
        // actor without buffs.
        module.clearBuff();
        foreach (S2CBattle.Buff buff in m.Buffs)
            module.OnBuffEvent(buff.BuffId, buff.BuffGlobalId, BuffEvent.Add, buff.MillisecondsLeft);
    }

    private static bool IsKnown(BattleState state)
    {
        // eStateCount is the first value out of range: with a count of 20, state 19 passes, while
        // 20 is logged and refused.
        if (state >= BattleState.eStateCount)
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"The server sent the unknown battle state {(int)state}");
        return state < BattleState.eStateCount;
    }
}
