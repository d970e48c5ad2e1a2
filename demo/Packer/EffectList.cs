/*
 * Turns one effects.json into content items: a shared archive of textures, materials and clips,
 * then one prefab for each effect. ItemsOf reads the JSON once and builds an effect's templates at
 * once, because the links found in them become its Needs; only the packing waits in a delegate.
 * Template makes the root, and Nodes walks the layers recursively, merging presets before it turns
 * "texture", "text" and "clip" into components. Links are written as "path:name" with _shared as
 * the path, so the names in Particles and Animation must match those SharedArchive packs.
 */
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Corelay.Demo.Packer;

/// <summary>
/// An "effects.json": each effect in it becomes an archive beside it, with a template for each quality. Their textures, materials and
/// clips lie in one more archive, "Shared". Content/Props/Prefabs/Effect/EFFECTS.md describes the file.
/// </summary>
internal sealed partial class EffectList
{
    public const string FileName = "effects.json";

    private const int UiLayer = 5;

    /// <summary>The ending of a template's name, and its share of the particles.</summary>
    private static readonly (string Ending, float Share)[] s_qualities = [("_l", 0.4f), ("_m", 0.75f), ("_h", 1)];

    /// <summary>
    /// Particles takes a lone value for these members and writes it as a pair.
    /// </summary>
    private static readonly string[] s_ranges = ["Life", "Speed", "Size", "StartRotation", "RotationSpeed"];
    private static readonly string[] s_nodeMembers = ["position", "rotation", "scale", "rect"];

    /// <summary>
    /// The input of each item, and the file that Mistake reads again to find a line.
    /// </summary>
    private readonly string _file;
    private readonly string _shared;
    /// <summary>
    /// Decides whether an effect gets a single template without an ending, or one for each quality.
    /// </summary>
    private readonly bool _isUi;
    private readonly JsonObject _content;

    private EffectList(string file, string folder)
    {
        (_file, _shared, _content) = (file, folder + "/Shared", Json.Read(file).AsObject());
        _isUi = folder.StartsWith("PropsUI/", StringComparison.Ordinal);
    }

    /// <param name="folder">The logical path of the file's folder.</param>
    public static IEnumerable<ContentItem> ItemsOf(string file, string folder)
    {
        // As an iterator, this reads the file only when enumeration starts, so a mistake in it is
        // thrown there and not by the call.
        var list = new EffectList(file, folder);
        yield return list.SharedArchive();
        foreach ((string name, JsonNode? layers) in list.Section("effects"))
            yield return list.EffectArchive($"{folder}/{name}.prefab", name, layers as JsonArray ?? throw list.Mistake(name, "is no list"));
    }

    /// <summary>The UI's effects have the same shaders: under a mask, the client swaps them for ones that clip.</summary>
    private ContentItem SharedArchive() => new(_shared, [_file], [], () => ArchiveFolder.Pack(_shared, [],
    [
        .. EffectTextures.Names.SelectMany(texture => new[]
        {
            (texture + ".png", EffectTextures.Draw(texture)),
            ToFile(texture + "_add.material.json", new JsonObject { ["shader"] = "Engine/ParticleAdd", ["_MainTex"] = texture }),
            ToFile(texture + "_blend.material.json", new JsonObject { ["shader"] = "Engine/ParticleBlend", ["_MainTex"] = texture }),
        }),
        .. Section("clips").Select(clip => ToFile(clip.Key + ".clip.json", clip.Value!)),
    ]))
    { Version = RecipeVersions.Of(typeof(EffectTextures)) };

    private ContentItem EffectArchive(string path, string name, JsonArray layers)
    {
        (string Name, byte[] Bytes)[] templates = _isUi
            ? [ToFile(name + ".json", Template(layers, s_qualities.Length - 1))]
            : [.. s_qualities.Select((quality, level) => ToFile(name + quality.Ending + ".json", Template(layers, level)))];
        // The last template has the highest level, which skips no layer that a lower one keeps.
        // Its links therefore cover those of the others.
        string richest = Encoding.UTF8.GetString(templates[^1].Bytes);
        string[] needs = [.. ForeignAsset().Matches(richest).Select(link => link.Groups[1].Value).Distinct()];
        var description = new JsonObject { ["needs"] = new JsonArray([.. needs.Select(need => (JsonNode)need)]) };
        return new ContentItem(path, [_file], needs, () => ArchiveFolder.Pack(path, description, templates));
    }

    /// <summary>The client asks the root's particle system whether the effect loops and lives. This one emits nothing itself.</summary>
    private JsonObject Template(JsonArray layers, int quality)
    {
        // Set by any kept layer at any depth. Nodes has to run before the root's components are
        // written, or "Loop" would still be false.
        bool loops = false;
        var root = new JsonObject { ["children"] = Nodes(layers, quality, ref loops) };
        root["components"] = new JsonArray(
            new JsonObject { ["type"] = "ParticleSystem", ["Rate"] = 0, ["Length"] = 0.05, ["Loop"] = loops });
        if (_isUi)
            (root["layer"], root["rect"]) = (UiLayer, new JsonObject { ["SizeDelta"] = new JsonArray(0, 0) });
        return root;
    }

    /// <summary>
    /// Gives a node for each layer that this quality keeps, with its children inside. A skipped
    /// layer takes its children with it.
    /// </summary>
    private JsonArray Nodes(JsonArray layers, int quality, ref bool loops)
    {
        JsonArray nodes = [];
        foreach (JsonObject layer in layers.Select(layer => WithPresets(layer!.AsObject())))
        {
            // A layer without "quality" counts as 0 and is in each template. One with 1 is left
            // out of "_l" (1 > 0) but stays in "_m" and "_h".
            if (((int?)layer["quality"] ?? 0) > quality)
                continue;
            // A JsonNode can have only one parent, and the same layers are read again for the next
            // quality, so what goes into the template is a copy.
            JsonArray components = layer["components"]?.DeepClone().AsArray() ?? [];
            if (layer.ContainsKey("texture"))
                components.Add(Particles(layer, s_qualities[quality].Share));
            // Text replaces the components gathered so far, the particles too. A clip is added
            // afterwards and so stays beside the text.
            if ((string?)layer["text"] is { } text)
                components = [.. Words(text, (int?)layer["size"] ?? 24)];
            if ((string?)layer["clip"] is { } clip)
                components.Add(Animation(clip));
            loops |= (bool?)layer["Loop"] ?? false;

            var node = new JsonObject { ["name"] = (string?)layer["texture"] ?? "group", ["components"] = components };
            foreach (string member in s_nodeMembers.Where(layer.ContainsKey))
                node[member] = layer[member]!.DeepClone();
            if (_isUi)
                node["layer"] = UiLayer;
            node["children"] = Nodes(layer["children"]?.AsArray() ?? [], quality, ref loops);
            nodes.Add(node);
        }
        return nodes;
    }

    /// <summary>"like" names presets. Later ones win over earlier ones, and the layer over all.</summary>
    private JsonObject WithPresets(JsonObject layer)
    {
        // Each preset is merged with its own "like" first, so presets can build on others.
        IEnumerable<JsonObject> presets = ((string?)layer["like"] ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(name => WithPresets(Section("presets")[name] as JsonObject ?? throw Mistake(name, "is no preset")));
        // The merge is shallow: a later member replaces the earlier one whole, so "components" of
        // a layer are not joined to those of its preset. With "like": "a b", Size 1 in a and 2 in
        // b, the result is 2 unless the layer has its own.
        JsonObject merged = [];
        foreach ((string member, JsonNode? value) in presets.Append(layer).SelectMany(source => source))
            merged[member] = value?.DeepClone();
        return merged;
    }

    private JsonObject Particles(JsonObject layer, float share)
    {
        string texture = (string?)layer["texture"] ?? "";
        // SharedArchive makes materials for these names only, so another name would give a link to
        // nothing.
        if (!EffectTextures.Names.Contains(texture))
            throw Mistake(texture, $"is no texture, only {string.Join(", ", EffectTextures.Names)}");
        var system = new JsonObject
        {
            ["type"] = "ParticleSystem",
            ["SharedMaterial"] = $"{_shared}:{texture}_{((bool?)layer["blend"] == true ? "blend" : "add")}",
            ["ScalesWithHierarchy"] = true,
            ["Loop"] = false,
            ["Length"] = 0.05,
            ["Speed"] = new JsonArray(0, 0),
        };
        // Members with a capital go to the particle system as they are and win over the defaults
        // above. Those in lower case, such as "blend" and "burst", are read by this class.
        foreach ((string member, JsonNode? value) in layer.Where(member => char.IsUpper(member.Key[0])))
        {
            // Size 2 becomes [2, 2]; a value that is already a list is kept.
            system[member] = s_ranges.Contains(member) && value is JsonValue
                ? new JsonArray(value.DeepClone(), value.DeepClone())
                : value?.DeepClone();
        }

        // A few particles are the effect's shape. Only crowds of them are thinned out.
        const float Few = 4;
        // With a share of 0.4, 4 stays 4, 20 becomes 8, and 6 would become 2 but is held at 4.
        float Thinned(float count) => count <= Few ? count : Math.Max(Few, MathF.Round(count * share));
        // Has to follow the loop above, which has copied the unthinned Rate. Without a Rate it is
        // 0.
        system["Rate"] = Thinned((float?)layer["Rate"] ?? 0);
        if ((float?)layer["burst"] is { } burst)
            system["Bursts"] = new JsonArray(new JsonArray(0, Thinned(burst)));
        return system;
    }

    private static JsonObject[] Words(string text, int size) =>
    [
        new()
        {
            ["type"] = "Text", ["Value"] = text, ["FontSize"] = size, ["Color"] = "#FFD98A", ["Alignment"] = "MiddleCenter",
            ["Style"] = "Bold", ["Overflow"] = true, ["TakesHits"] = false,
        },
        new() { ["type"] = "Outline", ["EffectColor"] = "#14213DE6", ["EffectDistance"] = new JsonArray(1, -1) },
    ];

    /// <summary>
    /// The clip must stand in "clips", from which SharedArchive takes the clip files.
    /// </summary>
    private JsonObject Animation(string clip) => Section("clips").ContainsKey(clip)
        ? new JsonObject { ["type"] = "Animation", ["DefaultClip"] = $"{_shared}:{clip}", ["PlaysByItself"] = true }
        : throw Mistake(clip, "is no clip");

    /// <summary>
    /// A missing section, or one that is no object, counts as empty. The nodes still belong to
    /// _content, so they must be cloned before they go into another tree.
    /// </summary>
    private JsonObject Section(string name) => _content[name] as JsonObject ?? [];

    /// <summary>Points to the first line with that word.</summary>
    private ContentException Mistake(string word, string problem)
    {
        int line = Array.FindIndex(File.ReadAllLines(_file), text => Regex.IsMatch(text, $"[\" ]{Regex.Escape(word)}[\" ]")) + 1;
        return new ContentException($"{_file}:{line}: \"{word}\" {problem}");
    }

    private static (string Name, byte[] Bytes) ToFile(string name, JsonNode json) => (name, Encoding.UTF8.GetBytes(json.ToJsonString()));

    /// <summary>
    /// Matches a whole quoted link and captures the part before the colon:
    /// "Props/Fire/Shared:glow_add" gives Props/Fire/Shared. A shader's name has a slash but no
    /// colon and doesn't match.
    /// </summary>
    [GeneratedRegex("""
        "(\w+/[\w/.]+):\w+"
        """)]
    private static partial Regex ForeignAsset();
}
