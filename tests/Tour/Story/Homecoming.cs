/*
 * Plays the last three stations of the story: the fight with the great toad, the way home and the
 * feast. Each station starts from the place and story step that the one before reached, and moves
 * on by waiting for films, steps and things on the screen. The toad is met twice, first to lose to
 * it and then to beat it, with RiseAndReturn as the way back after a death in both. What the
 * client shows is read through Trip and Tourist, while wounds, buffs and the bag are asked of the
 * server.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>The story from the great toad to its end.</summary>
internal static class Homecoming
{
    /// <summary>
    /// Skills ends with a slash because button names are appended to it.
    /// </summary>
    private const string Skills = "BattlePanel/oSkillPanel/oSkillMain/", RedArea = "skill_warn", BallThrow = "PaoXiuQiu";
    private const int GreatToad = 103, Brood = 104, Pearl = 7, LanternRain = 205;
    /// <summary>
    /// Beyond this distance he walks up to his foe; within it he stands and strikes, or lets
    /// himself be struck in FallAndReturn.
    /// </summary>
    private const float StrikingDistance = 3.5f;
    private static readonly Vector2 s_poolCentre = new(15, 105);

    /// <summary>
    /// The lost fight comes first, so Fight goes on with a toad that is already wounded. The film
    /// of its fall leads to step 22, and after that come the drops, the tombstone and the pearl.
    /// </summary>
    [Station("12", "The toad")]
    public static void TheToad(Trip trip)
    {
        Tourist player = trip.Player;
        player.Until("the toad's film runs", Managers.Plot.IsPlaying);
        trip.UntilSeen("boss_desc/oImgPanel");
        trip.UntilFired(PlotEventType.AudioPlay, count: 4);
        trip.Keep("its card");
        player.Until("the film is over", () => !Managers.Plot.IsPlaying() && Trip.IsPlaying);

        FallAndReturn(trip);
        Fight(trip);

        player.Until("its fall is shown", Managers.Plot.IsPlaying);
        trip.UntilFired(PlotEventType.AudioPlay, count: 2);
        trip.Keep("its fall");
        trip.UntilStep(22);
        player.Until("drops lie about", () => !Managers.Plot.IsPlaying() && Trip.IsPlaying && Trip.Nearest<DropObj>()?.model is not null);
        trip.Keep("drops");
        player.Until("the tombstone stands", () => Trip.Nearest<SceneShowObj>() is not null);
        player.Until("he has the pearl", () =>
        {
            // The nearest drop is asked for at each poll, so he turns to the next one when one is
            // gone, and stands still while there is none. The server's bag decides when he is
            // done.
            trip.Steer(Trip.Nearest<DropObj>() is { } drop ? Trip.PlaceOf(drop) - Trip.Place : Vector2.Zero);
            return trip.Hero(hero => hero.Character.Bag.ContainsKey(Pearl));
        });
    }

    [Station("13", "Home")]
    public static void Home(Trip trip)
    {
        Tourist player = trip.Player;
        trip.ClickGoal();
        player.Until("he leaps back", () => Trip.Self.IsJumping());
        player.Until("he rides through the marsh", () => Trip.Place.Y < 40 && Trip.Self.mountShowed);
        trip.Keep();
        player.Until("he stands before the elder", () => Tourist.Sees("Dialogue"));
        trip.HearOut();
        trip.UntilStep(23);
        player.Until("the rain has ended", () => SceneWeatherUtil.curWeatherId == 1);
    }

    [Station("14", "The feast")]
    public static void TheFeast(Trip trip)
    {
        Tourist player = trip.Player;
        // Read before the step that brightens the village, as the later wait compares with it.
        float dusk = Managers.Shader.GetTargetBrightness().R;
        trip.ClickGoal();
        trip.UntilStep(24);
        player.Until("the village is bright", () => Managers.Shader.GetTargetBrightness().R > dusk);
        trip.ClickGoal();
        trip.UntilStep(25);
        player.Until("he sits", () => Trip.Self.model!.GetComponent<Animation>()!.IsPlaying("SitLoop"));
        trip.Keep();

        player.Until("the bearers have come", () => Trip.Nearest<PlayerWeddingObj>() is { mountShowed: true });
        trip.WalkTo(new Vector2(48, 35));
        trip.Click(Trip.Nearest<PlayerWeddingObj>()!);
        // He was sent to about X 48 before the click, so an X below 42 shows that he really walks
        // along and isn't merely marked as a follower.
        player.Until("he walks behind the sedan chair", () => Trip.Self.followActorGlobalId != 0 && Trip.Place.X < 42);
        trip.Keep("procession");
        trip.UntilStep(26);
        Animation bride = Trip.Nearest<PlayerWeddingObj>()!.model!.GetComponent<Animation>()!;
        // Waits for the second half of the clip: with a clip of 2 seconds, from just after 1
        // second. Until the clip exists, the pattern fails and the wait goes on.
        player.Until("she is in the middle of her throw", () => bride[BallThrow] is { } clip && clip.Time > clip.Length / 2);
        trip.Keep("the bride");

        trip.UntilSeen("Ending");
        player.UntilCalm();
        trip.Keep("the end");
        player.Press(Key.Enter);
        trip.UntilStep(28);
    }

    /// <summary>He lets the toad beat him. It keeps its wounds, and the walls let him back in.</summary>
    private static void FallAndReturn(Trip trip)
    {
        Tourist player = trip.Player;
        trip.Click(Boss()!);
        // The frame is the client's and the wound is the server's; both are needed before he stops
        // attacking and lets himself be beaten.
        player.Until("the boss frame shows a wound", () =>
            Tourist.Sees("BattlePanel/oTargetHeadPane/oBossGrp") && BossOnServer(trip, boss => boss.Hp < boss.MaxHp));
        trip.WalkTo(s_poolCentre - new Vector2(0, 3), within: 1.5f);
        player.Until("he has fallen", () =>
        {
            // Far from it he would have time to recover between its blows.
            Vector2 way = Trip.PlaceOf(Boss()!) - Trip.Place;
            trip.Steer(way.Length() > StrikingDistance ? way : Vector2.Zero);
            return Tourist.Sees("Revival");
        }, seconds: 180);
        player.UntilCalm();
        trip.Keep("fallen");
        // Taken while he lies fallen and compared after his return, so healing during his absence
        // shows up as a higher number.
        int wounded = BossOnServer(trip, boss => boss.Hp);
        RiseAndReturn(trip);
        Expect(BossOnServer(trip, boss => boss.Hp) <= wounded, "the toad has healed");
    }

    private static void RiseAndReturn(Trip trip)
    {
        Tourist player = trip.Player;
        // Steering may still hold keys down from before his death, and they would move him once he
        // rises.
        player.ReleaseKeys();
        player.Click("Revival/Card/Rise");
        player.Until("he rises at the shrine", () => !Trip.Self.IsDead() && Trip.Place.Y < 66);
        trip.ClickGoal();
        // He has arrived when he is past Y 97 and has landed; steering during the leap would come
        // too early.
        player.Until("he is back at the pool", () => Trip.Place.Y > 97 && !Trip.Self.IsJumping());
    }

    /// <summary>As a careful player does: out of each red area, then at it with all he has.</summary>
    private static void Fight(Trip trip)
    {
        Tourist player = trip.Player;
        // Names of the moments that already have a picture. The empty name stands for the plain
        // picture of the fight. Strike reads the set too, to hold back the change of shape until
        // the lantern rain is pictured.
        HashSet<string> kept = [];
        Key[] keys = [Key.Digit4, Key.Digit3, Key.Digit1];
        double began = player.Clock.Time;
        int turn = 0;
        // Watch runs at the end of frames, beside Act, because the moments worth a picture may
        // pass while Act is waiting for something else. The finally takes it off again even when
        // the fight runs out of time.
        player.FrameEnded += Watch;
        try
        {
            player.Until("the toad has fallen", Act, seconds: 300);
        }
        finally
        {
            player.FrameEnded -= Watch;
        }
        player.ReleaseKeys();
        Console.WriteLine($"     the fight took {player.Clock.Time - began:0} s of the game's time");
        Expect(kept.IsSupersetOf(["", "lightning", "warden", "lantern rain"]), $"the fight has shown only: {string.Join(", ", kept)}");

        bool Act()
        {
            if (Trip.Self.IsDead())
                RiseAndReturn(trip);
            // While the server says that the toad is guarded, he goes for its living brood
            // instead. If no foe is found, Act returns false and asks again at the next poll; a
            // step above 20 ends the fight.
            CustomActor? foe = IsGuarded() ? Trip.Nearest<Corelay.ActorKinds.Monster>(t => t.configId == Brood && !t.IsDead()) : Boss();
            if (trip.Step > 20 || foe is null)
                return trip.Step > 20;

            Vector2 way = Trip.PlaceOf(foe) - Trip.Place;
            if (Tourist.Sees(RedArea))
            {
                // The direction is chosen once and kept until the area is gone. Choosing anew at
                // each poll could turn him round halfway.
                trip.Steer(WayOut());
                player.Until("the red area is gone", () => !Tourist.Sees(RedArea));
            }
            else if (way.Length() > StrikingDistance)
            {
                trip.Steer(way);
            }
            else
            {
                trip.Steer(Vector2.Zero);
                Strike();
            }
            return false;
        }

        void Strike()
        {
            // The order sets the priority: the changed shape's own skills, then the lantern rain
            // when it is ready, then the change of shape, then plain blows.
            if (Trip.Self.bChangeModel)
            {
                // Goes round buttons 7, 8 and 9; a turn of 4 gives 7 + 1, so 8. The same counter
                // goes through the keys below, where a turn of 5 gives the third, Digit1.
                player.Click($"{Skills}oImgSill{7 + (turn++ % 3)}");
            }
            else if (!Trip.Self.skillModule.IsInSkillCD(LanternRain))
            {
                player.Press(Key.Digit5);
            }
            else if (kept.Contains("lantern rain") && Trip.Self is { nChangeShowWaitCD: <= 0, bChangeModelIng: false })
            {
                player.Click(Skills + "oImgSillSpecial");

                // The toad may have fallen meanwhile, and the film of its fall hides the buttons.
                if (trip.Step <= 20)
                    player.Click(Skills + "oImgChangeNormal");
            }
            else
            {
                player.Press(keys[turn++ % keys.Length]);
            }
        }

        // In every frame, whatever his hands are doing.
        void Watch(double seconds)
        {
            bool isWarden = Trip.Self.bChangeModel;
            // The first match wins. The plain picture comes last and waits until the lantern rain
            // has been kept and its light is gone, so that it shows an ordinary blow beside a red
            // area.
            string? moment = Trip.Shows("landing_light") && !kept.Contains("lantern rain") ? "lantern rain"
                : isWarden && Trip.Self.IsAttacking() && Trip.Shows("hit") ? "warden"
                : Boss()?.gameObject.GetComponentsInChildren<LightningChain>().Length >= 3 && !kept.Contains("lightning") ? "lightning"
                : !isWarden && kept.Contains("lantern rain") && !Trip.Shows("landing_light")
                    && Tourist.Sees(RedArea) && Trip.Shows("hit") ? ""
                : null;
            // Add returns false for a name that is already in the set, so each moment is kept
            // once.
            if (moment is null || !kept.Add(moment))
                return;
            // Taken off while the picture is made, so that frames ending meanwhile don't start
            // another picture inside this one.
            player.FrameEnded -= Watch;
            trip.Keep(moment);
            player.FrameEnded += Watch;
        }

        bool IsGuarded() => BossOnServer(trip, boss => boss.Has(Buff.Guarded));
    }

    /// <summary>Sideways, to where the pool has more room.</summary>
    private static Vector2 WayOut()
    {
        // Turns the line from the toad to him by a right angle and picks the side nearer the
        // pool's centre. With the toad at (15, 108) and him at (12, 108), side is (0, 3); its
        // product with the way to the centre, (3, -3), is -9, so he goes (0, -3). On the same spot
        // there is no line to turn, so X is taken.
        Vector2 away = Trip.Place - Trip.PlaceOf(Boss()!);
        Vector2 side = away == Vector2.Zero ? Vector2.UnitX : new Vector2(away.Y, -away.X);
        return Vector2.Dot(side, s_poolCentre - Trip.Place) > 0 ? side : -side;
    }

    /// <summary>
    /// The client's actor, or null when there is none; callers that use "!" rely on the toad being
    /// there.
    /// </summary>
    private static CustomActor? Boss() => ActorMgr.GetMonster(GreatToad);

    /// <summary>
    /// Here Boss is the server's class, not the method above. Without a boss the answer is the
    /// default: 0 for a number, false for a question.
    /// </summary>
    private static T? BossOnServer<T>(Trip trip, Func<Boss, T> ask) => trip.World.Server.Actors.OfType<Boss>().Select(ask).FirstOrDefault();
}
