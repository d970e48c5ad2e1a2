using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Passes a click on to another object.</summary>
[CustomLuaClass]
public class UIPassEvent : Component
{
    public string IgnoreComponent { get; set; } = "";

    /// <inheritdoc cref="EventTriggerListener.Press"/>
    public void OnPointerClickRayTargetButton(Vector3 pos, SceneObject go) => EventTriggerListener.Press(go);
}
