using System.Numerics;

namespace Engine;

/// <summary>Changes a graphic's finished mesh; several on one object run in order.</summary>
public abstract class MeshEffect : Component
{
    protected Graphic? Graphic => GetComponent<Graphic>();

    protected internal virtual void ChangeMesh(UiMeshBuilder mesh) { }

    protected internal override void OnEnabled() => Graphic?.SetMeshDirty();

    protected internal override void OnDisabled() => Graphic?.SetMeshDirty();

    internal override void OnAttached()
    {
        Transform.MakeRect();
        UiNode.Join(ref Transform.Ui!.Effects, this);
    }
}

/// <summary>An offset copy behind the graphic.</summary>
public class Shadow : MeshEffect
{
    private static readonly List<UiVertex> s_stream = [];

    private Color _effectColor = new(0, 0, 0, 0.5f);
    private Vector2 _effectDistance = new(1, -1);
    private bool _usesGraphicAlpha = true;

    public Color EffectColor
    {
        get => _effectColor;
        set => Change(ref _effectColor, value);
    }

    public Vector2 EffectDistance
    {
        get => _effectDistance;
        set => Change(ref _effectDistance, value);
    }

    /// <summary>The copy is as transparent as the graphic.</summary>
    public bool UsesGraphicAlpha
    {
        get => _usesGraphicAlpha;
        set => Change(ref _usesGraphicAlpha, value);
    }

    protected internal override void ChangeMesh(UiMeshBuilder mesh)
    {
        s_stream.Clear();
        mesh.GetTriangleStream(s_stream);
        AddCopies(s_stream);
        mesh.Clear();
        mesh.AddTriangleStream(s_stream);
    }

    /// <summary>Adds what belongs behind the graphic to a stream of triangles.</summary>
    protected virtual void AddCopies(List<UiVertex> stream) =>
        AddShadow(stream, EffectColor, 0, stream.Count, EffectDistance.X, EffectDistance.Y);

    /// <summary>Appends an untouched copy of the vertices from <paramref name="start"/> to <paramref name="end"/>; the old ones become the shadow.</summary>
    protected void AddShadow(List<UiVertex> stream, Color32 color, int start, int end, float x, float y)
    {
        stream.EnsureCapacity(stream.Count + end - start);
        for (int i = start; i < end; i++)
        {
            UiVertex vertex = stream[i];
            stream.Add(vertex);
            vertex.Position += new Vector3(x, y, 0);
            vertex.Color = _usesGraphicAlpha ? color with { A = (byte)(color.A * vertex.Color.A / 255) } : color;
            stream[i] = vertex;
        }
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Graphic?.SetMeshDirty();
    }
}

/// <summary>Four copies, one towards each corner.</summary>
public class Outline : Shadow
{
    protected override void AddCopies(List<UiVertex> stream)
    {
        int count = stream.Count;
        (float x, float y) = (EffectDistance.X, EffectDistance.Y);
        ReadOnlySpan<(float X, float Y)> corners = [(x, y), (x, -y), (-x, y), (-x, -y)];
        for (int i = 0; i < corners.Length; i++)
            AddShadow(stream, EffectColor, i * count, (i + 1) * count, corners[i].X, corners[i].Y);
    }
}
