/*
 * Draws a string as glyph quads and tells its preferred size and caret places. Setters that affect
 * line breaks or line heights go through ChangeText, which drops the kept sizes. The mesh, a size
 * not yet measured and both caret queries run the layout anew, then add the alignment, which the
 * layout does not know. That layout is shared through the canvases, so its lines and characters
 * must be used up before anything else is laid out.
 */
using System.Numerics;

namespace Engine;

/// <summary>
/// The order carries meaning: StartOfLines compares with the last member of a row, StartOfLine
/// takes the value modulo 3 as the column. MiddleRight is 5: middle row, and 5 % 3 = 2 is the right
/// edge.
/// </summary>
public enum TextAlignment
{
    TopLeft,
    TopCenter,
    TopRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    BottomLeft,
    BottomCenter,
    BottomRight,
}

/// <summary>A line or paragraph; knows &lt;color=#RRGGBB&gt; and &lt;size=n&gt;.</summary>
/// <remarks>
/// The mesh has one quad for each character of <see cref="Value"/>, tags, spaces and line feeds included, so that mesh effects
/// can count characters.
/// </remarks>
public sealed class Text : Graphic
{
    private string _value = "";
    private Font? _font;
    private int _fontSize = 24;
    private TextStyle _style;
    private TextAlignment _alignment;
    private float _lineSpacing = 1;
    private bool _wrap = true;
    private bool _overflow;
    private bool _knowsTags = true;

    /// <summary>What the kept sizes were measured for; NaN when the text changed since.</summary>
    private float _measuredWidth = float.NaN;
    private float _preferredWidth = float.NaN;
    private float _preferredHeight;

    public string Value
    {
        get => _value;
        set => ChangeText(ref _value, value ?? "");
    }

    public Font Font
    {
        get => _font.IsAlive() ? _font : Font.Default;
        set => ChangeText(ref _font, value);
    }

    public int FontSize { get => _fontSize; set => ChangeText(ref _fontSize, Math.Clamp(value, 1, Font.LargestSize)); }

    public TextStyle Style { get => _style; set => ChangeText(ref _style, value); }

    /// <summary>
    /// Moves finished lines without changing their breaks or heights, so the kept sizes stay valid.
    /// </summary>
    public TextAlignment Alignment { get => _alignment; set => Change(ref _alignment, value); }

    public float LineSpacing { get => _lineSpacing; set => ChangeText(ref _lineSpacing, value); }

    public bool Wrap { get => _wrap; set => ChangeText(ref _wrap, value); }

    /// <summary>Draws lines that lie outside the rectangle's height.</summary>
    public bool Overflow { get => _overflow; set => Change(ref _overflow, value); }

    /// <summary>When off, tags show as they are written.</summary>
    public bool KnowsTags { get => _knowsTags; set => ChangeText(ref _knowsTags, value); }

    /// <summary>The width that needs no line break but the text's own.</summary>
    public float PreferredWidth
    {
        get
        {
            if (float.IsNaN(_preferredWidth))
                _preferredWidth = RunLayout(float.PositiveInfinity).Width;
            return _preferredWidth;
        }
    }

    /// <summary>The height of all lines at the present width.</summary>
    public float PreferredHeight
    {
        get
        {
            // NaN differs from every number, so a changed text is measured again; the same
            // comparison notices a rectangle whose width has changed.
            if (_measuredWidth != WrapWidth)
                (_preferredHeight, _measuredWidth) = (RunLayout(WrapWidth).Height, WrapWidth);
            return _preferredHeight;
        }
    }

    public override Texture? MainTexture => Font.Texture;

    private float WrapWidth => _wrap ? Transform.Rect.Width : float.PositiveInfinity;

    protected internal override void BuildMesh(UiMeshBuilder mesh)
    {
        TextLayout layout = RunLayout(WrapWidth);
        Rect place = Transform.Rect;
        // The height is that of the shown lines alone, so a text that is cut off gets aligned by
        // what is visible of it.
        int shown = LinesThatFit(layout, place.Height, out float height);
        float top = StartOfLines(place, height);
        Span<UiVertex> quad = stackalloc UiVertex[4];
        for (int i = 0; i < layout.Lines.Length; i++)
        {
            TextLine line = layout.Lines[i];
            var baseline = new Vector2(StartOfLine(place, line), top - TextLayout.AscentOf(line));
            foreach (ref readonly PlacedCharacter character in layout.Characters[line.Start..line.End])
            {
                // The buffer is reused: without clearing, a space or cut-off character would
                // repeat the glyph before it. The empty quad is still added and keeps the count.
                quad.Clear();
                if (character.IsVisible && i < shown)
                    SetQuad(quad, character, baseline);
                mesh.AddQuad(quad);
            }

            top -= TextLayout.HeightOf(line, _lineSpacing);
        }
    }

    /// <summary>Where the caret stands before a character: the foot of its line, and the line's height.</summary>
    internal Vector2 PlaceOf(int index, out float height)
    {
        TextLayout layout = RunLayout(WrapWidth);
        Rect place = Transform.Rect;
        int at = layout.Lines.Length - 1;
        // Searching from the last line back puts an index just after a line feed on the next line.
        // Even an empty text has one line.
        while (at > 0 && layout.Lines[at].Start > index)
            at--;
        float top = StartOfLines(place, layout.Height);
        foreach (TextLine above in layout.Lines[..at])
            top -= TextLayout.HeightOf(above, _lineSpacing);

        TextLine line = layout.Lines[at];
        height = TextLayout.HeightOf(line, _lineSpacing);
        // An index at the end of the text has no character of its own: the caret then stands after
        // the last one, or at 0 in an empty line.
        float x = index < line.End ? layout.Characters[index].X : line.End > line.Start ? layout.Characters[line.End - 1].End : 0;
        return new Vector2(StartOfLine(place, line) + x, top - height);
    }

    /// <summary>The character before which a caret set at this point stands.</summary>
    internal int IndexAt(Vector2 local)
    {
        TextLayout layout = RunLayout(WrapWidth);
        Rect place = Transform.Rect;
        float top = StartOfLines(place, layout.Height);
        for (int i = 0; i < layout.Lines.Length; i++)
        {
            TextLine line = layout.Lines[i];
            top -= TextLayout.HeightOf(line, _lineSpacing);
            bool isLast = i == layout.Lines.Length - 1;
            if (local.Y < top && !isLast)
                continue;
            float x = local.X - StartOfLine(place, line);
            // Index End already belongs to the next line, so lines before the last stop one
            // earlier. In "ab\ncd" a point far right of the first line gives 2, before the line
            // feed.
            int end = isLast ? line.End : line.End - 1;
            int index = line.Start;
            // The caret goes to the nearer side of a character: with X 10 and advance 8, x = 13
            // stops before it and x = 15 goes past.
            while (index < end && layout.Characters[index].X + (layout.Characters[index].Glyph.Advance / 2) < x)
                index++;
            return index;
        }

        return 0;
    }

    private static void SetQuad(Span<UiVertex> quad, in PlacedCharacter character, Vector2 baseline)
    {
        Glyph glyph = character.Glyph;
        (float left, float right) = (baseline.X + character.X + glyph.MinX, baseline.X + character.X + glyph.MaxX);
        (float low, float high) = (baseline.Y + glyph.MinY, baseline.Y + glyph.MaxY);
        quad[0] = UiMeshBuilder.Vertex(left, low, glyph.UvMin.X, glyph.UvMin.Y, character.Color);
        quad[1] = UiMeshBuilder.Vertex(left, high, glyph.UvMin.X, glyph.UvMax.Y, character.Color);
        quad[2] = UiMeshBuilder.Vertex(right, high, glyph.UvMax.X, glyph.UvMax.Y, character.Color);
        quad[3] = UiMeshBuilder.Vertex(right, low, glyph.UvMax.X, glyph.UvMin.Y, character.Color);
    }

    private TextLayout RunLayout(float width)
    {
        TextLayout layout = Runtime.Current.Canvases.TextLayout;
        layout.Run(this, width);
        return layout;
    }

    /// <summary>A text that is cut off shows at least its first line.</summary>
    private int LinesThatFit(TextLayout layout, float room, out float height)
    {
        height = layout.Height;
        if (_overflow)
            return layout.Lines.Length;
        height = 0;
        int count = 0;
        foreach (TextLine line in layout.Lines)
        {
            float next = height + TextLayout.HeightOf(line, _lineSpacing);
            // With lines of 28 and a room of 60 the sum goes 28, 56, 84: two lines are counted,
            // and the height stays 56.
            if (next > room && count > 0)
                break;
            (height, count) = (next, count + 1);
        }

        return count;
    }

    /// <summary>
    /// Upper edge of the first line, y growing upwards. In the middle row, lines higher than the
    /// rectangle make the halved room negative and stand out equally above and below.
    /// </summary>
    private float StartOfLines(Rect place, float height) => _alignment switch
    {
        <= TextAlignment.TopRight => place.Top,
        <= TextAlignment.MiddleRight => place.Top - ((place.Height - height) / 2),
        _ => place.Y + height,
    };

    /// <summary>
    /// A line wrapped after a space has a width without its trailing spaces, so its last word meets
    /// the right edge.
    /// </summary>
    private float StartOfLine(Rect place, in TextLine line) => ((int)_alignment % 3) switch
    {
        0 => place.X,
        1 => place.X + ((place.Width - line.Width) / 2),
        _ => place.Right - line.Width,
    };

    private void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        (_measuredWidth, _preferredWidth) = (float.NaN, float.NaN);
        Change(ref field, value);
    }
}
