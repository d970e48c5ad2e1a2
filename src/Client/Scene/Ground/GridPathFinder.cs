using System.Numerics;

namespace Corelay.Scene;

/// <summary>
/// Searches ways over the cells of one grid. Everything it needs is made once: a search leaves its marks in the cells, and the
/// next one knows them by their number as old.
/// </summary>
internal sealed class GridPathFinder(int width, int height)
{
    private const int StraightStep = 10;
    private const int DiagonalStep = 14;

    // A mark is the number of the search, the step that led to the cell, and whether the search has finished with it.
    private const uint Finished = 1;
    private const int StepShift = 1;
    private const uint StepMask = 15;
    private const uint NextSearch = 32;

    private static readonly Step[] s_steps =
    [
        new(-1, -1, DiagonalStep, 0), new(0, -1, StraightStep, 1), new(1, -1, DiagonalStep, 2), new(-1, 0, StraightStep, 3),
        new(1, 0, StraightStep, 4), new(-1, 1, DiagonalStep, 5), new(0, 1, StraightStep, 6), new(1, 1, DiagonalStep, 7),
    ];

    // Where to look from a cell, by the step that led there. The cells around the one before have been opened from it already,
    // at no higher cost. The last entry is for the start.
    private static readonly Step[][] s_onward =
        [.. s_steps.Select(last => s_steps.Where(next => Math.Abs(last.X + next.X) > 1 || Math.Abs(last.Y + next.Y) > 1)
            .ToArray()), s_steps];

    private readonly Cell[] _cells = new Cell[width * height];
    private readonly CostQueue _open = new();
    private uint _search;

    /// <summary>
    /// Fills the list with the start, the middle of each cell where the way turns, and its end. A diagonal step may pass between
    /// two blocked cells. False when every cell that can be reached was searched.
    /// </summary>
    public bool Find(FreeCells free, Vector2 start, PathGoal goal, List<Vector2> way)
    {
        // Whole cells between a cell and the end point, which may lie within a cell.
        int endLeft = (int)goal.End.X, endRight = (int)MathF.Ceiling(goal.End.X);
        int endBottom = (int)goal.End.Y, endTop = (int)MathF.Ceiling(goal.End.Y);

        int first = CellOf(start), last = CellOf(goal.End);
        uint search = BeginSearch();
        Cell[] cells = _cells;
        cells[first] = new Cell { Mark = search | ((uint)s_steps.Length << StepShift) };
        _open.Clear();
        _open.Add(first, 0);
        while (_open.TryTake(out int current))
        {
            // A cell that became cheaper stands in the queue twice.
            ref Cell here = ref cells[current];
            if ((here.Mark & Finished) != 0)
                continue;
            Step[] onward = s_onward[(here.Mark >> StepShift) & StepMask];
            here.Mark |= Finished;

            int y = (int)((uint)current / (uint)width), x = current - (y * width);
            foreach (Step step in onward)
            {
                int nextX = x + step.X, nextY = y + step.Y, next = nextX + (nextY * width);
                if ((uint)nextX >= (uint)width || (uint)nextY >= (uint)height)
                    continue;

                ref Cell cell = ref cells[next];
                uint cost = here.Cost + step.Cost;
                bool isNew = cell.Mark < search;
                if (isNew ? !free.Contains(next) : (cell.Mark & Finished) != 0 || cost >= cell.Cost)
                    continue;

                cell.Mark = search | (step.Number << StepShift);
                cell.Cost = cost;
                if (isNew && (goal.Reach == 0 ? next == last : goal.IsNear(new Vector2(nextX, nextY))))
                {
                    Trace(next, first, start, goal.End, way);
                    return true;
                }
                int left = Math.Max(endLeft - nextX, nextX - endRight) + Math.Max(endBottom - nextY, nextY - endTop);
                _open.Add(next, cost + (uint)(left * StraightStep));
            }
        }
        return false;
    }

    private uint BeginSearch()
    {
        _search += NextSearch;
        if (_search == 0)
        {
            Array.Clear(_cells);
            _search = NextSearch;
        }
        return _search;
    }

    private int CellOf(Vector2 point) => (int)point.X + ((int)point.Y * width);

    private void Trace(int last, int first, Vector2 start, Vector2 end, List<Vector2> way)
    {
        way.Add(last == CellOf(end) ? end : Middle(last));
        Step? stepAfter = null;
        for (int cell = last; cell != first;)
        {
            Step step = s_steps[(_cells[cell].Mark >> StepShift) & StepMask];
            if (stepAfter is { } after && after != step)
                way.Add(Middle(cell));
            stepAfter = step;
            cell -= step.X + (step.Y * width);
        }
        way.Add(start);
        way.Reverse();
    }

    private Vector2 Middle(int cell) => new((cell % width) + 0.5f, (cell / width) + 0.5f);

    private readonly record struct Step(int X, int Y, uint Cost, uint Number);

    private struct Cell
    {
        public uint Mark;
        public uint Cost;
    }
}
