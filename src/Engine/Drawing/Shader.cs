using System.Numerics;
using System.Text.RegularExpressions;

namespace Engine;

/// <summary>One line of <see cref="ShaderTable"/>: a program, its features and its blend state.</summary>
public sealed partial class Shader : EngineObject
{
    private const string Like = "// like ";

    private readonly HashSet<int> _properties;

    internal Shader(string name, ShaderProgram program, ShaderKind kind, ShaderFeatures features, string[] textures)
    {
        base.Name = name;
        (Program, Kind, Features, Textures) = (program, kind, features, textures);
        RenderQueue = kind switch
        {
            ShaderKind.Opaque => 1000,
            ShaderKind.Cutout => 2000,
            _ => 3000,
        };
        TextureIds = [.. textures.Select(ShaderProperty.Id)];
        _properties = [.. ShaderTable.PropertiesOf(program, features).Concat(textures).Select(ShaderProperty.Id)];
    }

    /// <summary>One from an archive: with the blend state and features of a built-in one, with GLSL of its own.</summary>
    private Shader(string name, Shader like, string source)
        : this(name, like.Program, like.Kind, like.Features, like.Textures)
    {
        (Source, TableIndex) = (source, like.TableIndex);
        _properties.UnionWith(UniformDeclaration().Matches(source).Select(match => ShaderProperty.Id(match.Groups[1].Value)));
    }

    /// <summary>Built-in shaders keep theirs.</summary>
    public override string Name { get => base.Name; set => base.Name = Source is null ? base.Name : value; }

    public int RenderQueue { get; }

    /// <summary>Takes the place of the program's own file; null for built-in shaders.</summary>
    internal string? Source { get; }

    /// <summary>Within a queue, opaque things are drawn in this order.</summary>
    internal int TableIndex { get; init; }

    internal ShaderProgram Program { get; }

    internal ShaderKind Kind { get; }

    internal ShaderFeatures Features { get; }

    /// <summary>Of characters: main texture, normal map and gloss map.</summary>
    internal string[] Textures { get; }

    internal int[] TextureIds { get; }

    internal bool DoubleSided => (Features & (ShaderFeatures.DoubleSided | ShaderFeatures.Unlit)) != 0;

    /// <summary>What is clear in the main texture leaves no trace on the screen.</summary>
    internal bool ShowsTextureAsItIs => Program == ShaderProgram.Unlit && Source is null && (Features & ShaderFeatures.Flipbook) == 0
        && Kind is ShaderKind.Transparent or ShaderKind.Additive;

    internal bool WritesDepth => Kind <= ShaderKind.Cutout || (Features & ShaderFeatures.DepthPrepass) != 0;

    /// <summary>Null when there is none of that name.</summary>
    public static Shader? Find(string name) => ShaderTable.Find(name);

    /// <summary>
    /// A file that names a built-in shader, or GLSL whose first line is "// like NAME": it may use everything that the built-in files do.
    /// </summary>
    internal static Shader Read(string text, string name)
    {
        string first = text.Split('\n', 2)[0].Trim();
        bool isSource = first.StartsWith(Like, StringComparison.Ordinal);
        string builtIn = isSource ? first[Like.Length..].Trim() : text.Trim();
        Shader known = Find(builtIn) ?? throw new InvalidDataException($"there is no built-in shader \"{builtIn}\"");
        return isSource ? new Shader(name, known, text) : known;
    }

    public bool HasProperty(string name) => _properties.Contains(ShaderProperty.Id(name));

    public static void SetGlobalFloat(string name, float value) => SetGlobalVector(name, new Vector4(value, 0, 0, 0));

    public static void SetGlobalVector(string name, Vector4 value) => Globals.SetVector(ShaderProperty.Id(name), value);

    public static void SetGlobalVectors(string name, Vector4[] values) => Globals.SetVectors(ShaderProperty.Id(name), values);

    public static void SetGlobalColor(string name, Color value) => SetGlobalVector(name, value.ToVector());

    public static void SetGlobalMatrix(string name, Matrix4x4 value) => Globals.SetMatrix(ShaderProperty.Id(name), value);

    public static void SetGlobalTexture(string name, Texture? value) => Globals.SetTexture(ShaderProperty.Id(name), value);

    public static float GetGlobalFloat(string name) => GetGlobalVector(name).X;

    public static Vector4 GetGlobalVector(string name) => Globals.GetVector(ShaderProperty.Id(name), default);

    public static Color GetGlobalColor(string name) => Color.FromVector(GetGlobalVector(name));

    public static void EnableKeyword(string keyword) => Runtime.Current.Drawing.Keywords.Add(keyword);

    public static void DisableKeyword(string keyword) => Runtime.Current.Drawing.Keywords.Remove(keyword);

    public static bool IsKeywordEnabled(string keyword) => Runtime.Current.Drawing.Keywords.Contains(keyword);

    /// <summary>What a property is worth where nobody set it.</summary>
    internal static Vector4 Default(int property) => ShaderTable.Defaults.GetValueOrDefault(property);

    /// <summary>As a replacement shader: whether things of that shader are drawn with this one.</summary>
    internal bool Replaces(Shader other) =>
        Program == ShaderProgram.Caster ? other.Kind is ShaderKind.Opaque or ShaderKind.Cutout : other.Kind == Kind;

    /// <summary>
    /// Compiles what the present level needs of every shader, so that no frame waits for it later. Takes a second or two.
    /// </summary>
    public static void WarmUpAll() => Runtime.Current.Drawing.WarmUpShaders();

    [GeneratedRegex(@"\buniform\s+\w+\s+(\w+)")]
    private static partial Regex UniformDeclaration();

    private static ShaderValues Globals => Runtime.Current.Drawing.Globals;
}
