using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Passes a click on to another object.</summary>
[CustomLuaClass]
public class UIPassEvent : Component
{
    public string IgnoreComponent { get; set; } = "";

    /// <summary>The object hears it as a click; if it listens for none, as a finger that lifts, or else as one that comes down.</summary>
    public void OnPointerClickRayTargetButton(Vector3 pos, SceneObject go)
    {
        _ = pos;
        var data = new PointerEventData();
        if (go.GetComponent<PointerClickEventTriggerListener>() is { } click)
            click.OnPointerClick(data);
        else if (go.GetComponent<PointerUpEventTriggerListener>() is { } up)
            up.OnPointerUp(data);
        else
            go.GetComponent<PointerDownEventTriggerListener>()?.OnPointerDown(data);
    }
}
