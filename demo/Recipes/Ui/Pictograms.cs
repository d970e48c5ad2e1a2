/*
 * Holds pictures as lists of layers, an SVG path with a colour and a line width, and draws the one
 * a recipe names at any size. The two dictionaries are built once from the small helpers at the
 * end, which return single layers or groups to be spread into a list. Draw looks the name up,
 * scales the canvas from 64 units to pixels and hands the layers to Paint in list order, so later
 * layers cover earlier ones. Pictures from the second dictionary first get a pass in the dark
 * colour, which leaves an edge around them.
 */
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>The pictures of buttons, items and heads: flat shapes on 64 × 64 units, in the words of SVG paths.</summary>
internal static class Pictograms
{
    /// <summary>
    /// Packed as alpha, red, green, blue. The literals further down that start with less than FF
    /// are translucent: 0x66 is 102 of 255, so it covers 40 percent.
    /// </summary>
    private const uint Night = 0xFF14213D, River = 0xFF2F6690, Mist = 0xFFD9E2E7, Gold = 0xFFF2A541, Red = 0xFFC8553D, Moss = 0xFF6F9A58;
    private const uint Earth = 0xFF6B4E3D, Wood = 0xFFA9794F, Paper = 0xFFF7F1E3, Skin = 0xFFF3CDA6, Peach = 0xFFF4A58A, Light = 0xFFFFE3A0;
    private const float Units = 64;

    /// <summary>
    /// Painted without a dark edge. Draw searches the other dictionary first, so a name put in both
    /// would show the picture from there. Names must match exactly, capitals included.
    /// </summary>
    private static readonly Dictionary<string, Layer[]> s_controls = new()
    {
        ["button"] = [Disc(32, 32, 31, 0xD914213D), Ring(32, 32, 30.6f, 0x80D9E2E7, 1.1f)],
        ["disc"] = [Disc(32, 32, 31.5f, 0xFFFFFFFF)],
        ["stick"] = [Disc(32, 32, 31, 0xD914213D), Ring(32, 32, 31, 0xCCD9E2E7, 0.6f),
            Line("M29 8L32 5L35 8 M29 56L32 59L35 56 M8 29L5 32L8 35 M56 29L59 32L56 35", Mist, 1.2f)],
        ["key"] = [Fill("M14 2H50Q62 2 62 14V50Q62 62 50 62H14Q2 62 2 50V14Q2 2 14 2Z", Paper)],
        ["close"] = [Line("M22 22L42 42 M42 22L22 42", Mist, 3.5f)],
        ["next"] = [Line("M24 12L44 32L24 52", Gold, 8)],
        ["bag"] = [Fill("M24 20Q4 40 12 53Q16 59 32 59Q48 59 52 53Q60 40 40 20Z", Paper),
            Fill("M20 6Q26 10 32 6Q38 10 44 6L39 18H25Z", Paper),
            Line("M22 20H42 M38 20L45 33", Gold, 4)],
        ["map"] = [Fill("M5 15L23 9L41 15L59 9V49L41 55L23 49L5 55Z", Paper), Line("M23 11V47 M41 17V53", 0x6614213D, 2),
            Line("M12 43Q22 24 32 34T48 26", River, 3.5f), Disc(50, 23, 5, Red)],
        ["menu"] = [Line("M12 17H52 M12 32H52 M12 47H52", Paper, 6)],
        ["chat"] = [Fill("M16 10H48Q58 10 58 20V35Q58 45 48 45H30L16 57V45Q6 45 6 35V20Q6 10 16 10Z", Mist),
            Disc(20, 28, 3.5f, Night), Disc(32, 28, 3.5f, Night), Disc(44, 28, 3.5f, Night)],
        ["microphone"] = [Line("M32 15V30", Paper, 18), Line("M15 30Q15 47 32 47Q49 47 49 30 M32 47V57 M23 58H41", Gold, 4)],
        ["jump"] = [Line("M16 25L32 9L48 25 M16 41L32 25L48 41", Paper, 6.5f), Line("M14 53H50", Gold, 4)],
        ["sit"] = [Disc(32, 12, 8, Paper), Fill("M24 23H40L43 44H21Z", Paper), Line("M23 26L12 42 M41 26L52 42", Paper, 5),
            Line("M11 50Q32 44 53 50Q32 57 11 50", Gold, 6)],
        ["target"] = [Ring(32, 32, 19, Paper, 4.5f), Line("M32 5V18 M32 46V59 M5 32H18 M46 32H59", Paper, 4.5f), Disc(32, 32, 5.5f, Red)],
        ["ride"] = [Fill("M24 24Q0 26 6 4Q9 17 26 15H38Q55 17 58 4Q64 26 40 24Z", Gold),
            Fill("M20 20H44L55 30L45 32L42 50Q32 60 22 50L19 32L9 30Z", Paper), Disc(26, 33, 2.5f, Night), Disc(38, 33, 2.5f, Night),
            Line("M28 49H29 M35 49H36", Night, 3)],
        ["auto"] = [Line("M12 10L52 50 M52 10L12 50", Paper, 6), Line("M38 51L53 36 M26 51L11 36", Gold, 5)],
        ["stop"] = [Fill("M16 14H48V46H16Z", Gold)],
        ["eye"] = [Fill("M3 32Q32 0 61 32Q32 64 3 32Z", Paper), Disc(32, 32, 11, River), Disc(32, 32, 5, Night)],
        ["reset"] = [Line("M14 22A21 21 0 1 1 11 36", Paper, 6), Fill("M5 8L8 30L29 24Z", Paper)],
        ["slash"] = [Fill("M4 34Q6 4 38 4Q16 10 4 34Z", Gold), Fill("M60 4L58 16L27 46L18 37L48 6Z", Paper),
            Line("M56 8L24 40", 0x4D14213D, 1.2f),
            Line("M20 44L8 56", Red, 6), Line("M13 34L30 51", Gold, 5)],
        ["wave"] = [Fill("M24 5Q72 32 24 59Q48 32 24 5Z", Paper), Fill("M8 15Q40 32 8 49Q22 32 8 15Z", Gold)],
        ["needles"] = [Line("M22 54L12 12 M32 52V6 M42 54L52 12", Paper, 4), Line("M22 54L20 46 M32 52V44 M42 54L44 46", Gold, 6)],
        ["stamp"] = [Line("M32 6V28", Paper, 8), Fill("M18 24L32 42L46 24Z", Paper),
            Line("M8 46Q32 62 56 46 M8 34L13 38 M56 34L51 38", Gold, 4.5f)],
        ["emote"] = [Disc(32, 32, 29, Gold), Line("M17 28Q22 19 27 28 M37 28Q42 19 47 28 M19 39Q32 54 45 39", Night, 5)],
        // Both point down to the left; the hero stands at the cone's upper right corner.
        ["view cone"] = [Fill("M63 1L2 20A64 64 0 0 0 44 62Z", 0x66FFE3A0)],
        ["you"] = [Fill("M8 56L27 6L38 26L58 37Z", Gold), Line("M8 56L27 6L38 26L58 37Z", Night, 4)],
        ["hero"] = [Disc(32, 32, 31, River), Fill("M12 55Q18 45 32 45Q46 45 52 55Q32 70 12 55Z", Paper), .. Head(),
            Disc(32, 8, 5.5f, 0xFF262238),
            Fill("M16 30Q13 10 32 10Q51 10 48 30Q42 24 38 18Q30 26 16 30Z", 0xFF262238),
            Line("M22 46Q32 52 42 46 M40 48L47 56", Red, 5.5f)],
        ["general"] = [Disc(32, 32, 31, Earth), .. Helmet(), Fill("M21 39Q32 36 43 39Q41 54 32 60Q23 54 21 39Z", Mist)],
        ["warden"] = [Disc(32, 32, 31, Red), Fill("M4 22Q14 24 20 44Q6 42 4 22Z M60 22Q50 24 44 44Q58 42 60 22Z", Light), .. Helmet()],
        ["toad"] = [Disc(32, 32, 31, 0xFF3C5540), Fill("M8 40Q8 22 32 22Q56 22 56 40Q54 54 32 54Q10 54 8 40Z", 0xFFC9D6A8),
            Disc(20, 23, 8.5f, Gold),
            Disc(44, 23, 8.5f, Gold), Line("M17 23H23 M41 23H47", Night, 4), Line("M14 39Q32 49 50 39", Night, 2.2f)],
    };

    /// <summary>These get a dark edge, since they lie on any ground.</summary>
    private static readonly Dictionary<string, Layer[]> s_things = new()
    {
        ["sword"] = Sword(Mist),
        ["golden sword"] = Sword(Gold),
        ["peach"] = [Fill("M33 8Q58 24 56 40Q53 57 32 54Q11 57 8 40Q6 22 33 8Z", Peach), Line("M33 12Q23 30 31 50", 0x99C8553D, 2),
            Fill("M32 54Q16 44 4 54Q16 63 32 54Q48 44 60 54Q48 63 32 54Z", Moss)],
        ["oil"] = [Fill("M24 18Q4 30 14 50L20 59H44L50 50Q60 30 40 18Z", Wood), Fill("M21 6H43L40 18H24Z", Red), Line("M22 19H42", Gold, 3),
            Fill("M32 28Q42 41 38 46Q32 52 26 46Q22 41 32 28Z", Light)],
        ["carp"] = [Fill("M44 32L60 16L56 32L60 48Z M22 20L34 9L38 22Z M24 44L34 53L36 42Z", Red),
            Fill("M4 33Q22 6 48 32Q24 58 4 33Z", Gold),
            Disc(14, 30, 2.3f, Night), Line("M21 24Q26 32 21 41 M30 26Q34 32 30 39", 0x99C8553D, 2)],
        ["lantern"] = [Line("M32 3V12 M32 50V61", Red, 4), Fill("M24 12H40Q58 18 58 31Q58 44 40 50H24Q6 44 6 31Q6 18 24 12Z", Gold),
            Fill("M28 12H36Q52 31 36 50H28Q12 31 28 12Z", Light), Line("M23 11H41 M23 51H41", Red, 5)],
        ["coins"] = [Disc(41, 24, 18, 0xFFD08A2E), Fill("M37 20H45V28H37Z", Earth), Disc(25, 39, 20, Gold),
            Ring(25, 39, 15.5f, Light, 1.5f),
            Fill("M20 34H30V44H20Z", Earth)],
        ["pearl"] = [Fill("M5 42H59Q54 59 32 59Q10 59 5 42Z", River), Disc(32, 30, 19, Mist), Disc(26, 23, 6, 0xFFFFFFFF)],
        ["robe"] = Robe(Red),
        ["blue robe"] = Robe(0xFF5B9BD0),
        ["green robe"] = Robe(Moss),
        ["wings"] = [Fill("M30 46Q30 16 3 9Q2 22 11 27L5 29Q9 39 18 40L14 44Q22 53 30 46Z", Light),
            Fill("M34 46Q34 16 61 9Q62 22 53 27L59 29Q55 39 46 40L50 44Q42 53 34 46Z", Light), Disc(32, 45, 5, Gold)],
        ["title"] = [Fill("M20 34L13 60L24 55L32 40L40 55L51 60L44 34Z", Red), Disc(32, 25, 20, Gold),
            Fill("M32 11L36 21L46 21L38 28L41 38L32 32L23 38L26 28L18 21L28 21Z", Paper)],
        ["robbed"] = [Fill("M32 5L60 56H4Z", Red), Line("M32 24V38 M32 47V48", Paper, 6)],
    };

    /// <summary>"name", and "size" in pixels (64).</summary>
    [Recipe("pictogram")]
    public static byte[] Draw(JsonObject parameters)
    {
        string name = (string?)parameters["name"] ?? "";
        int size = (int?)parameters["size"] ?? 64;
        // A missing or unknown name ends here with an exception, before a canvas exists.
        Layer[] layers = s_things.GetValueOrDefault(name) ?? s_controls.GetValueOrDefault(name)
            ?? throw new ArgumentException($"there is no pictogram \"{name}\"");
        return Textures.Draw(size, size, canvas =>
        {
            // Paths and line widths are scaled alike: at 128 pixels a line of 4 units is 8 pixels
            // wide.
            canvas.Scale(size / Units);
            // The whole dark pass comes before the colours; edging layer by layer would draw dark
            // lines across the layers below. A fill has width 0, so here it becomes a stroke of 4
            // that reaches 2 units past its outline, and a line of 3 becomes one of 7, again 2
            // more on either side. The "with" makes copies, so the layers kept in the dictionary
            // stay as they are.
            foreach (Layer layer in s_things.ContainsKey(name) ? layers : [])
                Paint(canvas, layer with { Color = Night, Width = layer.Width + 4 });
            foreach (Layer layer in layers)
                Paint(canvas, layer);
        });
    }

    private static void Paint(SKCanvas canvas, Layer layer)
    {
        using SKPath path = SKPath.ParseSvgPathData(layer.Path);
        // The width alone decides: above 0 the path is stroked, at 0 it is filled.
        using var paint = new SKPaint { IsAntialias = true, Color = layer.Color, IsStroke = layer.Width > 0, StrokeWidth = layer.Width };
        (paint.StrokeCap, paint.StrokeJoin) = (SKStrokeCap.Round, SKStrokeJoin.Round);
        // The round caps matter to the pictures: "M28 49H29" with width 3 comes out as a
        // nostril-sized dot, not as a thin bar.
        canvas.DrawPath(path, paint);
    }

    /// <summary>
    /// Only the cloth changes colour; the golden trimming is laid over it.
    /// </summary>
    private static Layer[] Robe(uint cloth) =>
        [Fill("M22 7H42L61 28L51 38L45 30L50 59H14L19 30L13 38L3 28Z", cloth), Line("M24 8L35 30 M40 8L32 22 M20 35H44", Gold, 3.5f)];

    /// <summary>
    /// The blade comes first, so that grip, guard and pommel cover its lower end.
    /// </summary>
    private static Layer[] Sword(uint blade) =>
    [
        Fill("M59 5L57 16L27 45L19 37L48 7Z", blade), Line("M55 9L24 40", Paper, 2), Line("M20 44L9 55", Red, 6),
        Line("M14 34L30 50", Gold, 5), Disc(8, 56, 4, Gold),
    ];

    /// <summary>
    /// Places are fixed on the 64 units, with the face around (32, 30). Whoever spreads these
    /// layers puts the background before them and hair or a helmet after them.
    /// </summary>
    private static Layer[] Head() =>
        [Disc(32, 30, 15, Skin), Disc(26, 32, 1.9f, Night), Disc(38, 32, 1.9f, Night), Line("M29 39Q32 41 35 39", Red, 1.3f)];

    /// <summary>
    /// Brings its own Head, so a caller adds only the background before and a beard or the like
    /// after. The last shape is cut open between x 20 and 44 below y 28, which leaves the eyes at y
    /// 32 and the mouth free.
    /// </summary>
    private static Layer[] Helmet() =>
    [
        Fill("M12 55Q18 43 32 43Q46 43 52 55Q32 70 12 55Z", Gold), .. Head(), Line("M32 12V5", Paper, 5),
        Fill("M13 42Q10 10 32 10Q54 10 51 42L44 38V26L32 28L20 26V38Z", Gold),
    ];

    /// <summary>
    /// Width 0 is what makes Paint fill the path.
    /// </summary>
    private static Layer Fill(string path, uint color) => new(path, color, 0);

    /// <summary>
    /// The width must be above 0, or Paint would fill the path instead of stroking it.
    /// </summary>
    private static Layer Line(string path, uint color, float width) => new(path, color, width);

    /// <summary>
    /// A ring of width 0, which Paint fills.
    /// </summary>
    private static Layer Disc(float x, float y, float radius, uint color) => Ring(x, y, radius, color, 0);

    /// <summary>
    /// Two half circles, since an SVG arc that ends where it starts draws nothing: radius 31 around
    /// (32, 32) starts at "M1 32", goes 62 to the right and 62 back. The invariant format keeps the
    /// decimal point; a decimal comma would split one number into two. A line lies half inside and
    /// half outside the radius, so radius 30.6 with width 1.1 reaches 31.15.
    /// </summary>
    private static Layer Ring(float x, float y, float radius, uint color, float width) => new(
        FormattableString.Invariant($"M{x - radius} {y}a{radius} {radius} 0 1 0 {2 * radius} 0a{radius} {radius} 0 1 0 {-2 * radius} 0Z"),
            color, width);

    /// <param name="Width">Of its line; 0 fills it.</param>
    private sealed record Layer(string Path, uint Color, float Width);
}
