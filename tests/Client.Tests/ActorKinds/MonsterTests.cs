/*
 * Checks a monster from announcement to reuse: when its name and health bar show, its birth and
 * death actions, what the pool must wipe, and how actors without a config row are refused. A test
 * that needs special cells adds a row for Special through Start before it spawns the monster, then
 * drives it with server messages, blows and time. The visible result is mostly read as text from
 * Plate, or as effect ids from Effects. Strike and Describe are the shared ways to hit a monster
 * and to change its state.
 */
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class MonsterTests : Stage
{
    private const ushort Special = 901;
    private const string Name = "Toad Lv3";
    /// <summary>
    /// The text that Plate gives when bar and name both show, with the bar first.
    /// </summary>
    private const string Both = $"[hp] | {Name}";

    /// <summary>
    /// The last four columns follow the looks below. Rules 0/0 show both throughout and 1/1
    /// nothing. With 2/2 both appear at the first blow and stay, with 3/3 they show just while
    /// selected. With 4/1 they show while selected and for some time after a blow, and 0/4 shows
    /// the name without a bar.
    /// </summary>
    [Theory]
    [InlineData(0, 0, Both, Both, Both, Both)]
    [InlineData(1, 1, "", "", "", "")]
    [InlineData(2, 2, "", "", Both, Both)]
    [InlineData(3, 3, "", Both, "", "")]
    [InlineData(4, 1, "", Both, Both, "")]
    [InlineData(0, 4, Name, Name, Name, Name)]
    public void The_row_says_when_name_and_bar_show(int nameRule, int barRule, string atRest, string selected, string struck, string later)
    {
        Monster toad = SpawnSpecial($"nShowName={nameRule};nShowHpBar={barRule}");
        List<string> seen = [];
        Look(() => { });
        Look(() => ActorMgr.SetCurrentSelectTarget(toad, false));
        // The selection is dropped first, so that the last two looks depend on the blow alone.
        ActorMgr.SetCurrentSelectTarget(null, false);
        Look(() => Strike(toad));
        Look(() => World.Advance(3.1f));
        Assert.Equal([atRest, selected, struck, later], seen);

        // A frame has to run between the change and the reading, so that the plate can react.
        void Look(Action after)
        {
            after();
            World.Frames(1);
            seen.Add(Plate(toad));
        }
    }

    [Fact]
    public void The_plate_of_a_fight_fades_after_the_last_blow_but_waits_while_the_monster_is_in_the_target_frame()
    {
        Monster toad = SpawnSpecial("nShowName=4;nShowHpBar=0");
        CanvasGroup labels = toad.headTitleComp!.View!.Labels;
        Assert.Equal("[hp]", Plate(toad));
        // Nobody has struck the toad, so the bar it was born with goes within 3 seconds. The alpha
        // has to be 1 again for the next time it shows.
        World.Advance(3);
        Assert.Equal((1, ""), (labels.Alpha, Plate(toad)));

        Strike(toad);
        // Counted from the blow, the plate is still full at 2.4 seconds and half faded at 2.7.
        World.Advance(2.4f);
        Assert.Equal(1, labels.Alpha);
        World.Advance(0.3f);
        Assert.Equal(0.5f, labels.Alpha, 0.01f);

        // This blow falls in the middle of the fade and must bring the full alpha back. While the
        // hero's target frame holds the toad, even 4 seconds do not hide the plate.
        Strike(toad);
        World.Hero.targetIdFromHp = toad.globalId;
        World.Advance(4);
        Assert.Equal((1, Both), (labels.Alpha, Plate(toad)));
        // The time since the blow has long run out, so one frame after the frame lets go the plate
        // is gone.
        World.Hero.targetIdFromHp = 0;
        World.Frames(1);
        Assert.Equal("", Plate(toad));
    }

    [Fact]
    public void A_fatal_blow_and_the_blows_of_strangers_show_no_plate()
    {
        Monster toad = SpawnSpecial("nShowName=2;nShowHpBar=2");
        // Rule 2 would show the plate from the first blow on. A blow by another monster, one by
        // nobody and a deadly one by the hero must not count as such.
        toad.Struck(SpawnMonster(), 1, false, false, default);
        toad.Struck(null, 1, false, false, default);
        Strike(toad, damage: 1000);
        World.Frames(1);
        Assert.Equal("", Plate(toad));
    }

    [Fact]
    public void One_that_cannot_be_selected_has_no_bar_and_ignores_clicks()
    {
        Monster toad = SpawnMonster();
        Describe(toad, MonsterState.eCantSelect);
        toad.onMouseDown();
        Assert.Equal((Name, 0u), (Plate(toad), ActorMgr.SelectedTarget));
        // The new state replaces the old one, so the bar returns and a click selects again. Not
        // being attackable does not stop a selection.
        Describe(toad, MonsterState.eCantAttack);
        toad.onMouseDown();
        Assert.Equal((Both, toad.globalId), (Plate(toad), ActorMgr.SelectedTarget));
    }

    [Fact]
    public void The_bar_follows_the_camp()
    {
        Monster toad = SpawnMonster();
        Assert.Equal("hpBar2", toad.headTitleComp!.View!.HpFill.Sprite!.Name);
        // The camp changes while the plate is already up, so the sprite has to be swapped on the
        // living bar.
        toad.SetCampId(CampDefine.Player);
        Assert.Equal("hpBar1", toad.headTitleComp.View.HpFill.Sprite!.Name);
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 1.5f)]
    public void The_born_action_plays_as_soon_as_there_is_a_model(bool hasModel, float seconds)
    {
        Start(content => content.AddRows(Monsters, $"Id={Special};{ToadRow};nBornActionId=1;nBornActionTime=1500"));
        // Announce alone leaves the monster waiting for its model. In that case the time comes
        // from the row, 1500 ms as 1.5 seconds, while with a model the action is expected to take
        // 1 second.
        Monster toad = hasModel ? SpawnMonster(Special) : Actor<Monster>(World.Announce(ActorType.eMonster, 21, 21, Special));
        World.Receive(new S2C.FirstShow(toad.globalId));
        World.Until(() => toad.currentAction == CustomActor.ActionType.Born);
        Assert.Equal(("Born1", seconds), (toad.currentActionName, toad.currentActionTime));
    }

    [Fact]
    public void One_that_is_killed_before_its_body_has_come_is_not_born_any_more()
    {
        Start(content => content.AddRows(Monsters, $"Id={Special};{ToadRow};nBornActionId=1;nBornActionTime=1500"));
        Monster toad = Actor<Monster>(World.Announce(ActorType.eMonster, 21, 21, Special));
        World.Receive(new S2C.FirstShow(toad.globalId));
        // Birth and death both arrive ahead of the body. When it comes, the later message must win
        // and the body has to play Die.
        World.Receive(new S2CBattle.Die(toad.globalId, Hero));
        World.Until(() => toad.model?.Name == "00900");
        Assert.Equal("Die", toad.currentActionName);
    }

    [Fact]
    public void A_pooled_monster_starts_its_next_life_clean_and_wears_its_effect_again()
    {
        // The first life collects all that could leak into the next: effects, a birth, a title, a
        // state that hides the bar, and a death.
        Monster first = SpawnSpecial("nDescEffectId=9001;sDescEffectBone=head;nBornActionId=1;nBornEffectId=9002");
        World.Receive(new S2C.FirstShow(first.globalId));
        World.Receive(new S2C.FirstShowEffect(first.globalId));
        World.Receive(new S2C.MonTitleName(first.globalId, "King"));
        Describe(first, MonsterState.eCantSelect);
        World.Receive(new S2CBattle.Die(first.globalId, Hero));
        World.Advance(1);
        Remove(first.globalId);
        World.Frames(2);
        Assert.Empty(Effects());
        (first.modelShadow = new SceneObject("shadow")).SetActive(false);
        // Shadows are switched on while the monster lies in the pool with its shadow off, so its
        // next life has to catch up with the setting.
        ActorMgr.ShowStaticShadow(true);

        Monster second = SpawnMonster(Special);
        // Being the same object is what gives the checks below their worth, since a new monster
        // would be clean anyway.
        Assert.Same(first, second);
        Assert.True(second.modelShadow!.IsActive);
        Assert.Equal((Both, false, "Idle"), (Plate(second), second.IsDead(), second.currentActionName));
        Assert.Equal([9001u], Effects());
        Assert.Null(second.title);
        // The action name alone could be right while the animation still stands in Die, so the
        // playing clip is checked as well.
        Assert.True(second.m_ActorAnimation!.IsPlaying("Idle"));
    }

    [Fact]
    public void A_pooled_monster_of_another_row_never_shows_the_old_model_or_the_old_birth()
    {
        Start(content => content.AddRows(Monsters, $"Id={Special};Name=Crab;ModelId=901;Height=1;Scale=1000;nBornActionId=1"));
        Monster first = SpawnMonster();
        World.Receive(new S2C.FirstShow(first.globalId));
        Remove(first.globalId);

        // The monster is looked at before anything settles, because the old body would show just
        // while the new one loads.
        Monster second = Actor<Monster>(World.Announce(ActorType.eMonster, 21, 21, Special));
        Assert.Same(first, second);
        Assert.NotEqual("00900", second.model?.Name);
        World.Until(() => second.model?.Name == "00901");
        // The new row has a birth action too, but FirstShow came for the first life alone, so
        // nothing may be born here.
        Assert.Equal(CustomActor.ActionType.Idle, second.currentAction);
    }

    [Fact]
    public void The_scripts_hear_of_every_death()
    {
        Monster toad = SpawnMonster();
        // The handler leaves its result in a Lua global, which the second script reads back.
        World.Lua("Export2Lua.SetMonDieNofity(function(id, x, y) died = id .. ' ' .. type(x) .. ' ' .. type(y) end)");
        World.Receive(new S2CBattle.Die(toad.globalId, Hero));
        Assert.Equal($"{Toad} number number true", World.Lua($"return died .. ' ' .. tostring(Export2Lua.IsDead({toad.globalId}))"));
    }

    /// <summary>
    /// The script may give its four numbers one by one or in a table. Two numbers are too few, and
    /// the bar then stays full.
    /// </summary>
    [Theory]
    [InlineData("return 60, 10, 0, 600", true)]
    [InlineData("return {60, 10, 0, 600}", true)]
    [InlineData("return 60, 10", false)]
    public void A_master_loses_health_by_the_clock_if_the_scripts_say_how(string answer, bool drains)
    {
        Start(content => content.AddRows(Monsters, $"Id={Special};{ToadRow};nMonsterType=3;bNotBattleDelHp=1"));
        World.Lua($"CWuLinModule = {{GetWuLinMasterHpInfo = function() {answer} end}}");
        Monster master = SpawnMonster(Special);
        World.Advance(3);
        Assert.Equal(drains, master.headTitleComp!.View!.HpBar.Value < 1);
    }

    [Theory]
    [InlineData(ActorType.eMonster, SceneObjType.eNull)]
    [InlineData(ActorType.eFunNpc, SceneObjType.eNull)]
    [InlineData(ActorType.eTaskNpc, SceneObjType.eNull)]
    [InlineData(ActorType.ePet, SceneObjType.eNull)]
    [InlineData(ActorType.eAdvanceBF, SceneObjType.eNull)]
    [InlineData(ActorType.eWujiang, SceneObjType.eNull)]
    [InlineData(ActorType.eEscort, SceneObjType.eNull)]
    [InlineData(ActorType.eTotom, SceneObjType.eNull)]
    [InlineData(ActorType.eSceneObj, SceneObjType.eGate)]
    [InlineData(ActorType.eSceneObj, SceneObjType.eCollect)]
    [InlineData(ActorType.eSceneObj, SceneObjType.eBonFire)]
    [InlineData(ActorType.eSceneObj, SceneObjType.eFamilyRoast)]
    [InlineData(ActorType.eSceneObj, SceneObjType.eShowModel)]
    public void An_actor_without_a_row_is_refused_with_one_log_line_and_leaves_nothing(ActorType kind, SceneObjType thing)
    {
        const ushort Unknown = 4444;
        World.Lua($"spy('GetSceneShowName', {Unknown})");
        int objects = ActorMgr.Root.Transform.ChildCount;
        // Earlier log lines are cleared so that Assert.Single counts those of the refusals alone.
        World.Entries.Clear();
        // The same unknown row is announced twice but may be logged once, so that a crowd of such
        // actors does not flood the log.
        for (int i = 0; i < 2; i++)
        {
            // A scene object also needs its kind of thing, so it has an announcement of its own.
            uint id = kind == ActorType.eSceneObj ? AnnounceThing(thing, Unknown, 21, 21) : World.Announce(kind, 21, 21, Unknown);
            Assert.Null(ActorMgr.GetActor(id));
        }

        World.Settle();

        Assert.Contains($"no row {Unknown}", Assert.Single(World.Entries).Text, StringComparison.Ordinal);
        Assert.Equal(objects, ActorMgr.Root.Transform.ChildCount);
        Assert.Empty(Effects());
    }

    private Monster SpawnSpecial(string cells)
    {
        Start(content => content.AddRows(Monsters, $"Id={Special};{ToadRow};{cells}"));
        return SpawnMonster(Special);
    }

    private void Strike(Monster monster, long damage = 1) => monster.Struck(World.Hero, damage, false, false, default);

    /// <summary>
    /// The state goes in as a server message, the way the game gets it, and a frame lets the plate
    /// follow.
    /// </summary>
    private void Describe(Monster monster, MonsterState state)
    {
        World.Receive(new S2C.UpdateMonsterDesc(monster.globalId, (uint)state, (byte)Monster.DescType.eMonsterState));
        World.Frames(1);
    }
}
