/*
 * Paints a whole landscape with code and returns it as a JPEG. Paint makes a bitmap of half
 * floats, lets a short-lived instance draw on it, and has AddGrain turn the result into 8-bit
 * colours. The instance holds the canvas, the measures, the hour and one random sequence, which
 * its methods share. PaintAll calls them from back to front, and the order counts twice: later
 * things cover earlier ones, and Water mirrors whatever is already there. Places and most sizes
 * are shares of width or height, and nearly all colours are mixed from eight palette colours.
 */
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>
/// Paints the village at the river, seen from the water, with the evening light from the left. The client's first pictures are
/// painted here too: the notice shows the last light before the lamps are lit, the loading screen the same place a little later.
/// </summary>
internal sealed class RiverPicture
{
    /// <summary>
    /// Looked up once for the class. Mix derives the other shades from these, so a change in the
    /// palette runs through the whole picture.
    /// </summary>
    private static readonly SKColor s_night = Palette.Find(null, "night"), s_river = Palette.Find(null, "river"),
        s_mist = Palette.Find(null, "mist");
    private static readonly SKColor s_gold = Palette.Find(null, "lantern"), s_red = Palette.Find(null, "red"),
        s_moss = Palette.Find(null, "moss");
    private static readonly SKColor s_earth = Palette.Find(null, "earth"), s_paper = Palette.Find(null, "paper");

    /// <summary>
    /// Borrowed from Paint, which disposes it once PaintAll is done.
    /// </summary>
    private readonly SKCanvas _canvas;
    /// <summary>
    /// One sequence for all methods: a draw added or removed in Sky moves every house and tree
    /// after it. No draw depends on the hour, so the same seed and size give the same village at
    /// sunset and at dusk.
    /// </summary>
    private readonly Random _random;
    private readonly float _width;
    private readonly float _height;

    /// <summary>0 is sunset, with no lamp lit yet; 1 is dusk, and every lamp burns.</summary>
    private readonly float _dusk;

    /// <summary>Where the far bank meets the water.</summary>
    private readonly float _shore;

    private RiverPicture(SKCanvas canvas, int width, int height, float dusk, int seed)
    {
        (_canvas, _width, _height, _dusk, _random) = (canvas, width, height, dusk, new Random(seed));
        // At a height of 900 the shore lies at 558.
        _shore = height * 0.62f;
    }

    /// <summary>
    /// A JPEG file: "width" (1600), "height" (900), "dusk" (1: the lamps burn; 0: not yet) and "seed" (7), which builds another village.
    /// </summary>
    [Recipe("river picture")]
    public static byte[] Paint(JsonObject parameters)
    {
        int width = (int?)parameters["width"] ?? 1600, height = (int?)parameters["height"] ?? 900;
        // Half floats keep the fine steps of the gradients, and of the many translucent layers
        // over them, until AddGrain rounds once.
        using var fine = new SKBitmap(width, height, SKColorType.RgbaF16, SKAlphaType.Premul);
        // The canvas is disposed before the pixels are read. The bitmap is handed over as well,
        // since Water needs a copy of what has been painted.
        using (var canvas = new SKCanvas(fine))
            new RiverPicture(canvas, width, height, (float?)parameters["dusk"] ?? 1, (int?)parameters["seed"] ?? 7).PaintAll(fine);
        using SKBitmap grained = AddGrain(fine);
        using SKImage picture = SKImage.FromBitmap(grained);
        using SKData jpeg = picture.Encode(SKEncodedImageFormat.Jpeg, 93);
        return jpeg.ToArray();
    }

    /// <summary>An evening sky has fewer shades than a screen needs to look smooth; a little grain hides the steps.</summary>
    private static SKBitmap AddGrain(SKBitmap fine)
    {
        // In steps of the 8-bit scale: the grain moves a channel by less than 2.2 of 255.
        const float Strength = 2.2f;
        // A sequence of its own with a fixed seed, so the grain is the same in each picture of one
        // size and leaves the village's sequence alone.
        var random = new Random(1);
        // Four values per pixel, in the order red, green, blue, alpha. The index 4 * i below
        // counts on rows that follow each other without padding.
        ReadOnlySpan<Half> values = MemoryMarshal.Cast<byte, Half>(fine.GetPixelSpan());
        var colors = new SKColor[fine.Width * fine.Height];
        for (int i = 0; i < colors.Length; i++)
        {
            // The difference of two even draws lies mostly near 0 and seldom near the limits. One
            // value serves all three channels, so the grain changes the brightness and hardly the
            // hue.
            float grain = (random.NextSingle() - random.NextSingle()) * Strength;
            // Alpha isn't read: Sky has covered the whole canvas with opaque colour.
            colors[i] = new SKColor(Shade(values[4 * i], grain), Shade(values[(4 * i) + 1], grain), Shade(values[(4 * i) + 2], grain));
        }
        return new SKBitmap(fine.Width, fine.Height, SKColorType.Rgba8888, SKAlphaType.Opaque) { Pixels = colors };

        // The cast cuts off the fraction, so 0.5 is added to round: without grain, 0.3 gives 76.5
        // + 0.5 = 77. The clamp comes before the cast, since grain can push black below 0 and
        // white above 255.
        static byte Shade(Half value, float grain) => (byte)Math.Clamp(((float)value * 255) + 0.5f + grain, 0, 255);
    }

    /// <summary>
    /// Back to front. What is to appear in the reflection must be painted before Water, and what
    /// must stay sharp on top of the water after it.
    /// </summary>
    private void PaintAll(SKBitmap bitmap)
    {
        Sky();
        Hills();
        // The houses stand a little above the shore line, 5.4 pixels at a height of 900, and 54
        // pixels is then the measure for their size.
        Village(_shore - (_height * 0.006f), _height * 0.06f);
        MistBand(_shore - (_height * 0.02f), 0.5f);
        // Water draws into the same bitmap it mirrors, so it reads from a copy; otherwise its
        // upper rows could turn up in the reflection again.
        using (SKBitmap above = bitmap.Copy())
            Water(above);
        // Covers the seam between the village and the water.
        Bank();
        Boats();
        Willow();
        LanternString();
        Geese();
        Shade();
    }

    private void Sky()
    {
        using var paint = new SKPaint { IsAntialias = true };
        // Ends at 0.64 of the height, just below the shore at 0.62, so the horizon is nearly pure
        // gold.
        paint.Shader = Linear(new(0, 0), new(0, _height * 0.64f),
            [s_night, Mix(s_night, s_river, 0.55f), Mix(s_river, s_mist, 0.25f), Mix(s_gold, s_mist, 0.45f), s_gold],
                [0, 0.3f, 0.58f, 0.85f, 1]);
        _canvas.DrawRect(0, 0, _width, _height, paint);
        // The sun has just gone, to the left.
        paint.Shader = Radial(new(_width * 0.16f, _height * 0.57f), _width * 0.62f,
            [Mix(Mix(s_gold, s_paper, 0.45f), s_gold, _dusk).WithAlpha(235), Faded(Mix(s_gold, s_red, 0.45f), 175, 130),
                s_red.WithAlpha(0)], [0, 0.38f, 1]);
        _canvas.DrawRect(0, 0, _width, _height, paint);
        // Night comes from the right.
        paint.Shader = Linear(new(_width * 0.35f, 0), new(_width, _height * 0.1f), [s_night.WithAlpha(0), Faded(s_night, 60, 150)]);
        _canvas.DrawRect(0, 0, _width, _height * 0.7f, paint);
        // While a shader is set, the paint takes its colours from it and the stars' own colour
        // would be lost.
        paint.Shader = null;
        for (int i = 0; i < 130; i++)
        {
            // The power draws the stars upwards: a draw of 0.5 gives 0.33, which is 0.11 of the
            // height instead of 0.17.
            float x = _random.NextSingle() * _width, y = MathF.Pow(_random.NextSingle(), 1.6f) * _height * 0.34f;
            // No stars in the left 15 percent, where the sky still glows, and fewer to be seen
            // towards the horizon. At 0.65 of the width and the very top the value is 0.5.
            float fade = Math.Clamp((x / _width) - 0.15f, 0, 1) * (1 - (y / (_height * 0.36f)));
            // At most 229 × 0.85, about 195, so it fits the byte in Faded.
            float strength = fade * (90 + _random.Next(140));
            paint.Color = Faded(s_paper, strength * 0.25f, strength);
            _canvas.DrawCircle(x, y, 0.5f + (_random.NextSingle() * 1.1f), paint);
        }
        // A thin moon.
        using var moon = new SKPathBuilder();
        moon.AddCircle(_width * 0.70f, _height * 0.15f, _height * 0.033f);
        using var bite = new SKPathBuilder();
        // The circle that is cut away sits a little to the right and higher, so the crescent that
        // remains faces the sunset on the left.
        bite.AddCircle(_width * 0.70f + _height * 0.015f, _height * 0.143f, _height * 0.030f);
        using SKPath full = moon.Detach(), shadow = bite.Detach(), crescent = full.Op(shadow, SKPathOp.Difference)!;
        paint.Color = s_paper.WithAlpha(40);
        paint.MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, _height * 0.02f);
        _canvas.DrawCircle(_width * 0.70f, _height * 0.15f, _height * 0.05f, paint);
        // Without this the crescent would be blurred like the glow behind it.
        paint.MaskFilter = null;
        paint.Color = s_paper.WithAlpha(235);
        _canvas.DrawPath(crescent, paint);
        // After the stars, so that clouds pass in front of them.
        Clouds();
    }

    private void Clouds()
    {
        using var paint = new SKPaint { IsAntialias = true };
        for (int i = 0; i < 26; i++)
        {
            float y = _height * (0.2f + (_random.NextSingle() * 0.3f)), x = _random.NextSingle() * _width;
            float length = _width * (0.1f + (_random.NextSingle() * 0.3f));
            // Bands low in the sky are thicker: the last factor runs from 0.7 at the upper limit
            // to 1 at the lower one.
            float thick = _height * (0.004f + (_random.NextSingle() * 0.012f)) * (0.5f + (y / _height));
            // Full light up to 0.12 of the width, none from 0.92 on.
            float lit = Math.Clamp(1.15f - (x / _width * 1.25f), 0, 1);
            SKColor color = Mix(Mix(s_river, s_night, 0.35f), Mix(s_gold, s_red, 0.35f), lit * 0.9f);
            // At sunset the colour is pulled 60 percent towards the red gold, at dusk not at all.
            // Alpha stays at 175 or less.
            paint.Color = Faded(Mix(color, Mix(s_gold, s_red, 0.5f), 0.6f * (1 - _dusk)), 85 + (lit * 90), 50 + (lit * 90));
            paint.MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, thick * 0.9f);
            using var path = new SKPathBuilder();
            // Two curves between the same ends form a thin lens. A curve comes half as far as its
            // control point, so the band rises 1.1 times its thickness and sinks 0.4 times.
            path.MoveTo(x - length / 2, y);
            path.QuadTo(x, y - thick * 2.2f, x + length / 2, y);
            path.QuadTo(x, y + thick * 0.8f, x - length / 2, y);
            Draw(path, paint);
        }
    }

    private void Hills()
    {
        (float Top, float Rough, float Near)[] ranges = [(0.24f, 0.12f, 0.1f), (0.18f, 0.085f, 0.38f), (0.105f, 0.05f, 0.7f)];
        // From the farthest range to the nearest, so lower and darker ones cover the feet of those
        // behind.
        foreach ((float top, float rough, float near) in ranges)
        {
            // One phase for each wave below, drawn before the outline so that the step of x
            // doesn't change the random sequence.
            float[] phases = [.. Enumerable.Range(0, 9).Select(_ => _random.NextSingle() * MathF.Tau)];
            using var path = new SKPathBuilder();
            path.MoveTo(0, _shore + 2);
            for (float x = 0; x <= _width + 4; x += 3)
            {
                float t = x / _width, y = 0;
                // Each wave is 1.72 times as fast as the one before and 1.78 times as weak; the
                // ninth adds only about a hundredth of the first.
                for (int k = 0; k < phases.Length; k++)
                    y += MathF.Sin((t * MathF.Tau * MathF.Pow(1.72f, k) * 0.62f) + phases[k]) / MathF.Pow(1.78f, k);
                // Lower where the sun went down.
                float dip = 1 - (0.42f * MathF.Exp(-MathF.Pow((t - 0.17f) / 0.16f, 2)));
                // The dip lowers the body of the range and leaves its roughness. At a height of
                // 900 the farthest range is 216 pixels high, and about 125 where the dip is
                // deepest.
                path.LineTo(x, _shore - ((_height * top * dip) + (y * _height * rough * 0.4f)));
            }
            path.LineTo(_width, _shore + 2);
            path.Close();
            // Nearer ranges take more of the night: a share of 0.255 for the farthest and 0.585
            // for the nearest.
            SKColor left = Mix(Mix(s_gold, s_red, 0.4f), s_night, 0.2f + (near * 0.55f));
            SKColor right = Mix(Mix(s_river, s_mist, 0.28f * (1 - near)), s_night, 0.3f + (near * 0.48f));
            using var paint = new SKPaint { IsAntialias = true };
            paint.Shader = Linear(new(0, 0), new(_width, 0), [left, Mix(left, right, 0.65f), right], [0, 0.36f, 0.8f]);
            Draw(path, paint);
            // Saved here and restored below, so the clip holds for this range's mist only; kept,
            // it would cut the next range to this outline.
            _canvas.Save();
            using (SKPath range = path.Snapshot())
                _canvas.ClipPath(range, antialias: true);
            // Mist gathers at the foot and thins out towards the top. Its alpha is 115 on the
            // farthest range and 86 on the nearest.
            paint.Shader = Linear(new(0, _shore - (_height * top)), new(0, _shore),
                [s_mist.WithAlpha(0), Mix(s_mist, s_gold, 0.35f).WithAlpha((byte)(120 * (1 - (near * 0.4f))))]);
            _canvas.DrawRect(0, 0, _width, _shore + 2, paint);
            _canvas.Restore();
        }
    }

    /// <summary>A row of houses with curved roofs along the water.</summary>
    private void Village(float ground, float size)
    {
        // The left 30 percent stays open for the glow of the sunset.
        float x = _width * 0.30f;
        while (x < _width * 0.97f)
        {
            float scale = size * (0.75f + (_random.NextSingle() * 0.6f));
            // About one house in eight is a tower: narrow, with higher floors and always three of
            // them.
            bool tower = _random.NextSingle() < 0.13f;
            float width = scale * (tower ? 1.1f : 1.3f + _random.NextSingle());
            House(x + width / 2, ground + _random.NextSingle() * size * 0.12f, width, scale * (tower ? 0.85f : 0.62f),
                tower ? 3 : _random.NextSingle() < 0.35f ? 2 : 1, x / _width);
            if (_random.NextSingle() < 0.5f)
                Tree(x + width * 1.05f, ground + size * 0.06f, scale * (0.8f + _random.NextSingle() * 0.8f), x / _width);
            // A step below 1 lets the next house overlap this one, a step above 1 leaves a gap, up
            // to 24 percent of the width.
            x += width * (0.82f + _random.NextSingle() * 0.42f);
        }
    }

    /// <summary>
    /// The x is the middle of the house and ground its foot; place is its share of the picture's
    /// width and sets how much evening light falls on it.
    /// </summary>
    private void House(float x, float ground, float width, float floor, int floors, float place)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // May exceed 1: at place 0.3 it is 0.77 at dusk and 1.22 at sunset. It's only used times
        // 0.42 or less, so the shares given to Mix stay below 1.
        float lit = Math.Clamp(1.1f - place * 1.1f, 0, 1) + (0.45f * (1 - _dusk));
        for (int level = 0; level < floors; level++)
        {
            // Each floor is a fifth of the full width narrower than the one below, so three floors
            // measure 1, 0.8 and 0.6. They stand 1.32 floors apart, and the 0.32 between them
            // shows the lower roof.
            float part = 1 - (level * 0.2f), half = width * part / 2, bottom = ground - (level * floor * 1.32f), top = bottom - floor;
            SKColor wall = Mix(Mix(s_paper, s_earth, 0.55f), s_night, 0.5f);
            paint.Color = SKColors.Black;
            paint.Shader = Linear(new(x - half, 0), new(x + half, 0), [Mix(wall, s_gold, 0.32f * lit), wall, Mix(wall, s_night, 0.35f)]);
            _canvas.DrawRect(x - (half * 0.86f), top, half * 1.72f, floor + 1, paint);
            paint.Shader = null;
            // With half = 40 and floor = 30 it is 68.8 / 15, cut to 4. Low or narrow houses still
            // get two.
            int windows = Math.Max(2, (int)(half * 1.72f / (floor * 0.5f)));
            float step = half * 1.66f / windows;
            for (int i = 0; i < windows; i++)
            {
                // Leaves the wall bare here, in a good quarter of the places.
                if (_random.NextSingle() < 0.28f)
                    continue;
                float wx = x - (half * 0.83f) + (i * step) + (step * 0.2f), wy = top + floor * 0.34f, ww = step * 0.6f, wh = floor * 0.42f;
                SKColor dark = Mix(Mix(s_night, s_river, 0.35f), s_gold, 0.25f * lit);
                // At sunset this is the dark pane, at dusk the full lamp light, which is redder in
                // one window of four.
                SKColor glow = Mix(dark, Mix(s_gold, _random.NextSingle() < 0.25f ? s_red : s_paper, 0.25f), _dusk);
                paint.Color = Faded(glow, 0, 70);
                paint.MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, floor * 0.22f);
                _canvas.DrawRect(wx - ww * 0.3f, wy - wh * 0.2f, ww * 1.6f, wh * 1.5f, paint);
                paint.MaskFilter = null;
                paint.Color = glow;
                _canvas.DrawRect(wx, wy, ww, wh, paint);
                // A bar down the middle of the pane, at least 0.6 pixels wide so that it doesn't
                // vanish in small houses.
                paint.Color = s_night.WithAlpha(150);
                _canvas.DrawRect(wx + ww * 0.46f, wy, Math.Max(0.6f, ww * 0.08f), wh, paint);
            }
            using var roof = new SKPathBuilder();
            // The ridge lies above the wall and the eave just below its top, so the roof hides the
            // upper rim of the wall. It juts out 16 percent on both sides.
            float ridge = top - floor * (0.62f - (level * 0.04f)), eave = top + floor * 0.1f, over = half * 1.16f;
            roof.MoveTo(x - over, eave - floor * 0.13f);
            roof.QuadTo(x - half * 0.62f, eave - floor * 0.1f, x - half * 0.52f, ridge);
            roof.LineTo(x - half * 0.58f, ridge - floor * 0.1f);
            roof.QuadTo(x, ridge + floor * 0.02f, x + half * 0.58f, ridge - floor * 0.1f);
            roof.LineTo(x + half * 0.52f, ridge);
            roof.QuadTo(x + half * 0.62f, eave - floor * 0.1f, x + over, eave - floor * 0.13f);
            roof.QuadTo(x + half * 0.8f, eave + floor * 0.08f, x, eave + floor * 0.06f);
            roof.QuadTo(x - half * 0.8f, eave + floor * 0.08f, x - over, eave - floor * 0.13f);
            SKColor tile = Mix(s_night, s_river, 0.22f);
            // The alpha of the paint also thins a shader. The window bars have left it at 150, so
            // it is set back to opaque here.
            paint.Color = SKColors.Black;
            paint.Shader = Linear(new(x - over, 0), new(x + over, 0),
                [Mix(tile, s_gold, 0.42f * lit), Mix(tile, s_earth, 0.25f), Mix(tile, s_night, 0.4f)]);
            Draw(roof, paint);
            paint.Shader = null;
            Lantern(x - over * 0.9f, eave + floor * 0.1f, floor * 0.11f);
            // Higher houses always carry the second lantern and take no random number for it;
            // houses of one floor get it half of the time.
            if (floors > 1 || _random.NextSingle() < 0.5f)
                Lantern(x + over * 0.9f, eave + floor * 0.1f, floor * 0.11f);
        }
    }

    private void Lantern(float x, float y, float r)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // The glow reaches seven radii and is fully transparent at sunset; only the unlit body is
        // seen then.
        paint.Shader = Radial(new(x, y), r * 7, [Faded(s_gold, 0, 130), Faded(s_red, 0, 40), s_red.WithAlpha(0)], [0, 0.4f, 1]);
        _canvas.DrawCircle(x, y, r * 7, paint);
        SKColor unlit = Mix(s_red, s_night, 0.35f);
        // The gradient is a little larger than the body, so the rim doesn't reach the last colour
        // everywhere.
        paint.Shader = Radial(new(x, y), r * 1.2f,
            [Mix(unlit, Mix(s_gold, s_paper, 0.6f), _dusk), Mix(unlit, s_gold, _dusk), Mix(unlit, s_red, _dusk)], [0, 0.5f, 1]);
        _canvas.DrawOval(x, y, r, r * 1.15f, paint);
        paint.Shader = null;
    }

    private void Tree(float x, float ground, float size, float place)
    {
        using var paint = new SKPaint { IsAntialias = true };
        paint.Color = Mix(s_earth, s_night, 0.65f);
        _canvas.DrawRect(x - size * 0.03f, ground - size * 0.6f, size * 0.06f, size * 0.6f, paint);
        float lit = Math.Clamp(1 - place, 0, 1);
        for (int i = 0; i < 46; i++)
        {
            // The root spreads the leaves evenly over the crown; without it they would crowd in
            // the middle.
            float a = _random.NextSingle() * MathF.Tau, d = MathF.Sqrt(_random.NextSingle()) * size * 0.34f;
            float lx = x + MathF.Cos(a) * d, ly = ground - size * 0.78f + MathF.Sin(a) * d * 0.8f;
            // Leaves on the left catch the light: 0.45 above the trunk, 1 from 0.275 of the size
            // to its left.
            float side = Math.Clamp((x - lx) / (size * 0.5f) + 0.45f, 0, 1);
            paint.Color = Mix(Mix(s_moss, s_night, 0.72f), Mix(s_moss, s_gold, 0.35f), side * 0.55f * lit + 0.06f).WithAlpha(225);
            _canvas.DrawCircle(lx, ly, size * (0.05f + _random.NextSingle() * 0.06f), paint);
        }
    }

    private void MistBand(float y, float strength)
    {
        using var paint = new SKPaint();
        // Densest just above the shore line, with an alpha of 70 at a strength of 0.5. It is clear
        // at both ends, so the larger rectangle below shows no border.
        paint.Shader = Linear(new(0, y - _height * 0.06f), new(0, y + _height * 0.035f),
            [s_mist.WithAlpha(0), Mix(s_mist, s_gold, 0.35f).WithAlpha((byte)(140 * strength)), s_mist.WithAlpha(0)], [0, 0.72f, 1]);
        _canvas.DrawRect(0, y - _height * 0.07f, _width, _height * 0.12f, paint);
    }

    private void Water(SKBitmap above)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // The far bank and the sky upside down, broken by the waves: each row is shifted and stretched a little.
        using SKImage image = SKImage.FromBitmap(above);
        var sampling = new SKSamplingOptions(SKFilterMode.Linear);
        for (float y = _shore; y < _height; y += 1)
        {
            float depth = (y - _shore) / (_height - _shore);
            // Going down one row on the water goes up 1.28 rows in the picture, which squeezes the
            // reflection: 100 rows below the shore shows the row 129 above it.
            float from = _shore - ((y - _shore) * 1.28f) - 1;
            // Two waves of unlike length, so the ripple doesn't repeat in an even pattern.
            float wave = (MathF.Sin(y * 0.42f) * 1.1f) + (MathF.Sin((y * 0.131f) + 1) * 2.1f);
            // The sideways shift grows twelvefold, from a factor of 0.5 at the shore to 6 at the
            // lower border.
            float shift = (wave + ((_random.NextSingle() - 0.5f) * 2.4f)) * (0.5f + (depth * 5.5f));
            from += MathF.Sin(y * 0.9f) * (1 + depth * 6);
            // The limits keep the strip inside the copy where the waves push it above the top. A
            // strip of one row is drawn 1.6 high, so neighbours overlap and leave no gaps.
            _canvas.DrawImage(image, new SKRect(0, Math.Max(0, from), _width, Math.Max(1, from + 1)),
                new SKRect(shift - 12, y, _width + shift + 12, y + 1.6f), sampling, null);
        }
        paint.Shader = Linear(new(0, _shore), new(0, _height),
            [Mix(s_river, s_night, 0.3f).WithAlpha(60), Mix(s_night, s_river, 0.25f).WithAlpha(150), s_night.WithAlpha(235)],
                [0, 0.45f, 1]);
        _canvas.DrawRect(0, _shore, _width, _height - _shore, paint);
        // The evening lies on the water.
        paint.Shader = null;
        for (int i = 0; i < 900; i++)
        {
            // The power gathers the glints near the shore, where they lie closer together.
            float depth = MathF.Pow(_random.NextSingle(), 1.5f), y = _shore + depth * (_height - _shore) * 0.9f;
            // Centred almost below the set sun at 0.16 of the width; the trail widens from the
            // shore towards the viewer.
            float spread = _width * (0.05f + depth * 0.16f), x = _width * 0.165f + (Gauss() * spread);
            float length = (4 + _random.NextSingle() * 26) * (0.5f + depth * 2.4f);
            paint.Color = Mix(s_gold, s_paper, _random.NextSingle() * 0.5f).WithAlpha((byte)((1 - depth) * 120 + 10));
            _canvas.DrawRoundRect(x - length / 2, y, length, 0.8f + depth * 2, 1, 1, paint);
        }
        // Faint strokes over the whole water, light or dark by equal chance, with an alpha of 12
        // to 31.
        for (int i = 0; i < 420; i++)
        {
            float depth = _random.NextSingle(), y = _shore + depth * (_height - _shore);
            float x = _random.NextSingle() * _width, length = (8 + _random.NextSingle() * 46) * (0.4f + depth * 2);
            paint.Color = (_random.NextSingle() < 0.5f ? s_mist : s_night).WithAlpha((byte)(12 + _random.Next(20)));
            _canvas.DrawRoundRect(x, y, length, 0.7f + depth * 1.5f, 1, 1, paint);
        }
    }

    private void Bank()
    {
        using var paint = new SKPaint { IsAntialias = true, Color = Mix(s_earth, s_night, 0.78f) };
        using var line = new SKPathBuilder();
        line.MoveTo(_width * 0.24f, _shore + 1);
        // The bank rises over the first 0.06 of the width to 0.008 of the height, 7.2 pixels at
        // 900, so it begins flat on the water. The random part only roughens its edge.
        for (float x = _width * 0.24f; x <= _width; x += 14)
            line.LineTo(x,
                _shore - (Math.Min(1, (x - (_width * 0.24f)) / (_width * 0.06f)) * _height * 0.008f) + (_random.NextSingle() * 1.6f));
        line.LineTo(_width, _shore + (_height * 0.006f));
        line.LineTo(_width * 0.24f, _shore + (_height * 0.003f));
        line.Close();
        Draw(line, paint);
        // A landing stage.
        for (int i = 0; i < 7; i++)
            _canvas.DrawRect(_width * (0.53f + i * 0.011f), _shore - _height * 0.004f, 2.4f, _height * 0.032f, paint);
        _canvas.DrawRect(_width * 0.525f, _shore - _height * 0.004f, _width * 0.08f, _height * 0.006f, paint);
        Lantern(_width * 0.531f, _shore - _height * 0.03f, _height * 0.0055f);
        _canvas.DrawRect(_width * 0.5305f, _shore - _height * 0.024f, 1.6f, _height * 0.022f, paint);
    }

    private void Boats()
    {
        // The farther below the shore, the nearer and larger: the size is a little over 0.6 of
        // that distance in all three.
        Boat(_width * 0.375f, _shore + (_height * 0.10f), _height * 0.062f);
        Boat(_width * 0.71f, _shore + (_height * 0.052f), _height * 0.034f);
        Boat(_width * 0.205f, _shore + (_height * 0.035f), _height * 0.022f);
    }

    /// <summary>
    /// The y is about the waterline and s the unit for everything on board; the hull reaches from
    /// 1.75 units left of x to 1.8 units right.
    /// </summary>
    private void Boat(float x, float y, float s)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // Light on the water below the lantern.
        for (int i = 0; i < 11; i++)
        {
            // Streaks shrink from 0.75 to 0.3 units on the way down, and every second one is
            // shorter still, which breaks up the light.
            float length = s * (0.75f - i * 0.045f) * (i % 2 == 0 ? 1 : 0.6f);
            paint.Color = Faded(s_gold, 0, 120 - (i * 10));
            _canvas.DrawRoundRect(x + s * 0.95f - length / 2 + MathF.Sin(i * 2.1f) * s * 0.08f, y + s * (0.2f + i * 0.13f), length,
                s * 0.035f, 2, 2, paint);
        }
        using var hull = new SKPathBuilder();
        hull.MoveTo(x - s * 1.75f, y - s * 0.24f);
        hull.QuadTo(x - s * 1.2f, y + s * 0.02f, x, y + s * 0.02f);
        hull.QuadTo(x + s * 1.2f, y + s * 0.02f, x + s * 1.8f, y - s * 0.32f);
        hull.QuadTo(x + s * 1.35f, y + s * 0.24f, x + s * 0.9f, y + s * 0.24f);
        hull.LineTo(x - s * 0.95f, y + s * 0.24f);
        hull.QuadTo(x - s * 1.4f, y + s * 0.2f, x - s * 1.75f, y - s * 0.24f);
        // The streaks leave a translucent paint, with alpha 0 at sunset; without this line the
        // hull's shader would then draw nothing.
        paint.Color = SKColors.Black;
        paint.Shader = Linear(new(x - s * 1.8f, 0), new(x + s * 1.8f, 0),
            [Mix(Mix(s_earth, s_gold, 0.25f), s_night, 0.3f), Mix(s_earth, s_night, 0.7f)]);
        Draw(hull, paint);
        paint.Shader = null;
        using var roof = new SKPathBuilder();
        roof.MoveTo(x - s * 0.72f, y + s * 0.04f);
        roof.CubicTo(x - s * 0.7f, y - s * 0.72f, x + s * 0.5f, y - s * 0.72f, x + s * 0.52f, y + s * 0.04f);
        roof.Close();
        paint.Shader = Linear(new(x - s * 0.7f, 0), new(x + s * 0.5f, 0),
            [Mix(Mix(s_earth, s_gold, 0.35f), s_night, 0.4f), Mix(s_earth, s_night, 0.75f)]);
        Draw(roof, paint);
        paint.Shader = null;
        // The boatman.
        paint.Color = Mix(s_night, s_earth, 0.2f);
        _canvas.DrawRoundRect(x + s * 1.12f, y - s * 0.62f, s * 0.17f, s * 0.62f, s * 0.07f, s * 0.07f, paint);
        _canvas.DrawCircle(x + s * 1.205f, y - s * 0.71f, s * 0.095f, paint);
        using var hat = new SKPathBuilder();
        hat.MoveTo(x + s * 0.99f, y - s * 0.73f);
        hat.LineTo(x + s * 1.205f, y - s * 0.9f);
        hat.LineTo(x + s * 1.42f, y - s * 0.73f);
        hat.Close();
        Draw(hat, paint);
        // DrawLine strokes even though this paint fills. The smallest boat would get a pole of
        // 0.63 pixels at a height of 900, so 1 is the least.
        paint.StrokeWidth = Math.Max(1, s * 0.032f);
        _canvas.DrawLine(x + s * 1.32f, y - s * 1.05f, x + s * 1.62f, y + s * 0.5f, paint);
        Lantern(x + s * 0.72f, y - s * 0.3f, s * 0.1f);
    }

    private void Willow()
    {
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round };
        for (int i = 0; i < 40; i++)
        {
            // From 0.78 to 1.01 of the width, gathered towards the right border; the branches
            // start above the picture, so no trunk is needed.
            float x = _width * (1.01f - MathF.Pow(_random.NextSingle(), 1.25f) * 0.23f), top = -_height * 0.02f;
            // The last factor grows from about 0.5 on the left to 1.1 at the border, so the
            // branches shorten towards the middle of the picture.
            float length = _height * (0.14f + _random.NextSingle() * 0.32f) * (0.45f + (x / _width - 0.76f) * 2.6f);
            float sway = -_width * (0.006f + _random.NextSingle() * 0.02f);
            paint.Color = Mix(s_moss, s_night, 0.66f + _random.NextSingle() * 0.2f).WithAlpha(240);
            // Set anew for each branch, since the leaves change the same paint.
            paint.StrokeWidth = 1.3f;
            using var branch = new SKPathBuilder();
            branch.MoveTo(x, top);
            branch.QuadTo(x + sway * 0.2f, top + length * 0.6f, x + sway, top + length);
            Draw(branch, paint);
            using SKPath way = branch.Snapshot();
            using var measure = new SKPathMeasure(way);
            // Measured along the curve, so leaves keep an even distance however the branch bends:
            // 8.55 pixels at a height of 900.
            for (float d = _height * 0.02f; d < measure.Length; d += _height * 0.0095f)
            {
                measure.GetPositionAndTangent(d, out SKPoint at, out _);
                float side = _random.NextSingle() < 0.5f ? -1 : 1, leaf = _height * (0.011f + _random.NextSingle() * 0.01f);
                paint.StrokeWidth = _height * 0.0026f;
                paint.Color = Mix(Mix(s_moss, s_night, 0.6f), Mix(s_moss, s_gold, 0.4f), _random.NextSingle() * 0.35f).WithAlpha(235);
                _canvas.DrawLine(at.X, at.Y, at.X + side * leaf * 0.5f, at.Y + leaf, paint);
            }
        }
    }

    private void LanternString()
    {
        using var paint = new SKPaint
        {
            IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 1.4f, Color = s_night.WithAlpha(220)
        };
        // Both ends of the rope lie outside the picture. The middle point only pulls the curve
        // down and isn't touched by it.
        var from = new SKPoint(-_width * 0.01f, _height * 0.06f);
        var low = new SKPoint(_width * 0.13f, _height * 0.31f);
        var to = new SKPoint(_width * 0.36f, -_height * 0.01f);
        using var rope = new SKPathBuilder();
        rope.MoveTo(from);
        rope.QuadTo(low, to);
        Draw(rope, paint);
        using SKPath way = rope.Snapshot();
        using var measure = new SKPathMeasure(way);
        // Six lanterns at sevenths of the rope's length, so none hangs at an end.
        for (int i = 1; i < 7; i++)
        {
            measure.GetPositionAndTangent(measure.Length * i / 7f, out SKPoint at, out _);
            // The third is the largest, with 0.0195 of the height; the sixth has 0.0159.
            float r = _height * (0.0195f - MathF.Abs(i - 3) * 0.0012f);
            _canvas.DrawLine(at.X, at.Y, at.X, at.Y + r * 0.8f, paint);
            // The middle hangs 1.9 radii below the rope and the cap begins 1.12 above the middle,
            // so the thread of 0.8 radii just reaches it.
            BigLantern(at.X, at.Y + r * 1.9f, r);
        }
    }

    private void BigLantern(float x, float y, float r)
    {
        using var paint = new SKPaint { IsAntialias = true };
        paint.Shader = Radial(new(x, y), r * 4.6f, [Faded(s_gold, 0, 95), Faded(s_red, 0, 34), s_red.WithAlpha(0)], [0, 0.45f, 1]);
        _canvas.DrawCircle(x, y, r * 4.6f, paint);
        // Centred a little low. With the hour the colours run from plain red to a bright core with
        // a red rim.
        paint.Shader = Radial(new(x, y + r * 0.15f), r * 1.35f,
        [
            Mix(Mix(s_red, s_gold, 0.2f), Mix(s_gold, s_paper, 0.55f), _dusk), Mix(Mix(s_red, s_gold, 0.12f), s_gold, _dusk),
            Mix(s_red, s_gold, 0.2f * _dusk), Mix(s_red, s_night, 0.4f - (0.15f * _dusk)),
        ], [0, 0.35f, 0.78f, 1]);
        _canvas.DrawOval(x, y, r * 1.22f, r, paint);
        paint.Shader = null;
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = Math.Max(0.7f, r * 0.045f);
        paint.Color = Mix(s_red, s_night, 0.45f).WithAlpha(120);
        // Ovals of full height but less width look like the ribs of a round frame.
        foreach (float k in (float[])[0.35f, 0.75f])
            _canvas.DrawOval(x, y, r * 1.22f * k, r, paint);
        // The caps and the tassel are filled shapes again, after the stroked ribs.
        paint.Style = SKPaintStyle.Fill;
        paint.Color = Mix(s_earth, s_night, 0.4f);
        _canvas.DrawRoundRect(x - r * 0.45f, y - r * 1.12f, r * 0.9f, r * 0.2f, 2, 2, paint);
        _canvas.DrawRoundRect(x - r * 0.45f, y + r * 0.92f, r * 0.9f, r * 0.2f, 2, 2, paint);
        paint.Color = Mix(s_red, s_gold, 0.25f);
        _canvas.DrawRect(x - r * 0.05f, y + r * 1.1f, r * 0.1f, r * 0.75f, paint);
    }

    /// <summary>On their way home. When the lamps burn, they have passed.</summary>
    private void Geese()
    {
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round };
        // Transparent at dusk: the loop still runs then, but nothing is seen. It takes no random
        // numbers.
        paint.Color = Faded(Mix(s_night, s_red, 0.2f), 215, 0);
        for (int i = -5; i <= 4; i++)
        {
            int behind = Math.Abs(i);
            // Bird 0 leads, and the others fall back to the left by their distance from it, which
            // forms a wedge flying right. The last term pushes both arms down a little, so they
            // aren't mirror images.
            float x = _width * (0.255f - (behind * 0.0125f)), y = _height * (0.345f + (i * 0.0125f) + (behind * 0.0035f));
            float wing = _height * 0.0085f, beat = 0.35f + (0.3f * MathF.Sin(i * 2.3f));
            paint.StrokeWidth = wing * 0.24f;
            using var wings = new SKPathBuilder();
            wings.MoveTo(x - (wing * 1.25f), y - (wing * beat));
            wings.QuadTo(x - (wing * 0.4f), y - (wing * (beat + 0.25f)), x, y);
            wings.QuadTo(x + (wing * 0.4f), y - (wing * (beat + 0.25f)), x + (wing * 1.25f), y - (wing * beat));
            Draw(wings, paint);
        }
    }

    private void Shade()
    {
        using var paint = new SKPaint();
        // Darkens the lowest quarter over everything painted so far, from nothing to two thirds.
        paint.Shader = Linear(new(0, _height * 0.74f), new(0, _height), [s_night.WithAlpha(0), s_night.WithAlpha(170)]);
        _canvas.DrawRect(0, _height * 0.74f, _width, _height * 0.26f, paint);
    }

    /// <summary>A colour that covers more or less, from sunset to dusk; 255 covers all.</summary>
    private SKColor Faded(SKColor color, float atSunset, float atDusk) =>
        color.WithAlpha((byte)(atSunset + ((atDusk - atSunset) * _dusk)));

    /// <summary>
    /// Without places the colours are spaced evenly. Beyond both ends the last colour goes on.
    /// </summary>
    private static SKShader Linear(SKPoint from, SKPoint to, SKColor[] colors, float[]? places = null) =>
        SKShader.CreateLinearGradient(from, to, colors, places, SKShaderTileMode.Clamp);

    /// <summary>
    /// Needs one place for each colour, rising from 0 to 1.
    /// </summary>
    private static SKShader Radial(SKPoint middle, float radius, SKColor[] colors, float[] places) =>
        SKShader.CreateRadialGradient(middle, radius, colors, places, SKShaderTileMode.Clamp);

    /// <summary>
    /// A snapshot leaves the builder filled, and Willow and LanternString count on that: they take
    /// a second one to measure the same curve.
    /// </summary>
    private void Draw(SKPathBuilder shape, SKPaint paint)
    {
        using SKPath path = shape.Snapshot();
        _canvas.DrawPath(path, paint);
    }

    /// <summary>
    /// Three even draws added up give a rough bell around 0, never beyond 1.5 to either side, so no
    /// glint strays far.
    /// </summary>
    private float Gauss() => _random.NextSingle() + _random.NextSingle() + _random.NextSingle() - 1.5f;

    /// <summary>
    /// Gives a at 0 and b at 1; t must stay between them, as a channel could otherwise leave the
    /// range of a byte. The result is opaque whatever the alpha of a and b, so callers set theirs
    /// afterwards.
    /// </summary>
    private static SKColor Mix(SKColor a, SKColor b, float t) => new(
        (byte)(a.Red + ((b.Red - a.Red) * t)), (byte)(a.Green + ((b.Green - a.Green) * t)), (byte)(a.Blue + ((b.Blue - a.Blue) * t)));
}
