using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

// Paths around corners: A* finds the edges to go through, then the funnel algorithm pulls the path tight between them.
internal sealed partial class MeshPaths
{
    private const int MaxPoints = 2048;

    // How far a path stays away from both walls of a corner that it goes around.
    private const float CornerDistance = 0.2f;

    // How much room a short cut needs on both sides; well beyond the tolerance.
    private const float SideDistance = 0.03f;

    // A search tries two points of each edge: the one nearest to where it comes from and the one in the direction of the end.
    private const int EntriesOfEdge = 2;
    private const int Start = -1;

    /// <summary>For each polygon, a number that it shares with all the polygons that it is connected to.</summary>
    private readonly int[] _islands;

    private readonly Visit[] _visits;
    private readonly PriorityQueue<int, float> _open = new();
    private readonly List<Portal> _portals = [];
    private readonly List<Vector3> _waypoints = [];
    private uint _search;
    private int _pointCount;

    /// <summary>The points of the last path, x, y and z of each.</summary>
    public float[] Points { get; } = new float[3 * MaxPoints];

    /// <summary>Writes a path into <see cref="Points"/> and answers the number of its points, 0 when there is none.</summary>
    public int FindPath(Vector3 start, Vector3 end)
    {
        _pointCount = 0;
        int first = Find(start), last = Find(end);
        if (first < 0 || last < 0 || _islands[first] != _islands[last])
            return 0;
        if (Sees(start, end) && SeesOnBothSides(MoveInside(first, start, 2 * SideDistance), MoveInside(last, end, 2 * SideDistance)))
        {
            Add(start);
            Add(end);
            return _pointCount;
        }
        if (!Connect(first, last, start, end, out int lastVisit))
            return 0;
        CollectPortals(lastVisit, first, end);
        _waypoints.Clear();
        PullString(start, end);
        AddShortest(start, end);
        return _pointCount;
    }

    private static int[] NumberIslands(WalkMesh mesh)
    {
        int[] islands = new int[mesh.PolygonCount];
        var open = new Stack<int>();
        for (int seed = 0; seed < islands.Length; seed++)
        {
            open.Push(seed);
            while (open.TryPop(out int polygon))
            {
                if (polygon < 0 || islands[polygon] != 0)
                    continue;
                islands[polygon] = seed + 1;
                foreach (WalkMeshEdge edge in mesh.EdgesOf(polygon))
                    open.Push(edge.Neighbour);
            }
        }
        return islands;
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
            int polygon = _mesh.Edges[visit / EntriesOfEdge].Neighbour;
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
        ReadOnlySpan<WalkMeshEdge> edges = _mesh.EdgesOf(polygon);
        for (int i = 0; i < edges.Length; i++)
        {
            if (edges[i].Neighbour < 0)
                continue;
            (Vector3 right, Vector3 left) = Edge(edges, i);
            int visit = EntriesOfEdge * (_mesh.FirstEdges[polygon] + i);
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

    private void CollectPortals(int lastVisit, int first, Vector3 end)
    {
        _portals.Clear();
        _portals.Add(new Portal(end, end, -1, -1));
        for (int visit = lastVisit; visit != Start; visit = _visits[visit].From)
        {
            int edge = visit / EntriesOfEdge, from = _visits[visit].From;
            int rightVertex = _mesh.Edges[edge].Vertex, leftVertex = _mesh.Edges[NextEdge(edge)].Vertex;
            Vector3 right = _mesh.Vertices[rightVertex], left = _mesh.Vertices[leftVertex];
            Vector3 inset = (left - right) * Math.Min(CornerDistance / Planar(left - right).Length(), 0.5f);
            _portals.Add(new Portal(_isAtWall[leftVertex] ? left - inset : left, _isAtWall[rightVertex] ? right + inset : right,
                from == Start ? first : _mesh.Edges[from / EntriesOfEdge].Neighbour, _mesh.Edges[edge].Neighbour));
        }
        _portals.Reverse();
    }

    /// <summary>The edge after another one in the same polygon.</summary>
    private int NextEdge(int edge)
    {
        int polygon = Array.BinarySearch(_mesh.FirstEdges, edge);
        int end = _mesh.FirstEdges[polygon >= 0 ? polygon + 1 : ~polygon];
        return edge + 1 < end ? edge + 1 : _mesh.FirstEdges[polygon >= 0 ? polygon : ~polygon - 1];
    }

    /// <summary>Pulls a string from start to end through all portals: it bends only where it has to.</summary>
    private void PullString(Vector3 start, Vector3 end)
    {
        Vector3 apex = start, left = start, right = start;
        int apexIndex = -1, leftIndex = -1, rightIndex = -1;
        for (int i = 0; i < _portals.Count; i++)
        {
            (Vector3 newLeft, Vector3 newRight, _, _) = _portals[i];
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
                AddWaypoints(apex, corner, apexIndex + 1, index);
                apex = left = right = corner;
                i = apexIndex = leftIndex = rightIndex = index;
            }
        }
        AddWaypoints(apex, end, apexIndex + 1, _portals.Count - 1);
    }

    /// <summary>
    /// The tight string may run in the very line of a wall. So each portal that a leg crosses gives two waypoints, one well inside
    /// the polygon on either side: polygons are convex, and no step from one waypoint to the next can touch a wall.
    /// </summary>
    private void AddWaypoints(Vector3 from, Vector3 to, int firstPortal, int lastPortal)
    {
        for (int i = firstPortal; i <= lastPortal && i < _portals.Count - 1; i++)
        {
            Portal portal = _portals[i];
            Vector3 crossing = i == lastPortal ? to
                : portal.Left == portal.Right ? portal.Left
                : Crossing(portal.Right, portal.Left, from, to);
            foreach (int polygon in (ReadOnlySpan<int>)[portal.Before, portal.Behind])
            {
                Vector3 inside = MoveInside(polygon, crossing, CornerDistance);
                _waypoints.Add(inside with { Y = HeightIn(polygon, inside) });
            }
        }
    }

    /// <summary>Writes the path with only those waypoints that can't be passed by.</summary>
    private void AddShortest(Vector3 start, Vector3 end)
    {
        Add(start);
        Vector3 kept = start;
        for (int i = 0; i < _waypoints.Count; i++)
        {
            if (!SeesOnBothSides(kept, i + 1 < _waypoints.Count ? _waypoints[i + 1] : end))
                Add(kept = _waypoints[i]);
        }
        Add(end);
    }

    private bool SeesOnBothSides(Vector3 from, Vector3 to) =>
        SideOf(from, to) is var side && Sees(from + side, to + side) && Sees(from - side, to - side);

    private static Vector3 SideOf(Vector3 from, Vector3 to) =>
        new Vector3(from.Z - to.Z, 0, to.X - from.X) * (SideDistance / MathF.Max(Planar(to - from).Length(), Tolerance));

    private void Add(Vector3 point)
    {
        if (_pointCount == MaxPoints)
            return;
        int first = 3 * _pointCount;
        if (_pointCount > 0 && Points[first - 3] == point.X && Points[first - 1] == point.Z)
            return;
        (Points[first], Points[first + 1], Points[first + 2]) = (point.X, point.Y, point.Z);
        _pointCount++;
    }

    /// <summary>An edge that the path goes through, from one polygon into another.</summary>
    private readonly record struct Portal(Vector3 Left, Vector3 Right, int Before, int Behind);

    private struct Visit
    {
        public uint Search;
        public bool IsFinished;
        public float Cost;

        /// <summary>Where the path goes through the edge, and the visit that led there.</summary>
        public Vector3 Entry;

        public int From;
    }
}
