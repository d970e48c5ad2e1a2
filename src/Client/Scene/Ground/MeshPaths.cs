using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

/// <summary>Walks on one mesh, straight and around corners. Everything a search needs is made once.</summary>
internal sealed partial class MeshPaths
{
    // Positions come from a float's arithmetic and may lie a little beside the ground they are on.
    private const float Tolerance = 0.01f;

    // A point on the wall itself belongs to the blocked cell behind it.
    private const float WallDistance = 0.01f;

    private readonly WalkMesh _mesh;
    private readonly PolygonIndex _index;

    public MeshPaths(WalkMesh mesh)
    {
        _mesh = mesh;
        _index = new PolygonIndex(mesh);
        _visits = new Visit[EntriesOfEdge * mesh.Corners.Length];
        _isAtWall = new bool[mesh.Vertices.Length];
        for (int polygon = 0; polygon < mesh.PolygonCount; polygon++)
        {
            ReadOnlySpan<WalkMeshCorner> corners = mesh.CornersOf(polygon);
            for (int i = 0; i < corners.Length; i++)
            {
                if (corners[i].Neighbour < 0)
                    _isAtWall[corners[i].Vertex] = _isAtWall[corners[(i + 1) % corners.Length].Vertex] = true;
            }
        }
    }

    /// <summary>Goes from polygon to polygon until the end or a wall. False when not even a step is possible.</summary>
    public bool WalkStraight(Vector3 start, Vector3 end, out Vector3 result)
    {
        result = start;
        int polygon = Find(start);
        float distance = Planar(end - start).Length();
        if (polygon < 0 || distance < WallDistance)
            return false;

        // Each polygon is crossed once at most; a ray through a corner may turn around it a few times more.
        for (int steps = _mesh.PolygonCount + 8; steps > 0; steps--)
        {
            (float way, int neighbour) = Leave(polygon, start, end);
            if (way >= 1)
            {
                result = end with { Y = HeightIn(polygon, end) };
                return true;
            }
            if (neighbour < 0)
            {
                way -= WallDistance / distance;
                if (way <= 0)
                    return false;
                result = Vector3.Lerp(start, end, way);
                result.Y = HeightIn(polygon, result);
                return true;
            }
            polygon = neighbour;
        }
        return false;
    }

    private bool Sees(Vector3 start, Vector3 end) =>
        WalkStraight(start, end, out Vector3 reached) && reached.X == end.X && reached.Z == end.Z;

    private int Find(Vector3 point)
    {
        foreach (int polygon in _index.Near(point))
        {
            if (IsIn(polygon, point))
                return polygon;
        }
        return -1;
    }

    private bool IsIn(int polygon, Vector3 point)
    {
        ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(polygon);
        for (int i = 0; i < corners.Length; i++)
        {
            (Vector3 from, Vector3 to) = Edge(corners, i);
            Vector2 along = Planar(to - from);
            if (Cross(along, Planar(point - from)) < -Tolerance * along.Length())
                return false;
        }
        return true;
    }

    /// <summary>Where a straight line leaves a polygon, as a share of its length, and what lies there. 1 when its end is inside.</summary>
    private (float Way, int Neighbour) Leave(int polygon, Vector3 start, Vector3 end)
    {
        const float Same = 1e-5f;
        (float Way, float Beside, int Neighbour) exit = (1, 0, -1);
        ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(polygon);
        for (int i = 0; i < corners.Length; i++)
        {
            (Vector3 from, Vector3 to) = Edge(corners, i);
            Vector2 along = Planar(to - from);
            float startInside = Cross(along, Planar(start - from)), endInside = Cross(along, Planar(end - from));
            if (endInside >= 0 || endInside >= startInside)
                continue;
            float way = Math.Max(startInside / (startInside - endInside), 0);

            // A side may consist of several edges in one line: the line leaves through the one that it meets.
            float share = Vector2.Dot(Planar(Vector3.Lerp(start, end, way) - from), along) / along.LengthSquared();
            float beside = MathF.Abs(share - Math.Clamp(share, 0, 1)) * along.Length();
            bool isSamePlace = MathF.Abs(way - exit.Way) <= Same && exit.Way < 1;

            // Where it meets a corner, there may be a wall on one side and a way on the other.
            if (isSamePlace
                ? beside < exit.Beside - Same || (beside <= exit.Beside + Same && exit.Neighbour < 0)
                : way < exit.Way)
                exit = (way, beside, corners[i].Neighbour);
        }
        return (exit.Way, exit.Neighbour);
    }

    private float HeightIn(int polygon, Vector3 point)
    {
        ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(polygon);
        Vector3 first = _mesh.Vertices[corners[0].Vertex];
        for (int i = 1; i < corners.Length - 1; i++)
        {
            Vector3 a = _mesh.Vertices[corners[i].Vertex] - first, b = _mesh.Vertices[corners[i + 1].Vertex] - first, p = point - first;
            float size = Cross(Planar(a), Planar(b));
            float shareA = Cross(Planar(p), Planar(b)) / size, shareB = Cross(Planar(a), Planar(p)) / size;
            if (shareA >= -Tolerance && shareB >= -Tolerance && shareA + shareB <= 1 + Tolerance)
                return first.Y + (shareA * a.Y) + (shareB * b.Y);
        }
        return first.Y;
    }

    private (Vector3 From, Vector3 To) Edge(ReadOnlySpan<WalkMeshCorner> corners, int index) =>
        (_mesh.Vertices[corners[index].Vertex], _mesh.Vertices[corners[(index + 1) % corners.Length].Vertex]);

    private static Vector2 Planar(Vector3 v) => new(v.X, v.Z);

    /// <summary>Above 0 when the second vector points to the left of the first.</summary>
    private static float Cross(Vector2 a, Vector2 b) => (a.X * b.Y) - (a.Y * b.X);

    private static float Turn(Vector3 apex, Vector3 a, Vector3 b) => Cross(Planar(a - apex), Planar(b - apex));
}
