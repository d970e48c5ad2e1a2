using System.Text.Json.Nodes;

namespace Engine;

/// <summary>The JSON chunk of a .glb file: tells quickly what the model holds, without decoding it.</summary>
internal sealed class GltfHeader
{
    private static readonly string[] s_supportedExtensions =
        ["KHR_texture_transform", "KHR_materials_unlit", "KHR_materials_emissive_strength", "KHR_mesh_quantization", "EXT_texture_webp"];

    private static readonly Dictionary<string, string> s_plainNames = new()
    {
        ["KHR_draco_mesh_compression"] = "compressed meshes",
        ["EXT_meshopt_compression"] = "compressed meshes",
        ["KHR_meshopt_compression"] = "compressed meshes",
        ["KHR_texture_basisu"] = "compressed textures",
        ["EXT_mesh_gpu_instancing"] = "instancing",
        ["KHR_materials_transmission"] = "glass",
        ["KHR_materials_volume"] = "glass",
        ["KHR_lights_punctual"] = "lights",
    };

    private readonly JsonObject _json;

    public GltfHeader(byte[] glb)
    {
        const int LengthOfJsonAt = 12, JsonAt = 20;
        if (glb.Length < JsonAt || !glb.AsSpan().StartsWith("glTF"u8))
            throw new InvalidDataException("it is no binary glTF file");
        _json = AssetFiles.ParseJson(glb.AsSpan(JsonAt, BitConverter.ToInt32(glb, LengthOfJsonAt)).ToArray());
    }

    public IEnumerable<string> ClipNames => List("animations").Select((clip, index) => ClipName((string?)clip?["name"], index));

    /// <summary>Extensions that the file uses and the engine doesn't read, by name and, where there is one, in plain words.</summary>
    public IEnumerable<string> UnsupportedExtensions =>
        List("extensionsUsed").Select(name => (string)name!).Except(s_supportedExtensions)
            .Select(name => s_plainNames.TryGetValue(name, out string? plain) ? $"{plain} ({name})" : name);

    /// <summary>Whether a material names a number for it. Many that are no metal leave it out, though that stands for a full one.</summary>
    public bool HasMetalness =>
        List("materials").Any(material => (double?)material?["pbrMetallicRoughness"]?["metallicFactor"] > 0);

    /// <summary>Null when the meshes can be read.</summary>
    public string? RequiredCompression =>
        List("extensionsRequired").Select(name => (string)name!)
            .FirstOrDefault(name => name.EndsWith("_compression", StringComparison.Ordinal));

    public static string ClipName(string? name, int index) => name ?? $"clip{index}";

    public bool IsImage(string uri) =>
        List("images").Any(image => (string?)image?["uri"] is { } named && Uri.UnescapeDataString(named) == Uri.UnescapeDataString(uri));

    private JsonArray List(string name) => _json[name]?.AsArray() ?? [];
}
