using System.Numerics;

namespace Corelay.Scenes;

/// <summary>
/// Searches ways over the cells of one grid. Everything it needs is made once: a search leaves its marks in the cells, and the
/// next one knows them by their number as old.
/// </summary>
internal sealed class GridPathFinder(int width, int height)
{
    private const int StraightStep = 10;
    private const int DiagonalStep = 14;

    private static readonly (int X, int Y, uint Cost)[] s_steps =
    [
        (-1, -1, DiagonalStep), (0, -1, StraightStep), (1, -1, DiagonalStep), (-1, 0, StraightStep),
        (1, 0, StraightStep), (-1, 1, DiagonalStep), (0, 1, StraightStep), (1, 1, DiagonalStep),
    ];

    private readonly Cell[] _cells = new Cell[width * height];
    private readonly CostQueue _open = new();
    private uint _search;

    /// <summary>
    /// Fills the list with the start, the middle of each cell where the way turns, and its end. A diagonal step may pass between
    /// two blocked cells. False when every cell that can be reached was searched.
    /// </summary>
    public bool Find(MateScene ground, Vector2 start, PathGoal goal, List<Vector2> way)
    {
        // Odd numbers mark finished cells, so each search takes two.
        _search += 2;
        if (_search == 0)
        {
            Array.Clear(_cells);
            _search = 2;
        }

        int first = CellOf(start);
        _open.Clear();
        _open.Add(first, 0);
        _cells[first] = new Cell { Mark = _search, From = first };
        while (_open.TryTake(out int current))
        {
            // A cell that became cheaper stands in the queue twice.
            if (_cells[current].Mark != _search)
                continue;
            _cells[current].Mark = _search + 1;

            int x = current % width, y = current / width;
            foreach ((int dx, int dy, uint stepCost) in s_steps)
            {
                int nextX = x + dx, nextY = y + dy;
                if (ground.IsBlock((uint)nextX, (uint)nextY, false))
                    continue;

                int next = nextX + (nextY * width);
                ref Cell cell = ref _cells[next];
                uint cost = _cells[current].Cost + stepCost;
                bool isNew = cell.Mark < _search;
                if (!isNew && (cell.Mark != _search || cost >= cell.Cost))
                    continue;

                cell = new Cell { Mark = _search, Cost = cost, From = current };
                if (isNew && goal.IsNear(new Vector2(nextX, nextY)))
                {
                    Trace(next, first, start, goal.End, way);
                    return true;
                }
                int left = Math.Abs((int)(goal.End.X - nextX)) + Math.Abs((int)(goal.End.Y - nextY));
                _open.Add(next, cost + (uint)(left * StraightStep));
            }
        }
        return false;
    }

    private int CellOf(Vector2 point) => (int)point.X + ((int)point.Y * width);

    private void Trace(int last, int first, Vector2 start, Vector2 end, List<Vector2> way)
    {
        way.Add(last == CellOf(end) ? end : Middle(last));
        int stepBefore = 0;
        for (int cell = last; cell != first; cell = _cells[cell].From)
        {
            int step = cell - _cells[cell].From;
            if (stepBefore != 0 && step != stepBefore)
                way.Add(Middle(cell));
            stepBefore = step;
        }
        way.Add(start);
        way.Reverse();
    }

    private Vector2 Middle(int cell) => new((cell % width) + 0.5f, (cell / width) + 0.5f);

    private struct Cell
    {
        /// <summary>The search that opened the cell, or that number plus one when it has finished with it.</summary>
        public uint Mark;

        public uint Cost;
        public int From;
    }
}
