/*
 * Checks how the hero's paths start, go on, are refused and end: round walls, through gates
 * between scenes, over water by jump triggers, and behind a leader. A test draws its ground, puts
 * the hero on it with Play, orders a path and lets time run. Arrived, handed over as the callback,
 * notes where he stands at each report, so the list shows both the place and the number of
 * arrivals. ChangeScene plays the part of the server where a path leads into another scene.
 * Messages sent to the server are read back with Sent.
 */
using System.Numerics;
using Corelay.Formats;
using static Client.Tests.LocalPlay.Playing;

namespace Client.Tests.LocalPlay;

[Collection("Runtime")]
public class PathTests
{
    private const int Here = TestWorld.SceneId;

    /// <summary>From area 1 over to area 2 with a wind-up, and back.</summary>
    private const string Jumps = """
        nId:i32,nSceneId:i32,fPosX:float,fPosZ:float,fWidth:float,fHeight:float,sData:string,nShowRes:i32,fDirDeg:float,bInitInActive:bool
        1,1,15,20,2,2,4;26;0;20;0;0;0;0;0;0;1;1;1;1;2;1,0,0,0
        2,1,26,30,2,2,4;15;0;30;0;0;0;0;0;0;1;1;1;2;1,0,0,0
        """;

    /// <summary>
    /// The wall is one cell thick and leaves a gap from z = 30 on, so a way from one side to the
    /// other has to go up and round.
    /// </summary>
    private static readonly string s_wall = Ground((x, z) => x == 20 && z < 30 ? '#' : '.');
    /// <summary>
    /// Cells 18 to 23 are blocked over the whole height, so there is no way across on foot.
    /// </summary>
    private static readonly string s_twoBanks = Ground((x, _) => x is >= 18 and < 24 ? '#' : '.');

    /// <summary>
    /// Xunit makes a new instance for each test, so the list starts empty.
    /// </summary>
    private readonly List<Vector2> _arrivals = [];

    /// <summary>
    /// With tolerance 2 he must stop about 2 units short of the target. The last row is a path to
    /// where he already stands: it reports its arrival but sends no begin or end of a move.
    /// </summary>
    [Theory]
    [InlineData(30, 0, 0)]
    [InlineData(30, 2, 2)]
    [InlineData(10, 0, 0)]
    public void A_path_goes_round_a_wall_and_reports_its_arrival_once(float x, float tolerance, float distance)
    {
        using var world = new TestWorld(ground: s_wall);
        LocalPlayer hero = world.Play(10, 10);

        Assert.Equal(LocalPlayer.PathStarted, hero.PathTo(Here, x, 10, tolerance, Arrived));
        world.Advance(12);

        Assert.InRange(Vector2.Distance(Assert.Single(_arrivals), new Vector2(x, 10)), distance - 0.2f, distance + 0.01f);
        Assert.False(hero.UnderPathing || hero.IsMoving());
        // A way with corners still counts as one move for the server.
        Assert.Equal(x == 10 ? (0, 0) : (1, 1), (world.Sent<C2S.MoveBegin>().Count, world.Sent<C2S.MoveEnd>().Count));
    }

    /// <summary>
    /// The answers differ: a blocked target and a second order with the same reason give
    /// PathNotStarted, a stun gives PathRefused. None of the refused orders may touch the running
    /// path, so its target stays (5, 5).
    /// </summary>
    [Fact]
    public void A_path_is_refused_for_a_blocked_target_a_running_errand_and_a_stunned_player()
    {
        using var world = new TestWorld(ground: s_wall);
        LocalPlayer hero = world.Play(10, 10);

        Assert.Equal(LocalPlayer.PathNotStarted, hero.PathTo(Here, 20.5f, 5, 0, Arrived));
        Assert.Equal(LocalPlayer.PathStarted, hero.PathTo(Here, 5, 5, pathReason: 7));
        Assert.Equal(LocalPlayer.PathNotStarted, hero.PathTo(Here, 6, 6, pathReason: 7));
        hero.battleModule.AddState(BattleState.eCanNotMove);
        Assert.Equal(LocalPlayer.PathRefused, hero.PathTo(Here, 7, 7));

        Assert.Equal(new Vector3(5, 0, 5), hero.pathTargetPos);
        Assert.Empty(_arrivals);
    }

    [Fact]
    public void A_callback_may_read_the_reason_place_the_player_and_start_the_next_path()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        byte reason = 0;

        // The reason has to be readable while the callback runs, and the path ordered in it must
        // outlive the end of the first. Clearing the old path after the callback would wipe out
        // the new one.
        hero.PathTo(Here, 22, 20, pathReason: 9, pathCallBack: () =>
        {
            reason = hero.pathReason;
            hero.SetPosition(22, 20);
            hero.PathTo(Here, 22, 25, 0, Arrived);
        });
        world.Advance(3);

        Assert.Equal(9, reason);
        Assert.Equal([new Vector2(22, 25)], _arrivals);
    }

    [Fact]
    public void Who_is_put_on_the_end_of_his_path_stays_there()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play(10, 10);
        hero.PathTo(Here, 30, 10, 0, Arrived);
        world.Advance(0.5f);

        // The move puts him on the end of a path that is still running. It has to finish there
        // with one arrival, without carrying him on.
        world.Lua("Export2Lua.SetPlayerPos(30, 10)");
        world.Advance(1);

        Assert.Equal([new Vector2(30, 10)], _arrivals);
        Assert.Equal(new Vector2(30, 10), hero.Place());
    }

    [Fact]
    public void After_a_stun_he_goes_on_round_the_wall_and_not_through_it()
    {
        using var world = new TestWorld(ground: s_wall);
        LocalPlayer hero = world.Play(10, 10);
        hero.PathTo(Here, 30, 10, 0, Arrived);
        world.Advance(0.5f);

        hero.battleModule.SetTimeLimitState(BattleState.eCanNotMove, 1);
        // The check runs in each frame from the stun on, so a straight line to the target after it
        // would fail at the wall even if he arrived.
        world.Stepped += () => AssertOnFreeGround(world);
        world.Advance(14);

        Assert.Equal([new Vector2(30, 10)], _arrivals);
    }

    [Theory]
    [InlineData("SetAreaAloneFlag", false)]
    [InlineData("SetActorAreaAloneFlag", false)]
    [InlineData("SetActorAreaAloneFlag", true)]
    public void A_path_that_ends_at_an_area_closed_by_the_scripts_reports_no_arrival(string function, bool isOnHisWay)
    {
        // Column 25 is the only one outside area a, and it lies between the hero at 20 and the
        // target at 30.
        string ground = Ground((x, _) => x != 25 ? 'a' : '.');
        using var world = new TestWorld(ground: ground);
        LocalPlayer hero = world.Play();
        world.Logic.MateScene.SetAreaAloneData(GroundDrawing.Parse(ground).ToAreaMasks().Write());
        string closing = $"Export2Lua.{function}(1, 1, false)";
        // In the first two rows the scripts close the area before the order and once more on the
        // way; in the third they do so only on the way. Each time he has to end at 24, without a
        // report.
        if (!isOnHisWay)
            world.Lua(closing);

        hero.PathTo(Here, 30, 20, 0, Arrived);
        world.Advance(0.5f);
        world.Lua(closing);
        world.Advance(3);

        Assert.Equal(24, hero.Place().X);
        Assert.False(hero.UnderPathing);
        Assert.Empty(_arrivals);
    }

    [Fact]
    public void A_path_leads_through_one_gate_after_the_other()
    {
        using var world = new TestWorld(content => content.SetRows(
            "configs/scene/sceneGate.csv",
            "nId=1;nSceneId=1;nPosX=25;nPosZ=20;nTargetSceneId=2", "nId=2;nSceneId=2;nPosX=5;nPosZ=9;nTargetSceneId=3"));
        LocalPlayer hero = world.Play();
        Func<string[]> loads = world.Spy("LoadingGoToScene", "false");

        hero.PathTo(3, 12, 10, 2, Arrived);
        world.Advance(3);
        // The tolerance of 2 is for the final target alone: he goes right onto the gate. In the
        // last scene it lets him stop at x = 10 for a target at 12.
        Assert.Equal(new Vector2(25, 20), hero.Place());
        world.ChangeScene(2, 5, 5, Ground((x, _) => x > 10 ? '#' : '.'));
        world.Advance(3);
        Assert.Equal(new Vector2(5, 9), hero.Place());
        world.ChangeScene(3, 2, 10, s_wall);
        world.Advance(3);

        Assert.Equal(10, Assert.Single(_arrivals).X, 0.2);
        // The gates in the table are enough, so the scripts aren't asked to load a scene.
        Assert.Empty(loads());
    }

    [Fact]
    public void Where_gates_form_a_ring_he_does_not_go_to_and_fro()
    {
        (int From, int To)[] gates = [(1, 2), (1, 3), (2, 1), (2, 4), (3, 5), (4, 5)];
        using var world = new TestWorld(content => content.SetRows(
            "configs/scene/sceneGate.csv",
            [.. gates.Select((gate, i) => $"nId={i + 1};nSceneId={gate.From};nPosX={gate.To};nPosZ=20;nTargetSceneId={gate.To}")]));
        LocalPlayer hero = world.Play(8, 20);

        hero.PathTo(5, 8, 21, 0, Arrived);
        // Three changes suffice even for the long way. Going to and fro would use them up without
        // an arrival.
        for (int gate = 0; gate < 3 && hero.UnderPathing; gate++)
        {
            world.Advance(3);
            if (hero.UnderPathing)
                world.ChangeScene((int)hero.Place().X, 8, 20);
        }

        Assert.Single(_arrivals);
    }

    [Fact]
    public void A_way_with_more_corners_than_there_is_room_for_reports_no_arrival_where_it_ends()
    {
        const int Length = 2400;
        // The middle row is blocked at each odd x. The way past is in the first row at 1, 5, 9 and
        // in the last at 3, 7, 11, so he has to zigzag, and the corners run into the thousands.
        string Row(int gap) => string.Concat(Enumerable.Range(0, Length).Select(x => x % 2 == 0 || x % 4 == gap ? '.' : '#'));
        using var world = new TestWorld(ground: $". 0 free\n# 0 blocked\n\n{Row(1)}\n{Row(0)}\n{Row(3)}");
        LocalPlayer hero = world.Play(0.5f, 1.5f);
        // The speed keeps the long walk short in game time.
        hero.speed = 1000;

        Assert.Equal(LocalPlayer.PathStarted, hero.PathTo(Here, Length - 1.5f, 1.5f, 0, Arrived));
        world.Until(() => !hero.UnderPathing);

        // The path starts although it can't hold the whole way. He ends somewhere in between, and
        // that mustn't count as an arrival.
        Assert.InRange(hero.Place().X, 100, Length - 100);
        Assert.Empty(_arrivals);
    }

    [Theory]
    [InlineData("true", true)]
    [InlineData("false", false)]
    public void Without_a_gate_the_scripts_are_asked_for_the_scene(string answer, bool goesOn)
    {
        // The empty gate table leaves the path no way to scene 8, so the script's answer decides
        // whether it stays open.
        using var world = new TestWorld(content => content.SetRows("configs/scene/sceneGate.csv"));
        LocalPlayer hero = world.Play();
        Func<string[]> loads = world.Spy("LoadingGoToScene", answer);

        hero.PathTo(8, 5, 5);
        world.Advance(1);

        Assert.Equal(["8,true"], loads());
        Assert.Equal(goesOn, hero.UnderPathing);
    }

    [Theory]
    [InlineData("nothing", true)]
    [InlineData("states cleared in flight", true)]
    [InlineData("stopped in the wind-up", false)]
    [InlineData("scene changed in flight", false)]
    [InlineData("trigger does not fire", false)]
    public void A_path_crosses_the_water_by_a_jump_trigger_and_whatever_happens_he_can_walk_afterwards(string trouble, bool arrives)
    {
        using var world = new TestWorld(content => content["configs/scene/sceneTrigger.csv"] = Jumps, s_twoBanks);
        LocalPlayer hero = world.Play(10, 20);
        if (trouble == "trigger does not fire")
            hero.SetPlayerMoveLimit(30, 30);
        hero.PathTo(Here, 32, 12, 0, Arrived);

        if (trouble == "stopped in the wind-up")
        {
            world.Until(hero.IsJumping);
            world.Lua("Export2Lua.StopBigJump()");
            // With the trigger still valid he could set off on another jump after the stop.
            ActorMgr.SetTriggerValid(1, false);
        }
        // The water begins at 18, so past that x he is in the air above blocked cells.
        if (trouble.EndsWith("in flight", StringComparison.Ordinal))
            world.Until(() => hero.Place().X > 18);
        if (trouble == "states cleared in flight")
            hero.battleModule.ClearState();
        // The scene changes before he has landed, so neither the jump nor the path may go on in
        // the new one.
        if (trouble == "scene changed in flight")
            world.ChangeScene(2, 5, 5);
        world.Advance(8);

        Assert.Equal(arrives ? [new Vector2(32, 12)] : [], _arrivals);
        Assert.Equal(arrives, hero.Place().X > 24);
        Assert.False(hero.UnderPathing || hero.battleModule.GetState(BattleState.eCanNotMove));
        // After each course of events a new stun must still take hold, and it must have been
        // absent just before. A leftover of the jump could break either.
        hero.battleModule.AddState(BattleState.eCanNotMove);
        Assert.True(hero.battleModule.GetState(BattleState.eCanNotMove));
    }

    /// <summary>
    /// The trigger is at 15, 16.5 lies behind it, and the monster stands at 17.5, right before the
    /// water. Each time he jumps once and lands at (26, 20), and the order mustn't send him back.
    /// </summary>
    [Theory]
    [InlineData(15, false)]
    [InlineData(16.5f, false)]
    [InlineData(17.5f, true)]
    public void Who_clicks_a_jump_trigger_or_what_is_behind_it_stays_where_it_takes_him(float x, bool clicksMonster)
    {
        using var world = new TestWorld(
            content =>
            {
                AddMonsters(content);
                content["configs/scene/sceneTrigger.csv"] = Jumps;
            },
            s_twoBanks);
        LocalPlayer hero = world.Play(10, 20);

        if (clicksMonster)
            world.Spawn(ActorType.eMonster, x, 20, Toad).onMouseDown();
        else
            hero.PathTo(Here, x, 20, 0, Arrived);
        world.Advance(12);

        Assert.Equal(new Vector2(26, 20), hero.Place());
        Assert.Single(world.Sent<C2SBattle.BigJump>());
        Assert.False(hero.UnderPathing);
    }

    [Fact]
    public void He_stops_where_his_path_is_ended_also_while_the_scripts_hold_his_controls()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // The scripts take his controls away first, and the path has to run all the same, as must
        // the order to stop.
        world.Lua($"Export2Lua.SetControlEnabled(false) Export2Lua.PathTo({Here}, 30, 20, 0, nil)");
        world.Advance(0.5f);

        world.Lua("Export2Lua.StopPathing()");
        world.Advance(2);

        Assert.InRange(hero.Place().X, 21, 24);
        Assert.Single(world.Sent<C2S.MoveEnd>());
    }

    [Fact]
    public void A_path_that_is_ordered_during_a_scene_switch_is_planned_on_the_new_ground()
    {
        using var world = new TestWorld(content => content.SetRows("configs/scene/sceneGate.csv"));
        LocalPlayer hero = world.Play();
        Func<string[]> loads = world.Spy("LoadingGoToScene", "false");
        // The order comes from within the switch. It must already count as a path inside scene 2:
        // taken for one from the old scene, it would find no gate and ask the scripts.
        Managers.Events.AddEventListener(EventName.OnMateReady, (_, _) => hero.PathTo(2, 9, 5, 0, Arrived));

        world.ChangeScene(2, 5, 5);
        world.Advance(2);

        Assert.Equal([new Vector2(9, 5)], _arrivals);
        Assert.Empty(loads());
    }

    [Theory]
    [InlineData("the switch comes twice")]
    [InlineData("the scripts walk him")]
    [InlineData("he follows an actor")]
    public void Nothing_of_the_old_scene_moves_or_holds_him_in_the_new_one(string trouble)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        if (trouble == "the switch comes twice")
            Managers.Events.FireEvent(EventName.OnSwitchScene, null, new SceneEventArgs(Here, 3, 0, 0));
        // No actor 77 exists, so he would head for the given place, (30, 30), if the following
        // outlived the switch.
        if (trouble == "he follows an actor")
            world.Lua($"Export2Lua.SetFollowActor(77) Export2Lua.SetFollowPlayerPos({Here}, 30, 30)");
        if (trouble == "the scripts walk him")
        {
            world.Lua($"Export2Lua.SetControlEnabled(false) Export2Lua.PathTo({Here}, 35, 20, 0, nil)");
            world.Advance(0.5f);
        }

        world.ChangeScene(Here, 5, 5);
        world.Lua("Export2Lua.CancelFollowPlayer()");
        world.Advance(1);

        Assert.Equal(new Vector2(5, 5), hero.Place());
        // The count falls to -1 for the one lock that the scripts set, and the switch must leave
        // that lock alone. In the other cases it has to be back at 0, also after the doubled
        // event.
        Assert.Equal(trouble == "the scripts walk him" ? -1 : 0, hero.actorController.EnableControlRefer);
    }

    [Fact]
    public void He_falls_where_he_dies_and_the_server_hears_the_end_of_his_walk()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play(5, 20);
        hero.PathTo(Here, 35, 20, 0, Arrived);
        world.Advance(1);
        // Taken while he still walks, so any step after the death would show.
        Vector2 place = hero.Place();

        world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Advance(2);

        Assert.Equal(place, hero.Place());
        Assert.Single(world.Sent<C2S.MoveEnd>());
    }

    [Fact]
    public void Where_the_last_leader_was_is_forgotten_with_him()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();

        // The place was given for the first leader. If it survived the cancelling, he would walk
        // to (35, 35) for the second one.
        world.Lua($"""
            Export2Lua.SetFollowPlayer('Mei', 0) Export2Lua.SetFollowPlayerPos({Here}, 35, 35) Export2Lua.CancelFollowPlayer()
            Export2Lua.SetFollowPlayer('Bo', 0)
            """);
        world.Advance(1);

        Assert.Equal(new Vector2(20, 20), hero.Place());
    }

    [Fact]
    public void A_robot_who_wanders_for_an_hour_is_never_stuck_and_every_path_ends_once()
    {
        // The fixed seed makes each run the same, so a failure can be repeated.
        var dice = new Random(5);
        (int X, int Z, int Size)[] rocks = [.. Enumerable.Range(0, 45).Select(_ => (dice.Next(40), dice.Next(40), dice.Next(1, 4)))];
        // The cast to uint checks both ends at once: left of a rock the difference is negative and
        // turns into a huge number, so -1 becomes 4294967295 and isn't below the size. The start
        // cell is kept free.
        using var world = new TestWorld(ground: Ground((x, z) =>
            (x, z) != (20, 20) && rocks.Any(rock => (uint)(x - rock.X) < rock.Size && (uint)(z - rock.Z) < rock.Size) ? '#' : '.'));
        LocalPlayer hero = world.Play(20.5f, 20.5f);
        world.Stepped += () => AssertOnFreeGround(world);
        int paths = 0;

        while (world.Runtime.Clock.Time < 3600)
        {
            if (dice.Next(2) == 0)
            {
                Steer(dice.NextSingle() * MathF.Tau, dice.Next(1, 60));
            }
            else
            {
                var target = new Vector2(dice.NextSingle() * 40, dice.NextSingle() * 40);
                _arrivals.Clear();
                // A target inside a rock starts no path, so another one is drawn.
                if (hero.PathTo(Here, target.X, target.Y, 0, Arrived) != LocalPlayer.PathStarted)
                    continue;
                world.Until(() => !hero.UnderPathing);
                Assert.InRange(Vector2.Distance(Assert.Single(_arrivals), target), 0, 1);
                paths++;
            }

            Vector2 place = hero.Place();
            // From where he stands he must get away in at least one of eight directions, 45
            // degrees apart. Any stops at the first that moves him.
            Assert.True(Enumerable.Range(0, 8).Any(eighth => Steer(eighth * MathF.Tau / 8, 6) != place), $"Stuck at {place}");
        }
        // Guards against a run that passes because hardly a path was started.
        Assert.True(paths > 300);

        Vector2 Steer(float radians, int frames)
        {
            for (; frames > 0; frames--)
            {
                // The stick is pushed again before each frame. After its release one more frame
                // runs before the place is read.
                hero.actorController.JoyStickMove(new Vector3(MathF.Cos(radians), MathF.Sin(radians), 0));
                world.Frames(1);
            }
            hero.actorController.JoyStickStop();
            world.Frames(1);
            return hero.Place();
        }
    }

    [Fact]
    public void He_asks_where_the_leader_is_walks_there_and_joins_his_fight()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play(5, 20);
        Func<string[]> queries = world.Spy("QueryFollowPlayer");
        world.Advance(1.5f);

        world.Lua("Export2Lua.SetFollowPlayer('Player 101', 4)");
        world.Advance(2);
        // Until he is told the place he keeps asking, here twice in 2 seconds.
        Assert.Equal(["Player 101,4", "Player 101,4"], queries());
        world.Lua("Export2Lua.SetFollowPlayerPos(1, 15, 20)");
        world.Advance(1);
        var leader = (Player)world.Spawn(ActorType.ePlayer, 25, 20);
        CustomActor toad = world.Spawn(ActorType.eMonster, 24, 21, Toad);
        world.Advance(3);
        // He closes in on the leader at 25 but stops about 3 units short.
        Assert.Equal(22, hero.Place().X, 0.4);

        // The leader's target becomes his own, so his first attack must name the toad.
        leader.remoteTargetId = toad.globalId;
        world.Advance(0.5f);
        Assert.Equal(toad.globalId, world.Sent<C2SBattle.NormalAttack>()[0].TargetId);
        // Steering by hand ends the following, and the name is nil from then on.
        world.Hold(Engine.Key.A, 1);
        Assert.Null(world.Lua("return Export2Lua.GetCurrentFollowPlayerName()"));
    }

    [Fact]
    public void Near_a_followed_actor_he_asks_for_its_speed_and_gives_it_back_at_the_end()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play(10, 20);
        Func<string[]> speeds = world.Spy("OnBeginFollowSetSpeed");
        CustomActor leader = world.Spawn(ActorType.ePlayer, 20, 20);
        leader.speed = 2;

        hero.SetFollowActor(leader.globalId);
        world.Advance(0.5f);
        // He is still far from the leader, and the request mustn't come before he is near.
        Assert.Empty(speeds());
        world.Advance(3);
        hero.StartAutoFight(null);

        Assert.InRange(Vector2.Distance(hero.Place(), leader.Place()), 0, 1);
        // Distinct folds repeated requests into one. The call without a value has to follow the
        // request for 190, as starting a fight ends the following.
        Assert.Equal(["190", ""], speeds().Distinct());
    }

    private static void AssertOnFreeGround(TestWorld world)
    {
        Vector2 place = world.Hero.Place();
        // The cell is the whole part of the place, with z in the Y of the vector.
        if (world.Logic.MateScene.IsBlock((uint)place.X, (uint)place.Y, false))
            Assert.Fail($"He stands in a blocked cell at {place}");
    }

    /// <summary>
    /// Reads the place at the moment of the call, so an arrival that is reported too early shows up
    /// as a wrong place.
    /// </summary>
    private void Arrived() => _arrivals.Add(ActorMgr.localPlayer!.Place());
}
