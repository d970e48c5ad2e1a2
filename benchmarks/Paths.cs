/*
 * Compares the client's path search with a plain A* on the same map of 512 × 512 cells with 900
 * random houses. The client's side loads the map through its usual file reader, which is made to
 * return the village from memory; the plain side works on the grid directly. Each of the 16
 * journeys is tried once on both sides, and a missing way stops the benchmark before any timing.
 * After that both sides walk through all journeys in each timed call and write into one shared
 * list.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Bench;

/// <summary>A way across a wide map with many houses, beside A* as one writes it with .NET's priority queue.</summary>
[Benchmark("paths", "a way across a map of 512 × 512 cells, beside A* over .NET's priority queue that keeps its arrays")]
public static class Paths
{
    private const int Size = 512;
    private const int Houses = 900;
    private const int Journeys = 16;

    public static void Run()
    {
        using var runtime = new Engine.Runtime();
        WalkGrid grid = BuildVillage();
        // Answers any file name with the village, so the name below needs no file.
        DataManager.ReadFile = _ => grid.Write();
        var ground = new MateScene();
        ground.LoadMateInfo("village.block");

        // From all along the left and lower borders to the opposite ones.
        (Vector2 Start, Vector2 End)[] journeys =
        [
            .. Enumerable.Range(0, Journeys).Select(i =>
            {
                // The whole-number division puts two journeys at each place: 2 and 3 both get 1 +
                // 2 * 509 / 16 = 64. Journey 2 starts at (1, 64) on the left, journey 3 at (64, 1)
                // below, and they end at (510, 447) and (447, 510).
                int place = 1 + (i / 2 * 2 * (Size - 3) / Journeys);
                Vector2 start = i % 2 == 0 ? new(1, place) : new(place, 1);
                return (start, new Vector2(Size - 1) - start);
            }),
        ];
        List<Vector2> way = [];
        var plain = new PlainSearch(grid);
        foreach ((Vector2 start, Vector2 end) in journeys)
        {
            if (ground.CreatePath(start, end, MateScene.FindPathType.ForceAstar, 0, way) != 0 || !plain.Find(start, end, way))
                throw new InvalidOperationException($"there is no way from {start} to {end}");
        }

        var comparison = new Comparison("this client", "A* over PriorityQueue");
        comparison.Add(
            $"a way past {Houses} houses", journeys.Length,
            () =>
            {
                foreach ((Vector2 start, Vector2 end) in journeys)
                    ground.CreatePath(start, end, MateScene.FindPathType.ForceAstar, 0, way);
            },
            () =>
            {
                foreach ((Vector2 start, Vector2 end) in journeys)
                    plain.Find(start, end, way);
            });
        comparison.Finish();
    }

    private static WalkGrid BuildVillage()
    {
        // The fixed seed builds the same village in every run.
        var random = new Random(900);
        var walk = new byte[Size * Size];
        for (int house = 0; house < Houses; house++)
        {
            // The upper bounds are exclusive: sides are 4 to 12 cells, and no house reaches below
            // cell 4 or beyond 506. The borders where journeys start and end stay free. Houses may
            // overlap.
            int width = random.Next(4, 13), depth =
                random.Next(4, 13), left = random.Next(4, Size - 16), bottom = random.Next(4, Size - 16);
            for (int y = bottom; y < bottom + depth; y++)
                walk.AsSpan((y * Size) + left, width).Fill(WalkGrid.Blocked);
        }
        return new WalkGrid
        {
            Width = Size,
            Height = Size,
            Walk = walk,
            Heights = new float[walk.Length],
            Triangles = [],
            Rects = new NavRect[walk.Length],
            TriangleNumbers = [],
        };
    }

    /// <summary>
    /// The same steps, costs and estimate. It keeps its arrays and its queue, and knows old marks by the search's number.
    /// </summary>
    private sealed class PlainSearch(WalkGrid grid)
    {
        /// <summary>
        /// A cell whose number isn't the current search's counts as untouched, which saves clearing
        /// 262,144 cells each time. The first search is number 1, so new cells are untouched too.
        /// </summary>
        private readonly (int Search, int Cost, int From, bool IsClosed)[] _cells = new (int, int, int, bool)[grid.Walk.Length];
        private readonly PriorityQueue<int, int> _open = new();
        private int _search;

        public bool Find(Vector2 start, Vector2 end, List<Vector2> way)
        {
            (int width, int height, byte[] walk, int endX, int endY) = (grid.Width, grid.Height, grid.Walk, (int)end.X, (int)end.Y);
            int first = (int)start.X + ((int)start.Y * width), last = endX + (endY * width), search = ++_search;
            _cells[first] = (search, 0, first, false);
            _open.Clear();
            _open.Enqueue(first, 0);
            // Stops as soon as the target is first marked. If the queue runs empty before that,
            // there is no way.
            while (_cells[last].Search != search && _open.TryDequeue(out int cell, out _))
            {
                // The queue can't change a priority, so a cell reached more cheaply is queued
                // again, and its older entry is skipped here.
                if (_cells[cell].IsClosed)
                    continue;
                _cells[cell].IsClosed = true;
                (int y, int x) = Math.DivRem(cell, width);
                for (int nextY = Math.Max(y - 1, 0); nextY <= Math.Min(y + 1, height - 1); nextY++)
                {
                    for (int nextX = Math.Max(x - 1, 0); nextX <= Math.Min(x + 1, width - 1); nextX++)
                    {
                        int next = nextX + (nextY * width), cost = _cells[cell].Cost + (nextX != x && nextY != y ? 14 : 10);
                        // A reference, so the assignment below writes into the array.
                        ref var there = ref _cells[next];
                        // A cell already marked in this search is skipped if it is closed or the
                        // new cost is no better; a fresh one only if it is blocked. The centre
                        // cell is closed, so it drops out as well.
                        if (there.Search == search ? there.IsClosed || cost >= there.Cost : walk[next] == WalkGrid.Blocked)
                            continue;
                        there = (search, cost, cell, false);
                        // A target 3 cells right and 2 up adds 50. Diagonal steps cost 14 but are
                        // estimated at 20, so the way found needn't be the shortest.
                        _open.Enqueue(next, cost + (10 * (Math.Abs(endX - nextX) + Math.Abs(endY - nextY))));
                    }
                }
            }

            way.Clear();
            if (_cells[last].Search != search)
                return false;
            // Walks back from the target and keeps only cells where the step changes. For (1,1),
            // (2,2), (3,2), (4,2) the steps back are 1, 1 and 513, so (4,2) and (2,2) are kept. No
            // real step is 0, so the target is kept too.
            for (int cell = last, stepBefore = 0; cell != first; cell = _cells[cell].From)
            {
                if (cell - _cells[cell].From != stepBefore)
                    way.Add(new Vector2(cell % width, cell / width));
                stepBefore = cell - _cells[cell].From;
            }
            // The loop ends before the first cell, so the exact start is added here, and reversing
            // puts it in front.
            way.Add(start);
            way.Reverse();
            return true;
        }
    }
}
