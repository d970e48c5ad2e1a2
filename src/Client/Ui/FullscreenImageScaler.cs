/*
 * Compares the image's size with the root canvas's once, on the first frame, and enlarges both
 * axes by one factor.
 */
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Scales a background up until it covers the whole canvas.</summary>
[CustomLuaClass]
public class FullscreenImageScaler : Component
{
    protected override void OnFirstFrame()
    {
        if (GetComponent<Graphic>()?.Canvas is not { } canvas)
            return;
        Rect screen = canvas.Root.Transform.Rect;
        Rect image = Transform.Rect;
        // The larger factor fills both axes: 1000x500 on 1200x800 gives max(1.2, 1.6) = 1.6.
        float scale = MathF.Max(Cover(screen.Width, image.Width), Cover(screen.Height, image.Height));
        Transform.LocalScale = new Vector3(scale, scale, 1);
    }

    /// <summary>
    /// Never below 1, so nothing shrinks; an empty image avoids division by zero.
    /// </summary>
    private static float Cover(float screen, float image) => image > 0 && image < screen ? screen / image : 1;
}
