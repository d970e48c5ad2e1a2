using Engine;
using Sarvil;

/// <summary>The handle of an effect in the UI. It is never reused, so a holder may keep it after the effect has ended.</summary>
[CustomLuaClass]
public class UIEffectInstance : ISelfEndingHandle
{
    public Action<EffectInstance>? destroyCallback;
    public LuaFunction? luaDestroyCallback;

    private bool _autoDestroy = true;

    public delegate void LoadCallback(UIEffectInstance instance);

    /// <summary>Null once destroyed.</summary>
    public EffectInstance? effectInstance { get; set; }

    bool ISelfEndingHandle.IsOver => effectInstance == null || (_autoDestroy && !IsPlaying());

    public void Destroy() => Managers.UIEffect.DestroyUIEffectInstance(this);

    public void DestroyFromManager(UIEffectManager manager) => manager.DestroyUIEffectInstance(this);

    /// <summary>The function is called when the effect ends, by itself or through <see cref="Destroy"/>.</summary>
    public void SetLuaDestroyCallback(LuaFunction? callback) => luaDestroyCallback = callback;

    /// <summary>Whether the handle ends when the particles have stopped. It does unless told otherwise.</summary>
    public void SetAutoDestroy(bool autoDestroy) => _autoDestroy = autoDestroy;

    public bool AutoDestroy() => _autoDestroy;

    public bool IsPlaying() => effectInstance?.IsPlaying() ?? false;

    public void SetUIParent(Transform? node) => effectInstance?.SetUIParent(node);

    public void SetSortOrder(int order) => effectInstance?.SetSortOrder(order);

    public void SetIncrSortOrder(int order) => effectInstance?.SetIncrSortOrder(order);

    public void SetUIScale(float scale) => effectInstance?.SetKeepModelScale(scale);

    public void SetEfxRootScale(float scale) => effectInstance?.SetRootScale(scale);

    /// <summary>The effect's node as a UI rectangle; null while it loads.</summary>
    public Transform? GetRectTransform()
    {
        Transform? node = GetTransform();
        node?.MakeRect();
        return node;
    }

    public Transform? GetTransform() => effectInstance?.obj is { IsDestroyed: false } effect ? effect.Transform : null;

    public ushort GetId() => effectInstance?.EffectData?.Id ?? 0;

    void ISelfEndingHandle.End()
    {
        if (effectInstance == null)
        {
            Log.Warning("UIEffectManager DestroyFromManager again");
            return;
        }
        SelfEndingHandles.Notify(ref destroyCallback, effectInstance, ref luaDestroyCallback);
        effectInstance?.Destory();
        effectInstance = null;
    }
}
