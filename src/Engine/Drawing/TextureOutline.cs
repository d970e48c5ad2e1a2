using System.Numerics;

namespace Engine;

/// <summary>
/// The parts of a small texture that aren't clear. An arc or a ring covers little of its square, and a large particle that is cut to
/// this outline leaves most of its pixels alone.
/// </summary>
internal sealed class TextureOutline
{
    private const int Cells = 16, MaxSide = 512;

    /// <summary>With more covered, the triangles cost what the pixels save.</summary>
    private const float MaxCoveredShare = 0.7f;

    /// <summary>A bit for each cell, rows from the bottom.</summary>
    private readonly uint[] _rows;

    private TextureOutline(uint[] rows) => _rows = rows;

    /// <summary>In place of the particles' quad. Main thread.</summary>
    public Mesh Mesh => field ??= Build();

    /// <summary>Null where cutting would not pay.</summary>
    public static TextureOutline? Of(Color32[] pixels, int width, int height)
    {
        if (Math.Max(width, height) > MaxSide || Math.Min(width, height) < 2 * Cells || pixels[0].A > 0)
            return null;

        // Filtering carries a pixel's colour a little beyond it.
        const int Bleed = 2;
        var rows = new uint[Cells];
        for (int y = 0; y < height; y++)
        {
            uint row = 0;
            for (int x = 0; x < width; x++)
            {
                if (pixels[(y * width) + x].A > 0)
                    row |= (1u << Cell(x - Bleed, width)) | (1u << Cell(x + Bleed, width));
            }
            rows[Cell(y - Bleed, height)] |= row;
            rows[Cell(y + Bleed, height)] |= row;
        }
        int covered = rows.Sum(row => BitOperations.PopCount(row));
        return covered > 0 && covered <= MaxCoveredShare * Cells * Cells ? new TextureOutline(rows) : null;
    }

    private static int Cell(int pixel, int size) => Math.Clamp(pixel * Cells / size, 0, Cells - 1);

    /// <summary>A quad for each run of covered cells in a row.</summary>
    private Mesh Build()
    {
        List<Vector2> points = [];
        List<int> indices = [];
        for (int y = 0; y < Cells; y++)
        {
            for (uint row = _rows[y]; row != 0;)
            {
                int left = BitOperations.TrailingZeroCount(row), right = left + BitOperations.TrailingZeroCount(~(row >> left));
                row &= uint.MaxValue << right;
                indices.AddRange(((int[])[0, 1, 2, 0, 2, 3]).Select(index => points.Count + index));
                points.AddRange([new(left, y), new(left, y + 1), new(right, y + 1), new(right, y)]);
            }
        }
        return new Mesh
        {
            Name = "outline",
            Positions = [.. points.Select(point => new Vector3((point / Cells) - new Vector2(0.5f), 0))],
            TextureCoordinates = [.. points.Select(point => point / Cells)],
            SubMeshes = [[.. indices]],
        };
    }
}
