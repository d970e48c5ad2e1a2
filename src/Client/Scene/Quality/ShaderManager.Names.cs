/*
 * Holds shader names as compile-time constants for the code that finds, compares and swaps
 * shaders. Each value has to equal the shader's own full name, prefix included, because
 * LoadArchive files the package's shaders under that name and FindShader looks there before it
 * asks the engine. A name known to neither gives null and a log line, and SetShader then leaves
 * the material as it was. The names have to stay const, since CharacterMaterials uses some of them
 * in patterns.
 */
namespace Corelay.Scene;

// The names by which materials refer to their shaders.
public sealed partial class ShaderManager
{
    // Characters. "Combine" ones serve a mesh that was merged from parts with two textures.
    public const string ShaderCharacter = "Kaldrun/Character";
    /// <summary>
    /// The cheap partner of the plain, PBR and BRDF shaders, so the name alone doesn't tell which
    /// of the three a material had. IsLowerShader accepts this name only.
    /// </summary>
    public const string ShaderCharacterLow = "Kaldrun/CharacterLow";
    public const string ShaderCharacterCombine = "Kaldrun/CharacterCombine";
    /// <summary>
    /// The same for the three merged-mesh shaders. CharacterMaterials counts it as low, while
    /// IsLowerShader does not.
    /// </summary>
    public const string ShaderCharacterCombineLow = "Kaldrun/CharacterCombineLow";
    public const string ShaderCharacterCombineShow = "Kaldrun/CharacterCombineShow";
    public const string ShaderCharacterShow = "Kaldrun/CharacterShow";
    public const string ShaderCharacterLowShow = "Kaldrun/CharacterLowShow";
    /// <summary>
    /// The words stand in another order in the value than in the constant's name. Low shaders for
    /// show are not low to CharacterMaterials, which compares whole names.
    /// </summary>
    public const string ShaderCharacterLowTransparentShow = "Kaldrun/CharacterLowShowTransparent";
    /// <summary>
    /// Not set on any material by ShadowMap: its camera draws the casters with this shader in place
    /// of their own.
    /// </summary>
    public const string ShaderCharacterShadowCast = "Kaldrun/CharacterShadowCast";
    /// <summary>
    /// Neither this nor the other transparent character shaders have a pair in CharacterMaterials,
    /// so a change of quality leaves them in place.
    /// </summary>
    public const string ShaderCharacterTransparent = "Kaldrun/CharacterTransparent";
    public const string ShaderCharacterCombineTransparent = "Kaldrun/CharacterCombineTransparent";
    public const string ShaderCharacterPBR = "Kaldrun/CharacterPBR";
    public const string ShaderCharacterPBRCombine = "Kaldrun/CharacterPBRCombine";
    public const string ShaderCharacterPBRCombineShow = "Kaldrun/CharacterPBRCombineShow";
    public const string ShaderCharacterPBRShow = "Kaldrun/CharacterPBRShow";
    /// <summary>
    /// The spelling of the path is part of the name and has to stay. Lower copies "sam_diffuse" to
    /// the main texture before it replaces this shader.
    /// </summary>
    public const string ShaderCharacterBRDF = "KPX/Charactors/Char-BRDF";
    public const string ShaderCharacterBRDFLocal = "KPX/Charactors/Char-BRDF-Local";
    /// <summary>
    /// Has a second texture to carry over as well: Lower copies "sam_diffuse2" to "_MainTex2".
    /// </summary>
    public const string ShaderCharacterBRDFCombine = "KPX/Charactors/Char-BRDF-Combine";
    public const string ShaderCharacterBRDFCombineLocal = "KPX/Charactors/Char-BRDF-Combine-Local";
    public const string ShaderCharacterBRDFCombineTransparent = "KPX/Charactors/Char-BRDF-CombineTransparent";

    // Terrain.
    public const string ShaderTerrain3 = "Kaldrun/Terrain3";
    public const string ShaderTerrain2 = "Kaldrun/Terrain2";
    public const string ShaderShadowTerrain = "Kaldrun/ShadowTerrain";
    public const string ShaderPBRTerrain = "Kaldrun/PBRTerrain";
    public const string ShaderBumpedSpecularTerrain = "Kaldrun/BumpedSpecularTerrain";
    public const string ShaderSpecularSimulateTerrain = "Kaldrun/SpecularSimulateTerrain";
    public const string ShaderTerrainFour = "Engine/TerrainFour";

    // Scenery.
    public const string ShaderShadowDiffuse = "Kaldrun/ShadowDiffuse";
    public const string ShaderShadowTransparent = "Kaldrun/ShadowTransparent";
    public const string ShaderShadowCutout = "Kaldrun/ShadowCutout";
    public const string ShaderDiffuse = "Kaldrun/Diffuse";
    public const string ShaderCutout = "Kaldrun/Cutout";
    public const string ShaderEmissive = "Kaldrun/Emissive";
    public const string ShaderEmissiveCutout = "Kaldrun/EmissiveCutout";
    public const string ShaderTransparent = "Kaldrun/Transparent";
    public const string ShaderUnlitTransparent = "Kaldrun/UnlitTransparent";
    public const string ShaderTree = "Kaldrun/Tree";
    public const string ShaderPBR = "Kaldrun/PBR";
    public const string ShaderPBRCutout = "Kaldrun/PBRCutout";
    public const string ShaderPBRTree = "Kaldrun/PBRTree";
    public const string ShaderBumpedSpecular = "Kaldrun/BumpedSpecular";
    public const string ShaderBumpedSpecularCutout = "Kaldrun/BumpedSpecularCutout";
    public const string ShaderBumpedSpecularTree = "Kaldrun/BumpedSpecularTree";
    public const string ShaderBumpedSpecularTransparent = "Kaldrun/BumpedSpecularTransparent";
    public const string ShaderSpecularSimulate = "Kaldrun/SpecularSimulate";
    public const string ShaderBumpedSpecularCutoutFlapDock = "Kaldrun/BumpedSpecularCutoutFlapDock";
    public const string ShaderFlapDock = "KPX/Scene/FlapDock";

    // UI.
    public const string ShaderUIImageGray = "Kaldrun/UIImageGray";
    public const string ShaderUIImageRT = "Kaldrun/UIImageRT";
    public const string ShaderUIParticlesAdditive = "Kaldrun/UIParticlesAdditive";
    public const string ShaderUIParticlesAlphaBlend = "Kaldrun/UIParticlesAlphaBlend";
    /// <summary>
    /// GetMaterialUIFocusMask makes one material of it and hands out the same one from then on.
    /// While the shader can't be found it returns null and looks again at the next call.
    /// </summary>
    public const string ShaderUIFocusMask = "Kaldrun/UIFocusMask";
    /// <summary>
    /// The values of this pair don't say "UI"; those of the effects below differ from them only by
    /// "Default" at the end, so they are easily confused.
    /// </summary>
    public const string ShaderUIXuLieAdditive = "Kaldrun/XuLieAdd";
    public const string ShaderUIXuLieAlphaBlend = "Kaldrun/XuLieAlpha";

    // Effects whose texture holds a sequence of frames.
    public const string ShaderXuLieAdditive = "Kaldrun/XuLieAddDefault";
    public const string ShaderXuLieAlphaBlend = "Kaldrun/XuLieAlphaDefault";

    // The engine's own.
    public const string ShaderUnlitTexture = "Engine/UnlitTexture";
    public const string ShaderUnlitColor = "Engine/UnlitColor";
    public const string ShaderMobileDiffuse = "Engine/SimpleDiffuse";
    public const string ShaderLegacyDiffuse = "Engine/Diffuse";
    public const string ShaderLegacyTransparent = "Engine/Transparent";
    public const string ShaderLegacyCutout = "Engine/Cutout";
    public const string ShaderSoftCutout = "Engine/SoftCutout";
    /// <summary>
    /// WaterHack asks the engine for it directly and not through FindShader, so a missing shader
    /// leaves the water as it is, without a log line from there.
    /// </summary>
    public const string ShaderWaterOneSided = "Engine/WaterOneSided";
    public const string ShaderImageEffectGray = "Engine/ScreenGray";
    public const string ShaderImageEffectBloom = "Engine/ScreenBloom";
    public const string ShaderImageEffectRadialBlur = "Engine/ScreenRadialBlur";
    public const string ParticlesAdditive = "Engine/ParticleAdd";
    public const string ParticlesAlphaBlended = "Engine/ParticleBlend";
}
