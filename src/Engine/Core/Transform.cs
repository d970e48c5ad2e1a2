using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Place, rotation and scale of a scene object, and its position in the tree.</summary>
/// <remarks>
/// World matrices are made when somebody reads them. A change marks the tree below as stale; below a stale
/// transform everything is stale already, so that many changes in one frame cost one walk.
/// </remarks>
public sealed partial class Transform : Component
{
    private static readonly Matrix4x4 s_identity = Matrix4x4.Identity;
    private Placement _local = new() { Rotation = Quaternion.Identity, Scale = Vector3.One };
    private Matrix4x4 _localToWorld = Matrix4x4.Identity;
    private bool _isStale = true;

    private ref Vector3 localPosition => ref _local.Position;

    private ref Quaternion localRotation => ref _local.Rotation;

    private ref Vector3 localScale => ref _local.Scale;

    public Vector3 Position
    {
        get => World.Translation;
        set => LocalPosition = Parent is null ? value : Parent.InverseTransformPoint(value);
    }

    public Vector3 LocalPosition
    {
        get
        {
            if (_isStale)
                PlaceRect();
            return localPosition;
        }

        set
        {
            if (IsDestroyed)
                return;
            localPosition = value;
            KeepRectAtPosition();
            MarkStale();
        }
    }

    public Quaternion Rotation
    {
        get
        {
            Quaternion rotation = localRotation;
            for (Transform? node = Parent; node is not null; node = node.Parent)
                rotation = node.localRotation * rotation;
            return rotation;
        }

        set => LocalRotation = Parent is null || IsNone(value) ? value : Quaternion.Conjugate(Parent.Rotation) * value;
    }

    /// <summary>A zero quaternion means no rotation.</summary>
    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            if (IsDestroyed)
                return;
            localRotation = IsNone(value) ? Quaternion.Identity : Quaternion.Normalize(value);
            MarkStale();
        }
    }

    /// <summary>Degrees, read back in [0, 360).</summary>
    public Vector3 EulerAngles
    {
        get => Maths.ToEuler(Rotation);
        set => Rotation = Quaternion.Euler(value);
    }

    public Vector3 LocalEulerAngles
    {
        get => Maths.ToEuler(localRotation);
        set => LocalRotation = Quaternion.Euler(value);
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (IsDestroyed)
                return;
            localScale = value;
            MarkStale();
        }
    }

    /// <summary>The scale in the world, as far as one vector can tell it.</summary>
    public Vector3 Scale
    {
        get
        {
            if (Parent is null)
                return localScale;
            Matrix4x4 scaled = LocalToWorld * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(Rotation));
            return new Vector3(scaled.M11, scaled.M22, scaled.M33);
        }
    }

    /// <summary>Setting a zero vector changes nothing.</summary>
    public Vector3 Forward
    {
        get => Vector3.Transform(Vector3.UnitZ, Rotation);
        set
        {
            if (value.LengthSquared() > 0)
                Rotation = Quaternion.LookRotation(value, Vector3.UnitY);
        }
    }

    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    /// <summary>For row vectors: world point = local point × matrix.</summary>
    public Matrix4x4 LocalToWorld => World;

    public Matrix4x4 WorldToLocal => Matrix4x4.Invert(LocalToWorld, out Matrix4x4 inverse) ? inverse : default;

    /// <summary><see cref="LocalToWorld"/> without a copy.</summary>
    internal ref readonly Matrix4x4 World
    {
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        get
        {
            if (_isStale)
                RefreshMatrix();
            return ref _localToWorld;
        }
    }

    /// <summary>Moves along the own axes, or the world's.</summary>
    public void Translate(Vector3 distance, bool alongWorldAxes = false) =>
        Position += alongWorldAxes ? distance : TransformDirection(distance);

    public void Rotate(Vector3 eulerAngles, bool aroundWorldAxes = false)
    {
        Quaternion delta = Quaternion.Euler(eulerAngles);
        if (aroundWorldAxes)
            Rotation = delta * Rotation;
        else
            LocalRotation *= delta;
    }

    public void RotateAround(Vector3 point, Vector3 axis, float degrees)
    {
        Quaternion delta = Quaternion.AngleAxis(degrees, axis);
        Quaternion rotation = Rotation;
        Position = point + Vector3.Transform(Position - point, delta);
        Rotation = delta * rotation;
    }

    public void LookAt(Vector3 point) => LookAt(point, Vector3.UnitY);

    public void LookAt(Vector3 point, Vector3 up)
    {
        Vector3 direction = point - Position;
        if (direction.LengthSquared() > 0)
            Rotation = Quaternion.LookRotation(direction, up);
    }

    public Vector3 TransformPoint(Vector3 local) => Vector3.Transform(local, LocalToWorld);

    /// <summary>Exact also far from the origin; a direction that is scaled to nothing gives 0.</summary>
    public Vector3 InverseTransformPoint(Vector3 world)
    {
        ref readonly Matrix4x4 m = ref World;
        (Vector3 x, Vector3 y, Vector3 z) = (m.X.AsVector3(), m.Y.AsVector3(), m.Z.AsVector3());
        Vector3 distance = world - m.Translation;
        Vector3 yz = Vector3.Cross(y, z);
        float volume = Vector3.Dot(x, yz);
        return volume == 0
            ? Vector3.Zero
            : new Vector3(
                Vector3.Dot(distance, yz), Vector3.Dot(distance, Vector3.Cross(z, x)), Vector3.Dot(distance, Vector3.Cross(x, y))) / volume;
    }

    public Vector3 TransformDirection(Vector3 local) => Vector3.Transform(local, Rotation);

    /// <summary>The place in the world and a bound of the scale. Its matrix stays stale, so a move above stops here.</summary>
    internal (Vector3 Position, float Scale) PeekPlacement()
    {
        ref readonly Matrix4x4 outer = ref _parent is null ? ref s_identity : ref _parent.World;
        Vector3 scale = Vector3.Abs(localScale);
        return (Vector3.Transform(LocalPosition, outer), LargestScale(outer) * float.MaxNative(scale.X, float.MaxNative(scale.Y, scale.Z)));
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static float LargestScale(in Matrix4x4 m) =>
        MathF.Sqrt(float.MaxNative(m.X.LengthSquared(), float.MaxNative(m.Y.LengthSquared(), m.Z.LengthSquared())));

    /// <summary>Position, rotation and scale in one go: for animation and everything else that knows all three.</summary>
    internal void SetLocal(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        localPosition = position;
        localRotation = rotation;
        localScale = scale;
        KeepRectAtPosition();
        MarkStale();
    }

    /// <summary>Takes over the world placement of another transform while this one has no parent.</summary>
    internal void SetLocalPlacement(Transform world) => SetLocal(world.Position, world.Rotation, world.Scale);

    internal void CopyPlacement(Transform source)
    {
        localPosition = source.localPosition;
        localRotation = source.localRotation;
        localScale = source.localScale;
        CopyRect(source);
    }

    /// <summary>The matrix of this transform and of everything below must be made anew.</summary>
    internal void MarkStale()
    {
        if (!_isStale)
            SpreadStale();
    }

    private void SpreadStale()
    {
        _isStale = true;
        for (Transform? child = _children.First; child is not null; child = child.NextSibling)
        {
            if (!child._isStale)
                child.SpreadStale();
        }
    }

    /// <summary>Rectangles: gives <see cref="localPosition"/> from the anchors and the parent's rectangle.</summary>
    partial void PlaceRect();

    /// <summary>Rectangles: follows a new <see cref="localPosition"/> with the anchored position.</summary>
    partial void KeepRectAtPosition();

    /// <summary>Rectangles: the size follows the anchors to another parent.</summary>
    partial void FollowParent();

    partial void CopyRect(Transform source);

    private static bool IsNone(Quaternion q) => q == default;

    private void RefreshMatrix()
    {
        if (_ui is not null)
            PlaceRect();
        MakeMatrix();
    }

    /// <summary>
    /// Scale, then rotation, then position, then the parent's matrix. Written out, because everything that moves comes through here.
    /// </summary>
    private void MakeMatrix()
    {
        (float qx, float qy, float qz, float qw) = (localRotation.X, localRotation.Y, localRotation.Z, localRotation.W);
        (float x2, float y2, float z2) = (qx + qx, qy + qy, qz + qz);
        (float xx, float yy, float zz) = (qx * x2, qy * y2, qz * z2);
        (float xy, float xz, float yz) = (qx * y2, qx * z2, qy * z2);
        (float wx, float wy, float wz) = (qw * x2, qw * y2, qw * z2);
        ref readonly Matrix4x4 outer = ref _parent is null ? ref s_identity : ref _parent.World;
        (Vector4 x, Vector4 y, Vector4 z) = (outer.X, outer.Y, outer.Z);
        _localToWorld.X = ((x * (1 - yy - zz)) + (y * (xy + wz)) + (z * (xz - wy))) * localScale.X;
        _localToWorld.Y = ((x * (xy - wz)) + (y * (1 - xx - zz)) + (z * (yz + wx))) * localScale.Y;
        _localToWorld.Z = ((x * (xz + wy)) + (y * (yz - wx)) + (z * (1 - xx - yy))) * localScale.Z;
        _localToWorld.W = (x * localPosition.X) + (y * localPosition.Y) + (z * localPosition.Z) + outer.W;
        _isStale = false;
    }

    /// <summary>The gaps make three whole vectors of it, which animation writes in one go each.</summary>
    private struct Placement
    {
        public Vector3 Position;
        public float Gap;
        public Quaternion Rotation;
        public Vector3 Scale;
        public float SecondGap;
    }
}
