using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Packer;

/// <summary>Lays many small pictures on one, so that panels are drawn in few steps. Each becomes a sprite under its own name.</summary>
internal sealed class SpriteSheet(string name)
{
    private const int Width = 1024;

    /// <summary>Keeps neighbours out of each other's soft edges.</summary>
    private const int Gap = 2;

    private readonly List<(string Name, SKBitmap Picture, SKPointI Place)> _pictures = [];
    private int _height;

    public void Add(IEnumerable<(string Name, byte[] Bytes)> pictures)
    {
        int x = 0, y = 0;
        foreach ((string file, SKBitmap picture) in pictures.Select(p => (p.Name, SKBitmap.Decode(p.Bytes)))
            .OrderByDescending(p => p.Item2.Height))
        {
            if (x + picture.Width > Width)
                (x, y) = (0, _height + Gap);
            _pictures.Add((file, picture, new SKPointI(x, y)));
            x += picture.Width + Gap;
            _height = Math.Max(_height, y + picture.Height);
        }
    }

    public byte[] ToPng() => Textures.Draw(Width, _height, canvas =>
    {
        foreach ((_, SKBitmap picture, SKPointI place) in _pictures)
        {
            using var image = SKImage.FromBitmap(picture);
            canvas.DrawImage(image, place.X, place.Y, SKSamplingOptions.Default);
        }
    });

    /// <summary>The sprites for the archive's list. Their rectangles count from the bottom left.</summary>
    public IEnumerable<JsonObject> List() => _pictures.Select(p => new JsonObject
    {
        ["name"] = p.Name,
        ["kind"] = "sprite",
        ["of"] = name,
        ["rect"] = new JsonArray(p.Place.X, _height - p.Place.Y - p.Picture.Height, p.Picture.Width, p.Picture.Height),
    });
}
