using Engine;

namespace Corelay.Ui;

/// <summary>
/// Clips an effect to the masked panel that it lies in. It looks for the mask when it is enabled; after moving the panel, call
/// <see cref="ResetMask"/>.
/// </summary>
public class UIParticle : Component
{
    private (Renderer Renderer, Material[] Materials)[]? _own;
    private readonly List<Material> _copies = [];

    public static Camera? uiCamera => Shared.Camera;

    private static ClippedMaterials Shared => Runtime.Current.Get<ClippedMaterials>();

    private (Renderer Renderer, Material[] Materials)[] Own =>
        _own ??= [.. SceneObject.GetComponentsInChildren<Renderer>(inactiveToo: true).Select(r => (r, r.SharedMaterials))];

    /// <summary>Without one, nothing is clipped.</summary>
    public static void SetUICamera(Camera? camera) => Shared.Camera = camera;

    /// <summary>The effects under the masks of that tree are clipped where those are now.</summary>
    public static void ResetMask(SceneObject go) => Shared.Update(mask => mask.Transform.IsChildOf(go.Transform) || mask.SceneObject == go);

    public static void ClearAll() => Shared.Clear();

    /// <summary>Clips this effect alone to a mask's present area, until it is disabled.</summary>
    public void ResetMaskArea(RectMask mask)
    {
        foreach ((Renderer renderer, _) in uiCamera is null ? [] : Own)
            renderer.SetVector(MaskArea.Property, MaskArea.Of(mask, uiCamera!));
    }

    protected override void OnEnabled()
    {
        if (MaskArea.MaskAbove(Transform) is not { } mask)
            return;
        foreach ((Renderer renderer, Material[] materials) in Own)
        {
            renderer.SharedMaterials = Array.ConvertAll(materials, material => Shared.Add(material, mask));
            _copies.AddRange(renderer.SharedMaterials);
        }
    }

    protected override void OnDisabled()
    {
        foreach ((Renderer renderer, Material[] materials) in _own ?? [])
        {
            renderer.SharedMaterials = materials;
            if (renderer.GetVector(MaskArea.Property) != default)
                renderer.ClearValues();
        }
        _copies.ForEach(Shared.Remove);
        _copies.Clear();
    }
}
