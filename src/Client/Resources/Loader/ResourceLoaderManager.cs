using Corelay.DLL;
using Corelay.Formats;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>
/// Loads every file of the resource package: finds its present version in the cache, in the package that ships with the
/// program or on the resource server, counts its users, and unloads it after the last one. Main thread only.
/// </summary>
public static partial class ResourceLoaderManager
{
    private const string LogPrefix = "[AssetBundleManager] ";
    private const int WorkerCount = 10;
    private const int MaxTryCount = 10;
    private const int MaxPreloads = 2;

    private static readonly Dictionary<string, ResLoadRequest> s_requests = [];
    private static readonly List<BaseLoadOperation> s_operations = [];
    private static SceneObject? s_carrier;

    /// <summary>Called with the hashed name of every file that could not be loaded.</summary>
    public static Action<string>? ErrorCallBack { get; set; }

    /// <summary>Logs every download that is queued.</summary>
    public static bool isPrintLoadError { get; set; }

    /// <summary>Finished downloads are recorded with the stamp under which they were asked for.</summary>
    public static bool checkCRC { get; set; }

    /// <summary>Pauses loading and downloading, so that a start can queue its files and tell their size first.</summary>
    public static bool WatiForPlayerSure
    {
        get => Download.WatiForPlayerSure;
        set => Download.WatiForPlayerSure = value;
    }

    private static ResourceStore Store => Brisa.Store;

    /// <summary>Opens cache and package, starts the download workers and fetches the version catalogue.</summary>
    public static LoadVersionInfoOperation Initialize()
    {
        Log.Info(" LoadVersionInfoOperation Initialize ");
        s_carrier = new SceneObject("AssetBundleManager");
        s_carrier.KeepAcrossLevels();
        s_carrier.AddComponent<Stepper>();
        return LoadVersionInfo();
    }

    /// <summary>Ends all transfers and closes the cache. What is half done counts as not done.</summary>
    public static void Destory()
    {
        Download.Dispose();
        EngineObject.DestroyNow(s_carrier);
        s_carrier = null;
        foreach (ResLoadRequest request in s_requests.Values)
            request.Resource?.OnUnload(isThorough: true);
        s_requests.Clear();
        s_operations.Clear();
        s_preloads.Clear();
        Brisa.CloseStore();
    }

    /// <summary>The folder that downloads go to. Null, and a log line, before the loader was started.</summary>
    public static string? GetRealCacheDataPath()
    {
        if (!Brisa.HasCache)
            Log.Error(LogPrefix + "Please init AssetBundleManager First");
        return Store.CacheFolder;
    }

    /// <summary>Takes the first folder for downloads that can be written and that no other client uses.</summary>
    private static bool OpenStore()
    {
        Folders folders = Runtime.Current.Folders;
        string cache = Path.GetFullPath(Runtime.Current.Device.Platform switch
        {
            DevicePlatform.Android => Path.Combine(folders.Persistent, GetPlatform()),
            DevicePlatform.Ios => Path.Combine(folders.Temporary, GetPlatform()),
            _ => Path.Combine(folders.Cache, GetPlatform()),
        });
        string userCache = Path.GetFullPath(Path.Combine(folders.Persistent, "Cache", GetPlatform()));
        foreach (string folder in (string[])[cache, cache + "0", cache + "1", cache + "2", userCache, userCache + "0", userCache + "1"])
        {
            var catalogue = new DiskInfo();
            if (!catalogue.Setup(Path.Combine(folder, "DiskInfo")))
                continue;
            SafeFile.RemoveUnfinished(folder);
            Brisa.Store = new ResourceStore(folders.ReadOnlyData, folder, catalogue);
            Log.Info($"init cache path {folder}");
            Download.instance.Init(BaseDownloadingURL, folder, WorkerCount, MaxTryCount, OnDownloadFinish, MaxPreloads);
            return true;
        }
        return false;
    }

    private static void Step()
    {
        if (WatiForPlayerSure)
            return;
        for (int i = 0; i < s_operations.Count;)
        {
            BaseLoadOperation operation = s_operations[i];
            if (!operation.IsReleased && operation.Update())
            {
                i++;
                continue;
            }
            s_operations.RemoveAt(i);
            if (operation is BaseDiskLoadOperation read)
                OnReadFinish(read);
            else if (operation is JustLoadOperation { IsReleased: true } wait)
                OperationPool<JustLoadOperation>.Put(wait);
        }
    }

    private static T Follow<T>(T operation) where T : BaseLoadOperation
    {
        s_operations.Add(operation);
        return operation;
    }

    private sealed class Stepper : Component
    {
        protected override void OnFrame() => Step();
    }
}
