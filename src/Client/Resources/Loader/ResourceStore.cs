using System.Collections.Concurrent;
using System.Security.Cryptography;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Resources;

/// <summary>
/// The files that are already on this machine: in the writable cache, where downloads go, and in the read-only package
/// that ships with the program. Each has a catalogue that says which version of a file it holds.
/// </summary>
/// <remarks>Any thread may ask and read; files are recorded on the main thread.</remarks>
internal sealed class ResourceStore : IDisposable
{
    private const string PackagedExtension = ".bkg";

    private readonly string _packageFolder;
    private readonly DiskInfo _package = new();
    private readonly DiskInfo _cache;
    private readonly ConcurrentDictionary<string, bool> _cacheFileExists = [];
    private readonly ConcurrentDictionary<string, bool> _damagedInPackage = [];
    private readonly ConcurrentDictionary<string, bool> _soundInCache = [];

    /// <param name="readOnlyFolder">Holds the package as its folder "Pkg"; a package without catalogue counts as empty.</param>
    /// <param name="cacheFolder">The cache of the opened catalogue; null reads the package only.</param>
    public ResourceStore(string readOnlyFolder, string? cacheFolder = null, DiskInfo? cache = null)
    {
        _packageFolder = Path.Combine(readOnlyFolder, "Pkg");
        CacheFolder = cacheFolder;
        _cache = cache ?? new DiskInfo();
        string catalogue = Path.Combine(_packageFolder, "DiskInfo");
        try
        {
            _package.Setup(File.ReadAllBytes(catalogue));
            Log.Info("Load read only disk success");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"Load read only disk failed {e.Message}");
        }
    }

    public string? CacheFolder { get; }

    /// <summary>What the resource server offers in this run. Empty until its catalogue has come.</summary>
    public VersionInfo Version { get; set; } = new();

    /// <summary>Null when the server has no list of digests.</summary>
    public DigestList? Digests { get; set; }

    public string CachePath(string name) => Path.Combine(CacheFolder!, name);

    public string PackagePath(string name) => Path.Combine(_packageFolder, name + PackagedExtension);

    /// <summary>The cache holds this version of the file.</summary>
    public bool IsInCache(string name, uint crc) => _cache.HasFile(name, crc) && CacheFileExists(name);

    /// <summary>The package holds this version of the file.</summary>
    public bool IsInPackage(string name, uint crc) => _package.HasFile(name, crc) && !_damagedInPackage.ContainsKey(name);

    public bool IsOutdatedInCache(string name, uint crc) => _cache.Contains(name) && !_cache.HasFile(name, crc);

    public uint PackageCRC(string name) => _package.GetCRC(name);

    /// <summary>A file has arrived in the cache. It was checked on its way.</summary>
    public void AddToCache(string name, uint crc)
    {
        _cache.AddFile(name, crc);
        _cacheFileExists[name] = _soundInCache[name] = true;
    }

    /// <summary>Makes the cache's catalogue forget a file's version, before the file is replaced. Any thread.</summary>
    public Task WithdrawAsync(string name) => _cache.WithdrawAsync(name);

    /// <summary>
    /// Whether a file that failed to load is to blame itself. It isn't when it can't be opened just now, or has the content that
    /// the server promises.
    /// </summary>
    public bool IsDamaged(string name, bool inPackage)
    {
        try
        {
            using FileStream file = File.OpenRead(inPackage ? PackagePath(name) : CachePath(name));
            return Digests?.Find(name) is not { } digest || !digest.AsSpan().SequenceEqual(SHA256.HashData(file));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return e is FileNotFoundException;
        }
    }

    /// <summary>A file turned out to be damaged: from now on it counts as missing, so that the next load fetches it.</summary>
    public void Forget(string name, bool fromPackage)
    {
        if (fromPackage)
        {
            _damagedInPackage[name] = true;
            return;
        }
        _cacheFileExists[name] = false;
        _soundInCache.TryRemove(name, out _);
        try
        {
            File.Delete(CachePath(name));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"A damaged file stays in the cache: {e.Message}");
        }
    }

    /// <summary>
    /// A file's bytes: the present version from cache or package, else whatever version is recorded. The cache answers only
    /// for files that the server still lists.
    /// </summary>
    public byte[]? Read(string name)
    {
        uint crc = Version.GetResourceCRC(name);
        bool isPresentVersion = _cache.HasFile(name, crc);
        if (Version.GetResourceInfo(name) != null && _cache.Contains(name) && (isPresentVersion || !IsInPackage(name, crc)))
        {
            byte[]? bytes = ReadFile(CachePath(name));
            if (bytes != null && (!isPresentVersion || IsSound(name, () => SHA256.HashData(bytes))))
                return bytes;
            Log.Error($"{name} is damaged, unreadable or missing in the cache");
            if (IsDamaged(name, inPackage: false))
                Forget(name, fromPackage: false);
        }
        return _package.Contains(name) ? ReadFile(PackagePath(name)) : null;
    }

    /// <summary>A file in the cache folder by its own name, such as the version catalogue.</summary>
    public byte[]? ReadPlain(string fileName) =>
        CacheFolder != null && Path.GetFileName(fileName) == fileName ? ReadFile(CachePath(fileName)) : null;

    /// <summary>Checks ahead of need which cached files exist with the right length, so that the start doesn't wait for the disk.</summary>
    public void LookAtCache(IEnumerable<ResourceInfo> files)
    {
        foreach (ResourceInfo file in files)
            CacheFileExists(file.Name);
    }

    /// <summary>Whether a cached file still has the content that the server's list of digests promises. Looked at once.</summary>
    public bool IsSoundInCache(string name)
    {
        try
        {
            return IsSound(name, Hash);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error(e.Message);
            return false;
        }

        byte[] Hash()
        {
            using FileStream file = File.OpenRead(CachePath(name));
            return SHA256.HashData(file);
        }
    }

    /// <summary>The same beside the main thread.</summary>
    public Task<bool> IsSoundInCacheAsync(string name) =>
        _soundInCache.ContainsKey(name) ? Task.FromResult(true) : BackgroundJobs.Add(Task.Run(() => IsSoundInCache(name)));

    /// <summary>Copies a packaged file into the cache. Record it with <see cref="AddToCache"/> afterwards.</summary>
    public Task CopyToCache(string name) => Copy(PackagePath(name), name, Version.GetResourceInfo(name)?.Size ?? 0);

    /// <summary>Takes the version catalogue and its list of digests out of the package, for a start without a server.</summary>
    public async Task CopyPackagedCatalogue()
    {
        string catalogue = Path.Combine(_packageFolder, DigestList.Catalogue);
        if (File.Exists(catalogue + DigestList.Extension))
            Digests = DigestList.Read(await File.ReadAllBytesAsync(catalogue + DigestList.Extension));
        await Copy(catalogue, DigestList.Catalogue, size: 0);
    }

    /// <summary>Reserves a missing file's room in the cache with zeros. The placeholder never counts as the file.</summary>
    public void Reserve(string name, uint size)
    {
        if (File.Exists(CachePath(name)))
            return;
        WithdrawAsync(name).GetAwaiter().GetResult();
        using FileStream file = File.Create(CachePath(name));
        file.SetLength(size);
    }

    public void Dispose() => _cache.Destory();

    /// <summary>The package can be damaged like any other file, so it is checked like the server's.</summary>
    private Task Copy(string from, string name, uint size) =>
        BackgroundJobs.Add(Task.Run(() => ResourceServer.SaveAsync(
            new Uri(from), CachePath(name), size, Digests?.Find(name), _ => { }, () => WithdrawAsync(name), CancellationToken.None)));

    private bool IsSound(string name, Func<byte[]> hash)
    {
        if (_soundInCache.ContainsKey(name))
            return true;
        bool isSound = Digests?.Find(name) is not { } digest || digest.AsSpan().SequenceEqual(hash());
        if (isSound)
            _soundInCache[name] = true;
        return isSound;
    }

    private bool CacheFileExists(string name)
    {
        if (_cacheFileExists.TryGetValue(name, out bool known))
            return known;
        uint size = Version.GetResourceInfo(name)?.Size ?? 0;
        bool exists = CacheFolder != null && ResourceName.IsSound(name)
            && new FileInfo(CachePath(name)) is { Exists: true } file && (size == 0 || file.Length == size);
        // A download may have finished meanwhile. Its answer is newer and stays.
        return _cacheFileExists.GetOrAdd(name, exists);
    }

    private static byte[]? ReadFile(string path)
    {
        try
        {
            return File.ReadAllBytes(path);
        }
        catch (FileNotFoundException)
        {
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error(e.Message);
            return null;
        }
    }
}
