namespace Engine;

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

    internal void RaiseResized()
    {
        Canvases.FitAll();
        foreach (Action listener in Delegate.EnumerateInvocationList(Resized))
            Guard(listener, "a listener to the screen's new size");
    }
}
