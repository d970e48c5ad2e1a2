using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

/// <summary>Walks on one mesh, straight and around corners. Everything a search needs is made once.</summary>
internal sealed partial class MeshPaths
{
    // Rounding may leave a position this far outside the polygon that it is on.
    private const float Tolerance = 0.01f;

    // A ray stops this far before the wall that it hits.
    private const float StopDistance = 0.01f;

    // A ray never ends nearer to a wall than this: the wall's own line may belong to the blocked cell behind it.
    private const float WallClearance = 0.002f;

    // Polygons whose heights at one point differ by less are the same floor.
    private const float SameFloor = 0.5f;

    private readonly WalkMesh _mesh;
    private readonly PolygonIndex _index;
    private readonly bool[] _isAtWall;

    public MeshPaths(WalkMesh mesh)
    {
        _mesh = mesh;
        _index = new PolygonIndex(mesh);
        _visits = new Visit[EntriesOfEdge * mesh.Edges.Length];
        _islands = NumberIslands(mesh);
        _isAtWall = new bool[mesh.Vertices.Length];
        for (int polygon = 0; polygon < mesh.PolygonCount; polygon++)
        {
            ReadOnlySpan<WalkMeshEdge> edges = mesh.EdgesOf(polygon);
            for (int i = 0; i < edges.Length; i++)
            {
                if (edges[i].Neighbour < 0)
                    _isAtWall[edges[i].Vertex] = _isAtWall[edges[(i + 1) % edges.Length].Vertex] = true;
            }
        }
    }

    /// <summary>The farthest point of a straight walk, clear of the walls. False when not even a step is possible.</summary>
    public bool WalkStraight(Vector3 start, Vector3 end, out Vector3 result)
    {
        result = start;
        float distance = Planar(end - start).Length();
        if (!float.IsFinite(distance) || distance < StopDistance)
            return false;
        (float share, int polygon) = Trace(start, end);
        if (share < 1)
            share -= StopDistance / distance;
        if (share <= 0)
            return false;

        result = share < 1 ? Vector3.Lerp(start, end, share) : end;
        result.Y = HeightIn(polygon, result);
        // Stepping back from the wall may have led into the polygon before.
        if (DepthIn(polygon, result) < 0 && Find(result) is >= 0 and var before)
            polygon = before;
        if (TouchesWall(polygon, result))
            result = MoveInside(polygon, result, WallClearance);
        return true;
    }

    /// <summary>Follows a line from polygon to polygon: the share of it that lies before the first wall, and the last polygon.</summary>
    private (float Share, int Polygon) Trace(Vector3 start, Vector3 end)
    {
        int polygon = Find(start);

        // Each polygon is crossed once at most; a ray through a vertex may circle it a few times more.
        for (int steps = _mesh.PolygonCount + 8; polygon >= 0 && steps > 0; steps--)
        {
            (float share, int neighbour) = Leave(polygon, start, end);
            if (share >= 1 || neighbour < 0)
                return (share, polygon);
            polygon = neighbour;
        }
        return (0, -1);
    }

    /// <summary>Whether a straight walk reaches the end, and not a floor above or below it.</summary>
    private bool Sees(Vector3 start, Vector3 end) =>
        Trace(start, end) is ( >= 1, var reached) && Find(end) is >= 0 and var wanted
        && MathF.Abs(HeightIn(reached, end) - HeightIn(wanted, end)) < SameFloor;

    /// <summary>The polygon under a point, or -1: on the floor that is nearest in height, the one that the point lies deepest in.</summary>
    private int Find(Vector3 point)
    {
        (int Polygon, float Gap, float Depth) best = (-1, 0, 0);
        foreach (int polygon in _index.Near(point))
        {
            float depth = DepthIn(polygon, point);
            if (depth < -Tolerance)
                continue;
            float gap = MathF.Abs(HeightIn(polygon, point) - point.Y);
            if (best.Polygon < 0 || (MathF.Abs(gap - best.Gap) >= SameFloor ? gap < best.Gap : depth > best.Depth))
                best = (polygon, gap, depth);
        }
        return best.Polygon;
    }

    /// <summary>The distance from a point to the nearest side of a polygon; below 0 outside.</summary>
    private float DepthIn(int polygon, Vector3 point)
    {
        float depth = float.MaxValue;
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        for (int i = 0; i < edges.Length && depth >= -Tolerance; i++)
            depth = MathF.Min(depth, DepthBehind(edges, i, point));
        return depth;
    }

    private bool TouchesWall(int polygon, Vector3 point)
    {
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        for (int i = 0; i < edges.Length; i++)
        {
            (Vector3 from, Vector3 to) = Edge(edges, i);
            // A wall of another polygon may end at this one's vertex.
            if (_isAtWall[edges[i].Vertex]
                && Planar(point - (edges[i].Neighbour < 0 ? NearestOn(from, to, point) : from)).Length() < WallClearance)
                return true;
        }
        return false;
    }

    /// <summary>Moves a point until it is so far from every side of the polygon. In a polygon without room for that, it stays.</summary>
    private Vector3 MoveInside(int polygon, Vector3 point, float clearance)
    {
        Vector3 moved = point;
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        for (int i = 0; i < edges.Length; i++)
            moved += Spatial(InwardNormal(edges, i) * MathF.Max(clearance - DepthBehind(edges, i, moved), 0));
        return DepthIn(polygon, moved) > 0 ? moved : point;
    }

    /// <summary>Where a straight line leaves a polygon, as a share of its length (1: it ends inside), and what lies there.</summary>
    private (float Share, int Neighbour) Leave(int polygon, Vector3 start, Vector3 end)
    {
        const float Same = 1e-5f;
        (float Share, float Beside, int Neighbour) exit = (1, 0, -1);
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        for (int i = 0; i < edges.Length; i++)
        {
            (Vector3 from, Vector3 to) = Edge(edges, i);
            Vector2 along = Planar(to - from);
            float startInside = Cross(along, Planar(start - from)), endInside = Cross(along, Planar(end - from));
            if (endInside >= 0 || endInside >= startInside)
                continue;
            float share = Math.Max(startInside / (startInside - endInside), 0);

            // A side may consist of several edges in one line: the line leaves through the one that it meets.
            float onEdge = Vector2.Dot(Planar(Vector3.Lerp(start, end, share) - from), along) / along.LengthSquared();
            float beside = MathF.Abs(onEdge - Math.Clamp(onEdge, 0, 1)) * along.Length();
            bool isSamePlace = MathF.Abs(share - exit.Share) <= Same && exit.Share < 1;

            // At a vertex, a wall and an open edge may meet; the open edge wins.
            if (isSamePlace
                ? beside < exit.Beside - Same || (beside <= exit.Beside + Same && exit.Neighbour < 0)
                : share < exit.Share)
                exit = (share, beside, edges[i].Neighbour);
        }
        return (exit.Share, exit.Neighbour);
    }

    private float HeightIn(int polygon, Vector3 point)
    {
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        Vector3 first = _mesh.Vertices[edges[0].Vertex];
        (float Depth, float Height) best = (float.MinValue, first.Y);

        // Of the fan's triangles, the one that holds the point or comes nearest to it.
        for (int i = 1; i < edges.Length - 1 && best.Depth < 0; i++)
        {
            Vector3 a = _mesh.Vertices[edges[i].Vertex] - first, b = _mesh.Vertices[edges[i + 1].Vertex] - first, p = point - first;
            float size = Cross(Planar(a), Planar(b));
            float shareA = Cross(Planar(p), Planar(b)) / size, shareB = Cross(Planar(a), Planar(p)) / size;
            float depth = MathF.Min(MathF.Min(shareA, shareB), 1 - shareA - shareB);
            if (depth > best.Depth)
                best = (depth, first.Y + (shareA * a.Y) + (shareB * b.Y));
        }
        return best.Height;
    }

    private float DepthBehind(ReadOnlySpan<WalkMeshEdge> edges, int edge, Vector3 point) =>
        Vector2.Dot(InwardNormal(edges, edge), Planar(point - _mesh.Vertices[edges[edge].Vertex]));

    private Vector2 InwardNormal(ReadOnlySpan<WalkMeshEdge> edges, int edge)
    {
        (Vector3 from, Vector3 to) = Edge(edges, edge);
        var normal = new Vector2(from.Z - to.Z, to.X - from.X);
        return normal == Vector2.Zero ? normal : Vector2.Normalize(normal);
    }

    private (Vector3 From, Vector3 To) Edge(ReadOnlySpan<WalkMeshEdge> edges, int index) =>
        (_mesh.Vertices[edges[index].Vertex], _mesh.Vertices[edges[(index + 1) % edges.Length].Vertex]);

    private static Vector3 Spatial(Vector2 v) => new(v.X, 0, v.Y);

    /// <summary>Above 0 when the second vector points to the left of the first.</summary>
    private static float Cross(Vector2 a, Vector2 b) => (a.X * b.Y) - (a.Y * b.X);

    private static float Turn(Vector3 apex, Vector3 a, Vector3 b) => Cross(Planar(a - apex), Planar(b - apex));
}
