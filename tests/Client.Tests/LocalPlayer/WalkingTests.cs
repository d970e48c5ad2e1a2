/*
 * Drives the local player through simulated keys, fingers, scripts and server packets, and checks
 * where he ends up, what the server is told and how the camera reacts. A test builds its own
 * TestWorld, and Play spawns the hero, shows the HUD and forgets the packets sent so far, so later
 * counts start at zero. Input goes into the queue and takes effect only when Frames or Advance
 * runs the world. Positions are world units, which the wire carries as hundredths. Much of the
 * state is reached through statics such as LogicManager and ActorController.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Client.Tests.LocalPlay.Playing;

namespace Client.Tests.LocalPlay;

/// <summary>
/// xUnit runs the tests of one collection one after another, which the static game state they share
/// requires.
/// </summary>
[Collection("Runtime")]
public class WalkingTests
{
    private const string Ring = "oJoyPanel/oJoyBorder";

    [Fact]
    public void A_key_starts_the_walk_in_the_next_frame_and_the_server_hears_one_begin_and_one_end()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        LogicManager.sceneMemId = 77;
        hero.SetDirection(Vector3.UnitX, true);

        world.Hands.KeyChange(Key.D, true);
        world.Frames(1);
        // The frame that takes in the key sends nothing yet; the walk and its packet belong to the
        // frame after it.
        Assert.Empty(world.SentPackets);
        world.Frames(1);
        // From 20 to 25 in x, in hundredths: the first destination lies 5 units ahead, and 77 is
        // the scene id set above.
        Assert.Equal(new C2S.MoveBegin(2000, 2000, 2500, 2000, 77), Assert.Single(world.Sent<C2S.MoveBegin>()));
        // The key is down already, so this adds half a second of walking and then the release that
        // ends the walk.
        world.Hold(Key.D, 0.5f);

        Assert.InRange(hero.Place().X, 22, 23);
        Assert.Equal(new C2S.MoveEnd(WireUnits.ToPixels(hero.Place().X), 2000, 77), Assert.Single(world.Sent<C2S.MoveEnd>()));
        // One begin and one end are the whole traffic: holding the key must not send more.
        Assert.Equal(2, world.SentPackets.Count());
        Assert.Equal(CustomActor.ActionType.Idle, hero.currentAction);
    }

    /// <summary>
    /// Before a MoveBegin a change of path is not sent at all. After it, 20.001 becomes 2000, which
    /// is where he stands, and the second 25 repeats the last destination, so only 2500 and 2600 go
    /// out.
    /// </summary>
    [Fact]
    public void A_change_of_path_is_sent_once_for_each_new_destination()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();

        hero.SendChangePath(new Vector3(1, 0, 1));
        hero.SendMoveBegin(new Vector3(-1.5f, 0, 2.345f));
        foreach (float x in (float[])[20.001f, 25, 25, 26])
            hero.SendChangePath(new Vector3(x, 0, 20));
        hero.SetRemoteDirection(-Vector3.UnitZ, true);

        // Bytes 9 to 16 are the destination as two little-endian integers: -1.5 becomes -150, or
        // 6A FF FF FF, and 2.345 becomes 234.
        Assert.Equal([0x6A, 0xFF, 0xFF, 0xFF, 234, 0, 0, 0], world.SentPackets.First()[9..17]);
        Assert.Equal([2500u, 2600], world.Sent<C2S.ChangePath>().Select(change => change.EndX));
        Assert.Equal([4, 0xFF, 0xFF], world.SentPackets.Last());
    }

    [Theory]
    [InlineData(0, false)]
    [InlineData(30, false)]
    [InlineData(45, true)]
    [InlineData(-45, true)]
    [InlineData(80, true)]
    public void He_slides_along_a_wall_unless_he_meets_it_too_squarely(float degreesOffHeadOn, bool slides)
    {
        // The wall fills everything from x 22 on, so he starts half a unit before it.
        using var world = new TestWorld(ground: Ground((x, _) => x >= 22 ? '#' : '.'));
        LocalPlayer hero = world.Play(21.5f);
        (float sin, float cos) = MathF.SinCos(float.DegreesToRadians(degreesOffHeadOn));
        // With an unturned camera root the stick's axes match the world's: cos presses against the
        // wall, and sin moves along it.
        LogicManager.cameraRoot!.Transform.Rotation = Quaternion.Identity;
        world.Stepped += () => hero.actorController.JoyStickMove(new Vector3(cos, sin, 0));
        // He reaches the wall in this time, so what is measured below is the slide alone and not
        // the approach.
        world.Advance(1.5f);

        float before = hero.Place().Y;
        world.Advance(1);

        Assert.InRange(hero.Place().X, 20, 21.9999f);
        // The sign turns a slide to either side into a positive distance. Sliding must bring at
        // least 2 units in the second, while at 0 and 30 degrees he must stand still.
        Assert.InRange((hero.Place().Y - before) * (sin < 0 ? -1 : 1), slides ? 2 : -0.01f, slides ? 5.1f : 0.01f);
    }

    [Fact]
    public void The_stick_comes_to_the_finger_steers_and_goes_home()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // The finger lands 10 pixels from the left edge, too near for the ring to be centred on
        // it.
        Vector2 home = OnScreen(Ring), finger = new(10, 200);

        world.Finger(TouchPhase.Began, finger);
        // Half the ring plus half the ball: kept this far from the edge, the ring leaves room for
        // a ball pushed out to its rim.
        float margin = (Hud(Ring).Transform.Rect.Width + Hud($"{Ring}/oJoyBall").Transform.Rect.Width) / 2;
        Assert.True(Vector2.Distance(new Vector2(margin, 200), OnScreen(Ring)) < 0.1f);
        // The finger goes 300 pixels away, far past the rim, yet the ball may only follow as far
        // as the ring's radius.
        world.Finger(TouchPhase.Moved, OnScreen(Ring) + new Vector2(300, 0));
        world.Advance(1);
        Assert.InRange(hero.Place().X, 24, 25);
        Assert.Equal(Hud(Ring).Transform.Rect.Width / 2, Hud($"{Ring}/oJoyBall").Transform.AnchoredPosition.X, 0.01);
        world.Finger(TouchPhase.Ended, finger);
        world.Frames(1);

        Assert.False(hero.IsMoving());
        Assert.True(Vector2.Distance(home, OnScreen(Ring)) < 0.1f);
    }

    [Theory]
    [InlineData("focus")]
    [InlineData("typing")]
    [InlineData("cut-scene")]
    [InlineData("scene")]
    public void Nothing_stays_down_when_the_input_is_taken_away(string by)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // An attack key is held as well, so that the last check can tell whether it was forgotten
        // too.
        world.Hands.KeyChange(Key.Digit7, true);
        if (by is "focus" or "typing")
            world.Hands.KeyChange(Key.W, true);
        else
            world.Finger(TouchPhase.Began, OnScreen(Ring));
        // Only the last two cases have put this finger down; there the move pushes the stick,
        // while the others walk by key.
        world.Finger(TouchPhase.Moved, OnScreen(Ring) + new Vector2(70, 0));
        world.Frames(3);
        Assert.True(hero.IsMoving());

        switch (by)
        {
            case "focus": world.Hands.FocusLost(); break;
            case "typing": world.Runtime.Events.Select(new SceneObject().AddComponent<InputField>().SceneObject); break;
            case "cut-scene": Managers.Events.FireEvent(EventName.OnPlayPlot, null, null); break;
            default: world.ChangeScene(2, 10, 10); break;
        }
        // Neither the keys nor the finger are released, so only the interruption itself can have
        // stopped him.
        world.Frames(3);

        Assert.False(hero.IsMoving());
        Assert.Equal(Corelay.LocalPlay.Control.EControl.eNone, hero.actorController.GetLastInputAttackKey());
    }

    [Theory]
    [InlineData(0.75f, 0.6f, 36)]
    [InlineData(0.3f, 0.45f, 0)]
    public void A_drag_turns_the_view_except_from_the_lower_left_quarter(float x, float y, float degrees)
    {
        using var world = new TestWorld();
        world.Play();
        Vector3 before = LogicManager.GetCameraEulerAngles();
        // The screen measures 1334 by 750 with y upwards, so the second case starts at about (400,
        // 337), left of and below the middle.
        var start = new Vector2(1334 * x, 750 * y);

        world.Finger(TouchPhase.Began, start);
        // 133.4 pixels are a tenth of the width and turn the view by 36 degrees, a tenth of a
        // circle. The 20 pixels upwards must leave the pitch alone.
        world.Finger(TouchPhase.Moved, start + new Vector2(133.4f, 20));
        world.Finger(TouchPhase.Ended, start + new Vector2(133.4f, 20));
        world.Advance(1);

        Assert.Equal(before.Y + degrees, LogicManager.GetCameraEulerAngles().Y, 0.1);
        Assert.Equal(before.X, LogicManager.GetCameraEulerAngles().X, 0.1);
    }

    /// <summary>It may be a thumb that slides off the stick's panel, or have pressed what closed at once.</summary>
    [Theory]
    [InlineData(Ring, false)]
    [InlineData("oSkillPanel/oSkillMain/oImgNormalHit", true)]
    public void A_finger_that_holds_ui_neither_turns_the_view_nor_keeps_another_from_it(string held, bool closes)
    {
        using var world = new TestWorld();
        world.Play();
        float yaw = LogicManager.GetCameraEulerAngles().Y;
        Vector2 first = OnScreen(held), second = new(1000, 600);
        // The panel vanishes under the finger at the press, so looking again for UI at that place
        // would find none; the finger must still count as taken.
        if (closes)
            Hud(held).On(UiEventKind.PointerDown, _ => ActorController.battlePanel!.SetActive(false));

        world.Finger(TouchPhase.Began, first);
        // This leaves the stick or button for open screen, where a free finger's drag would turn
        // the view.
        world.Finger(TouchPhase.Moved, new Vector2(700, 500));
        world.Finger(TouchPhase.Began, second, finger: 1);
        world.Finger(TouchPhase.Moved, second + new Vector2(133.4f, 0), finger: 1);
        world.Advance(1);

        // Exactly the second finger's tenth of the width: the first has added nothing, and the
        // pair was not taken for a pinch.
        Assert.Equal(yaw + 36, LogicManager.GetCameraEulerAngles().Y, 0.1);
    }

    [Fact]
    public void The_view_does_not_leap_when_a_pinch_leaves_one_finger_on_the_screen()
    {
        using var world = new TestWorld();
        world.Play();
        float yaw = LogicManager.GetCameraEulerAngles().Y;
        Vector2 first = new(700, 500), second = new(1000, 500);

        world.Finger(TouchPhase.Began, first);
        world.Finger(TouchPhase.Began, second, finger: 1);
        // The first finger moves while both are down, so this belongs to the pinch. Taken
        // afterwards for a drag, its 300 pixels would turn the view by about 81 degrees.
        world.Finger(TouchPhase.Moved, first - new Vector2(300, 0));
        world.Finger(TouchPhase.Ended, second, finger: 1);
        world.Advance(1);

        Assert.Equal(yaw, LogicManager.GetCameraEulerAngles().Y, 0.1);
    }

    [Fact]
    public void The_view_does_not_zoom_when_a_thumb_that_has_left_the_sticks_panel_is_lifted()
    {
        using var world = new TestWorld();
        world.Play();
        Vector3 before = LogicManager.cameraMiddle!.Transform.LocalPosition;

        world.Finger(TouchPhase.Began, OnScreen(Ring));
        world.Finger(TouchPhase.Moved, new Vector2(700, 500));
        // A second finger on open screen while the thumb is still down looks like a pinch, but the
        // thumb belongs to the stick.
        world.Finger(TouchPhase.Began, new Vector2(1000, 600), finger: 1);
        world.Finger(TouchPhase.Ended, new Vector2(700, 500));
        world.Advance(1);

        // Compared without tolerance: the camera must not have moved at all.
        Assert.Equal(before, LogicManager.cameraMiddle!.Transform.LocalPosition);
    }

    [Fact]
    public void The_wheel_zooms_and_coasts_on_but_not_while_he_steers()
    {
        using var world = new TestWorld();
        world.Play();
        float start = Distance();
        world.Hands.MouseMove(new Vector2(667, 375));

        world.Hands.MouseWheel(2);
        world.Advance(1);
        Assert.Equal(1.6f + 0.65f, Distance() - start, 0.1);

        // Read anew after the coasting, so that the first zoom does not count in the second check.
        start = Distance();
        world.Hands.KeyChange(Key.W, true);
        // The key needs a frame to be taken in before the wheel turns, and it stays down to the
        // end.
        world.Frames(1);
        world.Hands.MouseWheel(2);
        world.Advance(1);
        Assert.Equal(start, Distance());

        static float Distance() => LogicManager.cameraMiddle!.Transform.LocalPosition.Z;
    }

    [Fact]
    public void The_limit_box_holds_keys_and_paths()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // The box reaches 3 units to each side of where he stands now, so x stays between 17 and
        // 23.
        hero.SetPlayerMoveLimit(3, 3);

        world.Hold(Key.D, 2);
        Assert.InRange(hero.Place().X, 22.5f, 22.999f);
        // The goal at x 5 lies outside the box. He walks to its edge near 17, where the path ends
        // without its arrival callback.
        hero.PathTo(TestWorld.SceneId, 5, 20, 0, () => Assert.Fail("He can't have arrived."));
        world.Advance(3);

        Assert.InRange(hero.Place().X, 17.001f, 17.5f);
        Assert.False(hero.UnderPathing);

        // A dash has carried him out: he can't go farther, but back.
        hero.SetPosition(25, 20);
        world.Hold(Key.D, 1);
        // He stands 2 units outside the box, and a step farther out is refused completely.
        Assert.Equal(25, hero.Place().X);
        world.Hold(Key.A, 1);
        Assert.InRange(hero.Place().X, 17, 23);
    }

    /// <summary>
    /// A full jump goes 6 units, from 20 to 26; row 40 is beyond the ground, so the first case has
    /// no wall. A wall at 24 puts the landing at 23.5, the middle of the last free cell. With a
    /// wall at 21 only 1 unit is free, less than nJumpNear, so he stays and no Jump is sent.
    /// </summary>
    [Theory]
    [InlineData(40, 26)]
    [InlineData(24, 23.5f)]
    [InlineData(21, 20)]
    public void A_jump_lands_before_a_wall_or_does_not_start(int wall, float landing)
    {
        using var world = new TestWorld(
            content => content.SetRows("configs/player/jump.csv", "nJumpFar=6;nJumpNear=1.5;nJumpSpeed=900;nJumpCD=3"),
            Ground((_, z) => z >= wall ? '#' : '.'));
        LocalPlayer hero = world.Play(20.5f);

        world.Hold(Key.J, 2);

        Assert.Equal(landing, hero.Place().Y, 0.05);
        Assert.Equal(landing > 20 ? 1 : 0, world.Sent<C2SBattle.Jump>().Count);
    }

    [Theory]
    [InlineData("nothing")]
    [InlineData("Export2Lua.SetPlayerMoveLimit(2, 2)")]
    [InlineData("Export2Lua.SetControlEnabled(false)")]
    [InlineData("Export2Lua.StartDig()")]
    public void The_server_hears_where_a_jump_ends_that_is_cut_short(string by)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // Long enough to start the jump and short enough that he is still in the air when the
        // script cuts in.
        world.Hold(Key.J, 0.1f);

        if (by != "nothing")
            world.Lua(by);
        world.Advance(2);

        (uint x, uint z) = (WireUnits.ToPixels(hero.Place().X), WireUnits.ToPixels(hero.Place().Y));
        C2SBattle.Jump jump = Assert.Single(world.Sent<C2SBattle.Jump>());
        // The Jump packet has announced the landing at the start, which holds only if nothing cuts
        // in.
        Assert.Equal(by == "nothing", (jump.EndX, jump.EndZ) == (x, z));
        // A jump that ends elsewhere needs one MoveEnd with the true place, while a complete one
        // must send none.
        Assert.Equal(by == "nothing" ? [] : [new C2S.MoveEnd(x, z, LogicManager.sceneMemId)], world.Sent<C2S.MoveEnd>());
    }

    [Theory]
    [InlineData(21.5f)]
    [InlineData(20)]
    public void The_server_hears_where_the_limit_box_has_stopped_a_dash(float start)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        hero.SetPlayerMoveLimit(2, 2);
        // Moved after the box was set, which therefore still ends at z 22; the dash to 26 meets it
        // after half a unit or after 2.
        hero.SetPosition(20, start);

        world.Receive(new S2CBattle.SkillMove(hero.globalId, 2000, 2600, 0, 300, 0, 0, 0));
        world.Advance(1);

        Assert.InRange(hero.Place().Y, start, 22);
        Assert.Equal(WireUnits.ToPixels(hero.Place().Y), Assert.Single(world.Sent<C2S.MoveEnd>()).Z);
    }

    [Theory]
    [InlineData("hop")]
    [InlineData("dash")]
    public void The_server_hears_no_end_of_a_flight_during_which_it_has_placed_him(string flight)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        if (flight == "hop")
            world.Hold(Key.J, 0.1f);
        else
            world.Receive(new S2CBattle.SkillMove(hero.globalId, 2000, 2600, 0, 300, 0, 0, 0));
        world.Advance(0.1f);

        // The server's own placing ends the flight. A MoveEnd after it would report a place the
        // server has just set itself.
        world.Receive(new S2C.SetPos(hero.globalId, 1000, 1000));
        world.Advance(2);

        Assert.Equal((new Vector2(10, 10), 0), (hero.Place(), world.Sent<C2S.MoveEnd>().Count));
    }

    [Fact]
    public void Two_disables_need_two_enables()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        // Disables are counted, and an enable too many is not saved up: the count goes 0, 1, 2, 1,
        // so he is still held. Were the first enable kept as credit, he would be free here.
        world.Lua("for _, on in ipairs { true, false, false, true } do Export2Lua.SetControlEnabled(on) end");

        world.Hold(Key.D, 0.3f);
        Assert.Equal(20, hero.Place().X);
        hero.SetControlEnabled(true);
        world.Hold(Key.D, 0.3f);
        Assert.True(hero.Place().X > 20);
    }

    [Fact]
    public void Attack_keys_that_the_scripts_disable_do_nothing_also_after_a_change_of_scene()
    {
        using var world = new TestWorld(AddMonsters);
        world.Play();
        // The change of scene comes before the disabling, so the switch has to work on the
        // controls as they are after it.
        world.ChangeScene(TestWorld.SceneId, 20, 20);
        world.Receive(new S2C.ReadyForRun());
        world.Spawn(ActorType.eMonster, 20, 22, Toad);

        world.Lua("Export2Lua.SetAttackControlEnabled(false)");
        world.Hold(Key.Digit1, 0.5f);
        Assert.Empty(world.Sent<C2SBattle.NormalAttack>());
        world.Lua("Export2Lua.SetAttackControlEnabled(true)");
        world.Hold(Key.Digit1, 0.5f);

        // The same key and monster now bring attacks, which proves that the silence before came
        // from the switch.
        Assert.NotEmpty(world.Sent<C2SBattle.NormalAttack>());
    }

    [Fact]
    public void Keys_do_not_move_a_hidden_player_also_not_after_a_change_of_scene()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Lua($"Export2Lua.SetVisibleGlobalId({TestWorld.HeroId}, false)");
        // He was hidden before the change, and the new scene must not give the keys back to him.
        world.ChangeScene(2, 20, 20);
        world.Receive(new S2C.ReadyForRun());

        world.Hold(Key.D, 0.5f);
        world.Hold(Key.J, 0.5f);
        Assert.Equal(new Vector2(20, 20), hero.Place());
        world.Lua($"Export2Lua.SetVisibleGlobalId({TestWorld.HeroId}, true)");
        world.Hold(Key.D, 0.5f);

        Assert.InRange(hero.Place().X, 21, 23);
    }

    [Fact]
    public void Steps_sound_of_the_ground_while_he_runs()
    {
        using var world = new TestWorld(content =>
        {
            content.SetRows("configs/player/foot_print.csv", "Type=1;Id=2;Count=2;StartTime1=0.25;StartTime2=0.75");
            content.SetRows("configs/scene/objectMaterialDesc.csv", "MaterialID=3;SoundId=77");
        });
        world.Play();
        var ground = new SceneObject("Ground") { Layer = TerrainUtil.GroundLayer };
        ground.AddComponent<ObjectMaterialDesc>().MaterialID = 3;
        // One unit thick around y -0.5, so its top is at height 0, and it covers x and z from 0 to
        // 40.
        BoxCollider box = ground.AddComponent<BoxCollider>();
        (box.Center, box.Size) = (new Vector3(20, -0.5f, 20), new Vector3(40, 1, 40));

        world.Advance(1);
        // A second of standing on the same ground stays silent, so the sound below comes from
        // running.
        Assert.False(HasSounded());
        world.Hold(Key.D, 0.5f);
        Assert.True(HasSounded());

        // A sound counts as played once a file with its id in the name is in use by the content.
        bool HasSounded() => world.Content.Users.Keys.Any(file => file.Contains("77", StringComparison.Ordinal));
    }

    [Fact]
    public void A_script_can_place_him_while_he_walks_but_only_on_a_place()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Hands.KeyChange(Key.D, true);
        world.Advance(0.3f);

        world.Lua("Export2Lua.SetPlayerPos(5, 5)");
        // In Lua 0 / 0 is NaN. The call must raise an error, which pcall turns into false; the
        // extra brackets keep only that first result.
        Assert.Equal(false, world.Lua("return (pcall(Export2Lua.SetPlayerPos, 0 / 0, 5))"));
        world.Advance(0.3f);

        // The key was never released, so he walks on from 5, and the refused NaN has not spoilt
        // his position.
        Assert.InRange(hero.Place().X, 5.1f, 7);
    }

    [Fact]
    public void A_jump_never_ends_just_outside_the_ground()
    {
        using var world = new TestWorld();
        // A full jump towards lower x would end at -0.5. Cut to an integer that gives cell 0,
        // which exists, so the edge needs care; he must land at 0.5, in the middle of that cell.
        LocalPlayer hero = world.Play(AttrDataProvider.JumpCfg!.nJumpFar - 0.5f, 20.5f);
        hero.SetDirection(-Vector3.UnitX, true);

        world.Hold(Key.J, 0.1f);
        world.Advance(2);

        Assert.Equal(new Vector2(0.5f, 20.5f), hero.Place());
    }

    [Fact]
    public void Walking_and_planning_make_no_garbage()
    {
        // The wall at x 25 is open only from z 30 on, so the path from (5, 5) to (35, 5) is a long
        // detour and planning has real work.
        using var world = new TestWorld(ground: Ground((x, z) => x == 25 && z < 30 ? '#' : '.'));
        LocalPlayer hero = world.Play(5, 5);
        world.Stepped += () => hero.PathTo(TestWorld.SceneId, 35, 5);
        // The first second lets caches and buffers grow, so that their one-time allocations are
        // not counted.
        world.Advance(1);

        // The coordinates are a new text twice a second.
        int dirtyFrames = 0;
        for (int frame = 0; frame < 60; frame++)
        {
            // Counts this thread's allocations only, so work on other threads does not disturb the
            // result.
            long before = GC.GetAllocatedBytesForCurrentThread();
            world.Frames(1);
            dirtyFrames += GC.GetAllocatedBytesForCurrentThread() > before ? 1 : 0;
        }

        // Had he arrived or stopped, the frames would be clean for the wrong reason.
        Assert.True(hero.IsMoving());
        Assert.InRange(dirtyFrames, 0, 8);
    }
}
