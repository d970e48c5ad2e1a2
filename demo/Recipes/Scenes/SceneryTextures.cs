/*
 * Computes the pattern atlas for props and decks and the small puddle textures, one pixel at a
 * time. Patterns lays out a square for each Pattern value and has Shade colour it; PatternUv sends
 * a mesh's coordinates into the same square. Both must agree on order, padding and an upward v, or
 * a surface shows the wrong pattern.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>The few textures that all tiles share.</summary>
internal static class SceneryTextures
{
    /// <summary>
    /// A Pattern value needs to stay below Columns * Rows, here 8, to have a square.
    /// </summary>
    private const int Columns = 4, Rows = 2, Side = 256, Padding = 16;

    /// <summary>Scenery has its light baked in. This tint undoes the level's ambient light, which is there for the figures.</summary>
    public static JsonArray Unshaded() => [1.36f, 1.38f, 1.28f, 1];

    public static Vector2 PatternUv(Pattern pattern, Vector2 uv)
    {
        Vector2 square = new((int)pattern % Columns, (int)pattern / Columns);
        // Maps 0 to 1 onto texels 16 to 240 of 256. Plain samples the middle whatever its uv.
        // Another pattern of value 5 with uv (0, 0) ends up at (1.0625 / 4, 1.0625 / 2).
        Vector2 inside = pattern == Pattern.Plain ? new Vector2(0.5f) : (new Vector2(Padding) + (uv * (Side - (2 * Padding)))) / Side;
        return (square + inside) / new Vector2(Columns, Rows);
    }

    /// <summary>A square for each <see cref="Pattern"/>.</summary>
    [Recipe("patterns")]
    public static byte[] Patterns(JsonObject parameters) => Textures.Compute(Columns * Side, Rows * Side, (x, top) =>
    {
        int y = (Rows * Side) - 1 - top;
        // Runs from about -0.07 to 1.07, so the pattern continues into the padding and filtering
        // at its edge doesn't pick up the next square.
        Vector2 uv = new Vector2((x % Side) - Padding, (y % Side) - Padding) / (Side - (2 * Padding));
        return new Vector4(Shade((Pattern)((x / Side) + (y / Side * Columns)), uv.X, uv.Y), 1);
    });

    /// <summary>"part": "control" (red at the rim, green inside), or the repeating "mud" and "water".</summary>
    [Recipe("puddle")]
    public static byte[] Puddle(JsonObject parameters) => Textures.Compute(64, 64, (x, y) =>
    {
        float wet = Noise.Smooth((0.92f - (y / 64f)) * 4.5f), grain = 0.97f + (0.04f * Noise.Hash(x / 2, y / 2));
        // A missing or unknown part yields the water.
        return (string?)parameters["part"] switch
        {
            "control" => new Vector4(1 - wet, wet, 0, 0),
            "mud" => new Vector4(Palette.Mud * grain, 1),
            _ => new Vector4(
                Palette.Mix(Palette.River, Palette.Mist, 0.24f + (0.05f * Noise.Wave((y / 64f) + (0.2f * Noise.Wave(x / 64f))))) * 0.8f, 1),
        };
    });

    private static Vector3 Shade(Pattern pattern, float u, float v)
    {
        switch (pattern)
        {
            case Pattern.RoofTiles:
                float ridge = MathF.Abs(Noise.Wave(u * 9));
                return new Vector3((0.62f + (0.38f * MathF.Sqrt(ridge))) * (1 - (0.14f * Fraction((v * 9) + (ridge * 0.25f)))));
            case Pattern.Leaves:
                return Foliage(new Vector2(u * 22, v * 12));
            case Pattern.Lattice:
                return MathF.Abs(Noise.Wave(u * 2)) < 0.22f || MathF.Abs(Noise.Wave(v * 2)) < 0.15f ? Palette.Wood : Vector3.One;
            case Pattern.Masonry:
                (float along, float course) = ((u * 4) + (MathF.Floor(v * 2) / 2), v * 2);
                bool isJoint = Fraction(along) < 0.04f || Fraction(course) < 0.1f;
                // The second course runs from 0.5 to 4.5. The remainder gives stone 4 the shade of
                // stone 0, so the halves at both ends match.
                return new Vector3(isJoint ? 0.45f : 0.8f + (0.2f * Noise.Hash((int)along % 4, (int)course)));
            case Pattern.Stripes:
                return Fraction(u * 4.5f) < 0.5f ? Vector3.One : new Vector3(0.62f, 0.5f, 0.48f);
            case Pattern.Boards:
                float grain = Noise.Value(new Vector2(u * 5, v * 50)), board = Noise.Hash((int)MathF.Floor(v * 4), 5);
                return new Vector3(Fraction(v * 4) < 0.09f ? 0.4f : 0.74f + (0.16f * board) + (0.1f * grain));
            case Pattern.Weave:
                return new Vector3(0.7f + (0.3f * Noise.Value(new Vector2(u * 70, v * 7))));
            default:
                return Vector3.One;
        }
    }

    /// <summary>Round dabs that overlap like scales, each lighter at its top.</summary>
    private static Vector3 Foliage(Vector2 at)
    {
        (float shade, float front) = (0.55f, -1);
        // Dabs are smaller than a cell, so with hashes from 0 to 1 only the nine cells around can
        // reach this point. The greatest depth wins, whatever the order.
        for (int i = 0; i < 9; i++)
        {
            int x = (int)MathF.Floor(at.X) + (i % 3) - 1, y = (int)MathF.Floor(at.Y) + (i / 3) - 1;
            Vector2 from = at - new Vector2(x + Noise.Hash(x, y, 1), y + Noise.Hash(x, y, 2));
            float depth = Noise.Hash(x, y, 3);
            if (from.Length() < 0.78f && depth > front)
                (shade, front) = (0.68f + (0.22f * depth) + (0.13f * from.Y), depth);
        }
        return new Vector3(shade, shade, float.Lerp(shade, 0.8f, 0.5f));
    }

    /// <summary>
    /// Floor keeps negative values from the padding in range: -0.25 gives 0.75, where a remainder
    /// would stay negative.
    /// </summary>
    private static float Fraction(float value) => value - MathF.Floor(value);
}
