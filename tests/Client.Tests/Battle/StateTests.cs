/*
 * Checks what lasts on an actor between messages: battle states, camps, timed health and buffs.
 * Each test changes a toad through server messages or its BattleModule, lets time pass with
 * Advance and asks the module again. The order of the steps matters, since later checks build on
 * causes and buffs that earlier steps left behind.
 */
using Client.Tests.Actors;
using Corelay.Formats;

namespace Client.Tests.Battle;

[Collection("Runtime")]
public class StateTests
{
    [Fact]
    public void States_count_their_causes_and_a_timed_one_is_never_shortened()
    {
        using var fight = new Fight();
        CustomActor toad = fight.Toad(20, 23);
        BattleModule battle = toad.battleModule;
        battle.SetTimeLimitState(BattleState.eCanNotMove, 2);
        fight.Advance(1);
        // This would end at 1.5 seconds, but the first call lasts until 2, so at 1.8 the toad
        // still can't move.
        battle.SetTimeLimitState(BattleState.eCanNotMove, 0.5f);
        fight.Advance(0.8f);
        Assert.False(battle.CanMove());

        // A second cause, from the server, outlives the timed one: at 2.3 seconds only this one
        // holds the toad, and a single removal frees it.
        fight.Receive(new S2CBattle.AddBattleState(toad.globalId, BattleState.eCanNotMove));
        fight.Advance(0.5f);
        Assert.False(battle.CanMove());
        fight.Receive(new S2CBattle.RemoveBattleState(toad.globalId, BattleState.eCanNotMove));
        Assert.True(battle.CanMove());

        // A removal that comes first is counted too and uses up the addition after it, so the toad
        // isn't invincible.
        fight.Receive(new S2CBattle.RemoveBattleState(toad.globalId, BattleState.eInvincible));
        fight.Receive(new S2CBattle.AddBattleState(toad.globalId, BattleState.eInvincible));
        Assert.False(battle.IsInvicibility());
    }

    [Fact]
    public void Unknown_states_and_camps_are_logged_once_and_do_no_harm()
    {
        using var fight = new Fight();
        CustomActor toad = fight.Toad(20, 23);
        fight.Receive(new S2CBattle.AddBattleState(toad.globalId, (BattleState)10));
        fight.Receive(new S2CBattle.RemoveBattleState(toad.globalId, (BattleState)10));
        // Adding and removing the unknown state leave one entry together, not one each.
        Assert.Single(fight.World.Entries, entry => entry.Text.Contains("battle state 10", StringComparison.Ordinal));

        fight.Receive(new S2CBattle.ChangeCampId(toad.globalId, (CampDefine)200));
        // An unknown camp counts as peace. Asking twice shows that the error is logged only the
        // first time.
        Assert.Equal(CampInfo.Peace, FightUtil.GetCampInfo(fight.Hero, toad));
        Assert.Equal(CampInfo.Peace, FightUtil.GetCampInfo(fight.Hero, toad));
        Assert.Single(fight.World.TakeErrors(), error => error.Contains("sees camp 200", StringComparison.Ordinal));
    }

    [Fact]
    public void Timed_health_ignores_hits_and_runs_out_with_its_seconds()
    {
        using var fight = new Fight(
            t => t.Content.AddRows("configs/monster/monster.csv", "Id=901;ModelId=900;Scale=1000;bNotBattleDelHp=1"));
        BattleModule battle = fight.Toad(20, 23, 901).battleModule;
        battle.SetCurHpInfoWithTime(seconds: 3, hpPerSecond: 100, spread: 10, maxHp: 300);
        fight.Advance(1);
        // With bNotBattleDelHp set, the 5 from a hit is ignored. After one of three seconds about
        // 200 of 300 are left, and the spread shifts that by less than 10 or so, hence 190 to 209.
        battle.SetCurrentHp(5, 300);
        Assert.InRange(battle.CurrentHP, 190, 209);
        fight.Advance(3);
        Assert.Equal((0, 300), (battle.CurrentHP, battle.MaxHP));
    }

    [Fact]
    public void Buffs_share_effects_keep_their_order_and_end_only_when_told()
    {
        using var fight = new Fight(t => t.Content.AddRows(
            "configs/skill/buff.csv",
            "Id=901;Show=1;Effect=901;EffectFunc=Poke", "Id=902;Show=1;Effect=901;IsOnTop=1;EffectFunc=Poke", "Id=903;Effect=902",
            "Id=904;Show=1;Effect=903"));
        CustomActor toad = fight.Toad(20, 23);
        BattleModule battle = toad.battleModule;
        void Tell(uint buff, BuffEvent what, long ms = 100) =>
            fight.Receive(new S2CBattle.SyncBuffEvent(toad.globalId, buff, buff + 1000, what, ms));

        // 901 and 902 share an effect, 903 isn't marked to be shown and 999 has no row. The list
        // therefore has two buffs, with 902 first because of IsOnTop.
        foreach (uint buff in (uint[])[901, 902, 903, 999])
            Tell(buff, BuffEvent.Add);
        // The buffs were given only 100 ms, yet all stay until the server deletes them.
        fight.Advance(2);
        Assert.Equal([902u, 901u], battle.GetBuffList().Select(buff => buff.Id));
        fight.World.Record("Poke");
        battle.OnActorClick();
        Assert.Equal([$"Poke 902 {toad.globalId}", $"Poke 901 {toad.globalId}"], fight.World.Calls());

        // A time of -1 means without end. After 902 is deleted the shared effect stays, because
        // 901 still needs it.
        Tell(901, BuffEvent.Change, -1);
        Tell(902, BuffEvent.Del);
        Assert.Equal(FightBuff.NoEnd, Assert.Single(battle.GetBuffList()).endTime);
        Assert.Single(Fight.Effects(901));
        Tell(901, BuffEvent.Del);
        Assert.Empty(Fight.Effects(901));

        Tell(901, BuffEvent.Add);
        // The full list replaces what was there: 901 goes with its effect, and 904 ends 5000 ms
        // from now.
        fight.Receive(new S2CBattle.SyncBuff(toad.globalId, [new(904, 1, 5000)]));
        Assert.Equal(GameTime.Now + 5, Assert.Single(battle.GetBuffList()).endTime);
        fight.World.Settle();
        Assert.Equal((0, 1), (Fight.Effects(901).Length, Fight.Effects(903).Length));
        // Removing the actor must take the effects of its buffs along.
        ActorMgr.RemoveActor(toad.globalId, true);
        Assert.Empty(Fight.Effects(903));
    }
}
