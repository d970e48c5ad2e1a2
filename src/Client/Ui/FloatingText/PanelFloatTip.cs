using Sarvil;

/// <summary>A short message that floats up and fades. It shows nothing yet.</summary>
[CustomLuaClass("FloatTip")]
public class PanelFloatTip : IPoolExObject
{
    public void OnCreateFromPool() { }
    public void OnDestroyFromPool() { }
}
