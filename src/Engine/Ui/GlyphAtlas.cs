/*
 * Keeps white texels with glyph coverage as alpha in an array and packs bitmaps into it along rows
 * of differing height. TryAdd picks or opens a row, copies the bitmap and widens the band of
 * changed lines; Upload hands that band to the texture, so new glyphs reach it only then. When
 * TryAdd returns false, Grow gives a larger atlas with the same contents. MakeOutline reads a
 * placed glyph back from the array and returns a bitmap in the layout that TryAdd takes.
 */
namespace Engine;

/// <summary>Packs glyph bitmaps into one square texture, row by row.</summary>
internal sealed class GlyphAtlas
{
    /// <summary>Texels left free around a bitmap, so that neighbours never show in an enlarged text.</summary>
    private const int Gap = 2;

    private readonly Color32[] _texels;
    private readonly List<Row> _rows = [];
    private int _nextRow = Gap;
    /// <summary>
    /// Lines from here up to, but without, _changedTo await Upload; the band is empty when
    /// _changedTo is not above it.
    /// </summary>
    private int _changedFrom;
    private int _changedTo;

    public GlyphAtlas(int size)
    {
        Size = size;
        _texels = new Color32[size * size];
        Array.Fill(_texels, new Color32(255, 255, 255, 0));
        Texture = new Texture(size, size) { Name = "Glyphs", Wrap = TextureWrap.Clamp };
        // The whole texture counts as changed, so the first Upload also sends the clear texels
        // and, after Grow, the copied ones.
        _changedTo = size;
    }

    private sealed class Row
    {
        public int Bottom;
        public int Height;
        public int NextX;
    }

    public int Size { get; }

    public Texture Texture { get; }

    /// <summary>False when it is full.</summary>
    public bool TryAdd(in GlyphBitmap bitmap, out int x, out int y)
    {
        (x, y) = (0, 0);
        Row? row = FindRow(bitmap.Width + Gap, bitmap.Height);
        if (row is null)
            return false;

        (x, y) = (row.NextX, row.Bottom);
        row.NextX += bitmap.Width + Gap;
        for (int line = 0; line < bitmap.Height; line++)
        {
            // Coverage starts with the top line but the atlas with the bottom one, so the lines
            // are read in reverse.
            ReadOnlySpan<byte> from = bitmap.Coverage.AsSpan((bitmap.Height - 1 - line) * bitmap.Width, bitmap.Width);
            Span<Color32> to = _texels.AsSpan(((y + line) * Size) + x, bitmap.Width);
            for (int i = 0; i < from.Length; i++)
                to[i] = new Color32(255, 255, 255, from[i]);
        }

        _changedFrom = Math.Min(_changedFrom, y);
        _changedTo = Math.Max(_changedTo, y + bitmap.Height);
        return true;
    }

    /// <summary>What four copies of a glyph look like, each shifted towards a corner and drawn with the given opacity.</summary>
    public GlyphBitmap MakeOutline(int x, int y, int width, int height, int shiftX, int shiftY, float opacity)
    {
        var outline = new GlyphBitmap { Width = width + (2 * shiftX), Height = height + (2 * shiftY) };
        outline.Coverage = new byte[outline.Width * outline.Height];
        for (int row = outline.Height - 1, i = 0; row >= 0; row--)
        {
            for (int column = 0; column < outline.Width; column++, i++)
            {
                (int left, int below) = (column - (2 * shiftX), row - (2 * shiftY));
                // The clear shares of the four copies multiply: at opacity 0.5, one full copy
                // gives 128 and four overlapping ones give 239.
                float clear = Clearness(column, row) * Clearness(left, row) * Clearness(column, below) * Clearness(left, below);
                outline.Coverage[i] = (byte)(((1 - clear) * 255) + 0.5f);
            }
        }

        return outline;

        // The cast turns negative positions into huge ones, so one comparison rejects both sides.
        float Clearness(int column, int row) =>
            (uint)column < width && (uint)row < height ? 1 - (_texels[((y + row) * Size) + x + column].A * opacity / 255) : 1;
    }

    /// <summary>Twice the size; everything keeps its texels.</summary>
    public GlyphAtlas Grow()
    {
        var larger = new GlyphAtlas(Size * 2);
        for (int y = 0; y < Size; y++)
            _texels.AsSpan(y * Size, Size).CopyTo(larger._texels.AsSpan(y * larger.Size));
        // Places stay valid in texels, but texture coordinates halve. Both atlases now share the
        // Row objects, so adding to the old one would shift the new one's free places.
        larger._rows.AddRange(_rows);
        larger._nextRow = _nextRow;
        return larger;
    }

    public void Upload()
    {
        if (_changedTo <= _changedFrom)
            return;
        Texture.SetPixels(
            0, _changedFrom, Size, _changedTo - _changedFrom, _texels.AsSpan(_changedFrom * Size, (_changedTo - _changedFrom) * Size));
        (_changedFrom, _changedTo) = (Size, 0);
    }

    private Row? FindRow(int width, int height)
    {
        Row? best = null;
        foreach (Row row in _rows)
        {
            if (row.Height >= height && row.NextX + width <= Size && (best is null || row.Height < best.Height))
                best = row;
        }

        // A much lower bitmap gets a row of its own while there is room.
        bool room = _nextRow + height + Gap <= Size && width + Gap <= Size;
        // For height 20 a row up to 29 high is good enough; a higher one is used only when no new
        // row fits.
        if (!room || (best is not null && best.Height <= height + 4 + (height / 4)))
            return best;

        var added = new Row { Bottom = _nextRow, Height = height, NextX = Gap };
        _nextRow += height + Gap;
        _rows.Add(added);
        return added;
    }
}
