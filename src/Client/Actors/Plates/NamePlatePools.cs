namespace Corelay.Actors;

/// <summary>The plate above an actor's head. It shows nothing yet.</summary>
public partial class HeadTitleController : IPoolExObject
{
    public void OnCreateFromPool() { }
    public void OnDestroyFromPool() { }
}

public class HeadTitleControllerPool() : PoolEx<HeadTitleController>(true)
{
    public static HeadTitleControllerPool singleton = new();

    public void FrameUpdate(float time) => Update(time);
}

/// <summary>The speech bubble above an actor's head. It shows nothing yet.</summary>
public partial class TalkController : IPoolExObject
{
    public void OnCreateFromPool() { }
    public void OnDestroyFromPool() { }
}

public class TalkControllerPool() : PoolEx<TalkController>(true)
{
    public static TalkControllerPool singleton = new();

    public void FrameUpdate(float time) => Update(time);
}
