/*
 * Shifts the vertices of a text's mesh sideways, further for each character along its line.
 * ChangeMesh leads to ModifyMesh, which opens the mesh as a TriangleStream, lets Spread move the
 * vertices in place, and writes them back when the stream is disposed.
 */
using System.Runtime.InteropServices;
using Engine;

namespace Corelay.Ui;

/// <summary>Moves the characters of a text apart. The first of each line stays where it is.</summary>
public class TextSpacing : MeshEffect
{
    private const int VerticesPerCharacter = 6;

    public float textSpacing
    {
        get;
        set
        {
            field = value;
            Graphic?.SetMeshDirty();
        }
    } = 1;

    public void ModifyMesh(UiMeshBuilder mesh)
    {
        if (!IsActiveAndEnabled || mesh.VertexCount == 0 || GetComponent<Text>() is not { } text)
            return;
        using var stream = new TriangleStream(mesh);
        Spread(stream.Vertices, text.Value, textSpacing);
    }

    protected override void ChangeMesh(UiMeshBuilder mesh) => ModifyMesh(mesh);

    internal static void Spread(List<UiVertex> stream, string text, float spacing)
    {
        Span<UiVertex> vertices = CollectionsMarshal.AsSpan(stream);
        // Text and mesh may differ in length; the smaller count keeps both the slice and text[i]
        // in range.
        int characters = Math.Min(text.Length, vertices.Length / VerticesPerCharacter);
        for (int i = 0, column = 0; i < characters; i++)
        {
            foreach (ref UiVertex vertex in vertices.Slice(i * VerticesPerCharacter, VerticesPerCharacter))
                vertex.Position.X += spacing * column;
            // A line break uses up six vertices as well. For "ab\ncd" and spacing 2, the shifts
            // are 0, 2, 4, 0, 2.
            column = text[i] == '\n' ? 0 : column + 1;
        }
    }
}
