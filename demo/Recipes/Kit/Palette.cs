/*
 * Keeps one table of named colours in bytes and offers them as vectors with channels from 0 to 1,
 * which recipes can blend and scale as paint. Paint reads the table for the base colours, Mix
 * derives further shades from those, and ToColor goes back to bytes. Find serves orders: a missing
 * name takes the caller's fallback, and a name outside the table throws.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>The eight colours of LOOK.md, by their names there. Everything that recipes draw comes from them.</summary>
public static class Palette
{
    /// <summary>
    /// Must stay above the properties: static initialisers run in the order of the text, and Paint
    /// reads this table.
    /// </summary>
    private static readonly Dictionary<string, SKColor> s_colors = new()
    {
        ["night"] = new(0xFF14213D), ["river"] = new(0xFF2F6690), ["mist"] = new(0xFFD9E2E7), ["lantern"] = new(0xFFF2A541),
        ["red"] = new(0xFFC8553D), ["moss"] = new(0xFF5B7B4A), ["earth"] = new(0xFF6B4E3D), ["paper"] = new(0xFFF7F1E3),
    };

    public static Vector3 Night { get; } = Paint("night");

    public static Vector3 River { get; } = Paint("river");

    public static Vector3 Mist { get; } = Paint("mist");

    public static Vector3 Lantern { get; } = Paint("lantern");

    public static Vector3 Red { get; } = Paint("red");

    public static Vector3 Moss { get; } = Paint("moss");

    public static Vector3 Earth { get; } = Paint("earth");

    public static Vector3 Paper { get; } = Paint("paper");

    /// <summary>
    /// Blends stand below the colours they use, which would still be zero otherwise. Here red goes
    /// from 91 to 94.2 of 255.
    /// </summary>
    public static Vector3 Grass { get; } = Mix(Moss, Earth, 0.2f);

    public static Vector3 Mud { get; } = Mix(Mix(Earth, Moss, 0.28f), Mist, 0.06f);

    public static Vector3 Wood { get; } = Mix(Earth, Red, 0.18f);

    public static Vector3 DarkWood { get; } = Earth * 0.62f;

    public static Vector3 Straw { get; } = Mix(Lantern, Paper, 0.35f) * 0.9f;

    public static Vector3 Gold { get; } = Mix(Lantern, Paper, 0.15f) * 1.04f;

    public static Vector3 Blossom { get; } = Mix(Red, Paper, 0.58f) * 1.08f;

    /// <summary>From 0, a joint in the shade, to 1, a worn edge.</summary>
    public static Vector3 Stone(float light) => Mix(Earth, Mist, 0.55f) * (light + 0.25f);

    /// <summary>The colour that an order names.</summary>
    public static SKColor Find(JsonNode? name, string otherwise) =>
        s_colors.TryGetValue((string?)name ?? otherwise, out SKColor color)
            ? color
            : throw new ArgumentException($"there is no colour \"{name}\", only {string.Join(", ", s_colors.Keys)}");

    /// <summary>
    /// Scaled paint may leave the range, so it is clamped before the cast, which drops the
    /// fraction: 0.5 becomes 127. The opacity must already lie from 0 to 1.
    /// </summary>
    public static SKColor ToColor(Vector3 paint, float opacity = 1) =>
        new((byte)(Math.Clamp(paint.X, 0, 1) * 255), (byte)(Math.Clamp(paint.Y, 0, 1) * 255), (byte)(Math.Clamp(paint.Z, 0, 1) * 255),
            (byte)(opacity * 255));

    /// <summary>A shade between two of them.</summary>
    public static Vector3 Mix(Vector3 a, Vector3 b, float share) => Vector3.Lerp(a, b, share);

    private static Vector3 Paint(string name) => new Vector3(s_colors[name].Red, s_colors[name].Green, s_colors[name].Blue) / 255;
}
