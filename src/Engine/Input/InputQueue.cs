using System.Numerics;

namespace Engine;

/// <summary>What the window reports, and what tests and the tour put in its place.</summary>
public sealed class InputQueue
{
    private readonly List<Touch> _touches = [];
    private readonly List<(Key Key, bool Down)> _keys = [];
    private readonly List<Keystroke> _keystrokes = [];
    private float _wheel;
    private bool _mouseDown;
    private bool _controlDown;
    private bool _focusLost;

    internal Vector2 MousePosition { get; private set; }

    internal string Composition { get; private set; } = "";

    public void Touch(int finger, TouchPhase phase, Vector2 position)
    {
        if (finger == 0)
            MousePosition = position;
        _touches.Add(new Touch(finger, phase, position));
    }

    public void MouseMove(Vector2 position)
    {
        MousePosition = position;
        if (_mouseDown)
            Touch(0, TouchPhase.Moved, position);
    }

    public void MouseButton(bool down)
    {
        _mouseDown = down;
        Touch(0, down ? TouchPhase.Began : TouchPhase.Ended, MousePosition);
    }

    public void RightMouseButton(bool down) => _keys.Add((Key.RightMouseButton, down));

    public void MiddleMouseButton(bool down) => _keys.Add((Key.MiddleMouseButton, down));

    public void MouseWheel(float notches) => _wheel += notches;

    /// <summary>Another "down" of a held key is a repeated press.</summary>
    public void KeyChange(Key key, bool down)
    {
        if (!Enum.IsDefined(key))
            throw new ArgumentOutOfRangeException(nameof(key), key, "There is no such key.");
        _keys.Add((key, down));
        if (key == Key.Control)
            _controlDown = down;
        else if (down)
            _keystrokes.Add(new Keystroke(null, key, _controlDown));
    }

    /// <summary>Finished text from the keyboard or an input method.</summary>
    public void Text(string text) => _keystrokes.Add(new Keystroke(text));

    /// <summary>The present state of a composition in an input method; empty when it ended.</summary>
    public void Compose(string text) => Composition = text;

    /// <summary>Everything is let go: what happens in other windows does not come here.</summary>
    public void FocusLost()
    {
        _touches.Clear();
        _keys.Clear();
        (_mouseDown, _controlDown, _wheel, Composition, _focusLost) = (false, false, 0, "", true);
    }

    internal void TakeTouches(Input input)
    {
        // What waits for a finger's next frame keeps its order.
        int waiting = 0;
        for (int i = 0; i < _touches.Count; i++)
        {
            Touch next = _touches[i];
            if (Waits(next.FingerId, waiting) || !input.Take(next))
                _touches[waiting++] = next;
        }

        _touches.RemoveRange(waiting, _touches.Count - waiting);
    }

    internal void TakeKeys(Input input)
    {
        int waiting = 0;
        for (int i = 0; i < _keys.Count; i++)
        {
            (Key key, bool down) next = _keys[i];
            if (_keys.FindIndex(0, waiting, k => k.Key == next.key) >= 0 || !input.Take(next.key, next.down))
                _keys[waiting++] = next;
        }

        _keys.RemoveRange(waiting, _keys.Count - waiting);
    }

    internal void TakeKeystrokes(List<Keystroke> into)
    {
        into.Clear();
        into.AddRange(_keystrokes);
        _keystrokes.Clear();
    }

    internal float TakeWheel()
    {
        float turned = _wheel;
        _wheel = 0;
        return turned;
    }

    internal bool TakeFocusLoss()
    {
        bool lost = _focusLost;
        _focusLost = false;
        return lost;
    }

    private bool Waits(int finger, int count)
    {
        for (int i = 0; i < count; i++)
        {
            if (_touches[i].FingerId == finger)
                return true;
        }

        return false;
    }
}
