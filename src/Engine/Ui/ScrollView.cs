using System.Numerics;

namespace Engine;

/// <summary>Moves a content behind its window: by finger, by wheel, by inertia.</summary>
/// <remarks>
/// Positions are computed from the rectangles whenever they are asked for, so that they are right within the call that
/// changed something. A content smaller than the window rests where its pivot is.
/// </remarks>
public class ScrollView : Component, IPotentialDragHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IScrollHandler
{
    /// <summary>Share of the speed that is left after a second.</summary>
    private const float Glide = 0.135f;

    /// <summary>A content beyond its edge comes back by this factor of the way a second.</summary>
    private const float SpringRate = 12;

    private const float UnitsPerNotch = 60;

    /// <summary>The finger that moves the content; a second one changes nothing.</summary>
    private PointerEventData? _finger;
    private Vector2 _dragStart;
    private Vector2 _contentStart;
    private Vector2 _lastPosition;
    private (Vector2 Content, Vector2 Window) _lastSizes;

    /// <summary>What a slow glide has still to go to the next pixel.</summary>
    private Vector2 _rest;

    public ScrollView() => Changed = new UiEvent<Vector2> { Owner = this };

    public Transform? Content { get; set; }

    /// <summary>Null: the scroll view's own rectangle.</summary>
    public Transform? Viewport { get; set; }

    public bool Horizontal { get; set; } = true;

    public bool Vertical { get; set; } = true;

    /// <summary>Goes on after the finger has let go.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>In units a second.</summary>
    [NotStored]
    public Vector2 Velocity { get; set; }

    /// <summary>0 to 1; 1 is top or right.</summary>
    [NotStored]
    public Vector2 NormalizedPosition
    {
        get => new(HorizontalPosition, VerticalPosition);
        set => (HorizontalPosition, VerticalPosition) = (value.X, value.Y);
    }

    [NotStored]
    public float HorizontalPosition { get => GetPosition(0); set => SetPosition(0, value); }

    [NotStored]
    public float VerticalPosition { get => GetPosition(1); set => SetPosition(1, value); }

    public UiEvent<Vector2> Changed { get; }

    private Transform Window => Viewport.IsAlive() ? Viewport : Transform;

    private Vector2 Offset
    {
        get => Content!.AnchoredPosition;
        set => Content!.AnchoredPosition = value;
    }

    public void StopMovement() => (Velocity, _rest) = (Vector2.Zero, Vector2.Zero);

    /// <summary>Moves the content without disturbing a drag or a glide: for a content that has grown before its visible part.</summary>
    public void ShiftContent(Vector2 way)
    {
        if (Content.IsAlive())
            (Offset, _contentStart, _lastPosition) = (Offset + way, _contentStart + way, _lastPosition + way);
    }

    public void OnPotentialDrag(PointerEventData data) => StopMovement();

    public virtual void OnBeginDrag(PointerEventData data)
    {
        // The content follows from where the finger was when the drag was noticed: a quick flick loses nothing.
        if (_finger is not null || !Content.IsAlive() || !ToWindow(data.Position - data.Delta, out _dragStart))
            return;
        _contentStart = Offset;
        _finger = data;
    }

    public virtual void OnDrag(PointerEventData data)
    {
        if (_finger != data || !Content.IsAlive() || !ToWindow(data.Position, out Vector2 place))
            return;
        Vector2 moved = place - _dragStart;
        Offset = _contentStart + new Vector2(Horizontal ? moved.X : 0, Vertical ? moved.Y : 0);

        // Beyond the edge the content follows more and more slowly.
        Vector2 over = new Vector2(Overshoot(0), Overshoot(1));
        Rect window = Window.Rect;
        Offset += new Vector2(Resist(over.X, window.Width), Resist(over.Y, window.Height));
    }

    public virtual void OnEndDrag(PointerEventData data)
    {
        if (_finger == data)
            _finger = null;
    }

    public virtual void OnScroll(PointerEventData data)
    {
        if (!Content.IsAlive())
            return;
        StopMovement();
        float distance = data.ScrollDelta.Y * UnitsPerNotch;
        Offset += Vertical ? new Vector2(0, -distance) : new Vector2(Horizontal ? distance : 0, 0);
        MoveInside();
    }

    protected internal override void OnDisabled() => (_finger, Velocity) = (null, Vector2.Zero);

    protected internal override void OnLateFrame()
    {
        if (!Content.IsAlive())
            return;
        float seconds = Runtime.Current.Clock.UnscaledDeltaTime;
        (Vector2, Vector2) sizes = (Size(Content), Size(Window));
        if (_finger is not null)
        {
            if (Inertia && seconds > 0)
                Velocity = Vector2.Lerp(Velocity, (Offset - _lastPosition) / seconds, Math.Min(1, seconds * 10));
        }
        else
        {
            if (sizes != _lastSizes)
                MoveInside();
            float x = Step(0, Velocity.X, seconds, out float speedX), y = Step(1, Velocity.Y, seconds, out float speedY);
            Velocity = new Vector2(speedX, speedY);
            if (x != 0 || y != 0)
                Offset += new Vector2(x, y);
        }

        _lastSizes = sizes;
        if (Offset == _lastPosition)
            return;
        _lastPosition = Offset;
        Changed.Invoke(NormalizedPosition);
    }

    protected override void ForgetListeners() => Changed.RemoveAllListeners();

    private static Vector2 Size(Transform node) => new(node.Rect.Width, node.Rect.Height);

    /// <summary>The rubber band: a dragged content never gets further beyond the edge than the window is long.</summary>
    private static float Resist(float over, float window)
    {
        if (over == 0 || window <= 0)
            return 0;
        float seen = window * (1 - (1 / ((MathF.Abs(over) * 0.55f / window) + 1)));
        return over - MathF.CopySign(seen, over);
    }

    /// <summary>How far the content moves by itself in this frame.</summary>
    private float Step(int axis, float speed, float seconds, out float nextSpeed)
    {
        nextSpeed = 0;
        if (!(axis == 0 ? Horizontal : Vertical))
            return 0;
        float over = Overshoot(axis);
        if (over != 0)
            return MathF.Abs(over) < 0.5f ? over : over * (1 - MathF.Exp(-SpringRate * seconds));
        if (!Inertia || speed == 0)
            return 0;
        nextSpeed = speed * MathF.Pow(Glide, seconds);
        if (MathF.Abs(nextSpeed) < 1)
            nextSpeed = 0;
        return InPixels(axis, nextSpeed * seconds);
    }

    /// <summary>Whole pixels only, or the texts and images of an item would jitter against each other.</summary>
    private float InPixels(int axis, float way)
    {
        float scale = Runtime.Current.Canvases.PixelsPerUnit;
        float total = way + _rest[axis];
        float whole = MathF.Truncate(total * scale) / scale;
        _rest[axis] = total - whole;
        return whole;
    }

    private void MoveInside()
    {
        Vector2 over = new Vector2(Horizontal ? Overshoot(0) : 0, Vertical ? Overshoot(1) : 0);
        if (over != Vector2.Zero)
            Offset += over;
    }

    /// <summary>The offset that brings an overscrolled content back to the edge.</summary>
    private float Overshoot(int axis)
    {
        (float low, float size, float windowLow, float windowSize) = Measure(axis);
        if (size < windowSize)
        {
            low -= (windowSize - size) * Content!.Pivot[axis];
            size = windowSize;
        }

        float over = low > windowLow ? windowLow - low : Math.Max(0, windowLow + windowSize - low - size);
        return MathF.Abs(over) < 0.01f ? 0 : over;
    }

    private float GetPosition(int axis)
    {
        if (!Content.IsAlive())
            return 0;
        (float low, float size, float windowLow, float windowSize) = Measure(axis);
        return size <= windowSize ? (windowLow > low ? 1 : 0) : (windowLow - low) / (size - windowSize);
    }

    /// <summary>A content that fits has one position only: where it rests.</summary>
    private void SetPosition(int axis, float value)
    {
        if (!Content.IsAlive())
            return;
        (float low, float size, float windowLow, float windowSize) = Measure(axis);
        float way = size <= windowSize ? Overshoot(axis) : windowLow - (value * (size - windowSize)) - low;
        if (MathF.Abs(way) < 0.01f)
            return;
        Offset += axis == 0 ? new Vector2(way, 0) : new Vector2(0, way);
        Velocity = axis == 0 ? Velocity with { X = 0 } : Velocity with { Y = 0 };
    }

    /// <summary>Lower end and length of content and window, in the window's units.</summary>
    private (float Low, float Size, float WindowLow, float WindowSize) Measure(int axis)
    {
        Transform content = Content!, window = Window;
        Rect inner = content.Rect, outer = window.Rect;
        Vector2 low = new(inner.X, inner.Y), high = new(inner.Right, inner.Top);
        if (content.Parent == window)
        {
            var place = new Vector2(content.LocalPosition.X, content.LocalPosition.Y);
            var scale = new Vector2(content.LocalScale.X, content.LocalScale.Y);
            (low, high) = (place + (low * scale), place + (high * scale));
        }
        else
        {
            Vector3 a = window.InverseTransformPoint(content.TransformPoint(new Vector3(low, 0)));
            Vector3 b = window.InverseTransformPoint(content.TransformPoint(new Vector3(high, 0)));
            (low, high) = (new Vector2(a.X, a.Y), new Vector2(b.X, b.Y));
        }

        return axis == 0 ? (low.X, high.X - low.X, outer.X, outer.Width) : (low.Y, high.Y - low.Y, outer.Y, outer.Height);
    }

    private bool ToWindow(Vector2 screen, out Vector2 local) =>
        Window.ScreenToLocal(screen, SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera, out local);
}
