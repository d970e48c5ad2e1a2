/*
 * Walks the materials of a model's renderers and swaps shaders by name: Lower goes from a full
 * shader to a cheap one, Restore goes back. Several full shaders share one cheap one, so Lower
 * marks a material with a keyword that names the shader it left, and Restore reads that mark. No
 * list of changed materials is kept here; the mark lives on the material itself. QualityManager
 * picks the direction from the row of the present level.
 */
using System.Numerics;
using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Scene;

/// <summary>
/// Switches character materials between their full shader and the cheap one. A shared material changes for all who use it.
/// </summary>
internal static class CharacterMaterials
{
    private const string SampledDiffuse = "sam_diffuse";

    /// <summary>
    /// Low repeats, so the table can't be read backwards without the keyword. Lower leaves the
    /// shader of a material alone when its name is not in the Full column.
    /// </summary>
    private static readonly (string Full, string Low)[] s_pairs =
    [
        (ShaderCharacter, ShaderCharacterLow),
        (ShaderCharacterPBR, ShaderCharacterLow),
        (ShaderCharacterBRDF, ShaderCharacterLow),
        (ShaderCharacterCombine, ShaderCharacterCombineLow),
        (ShaderCharacterPBRCombine, ShaderCharacterCombineLow),
        (ShaderCharacterBRDFCombine, ShaderCharacterCombineLow),
    ];

    public static void Lower(SceneObject model)
    {
        foreach (Material material in MaterialsOf(model))
        {
            // Read before the switch, since the keyword must name the shader that is left. A
            // material met again through a second renderer is low by then, finds no pair and only
            // has its lights set again.
            string shader = material.Shader.Name;
            if (shader is ShaderCharacterBRDF or ShaderCharacterBRDFCombine)
                material.MainTexture = material.GetTexture(SampledDiffuse) ?? material.MainTexture;
            if (shader is ShaderCharacterBRDFCombine)
                material.SetTexture("_MainTex2", material.GetTexture("sam_diffuse2") ?? material.GetTexture("_MainTex2"));
            if (s_pairs.FirstOrDefault(pair => pair.Full == shader).Low is { } low)
            {
                Managers.Shader.SetShader(material, low);
                material.EnableKeyword(LoweredFrom(shader));
            }
            // Asked of the material anew: one that came with a cheap shader gets the lights too,
            // one for which SetShader found no shader does not.
            if (IsLow(material))
                SetOwnLights(material);
        }
    }

    /// <param name="onlyLowered">Leaves a material alone whose artist chose the cheap shader.</param>
    public static void Restore(SceneObject? model, bool onlyLowered)
    {
        foreach (Material material in MaterialsOf(model).Where(IsLow))
        {
            // A material lowered from Char-BRDF has CharacterLow and the keyword "LOWERED_FROM
            // KPX/Charactors/Char-BRDF", which selects the third pair. Without a match the default
            // pair comes back, whose Full is null.
            if (s_pairs.FirstOrDefault(pair => material.IsKeywordEnabled(LoweredFrom(pair.Full))).Full is { } full)
            {
                // A mark left behind could win over a later one, because the first matching pair
                // in the table is taken.
                material.DisableKeyword(LoweredFrom(full));
                Managers.Shader.SetShader(material, full);
            }
            else if (!onlyLowered && material.Shader.Name == ShaderCharacterLow)
            {
                Raise(material, ShaderCharacterBRDF, ShaderCharacterPBR, ShaderCharacter);
            }
            else if (!onlyLowered)
            {
                Raise(material, ShaderCharacterBRDFCombine, ShaderCharacterPBRCombine, ShaderCharacterCombine);
            }
        }
    }

    /// <summary>The keyword by which a material remembers its shader. Copies take it along, so they are restored too.</summary>
    private static string LoweredFrom(string shader) => "LOWERED_FROM " + shader;

    private static bool IsLow(Material material) => material.Shader.Name is ShaderCharacterLow or ShaderCharacterCombineLow;

    /// <summary>The textures tell which shader the material was made for.</summary>
    private static void Raise(Material material, string sampled, string glossy, string plain) => Managers.Shader.SetShader(
        material, material.HasTextureNamed(SampledDiffuse) ? sampled : material.HasTexture("_SpecRefSmoothnessEmissive") ? glossy : plain);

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

    /// <summary>
    /// A null model gives an empty sequence, and empty material slots are dropped. It is evaluated
    /// lazily, so Restore tests IsLow only when it reaches each material.
    /// </summary>
    private static IEnumerable<Material> MaterialsOf(SceneObject? model) =>
        (model?.GetComponentsInChildren<Renderer>(inactiveToo: true) ?? []).SelectMany(r => r.SharedMaterials).Where(m => m.IsAlive());
}
