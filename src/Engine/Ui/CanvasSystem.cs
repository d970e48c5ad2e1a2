namespace Engine;

/// <summary>All canvases of a runtime: fits them to their cameras and turns them into draw lists.</summary>
internal sealed class CanvasSystem
{
    /// <summary>Fits every canvas to its camera at once, so that touch points and clip rectangles are right after a resize.</summary>
    public void FitAll() { }

    /// <summary>Rebuilds changed meshes and fills <see cref="Drawing.UiLists"/>. Runs after the follow camera and the late steps.</summary>
    public void BuildDrawLists() { }
}

public sealed partial class Runtime
{
    internal CanvasSystem Canvases { get; } = new();
}
