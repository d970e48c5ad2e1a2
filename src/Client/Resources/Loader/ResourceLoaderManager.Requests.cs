using Corelay.Resources;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Loading and unloading with a count of users.</summary>
public static partial class ResourceLoaderManager
{
    private const int LevelSize = 2 << 20;

    /// <summary>Loads an archive with everything it needs. Null before the version catalogue has come.</summary>
    public static JustLoadOperation? LoadBundleAsync(string path)
    {
        if (LoadResource(path, ResourceType.AssetBundle, null) is not { } name)
            return null;
        JustLoadOperation operation = OperationPool<JustLoadOperation>.Get();
        operation.OnInit(name);
        return Follow(operation);
    }

    /// <summary>Gives the operation back. The archive stays loaded, and the caller remains one of its users.</summary>
    public static void ReleaseLoadBundleAsyncOperation(JustLoadOperation operation)
    {
        // One that is still being stepped goes back into the pool when the loader drops it.
        operation.OnRelease();
        if (!s_operations.Contains(operation))
            OperationPool<JustLoadOperation>.Put(operation);
    }

    /// <summary>Loads a loose file: sound, texture, text or bytes.</summary>
    public static LoadFileOperation? LoadFileAsync(string path, ResourceType type) =>
        LoadResource(path, type, null) is { } name ? Follow(new LoadFileOperation(name)) : null;

    /// <summary>Loads an archive and then a level out of it, replacing the present levels or beside them.</summary>
    public static LoadLevelOperation? LoadLevelAsync(string archivePath, string levelName, bool isAdditive, DownloadNotify? notify) =>
        LoadResource(archivePath, ResourceType.AssetBundle, notify) is { } name
            ? Follow(new LoadLevelOperation(name, levelName, isAdditive, notify, LevelSize))
            : null;

    /// <summary>Adds one user to the file and to everything it needs. Gives the hashed name.</summary>
    public static string? LoadResource(string path, ResourceType type, DownloadNotify? notify)
    {
        if (!IsVersionLoaded())
        {
            Log.Error(LogPrefix + "Please initialize m_VersionInfo first");
            return null;
        }
        string name = GetResMD5Name(path);
        AddUser(name, type, path, notify);
        foreach (string needed in DependenciesOf(name))
            AddUser(needed, ResourceType.AssetBundle, "|dep|", notify);
        return name;
    }

    /// <summary>
    /// Opens an archive inside the call, if it and everything it needs is on this machine and not being loaded already.
    /// Null in all other cases; nothing is counted then.
    /// </summary>
    public static LoadedAssetBundle? LoadBundleSync(string path)
    {
        string name = GetResMD5Name(path);
        string[] needed = DependenciesOf(name);
        if (!IsOnDisk(name) || needed.Append(name).Any(n => s_requests.TryGetValue(n, out ResLoadRequest? known) && known.Resource == null))
            return null;
        foreach (string file in needed)
            OpenNow(file);
        return OpenNow(name);
    }

    /// <summary>The loaded file, once everything it needs is loaded too. Null while loading, and with an error when that failed.</summary>
    public static BaseLoadedResource? GetLoadedResource(string name, out string? error)
    {
        error = null;
        if (!s_requests.TryGetValue(name, out ResLoadRequest? request))
            return null;
        error = request.Error;
        if (request.Resource == null)
            return null;
        foreach (string needed in DependenciesOf(name))
        {
            ResLoadRequest? other = s_requests.GetValueOrDefault(needed);
            error ??= other?.Error;
            if (other?.Resource == null)
                return null;
        }
        return error == null ? request.Resource : null;
    }

    internal static bool IsRequested(string name) => s_requests.ContainsKey(name);

    public static void UnloadResource(string path, bool isThorough, int count) => UnloadResourceMD5(GetResMD5Name(path), isThorough, count);

    /// <summary>Takes users away from a file and from everything it needs; without users a file is unloaded.</summary>
    public static void UnloadResourceMD5(string name, bool isThorough, int count)
    {
        if (!s_requests.TryGetValue(name, out ResLoadRequest? request))
            return;
        count = Math.Min(count, request.ReferencedCount);
        RemoveUsers(request, isThorough, count);
        foreach (string needed in DependenciesOf(name))
        {
            if (s_requests.TryGetValue(needed, out ResLoadRequest? other))
                RemoveUsers(other, isThorough, count);
        }
    }

    /// <summary>The file and everything it needs is on this machine in its present version.</summary>
    public static bool IsOnDisk(string name) => _IsOnDisk(name) && DependenciesOf(name).All(_IsOnDisk);

    private static bool _IsOnDisk(string name) =>
        Find(name) is { } info && (Store.IsInCache(name, info.CRCValue) || Store.IsInPackage(name, info.CRCValue));

    /// <param name="label">Tells the log where the name comes from: a logical path, or what the file belongs to.</param>
    private static void AddUser(string name, ResourceType type, string label, DownloadNotify? notify)
    {
        if (s_requests.TryGetValue(name, out ResLoadRequest? request))
        {
            request.ReferencedCount++;
            if (request.Error == null)
                return;
            request.Error = null;
        }
        else
        {
            request = new ResLoadRequest(name, type);
            s_requests.Add(name, request);
        }
        if (Find(name) is { } info)
        {
            request.IsFetchedAnew = false;
            Fetch(request, info, notify);
        }
        else
        {
            request.Error = $"Load {name} ({label}) file not exist";
            Log.Error(request.Error);
        }
    }

    private static void RemoveUsers(ResLoadRequest request, bool isThorough, int count)
    {
        request.ReferencedCount -= count;
        if (request.ReferencedCount > 0)
            return;
        s_requests.Remove(request.Name);
        request.Resource?.OnUnload(isThorough);
    }

    /// <summary>Reads the file's present version from where it is, or downloads it.</summary>
    private static void Fetch(ResLoadRequest request, ResourceInfo info, DownloadNotify? notify)
    {
        if (Store.IsInCache(info.Name, info.CRCValue))
        {
            AddTotal(notify, info.Size);
            ReadCache(request, notify, info.Size);
        }
        else if (Store.IsInPackage(info.Name, info.CRCValue))
        {
            AddTotal(notify, info.Size);
            ReadPackage(request, notify, info.Size);
        }
        else if (Download.instance.addToLoadQueue(NewDownload(info, notify, isPreload: false)))
        {
            // All but start-up files are read afterwards, which counts once more.
            AddTotal(notify, info.Size);
            if (request.Type != ResourceType.Bytes)
                AddTotal(notify, info.Size);
        }
    }

    private static Download.ReqInfo NewDownload(ResourceInfo info, DownloadNotify? notify, bool isPreload) => new()
    {
        url = AddressOf(info),
        saveName = info.Name,
        crcValue = checkCRC ? info.CRCValue : 0,
        totalSize = info.Size,
        notify = notify,
        digests = Store.Digests,
        isPreload = isPreload,
        isStartByPreload = isPreload,
    };

    private static void AddTotal(DownloadNotify? notify, uint size)
    {
        if (notify != null)
            notify.TotalBytes += (int)size;
    }

    private static void ReadCache(ResLoadRequest request, DownloadNotify? notify, uint size)
    {
        string path = Store.CachePath(request.Name);
        Task<bool> isSound = Store.IsSoundInCacheAsync(request.Name);
        if (request.Type == ResourceType.AssetBundle)
        {
            OpenArchive(request, path, isSound, fromPackage: false, notify, size);
            return;
        }
        LoadResFromDiskOperation read = OperationPool<LoadResFromDiskOperation>.Get();
        read.OnInit(request, WebRequest.Get(new Uri(path).AbsoluteUri).Send(), isSound, notify, size);
        Follow(read);
    }

    private static void ReadPackage(ResLoadRequest request, DownloadNotify? notify, uint size)
    {
        if (request.Type == ResourceType.AssetBundle)
        {
            OpenArchive(request, Store.PackagePath(request.Name), Task.FromResult(true), fromPackage: true, notify, size);
            return;
        }
        AddTotal(notify, size);
        Follow(new LoadResFromReadOnlyDiskOperation(request, Store.CopyToCache(request.Name), notify, size));
    }

    private static void OpenArchive(ResLoadRequest request, string path, Task<bool> isSound, bool fromPackage, DownloadNotify? notify, uint size)
    {
        LoadABFromDiskOperation open = OperationPool<LoadABFromDiskOperation>.Get();
        open.OnInit(request, Runtime.Current.Assets.OpenAsync(path), isSound, fromPackage, notify, size);
        Follow(open);
    }

    private static LoadedAssetBundle? OpenNow(string name)
    {
        if (s_requests.TryGetValue(name, out ResLoadRequest? known))
        {
            known.ReferencedCount++;
            return known.Resource as LoadedAssetBundle;
        }
        var request = new ResLoadRequest(name, ResourceType.AssetBundle);
        s_requests.Add(name, request);
        bool isCached = Store.IsInCache(name, Store.Version.GetResourceCRC(name));
        bool isSound = !isCached || Store.IsSoundInCacheAsync(name).Result;
        if (isSound && Runtime.Current.Assets.Open(isCached ? Store.CachePath(name) : Store.PackagePath(name)) is { } archive)
        {
            request.Resource = new LoadedAssetBundle(archive);
        }
        else
        {
            request.Error = $"{name} is not a valid asset bundle.";
            Runtime.Current.Log.Write(LogKind.Assertion, request.Error);
            Store.Forget(name, fromPackage: !isCached);
        }
        return request.Resource as LoadedAssetBundle;
    }

    private static void OnReadFinish(BaseDiskLoadOperation read)
    {
        ResLoadRequest request = read.Request;
        bool isWanted = s_requests.GetValueOrDefault(request.Name) == request;
        if (read.Error != null)
            OnReadFailed(read, isWanted);
        else if (read is LoadResFromReadOnlyDiskOperation copy)
            OnCopied(copy, isWanted);
        else if (isWanted)
            request.Resource = read.LoadedResource;
        else
            // Its last user left while it was being read.
            read.LoadedResource?.OnUnload(isThorough: true);

        if (read is LoadABFromDiskOperation archive)
            OperationPool<LoadABFromDiskOperation>.Put(archive);
        else if (read is LoadResFromDiskOperation file)
            OperationPool<LoadResFromDiskOperation>.Put(file);
    }

    private static void OnCopied(LoadResFromReadOnlyDiskOperation copy, bool isWanted)
    {
        ResLoadRequest request = copy.Request;
        if (request.Name == VersionInfoSaveName)
        {
            request.Resource = new BaseLoadedResource();
            return;
        }
        Store.AddToCache(request.Name, Store.PackageCRC(request.Name));
        if (isWanted)
            ReadCache(request, copy.Notify, copy.Size);
    }

    private static void OnReadFailed(BaseDiskLoadOperation read, bool isWanted)
    {
        ResLoadRequest request = read.Request;
        string error = $"Failed downloading bundle {request.Name} : {read.Error}";
        Log.Error(error);
        Store.Forget(request.Name, read.IsFromPackage);
        if (!isWanted)
            return;
        if (!request.IsFetchedAnew && Find(request.Name) is { } info)
        {
            request.IsFetchedAnew = true;
            Fetch(request, info, null);
            return;
        }
        request.Error = error;
        ErrorCallBack?.Invoke(request.Name);
    }

    private static void OnDownloadFinish(Download.ReqInfo download)
    {
        string name = download.saveName;
        s_preloads.Remove(name);
        ResLoadRequest? request = s_requests.GetValueOrDefault(name);
        if (download.errorMsg != null)
        {
            if (download.isPreload)
                return;
            string error = $"Failed downloading bundle {name} crcValue: {download.crcValue}";
            Log.Error(error);
            if (request != null)
                request.Error = error;
            ErrorCallBack?.Invoke(name);
            return;
        }
        if (download.isCatalogue)
        {
            Store.Digests = download.digests;
            if (request != null)
                request.Resource = new BaseLoadedResource();
            return;
        }
        Store.AddToCache(name, download.crcValue != 0 ? download.crcValue : Store.Version.GetResourceCRC(name));
        if (download.isStartByPreload)
            CountAsDownloaded(name, download.totalSize);
        if (request is not { Resource: null, Error: null })
            return;
        if (request.Type == ResourceType.Bytes)
            request.Resource = new BaseLoadedResource();
        else
            ReadCache(request, download.notify, download.totalSize);
    }
}
