using System.Globalization;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One for each character of the text as it was given, tags, spaces and line feeds included.</summary>
internal struct PlacedCharacter
{
    public Glyph Glyph;

    /// <summary>From the start of the line.</summary>
    public float X;
    public int FontSize;
    public Color32 Color;
    public bool IsVisible;

    public readonly float End => X + Glyph.Advance;
}

internal record struct TextLine(int Start, int End, float Width, int FontSize);

/// <summary>Breaks a text into lines. One instance serves all texts; what it found holds until the next call.</summary>
internal sealed class TextLayout
{
    private const float LineHeight = 1.15f;
    private const float Ascent = 0.95f;

    /// <summary>Widths that come from anchors are not exact; a text as wide as its room must not break.</summary>
    private const float Tolerance = 0.01f;

    private const string NeverFirst = "，。、；：！？）】》」』”’…·％,.;:!?)]}%";
    private const string NeverLast = "（【《「『“‘([{";

    private readonly List<PlacedCharacter> _characters = [];
    private readonly List<TextLine> _lines = [];
    private readonly List<Color32> _colors = [];
    private readonly List<int> _sizes = [];

    /// <summary>The last place where the line may end, and how wide it is up to there.</summary>
    private int _breakAt;
    private float _breakWidth;

    public ReadOnlySpan<PlacedCharacter> Characters => CollectionsMarshal.AsSpan(_characters);

    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(_lines);

    /// <summary>Of the widest line.</summary>
    public float Width { get; private set; }

    public float Height { get; private set; }

    public static float HeightOf(in TextLine line, float spacing) => MathF.Round(line.FontSize * LineHeight * spacing);

    /// <summary>From the top of a line down to its baseline.</summary>
    public static float AscentOf(in TextLine line) => MathF.Round(line.FontSize * Ascent);

    /// <summary>Lines are no wider than <paramref name="width"/>, except for a single character that is.</summary>
    public void Run(Text text, float width)
    {
        _characters.Clear();
        _lines.Clear();
        _colors.Clear();
        _sizes.Clear();
        (Width, Height) = (0, 0);
        string value = text.Value;
        Color32 color = text.Color;
        int size = text.FontSize, lineStart = 0;
        float x = 0;
        _breakAt = -1;

        for (int i = 0; i < value.Length; i++)
        {
            if (text.KnowsTags && value[i] == '<' && ReadTag(value, i, text, ref color, ref size) is int length and > 0)
            {
                for (int end = i + length; i < end; i++)
                    _characters.Add(new PlacedCharacter { X = x });
                i--;
                continue;
            }

            Glyph glyph = text.Font.GetGlyph(Font.CharacterAt(value, i), size, text.Style);
            _characters.Add(
                new PlacedCharacter { Glyph = glyph, X = x, FontSize = size, Color = color, IsVisible = glyph.MaxX > glyph.MinX });
            if (value[i] == '\n')
            {
                EndLine(lineStart, i + 1, x, text);
                (lineStart, x, _breakAt) = (i + 1, 0, -1);
                continue;
            }

            bool isSpace = value[i] is ' ' or '\t';
            if (i > lineStart && MayBreakBefore(value, i))
                (_breakAt, _breakWidth) = (i, WidthWithoutSpaces(value, lineStart, i));
            if (x + glyph.Advance > width + Tolerance && i > lineStart && !isSpace)
            {
                int next = _breakAt > lineStart ? _breakAt : i;
                EndLine(lineStart, next, _breakAt > lineStart ? _breakWidth : x, text);
                float moved = _characters[next].X;
                for (int j = next; j <= i; j++)
                    CollectionsMarshal.AsSpan(_characters)[j].X -= moved;
                (lineStart, x, _breakAt) = (next, x - moved, -1);
            }

            x += glyph.Advance;
        }

        EndLine(lineStart, value.Length, x, text);
    }

    private void EndLine(int start, int end, float width, Text text)
    {
        int size = 0;
        for (int i = start; i < end; i++)
            size = Math.Max(size, _characters[i].FontSize);
        var line = new TextLine(start, end, width, size > 0 ? size : text.FontSize);
        _lines.Add(line);
        Width = Math.Max(Width, width);
        Height += HeightOf(line, text.LineSpacing);
    }

    private float WidthWithoutSpaces(string value, int start, int end)
    {
        while (end > start && value[end - 1] is ' ' or '\t')
            end--;
        return end > start ? _characters[end - 1].End : 0;
    }

    /// <summary>Between words, and on both sides of a Chinese character unless punctuation would stand alone.</summary>
    private static bool MayBreakBefore(string value, int index)
    {
        char before = value[index - 1], next = value[index];
        if (next is ' ' or '\t')
            return false;
        if (before is ' ' or '\t')
            return true;
        return (IsIdeographic(before) || IsIdeographic(next)) && !NeverFirst.Contains(next) && !NeverLast.Contains(before)
            && !char.IsLowSurrogate(next);
    }

    private static bool IsIdeographic(char c) =>
        c is >= '\u2E80' and < '\uE000' or >= '\uF900' and < '\uFB00' or >= '\uFF00' and < '\uFFF0' or '—' or '…' or '”' or '’';

    /// <summary>Gives the tag's length, or 0 when it is none and shows as it stands.</summary>
    private int ReadTag(string value, int start, Text text, ref Color32 color, ref int size)
    {
        int end = value.IndexOf('>', start);
        if (end < 0)
            return 0;
        ReadOnlySpan<char> tag = value.AsSpan(start + 1, end - start - 1);
        if (tag.StartsWith("color=#") && ReadColor(tag[7..], out Color32 named))
        {
            _colors.Add(color);
            color = named;
        }
        else if (tag.StartsWith("size=") && int.TryParse(tag[5..], CultureInfo.InvariantCulture, out int given) && given > 0)
        {
            _sizes.Add(size);
            size = Math.Min(given, Font.LargestSize);
        }
        else if (tag.SequenceEqual("/color"))
        {
            color = TakeLast(_colors, text.Color);
        }
        else if (tag.SequenceEqual("/size"))
        {
            size = TakeLast(_sizes, text.FontSize);
        }
        else
        {
            return 0;
        }

        return end - start + 1;
    }

    private static bool ReadColor(ReadOnlySpan<char> hex, out Color32 color)
    {
        color = default;
        if (hex.Length is not (6 or 8) || !uint.TryParse(hex, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out uint value))
            return false;
        if (hex.Length == 6)
            value = (value << 8) | 255;
        color = new Color32((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
        return true;
    }

    private static T TakeLast<T>(List<T> stack, T otherwise)
    {
        if (stack.Count == 0)
            return otherwise;
        T last = stack[^1];
        stack.RemoveAt(stack.Count - 1);
        return last;
    }
}
