using Engine;

namespace Corelay.Game.ObjectPool;

internal static class PoolFaults
{
    /// <summary>An object that is idle already must never reach two owners, so the second return counts for nothing.</summary>
    public static void ReturnedTwice(object obj) =>
        Log.Error($"Internal error. Trying to destroy object that is already released to pool. ({obj.GetType().Name})");
}
