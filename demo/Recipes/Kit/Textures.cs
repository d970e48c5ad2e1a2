/*
 * Turns recipe parameters into the bytes of image files by two routes. Draw hands a Skia canvas to
 * a callback, which suits shapes and text; Compute asks a callback for one pixel after another,
 * which suits formulas. Badge takes the first route and Glow the second, and both end in a PNG.
 * ToJpeg stands apart: it encodes a bitmap that its caller made and still owns.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>Recipes for textures.</summary>
public static class Textures
{
    /// <summary>A round badge with a text: "text", "color" ("red"), "size" (64 pixels).</summary>
    [Recipe("badge")]
    public static byte[] Badge(JsonObject parameters)
    {
        int size = (int?)parameters["size"] ?? 64;
        SKColor color = Palette.Find(parameters["color"], "red");
        return Draw(size, size, canvas =>
        {
            float middle = size / 2f;
            using var paint = new SKPaint { IsAntialias = true, Color = color };
            // The radius stays a pixel short of the edge so that the smoothed rim is not cut off:
            // size 64 gives radius 31 around 32.
            canvas.DrawCircle(middle, middle, middle - 1, paint);
            paint.Color = Palette.Find(null, "paper");
            string text = (string?)parameters["text"] ?? "";
            using SKTypeface face = SKFontManager.Default.MatchCharacter(text.FirstOrDefault('A')) ?? SKTypeface.Default;
            using var font = new SKFont(face, size * 0.55f);
            // The box is measured from the start of the baseline, so taking off its middle centres
            // the visible glyphs.
            font.MeasureText(text, out SKRect box, paint);
            canvas.DrawText(text, middle - box.MidX, middle - box.MidY, SKTextAlign.Left, font, paint);
        });
    }

    /// <summary>White light that fades to all sides: "size" (64 pixels), "hardness" (2).</summary>
    [Recipe("glow")]
    public static byte[] Glow(JsonObject parameters)
    {
        int size = (int?)parameters["size"] ?? 64;
        float hardness = (float?)parameters["hardness"] ?? 2;
        return Compute(size, size, (x, y) =>
        {
            // Measured from pixel centres: 0 in the middle, 1 at the middle of an edge, about 1.41
            // in a corner. The Max below holds the corners at 0, since a negative base with a
            // fractional exponent gives NaN.
            float fromMiddle = Vector2.Distance(new Vector2(x + 0.5f, y + 0.5f) / size, new Vector2(0.5f)) * 2;
            return new Vector4(1, 1, 1, MathF.Pow(Math.Max(0, 1 - fromMiddle), hardness));
        });
    }

    /// <summary>A PNG file from the colour and opacity of each pixel, counted from the top left.</summary>
    public static byte[] Compute(int width, int height, Func<int, int, Vector4> pixel)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        Span<byte> bytes = bitmap.GetPixelSpan();
        for (int i = 0; i < width * height; i++)
        {
            // Clamping keeps the cast to byte in range, and the added half rounds: 0.5 becomes
            // 127.5, then 128.
            Vector4 color = Vector4.Clamp(pixel(i % width, i / width), Vector4.Zero, Vector4.One) * 255;
            for (int channel = 0; channel < 4; channel++)
                bytes[(i * 4) + channel] = (byte)(color[channel] + 0.5f);
        }
        using SKData png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    public static byte[] ToJpeg(SKBitmap bitmap)
    {
        using SKData jpeg = bitmap.Encode(SKEncodedImageFormat.Jpeg, 92);
        return jpeg.ToArray();
    }

    /// <summary>What is drawn on a clear sheet, as a PNG file.</summary>
    public static byte[] Draw(int width, int height, Action<SKCanvas> draw)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Clear(SKColors.Transparent);
        draw(surface.Canvas);
        using SKImage picture = surface.Snapshot();
        using SKData png = picture.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
