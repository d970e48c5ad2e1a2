using Corelay.DLL;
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
        if (!State.Operations.Contains(operation))
            OperationPool<JustLoadOperation>.Put(operation);
    }

    /// <summary>Loads an archive and then one asset out of it.</summary>
    public static LoadAssetOperation? LoadAssetAsync(string archivePath, string assetName, Type type) =>
        LoadResource(archivePath, ResourceType.AssetBundle, null) is { } name
            ? Follow(new LoadAssetOperation(name, assetName, type))
            : null;

    /// <summary>Loads a loose file: sound, texture, text or bytes.</summary>
    public static LoadFileOperation? LoadFileAsync(string path, ResourceType type) =>
        LoadResource(path, type, null) is { } name ? Follow(new LoadFileOperation(name)) : null;

    /// <summary>Loads an archive and then a level out of it, replacing the present levels or beside them.</summary>
    public static LoadLevelOperation? LoadLevelAsync(string archivePath, string levelName, bool isAdditive, DownloadNotify? notify) =>
        LoadResource(archivePath, ResourceType.AssetBundle, notify) is { } name
            ? Follow(new LoadLevelOperation(name, archivePath, levelName, isAdditive, notify, LevelSize))
            : null;

    /// <summary>Adds one user to the file and to everything it needs. Gives the hashed name.</summary>
    public static string? LoadResource(string path, ResourceType type, DownloadNotify? notify) =>
        LoadResource(path, type, isCatalogue: false, notify);

    /// <param name="isCatalogue">The path is <see cref="VersionInfoSaveName"/>, which is neither hashed nor listed.</param>
    public static string? LoadResource(string path, ResourceType type, bool isCatalogue, DownloadNotify? notify)
    {
        if (isCatalogue)
        {
            FetchCatalogue(path, type, notify);
            return path;
        }
        if (!IsVersionLoaded())
        {
            Log(LogType.Error, "Please initialize m_VersionInfo first");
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
        if (!IsOnDisk(name)
            || needed.Append(name).Any(n => State.Requests.TryGetValue(n, out ResLoadRequest? known) && known.Resource == null))
            return null;
        foreach (string file in needed.Append(name))
            OpenNow(file);
        // One of them may have turned out to be damaged.
        var archive = GetLoadedResource(name, out _) as LoadedAssetBundle;
        if (archive == null)
            UnloadResourceMD5(name, false, 1);
        return archive;
    }

    /// <summary>The loaded file, once everything it needs is loaded too. Null while loading, and with an error when that failed.</summary>
    public static BaseLoadedResource? GetLoadedResource(string name, out string? error)
    {
        BaseLoadedResource? resource = Look(name, out error);
        foreach (string needed in DependenciesOf(name))
        {
            if (resource == null || Look(needed, out error) == null)
                return null;
        }
        return resource;

        static BaseLoadedResource? Look(string name, out string? error)
        {
            ResLoadRequest? request = State.Requests.GetValueOrDefault(name);
            error = request == null ? $"{name} was unloaded, or never asked for" : request.Error;
            return error == null ? request!.Resource : null;
        }
    }

    public static void UnloadResource(string path, bool isThorough, int count) => UnloadResourceMD5(GetResMD5Name(path), isThorough, count);

    /// <summary>Takes users away from a file and from everything it needs; without users a file is unloaded.</summary>
    public static void UnloadResourceMD5(string name, bool isThorough, int count)
    {
        if (!State.Requests.TryGetValue(name, out ResLoadRequest? request))
            return;
        count = Math.Min(count, request.ReferencedCount);
        RemoveUsers(request, isThorough, count);
        foreach (string needed in DependenciesOf(name))
        {
            if (State.Requests.TryGetValue(needed, out ResLoadRequest? other))
                RemoveUsers(other, isThorough, count);
        }
    }

    /// <summary>The file and everything it needs is on this machine in its present version.</summary>
    public static bool IsOnDisk(string name) => _IsOnDisk(name) && DependenciesOf(name).All(_IsOnDisk);

    /// <summary>The cache holds the file with this stamp; 0 stands for the present one.</summary>
    public static bool IsOnLocalDisk(string name, uint crc)
    {
        if (Brisa.HasCache)
            return Store.IsInCache(name, crc == 0 ? Store.Version.GetResourceCRC(name) : crc);
        Log(LogType.Error, "m_DiskInfo not inited.");
        return false;
    }

    /// <summary>Somebody uses or waits for the file with this hashed name.</summary>
    public static bool IsAssetBundleDownloaded(string name) => State.Requests.ContainsKey(name);

    /// <summary>The file alone is in the cache or the package, in its present version.</summary>
    public static bool _IsOnDisk(string name) =>
        Find(name) is { } info && (Store.IsInCache(name, info.CRCValue) || Store.IsInPackage(name, info.CRCValue));

    /// <param name="label">Tells the log where the name comes from: a logical path, or what the file belongs to.</param>
    private static void AddUser(string name, ResourceType type, string label, DownloadNotify? notify)
    {
        if (State.Requests.TryGetValue(name, out ResLoadRequest? request))
        {
            request.ReferencedCount++;
            if (request.Error == null)
                return;
            request.Error = null;
        }
        else
        {
            request = new ResLoadRequest(name, type);
            State.Requests.Add(name, request);
        }
        if (Find(name) is { } info)
        {
            request.IsFetchedAnew = false;
            Fetch(request, info, notify);
        }
        else
        {
            request.Error = $"Load {name} ({label}) file not exist";
            Engine.Log.Error(request.Error);
        }
    }

    private static void RemoveUsers(ResLoadRequest request, bool isThorough, int count)
    {
        request.ReferencedCount -= count;
        if (request.ReferencedCount > 0)
            return;
        State.Requests.Remove(request.Name);
        request.Resource?.OnUnload(isThorough);
    }
}
