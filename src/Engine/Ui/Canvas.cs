using System.Numerics;

namespace Engine;

/// <summary>The root of a UI tree, drawn by its world camera only.</summary>
public sealed class Canvas : Component
{
    public const float ReferenceWidth = 1334;
    public const float ReferenceHeight = 750;

    public Camera? WorldCamera { get; set; }

    public float PlaneDistance { get; set; } = 100;

    /// <summary>A nested canvas draws in place unless it has its own sort order.</summary>
    public bool OwnSortOrder { get; set; }

    public int SortOrder { get; set; }

    /// <summary>Only canvases that take hits block touches on what lies behind.</summary>
    public bool TakesHits { get; set; }

    /// <summary>Screen pixels for a UI unit.</summary>
    public float ScaleFactor => throw new NotImplementedException();
}

/// <summary>Alpha and hits of a whole tree.</summary>
public sealed class CanvasGroup : Component
{
    public float Alpha { get; set; } = 1;

    public bool TakesHits { get; set; } = true;

    public bool Interactable { get; set; } = true;
}

/// <summary>Clips the tree below it to its rectangle; nested masks clip to what they share.</summary>
public class RectMask : Component;

/// <summary>Scripts and templates may add one; it does nothing.</summary>
public sealed class UiRenderer : Component;

public struct UiVertex
{
    public Vector3 Position;
    public Vector2 TextureCoordinate;
    public Color32 Color;
}

/// <summary>One draw call of the UI: neighbours with equal texture, material and clip.</summary>
public struct UiBatch
{
    public Texture? Texture;
    public Material? Material;

    /// <summary>In screen pixels; null for none.</summary>
    public Rect? Clip;
    public int FirstIndex;
    public int IndexCount;
}

/// <summary>What the drawing takes over from the UI for one canvas in one frame. Positions are world points.</summary>
public sealed class UiDrawList
{
    public Camera? Camera { get; internal set; }

    public int SortOrder { get; internal set; }

    public UiVertex[] Vertices { get; internal set; } = [];

    public int VertexCount { get; internal set; }

    public int[] Indices { get; internal set; } = [];

    public int IndexCount { get; internal set; }

    public List<UiBatch> Batches { get; } = [];
}
