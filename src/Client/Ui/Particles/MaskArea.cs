using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>A mask of the UI as the shaders of effects know it.</summary>
internal static class MaskArea
{
    /// <summary>The shader property that takes the area.</summary>
    public const string Property = "_Mask";

    /// <summary>The nearest mask at or above a node. One beyond the next canvas doesn't count.</summary>
    public static RectMask? MaskAbove(Transform start)
    {
        for (Transform? node = start; node is not null; node = node.Parent)
        {
            if (node.GetComponent<RectMask>() is { } mask)
                return mask;
            if (node.GetComponent<Canvas>() is not null)
                break;
        }
        return null;
    }

    /// <summary>Left, bottom, right and top, where the camera's view reaches from -1 to 1.</summary>
    public static Vector4 Of(RectMask mask, Camera camera)
    {
        Rect rect = mask.Transform.Rect;
        Vector3 low = camera.WorldToViewport(mask.Transform.TransformPoint(new Vector3(rect.X, rect.Y, 0)));
        Vector3 high = camera.WorldToViewport(mask.Transform.TransformPoint(new Vector3(rect.Right, rect.Top, 0)));
        return (new Vector4(low.X, low.Y, high.X, high.Y) * 2) - Vector4.One;
    }
}
