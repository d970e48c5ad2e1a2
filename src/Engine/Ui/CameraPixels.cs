using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>From points of a rectangle to the pixels of one camera, and back.</summary>
internal readonly struct CameraPixels
{
    private readonly Matrix4x4 _worldToPixels;

    public CameraPixels(Camera camera)
    {
        (float x, float y) = (camera.PixelWidth / 2f, camera.PixelHeight / 2f);
        Screen = new PixelBounds(0, 0, x * 2, y * 2);
        _worldToPixels = camera.WorldToCamera * camera.Projection * new Matrix4x4(x, 0, 0, 0, 0, y, 0, 0, 0, 0, 1, 0, x, y, 0, 1);
    }

    public PixelBounds Screen { get; }

    /// <summary>Pixels of a local point (x, y, 0) are (x, y, 0, 1) × matrix, divided by w.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Matrix4x4 From(Transform node) => node.World * _worldToPixels;

    /// <summary>Empty when it lies behind the camera.</summary>
    public static PixelBounds Bounds(in Matrix4x4 toPixels, Vector2 low, Vector2 high)
    {
        Vector4 origin = toPixels.W;
        Vector4 a = origin + (low.X * toPixels.X) + (low.Y * toPixels.Y);
        Vector4 b = origin + (low.X * toPixels.X) + (high.Y * toPixels.Y);
        Vector4 c = origin + (high.X * toPixels.X) + (high.Y * toPixels.Y);
        Vector4 d = origin + (high.X * toPixels.X) + (low.Y * toPixels.Y);
        if (a.W <= 0 || b.W <= 0 || c.W <= 0 || d.W <= 0)
            return default;
        (a, b, c, d) = (a / a.W, b / b.W, c / c.W, d / d.W);
        Vector4 min = Vector4.MinNative(Vector4.MinNative(a, b), Vector4.MinNative(c, d));
        Vector4 max = Vector4.MaxNative(Vector4.MaxNative(a, b), Vector4.MaxNative(c, d));
        return new PixelBounds(min.X, min.Y, max.X, max.Y);
    }

    /// <summary>The local point that shows at a pixel; false for a rectangle seen from its edge.</summary>
    public static bool ToLocal(in Matrix4x4 toPixels, Vector2 pixel, out Vector2 local)
    {
        Vector4 x = toPixels.X, y = toPixels.Y, origin = toPixels.W;
        (float a, float b) = (x.X - (pixel.X * x.W), y.X - (pixel.X * y.W));
        (float c, float d) = (x.Y - (pixel.Y * x.W), y.Y - (pixel.Y * y.W));
        (float e, float f) = ((pixel.X * origin.W) - origin.X, (pixel.Y * origin.W) - origin.Y);
        float determinant = (a * d) - (b * c);
        local = new Vector2((e * d) - (b * f), (a * f) - (e * c)) / determinant;
        return float.IsFinite(local.X) && float.IsFinite(local.Y);
    }
}
