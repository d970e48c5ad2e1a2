using Engine;

namespace Corelay.Ui;

/// <summary>
/// Gives a UI object callbacks for one kind of event. There is a class for each kind, and an object may carry one of each.
/// </summary>
public abstract class EventTriggerListener : Component
{
    private Action<BaseEventData>? _callback;

    /// <summary>
    /// The object's listener for that kind of event; it is added when missing, unless <paramref name="getOnly"/> is set.
    /// Null for the kinds that have no listener.
    /// </summary>
    public static EventTriggerListener? Get(SceneObject go, UiEventKind type, bool getOnly = false)
    {
        Type? listener = type switch
        {
            UiEventKind.PointerEnter => typeof(PointerEnterEventTriggerListener),
            UiEventKind.PointerExit => typeof(PointerExitEventTriggerListener),
            UiEventKind.PointerDown => typeof(PointerDownEventTriggerListener),
            UiEventKind.PointerUp => typeof(PointerUpEventTriggerListener),
            UiEventKind.PointerClick => typeof(PointerClickEventTriggerListener),
            UiEventKind.Drag => typeof(DragEventTriggerListener),
            UiEventKind.Deselect => typeof(DeselectEventTriggerListener),
            UiEventKind.BeginDrag => typeof(BeginDragEventTriggerListener),
            UiEventKind.EndDrag => typeof(EndDragEventTriggerListener),
            _ => null,
        };
        if (listener == null)
            return null;
        return (EventTriggerListener?)(go.GetComponent(listener) ?? (getOnly ? null : go.AddComponent(listener)));
    }

    /// <summary>The object hears a click; if it listens for none, a finger that lifts, or else one that comes down.</summary>
    public static void Press(SceneObject go)
    {
        var data = new PointerEventData();
        if (go.GetComponent<PointerClickEventTriggerListener>() is { } click)
            click.OnPointerClick(data);
        else if (go.GetComponent<PointerUpEventTriggerListener>() is { } up)
            up.OnPointerUp(data);
        else
            go.GetComponent<PointerDownEventTriggerListener>()?.OnPointerDown(data);
    }

    public void AddEventListener(Action<BaseEventData> callback) => _callback += callback;

    /// <summary>Drops every callback of this listener, not only the given one.</summary>
    public void RemoveEventListener(Action<BaseEventData>? callback = null) => _callback = null;

    public Action<BaseEventData>? GetEventCallback() => _callback;

    public void Invoke(BaseEventData data) => _callback?.Invoke(data);

    protected override void ForgetListeners() => _callback = null;
}

public class PointerEnterEventTriggerListener : EventTriggerListener, IPointerEnterHandler
{
    public void OnPointerEnter(PointerEventData data) => Invoke(data);
}

public class PointerExitEventTriggerListener : EventTriggerListener, IPointerExitHandler
{
    public void OnPointerExit(PointerEventData data) => Invoke(data);
}

public class PointerDownEventTriggerListener : EventTriggerListener, IPointerDownHandler
{
    public void OnPointerDown(PointerEventData data) => Invoke(data);
}

public class PointerUpEventTriggerListener : EventTriggerListener, IPointerUpHandler
{
    public void OnPointerUp(PointerEventData data) => Invoke(data);
}

public class DragEventTriggerListener : EventTriggerListener, IDragHandler
{
    public void OnDrag(PointerEventData data) => Invoke(data);
}

public class BeginDragEventTriggerListener : EventTriggerListener, IBeginDragHandler
{
    public void OnBeginDrag(PointerEventData data) => Invoke(data);
}

public class EndDragEventTriggerListener : EventTriggerListener, IEndDragHandler
{
    public void OnEndDrag(PointerEventData data) => Invoke(data);
}

public class DeselectEventTriggerListener : EventTriggerListener, IDeselectHandler
{
    public void OnDeselect(BaseEventData data) => Invoke(data);
}

public class PointerClickEventTriggerListener : EventTriggerListener, IPointerClickHandler
{
    private static readonly string[] s_screenRoots = ["UILayer", "UIBaseLayer", "AnimGo"];

    public void OnPointerClick(PointerEventData data)
    {
        Runtime.Current.Events.Select(SceneObject, data);
        Invoke(data);
    }

    /// <summary>A click in the middle of the object without anybody's finger.</summary>
    public void OnPointerClickAuto()
    {
        var data = new PointerEventData();
        if (LogicManager.UiCamera is { } camera)
        {
            System.Numerics.Vector3 screen = camera.WorldToScreen(Transform.Position);
            data.Position = data.PressPosition = new System.Numerics.Vector2(screen.X, screen.Y);
        }
        OnPointerClick(data);
    }

    /// <summary>The names from below the control's screen down to it: guides name a control by them.</summary>
    public static string GetParent(Transform oChild)
    {
        if (oChild.Parent is not { } parent || IsRootOf(parent.Name, oChild.Name))
            return "";
        string path = GetParent(parent);
        return path.Length > 0 ? $"{path}/{oChild.Name}" : oChild.Name;
    }

    private static bool IsRootOf(string parent, string child) =>
        s_screenRoots.Contains(parent)
        || (parent.EndsWith("Mask", StringComparison.Ordinal) && parent.StartsWith(child, StringComparison.Ordinal))
        || parent.EndsWith("(FullScreenCommon)", StringComparison.Ordinal);
}
