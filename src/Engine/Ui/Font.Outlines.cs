using System.Numerics;

namespace Engine;

/// <summary>Outlines as glyphs of their own in the atlas, so that an outlined character costs two quads instead of five.</summary>
public sealed partial class Font
{
    /// <summary>An outline that fades must not fill the atlas.</summary>
    private const int OpacitySteps = 16;

    private const int MaxOutlinePixels = 16;

    /// <summary>The lower left texel of an outline, by that of its glyph.</summary>
    private readonly Dictionary<(Vector2 Glyph, Vector2 Shift, int Opacity), Vector2> _outlines = [];

    /// <summary>The atlas can't grow under a half-built mesh; it does before the next frame's are built.</summary>
    private bool _outlinesNeedRoom;

    /// <summary>
    /// Turns the quad of a glyph into that of its outline; <see cref="Fit"/> later gives it its larger size. False when the quad shows
    /// no whole glyph, such as an underline, or the outline isn't in the atlas yet.
    /// </summary>
    internal bool TryOutline(Span<UiVertex> quad, Vector2 distance, float opacity)
    {
        Vector2 shift = Round(Vector2.Abs(distance) * _canvases.PixelsPerUnit);
        if (!(shift.X <= MaxOutlinePixels && shift.Y <= MaxOutlinePixels) || !FindCorner(quad[0], out Corner first)
            || !FindCorner(quad[2], out Corner last))
            return false;
        Vector2 low = Round(quad[0].TextureCoordinate * _atlas.Size), size = Round(quad[2].TextureCoordinate * _atlas.Size) - low;
        if (size.X <= 0 || size.Y <= 0 || size != last.Pixels - first.Pixels)
            return false;
        int steps = (int)MathF.Round(Math.Clamp(opacity, 0, 1) * OpacitySteps);
        if (!_outlines.TryGetValue((low, shift, steps), out Vector2 at))
        {
            GlyphBitmap outline = _atlas.MakeOutline(
                (int)low.X, (int)low.Y, (int)size.X, (int)size.Y, (int)shift.X, (int)shift.Y, steps / (float)OpacitySteps);
            if (!_atlas.TryAdd(outline, out int x, out int y))
            {
                _outlinesNeedRoom = _atlas.Size < LargestAtlasSize;
                return false;
            }

            _outlines.Add((low, shift, steps), at = new Vector2(x, y));
            AddCorners(at, size + (2 * shift), first.Units, last.Units, first.Pixels - shift);
        }

        foreach (ref UiVertex vertex in quad)
        {
            Vector2 side = Round(((vertex.TextureCoordinate * _atlas.Size) - low) / size);
            vertex.TextureCoordinate = (at + (side * (size + (2 * shift)))) / _atlas.Size;
        }

        return true;
    }
}
