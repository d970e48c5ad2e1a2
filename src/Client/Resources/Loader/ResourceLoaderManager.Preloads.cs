using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Files that are fetched into the cache ahead of need, and the sums that progress screens show.</summary>
public static partial class ResourceLoaderManager
{
    /// <summary>Bytes of the watched files that were missing when the list was set.</summary>
    public static int GetWatchFileTotalSize() => (int)Math.Min(State.WatchedSize, int.MaxValue);

    /// <summary>Bytes that preloads have brought since then, also those of files outside the list.</summary>
    public static int GetWatchFileDowloadedSize() => (int)Math.Min(State.DownloadedSize, int.MaxValue);

    public static int PreloadSetCount() => State.Preloads.Count;

    /// <summary>Fetches a file and everything it needs without loading it. True when anything had to be queued.</summary>
    public static bool PreloadResource(string path, DownloadNotify? notify = null) => PreloadResourceMD5(GetResMD5Name(path), path, notify);

    public static bool PreloadResourceMD5(string name, string? label, DownloadNotify? notify)
    {
        bool isQueued = Preload(name, label ?? "|md5|", notify);
        foreach (string needed in DependenciesOf(name))
            isQueued |= Preload(needed, "|dep|", notify);
        return isQueued;
    }

    /// <summary>Brings the files that must be there before the scripts start. Progress counts in <paramref name="notify"/>.</summary>
    public static LoadMainDepsOperation LoadAllDeps(DownloadNotify notify)
    {
        IReadOnlyList<ResourceInfo> bytesLoad = Store.Version.GetBytesDeps();
        IReadOnlyList<ResourceInfo> firstLoad = Store.Version.GetLoadDeps();
        // Scripts can't go on without one of these, so damage has to be found now.
        Parallel.ForEach(bytesLoad.Concat(firstLoad), info =>
        {
            if (Store.IsInCache(info.Name, info.CRCValue) && !Store.IsSoundInCache(info.Name))
                Store.Forget(info.Name, fromPackage: false);
        });

        var awaited = new List<string>();
        Request(bytesLoad, typeOfNeeds: ResourceType.Bytes);
        Request(firstLoad, typeOfNeeds: ResourceType.AssetBundle);
        return Follow(new LoadMainDepsOperation(awaited));

        // A file only counts as loaded together with all that it needs.
        void Request(IReadOnlyList<ResourceInfo> files, ResourceType typeOfNeeds)
        {
            foreach (ResourceInfo info in files.Where(IsMissingAtStart))
            {
                AddUser(info.Name, ResourceType.Bytes, "|zip|", notify);
                foreach (string needed in DependenciesOf(info.Name))
                    AddUser(needed, typeOfNeeds, "|dep|", notify);
                awaited.Add(info.Name);
            }
        }
    }

    /// <summary>Starts the sums anew for these files and what they need.</summary>
    public static void SetWatchFileList(IEnumerable<string> names)
    {
        State.Watched.Clear();
        State.Downloaded.Clear();
        (State.WatchedSize, State.DownloadedSize) = (0, 0);
        foreach (string name in names)
        {
            if (!Watch(name))
                continue;
            foreach (string needed in DependenciesOf(name))
                Watch(needed);
        }
        (State.WatchedSize, State.DownloadedSize) = (State.WatchedSize - State.DownloadedSize, 0);
    }

    /// <summary>Reserves room in the cache folder for every watched file that isn't there.</summary>
    public static void CreateAllWatchFiles()
    {
        foreach (string name in State.Watched)
            Store.Reserve(name, (uint)GetResourceSizeMD5(name));
    }

    private static bool IsMissingAtStart(ResourceInfo info) =>
        !Store.IsInCache(info.Name, info.CRCValue)
        && (!Store.IsInPackage(info.Name, info.CRCValue) || Store.IsOutdatedInCache(info.Name, info.CRCValue));

    private static bool Preload(string name, string label, DownloadNotify? notify)
    {
        if (Find(name) is not { } info)
        {
            Engine.Log.Error($"Preload {name} ({label}) file not exist");
            return false;
        }
        bool isInUse = State.Requests.TryGetValue(name, out ResLoadRequest? request) && request.Error == null;
        if (isInUse || State.Preloads.Contains(name) || _IsOnDisk(name))
        {
            CountAsDownloaded(name, info.Size);
            return false;
        }
        State.Preloads.Add(name);
        if (Download.instance.addToLoadQueue(NewDownload(info, notify, isPreload: true)))
            AddTotal(notify, info.Size);
        return true;
    }

    private static bool Watch(string name)
    {
        if (Find(name) is not { } info || !State.Watched.Add(name))
            return false;
        State.WatchedSize += info.Size;
        if (_IsOnDisk(name))
            CountAsDownloaded(name, info.Size);
        return true;
    }

    private static void CountAsDownloaded(string name, uint size)
    {
        if (State.Downloaded.Add(name))
            State.DownloadedSize += size;
    }
}
