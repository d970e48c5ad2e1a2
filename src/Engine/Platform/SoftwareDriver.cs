using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Tuning for graphics drivers that draw on the CPU.</summary>
internal static class SoftwareDriver
{
    private const int TrimThreshold = -1;
    private const int MmapThreshold = -3;
    private const int KeptBytes = 512 << 20;

    public static bool Is(string rendererName) =>
        rendererName.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase)
            || rendererName.Contains("softpipe", StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Such a driver takes tens of megabytes for every frame and returns them. The C library would hand them back to the system
    /// each time, and the frame would spend half its time on getting fresh pages.
    /// </summary>
    public static void KeepMemoryBetweenFrames()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetAllocatorOption(TrimThreshold, KeptBytes);
            _ = SetAllocatorOption(MmapThreshold, KeptBytes);
        }
        catch (EntryPointNotFoundException)
        {
            // Other C libraries than glibc have no such option.
        }
    }

    [DllImport("libc", EntryPoint = "mallopt")]
    [DefaultDllImportSearchPaths(DllImportSearchPath.SafeDirectories)]
    private static extern int SetAllocatorOption(int option, int value);
}
