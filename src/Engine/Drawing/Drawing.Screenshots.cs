namespace Engine;

public sealed partial class Drawing
{
    /// <summary>
    /// A rectangle of the screen, in pixels from the bottom left and cut to what lies on it. Call it at the end of a frame; null when
    /// nothing of it is on the screen or there is none.
    /// </summary>
    public Texture? Screenshot(int x, int y, int width, int height)
    {
        Runtime runtime = Runtime.Current;
        int right = Math.Min(x + width, runtime.ScreenWidth), top = Math.Min(y + height, runtime.ScreenHeight);
        (x, y) = (Math.Max(0, x), Math.Max(0, y));
        if (Gpu is null || right <= x || top <= y)
            return null;
        Color32[] pixels = Gpu.Textures.ReadScreen(x, y, right - x, top - y);
        for (int i = 0; i < pixels.Length; i++)
            pixels[i] = pixels[i] with { A = 255 };
        return new Texture(right - x, top - y, pixels, readable: true) { Name = "screenshot" };
    }

    public Texture? Screenshot() => Screenshot(0, 0, Runtime.Current.ScreenWidth, Runtime.Current.ScreenHeight);
}
