/*
 * Run walks the text once, and the mask tells it at which characters a tag begins. A tag gives a
 * picture or changes the state that later letters take, such as style, size, colours and open
 * strokes. Positions are first kept relative to the line, and each entry notes the index its line
 * will have, which is _lines.Count until BreakLine stores that line. Arrange then adds the lines'
 * corners, so it must come after the unfinished line was dropped. The next Run empties the same
 * lists and fills them again.
 */
using System.Globalization;
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using static Corelay.Ui.QyvRichTextParser;

namespace Corelay.Ui;

/// <summary>A picture of a rich text: a sprite or a template, and its size.</summary>
internal readonly record struct RichAsset(EngineObject Asset, Vector2 Size);

/// <summary>
/// Sets a parsed rich text into lines, character by character. Everything in it is placed in its line first, and gets its place in
/// the control's rectangle when all lines are known.
/// </summary>
internal sealed class RichLayout(QyvRichText owner)
{
    /// <summary>The most that markup can make of a letter or a picture.</summary>
    public const int MaxSize = 200;

    /// <summary>
    /// How much of the font's atlas markup may take by enlarging the letters of one text; beyond that they keep the text's own size.
    /// Texts that overflow the atlas have all letters drawn anew, and the largest lose sharpness.
    /// </summary>
    private const int MaxEnlargedArea = 12 * MaxSize * MaxSize;

    private readonly HashSet<(char Character, int Size, TextStyle Style)> _enlarged = [];
    private readonly List<Line> _lines = [];
    private readonly Stack<Color32> _colors = [];
    private Line _line;
    /// <summary>
    /// Where the next letter or picture goes, from the line's left edge. It includes the gap after
    /// the last one, so ends are taken at _x - Gap.
    /// </summary>
    private float _x;
    private float _height;
    private Color32 _top, _bottom;
    private int _size;
    private int _enlargedArea;
    private TextStyle _style;

    // What was opened and not yet closed.
    private Stroke? _underline, _strike;
    private Link? _link;

    public List<Letter> Letters { get; } = [];

    public List<Stroke> Strokes { get; } = [];

    public List<Picture> Pictures { get; } = [];

    public List<Link> Links { get; } = [];

    /// <summary>Of the lines that are shown.</summary>
    public Vector2 Size { get; private set; }

    private float Gap => owner.offCharX;

    /// <summary>
    /// The mask needs an entry for each character, and parameters a key for each index whose code
    /// isn't 0: a missing one throws.
    /// </summary>
    public void Run(string text, int[] mask, Dictionary<int, string> parameters, Dictionary<string, RichAsset> assets)
    {
        Begin();
        for (int i = 0; i < text.Length; i++)
        {
            int code = mask[i] / RICHTEXT_MULL_BASE * RICHTEXT_MULL_BASE;
            RichAsset? picture = code == 0 ? null : FindPicture(code, parameters[i], assets);
            bool isTag = picture is not null || (code != 0 && Apply(code, parameters[i]));
            // When there is no picture and Apply refuses the code, the character is set like any
            // other, and so the tag shows.
            bool fits = picture is { } found ? Add(found) : isTag || Add(text[i]);
            if (!fits)
                break;
            if (isTag)
                i = text.IndexOf('>', i);
        }
        // Only lines that BreakLine stored are kept, so the last line of the text needs its own
        // '\n' to be shown.
        DropUnfinishedLine();
        Size = Size with { Y = Math.Max(_height - owner.lineSpacing, 0) };
        Arrange();
    }

    private static RichAsset? FindPicture(int code, string parameter, Dictionary<string, RichAsset> assets)
    {
        // The number is written anew for the path, so 007 and 7 find the same emote.
        if (code == RICHTEXT_EMOTE_BASE && int.TryParse(parameter, CultureInfo.InvariantCulture, out int n))
            return assets.TryGetValue(EmotePath(n, n.ToString(CultureInfo.InvariantCulture)), out RichAsset emote) ? emote : null;
        if (code != RICHTEXT_RES_PATH_BASE || !assets.TryGetValue(parameter, out RichAsset sprite))
            return null;
        // The whole parameter is the key, and its third and fourth fields are width and height.
        // "a,b,40,500" makes the sprite 40 wide and 200 high; a missing, unreadable or negative
        // field leaves the sprite's own side.
        string[] fields = parameter.Split(',');
        return sprite with { Size = new Vector2(Side(2, sprite.Size.X), Side(3, sprite.Size.Y)) };

        float Side(int field, float own) =>
            float.TryParse(fields.ElementAtOrDefault(field), NumberStyles.Float, CultureInfo.InvariantCulture, out float side) && side >= 0
                ? Math.Min(side, MaxSize)
                : own;
    }

    private static bool TryColor(ReadOnlySpan<char> digits, out Color32 color)
    {
        bool isRead = uint.TryParse(digits, NumberStyles.AllowHexSpecifier, null, out uint rgba);
        // Six digits carry no alpha and become opaque: FF8000 is read as FF8000FF.
        if (digits.Length == 6)
            rgba = (rgba << 8) | 0xFF;
        color = new Color32((byte)(rgba >> 24), (byte)(rgba >> 16), (byte)(rgba >> 8), (byte)rgba);
        return isRead;
    }

    private void Begin()
    {
        _lines.Clear();
        _colors.Clear();
        _enlarged.Clear();
        _enlargedArea = 0;
        Letters.Clear();
        Strokes.Clear();
        Pictures.Clear();
        Links.Clear();
        (_x, _height, Size, _size, _style) = (0, 0, Vector2.Zero, owner.fontSize, TextStyle.Normal);
        (_underline, _strike, _link) = (null, null, null);
        _top = _bottom = owner.color;
        _line = new Line { Height = owner.lineHeght };
    }

    /// <summary>False when the tag is to be shown as text.</summary>
    private bool Apply(int code, string parameter)
    {
        switch (code)
        {
            case RICHTEXT_BOLD_BASE or RICHTEXT_ITALIC_BASE:
                _style |= code == RICHTEXT_BOLD_BASE ? TextStyle.Bold : TextStyle.Italic;
                return true;
            case RICHTEXT_BOLD_END or RICHTEXT_ITALIC_END:
                // Keeps only the other flag, so bold italic text goes on in italics. Starts aren't
                // counted: one end undoes them all.
                _style &= code == RICHTEXT_BOLD_END ? TextStyle.Italic : TextStyle.Bold;
                return true;
            case RICHTEXT_SIZE_BASE when int.TryParse(parameter, CultureInfo.InvariantCulture, out int size):
                _size = Math.Clamp(size, 1, MaxSize);
                return true;
            case RICHTEXT_SIZE_END:
                // Sizes don't nest: this goes back to the control's size, not to that of an outer
                // tag.
                _size = owner.fontSize;
                return true;
            case RICHTEXT_UNDER_LINE_BASE:
                _underline = new Stroke { Left = _x, Color = _top };
                return true;
            // An end without a start fails the guard and is shown as text.
            case RICHTEXT_UNDER_LINE_END when _underline is not null:
                Close(ref _underline);
                return true;
            case RICHTEXT_DELETE_LINE_BASE:
                _strike = new Stroke { Left = _x, Color = owner.color, IsThrough = true };
                return true;
            case RICHTEXT_DELETE_LINE_END when _strike is not null:
                Close(ref _strike);
                return true;
            case RICHTEXT_LINK_BASE:
                _link = new Link { Area = new Rect(_x, 0, 0, 0), Argument = parameter };
                return true;
            case RICHTEXT_LINK_END when _link is not null:
                CloseLink();
                _top = _bottom = owner.color;
                return true;
            case RICHTEXT_COLOR_BASE or RICHTEXT_COLOR_BASE2:
                PushColor(parameter, allowsOpaque: code == RICHTEXT_COLOR_BASE2);
                SplitUnderline();
                return true;
            case RICHTEXT_COLOR_END:
                _colors.TryPop(out _);
                _top = _bottom = _colors.TryPeek(out Color32 outer) ? outer : owner.color;
                SplitUnderline();
                return true;
            default:
                return false;
        }
    }

    /// <summary>RRGGBB, RRGGBBAA, or two of the latter for the top and the bottom of each letter.</summary>
    private void PushColor(string digits, bool allowsOpaque)
    {
        // Of sixteen digits the first eight colour the top and the last eight the bottom. With six
        // or eight, both spans cover all digits, so the two are equal. Other lengths change no
        // colour, but the tag is still hidden.
        int length = Math.Min(digits.Length, 8);
        if ((digits.Length is 8 or 16 || (digits.Length == 6 && allowsOpaque))
            && TryColor(digits.AsSpan(0, length), out Color32 top) && TryColor(digits.AsSpan(digits.Length - length), out Color32 bottom))
        {
            (_top, _bottom) = (top, bottom);
            _colors.Push(top);
        }
    }

    /// <summary>
    /// A stroke has one colour, so a colour change closes the open underline and begins another
    /// where it ended. With a gap of 2 and _x at 20, both meet at 18. If that would lie before the
    /// old one's start, the new one begins at _x.
    /// </summary>
    private void SplitUnderline()
    {
        if (_underline is not { } open)
            return;
        Close(ref _underline);
        _underline = new Stroke { Left = _x - Gap < open.Left ? _x : _x - Gap, Color = _top };
    }

    /// <summary>
    /// Ends the stroke before the trailing gap. One that would end left of its start, as when a
    /// positive gap but no letter came since, is discarded.
    /// </summary>
    private void Close(ref Stroke? open)
    {
        if (open is { } stroke && _x - Gap >= stroke.Left)
            Strokes.Add(stroke with { Right = _x - Gap, Line = _lines.Count });
        open = null;
    }

    private void CloseLink()
    {
        if (_link is { } link)
            Links.Add(link with { Area = link.Area with { Width = _x - Gap - link.Area.X }, Line = _lines.Count });
        _link = null;
    }

    /// <summary>False when the rectangle has no room for more lines.</summary>
    private bool Add(char character)
    {
        if (character == '\n')
            return BreakLine();
        // The low half of a surrogate pair takes no room, so a pair is set as one letter, by its
        // high half.
        if (char.IsLowSurrogate(character))
            return true;
        int size = SizeOf(character);
        Glyph glyph = owner.font.GetGlyph(character, size, _style);
        // This may begin a new line, so _x and _lines.Count are read only afterwards.
        if (!MakeRoom(glyph.Advance))
            return false;
        if (character is not (' ' or '\t'))
        {
            (_line.Lowest, _line.Highest) = (Math.Min(_line.Lowest, glyph.MinY), Math.Max(_line.Highest, glyph.MaxY));
            _line.Height = Math.Max(_line.Height, _line.LetterHeight);
            Letters.Add(new Letter(character, size, _style, _top, _bottom, _lines.Count) { Foot = new Vector2(_x, 0) });
        }
        _x += glyph.Advance + Gap;
        return true;
    }

    /// <summary>
    /// Each new combination of letter, size and style above the control's size is charged once, by
    /// the area it adds. From 20 to 200 that is 40000 - 400 = 39600, so twelve such letters take
    /// 475200 of 480000. The thirteenth still passes, since the test comes before the charge, and
    /// the next new one gets size 20. Combinations already charged stay large.
    /// </summary>
    private int SizeOf(char character)
    {
        int own = owner.fontSize;
        if (_size <= own || _enlarged.Contains((character, _size, _style)))
            return _size;
        if (_enlargedArea >= MaxEnlargedArea)
            return own;
        _enlarged.Add((character, _size, _style));
        _enlargedArea += (_size * _size) - (own * own);
        return _size;
    }

    private bool Add(RichAsset picture)
    {
        // A picture isn't measured again on the new line, so one wider than the wrapping width is
        // still placed there and reaches beyond it.
        if (!MakeRoom(picture.Size.X))
            return false;
        _line.Height = Math.Max(_line.Height, picture.Size.Y);
        Pictures.Add(new Picture(picture, _lines.Count) { Center = new Vector2(_x, 0) + (picture.Size / 2) });
        _x += picture.Size.X + Gap;
        return true;
    }

    /// <summary>What would reach the wrapping width begins the next line.</summary>
    private bool MakeRoom(float advance) => owner.horizontalOverflow != 0 || _x + advance < owner.WrapWidth || BreakLine();

    /// <summary>
    /// Stores the current line and begins the next, or returns false and changes nothing. In a
    /// height of 50, with lines of 20 and a spacing of 4, the second ends at 44 and fits; the third
    /// would end at 68, so Run stops there.
    /// </summary>
    private bool BreakLine()
    {
        if (owner.verticalOverflow == 0 && _height + _line.Height > owner.Transform.Rect.Height)
            return false;
        (Stroke? underline, Stroke? strike, Link? link) = (_underline, _strike, _link);
        // Closing clears the fields, hence the copies, from which the strokes and the link go on
        // at the left of the next line. It must happen before _x is reset and the line is stored,
        // since the ends are taken from both.
        Close(ref _underline);
        Close(ref _strike);
        CloseLink();
        _underline = underline is { } under ? under with { Left = 0 } : null;
        _strike = strike is { } through ? through with { Left = 0 } : null;
        _link = link is { } open ? open with { Area = default } : null;

        _line.Width = Math.Max(_x - Gap, 0);
        Size = Size with { X = Math.Max(Size.X, _line.Width) };
        _height += _line.Height + owner.lineSpacing;
        _lines.Add(_line);
        (_x, _line) = (0, new Line { Height = owner.lineHeght });
        return true;
    }

    /// <summary>
    /// What is removed here has an index past the end of _lines, on which Arrange would fail.
    /// </summary>
    private void DropUnfinishedLine()
    {
        int dropped = _lines.Count;
        Letters.RemoveAll(letter => letter.Line == dropped);
        Strokes.RemoveAll(stroke => stroke.Line == dropped);
        Pictures.RemoveAll(picture => picture.Line == dropped);
        Links.RemoveAll(link => link.Line == dropped);
    }

    /// <summary>Places the lines by the alignment. The deepest letter of each stands on its bottom.</summary>
    private void Arrange()
    {
        Rect place = owner.Transform.Rect;
        // Alignments count row by row: 5 is row 1, column 2, so middle right. Y grows upwards; in
        // a height of 100, a text of 40 in row 1 begins 30 below the top. A text higher than the
        // rectangle begins at its top and runs out below.
        bool isKnown = owner.alignment is >= 0 and <= 8;
        (int row, int column) = Math.DivRem(isKnown ? owner.alignment : 0, 3);
        float y = isKnown ? place.Top - Math.Max(0, (place.Height - Size.Y) * row / 2) : 0;
        // By reference, because a change to a copy of the struct would be lost. The corners come
        // first, as everything else is moved by them.
        foreach (ref Line line in CollectionsMarshal.AsSpan(_lines))
        {
            line.Corner = new Vector2(place.X + ((place.Width - line.Width) * column / 2), y - line.Height);
            y -= line.Height + owner.lineSpacing;
        }

        // Lowest is never above 0: at -4 the baseline lies 4 above the line's bottom.
        foreach (ref Letter letter in CollectionsMarshal.AsSpan(Letters))
            letter.Foot += _lines[letter.Line].Corner - new Vector2(0, _lines[letter.Line].Lowest);
        foreach (ref Picture picture in CollectionsMarshal.AsSpan(Pictures))
            picture.Center += _lines[picture.Line].Corner;
        foreach (ref Stroke stroke in CollectionsMarshal.AsSpan(Strokes))
        {
            Line line = _lines[stroke.Line];
            (stroke.Left, stroke.Right) = (stroke.Left + line.Corner.X, stroke.Right + line.Corner.X);
            stroke.Y = line.Corner.Y + (stroke.IsThrough ? line.LetterHeight / 2 : -1);
        }
        foreach (ref Link link in CollectionsMarshal.AsSpan(Links))
        {
            Line line = _lines[link.Line];
            link.Area = new Rect(link.Area.X + line.Corner.X, line.Corner.Y, link.Area.Width, line.LetterHeight);
        }
    }

    /// <summary>Keeps no texture coordinates: those change when the font's atlas grows.</summary>
    public record struct Letter(char Character, int Size, TextStyle Style, Color32 Top, Color32 Bottom, int Line)
    {
        public Vector2 Foot { get; set; }
    }

    /// <summary>A line under the text, or through it.</summary>
    public record struct Stroke(float Left, float Right, float Y, Color32 Color, bool IsThrough, int Line);

    public record struct Picture(RichAsset Shown, int Line)
    {
        public Vector2 Center { get; set; }
    }

    /// <summary>A link that wraps has one of these in each line.</summary>
    public record struct Link(Rect Area, string Argument, int Line);

    private struct Line
    {
        /// <summary>Bottom left.</summary>
        public Vector2 Corner;
        public float Width, Height;

        // Of its letters, from their baseline.
        public float Lowest, Highest;

        public readonly float LetterHeight => Highest - Lowest;
    }
}
