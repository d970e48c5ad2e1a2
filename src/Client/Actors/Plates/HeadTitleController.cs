using System.Numerics;
using Engine;

namespace Corelay.Actors;

/// <summary>The plate over an actor's head: bars, names and decorations. Plates are pooled, and each serves one actor at a time.</summary>
/// <remarks>
/// A plate only stores what it is told until it is loaded, which happens when it first has something to show. Without a canvas or
/// a template it never does more than that.
/// </remarks>
public sealed partial class HeadTitleController : IPoolExObject
{
    /// <summary>Plates farther than this from the local player are not shown.</summary>
    private const float ViewDistance = 30;

    private static readonly Vector3 s_defaultOffset = new(0, 2, 0);

    private CustomActor? _actor;
    private PlateView? _view;
    private bool _isShown = true;

    /// <summary>From the actor's feet to the point where the plate stands, in world units.</summary>
    private Vector3 _offset;

    /// <summary>Null while the plate is off-screen.</summary>
    private Vector2? _anchor;

    public delegate void TopChange(HeadTitleController plate);

    /// <summary>Called whenever the head point, the layout or the visibility may have changed.</summary>
    public TopChange? TopChangeHandle { get; set; }

    public HeadTitleShowType showType { get; set; }

    public bool IsLoaded { get; private set; }

    internal PlateView? View => _view is { Root.IsDestroyed: false } ? _view : null;

    public void OnCreateFromPool() => _view = PlateView.Build();

    public void OnDestroyFromPool()
    {
        _view?.Destroy();
        _view = null;
    }

    /// <summary>Binds the plate to an actor. Nothing is left of the one before.</summary>
    public void Init(CustomActor actor, HeadTitleShowType shows, bool initVisible)
    {
        _actor = actor;
        (showType, IsLoaded, Height, _offset) = (shows, false, 0, s_defaultOffset);
        ClearBars();
        ClearNames();
        ClearDecorations();
        SetShowCanvasGroupAlpha(1);
        MoveTo(null);
        ApplyVisibility(initVisible);
    }

    /// <summary>Unbinds the plate before it goes back to the pool.</summary>
    public void OnDestroy()
    {
        TopChangeHandle = null;
        ClearDecorations();
        (_actor, showType, IsLoaded) = (null, HeadTitleShowType.None, false);
        MoveTo(null);
        ApplyVisibility(true);
    }

    /// <summary>Fills the plate with all that it was told so far.</summary>
    public void Load()
    {
        IsLoaded = true;
        _view = View ?? PlateView.Build();
        ApplyBarColor();
        ApplyNames();
        ApplyAnger();
        RefreshPos();
        updateView();
    }

    public bool Visible() => View != null && _isShown;

    public void SetVisible(bool show)
    {
        if (show != _isShown)
            ApplyVisibility(show);
    }

    public void SetShowCanvasGroupAlpha(float alpha) => View?.SetAlpha(alpha);

    public void SetObjName(string name) => View?.Root.Name = name;

    /// <summary>Where an actor may hang things of its own that are to follow the plate.</summary>
    public Transform? GetUITransform() => View?.Root.Transform;

    /// <summary>Puts the plate over the actor's head.</summary>
    public void RefreshPos() => _actor?.HangPlate();

    public void adjustPosition(Vector3 offset)
    {
        _offset = offset;
        FireTopChangeHandle();
    }

    public Vector3 GetOffset() => _isShown ? _offset : Vector3.Zero;

    public void FireTopChangeHandle() => TopChangeHandle?.Invoke(this);

    /// <summary>Follows the actor. Runs late in the frame, when the camera has moved.</summary>
    public void onUpdate()
    {
        if (_actor == null || !_isShown || (showType == HeadTitleShowType.None && _anchor == null)
            || ActorMgr.localPlayer is not { } player)
            return;
        Vector3 feet = _actor.GetPositon();
        bool isSeen = showType != HeadTitleShowType.None
            && Vector3.DistanceSquared(player.GetPositon(), feet) <= ViewDistance * ViewDistance
            && Camera.Main is { } camera && Util.IsAPointInACamera(camera, feet);
        if (isSeen && !IsLoaded)
            Load();

        // Whole units keep the texts sharp.
        if (isSeen && WorldAnchor.TryGet(feet + _offset, out Vector2 anchor))
            MoveTo(new Vector2(MathF.Floor(anchor.X), MathF.Floor(anchor.Y)));
        else if (_anchor != null)
            MoveTo(null);
    }

    private bool Shows(HeadTitleShowType anyOf) => (showType & anyOf) != 0;

    /// <summary>A plate that is shown again stays off-screen until it is next placed.</summary>
    private void ApplyVisibility(bool show)
    {
        _isShown = show;
        View?.Root.SetActive(show);
        MoveTo(show ? _anchor : null);
        FireTopChangeHandle();
    }

    private void MoveTo(Vector2? anchor)
    {
        _anchor = anchor;
        View?.MoveTo(anchor, Shows(HeadTitleShowType.eHp | HeadTitleShowType.eHuDun), Shows(HeadTitleShowType.eName));
    }
}
