using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// Casts the actors' shadows onto the ground around the follow camera, which makes and ends it. It also keeps the materials and the
/// effects of the scenery in step with the quality level.
/// </summary>
public sealed class ShadowCamera : Base
{
    /// <summary>9 to 13: the actors.</summary>
    private const uint CasterLayers = 0x3E00;

    private const float Strength = 0.4f;
    private const int EntriesPerFrame = 10;

    /// <summary>Null leaves the shadow camera where it is.</summary>
    public Transform? followTarget;

    private readonly Stack<(Transform? Target, uint LayerMask)> _pushed = [];
    private readonly SceneMaterials _levelMaterials = new();
    private ShadowMap _map = null!;
    private Texture? _fade;
    private Vector3? _followedPosition;

    /// <summary>Null while there is no follow camera.</summary>
    public static ShadowCamera? instance => Shared.Camera;

    public Camera camera => _map.Camera;

    private static Registry Shared => Runtime.Current.Get<Registry>();

    private IEnumerable<SceneMaterials> AllMaterials => Shared.Tiles.Values.Prepend(_levelMaterials);

    private bool UsesHighMaterials => QualityManager.Info is { sceneUseHighMat: true };

    /// <summary>Registers a placed tile under its name. Its materials reach the present quality within a few frames.</summary>
    public static void AddLoadObject(SceneObject tile)
    {
        RemoveLoadObj(tile.Name);
        var materials = new SceneMaterials();
        materials.CollectReceivers(tile);
        materials.CollectReplaceable(tile);
        Shared.Tiles.Add(tile.Name, materials);
        Shared.WaitingReceivers.AddRange(materials.Receivers);
        Shared.WaitingReplaceable.AddRange(materials.Replaceable);
    }

    public static void RemoveLoadObj(SceneObject tile) => RemoveLoadObj(tile.Name);

    public static void RemoveLoadObj(string name)
    {
        if (!Shared.Tiles.Remove(name, out SceneMaterials? materials))
            return;
        Shared.WaitingReceivers.RemoveAll(materials.Receivers.Contains);
        Shared.WaitingReplaceable.RemoveAll(materials.Replaceable.Contains);
    }

    public static void ProcessSceneMaterial(Material material) => SceneMaterials.SetRenderQueue(material);

    /// <summary>A cut-scene takes over: another target, or none, and other casters, until <see cref="Pop"/>.</summary>
    public void Push(Transform? target, int cullingMask)
    {
        _pushed.Push((followTarget, camera.LayerMask));
        (followTarget, camera.LayerMask) = (target, (uint)cullingMask);
    }

    public void Pop()
    {
        if (_pushed.TryPop(out (Transform?, uint) saved))
            ((followTarget, camera.LayerMask), _followedPosition) = (saved, null);
        else
            Log.Warning("ShadowCamera.Pop without a Push");
    }

    /// <summary>Called in every frame, also while the object is inactive because shadows are off.</summary>
    public void UpdateOnce()
    {
        for (int i = 0; i < EntriesPerFrame; i++)
        {
            if (TakeFirst(Shared.WaitingReceivers) is { } receivers)
                OnQualityChangeReplaceSceneMaterial(receivers, UsesHighMaterials);
            if (TakeFirst(Shared.WaitingReplaceable) is { } scenery)
                Replace(scenery);
        }
        if (!SceneObject.IsActive || !followTarget.IsAlive() || followTarget.Position == _followedPosition)
            return;
        _followedPosition = Transform.Position = followTarget.Position;
        OnProjectorUpdate();
    }

    /// <summary>Call it after moving the shadow camera. Projected shadows work at the high level only.</summary>
    public void OnProjectorUpdate()
    {
        if (QualityManager.level == QualityLevels.High)
            _map.PublishProjector();
    }

    /// <summary>Projected shadows, or a soft spot under each actor.</summary>
    public void OnQualityChangedShadow()
    {
        if (QualityManager.Info is not { } info)
            return;
        ActorMgr.ShowStaticShadow(!info.sceneUseShadow);
        SceneObject.SetActive(info.sceneUseShadow);
        if (info.sceneUseShadow)
            Shader.EnableKeyword(ShadowMap.Keyword);
        else
            Shader.DisableKeyword(ShadowMap.Keyword);
        foreach (ReplaceMaterial receivers in AllMaterials.SelectMany(materials => materials.Receivers))
            OnQualityChangeReplaceSceneMaterial(receivers, info.sceneUseHighMat);
        // The shadows are due at once, not at the player's next step.
        _followedPosition = null;
    }

    public void OnQualityChangedNoShadow()
    {
        foreach (ReplaceMaterial scenery in AllMaterials.SelectMany(materials => materials.Replaceable))
            Replace(scenery);
    }

    public void OnQualityChangedSceneEffect()
    {
        if (QualityManager.Info is not { } info)
            return;
        CustomSceneManager.FindRoot("Effect")?.SetActive(info.showSceneEffect);
        Camera.Main?.SceneObject.FindChild("Effect")?.SetActive(info.showSceneEffect);
    }

    public void OnQualityChangeReplaceSceneMaterial(ReplaceMaterial entry, bool isHigh) => _map.Switch(entry, isHigh, _fade, Strength);

    public void OnQualityChangedNoShadowHigh(ReplaceMaterial entry) => entry.SwitchTo(entry.shaderOld);

    public void OnQualityChangedNoShadowLow(ReplaceMaterial entry) => entry.SwitchTo(entry.shaderNew);

    /// <summary>A UI scene has written the keyword and the projector for itself; now the world is shown again.</summary>
    internal void Resume() => OnQualityChangedShadow();

    protected override void OnCreated()
    {
        Shared.Camera = this;
        Transform.EulerAngles = new Vector3(50, (Camera.Main?.Transform.EulerAngles.Y ?? 0) + 135, 0);
        _map = new ShadowMap(SceneObject, CasterLayers);
        (camera.OrthographicSize, camera.Near, camera.Far) = (15, -20, 20);
        _fade = ShadowMap.FindFadeTexture();
        if (CustomSceneManager.FindRoot("Map") is { } map)
        {
            _levelMaterials.CollectReceivers(map);
            _levelMaterials.CollectReplaceable(map);
        }
        QualityManager.AddChangeCallback(OnLevelChanged);
        ApplyQuality();
    }

    protected override void OnDestroyed()
    {
        QualityManager?.RemoveChangeCallback(OnLevelChanged);
        _map.Release();
        if (Shared.Camera == this)
            Shared.Camera = null;
    }

    private static ReplaceMaterial? TakeFirst(List<ReplaceMaterial> waiting)
    {
        if (waiting is not [var first, ..])
            return null;
        waiting.RemoveAt(0);
        return first;
    }

    /// <summary>The new level's shaders are compiled now, in one pause, and not whenever something first comes into view.</summary>
    private void OnLevelChanged()
    {
        ApplyQuality();
        ShaderManager.WarmThread();
    }

    private void ApplyQuality()
    {
        OnQualityChangedShadow();
        OnQualityChangedNoShadow();
        OnQualityChangedSceneEffect();
    }

    private void Replace(ReplaceMaterial scenery)
    {
        if (UsesHighMaterials)
            OnQualityChangedNoShadowHigh(scenery);
        else
            OnQualityChangedNoShadowLow(scenery);
    }

    /// <summary>Tiles come and go whether a shadow camera exists or not.</summary>
    private sealed class Registry
    {
        public ShadowCamera? Camera { get; set; }

        public Dictionary<string, SceneMaterials> Tiles { get; } = [];

        public List<ReplaceMaterial> WaitingReceivers { get; } = [];

        public List<ReplaceMaterial> WaitingReplaceable { get; } = [];
    }
}
