/*
 * Checks that a pool of byte arrays hands returned arrays out again, keeps none above its size
 * limit and can be trimmed. Arrays go back through Return, which calls Put and then SubmitFree.
 */
using Corelay.Formats;

namespace Formats.Tests.Packets;

public class ByteArrayPoolTests
{
    [Fact]
    public void A_returned_array_serves_the_next_request_that_it_fits()
    {
        var pool = new ByteArrayPool();
        byte[] first = pool.Get(100);
        // The request for 100 is rounded up, so this array also fits the later one for 90.
        Assert.Equal(128, first.Length);
        Return(pool, first);

        Assert.Same(first, pool.Get(90));
        // The array is in use again and must not be given out twice.
        Assert.NotSame(first, pool.Get(90));
    }

    [Theory]
    [InlineData(481)]
    [InlineData(600)]
    public void Sizes_that_are_not_kept_leave_nothing_behind(int size)
    {
        var pool = new ByteArrayPool();
        for (int i = 0; i < 10; i++)
            Return(pool, pool.Get(size));
        Assert.Equal((0, 0), (pool.SlotCount, pool.CachedBytes));
    }

    [Fact]
    public void The_cache_is_cut_to_one_mebibyte()
    {
        var pool = new ByteArrayPool();
        pool.SubmitFree();
        byte[][] taken = [.. Enumerable.Range(0, 4096).Select(_ => pool.Get(400))];
        Return(pool, taken);
        Assert.True(pool.CachedBytes > 1 << 20);

        pool.FreeCacheMemorys();

        // Trimming stops just below the limit and does not empty the cache.
        Assert.InRange(pool.CachedBytes, (1 << 20) - 512, 1 << 20);
    }

    private static void Return(ByteArrayPool pool, params byte[][] arrays)
    {
        foreach (byte[] array in arrays)
            pool.Put(array);
        pool.SubmitFree();
    }
}
