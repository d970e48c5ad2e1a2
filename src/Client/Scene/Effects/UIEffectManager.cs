using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>Plays particle effects inside the UI, out of the pools of the <see cref="EffectManager"/>.</summary>
public sealed class UIEffectManager : Manager
{
    private readonly SelfEndingHandles _handles = new();

    /// <summary>Null when the id has no row.</summary>
    public UIEffectInstance? PlayEffect(
        uint effectId, Transform? parent, Vector3 offset = default, UIEffectInstance.LoadCallback? loaded = null, bool noClip = false) =>
        DataManager.effectDataProvider.GetEffectInfo(effectId) is { } data ? PlayEffect(data, parent, offset, loaded, noClip) : null;

    /// <summary>
    /// The callback runs when the object exists, which may be inside this call. Masks clip the effect unless told not to.
    /// </summary>
    public UIEffectInstance? PlayEffect(
        CommonEffectData data, Transform? parent, Vector3 offset = default, UIEffectInstance.LoadCallback? loaded = null,
        bool noClip = false)
    {
        var handle = new UIEffectInstance();
        EffectInstance? effect = EffectManager.PlayEffect(data, parent, unmanaged: true, offset, OnLoaded, ignoreQuality: true);
        if (effect == null)
            return null;
        // The callback may have destroyed the handle already.
        if (effect.state != LoadState.Destoryed)
        {
            handle.effectInstance = effect;
            _handles.Add(handle);
        }
        return handle;

        void OnLoaded(EffectInstance instance)
        {
            handle.effectInstance = instance;
            loaded?.Invoke(handle);
            SetClipped(instance.obj!, !noClip);
        }
    }

    public void DestroyUIEffectInstance(UIEffectInstance handle) => _handles.End(handle);

    protected override void OnFrame() => _handles.EndWhatIsOver();

    /// <summary>The clipping looks for its masks when it is enabled, and a reused effect lies under other ones than before.</summary>
    private static void SetClipped(SceneObject effect, bool isClipped)
    {
        if (effect.GetComponent<UIParticle>() is { } clipping)
        {
            clipping.Enabled = false;
            clipping.Enabled = isClipped;
        }
        else if (isClipped)
        {
            effect.AddComponent<UIParticle>();
        }
    }
}
