using Engine;

namespace Corelay.App;

/// <summary>Where the files that ship with the program lie, on each platform.</summary>
internal static class PackagePaths
{
    /// <summary>The folder of a platform's archives on the resource server.</summary>
    public static string PlatformFolder(DevicePlatform platform) => platform switch
    {
        DevicePlatform.Mac => "OSX",
        DevicePlatform.Windows => "Windows",
        DevicePlatform.Ios => "iOS",
        DevicePlatform.Android => "Android",
        DevicePlatform.Web => "WebGL",
        _ => "Linux",
    };

    public static string FileProtocol(DevicePlatform platform) => platform == DevicePlatform.Windows ? "file:///" : "file://";

    /// <summary>On Android the package is the application's own archive.</summary>
    public static string PackageProtocol(DevicePlatform platform) =>
        platform == DevicePlatform.Android ? "jar:file://" : FileProtocol(platform);

    public static string PackageFolder(DevicePlatform platform, Folders folders, string androidPart = "!/assets") =>
        platform == DevicePlatform.Android ? folders.Application + androidPart : folders.ReadOnlyData;
}
