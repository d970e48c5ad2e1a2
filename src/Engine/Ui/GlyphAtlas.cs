namespace Engine;

/// <summary>Packs glyph pictures into one square texture, row by row.</summary>
internal sealed class GlyphAtlas
{
    /// <summary>Texels left free around a picture, so that neighbours never show in an enlarged text.</summary>
    private const int Gap = 2;

    private readonly Color32[] _texels;
    private readonly List<Row> _rows = [];
    private int _nextRow = Gap;
    private int _changedFrom;
    private int _changedTo;

    public GlyphAtlas(int size)
    {
        Size = size;
        _texels = new Color32[size * size];
        Array.Fill(_texels, new Color32(255, 255, 255, 0));
        Texture = new Texture(size, size) { Name = "Glyphs", Wrap = TextureWrap.Clamp };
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
            Span<Color32> to = _texels.AsSpan(((y + line) * Size) + x, picture.Width);
            for (int i = 0; i < from.Length; i++)
                to[i] = new Color32(255, 255, 255, from[i]);
        }

        _changedFrom = Math.Min(_changedFrom, y);
        _changedTo = Math.Max(_changedTo, y + picture.Height);
        return true;
    }

    /// <summary>Twice the size; everything keeps its texels.</summary>
    public GlyphAtlas Grow()
    {
        var larger = new GlyphAtlas(Size * 2);
        for (int y = 0; y < Size; y++)
            _texels.AsSpan(y * Size, Size).CopyTo(larger._texels.AsSpan(y * larger.Size));
        larger._rows.AddRange(_rows);
        larger._nextRow = _nextRow;
        return larger;
    }

    public void Upload()
    {
        if (_changedTo <= _changedFrom)
            return;
        Texture.SetPixels(0, _changedFrom, Size, _changedTo - _changedFrom, _texels.AsSpan(_changedFrom * Size, (_changedTo - _changedFrom) * Size));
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

        // A much lower picture gets a row of its own while there is room.
        bool room = _nextRow + height + Gap <= Size && width + Gap <= Size;
        if (!room || (best is not null && best.Height <= height + 4 + (height / 4)))
            return best;

        var added = new Row { Bottom = _nextRow, Height = height, NextX = Gap };
        _nextRow += height + Gap;
        _rows.Add(added);
        return added;
    }
}
