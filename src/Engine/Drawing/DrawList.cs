using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace Engine;

/// <summary>
/// What one camera draws in one frame, in the order of <see cref="SortKeys"/>. Neighbours that look the same become one call.
/// </summary>
internal sealed class DrawList(FrameData frame)
{
    public const int LastOpaqueQueue = 2500;

    private static readonly int s_mainColor = ShaderProperty.Id("_Color");
    private static readonly int s_highLight = ShaderProperty.Id("_HighLight");
    private static readonly int s_dissolve = ShaderProperty.Id("_Dissolve");
    private static readonly int s_toImage = ShaderProperty.Id("_ToImage");

    private readonly ShaderValues _focusValues = new();

    /// <summary>Calls and instances as the renderers added them.</summary>
    private GrowingArray<DrawCall> _unsorted = new();
    private GrowingArray<Instance> _instances = new();
    private GrowingArray<ulong> _keys = new();
    private GrowingArray<int> _order = new();
    private Texture[] _lightMaps = [];

    public GrowingArray<DrawCall> Calls = new();

    public FrameData Frame { get; } = frame;

    public Camera Camera { get; private set; } = null!;

    public Matrix4x4 ViewProjection { get; private set; }

    public Vector3 Eye { get; private set; }

    public Vector3 Forward { get; private set; }

    /// <summary>What is right and up for who looks through the camera.</summary>
    public (Vector3 Right, Vector3 Up) ScreenAxes { get; private set; }

    /// <summary>Whether a canvas belongs to the camera; such cameras draw at the full resolution of the screen.</summary>
    public bool ShowsUi { get; private set; }

    /// <summary>False when all of it blends, as a UI mostly does.</summary>
    public bool WritesDepth
    {
        get
        {
            foreach (ref readonly DrawCall call in Calls.All)
            {
                if ((Camera.Replacement ?? call.Material.Shader).WritesDepth)
                    return true;
            }

            return false;
        }
    }

    /// <summary>Every line of sight runs downwards.</summary>
    public bool SeesOnlyGround
    {
        get
        {
            Matrix4x4 projection = Camera.Projection;
            float rise = (Math.Abs(ScreenAxes.Right.Y) * (1 + Math.Abs(projection.M31)) / Math.Abs(projection.M11))
                + (Math.Abs(ScreenAxes.Up.Y) * (1 + Math.Abs(projection.M32)) / Math.Abs(projection.M22));
            return !Camera.Orthographic && Forward.Y + rise < 0;
        }
    }

    public static bool TravelsWithInstance(int property) => property == s_mainColor || property == s_highLight || property == s_dissolve;

    public static Vector4 MainColorOf(Renderer renderer, Material material) => ValueOf(renderer, material, s_mainColor, Vector4.One);

    /// <summary>Drops all references, so that an idle list keeps nothing alive.</summary>
    public void Clear()
    {
        (Camera, _lightMaps, ShowsUi) = (null!, [], false);
        _unsorted.Clear();
        _instances.Clear();
        _keys.Clear();
        _order.Clear();
        Calls.Clear();
    }

    public void Build(
        Camera camera, ReadOnlySpan<Renderer> renderers, ReadOnlySpan<uint> layers, List<UiDrawList> canvases, Texture[] lightMaps)
    {
        Clear();
        (Camera, _lightMaps) = (camera, lightMaps);
        Matrix4x4 view = camera.WorldToCamera;
        ViewProjection = view * camera.Projection;
        (Eye, Forward) = (camera.Transform.Position, new Vector3(view.M13, view.M23, view.M33));
        ScreenAxes = (new Vector3(view.M11, view.M21, view.M31), new Vector3(view.M12, view.M22, view.M32));
        AddVisible(renderers, layers);
        foreach (UiDrawList canvas in canvases)
        {
            if (canvas.Camera != camera)
                continue;
            ShowsUi = true;
            Keep(SortKeys.Canvas(canvas.SortOrder, _unsorted.Count), new DrawCall { Canvas = canvas });
        }

        _keys.All.Sort(_order.All);
        Batch();
    }

    public Vector3 TowardsEye(Vector3 point) => Camera.Orthographic ? -Forward : Eye - point;

    public void Add(Renderer renderer, Mesh mesh, int subMesh, Material? material, in Matrix4x4 place, Color tint)
    {
        if (!Draws(material))
            return;
        Texture? lightMap = LightMapOf(renderer, mesh, material);
        Vector4 values = lightMap is null ? InstanceValues(renderer, material, 0) : renderer.LightMapScaleOffset;
        _instances.Add(new Instance(place, MainColorOf(renderer, material) * tint.ToVector(), values));
        Add(renderer, Vector3.Transform(mesh.Bounds.Center, place), new DrawCall
        {
            Material = material,
            Mesh = mesh,
            SubMesh = subMesh,
            InstanceCount = 1,
            LightMap = lightMap,
            Mirrored = place.GetDeterminant() < 0,
            ClampsTextures = renderer is SpriteRenderer,
        });
    }

    public void AddSkinned(Renderer renderer, Mesh mesh, int subMesh, Material? material, int firstBone, Vector3 center, bool mirrored)
    {
        if (!Draws(material))
            return;
        _instances.Add(new Instance { Color = MainColorOf(renderer, material), Values = InstanceValues(renderer, material, firstBone) });
        Add(renderer, center,
            new DrawCall { Material = material, Mesh = mesh, SubMesh = subMesh, InstanceCount = 1, Skinned = true, Mirrored = mirrored });
    }

    /// <summary>Gives the room for the particles of one system.</summary>
    public Span<Instance> AddParticles(Renderer renderer, Mesh quad, Material? material, Vector3 center, int count)
    {
        if (count == 0 || !Draws(material))
            return [];
        Span<Instance> room = _instances.Take(count);
        Add(renderer, center,
            new DrawCall { Material = material, Mesh = quad, InstanceCount = count, IsParticles = true, ClampsTextures = true });
        return room;
    }

    /// <summary>Something whose vertices were added to <see cref="FrameData"/> for this camera.</summary>
    public void AddStreamed(Renderer renderer, Material? material, Vector3 center, int firstIndex, int indexCount)
    {
        if (indexCount == 0 || !Draws(material))
            return;
        _instances.Add(new Instance(Matrix4x4.Identity, MainColorOf(renderer, material), default));
        Add(renderer, center, new DrawCall { Material = material, InstanceCount = 1, FirstIndex = firstIndex, IndexCount = indexCount });
    }

    private static Vector4 InstanceValues(Renderer renderer, Material material, int firstBone) =>
        new(ValueOf(renderer, material, s_highLight, default).X, ValueOf(renderer, material, s_dissolve, default).X, firstBone, 0);

    private static Vector4 ValueOf(Renderer renderer, Material material, int property, Vector4 otherwise)
    {
        Vector4 value = material.Values.GetVector(property, otherwise);
        return renderer.Overrides?.GetVector(property, value) ?? value;
    }

    private static bool HasOnlyInstanceValues(ShaderValues overrides)
    {
        foreach (ref readonly ShaderValue value in overrides.All)
        {
            if (!TravelsWithInstance(value.Property))
                return false;
        }

        return true;
    }

    /// <summary>A renderer that fails costs only itself.</summary>
    private void AddVisible(ReadOnlySpan<Renderer> renderers, ReadOnlySpan<uint> layers)
    {
        var frustum = new Frustum(ViewProjection);
        (uint shown, long frameNumber) = (Camera.LayerMask, Runtime.Current.Clock.FrameCount);
        for (int i = 0; i < renderers.Length; i++)
        {
            if ((shown & layers[i]) == 0)
                continue;
            Renderer renderer = renderers[i];
            try
            {
                if (!renderer.IsIn(frustum, Frame))
                    continue;
                renderer.LastSeenFrame = frameNumber;
                renderer.Collect(this);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, renderer.ToString());
            }
        }
    }

    private Texture? LightMapOf(Renderer renderer, Mesh mesh, Material material) =>
        (uint)renderer.LightMapIndex < (uint)_lightMaps.Length && mesh.TakesLightMap
        && material.Shader.Program is ShaderProgram.Scenery or ShaderProgram.Ground && _lightMaps[renderer.LightMapIndex].IsAlive()
            ? _lightMaps[renderer.LightMapIndex]
            : null;

    private bool Draws([NotNullWhen(true)] Material? material) =>
        material.IsAlive() && (Camera.Replacement is not { } replacement || Camera.ReplacesAll || replacement.Replaces(material.Shader));

    /// <summary>The call's instances are the last ones that were added.</summary>
    private void Add(Renderer renderer, Vector3 center, DrawCall call)
    {
        call.FirstInstance = _instances.Count - call.InstanceCount;
        if (renderer.Overrides is { } overrides && !HasOnlyInstanceValues(overrides))
            call.Overrides = overrides;
        Material material = call.Material;
        if (material.Queue <= LastOpaqueQueue)
        {
            Keep(SortKeys.Opaque(call), call);
            call.IsSilhouette = (material.Shader.Features & ShaderFeatures.Silhouette) != 0 && Camera.Replacement is null;
            if (call.IsSilhouette)
                Keep(SortKeys.Opaque(call), call);
        }
        else if (material.Queue == Material.DecalQueue
            || (call.IsParticles && material.Shader.Kind == ShaderKind.Additive && !Camera.Orthographic))
        {
            Keep(SortKeys.Unordered(renderer.SortingOrder, call), call);
        }
        else
        {
            float distance = Camera.Orthographic ? Vector3.Dot(center - Eye, Forward) : Vector3.Distance(center, Eye);
            Keep(SortKeys.Transparent(renderer.SortingOrder, material.Queue, distance, _unsorted.Count), call);
        }
    }

    private void Keep(ulong key, in DrawCall call)
    {
        _keys.Add(key);
        _order.Add(_unsorted.Count);
        _unsorted.Add(call);
    }

    /// <summary>Writes the instances in drawing order and makes one call of neighbours that look the same.</summary>
    private void Batch()
    {
        foreach (int next in _order.All)
        {
            ref DrawCall call = ref _unsorted[next];
            if (call.Canvas is { } canvas)
            {
                AddCanvasCalls(canvas);
                continue;
            }

            int firstInstance = Frame.Instances.Count;
            _instances.All.Slice(call.FirstInstance, call.InstanceCount).CopyTo(Frame.Instances.Take(call.InstanceCount));
            if (Calls.Count > 0 && Calls[Calls.Count - 1].CanTake(call))
                Calls[Calls.Count - 1].InstanceCount += call.InstanceCount;
            else
                Calls.Add(call with { FirstInstance = firstInstance });
        }
    }

    private void AddCanvasCalls(UiDrawList canvas)
    {
        foreach (UiBatch batch in canvas.Batches)
        {
            Material material = batch.Material.IsAlive() ? batch.Material : Runtime.Current.Drawing.UiMaterial;
            Frame.Instances.Add(new Instance(Matrix4x4.Identity, material.Values.GetVector(s_mainColor, Vector4.One), default));
            Calls.Add(new DrawCall
            {
                Material = material,
                Canvas = canvas,
                FirstInstance = Frame.Instances.Count - 1,
                InstanceCount = 1,
                FirstIndex = batch.FirstIndex,
                IndexCount = batch.IndexCount,
                Texture = batch.Texture,
                ClampsTextures = !batch.Tiles,
                Clip = batch.Clip,
                Overrides = (material.Shader.Features & ShaderFeatures.FocusHole) != 0 ? FocusValues(batch.Transform) : null,
            });
        }
    }

    /// <summary>The hole of a focus mask is given in the units of its image.</summary>
    private ShaderValues FocusValues(Transform? image)
    {
        if (image is not null)
            _focusValues.SetMatrix(s_toImage, image.WorldToLocal);
        return _focusValues;
    }
}
