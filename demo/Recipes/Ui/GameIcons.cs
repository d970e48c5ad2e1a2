/*
 * Turns a recipe's JSON parameters into the bytes of one small picture, with a default for each
 * parameter that is absent. Shapes and lettering are drawn by callbacks that Textures.Draw runs on
 * a canvas of the asked size. Clouds, fades and rain rings instead give Paint a function from a
 * point, 0 to 1 both ways, to a colour, and Paint calls it once per pixel and encodes a PNG.
 * Lettering goes through Write, which takes its font from FontFor. The class keeps no state
 * between calls.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>Small pictures of the game's panels, and pictures that shaders read.</summary>
internal static class GameIcons
{
    /// <summary>One row for each number style: the ten digits, plus, minus and the point.</summary>
    [Recipe("digits")]
    public static byte[] Digits(JsonObject parameters)
    {
        // A sign's place here is its column and a style's place below is its row, so reordering
        // either moves cells under whoever reads the picture. By default it is 13 × 26 = 338
        // pixels wide and 19 × 36 = 684 high.
        const string Signs = "0123456789+-.";
        string[] styles = ["red", "river", "moss", "lantern", "lantern", "paper", "lantern", "lantern", "mist", "paper", "paper",
            "lantern", "moss", "paper", "lantern", "river", "red", "mist", "lantern"];
        int width = (int?)parameters["width"] ?? 26, height = (int?)parameters["height"] ?? 36;
        return Textures.Draw(width * Signs.Length, height * styles.Length, canvas =>
        {
            for (int row = 0; row < styles.Length; row++)
            {
                // The dark colours would drown in grass and water.
                Palette.Find(styles[row], "").ToHsl(out float hue, out float saturation, out float lightness);
                // A dark colour keeps only its hue. Its new lightness of 68 is above the floor of
                // 66 in Write, so Write leaves it about as it is.
                SKColor color = lightness < 50 ? SKColor.FromHsl(hue, 70, 68) : SKColor.FromHsl(hue, saturation, lightness);
                for (int i = 0; i < Signs.Length; i++)
                {
                    var cell = new SKRect(i * width, row * height, (i + 1) * width, (row + 1) * height);
                    Write(canvas, Signs[i..(i + 1)], cell, height * 0.86f, color);
                }
            }
        });
    }

    /// <summary>A word with a dark edge: "text", "color" ("paper"), "size" (40 pixels high).</summary>
    [Recipe("word")]
    public static byte[] Word(JsonObject parameters)
    {
        string text = (string?)parameters["text"] ?? "";
        int size = (int?)parameters["size"] ?? 40;
        using SKFont font = FontFor(text, size);
        // Measured with the same font that Write will choose. The 8 extra pixels hold the edge: at
        // size 40 its stroke is 6.4 wide, and half of that lies outside the letters.
        var box = new SKRect(0, 0, MathF.Ceiling(font.MeasureText(text)) + 8, size + 8);
        SKColor color = Palette.Find(parameters["color"], "paper");
        return Textures.Draw((int)box.Width, (int)box.Height, canvas => Write(canvas, text, box, size, color));
    }

    /// <summary>A shape in the words of SVG: "line", on "width" × "height" pixels (48), "color" ("lantern"), "edge" ("night").</summary>
    [Recipe("icon")]
    public static byte[] Icon(JsonObject parameters) =>
        Textures.Draw((int?)parameters["width"] ?? 48, (int?)parameters["height"] ?? 48, canvas =>
    {
        using SKPath path = SKPath.ParseSvgPathData((string?)parameters["line"] ?? "")
            ?? throw new ArgumentException("\"line\" isn't understood");
        using var paint = new SKPaint { IsAntialias = true, Color = Palette.Find(parameters["color"], "lantern") };
        // Filled first and edged second with the same paint, so the translucent edge lies over the
        // rim of the fill, one pixel to either side of the outline.
        canvas.DrawPath(path, paint);
        (paint.IsStroke, paint.StrokeWidth, paint.StrokeJoin) = (true, 2, SKStrokeJoin.Round);
        paint.Color = Palette.Find(parameters["edge"], "night").WithAlpha(190);
        canvas.DrawPath(path, paint);
    });

    /// <summary>Soft clouds from black to white that repeat without a seam: "size" (128), "cells" (8).</summary>
    [Recipe("clouds")]
    public static byte[] Clouds(JsonObject parameters)
    {
        int cells = (int?)parameters["cells"] ?? 8;
        return Paint((int?)parameters["size"] ?? 128, (x, y) =>
        {
            // The weights add up to 1, and the finer layers use whole multiples of the cell count,
            // so the three wrap at the same border.
            float cloud = (0.55f * TilingNoise(x, y, cells)) + (0.3f * TilingNoise(x, y, cells * 2))
                + (0.15f * TilingNoise(x, y, cells * 4));
            // Stretches the contrast around the middle grey: a sum of 0.8 becomes 1.01 and is cut
            // to 1.
            return new Vector3(Math.Clamp(((cloud - 0.5f) * 1.7f) + 0.5f, 0, 1));
        });
    }

    /// <summary>White that fades to black at the rim.</summary>
    [Recipe("fade")]
    public static byte[] Fade(JsonObject parameters) => Paint((int?)parameters["size"] ?? 64, (x, y) =>
        new Vector3(Math.Clamp(Math.Min(Math.Min(x, 1 - x), Math.Min(y, 1 - y)) * 8, 0, 1)));

    /// <summary>Rings of drops on wet ground: red and green tell how the water leans.</summary>
    [Recipe("rain rings")]
    public static byte[] RainRings(JsonObject parameters) => Paint((int?)parameters["size"] ?? 256, (x, y) =>
    {
        const int Drops = 26;
        Vector2 lean = Vector2.Zero;
        for (int i = 0; i < Drops; i++)
        {
            // The nearest copy of the drop, since the picture repeats.
            Vector2 way = new(x - Noise.Hash(i, 1), y - Noise.Hash(i, 2));
            // Takes off whole pictures: a way of 0.9 becomes -0.1, so a drop near one border also
            // shows beyond the opposite one.
            way -= new Vector2(MathF.Round(way.X), MathF.Round(way.Y));
            float far = way.Length(), radius = 0.02f + (0.05f * Noise.Hash(i, 3));
            // At 1.6 radii the bell has sunk to about 0.012, so the cut hardly shows. The lower
            // limit keeps the division by the distance away from zero.
            if (far < radius * 1.6f && far > 0.0001f)
                lean += way / far * (MathF.Sin(far / radius * 9) * MathF.Exp(-MathF.Pow((far / radius) - 0.9f, 2) * 9));
        }
        // Level ground is 0.5 in red and green; a reader takes off 0.5 and divides by 0.45 to get
        // the lean back.
        return new Vector3(0.5f + (lean.X * 0.45f), 0.5f + (lean.Y * 0.45f), 0.5f);
    });

    /// <summary>A young moon in its halo: "size" (128).</summary>
    [Recipe("moon")]
    public static byte[] Moon(JsonObject parameters)
    {
        int size = (int?)parameters["size"] ?? 128;
        return Textures.Draw(size, size, canvas =>
        {
            // What follows is drawn in 128 units, whatever the size in pixels.
            canvas.Scale(size / 128f);
            SKColor light = Palette.Find("paper", "");
            using var paint = new SKPaint { IsAntialias = true };
            using (SKShader halo = SKShader.CreateRadialGradient(new SKPoint(64, 64), 63,
                [light.WithAlpha(70), light.WithAlpha(18), light.WithAlpha(0)], [0.25f, 0.6f, 1], SKShaderTileMode.Clamp))
            {
                paint.Shader = halo;
                canvas.DrawCircle(64, 64, 63, paint);
                // The shader would win over the plain colour of the crescent, and it is disposed
                // at the end of this block.
                paint.Shader = null;
            }
            paint.Color = light;
            using SKPath crescent = SKPath.ParseSvgPathData("M 56 36 A 29 29 0 1 0 92 74 A 25 25 0 0 1 56 36 Z");
            canvas.DrawPath(crescent, paint);
        });
    }

    /// <summary>
    /// Only the first character picks the typeface, and "0" stands in for an empty text. The caller
    /// disposes the font.
    /// </summary>
    private static SKFont FontFor(string text, float size) =>
        new(SKFontManager.Default.MatchCharacter(text.FirstOrDefault('0')) ?? SKTypeface.Default, size * 0.9f) { Embolden = true };

    private static void Write(SKCanvas canvas, string text, SKRect box, float size, SKColor color)
    {
        using SKFont font = FontFor(text, size);
        using var paint = new SKPaint
        {
            IsAntialias = true, IsStroke = true, StrokeWidth = size * 0.16f, StrokeJoin = SKStrokeJoin.Round,
            Color = Palette.Find("night", "")
        };
        // Signs keep their height on the line of the digits.
        font.MeasureText(char.IsAscii(text[0]) ? "0" : text, out SKRect letters);
        float width = font.MeasureText(text);
        // The bounds are measured from the baseline: digits that reach from -20 to 0 have their
        // middle at -10, so the baseline goes 10 below the middle of the box.
        float x = box.MidX - (width / 2), y = box.MidY - letters.MidY;
        canvas.DrawText(text, x, y, SKTextAlign.Left, font, paint);
        // Lighter than the palette's own, to be read over dark water and grass.
        color.ToHsl(out float hue, out float saturation, out float lightness);
        (paint.IsStroke, paint.Color) = (false, SKColor.FromHsl(hue, Math.Max(saturation, 55), Math.Max(lightness, 66)));
        // Drawn at the same place as the edge, the fill hides the inner half of the stroke.
        canvas.DrawText(text, x, y, SKTextAlign.Left, font, paint);
    }

    /// <summary>
    /// Samples the middle of a pixel: at size 4 the first x is 0.125 and the last 0.875, so neither
    /// 0 nor 1 is reached.
    /// </summary>
    private static byte[] Paint(int size, Func<float, float, Vector3> color)
    {
        using var picture = new SKBitmap(new SKImageInfo(size, size, SKColorType.Rgba8888, SKAlphaType.Opaque));
        for (int y = 0; y < size; y++)
        {
            for (int x = 0; x < size; x++)
                picture.SetPixel(x, y, Palette.ToColor(color((x + 0.5f) / size, (y + 0.5f) / size)));
        }
        using SKData png = picture.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    /// <summary>
    /// Expects x and y from 0 up to but not including 1, where the casts below round down.
    /// </summary>
    private static float TilingNoise(float x, float y, int cells)
    {
        (x, y) = (x * cells, y * cells);
        int left = (int)x, top = (int)y;
        float u = x - left, v = y - top;
        (u, v) = (u * u * (3 - (2 * u)), v * v * (3 - (2 * v)));
        // The remainder joins the borders: with 8 cells, x = 0.99 lies in cell 7, whose right
        // neighbour is cell 0. Adding 100 times the count gives the layers of Clouds different
        // rows of the hash, 800 and up for 8 cells, 1600 and up for 16.
        float At(int i, int j) => Noise.Hash((left + i) % cells, ((top + j) % cells) + (cells * 100));
        return float.Lerp(float.Lerp(At(0, 0), At(1, 0), u), float.Lerp(At(0, 1), At(1, 1), u), v);
    }
}
