using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

/// <summary>
/// Fetches the files of the table "configs/DownloadInfo.csv" while the game runs, a few at a time, so that later scenes
/// find them in the cache.
/// </summary>
public partial class ResourceManager
{
    private const float SecondsBetweenSteps = 0.1f;
    private const float SecondsBetweenNetworkChecks = 30;

    /// <summary>Files still to fetch. It is the table's own list, which shrinks with it.</summary>
    private List<string>? _missing;

    private int _nextMissing;
    private double _nextStep;
    private double _nextNetworkCheck;
    private int _networkReach;
    private bool _startLoad;

    /// <summary>False pauses the background download.</summary>
    public static bool Running { get => Limits.IsRunning; set => Limits.IsRunning = value; }

    /// <summary>How many files may be queued at a time.</summary>
    [NotForScripts]
    public static int PreloadQueueMaxCount { get => Limits.MaxQueued; set => Limits.MaxQueued = value; }

    /// <summary>Fetch only over a local network, not over the carrier's.</summary>
    public bool ToggleWifi { get; set; }

    /// <summary>The download is wanted. It ends by itself when every file has been handed out.</summary>
    public bool StartLoad
    {
        get => _startLoad;
        set
        {
            _startLoad = value;
            if (!value || _missing != null)
                return;
            List<string> listed = DataManager.globalDataProvider.DownloadInfos;
            listed.RemoveAll(name => !ResourceLoaderManager.IsInResource(name));
            ResourceLoaderManager.SetWatchFileList(listed);
            DropPresentFiles();
        }
    }

    private static DownloadLimits Limits => Runtime.Current.Get<DownloadLimits>();

    /// <summary>Stops the download and forgets its list.</summary>
    public void Reset()
    {
        _startLoad = false;
        _missing = null;
        _nextMissing = 0;
    }

    /// <summary>Tries the files that haven't arrived once more.</summary>
    public void ReDownLoad()
    {
        DropPresentFiles();
        _startLoad = true;
        // Files that weren't handed out yet may have moved to the front.
        _nextMissing = 0;
    }

    public int GetWatchFileTotalSize() => ResourceLoaderManager.GetWatchFileTotalSize();

    public int GetWatchFileDownloadedSize() => ResourceLoaderManager.GetWatchFileDowloadedSize();

    /// <summary>A step of the background download. Runs in every frame.</summary>
    public void Update()
    {
        double now = Runtime.Current.Clock.Time;
        if (!_startLoad || !Running || now < _nextStep)
            return;
        _nextStep = now + SecondsBetweenSteps;
        if (ResourceLoaderManager.PreloadSetCount() >= PreloadQueueMaxCount)
            return;
        if (_nextMissing < _missing!.Count)
        {
            bool isFresh = CheckNetwork(now);
            if (isFresh || _networkReach == 0 || (_networkReach == 1 && ToggleWifi))
                return;
            for (; _nextMissing < _missing.Count; _nextMissing++)
            {
                if (ResourceLoaderManager.PreloadSetCount() >= PreloadQueueMaxCount)
                    return;
                ResourceLoaderManager.PreloadResourceMD5(_missing[_nextMissing], null, null);
            }
        }
        _startLoad = false;
    }

    private void DropPresentFiles()
    {
        _missing ??= DataManager.globalDataProvider.DownloadInfos;
        _missing.RemoveAll(ResourceLoaderManager.IsOnDisk);
    }

    /// <summary>True when the network was looked at just now. Nothing is handed out in such a step.</summary>
    private bool CheckNetwork(double now)
    {
        if (now < _nextNetworkCheck)
            return false;
        _networkReach = Runtime.Current.Device.NetworkReach;
        _nextNetworkCheck = now + SecondsBetweenNetworkChecks;
        return true;
    }

    private sealed class DownloadLimits
    {
        public bool IsRunning = true;
        public int MaxQueued = 10;
    }
}
