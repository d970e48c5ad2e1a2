/*
 * Measures what a crowd costs. One test lets two hundred actors walk and demands that the frames
 * allocate no managed memory; the other lets fifty monsters arrive together and checks that their
 * models are spread over frames.
 */
namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class CrowdTests : IDisposable
{
    private readonly TestWorld _world = Cast.World();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Two_hundred_who_walk_and_arrive_leave_no_garbage()
    {
        _world.SpawnHero();
        // Players and monsters alternate, a hundred of each. The lambda states its return type
        // because its two branches differ in theirs.
        CustomActor[] crowd =
            [.. Enumerable.Range(0, 200).Select(CustomActor (i) => i % 2 == 0 ? _world.NewPlayer() : _world.NewMonster())];
        foreach (Player player in crowd.OfType<Player>().Take(30))
        {
            player.SetBodyAndWeapon(1, 1, 1, 1, 0, true);
            player.SetFlyBackId(Cast.Treasure);
            player.SetEquipMountId(Cast.Buffalo, false);
            player.UpdateMountState(1, false);
        }

        // The first walks make what is then kept.
        long garbage = 0;
        // Overwritten on each walk, so just the third counts, once buffers and caches have grown.
        // The targets alternate to give everyone a way to go.
        foreach (float x in (float[])[20, 10, 20])
        {
            for (int i = 0; i < crowd.Length; i++)
                _world.Walk(crowd[i], x, 5 + (i * 0.1f));
            // Read after the walk messages are sent, so their own allocations stay out of the sum.
            long before = GC.GetAllocatedBytesForCurrentThread();
            _world.Advance(4);
            garbage = GC.GetAllocatedBytesForCurrentThread() - before;
        }

        Assert.All(crowd, actor => Assert.Equal((20, true), (actor.GetPositon().X, actor.model?.IsActiveInHierarchy)));
        Assert.Equal(0, garbage);
    }

    [Fact]
    public void Fifty_who_come_at_once_get_their_models_a_few_in_each_frame()
    {
        // Brings the toad's model in beforehand, so the fifty wait for their turn and not for the
        // first load.
        _world.Settled(_world.NewMonster());
        Monster[] crowd = [.. Enumerable.Range(0, 50).Select(_ => _world.NewMonster())];
        foreach (Monster toad in crowd)
            toad.ModelLoadedListener += () => _world.BudgetMilliseconds++;
        ActorMgr.nMaxReadyModelTick = 4;
        // The leading zero lets the first frame be compared like the rest.
        List<int> dressed = [0];
        _world.Stepped += () => dressed.Add(crowd.Count(toad => toad.model?.Name == "00901"));

        _world.Until(() => dressed[^1] == crowd.Length);

        // At least one per frame proves progress, and at most five proves the limit, so the crowd
        // takes ten frames or more.
        Assert.All(dressed.Zip(dressed.Skip(1), (before, after) => after - before), count => Assert.InRange(count, 1, 5));
    }
}
