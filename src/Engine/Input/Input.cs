using System.Numerics;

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
}

/// <summary>Touches, mouse and keys of the present frame. Tests and tours feed it through <see cref="InputQueue"/>.</summary>
public sealed class Input
{
    public int TouchCount => 0;

    public Touch GetTouch(int index) => throw new NotImplementedException();

    public Vector2 MousePosition { get; internal set; }

    public bool MouseHeld { get; internal set; }

    public bool MouseReleased { get; internal set; }

    public float Wheel { get; internal set; }

    /// <summary>"Horizontal", "Vertical" (-1, 0 or 1) or "Mouse X".</summary>
    public float GetAxis(string name) => throw new NotImplementedException(name);

    public bool IsHeld(Key key) => throw new NotImplementedException();

    public bool WasPressed(Key key) => throw new NotImplementedException();

    /// <summary>Presses in this frame, with those that the keyboard repeats while a key is held.</summary>
    internal int CountPresses(Key key) => 0;

    /// <summary>Finished text of this frame, in order; empty for none.</summary>
    internal string TypedText { get; set; } = "";

    /// <summary>What an input method is still putting together; empty for none.</summary>
    internal string Composition { get; set; } = "";

    /// <summary>The window lost the focus in this frame: touches end without a click.</summary>
    internal bool HasLostFocus { get; set; }

    /// <summary>Raw events on their way to the next frame.</summary>
    public InputQueue Queue { get; } = new();
}

/// <summary>What the window reports, and what tests and the tour put in its place.</summary>
public sealed class InputQueue
{
    public void Touch(int finger, TouchPhase phase, Vector2 position) => throw new NotImplementedException();

    public void MouseMove(Vector2 position) => throw new NotImplementedException();

    public void MouseButton(bool down) => throw new NotImplementedException();

    public void MouseWheel(float notches) => throw new NotImplementedException();

    /// <summary>Another "down" of a held key is a repeated press.</summary>
    public void KeyChange(Key key, bool down) => throw new NotImplementedException();

    /// <summary>Finished text from the keyboard or an input method.</summary>
    public void Text(string text) => throw new NotImplementedException();

    /// <summary>The present state of a composition in an input method; empty when it ended.</summary>
    public void Compose(string text) => throw new NotImplementedException();

    public void FocusLost() => throw new NotImplementedException();
}

public record struct RayHit(SceneObject Object, Vector3 Point, float Distance, Vector2 TextureCoordinate);

public abstract class Collider : Component
{
    /// <summary>Stored; triggers are hit like others.</summary>
    public bool IsTrigger { get; set; }
}

public sealed class BoxCollider : Collider
{
    public Vector3 Center { get; set; }

    public Vector3 Size { get; set; } = Vector3.One;
}

public sealed class MeshCollider : Collider
{
    public Mesh? Mesh { get; set; }
}

/// <summary>Rays against colliders; there are no other physics.</summary>
public static class Rays
{
    public static bool Cast(Ray ray, out RayHit hit, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue) =>
        throw new NotImplementedException();

    /// <summary>All hits by distance, into a list that is used again.</summary>
    public static void CastAll(Ray ray, List<RayHit> hits, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue) =>
        throw new NotImplementedException();
}

/// <summary>For components that want clicks on their object's collider.</summary>
public interface IColliderClick
{
    void OnColliderClick();
}
