/*
 * Draws a line of text with the frame's counters straight onto the screen. DrawCounters renews the
 * text at most twice a second: WriteLine paints it into _linePixels, which then goes into the
 * texture _line. The texture is drawn on every call, whether renewed or not.
 */
using SkiaSharp;

namespace Engine;

/// <summary>The counters as a line on the screen.</summary>
public sealed partial class Drawing
{
    private const int LineWidth = 900;
    private const int LineHeight = 24;

    private readonly Color32[] _linePixels = new Color32[LineWidth * LineHeight];
    private Texture? _line;
    private double _lineIsDue;

    /// <summary>Shows the counters at the top of the screen. Measuring the GPU's time makes frames a little slower.</summary>
    public bool ShowCounters { get; set; }

    private void DrawCounters(Gpu gpu)
    {
        Runtime runtime = Runtime.Current;
        _line ??= new Texture(LineWidth, LineHeight) { Name = "counters" };
        if (runtime.Clock.RealTime >= _lineIsDue)
        {
            _lineIsDue = runtime.Clock.RealTime + 0.5;
            FrameCounters c = gpu.Counters;
            // The lower bound keeps a delta time of 0 from dividing by zero: that shows 10000,
            // while 0.02 s shows 50.
            float rate = 1 / Math.Max(runtime.Clock.SmoothDeltaTime, 1e-4f);
            WriteLine($"{rate:0} frames/s   {c.Calls} calls   {c.Instances} instances   {c.Triangles} triangles   "
                + $"{gpu.Memory.Uploads} uploads   {gpu.Memory.TextureBytes >> 20} MB textures   "
                + $"{c.ProcessorMilliseconds:0.0} ms   GPU {c.GpuMilliseconds:0.0} ms");
            _line.SetPixels(_linePixels);
        }

        gpu.DrawInto(null, LineWidth, LineHeight);
        gpu.DrawScreen(_copyMaterial, _line, Globals);
    }

    private unsafe void WriteLine(string text)
    {
        fixed (Color32* pixels = _linePixels)
        {
            // Skia paints straight into the pinned array, so the surface must not outlive the
            // fixed block.
            using var surface = SKSurface.Create(
                new SKImageInfo(LineWidth, LineHeight, SKColorType.Rgba8888, SKAlphaType.Premul), (IntPtr)pixels, LineWidth * 4);
            using var font = new SKFont(SKTypeface.Default, 14);
            using var paint = new SKPaint { Color = new SKColor(0xF7, 0xF1, 0xE3), IsAntialias = true };
            surface.Canvas.Clear(new SKColor(0x14, 0x21, 0x3D));
            // Turns y into 24 - y, so the baseline at 17 lands at 7 and the rows run from the
            // bottom up.
            surface.Canvas.Scale(1, -1, 0, LineHeight / 2f);
            surface.Canvas.DrawText(text, 8, 17, SKTextAlign.Left, font, paint);
        }
    }
}
