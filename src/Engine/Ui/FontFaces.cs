using SkiaSharp;

namespace Engine;

/// <summary>One drawn character. Metrics are UI units, the bitmap's place is texels from the pen, y up.</summary>
internal struct GlyphBitmap
{
    public float Advance;
    public float MinX;
    public float MaxX;
    public float MinY;
    public float MaxY;
    public int Left;
    public int Bottom;
    public int Width;
    public int Height;

    /// <summary>One byte a texel, row by row from the top. Belongs to the faces; the next bitmap takes it over.</summary>
    public byte[] Coverage;
}

/// <summary>Finds an installed face for each character, so that lines of mixed scripts look set in one face.</summary>
internal sealed class FontFaces(SKTypeface? own)
{
    /// <summary>Height of capitals that goes well with Chinese characters, as a share of the font size.</summary>
    private const float CapitalHeight = 0.7f;

    private static readonly string[] s_languages = ["zh-Hans"];

    private readonly Dictionary<TextStyle, Face[]> _usual = [];
    private readonly Dictionary<(int Character, TextStyle Style), Face> _faces = [];
    private readonly Dictionary<(Face Face, float Size, bool Hinted), SKFont> _fonts = [];
    private static readonly SKPaint s_ink = new() { Color = SKColors.Black, IsAntialias = true };
    private readonly ushort[] _glyph = new ushort[1];
    private readonly float[] _width = new float[1];
    private readonly SKRect[] _bounds = new SKRect[1];
    private byte[] _coverage = [];

    private sealed record Face(SKTypeface Typeface, float SizeFactor, bool MakeBold, bool MakeItalic);

    public GlyphBitmap Draw(int character, int size, TextStyle style, float pixelsPerUnit)
    {
        if (character != '\t' && character <= char.MaxValue && char.IsControl((char)character))
            return new GlyphBitmap { Coverage = _coverage };

        int drawn = character is '\t' or 0xA0 ? ' ' : character;
        Face face = Find(drawn, style);
        SKFont font = Sized(face, size, hinted: false);
        _glyph[0] = font.GetGlyph(drawn);
        font.GetGlyphWidths(_glyph, _width, _bounds);
        var bitmap = new GlyphBitmap
        {
            Advance = MathF.Max(1, MathF.Round(_width[0] * (character == '\t' ? 4 : 1))),
            MinX = MathF.Floor(_bounds[0].Left),
            MaxX = MathF.Ceiling(_bounds[0].Right),
            MinY = MathF.Floor(-_bounds[0].Bottom),
            MaxY = MathF.Ceiling(-_bounds[0].Top),
            Coverage = _coverage,
        };
        if (!_bounds[0].IsEmpty)
            Rasterize(Sized(face, size * pixelsPerUnit, hinted: true), ref bitmap);
        return bitmap;
    }

    /// <summary>Drops what was made for the former scale.</summary>
    public void ForgetSizes()
    {
        foreach (SKFont font in _fonts.Values)
            font.Dispose();
        _fonts.Clear();
    }

    /// <summary>Fills the outline: text drawing would make strokes thinner or thicker for a ground that it can't know here.</summary>
    private unsafe void Rasterize(SKFont font, ref GlyphBitmap bitmap)
    {
        using SKPath? outline = font.GetGlyphPath(_glyph[0]);
        if (outline is null || outline.IsEmpty)
            return;
        SKRect extent = outline.Bounds;
        int left = (int)MathF.Floor(extent.Left), right = (int)MathF.Ceiling(extent.Right);
        int top = (int)MathF.Floor(extent.Top), bottom = (int)MathF.Ceiling(extent.Bottom);
        (bitmap.Left, bitmap.Bottom, bitmap.Width, bitmap.Height) = (left, -bottom, right - left, bottom - top);

        int bytes = bitmap.Width * bitmap.Height;
        if (_coverage.Length < bytes)
            _coverage = new byte[bytes * 2];
        _coverage.AsSpan(0, bytes).Clear();
        bitmap.Coverage = _coverage;
        fixed (byte* pixels = _coverage)
        {
            using var surface =
                SKSurface.Create(new SKImageInfo(bitmap.Width, bitmap.Height, SKColorType.Alpha8), (nint)pixels, bitmap.Width);
            surface.Canvas.Translate(-left, -top);
            surface.Canvas.DrawPath(outline, s_ink);
        }
    }

    private SKFont Sized(Face face, float size, bool hinted)
    {
        if (!_fonts.TryGetValue((face, size, hinted), out SKFont? font))
        {
            font = new SKFont(face.Typeface, size * face.SizeFactor)
            {
                Hinting = hinted ? SKFontHinting.Slight : SKFontHinting.None,
                Edging = SKFontEdging.Antialias,
                Embolden = face.MakeBold,
                SkewX = face.MakeItalic ? -0.25f : 0,
            };
            _fonts.Add((face, size, hinted), font);
        }

        return font;
    }

    private Face Find(int character, TextStyle style)
    {
        if (_faces.TryGetValue((character, style), out Face? face))
            return face;
        face = FaceFor(character, style);
        _faces.Add((character, style), face);
        return face;
    }

    /// <summary>The first of the usual faces that has the character; the search through all installed fonts is slow.</summary>
    private Face FaceFor(int character, TextStyle style)
    {
        if (!_usual.TryGetValue(style, out Face[]? candidates))
            _usual.Add(style, candidates = UsualFaces(style));
        foreach (Face candidate in candidates)
        {
            if (Has(candidate.Typeface, character))
                return candidate;
        }

        SKTypeface? found = SKFontManager.Default.MatchCharacter(null, StyleOf(style), s_languages, character);
        return found is null ? candidates[^1] : MakeFace(found, style);
    }

    /// <summary>A face with Chinese characters also sets the rest of a line if it can.</summary>
    private Face[] UsualFaces(TextStyle style)
    {
        SKFontManager manager = SKFontManager.Default;
        SKTypeface? chinese = manager.MatchCharacter(null, StyleOf(style), s_languages, '中');
        SKTypeface plain = manager.MatchFamily(SKTypeface.Default.FamilyName, StyleOf(style)) ?? SKTypeface.Default;
        return [.. new[] { own, chinese, plain }.OfType<SKTypeface>().Select(t => MakeFace(t, style))];
    }

    private Face MakeFace(SKTypeface typeface, TextStyle style) => new(
        typeface,
        typeface == own ? 1 : SizeFactor(typeface),
        style.HasFlag(TextStyle.Bold) && typeface.FontWeight < (int)SKFontStyleWeight.SemiBold,
        style.HasFlag(TextStyle.Italic) && typeface.FontSlant == SKFontStyleSlant.Upright);

    private static SKFontStyle StyleOf(TextStyle style) => new(
        style.HasFlag(TextStyle.Bold) ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal,
        SKFontStyleWidth.Normal,
        style.HasFlag(TextStyle.Italic) ? SKFontStyleSlant.Italic : SKFontStyleSlant.Upright);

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
