using Sarvil;

/// <summary>A short message that floats up and fades. It shows nothing yet.</summary>
[CustomLuaClass("FloatTip")]
public class PanelFloatTip : IPoolExObject
{
    public void OnCreateFromPool() { }
    public void OnDestroyFromPool() { }
}

public class PanelFloatTipPool() : PoolEx<PanelFloatTip>(true)
{
    public static PanelFloatTipPool noIcon = new();
    public static PanelFloatTipPool withIcon = new();

    public void FrameUpdate(float time) => Update(time);
}
