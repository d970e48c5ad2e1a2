using System.Numerics;

namespace Engine;

/// <summary>What the window reports, and what tests and the tour put in its place.</summary>
public sealed class InputQueue
{
    private readonly List<Touch> touches = [];
    private readonly List<(Key Key, bool Down)> keys = [];
    private string text = "";
    private string composition = "";
    private float wheel;
    private bool mouseDown;
    private bool focusLost;

    internal Vector2 MousePosition { get; private set; }

    public void Touch(int finger, TouchPhase phase, Vector2 position)
    {
        if (finger == 0)
            MousePosition = position;
        touches.Add(new Touch(finger, phase, position));
    }

    public void MouseMove(Vector2 position)
    {
        MousePosition = position;
        if (mouseDown)
            Touch(0, TouchPhase.Moved, position);
    }

    public void MouseButton(bool down)
    {
        mouseDown = down;
        Touch(0, down ? TouchPhase.Began : TouchPhase.Ended, MousePosition);
    }

    public void MouseWheel(float notches) => wheel += notches;

    /// <summary>Another "down" of a held key is a repeated press.</summary>
    public void KeyChange(Key key, bool down) => keys.Add((key, down));

    /// <summary>Finished text from the keyboard or an input method.</summary>
    public void Text(string text) => this.text += text;

    /// <summary>The present state of a composition in an input method; empty when it ended.</summary>
    public void Compose(string text) => composition = text;

    /// <summary>Everything is let go: what happens in other windows does not come here.</summary>
    public void FocusLost()
    {
        touches.Clear();
        keys.Clear();
        (mouseDown, wheel, composition, focusLost) = (false, 0, "", true);
    }

    internal void TakeTouches(Input input)
    {
        // What waits for a finger's next frame keeps its order.
        int waiting = 0;
        for (int i = 0; i < touches.Count; i++)
        {
            Touch next = touches[i];
            if (Waits(next.FingerId, waiting) || !input.Take(next))
                touches[waiting++] = next;
        }

        touches.RemoveRange(waiting, touches.Count - waiting);
    }

    internal void TakeKeys(Input input)
    {
        int waiting = 0;
        for (int i = 0; i < keys.Count; i++)
        {
            (Key key, bool down) next = keys[i];
            if (keys.FindIndex(0, waiting, k => k.Key == next.key) >= 0 || !input.Take(next.key, next.down))
                keys[waiting++] = next;
        }

        keys.RemoveRange(waiting, keys.Count - waiting);
    }

    internal (string Typed, string Composition) TakeText()
    {
        string typed = text;
        text = "";
        return (typed, composition);
    }

    internal float TakeWheel()
    {
        float turned = wheel;
        wheel = 0;
        return turned;
    }

    internal bool TakeFocusLoss()
    {
        bool lost = focusLost;
        focusLost = false;
        return lost;
    }

    private bool Waits(int finger, int count)
    {
        for (int i = 0; i < count; i++)
        {
            if (touches[i].FingerId == finger)
                return true;
        }

        return false;
    }
}
