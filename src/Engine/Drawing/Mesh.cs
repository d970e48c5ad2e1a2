using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A box along the world's axes.</summary>
public record struct Bounds(Vector3 Center, Vector3 Size)
{
    public static Bounds Of(ReadOnlySpan<Vector3> points)
    {
        if (points.IsEmpty)
            return default;
        Vector3 low = points[0], high = points[0];
        foreach (Vector3 point in points)
            (low, high) = (Vector3.Min(low, point), Vector3.Max(high, point));
        return new Bounds((low + high) / 2, high - low);
    }

    /// <summary>The box around this one after a transformation.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly Bounds Transformed(in Matrix4x4 m)
    {
        Vector4 size = (Vector4.Abs(m.X) * Size.X) + (Vector4.Abs(m.Y) * Size.Y) + (Vector4.Abs(m.Z) * Size.Z);
        return new Bounds(Vector3.Transform(Center, m), size.AsVector3());
    }
}

/// <summary>The bones that move a vertex. Unused ones have the weight 0 and come last.</summary>
public record struct BoneWeight(int Bone0, int Bone1, int Bone2, int Bone3, Vector4 Weights);

/// <summary>Vertices and triangles. The front of a triangle is wound clockwise.</summary>
public sealed class Mesh : EngineObject
{
    private BoneReach[]? _boneReaches;
    private Matrix4x4[]? _transposedBindPoses;
    private SkinnedPart?[] _parts = [];
    private Bounds? _bounds;
    private float? _textureDensity;

    public Vector3[] Positions { get; set => field = Changed(value); } = [];

    public Vector3[] Normals { get; set => field = Changed(value); } = [];

    public Vector2[] TextureCoordinates { get; set => field = Changed(value); } = [];

    /// <summary>The second texture coordinate: where each vertex lies in a light map.</summary>
    public Vector2[] LightMapCoordinates { get; set => field = Changed(value); } = [];

    public Color32[] Colors { get; set => field = Changed(value); } = [];

    public BoneWeight[] BoneWeights { get; set => field = Changed(value); } = [];

    public Matrix4x4[] BindPoses { get; set => field = Changed(value); } = [];

    /// <summary>Indices of the triangles, one list for each sub-mesh.</summary>
    public int[][] SubMeshes { get; set => field = Changed(value); } = [];

    /// <summary>Around all vertices, unless somebody sets it larger.</summary>
    public Bounds Bounds { get => _bounds ??= Bounds.Of(Positions); set => _bounds = value; }

    internal bool TakesLightMap => Positions.Length > 0 && LightMapCoordinates.Length == Positions.Length;

    /// <summary>The most that the texture coordinates change over one unit, along any edge.</summary>
    internal float TextureDensity => _textureDensity ??= MeasureTextureDensity();

    internal GpuMesh? OnGpu { get; set; }

    internal Matrix4x4[] TransposedBindPoses => _transposedBindPoses ??= Array.ConvertAll(BindPoses, Matrix4x4.Transpose);

    /// <summary>How far the vertices of each bone reach from it.</summary>
    internal BoneReach[] BoneReaches => _boneReaches ??= BoneReach.Measure(this);

    /// <summary>A sub-mesh as <see cref="SoftwareSkinning"/> needs it.</summary>
    internal SkinnedPart SoftwarePart(int subMesh)
    {
        if (_parts.Length != SubMeshes.Length)
            _parts = new SkinnedPart?[SubMeshes.Length];
        return _parts[subMesh] ??= new SkinnedPart(this, subMesh);
    }

    public void SetColors(ReadOnlySpan<Color> colors)
    {
        var rounded = new Color32[colors.Length];
        for (int i = 0; i < rounded.Length; i++)
            rounded[i] = colors[i];
        Colors = rounded;
    }

    public void RecalculateBounds() => Bounds = Bounds.Of(Positions);

    /// <summary>Smooth normals; separate vertices on one point keep a hard edge.</summary>
    public void RecalculateNormals()
    {
        var normals = new Vector3[Positions.Length];
        foreach (int[] indices in SubMeshes)
        {
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                int a = indices[i], b = indices[i + 1], c = indices[i + 2];
                Vector3 normal = Vector3.Cross(Positions[b] - Positions[a], Positions[c] - Positions[a]);
                normals[a] += normal;
                normals[b] += normal;
                normals[c] += normal;
            }
        }

        for (int i = 0; i < normals.Length; i++)
            normals[i] = normals[i].LengthSquared() > 0 ? Vector3.Normalize(normals[i]) : Vector3.UnitY;
        Normals = normals;
        MarkChanged();
    }

    /// <summary>Call it after changing an array in place.</summary>
    public void MarkChanged()
    {
        ReleaseAsset();
        (_boneReaches, _transposedBindPoses) = (null, null);
        _parts = [];
        (_bounds, _textureDensity) = (null, null);
    }

    /// <summary>Joins the first sub-meshes of several meshes as they are: nothing is moved, bone numbers count on.</summary>
    public static Mesh Merge(IReadOnlyList<Mesh> meshes)
    {
        var merged = new Mesh();
        bool normals = meshes.Any(m => m.Normals.Length > 0), uvs = meshes.Any(m => m.TextureCoordinates.Length > 0);
        bool colors = meshes.Any(m => m.Colors.Length > 0), bones = meshes.Any(m => m.BoneWeights.Length > 0);
        var indices = new List<int>();
        int firstVertex = 0, firstBone = 0;
        foreach (Mesh mesh in meshes)
        {
            if (mesh.SubMeshes.Length > 0)
                indices.AddRange(mesh.SubMeshes[0].Select(index => index + firstVertex));
            firstVertex += mesh.Positions.Length;
        }

        merged.Positions = [.. meshes.SelectMany(m => m.Positions)];
        merged.Normals = normals ? [.. meshes.SelectMany(m => Filled(m.Normals, m, Vector3.UnitY))] : [];
        merged.TextureCoordinates = uvs ? [.. meshes.SelectMany(m => Filled(m.TextureCoordinates, m, Vector2.Zero))] : [];
        merged.Colors = colors ? [.. meshes.SelectMany(m => Filled(m.Colors, m, new Color32(255, 255, 255, 255)))] : [];
        if (bones)
        {
            var weights = new List<BoneWeight>(firstVertex);
            foreach (Mesh mesh in meshes)
            {
                foreach (BoneWeight w in Filled(mesh.BoneWeights, mesh, new BoneWeight(0, 0, 0, 0, Vector4.UnitX)))
                    weights.Add(
                        new BoneWeight(w.Bone0 + firstBone, w.Bone1 + firstBone, w.Bone2 + firstBone, w.Bone3 + firstBone, w.Weights));
                firstBone += mesh.BindPoses.Length;
            }

            merged.BoneWeights = [.. weights];
            merged.BindPoses = [.. meshes.SelectMany(m => m.BindPoses)];
        }

        merged.SubMeshes = [[.. indices]];
        merged.RecalculateBounds();
        return merged;
    }

    /// <summary>A copy whose arrays can be changed without touching this one.</summary>
    public Mesh Copy() => new()
    {
        Name = Name,
        Positions = [.. Positions],
        Normals = [.. Normals],
        TextureCoordinates = [.. TextureCoordinates],
        LightMapCoordinates = [.. LightMapCoordinates],
        Colors = [.. Colors],
        BoneWeights = [.. BoneWeights],
        BindPoses = [.. BindPoses],
        SubMeshes = [.. SubMeshes.Select(indices => (int[])indices.Clone())],
        Bounds = Bounds,
    };

    internal override void ReleaseAsset()
    {
        OnGpu?.Free();
        OnGpu = null;
    }

    // Runs in the frame in which a tile first shows, so it makes no garbage.
    private float MeasureTextureDensity()
    {
        if (TextureCoordinates.Length != Positions.Length)
            return 0;
        float squared = 0;
        foreach (int[] indices in SubMeshes)
        {
            for (int i = 0; i < indices.Length / 3 * 3; i++)
            {
                (int from, int to) = (indices[i], indices[i % 3 == 2 ? i - 2 : i + 1]);
                squared = Math.Max(squared, Vector2.DistanceSquared(TextureCoordinates[from], TextureCoordinates[to])
                    / Math.Max(Vector3.DistanceSquared(Positions[from], Positions[to]), 1e-12f));
            }
        }

        return MathF.Sqrt(squared);
    }

    private T Changed<T>(T value)
    {
        MarkChanged();
        return value;
    }

    private static T[] Filled<T>(T[] values, Mesh mesh, T otherwise)
    {
        if (values.Length == mesh.Positions.Length)
            return values;
        var filled = new T[mesh.Positions.Length];
        Array.Fill(filled, otherwise);
        return filled;
    }
}

/// <summary>A sphere, in the space of one bone, around all vertices that the bone moves.</summary>
internal readonly record struct BoneReach(Vector3 Center, float Radius)
{
    /// <summary>Bones that move nothing get a negative radius.</summary>
    public static BoneReach[] Measure(Mesh mesh)
    {
        int count = mesh.BindPoses.Length;
        var low = new Vector3[count];
        var high = new Vector3[count];
        Array.Fill(low, new Vector3(float.MaxValue));
        Array.Fill(high, new Vector3(float.MinValue));
        for (int i = 0; i < mesh.BoneWeights.Length; i++)
        {
            BoneWeight w = mesh.BoneWeights[i];
            Include(w.Bone0, w.Weights.X);
            Include(w.Bone1, w.Weights.Y);
            Include(w.Bone2, w.Weights.Z);
            Include(w.Bone3, w.Weights.W);

            void Include(int bone, float weight)
            {
                if (weight <= 0 || bone >= count)
                    return;
                Vector3 point = Vector3.Transform(mesh.Positions[i], mesh.BindPoses[bone]);
                (low[bone], high[bone]) = (Vector3.Min(low[bone], point), Vector3.Max(high[bone], point));
            }
        }

        var reaches = new BoneReach[count];
        for (int i = 0; i < count; i++)
            reaches[i] = low[i].X > high[i].X
                ? new BoneReach(default, -1)
                : new BoneReach((low[i] + high[i]) / 2, Vector3.Distance(low[i], high[i]) / 2);
        return reaches;
    }
}
