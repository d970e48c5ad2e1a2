namespace Engine;

/// <summary>Everything that is drawn in a frame, and how. The same without a window, except that nothing reaches a graphics card.</summary>
public sealed partial class Drawing
{
    /// <summary>What the UI shows in this frame, one list for each canvas. The UI fills it before <see cref="DrawFrame"/>.</summary>
    public List<UiDrawList> UiLists { get; } = [];

    /// <summary>Sends decoded pictures and meshes to the graphics card until the time is used up.</summary>
    internal void Upload(double milliseconds) { }

    /// <summary>Moves particles and trails on by the frame's step.</summary>
    internal void StepEffects() { }

    /// <summary>Draws all cameras in order and shows the picture.</summary>
    internal void DrawFrame() { }
}

public sealed partial class Runtime
{
    public Drawing Drawing { get; } = new();

    /// <summary>Null when the engine runs without one.</summary>
    public Window? Window { get; private set; }

    private void OpenWindow()
    {
        Window = new Window(Options.Title, Options.Width, Options.Height);
        (ScreenWidth, ScreenHeight) = Window.PixelSize;
    }
}
