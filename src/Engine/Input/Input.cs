using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

public enum TouchPhase
{
    Began,
    Moved,
    Ended,
}

/// <summary>Screen points are pixels from the bottom left.</summary>
public record struct Touch(int FingerId, TouchPhase Phase, Vector2 Position);

public enum Key
{
    Escape,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    J,
    Left,
    Right,
    Up,
    Down,
    W,
    A,
    S,
    D,
    Enter,
    Backspace,
    Tab,
    Delete,
    Home,
    End,
    Control,
    C,
    V,
    X,
    RightMouseButton,
    MiddleMouseButton,
}

/// <summary>One step of typing: finished text, or else a key press, also one that the keyboard repeats.</summary>
internal readonly record struct Keystroke(string? Text, Key Key = default, bool WithControl = false);

/// <summary>Touches, mouse and keys of the present frame. Tests and tours feed it through <see cref="InputQueue"/>.</summary>
/// <remarks>
/// The left mouse button acts as touch 0. A touch that is held reports "moved" in every frame, also while it stands still.
/// </remarks>
public sealed class Input
{
    /// <summary>Far below the screen, where no UI can lie.</summary>
    private const float PinchDepth = 100_000;
    private const float PinchWidth = 10_000;
    private const float PinchPixelsPerNotch = 80;
    private const float PinchSeconds = 0.15f;
    private const int FirstPinchFinger = 100;
    private const float MouseAxisPerPixel = 0.05f;

    private readonly List<Touch> _touches = [];
    private readonly KeyState[] _keys = new KeyState[Enum.GetValues<Key>().Length];
    private float _pinch;
    private float _pinchLeft;
    private float _mouseMoved;

    private record struct KeyState(bool IsHeld, bool WasPressed, bool WasReleased);

    public int TouchCount => _touches.Count;

    public Vector2 MousePosition { get; private set; }

    public bool MouseHeld => Find(0) is >= 0 and var at && _touches[at].Phase != TouchPhase.Ended;

    /// <summary>In this frame.</summary>
    public bool MousePressed => Find(0) is >= 0 and var at && _touches[at].Phase == TouchPhase.Began;

    /// <summary>In this frame.</summary>
    public bool MouseReleased => Find(0) is >= 0 and var at && _touches[at].Phase == TouchPhase.Ended;

    public bool RightMouseHeld => IsHeld(Key.RightMouseButton);

    /// <summary>In this frame.</summary>
    public bool RightMousePressed => WasPressed(Key.RightMouseButton);

    /// <summary>In this frame.</summary>
    public bool RightMouseReleased => _keys[(int)Key.RightMouseButton].WasReleased;

    public bool MiddleMouseHeld => IsHeld(Key.MiddleMouseButton);

    public bool MiddleMouseReleased => _keys[(int)Key.MiddleMouseButton].WasReleased;

    /// <summary>Notches in this frame, up is positive.</summary>
    public float Wheel { get; private set; }

    /// <summary>Raw events on their way to the next frame.</summary>
    public InputQueue Queue { get; } = new();

    /// <summary>What was typed in this frame, in order.</summary>
    internal List<Keystroke> Keystrokes { get; } = [];

    /// <summary>What an input method is still putting together; empty for none.</summary>
    internal string Composition { get; private set; } = "";

    /// <summary>The window lost the focus in this frame: touches end without a click.</summary>
    internal bool HasLostFocus { get; private set; }

    public Touch GetTouch(int index) => _touches[index];

    /// <summary>"Horizontal", "Vertical" (-1, 0 or 1) or "Mouse X".</summary>
    public float GetAxis(string name) => name switch
    {
        "Horizontal" => Direction(Key.D, Key.Right) - Direction(Key.A, Key.Left),
        "Vertical" => Direction(Key.W, Key.Up) - Direction(Key.S, Key.Down),
        "Mouse X" => _mouseMoved * MouseAxisPerPixel,
        _ => 0,
    };

    public bool IsHeld(Key key) => _keys[(int)key].IsHeld;

    /// <summary>In this frame.</summary>
    public bool WasPressed(Key key) => _keys[(int)key].WasPressed;

    /// <summary>Takes over what arrived since the last frame.</summary>
    internal void Read()
    {
        _touches.RemoveAll(static t => t.Phase == TouchPhase.Ended);
        foreach (ref Touch touch in CollectionsMarshal.AsSpan(_touches))
            touch.Phase = TouchPhase.Moved;
        foreach (ref KeyState key in _keys.AsSpan())
            (key.WasPressed, key.WasReleased) = (false, false);

        HasLostFocus = Queue.TakeFocusLoss();
        if (HasLostFocus)
            LetGo();
        Queue.TakeTouches(this);
        Queue.TakeKeys(this);
        Queue.TakeKeystrokes(Keystrokes);
        Composition = Queue.Composition;
        Vector2 mouse = Queue.MousePosition;
        (_mouseMoved, MousePosition) = (mouse.X - MousePosition.X, mouse);
        Wheel = Queue.TakeWheel();
        Pinch(Runtime.Current.Clock.UnscaledDeltaTime);
    }

    /// <summary>False when it must wait for the next frame, so that a short tap is seen to begin and to end.</summary>
    internal bool Take(in Touch next)
    {
        int at = Find(next.FingerId);
        if (at < 0)
        {
            if (next.Phase == TouchPhase.Began)
                _touches.Add(next);
            return true;
        }

        TouchPhase now = _touches[at].Phase;
        if (now == TouchPhase.Ended || (now == TouchPhase.Began && next.Phase == TouchPhase.Ended))
            return false;
        _touches[at] = next with { Phase = next.Phase == TouchPhase.Ended ? TouchPhase.Ended : now };
        return true;
    }

    /// <inheritdoc cref="Take(in Touch)"/>
    internal bool Take(Key key, bool down)
    {
        ref KeyState state = ref _keys[(int)key];
        if (!down && state.WasPressed)
            return false;
        state.WasPressed |= down && !state.IsHeld;
        state.WasReleased |= !down && state.IsHeld;
        state.IsHeld = down;
        return true;
    }

    /// <summary>One of the two simulated fingers that turn the wheel into a pinch; it hits nothing.</summary>
    internal static bool IsFromWheel(in Touch touch) => touch.FingerId >= FirstPinchFinger;

    private void LetGo()
    {
        foreach (ref Touch touch in CollectionsMarshal.AsSpan(_touches))
            touch.Phase = TouchPhase.Ended;
        foreach (ref KeyState key in _keys.AsSpan())
            (key.IsHeld, key.WasReleased) = (false, key.IsHeld);
        _pinchLeft = 0;
    }

    private int Find(int finger)
    {
        for (int i = 0; i < _touches.Count; i++)
        {
            if (_touches[i].FingerId == finger)
                return i;
        }

        return -1;
    }

    private int Direction(Key letter, Key arrow) => IsHeld(letter) || IsHeld(arrow) ? 1 : 0;

    /// <summary>The wheel acts as two fingers that move apart or together, unless it scrolls what lies under the mouse.</summary>
    private void Pinch(float seconds)
    {
        bool zooms = Wheel != 0 && !MouseHeld && !Runtime.Current.Events.Scrolls(MousePosition);
        bool began = zooms && _pinchLeft <= 0;
        if (!zooms && _pinchLeft <= 0)
            return;
        if (began)
            _pinch = PinchWidth;
        _pinchLeft = zooms ? PinchSeconds : MouseHeld ? 0 : _pinchLeft - seconds;

        // The first frame only puts the fingers down: what they do counts from there.
        TouchPhase phase = _pinchLeft <= 0 ? TouchPhase.Ended : TouchPhase.Moved;
        if (began)
            PlacePinch(TouchPhase.Began);
        _pinch += zooms ? Wheel * PinchPixelsPerNotch : 0;
        if (!began)
            PlacePinch(phase);
    }

    private void PlacePinch(TouchPhase phase)
    {
        for (int i = 0; i < 2; i++)
        {
            var touch = new Touch(FirstPinchFinger + i, phase, new Vector2(_pinch * (i - 0.5f), -PinchDepth));
            int at = Find(touch.FingerId);
            if (at < 0)
                _touches.Add(touch);
            else
                _touches[at] = touch;
        }
    }
}
