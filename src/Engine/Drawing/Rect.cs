/*
 * Keeps a corner and a size, from which each read derives the edges and centre.
 */
using System.Numerics;

namespace Engine;

public record struct Rect(float X, float Y, float Width, float Height)
{
    public readonly float Right => X + Width;

    public readonly float Top => Y + Height;

    public readonly Vector2 Center => new(X + (Width / 2), Y + (Height / 2));

    /// <summary>
    /// Right and top edges lie outside, so zero width or height contains nothing.
    /// </summary>
    public readonly bool Contains(Vector2 p) => p.X >= X && p.X < Right && p.Y >= Y && p.Y < Top;
}
