/*
 * Checks how four kinds of object pool hand out, keep and drop idle objects. The tests put small
 * plates into a pool and watch which come back, and a plate records when its pool destroys it.
 * Expiry depends on the run's clock when a plate is put back and on the time given to Update, so
 * the order of frames, puts and updates matters.
 */
using Corelay.Game.ObjectPool;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class PoolTests : IDisposable
{
    /// <summary>
    /// One second per frame, so that a frame before each Put gives every plate a return time of its
    /// own.
    /// </summary>
    private readonly TestRun _world = new(1);

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Idle_objects_expire_one_at_a_time_and_the_surplus_within_ten_seconds()
    {
        var pool = new PoolEx<Plate>(true);
        Plate[] plates = [new(), new(), new()];
        foreach (Plate plate in plates)
        {
            _world.Frames(1);
            pool.Put(plate);
        }

        // Returned at 1, 2 and 3 s, each may go after 30 s. The next look comes 10 s / surplus after the last one.
        pool.Update(25);
        Assert.DoesNotContain(plates, p => p.IsGone);
        pool.Update(32);
        // The second plate has also been idle for 30 s by now, but one look takes only one. With a
        // surplus of three the next look is due 10 / 3 s later, at about 35.3 s, so 34 is too
        // early and 36 is not.
        Assert.Equal([true, false, false], plates.Select(p => p.IsGone));
        pool.Update(34);
        Assert.Equal([true, false, false], plates.Select(p => p.IsGone));
        pool.Update(36);
        Assert.Equal([true, true, false], plates.Select(p => p.IsGone));
    }

    /// <summary>
    /// Raising the reserve from 2 to 5 leaves three idle objects, lowering it from 5 to 2 trims to
    /// two, and setting the same 0 again keeps all three that were returned.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 5, 5)]
    [InlineData(2, 0, 5, 3)]
    [InlineData(5, 1, 2, 2)]
    [InlineData(0, 3, 0, 3)]
    public void The_reserve_fills_and_trims_the_pool(int firstReserve, int returned, int reserve, int idle)
    {
        var pool = new PoolEx<Plate>(true) { minReserveCount = firstReserve };
        for (; returned > 0; returned--)
            pool.Put(new Plate());
        pool.minReserveCount = reserve;
        Assert.Equal(idle, pool.Count);

        pool.Destroy();
        Assert.Equal(0, pool.Count);
    }

    [Fact]
    public void A_filter_finds_the_object_that_suits_and_else_the_newest_one_comes()
    {
        var pool = new PoolEx<Plate>(false);
        Plate red = new() { Color = "red" }, blue = new() { Color = "blue" }, green = new() { Color = "green" };
        pool.Put(red);
        pool.Put(blue);
        pool.Put(green);
        Assert.Same(blue, pool.Get(new Wanted("blue")));
        // No plate is white, so the newest idle one comes, which is green because blue has already
        // left.
        Assert.Same(green, pool.Get(new Wanted("white")));
        Assert.Same(red, pool.Get());
        Assert.Null(pool.Get());
    }

    [Fact]
    public void An_object_that_is_returned_twice_never_gets_two_owners()
    {
        var shared = new TSObjectPool<Plate>(true);
        var own = new TUSObjectPool<Plate>(true);
        var expiring = new PoolEx<Plate>(true);
        var stack = new ObjectPool<Plate>(null, null);
        var plate = new Plate();
        for (int i = 0; i < 2; i++)
        {
            shared.Put(plate);
            own.Put(plate);
            expiring.Put(plate);
            stack.Release(plate);
        }
        Assert.NotSame(shared.Get(), shared.Get());
        Assert.NotSame(own.Get(), own.Get());
        Assert.NotSame(expiring.Get(), expiring.Get());
        Assert.Same(plate, stack.Get());
        Assert.Throws<InvalidOperationException>(() => stack.Get());
        // One error for each of the four pools, as each was given the same plate a second time.
        Assert.Equal(4, _world.Errors.Count());
    }

    private sealed class Plate : IPoolExObject
    {
        public string Color { get; init; } = "";
        public bool IsGone { get; private set; }

        public void OnCreateFromPool() { }
        public void OnDestroyFromPool() => IsGone = true;
    }

    private sealed class Wanted(string color) : PoolEx<Plate>.IPoolExBestCachedFilter
    {
        public bool matchBest(Plate obj) => obj.Color == color;
    }
}
