/*
 * Checks casts, blows, drops, the boss and its brood, falling, duels and the fairground's tricks
 * in a world that the tests tick by hand. Bots act as the players; the tests then compare the
 * messages they were sent with the state of the actors themselves. WorldTest supplies World, Data,
 * Enter and Nearest. Time passes only in ticks, so blows can be placed to hundredths of a second,
 * and an exact wait is part of what a test claims. Fight and Blows at the end carry the longer
 * fights and the counting.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Corelay.Demo.Server;
using Corelay.Formats;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Server.World;

public class FightTests : WorldTest
{
    /// <summary>
    /// The first two are kinds of monsters, the others skills. They have to agree with the world's
    /// data.
    /// </summary>
    private const int GreatToad = 103, Brood = 104, Dart = 202, Firefly = 203, Whirl = 204, LanternRain = 205, GreatDart = 211;

    [Theory]
    [InlineData(Whirl, 0.2, 0.6, 1.0, 1.4)]
    [InlineData(LanternRain, 1.45)]
    [InlineData(Dart, 0.25)]
    public void A_skill_hits_at_the_moments_of_its_time_line(int skill, params double[] moments)
    {
        Bot ann = Enter("F2");
        Monster straw = Nearest(ann, Monster.StrawMan);
        ann.Cast(skill, straw);
        // Casting doesn't tick the world, so this is still the moment of the cast.
        double began = World.Now;
        List<double> seen = [];
        while (World.Now < began + 2)
        {
            // Forgetting before each tick makes any blow found belong to that one hundredth of a
            // second.
            ann.Forget();
            ann.Wait(0.01);
            if (Blows(ann, straw) > 0)
                seen.Add(World.Now - began);
        }
        // The lists must be equally long and agree pair by pair within 0.02, so 0.26 passes for
        // 0.25, while a missing or additional hit fails.
        Assert.Equal(moments, seen, (a, b) => Math.Abs(a - b) < 0.02);
    }

    [Theory]
    [InlineData("9", 1)]
    [InlineData("11", 3)]
    public void A_bullet_takes_its_time_and_the_talent_makes_three(string station, int bullets)
    {
        Bot ann = Enter(station);
        // The station decides whether he has the talent; the fair is visited for its straw man.
        ann.Call(new ToServer.VisitFair(true));
        ann.Wait(0.1);
        Monster straw = Nearest(ann, Monster.StrawMan);
        ann.Cast(Firefly, straw);
        ann.Wait(0.3);
        // After 0.3 seconds the bullet is still on its way; after 1.3 all of them must have
        // struck.
        Assert.Equal(0, Blows(ann, straw));
        ann.Wait(1);
        Assert.Equal(bullets, Blows(ann, straw));
    }

    [Fact]
    public void Casts_that_he_may_not_make_are_refused()
    {
        Bot ann = Enter("12"), bob = Enter("8", "Bob");
        // None of these three is his to cast at station 8, and an id such as 9999 has to be
        // refused just like the others.
        bob.Cast(Dart, null);
        bob.Cast(311, null);
        bob.Cast(9999, null);
        Assert.Equal(3, bob.Got<S2CBattle.SkillError>().Count(error => error.Error == S2CSkillError.eCanNotUseSkill));

        ann.Cast(Whirl, null);
        ann.Cast(Whirl, null);
        ann.Cast(Firefly, Nearest(ann, Monster.SmallToad));
        ann.Cast(GreatDart, null);
        // The change of form swaps what he may cast: GreatDart is refused before it and Dart after
        // it.
        ann.Send(new C2SBattle.ChangeShow(Monster.Warden));
        ann.Cast(Dart, null);
        ann.Cast(GreatDart, null);
        // Six casts, four errors: the first Whirl and the last GreatDart pass and leave no entry,
        // and the order of the errors is checked too.
        Assert.Equal(
            [(Whirl, S2CSkillError.eCDNotReady), (Firefly, S2CSkillError.eNotTarget), (GreatDart, S2CSkillError.eCanNotUseSkill),
                (Dart, S2CSkillError.eCanNotUseSkill)],
            ann.Got<S2CBattle.SkillError>().Select(error => ((int)error.SkillId, error.Error)));
    }

    [Fact]
    public void The_straw_man_forgets_who_has_struck_it_and_left()
    {
        WeakReference visitor = StrikeAndLeave();
        // Gives the straw man a minute of world time to let go of its visitor.
        World.Tick(60);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        // The second collection takes what the finalizers of the first were still holding.
        GC.Collect();
        Assert.False(visitor.IsAlive);

        // Kept out of line so that no local or register of the test method still holds the bot or
        // the hero when the collector runs.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference StrikeAndLeave()
        {
            Bot ann = Enter("F2");
            Nearest(ann, Monster.StrawMan).OnHurt(ann.Hero);
            var hero = new WeakReference(ann.Hero);
            World.Players.Drop(ann);
            return hero;
        }
    }

    [Fact]
    public void Who_has_hit_before_and_after_a_reconnect_is_told_of_the_kill_once()
    {
        Bot before = Enter("8");
        Monster toad = Nearest(before, Monster.SmallToad);
        toad.OnHurt(before.Hero);
        // The same name enters again without a drop, so the toad's record of the first hit names a
        // hero object that has been replaced.
        Bot after = Enter();
        toad.Fall(after.Hero);
        // Both heroes share one character; counting by hero object would give 2.
        Assert.Equal(1, after.Told<ToClient.Step>().Last().Done);
    }

    [Fact]
    public void A_kill_counts_for_all_who_hit_each_has_his_own_drop_and_the_toad_returns()
    {
        Bot ann = Enter("8"), bob = Enter("8", "Bob"), cyd = Enter("8", "Cyd");
        Monster toad = Nearest(ann, Monster.SmallToad);
        ann.WalkTo(toad.Position, before: 2);
        bob.WalkTo(toad.Position, before: 2);
        ann.Until(() => toad.IsDead, meanwhile: () =>
        {
            ann.Slash(toad);
            bob.Slash(toad);
            ann.Wait(0.4);
        });

        Assert.All([ann, bob], bot => Assert.True(bot.Hero.Character.Done > 0));
        Assert.Equal(0, cyd.Hero.Character.Done);
        // A cast is told to the others who see it but not to the caster, whose own client shows it
        // already.
        Assert.Contains(cyd.Got<S2CBattle.LaunchPostureTarget>(), cast => cast.ActorId == ann.Hero.Id);
        Assert.DoesNotContain(ann.Got<S2CBattle.LaunchPostureTarget>(), cast => cast.ActorId == ann.Hero.Id);

        // What she sees around her is her own drop. Bob names its id and gains nothing, and her
        // second try for the same drop adds nothing to the first.
        Drop drop = ann.Around.OfType<Drop>().First();
        bob.Call(new ToServer.PickUp(drop.Id));
        ann.Call(new ToServer.PickUp(drop.Id));
        ann.Call(new ToServer.PickUp(drop.Id));
        Assert.Empty(bob.Told<ToClient.Gained>());
        Assert.Single(ann.Told<ToClient.Gained>());

        ann.Wait(9);
        // The place stays empty for 9 seconds and is filled within the next 1.2. Comparing Home
        // finds the toad even if another object takes its place.
        Assert.DoesNotContain(ann.Around.OfType<Monster>(), monster => monster.Home == toad.Home);
        ann.Wait(1.2);
        Assert.Contains(ann.Around.OfType<Monster>(), monster => monster.Home == toad.Home);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Walking_aside_is_enough_to_leave_each_red_area(bool walks)
    {
        Bot ann = Enter("12");
        Monster boss = Nearest(ann, GreatToad);
        for (int move = 0; move < 3; move++)
        {
            ann.Forget();
            // Forget has emptied the messages, so this waits for the beginning of a new move and
            // not for the last one.
            ann.Until(() => ann.Got<S2CBattle.LaunchPostureTarget>().Exists(cast => cast.ActorId == boss.Id));
            double began = World.Now;
            ann.Wait(0.3);
            if (walks)
            {
                Vector2 away = Vector2.Normalize(ann.Hero.Position - boss.Position);
                // Swapping the parts and negating one turns the direction by a right angle, so he
                // leaves sideways. With away at (0, -1) the step is (-5.5, 0) for X above 15 and
                // (5.5, 0) otherwise, back across the middle line and not towards the edge.
                ann.WalkTo(ann.Hero.Position + (new Vector2(away.Y, -away.X) * (ann.Hero.Position.X > 15 ? 5.5f : -5.5f)));
            }
            // Counted from the beginning of the move, so both cases are judged after 2.3 seconds
            // however long the walk took.
            ann.Wait(began + 2.3 - World.Now);
            Assert.Equal(!walks, Blows(ann, ann.Hero) > 0);

            // Only the spit's bullets can't find him on his own screen.
            Assert.Equal(!walks && move == 2, ann.Got<S2CBattle.PlayEffect>().Count > 0);
            // Only the first of the three moves leaves states behind, two of them, and only on one
            // who stayed.
            Assert.Equal(!walks && move == 0 ? 2 : 0, ann.Got<S2CBattle.AddBattleState>().Count);
        }
    }

    [Fact]
    public void The_brood_guards_the_boss_from_half_its_health_until_it_has_fallen()
    {
        Bot ann = Enter("12");
        Monster boss = Nearest(ann, GreatToad);
        // One point above half, so that the first blow that does damage crosses the line.
        boss.Hp = (boss.MaxHp / 2) + 1;
        ann.Until(() => boss.Has(Buff.Guarded), meanwhile: () => Fight(ann, boss));
        int hp = boss.Hp;
        ann.Until(() => ann.Got<S2C.AddLine>().Count == 3, meanwhile: () => Fight(ann, boss));
        // He went on striking between the two readings, so equal health shows that the guard held.
        Assert.Equal(hp, boss.Hp);
        Assert.Contains(ann.Got<S2CBattle.SyncSkillEffect>(), blow => blow.Effect == SkillEffect.Invincible);

        // Goes for the nearest of the brood, and for the boss itself once none is left to be
        // found.
        ann.Until(() => !boss.Has(Buff.Guarded), 60, () => Fight(ann, Nearest(ann, Brood) ?? boss));
        Assert.Equal(3, ann.Got<S2C.RemoveLine>().Count);
    }

    [Fact]
    public void The_brood_is_announced_to_those_who_fight_the_boss()
    {
        Bot ann = Enter("12"), bob = Enter("8", "Bob");
        Monster boss = Nearest(ann, GreatToad);
        // The health is set from outside, which by itself sets nothing off; OnHurt makes the boss
        // look at it and names Ann as a fighter. Bob stands at another station and must hear
        // nothing.
        boss.Hp = boss.MaxHp / 2;
        boss.OnHurt(ann.Hero);
        Assert.Equal([1, 0], new[] { ann, bob }.Select(bot => bot.Got<S2CBattle.Notify>().Count(Announces)));

        static bool Announces(S2CBattle.Notify notice) => notice.TextId == (uint)TextId.BroodProtects;
    }

    [Fact]
    public void Falling_opens_the_walls_and_costs_only_the_way_back()
    {
        Bot ann = Enter("12");
        Monster boss = Nearest(ann, GreatToad);
        Assert.Equal(4u, ann.Told<ToClient.Walls>().Last().OpenAreas);
        Assert.Contains((5, false), ann.Told<ToClient.Triggers>().Last().States);
        // Checked again after the fall: the boss may not win these 100 back while he is away.
        boss.Hp -= 100;
        ann.Hero.Hp = 1;
        // Renewed before each tick, so that he counts as one who is still fighting until the blow
        // comes.
        ann.Until(() => ann.Told<ToClient.Fell>().Any(), meanwhile: () => ann.Hero.FoughtAt = World.Now);
        ann.Call(new ToServer.Revive());
        ann.Wait(20);
        Assert.Equal(Data.Places["Shrine"].Place, ann.Hero.Position);
        Assert.Equal(0u, ann.Told<ToClient.Walls>().Last().OpenAreas);
        Assert.Equal(boss.MaxHp - 100, boss.Hp);

        // The ring brings him back to the boss, and the walls have to be as they were on his first
        // arrival.
        ann.Leap(4);
        Assert.Equal(4u, ann.Told<ToClient.Walls>().Last().OpenAreas);
        ann.Wait(4);
        // Mei takes the same three leaps after him, and he is told of each.
        Assert.Equal(3, ann.Got<S2CBattle.BigJump>().Count(leap => leap.ActorId == ann.Hero.Mei.Id));
        Assert.All(ann.Around.OfType<Follower>(), follower => Assert.True(follower.DistanceTo(ann.Hero) < 8));
    }

    [Fact]
    public void Who_changes_while_a_scene_loads_is_told_on_arrival_that_he_is_himself()
    {
        Bot ann = Enter("12");
        World.Movement.Travel(ann.Hero, 2, ann.Hero.Position);
        // The bot answers LoadScene only in a later tick, so this message falls into the gap in
        // which the scene is still loading.
        ann.Send(new C2SBattle.ChangeShow(Monster.Warden));
        ann.Wait(0.1);
        Assert.Equal((ann.Hero.Id, 0u), ann.Got<S2CBattle.ChangeShow>().Select(told => (told.ActorId, told.FormId)).Last());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nobody_dies_of_a_duel(bool fights)
    {
        Bot ann = Enter("F1");
        ann.Call(new ToServer.Duel());
        Robot robot = ann.Around.OfType<Robot>().Single();
        // Without fighting he only stands there until the robot has won, for which 120 seconds are
        // allowed.
        ann.Until(() => ann.Told<ToClient.DuelEnded>().Any(), 120, fights ? () => Fight(ann, robot) : null);
        ann.Wait(3);
        Assert.Equal(fights, ann.Told<ToClient.DuelEnded>().Single().Won);
        Assert.Equal(ann.Hero.MaxHp, ann.Hero.Hp);
        Assert.Empty(ann.Told<ToClient.Fell>());
        // The robot is locked on at first and 0 releases it at the end; Distinct folds repeated
        // messages together.
        Assert.Equal([robot.Id, 0], ann.Got<S2C.LockTarget>().Select(target => target.TargetId).Distinct());
        Assert.Empty(ann.Around.OfType<Robot>());
    }

    [Fact]
    public void Every_trick_ends_and_what_he_called_on_the_fairground_stays_there()
    {
        Bot ann = Enter("F2");
        int alone = World.Actors.Count;
        // The sixth trick turns him into a toad, which is why the form is checked right after the
        // loop and again once it has run out.
        for (int i = 0; i < 6; i++)
            ann.Call(new ToServer.NextTrick());
        Assert.Equal(Monster.SmallToad, ann.Hero.Form);
        ann.Wait(6);
        Assert.Equal(0, ann.Hero.Form);
        Assert.All(ann.Got<S2CBattle.SyncBuffEvent>().GroupBy(buff => buff.BuffId), buff => Assert.Equal(BuffEvent.Del, buff.Last().Event));
        Assert.Equal(1000, ann.Got<S2C.Scale>().Last().Thousandths);
        Assert.Single(ann.Got<S2CBattle.RemoveBattleState>());

        ann.Call(new ToServer.CallCrowd(true));
        // The second call must add nobody: the count below allows 40 in all, not 80.
        ann.Call(new ToServer.CallCrowd(true));
        ann.Call(new ToServer.SetSky(2, Night: true));
        ann.Wait(5);
        Assert.Equal(alone + 40, World.Actors.Count);
        Assert.Equal(2, ann.Told<ToClient.Sky>().Last().WeatherId);
        ann.Call(new ToServer.VisitFair(false));
        ann.Wait(1);
        // The sky chosen at the fair doesn't come along: weather 2 there, weather 1 again in scene
        // 1.
        Assert.Equal((1, 1), (ann.Hero.SceneId, ann.Told<ToClient.Sky>().Last().WeatherId));
        Assert.Equal(4, World.Actors.OfType<Neighbour>().Count());
    }

    /// <summary>
    /// One round: full health first, so that he lasts as long as the test needs, then up to the
    /// target, a slash, and 0.4 seconds for it to land.
    /// </summary>
    private static void Fight(Bot bot, Actor target)
    {
        bot.Hero.Hp = bot.Hero.MaxHp;
        bot.WalkTo(target.Position, before: 2.5f);
        bot.Slash(target);
        bot.Wait(0.4);
    }

    /// <summary>Hits and misses on the target that aren't the general's.</summary>
    private static int Blows(Bot bot, Actor target)
    {
        uint general = bot.Around.OfType<Follower>().FirstOrDefault(follower => follower.Type == ActorType.eWujiang)?.Id ?? 0;
        // Two kinds of messages report a blow, one of them also those without damage, so both are
        // added up. Only what came since the last Forget is counted.
        return bot.Got<S2CBattle.Struck>().Count(blow => blow.ActorId == target.Id && blow.SponsorId != general)
            + bot.Got<S2CBattle.SyncSkillEffect>().Count(blow => blow.ActorId == target.Id && blow.SponsorId != general);
    }
}
