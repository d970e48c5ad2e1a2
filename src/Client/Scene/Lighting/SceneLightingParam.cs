using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// The light of one scene, as the global values that the shaders read. A world scene carries it on its object "jiaosedengguang".
/// Where several exist, the one that wrote last counts.
/// </summary>
public sealed class SceneLightingParam : Component
{
    public const string RainKeyword = "RAIN_ENABLE";
    public const float waveDefine = 0.8f;
    public const float bnDefine = 0.74f;
    public const float snDefine = 1;

    // The light from all around, as spherical harmonics for each colour channel.
    public Matrix4x4 envSHR = FA2M4x4(
    [
        0.15342f, 0.113952f, 0.268239f, 0.078191f, 0.113952f, -0.15342f, 0.036172f, 0.142133f,
        0.268239f, 0.036172f, 0.124804f, -0.075747f, 0.078191f, 0.142133f, -0.075747f, 0.639728f,
    ]);

    public Matrix4x4 envSHG = FA2M4x4(
    [
        0.130166f, 0.126413f, 0.230749f, 0.12969f, 0.126413f, -0.130166f, 0.049633f, 0.175574f,
        0.230749f, 0.049633f, 0.07743f, -0.001492f, 0.12969f, 0.175574f, -0.001492f, 0.642535f,
    ]);

    public Matrix4x4 envSHB = FA2M4x4(
    [
        0.106006f, 0.146624f, 0.207921f, 0.188139f, 0.146624f, -0.106006f, 0.074197f, 0.27712f,
        0.207921f, 0.074197f, 0.041096f, 0.084147f, 0.188139f, 0.27712f, 0.084147f, 0.807898f,
    ]);

    /// <summary>Euler angles that turn the light from all around.</summary>
    public Vector3 envRotation;

    /// <summary>The colour of the main light on figures.</summary>
    public Vector3 shadowLightParam = new(1.8f, 1.665f, 1.573f);

    /// <summary>Euler angles that turn the forward axis to where that light shines.</summary>
    public Vector3 shadowLightDir = new(0, 84.6021f, 0);

    /// <summary>Two more lights on figures: their colours, then their directions.</summary>
    public Vector4[] shadowLightAttr =
        [Vector4.Zero, new(2.47059f, 2.8f, 3.5f, 3), Vector4.Zero, new(0.644067f, -0.737462f, -0.20329f, 0.001f)];

    /// <summary>The pattern of the rain on wet ground.</summary>
    public Texture? _WeatherCtrlTex0;

    // The rain that is wanted. Anybody may write these; the next frame hands them to the properties of the same names.
    public bool _showRain;
    public float _wave = waveDefine;
    public float _brightness = bnDefine;
    public float _SmoothnessRate = snDefine;

    /// <summary>The rain's brightness (x) and wave (y), as the last set wrote them.</summary>
    public static Vector4 WeatherIntensity => Runtime.Current.Get<SharedRain>().Intensity;

    [NotStored]
    public bool showRain
    {
        get;
        set
        {
            field = value;
            CheckRain();
        }
    }

    [NotStored]
    public float wave { get; set => WriteIntensity(WeatherIntensity with { Y = field = value }); } = waveDefine;

    [NotStored]
    public float brightness { get; set => WriteIntensity(WeatherIntensity with { X = field = value }); } = bnDefine;

    [NotStored]
    public float SmoothnessRate { get; set => Shader.SetGlobalFloat("SmoothnessRate", field = value); } = snDefine;

    /// <summary>Sixteen values, column by column.</summary>
    public static Matrix4x4 FA2M4x4(ReadOnlySpan<float> values)
    {
        Matrix4x4 matrix = default;
        for (int i = 0; i < 16; i++)
            matrix[i % 4, i / 4] = values[i];
        return matrix;
    }

    /// <summary>Hands the light to the shaders.</summary>
    public void SetupParams()
    {
        Shader.SetGlobalMatrix("envSHR", envSHR);
        Shader.SetGlobalMatrix("envSHG", envSHG);
        Shader.SetGlobalMatrix("envSHB", envSHB);
        Shader.SetGlobalMatrix("envRot", Matrix4x4.CreateFromQuaternion(Quaternion.Euler(envRotation)));
        Shader.SetGlobalVector("shadow_light_new", new Vector4(shadowLightParam, 0));
        Shader.SetGlobalVector("shadow_light_newdir", new Vector4(Vector3.Transform(Vector3.UnitZ, Quaternion.Euler(shadowLightDir)), 1));
        Shader.SetGlobalVectors("ShadowLightAttr", shadowLightAttr);
    }

    public void CheckRain()
    {
        if (!showRain)
        {
            WriteNoRain();
            return;
        }
        Shader.EnableKeyword(RainKeyword);
        // Another scene's set may have written its own meanwhile.
        WriteIntensity(new Vector4(brightness, wave, 0, 0));
        Shader.SetGlobalTexture("_WeatherCtrlTex0", _WeatherCtrlTex0);
        Shader.SetGlobalFloat("SmoothnessRate", SmoothnessRate);
    }

    public void SetWeatherCtrlTex0(Texture? texture) => _WeatherCtrlTex0 = texture;

    protected override void OnFirstFrame() => SetupParams();

    protected override void OnFrame()
    {
        Shader.SetGlobalFloat("FrameTime", Runtime.Current.Clock.ShaderTime);
        if (SmoothnessRate != _SmoothnessRate)
            SmoothnessRate = _SmoothnessRate;
        if (wave != _wave)
            wave = _wave;
        if (brightness != _brightness)
            brightness = _brightness;
        if (showRain != _showRain)
            showRain = _showRain;
    }

    // It still rains when the player comes back from a UI scene.
    protected override void OnEnabled()
    {
        if (showRain)
            CheckRain();
    }

    protected override void OnDisabled() => WriteNoRain();

    private static void WriteIntensity(Vector4 intensity) =>
        Shader.SetGlobalVector("weather_intensity", Runtime.Current.Get<SharedRain>().Intensity = intensity);

    private static void WriteNoRain()
    {
        Shader.DisableKeyword(RainKeyword);
        Shader.SetGlobalTexture("_WeatherCtrlTex0", null);
        Shader.SetGlobalFloat("SmoothnessRate", 1);
    }

    private sealed class SharedRain
    {
        public Vector4 Intensity { get; set; } = new(bnDefine, waveDefine, 0, 0);
    }
}
