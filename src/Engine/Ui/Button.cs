/*
 * Gives controls a shared test for whether they may be used and a darker look while pressed, and
 * builds a button and a toggle on it. A click passes through IsInteractable before it raises
 * Clicked or flips IsOn. Assigning IsOn from code skips that test but raises Changed just the
 * same.
 */
namespace Engine;

/// <summary>Base of buttons, toggles, sliders and input fields.</summary>
public abstract class Control : Component
{
    private const float PressedBrightness = 0.75f;

    public bool Interactable { get; set; } = true;

    /// <summary>Its own switch and those of all groups around it.</summary>
    public bool IsInteractable
    {
        get
        {
            bool open = Interactable;
            // Walks from the control's own node to the root and ends at the first group that
            // blocks. A group that is missing, destroyed or disabled lets the control through.
            for (Transform? node = Transform; open && node is not null; node = node.Parent)
                open = node.Ui?.Group is not { IsDestroyed: false, Enabled: true, Interactable: false };
            return open;
        }
    }

    /// <summary>What is hidden under the finger doesn't hear that it is lifted.</summary>
    protected internal override void OnDisabled() => Darken(false);

    /// <summary>
    /// Only darkening asks IsInteractable; a release restores full brightness even if the control
    /// was locked while pressed.
    /// </summary>
    protected void Darken(bool pressed)
    {
        if (GetComponent<Graphic>() is { } face)
            face.Brightness = pressed && IsInteractable ? PressedBrightness : 1;
    }
}

public sealed class Button : Control, IPointerClickHandler, IPressable
{
    public Button() => Clicked = new UiEvent { Owner = this };

    public UiEvent Clicked { get; }

    public void OnPointerClick(PointerEventData data)
    {
        if (IsInteractable)
            Clicked.Invoke();
    }

    void IPressable.ShowPressed(bool pressed) => Darken(pressed);

    protected override void ForgetListeners() => Clicked.RemoveAllListeners();
}

public sealed class Toggle : Control, IPointerClickHandler, IPressable
{
    private bool _isOn;
    private Graphic? _mark;

    public Toggle() => Changed = new UiEvent<bool> { Owner = this };

    public bool IsOn
    {
        get => _isOn;
        set
        {
            // An equal value raises no event, so a listener may write the same value back without
            // starting a loop.
            if (_isOn == value)
                return;
            // The field and the mark change before the event, so listeners already see the new
            // state.
            _isOn = value;
            ShowMark();
            Changed.Invoke(value);
        }
    }

    /// <summary>Shown while on.</summary>
    public Graphic? Mark
    {
        get => _mark;
        set
        {
            _mark = value;
            ShowMark();
        }
    }

    public UiEvent<bool> Changed { get; }

    public void OnPointerClick(PointerEventData data)
    {
        if (IsInteractable)
            IsOn = !IsOn;
    }

    void IPressable.ShowPressed(bool pressed) => Darken(pressed);

    protected override void ForgetListeners() => Changed.RemoveAllListeners();

    private void ShowMark()
    {
        if (_mark.IsAlive())
            _mark.Enabled = _isOn;
    }
}
