/*
 * Turns patches into one geometry and the PNG that its texture coordinates point into, so the two
 * belong together. Pack gives each distinct paint a square, fills the squares through Sample, then
 * lets Shape.Merge move every vertex into its square. Vertex colours become white, as the paint is
 * now in the texture.
 */
using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>The paint of surfaces as one texture with a square for each, since the character shaders know no vertex colours.</summary>
internal static class TextureAtlas
{
    private const int Width = 256, PlainSide = 16;

    /// <summary>Keeps the neighbours out of a square's smaller mipmaps.</summary>
    private const int Padding = 4;

    public static (Geometry Geometry, byte[] Png) Pack(IReadOnlyList<Patch> patches)
    {
        // Plain surfaces of one colour share a square.
        Dictionary<object, (int X, int Y, Patch Patch)> squares = [];
        // Rows fill from the left, tallest squares first, so a row's first square sets its top.
        // Sides 128, 128 and 16 put the third at (0, 128); the height of 144 then becomes 256.
        int x = 0, y = 0, height = 0;
        foreach (Patch patch in patches.DistinctBy(KeyOf).OrderByDescending(SideOf))
        {
            if (x + SideOf(patch) > Width)
                (x, y) = (0, height);
            squares.Add(KeyOf(patch), (x, y, patch));
            x += SideOf(patch);
            height = Math.Max(height, y + SideOf(patch));
        }
        height = (int)BitOperations.RoundUpToPowerOf2((uint)height);

        var texels = new Vector3[Width * height];
        foreach ((int left, int bottom, Patch patch) in squares.Values)
        {
            int side = SideOf(patch);
            for (int i = 0; i < side * side; i++)
                texels[left + (i % side) + ((bottom + (i / side)) * Width)] = Sample(patch, i % side, i / side);
        }
        Geometry geometry = Shape.Merge(patches, (patch, vertex) =>
        {
            (int left, int bottom, _) = squares[KeyOf(patch)];
            // Sample's Share inverts this: with side 32, u from 0 to 1 spans texels 4 to 28, and
            // the border repeats the edge's paint.
            Vector2 texel = new Vector2(left + Padding, bottom + Padding) + (vertex.Uv * (SideOf(patch) - (2 * Padding)));
            return vertex with { Uv = texel / new Vector2(Width, height), Color = Vector4.One };
        });
        // The texels count rows from the bottom, the image from the top.
        return (geometry, Textures.Compute(Width, height, (column, row) => new Vector4(texels[column + ((height - 1 - row) * Width)], 1)));
    }

    /// <summary>
    /// Painters match as delegates, colours by value. Surfaces with one painter need equal Texels,
    /// because the first alone sizes their square.
    /// </summary>
    private static object KeyOf(Patch patch) => patch.Painter ?? (object)patch.Vertices[0].Color;

    private static int SideOf(Patch patch) => patch.Painter is null ? PlainSide : patch.Texels;

    /// <summary>The mean of four samples, for smooth edges.</summary>
    private static Vector3 Sample(Patch patch, int x, int y)
    {
        if (patch.Painter is not { } paint)
            return patch.Vertices[0].Color.AsVector3();
        return (At(0.25f, 0.25f) + At(0.75f, 0.25f) + At(0.25f, 0.75f) + At(0.75f, 0.75f)) / 4;

        Vector3 At(float right, float up) => paint(Share(x + right), Share(y + up));

        float Share(float texel) => Math.Clamp((texel - Padding) / (patch.Texels - (2 * Padding)), 0, 1);
    }
}
