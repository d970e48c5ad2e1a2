using Engine;

namespace Corelay.Ui;

/// <summary>A mesh opened as a pooled list with three vertices for each triangle. Disposing writes the list back.</summary>
internal readonly ref struct TriangleStream : IDisposable
{
    private readonly UiMeshBuilder _mesh;

    public TriangleStream(UiMeshBuilder mesh)
    {
        _mesh = mesh;
        Vertices = UIListPool<UiVertex>.Get();
        mesh.GetTriangleStream(Vertices);
    }

    public List<UiVertex> Vertices { get; }

    public void Dispose()
    {
        _mesh.Clear();
        _mesh.AddTriangleStream(Vertices);
        UIListPool<UiVertex>.Release(Vertices);
    }
}
