/*
 * Covers the things that stand in a scene: gates, collectable objects, tombstones, fishing spots,
 * fires, roasts and totems. The constructor starts the world with their config rows and replaces
 * the script callbacks with spies before a test announces anything. A test then lets frames pass,
 * moves the hero or clicks, and compares the call log, the name plate and the visible effects.
 * Reading the log empties it, so an assertion on it sees just what happened since the previous
 * reading.
 */
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class SceneObjectTests : Stage
{
    /// <summary>
    /// Bush and Gate share 900, as TaskJar and TaskGate share 901, without clashing because they
    /// are keys of different tables.
    /// </summary>
    private const ushort Bush = 900;
    private const ushort TaskJar = 901;
    private const ushort Gate = 900;
    private const ushort TaskGate = 901;

    public SceneObjectTests()
    {
        const string Common = "nModelId=900;nScale=1000";
        // The rows have to go in through Start, before World is first read, or the world would
        // come up without them.
        Start(content =>
        {
            // The jar depends on task 6, the key under which the tests look it up in ActorMgr, and
            // carries effect 9001.
            content.AddRows(
                "configs/collection/collection.csv",
                $"nId={Bush};sName=Bush;nHeight=1;nShowName=2;{Common}",
                $"nId={TaskJar};sName=Jar;nHeight=1;nShowTaskId=6;nEffectId=9001;{Common}");
            content.AddRows(
                "configs/scene/sceneGate.csv", $"nId={Gate};sName=Marsh;{Common}", $"nId={TaskGate};bVisibleTask=1;nScope=1;{Common}");
            content.AddRows("configs/bonfire/bonFire.csv", $"nId=900;{Common}");
            content.AddRows("configs/familyroastclient/FamilyRoast.csv", $"nId=900;{Common}");
            content.AddArchive(
                "Props/Prefabs/Character/Other/00900.prefab", ("00900.json", """{"components": [{"type": "ParticleSystem"}]}"""));
        });
        Spy("PlayerEnterGate", "PlayerLeaveGate");
        // CollAddCheck is not spied here because its answer decides whether a task's thing is
        // created; the tests that need it define it themselves.
        Spy("PlayerEnterCollection", "CloseCollectionPanel", "OpenCollectionPanel", "CollRemoveCheck");
    }

    [Fact]
    public void A_gate_calls_when_the_hero_steps_in_but_not_when_it_is_put_on_him()
    {
        World.Advance(2);
        // The gate appears about 1.4 from the hero, within its range, yet the log must stay empty.
        uint id = AnnounceThing(SceneObjType.eGate, Gate, 21, 21);
        World.Settle();
        Assert.Equal(("", "Marsh"), (Calls(), Plate(Actor<GateObj>(id))));
        Assert.True(Actor<GateObj>(id).model!.GetComponent<ParticleSystem>()!.ScalesWithHierarchy);
        // At z = 23.6 the hero is 2.6 from the gate and leaves it; at 23.5 he is 2.5 away and
        // enters again.
        MoveHero(21, 23.6f);
        MoveHero(21, 23.5f);
        Assert.Equal($"PlayerLeaveGate({id}) PlayerEnterGate({id},{Gate})", Calls());
    }

    [Fact]
    public void A_gate_of_a_task_lets_nobody_through_until_the_scripts_open_it()
    {
        World.Lua("function GetGateVisible() return false end");
        uint id = AnnounceThing(SceneObjType.eGate, TaskGate, 25, 20);
        World.Advance(2);
        MoveHero(25, 20);
        Assert.Equal("", Calls());
        // Lua numbers arrive as doubles, hence the cast of the id.
        Assert.Equal((double)id, World.Lua($"Export2Lua.SetGateState({TaskGate}, true); return Export2Lua.GetGateGlobalId({TaskGate})"));
        // The hero already stands on the gate, so opening it is enough for the call; he need not
        // step out and in again.
        World.Frames(2);
        Assert.Equal($"PlayerEnterGate({id},{TaskGate})", Calls());
        // pcall turns the error raised for an id that belongs to a gate into false.
        Assert.Equal(false, World.Lua($"return (pcall(Export2Lua.AddDropDestroyHandle, {id}, print))"));
    }

    [Fact]
    public void A_click_on_a_bush_walks_there_and_opens_the_panel_which_shows_its_name()
    {
        var bush = Actor<CollectionObj>(AnnounceThing(SceneObjType.eCollect, Bush, 26, 20));
        World.Settle();
        // The name stays hidden until the panel has been opened.
        Assert.Equal("", Plate(bush));
        Assert.NotNull(bush.boxCollider);
        // The bush is 6 away, so the click has to start a walk; the three seconds that follow
        // leave time to arrive.
        bush.onMouseDown();
        World.Advance(3);
        Assert.Equal($"PlayerEnterCollection({Bush},{bush.globalId}) OpenCollectionPanel({Bush},{bush.globalId},1)", Calls());
        Assert.Equal("Bush", Plate(bush));
    }

    [Fact]
    public void When_a_bush_is_gone_the_button_moves_on_to_one_that_the_hero_has_not_left()
    {
        uint[] bushes = [.. ((float[])[18.5f, 21, 21.5f]).Select(x => AnnounceThing(SceneObjType.eCollect, Bush, x, 20))];
        World.Frames(2);
        // From x = 21 the bushes are 2.5, 0 and 0.5 away, so the first has been left and the third
        // is still in reach.
        MoveHero(21, 20);
        // Drops the calls made while walking, leaving only those caused by the removal.
        Calls();
        Remove(bushes[1]);
        Assert.Equal($"CloseCollectionPanel() PlayerEnterCollection({Bush},{bushes[2]})", Calls());
    }

    [Fact]
    public void A_thing_of_a_task_exists_only_while_the_scripts_allow_it()
    {
        World.Lua("spy('CollAddCheck', false)");
        uint waiting = AnnounceThing(SceneObjType.eCollect, TaskJar, 25, 20);
        // Refused by the scripts, the jar is not created but waits under its task, keyed by its
        // actor id.
        Assert.Equal([waiting], ActorMgr.GetDelayCollectionDic(6)!.Keys);
        Remove(waiting);
        Assert.Equal($"CollAddCheck(6,{waiting}) CollRemoveCheck(6,{waiting})", Calls());

        World.Lua("spy('CollAddCheck', true)");
        var jar = Actor<CollectionObj>(AnnounceThing(SceneObjType.eCollect, TaskJar, 25, 20));
        // With nothing waiting for task 6, the lookup gives null and not an empty dictionary.
        Assert.Null(ActorMgr.GetDelayCollectionDic(6));
        // Hiding must take away the name and effect 9001 together, and showing must bring both
        // back. The time passed after each switch lets the change take effect.
        Assert.Equal([("Jar", 1), ("", 0), ("Jar", 1)], ((bool[])[true, false, true]).Select(show =>
        {
            jar.CheckCollectionShow(show);
            World.Advance(1);
            return (Plate(jar), Effects().Length);
        }));
    }

    [Fact]
    public void A_thing_is_built_once_when_the_scripts_ask_for_it_again_while_it_is_being_built()
    {
        // The refusal makes the jar wait, so that the script below is what gets it built.
        World.Lua("spy('CollAddCheck', false)");
        uint id = AnnounceThing(SceneObjType.eCollect, TaskJar, 25, 20);
        // The first check calls CheckCollectionShow for the same task from inside itself. The
        // count stays at 1 only if that nested call does not ask about the jar a second time.
        Assert.Equal(1.0, World.Lua("""
            local asked = 0
            function CollAddCheck(task)
              asked = asked + 1
              if asked == 1 then GlobalExport.CheckCollectionShow(task, true) end
              return true
            end
            GlobalExport.CheckCollectionShow(6, true)
            return asked
            """));
        Assert.Equal([id], ActorMgr.GetCollectionDic(6)!.Keys);
        Assert.Empty(ActorMgr.dictDelayCreateActor);
    }

    [Fact]
    public void A_thing_whose_model_came_while_it_was_hidden_moves_when_it_is_shown()
    {
        // Uses the path of the constructor's archive again, now with an Animation, and must run
        // before the bush is announced and its model loads.
        World.Content.AddArchive(
            "Props/Prefabs/Character/Other/00900.prefab", ("00900.json", """{"components": [{"type": "Animation"}]}"""));
        var bush = Actor<CollectionObj>(AnnounceThing(SceneObjType.eCollect, Bush, 25, 20));
        // Hidden before Settle, so the model arrives while the bush is invisible.
        bush.CheckCollectionShow(false);
        World.Settle();
        bush.CheckCollectionShow(true);
        Assert.True(bush.m_ActorAnimation!.Enabled);
    }

    [Fact]
    public void A_tombstone_counts_down_under_the_name_of_its_boss()
    {
        // The scripts name the boss by monster id; its row and language row 1 turn 900 into "Toad
        // Lv3".
        World.Lua($"function GetSceneShowName() return {Toad} end");
        foreach ((uint id, int seconds) in ((uint, int)[])[(70, 3725), (71, 2)])
        {
            World.Receive(new S2C.SceneShowObjDesc(id, 5, SceneObjType.eShowModel, 1, 0, seconds));
            World.Receive(new S2C.CreateStaticFollower(id, 2100, 2100));
            Actor<SceneShowObj>(id).OnUpdate(GameTime.Now);
        }

        World.Frames(1);
        // 3725 seconds are 1 hour, 2 minutes and 5 seconds, put into "{0}:{1}:{2}" without padding
        // zeros.
        Assert.Equal("1:2:5 | Toad Lv3", Plate(Actor<SceneShowObj>(70)));
        // Outlasts the 2 seconds of tombstone 71, whose countdown then gives way to the text
        // "Soon".
        World.Advance(2.5f);
        Assert.Equal("Soon | Toad Lv3", Plate(Actor<SceneShowObj>(71)));
    }

    [Fact]
    public void A_fishing_spot_is_an_effect_that_takes_clicks_without_being_selected()
    {
        Spy("OnFishObjClick");
        uint id = AnnounceThing(SceneObjType.eFish, 0, 22, 22);
        World.Settle();
        Actor<FishObj>(id).onMouseDown();
        // The click reaches the scripts while the selected target stays 0.
        Assert.Equal(("OnFishObjClick()", 0u), (Calls(), ActorMgr.SelectedTarget));
        Assert.Equal([653u], Effects());
        Remove(id);
        World.Frames(1);
        Assert.Empty(Effects());
    }

    [Fact]
    public void Fire_roast_and_totem_have_a_model_and_no_bar()
    {
        uint[] ids =
        [
            AnnounceThing(SceneObjType.eBonFire, 900, 21, 21), AnnounceThing(SceneObjType.eFamilyRoast, 900, 21, 21),
            World.Announce(ActorType.eTotom, 21, 21, Toad),
        ];
        // All three receive the name, but only the bonfire displays it.
        Array.ForEach(ids, id => World.Receive(new S2C.SceneObjNameChange(id, "Ours")));
        World.Settle();
        Assert.Equal(
            [("00900", "Ours"), ("00900", ""), ("00900", "")],
            ids.Select(Actor<CustomActor>).Select(thing => (thing.model?.Name, Plate(thing))));
    }

    [Fact]
    public void Scripts_play_only_clips_that_an_animation_has()
    {
        // A name of its own lets the script find this model with SceneObject.Find.
        SpawnMonster().model!.Name = "Frog";
        // Asking for the missing "Fly" must leave "Run" playing, and its state is nil. Replaying
        // "Run" sets its time from 0.5 back to 0.
        Assert.Equal("true 0 nil", World.Lua("""
            local animation = Engine.SceneObject.Find("Frog"):GetComponent(Engine.Animation)
            Export2Lua.PlayAnima(animation, "Fly")
            Export2Lua.GetAnimationState(animation, "Run").Time = 0.5
            Export2Lua.RePlayAnimation(animation, "Run")
            return tostring(animation:IsPlaying("Run")) .. " " .. Export2Lua.GetAnimationState(animation, "Run").Time
              .. " " .. tostring(Export2Lua.GetAnimationState(animation, "Fly"))
            """));
    }
}
