using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Packer;

/// <summary>Lays many small textures on one, so that panels are drawn in few steps. Each becomes a sprite under its own name.</summary>
internal sealed class SpriteSheet(string name)
{
    private const int Width = 1024;

    /// <summary>Keeps neighbours out of each other's soft edges.</summary>
    private const int Gap = 2;

    private readonly List<(string Name, SKBitmap Texture, SKPointI Place)> _textures = [];
    private int _height;

    public void Add(IEnumerable<(string Name, byte[] Bytes)> textures)
    {
        int x = 0, y = 0;
        foreach ((string file, SKBitmap texture) in textures.Select(p => (p.Name, SKBitmap.Decode(p.Bytes)))
            .OrderByDescending(p => p.Item2.Height))
        {
            if (x + texture.Width > Width)
                (x, y) = (0, _height + Gap);
            _textures.Add((file, texture, new SKPointI(x, y)));
            x += texture.Width + Gap;
            _height = Math.Max(_height, y + texture.Height);
        }
    }

    public byte[] ToPng() => Textures.Draw(Width, _height, canvas =>
    {
        foreach ((_, SKBitmap texture, SKPointI place) in _textures)
        {
            using var image = SKImage.FromBitmap(texture);
            canvas.DrawImage(image, place.X, place.Y, SKSamplingOptions.Default);
        }
    });

    /// <summary>The sprites for the archive's list. Their rectangles count from the bottom left.</summary>
    public IEnumerable<JsonObject> List() => _textures.Select(p => new JsonObject
    {
        ["name"] = p.Name,
        ["kind"] = "sprite",
        ["of"] = name,
        ["rect"] = new JsonArray(p.Place.X, _height - p.Place.Y - p.Texture.Height, p.Texture.Width, p.Texture.Height),
    });
}
