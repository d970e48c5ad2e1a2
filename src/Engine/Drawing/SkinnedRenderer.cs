using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A mesh that its bones deform.</summary>
public sealed class SkinnedRenderer : Renderer
{
    /// <summary>How much farther from its first bone than in the bind pose a mesh is expected to reach.</summary>
    private const float CoarseMargin = 2;

    /// <summary>The <see cref="FrameData.Version"/> for which the pose was taken, and sent.</summary>
    private long _posedVersion = -1;
    private long _sentVersion = -1;
    private int _firstBone;
    private Bounds _bounds;
    private (Bounds Of, float Reach) _coarse;
    private Matrix4x4[] _pose = [];

    public Mesh? Mesh { get; set; }

    public Transform?[] Bones { get; set; } = [];

    public Transform? RootBone { get; set; }

    /// <summary>Follows the bones, so that a model never vanishes while a part of it is in view.</summary>
    public override Bounds Bounds
    {
        get
        {
            TakePose();
            return _bounds;
        }
    }

    /// <summary>
    /// The present pose in the renderer's own space without its scale: an object that gets the world scale again looks the same.
    /// </summary>
    public void Bake(Mesh target)
    {
        if (!Mesh.IsAlive())
            return;
        TakePose();
        Matrix4x4 back = Transform.WorldToLocal;
        Matrix4x4 normalBack = Matrix4x4.Transpose(Transform.LocalToWorld);
        bool withNormals = Mesh.Normals.Length == Mesh.Positions.Length;
        var positions = new Vector3[Mesh.Positions.Length];
        var normals = new Vector3[withNormals ? positions.Length : 0];
        for (int i = 0; i < positions.Length; i++)
        {
            BoneWeight w = i < Mesh.BoneWeights.Length ? Mesh.BoneWeights[i] : new BoneWeight(0, 0, 0, 0, Vector4.UnitX);
            Matrix4x4 blend = (_pose[w.Bone0] * w.Weights.X) + (_pose[w.Bone1] * w.Weights.Y) + (_pose[w.Bone2] * w.Weights.Z)
                + (_pose[w.Bone3] * w.Weights.W);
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

    /// <summary>Reads the bones once for all cameras, and not at all while the mesh is far outside their views.</summary>
    internal override bool IsIn(in Frustum frustum, FrameData frame)
    {
        if (!Mesh.IsAlive())
            return false;
        if (_posedVersion != frame.Version)
        {
            if (!IsVisible && !frustum.Sees(CoarseBounds(Mesh)))
                return false;
            _posedVersion = frame.Version;
            TakePose();
        }

        return frustum.Sees(_bounds);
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

        if (_sentVersion != _posedVersion)
            (_sentVersion, _firstBone) = (_posedVersion, list.Frame.AddBones(_pose.AsSpan(0, Math.Max(1, Mesh.BindPoses.Length))));
        bool mirrored = _pose[0].GetDeterminant() < 0;
        for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
            list.AddSkinned(this, Mesh, i, SharedMaterials[i], _firstBone, _bounds.Center, mirrored);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float LargestScale(in Matrix4x4 m) =>
        MathF.Sqrt(float.MaxNative(m.X.LengthSquared(), float.MaxNative(m.Y.LengthSquared(), m.Z.LengthSquared())));

    /// <summary>A generous cube around the first bone.</summary>
    private Bounds CoarseBounds(Mesh mesh)
    {
        if (_coarse.Of != mesh.Bounds)
        {
            Bounds aroundBone = mesh.BindPoses.Length > 0 ? mesh.Bounds.Transformed(mesh.BindPoses[0]) : mesh.Bounds;
            _coarse = (mesh.Bounds, (Vector3.Abs(aroundBone.Center) + (aroundBone.Size / 2)).Length());
        }

        ref readonly Matrix4x4 place = ref BoneAt(0).World;
        return new Bounds(place.Translation, new Vector3(2 * _coarse.Reach * LargestScale(place) * CoarseMargin));
    }

    private Transform BoneAt(int index) => (index < Bones.Length ? Bones[index] : null) ?? Transform;

    /// <summary>From the mesh as it was modelled to the world, a matrix for each bone.</summary>
    private void TakePose()
    {
        if (Mesh is null)
            return;
        Matrix4x4[] bindPoses = Mesh.BindPoses;
        if (_pose.Length < Math.Max(1, bindPoses.Length))
            _pose = new Matrix4x4[Math.Max(1, bindPoses.Length)];
        _pose[0] = Transform.LocalToWorld;
        BoneReach[] reaches = Mesh.BoneReaches;
        Vector3 low = new(float.MaxValue), high = new(float.MinValue);
        for (int i = 0; i < bindPoses.Length; i++)
        {
            ref readonly Matrix4x4 place = ref BoneAt(i).World;
            _pose[i] = bindPoses[i] * place;
            if (reaches[i].Radius < 0)
                continue;
            Vector3 center = Vector3.Transform(reaches[i].Center, place);
            Vector3 reach = new(reaches[i].Radius * LargestScale(place));
            (low, high) = (Vector3.MinNative(low, center - reach), Vector3.MaxNative(high, center + reach));
        }

        _bounds = low.X <= high.X ? new Bounds((low + high) / 2, high - low) : Mesh.Bounds.Transformed(Transform.LocalToWorld);
    }
}
