using System.Numerics;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>A file of GLSL each.</summary>
internal enum ShaderProgram
{
    Character,
    Caster,
    Ground,
    Scenery,
    Unlit,
    Water,
    Ui,
    Screen,
    Sky,
}

/// <summary>How a thing is laid over what is there. It is also what replacement shaders choose by.</summary>
internal enum ShaderKind
{
    Solid,
    Cutout,
    Transparent,

    /// <summary>Only brightens.</summary>
    Added,

    /// <summary>Colours that alpha is already multiplied into.</summary>
    Multiplied,

    /// <summary>Replaces the picture: screen effects.</summary>
    Screen,
}

/// <summary>What a variant of a program can do. Each name, in capitals, is defined for the GLSL.</summary>
[Flags]
internal enum ShaderFeatures : ulong
{
    None = 0,

    // Of the mesh, the level or the material's values.
    Skinned = 1 << 0,
    Fog = 1 << 1,
    Brightness = 1 << 2,
    Rain = 1 << 3,
    ProjectedShadow = 1 << 4,
    Dissolve = 1 << 5,
    NormalMap = 1 << 6,
    Gloss = 1 << 7,
    Textured = 1 << 8,

    // Of the shader.
    Cutout = 1 << 9,
    FacesBothWays = 1 << 10,
    TwoSets = 1 << 11,
    OwnLights = 1 << 12,
    FriendlyLight = 1 << 13,
    Silhouette = 1 << 14,
    DepthFirst = 1 << 15,
    Emissive = 1 << 16,
    Specular = 1 << 17,
    Sway = 1 << 18,
    Flap = 1 << 19,
    ThreeLayers = 1 << 20,
    FourLayers = 1 << 21,
    Unlit = 1 << 22,
    Particle = 1 << 23,
    Frames = 1 << 24,
    Mask = 1 << 25,
    Gray = 1 << 26,
    Multiplied = 1 << 27,
    FocusHole = 1 << 28,
    Bloom = 1 << 29,
    Blur = 1 << 30,

    /// <summary>Covers what is behind it, whatever alpha its picture holds: nothing shines through a portrait.</summary>
    Opaque = 1u << 31,

    /// <summary>Holes get soft edges out of the samples of a pixel.</summary>
    SmoothEdges = 1UL << 32,

    /// <summary>A skinned mesh that the processor has already bent.</summary>
    Posed = 1UL << 33,
}

/// <summary>Every shader name with the program behind it. All names are built in, since quality levels swap and compare them.</summary>
internal static class ShaderTable
{
    private static readonly string[] s_plainFigure = ["_MainTex", "_Bump", "_RefMap"];
    private static readonly string[] s_fineFigure = ["_MainTex", "_Normal", "_SpecRefSmoothnessEmissive"];
    private static readonly string[] s_sampledFigure = ["sam_diffuse", "sam_normal", "sam_control"];
    private static readonly string[] s_lowFigure = ["_MainTex"];
    private static readonly string[] s_one = ["_MainTex"];
    private static readonly string[] s_splats = ["_Control", "_Splat0", "_Splat1", "_Splat2", "_Splat3"];

    private static readonly Dictionary<string, Shader> s_shaders = Build();

    public static Dictionary<int, Vector4> Defaults { get; } = new()
    {
        [ShaderProperty.Id("_Color")] = Vector4.One,
        [ShaderProperty.Id("_CC_LAPE")] = Vector4.One,
        [ShaderProperty.Id("_CC_NMRB")] = Vector4.UnitX,
        [ShaderProperty.Id("metallic_color")] = Vector4.One,
        [ShaderProperty.Id("_TransColor")] = new(0.35f, 0.6f, 0.8f, 0.55f),
        [ShaderProperty.Id("_Light1Color")] = Vector4.One,
        [ShaderProperty.Id("_Intensity1")] = Vector4.UnitX,
        [ShaderProperty.Id("_Light1Direction")] = new(-0.5f, 0.7f, -0.5f, 0),
        [ShaderProperty.Id("_Light2Color")] = Vector4.One,
        [ShaderProperty.Id("_Intensity2")] = Vector4.UnitX,
        [ShaderProperty.Id("_Light2Direction")] = new(0.7f, 0.3f, 0.6f, 0),
        [ShaderProperty.Id("_ShadowStrength")] = new(0.4f, 0, 0, 0),
        [ShaderProperty.Id("_ShadowColor")] = Vector4.UnitW,
        [ShaderProperty.Id("_SplatSize")] = new(0.25f, 0.25f, 0.25f, 0.25f),
        [ShaderProperty.Id("_Mask")] = new(-1, -1, 1, 1),
        [ShaderProperty.Id("_Columns")] = new(4, 0, 0, 0),
        [ShaderProperty.Id("_Rows")] = new(4, 0, 0, 0),
        [ShaderProperty.Id("_Speed")] = new(16, 0, 0, 0),
        [ShaderProperty.Id("_Silder")] = new(2000, 0, 0, 0),
        [ShaderProperty.Id("_BlurRadius")] = new(150, 0, 0, 0),
        [ShaderProperty.Id("_Brightness")] = new(0.5f, 0.5f, 0.5f, 1),
        [ShaderProperty.Id("SmoothnessRate")] = Vector4.UnitX,
    };

    public static IEnumerable<Shader> All => s_shaders.Values;

    public static Shader? Find(string name) => s_shaders.GetValueOrDefault(name);

    public static IEnumerable<string> PropertiesOf(ShaderProgram program, ShaderFeatures features) => program switch
    {
        ShaderProgram.Character when features.HasFlag(OwnLights) =>
            ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_Light1Color", "_Intensity1", "_Light1Direction", "_Light2Color", "_Intensity2", "_Light2Direction"],
        ShaderProgram.Character when features.HasFlag(Silhouette) =>
            ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_CC_LAPE", "_CC_NMRB", "metallic_color", "_TransColor"],
        ShaderProgram.Character => ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_CC_LAPE", "_CC_NMRB", "metallic_color"],
        ShaderProgram.Ground => ["_Color", "_SplatSize", .. Receiver(features)],
        ShaderProgram.Scenery => ["_Color", .. Receiver(features)],
        ShaderProgram.Unlit when features.HasFlag(Frames) => ["_Color", "_Columns", "_Rows", "_Speed", .. features.HasFlag(Mask) ? ["_Mask"] : Array.Empty<string>()],
        ShaderProgram.Unlit when features.HasFlag(Mask) => ["_Color", "_Mask"],
        ShaderProgram.Ui when features.HasFlag(FocusHole) => ["_Color", "_Center", "_Silder", "_BlurRadius"],
        ShaderProgram.Screen when features.HasFlag(Blur) => ["_Center", "_BlurWidth", "_BlurStrength"],
        ShaderProgram.Caster or ShaderProgram.Screen or ShaderProgram.Sky => [],
        _ => ["_Color"],
    };

    private static string[] Receiver(ShaderFeatures features) =>
        features.HasFlag(ProjectedShadow) ? ["_Shadow", "_ShadowFade", "_ShadowStrength", "_ShadowColor"] : [];

    private static Dictionary<string, Shader> Build()
    {
        var table = new Dictionary<string, Shader>();

        // Figures. "Combine" ones carry two texture sets in one mesh.
        Add("Character", ShaderProgram.Character, ShaderKind.Solid, None, s_plainFigure);
        Add("CharacterPBR", ShaderProgram.Character, ShaderKind.Solid, None, s_fineFigure);
        Add("KPX/Charactors/Char-BRDF", ShaderProgram.Character, ShaderKind.Solid, None, s_sampledFigure);
        Add("CharacterLow", ShaderProgram.Character, ShaderKind.Solid, OwnLights, s_lowFigure);
        Add("CharacterCombine", ShaderProgram.Character, ShaderKind.Solid, TwoSets, s_plainFigure);
        Add("CharacterPBRCombine", ShaderProgram.Character, ShaderKind.Solid, TwoSets, s_fineFigure);
        Add("KPX/Charactors/Char-BRDF-Combine", ShaderProgram.Character, ShaderKind.Solid, TwoSets, s_sampledFigure);
        Add("CharacterCombineLow", ShaderProgram.Character, ShaderKind.Solid, TwoSets | OwnLights, s_lowFigure);
        Add("CharacterShow", ShaderProgram.Character, ShaderKind.Solid, FriendlyLight, s_plainFigure);
        Add("CharacterLowShow", ShaderProgram.Character, ShaderKind.Solid, FriendlyLight, s_lowFigure);
        Add("CharacterPBRShow", ShaderProgram.Character, ShaderKind.Solid, FriendlyLight, s_fineFigure);
        Add("CharacterCombineShow", ShaderProgram.Character, ShaderKind.Solid, FriendlyLight | TwoSets, s_plainFigure);
        Add("CharacterPBRCombineShow", ShaderProgram.Character, ShaderKind.Solid, FriendlyLight | TwoSets, s_fineFigure);

        // Drawn last among solid things, when all scenery that may hide the figure is there.
        Add("KPX/Charactors/Char-BRDF-Local", ShaderProgram.Character, ShaderKind.Solid, Silhouette, s_sampledFigure, queue: 2450);
        Add("KPX/Charactors/Char-BRDF-Combine-Local", ShaderProgram.Character, ShaderKind.Solid, Silhouette | TwoSets, s_sampledFigure, queue: 2450);
        Add("CharacterTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthFirst, s_plainFigure);
        Add("CharacterCombineTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthFirst | TwoSets, s_plainFigure);
        Add("CharacterLowShowTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthFirst | FriendlyLight, s_lowFigure);
        Add("KPX/Charactors/Char-BRDF-CombineTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthFirst | TwoSets, s_sampledFigure);
        Add("CharacterShadowCast", ShaderProgram.Caster, ShaderKind.Solid, None, s_one);

        Add("Diffuse", ShaderProgram.Scenery, ShaderKind.Solid, None, s_one);
        Add("ShadowDiffuse", ShaderProgram.Scenery, ShaderKind.Solid, ProjectedShadow, s_one);
        Add("Emissive", ShaderProgram.Scenery, ShaderKind.Solid, Emissive, s_one);
        Add("PBR", ShaderProgram.Scenery, ShaderKind.Solid, Specular | ProjectedShadow, s_one);
        Add("BumpedSpecular", ShaderProgram.Scenery, ShaderKind.Solid, Specular | Emissive | ProjectedShadow, s_one);
        Add("SpecularSimulate", ShaderProgram.Scenery, ShaderKind.Solid, Specular | Emissive | ProjectedShadow, s_one);
        Add("Engine/Diffuse", ShaderProgram.Scenery, ShaderKind.Solid, None, s_one);
        Add("Engine/SimpleDiffuse", ShaderProgram.Scenery, ShaderKind.Solid, None, s_one);

        // Ground comes after the houses that hide most of it: within a queue, shaders are drawn in the order of this table.
        Add("Terrain2", ShaderProgram.Ground, ShaderKind.Solid, None, s_splats[..3]);
        Add("Terrain3", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers, s_splats[..4]);
        Add("ShadowTerrain", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers | FourLayers | ProjectedShadow, s_splats);
        Add("PBRTerrain", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers | FourLayers | ProjectedShadow | Specular, s_splats);
        Add("BumpedSpecularTerrain", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers | ProjectedShadow | Specular, s_splats[..4]);
        Add("SpecularSimulateTerrain", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers | ProjectedShadow | Specular, s_splats[..4]);
        Add("Engine/TerrainFour", ShaderProgram.Ground, ShaderKind.Solid, ThreeLayers | FourLayers, s_splats);

        Add("Cutout", ShaderProgram.Scenery, ShaderKind.Cutout, None, s_one);
        Add("ShadowCutout", ShaderProgram.Scenery, ShaderKind.Cutout, ProjectedShadow, s_one);
        Add("EmissiveCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Emissive, s_one);
        Add("PBRCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Specular | ProjectedShadow, s_one);
        Add("BumpedSpecularCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Specular | Emissive | ProjectedShadow, s_one);
        Add("Tree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_one);
        Add("PBRTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_one);
        Add("BumpedSpecularTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_one);
        Add("RealLightTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_one);
        Add("BumpedSpecularCutoutFlapDock", ShaderProgram.Scenery, ShaderKind.Cutout, Flap | ProjectedShadow, s_one);
        Add("KPX/Scene/FlapDock", ShaderProgram.Scenery, ShaderKind.Cutout, Flap, s_one);
        Add("Engine/Cutout", ShaderProgram.Scenery, ShaderKind.Cutout, None, s_one);

        Add("Transparent", ShaderProgram.Scenery, ShaderKind.Transparent, None, s_one);
        Add("ShadowTransparent", ShaderProgram.Scenery, ShaderKind.Transparent, ProjectedShadow, s_one);
        Add("BumpedSpecularTransparent", ShaderProgram.Scenery, ShaderKind.Transparent, Specular, s_one);
        Add("Engine/Transparent", ShaderProgram.Scenery, ShaderKind.Transparent, None, s_one);

        Add("UnlitTransparent", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_one);
        Add("Engine/UnlitTexture", ShaderProgram.Unlit, ShaderKind.Solid, Unlit, s_one);
        Add("Engine/UnlitColor", ShaderProgram.Unlit, ShaderKind.Solid, Unlit, s_one);
        Add("Engine/SoftCutout", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_one);
        Add("Engine/Sprite", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_one);

        Add("Water", ShaderProgram.Water, ShaderKind.Transparent, FacesBothWays, s_one);
        Add("Engine/WaterOneSided", ShaderProgram.Water, ShaderKind.Transparent, None, s_one);

        Add("Engine/ParticleAdd", ShaderProgram.Unlit, ShaderKind.Added, Unlit | Particle, s_one);
        Add("Engine/ParticleBlend", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle, s_one);
        Add("UIParticlesAdditive", ShaderProgram.Unlit, ShaderKind.Added, Unlit | Particle | Mask, s_one);
        Add("UIParticlesAlphaBlend", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Mask, s_one);
        Add("XuLieAddDefault", ShaderProgram.Unlit, ShaderKind.Added, Unlit | Particle | Frames, s_one);
        Add("XuLieAlphaDefault", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Frames, s_one);
        Add("XuLieAdd", ShaderProgram.Unlit, ShaderKind.Added, Unlit | Particle | Frames | Mask, s_one);
        Add("XuLieAlpha", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Frames | Mask, s_one);

        Add("Engine/Ui", ShaderProgram.Ui, ShaderKind.Transparent, Unlit, s_one);
        Add("UIImageGray", ShaderProgram.Ui, ShaderKind.Transparent, Unlit | Gray, s_one);
        Add("UIImageAdditive", ShaderProgram.Ui, ShaderKind.Added, Unlit, s_one);
        Add("UIImageRT", ShaderProgram.Ui, ShaderKind.Multiplied, Unlit | Multiplied, s_one);
        Add("UIFocusMask", ShaderProgram.Ui, ShaderKind.Transparent, Unlit | FocusHole, s_one);

        Add("Engine/ScreenCopy", ShaderProgram.Screen, ShaderKind.Screen, Unlit, s_one);
        Add("Engine/ScreenGray", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Gray, s_one);
        Add("Engine/ScreenBloom", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Bloom, s_one);
        Add("Engine/ScreenRadialBlur", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Blur, s_one);
        Add("Engine/Sky", ShaderProgram.Sky, ShaderKind.Screen, Unlit, s_one);
        return table;

        void Add(string name, ShaderProgram program, ShaderKind kind, ShaderFeatures features, string[] textures, int queue = -1)
        {
            if (!name.Contains('/'))
                name = "Kaldrun/" + name;
            if (kind == ShaderKind.Solid)
                features |= Opaque;
            if (kind == ShaderKind.Cutout)
                features |= Cutout | FacesBothWays;
            if (features.HasFlag(TwoSets))
                textures = [.. textures, .. textures.Select(p => p + "2")];
            var shader = new Shader(name, program, kind, features, textures);
            if (queue >= 0)
                shader.RenderQueue = queue;
            table.Add(name, shader);
        }
    }
}
