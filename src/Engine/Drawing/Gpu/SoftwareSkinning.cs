using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A vertex where its bones have put it in the world.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct SkinnedVertex
{
    public Vector3 Position;
    public Color32 Color;
    public Vector2 TextureCoordinate;
    public short NormalX;
    public short NormalY;
    public short NormalZ;
    private readonly short _unused;
}

/// <summary>
/// Skins meshes on all cores, for drivers without a GPU behind them: those work through vertices and triangles on a
/// single core. They also get only the triangles that show.
/// </summary>
internal sealed class SoftwareSkinning
{
    /// <summary>From here on it pays to look for triangles that others hide.</summary>
    private const int ManyIndices = 60_000;

    private readonly ParallelWork _placing;
    private readonly ParallelWork _choosing;
    private readonly TriangleCulling _culling = new();
    private GrowingArray<Figure> _figures = new();
    private SkinnedVertex[] _vertices = [];
    private Vector4[] _places = [];
    private int[] _numbers = [];
    private int[] _candidates = [];
    private int[] _chosen = [];
    private int _vertexCount;
    private int _maxVertices;
    private int _maxIndices;
    private FrameData _frame = null!;
    private Matrix4x4 _toPixels;

    /// <summary>Indices of the triangles of all figures, in the order in which these were added.</summary>
    public GrowingArray<int> Indices = new();

    public SoftwareSkinning() => (_placing, _choosing) = (new ParallelWork(PlaceOnScreen), new ParallelWork(Choose));

    /// <summary>Figures since the last <see cref="Clear"/>.</summary>
    public int Count => _figures.Count;

    public Span<SkinnedVertex> Vertices => _vertices.AsSpan(0, _vertexCount);

    public void Clear()
    {
        _figures.Clear();
        Indices.Clear();
        (_vertexCount, _maxVertices, _maxIndices) = (0, 0, 0);
    }

    /// <param name="shader">What the camera draws it with.</param>
    public void Add(in DrawCall call, int firstBone, Shader shader)
    {
        SkinnedPart part = call.Mesh!.SoftwarePart(call.SubMesh);
        bool hasHoles = (call.Material.Features & (ShaderFeatures.Dissolve | ShaderFeatures.Cutout)) != 0;
        _figures.Add(new Figure
        {
            Part = part,
            FirstBone = firstBone,
            FirstVertex = _maxVertices,
            FirstIndex = _maxIndices,

            // Which side of a mirrored mesh shows is left to the driver.
            DoubleSided = shader.DoubleSided || call.Material.DoubleSided || call.Mirrored,
            Occludes = call.Material.Shader.Kind == ShaderKind.Opaque && !hasHoles && !call.IsSilhouette && !call.Mirrored,
            MovesInShader = (shader.Features & (ShaderFeatures.Sway | ShaderFeatures.Flap)) != 0,
        });
        _maxVertices += part.Vertices.Length;
        _maxIndices += part.Triangles.Length;
    }

    /// <summary>Where the triangles of a figure stand in <see cref="Indices"/>.</summary>
    public (int First, int End) IndicesOf(int figure) =>
        (_figures[figure].FirstIndex, _figures[figure].FirstIndex + _figures[figure].IndexCount);

    /// <param name="samples">Of each pixel. With several, a triangle shows between the middles of pixels too.</param>
    public void Run(FrameData bones, in Matrix4x4 viewProjection, int width, int height, int samples)
    {
        MakeRoom();
        _frame = bones;
        _toPixels = viewProjection * new Matrix4x4(width / 2f, 0, 0, 0, 0, height / 2f, 0, 0, 0, 0, 1, 0, width / 2f, height / 2f, 0, 1);
        _culling.Start(width, height, samples <= 1 && _maxIndices >= ManyIndices);
        _placing.Run(_figures.Count);
        _choosing.Run(_figures.Count);
        foreach (ref Figure figure in _figures.All)
        {
            int first = Indices.Count;
            _chosen.AsSpan(figure.FirstIndex, figure.IndexCount).CopyTo(Indices.Take(figure.IndexCount));
            figure.FirstIndex = first;
        }
    }

    private void MakeRoom()
    {
        if (_vertices.Length < _maxVertices)
            (_vertices, _places, _numbers) =
                (new SkinnedVertex[_maxVertices * 3 / 2], new Vector4[_maxVertices * 3 / 2], new int[_maxVertices * 3 / 2]);
        if (_chosen.Length < _maxIndices)
            (_chosen, _candidates) = (new int[_maxIndices * 3 / 2], new int[_maxIndices / 2]);
    }

    /// <summary>Finds the place of every vertex on the screen, and the triangles that might show.</summary>
    private void PlaceOnScreen(int number)
    {
        ref Figure figure = ref _figures[number];
        SkinnedPart part = figure.Part;
        ReadOnlySpan<Vector4> bones = _frame.Bones.All[(figure.FirstBone * 3)..];
        Span<Vector4> at = _places.AsSpan(figure.FirstVertex, part.Vertices.Length);
        int i = 0;
        foreach (ref readonly BoneRun run in part.Runs.AsSpan())
        {
            Matrix4x4 toScreen = Blend(bones, run.Weight) * _toPixels;
            for (; i < run.End; i++)
            {
                // What is not before the camera has no place on the screen; the driver clips such triangles.
                Vector4 screen = Vector4.Transform(part.Vertices[i].Position, toScreen);
                float near = 1 / screen.W;
                at[i] = screen.W > 0.001f && screen.Z > -screen.W ? (screen * near) with { Z = near } : new Vector4(float.NaN);
            }
        }

        int[] triangles = part.Triangles;
        Span<int> possible = _candidates.AsSpan(figure.FirstIndex / 3, triangles.Length / 3);
        int count = 0;
        for (i = 0; i + 2 < triangles.Length; i += 3)
        {
            if (figure.MovesInShader
                || _culling.Add(at[triangles[i]], at[triangles[i + 1]], at[triangles[i + 2]], figure.DoubleSided, figure.Occludes))
                possible[count++] = i;
        }

        figure.CandidateCount = count;
    }

    /// <summary>
    /// Leaves out what others hide and brings the rest into the world. Vertices get new indices in the order of their first use.
    /// </summary>
    private void Choose(int number)
    {
        ref Figure figure = ref _figures[number];
        SkinnedPart part = figure.Part;
        int[] triangles = part.Triangles;
        ReadOnlySpan<Vector4> at = _places.AsSpan(figure.FirstVertex, part.Vertices.Length);
        Span<int> numberOf = _numbers.AsSpan(figure.FirstVertex, part.Vertices.Length),
            indices = _chosen.AsSpan(figure.FirstIndex, triangles.Length);
        numberOf.Fill(-1);
        bool mayBeHidden = figure.Occludes && !figure.MovesInShader && _culling.Searches;
        int used = 0, count = 0;
        foreach (int i in _candidates.AsSpan(figure.FirstIndex / 3, figure.CandidateCount))
        {
            if (mayBeHidden && !_culling.Shows(at[triangles[i]], at[triangles[i + 1]], at[triangles[i + 2]]))
                continue;
            for (int j = i; j < i + 3; j++)
            {
                ref int index = ref numberOf[triangles[j]];
                if (index < 0)
                    index = used++;
                indices[count++] = index;
            }
        }

        figure.IndexCount = count;
        int first = Interlocked.Add(ref _vertexCount, used) - used;
        foreach (ref int index in indices[..count])
            index += first;
        PlaceInWorld(part, _frame.Bones.All[(figure.FirstBone * 3)..], numberOf, _vertices.AsSpan(first, used));
    }

    private static void PlaceInWorld(SkinnedPart part, ReadOnlySpan<Vector4> bones, ReadOnlySpan<int> numberOf, Span<SkinnedVertex> to)
    {
        int i = 0;
        foreach (ref readonly BoneRun run in part.Runs.AsSpan())
        {
            Matrix4x4 toWorld = Blend(bones, run.Weight);
            for (; i < run.End; i++)
            {
                if (numberOf[i] < 0)
                    continue;
                ref readonly BindPoseVertex vertex = ref part.Vertices[i];
                ref SkinnedVertex skinned = ref to[numberOf[i]];
                Vector3 normal = Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, toWorld)) * short.MaxValue;
                skinned.Position = Vector3.Transform(vertex.Position, toWorld);
                skinned.Color = vertex.Color;
                skinned.TextureCoordinate = vertex.TextureCoordinate;
                (skinned.NormalX, skinned.NormalY, skinned.NormalZ) = ((short)normal.X, (short)normal.Y, (short)normal.Z);
            }
        }
    }

    private static Matrix4x4 Blend(ReadOnlySpan<Vector4> bones, in BoneWeight weight)
    {
        (int bone, float share) = (weight.Bone0 * 3, weight.Weights.X);
        Vector4 x = bones[bone] * share, y = bones[bone + 1] * share, z = bones[bone + 2] * share;
        if (share < 1)
        {
            Include(weight.Bone1, weight.Weights.Y, bones, ref x, ref y, ref z);
            Include(weight.Bone2, weight.Weights.Z, bones, ref x, ref y, ref z);
            Include(weight.Bone3, weight.Weights.W, bones, ref x, ref y, ref z);
        }

        return new Matrix4x4(x.X, y.X, z.X, 0, x.Y, y.Y, z.Y, 0, x.Z, y.Z, z.Z, 0, x.W, y.W, z.W, 1);

        static void Include(int bone, float share, ReadOnlySpan<Vector4> from, ref Vector4 x, ref Vector4 y, ref Vector4 z)
        {
            x += from[bone * 3] * share;
            y += from[(bone * 3) + 1] * share;
            z += from[(bone * 3) + 2] * share;
        }
    }

    private struct Figure
    {
        public SkinnedPart Part;
        public int FirstBone;
        public int FirstVertex;
        public int FirstIndex;
        public int CandidateCount;
        public int IndexCount;
        public bool DoubleSided;

        /// <summary>Covers what is behind it, and need not be drawn where it is covered itself.</summary>
        public bool Occludes;

        /// <summary>The shader still moves the vertices, so that nobody knows yet what shows.</summary>
        public bool MovesInShader;
    }
}
