using System.Runtime.InteropServices;
using Engine;
using Sarvil;

/// <summary>
/// Paints a graphic from one colour at its foot to another at its top. Put it before a shadow, or the shadow is painted too.
/// </summary>
[CustomLuaClass]
public class UIGradient : MeshEffect
{
    [NotForScripts]
    public Color32 topColor = Color.White;

    [NotForScripts]
    public Color32 bottomColor = Color.Black;

    public void SetNewColor(Color32 top, Color32 bottom)
    {
        if (top == topColor && bottom == bottomColor)
            return;
        (topColor, bottomColor) = (top, bottom);
        Graphic?.SetMeshDirty();
    }

    public void ModifyVertices(List<UiVertex> vertices) => Paint(vertices, topColor, bottomColor);

    public void ModifyMesh(UiMeshBuilder mesh)
    {
        if (!IsActiveAndEnabled)
            return;
        using var stream = new TriangleStream(mesh);
        ModifyVertices(stream.Vertices);
    }

    protected override void ChangeMesh(UiMeshBuilder mesh) => ModifyMesh(mesh);

    /// <summary>A mesh without height takes the top colour.</summary>
    internal static void Paint(List<UiVertex> stream, Color top, Color bottom)
    {
        Span<UiVertex> vertices = CollectionsMarshal.AsSpan(stream);
        float low = float.MaxValue, high = float.MinValue;
        for (int i = 0; i < vertices.Length; i++)
        {
            if (!IsBlank(vertices, i - (i % 3)))
                (low, high) = (Math.Min(low, vertices[i].Position.Y), Math.Max(high, vertices[i].Position.Y));
        }

        foreach (ref UiVertex vertex in vertices)
            vertex.Color = high > low ? Color.Lerp(bottom, top, Math.Clamp((vertex.Position.Y - low) / (high - low), 0, 1)) : top;
    }

    /// <summary>Spaces and tags are triangles shrunk to a point somewhere off the line; they must not stretch the gradient.</summary>
    private static bool IsBlank(ReadOnlySpan<UiVertex> vertices, int first) =>
        first + 2 < vertices.Length
        && vertices[first].Position == vertices[first + 1].Position
        && vertices[first].Position == vertices[first + 2].Position;
}
