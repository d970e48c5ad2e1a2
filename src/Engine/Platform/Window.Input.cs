/*
 * Turns SDL events into entries of the input queue and calls on the runtime, and carries the
 * cursor, clipboard and text input state back to SDL. PumpEvents drains SDL's events through
 * Handle, which passes touches on to HandleFinger. Positions are converted on the way, from SDL's
 * top-down coordinates to pixels counted from the bottom. The finger list lives from event to
 * event and is emptied on focus loss; the cursor is native memory that this class owns and frees.
 */
using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>What the player does to the window, and the cursor and texts that go the other way.</summary>
public sealed unsafe partial class Window
{
    /// <summary>
    /// Scancodes name places on the keyboard, not letters, so W, A, S and D stay together on other
    /// layouts. Both Enter keys and both Control keys map to one Key each. Scancodes without an
    /// entry are ignored by Handle.
    /// </summary>
    private static readonly Dictionary<SDL_Scancode, Key> s_keys = new()
    {
        [SDL_Scancode.SDL_SCANCODE_ESCAPE] = Key.Escape,
        [SDL_Scancode.SDL_SCANCODE_1] = Key.Digit1,
        [SDL_Scancode.SDL_SCANCODE_2] = Key.Digit2,
        [SDL_Scancode.SDL_SCANCODE_3] = Key.Digit3,
        [SDL_Scancode.SDL_SCANCODE_4] = Key.Digit4,
        [SDL_Scancode.SDL_SCANCODE_5] = Key.Digit5,
        [SDL_Scancode.SDL_SCANCODE_6] = Key.Digit6,
        [SDL_Scancode.SDL_SCANCODE_7] = Key.Digit7,
        [SDL_Scancode.SDL_SCANCODE_J] = Key.J,
        [SDL_Scancode.SDL_SCANCODE_LEFT] = Key.Left,
        [SDL_Scancode.SDL_SCANCODE_RIGHT] = Key.Right,
        [SDL_Scancode.SDL_SCANCODE_UP] = Key.Up,
        [SDL_Scancode.SDL_SCANCODE_DOWN] = Key.Down,
        [SDL_Scancode.SDL_SCANCODE_W] = Key.W,
        [SDL_Scancode.SDL_SCANCODE_A] = Key.A,
        [SDL_Scancode.SDL_SCANCODE_S] = Key.S,
        [SDL_Scancode.SDL_SCANCODE_D] = Key.D,
        [SDL_Scancode.SDL_SCANCODE_RETURN] = Key.Enter,
        [SDL_Scancode.SDL_SCANCODE_KP_ENTER] = Key.Enter,
        [SDL_Scancode.SDL_SCANCODE_BACKSPACE] = Key.Backspace,
        [SDL_Scancode.SDL_SCANCODE_TAB] = Key.Tab,
        [SDL_Scancode.SDL_SCANCODE_DELETE] = Key.Delete,
        [SDL_Scancode.SDL_SCANCODE_HOME] = Key.Home,
        [SDL_Scancode.SDL_SCANCODE_END] = Key.End,
        [SDL_Scancode.SDL_SCANCODE_LCTRL] = Key.Control,
        [SDL_Scancode.SDL_SCANCODE_RCTRL] = Key.Control,
        [SDL_Scancode.SDL_SCANCODE_C] = Key.C,
        [SDL_Scancode.SDL_SCANCODE_V] = Key.V,
        [SDL_Scancode.SDL_SCANCODE_X] = Key.X,
    };

    /// <summary>
    /// The index is the finger number that the queue sees, and a default id marks a free place.
    /// Places are not removed when a finger lifts, since that would renumber the fingers still
    /// down.
    /// </summary>
    private readonly List<SDL_FingerID> _fingers = [];
    /// <summary>
    /// Null while no cursor of our own exists.
    /// </summary>
    private SDL_Cursor* _cursor;

    public static string ClipboardText
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public static void ShowCursor(bool shown)
    {
        if (shown)
            SDL_ShowCursor();
        else
            SDL_HideCursor();
    }

    /// <summary>A texture as mouse cursor, its hot spot in pixels from the top left; null brings the system's own back.</summary>
    public void SetCursor(Texture? texture, int hotX = 0, int hotY = 0)
    {
        FreeCursor();
        if (!texture.IsAlive())
        {
            SDL_SetCursor(SDL_GetDefaultCursor());
            return;
        }

        // The texture's rows run from the bottom and SDL's from the top, so the rows are copied in
        // reverse: with a height of 4, row 0 goes to row 3.
        Color32[] pixels = texture.Pixels(), upright = new Color32[pixels.Length];
        for (int row = 0; row < texture.Height; row++)
            pixels.AsSpan(row * texture.Width, texture.Width).CopyTo(upright.AsSpan((texture.Height - 1 - row) * texture.Width));
        fixed (Color32* first = upright)
        {
            // The surface uses the array's memory without copying it, so it must be destroyed
            // while the array is still pinned. The cursor keeps its own image. On little-endian
            // machines ABGR8888 means the bytes R, G, B, A, with four bytes per pixel in a row.
            SDL_Surface* surface = SDL_CreateSurfaceFrom(
                texture.Width, texture.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888, (IntPtr)first, texture.Width * 4);
            _cursor = SDL_CreateColorCursor(surface, hotX, hotY);
            SDL_DestroySurface(surface);
        }

        // Creation can fail and give null; then no cursor is set here.
        if (_cursor != null)
            SDL_SetCursor(_cursor);
    }

    /// <summary>
    /// Shows the screen keyboard where there is one, and the input method's list beside the caret (pixels from the bottom left).
    /// </summary>
    internal void StartTextInput(Rect caret) => SetTextInput(caret, true);

    internal void StopTextInput() => SetTextInput(default, false);

    /// <summary>Hands everything that happened since the last call to the input queue and the runtime.</summary>
    internal void PumpEvents(Runtime runtime)
    {
        SDL_Event e;
        while (SDL_PollEvent(&e))
            Handle(e, runtime);
    }

    /// <summary>
    /// Can be called again while the caret moves: the area is updated each time, but input is
    /// started only when it is not yet active. The caret is ignored when turning off.
    /// </summary>
    private void SetTextInput(Rect caret, bool on)
    {
        if (!on)
        {
            SDL_StopTextInput(_window);
            return;
        }

        // SDL counts points of the window from the top.
        float density = Density;
        // Top is measured from the bottom, so it is subtracted from the height: in a window 750
        // pixels high with density 2, a Top of 100 gives y = 325. The added 1 keeps a caret of
        // zero width from making an empty area.
        var area = new SDL_Rect
        {
            x = (int)(caret.X / density),
            y = (int)((PixelSize.Height - caret.Top) / density),
            w = (int)(caret.Width / density) + 1,
            h = (int)(caret.Height / density),
        };
        SDL_SetTextInputArea(_window, &area, 0);
        if (!SDL_TextInputActive(_window))
            SDL_StartTextInput(_window);
    }

    /// <summary>
    /// SDL returns 0 on failure; the lower limit keeps the divisions in SetTextInput finite. Asked
    /// anew on each use, as the window can move to a display with another density.
    /// </summary>
    private float Density => Math.Max(0.01f, SDL_GetWindowPixelDensity(_window));

    private void Handle(in SDL_Event e, Runtime runtime)
    {
        InputQueue queue = runtime.Input.Queue;
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                runtime.Quit();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                runtime.TakeScreenSize(this);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                // Cleared together with the queue, so numbering starts again at 0. A finger that
                // stays down through this is unknown afterwards, and its motion and lifting are
                // dropped until it touches anew.
                _fingers.Clear();
                queue.FocusLost();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                IsMinimised = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                IsMinimised = false;
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                queue.MouseMove(FromWindow(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.button == 1:
                // The position goes first because MouseButton takes the queue's last
                // MousePosition; otherwise a press would land where the mouse was reported before.
                // On release this also adds a Moved touch ahead of the Ended one.
                queue.MouseMove(FromWindow(e.button.x, e.button.y));
                queue.MouseButton(e.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.button == 3:
                queue.MouseMove(FromWindow(e.button.x, e.button.y));
                queue.RightMouseButton(e.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.button == 2:
                queue.MiddleMouseButton(e.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                // A flipped wheel reports the opposite sign, so it is negated to give the same
                // meaning for both settings.
                queue.MouseWheel(e.wheel.direction == SDL_MouseWheelDirection.SDL_MOUSEWHEEL_FLIPPED ? -e.wheel.y : e.wheel.y);
                break;
            // SDL repeats the down event while a key is held, and the repeats are passed on;
            // KeyChange turns them into further keystrokes.
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP when s_keys.TryGetValue(e.key.scancode, out Key key):
                queue.KeyChange(key, e.key.down);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                queue.Text(e.text.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                // Replaces the whole composition; an empty text ends it.
                queue.Compose(e.edit.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_MOTION or SDL_EventType.SDL_EVENT_FINGER_UP
                or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                HandleFinger(e, queue);
                break;
        }
    }

    /// <summary>
    /// Gives a finger its number on touching down, keeps it through motion and frees it on lifting
    /// or cancelling. Motion or lifting of a finger without a number is dropped.
    /// </summary>
    private void HandleFinger(in SDL_Event e, InputQueue queue)
    {
        int place = _fingers.IndexOf(e.tfinger.fingerID);
        if (place < 0)
        {
            // The driver's ids are large; a finger gets the lowest free number instead.
            if (e.Type != SDL_EventType.SDL_EVENT_FINGER_DOWN)
                return;
            // Looks for a freed place before adding one. With fingers 0 and 1 down, lifting the
            // first frees place 0; the next finger gets 0 while the other remains 1.
            place = _fingers.IndexOf(default);
            if (place < 0)
                _fingers.Add(default);
            place = place < 0 ? _fingers.Count - 1 : place;
            _fingers[place] = e.tfinger.fingerID;
        }

        (int width, int height) = PixelSize;
        TouchPhase phase = e.Type switch
        {
            SDL_EventType.SDL_EVENT_FINGER_DOWN => TouchPhase.Began,
            SDL_EventType.SDL_EVENT_FINGER_MOTION => TouchPhase.Moved,
            _ => TouchPhase.Ended,
        };
        // SDL gives finger positions as fractions of the window from the top left: (0.5, 0.25) in
        // 1334 by 750 pixels becomes (667, 562.5).
        queue.Touch(place, phase, new Vector2(e.tfinger.x * width, (1 - e.tfinger.y) * height));
        // Freed only after the Ended touch is queued, since that still needs the number. Cancelled
        // touches come here too, as they count as Ended.
        if (phase == TouchPhase.Ended)
            _fingers[place] = default;
    }

    /// <summary>From units of the desktop, counted from the top, to pixels from the bottom.</summary>
    private Vector2 FromWindow(float x, float y) => new(x * Density, PixelSize.Height - (y * Density));

    private void FreeCursor()
    {
        if (_cursor != null)
            SDL_DestroyCursor(_cursor);
        // Reset so that SetCursor and Dispose can both call this without destroying the same
        // cursor twice.
        _cursor = null;
    }
}
