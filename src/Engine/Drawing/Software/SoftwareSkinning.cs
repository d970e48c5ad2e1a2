/*
 * Turns the figures of a frame into world-space vertices and indices for the driver, or into lit
 * screen-space figures for the software rasterizer. Add only notes each figure and reserves its
 * part of the shared arrays. Run then makes room, lets Skin treat the figures one by one or in
 * parallel, and gathers the chosen indices in order. Vertices, Indices, IndicesOf and Crowd are
 * meaningful after Run. Clear has to come before the next round, because Run replaces the figures'
 * reserved positions by their final ones.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A vertex where its bones have put it in the world.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct SkinnedVertex
{
    /// <summary>
    /// In this order the fields take 12, 4, 8 and 8 bytes, 32 in all.
    /// </summary>
    public Vector3 Position;
    public Color32 Color;
    public Vector2 TextureCoordinate;
    /// <summary>
    /// Normals are scaled by 32767, so that 1 becomes the largest short.
    /// </summary>
    public short NormalX;
    public short NormalY;
    public short NormalZ;
    /// <summary>
    /// Fills the vertex up to 32 bytes.
    /// </summary>
    private readonly short _unused;
}

/// <summary>
/// Skins meshes on all cores, for drivers without a GPU behind them: those work through vertices and triangles on a single core. They
/// get only the triangles that may show, and none of the figures that go to the <see cref="CrowdRasterizer"/>.
/// </summary>
/// <remarks>
/// The loops are optimised from their first call. Left to the runtime, they would halve the frame rate for a crowd's first seconds.
/// </remarks>
internal sealed class SoftwareSkinning
{
    /// <summary>Fewer are done before other cores have woken up.</summary>
    private const int ManyIndices = 60_000;

    private readonly ParallelWork _skinning;
    private GrowingArray<Figure> _figures = new();
    private GrowingArray<CrowdShading> _shadings = new();
    private CrowdFigure[] _crowd = [];
    private SkinnedVertex[] _vertices = [];
    /// <summary>
    /// Positions in pixels, with depth in Z and the reciprocal of the clip-space W in W. Each
    /// figure owns the stretch from its FirstVertex on, as in _lights and _numbers.
    /// </summary>
    private Vector4[] _places = [];
    private Vector4[] _lights = [];
    /// <summary>
    /// From a vertex of the part to its number among those passed to the driver, or -1 if no kept
    /// triangle uses it.
    /// </summary>
    private int[] _numbers = [];
    /// <summary>
    /// The triangles that survive culling. A figure's stretch begins at a third of its FirstIndex,
    /// as there is one entry for three indices.
    /// </summary>
    private ScreenTriangle[] _candidates = [];
    /// <summary>
    /// Indices for the driver, with gaps between the figures until Run closes them.
    /// </summary>
    private int[] _chosen = [];
    /// <summary>
    /// Vertices handed to the driver so far. Several threads raise it at once, so during Run it may
    /// change only through Interlocked.
    /// </summary>
    private int _vertexCount;
    /// <summary>
    /// What would be needed if every vertex of every figure went to the driver. It also gives the
    /// next figure its place.
    /// </summary>
    private int _maxVertices;
    private int _maxIndices;
    /// <summary>
    /// This and the next two are set by Run before any call of Skin, which receives nothing but a
    /// number, and stay unchanged while it works.
    /// </summary>
    private FrameData _frame = null!;
    private Matrix4x4 _toPixels;
    private TriangleCulling _culling;

    /// <summary>Indices of the triangles of all figures, in the order in which these were added.</summary>
    public GrowingArray<int> Indices = new();

    public SoftwareSkinning() => _skinning = new ParallelWork(Skin);

    /// <summary>Figures since the last <see cref="Clear"/>.</summary>
    public int Count => _figures.Count;

    public Span<SkinnedVertex> Vertices => _vertices.AsSpan(0, _vertexCount);

    /// <summary>One for each figure, without triangles where the driver draws it. Empty when it draws all.</summary>
    public ReadOnlyMemory<CrowdFigure> Crowd => _crowd.AsMemory(0, _shadings.Count > 0 ? Count : 0);

    public void Clear()
    {
        // Must precede the clearing of _figures, which sets Count to 0. Skin writes an entry only
        // for figures it gives to the rasterizer, so an old one would otherwise show up again. The
        // array may be shorter than Count if Run was not called.
        _crowd.AsSpan(0, Math.Min(Count, _crowd.Length)).Clear();
        _figures.Clear();
        _shadings.Clear();
        Indices.Clear();
        (_vertexCount, _maxVertices, _maxIndices) = (0, 0, 0);
    }

    /// <param name="shader">What the camera draws them with.</param>
    /// <param name="shading">Null leaves them to the driver.</param>
    public void Add(in DrawCall call, ReadOnlySpan<Instance> instances, Shader shader, in CrowdShading? shading)
    {
        SkinnedPart part = call.Mesh!.SoftwarePart(call.SubMesh);
        // Stored once for the call. All its instances refer to it by index.
        if (shading.HasValue)
            _shadings.Add(shading.Value);
        foreach (ref readonly Instance instance in instances)
        {
            _figures.Add(new Figure
            {
                Part = part,
                Color = instance.Color,
                Flash = instance.Values.X,
                FirstBone = (int)instance.Values.Z,
                FirstVertex = _maxVertices,
                FirstIndex = _maxIndices,
                Shading = shading.HasValue ? _shadings.Count - 1 : -1,

                // Which side of a mirrored mesh shows is left to the driver.
                DoubleSided = shader.DoubleSided || call.Material.DoubleSided || call.Mirrored,
                MovesInShader = (shader.Features & (ShaderFeatures.Sway | ShaderFeatures.Flap)) != 0,
            });
            // Reserving the full size up front keeps the figures' stretches apart, so that threads
            // can fill them without locks.
            _maxVertices += part.Vertices.Length;
            _maxIndices += part.Triangles.Length;
        }
    }

    /// <summary>Where the triangles of a figure stand in <see cref="Indices"/>.</summary>
    public (int First, int End) IndicesOf(int figure) =>
        (_figures[figure].FirstIndex, _figures[figure].FirstIndex + _figures[figure].IndexCount);

    public void Run(FrameData bones, in Matrix4x4 viewProjection, int width, int height, int samples)
    {
        // Has to come first: Skin cuts its slices from these arrays and cannot enlarge them while
        // other threads write.
        MakeRoom();
        (_frame, _culling) = (bones, new TriangleCulling(width, height, samples));
        // Moves clip space from -1..1 to pixels, and depth to 0..1. At a width of 800, x = -1
        // lands on 0, x = 0 on 400 and x = 1 on 800, once divided by W.
        var half = new Vector3(width, height, 1) / 2;
        _toPixels = viewProjection * (Matrix4x4.CreateScale(half) with { Translation = half });
        if (_maxIndices >= ManyIndices)
        {
            _skinning.Run(Count);
        }
        else
        {
            for (int i = 0; i < Count; i++)
                Skin(i);
        }

        // Runs on one thread after all skinning is done, which keeps the order of adding whatever
        // order the figures were finished in. Figures for the rasterizer have an IndexCount of 0
        // and copy nothing.
        foreach (ref Figure figure in _figures.All)
        {
            int first = Indices.Count;
            _chosen.AsSpan(figure.FirstIndex, figure.IndexCount).CopyTo(Indices.Take(figure.IndexCount));
            figure.FirstIndex = first;
        }
    }

    private void MakeRoom()
    {
        // Half as much again, so that a slowly growing crowd does not allocate in each frame. Old
        // contents may be lost, as each Run writes them anew.
        int room = _maxVertices * 3 / 2;
        if (_vertices.Length < _maxVertices)
            (_vertices, _places, _lights, _numbers) = (new SkinnedVertex[room], new Vector4[room], new Vector4[room], new int[room]);
        // Both grow together, so testing one is enough: 1200 indices make room for 1800, and for
        // the 600 triangles these amount to.
        if (_chosen.Length < _maxIndices)
            (_chosen, _candidates) = (new int[_maxIndices * 3 / 2], new ScreenTriangle[_maxIndices / 2]);
        if (_crowd.Length < Count)
            _crowd = new CrowdFigure[Count * 2];
    }

    /// <summary>
    /// Runs for several figures at once. It writes only to its own figure, its own stretches and
    /// its own entry in _crowd. The vertices for the driver are the exception, and PassToDriver
    /// reserves a range of them atomically.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void Skin(int number)
    {
        ref Figure figure = ref _figures[number];
        SkinnedPart part = figure.Part;
        // A bone takes three vectors, the rows of a 3×4 matrix.
        ReadOnlySpan<Vector4> bones = _frame.Bones.All[(figure.FirstBone * 3)..];
        Memory<Vector4> places = _places.AsMemory(figure.FirstVertex, part.Vertices.Length);
        (Vector4 low, Vector4 high) = PlaceOnScreen(part, bones, places.Span);
        Memory<ScreenTriangle> triangles = _candidates.AsMemory(figure.FirstIndex / 3, part.Triangles.Length / 3);
        triangles = triangles[..Cull(figure, places.Span, triangles.Span)];
        // A figure goes to the driver if it has no shading or its box is too large. An endless box
        // fails the comparison too, so no figure with a vertex lacking a place reaches the
        // rasterizer.
        if (figure.Shading < 0 || !Vector2.LessThanAll((high - low).AsVector2(), new Vector2(CrowdRasterizer.MaxFigureSide)))
        {
            PassToDriver(ref figure, bones, triangles.Span);
        }
        else if (_culling.Covers(low, high, out PixelBox box))
        {
            ref readonly CrowdShading shading = ref _shadings[figure.Shading];
            Memory<Vector4> lights = _lights.AsMemory(figure.FirstVertex, part.Vertices.Length);
            // The first vertex stands for the whole figure, which gets a single fog colour.
            Vector4 fog = shading.FogColorAt(Vector4.Transform(part.Vertices[0].Position, Blend(bones, part.Runs[0].Weight)));
            Light(figure, bones, shading, lights.Span);
            _crowd[number] =
                new CrowdFigure(part, box, triangles, places, lights, shading.Texture, shading.SecondTexture, fog, figure.Flash);
        }
    }

    /// <summary>Gives the box around all. A vertex behind the camera or at infinity has no place, and makes the box endless.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private (Vector4 Low, Vector4 High) PlaceOnScreen(SkinnedPart part, ReadOnlySpan<Vector4> bones, Span<Vector4> places)
    {
        // An inverted box, which the first vertex with a place replaces.
        Vector4 low = Vector4.PositiveInfinity, high = Vector4.NegativeInfinity;
        BindPoseVertex[] vertices = part.Vertices;
        int i = 0;
        foreach (ref readonly BoneRun run in part.Runs.AsSpan())
        {
            Matrix4x4 toScreen = Blend(bones, run.Weight) * _toPixels;
            for (; i < run.End; i++)
            {
                Vector4 screen = Vector4.Transform(vertices[i].Position, toScreen);
                if (screen.W > 0.001f && screen.Z > 0 && float.IsFinite(screen.X + screen.Y))
                {
                    // Dividing after W was set to 1 leaves the reciprocal of the old W there.
                    Vector4 place = places[i] = (screen with { W = 1 }) / screen.W;
                    (low, high) = (Vector4.MinNative(low, place), Vector4.MaxNative(high, place));
                }
                else
                {
                    (places[i], low, high) = (Vector4.NaN, Vector4.NegativeInfinity, Vector4.PositiveInfinity);
                }
            }
        }

        return (low, high);
    }

    /// <summary>
    /// Writes each triangle to the next free entry and advances only if it is kept, so a rejected
    /// one is overwritten and the loop needs no unpredictable branch. The count never overtakes the
    /// triangle being read, hence room for all triangles is enough.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private int Cull(in Figure figure, ReadOnlySpan<Vector4> at, Span<ScreenTriangle> kept)
    {
        (TriangleCulling culling, int[] indices, int count) = (_culling, figure.Part.Triangles, 0);
        (bool doubleSided, bool keepsAll) = (figure.DoubleSided, figure.MovesInShader);
        for (int i = 0; i + 2 < indices.Length; i += 3)
        {
            bool shows = culling.Shows(at[indices[i]], at[indices[i + 1]], at[indices[i + 2]], doubleSided, out PixelBox box);
            kept[count] = new ScreenTriangle(box, i);
            count += Unsafe.BitCast<bool, byte>(shows | keepsAll);
        }

        return count;
    }

    /// <summary>
    /// Uses the same runs as PlaceOnScreen, but blends to world space, where lights, eye and fog
    /// are given. Only figures that the rasterizer draws come here.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Light(in Figure figure, ReadOnlySpan<Vector4> bones, in CrowdShading shading, Span<Vector4> lights)
    {
        BindPoseVertex[] vertices = figure.Part.Vertices;
        int i = 0;
        foreach (ref readonly BoneRun run in figure.Part.Runs.AsSpan())
        {
            Matrix4x4 toWorld = Blend(bones, run.Weight);
            for (; i < run.End; i++)
            {
                // The W of the normal is 0, which keeps the translation of the bones out of it.
                Vector4 normal = Vector4.Normalize(Vector4.Transform(vertices[i].Normal.AsVector4(), toWorld));
                lights[i] = shading.At(Vector4.Transform(vertices[i].Position, toWorld), normal, figure.Color);
            }
        }
    }

    /// <summary>Brings the triangles into the world. Vertices get new indices in the order of their first use.</summary>
    private void PassToDriver(ref Figure figure, ReadOnlySpan<Vector4> bones, ReadOnlySpan<ScreenTriangle> triangles)
    {
        SkinnedPart part = figure.Part;
        Span<int> numberOf = _numbers.AsSpan(figure.FirstVertex, part.Vertices.Length);
        // Setting IndexCount here is what makes the driver draw the figure. It stays 0 otherwise.
        Span<int> indices = _chosen.AsSpan(figure.FirstIndex, figure.IndexCount = triangles.Length * 3);
        numberOf.Fill(-1);
        int used = 0, count = 0;
        foreach (ScreenTriangle triangle in triangles)
        {
            foreach (int vertex in part.Triangles.AsSpan(triangle.First, 3))
            {
                // Triangles 7, 2, 5 and 5, 2, 9 become 0, 1, 2 and 2, 1, 3, with four vertices
                // used.
                if (numberOf[vertex] < 0)
                    numberOf[vertex] = used++;
                indices[count++] = numberOf[vertex];
            }
        }

        // Add returns the new total, so subtracting gives the start of the reserved range: 100
        // before and 40 used give 140 - 40 = 100. Which figure comes first depends on the threads,
        // but its indices are shifted to match.
        int first = Interlocked.Add(ref _vertexCount, used) - used;
        foreach (ref int index in indices)
            index += first;
        PlaceInWorld(part, bones, numberOf, _vertices.AsSpan(first, used));
    }

    /// <summary>
    /// Walks the part in the order of its runs, to blend once for each, and writes to the places
    /// that numberOf assigns.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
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

    /// <summary>
    /// Gives the weighted sum of up to four bones as a matrix for row vectors. It relies on weights
    /// that SkinnedPart has checked: numbers in range and shares that add up to 1.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static Matrix4x4 Blend(ReadOnlySpan<Vector4> bones, in BoneWeight weight)
    {
        (int bone, float share) = (weight.Bone0 * 3, weight.Weights.X);
        Vector4 x = bones[bone] * share, y = bones[bone + 1] * share, z = bones[bone + 2] * share;
        // A first share of 1 leaves nothing for the other three, which saves their reads.
        if (share < 1)
        {
            Include(weight.Bone1, weight.Weights.Y, bones, ref x, ref y, ref z);
            Include(weight.Bone2, weight.Weights.Z, bones, ref x, ref y, ref z);
            Include(weight.Bone3, weight.Weights.W, bones, ref x, ref y, ref z);
        }

        // Transposes: the rows of the bones become columns, and their W, the translation, becomes
        // the last row.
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
        public Vector4 Color;
        public float Flash;
        /// <summary>
        /// Counts bones, not vectors, hence the factor of 3 in Skin.
        /// </summary>
        public int FirstBone;
        public int FirstVertex;
        /// <summary>
        /// A position in _chosen until the end of Run, and in Indices from then on.
        /// </summary>
        public int FirstIndex;
        public int IndexCount;

        /// <summary>-1 for none.</summary>
        public int Shading;
        public bool DoubleSided;

        /// <summary>The shader still moves the vertices, so that nobody knows yet what shows.</summary>
        public bool MovesInShader;
    }
}
