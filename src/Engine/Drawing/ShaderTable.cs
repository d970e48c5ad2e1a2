/*
 * Maps each shader name to a program, a blend kind, a set of feature bits and the names of its
 * textures. The table is built once, when ShaderTable is first used, and Add completes each row:
 * it prefixes the name, derives features from the kind and doubles the textures of two-set
 * shaders. Find and All read the finished table. A row's features are only the starting point,
 * since ShaderVariants.Choose drops or adds bits for each draw call. PropertiesOf tells from a
 * program and its features which values it takes.
 */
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
    Crowd,
}

/// <summary>The blend state. It is also what replacement shaders choose by.</summary>
internal enum ShaderKind
{
    Opaque,
    Cutout,
    Transparent,

    /// <summary>Only brightens.</summary>
    Additive,

    /// <summary>Colours that alpha is already multiplied into.</summary>
    Premultiplied,

    /// <summary>Replaces the image: screen effects.</summary>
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
    /// <summary>
    /// Compiled in only when the material has it. Choose drops the shader's own bit, even the one
    /// that Add gives to every cut-out.
    /// </summary>
    DoubleSided = 1 << 10,
    TwoSets = 1 << 11,
    OwnLights = 1 << 12,
    PortraitLight = 1 << 13,
    /// <summary>
    /// Reaches the GLSL only for a draw call that is itself a silhouette, and then only skinning
    /// and TwoSets come along.
    /// </summary>
    Silhouette = 1 << 14,
    DepthPrepass = 1 << 15,
    Emissive = 1 << 16,
    Specular = 1 << 17,
    Sway = 1 << 18,
    Flap = 1 << 19,
    ThreeLayers = 1 << 20,
    /// <summary>
    /// The table sets this only together with ThreeLayers, so a test for ThreeLayers is true for
    /// four layers too.
    /// </summary>
    FourLayers = 1 << 21,
    Unlit = 1 << 22,
    Particle = 1 << 23,
    Flipbook = 1 << 24,
    Mask = 1 << 25,
    Gray = 1 << 26,
    Premultiplied = 1 << 27,
    FocusHole = 1 << 28,
    Bloom = 1 << 29,
    /// <summary>
    /// The last bit that a plain int literal can give: 1 &lt;&lt; 31 is negative and doesn't
    /// convert to the ulong of this enum, hence the 1u that follows.
    /// </summary>
    Blur = 1 << 30,

    /// <summary>Writes an alpha of 1, whatever its texture holds: nothing shines through a portrait.</summary>
    Opaque = 1u << 31,

    /// <summary>Cut-outs get smooth edges from the samples of a pixel.</summary>
    AlphaToCoverage = 1UL << 32,

    /// <summary>A skinned mesh that the CPU has already skinned.</summary>
    PreSkinned = 1UL << 33,
    /// <summary>
    /// The shift count of an int is taken modulo 32, so 1 &lt;&lt; 34 would be 4, the bit of
    /// Brightness. From bit 32 on, the literal has to be a ulong.
    /// </summary>
    LightMap = 1UL << 34,

    /// <summary>Characters only: the other programs always read vertex colours.</summary>
    VertexColor = 1UL << 35,
    EmissionMap = 1UL << 36,
    Additive = 1UL << 37,
}

/// <summary>Every shader name with the program behind it. All names are built in, since quality levels swap and compare them.</summary>
internal static class ShaderTable
{
    /// <summary>
    /// The order matters: ShaderVariants takes index 1 as the normal map and index 2 as the gloss
    /// map of a character, and skips both when there are fewer than three names.
    /// </summary>
    private static readonly string[] s_characterTextures = ["_MainTex", "_Bump", "_RefMap"];
    private static readonly string[] s_pbrTextures = ["_MainTex", "_Normal", "_SpecRefSmoothnessEmissive"];
    private static readonly string[] s_brdfTextures = ["sam_diffuse", "sam_normal", "sam_control"];
    private static readonly string[] s_mainOnly = ["_MainTex"];
    /// <summary>
    /// The control texture comes first, so a slice of n + 1 names serves n layers: [..3] gives
    /// _Control, _Splat0 and _Splat1.
    /// </summary>
    private static readonly string[] s_splats = ["_Control", "_Splat0", "_Splat1", "_Splat2", "_Splat3"];

    /// <summary>
    /// Static initialisers run from top to bottom, so this line has to stay below the arrays. Above
    /// them, Build would find them null.
    /// </summary>
    private static readonly Dictionary<string, Shader> s_shaders = Build();

    /// <summary>
    /// Values by property number. A single number sits in X with zeros behind it, as the 0.5 of
    /// _Cutoff does, and _ShadowColor is black with an alpha of 1. The indexer overwrites, so a
    /// name entered twice keeps its last value without an error.
    /// </summary>
    public static Dictionary<int, Vector4> Defaults { get; } = new()
    {
        [ShaderProperty.Id("_Color")] = Vector4.One,
        [ShaderProperty.Id("_Cutoff")] = new(0.5f, 0, 0, 0),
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
        [ShaderProperty.Id("_Threshold")] = new(0.55f, 0, 0, 0),
        [ShaderProperty.Id("_Intensity")] = new(0.8f, 0, 0, 0),
        [ShaderProperty.Id("_BlurSize")] = new(0.75f, 0, 0, 0),
        [ShaderProperty.Id("_Brightness")] = new(0.5f, 0.5f, 0.5f, 1),
        [ShaderProperty.Id("SmoothnessRate")] = Vector4.UnitX,
    };

    public static IEnumerable<Shader> All => s_shaders.Values;

    /// <summary>
    /// Takes the full name. Find("Tree") gives null, because Add stored that row under its prefixed
    /// name, while "Engine/Cutout" is found as written. An unknown name gives null, too.
    /// </summary>
    public static Shader? Find(string name) => s_shaders.GetValueOrDefault(name);

    /// <summary>
    /// The first arm that fits wins, so arms with a condition stand before the plain one of their
    /// program. A masked flipbook meets the Flipbook arm first and gets _Mask appended there:
    /// _Color, _Columns, _Rows, _Speed, _Mask. Programs without an arm of their own, such as Water,
    /// and a Ui without FocusHole end in the last one and get just _Color.
    /// </summary>
    public static IEnumerable<string> PropertiesOf(ShaderProgram program, ShaderFeatures features) => program switch
    {
        ShaderProgram.Character when features.HasFlag(OwnLights) =>
            ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_Light1Color", "_Intensity1", "_Light1Direction", "_Light2Color",
                "_Intensity2", "_Light2Direction"],
        ShaderProgram.Character when features.HasFlag(Silhouette) =>
            ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_CC_LAPE", "_CC_NMRB", "metallic_color", "_TransColor"],
        ShaderProgram.Character => ["_Color", "_HighLight", "_Dissolve", "_DissolveTex", "_CC_LAPE", "_CC_NMRB", "metallic_color"],
        ShaderProgram.Ground => ["_Color", "_SplatSize", .. Receiver(features)],
        ShaderProgram.Scenery => ["_Color", .. Receiver(features)],
        ShaderProgram.Unlit when features.HasFlag(Flipbook) =>
            ["_Color", "_Columns", "_Rows", "_Speed", .. features.HasFlag(Mask) ? ["_Mask"] : Array.Empty<string>()],
        ShaderProgram.Unlit when features.HasFlag(Mask) => ["_Color", "_Mask"],
        ShaderProgram.Ui when features.HasFlag(FocusHole) => ["_Color", "_Center", "_Silder", "_BlurRadius"],
        ShaderProgram.Screen when features.HasFlag(Blur) => ["_Center", "_BlurWidth", "_BlurStrength"],
        ShaderProgram.Screen when features.HasFlag(Bloom) => ["_Threshold", "_Intensity", "_BlurSize"],
        ShaderProgram.Caster or ShaderProgram.Screen or ShaderProgram.Sky => [],
        _ => ["_Color"],
    };

    /// <summary>
    /// Only shaders that receive the projected shadow list its four names: ShadowDiffuse has five
    /// properties with _Color, Diffuse has one.
    /// </summary>
    private static string[] Receiver(ShaderFeatures features) =>
        features.HasFlag(ProjectedShadow) ? ["_Shadow", "_ShadowFade", "_ShadowStrength", "_ShadowColor"] : [];

    private static Dictionary<string, Shader> Build()
    {
        var table = new Dictionary<string, Shader>();

        // Characters. "Combine" ones carry two texture sets in one mesh.
        Add("Character", ShaderProgram.Character, ShaderKind.Opaque, None, s_characterTextures);
        Add("CharacterPBR", ShaderProgram.Character, ShaderKind.Opaque, None, s_pbrTextures);
        Add("KPX/Charactors/Char-BRDF", ShaderProgram.Character, ShaderKind.Opaque, None, s_brdfTextures);
        Add("CharacterLow", ShaderProgram.Character, ShaderKind.Opaque, OwnLights, s_mainOnly);
        Add("CharacterCombine", ShaderProgram.Character, ShaderKind.Opaque, TwoSets, s_characterTextures);
        Add("CharacterPBRCombine", ShaderProgram.Character, ShaderKind.Opaque, TwoSets, s_pbrTextures);
        Add("KPX/Charactors/Char-BRDF-Combine", ShaderProgram.Character, ShaderKind.Opaque, TwoSets, s_brdfTextures);
        // Two sets of one texture make two names, _MainTex and _MainTex2. That is still fewer than
        // three, so no normal or gloss map is looked for.
        Add("CharacterCombineLow", ShaderProgram.Character, ShaderKind.Opaque, TwoSets | OwnLights, s_mainOnly);
        // PortraitLight also keeps rain off: ForCharacter leaves out the level's Rain for these.
        Add("CharacterShow", ShaderProgram.Character, ShaderKind.Opaque, PortraitLight, s_characterTextures);
        Add("CharacterLowShow", ShaderProgram.Character, ShaderKind.Opaque, PortraitLight, s_mainOnly);
        Add("CharacterPBRShow", ShaderProgram.Character, ShaderKind.Opaque, PortraitLight, s_pbrTextures);
        Add("CharacterCombineShow", ShaderProgram.Character, ShaderKind.Opaque, PortraitLight | TwoSets, s_characterTextures);
        Add("CharacterPBRCombineShow", ShaderProgram.Character, ShaderKind.Opaque, PortraitLight | TwoSets, s_pbrTextures);

        // The local player: where scenery hides him, his silhouette shows.
        Add("KPX/Charactors/Char-BRDF-Local", ShaderProgram.Character, ShaderKind.Opaque, Silhouette, s_brdfTextures);
        Add("KPX/Charactors/Char-BRDF-Combine-Local", ShaderProgram.Character, ShaderKind.Opaque, Silhouette | TwoSets, s_brdfTextures);
        Add("CharacterTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthPrepass, s_characterTextures);
        Add("CharacterCombineTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthPrepass | TwoSets, s_characterTextures);
        Add("CharacterLowShowTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthPrepass | PortraitLight, s_mainOnly);
        Add("KPX/Charactors/Char-BRDF-CombineTransparent", ShaderProgram.Character, ShaderKind.Transparent, DepthPrepass | TwoSets,
            s_brdfTextures);
        // Caster has no arm in Choose, so it gets no texture, fog or light features, and
        // PropertiesOf lists nothing for it. Only skinning and the material's Cutout can join its
        // Opaque bit.
        Add("CharacterShadowCast", ShaderProgram.Caster, ShaderKind.Opaque, None, s_mainOnly);

        Add("Diffuse", ShaderProgram.Scenery, ShaderKind.Opaque, None, s_mainOnly);
        Add("ShadowDiffuse", ShaderProgram.Scenery, ShaderKind.Opaque, ProjectedShadow, s_mainOnly);
        Add("Emissive", ShaderProgram.Scenery, ShaderKind.Opaque, Emissive, s_mainOnly);
        Add("PBR", ShaderProgram.Scenery, ShaderKind.Opaque, Specular | ProjectedShadow, s_mainOnly);
        Add("BumpedSpecular", ShaderProgram.Scenery, ShaderKind.Opaque, Specular | Emissive | ProjectedShadow, s_mainOnly);
        Add("SpecularSimulate", ShaderProgram.Scenery, ShaderKind.Opaque, Specular | Emissive | ProjectedShadow, s_mainOnly);
        Add("Engine/Diffuse", ShaderProgram.Scenery, ShaderKind.Opaque, None, s_mainOnly);
        Add("Engine/SimpleDiffuse", ShaderProgram.Scenery, ShaderKind.Opaque, None, s_mainOnly);

        // Ground comes after the houses that hide most of it: within a queue, shaders are drawn in the order of this table.
        Add("Terrain2", ShaderProgram.Ground, ShaderKind.Opaque, None, s_splats[..3]);
        Add("Terrain3", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers, s_splats[..4]);
        Add("ShadowTerrain", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers | FourLayers | ProjectedShadow, s_splats);
        Add("PBRTerrain", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers | FourLayers | ProjectedShadow | Specular, s_splats);
        Add("BumpedSpecularTerrain", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers | ProjectedShadow | Specular, s_splats[..4]);
        Add("SpecularSimulateTerrain", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers | ProjectedShadow | Specular, s_splats[..4]);
        Add("Engine/TerrainFour", ShaderProgram.Ground, ShaderKind.Opaque, ThreeLayers | FourLayers, s_splats);

        // The kind brings Cutout and DoubleSided through Add. In Choose, Cutout also lets the
        // level's AlphaToCoverage through.
        Add("Cutout", ShaderProgram.Scenery, ShaderKind.Cutout, None, s_mainOnly);
        Add("ShadowCutout", ShaderProgram.Scenery, ShaderKind.Cutout, ProjectedShadow, s_mainOnly);
        Add("EmissiveCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Emissive, s_mainOnly);
        Add("PBRCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Specular | ProjectedShadow, s_mainOnly);
        Add("BumpedSpecularCutout", ShaderProgram.Scenery, ShaderKind.Cutout, Specular | Emissive | ProjectedShadow, s_mainOnly);
        // The four tree rows differ only by name and position: Specular is left out even where the
        // name speaks of it.
        Add("Tree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_mainOnly);
        Add("PBRTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_mainOnly);
        Add("BumpedSpecularTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_mainOnly);
        Add("RealLightTree", ShaderProgram.Scenery, ShaderKind.Cutout, Sway, s_mainOnly);
        Add("BumpedSpecularCutoutFlapDock", ShaderProgram.Scenery, ShaderKind.Cutout, Flap | ProjectedShadow, s_mainOnly);
        Add("KPX/Scene/FlapDock", ShaderProgram.Scenery, ShaderKind.Cutout, Flap, s_mainOnly);
        Add("Engine/Cutout", ShaderProgram.Scenery, ShaderKind.Cutout, None, s_mainOnly);

        Add("Transparent", ShaderProgram.Scenery, ShaderKind.Transparent, None, s_mainOnly);
        Add("ShadowTransparent", ShaderProgram.Scenery, ShaderKind.Transparent, ProjectedShadow, s_mainOnly);
        Add("BumpedSpecularTransparent", ShaderProgram.Scenery, ShaderKind.Transparent, Specular, s_mainOnly);
        Add("Engine/Transparent", ShaderProgram.Scenery, ShaderKind.Transparent, None, s_mainOnly);

        Add("UnlitTransparent", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_mainOnly);
        Add("Engine/UnlitTexture", ShaderProgram.Unlit, ShaderKind.Opaque, Unlit, s_mainOnly);
        Add("Engine/UnlitColor", ShaderProgram.Unlit, ShaderKind.Opaque, Unlit, s_mainOnly);
        // Despite its name this one blends: its kind is Transparent, so Add gives it no Cutout.
        Add("Engine/SoftCutout", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_mainOnly);
        Add("Engine/Sprite", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit, s_mainOnly);

        Add("Water", ShaderProgram.Water, ShaderKind.Transparent, DoubleSided, s_mainOnly);
        Add("Engine/WaterOneSided", ShaderProgram.Water, ShaderKind.Transparent, None, s_mainOnly);
        Add("Engine/DeepWater", ShaderProgram.Water, ShaderKind.Opaque, None, s_mainOnly);

        // Particle stands here for the shader, but Choose compiles it in only when the draw call
        // is of particles. The same shader on a plain mesh goes without.
        Add("Engine/ParticleAdd", ShaderProgram.Unlit, ShaderKind.Additive, Unlit | Particle, s_mainOnly);
        Add("Engine/ParticleBlend", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle, s_mainOnly);
        Add("UIParticlesAdditive", ShaderProgram.Unlit, ShaderKind.Additive, Unlit | Particle | Mask, s_mainOnly);
        Add("UIParticlesAlphaBlend", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Mask, s_mainOnly);
        Add("XuLieAddDefault", ShaderProgram.Unlit, ShaderKind.Additive, Unlit | Particle | Flipbook, s_mainOnly);
        Add("XuLieAlphaDefault", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Flipbook, s_mainOnly);
        Add("XuLieAdd", ShaderProgram.Unlit, ShaderKind.Additive, Unlit | Particle | Flipbook | Mask, s_mainOnly);
        Add("XuLieAlpha", ShaderProgram.Unlit, ShaderKind.Transparent, Unlit | Particle | Flipbook | Mask, s_mainOnly);

        Add("Engine/Ui", ShaderProgram.Ui, ShaderKind.Transparent, Unlit, s_mainOnly);
        Add("UIImageGray", ShaderProgram.Ui, ShaderKind.Transparent, Unlit | Gray, s_mainOnly);
        Add("UIImageAdditive", ShaderProgram.Ui, ShaderKind.Additive, Unlit, s_mainOnly);
        // Premultiplied is named among the features because Add derives none from that kind.
        Add("UIImageRT", ShaderProgram.Ui, ShaderKind.Premultiplied, Unlit | Premultiplied, s_mainOnly);
        Add("UIFocusMask", ShaderProgram.Ui, ShaderKind.Transparent, Unlit | FocusHole, s_mainOnly);

        // Screen programs have no arm in Choose, so these are compiled with what stands here, less
        // Unlit, and take nothing from the level.
        Add("Engine/ScreenCopy", ShaderProgram.Screen, ShaderKind.Screen, Unlit, s_mainOnly);
        Add("Engine/ScreenGray", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Gray, s_mainOnly);
        Add("Engine/ScreenBloom", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Bloom, s_mainOnly);
        Add("Engine/ScreenRadialBlur", ShaderProgram.Screen, ShaderKind.Screen, Unlit | Blur, s_mainOnly);
        Add("Engine/Sky", ShaderProgram.Sky, ShaderKind.Screen, Unlit, s_mainOnly);
        return table;

        // Throws on a name given twice, and as Build runs in a static initialiser, that makes
        // every use of ShaderTable fail.
        void Add(string name, ShaderProgram program, ShaderKind kind, ShaderFeatures features, string[] textures)
        {
            if (!name.Contains('/'))
                name = "Kaldrun/" + name;
            // Opaque alone means the feature, through the using static above. The kind of the same
            // name needs its type in front.
            if (kind == ShaderKind.Opaque)
                features |= Opaque;
            if (kind == ShaderKind.Cutout)
                features |= Cutout | DoubleSided;
            if (kind == ShaderKind.Additive)
                features |= Additive;
            // Builds a new array, so the shared ones stay as they are. The second set goes behind
            // the first: _MainTex, _Bump, _RefMap become six names that end in _MainTex2, _Bump2,
            // _RefMap2, and indices 0 to 2 keep their meaning.
            if (features.HasFlag(TwoSets))
                textures = [.. textures, .. textures.Select(p => p + "2")];
            // Count is read before the row goes in, so the first shader gets the index 0.
            table.Add(name, new Shader(name, program, kind, features, textures) { TableIndex = table.Count });
        }
    }
}
