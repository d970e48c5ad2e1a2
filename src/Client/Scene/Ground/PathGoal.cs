using System.Numerics;

namespace Corelay.Scene;

/// <summary>Where a path leads: a cell, or a few cells around it.</summary>
/// <param name="Reach">
/// 0 for the end cell itself; otherwise the greatest sum of both distances squared, so that 1 takes in the four straight
/// neighbours and 2 all eight.
/// </param>
internal readonly record struct PathGoal(Vector2 End, uint Reach)
{
    public bool IsNear(Vector2 point)
    {
        if (Reach == 0)
            return (int)point.X == (int)End.X && (int)point.Y == (int)End.Y;
        ulong dx = (ulong)MathF.Abs(point.X - End.X), dy = (ulong)MathF.Abs(point.Y - End.Y);
        return dx <= Reach && dy <= Reach && (dx * dx) + (dy * dy) <= Reach;
    }
}
