using System.Numerics;

namespace Engine;

/// <summary>Builds the mesh of one graphic.</summary>
public sealed class UiMeshBuilder
{
    public int VertexCount => throw new NotImplementedException();

    public void Clear() => throw new NotImplementedException();

    public void AddVertex(UiVertex vertex) => throw new NotImplementedException();

    public void AddTriangle(int a, int b, int c) => throw new NotImplementedException();

    /// <summary>Vertices 0 to 3, triangles 0, 1, 2 and 2, 3, 0.</summary>
    public void AddQuad(ReadOnlySpan<UiVertex> corners) => throw new NotImplementedException();

    public UiVertex GetVertex(int index) => throw new NotImplementedException();

    public void SetVertex(int index, UiVertex vertex) => throw new NotImplementedException();

    /// <summary>Three vertices for each triangle.</summary>
    public void GetTriangleStream(List<UiVertex> stream) => throw new NotImplementedException();

    public void AddTriangleStream(List<UiVertex> stream) => throw new NotImplementedException();
}

/// <summary>Base of everything a canvas shows. Its object becomes a rectangle.</summary>
public abstract class Graphic : Component
{
    public virtual Color Color { get; set; } = Color.White;

    public Material? Material { get; set; }

    public virtual Texture? MainTexture => null;

    /// <summary>Takes hits; an invisible graphic can too.</summary>
    public bool TakesHits { get; set; } = true;

    public Canvas? Canvas => throw new NotImplementedException();

    public void SetMeshDirty() => throw new NotImplementedException();

    /// <summary>Only called when the mesh is dirty.</summary>
    protected internal virtual void BuildMesh(UiMeshBuilder mesh) { }
}

/// <summary>Changes a graphic's finished mesh; several on one object run in order.</summary>
public abstract class MeshEffect : Component
{
    protected Graphic? Graphic => GetComponent<Graphic>();

    protected internal virtual void ChangeMesh(UiMeshBuilder mesh) { }
}

/// <summary>An offset copy behind the graphic.</summary>
public class Shadow : MeshEffect
{
    public Color EffectColor { get; set; } = new(0, 0, 0, 0.5f);

    public Vector2 EffectDistance { get; set; } = new(1, -1);
}

public class Outline : Shadow;

public enum ImageKind
{
    Simple,
    Sliced,
    Filled,
}

public enum FillMethod
{
    Horizontal,
    Vertical,
    Radial,
}

public sealed class Image : Graphic
{
    public Sprite? Sprite { get; set; }

    public ImageKind Kind { get; set; }

    public FillMethod FillMethod { get; set; }

    /// <summary>0 to 1.</summary>
    public float FillAmount { get; set; } = 1;

    public void SetNativeSize() => throw new NotImplementedException();
}

public sealed class RawImage : Graphic
{
    public Texture? Texture { get; set; }

    public Rect TextureRect { get; set; } = new(0, 0, 1, 1);

    public void SetNativeSize() => throw new NotImplementedException();
}

public enum TextAlignment
{
    TopLeft,
    TopCenter,
    TopRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    BottomLeft,
    BottomCenter,
    BottomRight,
}

[Flags]
public enum TextStyle
{
    Normal = 0,
    Bold = 1,
    Italic = 2,
}

/// <summary>A line or paragraph; knows &lt;color=#RRGGBB&gt; and &lt;size=n&gt;.</summary>
public sealed class Text : Graphic
{
    public string Value { get; set; } = "";

    public Font Font { get; set; } = null!;

    public int FontSize { get; set; } = 24;

    public TextStyle Style { get; set; }

    public TextAlignment Alignment { get; set; }

    public float LineSpacing { get; set; } = 1;

    public bool Wrap { get; set; } = true;

    /// <summary>Draws lines that lie outside the rectangle's height.</summary>
    public bool Overflow { get; set; }

    public float PreferredWidth => throw new NotImplementedException();

    public float PreferredHeight => throw new NotImplementedException();
}

/// <summary>Metrics in whole UI units; picture in the font's atlas.</summary>
public record struct Glyph(float Advance, float MinX, float MaxX, float MinY, float MaxY, Vector2 UvMin, Vector2 UvMax);

/// <summary>Glyphs of one face, drawn on demand. What the face lacks comes from an installed font.</summary>
public sealed class Font : EngineObject
{
    internal Font() { }

    /// <summary>The built-in face.</summary>
    public static Font Default => throw new NotImplementedException();

    public Texture Texture => throw new NotImplementedException();

    public event Action<Font>? AtlasRebuilt;

    public void Request(string text, int size, TextStyle style = TextStyle.Normal) => throw new NotImplementedException();

    public bool GetGlyph(char character, out Glyph glyph, int size, TextStyle style = TextStyle.Normal) => throw new NotImplementedException();

    internal void RaiseAtlasRebuilt() => AtlasRebuilt?.Invoke(this);
}
