using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

[Flags]
public enum TextStyle
{
    Normal = 0,
    Bold = 1,
    Italic = 2,
}

/// <summary>Metrics in whole UI units, y up from the baseline; the bitmap lies in the font's atlas.</summary>
public record struct Glyph(float Advance, float MinX, float MaxX, float MinY, float MaxY, Vector2 UvMin, Vector2 UvMax);

/// <summary>Glyphs of one face, drawn on demand. What the face lacks comes from an installed font.</summary>
/// <remarks>
/// Layout never depends on the window: metrics are whole UI units. The bitmaps are drawn at the screen's real scale, and
/// <see cref="Fit"/> moves the corners of a finished text so that each texel meets one pixel.
/// </remarks>
public sealed partial class Font : EngineObject
{
    /// <summary>The file name that the built-in face answers to.</summary>
    internal const string BuiltInName = "Arial.ttf";

    internal const int LargestSize = 500;

    private const int FirstAtlasSize = 1024;
    private const int LargestAtlasSize = 4096;

    /// <summary>
    /// Texts that come and go take longer to fill the largest atlas. When it is full again so soon, it can't hold all letters in use,
    /// and the largest lose sharpness.
    /// </summary>
    private const double CrowdedSeconds = 30;

    private readonly CanvasSystem _canvases = Runtime.Current.Canvases;
    private readonly FontFaces _faces;
    private readonly Dictionary<(int Character, int Size, TextStyle Style), Glyph> _glyphs = [];

    /// <summary>By the texel at a bitmap's corner: what the corner's metrics say, and where its pixel really is.</summary>
    private readonly Dictionary<int, Corner> _corners = [];

    /// <summary>Textures of former atlases. Meshes of the present frame may still need them.</summary>
    private readonly List<Texture> _retired = [];

    private GlyphAtlas _atlas = new(FirstAtlasSize);
    private int _version;
    private double _lastFullAt = double.NegativeInfinity;

    /// <summary>Letters of a larger size are drawn in this one and stretched.</summary>
    private float _sharpPixels = float.PositiveInfinity;

    internal Font(string name, SKTypeface? face)
    {
        Name = name;
        _faces = new FontFaces(face);
        _canvases.Fonts.Add(this);
    }

    private record struct Corner(Vector2 Units, Vector2 Pixels);

    /// <summary>The built-in face.</summary>
    public static Font Default => Runtime.Current.Canvases.BuiltInFont;

    public Texture Texture => _atlas.Texture;

    /// <summary>Texture coordinates that were taken before are no longer right: texts build their meshes again.</summary>
    public event Action<Font>? AtlasRebuilt;

    /// <summary>A font out of an archive; null when the file is damaged.</summary>
    public static Font? FromBytes(byte[] file, string name)
    {
        using var data = SKData.CreateCopy(file);
        SKTypeface? face = SKTypeface.FromData(data);
        return face is null ? null : new Font(name, face);
    }

    /// <summary>Draws characters in advance, so that their first use costs nothing.</summary>
    public void Request(string text, int size, TextStyle style = TextStyle.Normal)
    {
        for (int i = 0; i < text.Length; i++)
            GetGlyph(CharacterAt(text, i), size, style);
    }

    /// <summary>A character that no installed font has gives an empty box.</summary>
    public Glyph GetGlyph(char character, int size, TextStyle style = TextStyle.Normal) => GetGlyph((int)character, size, style);

    internal Glyph GetGlyph(int character, int size, TextStyle style)
    {
        size = Math.Clamp(size, 1, LargestSize);
        ref Glyph known = ref CollectionsMarshal.GetValueRefOrNullRef(_glyphs, (character, size, style));
        return System.Runtime.CompilerServices.Unsafe.IsNullRef(ref known) ? Draw(character, size, style) : known;
    }

    /// <summary>The whole character at a place of a text; the second half of a pair counts as nothing (0).</summary>
    internal static int CharacterAt(string text, int index)
    {
        char c = text[index];
        if (char.IsHighSurrogate(c) && index + 1 < text.Length && char.IsLowSurrogate(text[index + 1]))
            return char.ConvertToUtf32(c, text[index + 1]);
        return char.IsLowSurrogate(c) && index > 0 && char.IsHighSurrogate(text[index - 1]) ? 0 : c;
    }

    /// <summary>Grows when the atlas changed, but never while meshes are being built: those of one frame belong together.</summary>
    internal int SettledVersion { get; private set; }

    internal void SettleAtlas()
    {
        if (_outlinesNeedRoom && _atlas.Size < LargestAtlasSize)
            Grow();
        _outlinesNeedRoom = false;
        SettledVersion = _version;
        foreach (Texture texture in _retired)
            DestroyNow(texture, assetsToo: true);
        _retired.Clear();
    }

    /// <summary>Hands the glyphs drawn in this frame to the GPU.</summary>
    internal void Upload() => _atlas.Upload();

    internal override void ReleaseAsset()
    {
        _canvases.Fonts.Remove(this);
        SettleAtlas();
        DestroyNow(_atlas.Texture, assetsToo: true);
    }

    /// <summary>Draws every glyph anew, and all of them sharp: a UI unit has another number of pixels.</summary>
    internal void StartAgain()
    {
        (_sharpPixels, _lastFullAt) = (float.PositiveInfinity, double.NegativeInfinity);
        DrawAnew();
    }

    /// <summary>The texts that had no room are gone with their level.</summary>
    internal void LevelLoaded()
    {
        if (float.IsFinite(_sharpPixels))
            StartAgain();
    }

    private void DrawAnew()
    {
        _glyphs.Clear();
        _corners.Clear();
        _outlines.Clear();
        _faces.ForgetSizes();
        ReplaceAtlas(new GlyphAtlas(_atlas.Size));
    }

    /// <summary>Moves glyph corners to whole pixels, counted from the text's pivot, whatever built or changed the mesh.</summary>
    internal void Fit(Span<UiVertex> vertices)
    {
        for (int i = 0; i < vertices.Length; i++)
        {
            ref UiVertex vertex = ref vertices[i];
            if (FindCorner(vertex, out Corner corner))
                Place(ref vertex, Round((Place(vertex) - corner.Units) * _canvases.PixelsPerUnit) + corner.Pixels);
            else if (i + 4 <= vertices.Length && FitLine(vertices.Slice(i, 4)))
                i += 3;
            else
                Place(ref vertex, Round(Place(vertex) * _canvases.PixelsPerUnit));
        }
    }

    private static Vector2 Round(Vector2 v) => new(MathF.Floor(v.X + 0.5f), MathF.Floor(v.Y + 0.5f));

    private static Vector2 Place(in UiVertex vertex) => new(vertex.Position.X, vertex.Position.Y);

    private void Place(ref UiVertex vertex, Vector2 pixel) =>
        vertex.Position = new Vector3(pixel / _canvases.PixelsPerUnit, vertex.Position.Z);

    /// <summary>Lines under and through a text use the inside of a glyph. In a small window they would vanish between two pixels.</summary>
    private bool FitLine(Span<UiVertex> quad)
    {
        Vector2 low = Place(quad[0]), high = low;
        foreach (UiVertex vertex in quad)
        {
            if (FindCorner(vertex, out _))
                return false;
            (low, high) = (Vector2.Min(low, Place(vertex)), Vector2.Max(high, Place(vertex)));
        }

        Vector2 first = Round(low * _canvases.PixelsPerUnit);
        Vector2 last = Vector2.Max(Round(high * _canvases.PixelsPerUnit), first + Vector2.One);
        foreach (ref UiVertex vertex in quad)
        {
            Vector2 place = Place(vertex);
            Place(ref vertex, new Vector2(place.X == low.X ? first.X : last.X, place.Y == low.Y ? first.Y : last.Y));
        }

        return true;
    }

    private bool FindCorner(in UiVertex vertex, out Corner corner)
    {
        Vector2 texel = vertex.TextureCoordinate * _atlas.Size;
        int x = (int)(texel.X + 0.5f), y = (int)(texel.Y + 0.5f);
        return _corners.TryGetValue((y << 16) | x, out corner) && Math.Abs(texel.X - x) < 0.01f && Math.Abs(texel.Y - y) < 0.01f;
    }

    private Glyph Draw(int character, int size, TextStyle style)
    {
        float stretch = Math.Max(1, size * _canvases.PixelsPerUnit / _sharpPixels);
        GlyphBitmap bitmap = _faces.Draw(character, size, style, _canvases.PixelsPerUnit / stretch);
        var glyph = new Glyph(bitmap.Advance, bitmap.MinX, bitmap.MaxX, bitmap.MinY, bitmap.MaxY, default, default);
        if (bitmap.Width > 0)
        {
            if (!_atlas.TryAdd(bitmap, out int x, out int y))
            {
                MakeRoom(size);
                return Draw(character, size, style);
            }

            var low = new Vector2(x, y);
            var high = new Vector2(x + bitmap.Width, y + bitmap.Height);
            glyph.UvMin = low / _atlas.Size;
            glyph.UvMax = high / _atlas.Size;
            AddCorners(
                low, high - low, new(bitmap.MinX, bitmap.MinY), new(bitmap.MaxX, bitmap.MaxY), new(bitmap.Left, bitmap.Bottom), stretch);
        }

        return _glyphs[(character, size, style)] = glyph;
    }

    /// <param name="fromPen">Texels from the pen to the bitmap's lower left corner.</param>
    /// <param name="stretch">Pixels for a texel.</param>
    private void AddCorners(Vector2 texel, Vector2 size, Vector2 lowUnits, Vector2 highUnits, Vector2 fromPen, float stretch = 1)
    {
        foreach (Vector2 side in (ReadOnlySpan<Vector2>)[Vector2.Zero, Vector2.UnitX, Vector2.UnitY, Vector2.One])
        {
            Vector2 at = texel + (side * size);
            _corners[((int)at.Y << 16) | (int)at.X] =
                new Corner(lowUnits + (side * (highUnits - lowUnits)), (fromPen + (side * size)) * stretch);
        }
    }

    /// <summary>At the greatest size, the atlas starts again with what is still used.</summary>
    /// <param name="size">Of the letter that has no room.</param>
    private void MakeRoom(int size)
    {
        if (_atlas.Size < LargestAtlasSize)
        {
            Grow();
            return;
        }

        double now = Runtime.Current.Clock.RealTime;
        if (now - _lastFullAt < CrowdedSeconds)
        {
            int largest = Math.Max(size, _glyphs.Keys.Select(key => key.Size).DefaultIfEmpty().Max());
            _sharpPixels = Math.Min(_sharpPixels, largest * _canvases.PixelsPerUnit) / 2;
        }

        _lastFullAt = now;
        DrawAnew();
    }

    /// <summary>The drawn glyphs keep their texels.</summary>
    private void Grow()
    {
        float share = _atlas.Size;
        GlyphAtlas larger = _atlas.Grow();
        share /= larger.Size;
        foreach ((int, int, TextStyle) key in _glyphs.Keys)
        {
            ref Glyph glyph = ref CollectionsMarshal.GetValueRefOrNullRef(_glyphs, key);
            glyph.UvMin *= share;
            glyph.UvMax *= share;
        }

        ReplaceAtlas(larger);
    }

    private void ReplaceAtlas(GlyphAtlas next)
    {
        _retired.Add(_atlas.Texture);
        _atlas = next;
        _version++;
        foreach (Action<Font> listener in Delegate.EnumerateInvocationList(AtlasRebuilt))
            Runtime.Current.Guard(() => listener(this), "a listener to a rebuilt font");
    }
}
