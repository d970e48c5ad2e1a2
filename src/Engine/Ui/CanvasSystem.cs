using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>All canvases of a runtime: fits them to their cameras and turns them into draw lists.</summary>
internal sealed class CanvasSystem
{
    /// <summary>UI units from the middle of the screen beyond which an element is not even built.</summary>
    private const float FarAway = 6000;

    private readonly List<Canvas> _canvases = [];
    private readonly List<UiDrawList> _drawLists = [];
    private readonly UiMeshBuilder _builder = new();
    private int _drawListCount;
    private Font? _builtInFont;

    /// <summary>The tree that is being walked, and what it looks like from its camera.</summary>
    private Canvas _root = null!;
    private Camera _camera = null!;
    private CameraPixels _pixels;

    /// <summary>What holds for a part of the tree while it is walked.</summary>
    private struct Scope
    {
        public UiDrawList List;
        public bool IsDrawn;
        public float Alpha;
        public PixelBounds Clip;
        public bool IsMasked;
    }

    public List<Font> Fonts { get; } = [];

    public Font BuiltInFont => _builtInFont ??= new Font(Font.BuiltInName, null);

    public List<UiVertex> EffectStream { get; } = [];

    public long MeshesBuilt { get; set; }

    public TextLayout TextLayout { get; } = new();

    /// <summary>Screen pixels for a UI unit: the scale at which glyphs are drawn.</summary>
    public float PixelsPerUnit { get; private set; } = 1;

    /// <summary>In order of creation.</summary>
    public ReadOnlySpan<Canvas> All => CollectionsMarshal.AsSpan(_canvases);

    public void Add(Canvas canvas)
    {
        if (!_canvases.Contains(canvas))
            _canvases.Add(canvas);
        canvas.Fit();
    }

    public Font? FontOf(Texture? texture)
    {
        foreach (Font font in Fonts)
        {
            if (texture is not null && font.Texture == texture)
                return font;
        }

        return null;
    }

    /// <summary>Fits every canvas to its camera at once, so that touch points and clip rectangles are right after a resize.</summary>
    public void FitAll()
    {
        float scale = Math.Max(1, Runtime.Current.ScreenWidth) / Canvas.ReferenceWidth;
        if (scale != PixelsPerUnit)
        {
            PixelsPerUnit = scale;
            foreach (Font font in Fonts)
                font.StartAgain();
        }

        _canvases.RemoveAll(static c => c.IsDestroyed);
        foreach (Canvas canvas in _canvases)
            canvas.Fit();
    }

    /// <summary>Rebuilds changed meshes and fills <see cref="Drawing.UiLists"/>. Runs after the follow camera and the late steps.</summary>
    public void BuildDrawLists()
    {
        FitAll();
        foreach (Font font in Fonts)
            font.SettleAtlas();

        List<UiDrawList> lists = Runtime.Current.Drawing.UiLists;
        lists.Clear();
        _drawListCount = 0;
        foreach (Canvas canvas in _canvases)
        {
            if (canvas.IsRoot && IsShown(canvas))
                Paint(canvas);
        }

        (_root, _camera) = (null!, null!);
        for (int i = _drawListCount; i < _drawLists.Count; i++)
            _drawLists[i].Forget();
        for (int i = 0; i < _drawListCount; i++)
        {
            _drawLists[i].Finish();
            Insert(lists, _drawLists[i]);
        }

        foreach (Font font in Fonts)
            font.Upload();
    }

    /// <summary>Whether the canvas and its camera are at work; which layers show is asked for each canvas below it too.</summary>
    public static bool IsShown(Canvas root) =>
        root.IsActiveAndEnabled && root.WorldCamera is { IsActiveAndEnabled: true };

    public static bool IsInMask(Canvas canvas, Camera camera) => (camera.LayerMask & (1u << canvas.SceneObject.Layer)) != 0;

    /// <summary>Behind all with an equal or lower place: cameras in order, then sort orders, then the order of the tree.</summary>
    private static void Insert(List<UiDrawList> lists, UiDrawList added)
    {
        int at = lists.Count;
        while (at > 0 && (lists[at - 1].Camera!.Order, lists[at - 1].SortOrder).CompareTo((added.Camera!.Order, added.SortOrder)) > 0)
            at--;
        lists.Insert(at, added);
    }

    private void Paint(Canvas canvas)
    {
        (_root, _camera) = (canvas, canvas.WorldCamera!);
        _pixels = new CameraPixels(_camera);
        var scope = new Scope { Alpha = 1, Clip = _pixels.Screen, List = NextList(_root.SortOrder), IsDrawn = IsInMask(_root, _camera) };
        Walk(_root.Transform, scope);
    }

    private UiDrawList NextList(int sortOrder)
    {
        if (_drawListCount == _drawLists.Count)
            _drawLists.Add(new UiDrawList());
        UiDrawList list = _drawLists[_drawListCount++];
        list.Begin(_camera, sortOrder);
        return list;
    }

    /// <summary>Depth first, siblings in order: what comes later lies on top.</summary>
    private void Walk(Transform node, Scope scope)
    {
        if (node.Ui is { } ui)
        {
            if (ui.Canvas is { IsDestroyed: false } canvas && canvas != _root && !EnterNested(canvas, ref scope))
                return;
            if (ui.Culling is { IsDestroyed: false, Enabled: true } culling && !Reaches(node, culling.Radius, _pixels.Screen))
                return;
            if (ui.Group is { IsDestroyed: false, Enabled: true } group)
                scope.Alpha *= group.Alpha;
            if (scope.Alpha <= 0)
                return;
            if (scope.IsDrawn)
            {
                foreach (Graphic graphic in ui.Graphics)
                {
                    if (graphic.Enabled && !graphic.IsDestroyed)
                        PaintGraphic(graphic, scope);
                }
            }

            if (ui.Mask is { IsDestroyed: false, Enabled: true })
            {
                Rect r = node.Rect;
                PixelBounds window = CameraPixels.Bounds(_pixels.From(node), new Vector2(r.X, r.Y), new Vector2(r.Right, r.Top));
                scope.Clip = scope.Clip.Within(window.ToWholePixels());
                scope.IsMasked = true;
                if (scope.Clip.IsEmpty)
                    return;
            }
        }

        for (Transform? child = node.FirstChild; child is not null; child = child.NextSibling)
        {
            CpuCache.PrefetchTransform(child.NextSibling);
            if (!child.IsParked && !child.IsDestroyed && child.SceneObject.IsActive)
                Walk(child, scope);
        }
    }

    private bool Reaches(Transform node, float radius, in PixelBounds area) =>
        CameraPixels.Bounds(_pixels.From(node), new Vector2(-radius), new Vector2(radius)).Overlaps(area);

    /// <summary>False for a canvas that is switched off. One with its own sort order lies outside of the masks around it.</summary>
    private bool EnterNested(Canvas canvas, ref Scope scope)
    {
        if (!canvas.Enabled)
            return false;
        scope.IsDrawn = IsInMask(canvas, _camera);
        if (canvas.OwnSortOrder)
            (scope.List, scope.Clip, scope.IsMasked) = (NextList(canvas.SortOrder), _pixels.Screen, false);
        return true;
    }

    private void PaintGraphic(Graphic graphic, in Scope scope)
    {
        UiMesh mesh = graphic.Mesh;
        Matrix4x4 toPixels = _pixels.From(graphic.Transform);
        if (mesh.IsOutdated)
        {
            PixelBounds pivot = CameraPixels.Bounds(toPixels, Vector2.Zero, Vector2.Zero);
            float far = FarAway * PixelsPerUnit;
            if (pivot.Left < -far || pivot.Bottom < -far || pivot.Left > far + _pixels.Screen.Right
                || pivot.Bottom > far + _pixels.Screen.Top)
                return;
            mesh.Build(graphic, _builder, this);
        }

        if (mesh.Indices.IsEmpty)
            return;
        PixelBounds bounds = CameraPixels.Bounds(toPixels, mesh.Low, mesh.High);
        if (!bounds.Overlaps(scope.Clip))
            return;
        PixelBounds? clip = scope.IsMasked && !scope.Clip.Holds(bounds) ? scope.Clip : null;
        scope.List.Add(graphic, PixelFit.Of(mesh, toPixels, bounds), scope.Alpha, bounds, clip);
    }
}

public sealed partial class Runtime
{
    internal CanvasSystem Canvases { get; } = new();
}
