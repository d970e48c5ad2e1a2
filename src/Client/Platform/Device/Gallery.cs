using Engine;

namespace Corelay.Platform;

/// <summary>Where the player keeps his pictures: the camera's folder on a phone, the picture folder on a desktop.</summary>
internal static class Gallery
{
    private static string Folder
    {
        get
        {
            Folders folders = Runtime.Current.Folders;
            int appData = folders.Persistent.IndexOf("Android", StringComparison.Ordinal);
            return Runtime.Current.Device.Platform == DevicePlatform.Android && appData >= 0
                ? Path.Combine(folders.Persistent[..appData], "DCIM", "Camera")
                : folders.Pictures;
        }
    }

    /// <summary>True when "NAME.png" is there afterwards. One that was there already stays as it is.</summary>
    public static bool Save(string? name, byte[] png)
    {
        if (string.IsNullOrEmpty(name) || name.AsSpan().ContainsAny(@"/\:"))
        {
            Log.Error($"A picture can't be called \"{name}\".");
            return false;
        }
        if (!AndroidPermission.CheckOrRequest(AndroidPermission.WriteExternalStorage, AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE))
            return false;
        string path = Path.Combine(Folder, $"{name}.png");
        if (File.Exists(path))
            return true;
        try
        {
            // Half a file under the real name would count as saved from then on.
            Directory.CreateDirectory(Folder);
            File.WriteAllBytes($"{path}.part", png);
            File.Move($"{path}.part", path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            Log.Error($"CreateFile Fail{e.Message}");
            return false;
        }
        AndroidTool.ScanFile([path]);
        return true;
    }
}
