/*
 * Collects vertices and triangle indices in two arrays that grow on demand and stay allocated for
 * the next mesh. Shapes all end in AddVertex and AddTriangle: the rectangle form of AddQuad makes
 * four corners and hands them to the span form, which numbers its triangles from the VertexCount
 * it found. GetTriangleStream and AddTriangleStream turn shared vertices into a flat list and
 * back. Both append, so replacing a mesh by its edited stream needs Clear between them.
 */
using System.Numerics;

namespace Engine;

public struct UiVertex
{
    public Vector3 Position;
    public Vector2 TextureCoordinate;
    public Color32 Color;
}

/// <summary>Builds the mesh of one graphic, in its own units with the origin at the pivot.</summary>
public sealed class UiMeshBuilder
{
    private UiVertex[] _vertices = new UiVertex[256];
    private int[] _indices = new int[384];

    public int VertexCount { get; private set; }

    public int IndexCount { get; private set; }

    /// <summary>
    /// Covers the filled part only. A later add may move to a larger array, and a span taken before
    /// still shows the old one.
    /// </summary>
    internal ReadOnlySpan<UiVertex> Vertices => _vertices.AsSpan(0, VertexCount);

    internal ReadOnlySpan<int> Indices => _indices.AsSpan(0, IndexCount);

    public void Clear() => (VertexCount, IndexCount) = (0, 0);

    public void AddVertex(UiVertex vertex)
    {
        if (VertexCount == _vertices.Length)
            Array.Resize(ref _vertices, VertexCount * 2);
        _vertices[VertexCount++] = vertex;
    }

    public void AddTriangle(int a, int b, int c)
    {
        // One doubling is enough: the array starts at 384 and a call adds three.
        if (IndexCount + 3 > _indices.Length)
            Array.Resize(ref _indices, _indices.Length * 2);
        _indices[IndexCount++] = a;
        _indices[IndexCount++] = b;
        _indices[IndexCount++] = c;
    }

    /// <summary>Vertices 0 to 3, triangles 0, 1, 2 and 2, 3, 0.</summary>
    public void AddQuad(ReadOnlySpan<UiVertex> quad)
    {
        int first = VertexCount;
        // Fewer than four vertices throw before anything is added; those beyond four are ignored.
        foreach (UiVertex vertex in quad[..4])
            AddVertex(vertex);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first + 2, first + 3, first);
    }

    /// <summary>An upright quad in one colour: bottom left, top left, top right, bottom right.</summary>
    public void AddQuad(Rect place, Rect texture, Color32 color)
    {
        Span<UiVertex> quad = stackalloc UiVertex[4];
        quad[0] = Vertex(place.X, place.Y, texture.X, texture.Y, color);
        quad[1] = Vertex(place.X, place.Top, texture.X, texture.Top, color);
        quad[2] = Vertex(place.Right, place.Top, texture.Right, texture.Top, color);
        quad[3] = Vertex(place.Right, place.Y, texture.Right, texture.Y, color);
        AddQuad(quad);
    }

    public UiVertex GetVertex(int index) => Vertices[index];

    public void SetVertex(int index, UiVertex vertex)
    {
        // The array is usually longer than the mesh, so its own bounds check would let unused
        // places through.
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(index, VertexCount);
        _vertices[index] = vertex;
    }

    /// <summary>Adds three vertices for each triangle to the list.</summary>
    public void GetTriangleStream(List<UiVertex> stream)
    {
        stream.EnsureCapacity(stream.Count + IndexCount);
        foreach (int index in Indices)
            stream.Add(_vertices[index]);
    }

    /// <summary>
    /// Shares no vertices: a quad that went through GetTriangleStream returns with six instead of
    /// four. One or two left over at the end are dropped.
    /// </summary>
    public void AddTriangleStream(List<UiVertex> stream)
    {
        for (int i = 0; i + 2 < stream.Count; i += 3)
        {
            int first = VertexCount;
            for (int j = 0; j < 3; j++)
                AddVertex(stream[i + j]);
            AddTriangle(first, first + 1, first + 2);
        }
    }

    internal static UiVertex Vertex(float x, float y, float u, float v, Color32 color) =>
        new() { Position = new Vector3(x, y, 0), TextureCoordinate = new Vector2(u, v), Color = color };
}
