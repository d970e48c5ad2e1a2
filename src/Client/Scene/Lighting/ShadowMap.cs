using Engine;

namespace Corelay.Scene;

/// <summary>A camera that draws the outlines of figures into a texture, which the ground's materials then lay over themselves.</summary>
internal sealed class ShadowMap
{
    public const string Keyword = "SHADOW_ON";

    private const int Side = 1024;
    private const string FadeArchive = "Props/Prefabs/Scene/_Common";
    private const string FadeTemplate = "ShadowFade";

    public ShadowMap(SceneObject owner, uint casterLayers)
    {
        Camera = owner.GetComponent<Camera>() ?? owner.AddComponent<Camera>();
        (Camera.Orthographic, Camera.Order, Camera.LayerMask) = (true, -2, casterLayers);
        (Camera.Clear, Camera.ClearColor) = (CameraClear.Color, Color.Clear);
        Camera.Target = RenderTexture.Take(Side, Side, depthBits: 0, withAlpha: false);
        Camera.SetReplacement(Managers.Shader.FindShader(ShaderManager.ShaderCharacterShadowCast));
    }

    public Camera Camera { get; }

    /// <summary>The preloaded texture that lets shadows fade out towards the rim of the map.</summary>
    public static Texture? FindFadeTexture()
    {
        SceneObject? holder = Managers.Game.GetPrefabObject(FadeArchive, FadeTemplate);
        Texture? fade = holder?.GetComponent<Graphic>()?.MainTexture;
        EngineObject.Destroy(holder);
        return fade;
    }

    public void Switch(ReplaceMaterial receivers, bool receives, Texture? fade, float strength)
    {
        receivers.SwitchTo(receives ? receivers.shaderNew : receivers.shaderOld);
        if (!receives)
            return;
        foreach (Material material in receivers.mats)
        {
            material.SetTexture("_ShadowFade", fade);
            material.SetTexture("_Shadow", Camera.Target);
            material.SetFloat("_ShadowStrength", strength);
        }
    }

    /// <summary>Tells the shaders where a point of the world lies in the map.</summary>
    public void PublishProjector() => Shader.SetGlobalMatrix("shadow_projector", Camera.WorldToCamera * Camera.Projection);

    public void Release()
    {
        Camera.Enabled = false;
        RenderTexture.GiveBack(Camera.Target);
        Camera.Target = null;
    }
}
