/*
 * Makes PNG pictures from the wishes of an order, with a default where a wish is missing. Badge
 * hands its strokes to Draw, which owns the surface, runs them at once and encodes the result;
 * recipes for other pictures use Draw the same way. Glow sets its pixels one by one on a bitmap of
 * its own.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Packer;

/// <summary>Recipes for pictures.</summary>
internal static class Pictures
{
    /// <summary>A round badge with a text: "text", "color" ("red"), "size" (64 pixels).</summary>
    public static byte[] Badge(JsonObject wishes)
    {
        int size = (int?)wishes["size"] ?? 64;
        SKColor color = Palette.Find(wishes["color"], "red");
        return Draw(size, size, canvas =>
        {
            float middle = size / 2f;
            using var paint = new SKPaint { IsAntialias = true, Color = color };
            canvas.DrawCircle(middle, middle, middle - 1, paint);
            paint.Color = Palette.Find(null, "paper");
            string text = (string?)wishes["text"] ?? "";
            using SKTypeface face = SKFontManager.Default.MatchCharacter(text.FirstOrDefault('A')) ?? SKTypeface.Default;
            using var font = new SKFont(face, size * 0.55f);
            font.MeasureText(text, out SKRect box, paint);
            // The box is measured from the start of the baseline, so taking off its middle centres
            // the ink itself.
            canvas.DrawText(text, middle - box.MidX, middle - box.MidY, SKTextAlign.Left, font, paint);
        });
    }

    /// <summary>White light that fades to all sides: "size" (64 pixels), "hardness" (2).</summary>
    public static byte[] Glow(JsonObject wishes)
    {
        int size = (int?)wishes["size"] ?? 64;
        float hardness = (float?)wishes["hardness"] ?? 2;
        using var picture = new SKBitmap(new SKImageInfo(size, size, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        for (int y = 0; y < size; y++)
        {
            for (int x = 0; x < size; x++)
            {
                // Counted from pixel centres: 0 in the middle, 1 at the middle of an edge, about
                // 1.41 in a corner, where Math.Max keeps the light at 0. With hardness 2, halfway
                // out gives 0.25, so an alpha of 63.
                float fromMiddle = Vector2.Distance(new Vector2(x + 0.5f, y + 0.5f) / size, new Vector2(0.5f)) * 2;
                picture.SetPixel(x, y, SKColors.White.WithAlpha((byte)(255 * MathF.Pow(Math.Max(0, 1 - fromMiddle), hardness))));
            }
        }
        using SKData png = picture.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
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
