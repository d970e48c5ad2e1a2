/*
 * Tests the pool behind ActorMgr.Models, which loads an archive once, makes clones of its models
 * and lends them to callbacks. A callback gets a clone, or null after a failure, and returns
 * whether it takes it; Release hands a clone back for the next request. Most tests use Keep as the
 * callback and Borrow as a shortcut, and read the results from _answers in the order in which they
 * came. The pool is static, so the class shares the "Runtime" collection and each case disposes of
 * its world.
 */
using Engine;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class ModelCacheTests : IDisposable
{
    private static readonly ModelKey s_toad = new(Cast.ToadModel, "00901");

    private readonly TestWorld _world = Cast.World();
    /// <summary>
    /// Holds what the pool answered, in order, with null for a failed load. Counts and indexes in
    /// the tests refer to this order.
    /// </summary>
    private readonly List<SceneObject?> _answers = [];

    private static ModelCache Cache => ActorMgr.Models;

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Requests_share_one_load_and_a_clone_that_came_back_is_lent_within_the_call()
    {
        Cache.Load(s_toad, Keep);
        Cache.Load(s_toad, Keep);
        _world.Settle();
        // Two requests give two different clones in sight, yet the archive has one user, because
        // the second request joined the load of the first.
        Assert.Equal(2, _answers.Distinct().Count(clone => clone is { IsActiveInHierarchy: true }));
        Assert.Equal(1, _world.Content.Users[Cast.ToadModel]);

        // The new name must be gone when the clone is lent again, since callers find models by
        // name.
        _answers[0]!.Name = "renamed";
        Cache.Release(_answers[0]);
        Assert.False(_answers[0]!.IsActive);
        Cache.Load(s_toad, Keep);
        // One idle clone meets two requests. The first is answered before Load returns, which
        // makes three answers; the second needs a new clone and gets it in the next frame, the
        // fourth.
        Cache.Load(s_toad, Keep);

        Assert.Equal(3, _answers.Count);
        Assert.Same(_answers[0], _answers[2]);
        Assert.Equal("00901", _answers[2]!.Name);
        _world.Frames(1);
        Assert.Equal(4, _answers.Count);
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void A_clone_that_is_refused_or_whose_taker_fails_is_out_of_sight_and_not_counted(bool wasIdle, bool fails)
    {
        // An idle clone is offered within the Load call itself; without one the offer comes later,
        // during Settle. Refusal and exception must have the same outcome on both ways.
        if (wasIdle)
            Cache.Release(Borrow());
        SceneObject? offered = null;

        Cache.Load(s_toad, clone =>
        {
            offered = clone;
            // The throw is an expression inside the conditional, so the callback either fails or
            // returns false to refuse the clone.
            return fails ? throw new InvalidOperationException("no room") : false;
        });
        _world.Settle();

        Assert.True(offered!.IsDestroyed || !offered.IsActive);
        // Zero, not null: the archive is still known to the pool, but nobody holds a clone of it.
        Assert.Equal(0, Cache.RefCountOf(Cast.ToadModel));
        Assert.Equal(fails ? 1 : 0, _world.TakeErrors().Count);
    }

    [Theory]
    [InlineData("broken")]
    [InlineData("unknown")]
    [InlineData("empty")]
    public void A_failed_load_costs_one_line_answers_everybody_once_and_can_be_tried_again(string archive)
    {
        _world.Content.Fails = _ => archive == "broken";
        // Three ways to fail: the archive does not load, it does not exist, or it loads but holds
        // no asset of that name.
        ModelKey key = archive switch { "unknown" => new("nowhere", "toad"), "empty" => s_toad with { Asset = "frog" }, _ => s_toad };

        Cache.Load(key, Keep);
        Cache.Load(key, Keep);
        _world.Settle();

        Assert.Equal([null, null], _answers);
        Assert.Single(_world.TakeErrors());
        // Null means that the pool has kept no entry for the archive. A failed entry left behind
        // would block the next try.
        Assert.Null(Cache.RefCountOf(key.Archive));
        _world.Content.Fails = _ => false;
        Assert.NotNull(Borrow());
    }

    [Fact]
    public void An_unused_model_is_unloaded_after_three_minutes_and_a_reserved_one_only_by_force()
    {
        var wolf = ModelKey.Of(CommonModelType.Monster, Cast.Wolf);
        Cache.Release(Borrow(wolf));
        Cache.Reserve(wolf.Archive, 3);
        Cache.Release(Borrow());
        // A step of one second per frame lets the three minutes pass in a few hundred frames.
        _world.Runtime.Clock.ManualStep = 1;

        // 175 seconds is just short of the 180 after which an idle model goes, and 195 is past it.
        // The wolf has been idle for as long but is reserved.
        _world.Advance(175);
        Assert.Contains(Cast.ToadModel, _world.Content.Users.Keys);
        _world.Advance(20);
        Assert.DoesNotContain(Cast.ToadModel, _world.Content.Users.Keys);
        // The three reserved wolf clones are still there beside one other child, and none of the
        // toad is left.
        Assert.Equal(1 + 3, ActorMgr.ModelCacheRoot.Transform.ChildCount);

        // A lent clone has to outlive the forced clean-up, which takes only what is idle, reserved
        // or not.
        SceneObject held = Borrow();
        ActorMgr.ClearMemoryProc();
        Assert.DoesNotContain(wolf.Archive, _world.Content.Users.Keys);
        Assert.False(held.IsDestroyed);
    }

    [Fact]
    public void A_spent_budget_makes_no_template_but_every_ready_model_serves_one_request()
    {
        var wolf = ModelKey.Of(CommonModelType.Monster, Cast.Wolf);
        Borrow();
        Borrow(wolf);
        _answers.Clear();
        // Each look at the clock adds 10 milliseconds, so the budget of a frame is used up almost
        // as soon as the work starts.
        _world.Runtime.Clock.BudgetClock = () => _world.BudgetMilliseconds += 10;
        // Toad and wolf have templates from the two Borrow calls, the boss has none. The first
        // frame serves one request for each ready model, two in all; later frames serve the other
        // three, and the boss goes without an answer.
        foreach (ModelKey key in (ModelKey[])[s_toad, s_toad, s_toad, wolf, wolf, ModelKey.Of(CommonModelType.Monster, Cast.Boss)])
            Cache.Load(key, Keep);

        _world.Frames(1);
        Assert.Equal(2, _answers.Count);
        _world.Settle();
        Assert.Equal(5, _answers.Count);
    }

    [Fact]
    public void A_queued_release_restores_materials_and_gives_back_even_the_parts_of_a_destroyed_model()
    {
        List<(SceneObject[] Parts, ActorShowData[] Rows)> models = [];
        for (int i = 0; i < 2; i++)
            ActorMgr.Instance.LoadPlayerModel(Cast.Job, 1, 1, 0, 0, (_, parts, rows) => models.Add((parts, rows)));
        _world.Settle();
        Renderer skin = models[0].Parts[0].GetComponentInChildren<Renderer>()!;
        Material own = skin.SharedMaterial!;
        // Stands for a material swapped while the model was in use. The release gets the renderer
        // and its own material, and must put that back before the clone is lent again.
        skin.SharedMaterial = new Material(own);
        // The second body is gone before its release. Its archive and that of the sword must still
        // count down, or they could never be unloaded.
        EngineObject.Destroy(models[1].Parts[0]);

        foreach ((SceneObject[] parts, ActorShowData[] rows) in models)
            ActorMgr.Instance.CacheDestoryModel(parts[0], parts, rows, [skin], [own], 0, Cast.Job, 1, 1);
        // The release is queued, so nothing is checked before a frame has run.
        _world.Frames(1);

        Assert.Same(own, skin.SharedMaterial);
        Assert.Equal(0, Cache.RefCountOf(Cast.PartArchive("robe")));
        Assert.Equal(0, Cache.RefCountOf(Cast.PartArchive("sword")));
    }

    /// <summary>
    /// The rule differs by family: id 96 leads to one archive for two families, but the asset is
    /// 00096 in one and 96 in the other, and an effect adds _h. An id without a row of its family
    /// gives an empty archive and 00000.
    /// </summary>
    [Theory]
    [InlineData(CommonModelType.NPC, 12, "Props/Prefabs/Character/Monster/00012.prefab", "00012")]
    [InlineData(CommonModelType.Ride, 3, "Props/Prefabs/Character/Ride/00003.prefab", "00003")]
    [InlineData(CommonModelType.FlyBack, Cast.Treasure, "Props/Prefabs/Other/Mirror/00095.prefab", "00095")]
    [InlineData(CommonModelType.eActorModel, Cast.Aura, "Props/Prefabs/Aura/00096.prefab", "00096")]
    [InlineData(CommonModelType.Shenbin, Cast.Aura, "Props/Prefabs/Aura/00096.prefab", "96")]
    [InlineData(CommonModelType.Effect, Cast.Prints, "Props/Prefabs/Effect/prints991.prefab", "prints991_h")]
    [InlineData(CommonModelType.FlyBack, Cast.Job, "", "00000")]
    public void A_family_and_an_id_name_an_archive(CommonModelType family, uint id, string archive, string asset) =>
        Assert.Equal(new ModelKey(archive, asset), ModelKey.Of(family, id));

    [Fact]
    public void A_missing_row_is_logged_and_fails_the_slot_at_once()
    {
        bool hasFailed = false;

        // No Settle follows, so the failure has to be reported before Load returns. A body cannot
        // be named by a family and one id, hence the exception at the end.
        new ModelSlot().Load(ModelKey.Of(CommonModelType.Wing, 777), _answers.Add, failed: () => hasFailed = true);

        Assert.True(hasFailed);
        Assert.Equal(["WingsShowData 777 is null"], _world.TakeErrors());
        Assert.Throws<ArgumentException>(() => ModelKey.Of(CommonModelType.Body, 1));
    }

    private bool Keep(SceneObject? clone)
    {
        _answers.Add(clone);
        return true;
    }

    /// <summary>
    /// Takes the last answer, so it is right only when no earlier request is still waiting and
    /// could be answered after this one.
    /// </summary>
    private SceneObject Borrow(ModelKey? key = null)
    {
        Cache.Load(key ?? s_toad, Keep);
        _world.Settle();
        return _answers[^1]!;
    }
}
