using Engine;

namespace Corelay.Platform;

/// <summary>The Korea edition's receiver on iOS. It has no messages of its own and sits beside the generic one.</summary>
public class HanGuoIosCallback : Component
{
    public static HanGuoIosCallback InitCallback()
    {
        Log.Info("Callback->InitCallback");
        if (SceneObject.Find(UlvoSDKCallback.ObjectName) is null)
            UlvoSDKCallback.InitCallback();
        return Receivers.Ensure<HanGuoIosCallback>(UlvoSDKCallback.ObjectName);
    }
}
