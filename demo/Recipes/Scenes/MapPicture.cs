using System.Numerics;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>A planned scene from straight above: a square around its tiles, with north at the top.</summary>
public static class MapPicture
{
    /// <summary>The level's "MapInfo" says the same: the side is the scene's longer one and twice this.</summary>
    private const float Margin = 5;

    private const int PixelsPerUnit = 6;

    public static byte[] Paint(ScenePlan plan)
    {
        Vector2 middle = new Vector2(plan.Width, plan.Depth) / 2;
        Region region = new Region(middle, middle).Grown(Math.Max(middle.X, middle.Y) + Margin);
        // Twice as fine at first, since triangles are drawn with hard edges.
        using SKBitmap fine = GroundPainter.Paint(plan, region, PixelsPerUnit * 2);
        using (var canvas = new SKCanvas(fine))
        {
            GroundPainter.LookDown(canvas, fine, region);
            DrawWater(canvas, plan.Terrain, region);
            DrawProps(canvas, plan, region);
        }
        using SKBitmap picture = fine.Resize(new SKSizeI(fine.Width / 2, fine.Height / 2), new SKSamplingOptions(SKFilterMode.Linear));
        // A map is read at a glance, so it is lighter than the evening.
        foreach (ref byte channel in picture.GetPixelSpan())
            channel = (byte)(255 * MathF.Pow(channel / 255f, 0.68f));
        return Textures.ToJpeg(picture);
    }

    private static void DrawWater(SKCanvas canvas, Terrain terrain, Region region)
    {
        const float Cell = 0.25f;
        using var paint = new SKPaint();
        foreach ((int column, int row) in region.Cells(new Vector2(Cell)))
        {
            Vector2 at = new Vector2(column + 0.5f, row + 0.5f) * Cell;
            if (terrain.HeightAt(at) >= 0)
                continue;
            paint.Color = Palette.ToColor(
                Palette.Mix(Palette.Night, Palette.River, 0.3f + (0.1f * Noise.Value(at * new Vector2(0.15f, 0.7f)))));
            canvas.DrawRect(column * Cell, row * Cell, Cell, Cell, paint);
        }
    }

    private static void DrawProps(SKCanvas canvas, ScenePlan plan, Region region)
    {
        EveningLight light = plan.LightIn(region);
        Geometry props = Shape.Merge(plan.Sites.SelectMany(site => site.Solid.Patches.Concat(site.Deck.Patches)), (patch, vertex) =>
            patch.Emissive ? vertex : vertex with { Color = light.On(vertex) * 0.85f });
        Vertex[] fromBelow =
        [
            .. props.Indices.Select(index => props.Vertices[index]).Chunk(3).Where(triangle => triangle.Sum(v => v.Normal.Y) > 0)
                .OrderBy(triangle => triangle.Sum(v => v.Position.Y)).SelectMany(triangle => triangle),
        ];
        using var paint = new SKPaint { Color = SKColors.White };
        canvas.DrawVertices(SKVertexMode.Triangles, [.. fromBelow.Select(v => new SKPoint(v.Position.X, v.Position.Z))],
            [.. fromBelow.Select(v => Palette.ToColor(v.Color.AsVector3()))], paint);
    }
}
