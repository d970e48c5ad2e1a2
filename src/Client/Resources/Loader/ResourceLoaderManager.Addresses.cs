using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using Corelay.Common;
using Corelay.DLL;
using Corelay.Formats;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Where the resource server is, and the catalogue of what it offers.</summary>
public static partial class ResourceLoaderManager
{
    private const string ServerFile = "AssetBundleServerURL.txt";

    /// <summary>The version catalogue's name on the server.</summary>
    public static string VersionInfoName { get => State.VersionInfoName; set => State.VersionInfoName = value; }

    /// <summary>The version catalogue's name in the cache folder.</summary>
    public static string VersionInfoSaveName => DigestList.Catalogue;

    /// <summary>Takes the catalogue out of the package, for a start without a server.</summary>
    public static bool bUseCacheVersion { get => State.BUseCacheVersion; set => State.BUseCacheVersion = value; }

    /// <summary>What stands before a file's name in its address.</summary>
    public static string BaseDownloadingURL { get => State.BaseDownloadingURL; set => State.BaseDownloadingURL = value; }

    /// <summary>
    /// Reads the server's address from "AssetBundleServerURL.txt" in the working folder, or else from the text that is
    /// built in. "Platform.txt" makes the client load another platform's files.
    /// </summary>
    public static void SetDevelopmentAssetBundleServer()
    {
        if (File.Exists("Platform.txt"))
            State.Platform = File.ReadAllText("Platform.txt").Trim();
        string? server = File.Exists(ServerFile)
            ? File.ReadAllText(ServerFile)
            : Runtime.Current.Assets.BuiltIn<TextAsset>("AssetBundleServerURL")?.Text;
        if (string.IsNullOrWhiteSpace(server))
            Log(LogType.Error, "AssetBundleServer URL could not be found.");
        else
            SetSourceAssetBundleURL(server.Trim());
    }

    /// <summary>The root's address, without a "/" at its end.</summary>
    public static string ServerAddress { get => State.ServerAddress; private set => State.ServerAddress = value; }

    /// <summary>
    /// The server keeps several versions side by side: files carry their stamps, and a service names the catalogue to load.
    /// </summary>
    public static bool UsesStampedNames => State.UseCRCName;

    /// <param name="server">The root's address. A "|" before it means that the files' names carry their stamps.</param>
    public static void SetSourceAssetBundleURL(string server)
    {
        State.UseCRCName = server.StartsWith('|');
        ServerAddress = server.TrimStart('|').TrimEnd('/');
        BaseDownloadingURL = $"{ServerAddress}/_{GetPlatform()}/{(State.UseCRCName ? "_Hash/" : "")}";
    }

    /// <summary>The read-only data folder as an address. Phones and consoles name it as one already.</summary>
    public static string GetStreamingAssetsPath() =>
        (Runtime.Current.Device.Platform is DevicePlatform.Android or DevicePlatform.Ios ? "" : "file://")
        + Runtime.Current.Folders.ReadOnlyData;

    /// <summary>Downloads from a folder below the read-only data folder, in place of a server.</summary>
    public static void SetSourceAssetBundleDirectory(string relativePath) => BaseDownloadingURL = GetStreamingAssetsPath() + relativePath;

    /// <summary>The name of the platform's folder on the server.</summary>
    public static string GetPlatform() =>
        string.IsNullOrEmpty(State.Platform) ? Defines.GetPlatformForAssetBundles(Runtime.Current.Device.Platform) : State.Platform;

    public static string GetResMD5Name(string path)
    {
        if (ResourceSource.Current is not null)
            return path;
        string name = ResourceName.Of(path);
        if (Runtime.Current.Device.Platform is not (DevicePlatform.Android or DevicePlatform.Ios))
            State.PathOfName.TryAdd(name, path);
        return name;
    }

    public static string Md5String(string text) => Brisa.MD5String(text);

    /// <summary>One digest object for the whole run.</summary>
    [SuppressMessage("Security", "CA5351", Justification = "Resource names are MD5 digests; they protect nothing.")]
    public static MD5 Md5Instance() => Runtime.Current.Get(MD5.Create);

    /// <summary>The archives that have to be on this machine before the scripts start.</summary>
    public static IReadOnlyList<ResourceInfo> GetLoadDeps() => Store.Version.GetLoadDeps();

    /// <summary>The version catalogue lists the file.</summary>
    public static bool IsInResource(string name) => Find(name) != null;

    /// <summary>0 for a file that isn't listed.</summary>
    public static int GetResourceSizeMD5(string name) => (int)(Find(name)?.Size ?? 0);

    public static bool IsVersionLoaded() => ResourceSource.Current is not null || Store.Version.IsLoaded;

    /// <summary>Fetches the version catalogue, also once more after a failure.</summary>
    public static LoadVersionInfoOperation LoadVersionInfo()
    {
        LoadResource(VersionInfoSaveName, ResourceType.Bytes, isCatalogue: true, notify: null);
        return Follow(new LoadVersionInfoOperation(VersionInfoSaveName));
    }

    internal static void OnLoadVersionInfo()
    {
        State.Requests.Remove(VersionInfoSaveName);
        if (Store.ReadPlain(VersionInfoSaveName) is not { } bytes)
        {
            Engine.Log.Error("deco version failed!");
            return;
        }
        var version = new VersionInfo();
        try
        {
            version.Setup(bytes);
        }
        catch (InvalidDataException e)
        {
            Engine.Log.Error($"The version catalogue can't be used: {e.Message}");
            return;
        }
        int unsound = version.Infos.Count(info => !ResourceName.IsSound(info.Name));
        if (unsound > 0)
            Engine.Log.Error($"The version catalogue holds {unsound} names that can't be files; they are left out");
        Store.Version = version;
        ResourceStore store = Store;
        Task.Run(() => store.LookAtCache(version.Infos));
    }

    private static void FetchCatalogue(string name, ResourceType type, DownloadNotify? notify)
    {
        // A catalogue that came but couldn't be read is fetched anew too.
        State.Requests.Remove(name);
        var request = new ResLoadRequest(name, type);
        State.Requests.Add(request.Name, request);
        if (!Brisa.HasCache && !OpenStore())
        {
            request.Error = "No folder for downloads can be written";
            Engine.Log.Error(request.Error);
        }
        else if (bUseCacheVersion)
        {
            Follow(new LoadResFromReadOnlyDiskOperation(request, Store.CopyPackagedCatalogue(), notify, 0));
        }
        else if (!Uri.TryCreate(BaseDownloadingURL, UriKind.Absolute, out Uri? server)
            || server.Scheme is not ("http" or "https" or "file"))
        {
            request.Error = $"{ServerFile} has to hold the resource server's address, such as http://127.0.0.1:8000";
            Engine.Log.Error(request.Error);
        }
        else
        {
            Download.instance.addToLoadQueue(new() { url = VersionInfoName, saveName = name, notify = notify, isCatalogue = true });
        }
    }

    /// <summary>A file of the catalogue. Names that can't be files are never found.</summary>
    private static ResourceInfo? Find(string name) =>
        ResourceSource.Current is { } source ? source.Describe(name)
        : ResourceName.IsSound(name) ? Store.Version.GetResourceInfo(name)
        : null;

    private static string[] DependenciesOf(string name) => Find(name)?.Deps ?? [];

    /// <summary>The file's part of the server address.</summary>
    private static string AddressOf(ResourceInfo info) => State.UseCRCName ? $"{info.Name}_{info.CRCValue:x}" : info.Name;
}
