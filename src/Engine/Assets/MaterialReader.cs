using System.Numerics;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>
/// Materials as JSON: "shader" names a built-in one or an asset, "queue" and "keywords" are what they say, and every other member is a
/// value of the shader: a number, an array of numbers, a colour as "#RRGGBB", or the name of a texture.
/// </summary>
internal static class MaterialReader
{
    public static Material Read(JsonObject json, AssetCollection assets)
    {
        string shaderName = (string?)json["shader"] ?? "Engine/Diffuse";
        Shader? shader = Shader.Find(shaderName) ?? (Shader?)assets.Resolve(shaderName, typeof(Shader));
        var material = new Material(shader ?? throw new InvalidDataException($"there is no shader \"{shaderName}\""))
        {
            RenderQueue = (int?)json["queue"] ?? -1,
        };
        foreach (JsonNode? keyword in json["keywords"]?.AsArray() ?? [])
            material.EnableKeyword((string)keyword!);
        foreach ((string name, JsonNode? value) in json)
        {
            if (name is not ("shader" or "queue" or "keywords") && value is not null)
                Set(material, name, value, assets);
        }

        return material;
    }

    private static void Set(Material material, string name, JsonNode value, AssetCollection assets)
    {
        switch (value.GetValueKind())
        {
            case JsonValueKind.Number:
                material.SetFloat(name, (float)value);
                break;
            case JsonValueKind.Array:
                material.SetVector(name, (Vector4)ValueReader.Read(value, typeof(Vector4))!);
                break;
            case JsonValueKind.String when ((string)value!).StartsWith('#'):
                material.SetColor(name, ValueReader.ReadColor(value));
                break;
            default:
                material.SetTexture(name, (Texture?)assets.Resolve((string)value!, typeof(Texture)) ?? StandIns.Current.Texture);
                break;
        }
    }
}
