using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A corner where its bones have put it in the world.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct PosedVertex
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
/// Bends skinned meshes on all cores, for drivers without a graphics card behind them: those work through corners and triangles on a
/// single core. They also get only the triangles that show.
/// </summary>
internal sealed class SoftwareSkinning
{
    /// <summary>From here on it pays to look for triangles that others hide.</summary>
    private const int ManyCorners = 60_000;

    private readonly ParallelWork _placing;
    private readonly ParallelWork _choosing;
    private readonly PixelCover _cover = new();
    private Growing<Figure> _figures = new();
    private PosedVertex[] _vertices = [];
    private Vector4[] _places = [];
    private int[] _numbers = [];
    private int[] _candidates = [];
    private int[] _chosen = [];
    private int _vertexCount;
    private int _maxVertices;
    private int _maxCorners;
    private FrameData _frame = null!;
    private Matrix4x4 _toPixels;

    /// <summary>Corners of the triangles of all figures, in the order in which these were added.</summary>
    public Growing<int> Corners = new();

    public SoftwareSkinning() => (_placing, _choosing) = (new ParallelWork(PlaceOnScreen), new ParallelWork(Choose));

    /// <summary>Figures since the last <see cref="Clear"/>.</summary>
    public int Count => _figures.Count;

    public Span<PosedVertex> Vertices => _vertices.AsSpan(0, _vertexCount);

    public void Clear()
    {
        _figures.Clear();
        Corners.Clear();
        (_vertexCount, _maxVertices, _maxCorners) = (0, 0, 0);
    }

    /// <param name="shader">What the camera draws it with.</param>
    public void Add(Mesh mesh, int subMesh, int firstBone, Shader shader, Material material)
    {
        SkinnedPart part = mesh.PartForProcessor(subMesh);
        _figures.Add(new Figure
        {
            Part = part,
            FirstBone = firstBone,
            FirstVertex = _maxVertices,
            FirstCorner = _maxCorners,
            BothSides = shader.BothSides,
            Solid = material.Shader.Kind == ShaderKind.Solid && !material.Dissolves && (shader.Features & ShaderFeatures.Silhouette) == 0,
            Whole = (shader.Features & (ShaderFeatures.Sway | ShaderFeatures.Flap)) != 0,
        });
        _maxVertices += part.Corners.Length;
        _maxCorners += part.Triangles.Length;
    }

    /// <summary>Where the triangles of a figure stand in <see cref="Corners"/>.</summary>
    public (int First, int End) CornersOf(int figure) => (_figures[figure].FirstCorner, _figures[figure].FirstCorner + _figures[figure].CornerCount);

    /// <param name="samples">Of each pixel. With several, a triangle shows between the middles of pixels too.</param>
    public void Run(FrameData bones, in Matrix4x4 viewProjection, int width, int height, int samples)
    {
        MakeRoom();
        _frame = bones;
        _toPixels = viewProjection * new Matrix4x4(width / 2f, 0, 0, 0, 0, height / 2f, 0, 0, 0, 0, 1, 0, width / 2f, height / 2f, 0, 1);
        _cover.Start(width, height, samples <= 1 && _maxCorners >= ManyCorners);
        _placing.Run(_figures.Count);
        _choosing.Run(_figures.Count);
        foreach (ref Figure figure in _figures.All)
        {
            int first = Corners.Count;
            _chosen.AsSpan(figure.FirstCorner, figure.CornerCount).CopyTo(Corners.Take(figure.CornerCount));
            figure.FirstCorner = first;
        }
    }

    private void MakeRoom()
    {
        if (_vertices.Length < _maxVertices)
            (_vertices, _places, _numbers) = (new PosedVertex[_maxVertices * 3 / 2], new Vector4[_maxVertices * 3 / 2], new int[_maxVertices * 3 / 2]);
        if (_chosen.Length < _maxCorners)
            (_chosen, _candidates) = (new int[_maxCorners * 3 / 2], new int[_maxCorners / 2]);
    }

    /// <summary>Finds the place of every corner on the screen, and the triangles that might show.</summary>
    private void PlaceOnScreen(int number)
    {
        ref Figure figure = ref _figures[number];
        SkinnedPart part = figure.Part;
        ReadOnlySpan<Vector4> bones = _frame.Bones.All[(figure.FirstBone * 3)..];
        Span<Vector4> at = _places.AsSpan(figure.FirstVertex, part.Corners.Length);
        int i = 0;
        foreach (ref readonly BoneRun run in part.Runs.AsSpan())
        {
            Matrix4x4 toScreen = Blend(bones, run.Weight) * _toPixels;
            for (; i < run.End; i++)
            {
                // What is not before the camera has no place on the screen; the driver clips such triangles.
                Vector4 screen = Vector4.Transform(part.Corners[i].Position, toScreen);
                float near = 1 / screen.W;
                at[i] = screen.W > 0.001f && screen.Z > -screen.W ? (screen * near) with { Z = near } : new Vector4(float.NaN);
            }
        }

        int[] triangles = part.Triangles;
        Span<int> possible = _candidates.AsSpan(figure.FirstCorner / 3, triangles.Length / 3);
        int count = 0;
        for (i = 0; i + 2 < triangles.Length; i += 3)
        {
            if (figure.Whole || _cover.Add(at[triangles[i]], at[triangles[i + 1]], at[triangles[i + 2]], figure.BothSides, figure.Solid))
                possible[count++] = i;
        }

        figure.CandidateCount = count;
    }

    /// <summary>Leaves out what others hide and brings the rest into the world. Corners get new numbers in the order of their first use.</summary>
    private void Choose(int number)
    {
        ref Figure figure = ref _figures[number];
        SkinnedPart part = figure.Part;
        int[] triangles = part.Triangles;
        ReadOnlySpan<Vector4> at = _places.AsSpan(figure.FirstVertex, part.Corners.Length);
        Span<int> numberOf = _numbers.AsSpan(figure.FirstVertex, part.Corners.Length), corners = _chosen.AsSpan(figure.FirstCorner, triangles.Length);
        numberOf.Fill(-1);
        bool mayBeHidden = figure.Solid && !figure.Whole && _cover.Searches;
        int used = 0, count = 0;
        foreach (int i in _candidates.AsSpan(figure.FirstCorner / 3, figure.CandidateCount))
        {
            if (mayBeHidden && !_cover.Shows(at[triangles[i]], at[triangles[i + 1]], at[triangles[i + 2]]))
                continue;
            for (int j = i; j < i + 3; j++)
            {
                ref int corner = ref numberOf[triangles[j]];
                if (corner < 0)
                    corner = used++;
                corners[count++] = corner;
            }
        }

        figure.CornerCount = count;
        int first = Interlocked.Add(ref _vertexCount, used) - used;
        foreach (ref int corner in corners[..count])
            corner += first;
        PlaceInWorld(part, _frame.Bones.All[(figure.FirstBone * 3)..], numberOf, _vertices.AsSpan(first, used));
    }

    private static void PlaceInWorld(SkinnedPart part, ReadOnlySpan<Vector4> bones, ReadOnlySpan<int> numberOf, Span<PosedVertex> to)
    {
        int i = 0;
        foreach (ref readonly BoneRun run in part.Runs.AsSpan())
        {
            Matrix4x4 toWorld = Blend(bones, run.Weight);
            for (; i < run.End; i++)
            {
                if (numberOf[i] < 0)
                    continue;
                ref readonly SkinnedCorner corner = ref part.Corners[i];
                ref PosedVertex posed = ref to[numberOf[i]];
                Vector3 normal = Vector3.Normalize(Vector3.TransformNormal(corner.Normal, toWorld)) * short.MaxValue;
                posed.Position = Vector3.Transform(corner.Position, toWorld);
                posed.Color = corner.Color;
                posed.TextureCoordinate = corner.TextureCoordinate;
                (posed.NormalX, posed.NormalY, posed.NormalZ) = ((short)normal.X, (short)normal.Y, (short)normal.Z);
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
        public int FirstCorner;
        public int CandidateCount;
        public int CornerCount;
        public bool BothSides;

        /// <summary>Covers what is behind it, and need not be drawn where it is covered itself.</summary>
        public bool Solid;

        /// <summary>The shader still moves the corners, so that nobody knows yet what shows.</summary>
        public bool Whole;
    }
}
