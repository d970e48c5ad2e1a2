using Engine;

namespace Corelay.Platform;

/// <summary>Receives the memory warnings of an iOS device.</summary>
public class IOSCallBackController : Component
{
    /// <summary>The store is reviewing this build. Only an iOS build sets it.</summary>
    public static bool iosisInCheck { get; set; }

    public static IOSCallBackController InitCallback()
    {
        Log.Info("Callback->AppIOSCallback");
        return Receivers.Ensure<IOSCallBackController>("IOSCallBackController");
    }

    public void OnDidReceiveMemoryWarning()
    {
        Log.Error("IOSCallback--Callback->OnDidReceiveMemoryWarning");
        Util.ClearMemory();
    }
}
