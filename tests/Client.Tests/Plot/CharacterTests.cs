/*
 * Plays short scripted plots in a test world and checks what they do to characters: loading,
 * hiding, walking, turning, animating and deleting them. A script line holds a time in seconds, an
 * event name and comma-separated parameters, the first of which is the number by which later
 * events name the character. The tests start a plot through the rig, let world time pass,
 * sometimes deliver server messages, and then read actors, cameras, logs and sent messages. Most
 * finish by stopping the plot or letting it end and calling AssertAllIsBack, which has to come
 * after the end.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Client.Tests.Plot.PlotRig;

namespace Client.Tests.Plot;

/// <summary>
/// Test classes of one xunit collection don't run in parallel, which matters here because the tests
/// read and change static state such as ShadowCamera.instance and UiRoots.Instance.
/// </summary>
[Collection("Runtime")]
public sealed class CharacterTests : IDisposable
{
    /// <summary>
    /// The hero becomes character 1 (model -1) and the world's npc with config id 900 becomes
    /// character 2. The npc has to be spawned by the test, or the load is given up.
    /// </summary>
    private const string TheHero = "-1 CharacterLoad 1,-1", TheNpc = "-1 CharacterLoadSceneNPC 2,900";
    /// <summary>
    /// Character 3 is an actor of the plot's own, with model 20, standing at 10,0,10.
    /// </summary>
    private const string Toad = "-1 CharacterLoad 3,20,Toad,10,0,10";

    /// <summary>
    /// xunit creates the class anew for each test, so each one gets a fresh rig and content. The id
    /// 900 is used in both tables without a clash: the npc has model 18, the monster model 20.
    /// </summary>
    private readonly PlotRig _rig = new(content =>
    {
        content.AddRows("configs/scene/sceneNpc.csv", "nId=900;sName=Ferryman;nModelId=18;nHeight=2;nScale=1000");
        content.AddRows("configs/monster/monster.csv", "Id=900;Name=Toad;ModelId=20;Height=1;Scale=1000");
        // Both clips last one second, so a playing time expected below is simply 1 divided by the
        // speed.
        content.AddArchive(
            "Props/Art/Character/Role/Animation/nan/juqing",
            ("shrug.clip.json", """{"length": 1}"""), ("wave.clip.json", """{"length": 1}"""));
        // The fan carries a MeshRenderer so that tests can tell by that component whether the prop
        // hangs on an actor.
        content.AddArchive("Props/fan.prefab", ("fan.json", """{"name": "fan", "components": [{"type": "MeshRenderer"}]}"""));
    });

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void Characters_of_the_world_are_seen_while_others_are_hidden_and_go_back_to_their_layers()
    {
        CustomActor npc = World.Spawn(ActorType.eFunNpc, 25, 20, 900), monster = World.Spawn(ActorType.eMonster, 15, 20, 900);
        Vector3 facing = npc.GetDir();
        _rig.Play(
            "hide actors:True", TheHero, TheNpc, "-1 CharacterLoadMonster 4,Boss,900", "0 CharacterSetPositionReal 2,30,30",
            "0 CharacterFaceToTarget 2,1,False,", "1 OtherCharacterShow True", "1 MultiCharacterShowHide 1_0;4_0;2;x_0",
            "1 CharacterDelete 1", "9 End");
        // Layer 20 is where characters stay while they take part in a plot, including those
        // borrowed from the world.
        Assert.All([_rig.Hero, npc, monster], actor => Assert.Equal([20], Layers(actor)));
        // The plot camera's mask has bits 8, 10 and 20 (256 + 1024 + 1048576), the shadow camera's
        // bits 10 and 20. Layers 11 and 13, the home layers of npc and monster, are missing, so
        // others of their kind are hidden.
        Assert.Equal((1049856u, 1049600u), (_rig.Plots.GetCamera()!.LayerMask, ShadowCamera.instance!.camera.LayerMask));
        Assert.Equal(("Ferryman", "Boss"), (_rig.Plots.GetChar(2)!.GetName(), _rig.Plots.GetChar(4)!.GetName()));
        Assert.Equal([new C2S.SetPos(npc.globalId, 30, 30)], World.Sent<C2S.SetPos>());

        World.Advance(1.1f);
        // The list holds id_flag pairs: 1_0 and 4_0 hide the hero and the monster, while "2" has
        // no flag and "x_0" no id, so the npc stays visible.
        Assert.Equal((false, true, false), (_rig.Hero.IsVisible(), npc.IsVisible(), monster.IsVisible()));
        // OtherCharacterShow has added bits 11 and 13 to the mask: 1049856 + 2048 + 8192 =
        // 1060096.
        Assert.Equal((1060096u, null), (_rig.Plots.GetCamera()!.LayerMask, _rig.Plots.GetCharLocal()));
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
        Assert.Equal([11, 13], [.. Layers(npc), .. Layers(monster)]);
        Assert.Equal((true, 0x3E00u), (monster.IsVisible(), ShadowCamera.instance.camera.LayerMask));
        AssertNear(new Vector3(25, 0, 20), npc.GetPositon());
        AssertNear(facing, npc.GetDir());
    }

    [Fact]
    public void The_plot_waits_for_the_models_of_its_own_actors_and_then_shows_them()
    {
        // Content whose path ends so is held back until ReleaseAll, which keeps the Toad's model
        // 20 from arriving.
        World.Content.Holds = path => path.EndsWith("00020.prefab", StringComparison.Ordinal);
        // The last parameter of the second load brings the Twin in hidden, until the event at 1
        // shows him. The animation of character 1 comes after his deletion at the same second and
        // so meets nobody.
        _rig.Start(
            "-1 CharacterLoad 1,20,Toad,10,3,12,0,90,0", "-1 CharacterLoad 2,0,Twin,5,0,5,0,0,0,True", "0 AudioPlay go",
            "1 CharacterShowHide 2,True", "1 CharacterDelete 1", "1 CharacterAnimate 1,Die", "9 End");
        World.Advance(5);
        (CustomActor toad, CustomActor twin) = (_rig.Actor(1), _rig.Actor(2));
        // Five seconds have passed, yet the sound due at 0 hasn't played: the clock doesn't start
        // before the models are there.
        Assert.Equal(("", false), (_rig.Calls, toad.IsVisible()));
        World.Content.ReleaseAll();
        _rig.UntilReady();
        Assert.Equal((4294967294, true, false), (toad.globalId, toad.IsVisible(), twin.IsVisible()));
        // Model 0 gives a PlotPlayer with the hero's job instead of a numbered model.
        Assert.Equal((TestWorld.HeroJob, "Twin"), (Assert.IsType<PlotPlayer>(twin).configId, twin.actorName));
        Assert.Equal([20, 20], [.. Layers(toad), .. Layers(twin)]);
        // A turn of 90 degrees about y makes the direction 1,0,0, so position 10,3,12 plus
        // direction is 11,3,12.
        AssertNear(new Vector3(11, 3, 12), toad.GetPositon() + toad.GetDir());
        World.Advance(1.1f);
        Assert.Equal((true, true), (toad.IsDestroyed(), twin.IsVisible()));
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
    }

    /// <summary>
    /// The number is the wait in seconds until the load is given up, which differs by event and by
    /// id. No npc or monster is spawned, and the model of the last case is held back. The 901 in
    /// two of the messages is the plot's id.
    /// </summary>
    [Theory]
    [InlineData("CharacterLoadSceneNPC 1,900", 3, "NPC load failed. 900")]
    [InlineData("CharacterLoadSceneNPC 1,0", 60, "NPC load failed. 0")]
    [InlineData("CharacterLoadMonster 1,,900", 2, "901 load charid 1 fail")]
    [InlineData("CharacterLoad 1,21", 60, "901 character load charid 1 fail")]
    public void A_character_who_never_comes_is_given_up(string load, float seconds, string logged)
    {
        World.Content.Holds = path => path.EndsWith("00021.prefab", StringComparison.Ordinal);
        _rig.Start("starteffect:2", "-1 " + load, "0 CharacterMove 1,5,0,5,1", "0 CharacterRotate 1");
        World.Advance(seconds - 0.2f);
        // Just before the limit the start effect still keeps the screen dark; 0.2 seconds after it
        // the failure is logged and the plot is already over. Its events name a character who
        // never came, and having no End line it ends right behind them.
        Assert.Equal(1, Darkness);
        World.Advance(0.4f);
        Assert.Contains(World.Entries, entry => entry.Text == logged);
        // The expected errors are taken out of the log before the final check.
        World.TakeErrors();
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void A_model_below_that_of_the_hero_leaves_no_actor_behind()
    {
        // The value -1 means the hero, 0 a body like his and positive numbers are models; -3 is
        // none of these.
        _rig.Start("-1 CharacterLoad 1,-3", "1 End");
        World.Advance(3);
        World.TakeErrors();
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void Timed_walks_take_their_time_and_the_hero_gets_his_own_speed_back()
    {
        // The fifth parameter is the duration. The hero has 6 units to go in 3 seconds, so his
        // speed becomes 2 for that walk. A duration of 0, as at second 4, places the character at
        // once.
        _rig.Play(
            TheHero, Toad, "0 CharacterMove 1,26,0,20,3,FightRun", "0 CharacterMove 3,20,0,10,2,Run", "4 CharacterMove 3,1,0,1,0",
            "4 CharacterMove 1,26,0,30,9", "5 CharacterMove 1,30,0,30,9", "20 End");
        World.Advance(1.1f);
        Assert.Equal((2f, "FightRun"), (_rig.Hero.Speed, _rig.Hero.CurActionName));
        // After 1.1 of 2 seconds the Toad has done about 5.5 of the 10 units from 10,0,10, hence
        // the wide tolerance.
        AssertNear(new Vector3(15, 0, 10), _rig.Actor(3).GetPositon(), 0.6f);
        World.Advance(2.5f);
        // The walk ended at second 3, so at 3.6 the hero has his own speed of 5 again.
        Assert.Equal(5, _rig.Hero.Speed);
        AssertNear(new Vector3(26, 0, 20), _rig.Hero.GetPositon(), 0.3f);
        World.Advance(2);
        AssertNear(new Vector3(1, 0, 1), _rig.Actor(3).GetPositon());

        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
        // Stopping puts the hero at the goal of his latest walk. The extra second shows that
        // neither this walk nor the one it replaced, to 26,0,30, carries on afterwards.
        World.Advance(1);
        AssertNear(new Vector3(30, 0, 30), _rig.Hero.GetPositon());
    }

    /// <summary>
    /// The later events all lead to 26,26 while the first walk aims at 26,20. They come either at
    /// second 2, just as that walk ends, or at second 1, in its middle. In the last case the walker
    /// is an actor of the plot's own.
    /// </summary>
    [Theory]
    [InlineData(1, "2 CharacterMove 1,26,0,26,2,Run")]
    [InlineData(1, "2 CharacterMoveReal 1,26,26,False,")]
    [InlineData(1, "1 CharacterSetPositionReal 1,26,26")]
    [InlineData(1, "1 CharacterMove 1,26,0,26,0")]
    [InlineData(3, "1 CharacterSetPositionReal 3,26,26")]
    public void A_later_move_or_placing_ends_a_walk_for_good(int character, string later)
    {
        _rig.Play(TheHero, Toad, $"0 CharacterMove {character},26,0,20,2,Run", later, "6 End");
        // The position is read before the End at 6, while the plot's own actor still exists.
        World.Advance(5.5f);
        AssertNear(new Vector3(26, 0, 26), _rig.Actor(character).GetPositon(), 0.3f);
        _rig.UntilEnd();
        _rig.AssertAllIsBack();
        // When the Toad was the one walking, the hero must still stand at his starting place of
        // 20,20.
        AssertNear(character == 1 ? new Vector3(26, 0, 26) : new Vector3(20, 0, 20), _rig.Hero.GetPositon(), 0.3f);
    }

    /// <summary>
    /// The walk would last until second 3 and the deletion comes at 0.5, so the plot is stopped
    /// once within that time and once after it.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(5)]
    public void A_hero_who_is_deleted_during_a_walk_gets_his_speed_back(float seconds)
    {
        _rig.Play(TheHero, "0 CharacterMove 1,26,0,20,3", "0.5 CharacterDelete 1", "9 End");
        World.Advance(seconds);
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void Characters_who_leave_the_world_hold_nothing_up()
    {
        CustomActor npc = World.Spawn(ActorType.eFunNpc, 25, 20, 900), monster = World.Spawn(ActorType.eMonster, 15, 20, 900);
        // These events would keep the two characters busy when they vanish at 0.5: a walk, an
        // effect, a looping clip and a real walk that waits for the server. The clock must still
        // reach the End at 2.
        _rig.Play(
            TheHero, TheNpc, "-1 CharacterLoadMonster 4,Boss,900", "0 CharacterMove 4,26,0,20,3", "0 EffectPlay 900,0,0,0,0,0,0,1,4",
            "0 CharacterAnimate 2,Idle,1,True", "0 CharacterMoveReal 2,30,20,True,", "2 End");
        World.Advance(0.5f);
        World.Receive(new S2C.DestroyFollower(npc.globalId));
        World.Receive(new S2C.DestroyFollower(monster.globalId));
        World.Advance(5);
        Assert.Equal("end finished", _rig.Calls);
        // The monster's objects must not stay on the plot's layer after he has gone.
        Assert.DoesNotContain(20, Layers(monster));
    }

    [Fact]
    public void Real_walks_and_turns_hold_the_clock_and_wait_for_each_other()
    {
        CustomActor npc = World.Spawn(ActorType.eFunNpc, 25, 20, 900);
        // The last parameter lists events to wait for by their place in the file, counted from 0
        // and including loads. "2 3" makes the turn wait for both walks, and "4" makes the npc's
        // second walk wait for the turn.
        _rig.Play(
            TheHero, TheNpc, "0 CharacterMoveReal 2,30,20,True,", "0.1 CharacterMoveReal 1,20,30,True,",
            "0.1 CharacterFaceToTarget 1,2,True,2 3", "0.2 CharacterMoveReal 2,500,500,True,4", "1 AudioPlay later", "9 End");
        World.Advance(4);
        Assert.Equal([new C2S.Move(npc.globalId, 30, 20)], World.Sent<C2S.Move>());
        // The hero has arrived and still looks the way he walked, along z, since the npc's walk
        // has no answer yet. The sound at second 1 hasn't played because the clock is held.
        Assert.Equal(("", false), (_rig.Calls, _rig.Hero.IsMoving()));
        AssertNear(new Vector3(20, 0, 31), _rig.Hero.GetPositon() + _rig.Hero.GetDir(), 0.4f);

        // The message carries hundredths: 2500,2000 to 3000,2000 is the way from 25,20 to 30,20.
        World.Receive(new S2C.RemoteLineMove(npc.globalId, 2500, 2000, 3000, 2000, 500));
        World.Until(() => _rig.Calls == "later");
        // More than four seconds of world time have gone by, but the plot's time shows little more
        // than 1, as the waiting doesn't count.
        Assert.InRange(_rig.Plots.GetTime(), 1, 1.1f);
        // From 20,30 the npc at 30,20 lies in direction 10,0,-10, which is 1,0,-1 before
        // normalizing.
        AssertNear(Vector3.Normalize(new Vector3(1, 0, -1)), _rig.Hero.GetDir(), 0.1f);
        // The walk to 500,500 sends no second request and doesn't hold up the plot either.
        Assert.Single(World.Sent<C2S.Move>());
    }

    [Fact]
    public void A_walk_that_the_server_never_answers_is_settled()
    {
        CustomActor npc = World.Spawn(ActorType.eFunNpc, 25, 20, 900);
        _rig.Play(TheNpc, "0 CharacterMoveReal 2,30,20,True,", "1 AudioPlay later", "9 End");
        // The wait runs out at about 60 seconds. At 60.5 the npc has been placed at his goal and
        // the clock has moved only half a second, so the sound due at 1 follows within the next
        // second.
        World.Advance(60.5f);
        Assert.Equal("", _rig.Calls);
        AssertNear(new Vector3(30, 0, 20), npc.GetPositon());
        World.Advance(1);
        Assert.Equal("later", _rig.Calls);
    }

    [Fact]
    public void A_skipped_plot_leaves_the_hero_where_and_how_it_would_have()
    {
        // Stop comes right after the start, so none of these events has been reached, and their
        // outcome has to be applied at the end.
        _rig.Play(TheHero, "5 CharacterMoveReal 1,30,25,True,", "6 CharacterRotate 1,0,270,0", "7 CharacterAnimate 1,Attack2,0.1", "9 End");
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
        World.Advance(1);
        // A turn of 270 degrees looks along -x, so 30,0,25 plus the direction gives 29,0,25.
        AssertNear(new Vector3(29, 0, 25), _rig.Hero.GetPositon() + _rig.Hero.GetDir());
        // The walk that was skipped reaches the server as a single placing, not as a move.
        Assert.Equal([new C2S.SetPos(TestWorld.HeroId, 30, 25)], World.Sent<C2S.SetPos>());
        Assert.Equal(("Idle", true), (_rig.Hero.CurActionName, _rig.Hero.currentActionLoop));
    }

    [Fact]
    public void An_event_that_names_no_character_costs_a_skipped_plot_only_itself()
    {
        // "x" is no character number, so the first event can't be carried out; the move after it
        // must still count when the plot is stopped.
        _rig.Play(TheHero, "5 CharacterRotate x,0,270,0", "6 CharacterMove 1,30,0,25,2", "9 End");
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
        AssertNear(new Vector3(30, 0, 25), _rig.Hero.GetPositon());
    }

    /// <summary>
    /// The third parameter is the speed and the expected seconds are length divided by speed:
    /// Attack3 at 2 takes 0.5, Dig at 0.5 takes 2. Speed 0 plays Die at normal speed. A clip that
    /// the actor can't play leaves him in Idle with time 0.
    /// </summary>
    [Theory]
    [InlineData("3,Attack3,2", "Attack3", 0.5f)]
    [InlineData("3,Die,0", "Die", 1)]
    [InlineData("3,AttackX,1", "Idle", 0)]
    [InlineData("3,Dig,0.5", "Dig", 2)]
    [InlineData("1,SitDown,1", "Idle", 0)]
    [InlineData("1,shrug,0.5", "shrug", 2)]
    [InlineData("1,shrug,1,False,False,hand_r,Props/fan.prefab", "shrug", 0)]
    public void A_clip_plays_at_its_speed_and_what_was_loaded_for_it_goes_again(string parameters, string clip, float seconds)
    {
        _rig.Play(TheHero, Toad, "0 CharacterAnimate " + parameters, "9 End");
        World.Advance(0.4f);
        // The first digit of the parameters is the character's number; subtracting '0' turns '3'
        // into 3.
        CustomActor actor = _rig.Actor(parameters[0] - '0');
        Assert.Equal((clip, seconds), (actor.CurActionName, actor.currentActionTime));
        // The prop has to be on the plot's layer to be seen; without a prop the actor has no
        // MeshRenderer at all.
        Assert.Equal(parameters.Contains("fan") ? 20 : null, actor.gameObject.GetComponentInChildren<MeshRenderer>()?.SceneObject.Layer);
        // At 2.9 seconds even the longest clip, of 2 seconds, is over, while the plot still runs
        // until 9. So it is the end of the clip, not of the plot, that takes the clip and the prop
        // away.
        World.Advance(2.5f);
        Assert.Equal(("Idle", false), (actor.CurActionName, actor.HasAction("shrug")));
        Assert.Null(actor.gameObject.GetComponentInChildren<MeshRenderer>());
    }

    [Theory]
    [InlineData("-1 CharacterAnimate 2,Dig,1,True", "Dig")]
    [InlineData("0 CharacterAnimate 2,wave,1,True,False,hand_r,Props/fan.prefab|1 CharacterAnimate 2,shrug,1,True", "shrug")]
    [InlineData(
        "0 CharacterAnimate 2,wave,1,True,False,hand_r,Props/fan.prefab|1 CharacterAnimate 2,shrug,1,True,False,hand_r,Props/fan.prefab",
        "shrug")]
    public void A_loop_goes_on_also_when_it_is_due_with_the_load_or_follows_one_with_a_prop(string events, string clip)
    {
        // The Twin has the hero's kind of body, which can be lent shrug and wave; the Toad can't
        // play them.
        _rig.Play(["-1 CharacterLoad 2,0,Twin,22,0,22", .. events.Split('|'), "9 End"]);
        World.Advance(3);
        Assert.Equal((clip, true), (_rig.Actor(2).CurActionName, _rig.Actor(2).ActorAnimation!.IsPlaying(clip)));
    }

    [Fact]
    public void A_character_gets_an_idle_clip_and_a_bubble_and_a_missing_clip_is_logged()
    {
        // The Toad has no shrug, which must cost an error and nothing more: the idle clip and the
        // bubble set in the same moment still appear.
        _rig.Play(
            "is bShowUI:True", Toad, "0 CharacterAnimate 3,shrug", "0 SetDefaultIdleName 3,Dig",
            "0 PlayTalkTextPlayer 3,Croak,1,0,257", "9 End");
        World.Advance(0.5f);
        Assert.Equal(["play action error 3 shrug"], World.TakeErrors());
        Assert.Equal("Dig", _rig.Actor(3).CurActionName);
        Assert.Contains(UiRoots.Instance.TalkPanel!.GetComponentsInChildren<Text>(true), text => text.Value == "Croak");
        // With bShowUI on, the UI camera stays enabled and the plot camera draws no layer.
        Assert.Equal((true, 0u), (LogicManager.UiCamera!.Enabled, _rig.Plots.GetCamera()!.LayerMask));
    }

    [Fact]
    public void A_lent_clip_is_also_taken_from_a_body_that_the_hero_has_changed_meanwhile()
    {
        // Changing the body replaces the Animation, so the old one is kept here to see whether the
        // lent clip is removed from it too.
        Animation before = _rig.Hero.ActorAnimation!;
        _rig.Play(TheHero, "0 CharacterAnimate 1,shrug,1,True", "9 End");
        // The clip arrives with a delay. Changing the body earlier would leave nothing to take
        // back.
        World.Until(() => before["shrug"] is not null);
        _rig.Hero.SetBodyId(1, true);
        World.Until(() => _rig.Hero.ActorAnimation != before);
        _rig.Plots.Stop();
        Assert.Null(before["shrug"]);
    }

    [Fact]
    public void A_monster_who_died_during_a_plot_stays_down_at_its_end()
    {
        CustomActor monster = World.Spawn(ActorType.eMonster, 15, 20, 900);
        _rig.Play("-1 CharacterLoadMonster 4,Boss,900", "0 CharacterAnimate 4,Idle,1,True", "9 End");
        // The death arrives while a plot loop is playing; the end of the plot mustn't put the
        // monster back to Idle.
        World.Receive(new S2CBattle.Die(monster.globalId, 0));
        World.Advance(2);
        _rig.Plots.Stop();
        Assert.Equal("Die", monster.CurActionName);
    }

    [Fact]
    public void What_a_character_takes_off_during_a_plot_does_not_keep_the_layer_of_the_plot()
    {
        var aura = new ActorExtendPart(CommonModelType.Other, bNoFind: true) { oPlayer = _rig.Hero };
        aura.SetModelId(5);
        World.Settle();
        Renderer shown = _rig.Hero.gameObject.FindInTree("00005")!.GetComponentInChildren<Renderer>()!;
        // The layer is noted before the plot, because afterwards the part is on layer 20 with the
        // rest of the hero.
        int ownLayer = shown.SceneObject.Layer;
        _rig.Play(TheHero, "9 End");
        Assert.Equal(20, shown.SceneObject.Layer);
        // Cleared while the plot still runs, the part is no longer on the hero when the plot ends,
        // so its layer has to be put back at this moment.
        aura.Clear();
        Assert.Equal(ownLayer, shown.SceneObject.Layer);
    }

    [Fact]
    public void Scripts_can_frame_a_character_and_start_the_first_clip_that_he_has()
    {
        _rig.Play(Toad, "9 End");
        PlotEventCharacterLoad toad = _rig.Plots.GetChar(3)!;
        AssertNear(_rig.Actor(3).GetOriBodyHeight() * new Vector3(0, 0.65f, -0.35f), toad.GetCamOffset(90));

        // The Toad has no Fly, so Die, the next name, is taken. At speed 2 the wait of one clip
        // length covers two rounds, and the clip still plays because it loops.
        AnimationState clip = PlotEventCharacterAnimate.Play(toad.GetAnimation()!, 0, 2, loop: true, "Fly", "Die", "Run")!;
        World.Advance(clip.Length);
        Assert.Equal(("Die", 2f, true), (clip.Name, clip.Speed, toad.GetAnimation()!.IsPlaying("Die")));
    }
}
