using System.Numerics;

namespace Engine;

/// <summary>The space that a camera sees.</summary>
internal readonly struct Frustum(in Matrix4x4 m)
{
    private readonly Vector4 _left = Side(m.M14 + m.M11, m.M24 + m.M21, m.M34 + m.M31, m.M44 + m.M41);
    private readonly Vector4 _right = Side(m.M14 - m.M11, m.M24 - m.M21, m.M34 - m.M31, m.M44 - m.M41);
    private readonly Vector4 _bottom = Side(m.M14 + m.M12, m.M24 + m.M22, m.M34 + m.M32, m.M44 + m.M42);
    private readonly Vector4 _top = Side(m.M14 - m.M12, m.M24 - m.M22, m.M34 - m.M32, m.M44 - m.M42);
    private readonly Vector4 _near = Side(m.M14 + m.M13, m.M24 + m.M23, m.M34 + m.M33, m.M44 + m.M43);
    private readonly Vector4 _far = Side(m.M14 - m.M13, m.M24 - m.M23, m.M34 - m.M33, m.M44 - m.M43);

    public bool Sees(in Bounds bounds)
    {
        Vector3 half = bounds.Size / 2;
        return Inside(_left, bounds.Center, half) && Inside(_right, bounds.Center, half)
            && Inside(_bottom, bounds.Center, half) && Inside(_top, bounds.Center, half)
            && Inside(_near, bounds.Center, half) && Inside(_far, bounds.Center, half);
    }

    private static Vector4 Side(float x, float y, float z, float w) => new(x, y, z, w);

    private static bool Inside(Vector4 side, Vector3 center, Vector3 half)
    {
        Vector3 normal = new(side.X, side.Y, side.Z);
        return Vector3.Dot(normal, center) + Vector3.Dot(Vector3.Abs(normal), half) + side.W >= 0;
    }
}
