using System.Collections;
using Engine;

namespace Corelay.Scene;

/// <summary>Loads the package's shaders, finds shaders by name, and fades the brightness of the scene.</summary>
public sealed partial class ShaderManager : Manager
{
    private const float FadeSeconds = 2;

    private static readonly string[] s_worldAssets =
    [
        "Terrain3", "Tree", "Water", "Diffuse", "Cutout", "Emissive", "EmissiveCutout", "Transparent", "UnlitTransparent", "FlapDock",
        "BumpedSpecularCutoutFlapDock", "RealLightTree", "CharacterCombineLow", "CharacterLow", "CharacterLowShow",
        "CharacterLowShowTransparent", "CharacterShadowCast", "CharacterPBR", "Char-BRDF", "Char-BRDF-Local", "ShadowCutout",
        "ShadowDiffuse", "ShadowTerrain", "ShadowTransparent", "BumpedSpecular", "BumpedSpecularCutout", "BumpedSpecularTerrain",
        "BumpedSpecularTree", "BumpedSpecularTransparent",
    ];

    private static readonly string[] s_uiAssets =
        ["UIImageGray", "UIImageRT", "UIParticlesAdditive", "UIFocusMask", "UIParticlesAlphaBlend", "XuLieAdd", "UIImageAdditive"];

    private readonly Dictionary<string, Shader> _shaders = [];
    private Material? _uiGray;
    private Material? _uiFocusMask;

    /// <summary>Where a fade starts: the last value that was reached, not the one on the screen.</summary>
    private Color _settledBrightness = Color.White;

    private Color _targetBrightness = Color.White;
    private float? _fadeProgress;

    public static bool IsLowerShader(string name) => name == ShaderCharacterLow;

    /// <summary>Compiles the shaders for the present level and keywords, so that no frame of the game waits for one.</summary>
    public static void WarmThread()
    {
        Shader.WarmUpAll();
        // Rain may begin at any time.
        if (Shader.IsKeywordEnabled(SceneLightingParam.RainKeyword))
            return;
        Shader.EnableKeyword(SceneLightingParam.RainKeyword);
        Shader.WarmUpAll();
        Shader.DisableKeyword(SceneLightingParam.RainKeyword);
    }

    /// <summary>A step of the boot. Where the package lacks a shader, the engine's own of that name serves.</summary>
    public IEnumerator LoadShaders()
    {
        double start = Runtime.Current.Clock.RealTime;
        yield return LoadArchive("Props/Shader", s_worldAssets);
        yield return LoadArchive("PropsUI/Shader", s_uiAssets);
        Log.Info($"-=--- cost time LoadShaders(Load), {Runtime.Current.Clock.RealTime - start:0.000}");
        Shader.EnableKeyword("BRIGHTNESS_ON");
        SetGlobalBrightness(new Color(0.5f, 0.5f, 0.5f));
    }

    /// <summary>Null, with a log line, when neither the package nor the engine has it.</summary>
    public Shader? FindShader(string name)
    {
        Shader? shader = _shaders.GetValueOrDefault(name) ?? Shader.Find(name);
        if (shader == null)
            Log.Error($"FindShader can not find {name}");
        return shader;
    }

    /// <summary>A material keeps its shader when there is none of that name.</summary>
    public void SetShader(Material material, string name)
    {
        if (material.Shader.Name != name && FindShader(name) is { } shader)
            material.Shader = shader;
    }

    public Material? GetMaterialUIGray() => _uiGray ??= MakeMaterial(ShaderUIImageGray);

    public Material? GetMaterialUIFocusMask() => _uiFocusMask ??= MakeMaterial(ShaderUIFocusMask);

    /// <summary>At once, or in a fade of two seconds.</summary>
    public void SetTargetBrightness(Color brightness, bool immediate)
    {
        (_targetBrightness, _fadeProgress) = (brightness, immediate ? null : 0);
        if (immediate)
            SetGlobalBrightness(_settledBrightness = brightness);
    }

    public Color GetTargetBrightness() => _targetBrightness;

    public void SetGlobalBrightness(Color brightness) => Shader.SetGlobalColor("_Brightness", brightness);

    protected override void OnFrame()
    {
        Clock clock = Runtime.Current.Clock;
        _fadeProgress += clock.SmoothDeltaTime / FadeSeconds;
        if (_fadeProgress >= 1)
            SetTargetBrightness(_targetBrightness, immediate: true);
        else if (_fadeProgress is { } progress)
            SetGlobalBrightness(Color.Lerp(_settledBrightness, _targetBrightness, progress));
        Shader.SetGlobalFloat("FrameTime", clock.ShaderTime);
    }

    private Material? MakeMaterial(string shaderName) => FindShader(shaderName) is { } shader ? new Material(shader) : null;

    private IEnumerator LoadArchive(string archive, string[] names)
    {
        if (!ResManager.Knows(archive))
            yield break;
        bool hasAnswered = false;
        EngineObject?[]? assets = null;
        ResManager.LoadObjects<Shader>(archive, names, loaded => (assets, hasAnswered) = (loaded, true));
        while (!hasAnswered)
            yield return null;
        if (assets == null)
            Log.Error($"The shader archive {archive} can't be loaded");
        foreach ((EngineObject? asset, string name) in (assets ?? []).Zip(names))
        {
            if (asset is not Shader shader || !_shaders.TryAdd(shader.Name, shader))
                Log.Warning($"shader cast error {name}");
        }
    }
}
