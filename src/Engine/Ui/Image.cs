/*
 * Image and RawImage turn a sprite or a texture into the vertices of a UI mesh. Their setters hand
 * new values to Change, and BuildMesh reads the fields. Image chooses between a radial fan, a
 * cropped quad, nine slices and one plain quad. Except for the slices, the place in UI units and
 * the piece of texture in shares go through the same steps, so shape and picture are cut alike.
 */
using System.Numerics;

namespace Engine;

public enum ImageKind
{
    Simple,

    /// <summary>The sprite's border keeps its size; the rest stretches.</summary>
    Sliced,

    /// <summary>Only a share of the sprite is seen.</summary>
    Filled,
}

public enum FillMethod
{
    /// <summary>From the left.</summary>
    Horizontal,

    /// <summary>From below.</summary>
    Vertical,

    /// <summary>Clockwise, from the top.</summary>
    Radial,
}

/// <summary>A sprite, or a plain rectangle in its colour.</summary>
public sealed class Image : Graphic
{
    private Sprite? _sprite;
    private ImageKind _kind;
    private FillMethod _fillMethod;
    private bool _fillsBackwards;
    /// <summary>
    /// The setter keeps it within 0 to 1 and turns NaN into 0, since Clamp would let NaN through.
    /// The fill arithmetic below relies on that range.
    /// </summary>
    private float _fillAmount = 1;

    public Sprite? Sprite { get => _sprite; set => Change(ref _sprite, value); }

    public ImageKind Kind { get => _kind; set => Change(ref _kind, value); }

    public FillMethod FillMethod { get => _fillMethod; set => Change(ref _fillMethod, value); }

    /// <summary>From the right, from above, or anticlockwise.</summary>
    public bool FillsBackwards { get => _fillsBackwards; set => Change(ref _fillsBackwards, value); }

    /// <summary>0 to 1.</summary>
    public float FillAmount { get => _fillAmount; set => Change(ref _fillAmount, float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1)); }

    public override Texture? MainTexture => _sprite?.Texture;

    /// <summary>A texel of the sprite becomes a UI unit.</summary>
    public void SetNativeSize()
    {
        if (_sprite is not null)
            Transform.SetSize(new Vector2(_sprite.Rect.Width, _sprite.Rect.Height));
    }

    protected internal override void BuildMesh(UiMeshBuilder mesh)
    {
        Rect place = Transform.Rect;
        Rect texture = _sprite is null ? new Rect(0, 0, 1, 1) : Share(_sprite.Rect, _sprite.Texture);
        // Radial has to be asked first, since the next branch takes every other filled image. A
        // sliced image without a sprite or a border ends as a plain quad.
        if (_kind == ImageKind.Filled && _fillMethod == FillMethod.Radial)
            AddRadial(mesh, place, texture);
        else if (_kind == ImageKind.Filled)
            mesh.AddQuad(Filled(place), Filled(texture), Color);
        else if (_kind == ImageKind.Sliced && _sprite is not null && _sprite.Border != Vector4.Zero)
            AddSliced(mesh, place, _sprite);
        else
            mesh.AddQuad(place, texture, Color);
    }

    /// <summary>
    /// Texels to shares: a piece 32 wide at X 64 in a texture 256 wide gives X 0.25 and width
    /// 0.125.
    /// </summary>
    private static Rect Share(Rect texels, Texture texture) =>
        new(texels.X / texture.Width, texels.Y / texture.Height, texels.Width / texture.Width, texels.Height / texture.Height);

    private Rect Filled(Rect whole)
    {
        bool upright = _fillMethod == FillMethod.Vertical;
        // With a width of 200 and an amount of 0.25 the cut is 150: forwards 0 to 50 remains,
        // backwards 150 to 200. The texture loses the same share, so the picture is cropped and
        // not squeezed.
        float cut = (1 - _fillAmount) * (upright ? whole.Height : whole.Width);
        float start = _fillsBackwards ? cut : 0;
        return upright
            ? whole with { Y = whole.Y + start, Height = whole.Height - cut }
            : whole with { X = whole.X + start, Width = whole.Width - cut };
    }

    /// <summary>A triangle fan from the middle, swept like the hand of a clock.</summary>
    private void AddRadial(UiMeshBuilder mesh, Rect place, Rect texture)
    {
        if (_fillAmount <= 0)
            return;
        int middle = mesh.VertexCount;
        AddPoint(mesh, place, texture, Vector2.Zero);
        AddPoint(mesh, place, texture, new Vector2(0, 1));
        // Corners lie at 0.125, 0.375, 0.625 and 0.875 of the round, and only those before the
        // hand are added. At 0.5 that is two, then the hand's own point, which makes three
        // triangles.
        for (float corner = 0.125f; corner < _fillAmount; corner += 0.25f)
            AddPoint(mesh, place, texture, OnEdge(corner));
        AddPoint(mesh, place, texture, OnEdge(_fillAmount));
        for (int i = middle + 1; i < mesh.VertexCount - 1; i++)
            mesh.AddTriangle(middle, i, i + 1);
    }

    /// <summary>Where the hand meets the edge of a square from -1 to 1 after a share of the round.</summary>
    private static Vector2 OnEdge(float share)
    {
        (float x, float y) = MathF.SinCos(share * MathF.Tau);
        // Sine as x and cosine as y start at the top and go clockwise. Dividing by the longer side
        // pushes the point from the circle to the square: at 0.125, (0.71, 0.71) becomes (1, 1).
        return new Vector2(x, y) / MathF.Max(MathF.Abs(x), MathF.Abs(y));
    }

    private void AddPoint(UiMeshBuilder mesh, Rect place, Rect texture, Vector2 point)
    {
        // Place and texture are both taken from the mirrored point, so the sweep turns round but
        // the picture doesn't.
        if (_fillsBackwards)
            point.X = -point.X;
        (float x, float y) = ((point.X + 1) / 2, (point.Y + 1) / 2);
        mesh.AddVertex(UiMeshBuilder.Vertex(
            place.X + (x * place.Width), place.Y + (y * place.Height), texture.X + (x * texture.Width), texture.Y + (y * texture.Height),
                Color));
    }

    private void AddSliced(UiMeshBuilder mesh, Rect place, Sprite sliced)
    {
        Vector4 border = sliced.Border;
        // Opposite borders shrink together when they don't fit: 20 and 20 in a width of 30 give
        // 0.75, so 15 each and no middle. Max prevents a division by zero where there is no
        // border.
        float narrow = Math.Min(1, place.Width / Math.Max(1, border.X + border.Z));
        float low = Math.Min(1, place.Height / Math.Max(1, border.Y + border.W));
        Rect texels = sliced.Rect;
        ReadOnlySpan<float> x = [place.X, place.X + (border.X * narrow), place.Right - (border.Z * narrow), place.Right];
        ReadOnlySpan<float> y = [place.Y, place.Y + (border.Y * low), place.Top - (border.W * low), place.Top];
        ReadOnlySpan<float> u = [texels.X, texels.X + border.X, texels.Right - border.Z, texels.Right];
        ReadOnlySpan<float> v = [texels.Y, texels.Y + border.Y, texels.Top - border.W, texels.Top];
        for (int row = 0; row < 3; row++)
        {
            for (int column = 0; column < 3; column++)
            {
                var part = new Rect(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);
                var from = new Rect(u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]);
                // Drops the rows and columns of a border that is 0, and a middle that was squeezed
                // away.
                if (part.Width > 0 && part.Height > 0)
                    mesh.AddQuad(part, Share(from, sliced.Texture), Color);
            }
        }
    }
}

/// <summary>A texture, or a part of it.</summary>
public sealed class RawImage : Graphic
{
    private Texture? _texture;
    private Rect _textureRect = new(0, 0, 1, 1);

    public Texture? Texture { get => _texture; set => Change(ref _texture, value); }

    /// <summary>In shares of the texture, from the bottom left.</summary>
    public Rect TextureRect { get => _textureRect; set => Change(ref _textureRect, value); }

    public override Texture? MainTexture => _texture;

    public void SetNativeSize()
    {
        // Half of a texture 256 wide gives 128 units.
        if (_texture is not null)
            Transform.SetSize(new Vector2(_texture.Width * _textureRect.Width, _texture.Height * _textureRect.Height));
    }

    protected internal override void BuildMesh(UiMeshBuilder mesh) => mesh.AddQuad(Transform.Rect, _textureRect, Color);
}
