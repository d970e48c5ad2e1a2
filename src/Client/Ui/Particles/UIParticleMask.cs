using Engine;
using Sarvil;

/// <summary>
/// A mask for particles that bring a clipping shader of their own. It writes into their shared materials, so those must not be used
/// under another mask at the same time.
/// </summary>
[CustomLuaClass]
public class UIParticleMask : RectMask
{
    private Camera? _camera;

    /// <summary>Call it after moving the mask, or adding particles below it.</summary>
    public void SetMask()
    {
        _camera = SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera ?? _camera;
        if (_camera is null)
            return;
        foreach (ParticleSystem particles in SceneObject.GetComponentsInChildren<ParticleSystem>(inactiveToo: true))
            particles.SharedMaterial?.SetVector(MaskArea.Property, MaskArea.Of(this, _camera));
    }

    protected override void OnEnabled()
    {
        SetMask();
        Runtime.Current.Resized += SetMask;
    }

    protected override void OnDisabled() => Runtime.Current.Resized -= SetMask;
}
