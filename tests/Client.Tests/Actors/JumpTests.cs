/*
 * Covers the arc of a leap, short hops, chains of leaps, and what stops or interrupts them. The
 * player starts at (10, 0, 10), and a step handler notes his action in _clips whenever it changes,
 * so a test can compare the whole sequence. BigJump takes landing points, flight times, wind-ups,
 * rests and a count. Script calls to Player.SetIsJumping are recorded to see when the end is
 * reported.
 */
using System.Numerics;
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class JumpTests : IDisposable
{
    /// <summary>
    /// The heights 1, 4 and 0 make him climb twice and then drop.
    /// </summary>
    private static readonly Vector3[] s_stones = [new(20, 1, 10), new(20, 4, 20), new(30, 0, 20)];

    private readonly TestWorld _world = Cast.World();
    private readonly Player _player;
    private readonly List<string> _clips = [];

    public JumpTests()
    {
        _player = _world.Settled(_world.NewPlayer());
        _world.Record("Player.SetIsJumping");
        _world.Stepped += () =>
        {
            if (_player.CurActionName != _clips.LastOrDefault())
                _clips.Add(_player.CurActionName);
        };
    }

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The first two rows fit a parabola: 20 - 16 = 4 after one second means a pull of 32, so the
    /// top comes at 20 / 32 = 0.625 s. In the short third row the top lies at 0.16 of 0.2 s, which
    /// leaves a fifth of the leap for the fall.
    /// </summary>
    [Theory]
    [InlineData(1, 4, 20, 0.625f)]
    [InlineData(1, -5, 10, 1 / 3f)]
    [InlineData(0.2f, 4, 20, 0.16f)]
    public void A_leap_ends_at_the_height_of_its_landing_and_always_shows_a_fall(float seconds, float climb, float speed, float riseSeconds)
    {
        JumpArc arc = JumpArc.Leap(seconds, climb, boost: 0.5f);

        Assert.Equal(speed, arc.Speed, 0.001f);
        Assert.Equal(riseSeconds, arc.RiseSeconds, 0.001f);
        Assert.Equal(climb, arc.HeightAt(seconds), 0.001f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void In_a_hop_his_model_rises_and_his_shadow_stays(int daysOfPlay)
    {
        Pass(daysOfPlay);
        Vector3 shadow = _player.modelShadow!.Transform.LocalPosition;

        _world.Receive(new S2CBattle.Jump(_player.globalId, 1000, 1000, 1600, 1000));
        _world.Advance(0.3f);
        // The hop goes from x = 10 to 16, so after 0.3 s he is halfway. The shadow's world height
        // still equals its old local height, which shows that the model rises and not the actor.
        AssertNear(new Vector3(13, 0.81f, 10), _player.model!.Transform.Position, 0.01f);
        Assert.Equal(shadow.Y, _player.modelShadow.Transform.Position.Y, 0.001f);
        _world.Advance(2);

        AssertNear(new Vector3(16, 0, 10), _player.model.Transform.Position);
        AssertNear(shadow, _player.modelShadow.Transform.LocalPosition);
        Assert.Equal(["Jump1", "Jump2", "Jump3", "Idle"], _clips);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void He_leaps_from_stone_to_stone_with_wind_up_and_rest_and_never_jerks(int daysOfPlay)
    {
        Pass(daysOfPlay);
        Vector3 last = _player.GetPositon();
        float longestStep = 0;
        // Keeps the longest distance covered in a single step. The lower bound below proves that
        // he moved, the upper one that he didn't skip ahead.
        _world.Stepped += () =>
            (longestStep, last) = (Math.Max(longestStep, Vector3.Distance(last, _player.GetPositon())), _player.GetPositon());

        // One second of flight per leap, a wind-up of one second before the first, no rest on
        // stone one and a second's rest on stone two. That is why Jump3 is missing after the first
        // leap and JumpReady1 comes just once.
        _player.BigJump(s_stones, [1, 1, 1], [1, 0, 0], [0, 1], 3);
        _world.Advance(0.5f);
        // Comes during the wind-up and must be ignored; otherwise he would end at (1, 1, 1).
        _player.BigJump([Vector3.One], [1], [0], [], 1);
        _world.Advance(7);

        Assert.Equal(["JumpReady1", "Jump1", "Jump2", "Jump1", "Jump2", "Jump3", "Jump1", "Jump2", "Jump3", "Idle"], _clips);
        AssertNear(s_stones[2], _player.GetPositon());
        Assert.InRange(longestStep, 0.3f, 0.8f);
        Assert.Equal(["Player.SetIsJumping false"], _world.Calls());
    }

    /// <summary>
    /// A count of 200 stops at the third stone. The empty arrays show that missing times, wind-ups
    /// and rests are accepted.
    /// </summary>
    [Theory]
    [InlineData(0, 10, 10)]
    [InlineData(200, 30, 20)]
    public void He_leaps_to_no_more_points_than_there_are(byte count, float x, float z)
    {
        _player.BigJump(s_stones, [], [], [], count);
        _world.Advance(5);

        AssertNear(new Vector3(x, 0, z), _player.GetPositon());
        Assert.False(_player.IsJumping());
    }

    [Fact]
    public void A_leap_without_a_way_to_go_is_over_at_once()
    {
        // The goal is straight above him. He must be there without a frame passing, and the script
        // must still hear of the end.
        _player.BigJump(new Vector3(10, 3, 10), 1, 1);

        AssertNear(new Vector3(10, 3, 10), _player.GetPositon());
        Assert.False(_player.IsJumping());
        Assert.Equal(["Player.SetIsJumping false"], _world.Calls());
    }

    [Fact]
    public void A_leap_that_is_stopped_during_its_wind_up_never_flies()
    {
        _player.BigJump(s_stones, [1, 1, 1], [1, 0, 0], [], 3);
        // Halfway through the wind-up of one second, so he is still on the ground.
        _world.Advance(0.5f);

        _player.StopBigJump();
        _world.Advance(3);

        AssertNear(new Vector3(10, 0, 10), _player.GetPositon());
    }

    [Fact]
    public void A_leap_that_is_stopped_during_a_rest_goes_no_further()
    {
        _player.BigJump(s_stones, [1, 1, 1], [], [1], 3);
        // The first leap is complete by then, so he stays on stone one, at its height.
        _world.Until(() => _player.jumpState == CustomActor.JumpState.Rest);

        _player.StopBigJump();
        _world.Advance(5);

        AssertNear(s_stones[0], _player.GetPositon());
    }

    [Fact]
    public void A_leap_ends_the_walk_that_he_was_still_on()
    {
        _world.Walk(_player, 10, 20);
        _world.Frames(3);

        _player.BigJump(s_stones[0], 1, 0);
        _world.Advance(3);

        AssertNear(s_stones[0], _player.GetPositon());
    }

    [Fact]
    public void A_walk_that_is_announced_in_the_air_begins_where_he_lands()
    {
        _player.BigJump(new Vector3(20, 0, 10), 1, 0);
        _world.Frames(5);

        // Arrives in the air and has to wait; the looser tolerance on landing allows for a first
        // bit of the walk.
        _world.Walk(_player, 20, 12);
        _world.Until(() => !_player.IsLeaping);
        AssertNear(new Vector3(20, 0, 10), _player.GetPositon(), 0.1f);
        _world.Advance(2);

        AssertNear(new Vector3(20, 0, 12), _player.GetPositon());
    }

    [Theory]
    [InlineData(20, true)]
    [InlineData(10, false)]
    public void The_servers_placing_ends_a_leap_unless_it_names_its_landing(float x, bool fliesOn)
    {
        LocalPlayer hero = _world.SpawnHero(10, 10);
        hero.BigJump([new Vector3(20, 0, 10)], [1], [], [], 1);
        _world.Frames(5);

        _world.Receive(new S2C.SetPos(hero.globalId, WireUnits.ToPixels(x), 1000));
        _world.Frames(1);
        // Height tells the cases apart after one frame: a placing at the landing point leaves him
        // in the air, another puts him on the ground.
        Assert.Equal(fliesOn, hero.GetPositon().Y > 0);
        _world.Advance(3);

        AssertNear(new Vector3(x, 0, 10), hero.GetPositon());
        // However the leap ended, the hero must be free to move again.
        Assert.True(hero.CanMove());
    }

    /// <summary>
    /// Lets days go by in a single frame, then restores the normal step and forgets clips noted
    /// meanwhile. After 20 days, 1,728,000 s, neighbouring float values lie 0.125 s apart, so jumps
    /// timed by a float total would jerk.
    /// </summary>
    private void Pass(int days)
    {
        float step = _world.Runtime.Clock.ManualStep!.Value;
        _world.Runtime.Clock.ManualStep = days * 24 * 60 * 60;
        _world.Frames(1);
        _world.Runtime.Clock.ManualStep = step;
        _clips.Clear();
    }
}
