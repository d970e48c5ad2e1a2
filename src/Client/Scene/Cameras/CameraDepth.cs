using Engine;

namespace Corelay.Scene;

/// <summary>Asks the camera on its object for a depth texture.</summary>
public sealed class CameraDepth : Component
{
    protected override void OnEnabled() => GetComponent<Camera>()?.MakesDepthTexture = true;

    protected override void OnFirstFrame() => OnEnabled();
}
