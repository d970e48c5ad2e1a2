using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

/// <summary>Squares over a mesh that know which polygons touch them.</summary>
internal sealed class PolygonIndex
{
    private const float SmallestSquare = 4;
    private const int MostSquares = 256;

    // A point on the border of two squares may belong to a polygon of either.
    private const float Margin = 0.1f;

    private readonly Vector2 _corner;
    private readonly Vector2 _square;
    private readonly int _columns;
    private readonly int[][] _polygons;

    public PolygonIndex(WalkMesh mesh)
    {
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (Vector3 vertex in mesh.Vertices)
            (low, high) = (Vector2.Min(low, Planar(vertex)), Vector2.Max(high, Planar(vertex)));
        if (mesh.Vertices.Length == 0)
            (low, high) = (Vector2.Zero, Vector2.Zero);

        _corner = low - new Vector2(Margin);
        Vector2 size = high - low + new Vector2(2 * Margin);
        _square = Vector2.Max(size / MostSquares, new Vector2(SmallestSquare));
        _columns = (int)(size.X / _square.X) + 1;
        var polygons = new List<int>[_columns * ((int)(size.Y / _square.Y) + 1)];
        for (int polygon = 0; polygon < mesh.PolygonCount; polygon++)
            Add(mesh, polygon, polygons);
        _polygons = [.. polygons.Select(list => list?.ToArray() ?? [])];
    }

    public ReadOnlySpan<int> Near(Vector3 point)
    {
        Vector2 place = (Planar(point) - _corner) / _square;
        if (!(place.X >= 0 && place.Y >= 0 && place.X < _columns && place.Y < _polygons.Length / _columns))
            return [];
        return _polygons[(int)place.X + ((int)place.Y * _columns)];
    }

    private void Add(WalkMesh mesh, int polygon, List<int>[] lists)
    {
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (WalkMeshCorner corner in mesh.CornersOf(polygon))
        {
            Vector2 vertex = Planar(mesh.Vertices[corner.Vertex]);
            (low, high) = (Vector2.Min(low, vertex), Vector2.Max(high, vertex));
        }
        low = (low - new Vector2(Margin) - _corner) / _square;
        high = (high + new Vector2(Margin) - _corner) / _square;
        for (int y = (int)low.Y; y <= (int)high.Y && y < lists.Length / _columns; y++)
        {
            for (int x = (int)low.X; x <= (int)high.X && x < _columns; x++)
                (lists[x + (y * _columns)] ??= []).Add(polygon);
        }
    }

    private static Vector2 Planar(Vector3 v) => new(v.X, v.Z);
}
