/*
 * Drives the fight HUD of a running client and checks what a player would see and what the server
 * would be sent. Apart from the pure arithmetic of the boss layers, a test builds its own
 * TestWorld, enters play, and then acts through direct calls, Lua exports, server messages or
 * fingers on the screen. Changes that need frames, loads or timers show up only after Advance,
 * Frames or Settle has run, so the position of those calls is part of what is tested. Results are
 * read back from the scene by object path with Hud, HudText and HudBar, or from recorded Lua calls
 * and sent messages.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Client.Tests.LocalPlay.Playing;
using static Corelay.LocalPlay.Control;

namespace Client.Tests.LocalPlay;

/// <summary>
/// The tests reach static state such as ActorController.battlePanel, LogicManager.UiCamera and the
/// selected target, so they share one xUnit collection, whose tests do not run in parallel with
/// each other.
/// </summary>
[Collection("Runtime")]
public class HudTests
{
    private const string Frame = "oTargetHeadPane";
    /// <summary>
    /// Has to stay const, because attribute arguments below are built from it.
    /// </summary>
    private const string Skills = "oSkillPanel/oSkillMain";

    /// <summary>
    /// Any health above zero fills at least 0.03 of the bar, so 1 of 1,000,000 is still visible.
    /// The shield bar adds 0.01 to that: 0.5 becomes 0.51 and the floor becomes 0.04. A value or
    /// maximum of zero gives exactly 0, which also covers the division by zero. The text keeps the
    /// true numbers.
    /// </summary>
    [Theory]
    [InlineData(1, 1000000, 0.03f, 0.04f)]
    [InlineData(50, 100, 0.5f, 0.51f)]
    [InlineData(0, 100, 0, 0)]
    [InlineData(10, 0, 0, 0)]
    public void A_bar_that_is_not_empty_can_be_seen(long value, long max, float health, float shield)
    {
        using var world = new TestWorld();
        ActorController hud = world.Play().actorController;

        hud.SetHp(value, max);
        hud.SetHuDun(value, max);

        Assert.Equal(health, HudBar("oHeadPanel/Slider"), 0.0001);
        Assert.Equal(shield, HudBar("oHeadPanel/HuDunSlider"), 0.0001);
        Assert.Equal($"{value}/{max}", HudText("oHeadPanel/oHPProgressText"));
    }

    /// <summary>
    /// A layer is a tenth of the maximum, rounded down, plus one: 1000 gives 101. Health is then
    /// cut into full layers with the remainder on top, so 1000 is nine layers of 101 and a tenth
    /// holding 91. An exact multiple such as 505 counts as five layers with a full top one, not six
    /// with an empty one, and 506 opens the sixth with 1.
    /// </summary>
    [Theory]
    [InlineData(1000, 1000, 10, 91, 101)]
    [InlineData(505, 1000, 5, 101, 101)]
    [InlineData(506, 1000, 6, 1, 101)]
    [InlineData(0, 1000, 0, 0, 101)]
    [InlineData(1_000_000_031, 1_000_000_031, 10, 99_999_995, 100_000_004)]
    public void A_boss_has_ten_layers_that_are_a_little_more_than_a_tenth(long hp, long maxHp, int count, long top, long layer) =>
        Assert.Equal(new BossLayers(count, top, layer), BossLayers.Of(hp, BossLayers.LayerSize(maxHp, 10), 10));

    [Fact]
    public void A_boss_drains_heals_at_once_and_leaves_the_frame_to_the_next_target()
    {
        using var world = new TestWorld(AddMonsters);
        world.Play();
        Func<string[]> changes = world.Spy("CBattleModule.TargetHeadChange");
        CustomActor boss = world.Spawn(ActorType.eMonster, 25, 25, Boss), toad = world.Spawn(ActorType.eMonster, 15, 15, Toad);
        const string Bar = $"{Frame}/oBossGrp/bossSlider";

        ActorMgr.SetCurrentSelectTarget(boss, false);
        Assert.Equal(91 / 101f, HudBar(Bar), 0.001);
        Assert.False(Hud($"{Frame}/oBossGrp/oBossHpValue").IsActive);
        // Damage drains over time: straight after the hit the bar still shows the old 91 of 101,
        // and 0.6 seconds later it has reached 50.
        boss.battleModule.SetCurrentHp(50, 1000);
        Assert.Equal(91 / 101f, HudBar(Bar), 0.001);
        world.Advance(0.6f);
        Assert.Equal(50 / 101f, HudBar(Bar), 0.001);
        // With 50 health only the last layer remains, so there is no further layer to show behind
        // it.
        Assert.False(Hud($"{Bar}/Hpback").IsActive);
        // A heal skips the drain, so no time is advanced before the check. 505 is five full
        // layers, which fills the bar and brings the back layer out again.
        boss.battleModule.SetCurrentHp(505, 1000);
        Assert.Equal((1, true), (HudBar(Bar), Hud($"{Bar}/Hpback").IsActive));
        // A new maximum changes the layer size as well: 3000 gives 301, and 1500 less four layers
        // (1204) leaves 296.
        boss.battleModule.SetCurrentHp(1500, 3000);
        Assert.Equal(296 / 301f, HudBar(Bar), 0.001);

        // Losing the target does not hide the frame in the same moment. It is still active here,
        // and the "false" is looked for only after half a second.
        ActorMgr.SetCurrentSelectTarget(null, true);
        Assert.True(Hud(Frame).IsActive);
        world.Advance(0.5f);
        Assert.Equal(["true", "false"], changes());
        ActorMgr.SetCurrentSelectTarget(toad, false);
        Assert.True(Hud($"{Frame}/oldGrp/oHPProgressText").IsActiveInHierarchy);
        Assert.Equal("1000/1000", HudText($"{Frame}/oldGrp/oHPProgressText"));
        world.Click($"{Frame}/oldGrp/oBtnClose");
        Assert.False(Hud(Frame).IsActive);
    }

    [Fact]
    public void A_late_portrait_does_not_replace_that_of_the_next_target()
    {
        using var world = new TestWorld(AddMonsters);
        ActorController hud = world.Play().actorController;
        Func<string[]> clicks = world.Spy("ClickSelecteTarget");
        // Holding this one file keeps its load open until ReleaseAll, so that it finishes after
        // the second target has been set.
        world.Content.Holds = path => path == "icons/late.png";

        hud.SetTargetInfo(7, ActorType.eMonster, "Toad", 2, "icons/late.png", "late", 20, Toad);
        world.Frames(2);
        hud.SetTargetInfo(8, ActorType.ePlayer, "Mei", 3, "", "", 2, 2);
        world.Content.ReleaseAll();
        world.Settle();
        world.Click($"{Frame}/oldGrp/oImgHead");

        Assert.Equal("charIcon2", Hud($"{Frame}/oldGrp/oImgHead").GetComponent<Image>()!.Sprite!.Name);
        // The late picture must also be given back, not just left undrawn, or its use count would
        // stay above zero.
        Assert.Equal(0, world.Content.Users.GetValueOrDefault("icons/late.png"));
        Assert.EndsWith(",8,Mei,3,2", Assert.Single(clicks()));

        hud.SetTargetInfo(7, ActorType.eMonster, "Toad", 2, "icons/toad.png", "toad", 20, Toad);
        world.Settle();
        Assert.True(Hud($"{Frame}/oldGrp/oImgHead").GetComponent<Image>() is { Enabled: true, Sprite.Texture.Width: 4 });
    }

    [Fact]
    public void Buff_icons_close_ranks_and_eight_are_shown_at_most()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        Func<string[]> updates = world.Spy("OnBufferUpdate");
        for (uint id = 1; id <= 3; id++)
            hero.battleModule.OnBuffEvent(id, id, BuffEvent.Add, 60_000);
        world.Advance(1.2f);
        // Kept to compare by identity later: the icon of the third buff must be the same Image
        // moved up, not a new one.
        Image[] three = Icons();

        hero.battleModule.OnBuffEvent(2, 2, BuffEvent.Del, 0);
        world.Advance(2.4f);
        Assert.Equal([three[0], three[2]], Icons());
        Assert.Equal(23, three[2].Transform.AnchoredPosition.X);
        // Three additions and one removal make two updates, since the additions arrive together
        // before time advances.
        Assert.Equal(2, updates().Length);

        // In the next scene the server counts its buffs anew.
        hero.battleModule.clearBuff();
        hero.battleModule.OnBuffEvent(4, 1, BuffEvent.Add, 60_000);
        world.Advance(1.2f);
        Assert.Equal(1, world.Content.Users["icons/buff/3.png"]);

        // Ten buffs share the first argument but differ in the second, so with the one above
        // eleven are running and eight get a picture.
        for (uint id = 10; id < 20; id++)
            hero.battleModule.OnBuffEvent(1, id, BuffEvent.Add, 60_000);
        world.Advance(1.5f);
        Assert.Equal(8, Icons().Count(icon => icon.Sprite != null));

        static Image[] Icons() => Hud("oHeadPanel/oBuffGroup").GetComponentsInChildren<Image>();
    }

    [Fact]
    public void The_arena_frame_shows_both_duellists_in_percent()
    {
        using var world = new TestWorld();
        ActorController hud = world.Play().actorController;
        var frame = new SceneObject("Arena");
        Text own = Side("Src"), opponent = Side("Dst");
        hud.SetArenaTopHeadUIObj(frame, 7);
        Assert.Equal(("100/100", "100/100"), (own.Value, opponent.Value));

        // A maximum of zero reads as 0 percent, 1 of 100 is raised to 3 like the health bar, and
        // the 50 for actor 8, who is neither duellist, must change nothing.
        hud.SetArenaTopHeadHp(TestWorld.HeroId, 5, 0);
        hud.SetArenaTopHeadHp(7, 1, 100);
        hud.SetArenaTopHeadHp(8, 50, 100);

        Assert.Equal(("0/100", "3/100"), (own.Value, opponent.Value));

        Text Side(string side)
        {
            SceneObject group = Child(Child(frame, $"oGrp{side}"), $"oGrp{side}Hp");
            Child(group, $"oSlider{side}").AddComponent<Slider>();
            return Child(group, $"oTxt{side}Hp").AddComponent<Text>();
        }

        static SceneObject Child(SceneObject parent, string name) => new(name) { Transform = { Parent = parent.Transform } };
    }

    [Fact]
    public void A_skill_button_casts_counts_its_cooldown_down_and_lets_go_when_hidden()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Lua("Export2Lua.UpdateFightSkillInfo(1, 202, 1, true)");

        // The button is hidden while the finger is still on it, and the finger is lifted
        // elsewhere. Were the press kept, the skill would be cast again once its cooldown ended,
        // and the single SkillAttack at the end would fail.
        world.Finger(TouchPhase.Began, OnScreen($"{Skills}/oImgSill1"));
        world.Lua("Export2Lua.SetControllerOnBattle(false)");
        world.Finger(TouchPhase.Ended, Vector2.Zero);
        world.Advance(1.5f);
        // The numbers fit a cooldown of about five seconds: after 1.5 the remaining 3.5 is shown
        // rounded up as 4, and 0.7 of the mask is left.
        Assert.Equal("4", HudText($"{Skills}/oImgSill1/txtCd1"));
        Assert.Equal(0.7, Hud($"{Skills}/oImgSill1/oImgSkillMaskCol1").GetComponent<Image>()!.FillAmount, 0.06);
        world.Advance(4);

        Assert.Equal("", HudText($"{Skills}/oImgSill1/txtCd1"));
        Assert.False(hero.skillModule.IsInSkillCD(202));
        Assert.Single(world.Sent<C2SBattle.SkillAttack>());
    }

    [Theory]
    [InlineData($"{Skills}/oImgNormalHit", EControl.eSkillNormal)]
    [InlineData("oJoyPanel/oJoyBorder", EControl.eJoyMove)]
    public void What_is_hidden_under_its_finger_lets_go_while_another_finger_is_down(string held, EControl slot)
    {
        using var world = new TestWorld();
        ActorController hands = world.Play().actorController;
        // This finger stays down throughout, so the touches never all end, and letting go cannot
        // depend on that.
        world.Finger(TouchPhase.Began, new Vector2(900, 700));
        world.Finger(TouchPhase.Began, OnScreen(held), finger: 1);
        world.Finger(TouchPhase.Moved, OnScreen(held) + new Vector2(50, 0), finger: 1);
        Assert.True(hands.IsKeyDown(slot));

        ActorController.battlePanel!.SetActive(false);
        world.Finger(TouchPhase.Ended, Vector2.Zero, finger: 1);
        // The same finger number comes down again away from the control. A slot that still
        // remembered finger 1 would take this touch for its own.
        world.Finger(TouchPhase.Began, new Vector2(1000, 700), finger: 1);
        world.Finger(TouchPhase.Moved, new Vector2(1050, 700), finger: 1);

        Assert.False(hands.IsKeyDown(slot));
    }

    /// <summary>
    /// Both orders of the two slots must give the same result: the skill leaves button 3, which
    /// then sends nothing, and is cast from button 4.
    /// </summary>
    [Theory]
    [InlineData("3, 4")]
    [InlineData("4, 3")]
    public void A_skill_that_is_moved_onto_an_empty_button_is_cast_there_alone(string slots)
    {
        using var world = new TestWorld();
        world.Play();
        world.Lua($"Export2Lua.UpdateFightSkillInfo(3, 202, 1, true) Export2Lua.UpdateFightSkillIndex({slots})");

        world.Click($"{Skills}/oImgSill3");
        Assert.Empty(world.Sent<C2SBattle.SkillAttack>());
        world.Click($"{Skills}/oImgSill4");
        Assert.Equal(202u, Assert.Single(world.Sent<C2SBattle.SkillAttack>()).SkillId);
    }

    [Fact]
    public void The_recording_view_hides_the_hud_and_its_stick_circles_the_camera()
    {
        using var world = new TestWorld();
        world.Play();
        const string Stick = "oHeadPanel/oScreenRecordJoyBorder";
        float yaw = LogicManager.GetCameraEulerAngles().Y;

        world.Lua("Export2Lua.ChangeRecmButton()");
        world.Click("oHeadPanel/oBtnRecm");
        Assert.Equal(0x20000u, LogicManager.UiCamera!.LayerMask);
        world.Finger(TouchPhase.Began, OnScreen(Stick));
        world.Finger(TouchPhase.Moved, OnScreen(Stick) + new Vector2(200, 0));
        world.Advance(1);
        Assert.Equal(90, Hud($"{Stick}/oScreenRecordJoyBall").Transform.AnchoredPosition.X, 0.1);
        world.Finger(TouchPhase.Ended, OnScreen(Stick));
        world.Click("oHeadPanel/oBtnRecm");
        // One second on the stick turns the camera by about 20 degrees, with a tolerance for the
        // frames around it. The turn outlasts the second click and is undone by the reset button.
        Assert.Equal(yaw + 20, LogicManager.GetCameraEulerAngles().Y, 1.5);
        world.Click("oHeadPanel/oBtnResetRecm");
        world.Lua("Export2Lua.ChangeRecmButton()");

        Assert.Equal(yaw, LogicManager.GetCameraEulerAngles().Y, 0.1);
        Assert.Equal(0x20u, LogicManager.UiCamera.LayerMask);
    }

    [Fact]
    public void The_screens_come_back_when_the_link_is_lost_during_a_recording()
    {
        using var world = new TestWorld();
        world.Play();
        world.Lua("Export2Lua.ChangeRecmButton()");
        world.Frames(1);
        world.Click("oHeadPanel/oBtnRecm");
        Assert.False(ShowsScreens());

        world.Disconnect();

        Assert.True(ShowsScreens());

        // Tests just the bit of the UI layer, so other layers in the mask do not matter.
        static bool ShowsScreens() => (LogicManager.UiCamera!.LayerMask & (1 << UiRoots.UiLayer)) != 0;
    }

    [Fact]
    public void The_servers_health_and_shields_reach_his_own_bars_and_those_of_the_selected_target_alone()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        CustomActor toad = world.Spawn(ActorType.eMonster, 22, 20, Toad), other = world.Spawn(ActorType.eMonster, 24, 20, Toad);
        ActorMgr.SetCurrentSelectTarget(toad, false);

        // The unselected monster comes last, so its 30 would overwrite the target's 20 if the
        // frame took values from any actor.
        foreach ((CustomActor actor, long value) in ((CustomActor, long)[])[(hero, 10), (toad, 20), (other, 30)])
        {
            world.Receive(new S2CBattle.SyncHP(actor.globalId, 0, value, 1000));
            world.Receive(new S2CBattle.SyncHuDun(actor.globalId, 0, value, 50));
        }

        Assert.Equal("10/1000", HudText("oHeadPanel/oHPProgressText"));
        // 10 of 50 is 0.2, plus the 0.01 that the shield bar adds.
        Assert.Equal(0.21, HudBar("oHeadPanel/HuDunSlider"), 0.001);
        Assert.Equal("20/1000", HudText("oTargetHeadPane/oldGrp/oHPProgressText"));
        Assert.Equal("20/50", HudText("oTargetHeadPane/oldGrp/HuDunSlider/oHuDunVal"));
    }

    [Fact]
    public void A_reconnect_leaves_one_battle_panel_and_no_icon_in_use()
    {
        using var world = new TestWorld();
        world.Play();
        // Puts a skill icon and other HUD state in place first, so that the disconnect has
        // something to release.
        world.Lua("Export2Lua.UpdateFightSkillInfo(1, 202, 1, true) Export2Lua.SetAutoFight(true, '') Export2Lua.SetTargetTip(5, 5, true)");
        world.Settle();

        world.Disconnect();
        world.Frames(2);
        Assert.Null(ActorController.battlePanel);
        Assert.DoesNotContain(world.Content.Users, file => file.Key.StartsWith("icons/skill", StringComparison.Ordinal) && file.Value > 0);
        world.Connect();
        world.Play();

        Transform canvas = LogicManager.Canvas!.Transform;
        // Looks for the joystick panel among the children of the canvas, where a panel left from
        // the first connection would show up as a second match.
        Assert.Single(canvas.Children(), child => child.Find("oJoyPanel") != null);
    }
}
