/*
 * Calls the object's one delegate on each click with the object and the pointer's position; Get
 * adds the component when missing, so later calls for that object find the same listener.
 */
using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>Tells of clicks with the object and the place.</summary>
public class UIEventTriggerListener : Component, IPointerClickHandler
{
    public delegate void VoidDelegate(SceneObject go, Vector2 position);

    public VoidDelegate? OnClick;

    public static UIEventTriggerListener? Get(SceneObject? go) =>
        go == null ? null : go.GetComponent<UIEventTriggerListener>() ?? go.AddComponent<UIEventTriggerListener>();

    public void OnPointerClick(PointerEventData data) => OnClick?.Invoke(SceneObject, data.Position);

    /// <summary>
    /// Lets go of the subscribers and whatever they hold.
    /// </summary>
    protected override void ForgetListeners() => OnClick = null;
}
