using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A mesh that its bones deform.</summary>
public sealed class SkinnedRenderer : Renderer
{
    /// <summary>How much farther from its first bone than in the bind pose a mesh is expected to reach.</summary>
    private const float CoarseMargin = 2;

    /// <summary>The <see cref="FrameData.Version"/> for which the bounds were measured, and the bones sent.</summary>
    private long _measuredVersion = -1;
    private long _sentVersion = -1;
    private int _firstBone;
    private Bounds _bounds;
    private (Bounds Of, float Reach) _coarse;

    public Mesh? Mesh { get; set; }

    public Transform?[] Bones { get; set; } = [];

    public Transform? RootBone { get; set; }

    /// <summary>Follows the bones, so that a model never vanishes while a part of it is in view.</summary>
    public override Bounds Bounds
    {
        get
        {
            if (Mesh is null)
                return default;
            BoneReach[] reaches = Mesh.BoneReaches;
            Vector3 low = new(float.MaxValue), high = new(float.MinValue);
            for (int i = 0; i < reaches.Length; i++)
            {
                if (reaches[i].Radius < 0)
                    continue;
                ref readonly Matrix4x4 place = ref BoneAt(i).World;
                Vector3 center = Vector3.Transform(reaches[i].Center, place);
                Vector3 reach = new(reaches[i].Radius * Transform.LargestScale(place));
                (low, high) = (Vector3.MinNative(low, center - reach), Vector3.MaxNative(high, center + reach));
            }

            return low.X <= high.X ? new Bounds((low + high) / 2, high - low) : Mesh.Bounds.Transformed(Transform.World);
        }
    }

    /// <summary>
    /// The present pose in the renderer's own space without its scale: an object that gets the world scale again looks the same.
    /// </summary>
    public void Bake(Mesh target)
    {
        if (!Mesh.IsAlive())
            return;
        Matrix4x4[] pose = Mesh.BindPoses.Length == 0 ? [Transform.World] : [.. Mesh.BindPoses.Select((bind, i) => bind * BoneAt(i).World)];
        Matrix4x4 back = Transform.WorldToLocal;
        Matrix4x4 normalBack = Matrix4x4.Transpose(Transform.LocalToWorld);
        bool withNormals = Mesh.Normals.Length == Mesh.Positions.Length;
        var positions = new Vector3[Mesh.Positions.Length];
        var normals = new Vector3[withNormals ? positions.Length : 0];
        for (int i = 0; i < positions.Length; i++)
        {
            BoneWeight w = i < Mesh.BoneWeights.Length ? Mesh.BoneWeights[i] : new BoneWeight(0, 0, 0, 0, Vector4.UnitX);
            Matrix4x4 blend = (pose[w.Bone0] * w.Weights.X) + (pose[w.Bone1] * w.Weights.Y) + (pose[w.Bone2] * w.Weights.Z)
                + (pose[w.Bone3] * w.Weights.W);
            positions[i] = Vector3.Transform(Vector3.Transform(Mesh.Positions[i], blend), back);
            if (withNormals)
                normals[i] = Vector3.Normalize(Vector3.TransformNormal(Vector3.TransformNormal(Mesh.Normals[i], blend), normalBack));
        }

        target.Positions = positions;
        target.Normals = normals;
        target.TextureCoordinates = Mesh.TextureCoordinates;
        target.Colors = Mesh.Colors;
        target.SubMeshes = Mesh.SubMeshes;
        target.RecalculateBounds();
    }

    internal override float ReachFrom(Vector3 point)
    {
        if (!Mesh.IsAlive())
            return 0;
        Bounds coarse = CoarseBounds(Mesh);
        return Vector3.Distance(point, coarse.Center) + (coarse.Size.X / 2);
    }

    internal override void PrefetchFields()
    {
        CpuCache.Prefetch(SharedMaterials);
        CpuCache.Prefetch(Bones, lines: 3);
    }

    internal override void PrefetchContents()
    {
        base.PrefetchContents();
        foreach (Transform? bone in Bones)
            CpuCache.PrefetchTransform(bone);
    }

    /// <summary>The first bone mostly decides. Only at the edge of a view are all bones measured, once for all cameras.</summary>
    internal override bool IsIn(in Frustum frustum, FrameData frame)
    {
        if (!Mesh.IsAlive())
            return false;
        if (frustum.Sees(BoneAt(0).World.Translation))
            return true;
        return (IsVisible || _measuredVersion == frame.Version || frustum.Sees(CoarseBounds(Mesh))) && frustum.Sees(BoundsIn(frame));
    }

    internal override void Collect(DrawList list)
    {
        if (!Mesh.IsAlive())
            return;
        if (Mesh.BoneWeights.Length != Mesh.Positions.Length)
        {
            for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
                list.Add(this, Mesh, i, SharedMaterials[i], Transform.LocalToWorld, Color.White);
            return;
        }

        FrameData frame = list.Frame;
        if (_sentVersion != frame.Version)
            (_sentVersion, _firstBone) = (frame.Version, SendBones(Mesh.TransposedBindPoses, frame));
        bool mirrored = frame.IsMirrored(_firstBone);
        for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
        {
            // Only what blends is sorted by its distance.
            Vector3 center = SharedMaterials[i] is { Queue: > DrawList.LastOpaqueQueue } ? BoundsIn(frame).Center : default;
            list.AddSkinned(this, Mesh, i, SharedMaterials[i], _firstBone, center, mirrored);
        }
    }

    private Bounds BoundsIn(FrameData frame)
    {
        if (_measuredVersion != frame.Version)
            (_measuredVersion, _bounds) = (frame.Version, Bounds);
        return _bounds;
    }

    /// <summary>A generous cube around the first bone.</summary>
    private Bounds CoarseBounds(Mesh mesh)
    {
        if (_coarse.Of != mesh.Bounds)
        {
            Bounds aroundBone = mesh.BindPoses.Length > 0 ? mesh.Bounds.Transformed(mesh.BindPoses[0]) : mesh.Bounds;
            _coarse = (mesh.Bounds, (Vector3.Abs(aroundBone.Center) + (aroundBone.Size / 2)).Length());
        }

        ref readonly Matrix4x4 place = ref BoneAt(0).World;
        return new Bounds(place.Translation, new Vector3(2 * _coarse.Reach * Transform.LargestScale(place) * CoarseMargin));
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private Transform BoneAt(int index) => (index < Bones.Length ? Bones[index] : null) ?? Transform;

    /// <summary>From the mesh as it was modelled to the world, a matrix for each bone. Gives the number of the first.</summary>
    private int SendBones(Matrix4x4[] bindPoses, FrameData frame)
    {
        int first = frame.BoneCount;
        Span<Vector4> columns = frame.Bones.Take(3 * Math.Max(1, bindPoses.Length));
        if (bindPoses.Length == 0)
            FrameData.WriteBone(Matrix4x4.Identity, Transform.World, columns);
        for (int i = 0; i < bindPoses.Length; i++)
            FrameData.WriteBone(bindPoses[i], BoneAt(i).World, columns.Slice(3 * i, 3));
        return first;
    }
}
