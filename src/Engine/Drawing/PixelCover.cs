using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>
/// Tells which triangles a picture can do without: those that look away, fall between the middles of pixels or lie behind others.
/// In doubt a triangle shows. Points are given in pixels, with 1 / distance as Z.
/// </summary>
internal sealed class PixelCover
{
    /// <summary>How far the driver may move a corner when it rounds it, in pixels.</summary>
    private const float Rounding = 1 / 128f;

    /// <summary>Wider or higher ones are few, and searching their pixels would take longer than drawing them.</summary>
    private const int LargestSearched = 16;

    /// <summary>Only what lies behind by a thousandth of its distance counts as hidden.</summary>
    private const float Clearance = 1.001f;

    private const int RowsAtOnce = 64;

    private static readonly Vector128<float> Steps = Vector128.Create(0f, 1, 2, 3);

    private readonly Crew clearing;
    private float[] nearest = [];
    private int width;
    private int height;
    private int rowLength;

    public PixelCover() => clearing = new Crew(strip => nearest.AsSpan(strip * RowsAtOnce * rowLength, RowsAtOnce * rowLength).Clear());

    /// <summary>Whether triangles are searched pixel by pixel, and hidden ones found.</summary>
    public bool Searches { get; private set; }

    public void Start(int targetWidth, int targetHeight, bool searches)
    {
        (width, height, rowLength, Searches) = (targetWidth, targetHeight, targetWidth + Vector128<float>.Count, searches);
        if (!searches)
            return;
        int strips = (height + RowsAtOnce - 1) / RowsAtOnce;
        if (nearest.Length < rowLength * strips * RowsAtOnce)
            nearest = new float[rowLength * strips * RowsAtOnce];
        clearing.Run(strips);
    }

    /// <summary>First look. Solid triangles hide from now on what lies behind them. Threads may disturb each other here: that hides less, never too much.</summary>
    public bool Add(Vector3 a, Vector3 b, Vector3 c, bool bothSides, bool solid) =>
        solid && Searches ? Search(a, b, c, bothSides, adds: true) : Search(a, b, c, bothSides, adds: false);

    /// <summary>Second look, after all others were added.</summary>
    public bool Shows(Vector3 a, Vector3 b, Vector3 c) => Search(a, b, c, bothSides: true, adds: false);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool Search(Vector3 a, Vector3 b, Vector3 c, bool bothSides, bool adds)
    {
        Vector3 ab = b - a, bc = c - b, ca = a - c;
        float area = (ca.X * ab.Y) - (ca.Y * ab.X);
        if (float.IsNaN(area))
            return true;
        Vector3 low = Vector3.MinNative(Vector3.MinNative(a, b), c), high = Vector3.MaxNative(Vector3.MaxNative(a, b), c);
        float slack = (high.X - low.X + high.Y - low.Y + Rounding) * Rounding;
        if (area > slack && !bothSides)
            return false;
        float left = MathF.Max(MathF.Ceiling(low.X - 0.5f - Rounding), 0), right = MathF.Min(high.X - 0.5f + Rounding, width - 1);
        float bottom = MathF.Max(MathF.Ceiling(low.Y - 0.5f - Rounding), 0), top = MathF.Min(high.Y - 0.5f + Rounding, height - 1);
        if (left > right || bottom > top)
            return false;
        if (!Searches || right - left >= LargestSearched || top - bottom >= LargestSearched || area > -slack)
            return true;

        // Each side as a plane over the screen that is negative inside; together they give the distance of every pixel.
        Vector3 middle = new(left + 0.5f, bottom + 0.5f, 0);
        float sideAb = (ab.X * (middle.Y - a.Y)) - (ab.Y * (middle.X - a.X));
        float sideBc = (bc.X * (middle.Y - b.Y)) - (bc.Y * (middle.X - b.X));
        float sideCa = (ca.X * (middle.Y - c.Y)) - (ca.Y * (middle.X - c.X));
        float share = 1 / area;
        float near = ((sideBc * a.Z) + (sideCa * b.Z) + (sideAb * c.Z)) * share;
        float nearByX = -((bc.Y * a.Z) + (ca.Y * b.Z) + (ab.Y * c.Z)) * share, nearByY = ((bc.X * a.Z) + (ca.X * b.Z) + (ab.X * c.Z)) * share;
        Vector128<float> inside = Vector128.Create(-slack), outside = Vector128.Create(slack);
        ref float row = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(nearest), ((int)bottom * rowLength) + (int)left);
        bool shows = false;
        for (float y = bottom; y <= top; y++)
        {
            for (int x = 0; x <= right - left; x += Vector128<float>.Count)
            {
                Vector128<float> steps = Steps + Vector128.Create((float)x);
                Vector128<float> farthest = Vector128.Max(Vector128.Max(
                    Vector128.Create(sideAb) - (steps * ab.Y), Vector128.Create(sideBc) - (steps * bc.Y)), Vector128.Create(sideCa) - (steps * ca.Y));
                Vector128<float> here = Vector128.Create(near) + (steps * nearByX), there = Vector128.LoadUnsafe(ref row, (nuint)x);
                if (adds)
                {
                    shows |= Vector128.LessThanOrEqualAny(farthest, outside);
                    Vector128<float> covered = Vector128.LessThan(farthest, inside) & Vector128.GreaterThan(here, there);
                    Vector128.ConditionalSelect(covered, here, there).StoreUnsafe(ref row, (nuint)x);
                }
                else if ((Vector128.LessThanOrEqual(farthest, outside) & Vector128.GreaterThanOrEqual(here * Clearance, there)) != Vector128<float>.Zero)
                {
                    return true;
                }
            }

            sideAb += ab.X;
            sideBc += bc.X;
            sideCa += ca.X;
            near += nearByY;
            row = ref Unsafe.Add(ref row, rowLength);
        }

        return shows;
    }
}
