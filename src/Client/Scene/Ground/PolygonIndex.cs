/*
 * Narrows a point down to the few polygons that might hold it. The constructor bounds each polygon
 * in the plane, settles a square size and enters the polygon's number in each square its bounds
 * touch. Near maps a point to a square with the same origin and size and returns that list. Its
 * entries are only candidates, since bounds can be wider than the polygon.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

/// <summary>A uniform grid over a mesh; each square lists the polygons whose bounds touch it.</summary>
internal sealed class PolygonIndex
{
    private const float SmallestSquare = 4;
    private const int MaxSquaresPerSide = 256;

    // Many large polygons would each fill most of the lists. The squares grow until the lists fit this budget.
    private const int BaseEntries = 4 * MaxSquaresPerSide * MaxSquaresPerSide;
    private const int EntriesPerPolygon = 16;

    // A point on the border of two squares may belong to a polygon of either.
    private const float Margin = 0.1f;

    private readonly Vector2 _origin;
    private readonly Vector2 _square;
    private readonly int _columns;
    private readonly int[][] _polygons;

    public PolygonIndex(WalkMesh mesh)
    {
        Bounds[] bounds = [.. Enumerable.Range(0, mesh.PolygonCount).Select(polygon => BoundsOf(mesh, polygon))];
        // An empty mesh falls back to one zero-sized bounds, so Aggregate does not throw and the
        // grid is a single square with an empty list.
        Bounds all = bounds.DefaultIfEmpty().Aggregate((a, b) => new Bounds(Vector2.Min(a.Low, b.Low), Vector2.Max(a.High, b.High)));
        _origin = all.Low;
        _square = Vector2.Max((all.High - all.Low) / MaxSquaresPerSide, new Vector2(SmallestSquare));
        // Once a square covers the whole mesh each polygon counts once, which is within the
        // budget, so the doubling ends.
        while (bounds.Sum(CountSquares) > BaseEntries + ((long)EntriesPerPolygon * bounds.Length))
            _square *= 2;

        (int right, int top) = SquareOf(all.High);
        // The high edge needs a square too: bounds 600 wide get squares of 4 and 600 / 4 + 1 = 151
        // columns.
        _columns = right + 1;
        var lists = new List<int>?[_columns * (top + 1)];
        for (int polygon = 0; polygon < bounds.Length; polygon++)
        {
            (int X, int Y) low = SquareOf(bounds[polygon].Low), high = SquareOf(bounds[polygon].High);
            for (int y = low.Y; y <= high.Y; y++)
            {
                for (int x = low.X; x <= high.X; x++)
                    (lists[x + (y * _columns)] ??= []).Add(polygon);
            }
        }
        _polygons = [.. lists.Select(list => list?.ToArray() ?? [])];
    }

    public ReadOnlySpan<int> Near(Vector3 point)
    {
        Vector2 place = (Planar(point) - _origin) / _square;
        // Tested before the casts, which would turn -0.5 into square 0. The negated form also
        // turns away NaN.
        if (!(place.X >= 0 && place.Y >= 0 && place.X < _columns && place.Y < _polygons.Length / _columns))
            return [];
        return _polygons[(int)place.X + ((int)place.Y * _columns)];
    }

    private long CountSquares(Bounds bounds)
    {
        (int X, int Y) low = SquareOf(bounds.Low), high = SquareOf(bounds.High);
        return (high.X - low.X + 1L) * (high.Y - low.Y + 1);
    }

    private (int X, int Y) SquareOf(Vector2 point)
    {
        Vector2 place = (point - _origin) / _square;
        return ((int)place.X, (int)place.Y);
    }

    private static Bounds BoundsOf(WalkMesh mesh, int polygon)
    {
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (WalkMeshEdge edge in mesh.EdgesOf(polygon))
        {
            Vector2 vertex = Planar(mesh.Vertices[edge.Vertex]);
            (low, high) = (Vector2.Min(low, vertex), Vector2.Max(high, vertex));
        }
        return new Bounds(low - new Vector2(Margin), high + new Vector2(Margin));
    }

    private readonly record struct Bounds(Vector2 Low, Vector2 High);
}
