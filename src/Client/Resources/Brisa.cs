using System.Diagnostics;
using System.IO.Enumeration;
using System.Text;
using Corelay.Formats;
using Engine;

namespace Corelay.DLL;

/// <summary>Reads files of the resource package, and a few facts about the machine. Any thread.</summary>
public static class Brisa
{
    /// <summary>The files that <see cref="GetPkgFileData"/> reads. Before the loader starts, the package alone.</summary>
    internal static ResourceStore Store
    {
        get => Runtime.Current.Get(static () => new ResourceStore(Runtime.Current.Folders.ReadOnlyData));
        set => Runtime.Current.Set(value);
    }

    internal static bool HasCache => Runtime.Current.Find<ResourceStore>()?.CacheFolder != null;

    /// <summary>Back to the package alone.</summary>
    internal static void CloseStore()
    {
        Runtime.Current.Find<ResourceStore>()?.Dispose();
        Runtime.Current.Set<ResourceStore>(null);
    }

    /// <summary>The name under which a resource file is stored everywhere.</summary>
    public static string MD5String(string text) => ResourceName.Of(text);

    /// <summary>
    /// The bytes of a resource file by its logical path, for example "configs/global.csv"; or, with <paramref name="hashed"/>
    /// off, of a file in the cache folder by its plain name. Null when there is none.
    /// </summary>
    public static byte[]? GetPkgFileData(string name, bool hashed) =>
        ResourceSource.Current is { } source ? source.Read(name) : hashed ? Store.Read(ResourceName.Of(name)) : Store.ReadPlain(name);

    /// <summary>The same as UTF-8 text.</summary>
    public static string? GetPkgFileDataAsString(string name, bool hashed) =>
        GetPkgFileData(name, hashed) is { } bytes ? Encoding.UTF8.GetString(bytes) : null;

    /// <summary>
    /// Tells whether the application is where the boot expects it: 1 when it is. The package lies in its read-only folder.
    /// </summary>
    public static int SetAPKPath(string path) => Path.Exists(path) ? 1 : 0;

    /// <summary>Whether a name fits a pattern with * and ?, in any case of letters.</summary>
    public static bool Match(string pattern, string name) => FileSystemName.MatchesSimpleExpression(pattern, name);

    /// <summary>Milliseconds of a clock that only goes forward.</summary>
    public static long GetRealTime() => Stopwatch.GetTimestamp() / (Stopwatch.Frequency / 1000);

    public static long GetCurrentMemUsageKB() => Environment.WorkingSet / 1024;

    public static long GetSystemTotalMemeorySizeKB() => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 1024;
}
