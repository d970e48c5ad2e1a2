using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

// Ways around corners: first the edges to go through, then a string pulled tight between them.
internal sealed partial class MeshPaths
{
    private const int MostPoints = 2048;

    // How far ways stay away from the corners of walls.
    private const float CornerDistance = 0.2f;

    // How far ways stay away from the sides of walls; well beyond the tolerance.
    private const float SideDistance = 0.03f;

    // A search tries two points of each edge: the one nearest to where it comes from and the one in the direction of the end.
    private const int EntriesOfEdge = 2;
    private const int Start = -1;

    private readonly bool[] _isAtWall;
    private readonly Visit[] _visits;
    private readonly PriorityQueue<int, float> _open = new();
    private readonly List<(Vector3 Left, Vector3 Right)> _portals = [];
    private uint _search;
    private int _pointCount;

    /// <summary>The points of the last path, x, y and z of each.</summary>
    public float[] Points { get; } = new float[3 * MostPoints];

    /// <summary>Writes a way into <see cref="Points"/> and answers the number of its points, 0 when there is none.</summary>
    public int FindPath(Vector3 start, Vector3 end)
    {
        _pointCount = 0;
        if (Sees(start, end))
        {
            Add(start);
            Add(end);
            return _pointCount;
        }

        int first = Find(start), last = Find(end);
        if (first < 0 || last < 0 || !Connect(first, last, start, end, out int lastVisit))
            return 0;
        CollectPortals(lastVisit, end);
        PullString(start, end);
        SkipNeedlessBends();
        BowAwayFromWalls();
        return _pointCount;
    }

    /// <summary>Finds the edges to go through. Answers the last one; each remembers the one before.</summary>
    private bool Connect(int first, int last, Vector3 start, Vector3 end, out int lastVisit)
    {
        _search++;
        _open.Clear();
        lastVisit = Start;
        if (first == last)
            return true;
        GoOn(first, Start, start, 0, end);
        while (_open.TryDequeue(out int visit, out _))
        {
            if (_visits[visit].IsFinished)
                continue;
            _visits[visit].IsFinished = true;
            int polygon = _mesh.Corners[visit / EntriesOfEdge].Neighbour;
            if (polygon == last)
            {
                lastVisit = visit;
                return true;
            }
            GoOn(polygon, visit, _visits[visit].Entry, _visits[visit].Cost, end);
        }
        return false;
    }

    /// <summary>Opens the edges of a polygon that was entered at a point.</summary>
    private void GoOn(int polygon, int from, Vector3 entry, float costSoFar, Vector3 end)
    {
        ReadOnlySpan<WalkMeshCorner> corners = _mesh.CornersOf(polygon);
        for (int i = 0; i < corners.Length; i++)
        {
            if (corners[i].Neighbour < 0)
                continue;
            (Vector3 right, Vector3 left) = Edge(corners, i);
            int visit = EntriesOfEdge * (_mesh.FirstCorners[polygon] + i);
            Open(visit, NearestOn(right, left, entry), from, entry, costSoFar, end);
            Open(visit + 1, Crossing(right, left, entry, end), from, entry, costSoFar, end);
        }
    }

    private void Open(int visit, Vector3 entry, int from, Vector3 lastEntry, float costSoFar, Vector3 end)
    {
        ref Visit known = ref _visits[visit];
        float cost = costSoFar + Vector3.Distance(lastEntry, entry);
        if (known.Search == _search && (known.IsFinished || cost >= known.Cost))
            return;
        known = new Visit { Search = _search, Cost = cost, Entry = entry, From = from };
        _open.Enqueue(visit, cost + Vector3.Distance(entry, end));
    }

    private static Vector3 NearestOn(Vector3 right, Vector3 left, Vector3 point)
    {
        Vector2 along = Planar(left - right);
        return Vector3.Lerp(right, left, Math.Clamp(Vector2.Dot(Planar(point - right), along) / along.LengthSquared(), 0, 1));
    }

    /// <summary>Where the line between two points crosses an edge, or the end of the edge that lies nearer to it.</summary>
    private static Vector3 Crossing(Vector3 right, Vector3 left, Vector3 start, Vector3 end)
    {
        Vector2 way = Planar(end - start);
        float turn = Cross(way, Planar(left - right));
        return MathF.Abs(turn) < 1e-6f
            ? NearestOn(right, left, end)
            : Vector3.Lerp(right, left, Math.Clamp(Cross(way, Planar(start - right)) / turn, 0, 1));
    }

    private void CollectPortals(int lastVisit, Vector3 end)
    {
        _portals.Clear();
        _portals.Add((end, end));
        for (int visit = lastVisit; visit != Start; visit = _visits[visit].From)
        {
            int corner = visit / EntriesOfEdge, next = NextCorner(corner);
            Vector3 right = _mesh.Vertices[_mesh.Corners[corner].Vertex], left = _mesh.Vertices[_mesh.Corners[next].Vertex];
            Vector3 across = (left - right) * Math.Min(CornerDistance / Vector3.Distance(left, right), 0.5f);
            _portals.Add((_isAtWall[_mesh.Corners[next].Vertex] ? left - across : left,
                _isAtWall[_mesh.Corners[corner].Vertex] ? right + across : right));
        }
        _portals.Reverse();
    }

    /// <summary>The corner after another one in the same polygon.</summary>
    private int NextCorner(int corner)
    {
        int polygon = Array.BinarySearch(_mesh.FirstCorners, corner);
        int end = _mesh.FirstCorners[polygon >= 0 ? polygon + 1 : ~polygon];
        return corner + 1 < end ? corner + 1 : _mesh.FirstCorners[polygon >= 0 ? polygon : ~polygon - 1];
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

    /// <summary>The polygons may have led around something that lies beside the direct way.</summary>
    private void SkipNeedlessBends()
    {
        int kept = 1;
        for (int i = 1; i < _pointCount; i++)
        {
            if (i == _pointCount - 1 || !SeesOnBothSides(PointAt(kept - 1), PointAt(i + 1)))
                Points.AsSpan(3 * i, 3).CopyTo(Points.AsSpan(3 * kept++));
        }
        _pointCount = kept;
    }

    /// <summary>Two bends may lie in the very line of the wall between them, and that line belongs to the blocked cells.</summary>
    private void BowAwayFromWalls()
    {
        for (int i = _pointCount - 2; i > 1 && _pointCount < MostPoints; i--)
        {
            (Vector3 from, Vector3 to) = (PointAt(i - 1), PointAt(i));
            Vector3 side = SideOf(from, to);
            bool isLeftFree = Sees(from + side, to + side);
            if (isLeftFree == Sees(from - side, to - side))
                continue;
            Points.AsSpan((3 * i)..(3 * _pointCount++)).CopyTo(Points.AsSpan(3 * (i + 1)));
            (((from + to) / 2) + (isLeftFree ? side : -side)).CopyTo(Points, 3 * i);
        }
    }

    private bool SeesOnBothSides(Vector3 from, Vector3 to) =>
        SideOf(from, to) is var side && Sees(from + side, to + side) && Sees(from - side, to - side);

    private static Vector3 SideOf(Vector3 from, Vector3 to) =>
        new Vector3(from.Z - to.Z, 0, to.X - from.X) * (SideDistance / MathF.Max(Planar(to - from).Length(), Tolerance));

    private Vector3 PointAt(int index) => new(Points[3 * index], Points[(3 * index) + 1], Points[(3 * index) + 2]);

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

    private struct Visit
    {
        public uint Search;
        public bool IsFinished;
        public float Cost;

        /// <summary>Where the way goes through the edge, and the visit that led there.</summary>
        public Vector3 Entry;

        public int From;
    }
}
