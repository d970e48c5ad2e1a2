using System.Numerics;
using Corelay.Formats;

namespace Corelay.Scene;

// How high the ground is. Every moving actor asks in every frame.
public sealed partial class MateScene
{
    private const float AboveAllGround = 1000;

    /// <summary>Taken off every height that comes from the ground's triangles.</summary>
    public static float HightDiff { get; set; }

    /// <summary>
    /// The height of the ground under a point, or that of the ground around it. Where there is none, the default height;
    /// if that is NaN, the height that the cell has been given.
    /// </summary>
    public float GetPositionHeight(float x, float z, float defaultHeight)
    {
        if (TryGetHeight(x, z, out float height))
            return height;

        int cellX = (int)MathF.Floor(x), cellZ = (int)MathF.Floor(z), found = 0;
        float sum = 0;
        foreach ((int dx, int dy) in s_neighbours)
        {
            if (TryGetHeight(cellX + dx, cellZ + dy, out height))
            {
                sum += height;
                found++;
            }
        }
        if (found > 0)
            return sum / found;
        return float.IsNaN(defaultHeight) ? GetDefaultHeight(cellX, cellZ) : defaultHeight;
    }

    public bool GetTerrainHeight(float x, float y, out float height)
    {
        height = GetPositionHeight(x, y, float.NaN);
        return true;
    }

    /// <summary>The height that a cell has been given; 0 outside the grid.</summary>
    public float GetDefaultHeight(int x, int y) => IndexOK(x, y) ? _grid!.Heights[x + (y * _grid.Width)] : 0;

    /// <summary>The point of a segment that lies nearest, and how far along the segment it is, from 0 to 1.</summary>
    public static Vector2 GetNearPoint(Vector2 point, Vector2 sp0, Vector2 sp1, out float sqrDistance, out float segmentParameter)
    {
        Vector2 along = sp1 - sp0;
        float length = along.LengthSquared();
        segmentParameter = length > 0 ? Math.Clamp(Vector2.Dot(point - sp0, along) / length, 0, 1) : 1;
        Vector2 near = segmentParameter == 1 ? sp1 : sp0 + (along * segmentParameter);
        sqrDistance = Vector2.DistanceSquared(point, near);
        return near;
    }

    private bool TryGetHeight(float x, float z, out float height)
    {
        height = 0;
        if (!IndexOK(x, z))
            return false;
        NavRect range = _grid!.Rects[(int)x + ((int)z * _grid.Width)];
        if (range.EndOffset < 0 || range.StartOffset == range.EndOffset)
            return false;

        ReadOnlySpan<ushort> triangles = _grid.TriangleNumbers.AsSpan(range.StartOffset..range.EndOffset);
        height = (HighestUnder(triangles, x, z) ?? OnNearestEdge(triangles, new Vector2(x, z))) - HightDiff;
        return true;
    }

    private float? HighestUnder(ReadOnlySpan<ushort> triangles, float x, float z)
    {
        float nearest = float.PositiveInfinity;
        foreach (ushort number in triangles)
        {
            if (_grid!.Triangles[number].IntersectTriangle(new Vector3(x, AboveAllGround, z), -Vector3.UnitY, out float t))
                nearest = MathF.Min(nearest, t);
        }
        return float.IsInfinity(nearest) ? null : AboveAllGround - nearest;
    }

    private float OnNearestEdge(ReadOnlySpan<ushort> triangles, Vector2 point)
    {
        float nearest = float.PositiveInfinity, height = 0;
        foreach (ushort number in triangles)
        {
            NavTriangle triangle = _grid!.Triangles[number];
            Try(triangle.v0, triangle.v1);
            Try(triangle.v1, triangle.v2);
            Try(triangle.v0, triangle.v2);
        }
        return height;

        void Try(Vector3 start, Vector3 end)
        {
            GetNearPoint(point, Planar(start), Planar(end), out float distance, out float along);
            if (distance < nearest)
                (nearest, height) = (distance, start.Y + (along * (end.Y - start.Y)));
        }
    }
}
