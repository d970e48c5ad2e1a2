using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scenes;

/// <summary>Walks on one mesh, straight and around corners. Everything a search needs is made once.</summary>
internal sealed class MeshPaths
{
    private const int MostPoints = 2048;

    // Positions come from a float's arithmetic and may lie a little beside the ground they are on.
    private const float Tolerance = 0.01f;

    // How far ways stay away from walls: a point on the wall itself belongs to the blocked cell behind it.
    private const float WallDistance = 0.01f;
    private const float CornerDistance = 0.2f;

    private readonly WalkMesh _mesh;
    private readonly PolygonIndex _index;
    private readonly bool[] _isAtWall;
    private readonly Visit[] _visits;
    private readonly PriorityQueue<int, float> _open = new();
    private readonly List<(Vector3 Left, Vector3 Right)> _portals = [];
    private uint _search;
    private int _pointCount;

    public MeshPaths(WalkMesh mesh)
    {
        _mesh = mesh;
        _index = new PolygonIndex(mesh);
        _visits = new Visit[mesh.PolygonCount];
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

    /// <summary>The points of the last path, x, y and z of each.</summary>
    public float[] Points { get; } = new float[3 * MostPoints];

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

    /// <summary>Writes a way into <see cref="Points"/> and answers the number of its points, 0 when there is none.</summary>
    public int FindPath(Vector3 start, Vector3 end)
    {
        _pointCount = 0;
        int first = Find(start), last = Find(end);
        if (first < 0 || last < 0 || !Connect(first, last, start, end))
            return 0;
        CollectPortals(first, last, end);
        PullString(start, end);
        return _pointCount;
    }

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

    /// <summary>Finds the polygons to go through. Each remembers through which edge it was entered.</summary>
    private bool Connect(int first, int last, Vector3 start, Vector3 end)
    {
        _search++;
        _open.Clear();
        _open.Enqueue(first, 0);
        _visits[first] = new Visit { Search = _search, Entry = start, From = -1 };
        while (_open.TryDequeue(out int polygon, out _))
        {
            if (polygon == last)
                return true;
            if (_visits[polygon].IsFinished)
                continue;
            _visits[polygon].IsFinished = true;

            Visit visit = _visits[polygon];
            ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(polygon);
            for (int i = 0; i < corners.Length; i++)
            {
                int next = corners[i].Neighbour;
                if (next < 0 || (_visits[next].Search == _search && _visits[next].IsFinished))
                    continue;
                (Vector3 from, Vector3 to) = Edge(corners, i);
                Vector3 entry = NearestOn(from, to, visit.Entry, end);
                float cost = visit.Cost + Vector3.Distance(visit.Entry, entry);
                if (_visits[next].Search == _search && cost >= _visits[next].Cost)
                    continue;
                _visits[next] = new Visit { Search = _search, Cost = cost, Entry = entry, From = polygon, FromCorner = i };
                _open.Enqueue(next, cost + Vector3.Distance(entry, end));
            }
        }
        return false;
    }

    /// <summary>The point of an edge through which the way from one point to the other is about the shortest.</summary>
    private static Vector3 NearestOn(Vector3 from, Vector3 to, Vector3 start, Vector3 end)
    {
        Vector2 along = Planar(to - from), way = Planar(end - start);
        float turn = Cross(way, along);
        float share = MathF.Abs(turn) > 1e-6f
            ? Cross(way, Planar(start - from)) / turn
            : Vector2.Dot(Planar(start - from), along) / along.LengthSquared();
        return Vector3.Lerp(from, to, float.IsNaN(share) ? 0.5f : Math.Clamp(share, 0, 1));
    }

    private void CollectPortals(int first, int last, Vector3 end)
    {
        _portals.Clear();
        _portals.Add((end, end));
        for (int polygon = last; polygon != first; polygon = _visits[polygon].From)
        {
            Visit visit = _visits[polygon];
            ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(visit.From);
            (Vector3 right, Vector3 left) = Edge(corners, visit.FromCorner);
            float margin = Math.Min(CornerDistance / Vector3.Distance(left, right), 0.5f);
            Vector3 across = (left - right) * margin;
            bool rightIsWall = _isAtWall[corners[visit.FromCorner].Vertex], leftIsWall = _isAtWall[corners[(visit.FromCorner + 1) % corners.Length].Vertex];
            _portals.Add((leftIsWall ? left - across : left, rightIsWall ? right + across : right));
        }
        _portals.Reverse();
    }

    /// <summary>Pulls a string from start to end through all portals: it bends only where it has to.</summary>
    private void PullString(Vector3 start, Vector3 end)
    {
        Add(start);
        Vector3 apex = start, left = start, right = start;
        int leftIndex = -1, rightIndex = -1;
        for (int i = 0; i < _portals.Count; i++)
        {
            (Vector3 newLeft, Vector3 newRight) = _portals[i];
            if (Turn(apex, right, newRight) >= 0)
            {
                if (apex == right || Turn(apex, left, newRight) < 0)
                {
                    (right, rightIndex) = (newRight, i);
                }
                else
                {
                    BendAt(left, leftIndex);
                    continue;
                }
            }
            if (Turn(apex, left, newLeft) <= 0)
            {
                if (apex == left || Turn(apex, right, newLeft) > 0)
                    (left, leftIndex) = (newLeft, i);
                else
                    BendAt(right, rightIndex);
            }

            void BendAt(Vector3 corner, int index)
            {
                Add(corner);
                apex = left = right = corner;
                i = leftIndex = rightIndex = index;
            }
        }
        Add(end);
    }

    private void Add(Vector3 point)
    {
        if (_pointCount == MostPoints)
            return;
        int first = 3 * _pointCount;
        if (_pointCount > 0 && Points[first - 3] == point.X && Points[first - 1] == point.Z)
            return;
        (Points[first], Points[first + 1], Points[first + 2]) = (point.X, point.Y, point.Z);
        _pointCount++;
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

    private struct Visit
    {
        public uint Search;
        public bool IsFinished;
        public float Cost;

        /// <summary>Where the way comes in, and through which edge of which polygon.</summary>
        public Vector3 Entry;

        public int From;
        public int FromCorner;
    }
}
