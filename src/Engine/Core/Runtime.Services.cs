namespace Engine;

/// <summary>The look of the mouse cursor, with its hot spot in pixels from the top left. Without a texture it is the system's.</summary>
public readonly record struct Cursor(Texture? Texture, int HotX = 0, int HotY = 0);

public sealed partial class Runtime
{
    public AssetStore Assets { get; } = new();

    public Input Input { get; } = new();

    public EventSystem Events { get; } = new();

    /// <summary>A stand-in, unless the program puts a phone's own in its place.</summary>
    public DeviceBridge Bridge { get; set; }

    /// <summary>In pixels, at full resolution whatever the world is drawn at.</summary>
    public int ScreenWidth { get; internal set; } = 1334;

    public int ScreenHeight { get; internal set; } = 750;

    public event Action? Resized;

    /// <summary>The system's clipboard. A run without a window has one of its own.</summary>
    public string Clipboard
    {
        get => Window is null ? field : Window.ClipboardText;
        set
        {
            if (Window is null)
                field = value;
            else
                Window.ClipboardText = value;
        }
    } = "";

    /// <summary>Setting the one that is shown costs nothing.</summary>
    public Cursor Cursor
    {
        get;
        set
        {
            if (field != value)
                Window?.SetCursor(value.Texture, value.HotX, value.HotY);
            field = value;
        }
    }

    public bool IsCursorShown
    {
        get;
        set
        {
            if (field != value && Window is not null)
                Window.ShowCursor(value);
            field = value;
        }
    } = true;

    /// <summary>For a run without a window; one with a window takes the window's size.</summary>
    public void SetScreenSize(int width, int height)
    {
        const int MaxSide = 16_384;
        (ScreenWidth, ScreenHeight) = (Math.Clamp(width, 1, MaxSide), Math.Clamp(height, 1, MaxSide));
        RaiseResized();
    }

    internal void RaiseResized()
    {
        Canvases.FitAll();
        foreach (Action listener in Delegate.EnumerateInvocationList(Resized))
            Guard(listener, "a listener to the screen's new size");
    }
}
