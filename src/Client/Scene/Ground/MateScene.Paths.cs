using System.Numerics;

namespace Corelay.Scene;

// Ways around what stands on the ground.
public sealed partial class MateScene
{
    private const uint Found = 0;
    private const uint NoWay = 1;
    private const uint FoundNearby = 2;
    private const uint AlreadyThere = 4;

    public enum FindPathType
    {
        /// <summary>Straight if possible, else around.</summary>
        Normal = 0,
        ForceAstar = 1,

        /// <summary>Straight or not at all.</summary>
        ForceBresenham = 2,
    }

    /// <summary>
    /// Finds a way over free cells. <paramref name="breakPoints"/> gets its start, its turns and its end. With
    /// <paramref name="nearGrid"/> above 0 the way may end that near the end point. Answers 0 for a way that ends on the end point,
    /// 2 for one that ends near it, 1 when there is none and 4 when the start is near enough.
    /// </summary>
    public uint CreatePath(Vector2 startPos, Vector2 endPos, FindPathType findType, uint nearGrid, List<Vector2> breakPoints)
    {
        if (!checkPosition(startPos) || !checkPosition(endPos) || IsBlock((uint)endPos.X, (uint)endPos.Y, false))
            return NoWay;

        breakPoints.Clear();
        var goal = new PathGoal(endPos, nearGrid);
        if (goal.IsNear(startPos))
            return AlreadyThere;
        if (findType != FindPathType.ForceAstar)
        {
            uint result = WalkStraight(startPos, goal, breakPoints);
            if (result != NoWay || findType == FindPathType.ForceBresenham)
                return result;
        }
        if (!_paths!.Find(Free, startPos, goal, breakPoints))
            return NoWay;
        return breakPoints[^1] == endPos ? Found : FoundNearby;
    }

    private uint WalkStraight(Vector2 start, PathGoal goal, List<Vector2> breakPoints)
    {
        var line = new GridLine(start, goal.End);
        while (line.MoveNext())
        {
            if (IsBlock((uint)line.X, (uint)line.Y, false))
                return NoWay;
            if (goal.IsNear(new Vector2(line.X, line.Y)))
                break;
        }

        var cell = new Vector2(line.X, line.Y);
        bool isEnd = Vector2.DistanceSquared(cell, goal.End) < 1e-10f;
        breakPoints.Add(start);
        breakPoints.Add(isEnd ? goal.End : cell + new Vector2(0.5f));
        return isEnd ? Found : FoundNearby;
    }
}
