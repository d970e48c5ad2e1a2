/*
 * Draws one face with canvas calls and uses it in two ways. Paint renders it to a bitmap and
 * returns a function that looks up the colour at a point of the head, while Portrait draws it
 * straight into a framed picture with hair, robe and ribbon. Both rely on Face, which works in
 * units of a 256 square and leaves the canvas's clip as it found it.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>The one face that all people share, for their heads and for portraits.</summary>
internal static class Faces
{
    /// <summary>
    /// Must stay equal to the 256 units that Face draws in, since Paint doesn't scale its canvas.
    /// </summary>
    private const int Side = 256;

    public static Vector3 Complexion { get; } = Palette.Mix(Palette.Paper, Palette.Mix(Palette.Lantern, Palette.Red, 0.5f), 0.36f) * 1.04f;

    /// <summary>The colour of a head by the point of its front view, from -1 to 1.</summary>
    public static Func<Vector2, Vector3> Paint(Vector3 skin, Vector3 hair)
    {
        using var bitmap = new SKBitmap(Side, Side);
        using (var canvas = new SKCanvas(bitmap))
            Face(canvas, skin, hair);
        // An array of its own, so the returned function can go on reading it after the bitmap is
        // disposed.
        SKColor[] pixels = bitmap.Pixels;
        return at =>
        {
            // Rows of a bitmap count downwards while y points up, hence the minus.
            SKColor color = pixels[Pixel(at.X) + (Pixel(-at.Y) * Side)];
            return new Vector3(color.Red, color.Green, color.Blue) / 255;
        };

        // Takes -1 to 17, 0 to 128 and 1 to 238, so the outer rim of the drawing isn't used.
        // Points further out are held at the border pixels.
        static int Pixel(float at) => Math.Clamp((int)((at * 0.43f + 0.5f) * Side), 0, Side - 1);
    }

    /// <summary>A face in a round frame: "robe" ("red"), "ribbon" ("lantern"), "size" (96).</summary>
    [Recipe("portrait")]
    public static byte[] Portrait(JsonObject parameters)
    {
        int size = (int?)parameters["size"] ?? 96;
        return Textures.Draw(size, size, canvas =>
        {
            // From here on all numbers are in units of a 256 square, whatever the size: at 96
            // pixels a unit is 0.375 pixels.
            canvas.Scale(size / 256f);
            using var paint = new SKPaint { IsAntialias = true, Color = Palette.ToColor(Palette.Mix(Palette.Night, Palette.River, 0.5f)) };
            canvas.DrawCircle(128, 128, 124, paint);
            // Undone just before the ring is drawn, so that the round clip holds for the figure
            // but not for its frame.
            canvas.Save();
            using SKPath frame = SKPath.ParseSvgPathData("M 4 128 A 124 124 0 1 1 252 128 A 124 124 0 1 1 4 128 Z");
            canvas.ClipPath(frame, SKClipOperation.Intersect, true);
            paint.Color = Palette.Find(parameters["robe"], "red");
            // The centre is below the picture, so only the shoulders show, from y = 200 down.
            canvas.DrawOval(128, 262, 96, 62, paint);
            Vector3 hair = Palette.Mix(Palette.Night, Palette.Earth, 0.45f) * 0.7f;
            paint.Color = Palette.ToColor(hair);
            canvas.DrawCircle(128, 34, 27, paint);
            // Reaches 12 units past the head at each side and 18 above it. It is drawn first, so
            // that the head leaves just this border of hair.
            canvas.DrawOval(128, 122, 92, 88, paint);
            using (SKPath head = SKPath.ParseSvgPathData("M 48 128 A 80 76 0 1 1 208 128 A 80 76 0 1 1 48 128 Z"))
            {
                canvas.Save();
                // Face fills all it may reach with skin, so without this clip it would paint over
                // the hair, the robe and the ground.
                canvas.ClipPath(head, SKClipOperation.Intersect, true);
                Face(canvas, Complexion, hair);
                canvas.Restore();
            }
            canvas.Save();
            // Cuts the oval off at y = 92, which gives a straight fringe above the brows. The
            // paint still has the hair's colour, because Face uses a paint of its own.
            canvas.ClipRect(new SKRect(0, 0, 256, 92));
            canvas.DrawOval(128, 108, 90, 74, paint);
            canvas.Restore();
            paint.Color = Palette.Find(parameters["ribbon"], "lantern");
            canvas.DrawRoundRect(106, 50, 44, 9, 4, 4, paint);
            canvas.Restore();
            (paint.IsStroke, paint.StrokeWidth, paint.Color) = (true, 8, Palette.Find("lantern", ""));
            // With a width of 8 the ring covers radii from 118 to 126: it hides the edge of the
            // ground at 124 and stays inside the picture.
            canvas.DrawCircle(128, 128, 122, paint);
        });
    }

    /// <summary>On 256 pixels square, as the head is seen from the front.</summary>
    private static void Face(SKCanvas canvas, Vector3 skin, Vector3 hair)
    {
        canvas.Save();
        // Clear fills the whole clip, so this keeps the skin within the face's own square on a
        // larger canvas.
        canvas.ClipRect(new SKRect(0, 0, 256, 256));
        canvas.Clear(Palette.ToColor(skin));
        using var paint = new SKPaint { IsAntialias = true };
        SKColor blush = Palette.ToColor(Palette.Red, 0.34f),
            dark = Palette.ToColor(Palette.Mix(Palette.Night, Palette.Earth, 0.35f) * 0.75f);
        foreach (int side in (int[])[-1, 1])
        {
            // The eyes are at x = 82 and x = 174.
            float x = 128 + (side * 46);
            using (SKShader soft = SKShader.CreateRadialGradient(new SKPoint(128 + (side * 62), 166), 26, [blush, blush.WithAlpha(0)],
                SKShaderTileMode.Clamp))
            {
                paint.Shader = soft;
                canvas.DrawCircle(128 + (side * 62), 166, 26, paint);
                // A shader takes the place of the paint's colour. It must go before the eyes are
                // drawn, and before the block disposes it.
                paint.Shader = null;
            }
            paint.Color = dark;
            canvas.DrawOval(x, 138, 11.5f, 16, paint);
            paint.Color = Palette.ToColor(Palette.Mix(Palette.Earth, Palette.Lantern, 0.25f), 0.75f);
            canvas.DrawOval(x, 145, 7.5f, 7, paint);
            paint.Color = SKColors.White.WithAlpha(240);
            // The glints aren't mirrored by side, so that both eyes catch the light from the same
            // direction.
            canvas.DrawCircle(x - 3.5f, 131.5f, 4.2f, paint);
            canvas.DrawCircle(x + 4, 144, 1.9f, paint);

            paint.IsStroke = true;
            paint.StrokeCap = SKStrokeCap.Round;
            paint.Color = dark;
            paint.StrokeWidth = 3.6f;
            // Multiplying by side mirrors the stroke: it runs from the inner to the outer corner,
            // from 162 to 189 for the right eye and from 94 to 67 for the left.
            Draw(canvas, paint, $"M {x - (side * 12)} 127 Q {x + (side * 2)} 116 {x + (side * 15)} 129");
            paint.Color = Palette.ToColor(hair * 1.1f);
            paint.StrokeWidth = 4.5f;
            Draw(canvas, paint, $"M {x - (side * 13)} 104 Q {x + (side * 3)} 96 {x + (side * 17)} 103");
            // The next eye and the nose are filled shapes and would otherwise become outlines.
            paint.IsStroke = false;
        }
        paint.Color = Palette.ToColor(Palette.Mix(skin, Palette.Red, 0.35f));
        canvas.DrawOval(128, 158, 4.5f, 3, paint);
        paint.IsStroke = true;
        paint.StrokeWidth = 3.4f;
        paint.Color = Palette.ToColor(Palette.Mix(Palette.Red, Palette.Earth, 0.45f));
        // The control point at 191 pulls the curve down to y = 184 in the middle, a smile of 7
        // units. The round caps are still set from the brows.
        Draw(canvas, paint, $"M 113 177 Q 128 191 143 177");
        canvas.Restore();
    }

    /// <summary>A line in the words of SVG.</summary>
    private static void Draw(SKCanvas canvas, SKPaint paint, FormattableString line)
    {
        using SKPath path = SKPath.ParseSvgPathData(FormattableString.Invariant(line));
        // The path's numbers are written in the invariant culture, because a decimal comma would
        // split one number into two in SVG.
        canvas.DrawPath(path, paint);
    }
}
