using System.Numerics;

namespace Engine;

/// <summary>The numbers are contracts.</summary>
public enum UiEventKind
{
    PointerEnter = 0,
    PointerExit = 1,
    PointerDown = 2,
    PointerUp = 3,
    PointerClick = 4,
    Drag = 5,
    Drop = 6,
    Scroll = 7,
    UpdateSelected = 8,
    Select = 9,
    Deselect = 10,
    Move = 11,
    InitializePotentialDrag = 12,
    BeginDrag = 13,
    EndDrag = 14,
    Submit = 15,
    Cancel = 16,
}

public class BaseEventData;

public sealed class PointerEventData : BaseEventData
{
    /// <summary>The finger's id; the mouse acts as touch 0.</summary>
    public int PointerId { get; set; }

    public Vector2 Position { get; set; }

    public Vector2 PressPosition { get; set; }

    public Vector2 Delta { get; set; }

    public Vector2 ScrollDelta { get; set; }

    public bool IsDragging { get; set; }

    public SceneObject? PointerPress { get; set; }

    public SceneObject? PointerDrag { get; set; }

    public SceneObject? PointerEnter { get; set; }
}

public interface IPointerEnterHandler { void OnPointerEnter(PointerEventData data); }

public interface IPointerExitHandler { void OnPointerExit(PointerEventData data); }

public interface IPointerDownHandler { void OnPointerDown(PointerEventData data); }

public interface IPointerUpHandler { void OnPointerUp(PointerEventData data); }

public interface IPointerClickHandler { void OnPointerClick(PointerEventData data); }

public interface IBeginDragHandler { void OnBeginDrag(PointerEventData data); }

public interface IDragHandler { void OnDrag(PointerEventData data); }

public interface IEndDragHandler { void OnEndDrag(PointerEventData data); }

public interface IScrollHandler { void OnScroll(PointerEventData data); }

public interface ISelectHandler { void OnSelect(BaseEventData data); }

public interface IDeselectHandler { void OnDeselect(BaseEventData data); }

public record struct UiHit(SceneObject Object, Graphic Graphic, Canvas Canvas);

/// <summary>Turns touches into UI events. There is one for each runtime.</summary>
public sealed class EventSystem
{
    public SceneObject? Selected { get; private set; }

    public void Select(SceneObject? target, BaseEventData? data = null) => throw new NotImplementedException();

    /// <summary>Everything under a screen point, top first, into a list that is used again.</summary>
    public void HitTest(Vector2 screen, List<UiHit> hits) => throw new NotImplementedException();

    public bool IsOverUi(Vector2 screen) => throw new NotImplementedException();

    /// <summary>Turns this frame's touches, wheel and typed text into events.</summary>
    internal void Update() { }

    /// <summary>How far a finger moves before a press becomes a drag.</summary>
    public int DragThreshold { get; set; } = 10;
}

/// <summary>An event with one argument: base event data, a 2-vector, bool, float, int or text.</summary>
public class UiEvent<T>
{
    private readonly List<Action<T>> listeners = [];

    public void AddListener(Action<T> listener) => listeners.Add(listener);

    public void RemoveListener(Action<T> listener) => listeners.Remove(listener);

    public void RemoveAllListeners() => listeners.Clear();

    public void Invoke(T argument)
    {
        foreach (Action<T> listener in listeners.ToArray())
            listener(argument);
    }
}

public class UiEvent
{
    private readonly List<Action> listeners = [];

    public void AddListener(Action listener) => listeners.Add(listener);

    public void RemoveListener(Action listener) => listeners.Remove(listener);

    public void RemoveAllListeners() => listeners.Clear();

    public void Invoke()
    {
        foreach (Action listener in listeners.ToArray())
            listener();
    }
}
