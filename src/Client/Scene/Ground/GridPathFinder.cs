using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corelay.Scene;

/// <summary>
/// Searches ways over the cells of one grid. Everything it needs is made once: a search leaves its marks in the cells, and the
/// next one knows them by their number as old.
/// </summary>
/// <remarks>
/// A mark holds, from its highest bits down: the number of the search, the cost of getting there, and the step that led there. Searches
/// count down, and what is finished or blocked costs 0. So one comparison tells whether a step improves a cell, and a frame of zeros
/// around the grid keeps all steps inside.
/// </remarks>
internal sealed class GridPathFinder(int width, int height)
{
    private const uint StraightStep = 10, DiagonalStep = 14;
    private const int CostShift = 4, SearchShift = 36;
    private const ulong StepMask = (1 << CostShift) - 1, CostMask = (1UL << SearchShift) - 1 - StepMask;

    /// <summary>Anything but 0 would do.</summary>
    private const ulong StartCost = StraightStep;

    private readonly ulong[] _marks = new ulong[(width + 2) * (height + 2)];
    private readonly CostQueue _open = new();
    private ulong _search;

    private PathGoal _goal;

    /// <summary>The whole numbers around the end point, which may lie within a cell.</summary>
    private (int Left, int Right, int Bottom, int Top) _end;

    /// <summary>No cell with more straight steps to the end can be near enough.</summary>
    private int _nearSteps;
    private (int X, int Y) _found;

    /// <summary>
    /// Fills the list with the start, the middle of each cell where the way turns, and its end. A diagonal step may pass between
    /// two blocked cells. False when every cell that can be reached was searched.
    /// </summary>
    public bool Find(FreeCells free, Vector2 start, PathGoal goal, List<Vector2> way)
    {
        BeginSearch((int)start.X, (int)start.Y, goal);
        while (_open.TryTake(out int x, out int y))
        {
            // A cell that became cheaper stands in the queue twice.
            ref ulong here = ref _marks[MarkOf(x, y)];
            ulong mark = here;
            if ((mark & CostMask) == 0)
                continue;
            here = mark & ~CostMask;

            // Written out: the processor predicts the branches of each direction far better than those of a loop.
            if (Step(x, y, -1, -1, ref here, mark, free) || Step(x, y, 0, -1, ref here, mark, free)
                || Step(x, y, 1, -1, ref here, mark, free) || Step(x, y, -1, 0, ref here, mark, free)
                || Step(x, y, 1, 0, ref here, mark, free) || Step(x, y, -1, 1, ref here, mark, free)
                || Step(x, y, 0, 1, ref here, mark, free) || Step(x, y, 1, 1, ref here, mark, free))
            {
                Trace(start, way);
                return true;
            }
        }
        return false;
    }

    private static Vector2 Middle(int x, int y) => new(x + 0.5f, y + 0.5f);

    /// <summary>Two bits for each axis.</summary>
    private static uint PackStep(int dx, int dy) => (uint)((dx + 1) | ((dy + 1) << 2));

    private (int X, int Y) StepTo(int x, int y)
    {
        int packed = (int)(_marks[MarkOf(x, y)] & StepMask);
        return ((packed & 3) - 1, (packed >> 2) - 1);
    }

    private int MarkOf(int x, int y) => x + 1 + ((y + 1) * (width + 2));

    private void BeginSearch(int x, int y, PathGoal goal)
    {
        if (_search == 0)
        {
            _search = ulong.MaxValue << SearchShift;
            for (int row = 0; row < height; row++)
                _marks.AsSpan(MarkOf(0, row), width).Fill(ulong.MaxValue);
        }
        _search -= 1UL << SearchShift;
        (_goal, _nearSteps) = (goal, (int)Math.Sqrt(2.0 * goal.Reach) + 2);
        _end = ((int)goal.End.X, (int)MathF.Ceiling(goal.End.X), (int)goal.End.Y, (int)MathF.Ceiling(goal.End.Y));
        _marks[MarkOf(x, y)] = _search | (StartCost << CostShift) | PackStep(0, 0);
        _open.Clear();
        _open.Add(x, y, 0);
    }

    /// <summary>Opens a neighbour, or makes it cheaper. True when it ends the search.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool Step(int fromX, int fromY, int dx, int dy, ref ulong from, ulong mark, in FreeCells free)
    {
        (int x, int y) = (fromX + dx, fromY + dy);
        ref ulong there = ref Unsafe.Add(ref from, dx + (dy * (width + 2)));
        ulong offer = (mark | StepMask) + ((dx * dy == 0 ? StraightStep : DiagonalStep) << CostShift);
        if (offer >= there)
            return false;
        if (!free.Contains(x + (y * width)))
        {
            there = _search;
            return false;
        }

        there = offer - StepMask + PackStep(dx, dy);
        int stepsLeft = Math.Max(_end.Left - x, x - _end.Right) + Math.Max(_end.Bottom - y, y - _end.Top);
        if (stepsLeft <= _nearSteps && EndsAt(x, y))
            return true;
        _open.Add(x, y, (uint)(offer >> CostShift) + ((uint)stepsLeft * StraightStep));
        return false;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private bool EndsAt(int x, int y)
    {
        _found = (x, y);
        return _goal.IsNear(new Vector2(x, y));
    }

    private void Trace(Vector2 start, List<Vector2> way)
    {
        (int x, int y) = _found;
        way.Add((x, y) == (_end.Left, _end.Bottom) ? _goal.End : Middle(x, y));
        for ((int X, int Y) step = StepTo(x, y); step != (0, 0);)
        {
            (x, y) = (x - step.X, y - step.Y);
            (int X, int Y) before = StepTo(x, y);
            if (before != step && before != (0, 0))
                way.Add(Middle(x, y));
            step = before;
        }
        way.Add(start);
        way.Reverse();
    }
}
