using System.Numerics;

namespace Engine;

/// <summary>The rectangle of a transform, and the UI components beside it, at hand for the walk of every frame.</summary>
internal sealed class UiNode
{
    public Vector2 AnchorMin = new(0.5f);
    public Vector2 AnchorMax = new(0.5f);
    public Vector2 Pivot = new(0.5f);
    public Vector2 AnchoredPosition;
    public Vector2 SizeDelta;
    public Vector2 Size;

    public Canvas? Canvas;
    public CanvasGroup? Group;
    public RectMask? Mask;
    public OffScreenCulling? Culling;
    public Graphic[] Graphics = [];
    public MeshEffect[] Effects = [];

    public UiNode CopyLayout() => new()
    {
        AnchorMin = AnchorMin,
        AnchorMax = AnchorMax,
        Pivot = Pivot,
        AnchoredPosition = AnchoredPosition,
        SizeDelta = SizeDelta,
        Size = Size,
    };

    /// <summary>Size or pivot changed: meshes count from the pivot.</summary>
    public void ShapeChanged()
    {
        foreach (Graphic graphic in Graphics)
        {
            if (graphic.IsAlive())
                graphic.OnShapeChanged();
        }
    }

    /// <summary>Adds a component to its list and drops those that were destroyed.</summary>
    public static void Join<T>(ref T[] list, T added) where T : Component => list = [.. list.Where(c => c.IsAlive()), added];
}
