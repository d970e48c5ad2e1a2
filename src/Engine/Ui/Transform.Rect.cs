using System.Numerics;

namespace Engine;

/// <summary>A transform becomes a rectangle in place when UI needs it; references to it stay valid.</summary>
public sealed partial class Transform
{
    public bool IsRect => throw new NotImplementedException();

    /// <summary>Turns a plain transform into a rectangle of 0 × 0 with anchors and pivot in the middle.</summary>
    public void MakeRect() => throw new NotImplementedException();

    public Vector2 AnchorMin { get; set; }

    public Vector2 AnchorMax { get; set; }

    public Vector2 Pivot { get; set; }

    public Vector2 AnchoredPosition { get; set; }

    /// <summary>Own size minus the span of the anchors.</summary>
    public Vector2 SizeDelta { get; set; }

    public Vector2 OffsetMin { get; set; }

    public Vector2 OffsetMax { get; set; }

    /// <summary>In own units, the origin at the pivot.</summary>
    public Rect Rect => throw new NotImplementedException();

    /// <summary>Bottom left, top left, top right, bottom right.</summary>
    public void GetWorldCorners(Vector3[] corners) => throw new NotImplementedException();

    /// <summary>False when the point can't be projected onto the rectangle's plane.</summary>
    public bool ScreenToLocal(Vector2 screen, Camera? camera, out Vector2 local) => throw new NotImplementedException();

    public bool Contains(Vector2 screen, Camera? camera) => throw new NotImplementedException();
}
