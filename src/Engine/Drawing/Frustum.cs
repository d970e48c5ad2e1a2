using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>The space that a camera sees.</summary>
internal readonly struct Frustum(in Matrix4x4 m)
{
    /// <summary>
    /// Left, bottom, near; and right, top, far. Each row holds one coefficient of three planes, so all are tested at once.
    /// </summary>
    private readonly Matrix4x4 _lower = Planes(m, 1);
    private readonly Matrix4x4 _upper = Planes(m, -1);

    public bool Sees(in Bounds bounds) => Inside(_lower, bounds) && Inside(_upper, bounds);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Sees(Vector3 point) =>
        Vector4.GreaterThanOrEqualAll(Vector4.MinNative(Vector4.Transform(point, _lower), Vector4.Transform(point, _upper)), Vector4.Zero);

    private static Matrix4x4 Planes(in Matrix4x4 m, float side)
    {
        return Matrix4x4.Create(Row(m.X), Row(m.Y), Row(m.Z), Row(m.W));

        Vector4 Row(Vector4 row) => (new Vector4(row.W) + (row * side)) with { W = 0 };
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static bool Inside(in Matrix4x4 planes, in Bounds bounds)
    {
        (Vector4 x, Vector4 y, Vector4 z) = (planes.X, planes.Y, planes.Z);
        Vector4 center = (x * bounds.Center.X) + (y * bounds.Center.Y) + (z * bounds.Center.Z) + planes.W;
        Vector4 reach = (Vector4.Abs(x) * bounds.Size.X) + (Vector4.Abs(y) * bounds.Size.Y) + (Vector4.Abs(z) * bounds.Size.Z);
        return Vector4.GreaterThanOrEqualAll(center + (reach * 0.5f), Vector4.Zero);
    }
}
