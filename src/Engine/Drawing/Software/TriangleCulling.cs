using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>From the first to the last pixel; both belong to it.</summary>
internal readonly record struct PixelBox(short Left, short Bottom, short Right, short Top)
{
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Overlaps(PixelBox other) =>
        ((other.Right - Left) | (Right - other.Left) | (other.Top - Bottom) | (Top - other.Bottom)) >= 0;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public PixelBox Within(PixelBox other)
    {
        Vector128<short> mine = Vector128.CreateScalarUnsafe(Unsafe.BitCast<PixelBox, long>(this)).AsInt16();
        Vector128<short> theirs = Vector128.CreateScalarUnsafe(Unsafe.BitCast<PixelBox, long>(other)).AsInt16();
        Vector128<int> inner = Vector128.Min(mine, theirs).AsInt32().WithElement(0, Vector128.Max(mine, theirs).AsInt32().ToScalar());
        return Unsafe.BitCast<long, PixelBox>(inner.AsInt64().ToScalar());
    }
}

/// <summary>
/// Tells which triangles an image can do without: those that face away or fall between the middles of pixels. In doubt a triangle
/// shows. Points are given in pixels.
/// </summary>
/// <param name="samples">Of each pixel. With several, a triangle shows between the middles of pixels too.</param>
internal readonly struct TriangleCulling(int width, int height, int samples)
{
    /// <summary>How far a rasterizer may move a vertex when it rounds it, in pixels.</summary>
    private const float Rounding = 0.5f / CrowdRasterizer.Subpixels;

    private readonly Vector4 _lastPixel = new(width - 1, height - 1, 0, 0);
    private readonly Vector4 _reach = new(samples > 1 ? 0.5f : Rounding);

    /// <summary>Half of all triangles face away, in no order that a processor could guess: so there is no branch in here.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Shows(Vector4 a, Vector4 b, Vector4 c, bool doubleSided, out PixelBox box)
    {
        Vector4 ab = b - a, ca = a - c;
        Vector4 low = Vector4.MinNative(Vector4.MinNative(a, b), c), high = Vector4.MaxNative(Vector4.MaxNative(a, b), c);
        Vector4 size = high - low;
        float area = (ca.X * ab.Y) - (ca.Y * ab.X);
        bool facesAway = area > (size.X + size.Y + Rounding) * (2 * Rounding);
        return float.IsNaN(area) | (Covers(low, high, out box) & (doubleSided | !facesAway));
    }

    /// <summary>Whether a rectangle holds the middle of any pixel of the image.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Covers(Vector4 low, Vector4 high, out PixelBox box)
    {
        var half = new Vector4(0.5f);
        Vector128<float> first = Vector128.Ceiling(Vector4.MaxNative(low - half - _reach, Vector4.Zero).AsVector128());
        Vector128<float> last = Vector128.Floor(Vector4.MinNative(high - half + _reach, _lastPixel).AsVector128());
        Vector128<int> edges = Vector128.ConvertToInt32Native(
            Vector128.Create(first.AsUInt64().ToScalar(), last.AsUInt64().ToScalar()).AsSingle());
        box = Unsafe.BitCast<ulong, PixelBox>(Vector128.Narrow(edges, edges).AsUInt64().ToScalar());
        return (Vector128.GreaterThan(first, last).ExtractMostSignificantBits() & 0b11) == 0;
    }
}
