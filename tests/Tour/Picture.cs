using System.Runtime.InteropServices;
using Engine;

namespace Corelay.Tour;

/// <summary>The screen at one moment.</summary>
internal sealed class Picture(Texture screenshot)
{
    /// <summary>Differences below this, in the sum of the three colours, are no movement.</summary>
    private const int VisibleStep = 6;

    private readonly Color32[] _pixels = screenshot.Pixels();

    /// <summary>On another thread: packing a picture takes as long as a hundred frames.</summary>
    public Task SaveAsync(string path) => Task.Run(() => File.WriteAllBytes(path, screenshot.ToPng()));

    /// <summary>How much of the picture its most frequent colour covers, 0 to 1. An empty screen has one colour.</summary>
    public double LargestPlainPart()
    {
        const int Stride = 7;
        var counts = new Dictionary<Color32, int>();
        for (int i = 0; i < _pixels.Length; i += Stride)
            CollectionsMarshal.GetValueRefOrAddDefault(counts, _pixels[i], out _)++;
        return counts.Values.Max() * Stride / (double)_pixels.Length;
    }

    /// <summary>For each pixel, whether the other picture shows something else there.</summary>
    public bool[] ChangesTo(Picture other) =>
        [.. _pixels.Zip(other._pixels, (a, b) => Math.Abs(a.R - b.R) + Math.Abs(a.G - b.G) + Math.Abs(a.B - b.B) > VisibleStep)];
}
