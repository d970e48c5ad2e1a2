using System.Numerics;
using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Scene;

/// <summary>Switches character materials between their full shader and the cheap one. A shared material changes for all who use it.</summary>
internal static class CharacterMaterials
{
    /// <summary>Marks what was lowered here. Copies of a material take the mark along, so they are restored too.</summary>
    private const string LoweredKeyword = "QUALITY_LOWERED";

    private const string SampledDiffuse = "sam_diffuse";
    private const string SampledDiffuse2 = "sam_diffuse2";

    public static void Lower(SceneObject model)
    {
        foreach (Material material in MaterialsOf(model))
        {
            string full = material.Shader.Name;
            if (LowShaderFor(full) is { } low)
            {
                if (full is ShaderCharacterBRDF or ShaderCharacterBRDFCombine)
                    material.MainTexture = material.GetTexture(SampledDiffuse) ?? material.MainTexture;
                if (full is ShaderCharacterBRDFCombine)
                    material.SetTexture("_MainTex2", material.GetTexture(SampledDiffuse2) ?? material.GetTexture("_MainTex2"));
                Managers.Shader.SetShader(material, low);
                material.EnableKeyword(LoweredKeyword);
            }
            if (material.Shader.Name is ShaderCharacterLow or ShaderCharacterCombineLow)
                SetOwnLights(material);
        }
    }

    /// <param name="onlyLowered">Leaves a material alone whose artist chose the cheap shader.</param>
    public static void Restore(SceneObject? model, bool onlyLowered)
    {
        foreach (Material material in MaterialsOf(model))
        {
            if (onlyLowered && !material.IsKeywordEnabled(LoweredKeyword))
                continue;
            material.DisableKeyword(LoweredKeyword);
            if (material.Shader.Name == ShaderCharacterLow)
                Raise(material, ShaderCharacterBRDF, ShaderCharacterPBR, ShaderCharacter);
            else if (material.Shader.Name == ShaderCharacterCombineLow)
                Raise(material, ShaderCharacterBRDFCombine, ShaderCharacterPBRCombine, ShaderCharacterCombine);
        }
    }

    private static string? LowShaderFor(string shader) => shader switch
    {
        ShaderCharacter or ShaderCharacterPBR or ShaderCharacterBRDF => ShaderCharacterLow,
        ShaderCharacterCombine or ShaderCharacterPBRCombine or ShaderCharacterBRDFCombine => ShaderCharacterCombineLow,
        _ => null,
    };

    /// <summary>The textures tell which shader the material was made for.</summary>
    private static void Raise(Material material, string sampled, string glossy, string plain) => Managers.Shader.SetShader(
        material, material.HasTexture(SampledDiffuse) ? sampled : material.HasTexture("_SpecRefSmoothnessEmissive") ? glossy : plain);

    /// <summary>The cheap shaders know nothing of the scene's light.</summary>
    private static void SetOwnLights(Material material)
    {
        material.SetColor("_Light1Color", new Color32(219, 199, 180, 255));
        material.SetFloat("_Intensity1", 1);
        material.SetVector("_Light1Direction", new Vector4(-1, 0.3f, 3.5f, 0));
        material.SetColor("_Light2Color", new Color32(194, 201, 232, 255));
        material.SetFloat("_Intensity2", 2);
        material.SetVector("_Light2Direction", new Vector4(0.35f, 0.15f, -0.5f, 0));
    }

    private static IEnumerable<Material> MaterialsOf(SceneObject? model) =>
        (model?.GetComponentsInChildren<Renderer>(inactiveToo: true) ?? []).SelectMany(r => r.SharedMaterials).Where(m => m.IsAlive());
}
