/*
 * Feeds battle messages from the server into a running client world and checks what the player
 * would notice: health, positions, animations, floating tips, effects, sounds and script calls.
 * Each test builds its own Fight, sends messages through Receive, lets game time pass with Advance
 * and then reads the actors or the recorded calls. The hero stands at (20, 20), so expected places
 * and directions follow from there. Ground coordinates travel as hundredths of a world unit. The
 * last test goes the other way and compares the packets that the client sends, byte for byte.
 */
using System.Numerics;
using Client.Tests.Actors;
using Client.Tests.Ui;
using Corelay.Formats;

namespace Client.Tests.Battle;

/// <summary>
/// xUnit runs the classes of one collection one after another. The tests share static state such as
/// ActorMgr, GameTime and LogicManager, so running them in parallel would mix their worlds.
/// </summary>
[Collection("Runtime")]
public class CommandTests
{
    [Fact]
    public void Every_command_bears_actors_that_are_not_here_and_bodies_that_are_cut_short()
    {
        // Each command number comes once without a body and once with four bytes of 9, too few for
        // the longer messages and, read as an id, an actor that nobody announced. An exception
        // from a handler would fail the test; the health check shows that no half-read message
        // reached the hero.
        using var fight = new Fight();
        fight.World.Record("Say", "PromptInfo");
        for (byte command = 0; command <= 42; command++)
        {
            fight.World.Receive(16, command);
            fight.World.Receive(16, command, 9, 9, 9, 9);
        }
        Assert.Equal(1000, fight.Hero.battleModule.CurrentHP);
    }

    [Fact]
    public void Hits_misses_heals_and_shields_show()
    {
        using var fight = new Fight();
        CustomActor toad = fight.Toad(20, 23);
        (uint id, BattleModule battle) = (toad.globalId, toad.battleModule);
        // Two seconds pass before the command so that the tips of the previous one are gone and
        // the result holds only the new ones. The calls therefore build on each other's health
        // values but not on each other's tips.
        string TipOf<T>(T command) where T : struct, IMessage<T>
        {
            fight.Advance(2);
            fight.Receive(command);
            return FloatingTextTests.Tips();
        }

        // The message carries the remaining and the full health besides the damage: 600 of 1200
        // gives the 50 percent checked next, while 7 appears only in the tip. Without Stagger the
        // toad stays idle even after a critical hit.
        Assert.Equal("baoji1 4_7", TipOf(new S2CBattle.Struck(id, Fight.HeroId, 600, 1200, 7, Critical: true, 0, Stagger: false)));
        Assert.Equal((50, CustomActor.ActionType.Idle), (battle.GetHpPercent(), toad.currentAction));
        Assert.Equal("3_8", TipOf(new S2CBattle.Struck(id, Fight.HeroId, 592, 1200, 8, Critical: false, 0, Stagger: true)));
        Assert.Equal(CustomActor.ActionType.Hurt, toad.currentAction);
        Assert.Equal("shanbi1", TipOf(new S2CBattle.SyncSkillEffect(id, Fight.HeroId, SkillEffect.eMiss)));
        Assert.Equal("invincible", TipOf(new S2CBattle.SyncSkillEffect(id, Fight.HeroId, SkillEffect.Invincible)));
        // An effect kind without a tip of its own must give an empty text, not a leftover from the
        // line before.
        Assert.Equal("", TipOf(new S2CBattle.SyncSkillEffect(id, Fight.HeroId, SkillEffect.Baoji)));
        Assert.Equal("1_4", TipOf(new S2CBattle.XiShou(id, Fight.HeroId, 4)));
        Assert.Equal("2_+ 2_9", TipOf(new S2CBattle.RecoverHP(id, 601, 1200, 9)));
        Assert.Equal(601, battle.CurrentHP);

        fight.Receive(new S2CBattle.SyncHP(id, 0, 5, 6));
        fight.Receive(new S2CBattle.SyncHuDun(id, 0, 30, 40));
        Assert.Equal((5, 6, 30, 40), (battle.CurrentHP, battle.MaxHP, battle.CurrentHuDun, battle.MaxHuDun));
        // The shield takes the value left over from the message, 30 - 10 = 20, and the recovery
        // below brings it to 20 + 5 = 25.
        fight.Receive(new S2CBattle.HuDunDiDang(id, 0, 20, 40, 10));
        Assert.Equal(20, battle.CurrentHuDun);
        fight.Receive(new S2CBattle.RecoverHuDun(id, 25, 40, 5));
        Assert.Equal(25, battle.CurrentHuDun);
    }

    [Fact]
    public void Death_drops_the_selection_and_revival_refills_only_the_dead()
    {
        using var fight = new Fight(t => t.Simple(SkillTables.NormalAttack));
        CustomActor toad = fight.Toad(20, 23);
        // Selects the toad through the normal attack, whose posture reaches 5 units while the toad
        // stands 3 away. Without a selection the check after the death would prove nothing.
        fight.Skills.setDirSkillTarget(SkillTables.NormalAttack, true);
        Assert.Equal(toad.globalId, ActorMgr.SelectedTarget);
        fight.Receive(new S2CBattle.SyncHP(toad.globalId, 0, 1, 1000));
        // The toad lives with 1 health, so the revival must leave that 1 alone. After the real
        // death the same message fills it to the maximum of 1000 that SyncHP set.
        fight.Receive(new S2CBattle.Reviviscent(toad.globalId));
        Assert.Equal(1, toad.battleModule.CurrentHP);

        fight.Receive(new S2CBattle.Die(toad.globalId, Fight.HeroId));
        Assert.Equal((true, 0u, 0u), (toad.IsDead(), ActorMgr.SelectedTarget, fight.Hero.GetSkillTargetId()));
        fight.Receive(new S2CBattle.Reviviscent(toad.globalId));
        Assert.Equal((false, 1000), (toad.IsDead(), toad.battleModule.CurrentHP));
    }

    [Fact]
    public void Reported_casts_play_on_everybody_but_the_local_player()
    {
        using var fight = new Fight(t => t.Skill(901).Posture(9010, "Time=500").Posture(9011, "Time=500"));
        CustomActor toad = fight.Toad(20, 23);
        // Neither message may start a cast: the first names the local player, whose own casts are
        // not replayed from these reports, and the second aims at an actor 999 that doesn't exist.
        fight.Receive(new S2CBattle.LaunchPosture(Fight.HeroId, 901, 0, 1, 100, 0));
        fight.Receive(new S2CBattle.LaunchPostureTarget(toad.globalId, 901, 0, 1, TargetId: 999));
        Assert.False(fight.Hero.battleModule.IsAttacking() || toad.battleModule.IsAttacking());

        // Posture index 1 is 9011, whose row has the action 2, hence Attack2. The toad at (20, 23)
        // turns to the hero at (20, 20), which is south.
        fight.Receive(new S2CBattle.LaunchPostureTarget(toad.globalId, 901, 1, 1, Fight.HeroId));
        Assert.Equal("Attack2", toad.currentActionName);
        AssertNear(-Vector3.UnitZ, toad.GetDir());
        // An index of -1 plays the first posture, and the direction (100, 0) turns the toad east.
        fight.Receive(new S2CBattle.LaunchPosture(toad.globalId, 901, -1, 1, 100, 0));
        Assert.Equal("Attack1", toad.currentActionName);
        AssertNear(Vector3.UnitX, toad.GetDir());
        // The skill has no posture 5. Nothing starts, and the posture from the message before is
        // over too, although no Advance lies between.
        fight.Receive(new S2CBattle.LaunchPosture(toad.globalId, 901, 5, 1, 100, 0));
        Assert.False(toad.battleModule.IsAttacking());

        // RemoteSkill, unlike the reports above, is an order and moves the local player as well.
        fight.Order(fight.Hero, 901);
        Assert.True(fight.Hero.battleModule.IsAttacking());
    }

    [Fact]
    public void Knock_backs_skill_moves_and_jumps_end_where_the_server_says()
    {
        using var fight = new Fight();
        CustomActor toad = fight.Toad(23, 24), mei = fight.Spawn(ActorType.ePlayer, 18, 20);
        // The toad is pushed straight away from the hero: its offset (3, 4) is 5 long, 500 pixels
        // add 5 units, and the offset (6, 8) ends at (26, 28). The 50 hundredths are half a
        // second, so 0.6 seconds suffice.
        fight.Receive(new S2CBattle.BreakOut(Fight.HeroId, toad.globalId, Hundredths: 50, Pixels: 500));
        fight.Advance(0.6f);
        AssertNear(new Vector3(26, 0, 28), toad.GetPositon());

        fight.Receive(new S2CBattle.SkillMove(toad.globalId, 2000, 2500, 0, 500, 0, 0, 0));
        // While the move lasts, the toad can neither attack nor walk; once the 500 milliseconds
        // are over it can attack again.
        Assert.False(toad.battleModule.CanAttack() || toad.battleModule.CanMove());
        fight.Advance(0.6f);
        AssertNear(new Vector3(20, 0, 25), toad.GetPositon());
        Assert.True(toad.battleModule.CanAttack());

        // The jump of the hero is ignored, as the last check of his unchanged place shows; only
        // the other player jumps.
        fight.Receive(new S2CBattle.Jump(Fight.HeroId, 2000, 2000, 2300, 2000));
        fight.Receive(new S2CBattle.Jump(mei.globalId, 1800, 2000, 1800, 2400));
        fight.Advance(4);
        AssertNear(new Vector3(18, 0, 24), mei.GetPositon(), 0.1f);
        fight.Receive(new S2CBattle.BigJump(mei.globalId, 0, 0, 1000, 0, 3000, 1, 1));
        fight.Advance(6);
        AssertNear(new Vector3(10, 0, 30), mei.GetPositon(), 0.1f);
        AssertNear(new Vector3(20, 0, 20), fight.Hero.GetPositon());
    }

    [Fact]
    public void Scripts_hear_of_speeches_notices_and_missing_targets()
    {
        using var fight = new Fight(t => t.Content.SetRows("configs/lang/Lang3.csv", "nIndex=48;sString=nobody"));
        fight.World.Record("Say", "PromptInfo", "ScrollMsgForHost");
        // Actor 777 doesn't exist, yet the script hears of the speech. The times 2500 and 500
        // arrive as seconds, 2.5 and 0.5.
        fight.Receive(new S2CBattle.Say(777, 3, 2500, 500, 2));
        fight.Receive(new S2CBattle.Notify(0, 12));
        fight.Receive(new S2CBattle.SkillError(901, S2CSkillError.eCDNotReady));
        // The errors come at 0, 0.6 and 1.2 seconds but only two messages get through, which fits
        // a pause between equal messages that is longer than 0.6 seconds. The cooldown error
        // before them shows nothing.
        for (int i = 0; i < 3; i++)
        {
            fight.Receive(new S2CBattle.SkillError(901, S2CSkillError.eNotTarget));
            fight.Advance(0.6f);
        }
        Assert.Equal(["Say 777 3 2.5 0.5 2", "PromptInfo 12", "ScrollMsgForHost nobody", "ScrollMsgForHost nobody"], fight.World.Calls());
    }

    [Fact]
    public void Ordered_effects_sounds_and_clips_play_in_their_own_units()
    {
        using var fight = new Fight();
        CustomActor toad = fight.Toad(20, 25);
        uint id = toad.globalId;
        fight.Receive(new S2CBattle.PlayEffect(id, 901));
        // An effect whose sponsor is absent is dropped, so two of the three orders for 901 remain.
        fight.Receive(new S2CBattle.TargetEffect(SponsorId: 999, id, 901));
        fight.Receive(new S2CBattle.TargetEffect(Fight.HeroId, id, 901));
        fight.Receive(new S2CBattle.WorldEffect(Fight.HeroId, id, 902, 100, 200, AtTarget: 1, Scale: 250, Alpha: 100, Duration: 100));
        fight.Receive(new S2CBattle.TraceEffect(Fight.HeroId, 0, 903, Speed: 1000, 1000, 0, Scale: 0, Alpha: 0));
        fight.Receive(new S2CBattle.PlaySound(id, 7));
        fight.Receive(new S2CBattle.SelfFightSound(id, 8));
        fight.Advance(0.5f);

        Assert.Equal(2, Fight.Effects(901).Length);
        // The toad's (20, 25) plus the offset (1, 2); the scale 250 becomes 2.5 in the same way.
        AssertNear(new Vector3(21, 0, 27), Fight.Effects(902).Single().Position);
        AssertNear(new Vector3(2.5f), Fight.Effects(902).Single().LocalScale);
        // A speed of 1000 is 10 units a second, so in half a second the effect flies 5 units east
        // of the hero.
        AssertNear(new Vector3(25, 0, 20), Fight.Effects(903).Single().Position);
        Assert.Contains("sound/other/00007.ogg", fight.World.Content.Users.Keys);
        Assert.Contains("sound/skill/00008.wav", fight.World.Content.Users.Keys);

        fight.Receive(new S2CBattle.PlayAction(id, "Jump1", 1000, true, 0, 0, Kind: 8, "", ""));
        Assert.NotEqual("Jump1", toad.currentActionName);
        fight.Receive(new S2CBattle.PlayAction(id, "Jump1", 1000, true, 0, 0, Kind: 9, "", ""));
        Assert.Equal("Jump1", toad.currentActionName);
    }

    [Fact]
    public void Transformations_targets_and_passive_skills_reach_the_player()
    {
        using var fight = new Fight(
            t => t.Content.AddRows("configs/skill/passive_skill.csv", "Id=900;Name=Luck;FrieEffectIcon=Passiveskill2"));
        fight.Receive(new S2CBattle.SyncTarget(Fight.HeroId, 77));
        fight.Receive(new S2CBattle.FirePassiveSkill(900));
        Assert.Equal((77u, "Passiveskill2"), (fight.Hero.remoteTargetId, FloatingTextTests.Tips()));

        fight.Receive(new S2CBattle.ChangeShowWaitCD(Fight.HeroId, 30));
        // A wait of 0 must not wipe out the 30 seconds set just before.
        fight.Receive(new S2CBattle.ChangeShowWaitCD(Fight.HeroId, 0));
        Assert.Equal(GameTime.Now + 30, fight.Hero.nChangeShowWaitCD);
        fight.Receive(new S2CBattle.ChangeShow(Fight.HeroId, SkillTables.Toad, ShowTime: 20, WaitTime: 60, 0, 0));
        fight.Advance(3);
        Assert.True(fight.Hero.bChangeModel);
        // Three of the 20 seconds have passed; the range leaves room for rounding and frame
        // lengths.
        Assert.InRange(fight.Hero.nChangeShowCD - GameTime.Now, 16, 20);
    }

    [Fact]
    public void Lightning_flashes_for_a_moment()
    {
        using var fight = new Fight(t => t.Content.AddRows(
            "configs/line/line.csv",
            "Id=900;AssetBundleName=bolt;AssetName=bolt;sStartAttachPosName=effect1;sEndAttachPosName=effect1;nCount=2"));
        fight.World.Content.AddArchive("bolt", ("bolt.json", """{"components": [{"type": "MeshRenderer"}]}"""));
        fight.Receive(new S2CBattle.ShanDian(fight.Toad(20, 23).globalId, 900, fight.Toad(20, 26).globalId));
        fight.Advance(0.16f);
        Assert.Single(Engine.SceneObject.FindComponents<LightningChain>());
        fight.Advance(0.2f);
        Assert.Empty(Engine.SceneObject.FindComponents<LightningChain>());
    }

    [Fact]
    public void The_special_skill_s_cooldown_is_whole_seconds_and_counts_as_a_cast()
    {
        using var fight = new Fight();
        int casts = 0;
        Managers.Events.AddEventListener(EventName.OnPlayerCastSkill, (_, _) => casts++);
        // 4999 milliseconds are cut to 4 seconds, not rounded to 5.
        fight.Receive(new S2CBattle.SpecialSkillCD(4999));
        Assert.Equal((GameTime.Now + 4, 1), (fight.Hero.SpecialSkillCD, casts));
    }

    [Fact]
    public void The_client_s_packets_have_the_server_s_bytes()
    {
        using var fight = new Fight();
        LogicManager.sceneMemId = 7;
        // Drops what the client sent while the world was set up.
        fight.World.ForgetSent();
        BattleModule.SendNormalAttack(100, 0, 0, 42);
        BattleModule.SendSkillAttack(-99, 0, 0x10203, 2, 42);
        BattleModule.SendBigJump(new Vector3(-1.5f, 9, 1), new Vector3(2, 2.5f, 0.5f), true, 3, 4);
        // Numbers are little-endian, and the third and fourth bytes hold the length of what
        // follows: 0B is 3 + 4 + 4. In the second packet -99 becomes 9D and 0x10203 keeps only its
        // low 16 bits, 0302. In the third, x and z are multiplied by 100, so -1.5 gives -150, but
        // the target's height by 1000, so 2.5 gives 2500; the start's height 9 isn't sent.
        Assert.Equal(
            [
                "03010B00" + "640000" + "2A000000" + "07000000",
                "03020D00" + "9D00030202" + "2A000000" + "07000000",
                "03051D00" + "6AFFFFFF64000000" + "C8000000C409000032000000" + "01" + "0300000004000000",
            ],
            fight.World.SentPackets.Select(Convert.ToHexString));
    }
}
