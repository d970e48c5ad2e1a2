/*
 * Drives the hero through the Export2Lua functions that scripts call, and through key presses,
 * clicks and server messages, then checks his state and what the scripts were told. A test that
 * needs the game builds its own world, in which Play puts the hero at (20, 20), and lets game time
 * run with Advance, Frames or Hold. Spy puts a recorder in the place of a script function: it
 * keeps the arguments of each call as text and may answer with a script expression. It must exist
 * before a script passes it by name, or nil is passed. The last test feeds a StepTimer directly.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Client.Tests.LocalPlay.Playing;

namespace Client.Tests.LocalPlay;

/// <summary>
/// Xunit doesn't run the classes of one collection in parallel. These tests need that, because they
/// share static state such as LogicManager's camera.
/// </summary>
[Collection("Runtime")]
public class LocalPlayerApiTests
{
    [Fact]
    public void Without_a_player_members_do_nothing_or_raise_an_error()
    {
        using var world = new TestWorld();

        // The parentheses round each pcall keep only its first result, so false means that the
        // call raised an error, and the message doesn't add to the answers. Numbers come back as
        // doubles, hence 0.0 for the path reason.
        object? answers = world.Lua("""
            local E = Export2Lua
            E.SetNewLevel(3) E.UpdateFightSkillInfo(1, 202, 1, true) E.SetAutoFight(true, nil) E.PathTo(1, 2, 3, 0, nil)
            E.TrackScene(1, 2, 3, error) E.SetChangeShowId(5) E.SetPlayerMoveLimit(4, 4) E.OnSwitchAutoFight(print) E.ClearLocalPlayer()
            return E.GetAutoFightState(), E.GetPathReason(), E.GetCurrentFollowPlayerName(),
              (pcall(E.SetName, "Lin")), (pcall(E.SwitchAutoFight)), (pcall(E.GetAngle, 1))
            """);

        Assert.Equal(new object[] { false, 0.0, "", false, false, false }, answers);
    }

    [Fact]
    public void Tracking_waits_until_he_can_move_and_answers_at_once_where_he_stands()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        Func<string[]> arrivals = world.Spy("Arrived");

        world.Lua("Export2Lua.TrackScene(1, 20, 20, Arrived)");
        Assert.Single(arrivals());
        // Both orders below fall into the stun, and the second replaces the first. Only the walk
        // to (23, 20) reports, which makes two arrivals with the one above. After 1.3 seconds he
        // is still on his way, so its reason, 5, can be read.
        hero.battleModule.SetTimeLimitState(BattleState.eCanNotMove, 1);
        world.Lua("Export2Lua.TrackScene(8, 20, 20, Arrived) Export2Lua.TrackScene(1, 23, 20, Arrived, 5)");
        world.Advance(1.3f);
        Assert.Equal(5.0, world.Lua("return Export2Lua.GetPathReason()"));
        world.Advance(1);

        Assert.Equal(2, arrivals().Length);
        Assert.Equal(new Vector2(23, 20), hero.Place());
    }

    /// <summary>
    /// He starts at x = 20, so the rows are ways of 4 and 6 units, one on each side of the length
    /// from which he mounts. The button then toggles: who walked gets up, who rode gets down, and
    /// neither leaves his place.
    /// </summary>
    [Theory]
    [InlineData(24, false)]
    [InlineData(26, true)]
    public void For_a_longer_way_he_mounts_and_the_ride_button_lets_him_down(int x, bool mounts)
    {
        using var world = new TestWorld(content => content.AddRows("configs/mount/mountFacade.csv", "nId=900;nHeight=2;nModel=1"));
        LocalPlayer hero = world.Play();
        world.Spy("ShowMountOpenMsg", "true");

        world.Lua($"Export2Lua.SetEquipMountId(900) Export2Lua.PathTo(1, {x}, 20, 0, nil)");
        world.Advance(2);
        Assert.Equal((x, mounts), (hero.Place().X, hero.mountShowed));
        world.Click("oJoyPanel/oImgHorseBg");
        world.Settle();

        Assert.Equal((x, !mounts), (hero.Place().X, hero.mountShowed));
    }

    [Fact]
    public void Who_dies_while_his_mount_still_loads_rises_on_foot()
    {
        using var world = new TestWorld(content => content.AddRows("configs/mount/mountFacade.csv", "nId=900;nHeight=2;nModel=1"));
        LocalPlayer hero = world.Play();
        world.Spy("ShowMountOpenMsg", "true");
        world.Lua("Export2Lua.SetEquipMountId(900) Export2Lua.OnMountOperater()");

        // No frame has run since the order to mount, so the mount finishes loading while he is
        // dead. A late load that still seated him would show after he rises.
        world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Advance(3);
        world.Receive(new S2CBattle.Reviviscent(hero.globalId));
        world.Advance(1);

        Assert.False(hero.mountShowed);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void A_rider_s_camera_keeps_its_distance_in_the_next_level_and_comes_back_when_he_dismounts(float zoom)
    {
        using var world = new TestWorld(content =>
        {
            content.AddRows("configs/mount/mountFacade.csv", "nId=900;nHeight=2;nModel=1");
            content.AddRows("configs/scene/scene.csv", "nId=901;sSceneFileName=Heath");
        });
        LocalPlayer hero = world.Play();
        world.Spy("ShowMountOpenMsg", "true");
        // Riding takes 1.5 off this value and the zoom adds its own amount. With zoom 2 and a
        // start at d, the test expects d + 0.5 on the mount and d + 2 on foot.
        float onFoot = Distance() + zoom;
        world.Lua("Export2Lua.SetEquipMountId(900)");
        hero.OnMountOperater();
        world.Advance(2);
        // The zoom comes while he rides, so it has to outlast both the scene change and the
        // dismounting.
        if (zoom != 0)
            LogicManager.Zoom(zoom, 0);

        world.ChangeScene(901, 20, 20);
        world.Advance(2);
        Assert.Equal(onFoot - 1.5, Distance(), 0.01);
        hero.OnMountOperater();
        world.Advance(2);
        Assert.Equal(onFoot, Distance(), 0.01);

        static float Distance() => LogicManager.cameraMiddle!.Transform.LocalPosition.Z;
    }

    /// <summary>
    /// The actor stands straight along z from the hero, so the angle is the size of the facing
    /// without its sign. Past 90 degrees the answer is 0, the same as for an actor straight ahead.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(91, 0)]
    [InlineData(45, 45)]
    [InlineData(-30, 30)]
    [InlineData(180, 0)]
    public void The_angle_counts_only_for_actors_ahead(int facing, double degrees)
    {
        using var world = new TestWorld();
        world.Play();
        CustomActor ahead = world.Spawn(ActorType.ePlayer, 20, 27);

        object? angle = world.Lua($"Export2Lua.SetPlayerAngle({facing}) return Export2Lua.GetAngle({ahead.globalId})");

        Assert.Equal(degrees, (double)angle!, 0.05);
    }

    [Fact]
    public void A_skill_listener_that_was_set_twice_hears_twice_and_nothing_once_removed()
    {
        using var world = new TestWorld();
        world.Play();
        Func<string[]> casts = world.Spy("Cast");

        world.Lua("Export2Lua.SetSkillEventListener(Cast) Export2Lua.SetSkillEventListener(Cast)");
        world.Hold(Key.Digit1, 0.1f);
        // One removal must drop both registrations, or the second press would add entries to the
        // two from the first.
        world.Lua("Export2Lua.RemoveSkillEventListener()");
        world.Hold(Key.Digit1, 2);

        Assert.Equal(["201,0", "201,0"], casts());
    }

    [Fact]
    public void A_player_who_does_nothing_is_handed_to_the_scripts_until_they_take_over()
    {
        using var world = new TestWorld();
        // The second argument is evaluated at each call. TakesOver is nil until the script below
        // sets it, so the answer of HangUp changes during the test.
        Func<string[]> actions = world.Spy("Act", "false"), hangUps = world.Spy("HangUp", "TakesOver");
        world.Lua("Export2Lua.RegisteAutoDoAction(Act) Export2Lua.RegisteIdleAutoFight(HangUp)");
        LocalPlayer hero = world.Play();
        world.Hold(Key.D, 0.2f);

        world.Advance(hero.IdleStopNoticeTime + 4);
        Assert.Equal(2, hangUps().Length);
        world.Lua("TakesOver = true");
        // The third call of HangUp is answered with true and ends the asking, however long the
        // wait goes on.
        world.Advance(hero.nAutoDoActionTime + 10);

        Assert.Equal((1, 3), (actions().Length, hangUps().Length));
    }

    [Fact]
    public void He_sits_only_when_the_scripts_allow_it_and_not_in_a_fight()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Spy("CheckCanSit", "MaySit");
        Func<string[]> sits = world.Spy("CBattleModule.OnSitdown");

        // MaySit is still nil, so this try is refused, and the next one fails because of the skill
        // just cast. After 7 quiet seconds the button succeeds, so the single recorded call is the
        // click's.
        hero.Sitdown();
        world.Lua("MaySit = true");
        world.Hold(Key.Digit1, 0.1f);
        hero.Sitdown();
        Assert.Empty(sits());
        world.Advance(7);
        world.Click("oSkillPanel/oSkillMain/oImgSitBg");

        Assert.Single(sits());
        Assert.True(hero.HasPlayerState(PlayerState.eSitdown));
    }

    [Fact]
    public void The_arrow_points_round_a_wall_and_ends_at_its_place()
    {
        using var world = new TestWorld(ground: Ground((x, z) => x == 25 && z < 30 ? '#' : '.'));
        LocalPlayer hero = world.Play();

        world.Lua("Export2Lua.SetTargetTip(30, 20, false)");
        world.Frames(1);
        // The way leads over the wall's end near (25, 30), which lies in direction (5, 10) from
        // him. An arrow straight at the target would be about 63 degrees off.
        Assert.InRange(Vector3.Angle(new Vector3(5, 0, 10), hero.TF.Find("TargetTipRoot")!.Forward), 0, 5);
        hero.StartAutoFight(null);
        hero.SetPlayFuncData(1, false);
        world.Advance(7);

        Assert.Equal(new Vector2(30, 20), hero.Place());
        Assert.False(hero.PathToPoint(0));
    }

    [Fact]
    public void The_scripts_hear_once_that_his_first_step_has_ended_the_trusteeship()
    {
        using var world = new TestWorld();
        world.Play();
        Func<string[]> ends = world.Spy("CBattleModule.StopTrusteeExpState");
        world.Lua("Export2Lua.SetPlayerTrusteeState(true)");
        world.Advance(10);
        Assert.Empty(ends());

        // The key is held over many frames, yet the scripts may hear of it only once.
        world.Hold(Engine.Key.W, 0.5f);

        Assert.Single(ends());
    }

    [Fact]
    public void Feet_step_at_their_share_of_the_run_clip()
    {
        // With a cycle of 0.8 from time 10, foot 0 is due at 10 + 0.25 * 0.8 = 10.2 and foot 1 at
        // 10.6. The third entry would be due at 10.08, but FootCount leaves it out.
        var print = new ActorFootPrint { FootCount = 2 };
        (print.StartTime[0], print.StartTime[1], print.StartTime[2]) = (0.25f, 0.75f, 0.1f);
        var steps = new StepTimer();

        steps.Start(print, cycle: 0.8f, now: 10);

        // Each call takes at most one due foot. After the gap up to 15 each foot comes once and
        // then nothing, so missed cycles aren't made up.
        float[] times = [10.19f, 10.21f, 10.59f, 10.61f, 15, 15, 15];
        Assert.Equal([null, 0, null, 1, 0, 1, null], times.Select(time => steps.TakeDueFoot(time + 0.001f)));
    }
}
