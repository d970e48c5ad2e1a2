using SkiaSharp;

namespace Engine;

/// <summary>One drawn character. Metrics are UI units, the picture's place is texels from the pen, y up.</summary>
internal struct GlyphPicture
{
    public bool Found;
    public float Advance;
    public float MinX;
    public float MaxX;
    public float MinY;
    public float MaxY;
    public int Left;
    public int Bottom;
    public int Width;
    public int Height;

    /// <summary>One byte a texel, row by row from the top. Belongs to the faces; the next picture takes it over.</summary>
    public byte[] Coverage;
}

/// <summary>Finds an installed face for each character, so that lines of mixed scripts look set in one face.</summary>
internal sealed class FontFaces(SKTypeface? own)
{
    /// <summary>Height of capitals that goes well with Chinese characters, as a share of the font size.</summary>
    private const float CapitalHeight = 0.7f;

    private static readonly string[] Languages = ["zh-Hans"];

    private readonly Dictionary<(int Character, TextStyle Style), Face> faces = [];
    private readonly Dictionary<(Face Face, float Size), SKFont> fonts = [];
    private static readonly SKPaint Ink = new() { Color = SKColors.Black, IsAntialias = true };
    private readonly ushort[] glyph = new ushort[1];
    private readonly float[] width = new float[1];
    private readonly SKRect[] bounds = new SKRect[1];
    private byte[] coverage = [];

    private sealed record Face(SKTypeface Typeface, float SizeFactor, bool MakeBold, bool MakeItalic);

    public GlyphPicture Draw(int character, int size, TextStyle style, float pixelsPerUnit)
    {
        if (character is 0 or '\n' or '\r' || char.IsControl((char)character) && character != '\t')
            return new GlyphPicture { Found = true, Coverage = coverage };

        int drawn = character is '\t' or 0xA0 ? ' ' : character;
        Face face = Find(drawn, style);
        SKFont font = Sized(face, size);
        glyph[0] = font.GetGlyph(drawn);
        font.GetGlyphWidths(glyph, width, bounds);
        var picture = new GlyphPicture
        {
            Found = glyph[0] != 0,
            Advance = MathF.Max(1, MathF.Round(width[0] * (character == '\t' ? 4 : 1))),
            MinX = MathF.Floor(bounds[0].Left),
            MaxX = MathF.Ceiling(bounds[0].Right),
            MinY = MathF.Floor(-bounds[0].Bottom),
            MaxY = MathF.Ceiling(-bounds[0].Top),
            Coverage = coverage,
        };
        if (!bounds[0].IsEmpty)
            DrawPicture(Sized(face, size * pixelsPerUnit), ref picture);
        return picture;
    }

    private unsafe void DrawPicture(SKFont font, ref GlyphPicture picture)
    {
        font.GetGlyphWidths(glyph, width, bounds);

        // A texel more on each side: hinting may move an edge outwards.
        int left = (int)MathF.Floor(bounds[0].Left) - 1, right = (int)MathF.Ceiling(bounds[0].Right) + 1;
        int top = (int)MathF.Floor(bounds[0].Top) - 1, bottom = (int)MathF.Ceiling(bounds[0].Bottom) + 1;
        (picture.Left, picture.Bottom, picture.Width, picture.Height) = (left, -bottom, right - left, bottom - top);

        int bytes = picture.Width * picture.Height;
        if (coverage.Length < bytes)
            coverage = new byte[bytes * 2];
        coverage.AsSpan(0, bytes).Clear();
        picture.Coverage = coverage;
        fixed (byte* pixels = coverage)
        {
            using var surface = SKSurface.Create(new SKImageInfo(picture.Width, picture.Height, SKColorType.Alpha8), (nint)pixels, picture.Width);
            using SKTextBlob blob = Blob(font);
            surface.Canvas.DrawText(blob, -left, -top, Ink);
            surface.Canvas.Flush();
        }
    }

    private SKTextBlob Blob(SKFont font)
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddRun(glyph, font);
        return builder.Build()!;
    }

    private SKFont Sized(Face face, float size)
    {
        if (!fonts.TryGetValue((face, size), out SKFont? font))
        {
            font = new SKFont(face.Typeface, size * face.SizeFactor)
            {
                Hinting = SKFontHinting.Slight,
                Edging = SKFontEdging.Antialias,
                Embolden = face.MakeBold,
                SkewX = face.MakeItalic ? -0.25f : 0,
            };
            fonts.Add((face, size), font);
        }

        return font;
    }

    private Face Find(int character, TextStyle style)
    {
        if (faces.TryGetValue((character, style), out Face? face))
            return face;

        var wanted = new SKFontStyle(
            style.HasFlag(TextStyle.Bold) ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal,
            SKFontStyleWidth.Normal,
            style.HasFlag(TextStyle.Italic) ? SKFontStyleSlant.Italic : SKFontStyleSlant.Upright);
        SKTypeface typeface = own is not null && Has(own, character) ? own : Installed(character, wanted);
        face = faces.Values.FirstOrDefault(f => f.Typeface == typeface) ?? new Face(
            typeface,
            typeface == own ? 1 : SizeFactor(typeface),
            style.HasFlag(TextStyle.Bold) && typeface.FontWeight < (int)SKFontStyleWeight.SemiBold,
            style.HasFlag(TextStyle.Italic) && typeface.FontSlant == SKFontStyleSlant.Upright);
        faces.Add((character, style), face);
        return face;
    }

    /// <summary>A face with Chinese characters also sets the rest of a line if it can.</summary>
    private static SKTypeface Installed(int character, SKFontStyle style)
    {
        SKFontManager manager = SKFontManager.Default;
        SKTypeface? chinese = manager.MatchCharacter(null, style, Languages, '中');
        if (chinese is not null && Has(chinese, character))
            return chinese;
        SKTypeface? plain = manager.MatchFamily(SKTypeface.Default.FamilyName, style);
        if (plain is not null && Has(plain, character))
            return plain;
        return manager.MatchCharacter(null, style, Languages, character) ?? plain ?? SKTypeface.Default;
    }

    private static bool Has(SKTypeface face, int character)
    {
        using var font = new SKFont(face);
        return font.GetGlyph(character) != 0;
    }

    private static float SizeFactor(SKTypeface face)
    {
        using var font = new SKFont(face, 100);
        float capitals = font.Metrics.CapHeight / 100;
        return capitals > 0 && !Has(face, '中') ? Math.Clamp(CapitalHeight / capitals, 0.85f, 1.15f) : 1;
    }
}
