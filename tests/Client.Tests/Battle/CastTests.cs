/*
 * Plays skills in a simulated fight and checks the whole way of a cast: whether it is allowed,
 * which target it takes, which postures follow, what is sent to the server and when the cooldown
 * begins. Most tests use the tables and slots that Start prepares, and two write their own to
 * control the timing. Each test creates and disposes its own fight. Server messages are fed in
 * through Receive, and time passes only through Advance or frames, so the order of these calls is
 * the scenario.
 */
using System.Numerics;
using Client.Tests.Actors;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Battle;

[Collection("Runtime")]
public class CastTests
{
    private const ushort Combo = 901;
    private const ushort OneKey = 902;
    private const ushort Locking = 903;

    [Fact]
    public void A_cast_plays_at_once_and_tells_the_server_and_the_scripts()
    {
        using Fight fight = Start();
        CustomActor toad = fight.Toad(19, 21);
        SkillEventArgs? cast = null;
        // The listener has to be there before the cast, since the test runs no frame afterwards
        // and the event must come during the call.
        Managers.Events.AddEventListener(EventName.OnPlayerCastSkill, (_, args) => cast = (SkillEventArgs?)args);

        Assert.True(fight.Skills.StartNormalHit());
        Assert.Equal("Attack1", fight.Hero.currentActionName);
        // The direction is sent in hundredths and cut to whole numbers, so a diagonal of 0.707
        // becomes 70.
        Assert.Equal([new(-70, 70, 0, toad.globalId, LogicManager.sceneMemId)], fight.World.Sent<C2SBattle.NormalAttack>());
        Assert.Equal((SkillTables.NormalAttack, toad.globalId), (cast!.skillId, cast.targetId));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void The_first_cast_of_a_fight_waits_for_the_drawn_weapon_and_is_forgotten_with_a_death(bool dies, int casts)
    {
        using Fight fight = Start();
        // Turns on the drawing of the weapon, without which the cast would start at once.
        fight.World.Lua("Export2Lua.OpenToFight(1)");

        // True although nothing is sent yet: the cast is accepted and waits until the ToFight
        // action is over.
        Assert.True(fight.Skills.StartSkillHit(2));
        fight.World.Frames(2);
        Assert.Equal(("ToFight", 0), (fight.Hero.currentActionName, fight.World.Sent<C2SBattle.SkillAttack>().Count));
        if (dies)
        {
            // Death and revival both arrive while the cast is still waiting, so a cast that was
            // merely delayed would show up within the next 3 s.
            fight.Receive(new S2CBattle.Die(Fight.HeroId, 0));
            fight.Receive(new S2CBattle.Reviviscent(Fight.HeroId));
        }
        fight.Advance(3);

        Assert.Equal(casts, fight.World.Sent<C2SBattle.SkillAttack>().Count);
        Assert.True(fight.Skills.StartNormalHit());
        Assert.Single(fight.World.Sent<C2SBattle.NormalAttack>());
    }

    /// <summary>
    /// With 0.3 s between presses each continues the combo, and the third is its last step, so the
    /// cooldown starts. After 0.8 s the window has closed, the second press begins again at step 0,
    /// and no cooldown runs yet.
    /// </summary>
    [Theory]
    [InlineData(0.3f, 3, "0 1 2", true)]
    [InlineData(0.8f, 2, "0 0", false)]
    public void A_combo_goes_on_within_its_window_and_cools_down_after_its_last_step(float pause, int presses, string steps, bool coolsDown)
    {
        using Fight fight = Start();
        for (int i = 0; i < presses; i++)
        {
            fight.Advance(pause);
            Assert.True(fight.Skills.StartSkillHit(1));
        }
        Assert.Equal(steps, string.Join(' ', fight.World.Sent<C2SBattle.SkillAttack>().Select(attack => attack.PostureIndex)));
        Assert.Equal(coolsDown, fight.Skills.IsInSkillCD(Combo));
    }

    [Fact]
    public void An_unfinished_combo_cools_down_after_two_seconds_or_at_another_cast()
    {
        using Fight fight = Start();
        fight.Skills.StartAttack(Combo);
        fight.Advance(1.9f);
        Assert.False(fight.Skills.IsInSkillCD(Combo));
        fight.Advance(0.2f);
        // By now 2.1 s have passed since the cast, and the combo was given up at 2 s, which
        // started its cooldown of 5 s.
        Assert.Equal(SkillError.eCooldown, fight.Skills.StartAttack(Combo));

        fight.Advance(2);
        // The clock stands at 4.1 s and the cooldown would last until about 7 s. Taking off 3000
        // ms moves its end to about 4 s, so the next cast is allowed.
        fight.Receive(new S2CBattle.ChangeCD(Combo, -3000));
        Assert.Equal(SkillError.eOK, fight.Skills.StartAttack(Combo));
        // Another cast ends the open combo, whose 5 s count from this moment. The skill cast here
        // has two postures too, but with OneKeyLaunch=1 its own cooldown starts with the cast.
        fight.Skills.StartAttack(OneKey);
        Assert.Equal(GameTime.Now + 5, fight.Skills.GetCastedSkill(Combo)!.cdEndTime);

        // Its extra cooldown was never synced, and adds nothing.
        Assert.Equal(GameTime.Now + 4, fight.Skills.GetCastedSkill(OneKey)!.cdEndTime);
    }

    [Fact]
    public void A_cast_is_refused_with_its_reason()
    {
        using Fight fight = Start();
        SkillModule skills = fight.Skills;
        Assert.Equal(SkillError.eSkillConfigError, skills.StartAttack(999));
        Assert.False(skills.StartSkillHit(9) || skills.StartJNSkill(true) || skills.StartSkillRush(Vector3.Zero, true));
        // Bit 3 forbids skill group 3, to which Start has assigned only this skill. Combo stays
        // usable for the checks below.
        fight.Receive(new S2CBattle.ForbidSkillMask(Fight.HeroId, 1 << 3));
        Assert.Equal(SkillError.eForbid, skills.StartAttack(OneKey));
        fight.Toad(20, 27);
        Assert.Equal(SkillError.eTargetTooFar, skills.StartAttack(Locking));
        // The states add up and none is taken back, so each refusal below must be reported
        // although the earlier ones are still in force.
        fight.Receive(new S2CBattle.AddBattleState(Fight.HeroId, BattleState.eCanNotSkillMove));
        Assert.Equal(SkillError.eCanNotSkillMove, skills.StartAutoAttack(Combo));
        fight.Receive(new S2CBattle.AddBattleState(Fight.HeroId, BattleState.eCanNotUseSkill));
        Assert.Equal(SkillError.eCanNotUseSkill, skills.StartAttack(Combo));
        Assert.Empty(fight.World.Sent<C2SBattle.SkillAttack>());
    }

    [Fact]
    public void Only_the_normal_attack_falls_back_to_its_first_level()
    {
        using Fight fight = Start();
        // Level 4 has no row for either skill. Combo is refused for it, while the normal attack
        // starts with posture 9000 as at its first level.
        fight.Skills.updateCastedSkill(1, Combo, 4, true);
        fight.Skills.updateCastedSkill(5, SkillTables.NormalAttack, 4, true);
        Assert.Equal(SkillError.eSkillConfigError, fight.Skills.StartAttack(Combo));
        Assert.True(fight.Skills.StartNormalHit());
        Assert.Equal(9000, fight.Hero.battleModule.GetCurrentPosture()!.PostureId);
    }

    [Fact]
    public void Aim_prefers_who_is_ahead_to_who_is_near()
    {
        using Fight fight = Start();
        Vector3 here = fight.Hero.GetPositon();
        fight.Toad(26, 26);
        // The only toad is out of reach, and 0 stands for no target.
        Assert.Equal(0u, fight.Skills.getDirSkillTarget(Combo, here));
        CustomActor behind = fight.Toad(20, 17);
        // A target behind is taken as long as there is none ahead.
        Assert.Equal(behind.globalId, fight.Skills.getDirSkillTarget(Combo, here));
        CustomActor ahead = fight.Toad(22.7f, 27.5f);

        // Recording has to begin before the cast. This skill picks its target like others but then
        // calls the script function and starts no attack, as the last check shows.
        fight.World.Record("CheckSceneBFObject");
        fight.Skills.updateCastedSkill((uint)AdvanceSkillDefine.eBFSkill, Combo, 1, true);
        Assert.True(fight.Skills.StartBFSkill(isAuto: true));
        Assert.Equal((ahead.globalId, "CheckSceneBFObject"), (fight.Hero.GetSkillTargetId(), fight.World.Calls().Single()));
        Assert.False(fight.Hero.battleModule.IsAttacking());
    }

    /// <summary>
    /// The times of 500, 400 and 600 ms add up to starts at 0, 0.5 and 0.9 s and an end at 1.5 s.
    /// The factor multiplies the durations, so 2 makes the skill take twice as long. A break during
    /// the second posture brings the third at once, which still lasts its full 0.6 s.
    /// </summary>
    [Theory]
    [InlineData(1, false, "Attack1@0 Attack2@0.5 Attack3@0.9 end@1.5")]
    [InlineData(2, false, "Attack1@0 Attack2@1 Attack3@1.8 end@3")]
    [InlineData(1, true, "Attack1@0 Attack2@0.5 Attack3@0.5 end@1.1")]
    public void Postures_follow_each_other(float timeScale, bool breaksSecond, string expected)
    {
        using var fight = new Fight(
            t => t.Skill(901).Posture(9010, "Time=500").Posture(9011, "Time=400").Posture(9013, "Time=600;Flag=1"),
            secondsPerFrame: 0.005f);
        CustomActor toad = fight.Toad(20, 23);
        toad.SkillSpeedUp = timeScale;
        fight.Order(toad, 901);
        (float start, List<string> seen) = (GameTime.Now, []);
        // The frame runs in the loop's last clause, so "continue" also moves the clock. Without
        // that, a posture seen before would hold the loop forever.
        for (SkillPostureLevel? last = null; toad.battleModule.IsAttacking(); fight.World.Frames(1))
        {
            if (toad.battleModule.GetCurrentPosture() is not { } posture || posture == last)
                continue;
            seen.Add($"Attack{seen.Count + 1}@{GameTime.Now - start:0.#}");
            // Only the third posture carries Flag=1, and only it lets the actor move.
            Assert.Equal(seen.Count == 3, toad.battleModule.CanMove());
            if (breaksSecond && seen.Count == 2)
                fight.Receive(new S2CBattle.BreakSkill(toad.globalId));
            last = posture;
        }
        Assert.Equal(expected, $"{string.Join(' ', seen)} end@{GameTime.Now - start:0.#}");
    }

    [Fact]
    public void A_first_posture_that_has_lost_its_target_is_skipped()
    {
        // No actor has the id 999, so postures with Flag=2 cannot start. The first skill has
        // nothing else and ends, and the second goes on to posture 9021.
        using var fight = new Fight(t => t
            .Skill(901).Posture(9010, "Time=500;Flag=2", "0 ET 901")
            .Skill(902).Posture(9020, "Time=500;Flag=2", "0 ET 901").Posture(9021, "Time=500;PrepareTime=200;PostureAsSuperBody=1"));
        BattleModule battle = fight.Toad(20, 23).battleModule;
        battle.StartRemoteSkill(901, 1, Vector3.UnitZ, targetId: 999);
        fight.World.Frames(1);
        Assert.False(battle.IsAttacking());

        battle.StartRemoteSkill(902, 1, Vector3.UnitZ, targetId: 999);
        fight.World.Frames(1);
        Assert.Equal((9021, true, true), (battle.GetCurrentPosture()!.PostureId, battle.IsRigidBody(), battle.IsSuperBody()));
        // 0.3 s is past the PrepareTime of 200 ms, which ends the rigid body, but within the 500
        // ms of the posture, for which the super body holds.
        fight.Advance(0.3f);
        Assert.Equal((false, true), (battle.IsRigidBody(), battle.IsSuperBody()));
        // The effect belongs to the skipped postures and must not appear.
        Assert.Empty(Fight.Effects(901));
    }

    [Fact]
    public void The_skill_bar_shows_one_set_of_buttons_and_gives_old_icons_back()
    {
        using Fight fight = Start();
        SceneObject panel = Managers.Game.GetPrefabObject("UI/Builds/Common", "BattlePanel")!;
        var bar = new ActorSkill();
        bar.Init(fight.Hero, panel.Transform);
        Transform Button(int slot) => panel.FindChild($"oSkillPanel/oSkillMain/oImgSill{slot}")!.Transform;
        // Lists the skill icons that are still in use. A count above zero means that somebody has
        // not given the icon back.
        IEnumerable<string> Icons() => fight.World.Content.Users
            .Where(use => use.Value > 0 && use.Key.StartsWith("icons/skill/9", StringComparison.Ordinal))
            .Select(use => use.Key);

        bar.UpdateSkillIcon(1, Combo);
        fight.World.Settle();
        // Two changes without settling in between: the icon asked for first may arrive late, and
        // must neither be shown nor stay in use.
        bar.UpdateSkillIcon(1, Locking);
        bar.UpdateSkillIcon(1, OneKey);
        fight.World.Settle();
        Assert.Equal(["icons/skill/902.png"], Icons());
        bar.UpdateSkillIcon(1, 0);
        Assert.Empty(Icons());

        bar.UpdateSkillIcon(8, Combo);
        bar.UpdateFightReadyInfo(3, Combo);
        bar.UpdateFightReadyInfo(6, Combo);
        bar.UpdateSkillIcon(0, Combo);
        // Buttons are hidden by their place and not by being inactive. Slot 8 has a skill but
        // belongs to the set for the transformed state, so it appears only after the switch below,
        // when slot 3 goes. Slot 9 was never filled and stays hidden.
        Assert.Equal((true, false, false), (Button(3).IsValidLocalPos(), Button(6).IsValidLocalPos(), Button(8).IsValidLocalPos()));
        Assert.True(Button(3).Find("oLock3")!.SceneObject.IsActive);
        bar.SetShowState(isTransformed: true);
        Assert.Equal((false, true, false), (Button(3).IsValidLocalPos(), Button(8).IsValidLocalPos(), Button(9).IsValidLocalPos()));
    }

    /// <summary>
    /// Prepares the tables before the fight exists, and then gives the hero the skills in slots 1
    /// and 2, which StartSkillHit addresses by number. Locking has no slot and can only be started
    /// by its id. Times and cooldowns are in milliseconds.
    /// </summary>
    private static Fight Start()
    {
        var fight = new Fight(t => t
            .Skill(SkillTables.NormalAttack, "OneKeyLaunch=0").Posture(9000, "Time=500").Posture(9001, "Time=500")
            .Skill(Combo, "Icon=901", "CD=5000").Posture(9010, "Time=500").Posture(9011, "Time=500").Posture(9012, "Time=500")
            .Skill(OneKey, "Icon=902;OneKeyLaunch=1", "CD=4000;CDExt=1").Posture(9020, "Time=500").Posture(9021, "Time=500")
            .Skill(Locking, "Icon=903").Posture(9030, "Time=500;Flag=2")
            .Content.AddRows("configs/skill/skill_group.csv", $"GroupType=3;SkillId={OneKey}"));
        fight.Skills.updateCastedSkill(1, Combo, 1, true);
        fight.Skills.updateCastedSkill(2, OneKey, 1, true);
        return fight;
    }
}
