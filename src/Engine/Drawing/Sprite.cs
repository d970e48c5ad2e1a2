using System.Numerics;

namespace Engine;

/// <summary>A rectangle of a texture with a pivot.</summary>
public sealed class Sprite : EngineObject
{
    public const float PixelsPerUnit = 100;

    private Mesh? _mesh;

    public Sprite(Texture texture, Rect rect, Vector2 pivot, Vector4 border = default) =>
        (Texture, Rect, Pivot, Border) = (texture, rect, pivot, border);

    /// <summary>All of a texture, with the pivot in the middle.</summary>
    public static Sprite? Whole(Texture? texture) =>
        texture is null ? null : new(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(0.5f));

    public Texture Texture { get; }

    /// <summary>In pixels.</summary>
    public Rect Rect { get; }

    /// <summary>0 to 1 within the rectangle.</summary>
    public Vector2 Pivot { get; }

    /// <summary>Left, bottom, right, top: what a nine-slice keeps unstretched.</summary>
    public Vector4 Border { get; }

    /// <summary>The sprite as it stands in the world, made when first drawn.</summary>
    internal Mesh Mesh => _mesh ??= MakeMesh();

    private Mesh MakeMesh()
    {
        Vector2 size = new Vector2(Rect.Width, Rect.Height) / PixelsPerUnit;
        Vector2 low = -Pivot * size, high = low + size;
        Vector2 texture = new(Texture.Width, Texture.Height);
        Vector2 uvLow = new Vector2(Rect.X, Rect.Y) / texture, uvHigh = new Vector2(Rect.Right, Rect.Top) / texture;
        var made = new Mesh
        {
            Name = Name,
            Positions = [new(low, 0), new(low.X, high.Y, 0), new(high, 0), new(high.X, low.Y, 0)],
            TextureCoordinates = [uvLow, new(uvLow.X, uvHigh.Y), uvHigh, new(uvHigh.X, uvLow.Y)],
            SubMeshes = [[0, 1, 2, 2, 3, 0]],
        };
        made.RecalculateBounds();
        return made;
    }
}

/// <summary>A sprite in the world, 100 pixels to a unit.</summary>
public sealed class SpriteRenderer : Renderer
{
    public Sprite? Sprite { get; set; }

    public Color Color { get; set; } = Color.White;

    public override Bounds Bounds => Sprite is null ? default : Sprite.Mesh.Bounds.Transformed(Transform.LocalToWorld);

    internal override void Collect(DrawList list)
    {
        if (Sprite is not { } sprite || !sprite.Texture.IsAlive())
            return;
        Overrides ??= new ShaderValues();
        Overrides.SetTexture(TextureSlots.Main, sprite.Texture);
        Material material = SharedMaterial ?? Runtime.Current.Drawing.SpriteMaterial;
        list.Add(this, sprite.Mesh, 0, material, Transform.LocalToWorld, Color);
    }
}
