using System.Numerics;

namespace Engine;

/// <summary>One call to the graphics card.</summary>
internal struct DrawCall
{
    public Material Material;

    /// <summary>Null for corners out of <see cref="FrameData"/>.</summary>
    public Mesh? Mesh;
    public int SubMesh;
    public int FirstInstance;
    public int InstanceCount;
    public int FirstCorner;
    public int CornerCount;

    /// <summary>Values of a renderer that can't travel with the instances.</summary>
    public ShaderValues? Overrides;

    /// <summary>Takes the place of the material's main texture.</summary>
    public Texture? Texture;

    /// <summary>In pixels of the target.</summary>
    public Rect? Clip;
    public bool Skinned;

    /// <summary>Number of the first one in <see cref="SoftwareSkinning"/>.</summary>
    public int FirstFigure;

    /// <summary>Turned inside out by a negative scale.</summary>
    public bool Mirrored;
}

/// <summary>
/// What one camera draws in one frame, in order: solid things by queue, shader, material and mesh; transparent ones by sorting order,
/// queue and distance. Neighbours that look the same become one call.
/// </summary>
internal sealed class DrawList(FrameData frame)
{
    public const int LastSolidQueue = 2500;

    private static readonly int s_mainColor = ShaderProperty.Id("_Color");
    private static readonly int s_highLight = ShaderProperty.Id("_HighLight");
    private static readonly int s_dissolve = ShaderProperty.Id("_Dissolve");

    private static readonly int s_toImage = ShaderProperty.Id("_ToImage");

    private readonly ShaderValues _focused = new();
    private Growing<Item> _items = new();
    private Growing<Instance> _unsorted = new();
    private ulong[] _keys = new ulong[64];
    private int[] _order = new int[64];
    private Vector3 _eye;
    private Vector3 _forward;
    private bool _flat;
    private Shader? _replacement;
    private bool _byRenderType;

    public FrameData Frame { get; } = frame;

    public Growing<DrawCall> Calls = new();

    public Camera Camera { get; private set; } = null!;

    public Matrix4x4 ViewProjection { get; private set; }

    public Vector3 Eye => _eye;

    /// <summary>What is right and up for who looks through the camera.</summary>
    public (Vector3 Right, Vector3 Up) ScreenAxes { get; private set; }

    /// <summary>Whether the camera shows a canvas; such cameras draw at the full resolution of the screen.</summary>
    public bool ShowsUi { get; private set; }

    public static bool TravelsWithInstance(int property) => property == s_mainColor || property == s_highLight || property == s_dissolve;

    /// <summary>Nothing that was drawn before stays alive because of a list that rests.</summary>
    public void Forget()
    {
        Camera = null!;
        _items.Clear();
        Calls.Clear();
    }

    public void Build(Camera camera, ReadOnlySpan<Renderer> renderers, List<UiDrawList> canvases, long frameNumber)
    {
        Camera = camera;
        Matrix4x4 worldToCamera = camera.WorldToCamera;
        ViewProjection = worldToCamera * camera.Projection;
        _eye = camera.Transform.Position;
        _forward = new Vector3(worldToCamera.M13, worldToCamera.M23, worldToCamera.M33);
        ScreenAxes = (new Vector3(worldToCamera.M11, worldToCamera.M21, worldToCamera.M31), new Vector3(worldToCamera.M12, worldToCamera.M22, worldToCamera.M32));
        _flat = camera.Orthographic;
        _replacement = camera.Replacement;
        _byRenderType = camera.ReplacementTag.Length > 0;
        ShowsUi = false;
        _items.Clear();
        _unsorted.Clear();
        Calls.Clear();

        var view = new ViewVolume(ViewProjection);
        uint layers = camera.LayerMask;
        foreach (Renderer renderer in renderers)
        {
            if ((layers & (1u << renderer.SceneObject.Layer)) == 0 || !view.Sees(renderer.Bounds))
                continue;
            renderer.LastSeenFrame = frameNumber;
            renderer.Collect(this);
        }

        foreach (UiDrawList canvas in canvases)
        {
            if (canvas.Camera == camera && canvas.IndexCount > 0)
                AddCanvas(canvas);
        }

        Sort();
        Join();
    }

    public Vector3 TowardsEye(Vector3 point) => _flat ? -_forward : _eye - point;

    public void Add(Renderer renderer, Mesh mesh, int subMesh, Material? material, in Matrix4x4 place, Color tint)
    {
        if (!Draws(material))
            return;
        Vector4 color = tint == Color.White ? MainColorOf(renderer, material) : MainColorOf(renderer, material) * new Vector4(tint.R, tint.G, tint.B, tint.A);
        _unsorted.Add(new Instance(place, color, new Vector4(Value(renderer, material, s_highLight), Value(renderer, material, s_dissolve), 0, 0)));
        Add(renderer, mesh, subMesh, material, Vector3.Transform(mesh.Bounds.Center, place), 1, place.GetDeterminant() < 0, false);
    }

    public void AddSkinned(Renderer renderer, Mesh mesh, int subMesh, Material? material, int firstBone, Vector3 center)
    {
        if (!Draws(material))
            return;
        _unsorted.Add(new Instance
        {
            Color = MainColorOf(renderer, material),
            Values = new Vector4(Value(renderer, material, s_highLight), Value(renderer, material, s_dissolve), firstBone, 0),
        });
        Add(renderer, mesh, subMesh, material, center, 1, false, true);
    }

    /// <summary>Room for many copies of one mesh that belong together, such as the particles of one system.</summary>
    public Span<Instance> AddMany(Renderer renderer, Mesh mesh, Material? material, Vector3 center, int count)
    {
        if (count == 0 || !Draws(material))
            return [];
        Span<Instance> room = _unsorted.Take(count);
        Add(renderer, mesh, 0, material, center, count, false, false);
        return room;
    }

    /// <summary>Something whose corners were added to <see cref="FrameData"/> for this camera.</summary>
    public void AddCorners(Renderer renderer, Material? material, Vector3 center, int firstCorner, int cornerCount)
    {
        if (cornerCount == 0 || !Draws(material))
            return;
        _unsorted.Add(new Instance(Matrix4x4.Identity, MainColorOf(renderer, material), default));
        Add(renderer, null, 0, material, center, 1, false, false);
        ref Item item = ref _items[_items.Count - 1];
        (item.FirstCorner, item.CornerCount) = (firstCorner, cornerCount);
    }

    public static Vector4 MainColorOf(Renderer renderer, Material material)
    {
        Vector4 color = material.Values.GetVector(s_mainColor, Vector4.One);
        return renderer.Overrides is null ? color : renderer.Overrides.GetVector(s_mainColor, color);
    }

    private static float Value(Renderer renderer, Material material, int property)
    {
        float value = material.Values.GetVector(property, default).X;
        return renderer.Overrides is null ? value : renderer.Overrides.GetVector(property, new Vector4(value)).X;
    }

    private bool Draws([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] Material? material) =>
        material.IsAlive() && (_replacement is null || !_byRenderType || _replacement.Replaces(material.Shader));

    private void Add(Renderer renderer, Mesh? mesh, int subMesh, Material material, Vector3 center, int count, bool mirrored, bool skinned)
    {
        ShaderValues? own = renderer.Overrides;
        if (own is not null && HasOnlyInstanceValues(own))
            own = null;
        int queue = Math.Clamp(material.Queue, 0, 8191);
        ulong key;
        if (queue <= LastSolidQueue)
        {
            key = ((ulong)queue << 50) | ((ulong)(material.Shader.Id & 0x3FF) << 40) | ((material.Look & 0xFFFFF) << 20) | ((ulong)(mesh?.Id ?? 0) & 0xFFFFF);
        }
        else
        {
            float distance = _flat ? Vector3.Dot(center - _eye, _forward) : Vector3.Distance(center, _eye);
            key = TransparentKey(renderer.SortingOrder, queue, distance, _items.Count);
        }

        Keep(key, new Item
        {
            Mesh = mesh,
            SubMesh = subMesh,
            Material = material,
            Look = material.Look,
            Overrides = own,
            FirstInstance = _unsorted.Count - count,
            InstanceCount = count,
            Mirrored = mirrored,
            Skinned = skinned,
        });
    }

    private void AddCanvas(UiDrawList canvas)
    {
        ShowsUi = true;
        int firstVertex = Frame.Vertices.Count, firstCorner = Frame.Corners.Count;
        canvas.Vertices.AsSpan(0, canvas.VertexCount).CopyTo(Frame.Vertices.Take(canvas.VertexCount));
        Span<int> corners = Frame.Corners.Take(canvas.IndexCount);
        for (int i = 0; i < corners.Length; i++)
            corners[i] = canvas.Indices[i] + firstVertex;

        // A canvas lies behind everything else of its own sorting order: effects show above their own panel.
        Keep(TransparentKey(canvas.SortOrder, 0, 0, _items.Count), new Item { Canvas = canvas, FirstCorner = firstCorner });
    }

    /// <summary>Sorting order, queue, then far before near; equal ones stay in the order in which they were added.</summary>
    private static ulong TransparentKey(int sortingOrder, int queue, float distance, int place)
    {
        ulong order = (ulong)(Math.Clamp(sortingOrder, short.MinValue, short.MaxValue) - short.MinValue);
        uint near = 0x7FFFFFFF - BitConverter.SingleToUInt32Bits(Math.Max(distance, 0));
        return (1UL << 63) | (order << 47) | ((ulong)queue << 34) | ((ulong)(near >> 9) << 12) | ((uint)place & 0xFFF);
    }

    private static bool HasOnlyInstanceValues(ShaderValues own)
    {
        foreach (ref readonly ShaderValue value in own.All)
        {
            if (!TravelsWithInstance(value.Property))
                return false;
        }

        return true;
    }

    private void Keep(ulong key, in Item item)
    {
        if (_items.Count == _keys.Length)
        {
            Array.Resize(ref _keys, _keys.Length * 2);
            Array.Resize(ref _order, _order.Length * 2);
        }

        _keys[_items.Count] = key;
        _order[_items.Count] = _items.Count;
        _items.Add(item);
    }

    private void Sort() => _keys.AsSpan(0, _items.Count).Sort(_order.AsSpan(0, _items.Count));

    /// <summary>Writes the instances in drawing order and makes one call of neighbours that look the same.</summary>
    private void Join()
    {
        int last = -1;
        for (int i = 0; i < _items.Count; i++)
        {
            ref Item item = ref _items[_order[i]];
            if (item.Canvas is not null)
            {
                AddCanvasCalls(item);
                last = -1;
                continue;
            }

            int firstInstance = Frame.Instances.Count;
            _unsorted.All.Slice(item.FirstInstance, item.InstanceCount).CopyTo(Frame.Instances.Take(item.InstanceCount));
            if (last >= 0 && item.LooksLike(_items[last]))
            {
                Calls[Calls.Count - 1].InstanceCount += item.InstanceCount;
                continue;
            }

            last = _order[i];
            Calls.Add(new DrawCall
            {
                Material = item.Material,
                Mesh = item.Mesh,
                SubMesh = item.SubMesh,
                FirstInstance = firstInstance,
                InstanceCount = item.InstanceCount,
                FirstCorner = item.FirstCorner,
                CornerCount = item.CornerCount,
                Overrides = item.Overrides,
                Skinned = item.Skinned,
                Mirrored = item.Mirrored,
            });
        }
    }

    private void AddCanvasCalls(in Item item)
    {
        foreach (UiBatch batch in item.Canvas!.Batches)
        {
            Material? material = batch.Material.IsAlive() ? batch.Material : Runtime.Current.Drawing.UiMaterial;
            Frame.Instances.Add(new Instance(Matrix4x4.Identity, material.Values.GetVector(s_mainColor, Vector4.One), default));
            Calls.Add(new DrawCall
            {
                Material = material,
                FirstInstance = Frame.Instances.Count - 1,
                InstanceCount = 1,
                FirstCorner = item.FirstCorner + batch.FirstIndex,
                CornerCount = batch.IndexCount,
                Texture = batch.Texture,
                Clip = batch.Clip,
                Overrides = (material.Shader.Features & ShaderFeatures.FocusHole) != 0 ? InUnitsOf(batch.Transform) : null,
            });
        }
    }

    /// <summary>The hole of a focus mask is given in the units of its image.</summary>
    private ShaderValues? InUnitsOf(Transform? image)
    {
        if (image is not null)
            _focused.SetMatrix(s_toImage, image.WorldToLocal);
        return _focused;
    }

    private struct Item
    {
        public Mesh? Mesh;
        public int SubMesh;
        public Material Material;
        public ulong Look;
        public ShaderValues? Overrides;
        public int FirstInstance;
        public int InstanceCount;
        public int FirstCorner;
        public int CornerCount;
        public UiDrawList? Canvas;
        public bool Mirrored;
        public bool Skinned;

        public readonly bool LooksLike(in Item other) =>
            Mesh is not null && Mesh == other.Mesh && SubMesh == other.SubMesh && Look == other.Look && Overrides is null && other.Overrides is null
            && Mirrored == other.Mirrored && Skinned == other.Skinned && Material.Queue == other.Material.Queue;
    }
}

/// <summary>The space that a camera sees.</summary>
internal readonly struct ViewVolume(in Matrix4x4 m)
{
    private readonly Vector4 _left = Side(m.M14 + m.M11, m.M24 + m.M21, m.M34 + m.M31, m.M44 + m.M41);
    private readonly Vector4 _right = Side(m.M14 - m.M11, m.M24 - m.M21, m.M34 - m.M31, m.M44 - m.M41);
    private readonly Vector4 _bottom = Side(m.M14 + m.M12, m.M24 + m.M22, m.M34 + m.M32, m.M44 + m.M42);
    private readonly Vector4 _top = Side(m.M14 - m.M12, m.M24 - m.M22, m.M34 - m.M32, m.M44 - m.M42);
    private readonly Vector4 _near = Side(m.M14 + m.M13, m.M24 + m.M23, m.M34 + m.M33, m.M44 + m.M43);
    private readonly Vector4 _far = Side(m.M14 - m.M13, m.M24 - m.M23, m.M34 - m.M33, m.M44 - m.M43);

    public bool Sees(in Bounds bounds)
    {
        Vector3 half = bounds.Size / 2;
        return Inside(_left, bounds.Center, half) && Inside(_right, bounds.Center, half)
            && Inside(_bottom, bounds.Center, half) && Inside(_top, bounds.Center, half)
            && Inside(_near, bounds.Center, half) && Inside(_far, bounds.Center, half);
    }

    private static Vector4 Side(float x, float y, float z, float w) => new(x, y, z, w);

    private static bool Inside(Vector4 side, Vector3 center, Vector3 half)
    {
        Vector3 normal = new(side.X, side.Y, side.Z);
        return Vector3.Dot(normal, center) + Vector3.Dot(Vector3.Abs(normal), half) + side.W >= 0;
    }
}
