/*
 * Adds rotations, vector turning and eased motion to the System.Numerics types as extension
 * members, with a few float helpers beside them. Rotations are built from angles, an axis or
 * directions, and ToEuler turns them back into angles. The vector versions of Slerp and
 * RotateTowards work out an angle, share RotateBy for the turn and treat the length apart. Nothing
 * is stored here: the velocity of SmoothDamp belongs to the caller, who passes the same variable
 * each time. Many branches keep zero, parallel and opposite vectors away from a division by zero.
 */
using System.Numerics;

namespace Engine;

/// <summary>What System.Numerics lacks. Angles are degrees; rotation = qY · qX · qZ, so a yaw of +90 turns +Z onto +X.</summary>
public static class Maths
{
    public const float DegreesPerRadian = 57.29578f;
    public const float RadiansPerDegree = 0.01745329f;
    /// <summary>
    /// Serves as the shortest usable length and as a margin on cosines, where 1 - 0.00001 stands
    /// for an angle of about a quarter of a degree.
    /// </summary>
    private const float Epsilon = 0.00001f;

    /// <summary>
    /// Taken by reference, because the setters replace the caller's own variable.
    /// </summary>
    extension(ref Quaternion q)
    {
        /// <summary>In [0, 360).</summary>
        public Vector3 eulerAngles
        {
            get => ToEuler(q);
            set => q = Quaternion.Euler(value);
        }

        public void SetFromToRotation(Vector3 from, Vector3 to) => q = Quaternion.FromToRotation(from, to);

        public void SetLookRotation(Vector3 view) => q = Quaternion.LookRotation(view, Vector3.UnitY);

        public void SetLookRotation(Vector3 view, Vector3 up) => q = Quaternion.LookRotation(view, up);
    }

    extension(Quaternion q)
    {
        /// <summary>Whether both are nearly the same rotation.</summary>
        public bool IsCloseTo(Quaternion other) => Quaternion.Dot(q, other) > 0.999999f;

        public static Quaternion Euler(float x, float y, float z)
        {
            (float sinX, float cosX) = MathF.SinCos(x * RadiansPerDegree / 2);
            (float sinY, float cosY) = MathF.SinCos(y * RadiansPerDegree / 2);
            (float sinZ, float cosZ) = MathF.SinCos(z * RadiansPerDegree / 2);
            // The right-hand factor acts first: a vector is turned about Z, then X, then Y.
            // ToEuler relies on this order.
            return new Quaternion(0, sinY, 0, cosY) * new Quaternion(sinX, 0, 0, cosX) * new Quaternion(0, 0, sinZ, cosZ);
        }

        public static Quaternion Euler(Vector3 degrees) => Quaternion.Euler(degrees.X, degrees.Y, degrees.Z);

        // The axis may have any length; a zero one can't be normalised and gives no turn.
        public static Quaternion AngleAxis(float degrees, Vector3 axis) =>
            axis == Vector3.Zero
                ? Quaternion.Identity
                : Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), degrees * RadiansPerDegree);

        /// <summary>Turns +Z to <paramref name="forward"/> with +Y as near to <paramref name="up"/> as that allows.</summary>
        public static Quaternion LookRotation(Vector3 forward, Vector3 up)
        {
            if (forward.LengthSquared() < 1e-12f)
                return Quaternion.Identity;
            Vector3 z = Vector3.Normalize(forward);
            Vector3 x = Vector3.Cross(up, z);
            // With up along forward, or zero, there is no sideways direction to build on, so the
            // shortest turn from +Z has to do.
            if (x.LengthSquared() < 1e-12f)
                return Quaternion.FromToRotation(Vector3.UnitZ, z);
            x = Vector3.Normalize(x);
            Vector3 y = Vector3.Cross(z, x);
            // System.Numerics multiplies row vectors, so the rows are where +X, +Y and +Z end up.
            return Quaternion.CreateFromRotationMatrix(new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1));
        }

        public static Quaternion LookRotation(Vector3 forward) => Quaternion.LookRotation(forward, Vector3.UnitY);

        public static Quaternion FromToRotation(Vector3 from, Vector3 to)
        {
            if (from == Vector3.Zero || to == Vector3.Zero)
                return Quaternion.Identity;
            (from, to) = (Vector3.Normalize(from), Vector3.Normalize(to));
            float cosine = Vector3.Dot(from, to);
            // For opposite vectors the cross product and 1 + cosine both vanish. A W of 0 makes a
            // half turn about any axis at right angles.
            if (cosine < -1 + Epsilon)
                return new Quaternion(OrthoNormalVector(from), 0);
            // Normalising this sum halves the angle without trigonometry: from +X to +Y it is (0,
            // 0, 1, 1), which becomes 90 degrees about Z.
            return Quaternion.Normalize(new Quaternion(Vector3.Cross(from, to), 1 + cosine));
        }

        // From 0 to 180. Abs is there because q and -q are the same rotation, Min because rounding
        // may lift the dot product above 1, where Acos gives NaN.
        public static float Angle(Quaternion a, Quaternion b) =>
            2 * MathF.Acos(Math.Min(Math.Abs(Quaternion.Dot(a, b)), 1)) * DegreesPerRadian;

        /// <summary><see cref="Quaternion.Slerp"/> with the factor held between 0 and 1; the framework's own overshoots.</summary>
        public static Quaternion SlerpClamped(Quaternion a, Quaternion b, float t) => Quaternion.Slerp(a, b, Math.Clamp(t, 0, 1));

        public static Quaternion RotateTowards(Quaternion from, Quaternion to, float maxDegrees)
        {
            float angle = Quaternion.Angle(from, to);
            // With 40 degrees to go and 10 allowed, the factor is 0.25. Equal rotations are caught
            // first, as 0 / 0 would be NaN.
            return angle == 0 ? to : Quaternion.Slerp(from, to, Math.Min(1, maxDegrees / angle));
        }
    }

    extension(Vector3 v)
    {
        public bool IsCloseTo(Vector3 other) => Vector3.DistanceSquared(v, other) < 1e-10f;

        /// <summary>A zero vector stays one.</summary>
        public Vector3 normalized => v.Length() is > Epsilon and var length ? v / length : Vector3.Zero;

        // From 0 to 180, without a sign. A zero vector gives 90, since its dot product is 0.
        public static float Angle(Vector3 a, Vector3 b) =>
            MathF.Acos(Math.Clamp(Vector3.Dot(a.normalized, b.normalized), -1, 1)) * DegreesPerRadian;

        /// <summary><see cref="Vector3.Lerp(Vector3, Vector3, float)"/> with the factor held between 0 and 1.</summary>
        public static Vector3 LerpClamped(Vector3 a, Vector3 b, float t) => Vector3.Lerp(a, b, Math.Clamp(t, 0, 1));

        /// <summary>Blends direction and length apart.</summary>
        public static Vector3 Slerp(Vector3 a, Vector3 b, float t)
        {
            if (t <= 0)
                return a;
            if (t >= 1)
                return b;
            (float lengthA, float lengthB) = (a.Length(), b.Length());
            if (lengthA < Epsilon || lengthB < Epsilon)
                return Vector3.Lerp(a, b, t);
            float cosine = Vector3.Dot(a, b) / (lengthA * lengthB);
            // Nearly parallel vectors have a cross product too short to give an axis, and a
            // straight blend hardly differs from a turn.
            if (cosine > 1 - Epsilon)
                return Vector3.Lerp(a, b, t);
            float angle = cosine < -1 + Epsilon ? MathF.PI : MathF.Acos(cosine);
            // Halfway from (2, 0, 0) to (0, 4, 0) this turns by 45 degrees and takes the length 3,
            // giving about (2.12, 2.12, 0).
            return RotateBy(a / lengthA, b, cosine, angle * t) * float.Lerp(lengthA, lengthB, t);
        }

        public static Vector3 MoveTowards(Vector3 a, Vector3 b, float maxDistance)
        {
            float distance = Vector3.Distance(a, b);
            return distance > maxDistance && distance != 0 ? a + ((b - a) * (maxDistance / distance)) : b;
        }

        /// <summary>Turns by at most the given degrees and changes the length by at most the given amount.</summary>
        public static Vector3 RotateTowards(Vector3 a, Vector3 b, float maxDegrees, float maxLength)
        {
            (float lengthA, float lengthB) = (a.Length(), b.Length());
            if (lengthA < Epsilon || lengthB < Epsilon)
                return Vector3.MoveTowards(a, b, maxLength);
            float cosine = Vector3.Dot(a, b) / (lengthA * lengthB);
            if (cosine > 1 - Epsilon)
                return Vector3.MoveTowards(a, b, maxLength);
            // The smaller of the allowed and the remaining angle, so the turn ends at b and
            // doesn't pass it.
            float angle = Math.Min(maxDegrees * RadiansPerDegree, cosine < -1 + Epsilon ? MathF.PI : MathF.Acos(cosine));
            return RotateBy(a / lengthA, b, cosine, angle) * MoveTowards(lengthA, lengthB, maxLength);
        }

        // The target needn't be a unit vector, as its squared length is divided out. One too short
        // counts as no direction, and ProjectOnPlane then returns its input unchanged.
        public static Vector3 Project(Vector3 a, Vector3 onto) =>
            onto.LengthSquared() < Epsilon ? Vector3.Zero : onto * (Vector3.Dot(a, onto) / onto.LengthSquared());

        public static Vector3 ProjectOnPlane(Vector3 a, Vector3 normal) => a - Vector3.Project(a, normal);

        // Comparing squares saves a root. An infinite max leaves the vector as it is, which
        // SmoothDamp needs for its default speed.
        public static Vector3 ClampMagnitude(Vector3 a, float max) => a.LengthSquared() > max * max ? a.normalized * max : a;
    }

    extension(Vector2 v)
    {
        public bool IsCloseTo(Vector2 other) => Vector2.DistanceSquared(v, other) < 1e-10f;

        public static float Angle(Vector2 a, Vector2 b) => Vector3.Angle(new Vector3(a, 0), new Vector3(b, 0));

        public static Vector2 MoveTowards(Vector2 a, Vector2 b, float maxDistance)
        {
            float distance = Vector2.Distance(a, b);
            return distance > maxDistance && distance != 0 ? a + ((b - a) * (maxDistance / distance)) : b;
        }
    }

    /// <summary><see cref="float.Lerp"/> with the factor held between 0 and 1.</summary>
    public static float LerpClamped(float from, float to, float t) => float.Lerp(from, to, Math.Clamp(t, 0, 1));

    public static float MoveTowards(float from, float to, float maxStep) =>
        Math.Abs(to - from) <= maxStep ? to : from + (Math.Sign(to - from) * maxStep);

    /// <summary>From 0 to 1 with a soft start and end.</summary>
    public static float SmoothStep(float from, float to, float t)
    {
        t = Math.Clamp(t, 0, 1);
        // A quarter of the way in, the factor is 0.0625 * 2.5 = 0.156; at one half it is 0.5.
        return from + ((to - from) * t * t * (3 - (2 * t)));
    }

    /// <summary>Draws near to the target like a damped spring and never beyond it. The velocity is kept between the calls.</summary>
    public static Vector3 SmoothDamp(
        Vector3 current, Vector3 target, ref Vector3 velocity, float smoothTime, float deltaTime, float maxSpeed = float.PositiveInfinity)
    {
        if (deltaTime <= 0)
            return current;
        smoothTime = Math.Max(smoothTime, Epsilon);
        float w = 2 / smoothTime;
        float k = w * deltaTime;
        // Approximates exp(-k) by a fraction that stays between 0 and 1 however long the frame is.
        // For k = 0.2 it gives 0.819, as exp does.
        float e = 1 / (1 + k + (0.48f * k * k) + (0.235f * k * k * k));
        // Limiting the distance that the spring feels is what limits the speed.
        Vector3 change = Vector3.ClampMagnitude(current - target, maxSpeed * smoothTime);
        Vector3 temp = (velocity + (change * w)) * deltaTime;
        Vector3 result = current - change + ((change + temp) * e);
        velocity = (velocity - (temp * w)) * e;
        // A positive product means that the step went past the target; then it lands there and the
        // velocity is cleared, or the next call would swing on.
        if (Vector3.Dot(target - current, result - target) <= 0)
            return result;
        velocity = Vector3.Zero;
        return target;
    }

    public static float SmoothDamp(
        float current, float target, ref float velocity, float smoothTime, float deltaTime, float maxSpeed = float.PositiveInfinity)
    {
        // Runs along X of the vector version, so both move alike; the velocity has to be copied
        // back afterwards.
        var kept = new Vector3(velocity, 0, 0);
        float result = SmoothDamp(new Vector3(current, 0, 0), new Vector3(target, 0, 0), ref kept, smoothTime, deltaTime, maxSpeed).X;
        velocity = kept.X;
        return result;
    }

    internal static Vector3 ToEuler(Quaternion q)
    {
        float sinX = 2 * ((q.W * q.X) - (q.Y * q.Z));
        // Looking straight up or down, yaw and roll turn about the same line. All of it is given
        // to yaw, and roll is 0. This also keeps a sine rounded above 1 from Asin.
        if (Math.Abs(sinX) > 0.999999f)
            return new Vector3(sinX > 0 ? 90 : 270, Positive(2 * MathF.Atan2(q.Y, q.W)), 0);
        // Asin yields only -90 to 90, so angles may read back differently from how they were set:
        // (100, 0, 0) returns as (80, 180, 180), the same rotation.
        return new Vector3(
            Positive(MathF.Asin(sinX)),
            Positive(MathF.Atan2(2 * ((q.X * q.Z) + (q.W * q.Y)), 1 - (2 * ((q.X * q.X) + (q.Y * q.Y))))),
            Positive(MathF.Atan2(2 * ((q.X * q.Y) + (q.W * q.Z)), 1 - (2 * ((q.X * q.X) + (q.Z * q.Z))))));
    }

    internal static Vector3 DivideOrZero(Vector3 a, Vector3 b) =>
        new(b.X == 0 ? 0 : a.X / b.X, b.Y == 0 ? 0 : a.Y / b.Y, b.Z == 0 ? 0 : a.Z / b.Z);

    /// <summary>Some direction at right angles to a unit vector.</summary>
    private static Vector3 OrthoNormalVector(Vector3 n) =>
        Vector3.Normalize(Math.Abs(n.Z) > 0.70710678f ? new Vector3(0, -n.Z, n.Y) : new Vector3(-n.Y, n.X, 0));

    /// <summary>Turns a unit vector towards another vector.</summary>
    private static Vector3 RotateBy(Vector3 direction, Vector3 towards, float cosine, float radians)
    {
        // Callers must have dealt with nearly parallel vectors, whose cross product can't be
        // normalised. Opposite ones may turn about any perpendicular axis.
        Vector3 axis = cosine < -1 + Epsilon ? OrthoNormalVector(direction) : Vector3.Normalize(Vector3.Cross(direction, towards));
        return Vector3.Transform(direction, Quaternion.CreateFromAxisAngle(axis, radians));
    }

    /// <summary>Degrees in [0, 360); what lies a hair below 0 is 0.</summary>
    private static float Positive(float radians)
    {
        float degrees = radians * DegreesPerRadian % 360;
        // The remainder keeps its sign, so -30 becomes 330, while rounding noise such as -0.0001
        // becomes 0 and not 359.9999.
        if (degrees < 0)
            degrees = degrees > -0.001f ? 0 : degrees + 360;
        return degrees;
    }
}
