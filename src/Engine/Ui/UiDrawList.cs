using System.Numerics;

namespace Engine;

/// <summary>One draw call of the UI: neighbours with equal texture, material and clip that all repeat the texture, or all don't.</summary>
public struct UiBatch
{
    public Texture? Texture;
    public Material? Material;

    /// <summary>In whole screen pixels; null for none.</summary>
    public Rect? Clip;
    public int FirstIndex;
    public int IndexCount;

    /// <summary>The texture repeats: the elements have texture coordinates beyond 0 to 1.</summary>
    public bool Tiles;

    /// <summary>Of its first element, for programs that count in the element's own units.</summary>
    public Transform? Transform;
}

/// <summary>What the drawing takes over from the UI for one canvas in one frame. Positions are world points.</summary>
/// <remarks>
/// An element joins an earlier draw call when nothing that lies between them in order overlaps it: what is seen stays the same,
/// and a row of buttons with icon and text costs two calls instead of two for each button.
/// </remarks>
public sealed class UiDrawList
{
    private Item[] _items = new Item[64];
    private int _itemCount;
    private Group[] _groups = new Group[16];
    private int _groupCount;

    /// <summary>What the vertices hold, element by element, from this frame or an earlier one.</summary>
    private Written[] _written = new Written[64];
    private int _writtenCount;

    /// <summary>All that an element's vertices and indices follow from.</summary>
    private readonly record struct Written(
        long MeshVersion, int FirstVertex, int FirstIndex, Matrix4x4 ToWorld, float Alpha, float Brightness);

    /// <summary>An element waiting for its draw call.</summary>
    private struct Item
    {
        public UiMesh Mesh;
        public Transform Transform;
        public PixelFit Fit;
        public float Alpha;
        public float Brightness;
        public PixelBounds Bounds;

        /// <summary>The next one in the same call; -1 for none.</summary>
        public int Next;
    }

    /// <summary>A draw call in the making.</summary>
    private struct Group
    {
        public Texture? Texture;
        public Material? Material;
        public PixelBounds? Clip;
        public bool Tiles;
        public PixelBounds Bounds;
        public int First;
        public int Last;
    }

    public Camera? Camera { get; internal set; }

    public int SortOrder { get; internal set; }

    public UiVertex[] Vertices { get; internal set; } = [];

    public int VertexCount { get; internal set; }

    public int[] Indices { get; internal set; } = [];

    public int IndexCount { get; internal set; }

    public List<UiBatch> Batches { get; } = [];

    /// <summary>Grows when vertices or indices changed: only then they go to the GPU again.</summary>
    internal long Version { get; private set; }

    /// <summary>Drops all references, so that an idle list keeps nothing alive.</summary>
    internal void Forget()
    {
        Camera = null;
        Batches.Clear();
    }

    internal void Begin(Camera camera, int sortOrder)
    {
        (Camera, SortOrder) = (camera, sortOrder);
        (_itemCount, _groupCount, VertexCount, IndexCount) = (0, 0, 0, 0);
        Batches.Clear();
    }

    internal void Add(Graphic graphic, in PixelFit fit, float alpha, in PixelBounds bounds, PixelBounds? clip)
    {
        if (_itemCount == _items.Length)
            Array.Resize(ref _items, _itemCount * 2);
        _items[_itemCount] = new Item
        {
            Mesh = graphic.Mesh,
            Transform = graphic.Transform,
            Fit = fit,
            Alpha = alpha,
            Brightness = graphic.Brightness,
            Bounds = bounds,
            Next = -1,
        };

        int at = FindGroup(graphic.Mesh.Texture, graphic.Material, clip, graphic.Mesh.Tiles, bounds);
        ref Group group = ref _groups[at];
        if (group.First < 0)
            (group.First, group.Bounds) = (_itemCount, bounds);
        else
            (_items[group.Last].Next, group.Bounds) = (_itemCount, group.Bounds.Around(bounds));
        group.Last = _itemCount++;
    }

    /// <summary>Writes the vertices in world points, one batch after the other. Those of unchanged elements stay as they are.</summary>
    internal void Finish()
    {
        if (_written.Length < _itemCount)
            Array.Resize(ref _written, _items.Length);
        int place = 0;
        for (int i = 0; i < _groupCount; i++)
        {
            ref Group group = ref _groups[i];
            int firstIndex = IndexCount;
            for (int item = group.First; item >= 0; item = _items[item].Next)
                Write(_items[item], place++);

            Batches.Add(new UiBatch
            {
                Texture = group.Texture,
                Material = group.Material,
                Clip = group.Clip?.ToRect(),
                FirstIndex = firstIndex,
                IndexCount = IndexCount - firstIndex,
                Tiles = group.Tiles,
                Transform = _items[group.First].Transform,
            });
        }

        _writtenCount = place;

        // What was destroyed since must not live on in here.
        _items.AsSpan(0, _itemCount).Clear();
        _groups.AsSpan(0, _groupCount).Clear();
    }

    private int FindGroup(Texture? texture, Material? material, PixelBounds? clip, bool tiles, in PixelBounds bounds)
    {
        for (int i = _groupCount - 1; i >= 0; i--)
        {
            ref Group group = ref _groups[i];
            if (group.Texture == texture && group.Material == material && group.Clip == clip && group.Tiles == tiles)
                return i;
            if (Covers(group, bounds))
                break;
        }

        if (_groupCount == _groups.Length)
            Array.Resize(ref _groups, _groupCount * 2);
        _groups[_groupCount] = new Group { Texture = texture, Material = material, Clip = clip, Tiles = tiles, First = -1, Last = -1 };
        return _groupCount++;
    }

    private bool Covers(in Group group, in PixelBounds bounds)
    {
        if (!group.Bounds.Overlaps(bounds))
            return false;
        for (int item = group.First; item >= 0; item = _items[item].Next)
        {
            if (_items[item].Bounds.Overlaps(bounds))
                return true;
        }

        return false;
    }

    private void Write(in Item item, int place)
    {
        ref readonly Matrix4x4 world = ref item.Transform.World;
        (Vector2 stretch, Vector2 shift) = item.Fit;
        Vector4 origin = (world.X * shift.X) + (world.Y * shift.Y) + world.W;
        var toWorld = Matrix4x4.Create(world.X * stretch.X, world.Y * stretch.Y, world.Z, origin);
        var now = new Written(item.Mesh.Version, VertexCount, IndexCount, toWorld, item.Alpha, item.Brightness);
        ref Written before = ref _written[place];
        bool sameMesh = place < _writtenCount
            && (before.MeshVersion, before.FirstVertex, before.FirstIndex) == (now.MeshVersion, now.FirstVertex, now.FirstIndex);
        bool sameColors = sameMesh && before.Alpha == now.Alpha && before.Brightness == now.Brightness;
        if (!sameMesh)
            WriteIndices(item.Mesh.Indices);
        if (!sameColors)
            CopyVertices(item);
        if (!sameColors || before.ToWorld != toWorld)
        {
            WritePositions(item.Mesh.Vertices, toWorld);
            before = now;
            Version++;
        }

        VertexCount += item.Mesh.Vertices.Length;
        IndexCount += item.Mesh.Indices.Length;
    }

    private void WriteIndices(ReadOnlySpan<int> indices)
    {
        Indices = WithRoomFor(Indices, IndexCount + indices.Length);
        Span<int> to = Indices.AsSpan(IndexCount, indices.Length);
        for (int i = 0; i < to.Length; i++)
            to[i] = indices[i] + VertexCount;
    }

    private void CopyVertices(in Item item)
    {
        ReadOnlySpan<UiVertex> vertices = item.Mesh.Vertices;
        Vertices = WithRoomFor(Vertices, VertexCount + vertices.Length);
        Span<UiVertex> to = Vertices.AsSpan(VertexCount, vertices.Length);
        vertices.CopyTo(to);
        int alpha = (int)((Math.Min(item.Alpha, 1) * 256) + 0.5f);
        for (int i = 0; i < to.Length && alpha < 256; i++)
            to[i].Color.A = (byte)((to[i].Color.A * alpha) >> 8);
        if (item.Brightness < 1)
            Darken(to, item.Brightness);
    }

    private void WritePositions(ReadOnlySpan<UiVertex> vertices, in Matrix4x4 toWorld)
    {
        Span<UiVertex> to = Vertices.AsSpan(VertexCount, vertices.Length);
        (Vector4 x, Vector4 y, Vector4 z, Vector4 origin) = (toWorld.X, toWorld.Y, toWorld.Z, toWorld.W);
        for (int i = 0; i < to.Length; i++)
        {
            ref readonly Vector3 point = ref vertices[i].Position;
            to[i].Position = ((x * point.X) + (y * point.Y) + ((z * point.Z) + origin)).AsVector3();
        }
    }

    private static void Darken(Span<UiVertex> vertices, float brightness)
    {
        foreach (ref UiVertex vertex in vertices)
        {
            Color32 c = vertex.Color;
            vertex.Color = new Color32((byte)(c.R * brightness), (byte)(c.G * brightness), (byte)(c.B * brightness), c.A);
        }
    }

    private static T[] WithRoomFor<T>(T[] array, int count)
    {
        if (array.Length < count)
            Array.Resize(ref array, Math.Max(1024, count * 2));
        return array;
    }
}

/// <summary>An upright rectangle on the screen, in pixels.</summary>
internal readonly record struct PixelBounds(float Left, float Bottom, float Right, float Top)
{
    public bool IsEmpty => Right <= Left || Top <= Bottom;

    public bool Overlaps(in PixelBounds other) =>
        Left < other.Right && other.Left < Right && Bottom < other.Top && other.Bottom < Top;

    public bool Holds(in PixelBounds other) =>
        Left <= other.Left && other.Right <= Right && Bottom <= other.Bottom && other.Top <= Top;

    public PixelBounds Around(in PixelBounds other) =>
        new(float.MinNative(Left, other.Left), float.MinNative(Bottom, other.Bottom),
            float.MaxNative(Right, other.Right), float.MaxNative(Top, other.Top));

    public PixelBounds Within(in PixelBounds other) =>
        new(Math.Max(Left, other.Left), Math.Max(Bottom, other.Bottom), Math.Min(Right, other.Right), Math.Min(Top, other.Top));

    public PixelBounds ToWholePixels() =>
        new(MathF.Round(Left), MathF.Round(Bottom), MathF.Round(Right), MathF.Round(Top));

    public Rect ToRect() => new(Left, Bottom, Math.Max(0, Right - Left), Math.Max(0, Top - Bottom));
}
