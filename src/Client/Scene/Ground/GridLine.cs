/*
 * Walks the line by Bresenham's whole-number method: the constructor picks the longer axis, which
 * steps on each move, and MoveNext also steps the shorter one when the error is positive.
 */
using System.Numerics;

namespace Corelay.Scene;

/// <summary>The cells on the straight line between two points, without the first one.</summary>
internal struct GridLine
{
    private readonly long _major;
    private readonly long _minor;
    private readonly (int X, int Y) _majorStep;
    private readonly (int X, int Y) _minorStep;
    private long _error;
    private long _left;

    public GridLine(Vector2 start, Vector2 end)
    {
        (X, Y) = ((int)start.X, (int)start.Y);
        long dx = (long)(int)end.X - X, dy = (long)(int)end.Y - Y;
        (int X, int Y) stepX = (Math.Sign(dx), 0), stepY = (0, Math.Sign(dy));
        (_major, _minor, _majorStep, _minorStep) = Math.Abs(dy) > Math.Abs(dx)
            ? (Math.Abs(dy), Math.Abs(dx), stepY, stepX)
            : (Math.Abs(dx), Math.Abs(dy), stepX, stepY);
        _error = (2 * _minor) - _major;
        // Equal start and end cells give 0, so the first MoveNext returns false.
        _left = _major;
    }

    public int X { get; private set; }

    public int Y { get; private set; }

    public bool MoveNext()
    {
        if (_left-- <= 0)
            return false;
        // From (0, 0) to (3, 1) the error starts at -1, is 1 before the second move, and yields
        // (1, 0), (2, 1), (3, 1).
        for (; _error > 0; _error -= 2 * _major)
            (X, Y) = (X + _minorStep.X, Y + _minorStep.Y);
        (X, Y) = (X + _majorStep.X, Y + _majorStep.Y);
        _error += 2 * _minor;
        return true;
    }
}
