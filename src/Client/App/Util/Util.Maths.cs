using System.Numerics;
using Engine;
using Sarvil;

// Near-equality, places that hide, segments and bits.
[CustomLuaClass]
public static partial class Util
{
    /// <summary>What every near-equality test of the host allows. Scripts may change it.</summary>
    public static float Epsilon { get; set; } = 0.0001f;

    /// <summary>Objects are hidden by moving them here; that costs less than switching them off.</summary>
    private static readonly Vector3 s_invalidPos = new(-10000, -10000, 0);
    private static readonly Vector2 s_rectInvalidPos = Transform.ParkedPosition;

    public static bool IsZero(float value) => MathF.Abs(value) <= Epsilon;

    public static bool IsZero(this Vector3 v) => IsZero(v.X) && IsZero(v.Y) && IsZero(v.Z);

    public static bool AlmostEquals(float a, float b) => MathF.Abs(a - b) <= Epsilon;

    public static bool AlmostEquals(this Vector2 a, Vector2 b) => AlmostEquals(a.X, b.X) && AlmostEquals(a.Y, b.Y);

    public static bool AlmostEquals(this Vector3 a, Vector3 b) =>
        AlmostEquals(a.X, b.X) && AlmostEquals(a.Y, b.Y) && AlmostEquals(a.Z, b.Z);

    public static bool AlmostEquals(this Vector4 a, Vector4 b) =>
        AlmostEquals(a.X, b.X) && AlmostEquals(a.Y, b.Y) && AlmostEquals(a.Z, b.Z) && AlmostEquals(a.W, b.W);

    public static bool AlmostLarge(float a, float b) => AlmostEquals(a, b);

    /// <summary>Hides an object; a UI rectangle by its anchored position.</summary>
    public static void SetInvalidPos(this Transform trans)
    {
        if (trans.IsRect)
            trans.AnchoredPosition = s_rectInvalidPos;
        else
            trans.Position = s_invalidPos;
    }

    public static void SetInvalidLocalPos(this Transform trans) => trans.LocalPosition = s_invalidPos;

    public static bool IsValidPos(this Transform trans) => trans.IsRect
        ? !AlmostEquals(trans.AnchoredPosition, s_rectInvalidPos)
        : !AlmostEquals(trans.Position, s_invalidPos);

    public static bool IsValidLocalPos(this Transform trans) => !AlmostEquals(trans.LocalPosition, s_invalidPos);

    /// <summary>Whether two segments meet; touching counts.</summary>
    public static bool LineIntersect(Vector2 start1, Vector2 end1, Vector2 start2, Vector2 end2)
    {
        bool apart = MathF.Max(start1.X, end1.X) < MathF.Min(start2.X, end2.X)
            || MathF.Max(start1.Y, end1.Y) < MathF.Min(start2.Y, end2.Y)
            || MathF.Max(start2.X, end2.X) < MathF.Min(start1.X, end1.X)
            || MathF.Max(start2.Y, end2.Y) < MathF.Min(start1.Y, end1.Y);
        return !apart
            && Cross(start2, end1, start1) * Cross(end1, end2, start1) >= 0
            && Cross(start1, end2, start2) * Cross(end2, end1, start2) >= 0;
    }

    public static bool LineIntersect(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4) =>
        LineIntersect(new Vector2(x1, y1), new Vector2(x2, y2), new Vector2(x3, y3), new Vector2(x4, y4));

    /// <summary>Whether a point of the world lies inside the camera's view.</summary>
    public static bool IsAPointInACamera(Camera cam, Vector3 wordPos)
    {
        Vector3 p = cam.WorldToViewport(wordPos);
        return p.X is >= 0 and < 1 && p.Y is >= 0 and < 1 && p.Z >= cam.Near && p.Z <= cam.Far;
    }

    /// <summary>Turns a vector clockwise by an angle in degrees.</summary>
    public static Vector2 RotationMatrix(Vector2 v, float angle)
    {
        (double sin, double cos) = Math.SinCos(angle * Math.PI / 180);
        return new Vector2((float)((cos * v.X) + (sin * v.Y)), (float)((cos * v.Y) - (sin * v.X)));
    }

    /// <summary>Without the upper end.</summary>
    public static int Random(int min, int max) => Runtime.Current.Random.Range(min, max);

    /// <summary>With both ends.</summary>
    public static float Random(float min, float max) => Runtime.Current.Random.Range(min, max);

    /// <summary>To the left by a positive number of bits, to the right by a negative one.</summary>
    public static uint BitShift(uint info, int bitNum) => bitNum >= 0 ? info << bitNum : info >> -bitNum;

    public static uint BitAnd(uint info, uint mask) => info & mask;

    public static bool IsBid(uint num, int bitNum) => (num & BitShift(1, bitNum)) != 0;

    /// <summary>A flag of the Tealor membership: 0 member, 1 yearly member, 2 super member.</summary>
    public static bool IsTealor(uint info, int pos) => IsBid(info >> 16, pos);

    public static uint GetTealorLv(uint info) => info & 0xF;

    public static uint SetTealor(int tealor, int yearTealor, int superTealor, uint level) =>
        (tealor == 1 ? 1u << 16 : 0) | (yearTealor == 1 ? 1u << 17 : 0) | (superTealor == 1 ? 1u << 18 : 0) | level;

    public static int SetIntBit(int value, int pos, bool on)
    {
        if (pos > 31)
            return value;
        int bit = 1 << pos;
        return on ? value | bit : value & ~bit;
    }

    private static double Cross(Vector2 a, Vector2 b, Vector2 c) => ((a.X - c.X) * (b.Y - c.Y)) - ((b.X - c.X) * (a.Y - c.Y));
}
