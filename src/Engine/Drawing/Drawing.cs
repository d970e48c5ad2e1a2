using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Everything that is drawn in a frame, and how. The same without a window, except that nothing reaches a GPU.</summary>
public sealed partial class Drawing
{
    private readonly ConcurrentQueue<Texture> _waitingTextures = new();
    private long _queuedUploads;
    private readonly List<DrawList> _lists = [];
    private readonly List<Camera> _drawingOrder = [];
    private readonly FrameData _frame = new();

    /// <summary>The layer bit of each running renderer: most cameras see few layers, and needn't touch the others' renderers.</summary>
    private GrowingArray<uint> _layers = new();
    private GrowingArray<Frustum> _views = new();
    private Texture? _uploading;
    private int _listCount;
    private bool _isPresentDue;

    /// <summary>What the UI shows in this frame, one list for each canvas. The UI fills it before <see cref="DrawFrame"/>.</summary>
    public List<UiDrawList> UiLists { get; } = [];

    /// <summary>Of the last finished frame.</summary>
    public FrameCounters Counters { get; private set; }

    /// <summary>Samples for each pixel of the world; the driver's limit caps it.</summary>
    public int AntiAliasing { get; set; }

    /// <summary>The game runs as ever, but the window keeps its last frame. For tours that hurry.</summary>
    public bool SkipsFrames { get; set; }

    internal Gpu? Gpu { get; private set; }

    internal RenderTexturePool RenderTextures { get; } = new();

    internal ShaderValues Globals { get; } = new();

    internal HashSet<string> Keywords { get; } = [];

    /// <summary>What canvases use where a graphic has no material of its own.</summary>
    internal Material UiMaterial { get; } = new(Shader.Find("Engine/Ui")!);

    internal Material SpriteMaterial { get; } = new(Shader.Find("Engine/Sprite")!);

    internal Mesh ParticleQuad { get; } = ParticleSystem.MakeQuad();

    internal ReadOnlySpan<DrawList> Lists => CollectionsMarshal.AsSpan(_lists)[.._listCount];

    /// <summary>Textures that were ever queued for the GPU, and those that have arrived. The first to go arrives first.</summary>
    internal long QueuedUploads => Interlocked.Read(ref _queuedUploads);

    internal long FinishedUploads { get; private set; }

    internal void QueueUpload(Texture texture)
    {
        if (Gpu is null)
            return;
        _waitingTextures.Enqueue(texture);
        Interlocked.Increment(ref _queuedUploads);
    }

    /// <summary>Sends decoded textures to the GPU until the time is used up, and deletes what was dropped.</summary>
    internal void Upload(double milliseconds)
    {
        RenderTextures.Trim(Runtime.Current.Clock.FrameCount);
        if (Gpu is null)
            return;
        Gpu.DeleteDropped();
        long end = Stopwatch.GetTimestamp() + (long)(milliseconds * Stopwatch.Frequency / 1000);
        while (Stopwatch.GetTimestamp() < end && (_uploading is not null || _waitingTextures.TryDequeue(out _uploading)))
        {
            if (!_uploading.IsDestroyed && !_uploading.IsUploaded && !Gpu.Textures.SendSlice(_uploading))
                continue;
            _uploading = null;
            FinishedUploads++;
        }
    }

    /// <summary>Moves particles and trails on by the frame's step.</summary>
    internal static void StepEffects()
    {
        Step(Running<ParticleSystem>());
        Step(Running<TrailRenderer>());
    }

    private static void Step(ReadOnlySpan<Renderer> renderers)
    {
        float step = Runtime.Current.Clock.DeltaTime;
        foreach (Renderer renderer in renderers)
        {
            try
            {
                renderer.Step(step);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, renderer.ToString());
            }
        }
    }

    /// <summary>Draws all cameras in order. The back buffer can be read until <see cref="Present"/>.</summary>
    internal void DrawFrame()
    {
        BuildLists();
        if (Gpu is null || SkipsFrames)
            return;
        if (_isPresentDue)
            Present(nextFrameIsDue: false);
        long start = Stopwatch.GetTimestamp();
        Gpu.Send(_frame);
        DrawLists(Gpu);
        Gpu.Counters.ProcessorMilliseconds = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        if (ShowCounters)
        {
            // OpenGL ES has no timer: only waiting for the GPU tells how long it works.
            start = Stopwatch.GetTimestamp();
            Gpu.Finish();
            Gpu.Counters.GpuMilliseconds = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            DrawCounters(Gpu);
        }

        Gpu.DrawInto(null, Runtime.Current.ScreenWidth, Runtime.Current.ScreenHeight);
        Counters = Gpu.TakeCounters();
    }

    /// <summary>
    /// Shows the finished frame in the window. A software driver may still be filling it. When time is short, the steps of the next
    /// frame run meanwhile, and this one is shown just before the next is drawn.
    /// </summary>
    internal void Present(bool nextFrameIsDue)
    {
        if (SkipsFrames)
            return;
        _isPresentDue = nextFrameIsDue && Gpu is { IsSoftware: true };
        if (_isPresentDue)
            Gpu!.Flush();
        else
            Runtime.Current.Window?.Present();
    }

    /// <summary>Decides what every camera draws, without a GPU.</summary>
    internal void BuildLists()
    {
        _frame.Clear();
        _drawingOrder.Clear();
        foreach (Camera camera in Camera.Running)
        {
            // Who draws into a texture that is gone must not draw on the screen instead.
            if (camera.Target is not { IsDestroyed: true })
                _drawingOrder.Add(camera);
        }

        _drawingOrder.Sort(static (a, b) => a.Order != b.Order ? a.Order.CompareTo(b.Order) : a.CreationOrder.CompareTo(b.CreationOrder));
        while (_lists.Count < _drawingOrder.Count)
            _lists.Add(new DrawList(_frame));
        _listCount = _drawingOrder.Count;
        for (int i = _listCount; i < _lists.Count; i++)
            _lists[i].Clear();
        Texture[] lightMaps = Newest<LightMaps>()?.Textures ?? [];
        _views.Clear();
        for (int i = 0; i < _listCount; i++)
        {
            Frustum view = _lists[i].Begin(_drawingOrder[i], lightMaps);
            if (_drawingOrder[i].LayerMask != 0)
                _views.Add(view);
        }

        Animation.Cull(Running<Animation>(), _views.All);
        ReadOnlySpan<Renderer> renderers = Running<Renderer>();
        ReadLayers(renderers);
        for (int i = 0; i < _listCount; i++)
            _lists[i].Build(renderers, _layers.All, UiLists);
    }

    private void ReadLayers(ReadOnlySpan<Renderer> renderers)
    {
        _layers.Clear();
        Span<uint> layers = _layers.Take(renderers.Length);
        for (int i = 0; i < layers.Length; i++)
            layers[i] = 1u << renderers[i].SceneObject.Layer;
    }

    private static ReadOnlySpan<T> Running<T>() where T : Component => Runtime.Current.Scenes.Running<T>().Items;

    private static T? Newest<T>() where T : Component => Running<T>() is [.., var newest] ? newest : null;

    internal void Open(Window window)
    {
        Gpu = new Gpu(window.Gl, window.IsEmbedded, Runtime.Current.Options.SoftwareDriver);
        Runtime.Current.Device.GraphicsName = Gpu.Name;
        Runtime.Current.Device.GraphicsShaderLevel = window.IsEmbedded ? 30 : 33;
    }

    internal void Close()
    {
        Gpu?.Dispose();
        Gpu = null;
    }
}

public sealed partial class Runtime
{
    public Drawing Drawing { get; } = new();

    /// <summary>Null when the engine runs without one.</summary>
    public Window? Window { get; private set; }

    private void OpenWindow()
    {
        Window = new Window(Options.Title, Options.Width, Options.Height, Options.Embedded);
        (ScreenWidth, ScreenHeight) = Window.PixelSize;
        Drawing.Open(Window);
        Drawing.ShowCounters = Options.ShowCounters;
    }

    internal void TakeScreenSize(Window window)
    {
        (int width, int height) = window.PixelSize;
        if ((width, height) == (ScreenWidth, ScreenHeight) || width <= 0 || height <= 0)
            return;
        SetScreenSize(width, height);
    }

    private void CloseWindow()
    {
        Drawing.Close();
        Window?.Dispose();
        Window = null;
    }
}
