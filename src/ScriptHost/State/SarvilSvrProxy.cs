using Engine;

namespace Sarvil;

/// <summary>The component through which the engine's frames reach a script state, and on which its routines run.</summary>
public sealed class SarvilSvrProxy : Component
{
    public SarvilState? state;
    public Action? onUpdate;

    internal static SarvilSvrProxy Create(SarvilState state)
    {
        SceneObject owner = new("LuaSvrProxy");
        owner.KeepAcrossLevels();
        SarvilSvrProxy proxy = owner.AddComponent<SarvilSvrProxy>();
        proxy.state = state;
        return proxy;
    }

    internal void Remove()
    {
        onUpdate = null;
        Destroy(SceneObject);
    }

    protected override void OnFrame() => onUpdate?.Invoke();
}
