using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>Finds the place on the canvas that lies over a point of the world.</summary>
public static class WorldAnchor
{
    /// <summary>
    /// The anchored position for a child of a full-screen layer whose anchors lie in the middle. False behind the main camera, and
    /// without a camera or a canvas.
    /// </summary>
    public static bool TryGet(Vector3 world, out Vector2 anchored)
    {
        anchored = default;
        if (Camera.Main is not { } camera || UiRoots.Instance.Canvas is not { } canvas)
            return false;
        Vector3 viewport = camera.WorldToViewport(world);
        Rect screen = canvas.Transform.Rect;
        anchored = new Vector2((viewport.X - 0.5f) * screen.Width, (viewport.Y - 0.5f) * screen.Height);
        return viewport.Z > 0;
    }
}
