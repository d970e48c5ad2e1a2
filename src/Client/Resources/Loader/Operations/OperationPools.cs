using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Idle operations of the most frequent kinds. Main thread only.</summary>
internal static class OperationPool<T> where T : BaseLoadOperation, new()
{
    private static TUSObjectPool<T> Idle => Runtime.Current.Get(static () => new TUSObjectPool<T>(autoAlloc: true));

    public static T Get() => Idle.Get()!;

    public static void Put(T operation)
    {
        operation.OnRelease();
        Idle.Put(operation);
    }
}
