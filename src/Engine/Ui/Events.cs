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

    /// <summary>What gets the click if the finger is lifted over it.</summary>
    public SceneObject? PointerClick { get; set; }

    /// <summary>Receives "up" when the finger is lifted.</summary>
    internal SceneObject? PointerUp { get; set; }

    /// <summary>Receives "exit" when the finger leaves.</summary>
    internal SceneObject? PointerExit { get; set; }
}

public interface IPointerEnterHandler { void OnPointerEnter(PointerEventData data); }

public interface IPointerExitHandler { void OnPointerExit(PointerEventData data); }

public interface IPointerDownHandler { void OnPointerDown(PointerEventData data); }

public interface IPointerUpHandler { void OnPointerUp(PointerEventData data); }

/// <summary>Looks pressed while a finger is on it. Unlike a "down" handler it doesn't consume the event.</summary>
internal interface IPressable { void ShowPressed(bool pressed); }

public interface IPointerClickHandler { void OnPointerClick(PointerEventData data); }

/// <summary>A finger went down on what it may come to drag.</summary>
public interface IPotentialDragHandler { void OnPotentialDrag(PointerEventData data); }

public interface IBeginDragHandler { void OnBeginDrag(PointerEventData data); }

public interface IDragHandler { void OnDrag(PointerEventData data); }

public interface IEndDragHandler { void OnEndDrag(PointerEventData data); }

public interface IScrollHandler { void OnScroll(PointerEventData data); }

public interface ISelectHandler { void OnSelect(BaseEventData data); }

public interface IDeselectHandler { void OnDeselect(BaseEventData data); }

/// <summary>An event with one argument: base event data, a 2-vector, bool, float, int or text.</summary>
/// <remarks>Listeners may come and go while it runs; a round calls those that were there when it began.</remarks>
public class UiEvent<T>
{
    private Action<T>[] _listeners = [];

    /// <summary>Named in the log when a listener fails.</summary>
    internal Component? Owner { get; init; }

    public void AddListener(Action<T> listener) => _listeners = [.. _listeners, listener];

    public void RemoveListener(Action<T> listener) => _listeners = [.. _listeners.Where(l => l != listener)];

    public void RemoveAllListeners() => _listeners = [];

    public void Invoke(T argument)
    {
        foreach (Action<T> listener in _listeners)
        {
            try
            {
                listener(argument);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{Owner}, UI event");
            }
        }
    }
}

/// <inheritdoc cref="UiEvent{T}"/>
public class UiEvent
{
    private Action[] _listeners = [];

    /// <inheritdoc cref="UiEvent{T}.Owner"/>
    internal Component? Owner { get; init; }

    public void AddListener(Action listener) => _listeners = [.. _listeners, listener];

    public void RemoveListener(Action listener) => _listeners = [.. _listeners.Where(l => l != listener)];

    public void RemoveAllListeners() => _listeners = [];

    public void Invoke()
    {
        foreach (Action listener in _listeners)
        {
            try
            {
                listener();
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{Owner}, UI event");
            }
        }
    }
}
