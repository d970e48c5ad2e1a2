/*
 * Holds the Chinese texts for the connection and quit boxes and answers where packaged files lie.
 * The path members store no result: they ask PackagePaths anew on every call, and those that
 * describe the running device need Runtime.Current first.
 */
using Engine;

namespace Corelay.App;

/// <summary>Texts of the boxes that can appear before any table is read, and the place of the package's files.</summary>
public static class AppConst
{
    public static string sTextCannotConnect = "无法连接网络,是否重试?";
    public static string sTextCannotConnectTitle = "网络错误";
    public static string sTextReTry = "重试";
    public static string sTextQuit = "退出";
    public static string sTextQuitGameTitle = "退出游戏";
    public static string sTextQuitGame = "是否退出游戏";
    public static string sTextOK = "确定";
    public static string sTextCancel = "取消";

    public static string realStreamingPath => GetRealStreamingPath();

    public static string GetRealStreamingPath() => PackagePaths.PackageFolder(Runtime.Current.Device.Platform, Runtime.Current.Folders);

    /// <summary>
    /// Takes the platform from the caller, so it also answers for a platform other than the running
    /// one, unlike GetPlatformName.
    /// </summary>
    public static string GetPlatformForAssetBundles(DevicePlatform platform) => PackagePaths.PlatformFolder(platform);

    public static string GetPlatformName() => PackagePaths.PlatformFolder(Runtime.Current.Device.Platform);

    public static string GetFileProtocol() => PackagePaths.FileProtocol(Runtime.Current.Device.Platform);

    public static string GetStreamingProtocol() => PackagePaths.PackageProtocol(Runtime.Current.Device.Platform);
}
