using Corelay.Game.ObjectPool;

namespace Corelay.Game.ResourceLoader;

/// <summary>Idle operations of the most frequent kinds. Main thread only.</summary>
internal static class OperationPool<T> where T : BaseLoadOperation, new()
{
    private static readonly TUSObjectPool<T> s_idle = new(autoAlloc: true);

    public static T Get() => s_idle.Get()!;

    public static void Put(T operation)
    {
        operation.OnRelease();
        s_idle.Put(operation);
    }
}
