using System.Numerics;

namespace Engine;

/// <summary>A transform becomes a rectangle in place when UI needs it; references to it stay valid.</summary>
/// <remarks>
/// Sizes are always right: a change reaches the stretched children inside the call. Positions follow from the anchors when
/// somebody reads them.
/// </remarks>
public sealed partial class Transform
{
    private UiNode? _ui;

    public bool IsRect => _ui is not null;

    /// <summary>Setting the anchors or the pivot leaves the anchored position and the size difference as they are.</summary>
    public Vector2 AnchorMin
    {
        get => _ui?.AnchorMin ?? default;
        set => Change(ref Rectangle.AnchorMin, value);
    }

    public Vector2 AnchorMax
    {
        get => _ui?.AnchorMax ?? default;
        set => Change(ref Rectangle.AnchorMax, value);
    }

    public Vector2 Pivot
    {
        get => _ui?.Pivot ?? default;
        set
        {
            if (Rectangle.Pivot == value || IsDestroyed)
                return;
            Rectangle.Pivot = value;
            MarkStale();
            _ui!.ShapeChanged();
        }
    }

    /// <summary>Own size minus the span of the anchors.</summary>
    public Vector2 SizeDelta
    {
        get => _ui?.SizeDelta ?? default;
        set => Change(ref Rectangle.SizeDelta, value);
    }

    /// <summary>From the anchors to the pivot.</summary>
    public Vector2 AnchoredPosition
    {
        get => _ui?.AnchoredPosition ?? default;
        set
        {
            if (Rectangle.AnchoredPosition == value || IsDestroyed)
                return;
            _ui!.AnchoredPosition = value;
            MarkStale();
        }
    }

    /// <summary>
    /// An anchored position that hides a rectangle with all below it. Nothing is switched off, so nothing is built again.
    /// </summary>
    public static Vector2 ParkedPosition => new(-10000);

    internal bool IsParked => _ui is not null && _ui.AnchoredPosition == ParkedPosition;

    public Vector3 AnchoredPosition3D
    {
        get => new(AnchoredPosition, LocalPosition.Z);
        set
        {
            if (value.Z != LocalPosition.Z)
                LocalPosition = LocalPosition with { Z = value.Z };
            AnchoredPosition = new Vector2(value.X, value.Y);
        }
    }

    /// <summary>From the lower anchor to the bottom left corner.</summary>
    public Vector2 OffsetMin
    {
        get => AnchoredPosition - (SizeDelta * Pivot);
        set
        {
            Vector2 moved = value - OffsetMin;
            SizeDelta -= moved;
            AnchoredPosition += moved * (Vector2.One - Pivot);
        }
    }

    /// <summary>From the upper anchor to the top right corner.</summary>
    public Vector2 OffsetMax
    {
        get => AnchoredPosition + (SizeDelta * (Vector2.One - Pivot));
        set
        {
            Vector2 moved = value - OffsetMax;
            SizeDelta += moved;
            AnchoredPosition += moved * Pivot;
        }
    }

    /// <summary>In own units, the origin at the pivot.</summary>
    public Rect Rect => _ui is null ? default : new Rect(-_ui.Pivot.X * _ui.Size.X, -_ui.Pivot.Y * _ui.Size.Y, _ui.Size.X, _ui.Size.Y);

    /// <summary>What the UI keeps at this node; null for a plain transform.</summary>
    internal UiNode? Ui => _ui;

    private UiNode Rectangle
    {
        get
        {
            MakeRect();
            return _ui!;
        }
    }

    /// <summary>Turns a plain transform into a rectangle of 0 × 0 with anchors and pivot in the middle. It stays where it is.</summary>
    public void MakeRect()
    {
        if (_ui is not null)
            return;
        _ui = new UiNode();
        KeepRectAtPosition();
    }

    /// <summary>Gives the rectangle this size, whatever its anchors are.</summary>
    public void SetSize(Vector2 size) => SizeDelta = size - AnchorSpan;

    /// <summary>Bottom left, top left, top right, bottom right.</summary>
    public void GetWorldCorners(Vector3[] corners)
    {
        Matrix4x4 matrix = LocalToWorld;
        GetLocalCorners(corners);
        for (int i = 0; i < 4; i++)
            corners[i] = Vector3.Transform(corners[i], matrix);
    }

    public void GetLocalCorners(Vector3[] corners)
    {
        Rect r = Rect;
        corners[0] = new Vector3(r.X, r.Y, 0);
        corners[1] = new Vector3(r.X, r.Top, 0);
        corners[2] = new Vector3(r.Right, r.Top, 0);
        corners[3] = new Vector3(r.Right, r.Y, 0);
    }

    /// <summary>
    /// False when the point can't be projected onto the rectangle's plane. Without a camera a screen point is a world point.
    /// </summary>
    public bool ScreenToLocal(Vector2 screen, Camera? camera, out Vector2 local)
    {
        local = default;
        Ray ray = camera is null ? new Ray(new Vector3(screen, -1000), Vector3.UnitZ) : camera.ScreenToRay(screen);
        Matrix4x4 matrix = LocalToWorld;
        Vector3 normal = Vector3.Cross(new(matrix.M11, matrix.M12, matrix.M13), new(matrix.M21, matrix.M22, matrix.M23));
        float slope = Vector3.Dot(ray.Direction, normal);
        if (MathF.Abs(slope) <= 1e-6f * normal.Length())
            return false;
        float distance = Vector3.Dot(matrix.Translation - ray.Origin, normal) / slope;
        if (distance < 0 && camera is { Orthographic: false })
            return false;
        Vector3 point = InverseTransformPoint(ray.Origin + (ray.Direction * distance));
        local = new Vector2(point.X, point.Y);
        return true;
    }

    public bool Contains(Vector2 screen, Camera? camera) => ScreenToLocal(screen, camera, out Vector2 local) && Rect.Contains(local);

    /// <summary>The span of the anchors in the parent's units.</summary>
    private Vector2 AnchorSpan => _ui is null ? default : (_ui.AnchorMax - _ui.AnchorMin) * ParentSize;

    private Vector2 ParentSize => Parent?._ui?.Size ?? default;

    /// <summary>Where the anchored position counts from, in the parent's units.</summary>
    private Vector2 AnchorPoint
    {
        get
        {
            UiNode node = _ui!;
            return Parent?._ui is { } outer
                ? outer.Size * (node.AnchorMin + ((node.AnchorMax - node.AnchorMin) * node.Pivot) - outer.Pivot)
                : default;
        }
    }

    partial void PlaceRect()
    {
        if (_ui is null)
            return;
        localPosition = new Vector3(AnchorPoint + _ui.AnchoredPosition, localPosition.Z);
    }

    partial void KeepRectAtPosition()
    {
        if (_ui is null)
            return;
        _ui.AnchoredPosition = new Vector2(localPosition.X, localPosition.Y) - AnchorPoint;
    }

    partial void CopyRect(Transform source)
    {
        if (source._ui is not null)
            _ui = source._ui.CopyLayout();
    }

    partial void FollowParent() => UpdateSize();

    private void Change(ref Vector2 field, Vector2 value)
    {
        if (field == value || IsDestroyed)
            return;
        field = value;
        MarkStale();
        UpdateSize();
    }

    private void UpdateSize()
    {
        if (_ui is null)
            return;
        Vector2 size = AnchorSpan + _ui.SizeDelta;
        if (size == _ui.Size)
            return;
        _ui.Size = size;
        MarkStale();
        for (Transform? child = FirstChild; child is not null; child = child.NextSibling)
        {
            if (child._ui is { } inner && inner.AnchorMin != inner.AnchorMax)
                child.UpdateSize();
        }

        _ui.ShapeChanged();
    }
}
