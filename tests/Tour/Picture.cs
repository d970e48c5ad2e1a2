using System.Runtime.InteropServices;
using Engine;
using SkiaSharp;

namespace Corelay.Tour;

/// <summary>The screen at one moment.</summary>
internal sealed class Picture
{
    /// <summary>Differences below this, in the sum of the three colours, are no movement.</summary>
    private const int VisibleStep = 6;

    private readonly byte[] _png;
    private readonly SKColor[] _pixels;

    public Picture(Texture screenshot)
    {
        _png = screenshot.ToPng();
        EngineObject.Destroy(screenshot);
        using SKBitmap bitmap = SKBitmap.Decode(_png);
        _pixels = bitmap.Pixels;
    }

    public void Save(string path) => File.WriteAllBytes(path, _png);

    /// <summary>How much of the picture its most frequent colour covers, 0 to 1. An empty screen has one colour.</summary>
    public double LargestPlainPart()
    {
        var counts = new Dictionary<SKColor, int>();
        foreach (SKColor pixel in _pixels)
            CollectionsMarshal.GetValueRefOrAddDefault(counts, pixel, out _)++;
        return counts.Values.Max() / (double)_pixels.Length;
    }

    /// <summary>For each pixel, whether the other picture shows something else there.</summary>
    public bool[] ChangesTo(Picture other) =>
        [.. _pixels.Zip(other._pixels, (a, b) =>
            Math.Abs(a.Red - b.Red) + Math.Abs(a.Green - b.Green) + Math.Abs(a.Blue - b.Blue) > VisibleStep)];
}
