using System.Numerics;
using System.Runtime.InteropServices;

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
        List<UiVertex> stream = EmptyStream();
        mesh.GetTriangleStream(stream);
        AddCopies(stream);
        mesh.Clear();
        mesh.AddTriangleStream(stream);
    }

    /// <summary>Adds what belongs behind the graphic to a stream of triangles.</summary>
    protected virtual void AddCopies(List<UiVertex> stream) =>
        AddShadow(stream, EffectColor, 0, stream.Count, EffectDistance.X, EffectDistance.Y);

    /// <summary>
    /// Appends an untouched copy of the vertices from <paramref name="start"/> to <paramref name="end"/>; the old ones become the shadow.
    /// </summary>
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

    /// <summary>One list for all effects, which run one after the other.</summary>
    private protected static List<UiVertex> EmptyStream()
    {
        List<UiVertex> stream = Runtime.Current.Canvases.EffectStream;
        stream.Clear();
        return stream;
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Graphic?.SetMeshDirty();
    }
}

/// <summary>Four copies, one towards each corner.</summary>
/// <remarks>Around a plain text, the font holds the four as one glyph.</remarks>
public class Outline : Shadow
{
    protected internal override void ChangeMesh(UiMeshBuilder mesh)
    {
        // A derived class decides about its own copies.
        if (GetType() != typeof(Outline) || Runtime.Current.Canvases.FontOf(Graphic?.MainTexture) is not { } font
            || !AddOutlineGlyphs(mesh, font))
            base.ChangeMesh(mesh);
    }

    protected override void AddCopies(List<UiVertex> stream)
    {
        int count = stream.Count;
        (float x, float y) = (EffectDistance.X, EffectDistance.Y);
        ReadOnlySpan<(float X, float Y)> corners = [(x, y), (x, -y), (-x, y), (-x, -y)];
        for (int i = 0; i < corners.Length; i++)
            AddShadow(stream, EffectColor, i * count, (i + 1) * count, corners[i].X, corners[i].Y);
    }

    /// <summary>False, with the mesh as it was, unless it consists of glyphs.</summary>
    private bool AddOutlineGlyphs(UiMeshBuilder mesh, Font font)
    {
        List<UiVertex> stream = EmptyStream();
        mesh.GetTriangleStream(stream);
        int count = stream.Count;
        if (count % 6 != 0)
            return false;
        Color32 color = EffectColor;
        Span<UiVertex> quad = stackalloc UiVertex[4];
        for (int i = 0; i < count; i += 6)
        {
            if (!ReadQuad(stream, i, quad))
                return false;
            if (quad[0].Position == quad[2].Position)
                continue;
            if (!font.TryOutline(quad, EffectDistance, EffectColor.A))
                return false;
            foreach (UiVertex vertex in quad)
                stream.Add(vertex with { Color = color with { A = UsesGraphicAlpha ? vertex.Color.A : byte.MaxValue } });
        }

        mesh.Clear();
        for (int i = count; i < stream.Count; i += 4)
            mesh.AddQuad(CollectionsMarshal.AsSpan(stream).Slice(i, 4));
        for (int i = 0; i < count; i += 6)
        {
            ReadQuad(stream, i, quad);
            mesh.AddQuad(quad);
        }

        return true;
    }

    /// <summary>Two triangles as <see cref="UiMeshBuilder.AddQuad(ReadOnlySpan{UiVertex})"/> makes them.</summary>
    private static bool ReadQuad(List<UiVertex> stream, int at, Span<UiVertex> quad)
    {
        (quad[0], quad[1], quad[2], quad[3]) = (stream[at], stream[at + 1], stream[at + 2], stream[at + 4]);
        return stream[at + 3].Position == quad[2].Position && stream[at + 5].Position == quad[0].Position;
    }
}
