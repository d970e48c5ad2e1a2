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
    private const int WorkerCount = 10;
    private const int MaxTryCount = 10;
    private const int MaxPreloads = 2;

    public enum LogMode
    {
        All = 0,
        JustErrors = 1,
    }

    public enum LogType
    {
        Info = 0,
        Warning = 1,
        Error = 2,
    }

    /// <summary>Only stored: the loader logs the same in both modes.</summary>
    public static LogMode logMode { get => State.LogMode; set => State.LogMode = value; }

    /// <summary>Called with the hashed name of every file that could not be loaded.</summary>
    public static Action<string>? ErrorCallBack { get => State.ErrorCallBack; set => State.ErrorCallBack = value; }

    /// <summary>Logs every download that is queued.</summary>
    public static bool isPrintLoadError { get => State.IsPrintLoadError; set => State.IsPrintLoadError = value; }

    /// <summary>Finished downloads are recorded with the stamp under which they were asked for.</summary>
    public static bool CheckCRC => State.CheckCRC;

    /// <summary>Pauses loading and downloading, so that a start can queue its files and tell their size first.</summary>
    public static bool WatiForPlayerSure
    {
        get => Download.WatiForPlayerSure;
        set => Download.WatiForPlayerSure = value;
    }

    /// <summary>The work that is stepped in every frame.</summary>
    public static IReadOnlyList<BaseLoadOperation> InProgressOperations => State.Operations;

    /// <summary>The logical paths behind the hashed names, for finding faults. Phones keep none.</summary>
    public static IReadOnlyDictionary<string, string> MD5Name => State.PathOfName;

    public static string? realCacheDataPath => GetRealCacheDataPath();

    /// <summary>The files that are loaded or being loaded, by hashed name.</summary>
    internal static IReadOnlyDictionary<string, ResLoadRequest> LoadedResources => State.Requests;

    private static ResourceStore Store => Brisa.Store;

    /// <summary>Opens cache and package, starts the download workers and fetches the version catalogue.</summary>
    public static LoadVersionInfoOperation Initialize()
    {
        Engine.Log.Info(" LoadVersionInfoOperation Initialize ");
        StartStepping();
        return LoadVersionInfo();
    }

    /// <summary>Takes every file from the source: there is no catalogue, cache or server then.</summary>
    internal static void Initialize(ResourceSource source)
    {
        Runtime.Current.Set(source);
        StartStepping();
    }

    /// <summary>How many users each file has that is loaded or being loaded.</summary>
    internal static Dictionary<string, int> CountUsers() =>
        LoadedResources.ToDictionary(file => file.Key, file => file.Value.ReferencedCount);

    /// <summary>Ends all transfers and closes the cache. What is half done counts as not done.</summary>
    public static void Destory()
    {
        Download.Dispose();
        EngineObject.DestroyNow(State.Carrier);
        State.Carrier = null;
        foreach (ResLoadRequest request in State.Requests.Values)
            request.Resource?.OnUnload(isThorough: true);
        State.Requests.Clear();
        State.Operations.Clear();
        State.Preloads.Clear();
        Brisa.CloseStore();
    }

    /// <summary>The folder that downloads go to. Null, and a log line, before the loader was started.</summary>
    public static string? GetRealCacheDataPath()
    {
        if (!Brisa.HasCache)
            Log(LogType.Error, "Please init AssetBundleManager First");
        return Store.CacheFolder;
    }

    public static void SetCheckCRC(bool check) => State.CheckCRC = check;

    /// <summary>Writes an error under the loader's name. Lesser entries are dropped.</summary>
    public static void Log(LogType type, string text)
    {
        if (type == LogType.Error)
            Engine.Log.Error($"[AssetBundleManager] {text}");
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
            Engine.Log.Info($"init cache path {folder}");
            Download.instance.Init(BaseDownloadingURL, folder, WorkerCount, MaxTryCount, OnDownloadFinish, MaxPreloads);
            return true;
        }
        return false;
    }

    private static void StartStepping()
    {
        State.Carrier = new SceneObject("AssetBundleManager");
        State.Carrier.KeepAcrossLevels();
        State.Carrier.AddComponent<Stepper>();
    }

    private static void Step()
    {
        if (WatiForPlayerSure)
            return;
        for (int i = 0; i < State.Operations.Count;)
        {
            BaseLoadOperation operation = State.Operations[i];
            if (!operation.IsReleased && operation.Update())
            {
                i++;
                continue;
            }
            State.Operations.RemoveAt(i);
            if (operation is BaseDiskLoadOperation read)
                OnReadFinish(read);
            else if (operation is JustLoadOperation { IsReleased: true } wait)
                OperationPool<JustLoadOperation>.Put(wait);
        }
    }

    private static T Follow<T>(T operation) where T : BaseLoadOperation
    {
        State.Operations.Add(operation);
        return operation;
    }

    private sealed class Stepper : Component
    {
        protected override void OnFrame() => Step();
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public readonly Dictionary<string, ResLoadRequest> Requests = [];
        public readonly List<BaseLoadOperation> Operations = [];
        public readonly Dictionary<string, string> PathOfName = [];
        public SceneObject? Carrier;
        public Action<string>? ErrorCallBack;
        public bool IsPrintLoadError;
        public LogMode LogMode;
        public bool CheckCRC;

        /// <summary>Queued, and not yet reported as finished.</summary>
        public readonly HashSet<string> Preloads = [];
        public readonly HashSet<string> Watched = [];
        public readonly HashSet<string> Downloaded = [];
        public long WatchedSize;
        public long DownloadedSize;
        public string? Platform;
        public bool UseCRCName;
        public string VersionInfoName = "VersionInfo";
        public bool BUseCacheVersion;
        public string BaseDownloadingURL = "";
        public string ServerAddress = "";
    }
}
