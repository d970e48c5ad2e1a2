/*
 * Tests how the hero fights under the player's hand and by himself. A TestWorld is built with
 * extra content and perhaps a drawn ground, Play creates the hero, and keys, clicks, script calls
 * or server messages set him going; after some simulated time the tests look at his place and at
 * the packets he sent. Playing supplies helpers such as AddMonsters, Hud and Ground. In automatic
 * fighting the place where he started is his home, to which he returns, and much here turns on
 * monsters, drops and bushes that he cannot get to.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Client.Tests.LocalPlay.Playing;
using static Corelay.LocalPlay.Control;

namespace Client.Tests.LocalPlay;

[Collection("Runtime")]
public class FightingTests
{
    // The demo's skills.
    private const ushort Dart = 202;
    private const ushort Firefly = 203;
    private const ushort Whirl = 204;
    private const ushort Rush = 206;

    /// <summary>
    /// The id of the collection row that AddMonstersAndBushes adds; spawning a bush needs that
    /// content.
    /// </summary>
    private const ushort Bush = 900;

    /// <summary>A leap leads over the river in the north, and another one back in the south.</summary>
    private const string Leaps = """
        nId:i32,nSceneId:i32,fPosX:float,fPosZ:float,fWidth:float,fHeight:float,sData:string,nShowRes:i32,fDirDeg:float,bInitInActive:bool
        1,1,21,24,2,2,4;29;0;24;0;0;0;0;0;0;1;1;1;1;2;1,0,0,0
        2,1,28,17,2,2,4;20;0;17;0;0;0;0;0;0;1;1;1;2;1,0,0,0
        """;

    /// <summary>
    /// Two blocked columns, from x = 24 to 26, cut the whole map in two, so on foot there is no way
    /// round.
    /// </summary>
    private static readonly string s_river = Ground((x, _) => x is 24 or 25 ? '#' : '.');
    /// <summary>
    /// The same drawing serves as the ground and as the source of the area masks, which puts the
    /// border between the two areas at x = 24.
    /// </summary>
    private static readonly string s_closedEast = Ground((x, _) => x < 24 ? 'a' : '.');

    /// <summary>
    /// Skill 2 is pressed again at 6 while it is still held, but keeps its first time, 3, and so
    /// comes last. Skills 1 and 3 share the time 5, and skill 1, pressed after the other, comes
    /// first. Sitting and moving are pressed last of all but are no attack keys.
    /// </summary>
    [Fact]
    public void The_attack_key_that_was_pressed_last_wins()
    {
        var keys = new KeyStates();
        keys.Press(EControl.eSkill2, 3);
        keys.Press(EControl.eSkill3, 5);
        keys.Press(EControl.eSkill1, 5);
        keys.Press(EControl.eSkill2, 6);
        keys.Press(EControl.eSkillSit, 7);
        keys.Press(EControl.eJoyMove, 7);

        foreach (EControl expected in (EControl[])[EControl.eSkill1, EControl.eSkill3, EControl.eSkill2, EControl.eNone])
        {
            Assert.Equal(expected, keys.LastAttackKey());
            keys.Release(expected);
        }
    }

    /// <summary>
    /// The key goes down and is not released: two frames are enough for the first strike, and
    /// holding it leads on to postures 1 and 2. The path to z = 30 has to be dropped, or he would
    /// walk away from the toad.
    /// </summary>
    [Fact]
    public void A_held_key_strikes_in_the_next_frame_ends_the_path_and_goes_through_the_combo()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        CustomActor toad = world.Spawn(ActorType.eMonster, 20, 22, Toad);
        hero.PathTo(TestWorld.SceneId, 20, 30);

        world.Hands.KeyChange(Key.Digit1, true);
        world.Frames(2);
        Assert.Equal(toad.globalId, Assert.Single(world.Sent<C2SBattle.NormalAttack>()).TargetId);
        world.Advance(0.8f);

        Assert.Equal([0, 1, 2], world.Sent<C2SBattle.NormalAttack>().Select(attack => attack.PostureIndex));
        Assert.False(hero.UnderPathing);
    }

    /// <summary>
    /// Digit2 casts the skill in slot 1. He gets more than 2 units east while IsMoving stays false,
    /// because the skill carries the movement and not the walking state.
    /// </summary>
    [Fact]
    public void He_can_walk_while_he_whirls()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Lua($"Export2Lua.UpdateFightSkillInfo(1, {Whirl}, 1, true)");

        world.Hold(Key.Digit2, 0.1f);
        world.Hold(Key.D, 0.6f);

        Assert.InRange(hero.Place().X, 22, 23.5f);
        Assert.True(hero.battleModule.IsMovingSkill());
        Assert.False(hero.IsMoving());
    }

    /// <summary>
    /// The click alone makes him cover the 15 units and strike. With a rush skill he uses it
    /// exactly once on the way, and afterwards the normal attacks go on as without it.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_clicked_monster_is_chased_and_struck_until_he_walks_away(bool canRush)
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play(5, 20);
        CustomActor toad = world.Spawn(ActorType.eMonster, 20, 20, Toad);
        if (canRush)
            world.Lua($"Export2Lua.UpdateRushSkill({Rush}, 1)");

        toad.onMouseDown();
        world.Advance(5);
        Assert.InRange(hero.Place().X, 16.9f, 20);
        Assert.Equal(canRush ? [Rush] : [], world.Sent<C2SBattle.SkillAttack>().Select(cast => cast.SkillId));
        Assert.InRange(world.Sent<C2SBattle.NormalAttack>().Count, 3, 12);

        // Walking away by hand has to cancel the order for good. What was sent until then is
        // forgotten, so the following two seconds must bring no packet at all, not even one for
        // movement.
        world.Hold(Key.A, 1);
        world.ForgetSent();
        world.Advance(2);
        Assert.Empty(world.SentPackets);
    }

    /// <summary>
    /// The script's callback belongs to a way that death has ended. It must be dropped then, or the
    /// revival would report an arrival that did not happen.
    /// </summary>
    [Fact]
    public void Who_dies_in_a_rush_does_not_arrive_when_he_is_revived()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play(5, 20);
        world.Spawn(ActorType.eMonster, 20, 20, Toad);
        Func<string[]> arrivals = world.Spy("Arrived");
        world.Lua($"Export2Lua.UpdateRushSkill({Rush}, 1) Export2Lua.TrackScene(1, 20, 20, Arrived, 0, 1)");
        // Waiting for the attack makes sure that he dies in the middle of the rush and not while
        // he is still walking.
        world.Until(hero.battleModule.IsAttacking);

        world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Advance(1);
        world.Receive(new S2CBattle.Reviviscent(hero.globalId));
        world.Advance(1);

        Assert.Empty(arrivals());
    }

    /// <summary>
    /// The server's move names Whirl as the skill to follow it, and death comes before a single
    /// frame has run. The check in each step also goes on after the revival, so the skill may not
    /// be made up for either.
    /// </summary>
    [Fact]
    public void The_dead_cast_nothing_that_was_to_follow_a_dash()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();

        world.Receive(new S2CBattle.SkillMove(hero.globalId, 2000, 2200, 0, 300, Whirl, 1, 0));
        world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Stepped += () => Assert.False(hero.battleModule.IsAttacking());
        world.Advance(3);
        world.Receive(new S2CBattle.Reviviscent(hero.globalId));
        world.Advance(1);
    }

    /// <summary>
    /// The rush takes him to the goal of his path, so both the rush and the path could report the
    /// arrival. The two seconds after the first report give a second one time to show up.
    /// </summary>
    [Fact]
    public void A_rush_ends_the_way_into_a_fight_with_one_arrival()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play(5, 20);
        world.Spawn(ActorType.eMonster, 20, 20, Toad);
        Func<string[]> arrivals = world.Spy("Arrived");

        world.Lua($"Export2Lua.UpdateRushSkill({Rush}, 1) Export2Lua.TrackScene(1, 20, 20, Arrived, 0, 1)");
        world.Until(() => arrivals().Length > 0);
        Assert.InRange(hero.Place().X, 16, 19.5f);
        world.Advance(2);

        Assert.Single(arrivals());
        Assert.Equal(Rush, Assert.Single(world.Sent<C2SBattle.SkillAttack>()).SkillId);
    }

    /// <summary>
    /// In his other form the skills of the dynamic order take the place of the normal attack:
    /// Firefly and Whirl are both ready, and only the last of them is cast.
    /// </summary>
    [Fact]
    public void Transformed_he_strikes_a_clicked_monster_with_the_last_skill_of_his_order()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        CustomActor toad = world.Spawn(ActorType.eMonster, 20, 22, Toad);
        world.Lua($"""
            Export2Lua.SetChangeShowId({Toad})
            Export2Lua.UpdateFightSkillInfo(7, {Firefly}, 1, true)
            Export2Lua.UpdateFightSkillInfo(8, {Whirl}, 1, true)
            """);
        hero.UpdateReleaseDynamicSkillSlot([Firefly, Whirl]);
        hero.SelfChangeShow(false);
        // The new body has to be loaded before he is given a target, since the form takes effect
        // only with it.
        world.Settle();

        hero.SetSkillTarget(toad.globalId, 0, lockTarget: true);
        world.Advance(1);

        Assert.Equal([Whirl], world.Sent<C2SBattle.SkillAttack>().Select(attack => attack.SkillId));
        Assert.Empty(world.Sent<C2SBattle.NormalAttack>());
    }

    /// <summary>
    /// Particles stop when their object is hidden, so showing the HUD again has to start them anew.
    /// The effect is loaded first, as otherwise nothing would be there to hide.
    /// </summary>
    [Fact]
    public void The_highlight_of_a_ready_transformation_is_back_after_the_hud_was_hidden()
    {
        using var world = new TestWorld(content =>
        {
            AddMonsters(content);
            content.AddArchive(
                "PropsUI/Effect/change_ready.prefab", ("change_ready.json", """{"components": [{"type": "ParticleSystem"}]}"""));
        });
        world.Play();
        world.Lua($"Export2Lua.SetChangeShowId({Toad})");
        world.Settle();

        ActorController.battlePanel!.SetActive(false);
        world.Advance(1);
        ActorController.battlePanel.SetActive(true);
        world.Frames(2);

        Assert.True(Hud("oSkillPanel/oSkillMain/oImgChangeNormal").GetComponentInChildren<ParticleSystem>()?.IsPlaying);
    }

    /// <summary>
    /// While skills 5 and 6 are closed, the button for the transformation takes the place of skill
    /// 5 and the general's that of skill 6. When both open, the two buttons must be back exactly
    /// where they were.
    /// </summary>
    [Fact]
    public void The_extra_buttons_stand_in_for_skills_5_and_6_until_those_open()
    {
        using var world = new TestWorld(AddMonsters);
        world.Play();
        Vector3[] home = Places("oImgChangeNormal", "oImgSillSpecial");

        world.Lua($"Export2Lua.SetChangeShowId({Toad}) Export2Lua.SetWuJiangInfo(1, {Dart}, 1)");
        Vector3[] borrowed = Places("oImgChangeNormal", "oImgSillSpecial");
        world.Lua($"Export2Lua.UpdateFightSkillInfo(5, {Dart}, 1, true) Export2Lua.UpdateFightSkillInfo(6, {Whirl}, 1, true)");

        Assert.Equal(Places("oImgSill5", "oImgSill6"), borrowed);
        Assert.Equal(home, Places("oImgChangeNormal", "oImgSillSpecial"));

        // Local positions can be compared only because all these buttons hang under the same
        // parent.
        static Vector3[] Places(params string[] buttons) =>
            [.. buttons.Select(button => Hud($"oSkillPanel/oSkillMain/{button}").Transform.LocalPosition)];
    }

    /// <summary>
    /// The countdown has to be set first: the transformation then opens while it still runs. The
    /// icon is grey through its material, so no material means the normal look.
    /// </summary>
    [Fact]
    public void A_transformation_that_opens_before_its_countdown_is_over_is_not_grey()
    {
        using var world = new TestWorld(AddMonsters);
        world.Play();

        world.Lua($"Export2Lua.UpdateChangePreCD(true, 30, 60) Export2Lua.SetChangeShowId({Toad})");

        Assert.Null(Hud("oSkillPanel/oSkillMain/oImgChangeNormal/oSkillIconNormal").GetComponent<Image>()!.Material);
    }

    /// <summary>
    /// The opponent set by the server wins over the boss that is selected afterwards. Two frames
    /// later the selection is back at the opponent, and the attack goes out although no key was
    /// pressed.
    /// </summary>
    [Fact]
    public void The_servers_opponent_shows_in_the_frame_and_is_struck_without_a_key()
    {
        using var world = new TestWorld(AddMonsters);
        world.Play();
        CustomActor opponent = world.Spawn(ActorType.eMonster, 20, 22, Toad), other = world.Spawn(ActorType.eMonster, 30, 30, Boss);

        world.Hero.SetLockTargetId(opponent.globalId);
        ActorMgr.SetCurrentSelectTarget(other, false);
        world.Frames(2);

        Assert.True(Hud("oTargetHeadPane/oldGrp").IsActiveInHierarchy);
        Assert.Equal(opponent.globalId, ActorMgr.SelectedTarget);
        Assert.Single(world.Sent<C2SBattle.NormalAttack>());
    }

    /// <summary>
    /// The level alone stops nobody, as the first case shows; it counts only together with a tired
    /// type. A type of 3 that needs 5 refuses at 4. The script's 259 has 3 as its low byte, so
    /// together with the value 5 it meets that need.
    /// </summary>
    [Theory]
    [InlineData("nCanFightLevel=50", "", null)]
    [InlineData("", "Export2Lua.AddPlayerForbitAckMonId(950)", "MonsterForbitAck 950")]
    [InlineData("nSpecialTiredType=3;nSpecialTiredValue=5", "Export2Lua.SetSpecialTiredValue(3, 4)", "JudgeTiredValueNotify 3")]
    [InlineData("nSpecialTiredType=3;nSpecialTiredValue=5", "Export2Lua.SetSpecialTiredValue(259, 5)", null)]
    [InlineData("nSpecialTiredType=3;nCanFightLevel=50", "", "MonsterForbitFight 950")]
    public void The_scripts_hear_why_a_monster_cannot_be_attacked(string columns, string script, string? notice)
    {
        // Without extra columns the row would end in a semicolon, which is cut off.
        using var world = new TestWorld(content =>
            content.AddRows("configs/monster/monster.csv", $"Id=950;ModelId=20;Scale=1000;{columns}".TrimEnd(';')));
        LocalPlayer hero = world.Play();
        CustomActor monster = world.Spawn(ActorType.eMonster, 22, 22, 950);
        // The two dollar signs leave the single braces of the script as they are and fill in only
        // the doubled ones. The functions put their call into the global Notice, which stays nil,
        // and so null here, if none is called.
        world.Lua($$"""
            CBattleModule = {}
            for _, name in ipairs { "MonsterForbitAck", "MonsterForbitFight", "JudgeTiredValueNotify" } do
              CBattleModule[name] = function(value) Notice = name .. " " .. value end
            end
            {{script}}
            """);

        hero.CheckTargetSelectNotify(monster);

        Assert.Equal(notice, world.Lua("return Notice"));
        // Notice and verdict have to agree: he may attack exactly when the scripts heard nothing.
        Assert.Equal(notice == null, hero.CanAttack(monster, true));
    }

    /// <summary>
    /// The slots hold Dart before Firefly, but the casts follow the release order, Firefly first.
    /// The button starts the automatic fight at (20, 20), so that is where he returns after the
    /// toad has fallen.
    /// </summary>
    [Fact]
    public void By_himself_he_casts_in_the_scripts_order_and_walks_home_when_the_monster_has_fallen()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        CustomActor toad = world.Spawn(ActorType.eMonster, 28, 20, Toad);
        Func<string[]> switches = world.Spy("Switched");
        world.Lua($"""
            Export2Lua.UpdateFightSkillInfo(1, {Dart}, 1, true) Export2Lua.UpdateFightSkillInfo(2, {Firefly}, 1, true)
            Export2Lua.OnSwitchAutoFight(Switched)
            """);
        hero.updateReleaseSkillSlot([Firefly, Dart]);

        world.Click("oImgAutoBg");
        world.Advance(2.8f);
        Assert.Equal([Firefly, Dart], world.Sent<C2SBattle.SkillAttack>().Select(cast => cast.SkillId));
        Assert.NotEmpty(world.Sent<C2SBattle.NormalAttack>());
        toad.battleModule.OnDie(hero.globalId, true);
        world.Advance(4);
        Assert.Equal(new Vector2(20, 20), hero.Place());

        // Walking by hand moves his home instead of ending the automatic fight: he stays at the
        // new place. Only the change of scene switches it off, which gives the single "false" at
        // the end.
        world.Hold(Key.D, 1);
        Vector2 newHome = hero.Place();
        world.Advance(3);
        Assert.Equal(newHome, hero.Place());
        world.ChangeScene(2, 5, 5);
        world.Advance(2);
        Assert.Equal(["true", "false"], switches());
    }

    /// <summary>
    /// The script hears of the pick-up but the server never takes the drop away, so it keeps lying
    /// there. He must turn to the toad within the four seconds instead of trying for it again and
    /// again.
    /// </summary>
    [Fact]
    public void A_drop_that_the_server_does_not_hand_over_holds_nobody_up()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        Func<string[]> picks = world.Spy("PlayerPickDrop");
        DropObj drop = Drop(world, 25, 20);
        world.Spawn(ActorType.eMonster, 20, 24, Toad);

        hero.StartAutoFight(null);
        world.Advance(4);

        Assert.Equal($"{drop.globalId}", picks()[0]);
        Assert.NotEmpty(world.Sent<C2SBattle.NormalAttack>());
    }

    /// <summary>
    /// One thing lies out of reach at x = 29 and a toad within reach at x = 13. By himself, or
    /// after a click from before the start, he has to choose the toad. Only a click during the
    /// automatic fight keeps him from it, and even then he ends at home in (22, 20).
    /// </summary>
    [Theory]
    [InlineData("monster")]
    [InlineData("drop")]
    [InlineData("bush")]
    [InlineData("clicked monster")]
    [InlineData("monster clicked before")]
    [InlineData("monster in a closed area")]
    [InlineData("monster beyond his limits")]
    public void What_lies_across_the_river_holds_him_up_only_if_he_was_sent_there(string what)
    {
        bool isClosed = what == "monster in a closed area", isBeyondLimits = what == "monster beyond his limits";
        using var world = new TestWorld(AddMonstersAndBushes, isClosed ? s_closedEast : isBeyondLimits ? null : s_river);
        LocalPlayer hero = world.Play(17, 20);
        // The limits are laid around the place where he stands, so this has to happen at x = 17,
        // before he is moved. They then reach from 9 to 25: the near toad is inside and the far
        // one outside.
        if (isBeyondLimits)
            hero.SetPlayerMoveLimit(8, 8);
        hero.SetPosition(22, 20);
        if (isClosed)
            world.Logic.MateScene.SetAreaAloneData(GroundDrawing.Parse(s_closedEast).ToAreaMasks().Write());
        world.Logic.MateScene.SetAreaAloneMaskFlag(1);
        CustomActor across = what switch
        {
            "drop" => Drop(world, 29, 20),
            "bush" => world.Spawn(SceneObjType.eCollect, 29, 20, Bush),
            _ => world.Spawn(ActorType.eMonster, 29, 20, Toad),
        };
        CustomActor near = world.Spawn(ActorType.eMonster, 13, 20, Toad);

        if (what == "monster clicked before")
            across.onMouseDown();
        hero.StartAutoFight(null);
        if (what == "clicked monster")
            across.onMouseDown();
        world.Advance(3);
        Assert.Equal(what != "clicked monster", world.Sent<C2SBattle.NormalAttack>().Exists(attack => attack.TargetId == near.globalId));
        near.battleModule.OnDie(hero.globalId, true);
        world.Advance(4);
        Assert.Equal(new Vector2(22, 20), hero.Place());

        // With river, closed area and limits gone, he has to go over within five seconds, so what
        // was out of reach before must not be written off for good.
        bool hasCrossed = false;
        world.Stepped += () => hasCrossed |= hero.Place().X > 25.5f;
        world.LayGround(Ground((_, _) => '.'));
        world.Logic.MateScene.SetAreaAloneMaskFlag(0);
        hero.SetPlayerMoveLimit(0, 0);
        world.Advance(5);
        Assert.True(hasCrossed);
    }

    /// <summary>
    /// Three goals that he fails to reach must not use up the time he needs for the toad 3 units
    /// away: a drop beyond limits of 4, a home on the other side of the river, and a drop on a
    /// walled cell.
    /// </summary>
    [Theory]
    [InlineData("a drop just outside his limits")]
    [InlineData("his starting point across the river")]
    [InlineData("a drop on an islet between two leaps")]
    public void What_he_does_not_get_to_keeps_him_no_ten_seconds_from_the_monster_beside_him(string what)
    {
        bool hasLimits = what.Contains("limits", StringComparison.Ordinal), hasLeaps = what.Contains("leaps", StringComparison.Ordinal);
        // Beside the river, the ground has a ring of blocked cells around (14, 20). The drop at
        // (14.5, 20.5) lies in its middle, so even a leap over the river brings him no way to it.
        using var world = new TestWorld(
            content =>
            {
                AddMonsters(content);
                if (hasLeaps)
                    content["configs/scene/sceneTrigger.csv"] = Leaps;
            },
            Ground((x, z) => x is 24 or 25 || (x is 13 or 15 && z is >= 19 and <= 21) || (x, z) is (14, 19) or (14, 21) ? '#' : '.'));
        // Starting at x = 5 and moving to 32 afterwards puts his home across the river. The other
        // two cases move him before the start, so that his home is at 32 and only the drop is out
        // of reach.
        LocalPlayer hero = world.Play(5, 20);
        if (hasLimits || hasLeaps)
            hero.SetPosition(32, 20);
        hero.StartAutoFight(null);
        hero.SetPosition(32, 20);
        if (hasLimits)
            hero.SetPlayerMoveLimit(4, 4);
        if (hasLimits || hasLeaps)
            Drop(world, hasLimits ? 36 + DropObj.dropDistance : 14.5f, 20.5f);
        CustomActor toad = world.Spawn(ActorType.eMonster, 32, 23, Toad);

        world.Advance(10);

        Assert.Contains(world.Sent<C2SBattle.NormalAttack>(), attack => attack.TargetId == toad.globalId);
    }

    /// <summary>
    /// For the first seconds the toad is out of reach or the chase is broken off, and then
    /// something changes: the limits fall, he is revived, or the toad is clicked, aimed at or put
    /// beside him. What he concluded before must not make him ignore it then.
    /// </summary>
    [Theory]
    [InlineData("clicked on the way")]
    [InlineData("aimed at with a key")]
    [InlineData("beside him")]
    [InlineData("as fast as he")]
    [InlineData("far from where a leap lands")]
    [InlineData("there again when he rises")]
    public void A_monster_that_he_can_get_to_is_not_passed_over(string where)
    {
        const uint Slash = 201;
        bool isAcross = where == "far from where a leap lands", runs = where == "as fast as he";
        bool falls = where == "there again when he rises";
        // In the leap case a wall at z = 22 runs from x = 26 to 37. The leap lands north of it at
        // (29, 24) and the toad stands south of it, so he has to go the long way round the wall's
        // eastern end.
        using var world = new TestWorld(
            content =>
            {
                AddMonsters(content);
                content["configs/scene/sceneTrigger.csv"] = Leaps;
            },
            isAcross ? Ground((x, z) => x is 24 or 25 || (z == 22 && x is > 25 and < 37) ? '#' : '.') : null);
        LocalPlayer hero = world.Play(isAcross ? 21 : 3, 20);
        // The fleeing toad runs on to x = 33, 30 units from where he starts, so the distance for
        // automatic fighting has to be larger than that.
        LocalPlayer.MaxAutoFighDist = 40;
        CustomActor toad = world.Spawn(ActorType.eMonster, isAcross ? 28 : 12, 20, Toad);
        // In the other cases limits of 4 around x = 3 keep the toad at 12 out of reach until they
        // are lifted below. Where he dies there are none, as his death breaks off the chase.
        if (runs)
            world.Receive(new S2C.MoveBegin(toad.globalId, 0, 0, WireUnits.ToPixels(33), WireUnits.ToPixels(20), 500));
        else if (!isAcross && !falls)
            hero.SetPlayerMoveLimit(4, 4);

        hero.StartAutoFight(null);
        world.Advance(1);
        if (where == "clicked on the way")
            toad.onMouseDown();
        if (falls)
            world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Advance(3);
        hero.SetPlayerMoveLimit(0, 0);
        if (where == "beside him")
            toad.SetPosition(8, 20);
        if (where == "aimed at with a key")
        {
            hero.StopAutoFight();
            hero.SetSkillTarget(toad.globalId, (int)Slash, lockTarget: false);
        }
        if (falls)
        {
            world.Receive(new S2CBattle.Reviviscent(hero.globalId));
            hero.SetPosition(3, 20);
            hero.StartAutoFight(null);
        }
        world.Advance(4);

        Assert.Contains(world.Sent<C2SBattle.NormalAttack>(), attack => attack.TargetId == toad.globalId);
    }

    /// <summary>
    /// Home is first at x = 5, but limits of 4 around x = 20 keep him from it. Stopping and
    /// starting again sets a new home, and the failure at the old one must not count against it.
    /// </summary>
    [Fact]
    public void He_walks_back_to_a_new_starting_point_although_he_did_not_get_to_the_old_one()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play(5, 20);
        hero.StartAutoFight(null);
        hero.SetPosition(20, 20);
        hero.SetPlayerMoveLimit(4, 4);
        world.Advance(4);

        hero.StopAutoFight();
        hero.SetPlayerMoveLimit(0, 0);
        hero.StartAutoFight(null);
        Vector2 start = hero.Place();
        hero.SetPosition(30, 20);
        world.Advance(4);

        Assert.Equal(start, hero.Place());
    }

    /// <summary>
    /// The herd is nearer to him than the one toad he can reach, at 3.5 to about 8 units against 9
    /// in the first case. If he spent time on each of the twenty in turn, he would not strike the
    /// toad at x = 13 in time.
    /// </summary>
    [Theory]
    [InlineData("in the river")]
    [InlineData("across it")]
    [InlineData("beyond a leap that his limits forbid")]
    [InlineData("outside his limits")]
    [InlineData("outside his limits, and so is he")]
    public void A_herd_that_he_cannot_get_to_keeps_him_from_no_other_monster(string where)
    {
        bool isBeyondLeap = where.Contains("leap", StringComparison.Ordinal);
        bool isThrownOut = where.EndsWith("so is he", StringComparison.Ordinal), isOutside = isThrownOut || where == "outside his limits";
        using var world = new TestWorld(
            content =>
            {
                AddMonsters(content);
                if (isBeyondLeap)
                    content["configs/scene/sceneTrigger.csv"] = Leaps;
            },
            isOutside ? null : s_river);
        LocalPlayer hero = world.Play(17, 20);
        if (isBeyondLeap || isOutside)
            hero.SetPlayerMoveLimit(isOutside ? 8 : 18, 8);
        // In the last case he is put outside his own limits, which end at x = 25, and has to find
        // his way back in. That makes 14 units to the toad instead of 9, hence the extra second
        // below.
        hero.SetPosition(isThrownOut ? 27 : 22, isThrownOut ? 24.5f : 20);
        // The twenty stand a quarter of a unit apart, from z = 17 to 21.75. At x = 25.5 they are
        // in the blocked cells of the river itself.
        for (int i = 0; i < 20; i++)
            world.Announce(ActorType.eMonster, where == "in the river" ? 25.5f : 29, 17 + (i / 4f), Toad);
        CustomActor near = world.Spawn(ActorType.eMonster, 13, 20, Toad);

        hero.StartAutoFight(null);
        world.Advance(isThrownOut ? 5 : 4);

        Assert.Contains(world.Sent<C2SBattle.NormalAttack>(), attack => attack.TargetId == near.globalId);
    }

    /// <summary>
    /// Being out of reach on foot rules a monster out for his own choice, but not for a skill that
    /// flies. The four frames let him settle on his own goal first, and then the key aims by the
    /// direction he faces.
    /// </summary>
    [Fact]
    public void A_key_still_shoots_across_the_river_while_he_fights_by_himself()
    {
        using var world = new TestWorld(AddMonsters, s_river);
        LocalPlayer hero = world.Play(22, 20);
        CustomActor across = world.Spawn(ActorType.eMonster, 29, 20, Toad);
        world.Spawn(ActorType.eMonster, 13, 20, Toad);
        world.Lua($"Export2Lua.UpdateFightSkillInfo(1, {Firefly}, 1, true)");

        hero.StartAutoFight(null);
        world.Frames(4);
        hero.SetDirection(Vector3.UnitX, true);
        world.Hold(Key.Digit2, 0.1f);

        Assert.Equal(across.globalId, Assert.Single(world.Sent<C2SBattle.SkillAttack>()).TargetId);
    }

    /// <summary>
    /// He has already passed over the monster when the river disappears. The click has to clear
    /// that verdict immediately: waiting for a later new attempt would not bring him past x = 23 in
    /// half a second.
    /// </summary>
    [Fact]
    public void A_click_on_a_monster_that_he_passes_over_sends_him_there_at_once()
    {
        using var world = new TestWorld(AddMonsters, s_river);
        LocalPlayer hero = world.Play(22, 20);
        CustomActor across = world.Spawn(ActorType.eMonster, 29, 20, Toad);
        hero.StartAutoFight(null);
        world.Advance(0.5f);

        world.LayGround(Ground((_, _) => '.'));
        across.onMouseDown();
        world.Advance(0.5f);

        Assert.True(hero.Place().X > 23);
    }

    /// <summary>
    /// The click starts a search that finds nothing, and the order to walk to x = 12 comes while it
    /// is pending. Its failure must not stop that walk, and the clicked monster stays his target
    /// nevertheless.
    /// </summary>
    [Fact]
    public void The_vain_search_for_a_way_to_a_clicked_monster_ends_no_other_path()
    {
        using var world = new TestWorld(AddMonsters, s_river);
        LocalPlayer hero = world.Play(22, 20);
        CustomActor across = world.Spawn(ActorType.eMonster, 29, 20, Toad);

        across.onMouseDown();
        hero.PathTo(TestWorld.SceneId, 12, 20);
        world.Advance(3);

        Assert.Equal((new Vector2(12, 20), across.globalId), (hero.Place(), hero.skillTargetId));
    }

    /// <summary>
    /// The drop at x = 29 would tempt him but cannot be reached. Both ways of following have to
    /// bring him near the leader all the same.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_drop_across_the_river_keeps_no_follower_from_his_leader(bool followsByName)
    {
        using var world = new TestWorld(ground: s_river);
        LocalPlayer hero = world.Play(22, 20);
        CustomActor leader = world.Spawn(ActorType.ePlayer, 10, 20);
        Drop(world, 29, 20);

        Follow(hero, leader, followsByName);
        world.Advance(4);

        Assert.InRange(Vector2.Distance(hero.Place(), leader.Place()), 0, LocalPlayer.FollowPlayerDist);
    }

    /// <summary>
    /// The drop is 8 units from the leader, so fetching it takes him away. He must be past x = 23
    /// when he picks it up and back within the following distance three seconds later.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_follower_fetches_a_drop_and_comes_back_to_his_leader(bool followsByName)
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        Func<string[]> picks = world.Spy("PlayerPickDrop");
        CustomActor leader = world.Spawn(ActorType.ePlayer, 19, 20);
        DropObj drop = Drop(world, 27, 20);

        Follow(hero, leader, followsByName);
        world.Until(() => picks().Length > 0);
        Assert.True(hero.Place().X > 23);
        world.Advance(3);

        Assert.Equal($"{drop.globalId}", picks()[0]);
        Assert.InRange(Vector2.Distance(hero.Place(), leader.Place()), 0, LocalPlayer.FollowPlayerDist);
    }

    /// <summary>
    /// The script function for the panel starts the gathering at once, as a player would by using
    /// the panel. He has to stand exactly on the bush and report a single time.
    /// </summary>
    [Fact]
    public void By_himself_he_walks_to_a_bush_and_gathers()
    {
        using var world = new TestWorld(AddMonstersAndBushes);
        LocalPlayer hero = world.Play();
        Func<string[]> reports = world.Spy("ReqSyncCollectionDo");
        world.Lua("function OpenCollectionPanel() Export2Lua.StartCollect() end");
        world.Spawn(SceneObjType.eCollect, 26, 20, Bush);

        hero.StartAutoFight(null);
        world.Advance(4);

        Assert.Equal(new Vector2(26, 20), hero.Place());
        Assert.True(hero.HasPlayerState(PlayerState.eCollect));
        Assert.Single(reports());
    }

    /// <summary>
    /// Two things lie in the west, so that after giving up one he could still be drawn to the
    /// other. The toad is clicked when he is already on his way there, and its strikes prove that
    /// neither calls him back.
    /// </summary>
    [Theory]
    [InlineData("drop")]
    [InlineData("bush")]
    public void What_he_fetches_by_himself_waits_while_he_goes_to_a_clicked_monster_and_strikes_it(string what)
    {
        using var world = new TestWorld(AddMonstersAndBushes);
        LocalPlayer hero = world.Play(18, 20);
        for (int z = 18; z <= 22; z += 4)
            _ = what == "drop" ? Drop(world, 10, z) : world.Spawn(SceneObjType.eCollect, 10, z, Bush);
        CustomActor toad = world.Spawn(ActorType.eMonster, 36, 20, Toad);
        hero.StartAutoFight(null);
        world.Until(() => hero.Place().X < 16);

        toad.onMouseDown();
        world.Advance(6);

        Assert.InRange(world.Sent<C2SBattle.NormalAttack>().Count(attack => attack.TargetId == toad.globalId), 3, 12);
    }

    /// <summary>
    /// If the server lets him gather for 4 seconds and he gets nothing, he tries again and leaves
    /// the toad alone. If it ends the state after 0.2 seconds or does not grant it at all, he turns
    /// to the toad.
    /// </summary>
    [Theory]
    [InlineData(PlayerState.eCollect, 4, false)]
    [InlineData(PlayerState.eDig, 4, false)]
    [InlineData(PlayerState.eCollect, 0.2f, true)]
    [InlineData(PlayerState.eDig, 0, true)]
    public void He_gives_up_a_bush_only_if_the_server_refuses_it_at_once(PlayerState state, float seconds, bool givesUp)
    {
        using var world = new TestWorld(AddMonstersAndBushes);
        LocalPlayer hero = world.Play();
        world.Lua("function OpenCollectionPanel() HasAsked = true end");
        world.Spawn(SceneObjType.eCollect, 22, 20, Bush);
        world.Spawn(ActorType.eMonster, 20, 28, Toad);
        float endTime = 0;
        // Plays the server's part. While he is idle it waits until the script has asked, then
        // grants the state and notes when it ends; once that time has come it takes the state
        // back. With 0 seconds the answer to the request is already the refusal.
        world.Stepped += () =>
        {
            bool isBusy = hero.HasPlayerState(state);
            if (isBusy ? GameTime.Now < endTime : world.Lua("local asked = HasAsked HasAsked = false return asked") is not true)
                return;
            endTime = GameTime.Now + seconds;
            world.Receive(new S2C.UpdatePlayerState(hero.globalId, isBusy || seconds == 0 ? 0 : (uint)state, 0));
        };

        hero.StartAutoFight(null);
        world.Advance(15);

        Assert.Equal(givesUp, world.Sent<C2SBattle.NormalAttack>().Count > 0);
    }

    /// <summary>
    /// The hero is in team 3, and the protection is set to 100. For a foreign team it still holds
    /// at 101 and is over at 102. His own team or his own id lets him take the drop at once, and
    /// another owner's drop stays closed even at 500 unless it is marked as personal within the
    /// team.
    /// </summary>
    [Theory]
    [InlineData(0, 0, false, 101, true)]
    [InlineData(0, 7, false, 101, false)]
    [InlineData(0, 7, false, 102, true)]
    [InlineData(0, 3, false, 0, true)]
    [InlineData(TestWorld.HeroId, 7, false, 0, true)]
    [InlineData(55, 0, false, 500, false)]
    [InlineData(55, 0, true, 102, true)]
    public void A_drop_is_protected_for_its_owner_or_team(ulong owner, uint team, bool isTeamPersonal, int serverTime, bool mayTake)
    {
        using var world = new TestWorld();
        world.Spy("GetServerTime2Host", $"{serverTime}");
        LocalPlayer hero = world.Play();
        hero.SetTeamId(3);

        DropObj drop = Drop(world, 35, 35, owner, team, isTeamPersonal, protectedUntil: 100);

        Assert.Equal(mayTake, hero.CanPickUp(drop));
    }

    [Fact]
    public void The_drops_of_the_whole_scene_fly_to_him_and_their_effects_are_given_back()
    {
        using var world = new TestWorld(content =>
            content.AddRows("configs/effect/effect.csv", "Id=9000;AssetBundleName=Props/fly.prefab;AssetName=fly"));
        world.Play();
        DropObj drop = Drop(world, 38, 38);

        world.Lua("Export2Lua.SceneDropAllFly(9000)");
        world.Advance(0.6f);
        // The flying effect is recognised by its height, since no other particles are expected
        // that far up at this moment.
        Transform effect = SceneObject.FindComponents<ParticleSystem>().MaxBy(particles => particles.Transform.Position.Y)!.Transform;
        Assert.InRange(effect.Position.Y, 10, 60);
        Assert.False(drop.IsVisible());
        float nearest = float.MaxValue;
        // The smallest distance of all steps is noted, because the effect has already been given
        // back when the test checks.
        world.Stepped += () => nearest = MathF.Min(nearest, Vector3.Distance(effect.Position, world.Hero.GetPositon()));
        world.Advance(3);

        Assert.InRange(nearest, 0, 2);
        // An effect counts as given back either if it is switched off or if it was moved to an
        // invalid place.
        Assert.False(effect.SceneObject.IsActiveInHierarchy && effect.IsValidPos());
    }

    /// <summary>
    /// The test gives the server's answers itself through SetChangeModelId, first the toad's form
    /// and later 0 for his own. The click right after the return has to be ignored, so one request
    /// is sent until the wait is over and two afterwards.
    /// </summary>
    [Fact]
    public void A_transformation_swaps_the_buttons_and_cannot_be_repeated_before_its_wait_is_over()
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        const string Button = "oSkillPanel/oSkillMain/oImgChangeNormal";
        world.Lua($"Export2Lua.SetChangeShowId({Toad})");

        world.Click(Button);
        world.Advance(1);
        hero.SetChangeModelId(Toad, 0, 0, 0, hero.nChangeShowWaitCD - GameTime.Now, true);
        world.Advance(0.6f);
        Assert.False(Hud("oSkillPanel/oSkillMain/oImgNormalHit").IsActive);
        Assert.Matches(@"^\d\d:\d\d$", HudText($"{Button}/txtCdNormal"));
        world.Advance(hero.nChangeShowCDConst);
        hero.SetChangeModelId(0, 0, 0, 0, 0, true);
        world.Click(Button);
        world.Advance(1);
        Assert.True(Hud("oSkillPanel/oSkillMain/oImgNormalHit").IsActive);
        Assert.True(Hud($"{Button}/oLockNormal").IsActive);
        Assert.Single(world.Sent<C2SBattle.ChangeShow>());

        world.Advance(hero.nChangeShowWaitCDConst);
        Assert.Equal("", HudText($"{Button}/txtCdNormal"));
        world.Click(Button);
        Assert.Equal([Toad, Toad], world.Sent<C2SBattle.ChangeShow>().Select(change => change.FormId));
    }

    /// <summary>
    /// The form's skill is cast when its body has been loaded, which happens in Settle. A death
    /// before that must cancel the cast that is still waiting.
    /// </summary>
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void A_form_opens_with_its_skill_unless_he_has_died_before_its_body_came(bool dies, int casts)
    {
        using var world = new TestWorld(AddMonsters);
        LocalPlayer hero = world.Play();
        world.Lua($"Export2Lua.SetChangeShowId({Toad}) Export2Lua.UpdateFightSkillInfo(10, {Whirl}, 1, true)");

        hero.SelfChangeShow(false);
        if (dies)
            world.Receive(new S2CBattle.Die(hero.globalId, 0));
        world.Settle();

        Assert.Equal(casts, world.Sent<C2SBattle.SkillAttack>().Count);
    }

    /// <summary>
    /// The button without a skill only shows the text with index 201. The other one casts, and 6
    /// seconds later three quarters of its mask are left, as 1 - 6 / 24 gives for a cooldown of 24
    /// seconds, so its second click sends nothing.
    /// </summary>
    [Fact]
    public void An_advanced_skill_counts_its_own_cooldown_and_a_missing_one_is_named()
    {
        using var world = new TestWorld(content => content.SetRows("configs/lang/Lang8.csv", "nIndex=201;sString=Not learnt"));
        world.Play();
        Func<string[]> tips = world.Spy("ScrollMsgForHost");
        const string Buttons = "oSkillPanel/oSkillMain/oAdvanceSkillNode";
        world.Lua($"Export2Lua.UpdateFightSkillInfo(102, {Whirl}, 1, true)");

        world.Click($"{Buttons}/oImgAQSkill");
        world.Click($"{Buttons}/oImgJNSkill");
        world.Advance(6);
        world.Click($"{Buttons}/oImgJNSkill");

        Assert.Equal(["Not learnt"], tips());
        Assert.Single(world.Sent<C2SBattle.SkillAttack>());
        Assert.Equal(0.75, Hud($"{Buttons}/oImgJNSkill/oImgSkillMaskJN").GetComponent<Image>()!.FillAmount, 0.02);
    }

    /// <summary>
    /// No frame runs between the message and the second question, so the mask has to be checked
    /// when the next skill is chosen and not only when it is cast.
    /// </summary>
    [Fact]
    public void Automatic_fighting_passes_over_an_advanced_skill_that_the_server_forbids()
    {
        const uint Slash = 201, ExtraSkill = 233;
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        world.Lua($"Export2Lua.UpdateFightSkillInfo(102, {ExtraSkill}, 1, true) Export2Lua.SetAutoFight(true, nil)");
        Assert.Equal(ExtraSkill, hero.GetNextSkill());

        world.Receive(new S2CBattle.ForbidSkillMask(TestWorld.HeroId, DataManager.skillDataProvider.GetSkillData(ExtraSkill)!.GroupMask));

        Assert.Equal(Slash, hero.GetNextSkill());
    }

    /// <summary>
    /// Of three clicks two reach the server. At 2.5 of 5 seconds the remaining 2.5 are shown
    /// rounded up as 3 and the click is refused; after 5.5 seconds the button works again.
    /// </summary>
    [Fact]
    public void The_generals_button_asks_the_server_once_for_each_cooldown()
    {
        using var world = new TestWorld(content => content.SetRows("configs/wujiangclient/wujiang.csv", "nId=1;nHeadIcon=4"));
        LocalPlayer hero = world.Play();
        const string Button = "oSkillPanel/oSkillMain/oImgSillSpecial";
        world.Lua($"Export2Lua.SetWuJiangInfo(1, {Dart}, 1)");
        world.Settle();
        Assert.Equal(1, world.Content.Users["icons/wujiang/head/4.png"]);

        world.Click(Button);
        hero.SetSpecialSkillCd(5);
        world.Advance(2.5f);
        world.Click(Button);
        Assert.Equal("3", HudText($"{Button}/txtCdSpecial"));
        world.Advance(3);
        world.Click(Button);

        Assert.Equal([Dart, Dart], world.Sent<C2SBattle.SpecialSkill>().Select(call => call.SkillId));
    }

    private static void AddMonstersAndBushes(TestContent content)
    {
        AddMonsters(content);
        content.AddRows("configs/collection/collection.csv", $"nId={Bush};nModelId=41;nHeight=1;nScale=1000");
    }

    /// <summary>
    /// The name is put together as TestWorld names its players, and following by name depends on
    /// that match.
    /// </summary>
    private static void Follow(LocalPlayer hero, CustomActor leader, bool byName)
    {
        if (byName)
            hero.SetFollowPlayer($"Player {leader.globalId}", 0);
        else
            hero.SetFollowActor(leader.globalId);
    }

    /// <summary>
    /// By default the drop has no owner and no team, so anybody may take it. The item's details and
    /// the permitted type 1 are set before the spawn, so that he is willing to fetch it. Note that
    /// SetDropExt takes the team first and the owner third, unlike this method.
    /// </summary>
    private static DropObj Drop(
        TestWorld world, float x, float z, ulong owner = 0, uint team = 0, bool isTeamPersonal = false, uint protectedUntil = 0)
    {
        world.Spy("GetItemNameAndColorQualityByType", "'Purse', 'FFFFFF', 1, 1");
        world.Hero.SetPickUpTypes("1");
        var drop = (DropObj)world.Spawn(SceneObjType.eDrop, x, z, configType: 1);
        drop.SetDropExt(team, protectedUntil, owner, 0, 0, isTeamPersonal ? (byte)1 : (byte)0);
        return drop;
    }
}
