/*
 * Renders one region of a planned scene's ground into a bitmap, working alternately on raw texels
 * and through a canvas. Paint is the entry: Blend first fills the texels from SoftColor, then Pave
 * and Strew draw over them in world coordinates, and a second Blend multiplies in the result of
 * Lighting. Canvas and bitmap share the same pixels, so these steps depend on their order.
 * Randomness comes from Noise, fed with world positions or cell numbers, which keeps a stroke the
 * same whichever region draws it. One SKPaint serves the whole run and is changed before each
 * draw.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

/// <summary>
/// Paints a region of the ground: soft colours, then stones and tufts, then shadows and lantern light. Every stroke follows from its
/// place in the world, so regions meet without a seam.
/// </summary>
internal sealed class GroundPainter(ScenePlan plan, Region region, SKCanvas canvas, SKPaint paint)
{
    /// <summary>Samples for each unit of what changes slowly: the soft colours and the light.</summary>
    private const int Coarse = 6;

    private readonly Terrain _terrain = plan.Terrain;

    /// <summary>
    /// The size is rounded down to whole texels. The caller owns the returned bitmap and disposes
    /// it, while canvas and paint end here.
    /// </summary>
    public static SKBitmap Paint(ScenePlan plan, Region region, float texelsPerUnit)
    {
        var bitmap = new SKBitmap((int)(region.Size.X * texelsPerUnit), (int)(region.Size.Y * texelsPerUnit), SKColorType.Rgba8888,
            SKAlphaType.Opaque);
        using var canvas = new SKCanvas(bitmap);
        using var paint = new SKPaint { IsAntialias = true, StrokeCap = SKStrokeCap.Round };
        var painter = new GroundPainter(plan, region, canvas, paint);
        // This pass ignores what the texels held and overwrites them, so it has to come before
        // anything is drawn.
        painter.Blend(bitmap, painter.SoftColor, (_, color) => color);
        LookDown(canvas, bitmap, region);
        foreach (GroundPatch patch in plan.Terrain.Patches)
            painter.Pave(patch);
        painter.Strew();
        // Light comes last so that stones and tufts are darkened and tinted together with the
        // ground below them.
        painter.Blend(bitmap, painter.Lighting(), EveningLight.Lit);
        return bitmap;
    }

    /// <summary>Lets the canvas take world coordinates, with north at the top.</summary>
    public static void LookDown(SKCanvas canvas, SKBitmap bitmap, Region region)
    {
        // For a region from (0, 0) to (10, 10) and 120 texels a side, the point (0, 10) lands on
        // texel (0, 0) and (10, 0) on (120, 120). The calls add to the canvas's matrix, so use
        // this once for each canvas.
        canvas.Scale(bitmap.Width / region.Size.X, -bitmap.Height / region.Size.Y);
        canvas.Translate(-region.Min.X, -region.Max.Y);
    }

    /// <summary>Samples a field coarsely, and combines each texel with it.</summary>
    private void Blend(SKBitmap bitmap, Func<Vector2, Vector3> field, Func<Vector3, Vector3, Vector3> combine)
    {
        // Two extra samples give the last texel a right and a lower neighbour: a width of 10.1
        // makes 62 columns, and a texel at 60.6 reads columns 60 and 61.
        int columns = (int)(region.Size.X * Coarse) + 2, rows = (int)(region.Size.Y * Coarse) + 2, width = bitmap.Width;
        // Row 0 lies at the region's north edge, in step with the bitmap's top row.
        Vector3[] samples = [.. Enumerable.Range(0, columns * rows).Select(i =>
            field(new Vector2(region.Min.X + ((float)(i % columns) / Coarse), region.Max.Y - ((float)(i / columns) / Coarse))))];
        Vector2 step = region.Size * Coarse / new Vector2(width, bitmap.Height);
        // Each uint is one texel with red in the lowest byte, and rows follow one another without
        // padding, as the index arithmetic below expects.
        Span<uint> texels = MemoryMarshal.Cast<byte, uint>(bitmap.GetPixelSpan());
        for (int i = 0; i < texels.Length; i++)
        {
            Vector2 at = new Vector2((i % width) + 0.5f, (i / width) + 0.5f) * step;
            int first = (int)at.X + ((int)at.Y * columns);
            float right = at.X - (int)at.X, down = at.Y - (int)at.Y;
            Vector3 value = Vector3.Lerp(
                Vector3.Lerp(samples[first], samples[first + 1], right),
                    Vector3.Lerp(samples[first + columns], samples[first + columns + 1], right), down);
            Vector3 color = new Vector3((byte)texels[i], (byte)(texels[i] >> 8), (byte)(texels[i] >> 16)) / 255;
            // Light can push a channel above 1; without the cap it would spill into the next
            // channel's bits.
            color = Vector3.Min(combine(color, value), Vector3.One) * 255;
            texels[i] = (uint)color.X | ((uint)color.Y << 8) | ((uint)color.Z << 16) | 0xFF000000;
        }
    }

    private Vector3 SoftColor(Vector2 at)
    {
        float broad = Noise.Value(at * 0.22f, 2), fine = Noise.Value(at * 1.1f, 3), ragged = (Noise.Value(at * 2.3f, 4) - 0.5f) * 0.55f;
        Vector3 color = Mud * 0.8f;
        foreach (GroundPatch patch in _terrain.Patches)
        {
            // A cheap test that spares the outline's distance for patches too far away to tint
            // this point.
            if (!patch.Outline.Bounds.Grown(1).Contains(at))
                continue;
            float distance = patch.Outline.Distance(at);
            Vector3 own = patch.Kind switch
            {
                GroundKind.Grass => Mix(Mix(Moss, River, 0.12f) * 0.92f, Mix(Moss, Lantern, 0.14f) * 1.1f, broad),
                GroundKind.Moor => Mix(Mix(Moss, River, 0.3f) * 0.85f, Mix(Moss, Earth, 0.25f) * 1.1f, broad),
                GroundKind.Earth => Mix(Mix(Mix(Earth, Moss, 0.3f), Straw, 0.2f), Mix(Mix(Earth, Moss, 0.2f), Mist, 0.25f), broad),
                GroundKind.Mud => Mud * (0.96f + (0.08f * broad)),
                GroundKind.Shallows =>
                    Mix(Mix(Moss, Mist, 0.25f), Mix(River, Moss, 0.1f + (0.3f * broad)) * 1.1f, Noise.Smooth(-distance / 1.6f)),
                _ => Mix(Stone(0.2f), Moss * 0.7f, broad),
            };
            // Later patches cover earlier ones. Distance is negative inside; without the ragged
            // term the argument falls from 1 to 0 between -0.19 and 0.19. Kinds up to Moor reach
            // 0.4 further out, which relies on the order of the GroundKind values.
            color = Mix(color, own, Noise.Smooth(0.5f - ((distance + ragged - (patch.Kind <= GroundKind.Moor ? 0.4f : 0)) * 2.6f)));
        }
        // Ground darkens as it nears the water: the argument is 0 at height 0.3 and 1 at height 0.
        float wet = Noise.Smooth((0.3f - _terrain.HeightAt(at)) / 0.3f);
        // The comparison is exact, so it holds where HeightAt yields the very constant; there the
        // wet tint is left out.
        bool isAtWall = _terrain.HeightAt(at) == Terrain.BedHeight;
        return Mix(color * (0.92f + (0.16f * fine)), Mix(Earth, Night, 0.55f), isAtWall ? 0 : wet);
    }

    /// <summary>
    /// Collects the light and the shadows that can reach the region once, then returns a function
    /// that Blend calls for each sample.
    /// </summary>
    private Func<Vector2, Vector3> Lighting()
    {
        EveningLight light = plan.LightIn(region);
        (Vector2 Middle, Vector2 Radius, float Darkness)[] shadows =
            [.. plan.Sites.SelectMany(site => site.Shadows)
                .Where(shadow => region.Grown(shadow.Radius.Length() + 1).Contains(shadow.Middle))];
        return at =>
        {
            float open = 1;
            foreach ((Vector2 middle, Vector2 radius, float darkness) in shadows)
            {
                // The last light comes from the north-west.
                Vector2 from = (at - middle - new Vector2(0.25f, -0.25f)) / radius;
                // Beyond twice the radius the argument below is already negative, so skipping
                // changes nothing. Equal radii give a round shadow; others use squared components,
                // which gives a rectangle with rounded corners. Factors multiply, so overlapping
                // shadows deepen gradually.
                if (from.LengthSquared() < 4)
                    open *= 1 - (darkness * Noise.Smooth((1.35f - (radius.X == radius.Y ? from : from * from).Length()) / 0.8f));
            }
            // Full shadow still lets through 5% of the green and 20% of the blue, so it turns
            // bluish rather than black.
            return light.At(at.AtHeight(Terrain.LandHeight), Vector3.UnitY) * Mix(new Vector3(0, 0.05f, 0.2f), Vector3.One, open);
        };
    }

    private void Pave(GroundPatch patch)
    {
        if (patch.Kind == GroundKind.Circle)
            PaveInRings(patch.Outline.Bounds);
        if (patch.Kind != GroundKind.Paving)
            return;
        var slab = new Vector2(1, 2 / 3f);
        foreach ((int column, int row) in region.Grown(2).Cells(slab))
        {
            // Neighbouring slabs compute their shared joint from the same number and row, so they
            // meet without overlap or hole.
            float left = Joint(column), right = Joint(column + 1);
            // The slab's middle decides for the whole slab, so slabs at the border stay uncut and
            // may stick out a little.
            if (patch.Outline.Distance(new Vector2((left + right) / 2, (row + 0.5f) * slab.Y)) > 0)
                continue;
            var stone = new SKRect(left + 0.025f, (row * slab.Y) + 0.025f, right - 0.025f, ((row + 1) * slab.Y) - 0.025f);
            Vector3 color = SlabColor(column, row);
            // Three layers make the relief. Top is the southern edge here, since y points north:
            // the dark layer stays visible in the south, the pale one in the west and north, and
            // the face covers the rest.
            canvas.DrawRoundRect(stone, 0.1f, 0.1f, Fill(color * 0.76f));
            canvas.DrawRoundRect(stone with { Top = stone.Top + 0.05f }, 0.1f, 0.1f, Fill(color * 1.1f));
            canvas.DrawRoundRect(new SKRect(stone.Left + 0.03f, stone.Top + 0.05f, stone.Right, stone.Bottom - 0.035f), 0.09f, 0.09f,
                Fill(color));

            // Odd rows are shifted by half a slab; the bit test also works for negative rows. With
            // hashes from 0 to 1 a joint strays by at most 0.225, so a slab stays at least 0.55
            // wide.
            float Joint(int number) => number + ((row & 1) * 0.5f) + ((Noise.Hash(number, row, 7) - 0.5f) * 0.45f);
        }
    }

    private void PaveInRings(Region bounds)
    {
        const float Ring = 0.7f;
        // A width of 7.2 gives 5 rings: a round middle stone and four rings of arcs.
        int rings = (int)(bounds.Size.X / 2 / Ring);
        canvas.DrawCircle(bounds.Middle.X, bounds.Middle.Y, (rings * Ring) + 0.05f, Fill(Stone(0.16f)));
        canvas.DrawCircle(bounds.Middle.X, bounds.Middle.Y, Ring - 0.03f, Fill(Stone(0.7f)));
        // Round caps would run over the gaps between the stones. The shared paint gets them back
        // at the end for the strokes that follow.
        paint.StrokeCap = SKStrokeCap.Butt;
        for (int ring = 1; ring < rings; ring++)
        {
            float radius = (ring + 0.5f) * Ring, gap = float.RadiansToDegrees(0.055f / radius);
            // Stones are about one unit long at any radius: a radius of 1.05 gives 6, each 1.1
            // long.
            int stones = (int)(radius * 6.5f);
            var circle = SKRect.Create(bounds.Middle.X - radius, bounds.Middle.Y - radius, 2 * radius, 2 * radius);
            for (int i = 0; i < stones; i++)
            {
                Vector3 color = ring == rings - 1 || ring == 2 ? Mix(SlabColor(i, ring), River, 0.3f) * 0.9f : SlabColor(i, ring) * 1.12f;
                canvas.DrawArc(circle, (i + (ring * 0.37f)) * 360 / stones, (360f / stones) - gap, false, Stroke(color, Ring - 0.055f));
            }
        }
        paint.StrokeCap = SKStrokeCap.Round;
    }

    private static Vector3 SlabColor(int column, int row) =>
        Mix(Mix(Stone(0.5f + (0.17f * Noise.Hash(column, row, 8))), Moss, 0.1f), Noise.Hash(column, row, 9) < 0.5f ? River : Straw,
            0.09f * Noise.Hash(column, row, 10));

    /// <summary>Tufts, flowers, pebbles and ripples.</summary>
    private void Strew()
    {
        const float Spacing = 0.42f;
        // The margin of 1 catches things rooted outside the region that reach into it. Later
        // strokes cover earlier ones, so the order of the cells matters.
        foreach ((int column, int row) in region.Grown(1).Cells(new Vector2(Spacing)).Reverse())
        {
            Vector2 at = new Vector2(column + Noise.Hash(column, row, 1), row + Noise.Hash(column, row, 2)) * Spacing;
            float chance = Noise.Hash(column, row, 3), size = 0.7f + (0.6f * Noise.Hash(column, row, 4)), lush = Noise.Value(at * 0.45f, 5);
            // One chance decides what a cell gets, and the first matching case wins. A place
            // outside the patches gives null and stays empty.
            switch (_terrain.PatchAt(at)?.Kind)
            {
                // At a lush of 0.8 flowers need a chance above 0.9. At 1 their range overlaps that
                // of the tufts, so this case must stand first.
                case GroundKind.Grass or GroundKind.Moor when chance > 0.96f - (0.3f * Math.Max(0, lush - 0.6f)) && lush > 0.5f:
                    Flower(at, size, Noise.Value(at * 0.15f, 6) < 0.5f ? Paper : Gold);
                    break;
                case GroundKind.Grass or GroundKind.Moor when chance < 0.3f + (0.6f * lush):
                case GroundKind.Earth or GroundKind.Mud or GroundKind.Paving when chance < 0.03f * lush:
                    Tuft(at, size, Noise.Hash(column, row, 5));
                    break;
                case GroundKind.Earth or GroundKind.Mud when chance > 0.87f:
                    canvas.DrawOval(at.X + 0.015f, at.Y - 0.03f, 0.085f * size * size, 0.07f * size * size, Fill(Night, 0.3f));
                    canvas.DrawOval(at.X, at.Y, 0.075f * size * size, 0.06f * size * size, Fill(Stone(0.1f + (0.42f * size))));
                    break;
                // Pebbles have already taken the chances above 0.87, which leaves 0.6 to 0.87.
                case GroundKind.Earth or GroundKind.Mud when chance > 0.6f:
                    canvas.DrawLine(at.X, at.Y, at.X + (0.3f * size), at.Y + ((lush - 0.5f) * 0.2f),
                        Stroke(size > 1 ? Straw : Night, 0.06f, 0.09f));
                    break;
                case GroundKind.Shallows when chance > 0.995f - (0.25f * Math.Max(0, lush - 0.66f)):
                    canvas.DrawCircle(at.X + 0.03f, at.Y - 0.05f, 0.29f * size, Fill(Night, 0.3f));
                    // The sweep of 325 degrees, closed through the middle, leaves a notch; the
                    // size also sets where it points.
                    canvas.DrawArc(SKRect.Create(at.X - (0.28f * size), at.Y - (0.28f * size), 0.56f * size, 0.56f * size), size * 900,
                        325, true, Fill(Moss * (0.6f + (0.6f * size))));
                    break;
                case GroundKind.Shallows when chance < 0.16f:
                    // With y pointing north, 270 degrees is south, so the arc bulges towards the
                    // bottom of the picture.
                    canvas.DrawArc(SKRect.Create(at.X - size, at.Y, size * 2, size), 235, 70, false, Stroke(Mist, 0.045f, 0.3f * lush));
                    break;
                case GroundKind.Paving or GroundKind.Circle when chance > 1 - (0.1f * lush * lush):
                    canvas.DrawOval(at.X, at.Y, 0.05f * size, 0.04f * size, Fill(Blossom));
                    break;
            }
        }
    }

    private void Tuft(Vector2 at, float size, float light)
    {
        Vector3 color = Mix(Mix(Moss, River, 0.2f) * 0.68f, Mix(Moss, Lantern, 0.16f) * 1.38f, light);
        for (int blade = -1; blade <= 1; blade++)
        {
            // At size 1 the middle blade is 0.3 tall and the outer ones 0.22; light also tilts the
            // tuft, by up to 0.04 either way.
            Vector2 tip = at + (new Vector2((blade * 0.11f) + ((light - 0.5f) * 0.08f), 0.3f - (0.08f * blade * blade)) * size);
            canvas.DrawLine(at.X + (blade * 0.035f), at.Y, tip.X, tip.Y, Stroke(color, 0.036f, 0.85f));
        }
    }

    private void Flower(Vector2 at, float size, Vector3 color)
    {
        for (int petal = 0; petal < 5; petal++)
        {
            // Adding the size turns the petals, so flowers of different sizes do not line up.
            Vector2 middle = at + (Noise.Circle((petal / 5f) + size).Ground() * 0.048f * size);
            canvas.DrawCircle(middle.X, middle.Y, 0.034f * size, Fill(color));
        }
        canvas.DrawCircle(at.X, at.Y, 0.024f, Fill(Lantern));
    }

    /// <summary>
    /// Changes and returns the shared paint, so draw with it before the next Fill or Stroke. The
    /// cap is left as it was.
    /// </summary>
    private SKPaint Fill(Vector3 color, float opacity = 1)
    {
        (paint.IsStroke, paint.Color) = (false, ToColor(color, opacity));
        return paint;
    }

    private SKPaint Stroke(Vector3 color, float width, float opacity = 1)
    {
        (paint.IsStroke, paint.StrokeWidth, paint.Color) = (true, width, ToColor(color, opacity));
        return paint;
    }
}
