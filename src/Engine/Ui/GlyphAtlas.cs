namespace Engine;

/// <summary>Packs glyph pictures into one square texture, row by row.</summary>
internal sealed class GlyphAtlas
{
    /// <summary>Texels left free around a picture, so that neighbours never show in an enlarged text.</summary>
    private const int Gap = 2;

    private readonly Color32[] texels;
    private readonly List<Row> rows = [];
    private int nextRow = Gap;
    private int changedFrom;
    private int changedTo;

    public GlyphAtlas(int size)
    {
        Size = size;
        texels = new Color32[size * size];
        Array.Fill(texels, new Color32(255, 255, 255, 0));
        Texture = new Texture(size, size) { Name = "Glyphs", Wrap = TextureWrap.Clamp };
        changedTo = size;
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
    public bool TryAdd(in GlyphPicture picture, out int x, out int y)
    {
        (x, y) = (0, 0);
        Row? row = FindRow(picture.Width + Gap, picture.Height);
        if (row is null)
            return false;

        (x, y) = (row.NextX, row.Bottom);
        row.NextX += picture.Width + Gap;
        for (int line = 0; line < picture.Height; line++)
        {
            ReadOnlySpan<byte> from = picture.Coverage.AsSpan((picture.Height - 1 - line) * picture.Width, picture.Width);
            Span<Color32> to = texels.AsSpan(((y + line) * Size) + x, picture.Width);
            for (int i = 0; i < from.Length; i++)
                to[i] = new Color32(255, 255, 255, from[i]);
        }

        changedFrom = Math.Min(changedFrom, y);
        changedTo = Math.Max(changedTo, y + picture.Height);
        return true;
    }

    /// <summary>Twice the size; everything keeps its texels.</summary>
    public GlyphAtlas Grow()
    {
        var larger = new GlyphAtlas(Size * 2);
        for (int y = 0; y < Size; y++)
            texels.AsSpan(y * Size, Size).CopyTo(larger.texels.AsSpan(y * larger.Size));
        larger.rows.AddRange(rows);
        larger.nextRow = nextRow;
        return larger;
    }

    public void Upload()
    {
        if (changedTo <= changedFrom)
            return;
        Texture.SetPixels(0, changedFrom, Size, changedTo - changedFrom, texels.AsSpan(changedFrom * Size, (changedTo - changedFrom) * Size));
        (changedFrom, changedTo) = (Size, 0);
    }

    private Row? FindRow(int width, int height)
    {
        Row? best = null;
        foreach (Row row in rows)
        {
            if (row.Height >= height && row.NextX + width <= Size && (best is null || row.Height < best.Height))
                best = row;
        }

        // A much lower picture gets a row of its own while there is room.
        bool room = nextRow + height + Gap <= Size && width + Gap <= Size;
        if (!room || (best is not null && best.Height <= height + 4 + (height / 4)))
            return best;

        var added = new Row { Bottom = nextRow, Height = height, NextX = Gap };
        nextRow += height + Gap;
        rows.Add(added);
        return added;
    }
}
