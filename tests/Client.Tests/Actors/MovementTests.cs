/*
 * Tests how actors get from place to place: by server message, free walk, dash and cut scene. The
 * clock runs in frames of a thirtieth of a second, so positions can be worked out by hand from
 * speed and frame count. A player gathers speed first, while a monster moves at full speed from
 * its first frame, which is why the sums differ between tests. The ground lies at height 2, and a
 * wall on the east side stops whatever is led by the grid.
 */
using System.Numerics;
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class MovementTests : IDisposable
{
    /// <summary>
    /// The way covered in one frame at 5 units a second, about 0.167.
    /// </summary>
    private const float Step = 5 / 30f;

    /// <summary>Two units high, with a wall from x = 20 on.</summary>
    private readonly TestWorld _world = Cast.World(
        ground: ". 2 free\n# 2 blocked\n\n" + string.Join('\n', Enumerable.Repeat(new string('.', 20) + "##", 20)));

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_player_gets_up_to_speed_runs_evenly_over_the_ground_and_stands_at_the_goal()
    {
        Player player = _world.Settled(_world.NewPlayer(5, 10));
        AssertNear(new Vector3(5, 2, 10), player.GetPositon());
        // Starts with the place of departure, so the index equals the number of steps made: xs[3]
        // is where he is after 0.1 seconds.
        List<float> xs = [5];
        _world.Stepped += () => xs.Add(player.GetPositon().X);

        _world.Walk(player, 15, 10);
        _world.Advance(1);
        Assert.Equal("Run", player.Clip());
        AssertNear(Vector3.UnitX, player.GetDir());
        _world.Advance(1.5f);

        // From rest at 25 units per second squared, 0.1 seconds give 5.125. Full speed is reached
        // after 0.2 seconds, or 6 frames and 0.5 units; the other 9.5 units take 57 frames, so
        // steps 7 to 63 are even and the last one ends at the goal.
        Assert.Equal(5 + (0.5f * 25 * 0.1f * 0.1f), xs[3], 0.001f);
        Assert.All(xs[6..63].Zip(xs[7..64], (from, to) => to - from), step => Assert.Equal(Step, step, 0.001f));
        AssertNear(new Vector3(15, 2, 10), player.GetPositon());
        Assert.False(player.IsMoving());
        Assert.Equal("Idle", player.Clip());
    }

    [Fact]
    public void Without_a_mesh_the_grid_tells_how_far_a_straight_walk_gets()
    {
        Player player = _world.Settled(_world.NewPlayer(5, 10));
        // The load fails and logs an error, which is taken away here. With no mesh the ray follows
        // the grid and ends in the last free column before x = 20.
        Assert.False(NavMesh.LoadNav("missing.pav"));
        _world.TakeErrors();
        Assert.True(player.RayCast(player.GetPositon(), new Vector3(30, 2, 10), out Vector3 reached));
        Assert.Equal(19, (int)reached.X);
    }

    [Fact]
    public void A_new_goal_or_speed_takes_effect_from_where_he_is_without_a_jolt()
    {
        Monster toad = _world.Settled(_world.NewMonster(x: 5, z: 5));
        _world.Walk(toad, 15, 5);
        _world.Frames(6);

        // Place is sent in hundredths, so this leads to (6, 15). After 6 frames at speed 5 he is
        // at x = 6 and turns there without a jump, and 6 more frames bring him 1 unit along z.
        _world.Receive(new S2C.ChangePath(toad.globalId, 600, 1500));
        _world.Frames(6);
        AssertNear(new Vector3(6, 2, 6), toad.GetPositon());

        // The speed rises to 10 units a second: 6 frames now cover 2 units, from z = 6 to 8.
        _world.Receive(new S2C.SetSpeed(toad.globalId, 1000));
        _world.Frames(6);
        AssertNear(new Vector3(6, 2, 8), toad.GetPositon());
    }

    [Fact]
    public void A_player_who_sets_out_before_his_model_has_come_runs_in_it()
    {
        Player player = _world.NewPlayer(1, 10);

        // 18 units take more than three seconds, so he is still on his way when the model comes
        // and must start in the running clip, not in the idle one.
        _world.Walk(player, 19, 10);
        _world.Settle();

        Assert.Equal("Run", player.Clip());
    }

    [Fact]
    public void A_player_who_staggers_on_the_way_runs_on()
    {
        Player player = _world.Settled(_world.NewPlayer(1, 10));
        _world.Walk(player, 19, 10);

        player.Struck(null, 1, false, isYinZhi: true, default);
        _world.Advance(1.5f);

        Assert.Equal("FightRun", player.Clip());
    }

    [Fact]
    public void A_hidden_actor_is_at_his_goal_at_once_and_stands_there_when_shown()
    {
        Monster toad = _world.Settled(_world.NewMonster());
        toad.SetVisible(false);

        // Nobody sees him, so he is put at the goal without a single frame of walking, and no rest
        // of the walk may play when he is shown.
        _world.Walk(toad, 15, 15);
        AssertNear(new Vector3(15, 2, 15), toad.GetPositon());

        toad.SetVisible(true);
        _world.Advance(0.5f);
        Assert.Equal("Idle", toad.Clip());
    }

    [Fact]
    public void A_free_walk_ends_before_a_wall_and_at_the_wall_he_only_turns()
    {
        Monster toad = _world.Settled(_world.NewMonster(x: 17));

        Assert.True(toad.StartMove(new Vector3(30, 2, 10), 0, true, false, false));
        _world.Advance(2);
        Assert.InRange(toad.GetPositon().X, 19, 20);

        // Turned aside first, so that the check of the direction can tell a real turn from the one
        // he had before. StartMove returns false because there is no way to go, but he still faces
        // the wall.
        toad.SetDirection(Vector3.UnitZ, true);
        Assert.False(toad.StartMove(new Vector3(30, 2, 10), 0, true, false, false));
        _world.Advance(1);
        AssertNear(Vector3.UnitX, toad.GetDir());
    }

    [Fact]
    public void He_waits_at_a_corner_for_the_next_leg()
    {
        Monster toad = _world.NewMonster();

        toad.StartMove(new Vector3(11, 2, 10), 0, true, pauseByCorner: true, forceRun: true);
        _world.Advance(1);

        // With pauseByCorner the end of the leg is not the end of the walk: he waits for another
        // goal until StopLocalMove ends it.
        Assert.True(toad.ReachCorner());
        toad.StopLocalMove();
        Assert.False(toad.IsMoving());
    }

    /// <summary>
    /// Half a second makes 15 frames. Zero is raised to the shortest dash, 3 frames or 0.1 seconds,
    /// and the time really used comes back through the ref argument.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 15)]
    [InlineData(0, 3)]
    public void A_dash_takes_its_own_time_whatever_his_speed(float seconds, int frames)
    {
        Monster toad = _world.NewMonster();

        Assert.True(toad.MoveTo(new Vector3(16, 0, 10), 0, ref seconds, true));
        // At this speed the 6 units would take 6 seconds, so arriving on the last frame shows that
        // the speed plays no part.
        toad.Speed = 1;
        _world.Frames(frames - 1);
        Assert.True(toad.IsMoving());
        _world.Frames(1);

        Assert.Equal(frames / 30f, seconds, 0.001f);
        AssertNear(new Vector3(16, 2, 10), toad.GetPositon());
    }

    [Fact]
    public void A_cut_scene_tells_the_server_whole_units_and_leaves_the_walking_to_it()
    {
        Monster toad = _world.NewMonster();

        // The server gets whole numbers cut towards zero, so -3.6 becomes -3, while the actor
        // himself keeps 12.7. The second RemoteMove is turned down and sends nothing.
        toad.SetRemotePos(12.7f, -3.6f);
        Assert.True(toad.RemoteMove(5.9f, 6.2f, 0, false));
        Assert.False(toad.RemoteMove(90, 90, 0, false));

        Assert.Equal([new C2S.SetPos(toad.globalId, 12, -3)], _world.Sent<C2S.SetPos>());
        Assert.Equal([new C2S.Move(toad.globalId, 5, 6)], _world.Sent<C2S.Move>());
        Assert.Equal(12.7f, toad.GetPositon().X);
        Assert.False(toad.IsMoving());
    }

    [Fact]
    public void An_actor_whose_model_fails_costs_one_line_and_still_walks_and_leaves()
    {
        // Without a model he must still move and be removed, and the failed load must leave no
        // clone counted as lent.
        _world.Content.Fails = path => path == Cast.ToadModel;
        Monster toad = _world.NewMonster();

        _world.Walk(toad, 15, 10);
        _world.Advance(2);

        Assert.Single(_world.TakeErrors());
        Assert.Equal(15, toad.GetPositon().X);
        _world.Receive(new S2C.DestroyFollower(toad.globalId));
        ActorMgr.ClearMemoryProc();
        Assert.Equal((0, 0), (ActorMgr.Instance.Count, ActorMgr.Models.LentCount));
    }
}
