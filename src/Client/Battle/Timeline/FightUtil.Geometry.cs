using System.Numerics;
using Engine;

namespace Corelay.Battle;

// Shapes and lines on the ground. Heights don't count.
public static partial class FightUtil
{
    /// <summary>Answers whether the straight way is free. If not, it moves the end back to the middle of the last free cell.</summary>
    public static bool FixLineMovePoint(Vector3 start, ref Vector3 end)
    {
        if (TerrainUtil.Ground is not { } ground)
            return true;
        var line = new GridLine(Planar(start), Planar(end));
        for ((int x, int z) = (line.X, line.Y); line.MoveNext(); (x, z) = (line.X, line.Y))
        {
            if (!ground.IsBlock((uint)line.X, (uint)line.Y, false))
                continue;
            end = new Vector3(x + 0.5f, end.Y, z + 0.5f);
            return false;
        }

        // The first row and column of cells also take in what lies just outside the grid, where nobody can walk.
        if (end.X >= 0 && end.Z >= 0)
            return true;
        end = new Vector3(line.X + 0.5f, end.Y, line.Y + 0.5f);
        return false;
    }

    public static bool CheckInRange(CustomActor sponsor, CustomActor target, float dist) =>
        CheckInRange(sponsor, target.GetPositon(), dist);

    public static bool CheckInRange(CustomActor sponsor, Vector3 position, float dist) =>
        TestCircular(sponsor.GetPositon(), position, dist * dist);

    public static Vector3 GetTargetCenter(CustomActor sponsor, CustomActor? target, SkillTimePoint timePoint) =>
        new(timePoint.RangeValue1, sponsor.GetPositon().Y, timePoint.RangeValue2);

    public static bool TestCircular(Vector3 center, Vector3 point, float sqrLength) => Planar(point - center).LengthSquared() <= sqrLength;

    /// <param name="cosTheta">The cosine of half the opening.</param>
    public static bool TestSector(Vector3 dir, Vector3 center, Vector3 point, float radius, double cosTheta)
    {
        Vector2 way = Planar(point - center);
        float distance = way.Length();
        return distance <= radius && distance * cosTheta <= Vector2.Dot(way, Planar(dir));
    }

    public static bool TestTriangle(Vector3 a, Vector3 b, Vector3 c, Vector3 p)
    {
        Vector2 ab = Planar(b - a), ac = Planar(c - a), ap = Planar(p - a);
        float area = Vector2.Cross(ab, ac), u = Vector2.Cross(ap, ac) / area, v = Vector2.Cross(ab, ap) / area;
        return u >= 0 && v >= 0 && u + v <= 1;
    }

    /// <summary>The corners go around the rectangle.</summary>
    public static bool TestRectangle(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 p)
    {
        bool IsAhead(Vector3 from, Vector3 to) => Vector2.Dot(Planar(to - from), Planar(p - from)) >= 0;
        return IsAhead(a, b) && IsAhead(b, c) && IsAhead(c, d) && IsAhead(d, a);
    }

    /// <summary>So far to the actor's right and ahead of it.</summary>
    internal static Vector3 PlanarOffset(CustomActor actor, float sideways, float forward) =>
        Util.IsZero(sideways) && Util.IsZero(forward)
            ? Vector3.Zero
            : Vector3.Transform(new Vector3(sideways, 0, forward), actor.TF?.Rotation ?? Quaternion.Identity);

    /// <summary>To the right, about the vertical.</summary>
    internal static Vector3 Turned(Vector3 dir, float degrees) => Vector3.Transform(dir, Quaternion.Euler(0, degrees, 0));

    /// <summary>A rectangle that lies along an axis. The extent's X is half its length, Z half its width.</summary>
    public readonly struct LogicOrientedBox(Vector3 center, Vector3 extent, Vector3 axis)
    {
        private readonly Vector3 _along = axis.normalized;

        private Vector3 Across => Util.IsZero(_along.X) ? new Vector3(_along.Z, 0, -_along.X) : new Vector3(-_along.Z, 0, _along.X);

        public bool InContainer(Vector3 point)
        {
            Vector2 way = Planar(point - center);
            return Math.Abs(Vector2.Dot(way, Planar(_along))) <= extent.X && Math.Abs(Vector2.Dot(way, Planar(Across))) <= extent.Z;
        }

        public Vector3[] GetVertices()
        {
            Vector3 along = _along * extent.X, across = Across * extent.Z;
            return [center - along - across, center + along - across, center - along + across, center + along + across];
        }
    }

    /// <summary>Where a group looks. Size: half the width, or the radius. Spread: half the length, or the opening in degrees.</summary>
    private readonly struct TargetShape(byte rangeType, Vector3 center, Vector3 dir, float size, float spread)
    {
        private readonly LogicOrientedBox _box = new(center, new Vector3(spread, 0, size), dir);
        private readonly double _cosTheta = MathF.Cos(spread * Maths.RadiansPerDegree * 0.5f);

        public bool Contains(Vector3 point) => rangeType switch
        {
            SkillRangeType.RECTANGLE => _box.InContainer(point),
            SkillRangeType.CIRCULAR => TestCircular(center, point, size * size),
            SkillRangeType.SECTOR => TestSector(dir, center, point, size, _cosTheta),
            _ => false,
        };
    }
}
