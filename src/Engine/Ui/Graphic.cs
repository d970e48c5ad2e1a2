using System.Numerics;

namespace Engine;

/// <summary>Base of everything a canvas shows. Its object becomes a rectangle.</summary>
/// <remarks>The mesh is kept until something says that it changed; moving, hiding or fading an element builds nothing.</remarks>
public abstract class Graphic : Component
{
    private Color _color = Color.White;
    private Material? _material;

    public virtual Color Color
    {
        get => _color;
        set => Change(ref _color, value);
    }

    /// <summary>Null: plain texture × colour.</summary>
    public Material? Material
    {
        get => _material;
        set => Change(ref _material, value);
    }

    /// <summary>Read while the mesh is built: the coordinates in the mesh belong to it.</summary>
    public virtual Texture? MainTexture => null;

    /// <summary>Takes hits; an invisible graphic can too.</summary>
    public bool TakesHits { get; set; } = true;

    /// <summary>The nearest one, on this object or upwards.</summary>
    public Canvas? Canvas => SceneObject.GetComponentInParent<Canvas>();

    /// <summary>Less than 1 while a finger is on its control; the mesh stays as it is.</summary>
    internal float Brightness { get; set; } = 1;

    /// <summary>The finished mesh, ready for every frame.</summary>
    internal UiMesh Mesh { get; } = new();

    public void SetMeshDirty() => Mesh.IsDirty = true;

    /// <summary>Only called when the mesh is dirty.</summary>
    protected internal virtual void BuildMesh(UiMeshBuilder mesh) { }

    /// <summary>The rectangle got another size or pivot, inside the call that changed it.</summary>
    protected internal virtual void OnShapeChanged() => SetMeshDirty();

    /// <summary>Takes over a value that the mesh depends on.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        SetMeshDirty();
    }

    internal override void OnAttached()
    {
        Transform.MakeRect();
        UiNode.Join(ref Transform.Ui!.Graphics, this);
    }

    internal override void OnCopied(Component source) => SetMeshDirty();
}

/// <summary>What a graphic looks like until it changes.</summary>
internal sealed class UiMesh
{
    private UiVertex[] _vertices = [];
    private int[] _indices = [];
    private int _vertexCount;
    private int _indexCount;

    private Font? _font;
    private int _fontVersion;

    public bool IsDirty { get; set; } = true;

    /// <summary>Changed itself, or the font moved its glyphs.</summary>
    public bool IsOutdated => IsDirty || (_font is not null && _font.SettledVersion != _fontVersion);

    /// <summary>Another one for every mesh and every build.</summary>
    public long Version { get; private set; }

    public Texture? Texture { get; private set; }

    /// <summary>Has texture coordinates beyond 0 to 1.</summary>
    public bool Tiles { get; private set; }

    /// <summary>Pixels for a unit when the vertices were put on whole pixels; 0 when they were not.</summary>
    public float FittedScale { get; private set; }

    /// <summary>Around all vertices, in the graphic's units.</summary>
    public Vector2 Low { get; private set; }

    public Vector2 High { get; private set; }

    public ReadOnlySpan<UiVertex> Vertices => _vertices.AsSpan(0, _vertexCount);

    public ReadOnlySpan<int> Indices => _indices.AsSpan(0, _indexCount);

    public void Build(Graphic graphic, UiMeshBuilder builder, CanvasSystem canvases)
    {
        (IsDirty, Version) = (false, ++canvases.MeshesBuilt);
        builder.Clear();
        try
        {
            graphic.BuildMesh(builder);
            foreach (MeshEffect effect in graphic.Transform.Ui!.Effects)
            {
                if (effect.IsAlive() && effect.Enabled)
                    effect.ChangeMesh(builder);
            }
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, graphic.ToString());
        }

        Texture = graphic.MainTexture ?? graphic.Material?.MainTexture;
        Keep(builder);
        _font = canvases.FontOf(Texture);
        _fontVersion = _font?.SettledVersion ?? 0;
        FittedScale = _font is null ? 0 : canvases.PixelsPerUnit;
        _font?.Fit(_vertices.AsSpan(0, _vertexCount));
        Measure();
    }

    /// <summary>Keeps what has a surface: spaces, line feeds and cut-off characters have none. Nor is anything clear kept.</summary>
    private void Keep(UiMeshBuilder builder)
    {
        (_vertexCount, _indexCount) = (builder.VertexCount, 0);
        if (_vertices.Length < _vertexCount)
            _vertices = new UiVertex[_vertexCount + (_vertexCount / 4)];
        if (_indices.Length < builder.IndexCount)
            _indices = new int[builder.IndexCount + (builder.IndexCount / 4)];
        builder.Vertices.CopyTo(_vertices);
        ReadOnlySpan<int> all = builder.Indices;
        for (int i = 0; i < all.Length; i += 3)
        {
            Vector3 a = _vertices[all[i]].Position, b = _vertices[all[i + 1]].Position, c = _vertices[all[i + 2]].Position;
            int alpha = _vertices[all[i]].Color.A | _vertices[all[i + 1]].Color.A | _vertices[all[i + 2]].Color.A;
            if (a == b || b == c || a == c || alpha == 0)
                continue;
            all.Slice(i, 3).CopyTo(_indices.AsSpan(_indexCount));
            _indexCount += 3;
        }
    }

    private void Measure()
    {
        Vector3 low = new(float.MaxValue), high = new(float.MinValue);
        Tiles = false;
        foreach (int index in Indices)
        {
            Tiles |= _vertices[index].TextureCoordinate is { X: < -0.001f or > 1.001f } or { Y: < -0.001f or > 1.001f };
            low = Vector3.Min(low, _vertices[index].Position);
            high = Vector3.Max(high, _vertices[index].Position);
        }

        Low = new Vector2(low.X, low.Y);
        High = new Vector2(high.X, high.Y);
    }
}
