using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>
/// Tells which triangles an image can do without: those that face away, fall between the middles of pixels or lie behind others.
/// In doubt a triangle shows. Points are given in pixels, with 1 / distance as Z.
/// </summary>
internal sealed class TriangleCulling
{
    /// <summary>How far the driver may move a vertex when it rounds it, in pixels.</summary>
    private const float Rounding = 1 / 256f;

    /// <summary>Wider or higher ones are few, and searching their pixels would take longer than drawing them.</summary>
    private const int LargestSearched = 16;

    /// <summary>Only what lies behind by this share of its distance counts as hidden.</summary>
    private const float Clearance = 1.0003f;

    /// <summary>Most triangles reach over no more. An equal number of steps for all is faster than the exact one for each.</summary>
    private const int UsualRows = 4;

    private const int RowsAtOnce = 64;

    private static readonly Vector128<float> s_steps = Vector128.Create(0f, 1, 2, 3);

    private readonly ParallelWork _clearing;
    private float[] _nearest = [];
    private Vector4 _lastPixel;
    private int _rowLength;

    public TriangleCulling() =>
        _clearing = new ParallelWork(strip => _nearest.AsSpan(strip * RowsAtOnce * _rowLength, RowsAtOnce * _rowLength).Clear());

    /// <summary>Whether triangles are searched pixel by pixel, and hidden ones found.</summary>
    public bool Searches { get; private set; }

    public void Start(int width, int height, bool searches)
    {
        (_lastPixel, _rowLength, Searches) = (new Vector4(width - 1, height - 1, 0, 0), width + Vector128<float>.Count, searches);
        if (!searches)
            return;
        int strips = (height + UsualRows + RowsAtOnce - 1) / RowsAtOnce;
        if (_nearest.Length < _rowLength * strips * RowsAtOnce)
            _nearest = new float[_rowLength * strips * RowsAtOnce];
        _clearing.Run(strips);
    }

    /// <summary>
    /// First look. Occluding triangles hide from now on what lies behind them. Threads may disturb each other here: that hides less, never
    /// too much.
    /// </summary>
    public bool Add(in Vector4 a, in Vector4 b, in Vector4 c, bool doubleSided, bool occludes)
    {
        float abX = b.X - a.X, abY = b.Y - a.Y, caX = a.X - c.X, caY = a.Y - c.Y;
        float slack = (MathF.Abs(abX) + MathF.Abs(abY) + MathF.Abs(caX) + MathF.Abs(caY)) * Rounding;
        bool facesAway = (caX * abY) - (caY * abX) > slack;
        return (doubleSided || !facesAway) && Search(a, b, c, adds: true, occludes);
    }

    /// <summary>Second look, after all others were added.</summary>
    public bool Shows(in Vector4 a, in Vector4 b, in Vector4 c) => Search(a, b, c, adds: false, occludes: false);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool Search(in Vector4 a, in Vector4 b, in Vector4 c, bool adds, bool occludes)
    {
        Vector4 ab = b - a, bc = c - b, ca = a - c;
        float area = (ca.X * ab.Y) - (ca.Y * ab.X);
        if (float.IsNaN(area))
            return true;
        Vector4 low = Vector4.MinNative(Vector4.MinNative(a, b), c), high = Vector4.MaxNative(Vector4.MaxNative(a, b), c),
            size = high - low;
        float slack = (size.X + size.Y + Rounding) * Rounding;

        // The first and last pixel whose middle may be covered.
        Vector4 first = Vector4.MaxNative(Vector4.Round(low - new Vector4(Rounding)), Vector4.Zero),
            last = Vector4.MinNative(high - new Vector4(0.5f - Rounding), _lastPixel);
        (float left, float bottom, float right, float top) = (first.X, first.Y, last.X, last.Y);
        if (left > right || bottom > top)
            return false;
        if (!Searches || right - left >= LargestSearched || top - bottom >= LargestSearched || area > -slack)
            return true;

        // Each side as a plane over the screen that is negative inside; together they give the distance of every pixel.
        (float middleX, float middleY) = (left + 0.5f, bottom + 0.5f);
        float sideAb = (ab.X * (middleY - a.Y)) - (ab.Y * (middleX - a.X));
        float sideBc = (bc.X * (middleY - b.Y)) - (bc.Y * (middleX - b.X));
        float sideCa = (ca.X * (middleY - c.Y)) - (ca.Y * (middleX - c.X));
        float share = 1 / area;
        float near = ((sideBc * a.Z) + (sideCa * b.Z) + (sideAb * c.Z)) * share;
        float nearByX = -((bc.Y * a.Z) + (ca.Y * b.Z) + (ab.Y * c.Z)) * share,
            nearByY = ((bc.X * a.Z) + (ca.X * b.Z) + (ab.X * c.Z)) * share;
        Vector128<float> inside = Vector128.Create(-slack), outside = Vector128.Create(slack);
        ref float firstPixel = ref MemoryMarshal.GetArrayDataReference(_nearest);
        int start = ((int)bottom * _rowLength) + (int)left, width = (int)(right - left),
            rows = Math.Max((int)(top - bottom) + 1, UsualRows);
        bool shows = false;
        for (int x = 0; x <= width; x += Vector128<float>.Count)
        {
            Vector128<float> steps = s_steps + Vector128.Create((float)x),
                here = Vector128.MultiplyAddEstimate(steps, Vector128.Create(nearByX), Vector128.Create(near));
            Vector128<float> besideAb = Vector128.Create(sideAb) - (steps * ab.Y);
            Vector128<float> besideBc = Vector128.Create(sideBc) - (steps * bc.Y);
            Vector128<float> besideCa = Vector128.Create(sideCa) - (steps * ca.Y);
            int at = start + x;
            for (int y = 0; y < rows; y++)
            {
                Vector128<float> farthest = Vector128.MaxNative(Vector128.MaxNative(besideAb, besideBc), besideCa),
                    there = Vector128.LoadUnsafe(ref firstPixel, (nuint)at);
                if (adds)
                {
                    shows |= Vector128.LessThanOrEqualAny(farthest, outside);
                    Vector128<float> covered = Vector128.LessThan(farthest, inside) & Vector128.GreaterThan(here, there);
                    if (occludes && covered != Vector128<float>.Zero)
                        Vector128.ConditionalSelect(covered, here, there).StoreUnsafe(ref firstPixel, (nuint)at);
                }
                else
                {
                    Vector128<float> inFront = Vector128.GreaterThanOrEqual(here * Clearance, there);
                    shows |= (Vector128.LessThanOrEqual(farthest, outside) & inFront) != Vector128<float>.Zero;
                }

                besideAb += Vector128.Create(ab.X);
                besideBc += Vector128.Create(bc.X);
                besideCa += Vector128.Create(ca.X);
                here += Vector128.Create(nearByY);
                at += _rowLength;
            }
        }

        return shows;
    }
}
