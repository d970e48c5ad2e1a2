using System.Numerics;

namespace Engine;

// Whether anybody sees the model. An unseen one keeps its pose, so one sphere holds all its meshes. While that lies outside every
// view the model sleeps: its renderers leave the roster of those that are drawn, and only the sphere is tested.
public sealed partial class Animation
{
    /// <summary>Somebody else may have moved or changed a part meanwhile.</summary>
    private const int FramesBetweenMeasurements = 128;

    private List<Renderer>? _renderers;
    private int? _searchedVersion;

    /// <summary>Asked first: it is likely to be seen again.</summary>
    private Renderer? _lastSeen;

    /// <summary>Of the sphere at a scale of 1; 0 until the present pose is measured. Infinite with particles or trails.</summary>
    private float _radius;
    private bool _isAsleep;

    /// <summary>Before the cameras' lists are built, when nothing moves any more.</summary>
    internal static void Cull(ReadOnlySpan<Animation> all, ReadOnlySpan<Frustum> views)
    {
        long frame = Runtime.Current.Clock.FrameCount;
        for (int i = 0; i < all.Length; i++)
        {
            if (i + 12 < all.Length)
                CpuCache.Prefetch(all[i + 12], lines: 4);
            if (i + 8 < all.Length && all[i + 8]._isAsleep)
                CpuCache.PrefetchTransform(all[i + 8].Transform);
            if (i + 4 < all.Length && all[i + 4]._isAsleep)
                CpuCache.PrefetchTransform(all[i + 4].Transform.Parent);
            Animation model = all[i];
            model.SetAsleep(model is { OnlyWhileRendered: true, _isPosed: false } && model.IsOutside(views, frame));
        }
    }

    private bool IsOutside(ReadOnlySpan<Frustum> views, long frame)
    {
        FindRenderers();
        (Vector3 center, float scale) = Transform.PeekPlacement();
        if (scale <= 0)
            return false;
        if (_radius == 0 || (frame + Id) % FramesBetweenMeasurements == 0)
            _radius = MeasureAround(center) / scale;
        if (!float.IsFinite(_radius))
            return false;
        var around = new Bounds(center, new Vector3(2 * _radius * scale));
        foreach (ref readonly Frustum view in views)
        {
            if (view.Sees(around))
                return false;
        }

        return true;
    }

    private float MeasureAround(Vector3 center)
    {
        float radius = float.Epsilon;
        foreach (Renderer renderer in _renderers!)
            radius = Math.Max(radius, renderer.ReachFrom(center));
        return radius;
    }

    private void SetAsleep(bool isAsleep)
    {
        if (isAsleep == _isAsleep)
            return;
        _isAsleep = isAsleep;
        Roster<Renderer> drawn = Runtime.Current.Scenes.Running<Renderer>();
        foreach (Renderer renderer in _renderers!)
        {
            if (!renderer.IsRunning || renderer.IsDestroyed)
                continue;
            if (isAsleep)
                drawn.Remove(renderer);
            else
                drawn.Add(renderer);
        }
    }

    private bool IsRendered()
    {
        if (_isAsleep)
            return false;
        FindRenderers();
        if (_lastSeen is { IsVisible: true })
            return true;
        _lastSeen = _renderers!.Find(static renderer => renderer.IsVisible);
        return _lastSeen is not null;
    }

    private void FindRenderers()
    {
        if (_searchedVersion == Transform.TreeVersion)
            return;
        ForgetRenderers();
        _searchedVersion = Transform.TreeVersion;
        SceneObject.FillComponentsInChildren(_renderers ??= []);
    }

    private void ForgetRenderers()
    {
        SetAsleep(false);
        _renderers?.Clear();
        (_searchedVersion, _lastSeen, _radius) = (null, null, 0);
    }
}
