using Engine;

namespace Corelay.Platform;

/// <summary>The platform SDK of an edition. This one stands for "none": it answers nothing and asks nobody.</summary>
public class UlvoSDKInterface
{
    private static UlvoSDKInterface? s_instance;

    public static UlvoSDKInterface Instance { get => s_instance ??= new UlvoSDKInterface(); set => s_instance = value; }

    public Action? OnInitSuc;
    public Action<int>? OnGetNotchScreenSuc;
    public Action<int>? OnRequestPermissionSuc;

    public virtual void Init() { }
    public virtual bool SDKExit() => false;
    public virtual void RequestPermission(int requestCode, string permissions) { }
    public virtual string GetSpId() => "";
    public virtual string? GetGameCustomParam(string key) => null;
    public virtual void SubmitExtraData(ExtraGameData data) { }
}

/// <summary>Gets the answers of the platform SDK. So far only that it has started.</summary>
public class UlvoSDKCallback : Component
{
    public static bool bInitComplete;

    public static void InitCallback()
    {
        var receiver = new SceneObject("(ulvosdk_callback)");
        receiver.KeepAcrossLevels();
        receiver.AddComponent<UlvoSDKCallback>();
    }

    public void OnInitSuc(string text) => UlvoSDKInterface.Instance.OnInitSuc?.Invoke();
}

/// <summary>Gets the messages of the phone's own layer. None come yet.</summary>
public class FromAndroidCallback : Component
{
    public static void InitCallback() { }
}

/// <summary>Gets the memory warnings of an iOS device. None come yet.</summary>
public class IOSCallBackController : Component
{
    public static void InitCallback() { }
}

/// <summary>Reports to the advertising service. It sends nothing yet.</summary>
public static class NewAdManager
{
    public static void init() { }
}

/// <summary>Gets push messages. None come yet.</summary>
public class NotifyPushMono : Component;
