/*
 * Keeps lists of the character-shader materials on the body and the mount, and animates shader
 * values on them. Wear fills the body list through setMaterial, and ForgetModel empties it through
 * clearMaterial. A flash writes one shared strength to both lists, while a dissolve touches the
 * body alone. Both only advance when updateHighLight and updateDissolve are called, by the clock's
 * smoothed frame time.
 */
using Engine;

namespace Corelay.Actors;

// An actor flashes when he is hit and dissolves when he dies, as far as his models have the characters' shader.
public abstract partial class CustomActor
{
    private const string CharacterShaders = "Kaldrun/Character";
    private const string HighLightProperty = "_HighLight";
    private const string DissolveProperty = "_Dissolve";
    private const string DissolveArchive = "Props/Prefabs/Character/_Common/dissolve.prefab";
    private const string DissolveAsset = "dissolve";
    private const int MaxIdleDissolveObjects = 20;

    /// <summary>So long a flash of full strength takes to fade.</summary>
    private const float HighLightSeconds = 0.2f;

    private readonly List<Material> _bodyMaterials = [];
    private readonly List<Material> _mountMaterials = [];
    /// <summary>
    /// The strength last written by setMaterialHighLight. The two clear methods for highlights
    /// reset only the materials, so a fade under way goes on from this value.
    /// </summary>
    private float _highLight;

    /// <summary>It stays after it has finished, as the materials stay dissolved.</summary>
    private Dissolve? _dissolve;

    public void setMaterial(SceneObject model)
    {
        clearMaterial();
        CollectMaterials(model, _bodyMaterials);
    }

    /// <summary>
    /// The resets walk the body list, so they must come before it is emptied; otherwise the
    /// materials would keep their flash or dissolve.
    /// </summary>
    public void clearMaterial()
    {
        clearCharMaterialHighLight();
        clearCharMaterialDissolve();
        _bodyMaterials.Clear();
    }

    /// <summary>
    /// Adds to the list without emptying it, unlike setMaterial, so clearMountMaterial has to come
    /// before a change of mount.
    /// </summary>
    public void setMountMaterial(SceneObject model) => CollectMaterials(model, _mountMaterials);

    public void clearMountMaterial()
    {
        clearMountMaterialHighLight();
        _mountMaterials.Clear();
    }

    /// <summary>Flashes with a strength of up to 1, which fades by itself.</summary>
    public void setMaterialHighLight(float value)
    {
        _highLight = value;
        SetOnAll(_bodyMaterials, HighLightProperty, value);
        SetOnAll(_mountMaterials, HighLightProperty, value);
    }

    public void clearCharMaterialHighLight() => SetOnAll(_bodyMaterials, HighLightProperty, 0);

    public void clearMountMaterialHighLight() => SetOnAll(_mountMaterials, HighLightProperty, 0);

    public void updateHighLight()
    {
        // With a strength of 1 and a step of 0.05 s, 0.25 is lost per call, so it takes four
        // calls. The last one writes 0, and then the writing stops.
        if (_highLight > 0)
            setMaterialHighLight(Math.Max(0, _highLight - (_clock.SmoothDeltaTime / HighLightSeconds)));
    }

    public void startMaterialDissolve(float duration, Action? onFinish = null)
    {
        // Gives back the template of a dissolve still under way, whose callback then never runs.
        clearCharMaterialDissolve();
        _dissolve = new Dissolve(duration, onFinish, Managers.Game.GetPrefabObject(DissolveArchive, DissolveAsset));
        Texture? pattern = _dissolve.Template?.GetComponent<RawImage>()?.Texture;
        foreach (Material material in _bodyMaterials)
        {
            material.EnableKeyword(Material.DissolveKeyword);
            material.SetFloat(DissolveProperty, 0);
            if (pattern is not null)
                material.SetTexture("_DissolveTex", pattern);
        }
    }

    public void updateDissolve()
    {
        if (_dissolve is not { Progress: < 1 } dissolve)
            return;
        // A duration of zero or less finishes on the first update. Otherwise 2 s with a step of
        // 0.1 s adds 0.05.
        dissolve.Progress = dissolve.Seconds > 0 ? Math.Min(1, dissolve.Progress + (_clock.SmoothDeltaTime / dissolve.Seconds)) : 1;
        SetOnAll(_bodyMaterials, DissolveProperty, dissolve.Progress);
        // Min caps the progress at exactly 1, and the guard above then turns later calls away, so
        // the callback runs once.
        if (dissolve.Progress == 1)
            dissolve.Finished?.Invoke();
    }

    /// <summary>He is whole again.</summary>
    public void clearCharMaterialDissolve()
    {
        if (_dissolve is null)
            return;
        Managers.Game.PutPrefabObject(DissolveArchive, DissolveAsset, _dissolve.Template, MaxIdleDissolveObjects);
        _dissolve = null;
        foreach (Material material in _bodyMaterials)
        {
            material.SetFloat(DissolveProperty, 0);
            material.DisableKeyword(Material.DissolveKeyword);
        }
    }

    private static void SetOnAll(List<Material> materials, string property, float value)
    {
        foreach (Material material in materials)
            material.SetFloat(property, value);
    }

    /// <summary>Also from a model that is hidden now: it won't be installed again when it is shown.</summary>
    private void CollectMaterials(SceneObject model, List<Material> materials)
    {
        foreach (Renderer renderer in model.GetComponentsInChildren<Renderer>(inactiveToo: true))
        {
            // Applies to each renderer, whether or not it has a character shader.
            setLayer(renderer.SceneObject);
            if (Array.Exists(renderer.SharedMaterials, IsOfCharacter))
                materials.AddRange(renderer.Materials.Where(IsOfCharacter));
        }

        static bool IsOfCharacter(Material? material) =>
            material?.Shader.Name.StartsWith(CharacterShaders, StringComparison.Ordinal) == true;
    }

    /// <param name="Template">Lends the pattern. Null when it wasn't preloaded.</param>
    private sealed record Dissolve(float Seconds, Action? Finished, SceneObject? Template)
    {
        public float Progress { get; set; }
    }
}
