using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Packer;

/// <summary>The eight colours of LOOK.md, by their names there. Everything that recipes draw comes from them.</summary>
internal static class Palette
{
    private static readonly Dictionary<string, SKColor> s_colors = new()
    {
        ["night"] = new(0xFF14213D), ["river"] = new(0xFF2F6690), ["mist"] = new(0xFFD9E2E7), ["lantern"] = new(0xFFF2A541),
        ["red"] = new(0xFFC8553D), ["moss"] = new(0xFF5B7B4A), ["earth"] = new(0xFF6B4E3D), ["paper"] = new(0xFFF7F1E3),
    };

    /// <summary>The colour that an order names.</summary>
    public static SKColor Find(JsonNode? name, string otherwise) =>
        s_colors.TryGetValue((string?)name ?? otherwise, out SKColor color)
            ? color
            : throw new ArgumentException($"there is no colour \"{name}\", only {string.Join(", ", s_colors.Keys)}");
}
