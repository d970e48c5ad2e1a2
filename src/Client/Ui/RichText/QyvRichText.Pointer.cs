using System.Numerics;
using Engine;

// Clicks on links and beside them, and long presses.
public partial class QyvRichText
    : IPointerClickHandler, IPointerDownHandler, IPointerUpHandler, IPointerExitHandler, IBeginDragHandler, IEndDragHandler
{
    private const double LongPressSeconds = 1;

    /// <summary>Gets the link's parameter.</summary>
    [NotStored]
    public Action<string>? onLinkClick { get; set; }

    /// <summary>A click beside the links. A text without links doesn't report it.</summary>
    [NotStored]
    public Action? onClick { get; set; }

    [NotStored]
    public Action? onLongPress { get; set; }

    private bool m_IsDrag;
    private bool m_IsPointerDown;
    private bool m_IsLongPress;
    private double m_CurrentPressTime;
    private PointerEventData? _finger;

    public void OnPointerDown(PointerEventData? data) =>
        (_finger, m_CurrentPressTime, m_IsPointerDown, m_IsLongPress) = (data, Runtime.Current.Clock.Time, true, false);

    public void OnPointerUp(PointerEventData? data) => m_IsPointerDown = false;

    public void OnPointerExit(PointerEventData? data) => m_IsPointerDown = false;

    public void OnBeginDrag(PointerEventData? data) => m_IsDrag = true;

    public void OnEndDrag(PointerEventData? data) => m_IsDrag = false;

    public void OnPointerClick(PointerEventData? data)
    {
        if (m_IsLongPress || m_IsDrag || data is null || onLinkClick is null || _layout.Links.Count == 0)
            return;
        if (UiRoots.Instance.UiCamera is not { } camera || !Transform.ScreenToLocal(data.Position, camera, out Vector2 point))
            return;
        int hit = _layout.Links.FindIndex(link => link.Area.Contains(point));
        if (hit >= 0)
            onLinkClick(_layout.Links[hit].Argument);
        else
            onClick?.Invoke();
    }

    /// <summary>A hidden text doesn't hear the finger lift.</summary>
    protected override void OnDisabled() => m_IsPointerDown = m_IsDrag = false;

    private void WatchLongPress()
    {
        // A text in a list moves along under the finger that scrolls it, and hears nothing of that drag.
        if (_finger is { IsDragging: true })
            m_IsPointerDown = false;
        if (!m_IsPointerDown || m_IsLongPress || Runtime.Current.Clock.Time - m_CurrentPressTime <= LongPressSeconds)
            return;
        m_IsLongPress = true;
        onLongPress?.Invoke();
    }
}
