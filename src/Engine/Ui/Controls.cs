/*
 * Holds the state and events of the UI's interactive widgets. EventSystem delivers a click to the
 * nearest object, from the touched one upwards, that handles clicks; there Button passes it on to
 * its listeners, while Toggle changes its own state. Marks, handles, texts and scrolled content
 * are separate objects held in nullable properties, so a widget can exist without them.
 */
using System.Numerics;

namespace Engine;

public abstract class Control : Component
{
    public bool Interactable { get; set; } = true;
}

public sealed class Button : Control, IPointerClickHandler
{
    public UiEvent Clicked { get; } = new();

    /// <summary>
    /// Runs after the "up" event, and only if the finger is lifted over something whose nearest
    /// click handler is still this object. Invoke logs a listener's exception and goes on to the
    /// next.
    /// </summary>
    public void OnPointerClick(PointerEventData data) => Clicked.Invoke();
}

public sealed class Toggle : Control, IPointerClickHandler
{
    public bool IsOn { get; set; }

    /// <summary>Shown while on.</summary>
    public Graphic? Mark { get; set; }

    public UiEvent<bool> Changed { get; } = new();

    /// <summary>
    /// Inverts the present value, so one set by a script counts: after IsOn = true, the next click
    /// gives false.
    /// </summary>
    public void OnPointerClick(PointerEventData data) => IsOn = !IsOn;
}

public sealed class Slider : Control
{
    public float Min { get; set; }

    public float Max { get; set; } = 1;

    public float Value { get; set; }

    /// <summary>Its anchors follow the value.</summary>
    public Transform? Fill { get; set; }

    public Transform? Handle { get; set; }

    public UiEvent<float> Changed { get; } = new();
}

public sealed class InputField : Control
{
    public Text? TextComponent { get; set; }

    /// <summary>Shown while the field is empty.</summary>
    public Graphic? Placeholder { get; set; }

    public string Text { get; set; } = "";

    /// <summary>0: no limit.</summary>
    public int CharacterLimit { get; set; }

    public bool IsPassword { get; set; }

    public bool IsFocused => throw new NotImplementedException();

    /// <summary>Gets text, place and character; gives the character to insert, or 0 to refuse it.</summary>
    public Func<string, int, char, char>? Validate { get; set; }

    public UiEvent<string> Changed { get; } = new();

    public UiEvent<string> EditEnded { get; } = new();

    public void Activate() => throw new NotImplementedException();

    public void Deactivate() => throw new NotImplementedException();
}

/// <summary>
/// Handling drags makes its object the drag target for presses on children without a nearer drag
/// handler. A Button inside stays the click target, so the two differ: once the finger is
/// DragThreshold (10 UI units by default) from where it went down, a drag begins and the button
/// gets no click on release.
/// </summary>
public class ScrollView : Component, IBeginDragHandler, IDragHandler, IEndDragHandler, IScrollHandler
{
    public Transform? Content { get; set; }

    public Transform? Viewport { get; set; }

    public bool Horizontal { get; set; } = true;

    public bool Vertical { get; set; } = true;

    public bool Inertia { get; set; } = true;

    public Vector2 Velocity { get; set; }

    /// <summary>0 to 1; 1 is top or right.</summary>
    public Vector2 NormalizedPosition { get; set; }

    public UiEvent<Vector2> Changed { get; } = new();

    public virtual void OnBeginDrag(PointerEventData data) => throw new NotImplementedException();

    public virtual void OnDrag(PointerEventData data) => throw new NotImplementedException();

    public virtual void OnEndDrag(PointerEventData data) => throw new NotImplementedException();

    public virtual void OnScroll(PointerEventData data) => throw new NotImplementedException();
}
