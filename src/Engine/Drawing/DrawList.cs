/*
 * Turns the visible renderers and canvases of one camera into an ordered, batched list of draw
 * calls. Begin must come first, since it resets the list and sets the camera and matrices that the
 * rest reads. Build then lets the renderers in view add calls and instances, which land in
 * _unsorted and _instances, with a sort key and an index in _keys and _order. Sorting those two
 * together settles the order without moving the calls, and Batch follows it to fill Calls and copy
 * the instances to the shared FrameData. Calls and WritesDepth mean something only after Build.
 */
using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace Engine;

/// <summary>
/// What one camera draws in one frame, in the order of <see cref="SortKeys"/>. Neighbours that look the same become one call.
/// </summary>
internal sealed class DrawList(FrameData frame)
{
    /// <summary>
    /// Inclusive: a call of queue 2500 is still ordered as opaque, and a sky that is due goes
    /// before the first call above it.
    /// </summary>
    public const int LastOpaqueQueue = 2500;

    private static readonly int s_toImage = ShaderProperty.Id("_ToImage");

    private readonly ShaderValues _focusValues = new();

    /// <summary>Calls and instances as the renderers added them.</summary>
    private GrowingArray<DrawCall> _unsorted = new();
    /// <summary>
    /// FirstInstance of an unsorted call counts from the start of this array, that of a finished
    /// call from the start of Frame.Instances.
    /// </summary>
    private GrowingArray<Instance> _instances = new();
    private GrowingArray<ulong> _keys = new();
    /// <summary>
    /// Runs parallel to _keys: each entry is the index in _unsorted of the call that the key
    /// belongs to.
    /// </summary>
    private GrowingArray<int> _order = new();
    private Texture[] _lightMaps = [];

    public GrowingArray<DrawCall> Calls = new();

    public FrameData Frame { get; } = frame;

    /// <summary>
    /// Null before Begin and again after Clear, so members that read it work only in between.
    /// </summary>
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
        // A replacement shader of the camera decides in place of the material's own. An empty list
        // gives false.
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
            // A line of sight is Forward plus shares of right and up, which are largest in the
            // corners of the picture. This is the most height they can add, an off-centre
            // projection included. With a level Right, Up.Y 0.71 and M22 1.73 it is 0.41, so a
            // camera pitched down by 45 degrees (Forward.Y -0.71) sees only ground. Pitched by 20
            // degrees, 0.94 / 1.73 = 0.54 outweighs -0.34.
            float rise = (Math.Abs(ScreenAxes.Right.Y) * (1 + Math.Abs(projection.M31)) / Math.Abs(projection.M11))
                + (Math.Abs(ScreenAxes.Up.Y) * (1 + Math.Abs(projection.M32)) / Math.Abs(projection.M22));
            return !Camera.Orthographic && Forward.Y + rise < 0;
        }
    }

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

    /// <summary>Begins the list of a camera. Gives what it sees.</summary>
    public Frustum Begin(Camera camera, Texture[] lightMaps)
    {
        Clear();
        (Camera, _lightMaps) = (camera, lightMaps);
        Matrix4x4 view = camera.WorldToCamera;
        // Vectors are rows here, so the view comes first, and the camera's axes in the world are
        // the columns of its matrix.
        ViewProjection = view * camera.Projection;
        (Eye, Forward) = (camera.Transform.Position, new Vector3(view.M13, view.M23, view.M33));
        ScreenAxes = (new Vector3(view.M11, view.M21, view.M31), new Vector3(view.M12, view.M22, view.M32));
        return new Frustum(ViewProjection);
    }

    public void Build(ReadOnlySpan<Renderer> renderers, ReadOnlySpan<uint> layers, List<UiDrawList> canvases)
    {
        AddVisible(renderers, layers);
        foreach (UiDrawList canvas in canvases)
        {
            if (canvas.Camera != Camera)
                continue;
            ShowsUi = true;
            // Only a placeholder without material or instances. Batch puts the canvas's own
            // batches in its place once the order is known.
            _unsorted.Add(new DrawCall { Canvas = canvas });
            OrderLast(SortKeys.Canvas(canvas.SortOrder, _unsorted.Count - 1));
        }

        _keys.All.Sort(_order.All);
        Batch();
    }

    /// <summary>
    /// Sight lines of an orthographic camera are parallel, so the point doesn't matter there. In
    /// perspective the result is as long as the distance, not of length 1.
    /// </summary>
    public Vector3 TowardsEye(Vector3 point) => Camera.Orthographic ? -Forward : Eye - point;

    public void Add(Renderer renderer, Mesh mesh, int subMesh, Material? material, in Matrix4x4 place, Color tint)
    {
        if (!Draws(material))
            return;
        Texture? lightMap = LightMapOf(renderer, mesh, material);
        var look = InstanceLook.Of(renderer, material);
        // Must go in before NewCall, which counts back from the end of _instances. The last
        // argument carries either the place in the light map or the look's own values, so a
        // light-mapped instance goes without the latter.
        _instances.Add(new Instance(place, look.Color * tint.ToVector(), lightMap is null ? look.Values(0) : renderer.LightMapScaleOffset));
        ref DrawCall call = ref NewCall(renderer, material, instances: 1);
        (call.Mesh, call.SubMesh, call.LightMap) = (mesh, subMesh, lightMap);
        (call.Mirrored, call.ClampsTextures) = (Instance.IsMirrored(place.X, place.Y, place.Z), renderer is SpriteRenderer);
        Order(ref call, renderer, Vector3.Transform(mesh.Bounds.Center, place));
    }

    public void AddSkinned(Renderer renderer, Mesh mesh, int subMesh, Material? material, int firstBone, Vector3 center, bool mirrored)
    {
        if (!Draws(material))
            return;
        var look = InstanceLook.Of(renderer, material);
        // No matrix is set; the number of the first bone travels in the values instead.
        _instances.Add(new Instance { Color = look.Color, Values = look.Values(firstBone) });
        ref DrawCall call = ref NewCall(renderer, material, instances: 1);
        (call.Mesh, call.SubMesh, call.Skinned, call.Mirrored) = (mesh, subMesh, true, mirrored);
        Order(ref call, renderer, center);
    }

    /// <summary>Gives the room for the particles of one system.</summary>
    public Span<Instance> AddParticles(Renderer renderer, Mesh quad, Material? material, Vector3 center, int count)
    {
        if (count == 0 || !Draws(material))
            return [];
        // Handed out before it is filled: the caller must have written it by the time Batch copies
        // the instances. All particles of the system share one call, and so one place in the
        // order, taken from center.
        Span<Instance> room = _instances.Take(count);
        ref DrawCall call = ref NewCall(renderer, material, count);
        (call.Mesh, call.IsParticles, call.ClampsTextures) = (quad, true, true);
        Order(ref call, renderer, center);
        return room;
    }

    /// <summary>Something whose vertices were added to <see cref="FrameData"/> for this camera.</summary>
    public void AddStreamed(Renderer renderer, Material? material, Vector3 center, int firstIndex, int indexCount)
    {
        if (indexCount == 0 || !Draws(material))
            return;
        _instances.Add(new Instance(Matrix4x4.Identity, InstanceLook.Of(renderer, material).Color, default));
        ref DrawCall call = ref NewCall(renderer, material, instances: 1);
        (call.FirstIndex, call.IndexCount) = (firstIndex, indexCount);
        Order(ref call, renderer, center);
    }

    private static void Prefetch(ReadOnlySpan<Renderer> renderers, int turn)
    {
        // Three stages at staggered distances give each some turns to arrive before the next
        // builds on it: turn 10 fetches the object of renderer 19, the fields of 16 and the
        // contents of 13. Near the end of the span the stages drop out.
        if (turn + 9 < renderers.Length)
            CpuCache.Prefetch(renderers[turn + 9], lines: 5);
        if (turn + 6 < renderers.Length)
            renderers[turn + 6].PrefetchFields();
        if (turn + 3 < renderers.Length)
            renderers[turn + 3].PrefetchContents();
    }

    private static bool HasOnlyInstanceValues(ShaderValues overrides)
    {
        foreach (ref readonly ShaderValue value in overrides.All)
        {
            if (!InstanceLook.Holds(value.Property))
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
            // The masks run parallel to the renderers, so a hidden layer is skipped without
            // reading the renderer itself.
            if ((shown & layers[i]) == 0)
                continue;
            Prefetch(renderers, i);
            Renderer renderer = renderers[i];
            try
            {
                if (!renderer.IsIn(frustum, Frame))
                    continue;
                renderer.LastSeenFrame = frameNumber;
                // The renderer answers through the Add methods. If it throws halfway, a call
                // without a key is not drawn, because Batch walks _order, and later calls still
                // find their instances, because NewCall counts from the end.
                renderer.Collect(this);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, renderer.ToString());
            }
        }
    }

    /// <summary>
    /// The cast turns an index of -1 into 4294967295, so one comparison rejects both negative and
    /// too large ones.
    /// </summary>
    private Texture? LightMapOf(Renderer renderer, Mesh mesh, Material material) =>
        (uint)renderer.LightMapIndex < (uint)_lightMaps.Length && mesh.TakesLightMap
        && material.Shader.Program is ShaderProgram.Scenery or ShaderProgram.Ground && _lightMaps[renderer.LightMapIndex].IsAlive()
            ? _lightMaps[renderer.LightMapIndex]
            : null;

    private bool Draws([NotNullWhen(true)] Material? material) =>
        material.IsAlive() && (Camera.Replacement is not { } replacement || Camera.ReplacesAll || replacement.Replaces(material.Shader));

    /// <summary>The call's instances are the last ones that were added.</summary>
    private ref DrawCall NewCall(Renderer renderer, Material material, int instances)
    {
        // With 15 instances in the array, 5 of them new, FirstInstance becomes 10.
        ref DrawCall call = ref _unsorted.Take(1)[0];
        (call.Material, call.BatchKey, call.Queue) = (material, material.BatchKey, material.Queue);
        (call.FirstInstance, call.InstanceCount) = (_instances.Count - instances, instances);
        // Overrides that fit into the instance stay off the call, because CanTake refuses to merge
        // a call that has any.
        if (renderer.Overrides is { } overrides && !HasOnlyInstanceValues(overrides))
            call.Overrides = overrides;
        return ref call;
    }

    /// <summary>Gives the newest call its place in the drawing order.</summary>
    private void Order(ref DrawCall call, Renderer renderer, Vector3 center)
    {
        Material material = call.Material;
        if (call.Queue <= LastOpaqueQueue)
        {
            OrderLast(SortKeys.Opaque(call));
            if ((material.Shader.Features & ShaderFeatures.Silhouette) == 0 || Camera.Replacement is not null)
                return;
            // The copy points to the same unsorted instances, and Batch writes them out once more
            // for it.
            DrawCall silhouette = call with { IsSilhouette = true };
            _unsorted.Add(silhouette);
            OrderLast(SortKeys.Opaque(silhouette));
        }
        else if (call.Queue == Material.DecalQueue
            || (call.IsParticles && material.Shader.Kind == ShaderKind.Additive && !Camera.Orthographic))
        {
            // Additive particles sum to the same colour in whatever order they come, so no
            // distance is needed for the key.
            OrderLast(SortKeys.Unordered(renderer.SortingOrder, call));
        }
        else
        {
            // Depth along the view direction for an orthographic camera, which is negative for a
            // center behind Eye; otherwise the straight distance.
            float distance = Camera.Orthographic ? Vector3.Dot(center - Eye, Forward) : Vector3.Distance(center, Eye);
            OrderLast(SortKeys.Transparent(renderer.SortingOrder, call.Queue, distance, _unsorted.Count - 1));
        }
    }

    /// <summary>
    /// Must directly follow the adding of a call, because it files the key under the last index of
    /// _unsorted.
    /// </summary>
    private void OrderLast(ulong key)
    {
        _keys.Add(key);
        _order.Add(_unsorted.Count - 1);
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
            // Instances are copied in drawing order, so those of neighbours lie side by side and
            // merging only raises the count: calls of 1, 1 and 4 instances become one of 6. Canvas
            // and streamed calls have no mesh, so CanTake keeps them apart.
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
            // Each batch gets an instance of its own, which FirstInstance below finds as the last
            // one of the frame so far.
            Frame.Instances.Add(new Instance(Matrix4x4.Identity, material.Look.Color, default));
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
