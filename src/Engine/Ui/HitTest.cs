/*
 * Run gathers the graphics under a screen point into the caller's list, topmost first. It starts
 * at the shown root canvases whose camera has no target, and Walk goes down the tree from there in
 * drawing order, handing on in a Scope what parents decide for their children. The fields hold the
 * state of a single run, so one run must end before the same instance begins another.
 */
using System.Numerics;

namespace Engine;

public record struct UiHit(SceneObject Object, Graphic Graphic, Canvas Canvas);

/// <summary>Finds what lies under a screen point, in the same order in which it is drawn. It reads the tree as it is now.</summary>
internal sealed class HitTest
{
    /// <summary>
    /// Runs parallel to _hits: entry i is the drawing place of hit i, so Add inserts into both
    /// lists at the same index.
    /// </summary>
    private readonly List<(float Camera, int Sort, int Number)> _places = [];
    private List<UiHit> _hits = [];
    private Camera _camera = null!;
    private CameraPixels _pixels;
    private Vector2 _point;
    private int _number;

    /// <summary>
    /// A struct, copied with each call of Walk, so what a node changes reaches its descendants but
    /// not its siblings.
    /// </summary>
    private struct Scope
    {
        public Canvas Canvas;
        public int SortOrder;
        public bool IsOpen;
        public bool GroupTakesHits;
        public bool IsMasked;
    }

    public void Run(Vector2 screen, List<UiHit> found)
    {
        (_hits, _point, _number) = (found, screen, 0);
        _hits.Clear();
        _places.Clear();
        foreach (Canvas root in Runtime.Current.Canvases.All)
        {
            if (root.IsDestroyed || !root.IsRoot || !CanvasSystem.IsShown(root))
                continue;
            _camera = root.WorldCamera!;
            if (_camera.Target is not null)
                continue;
            _pixels = new CameraPixels(_camera);
            Walk(root.Transform, new Scope { GroupTakesHits = true, SortOrder = root.SortOrder });
        }
    }

    private void Walk(Transform node, Scope scope)
    {
        if (node.Ui is { } ui)
        {
            if (ui.Canvas is { IsDestroyed: false } canvas)
            {
                if (!canvas.Enabled)
                    return;
                scope.Canvas = canvas;
                scope.IsOpen = canvas.TakesHits && CanvasSystem.IsInMask(canvas, _camera);
                // A nested canvas with its own sort order leaves the masks above it behind.
                if (canvas.OwnSortOrder && !canvas.IsRoot)
                    (scope.SortOrder, scope.IsMasked) = (canvas.SortOrder, false);
            }

            if (ui.Group is { IsDestroyed: false, Enabled: true } group)
                scope.GroupTakesHits &= group.TakesHits;
            foreach (Graphic graphic in ui.Graphics)
            {
                if (scope is { IsOpen: true, GroupTakesHits: true, IsMasked: false }
                    && graphic is { IsDestroyed: false, Enabled: true, TakesHits: true } && Contains(node))
                    Add(new UiHit(node.SceneObject, graphic, scope.Canvas), (_camera.Order, scope.SortOrder, _number++));
            }

            // Comes after the graphics, so a mask limits the children and not its own object.
            if (ui.Mask is { IsDestroyed: false, Enabled: true } && !scope.IsMasked)
                scope.IsMasked = !Contains(node);
        }

        for (Transform? child = node.FirstChild; child is not null; child = child.NextSibling)
        {
            if (!child.IsDestroyed && child.SceneObject.IsActive)
                Walk(child, scope);
        }
    }

    private bool Contains(Transform node) =>
        CameraPixels.ToLocal(_pixels.From(node), _point, out Vector2 local) && node.Rect.Contains(local);

    private void Add(UiHit hit, (float, int, int) place)
    {
        int at = 0;
        // Descending order: with camera and sort order equal, number 3 goes in front of 2, because
        // it is drawn later.
        while (at < _places.Count && _places[at].CompareTo(place) > 0)
            at++;
        _places.Insert(at, place);
        _hits.Insert(at, hit);
    }
}
