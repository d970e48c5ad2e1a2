using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>What animation writes. It knows the whole matrix at once, so nothing is left to be made when somebody reads it.</summary>
public sealed partial class Transform
{
    /// <summary>The weight of all clips that wrote this node in the present pose.</summary>
    internal float PoseWeight { get; set; }

    /// <summary>Writes all at once. Parents come before their children; whatever else hangs on the node was marked stale before.</summary>
    /// <param name="matrix">The nine numbers of the rotation's matrix, at distances of <paramref name="width"/>.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Pose(Vector4 position, Quaternion rotation, Vector4 scale, ref float matrix, int width)
    {
        Unsafe.As<Vector3, Vector4>(ref _local.Position) = position;
        _local.Rotation = rotation;
        Unsafe.As<Vector3, Vector4>(ref _local.Scale) = scale;
        if (_ui is not null || _parent is null)
        {
            KeepRectAtPosition();
            MarkStale();
            return;
        }

        ref readonly Matrix4x4 outer = ref _parent.World;
        (Vector4 x, Vector4 y, Vector4 z) = (outer.X, outer.Y, outer.Z);
        _localToWorld.W = Vector4.MultiplyAddEstimate(x, new Vector4(position.X),
            Vector4.MultiplyAddEstimate(y, new Vector4(position.Y), Vector4.MultiplyAddEstimate(z, new Vector4(position.Z), outer.W)));
        _localToWorld.X = Combine(x, y, z, ref matrix, width) * scale.X;
        _localToWorld.Y = Combine(x, y, z, ref Unsafe.Add(ref matrix, 3 * width), width) * scale.Y;
        _localToWorld.Z = Combine(x, y, z, ref Unsafe.Add(ref matrix, 6 * width), width) * scale.Z;
        _isStale = false;
    }

    /// <summary>One row of the rotation's matrix times the parent's.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector4 Combine(Vector4 x, Vector4 y, Vector4 z, ref float matrix, int width) =>
        Vector4.MultiplyAddEstimate(z, new Vector4(Unsafe.Add(ref matrix, 2 * width)),
            Vector4.MultiplyAddEstimate(y, new Vector4(Unsafe.Add(ref matrix, width)), x * matrix));

    /// <summary>Each clip counts by its share in the weight of those that wrote before it.</summary>
    internal void MixPose(Vector3? position, Quaternion? rotation, Vector3? scale, float weight)
    {
        PoseWeight += weight;
        float share = weight / PoseWeight;
        SetLocal(
            position is { } p ? Vector3.Lerp(localPosition, p, share) : localPosition,
            rotation is { } r ? Between(localRotation, r, share) : localRotation,
            scale is { } s ? Vector3.Lerp(localScale, s, share) : localScale);
    }

    /// <summary>The same for a clip that gives all three.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void MixPose(Vector4 position, Quaternion rotation, Vector4 scale, float weight)
    {
        ref Vector4 ownPosition = ref Unsafe.As<Vector3, Vector4>(ref _local.Position);
        ref Vector4 ownScale = ref Unsafe.As<Vector3, Vector4>(ref _local.Scale);
        if (PoseWeight != 0)
        {
            float share = weight / (PoseWeight + weight);
            (position, scale) = (Vector4.Lerp(ownPosition, position, share), Vector4.Lerp(ownScale, scale, share));
            rotation = Between(localRotation, rotation, share);
        }

        (ownPosition, localRotation, ownScale) = (position, rotation, scale);
        PoseWeight += weight;
        if (_ui is not null)
            KeepRectAtPosition();
        MarkStale();
    }

    /// <summary>Up to 36 degrees apart, the straight way is within a tenth of a degree of the round one, and needs no sine.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Quaternion Between(Quaternion from, Quaternion to, float share)
    {
        if (share == 1)
            return to;
        float cosine = Quaternion.Dot(from, to);
        if (Math.Abs(cosine) <= 0.95f)
            return Quaternion.Slerp(from, to, share);
        return Vector4.Normalize((from.AsVector4() * (1 - share)) + (to.AsVector4() * float.CopySign(share, cosine))).AsQuaternion();
    }
}
