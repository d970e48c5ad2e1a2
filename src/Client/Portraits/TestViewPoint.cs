using System.Numerics;
using Engine;

namespace Corelay.Portraits;

/// <summary>For finding out why an effect is clipped at the wrong place: logs where the mask above it lies on the screen.</summary>
public class TestViewPoint : Component
{
    /// <summary>Left, bottom, right and top, from -1 to 1.</summary>
    public Vector4 v;

    protected override void OnEnabled()
    {
        if (MaskArea.MaskAbove(Transform) is not { } mask || LogicManager.UiCamera is not { } camera)
            return;
        Log.Info($"mask parent name obj:{mask.Transform.Parent?.Parent?.Name}====pos:{mask.Transform.AnchoredPosition}");
        for (Transform? node = mask.Transform; node is { IsRect: true }; node = node.Parent)
            Log.Info($"name:{node.Name}====pos:{node.AnchoredPosition}");
        v = MaskArea.Of(mask, camera);
        Log.Info($"x:{v.X}==y:{v.Y}==z:{v.Z}===w:{v.W}");
    }
}
