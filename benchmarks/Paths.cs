using System.Numerics;
using Corelay.Formats;

namespace Corelay.Bench;

/// <summary>A way across a wide map with many houses, beside A* as one writes it with .NET's priority queue.</summary>
[Benchmark("paths", "a way across a map of 512 × 512 cells, beside A* over .NET's priority queue")]
public static class Paths
{
    private const int Size = 512;
    private const int Houses = 900;
    private const int Journeys = 16;

    public static void Run()
    {
        using var runtime = new Engine.Runtime();
        WalkGrid grid = BuildVillage();
        DataManager.ReadFile = _ => grid.Write();
        var ground = new MateScene();
        ground.LoadMateInfo("village.block");

        // From all along the left and lower borders to the opposite ones.
        (Vector2 Start, Vector2 End)[] journeys =
        [
            .. Enumerable.Range(0, Journeys).Select(i =>
            {
                int place = 1 + (i / 2 * 2 * (Size - 3) / Journeys);
                Vector2 start = i % 2 == 0 ? new(1, place) : new(place, 1);
                return (start, new Vector2(Size - 1) - start);
            }),
        ];
        List<Vector2> way = [];
        foreach ((Vector2 start, Vector2 end) in journeys)
        {
            if (ground.CreatePath(start, end, MateScene.FindPathType.ForceAstar, 0, way) != 0 || PlainPath(grid, start, end).Count == 0)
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
                    PlainPath(grid, start, end);
            });
        comparison.Finish();
    }

    private static WalkGrid BuildVillage()
    {
        var random = new Random(900);
        var walk = new byte[Size * Size];
        for (int house = 0; house < Houses; house++)
        {
            int width = random.Next(4, 13), depth = random.Next(4, 13), left = random.Next(4, Size - 16), bottom = random.Next(4, Size - 16);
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

    /// <summary>The same steps, costs and estimate, with arrays of its own for each search.</summary>
    private static List<Vector2> PlainPath(WalkGrid grid, Vector2 start, Vector2 end)
    {
        int width = grid.Width, first = (int)start.X + ((int)start.Y * width), last = (int)end.X + ((int)end.Y * width);
        var costs = new int[grid.Walk.Length];
        var from = new int[grid.Walk.Length];
        var closed = new bool[grid.Walk.Length];
        Array.Fill(costs, int.MaxValue);
        var open = new PriorityQueue<int, int>();
        costs[first] = 0;
        open.Enqueue(first, 0);
        while (open.TryDequeue(out int cell, out _))
        {
            if (cell == last)
                break;
            if (closed[cell])
                continue;
            closed[cell] = true;
            int x = cell % width, y = cell / width;
            for (int dy = -1; dy <= 1; dy++)
            {
                for (int dx = -1; dx <= 1; dx++)
                {
                    int nextX = x + dx, nextY = y + dy, next = nextX + (nextY * width);
                    if (nextX < 0 || nextY < 0 || nextX >= width || nextY >= grid.Height || closed[next] || grid.Walk[next] == WalkGrid.Blocked)
                        continue;
                    int cost = costs[cell] + (dx != 0 && dy != 0 ? 14 : 10);
                    if (cost >= costs[next])
                        continue;
                    costs[next] = cost;
                    from[next] = cell;
                    open.Enqueue(next, cost + (10 * (Math.Abs((int)end.X - nextX) + Math.Abs((int)end.Y - nextY))));
                }
            }
        }

        List<Vector2> way = [];
        if (costs[last] == int.MaxValue)
            return way;
        for (int cell = last, stepBefore = 0; cell != first; cell = from[cell])
        {
            if (cell - from[cell] != stepBefore)
                way.Add(new Vector2(cell % width, cell / width));
            stepBefore = cell - from[cell];
        }
        way.Add(start);
        way.Reverse();
        return way;
    }
}
