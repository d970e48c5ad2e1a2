using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>The round pictures of skills and buffs.</summary>
internal static class SkillIcons
{
    /// <summary>
    /// A shining sign on a disc of "color", "size" pixels wide (112). The sign is SVG paths on 64 × 64 units, drawn in this order:
    /// "gold" is filled, "gold lines" drawn, "pale" filled, "pale lines" drawn and "dark lines" drawn.
    /// </summary>
    [Recipe("medal")]
    public static byte[] Medal(JsonObject parameters)
    {
        int size = (int?)parameters["size"] ?? 112;
        SKColor ground = Palette.Find(parameters["color"], "river");
        return Textures.Draw(size, size, canvas =>
        {
            canvas.Scale(size / 64f);
            using SKShader dome = SKShader.CreateRadialGradient(
                new SKPoint(32, 27), 42, [ground, Palette.ToColor(Palette.Night)], [0.15f, 1], SKShaderTileMode.Clamp);
            using var paint = new SKPaint { IsAntialias = true, Shader = dome };
            canvas.DrawCircle(32, 32, 31.5f, paint);
            (paint.Shader, paint.IsStroke, paint.Color) = (null, true, Palette.ToColor(Palette.Gold, 0.55f));
            paint.StrokeWidth = 1.2f;
            canvas.DrawCircle(32, 32, 30.9f, paint);

            Draw(canvas, parameters["gold"], Palette.Gold, 0);
            Draw(canvas, parameters["gold lines"], Palette.Gold, 3.2f);
            Draw(canvas, parameters["pale"], Palette.Paper, 0);
            Draw(canvas, parameters["pale lines"], Palette.Paper, 2.6f);
            Draw(canvas, parameters["dark lines"], Palette.Night, 2.4f);
        });
    }

    /// <param name="width">Of the line; 0 fills the path.</param>
    private static void Draw(SKCanvas canvas, JsonNode? outline, Vector3 color, float width)
    {
        if (outline is null)
            return;
        using SKPath path = SKPath.ParseSvgPathData((string)outline!) ?? throw new ArgumentException($"{outline} is no path");
        using SKImageFilter halo = SKImageFilter.CreateDropShadow(0, 0, 2.2f, 2.2f, Palette.ToColor(color, 0.55f));
        using var paint = new SKPaint
        {
            IsAntialias = true, Color = Palette.ToColor(color), ImageFilter = halo,
            IsStroke = width > 0, StrokeWidth = width, StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round,
        };
        canvas.DrawPath(path, paint);
    }
}
