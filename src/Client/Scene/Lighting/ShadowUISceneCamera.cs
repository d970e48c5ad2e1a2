using Engine;
using Sarvil;

/// <summary>
/// Casts the shadow of a figure in a UI scene, at every quality level. The scene's author places it and gives its camera a size; the
/// scripts set the fields and call <see cref="OnInitDone"/>.
/// </summary>
[CustomLuaClass]
public class ShadowUISceneCamera : Component
{
    private const uint CasterLayers = 1 << 24;

    /// <summary>Its child "Map" receives the shadow.</summary>
    public Transform? SceneRoot;

    /// <summary>Receives the shadow too.</summary>
    public Transform? MapRoot;

    public float mShadowStrength = 0.4f;

    /// <summary>Without one, that of the world is used.</summary>
    public Texture? ShadowFadeTexture;

    public Color ShadowColor;

    private readonly SceneMaterials _materials = new();
    private ShadowMap? _map;

    public Camera? camera => _map?.Camera;

    public void OnInitDone()
    {
        _map ??= new ShadowMap(SceneObject, CasterLayers);
        if (SceneRoot?.Find("Map") is { } map)
            _materials.CollectReceivers(map.SceneObject);
        if (MapRoot != null)
            _materials.CollectReceivers(MapRoot.SceneObject);
        ShadowFadeTexture ??= ShadowMap.FindFadeTexture();
        OnQualityChangedShadow();
    }

    public void OnProjectorUpdate() => _map?.PublishProjector();

    public void OnCameraUpdate() => OnProjectorUpdate();

    public void Update()
    {
        if (SceneObject.IsActive)
            OnProjectorUpdate();
    }

    internal void OnQualityChangedShadow()
    {
        Shader.EnableKeyword(ShadowMap.Keyword);
        SceneObject.SetActive(true);
        foreach (ReplaceMaterial receivers in _materials.Receivers)
            OnQualityChangeReplaceSceneMaterial(receivers, isHigh: true);
    }

    internal void OnQualityChangeReplaceSceneMaterial(ReplaceMaterial entry, bool isHigh)
    {
        _map?.Switch(entry, isHigh, ShadowFadeTexture, mShadowStrength);
        if (isHigh)
            entry.mats.ForEach(material => material.SetColor("_ShadowColor", ShadowColor));
    }

    // A kept scene is shown again, and the world may have switched the shadows off meanwhile.
    protected override void OnEnabled()
    {
        if (_map != null)
            Shader.EnableKeyword(ShadowMap.Keyword);
    }

    protected override void OnFrame() => Update();

    protected override void OnDestroyed() => _map?.Release();
}
