using Engine;

namespace Corelay.Platform;

/// <summary>Calls into the phone's helper classes. The client runs on no phone yet, so the answer is always none.</summary>
public static class AndroidTool
{
    public static Action<int>? fAndroidOrientationChange;

    public static DeviceHandle? aContext => null;

    /// <summary>3: landscape, the top to the left.</summary>
    public static int ScreenOrientation => 3;

    public static string? BuildHardware => null;

    public static T? SDKCall<T>(string method, params object?[] args) => default;

    public static void SDKCall(string method, params object?[] args) { }

    public static T? ManifestCall<T>(string method, params object?[] args) => default;
}

public static class AndroidPermissionCode
{
    public const int READ_WRITE_EXTERNAL_STORAGE = 3;
}

public static class AndroidPermission
{
    public const string READ_WRITE_EXTERNAL_STORAGE =
        "android.permission.READ_EXTERNAL_STORAGE|android.permission.WRITE_EXTERNAL_STORAGE";
}
