using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>
/// Chooses the features that a draw call's program is compiled with: what it needs and nothing more, since each costs time.
/// </summary>
internal static class ShaderVariants
{
    /// <summary>Features that say how to draw, or that only count where the level or the call asks for them too.</summary>
    private const ShaderFeatures NotByThemselves = DoubleSided | Unlit | DepthPrepass | ProjectedShadow | Silhouette | Particle;

    private static readonly int s_emissionColor = ShaderProperty.Id("_EmissionColor");

    /// <param name="shader">The material's, or the camera's replacement for it.</param>
    /// <param name="level">Fog, rain and the like, as the level and the camera have them.</param>
    public static ShaderFeatures Choose(Shader shader, in DrawCall call, ShaderValues globals, ShaderFeatures level, bool skinsInSoftware)
    {
        Material material = call.Material;
        ShaderFeatures features = (shader.Features & ~NotByThemselves) | (material.Features & Cutout);
        if (call.Skinned)
            features |= skinsInSoftware ? PreSkinned : Skinned;
        if (call.IsSilhouette)
            return (features & (PreSkinned | Skinned | TwoSets)) | Silhouette;
        ShaderFeatures textured = call.FindTexture(TextureSlots.Main, globals) is null ? None : Textured;
        ShaderFeatures lit = (level & (Fog | Brightness | (shader.Features & ProjectedShadow))) | (material.Features & DoubleSided);
        ShaderFeatures lightMapped = call.LightMap is null ? None : LightMap;
        return features | shader.Program switch
        {
            ShaderProgram.Unlit => textured | ForUnlit(shader, call, level),
            ShaderProgram.Scenery =>
                lit | textured | lightMapped | EmissionOf(material) | (material.Features & level & Rain)
                | ((features & Cutout) != 0 ? level & AlphaToCoverage : None),
            ShaderProgram.Ground => lit | lightMapped | (level & Rain),
            ShaderProgram.Water => lit | (material.MainTexture is null ? None : Textured),
            ShaderProgram.Character => lit | EmissionOf(material) | ForCharacter(shader, material, level),
            ShaderProgram.Ui => textured,
            _ => None,
        };
    }

    /// <summary>
    /// Only real particles carry a texture rectangle in their instance; what a mask clips lies on a canvas and has no fog.
    /// </summary>
    private static ShaderFeatures ForUnlit(Shader shader, in DrawCall call, ShaderFeatures level) =>
        (call.IsParticles ? Particle : None) | ((shader.Features & Mask) == 0 ? level & Fog : None);

    private static ShaderFeatures ForCharacter(Shader shader, Material material, ShaderFeatures level)
    {
        ShaderFeatures features = material.Features & Dissolve;
        if ((shader.Features & TwoSets) == 0)
            features |= material.Features & VertexColor;
        if ((shader.Features & PortraitLight) == 0)
            features |= level & Rain;
        if (shader.Textures.Length < 3)
            return features;
        if (TextureSlots.Find(material.Values, shader.TextureIds[1]) is not null)
            features |= NormalMap;
        if (TextureSlots.Find(material.Values, shader.TextureIds[2]) is not null)
            features |= Gloss;
        return features;
    }

    private static ShaderFeatures EmissionOf(Material material) =>
        material.Values.GetVector(s_emissionColor, default) is { X: 0, Y: 0, Z: 0 } ? None : EmissionMap;
}
