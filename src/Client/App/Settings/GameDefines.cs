using Corelay.Common;
using Engine;

namespace Corelay.Common
{
    /// <summary>Names of the platforms' folders.</summary>
    public static class Defines
    {
        public static string GetPlatformForAssetBundles(DevicePlatform platform) => PackagePaths.PlatformFolder(platform);
    }
}

namespace Corelay.Game
{
    /// <summary>Where the resource loader finds the files that ship with the program.</summary>
    public static class GameDefines
    {
        private static Device Device => Runtime.Current.Device;

        public static string GetPlatformName() => Defines.GetPlatformForAssetBundles(Device.Platform);

        public static string GetFileProtocol() => PackagePaths.FileProtocol(Device.Platform);

        public static string GetStreamingProtocol() => PackagePaths.PackageProtocol(Device.Platform);

        public static string realStreamingPath => GetRealStreamingPath();

        public static string GetRealStreamingPath() => PackagePaths.PackageFolder(Device.Platform, Runtime.Current.Folders);

        public static string realStreamingWithoutPath => GetRealStreamingPathWithoutSlash();

        public static string GetRealStreamingPathWithoutSlash() =>
            PackagePaths.PackageFolder(Device.Platform, Runtime.Current.Folders, "!assets");
    }
}
