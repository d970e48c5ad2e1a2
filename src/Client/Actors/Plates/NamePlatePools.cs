/*
 * Keeps name plates and speech bubbles for reuse in two pools, each reached through its singleton
 * and driven by FrameUpdate; only the plate pool also registers a trim with the clear-memory
 * actions.
 */
using Engine;

namespace Corelay.Actors;

/// <summary>Spare name plates, built and waiting off-screen.</summary>
public sealed class HeadTitleControllerPool : PoolEx<HeadTitleController>
{
    public HeadTitleControllerPool() : base(autoAlloc: true) => Util.AddClearMemoryAction(ClearMemoryProc);

    public static HeadTitleControllerPool singleton => Runtime.Current.Get<HeadTitleControllerPool>();

    public void FrameUpdate(float time) => Update(time);

    /// <summary>Frees the idle plates above the reserve.</summary>
    public void ClearMemoryProc()
    {
        try
        {
            // A plate taken out here isn't put back, so once its view is destroyed the pool has
            // let go of it.
            while (Count > minReserveCount)
                Get()!.OnDestroyFromPool();
        }
        catch (Exception e)
        {
            Util.LogError(e.Message);
        }
    }
}

/// <summary>Spare speech bubbles.</summary>
public sealed class TalkControllerPool() : PoolEx<TalkController>(autoAlloc: true)
{
    public static TalkControllerPool singleton => Runtime.Current.Get<TalkControllerPool>();

    public void FrameUpdate(float time) => Update(time);
}
