using System.Numerics;

namespace Engine;

/// <summary>A mesh that its bones bend.</summary>
public sealed class SkinnedRenderer : Renderer
{
    private long _posedFrame = -1;
    private long _sentFrame = -1;
    private int _firstBone;
    private Bounds _bounds;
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

    /// <summary>The present pose in the renderer's own space without its scale: an object that gets the world scale again looks the same.</summary>
    public void Bake(Mesh target)
    {
        if (!Mesh.IsAlive())
            return;
        _posedFrame = -1;
        TakePose();
        Matrix4x4 back = Transform.WorldToLocal;
        Matrix4x4 normalBack = Matrix4x4.Transpose(Transform.LocalToWorld);
        bool withNormals = Mesh.Normals.Length == Mesh.Positions.Length;
        var positions = new Vector3[Mesh.Positions.Length];
        var normals = new Vector3[withNormals ? positions.Length : 0];
        for (int i = 0; i < positions.Length; i++)
        {
            BoneWeight w = i < Mesh.BoneWeights.Length ? Mesh.BoneWeights[i] : new BoneWeight(0, 0, 0, 0, Vector4.UnitX);
            Matrix4x4 blend = (_pose[w.Bone0] * w.Weights.X) + (_pose[w.Bone1] * w.Weights.Y) + (_pose[w.Bone2] * w.Weights.Z) + (_pose[w.Bone3] * w.Weights.W);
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

    internal override void Collect(DrawList list)
    {
        if (!Mesh.IsAlive())
            return;
        TakePose();
        if (Mesh.BoneWeights.Length != Mesh.Positions.Length)
        {
            for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
                list.Add(this, Mesh, i, SharedMaterials[i], Transform.LocalToWorld, Color.White);
            return;
        }

        long frame = Runtime.Current.Clock.FrameCount;
        if (_sentFrame != frame)
            (_sentFrame, _firstBone) = (frame, list.Frame.AddBones(_pose.AsSpan(0, Math.Max(1, Mesh.BindPoses.Length))));
        for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
            list.AddSkinned(this, Mesh, i, SharedMaterials[i], _firstBone, _bounds.Center);
    }

    /// <summary>From the mesh as it was modelled to the world, a matrix for each bone; once in a frame.</summary>
    private void TakePose()
    {
        long frame = Runtime.Current.Clock.FrameCount;
        if (_posedFrame == frame || Mesh is null)
            return;
        _posedFrame = frame;
        Matrix4x4[] bindPoses = Mesh.BindPoses;
        if (_pose.Length < Math.Max(1, bindPoses.Length))
            _pose = new Matrix4x4[Math.Max(1, bindPoses.Length)];
        _pose[0] = Transform.LocalToWorld;
        BoneReach[] reaches = Mesh.BoneReaches;
        Vector3 low = new(float.MaxValue), high = new(float.MinValue);
        for (int i = 0; i < bindPoses.Length; i++)
        {
            Transform? bone = i < Bones.Length ? Bones[i] : null;
            Matrix4x4 place = (bone ?? Transform).LocalToWorld;
            _pose[i] = bindPoses[i] * place;
            if (reaches[i].Radius < 0)
                continue;
            Vector3 center = Vector3.Transform(reaches[i].Center, place);
            float scale = MathF.Sqrt(Math.Max(
                (place.M11 * place.M11) + (place.M12 * place.M12) + (place.M13 * place.M13), Math.Max(
                (place.M21 * place.M21) + (place.M22 * place.M22) + (place.M23 * place.M23),
                (place.M31 * place.M31) + (place.M32 * place.M32) + (place.M33 * place.M33))));
            Vector3 reach = new(reaches[i].Radius * scale);
            (low, high) = (Vector3.Min(low, center - reach), Vector3.Max(high, center + reach));
        }

        _bounds = low.X <= high.X ? new Bounds((low + high) / 2, high - low) : Mesh.Bounds.Transformed(Transform.LocalToWorld);
    }
}
