using System.Collections.Concurrent;
using Corelay.Formats;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>
/// Moves files from the resource server into the cache folder. Files that somebody waits for go first; preloads run
/// a few at a time, and only start in frames that had nothing else to do. Main thread, apart from the transfers.
/// </summary>
public sealed class Download : Component
{
    // Seconds without new transfers after a busy server's answer. The pause doubles with each try of the same file.
    private const double FirstPause = 0.25;
    private const double MaxPause = 4;
    private const double MaxRequestedPause = 30;

    private readonly List<BrisaDownload> _workers = [];

    /// <summary>Everything that is queued or under way. A file is never transferred twice at a time.</summary>
    private readonly Dictionary<string, ReqInfo> _requests = [];

    private readonly LinkedList<ReqInfo> _waiting = [];
    private readonly LinkedList<ReqInfo> _preloads = [];
    private readonly ConcurrentQueue<ReqInfo> _done = new();

    private string _host = "";
    private string _outputPath = "";
    private int _maxLoading;
    private int _runningPreloads;
    private double _pausedUntil;
    private Action<ReqInfo> _onOneDone = _ => { };

    public static Download instance
    {
        get
        {
            if (State.Instance is { IsDestroyed: false } running)
                return running;
            var carrier = new SceneObject("Download");
            carrier.KeepAcrossLevels();
            return State.Instance = carrier.AddComponent<Download>();
        }
    }

    /// <summary>Pauses the start of transfers and the hand-over of finished ones.</summary>
    public static bool WatiForPlayerSure { get => State.WatiForPlayerSure; set => State.WatiForPlayerSure = value; }

    /// <summary>How many preloads are transferred at a time.</summary>
    public int maxPreLoadingCount { get; set; }

    /// <summary>How many files are transferred at a time, one by each worker.</summary>
    public int maxLoading
    {
        get => _maxLoading;
        set
        {
            _maxLoading = value;
            while (_workers.Count < value)
                _workers.Add(new BrisaDownload(_done.Enqueue));
        }
    }

    /// <summary>How often a failed transfer is tried again.</summary>
    public int maxTryCount { get; set; }

    /// <summary>Only stored: progress is counted in each load's <see cref="DownloadNotify"/>.</summary>
    public int progressPercentage { get; set; }

    internal static void Dispose()
    {
        DestroyNow(State.Instance?.SceneObject);
        State.Instance = null;
    }

    internal void Init(string host, string outputPath, int workerCount, int retries, Action<ReqInfo> onOneDone, int maxPreloads)
    {
        (_host, _outputPath, _onOneDone) = (host, outputPath, onOneDone);
        (maxLoading, maxTryCount, maxPreLoadingCount) = (workerCount, retries, maxPreloads);
    }

    /// <summary>Queues a transfer. False when the file was queued already: the request then joins that one.</summary>
    internal bool addToLoadQueue(ReqInfo request)
    {
        if (_requests.TryGetValue(request.saveName, out ReqInfo? known))
        {
            if (request.isPreload)
                Log.Error($"preload same file {request.saveName}");
            else
                Join(known, request.notify);
            return false;
        }
        if (ResourceLoaderManager.isPrintLoadError)
            Log.Error($"__addToLoadQueue__url:{request.url} saveName:{request.saveName}");
        _requests.Add(request.saveName, request);
        Queue(request);
        return true;
    }

    protected override void OnFrame()
    {
        if (WatiForPlayerSure)
            return;
        bool isBusy = _waiting.Count > 0 || !_done.IsEmpty;
        while (_waiting.First is { } first && Start(first.Value))
            _waiting.RemoveFirst();
        while (_done.TryDequeue(out ReqInfo? request))
            Finish(request);
        while (!isBusy && _runningPreloads < maxPreLoadingCount && _preloads.First is { } preload && Start(preload.Value))
            _preloads.RemoveFirst();
    }

    protected override void OnDestroyed()
    {
        foreach (BrisaDownload worker in _workers)
            worker.Dispose();
        _workers.Clear();
    }

    private void Queue(ReqInfo request) => (request.isPreload ? _preloads : _waiting).AddLast(request);

    /// <summary>Somebody now waits for a file that was queued before.</summary>
    private void Join(ReqInfo known, DownloadNotify? notify)
    {
        if (known.isPreload && !known.isStarted)
        {
            _preloads.Remove(known);
            _waiting.AddLast(known);
        }
        else if (notify != null)
        {
            known.Attach(notify);
        }
        known.isPreload = false;
    }

    private bool Start(ReqInfo request)
    {
        if (Runtime.Current.Clock.RealTime < _pausedUntil || FreeWorker() is not { } worker)
            return false;
        request.isStarted = true;
        if (request.isPreload)
        {
            request.isCountedAsPreload = true;
            _runningPreloads++;
        }
        return worker.DownloadFile(_host + request.url, Path.Combine(_outputPath, request.saveName), request);
    }

    private BrisaDownload? FreeWorker() =>
        _workers.FindIndex(static worker => worker.isFree) is >= 0 and var index && index < maxLoading ? _workers[index] : null;

    private void Finish(ReqInfo request)
    {
        if (request.isCountedAsPreload)
        {
            request.isCountedAsPreload = false;
            _runningPreloads--;
        }
        if (request.errorMsg != null)
            Log.Error(request.errorMsg);
        if (request.errorMsg != null && request.tryTimes < maxTryCount)
        {
            if (request.retryAfter is { } requested)
                Pause(requested, request.tryTimes);
            request.tryTimes++;
            request.isStarted = false;
            request.OnProgress(0);
            Queue(request);
            return;
        }
        _requests.Remove(request.saveName);
        _onOneDone(request);
    }

    /// <summary>Holds back all files: a server limits the client's requests, not those for one file.</summary>
    private void Pause(TimeSpan requested, int tries)
    {
        double seconds = Math.Max(Math.Min(FirstPause * Math.Pow(2, tries), MaxPause), Math.Min(requested.TotalSeconds, MaxRequestedPause));
        _pausedUntil = Math.Max(_pausedUntil, Runtime.Current.Clock.RealTime + seconds);
    }

    /// <summary>One file on its way.</summary>
    internal sealed class ReqInfo
    {
        private readonly Lock _lock = new();
        private int _lastBytesReceived;

        /// <summary>The file's part of the server address.</summary>
        public required string url { get; init; }

        /// <summary>The file's name in the cache folder.</summary>
        public required string saveName { get; init; }

        public uint crcValue { get; init; }

        /// <summary>0 when the size isn't known.</summary>
        public uint totalSize { get; init; }

        public DownloadNotify? notify { get; set; }

        /// <summary>The version catalogue, which brings the list of digests along.</summary>
        public bool isCatalogue { get; init; }

        /// <summary>What the file is checked against. Null when the server has no such list.</summary>
        public DigestList? digests { get; set; }

        /// <summary>Nobody waits for the file yet.</summary>
        public bool isPreload { get; set; }

        public bool isStartByPreload { get; init; }

        public bool isCountedAsPreload { get; set; }

        public bool isStarted { get; set; }

        public int tryTimes { get; set; }

        /// <summary>Why the last try failed.</summary>
        public string? errorMsg { get; set; }

        /// <summary>Set when the last try met a busy server: the pause that it asked for.</summary>
        public TimeSpan? retryAfter { get; set; }

        /// <summary>Runs on the transfer's thread before the new file takes the old one's place.</summary>
        public Func<Task> beforeReplacing { get; init; } = () => Task.CompletedTask;

        /// <summary>Bytes of the present try. Going back to 0 takes the bytes of a failed one back.</summary>
        public void OnProgress(int bytes)
        {
            lock (_lock)
            {
                notify?.AddDownloadBytes(bytes - _lastBytesReceived);
                _lastBytesReceived = bytes;
            }
        }

        /// <summary>The first counter that waits gets the progress, with what has come so far.</summary>
        public void Attach(DownloadNotify other)
        {
            lock (_lock)
            {
                if (notify != null)
                    return;
                notify = other;
                other.AddDownloadBytes(_lastBytesReceived);
            }
        }
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public Download? Instance;
        public bool WatiForPlayerSure;
    }
}
