using System.Numerics;

namespace Engine;

/// <summary>Turns touches into UI events. There is one for each runtime.</summary>
/// <remarks>
/// An event goes to the nearest object, from the one that was hit upwards, that handles its kind: to all components of that
/// object and no further.
/// </remarks>
public sealed class EventSystem
{
    private readonly List<PointerEventData> _pointers = [];
    private readonly List<UiHit> _hits = [];
    private readonly HitTest _hitTest = new();
    private SceneObject? _selected;

    public SceneObject? Selected => _selected.IsAlive() ? _selected : null;

    /// <summary>How far a finger moves before a press becomes a drag, in UI units.</summary>
    public int DragThreshold { get; set; } = 10;

    public void Select(SceneObject? target, BaseEventData? data = null)
    {
        if (_selected == target)
            return;
        data ??= new BaseEventData();
        SceneObject? before = _selected;
        _selected = target;
        if (before.IsAlive())
            before.Send<IDeselectHandler, BaseEventData>(data, static (h, d) => h.OnDeselect(d));
        if (target.IsAlive() && Selected == target)
            target.Send<ISelectHandler, BaseEventData>(data, static (h, d) => h.OnSelect(d));
    }

    /// <summary>Everything under a screen point, top first, into a list that is used again.</summary>
    public void HitTest(Vector2 screen, List<UiHit> hits) => _hitTest.Run(screen, hits);

    public bool IsOverUi(Vector2 screen) => Top(screen) is not null;

    /// <summary>Whether this finger went down on UI that hears presses, even if it has left that since or that is hidden by now.</summary>
    public bool HoldsUi(int finger) => Find(finger)?.PointerPress is not null;

    /// <summary>Whether the wheel scrolls something at this point.</summary>
    internal bool Scrolls(Vector2 screen) => Top(screen)?.FindHandler<IScrollHandler>() is not null;

    /// <summary>Turns this frame's touches and the wheel into events.</summary>
    internal void Update()
    {
        Runtime.Current.Canvases.FitAll();
        Input input = Runtime.Current.Input;
        for (int i = 0; i < input.TouchCount; i++)
        {
            Touch touch = input.GetTouch(i);
            if (Input.IsFromWheel(touch))
                continue;
            switch (touch.Phase)
            {
                case TouchPhase.Began: Press(touch); break;
                case TouchPhase.Moved: Move(touch); break;
                case TouchPhase.Ended: Release(touch); break;
            }
        }

        if (input.Wheel != 0)
            Scroll(input.MousePosition, input.Wheel);
    }

    private SceneObject? Top(Vector2 screen)
    {
        HitTest(screen, _hits);
        return _hits.Count > 0 ? _hits[0].Object : null;
    }

    private PointerEventData? Find(int finger)
    {
        foreach (PointerEventData pointer in _pointers)
        {
            if (pointer.PointerId == finger)
                return pointer;
        }

        return null;
    }

    private void Press(Touch touch)
    {
        if (Find(touch.FingerId) is { } forgotten)
            End(forgotten, click: false);
        SceneObject? hit = Top(touch.Position);
        var data = new PointerEventData
        {
            PointerId = touch.FingerId,
            Position = touch.Position,
            PressPosition = touch.Position,
        };
        _pointers.Add(data);
        if (Selected is { } old && !(hit?.Transform.IsChildOf(old.Transform) ?? false))
            Select(null, data);
        Enter(data, hit);
        data.PointerPress = hit?.FindHandler<IPointerDownHandler>();
        data.PointerUp = UpTarget(hit, data.PointerPress);
        data.PointerClick = hit?.FindHandler<IPointerClickHandler>();
        data.PointerDrag = hit?.FindHandler<IDragHandler>();
        ShowPressed(data, true);
        Send<IPotentialDragHandler>(data.PointerDrag, data, static (h, d) => h.OnPotentialDrag(d));
        Send<IPointerDownHandler>(data.PointerPress, data, static (h, d) => h.OnPointerDown(d));
    }

    private void Move(Touch touch)
    {
        if (Find(touch.FingerId) is not { } data)
            return;
        data.Delta = touch.Position - data.Position;
        if (data.Delta == Vector2.Zero)
            return;
        data.Position = touch.Position;
        Enter(data, Top(touch.Position));
        if (data.PointerDrag is null)
            return;

        float threshold = DragThreshold * Runtime.Current.Canvases.PixelsPerUnit;
        if (!data.IsDragging && Vector2.Distance(data.Position, data.PressPosition) >= threshold)
        {
            data.IsDragging = true;
            if (data.PointerDrag != data.PointerClick)
                ShowPressed(data, false);
            Send<IBeginDragHandler>(data.PointerDrag, data, static (h, d) => h.OnBeginDrag(d));
        }

        if (data.IsDragging)
            Send<IDragHandler>(data.PointerDrag, data, static (h, d) => h.OnDrag(d));
    }

    private void Release(Touch touch)
    {
        if (Find(touch.FingerId) is not { } data)
            return;
        data.Delta = touch.Position - data.Position;
        data.Position = touch.Position;
        End(data, click: !Runtime.Current.Input.HasLostFocus);
    }

    /// <summary>Up, click, end of the drag, in this order: a flag "is dragged" still holds at the click.</summary>
    private void End(PointerEventData data, bool click)
    {
        _pointers.Remove(data);
        ShowPressed(data, false);
        Send<IPointerUpHandler>(data.PointerUp, data, static (h, d) => h.OnPointerUp(d));
        bool othersDrag = data.IsDragging && data.PointerDrag != data.PointerClick;
        if (click && !othersDrag && data.PointerClick is not null
            && Top(data.Position)?.FindHandler<IPointerClickHandler>() == data.PointerClick)
            Send<IPointerClickHandler>(data.PointerClick, data, static (h, d) => h.OnPointerClick(d));
        if (data.IsDragging)
            Send<IEndDragHandler>(data.PointerDrag, data, static (h, d) => h.OnEndDrag(d));
        data.IsDragging = false;
        Enter(data, null);
    }

    /// <summary>What got "down" also gets "up", wherever the finger is lifted. If it does not care, the nearest that does.</summary>
    private static SceneObject? UpTarget(SceneObject? hit, SceneObject? pressed) =>
        pressed is not null && pressed.FindHandler<IPointerUpHandler>() == pressed ? pressed : hit?.FindHandler<IPointerUpHandler>();

    private static void ShowPressed(PointerEventData data, bool pressed)
    {
        if (data.PointerClick.IsAlive())
            data.PointerClick.Send<IPressable, bool>(pressed, static (h, p) => h.ShowPressed(p));
    }

    /// <summary>Tells who the finger left and who it came to.</summary>
    private static void Enter(PointerEventData data, SceneObject? hit)
    {
        SceneObject? exit = hit?.FindHandler<IPointerExitHandler>();
        if (exit != data.PointerExit)
        {
            SceneObject? left = data.PointerExit;
            data.PointerExit = exit;
            Send<IPointerExitHandler>(left, data, static (h, d) => h.OnPointerExit(d));
        }

        SceneObject? enter = hit?.FindHandler<IPointerEnterHandler>();
        if (enter != data.PointerEnter)
        {
            data.PointerEnter = enter;
            Send<IPointerEnterHandler>(enter, data, static (h, d) => h.OnPointerEnter(d));
        }
    }

    private void Scroll(Vector2 position, float notches)
    {
        if (Top(position)?.FindHandler<IScrollHandler>() is { } target)
        {
            var data = new PointerEventData { Position = position, ScrollDelta = new Vector2(0, notches) };
            Send<IScrollHandler>(target, data, static (h, d) => h.OnScroll(d));
        }
    }

    private static void Send<T>(SceneObject? target, PointerEventData data, Action<T, PointerEventData> call) where T : class
    {
        if (target.IsAlive())
            target.Send(data, call);
    }
}
