namespace Corelay.Platform;

/// <summary>The permissions that the game asks for.</summary>
public static class AndroidPermission
{
    public const string RECORD_AUDIO = "android.permission.RECORD_AUDIO";
    public const string CAMERA = "android.permission.CAMERA";
    public const string READ_WRITE_EXTERNAL_STORAGE = $"android.permission.READ_EXTERNAL_STORAGE|{WriteExternalStorage}";

    internal const string WriteExternalStorage = "android.permission.WRITE_EXTERNAL_STORAGE";

    private const int Granted = 0;

    /// <summary>When it is not granted, asks the user for it. That goes past the SDK, so no handler hears the answer.</summary>
    internal static bool CheckOrRequest(string permission, int requestCode)
    {
        if (AndroidTool.Call<object>("checkSelfPermission", permission) is Granted)
            return true;
        AndroidTool.Call("requestPermissions", new[] { permission }, requestCode);
        return false;
    }
}

/// <summary>A request's code travels to the platform side and comes back with the answer.</summary>
public static class AndroidPermissionCode
{
    public const int RECORD_AUDIO = 0;
    public const int CAMERA = 1;
    public const int READ_WRITE_EXTERNAL_STORAGE = 3;
}
