/*
 * Plays skill timelines, written as short text rows, and checks what they leave in the scene. A
 * test gives its rows to a Fight, adds toads around the hero, who starts at (20, 20), orders a
 * cast and advances simulated time before it counts effects by id, hidden or shown objects by
 * name, or the chains and bullets of a battleModule. Two tests skip the rows and call FightHandle
 * directly. Times in rows are milliseconds while Advance takes seconds, so a check at 0.4 comes
 * before a row at 500.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Battle;

/// <summary>
/// xUnit runs the tests of one collection one after another. These need that, because they share
/// static state such as Managers, ActorMgr and Camera.Main.
/// </summary>
[Collection("Runtime")]
public class TimelineTests
{
    /// <summary>
    /// The toads that have to be hit through this range stand at most 4 units from the hero, so a
    /// new test should keep them well inside the 8.
    /// </summary>
    private const string AllAround = "RangeType=2;RangeValue3=8;Filter=49";
    /// <summary>
    /// Unlike the range above, this one is measured from the bullet, so whom it finds changes while
    /// the bullet flies.
    /// </summary>
    private const string AroundBullet = "RangeType=2;RangeValue3=1;TargetCenter=2;Filter=49";

    /// <summary>
    /// Where an effect belongs follows from its row: ES 901 lands 1 unit east of the hero, EW 902
    /// lands 1 unit north of the toad at (24, 20), and ST 904 lies at (22, 20), halfway between the
    /// two.
    /// </summary>
    [Fact]
    public void Effects_and_sounds_play_where_their_rows_say()
    {
        using var fight = new Fight(t => t.Simple(
            901, "0 ES 901 1 0 2 1 1", "0 EW 902 0 1 1 3 1 1", "0 te 4 903 0 -8 0 0.05 0", "0 te 4 903 0 8 1 1 0", "0 AS 5 0 0 0",
            $"0 TP | {AllAround}", "0 ST 4 904 0 0", "0 EE", "0 AT 6", "0 TE"));
        CustomActor toad = fight.Toad(24, 20);
        fight.Order(fight.Hero, 901, toad);
        fight.Advance(0.5f);

        (Transform self, Transform world) = (Fight.Effects(901).Single(), Fight.Effects(902).Single());
        AssertNear(new Vector3(21, 0, 20), self.Position);
        AssertNear(new Vector3(24, 0, 21), world.Position);
        // Two te rows name effect 903, but Single() throws unless exactly one object is there
        // after half a second.
        Assert.Equal((2, 3, 1), (self.LocalScale.X, world.LocalScale.X, Fight.Effects(903).Single().LocalScale.X));
        // Effects 903 and 904 get the wide tolerance of 0.2, where the two resting effects above
        // must match to a thousandth.
        AssertNear(new Vector3(20, 0, 18), Fight.Effects(903).Single().Position, 0.2f);
        AssertNear(new Vector3(22, 0, 20), Fight.Effects(904).Single().Position, 0.2f);
        // Content.Users has the loaded paths as its keys, so a count of 2 proves that both the AS
        // row and the AT row asked for their sound.
        Assert.Equal(2, fight.World.Content.Users.Keys.Count(path => path is "sound/skill/00005.wav" or "sound/skill/00006.wav"));
    }

    /// <summary>
    /// The hit effect 901 belongs to the posture and shows as soon as the toad is found in range.
    /// Effect 902 follows the TL CR row, and since the test delivers no message about the outcome
    /// of the hit, it has to stay away.
    /// </summary>
    [Fact]
    public void A_group_that_asks_for_the_outcome_of_a_hit_shows_the_hit_and_nothing_more()
    {
        using var fight = new Fight(t => t.Skill(901).Posture(
            9010, "Time=500;HitEffectId=901", $"0 TP | {AllAround}", "0 TL CR 1", "0 ET 902", "0 TE"));
        fight.Toad(20, 22);
        fight.Order(fight.Hero, 901);
        fight.Advance(0.5f);

        Assert.Equal((1, 0), (Fight.Effects(901).Length, Fight.Effects(902).Length));
    }

    /// <summary>
    /// The toad stands west of the hero, so turning to it gives -1. Without that flag the 90
    /// degrees count, and they turn him from north to east, which gives 1.
    /// </summary>
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, -1)]
    public void A_turn_goes_by_its_degrees_or_to_the_target(bool facesTarget, float east)
    {
        using var fight = new Fight();
        var turn = new SkillTimePoint
        {
            actionType = (uint)SkillActionType.SelfRotate,
            value1 = new() { n = { f = 90 } },
            value3 = new() { b = facesTarget },
        };

        // The time point goes straight to the handler, so neither the reading of rows nor the
        // timing of a cast has a part in the result.
        FightHandle.TakeSkillTimePointEffect(new SkillContext { EIP = turn }, fight.Hero, fight.Toad(17, 20));

        AssertNear(new Vector3(east, 0, 0), fight.Hero.GetDir());
    }

    [Fact]
    public void A_posture_s_hit_sound_counts_as_a_hurt_sound()
    {
        using var fight = new Fight();
        var cast = new SkillContext { ShareContext = new PostureSkillShareContext { nTargetHitVoiceId = 5 } };
        // The count is compared with its value before the loop, because sounds that already play
        // would otherwise be added to the result.
        int before = Managers.Sound.GetCurrentPlayCount();

        // Two hits more than the limit show that the limit holds: with a limit of n, n + 2 hits
        // may add only n sounds.
        for (int hit = 0; hit < Managers.Sound.nMaxPlayHurtCount + 2; hit++)
            FightHandle.TakSkillTimePointEffectExt(cast, fight.Hero);

        Assert.Equal(Managers.Sound.nMaxPlayHurtCount, Managers.Sound.GetCurrentPlayCount() - before);
    }

    /// <summary>
    /// Before the sync one target is hit and both conditions are closed. Afterwards the synced 2700
    /// raises the targets from 1 to 3 and the TF branch opens, while LC 0 stays closed and keeps
    /// effect 903 away.
    /// </summary>
    [Fact]
    public void Synced_values_add_targets_and_unlock_talents()
    {
        using var fight = new Fight(t => t.Skill(901).Posture(
            9010, "Time=500;HitEffectId=901", $"0 TP | {AllAround};EffectCount=1;EffectCountExt=1", "0 TE",
            "0 IF TF 0", "0 ET 902", "0 ED", "0 IF LC 0", "0 ET 903", "0 ED"));
        // Four toads are in range so that the 3 hits of the second cast come from the synced limit
        // and not from a lack of targets.
        for (int i = 0; i < 4; i++)
            fight.Toad(18 + i, 23);
        (int, int, int) Cast()
        {
            // The wait comes before the order, so that the effects of the previous cast are gone
            // when this one is counted and the skill can be cast again.
            fight.Advance(8);
            fight.Order(fight.Hero, 901);
            fight.Advance(0.5f);
            return (Fight.Effects(901).Length, Fight.Effects(902).Length, Fight.Effects(903).Length);
        }

        Assert.Equal((1, 0, 0), Cast());
        fight.Receive(new S2C.ValueSync(Fight.HeroId, 1, [new(0, 1000)]));
        fight.Receive(new S2C.SkillValueSync(Fight.HeroId, [(901, [2700])]));
        Assert.Equal((3, 1, 0), Cast());
    }

    /// <summary>
    /// Both actors cast the same rows on their own. The lock at 100 ms ends the toad's cast, so its
    /// row at 500 ms is not reached, while the hero's chain runs on and shows the one effect 901 at
    /// his feet.
    /// </summary>
    [Fact]
    public void A_lock_breaks_and_staggers_a_monster_but_only_holds_the_local_player()
    {
        using var fight = new Fight(t => t.Simple(901, "100 OT 1500 0 1 1", "500 ET 901"));
        CustomActor toad = fight.Toad(20, 23);
        fight.Order(toad, 901);
        fight.Order(fight.Hero, 901);
        fight.Advance(0.8f);
        Assert.Equal(CustomActor.ActionType.Hurt, toad.currentAction);
        // The broken toad is held in place but may already attack again, which tells a lock from a
        // ban on attacking.
        Assert.Equal((false, true), (toad.battleModule.CanMove(), toad.battleModule.CanAttack()));
        Assert.True(fight.Hero.battleModule.IsAttacking() && fight.Hero.battleModule.GetState(BattleState.eCanNotMove));
        AssertNear(fight.Hero.GetPositon(), Fight.Effects(901).Single().Position);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_the_local_player_s_skills_shake_the_camera(bool isLocal)
    {
        using var fight = new Fight(t => t.Simple(901, "0 SC 0.5 1 0"));
        CustomActor toad = fight.Toad(20, 23);
        // Two seconds let the camera come to rest before its position is taken as the reference;
        // otherwise its own movement would count as shaking.
        fight.Advance(2);
        (Vector3 rest, float swing) = (Camera.Main!.Transform.Position, 0);
        // The largest distance of all steps is kept, because the camera can be back at rest by the
        // time the test looks.
        fight.World.Stepped += () => swing = Math.Max(swing, Vector3.Distance(rest, Camera.Main!.Transform.Position));
        fight.Order(isLocal ? fight.Hero : toad, 901);
        fight.Advance(0.5f);
        Assert.Equal(isLocal, swing > 0.05f);
    }

    [Fact]
    public void The_cast_bar_shows_for_its_time()
    {
        using var fight = new Fight(t => t.Simple(901, "0 CP 0 500"));
        // A bar can still be listed after it was moved to an invalid place, so only bars with
        // valid world and local positions count as visible.
        int Bars() => Fight.Shown("oCastProgress").Count(bar => bar.IsValidPos() && bar.IsValidLocalPos());
        fight.Order(fight.Hero, 901);
        fight.Advance(0.4f);
        Assert.Equal(1, Bars());
        fight.Advance(0.3f);
        Assert.Equal(0, Bars());
    }

    /// <summary>
    /// The row allows 3 units and keeps 1.5 from the target. Without a target he gets from 20 to
    /// 23; a target at 22 stops him at 20.5; one at 21 would ask for 19.5, which is behind him, so
    /// he stays at 20. A targetZ of 0 means that there is no target.
    /// </summary>
    [Theory]
    [InlineData(0, false, 20, 23)]
    [InlineData(22, false, 20, 20.5f)]
    [InlineData(21, false, 20, 20)]
    [InlineData(0, true, 20.5f, 21.5f)]
    public void A_dash_stops_before_its_target_and_before_walls(float targetZ, bool hasWall, float x, float z)
    {
        // The drawing starts in the north, so row 17 of 40 blocks the cells from z = 22 to 23. The
        // dash therefore ends at the middle of the last free cell, (20.5, 21.5).
        string ground = ". 0 free\n# 0 blocked\n\n"
            + string.Join('\n', Enumerable.Range(0, 40).Select(row => new string(hasWall && row == 17 ? '#' : '.', 40)));
        using var fight = new Fight(t => t.Simple(901, "0 SM 3 10 1.5"), ground);
        fight.Order(fight.Hero, 901, targetZ == 0 ? null : fight.Toad(20, targetZ));
        fight.Advance(0.6f);
        AssertNear(new Vector3(x, 0, z), fight.Hero.GetPositon());
    }

    /// <summary>
    /// The expected bounds are the shape plus an edge of 0.05 on each side. The first rectangle, 2
    /// wide and 6 long, starts at the toad (20, 23) and so reaches from 18.95 to 21.05 and from
    /// 22.95 to 29.05. A radius of -3 leaves only the edge, here around the hero, and a fan of 400
    /// degrees covers no more than a full circle.
    /// </summary>
    [Theory]
    [InlineData("WR 1 0 0 0 0 6 2", 18.95f, 22.95f, 21.05f, 29.05f)]
    [InlineData("WR 1 0 0 1 90 6 2", 19.95f, 22.95f, 26.05f, 25.05f)]
    [InlineData("WC 1 0 1 0 2", 18.95f, 20.95f, 23.05f, 25.05f)]
    [InlineData("WC 1 1 0 0 -3", 19.95f, 19.95f, 20.05f, 20.05f)]
    [InlineData("WF 1 0 0 0 0 4 180", 15.95f, 22.95f, 24.05f, 27.05f)]
    [InlineData("WF 1 0 0 0 0 4 400", 15.95f, 18.95f, 24.05f, 27.05f)]
    public void A_warning_covers_its_ground_outlasts_a_break_and_frees_its_mesh(
        string row, float west, float south, float east, float north)
    {
        using var fight = new Fight(t => t.Simple(901, $"0 TP | {AllAround}", $"0 {row}", "0 TE"));
        CustomActor toad = fight.Toad(20, 23);
        fight.Order(toad, 901, fight.Hero);
        // One frame lets the chain start and lay the warning, so that BreakPosture then hits a
        // cast that is already running.
        fight.World.Frames(1);
        toad.battleModule.BreakPosture();
        fight.Advance(0.9f);

        MeshRenderer area = Fight.Shown("skill_warn").Single().GetComponent<MeshRenderer>()!;
        (Mesh mesh, Material material) = (area.Mesh!, area.SharedMaterial!);
        // The mesh is in local coordinates, so its points are moved into the world before they are
        // compared with the expected ground.
        Vector3[] points = [.. mesh.Positions.Select(area.Transform.TransformPoint)];
        AssertNear(new Vector3(west, 0.05f, south), points.Aggregate(Vector3.Min));
        // Lowest and highest corner are both expected at y = 0.05, which also proves that the area
        // is flat.
        AssertNear(new Vector3(east, 0.05f, north), points.Aggregate(Vector3.Max));
        // The order of the corners decides which side of a triangle is visible, and the cross
        // product points up if it is seen from above. The small slack below zero lets triangles
        // without area pass, as the collapsed circle may have them.
        foreach (int[] t in mesh.SubMeshes[0].Chunk(3))
            Assert.True(Vector3.Cross(points[t[1]] - points[t[0]], points[t[2]] - points[t[0]]).Y > -0.01f, "A triangle faces down");

        // The warning lasts one second from its row on: it is there after 0.9 and gone after 1.1.
        // Mesh and material are asked through the references taken before, because nothing in the
        // scene leads to them any more.
        fight.Advance(0.2f);
        Assert.True(area.IsDestroyed && mesh.IsDestroyed && material.IsDestroyed);
    }

    /// <summary>
    /// With 0.21 seconds between two images, the ones from 0 and 0.21 exist at 0.35, and a third
    /// would follow at 0.42. The lowest alpha belongs to the image that has faded furthest.
    /// </summary>
    [Fact]
    public void After_images_fade_and_leave_nothing()
    {
        using var fight = new Fight(t => t.Simple(901, "0 MG 0.5 0.21"));
        CustomActor toad = fight.Toad(20, 23);
        fight.Order(toad, 901);
        fight.Advance(0.35f);
        MeshRenderer[] images = [.. Fight.Shown("ghost").Select(ghost => ghost.GetComponent<MeshRenderer>()!)];
        Assert.Equal(2, images.Length);
        Assert.InRange(images.Min(image => image.SharedMaterial!.Color.A), 0.3f, 0.6f);
        Assert.InRange(Vector3.Distance(images[0].Bounds.Center, toad.GetPositon()), 0, 1.5f);

        fight.Advance(1);
        Assert.Empty(Fight.Shown("ghost"));
        // Besides the images, the component that produced them has to leave the model, or it would
        // stay behind after each cast.
        Assert.Null(toad.model!.GetComponent<SkillModelGhost>());
        Assert.True(images[0].Mesh!.IsDestroyed && images[0].SharedMaterial!.IsDestroyed);
    }

    /// <summary>
    /// Speed 10 for 500 ms gives 5 units, north at 0 degrees and east at 90. Speed 0 with
    /// acceleration 20 ends at 9.33 instead of the 10 of the exact formula, which fits a path
    /// summed up in steps. The last bullet could fly 270 units but ends where the ground does.
    /// </summary>
    [Theory]
    [InlineData("500 0 10 0", 20, 25)]
    [InlineData("500 90 10 0", 25, 20)]
    [InlineData("1000 0 0 20", 20, 29.33f)]
    [InlineData("9000 180 30 0", 20, -0.5f)]
    public void A_bullet_flies_for_its_time_or_to_the_ground_s_edge_even_without_its_effect(string flight, float x, float z)
    {
        using var fight = new Fight(t => t.Simple(901, $"0 BS BT 0 {flight} 1 901 0 | {AroundBullet}", "0 BE"));
        // The effect's file is held back while the bullet flies, so its path and its end must not
        // depend on a loaded effect.
        fight.World.Content.Holds = path => path.Contains("fx901", StringComparison.Ordinal);
        fight.Order(fight.Hero, 901);
        fight.World.Frames(1);
        Bullet bullet = fight.Hero.battleModule.bullets.Single();
        fight.World.Until(() => bullet.isFinish);
        // At the edge z may be anywhere from about -1 to 0, because a bullet at speed 30 crosses
        // it in the middle of a step.
        AssertNear(new Vector3(x, 1, z), bullet.curPos, z < 0 ? 0.51f : 0.05f);

        // The effect arrives only now, after its bullet has finished, and must not appear in the
        // scene any more.
        fight.World.Content.ReleaseAll();
        fight.World.Settle();
        Assert.Empty(Fight.Effects(901));
    }

    /// <summary>
    /// After 0.4 seconds at speed 10 the bullet is at z = 24. The two toads at z = 26 are then hit
    /// together and end it before it gets to the third at 29. Their row at 1000 ms still plays
    /// later, although the bullet is gone.
    /// </summary>
    [Fact]
    public void An_exploding_bullet_ends_at_the_first_targets_whose_chains_run_on()
    {
        using var fight = new Fight(t => t.Simple(901, $"0 BS BT 1 2000 0 10 0 1 901 902 | {AroundBullet}", "1000 ET 903", "0 BE"));
        fight.Toad(19.5f, 26);
        fight.Toad(20.5f, 26);
        fight.Toad(20, 29);
        fight.Order(fight.Hero, 901);
        fight.Advance(0.4f);
        AssertNear(new Vector3(20, 1, 24), Fight.Effects(901).Single().Position);
        fight.Advance(0.5f);
        Assert.Equal((0, 2, 0), (Fight.Effects(901).Length, Fight.Effects(902).Length, Fight.Effects(903).Length));
        fight.Advance(0.5f);
        Assert.Equal((2, 0), (Fight.Effects(903).Length, fight.Hero.battleModule.bullets.Count));
    }

    /// <summary>
    /// A cast may end through death, removal or a change of scene. In each case chains, bullets,
    /// warnings and effects have to go at once, without another frame, and nothing may keep the
    /// next cast from starting.
    /// </summary>
    [Theory]
    [InlineData("caster dies")]
    [InlineData("caster goes")]
    [InlineData("scene changes")]
    public void A_cast_that_is_cut_off_leaves_nothing_and_the_next_one_plays(string how)
    {
        using Fight fight = BusyFight();
        CustomActor toad = fight.Toad(20, 17), caster = how == "caster goes" ? toad : fight.Hero;
        // The module is kept in a variable, so that its state can still be read after its actor
        // has been removed.
        BattleModule battle = caster.battleModule;
        fight.Order(caster, 901, caster == toad ? fight.Hero : toad);
        fight.Advance(0.4f);
        // This makes sure that there is something to tidy up; without it the empty results below
        // would prove nothing.
        Assert.Equal((1, 1, 1), (battle.bullets.Count, Fight.Shown("skill_warn").Length, Fight.Effects(901).Length));

        // The scene switch names the same scene as old and new, so even a return to the same scene
        // has to end the cast.
        if (how == "caster dies")
            fight.Receive(new S2CBattle.Die(caster.globalId, 0));
        else if (how == "caster goes")
            ActorMgr.RemoveActor(caster.globalId, true);
        else
            Managers.Events.FireEvent(EventName.OnSwitchScene, this, new SceneEventArgs(TestWorld.SceneId, TestWorld.SceneId, 20, 20));
        Assert.Equal((0, 0, false), (battle.skillRunner.RunningChains, battle.bullets.Count, battle.IsAttacking()));
        Assert.Empty(Fight.Shown("skill_warn").Concat(Fight.Effects(901)));
        // Together with the first 0.4 seconds this goes past the row at 1000 ms, which would show
        // effect 902 if a chain had survived.
        fight.Advance(1.2f);
        Assert.Empty(Fight.Effects(902));

        fight.Receive(new S2CBattle.Reviviscent(caster.globalId));
        if (how == "scene changes")
            fight.World.SpawnHero();
        caster = how == "caster goes" ? fight.Toad(20, 17) : caster;
        fight.Order(caster, 901);
        fight.Advance(0.4f);
        Assert.Single(caster.battleModule.bullets);
    }

    /// <summary>
    /// Losing the target ends only the rows that concern it: effect 902 at 1000 ms stays away, but
    /// the hero's own cast runs to its end. After 2.9 seconds even the row at 2000 ms is past, so
    /// no chain may be left and he can attack again.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_target_that_dies_or_goes_gets_no_more_of_the_cast(bool dies)
    {
        using Fight fight = BusyFight();
        CustomActor toad = fight.Toad(20, 17);
        fight.Order(fight.Hero, 901, toad);
        fight.Advance(0.4f);
        if (dies)
            fight.Receive(new S2CBattle.Die(toad.globalId, 0));
        else
            ActorMgr.RemoveActor(toad.globalId, true);
        fight.Advance(1);
        Assert.Empty(Fight.Effects(902));
        fight.Advance(1.5f);
        Assert.Equal((0, true), (fight.Hero.battleModule.skillRunner.RunningChains, fight.Hero.battleModule.CanAttack()));
    }

    [Fact]
    public void A_warm_fight_leaves_no_garbage()
    {
        using var fight = new Fight(t => t.Skill(901).Posture(
            9010, "Time=500;HitEffectId=901", "0 AS 1 0 0 0", "0 ES 902 0 0 1 1 1", "0 EW 902 0 1 0 1 1 1",
            $"0 TP | {AllAround};Repeat=1;Interval=200", "100 ET 903", "100 AT 2", "100 SC 0.1 0.1 0", "0 TE",
            $"0 BS BT 1 600 0 10 0 1 904 901 | {AroundBullet}", "0 ET 903", "0 BE"));
        CustomActor toad = fight.Toad(20, 24);
        // Only this thread's allocations are counted. The message is created inside the measured
        // span, so it may cost no heap memory either.
        long Round()
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            fight.Order(fight.Hero, 901, toad);
            fight.Receive(new S2CBattle.Struck(toad.globalId, Fight.HeroId, 900, 1000, 10, false, 0, false));
            fight.Advance(2);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }

        // The first rounds may allocate, as pools and caches fill and methods are compiled; only
        // the seventh has to come out at 0 bytes.
        for (int i = 0; i < 6; i++)
            Round();
        Assert.Equal(0, Round());
    }

    [Fact]
    public void Every_skill_of_the_demo_plays_to_its_end()
    {
        using var fight = new Fight(
            t => t.Content.AddArchive("Props/Art/Fx/Character/Skill/Animation", ("sc00001.clip.json", """{"length": 1, "tracks": []}""")));
        CustomActor toad = fight.Toad(20, 23);
        // Skills below 300 are cast by the hero and the others by the toad. All share one fight,
        // so a skill that left its caster busy would also spoil the next, and the skill's name in
        // the asserts tells which one failed.
        foreach (Skill skill in DataManager.GetCSVLoader("configs/skill/skill.csv", cache: false)!.Read<Skill>())
        {
            (CustomActor caster, CustomActor target) = skill.Id < 300 ? (fight.Hero, toad) : (toad, (CustomActor)fight.Hero);
            fight.Order(caster, skill.Id, target);
            Assert.True(caster.battleModule.IsAttacking(), skill.Name);
            fight.Advance(4);
            Assert.True(caster.battleModule.CanAttack() && caster.battleModule.skillRunner.RunningChains == 0, skill.Name);
        }
    }

    /// <summary>
    /// Provides a cast with something open in each respect: a warning of 5 seconds, a slow bullet
    /// that flies sideways past the toad, and late rows at 1000 and 2000 ms. A test that cuts it
    /// off at 0.4 seconds therefore catches all of them running.
    /// </summary>
    private static Fight BusyFight() => new(t => t.Skill(901)
        .Posture(
            9010, "Time=1200", "0 WC 5 0 0 0 2", $"0 BS BT 0 2000 90 1 0 1 901 0 | {AroundBullet}", "0 BE",
            $"0 TP | {AllAround}", "0 ST 1 0 0 0", "2000 ET 903", "0 EE", "1000 ET 902", "0 TE")
        .Posture(9011, "Time=500"));
}
