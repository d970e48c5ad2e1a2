using System.Numerics;

namespace Engine;

/// <summary>The small correction, in an element's own units, that puts its edges on the pixels of the screen.</summary>
internal readonly record struct PixelFit(Vector2 Stretch, Vector2 Shift)
{
    /// <summary>Lines up to this many pixels would come and go between the pixels.</summary>
    private const float Thin = 1.5f;

    private static readonly PixelFit s_none = new(Vector2.One, Vector2.Zero);

    /// <summary>Texts move to whole pixels and thin lines get a whole width. What is turned stays as it is.</summary>
    public static PixelFit Of(UiMesh mesh, in Matrix4x4 toPixels, in PixelBounds bounds)
    {
        float depth = toPixels.M44;
        var scale = new Vector2(toPixels.M11, toPixels.M22) / depth;
        if (MathF.Abs(toPixels.M12 / depth) > 0.001f || MathF.Abs(toPixels.M21 / depth) > 0.001f || scale.X <= 0 || scale.Y <= 0)
            return s_none;

        var origin = new Vector2(toPixels.M41, toPixels.M42) / depth;
        if (mesh.FittedScale > 0)
        {
            float fitted = mesh.FittedScale;
            bool fits = MathF.Abs(scale.X - fitted) < fitted * 0.002f && MathF.Abs(scale.Y - fitted) < fitted * 0.002f;
            return fits ? new PixelFit(Vector2.One, (ToWhole(origin) - origin) / scale) : s_none;
        }

        if (bounds.Right - bounds.Left >= Thin && bounds.Top - bounds.Bottom >= Thin)
            return s_none;
        (float stretchX, float shiftX) = Thicken(mesh.Low.X, mesh.High.X, origin.X, scale.X);
        (float stretchY, float shiftY) = Thicken(mesh.Low.Y, mesh.High.Y, origin.Y, scale.Y);
        return new PixelFit(new Vector2(stretchX, stretchY), new Vector2(shiftX, shiftY));
    }

    private static (float Stretch, float Shift) Thicken(float low, float high, float origin, float scale)
    {
        float pixels = (high - low) * scale;
        if (pixels is >= Thin or <= 0)
            return (1, 0);
        float stretch = 1 / pixels;
        return (stretch, ((MathF.Floor(origin + (low * scale) + 0.01f) - origin) / scale) - (low * stretch));
    }

    /// <summary>What rests on exactly half a pixel must not tremble between two places.</summary>
    private static Vector2 ToWhole(Vector2 pixel) => new(MathF.Floor(pixel.X + 0.51f), MathF.Floor(pixel.Y + 0.51f));
}
