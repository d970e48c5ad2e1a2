/*
 * Brings a requested file into memory and leaves the outcome in its ResLoadRequest, as Resource or
 * Error, where GetLoadedResource looks. Fetch takes the file from the cache, else the package,
 * else the server, unless a ResourceSource is set, which replaces all three. Disk reads end in
 * OnReadFinish and downloads in OnDownloadFinish, and either may start a further read, so one
 * request can pass through several steps. Users may leave in between, so a finished step looks in
 * State.Requests again before it hands over a result. OpenNow does its work inside the call, for
 * LoadBundleSync.
 */
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>How a requested file gets from cache, package or server into memory.</summary>
public static partial class ResourceLoaderManager
{
    /// <summary>Reads the file's present version from where it is, or downloads it.</summary>
    private static void Fetch(ResLoadRequest request, ResourceInfo info, DownloadNotify? notify)
    {
        if (ResourceSource.Current is { } source)
        {
            source.Fetch(request.Name, request.Type, loaded => OnSourceAnswered(request, loaded));
        }
        else if (Store.IsInCache(info.Name, info.CRCValue))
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

    private static void OnSourceAnswered(ResLoadRequest request, BaseLoadedResource? loaded)
    {
        // Compares the object, not just the name: after the last user left, a new user may have
        // made another request for the same file, and this answer doesn't belong to that one.
        if (State.Requests.GetValueOrDefault(request.Name) != request)
            loaded?.OnUnload(isThorough: true);
        else if (loaded is null)
            Engine.Log.Error(request.Error = $"Failed loading {request.Name}");
        else
            request.Resource = loaded;
    }

    /// <summary>
    /// With CheckCRC off the stamp goes out as 0, and OnDownloadFinish records the catalogue's
    /// stamp instead.
    /// </summary>
    private static Download.ReqInfo NewDownload(ResourceInfo info, DownloadNotify? notify, bool isPreload) => new()
    {
        url = AddressOf(info),
        saveName = info.Name,
        crcValue = CheckCRC ? info.CRCValue : 0,
        totalSize = info.Size,
        notify = notify,
        digests = Store.Digests,
        beforeReplacing = () => Store.WithdrawAsync(info.Name),
        isPreload = isPreload,
        isStartByPreload = isPreload,
    };

    private static void AddTotal(DownloadNotify? notify, uint size)
    {
        if (notify != null)
            notify.TotalBytes += size;
    }

    private static void ReadCache(ResLoadRequest request, DownloadNotify? notify, uint size)
    {
        string path = Store.CachePath(request.Name);
        // The check is only started here; its task goes to the operation along with the read, so
        // this call doesn't wait for it.
        Task<bool> isSound = Store.IsSoundInCacheAsync(request.Name);
        if (request.Type == ResourceType.AssetBundle)
        {
            OpenArchive(request, path, isSound, fromPackage: false, notify, size);
            return;
        }
        string address = GameDefines.GetFileProtocol() + path;
        WebRequest file = request.Type switch
        {
            ResourceType.Texture => WebRequest.GetTexture(address),
            ResourceType.AudioClipOGG or ResourceType.AudioClipWAV => WebRequest.GetAudioClip(address),
            _ => WebRequest.Get(address),
        };
        LoadResFromDiskOperation read = OperationPool<LoadResFromDiskOperation>.Get();
        read.OnInit(request, file.Send(), isSound, notify, size);
        Follow(read);
    }

    /// <summary>
    /// Archives are opened where they lie in the package. Other types are copied into the cache
    /// first, and OnCopied then reads them from there.
    /// </summary>
    private static void ReadPackage(ResLoadRequest request, DownloadNotify? notify, uint size)
    {
        if (request.Type == ResourceType.AssetBundle)
        {
            OpenArchive(request, Store.PackagePath(request.Name), Task.FromResult(true), fromPackage: true, notify, size);
            return;
        }
        // The copy and the read afterwards count separately: a texture of 100 bytes adds 200 to
        // the total, 100 of them in Fetch.
        AddTotal(notify, size);
        Follow(new LoadResFromReadOnlyDiskOperation(request, Store.CopyToCache(request.Name), notify, size));
    }

    private static void OpenArchive(ResLoadRequest request, string path, Task<bool> isSound, bool fromPackage, DownloadNotify? notify,
        uint size)
    {
        LoadABFromDiskOperation open = OperationPool<LoadABFromDiskOperation>.Get();
        open.OnInit(request, Runtime.Current.Assets.OpenAsync(path), isSound, fromPackage, notify, size);
        Follow(open);
    }

    /// <summary>
    /// Relies on LoadBundleSync, which has made sure that the file is in the cache or the package
    /// and that no request for it is still without a resource.
    /// </summary>
    private static void OpenNow(string name)
    {
        if (State.Requests.TryGetValue(name, out ResLoadRequest? known))
        {
            known.ReferencedCount++;
            return;
        }
        var request = new ResLoadRequest(name, ResourceType.AssetBundle);
        // Entered before the archive is opened, so a failure also leaves a request with one user,
        // which LoadBundleSync takes away again through UnloadResourceMD5.
        State.Requests.Add(name, request);
        bool isCached = Store.IsInCache(name, Store.Version.GetResourceCRC(name));
        bool isSound = !isCached || Store.IsSoundInCache(name);
        if (isSound && Runtime.Current.Assets.Open(isCached ? Store.CachePath(name) : Store.PackagePath(name)) is { } archive)
        {
            request.Resource = new LoadedAssetBundle(archive);
        }
        else
        {
            request.Error = $"{name} is not a valid asset bundle.";
            Runtime.Current.Log.Write(LogKind.Assertion, request.Error);
            if (Store.IsDamaged(name, inPackage: !isCached))
                Store.Forget(name, fromPackage: !isCached);
        }
    }

    private static void OnReadFinish(BaseDiskLoadOperation read)
    {
        ResLoadRequest request = read.Request;
        // False when the last user left during the read, even if someone has since asked for the
        // same name anew.
        bool isWanted = State.Requests.GetValueOrDefault(request.Name) == request;
        if (read.Error != null)
            OnReadFailed(read, isWanted);
        else if (read is LoadResFromReadOnlyDiskOperation copy)
            OnCopied(copy, isWanted);
        else if (isWanted)
            request.Resource = read.LoadedResource;
        else
            // Its last user left while it was being read.
            read.LoadedResource?.OnUnload(isThorough: true);

        // Goes back to the pool last, because the steps above still use the operation, and a new
        // Fetch in OnReadFailed may take another from the same pool.
        if (read is LoadABFromDiskOperation archive)
            OperationPool<LoadABFromDiskOperation>.Put(archive);
        else if (read is LoadResFromDiskOperation file)
            OperationPool<LoadResFromDiskOperation>.Put(file);
    }

    private static void OnCopied(LoadResFromReadOnlyDiskOperation copy, bool isWanted)
    {
        ResLoadRequest request = copy.Request;
        // The catalogue only gets an empty resource as a sign that it has come; OnLoadVersionInfo
        // reads its bytes from the store.
        if (request.Name == VersionInfoSaveName)
        {
            request.Resource = new BaseLoadedResource();
            return;
        }
        // Recorded even when nobody waits any more, since the copy is now in the cache and can
        // serve the next request.
        Store.AddToCache(request.Name, Store.PackageCRC(request.Name));
        if (isWanted)
            ReadCache(request, copy.GetNotify, copy.GetTotalSize);
    }

    private static void OnReadFailed(BaseDiskLoadOperation read, bool isWanted)
    {
        ResLoadRequest request = read.Request;
        string error = $"Failed downloading bundle {request.Name} : {read.Error}";
        Engine.Log.Error(error);
        bool isDamaged = read is LoadResFromReadOnlyDiskOperation copy
            ? copy.IsSourceDamaged
            : Store.IsDamaged(request.Name, read.IsFromPackage);
        // Has to come before the new Fetch, which would otherwise find the same damaged copy
        // again.
        if (isDamaged)
            Store.Forget(request.Name, read.IsFromPackage);
        if (!isWanted)
            return;
        if (isDamaged && !request.IsFetchedAnew && Find(request.Name) is { } info)
        {
            // Set before fetching, so a second damaged copy ends in an error instead of a loop.
            // AddUser clears it when a failed file is asked for again.
            request.IsFetchedAnew = true;
            // Without a notify the second attempt adds nothing to the progress total.
            Fetch(request, info, null);
            return;
        }
        request.Error = error;
        ErrorCallBack?.Invoke(request.Name);
    }

    private static void OnDownloadFinish(Download.ReqInfo download)
    {
        string name = download.saveName;
        // Done on success and failure alike, so that Preload can queue a failed file again.
        State.Preloads.Remove(name);
        ResLoadRequest? request = State.Requests.GetValueOrDefault(name);
        if (download.errorMsg != null)
        {
            if (download.isPreload)
                return;
            string error = $"Failed downloading bundle {name} crcValue: {download.crcValue}";
            Engine.Log.Error(error);
            if (request != null)
                request.Error = error;
            ErrorCallBack?.Invoke(name);
            return;
        }
        if (download.isCatalogue)
        {
            // Kept for the downloads that follow; NewDownload hands them on with each file.
            Store.Digests = download.digests;
            if (request != null)
                request.Resource = new BaseLoadedResource();
            return;
        }
        Store.AddToCache(name, download.crcValue != 0 ? download.crcValue : Store.Version.GetResourceCRC(name));
        if (download.isStartByPreload || State.Watched.Contains(name))
            CountAsDownloaded(name, download.totalSize);
        // Stops when nobody waits for the file, or when its request already has a result or an
        // error.
        if (request is not { Resource: null, Error: null })
            return;
        // For plain bytes it is enough that the file lies in the cache; other types still have to
        // be read from there.
        if (request.Type == ResourceType.Bytes)
            request.Resource = new BaseLoadedResource();
        else
            ReadCache(request, download.notify, download.totalSize);
    }
}
