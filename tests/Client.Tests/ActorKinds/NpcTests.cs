/*
 * Checks how NPCs talk, turn, greet, carry task marks and hide, and how a sensor reports the
 * actors around it. The constructor starts the world with three scene NPCs and one task NPC and
 * spies on the dialogue functions of the scripts. Tests then move the hero or send messages and
 * scripts, let time pass, and compare directions, plates, effects and the calls recorded so far.
 * Calls hands out the record and empties it, so each reading covers what happened since the one
 * before.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class NpcTests : Stage
{
    private const ushort Elder = 900;
    private const ushort Fisher = 901;
    private const ushort Statue = 902;

    public NpcTests()
    {
        // Elder, Fisher and Statue share these cells and differ in the traits that the tests are
        // about.
        const string Common = "nModelId=900;nHeight=2;nScale=1000;nSceneId=1;nPosX=28;nPosZ=20";
        Start(content =>
        {
            content.AddRows(
                "configs/scene/sceneNpc.csv",
                $"nId={Elder};sName=Liu;sTitle=Elder;sTitleColor=FF0000;nTitleSize=14;bFacePlayer=1;nNearVoice2=7;{Common}",
                $"nId={Fisher};sName=Fu;bVisibleTask=1;{Common}",
                $"nId={Statue};sName=Statue;bNotInteractive=1;bHideName=1;{Common}");
            // The task NPC names Elder as the NPC to hide. That makes Elder his double in the test
            // of who can see him.
            content.AddRows("configs/scene/sceneTaskNpc.csv", $"nId=900;sName=Guide;nModelId=900;nHeight=2;nScale=1000;nHideNpcId={Elder}");
        });
        Spy("OpenNpcDialoguePanel", "PlayerLeaveNpc", "OnClickNpcDown");
    }

    [Fact]
    public void A_click_from_afar_walks_the_hero_over_and_the_npc_faces_him_until_he_leaves()
    {
        NPC elder = Spawn<NPC>(ActorType.eFunNpc, Elder, 28.5f, 20.5f);
        elder.onMouseDown();
        Assert.Equal($"OnClickNpcDown({Elder})", Calls());
        // The click alone reports just itself. The dialogue opens after the hero has had time to
        // walk over.
        World.Advance(4);
        Assert.Equal($"OpenNpcDialoguePanel({Elder})", Calls());
        Assert.Equal("Liu | <color=#FF0000><size=14>Elder</size></color>", Plate(elder));
        // The hero comes from smaller x. The tolerance is wide because he does not stop exactly
        // level with the NPC.
        AssertNear(-Vector3.UnitX, elder.GetDir(), 0.3f);

        // The hero is first put beside the NPC and then 8 units off, so that he clearly leaves.
        // The NPC then turns back to where he looked at first.
        MoveHero(28, 20);
        MoveHero(20, 20);
        World.Advance(1);
        Assert.Equal($"PlayerLeaveNpc({Elder})", Calls());
        AssertNear(Vector3.UnitZ, elder.GetDir());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_npc_whom_the_server_turns_or_sends_off_while_he_is_spoken_to_looks_as_it_says(bool sendsOff)
    {
        NPC elder = Spawn<NPC>(ActorType.eFunNpc, Elder, 21.5f, 20);
        NPC.fireNpcEvent(Elder);
        World.Advance(1);
        AssertNear(-Vector3.UnitX, elder.GetDir());

        // Message positions are in hundredths, so 2150 is the 21.5 where he stands. Both messages
        // have to leave him facing along x, and after the talk he must keep that instead of going
        // back to his first direction.
        if (sendsOff)
            World.Receive(new S2C.MoveBegin(elder.globalId, 2150, 2000, 2650, 2000, 500));
        else
            World.Receive(new S2C.SetDirection(elder.globalId, 360));
        World.Advance(1);
        MoveHero(10, 20);
        World.Advance(1);
        AssertNear(Vector3.UnitX, elder.GetDir());
    }

    [Fact]
    public void An_npc_who_is_spoken_to_while_he_turns_back_still_knows_where_he_looked()
    {
        NPC elder = Spawn<NPC>(ActorType.eFunNpc, Elder, 21.5f, 20);
        // The second talk starts with no time in between, while he is still turning back. If he
        // stored his direction then, he would end up looking somewhere between the hero and z.
        for (int talks = 0; talks < 2; talks++)
        {
            MoveHero(20, 20);
            NPC.fireNpcEvent(Elder);
            World.Advance(1);
            MoveHero(10, 20);
        }
        World.Advance(1);
        AssertNear(Vector3.UnitZ, elder.GetDir());
    }

    [Fact]
    public void One_that_is_only_scenery_has_no_plate_and_ignores_clicks()
    {
        NPC statue = Spawn<NPC>(ActorType.eFunNpc, Statue);
        // Even OnClickNpcDown is not called: the click ends before it reaches the scripts.
        statue.onMouseDown();
        Assert.Equal(("", "", 0u), (Plate(statue), Calls(), ActorMgr.SelectedTarget));
    }

    [Fact]
    public void A_dialogue_waits_for_its_npc_and_opens_only_once()
    {
        // The request comes before the NPC exists and has to be kept until he spawns.
        World.Lua($"Export2Lua.TrackNpc({Elder})");
        World.Advance(4);
        Assert.Equal("", Calls());
        Spawn<NPC>(ActorType.eFunNpc, Elder, 28.5f, 20.5f);
        // Another spawn gives a request that was not cleared the chance to open the dialogue a
        // second time.
        Spawn<NPC>(ActorType.eFunNpc, Statue);
        Assert.Equal($"OpenNpcDialoguePanel({Elder})", Calls());
    }

    [Fact]
    public void An_npc_of_a_task_is_built_when_the_scripts_show_him_and_then_stays()
    {
        Spy("NpcAppear", "NpcDisappear");
        uint id = World.Announce(ActorType.eFunNpc, 25, 22, Fisher);
        // Fisher's row has bVisibleTask=1, so the announcement alone builds no actor.
        World.Lua($"Export2Lua.UpdateNpcState({id}, 1, false)");
        Assert.Null(ActorMgr.GetActor(id));

        // Hiding him right after he was shown must not take him away again: he still exists at x =
        // 25.
        World.Lua($"Export2Lua.UpdateNpcState({id}, 1, true); Export2Lua.UpdateNpcState({id}, 1, false)");
        Assert.Equal(
            "true 25",
            World.Lua($"return tostring(Export2Lua.CheckActorIsExistAndVisible({id})) .. ' ' .. Export2Lua.GetActorPos({id}).x"));
        Remove(id);
        // The record is read once, at the end, so it covers the time before he was built too: two
        // pairs of calls, in this order.
        string appear = $"NpcAppear({id},{Fisher})", disappear = $"NpcDisappear({id},{Fisher})";
        Assert.Equal($"{appear} {disappear} {appear} {disappear}", Calls());
    }

    [Fact]
    public void The_task_mark_waits_for_his_position_changes_with_the_dialogue_and_goes_with_him()
    {
        const uint Id = 77;
        World.Receive(new S2C.ActorDesc { ActorId = Id, ActorType = ActorType.eFunNpc, ConfigId = Elder });
        Assert.Empty(MarksAfter($"Export2Lua.UpdateNpcState({Id}, 3, true)"));
        // The description alone gives no place to put a mark. This message brings the position,
        // and the mark of the state set earlier appears.
        World.Receive(new S2C.CreateStaticFollower(Id, 2300, 2300));
        Assert.Equal([9002u], MarksAfter(""));
        Assert.Equal([9001u], MarksAfter($"Export2Lua.UpdateNpcDialog({Elder}, true)"));
        Assert.Empty(MarksAfter($"Export2Lua.UpdateNpcState({Id}, 2, true)"));
        Assert.Equal([9002u], MarksAfter($"Export2Lua.UpdateNpcState({Id}, 1, true)"));
        // Hiding the actor takes his mark along, and showing him brings it back without a new
        // state.
        Assert.Empty(MarksAfter($"Export2Lua.CheckActorAndSetVisible({Id}, false)"));
        Assert.Equal([9002u], MarksAfter($"Export2Lua.CheckActorAndSetVisible({Id}, true)"));
        Remove(Id);
        Assert.Empty(MarksAfter(""));

        uint[] MarksAfter(string script)
        {
            World.Lua(script);
            World.Settle();
            return Effects();
        }
    }

    [Fact]
    public void He_greets_the_first_time_that_the_hero_comes_near()
    {
        Spawn<NPC>(ActorType.eFunNpc, Elder, 28, 20);
        // He stands at 28, so the distances are 4.1, 4, 8 and 3. He speaks at exactly 4, and not
        // again at 3, because the first approach is used up. The second before each move lets a
        // voice from the last step end.
        Assert.Equal([false, true, false, false], ((float[])[23.9f, 24, 20, 25]).Select(x =>
        {
            World.Advance(1);
            MoveHero(x, 20);
            World.Frames(5);
            return SceneObject.FindComponents<AudioSource>()
                .Any(source => source.IsPlaying && source.Clip!.Name.Contains("00007", StringComparison.Ordinal));
        }));
    }

    [Fact]
    public void A_task_npc_is_seen_by_his_owner_only_and_not_near_his_double()
    {
        Spawn<NPC>(ActorType.eFunNpc, Elder, 30, 20);
        // The two differ in their owner alone. Elder at 30 hides the hero's own one at distance 6,
        // but no longer at 6.1.
        TaskNpc own = Spawn<TaskNpc>(ActorType.eTaskNpc, 900, owner: Hero), foreign = Spawn<TaskNpc>(ActorType.eTaskNpc, 900, owner: 55);
        Assert.Equal("Guide", Plate(own));

        // One frame inside must be enough to see him leave again.
        Assert.Equal([(false, false), (true, false)], ((float[])[24, 23.9f]).Select(x =>
        {
            own.SetPosition(x, 20);
            foreign.SetPosition(x, 20);
            World.Frames(1);
            return (own.IsVisible(), foreign.IsVisible());
        }));
    }

    [Fact]
    public void A_sensor_goes_on_when_its_handler_removes_actors_and_forgets_those_who_are_gone()
    {
        // The watcher senses itself as well, and the second monster stands exactly on the edge of
        // the range, 2 units away.
        Monster watcher = SpawnMonster(x: 30), first = SpawnMonster(x: 31), second = SpawnMonster(x: 32);
        List<string> events = [];
        SensorComponent sensor = SensorComponent.Add(watcher, 2, OnEnter, actor => events.Add($"out {actor.globalId}"));
        sensor.SetCheckOption(ActorMgr.CheckOption.eAll);
        string[] expected = [$"in {watcher.globalId}", $"in {first.globalId}", $"in {second.globalId}"];
        World.Frames(2);

        // The pool brings the removed monster back as another one, far away.
        Assert.Same(first, SpawnMonster(x: 10));
        Assert.Equal(expected, events);

        void OnEnter(CustomActor actor)
        {
            events.Add($"in {actor.globalId}");
            // Removing an actor from inside the handler changes the crowd while the sensor goes
            // through it. The second monster must still be reported.
            if (actor == first)
                Remove(first.globalId);
        }
    }
}
