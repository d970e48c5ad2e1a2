/*
 * Each frame compares the root canvas's rectangle with the last one handled, and rescales the
 * image only when they differ.
 */
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Scales a background up until it covers the whole canvas, whatever becomes of the window.</summary>
[CustomLuaClass]
public class FullscreenImageScaler : Component
{
    private Rect _screen;

    protected override void OnFirstFrame() => CoverCanvas();

    protected override void OnFrame() => CoverCanvas();

    private void CoverCanvas()
    {
        if (GetComponent<Graphic>()?.Canvas is not { } canvas || canvas.Root.Transform.Rect is var screen && screen == _screen)
            return;
        _screen = screen;
        Rect image = Transform.Rect;
        // One factor for both axes keeps the proportions: a 1000 by 800 image on 1500 by 960 needs
        // 1.5 and 1.2, and takes 1.5.
        float scale = MathF.Max(Cover(screen.Width, image.Width), Cover(screen.Height, image.Height));
        Transform.LocalScale = new Vector3(scale, scale, 1);
    }

    private static float Cover(float screen, float image) => image > 0 && image < screen ? screen / image : 1;
}
