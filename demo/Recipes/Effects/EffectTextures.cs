/*
 * Makes textures in memory from a table that holds a function for each name. Draw runs the
 * function it finds there, so nothing is drawn before it is asked for and each call draws anew.
 * Soft shapes go through Light, which asks an opacity function about each pixel's centre; those
 * functions are put together from Ray, Edge, Wake and Falloff. Lantern and the signs are paths
 * drawn on a canvas instead, with colours of their own from the palette.
 */
using System.Numerics;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>What all effects are made of. The textures are white, so that each effect brings its own colour.</summary>
public static class EffectTextures
{
    /// <summary>
    /// Light's functions see a square from -1 to 1, so ring has its edge at 0.93, just inside. In
    /// drops, i from 0 to 4 puts the streaks at x = -0.8, -0.4, 0, 0.4 and 0.8, and Noise.Hash
    /// shifts each one up or down.
    /// </summary>
    private static readonly Dictionary<string, Func<byte[]>> s_textures = new()
    {
        ["glow"] = () => Light(128, at => Square(Falloff(at.Length()))),
        ["spark"] = () => Light(64, at => Ray(at.X, at.Y) + Ray(at.Y, at.X) + (0.55f * Square(Square(Falloff(at.Length()))))),
        ["ring"] = () => Light(256, at => Edge(at.Length() - 0.93f, 0.014f) + (0.42f * Wake(0.93f - at.Length(), 0.14f))),
        ["arc"] = () => Light(256, Arc),
        ["puff"] = () => Light(256, at => Noise.Smooth((0.62f + (0.36f * Noise.Value((at * 2.3f) + new Vector2(7))) - at.Length()) * 2.4f)),

        // Across a trail or a line.
        ["beam"] = () => Light(32, at => Square(Falloff(Math.Abs(at.Y))) * 1.3f),
        ["drops"] = () => Light(128, at => Enumerable.Range(0, 5).Sum(i =>
            Edge(at.X + 0.8f - (0.4f * i), 0.012f) * Falloff(Math.Abs(at.Y + 0.65f - (1.3f * Noise.Hash(i, 4))) / 0.34f))),
        ["lantern"] = Lantern,

        // Signs have a dark edge: they are read on any ground.
        ["arrow"] = () => Sign("M32 8L56 44L46 52L32 33L18 52L8 44Z"),
        ["exclaim"] = () => Sign("M24 9Q32 2 40 9L36 39H28Z M26 52a6 6 0 1 0 12 0a6 6 0 1 0 -12 0Z"),
        ["question"] = () => Sign("M16 20Q17 5 32 5Q48 5 48 19Q48 27 40 31Q36 33 36 40H27Q26 30 33 26Q38 23 38 19Q38 14 32 14Q26 14 25 21Z"
            + "M26 52a6 6 0 1 0 12 0a6 6 0 1 0 -12 0Z"),
    };

    /// <summary>
    /// Draw takes just these names; for another one its lookup throws a KeyNotFoundException.
    /// </summary>
    public static IReadOnlyCollection<string> Names => s_textures.Keys;

    /// <summary>As a PNG file.</summary>
    public static byte[] Draw(string name) => s_textures[name]();

    /// <param name="opacity">At a point from -1 to 1, with y up.</param>
    private static byte[] Light(int size, Func<Vector2, float> opacity) => Textures.Compute(size, size, (x, y) =>
        new Vector4(1, 1, 1, opacity((new Vector2(x + 0.5f, size - y - 0.5f) * 2 / size) - Vector2.One)));

    /// <summary>A crescent over the upper 150 degrees: a keen outer edge, and streaks that thin out behind it.</summary>
    private static float Arc(Vector2 at)
    {
        const float HalfOpening = 75 * MathF.PI / 180, Radius = 0.95f;
        // X comes first in Atan2, so the angle counts from straight up. Fullness is 1 there and 0
        // from 75 degrees on; at 45 degrees it is 1 - 0.6 * 0.6 = 0.64.
        float fullness = Math.Max(0, 1 - Square(MathF.Atan2(at.X, at.Y) / HalfOpening));
        float depth = Radius - at.Length(), streaks = 0.8f + (0.2f * MathF.Sin(depth * 75));
        // Fullness both fades the crescent and shortens its wake towards the tips: 0.64 gives a
        // strength of 0.8 and a length of 0.1. The 0.004 keeps the length above zero, because Wake
        // divides by it.
        return MathF.Sqrt(fullness) * (Edge(depth, 0.012f) + (streaks * Wake(depth, 0.004f + (0.15f * fullness))));
    }

    /// <summary>A paper lantern in its own halo, brightest over the flame.</summary>
    private static byte[] Lantern() => Textures.Draw(64, 64, canvas =>
    {
        using SKShader halo = SKShader.CreateRadialGradient(new SKPoint(32, 34), 30,
            [Palette.ToColor(Palette.Lantern, 0.55f), Palette.ToColor(Palette.Lantern, 0.12f), Palette.ToColor(Palette.Lantern, 0)],
            [0.2f, 0.6f, 1], SKShaderTileMode.Clamp);
        using SKShader paper = SKShader.CreateRadialGradient(new SKPoint(32, 43), 28,
            [Palette.ToColor(Palette.Paper), Palette.ToColor(Palette.Lantern), Palette.ToColor(Palette.Red)], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { IsAntialias = true, Shader = halo };
        // Fills the whole canvas: past the radius of 30 the clamped last colour has opacity 0. The
        // body must come later, as it covers the middle.
        canvas.DrawPaint(paint);
        paint.Shader = paper;
        using SKPath body = SKPath.ParseSvgPathData("M26 45Q18 26 23 20Q32 14 41 20Q46 26 38 45Q32 47 26 45Z");
        canvas.DrawPath(body, paint);
    });

    /// <param name="outline">An SVG path on 64 × 64 units.</param>
    private static byte[] Sign(string outline) => Textures.Draw(128, 128, canvas =>
    {
        canvas.Scale(2);
        using SKPath path = SKPath.ParseSvgPathData(outline);
        using var paint = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 5, StrokeJoin = SKStrokeJoin.Round };
        paint.Color = Palette.ToColor(Palette.Night, 0.8f);
        // Half of the 5 units of stroke lie outside the path. The white filling then covers the
        // inner half and leaves a rim of 2.5 units, which is 5 pixels after the scaling.
        canvas.DrawPath(path, paint);
        (paint.IsStroke, paint.Color) = (false, SKColors.White);
        canvas.DrawPath(path, paint);
    });

    /// <summary>
    /// The beam narrows as it fades: its width is 0.13 at the centre, 0.0475 halfway and 0.02 at
    /// the tip, where Falloff reaches 0.
    /// </summary>
    private static float Ray(float along, float across) =>
        Falloff(Math.Abs(along)) * Edge(across, 0.02f + (0.11f * Square(Falloff(Math.Abs(along)))));

    /// <summary>
    /// A soft line on both sides of distance 0: 1 on it, about 0.37 at one width away. The width
    /// must not be 0.
    /// </summary>
    private static float Edge(float distance, float width) => MathF.Exp(-Square(distance / width));

    /// <summary>
    /// Starts sharply at depth 0 and fades inwards only, to about 0.37 after one length.
    /// </summary>
    private static float Wake(float depth, float length) => depth < 0 ? 0 : MathF.Exp(-depth / length);

    /// <summary>
    /// The corners of the square are 1.41 from its centre. Without the lower limit they would give
    /// -0.41, and Square would turn that into light.
    /// </summary>
    private static float Falloff(float distance) => Math.Max(0, 1 - distance);

    private static float Square(float value) => value * value;
}
