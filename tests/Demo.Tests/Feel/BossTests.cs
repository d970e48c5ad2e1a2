/*
 * Plays the boss fight at 30 frames a second to check that its moves can be escaped, that hits
 * show and throw him as they should, and that fights take a fitting time. Hero and Boss are the
 * server's actors, while Place and RedArea are read from the client, so waits let the two catch
 * up. Provoke makes the boss begin one chosen move after MeetAt has reset the scene; Fight plays a
 * whole battle by simple rules. MeetAt leaves the boss busy without end, so it begins nothing by
 * itself until BusyUntil is set again.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.LocalPlay.Control;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Feel;

/// <summary>The great toad against players of flesh and blood.</summary>
public sealed class BossTests() : FeelTest(1 / 30f)
{
    private const int Tongue = 311, BellyFlop = 312, Spit = 313;

    /// <summary>How far the boss reaches from its middle when it lies flat.</summary>
    private const float BellyRadius = 2.7f;

    /// <summary>
    /// Searches the server's actors on each call and throws unless there is exactly one boss.
    /// </summary>
    private Boss Boss => Game.Server.Actors.OfType<Boss>().Single();

    private static SceneObject? RedArea => SceneObject.Find("skill_warn");

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Walking_leaves_every_red_area_in_time(bool isSlowed)
    {
        const float ReactionSeconds = 0.4f;
        Enter("12");
        foreach (float distance in (float[])[2.5f, 5, 7])
        {
            foreach (int move in (int[])[Tongue, BellyFlop, Spit])
            {
                Provoke(move, distance);
                if (isSlowed)
                    Hero.AddBuff(Buff.Spit, 3);
                Game.Wait(ReactionSeconds);

                // He stops just outside of it.
                Steer(Vector2.UnitX);
                Vector2 start = Place;
                // How far he must walk to the side. The spit spreads 35 degrees to each side, so
                // its edge moves out with the distance: at 5 units it is 5 * tan 35°, about 3.5,
                // and he stops after 3.6.
                float edge = move switch { Tongue => 1.5f, BellyFlop => 4, _ => distance * MathF.Tan(float.DegreesToRadians(35)) };
                // A hit ends the wait too, so that the assertion below can name the move and the
                // distance.
                Game.Until("he is out", () => Vector2.Distance(Place, start) > edge + 0.1f || Hero.Hp < Hero.MaxHp);
                Steer(Vector2.Zero);
                Game.Wait(2);
                Assert.True(Hero.Hp == Hero.MaxHp, $"{move} has hit him from {distance} units");
            }
        }
    }

    [Fact]
    public void Each_move_that_hits_him_shows_one_spark()
    {
        Enter("12");
        foreach (int move in (int[])[Tongue, BellyFlop, Spit])
        {
            Provoke(move, distance: 5);
            Game.Until("it has hit him", () => Hero.Hp < Hero.MaxHp);
            Game.Wait(0.1f);
            // Compares on the ground only, since Place holds X and Z. Sparks farther off than half
            // a unit don't count.
            Assert.Single(Effects("hit"), spark => Vector2.Distance(new(spark.Position.X, spark.Position.Z), Place) < 0.5f);
        }
    }

    [Fact]
    public void The_belly_flop_throws_him_clear_of_the_boss()
    {
        Enter("12");
        // At 0 he stands in the very middle, where the two places give no direction to throw him
        // in.
        foreach (float distance in (float[])[0, 0.5f, 2.5f])
        {
            Provoke(BellyFlop, distance);
            Game.Until("it has hit him", () => Hero.Hp < Hero.MaxHp);
            Game.Wait(0.3f);
            Assert.InRange(Boss.DistanceTo(Place), BellyRadius, 7);
            // The server's place for him must agree with the one that the client shows.
            Assert.InRange(Hero.DistanceTo(Place), 0, 0.5f);
        }
    }

    /// <param name="dodges">Which of the red areas he tries to leave: every one, every second, and so on.</param>
    [Theory]
    [InlineData(0.4f, 1)]
    [InlineData(0.8f, 2)]
    [InlineData(0.8f, 3)]
    public void A_player_who_reacts_late_and_dodges_only_some_moves_wins_in_about_90_seconds(float reactionSeconds, int dodges)
    {
        Enter("12");
        (int full, int lowest) = (Hero.MaxHp, Hero.Hp);
        // Sampled at each step, because healing would hide the low point from a look at the end.
        Game.Client.Stepped += () => lowest = Math.Min(lowest, Hero.Hp);
        double seconds = Fight(reactionSeconds, dodges, usesSkills: true);
        Report($"{seconds:0} s, at worst {lowest} of {full} health");
        // Fight ends when either falls, so a hero who never sank below a fifth of his health is
        // the winner.
        Assert.InRange(lowest, full / 5, full);
        Assert.InRange(seconds, 70, 110);
    }

    [Fact]
    public void Who_only_stands_and_slashes_falls_but_not_soon()
    {
        Enter("12");
        // With int.MaxValue he never flees: areas is at least 1 while a red area shows, and its
        // remainder would be 0 only after int.MaxValue areas.
        double seconds = Fight(reactionSeconds: 0, dodges: int.MaxValue, usesSkills: false);
        Report($"{seconds:0} s, the boss has {Boss.Hp} of {Boss.MaxHp} health");
        Assert.True(Hero.IsDead);
        Assert.InRange(seconds, 45, 110);
    }

    /// <summary>Automatic fighting does the rest. He falls early, so that the way back counts too.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_only_presses_Enter_wins_and_is_never_hidden_by_the_boss(bool alsoWhirls)
    {
        Enter("12");
        // Kept in a variable, because the property would throw once a fallen boss has left the
        // server's actors.
        Boss boss = Boss;
        Hero.Hp = Hero.MaxHp / 10;
        (double nearest, double nextTap, bool hasFallen) = (double.MaxValue, 0, false);
        Game.Until("the boss has fallen", () =>
        {
            (nearest, hasFallen) = (Math.Min(nearest, boss.DistanceTo(Place)), hasFallen || Hero.IsDead);
            // The first tap comes at once and the others two seconds apart. Each Tap runs a frame
            // of its own inside this condition.
            if (Game.Seconds >= nextTap)
            {
                nextTap = Game.Seconds + 2;
                Tap(Key.Enter);
                if (alsoWhirls)
                    Tap(Key.Digit4);
            }
            return boss.IsDead;
        }, seconds: 200);
        Assert.True(hasFallen, "He hasn't needed the way back");
        Report($"at the nearest {nearest:0.00} from its middle");
        Assert.InRange(nearest, BellyRadius - 0.1f, BellyRadius + 1);
    }

    [Fact]
    public void Automatic_fighting_uses_the_skills_of_the_warden_and_then_his_own()
    {
        Enter("12");
        MeetAt(new Vector2(0, -4));
        Game.Script("Export2Lua.SetAutoFight(true, nil)");
        // A skill enters Cooldowns when it is cast, so the keys tell which ones he has used.
        Game.Until("the warden has cast both", () => ((int[])[211, 213]).All(Hero.Cooldowns.ContainsKey));
        Game.Until("he has cast his three", () => ((int[])[202, 203, 205]).All(Hero.Cooldowns.ContainsKey), seconds: 60);
    }

    [Fact]
    public void A_click_on_the_boss_keeps_the_warden_casting_and_the_general_strikes_on_his_order()
    {
        const int GreatFirefly = 213, GeneralsOrder = 220;
        Enter("12");
        MeetAt(new Vector2(0, -7));
        Game.Wait(1);
        var hands = new LongPlay.Robot(Game, new Random(1));
        hands.Press(EControl.eSkillSpecial);
        Follower general = Game.Server.Actors.OfType<Follower>().Single(one => one.Type == ActorType.eWujiang);
        Game.Until("the general has struck", () => general.Cooldowns.ContainsKey(GeneralsOrder));
        hands.Press(EControl.eSkillChangeShow);
        Game.Until("he is the warden", () => Self.bChangeModel);
        Game.Wait(2);
        int before = Game.Attacks;
        ActorMgr.GetActor(Boss.Id)!.onMouseDown();
        Game.Wait(5);
        Assert.Contains(GreatFirefly, Hero.Cooldowns.Keys);
        // Five seconds of striking must give about one attack a second.
        Assert.InRange(Game.Attacks - before, 4, 6);
    }

    /// <summary>Puts him south of the boss, which begins this move and no other.</summary>
    private void Provoke(int move, float distance)
    {
        MeetAt(new Vector2(0, -distance));
        // MeetAt has left the boss busy, and an earlier round may have left cooldowns. Both must
        // go before the cast, and the boss is made busy again right after it so that no second
        // move follows.
        Boss.Cooldowns.Clear();
        Boss.BusyUntil = 0;
        Assert.True(Game.Server.Combat.Casts.TryCastAt(Boss, Game.Server.Data.Skills[move], Hero));
        Boss.BusyUntil = double.MaxValue;
        Game.Until("the red area shows", () => RedArea is not null, seconds: 0.1);
    }

    /// <summary>Puts him beside the boss, which breaks off its move and begins no other.</summary>
    private void MeetAt(Vector2 offset)
    {
        Boss.Interrupt();
        Boss.BusyUntil = double.MaxValue;
        Hero.Place(Boss.Position + offset);
        Game.Wait(0.1f);
        // A stun left from the last move would keep him from walking in the next round.
        Game.Until("the pool is quiet", () => RedArea is null && !Hero.Has(Buff.Stun));
        Game.Wait(1);
        // Healed last, after the waits, because the tests take any health below the maximum as a
        // hit by the new move.
        Hero.Heal(Hero.MaxHp);
    }

    /// <summary>He slashes, and every three seconds he tries another button. Gives the seconds until one of the two falls.</summary>
    private double Fight(float reactionSeconds, int dodges, bool usesSkills)
    {
        var hands = new LongPlay.Robot(Game, new Random(1));
        Action[] buttons =
        [
            () => hands.Press(Key.Digit5, frames: 12), () => hands.Press(Key.Digit3, frames: 12),
            () => hands.Press(EControl.eSkillSpecial, frames: 12),
            () => hands.Press(Key.Digit4, frames: 12), () => hands.Press(Key.Digit2, frames: 12),
        ];
        (double began, double redSince, double nextButton) = (Game.Seconds, 0, 0);
        (int areas, int pressed, Boss boss) = (0, 0, Boss);
        Vector2 wayOut = default;
        Game.Until("one of them has fallen", () =>
        {
            // redSince is 0 while no red area shows. When one appears it is counted once, and the
            // way out is fixed then, so he doesn't change sides while he runs.
            if (RedArea is null)
                redSince = 0;
            else if (redSince == 0)
                (redSince, areas, wayOut) = (Game.Seconds, areas + 1, Sideways(boss.Position - Place));
            // Living toads of the boss's brood come before the boss, the nearest first.
            Monster foe = Game.Server.Actors.OfType<Monster>()
                .Where(toad => toad.Row.Id == boss.Row.Brood && !toad.IsDead).MinBy(Hero.DistanceTo) ?? boss;
            Vector2 way = foe.Position - Place;
            // With dodges 2 he flees from areas 2, 4, 6 and so on. With a reaction of 0.8 s, an
            // area that appears at second 10 sets him running at 10.8.
            bool flees = redSince > 0 && areas % dodges == 0 && Game.Seconds >= redSince + reactionSeconds;
            bool strikes = !flees && way.Length() < 3;
            Steer(flees ? wayOut : strikes ? Vector2.Zero : way);
            Hold(Key.Digit1, strikes);
            if (strikes && usesSkills && redSince == 0 && Game.Seconds >= nextButton)
            {
                nextButton = Game.Seconds + 3;
                Hold(Key.Digit1, false);
                // The buttons take turns in the order of the array. The slash key is let go first,
                // and the next round holds it again if he still strikes.
                buttons[pressed++ % buttons.Length]();
            }
            return boss.IsDead || Hero.IsDead;
        }, seconds: 300);
        return Game.Seconds - began;
    }

    /// <summary>To where the pool has more room.</summary>
    private Vector2 Sideways(Vector2 way)
    {
        // A quarter turn of the way to the boss: (0, 5) becomes (5, 0). If the place of his
        // current step lies on the other side, the dot product is negative and he takes (-5, 0).
        var side = new Vector2(way.Y, -way.X);
        return Vector2.Dot(side, Hero.Step.Place - Place) > 0 ? side : -side;
    }
}
