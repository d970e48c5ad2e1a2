/*
 * Checks ActorMgr's bookkeeping of actors: walks over them, pooling, delayed NPCs, clearing,
 * hiding by id and the search for things to gather. A test brings actors into its TestWorld
 * through server messages or helpers such as NewMonster, then asks the static ActorMgr what it
 * holds. xUnit builds the class anew for each test case, so each has its own world, which Dispose
 * takes down before the next. The shared "Runtime" collection keeps these tests from running in
 * parallel with others in it.
 */
using System.Numerics;
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class RegistryTests : IDisposable
{
    private const ushort Villager = 901, Fisher = 902;

    private readonly TestWorld _world = Cast.World(content =>
    {
        // Apart from his id, Fisher differs from Villager in bVisibleTask=1: announcing him leaves
        // a waiting record and no actor until CreateDelayCreateActor is called.
        content.AddRows(
            "configs/scene/sceneNpc.csv",
            $"nId={Villager};nModelId=901;nScale=1000", $"nId={Fisher};nModelId=901;nScale=1000;bVisibleTask=1");
        content.AddRows("configs/collection/collection.csv", "nId=901;nModelId=901;nScale=1000", "nId=902;nModelId=901;nScale=1000");
    });

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(ActorMgr.CheckOption.eLocalPlayer, "LocalPlayer")]
    [InlineData(ActorMgr.CheckOption.ePlayerMon, "Monster Player")]
    [InlineData(ActorMgr.CheckOption.eLocalPlayer | ActorMgr.CheckOption.ePlayerMon, "LocalPlayer Monster NPC Player")]
    [InlineData(ActorMgr.CheckOption.ePlayerMonEcsort, "Monster EcsortObject Player")]
    [InlineData(ActorMgr.CheckOption.eLocalPlayer | ActorMgr.CheckOption.ePlayer, "LocalPlayer Player")]
    public void A_walk_visits_the_chosen_kinds_in_the_order_of_their_coming(ActorMgr.CheckOption option, string kinds)
    {
        _world.SpawnHero();
        _world.NewMonster();
        // The escort comes in one case alone, between the monster and the NPC, which is why its
        // name stands second there.
        if (option == ActorMgr.CheckOption.ePlayerMonEcsort)
            _world.Announce(ActorType.eEscort, 5, 5, Cast.Toad);
        _world.Announce(ActorType.eFunNpc, 5, 5, Villager);
        _world.NewPlayer();
        List<string> visited = [];

        // The union of eLocalPlayer and ePlayerMon also takes in the NPC, though neither option
        // does so by itself.
        ActorMgr.ForEachActor(actor => Note(visited, actor.GetType().Name), option);

        Assert.Equal(kinds, string.Join(' ', visited));
    }

    [Fact]
    public void A_walk_may_remove_and_add_actors()
    {
        uint[] ids = [.. Enumerable.Range(0, 3).Select(_ => _world.NewMonster().globalId)];
        List<uint> visited = [], afterwards = [];
        uint added = 0;

        ActorMgr.ForEachActorExceptLocal(actor =>
        {
            // While the first monster is visited, the second goes and a fourth comes. This walk
            // must skip the removed one and not reach the new one, which the next walk finds last.
            // If the removal failed, added would stay 0 and the final check would fail.
            if (actor.globalId == ids[0] && ActorMgr.RemoveActor(ids[1], true))
                added = _world.NewMonster().globalId;
            return Note(visited, actor.globalId);
        });
        ActorMgr.ForEachActorExceptLocal(actor => Note(afterwards, actor.globalId));

        Assert.Equal([ids[0], ids[2]], visited);
        Assert.Equal([ids[0], ids[2], added], afterwards);
    }

    [Fact]
    public void A_monster_comes_back_from_the_pool_alive_and_whole_with_the_model_that_he_had()
    {
        (Monster toad, Monster wolf, Monster boss) = (_world.NewMonster(), _world.NewMonster(Cast.Wolf), _world.NewMonster(Cast.Boss));
        _world.Settle();
        Engine.SceneObject body = toad.model!;
        _world.Receive(new S2CBattle.Die(toad.globalId, 0));
        _world.Advance(0.5f);
        foreach (Monster monster in (Monster[])[toad, wolf, boss])
            _world.Receive(new S2C.DestroyFollower(monster.globalId));
        Assert.False(toad.IsVisible());
        Assert.True(boss.IsDestroyed());

        // The wolf was given back after the toad, yet the same request as at first yields the toad
        // again. His death must be undone by then: body active, Idle playing, dissolve keyword
        // off, IsDead false.
        Assert.Same(toad, _world.NewMonster());

        Assert.True(body.IsActiveInHierarchy);
        Assert.Equal("Idle", toad.Clip());
        Assert.False(body.GetComponentInChildren<Engine.Renderer>()!.SharedMaterial!.IsKeywordEnabled("DISSOLVE_ON"));
        Assert.False(toad.IsDead());
    }

    [Fact]
    public void An_npc_who_waits_for_a_task_is_built_later_with_what_the_server_said_meanwhile()
    {
        _world.Record("NpcAppear", "NpcDisappear");
        uint id = _world.Announce(ActorType.eFunNpc, 7, 8, Fisher);
        Assert.Null(ActorMgr.GetActor(id));
        Assert.Equal([$"NpcAppear {id} {Fisher}"], _world.Calls());

        // The waiting record is kept here, so the later DestroyFollower has to clear both it and
        // the built actor.
        CustomActor fisher = ActorMgr.CreateDelayCreateActor(id, deleteDelayInfo: false)!;

        AssertNear(new Vector3(7, 0, 8), fisher.GetPositon());
        Assert.Same(fisher, ActorMgr.GetNpc(Fisher));
        _world.Receive(new S2C.DestroyFollower(id));
        Assert.Null(ActorMgr.GetDelayCreateActor(id));
        Assert.Null(ActorMgr.GetNpc(Fisher));
    }

    [Fact]
    public void Nobody_whom_the_scripts_build_during_a_clearing_outlives_it()
    {
        _world.SpawnHero();
        uint first = _world.Announce(ActorType.eFunNpc, 7, 8, Fisher);
        uint second = _world.Announce(ActorType.eFunNpc, 9, 8, Fisher);
        // The sum minus one id gives the other: with ids 5 and 6, the disappearance of 5 asks for
        // 11 - 5 = 6. So while Clear takes one NPC away, the script tries to have the other built.
        _world.Lua($"function NpcDisappear(id) Export2Lua.UpdateNpcState({first + second} - id, 0, true) end");

        ActorMgr.Clear();

        Assert.Equal(0, ActorMgr.Instance.Count);
    }

    [Fact]
    public void Of_two_npcs_of_one_row_the_first_is_found_also_after_the_second_has_left()
    {
        uint first = _world.Announce(ActorType.eFunNpc, 5, 5, Villager);
        uint second = _world.Announce(ActorType.eFunNpc, 6, 6, Villager);

        // Both stand for one row, so removing the second must not wipe the row's entry for the
        // first.
        Assert.True(ActorMgr.RemoveActor(second, true));

        Assert.Equal(first, ActorMgr.GetNpc(Villager)!.globalId);
    }

    [Theory]
    [InlineData(ActorType.eViewActor, 7u, Cast.Toad)]
    [InlineData(ActorType.eChangePlayer, 7u, Cast.Job)]
    [InlineData(ActorType.eSceneObj, 7u, Cast.Toad)]
    [InlineData(ActorType.eMonster, 7u, 9999)]
    [InlineData(ActorType.eMonster, TestWorld.HeroId, Cast.Toad)]
    public void A_description_that_makes_no_sense_leaves_nothing_behind(ActorType type, uint id, ushort row)
    {
        // Names the hero's id without spawning him, so GetActor has to give null in the last case
        // too. That case, a monster under the hero's id, is the one that logs an error.
        _world.Receive(new S2C.SelfGlobalId(TestWorld.HeroId));

        ActorMgr.CreateActor(type, 0, id, row, 0, 0, 0);
        _world.Frames(1);

        Assert.Null(ActorMgr.GetActor(id));
        Assert.Equal(0, ActorMgr.Root.Transform.ChildCount);
        Assert.Equal(id == TestWorld.HeroId ? 1 : 0, _world.TakeErrors().Count);
    }

    [Fact]
    public void An_actor_who_fails_in_every_frame_is_logged_once_and_the_others_go_on()
    {
        (Monster broken, Monster walker, Monster marked) = (_world.NewMonster(), _world.NewMonster(), _world.NewMonster());
        // Without a battle module he fails in each of the eight frames, yet a single error may be
        // logged. The marked monster is gone by then, so the count of 2 is broken and walker.
        broken.battleModule = null!;
        _world.Walk(walker, 11, 10);
        marked.MarkDestroy();

        _world.Frames(8);

        Assert.Single(_world.TakeErrors());
        Assert.Equal(11, walker.GetPositon().X);
        Assert.Equal(2, ActorMgr.Instance.Count);
        broken.battleModule = walker.battleModule;
    }

    [Fact]
    public void Clearing_destroys_everybody_but_the_hero_and_gives_their_models_back()
    {
        LocalPlayer hero = _world.SpawnHero();
        // Taken while the hero is the one actor spawned, so that the count after Clear can be
        // compared with his share alone.
        int lentToHero = ActorMgr.Models.LentCount;
        CustomActor[] others = [_world.NewMonster(), _world.NewPlayer()];
        uint announced = _world.Announce(ActorType.eFunNpc, 5, 5, Fisher);
        _world.Settle();

        ActorMgr.Clear();

        Assert.All(others, actor => Assert.True(actor.IsDestroyed()));
        Assert.Null(ActorMgr.GetDelayCreateActor(announced));
        Assert.Same(hero, ActorMgr.GetActor(TestWorld.HeroId));
        Assert.Equal(lentToHero, ActorMgr.Models.LentCount);
    }

    [Fact]
    public void An_id_that_the_scripts_hide_is_hidden_when_it_comes_until_the_link_is_lost()
    {
        // The world hands out ids in sequence, so this is the id of the next monster, hidden
        // before he exists.
        uint next = _world.NewMonster().globalId + 1;
        ActorMgr.Instance.SetVisibleGlobalId(next, false);

        Assert.False(_world.NewMonster().IsVisible());

        ActorMgr.Instance.OnDisconnect();
        Assert.True(ActorMgr.Instance.GetVisibleInfo(next));
    }

    [Fact]
    public void The_nearest_thing_to_gather_is_of_the_wanted_kind_and_not_used_up()
    {
        _world.SpawnHero(20, 20);
        CollectionObj[] things = [Thing(1001, 901, 30), Thing(1002, 901, 25), Thing(1003, 902, 22), Thing(1004, 901, 21)];
        // The last thing is nearest, 1 away in x, but used up. Of kind 901 that leaves 1002 at 5
        // before 1001 at 10; with no kind given, 1003 at 2 wins.
        things[3].bIsDispose = true;

        Assert.Same(things[1], ActorMgr.GetNearestCollect(901));
        Assert.Same(things[2], ActorMgr.GetNearestCollect());
        Assert.Null(ActorMgr.GetNearestCollect(903));

        CollectionObj Thing(uint id, uint row, float x)
        {
            _world.Receive(new S2C.SceneObjDesc(id, row, SceneObjType.eCollect, 0));
            _world.Receive(new S2C.CreateStaticFollower(id, WireUnits.ToPixels(x), 2000));
            return ActorMgr.GetActor<CollectionObj>(id)!;
        }
    }

    [Fact]
    public void A_task_s_thing_to_gather_is_not_found_after_its_scene_was_left()
    {
        const int PeachBush = 1;
        _world.SpawnHero();
        _world.Lua("function CollAddCheck() return true end");
        _world.Receive(new S2C.SceneObjDesc(1001, PeachBush, SceneObjType.eCollect, 0));
        Assert.NotEqual(0, ActorMgr.GetNearestCollect(PeachBush)!.GetShowTaskId());

        ActorMgr.Clear();

        Assert.Null(ActorMgr.GetNearestCollect(PeachBush));
    }

    /// <summary>False, so that a walk goes on.</summary>
    private static bool Note<T>(List<T> notes, T item)
    {
        notes.Add(item);
        return false;
    }
}
