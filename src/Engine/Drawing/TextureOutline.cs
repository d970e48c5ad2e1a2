using System.Numerics;

namespace Engine;

/// <summary>
/// The parts of a small texture that aren't clear. An arc or a ring covers little of its square, and a large particle that is cut to
/// this outline leaves most of its pixels alone.
/// </summary>
internal sealed class TextureOutline
{
    private const int Cells = 16, MaxSide = 512;

    /// <summary>Filtering carries a pixel's colour a little beyond it.</summary>
    private const int Bleed = 2;

    /// <summary>With more covered, the triangles cost what the pixels save.</summary>
    private const float MaxCoveredShare = 0.7f;

    /// <summary>In texture coordinates.</summary>
    private readonly List<Rect> _quads;

    private TextureOutline(List<Rect> quads) => _quads = quads;

    /// <summary>In place of the particles' quad. Main thread.</summary>
    public Mesh Mesh => field ??= Build();

    /// <summary>Null where cutting would not pay.</summary>
    public static TextureOutline? Of(Color32[] pixels, int width, int height)
    {
        if (Math.Max(width, height) > MaxSide || Math.Min(width, height) < 2 * Cells || pixels[0].A > 0)
            return null;

        // For each row of cells, from the bottom, the columns of pixels that it needs.
        var needed = new bool[Cells, width];
        for (int y = 0; y < height; y++)
        {
            (int below, int above) = (Cell(y - Bleed, height), Cell(y + Bleed, height));
            for (int x = 0; x < width; x++)
            {
                if (pixels[(y * width) + x].A > 0)
                    needed[below, x] = needed[above, x] = true;
            }
        }

        List<Rect> quads = [];
        for (int row = 0; row < Cells; row++)
        {
            foreach ((int first, int last) in Runs(needed, row, width))
                Add(quads, Math.Max(first - Bleed, 0) / (float)width, Math.Min(last + 1 + Bleed, width) / (float)width, row);
        }

        float covered = quads.Sum(quad => quad.Width * quad.Height);
        return covered is > 0 and <= MaxCoveredShare ? new TextureOutline(quads) : null;
    }

    private static int Cell(int pixel, int size) => Math.Clamp(pixel * Cells / size, 0, Cells - 1);

    /// <summary>A gap of less than a cell ends no run; so runs stay apart, also when they are widened.</summary>
    private static IEnumerable<(int First, int Last)> Runs(bool[,] needed, int row, int width)
    {
        int gap = (width / Cells) + (2 * Bleed) + 1;
        for (int first = 0; first < width; first++)
        {
            if (!needed[row, first])
                continue;
            int last = first;
            for (int x = first; x < width && x <= last + gap; x++)
                last = needed[row, x] ? x : last;
            yield return (first, last);
            first = last;
        }
    }

    /// <summary>A run that lies on an equal one makes that taller.</summary>
    private static void Add(List<Rect> quads, float left, float right, int row)
    {
        const float Height = 1f / Cells;
        int below = quads.FindIndex(quad => quad.X == left && quad.Width == right - left && quad.Top == row * Height);
        if (below < 0)
            quads.Add(new Rect(left, row * Height, right - left, Height));
        else
            quads[below] = quads[below] with { Height = quads[below].Height + Height };
    }

    private Mesh Build()
    {
        Vector2[] points = [.. _quads.SelectMany(q => (Vector2[])[new(q.X, q.Y), new(q.X, q.Top), new(q.Right, q.Top), new(q.Right, q.Y)])];
        return new Mesh
        {
            Name = "outline",
            Positions = [.. points.Select(point => new Vector3(point - new Vector2(0.5f), 0))],
            TextureCoordinates = points,
            SubMeshes = [[.. _quads.SelectMany((_, i) => ((int[])[0, 1, 2, 0, 2, 3]).Select(corner => (i * 4) + corner))]],
        };
    }
}
