/*
 * Builds a small world for loader tests: a temporary folder with the server's files, the shipped
 * package and the client's cache, and a client that can be started in it again and again. Serve
 * and Package write files and remember what a catalogue has to say about them; PublishCatalogue
 * then writes that catalogue from the remembered lists. Start ends a running client and sets up a
 * new one over the same folders, so cached files outlive a restart. Dispose takes down client,
 * server and folder in that order.
 */
using System.Security.Cryptography;
using System.Text;
using Corelay.Demo.Server;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Client.Tests.Resources;

/// <summary>The loader with a real file server, a package and a cache folder, all in a folder of its own.</summary>
internal sealed class ResourceRig : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("resources").FullName;
    /// <summary>
    /// These two lists go into separate sections of the catalogue. A name is in at most one of
    /// them, which Serve ensures.
    /// </summary>
    private readonly List<ResourceInfo> _startFiles = [];
    private readonly List<ResourceInfo> _files = [];
    private readonly DigestList _digests = new();
    /// <summary>
    /// Null until the first Start. Until, Frames and setting SecondsPerFrame use it and therefore
    /// need a started client.
    /// </summary>
    private TestRun _run = null!;

    public ResourceRig()
    {
        // Also creates the parent folder "server", which the file server is given as its root on
        // construction.
        Directory.CreateDirectory(ServerFolder);
        Directory.CreateDirectory(PackageFolder);
        Server = new FileServer(Path.Combine(_folder, "server"));
    }

    public FileServer Server { get; }

    /// <summary>Long frames pass the pauses between the tries of a download quickly.</summary>
    public float SecondsPerFrame { get; set => _run.Runtime.Clock.ManualStep = field = value; } = 0.02f;

    /// <summary>
    /// Like Settings, this is read by Start, so a change takes effect with the next start.
    /// </summary>
    public bool TakesPackagedCatalogue { get; set; }

    public DeploymentSettings Settings { get; set; } = new();

    /// <summary>What the client wrote to its log, by kind and text.</summary>
    public List<string> Log { get; } = [];

    public string CacheFolder => Path.Combine(_folder, "app", ".Cache", "Linux");

    /// <summary>
    /// The server's root is one level higher, hence requests of the form "GET /_Linux/name".
    /// </summary>
    public string ServerFolder => Path.Combine(_folder, "server", "_Linux");

    private string PackageFolder => Path.Combine(_folder, "data", "Pkg");

    public string CacheFile(string path) => Path.Combine(CacheFolder, ResourceName.Of(path));

    public string PackageFile(string path) => Path.Combine(PackageFolder, ResourceName.Of(path) + ".bkg");

    /// <summary>Puts a file on the server, or a new version in place of an old one.</summary>
    public void Serve(string path, string content, bool atStart = false, string[]? needs = null) =>
        Serve(path, Encoding.UTF8.GetBytes(content), atStart, needs);

    public void Serve(string path, byte[] content, bool atStart = false, string[]? needs = null)
    {
        ResourceInfo info = Describe(path, content, needs);
        // Removed from both lists, so that a new version can move a file between the start files
        // and the others without being listed twice.
        _startFiles.RemoveAll(f => f.Name == info.Name);
        _files.RemoveAll(f => f.Name == info.Name);
        (atStart ? _startFiles : _files).Add(info);
        _digests.Add(info.Name, SHA256.HashData(content));
        // The server has the new bytes at once, but clients learn of them only after
        // PublishCatalogue. In between, catalogue and file may disagree.
        File.WriteAllBytes(Path.Combine(ServerFolder, info.Name), content);
    }

    /// <summary>Puts a file into the package that ships with the program.</summary>
    public void Package(string path, string content) => Package(path, Encoding.UTF8.GetBytes(content));

    public void Package(string path, byte[] content)
    {
        ResourceInfo info = Describe(path, content, null);
        File.WriteAllBytes(PackageFile(path), content);
        // The package catalogue grows by one record per call. Packaging the same path twice
        // overwrites the file but leaves both records.
        using var catalogue = new FileStream(Path.Combine(PackageFolder, "DiskInfo"), FileMode.Append);
        catalogue.Write(new DiskRecord(info.Name, info.CRCValue).ToBytes());
    }

    public void PublishCatalogue(bool withDigests = true) => PublishCatalogue(VersionInfo.Write(_startFiles, [], _files), withDigests);

    /// <summary>
    /// Takes raw bytes, so that a test can publish a catalogue that VersionInfo.Write would not
    /// produce.
    /// </summary>
    public void PublishCatalogue(byte[] catalogue, bool withDigests = true)
    {
        // The digest list also covers the catalogue, so this has to come before the list is
        // written.
        _digests.Add(DigestList.Catalogue, SHA256.HashData(catalogue));
        File.WriteAllBytes(Path.Combine(ServerFolder, "VersionInfo"), catalogue);
        string digests = Path.Combine(ServerFolder, "VersionInfo" + DigestList.Extension);
        // Without digests an older digest file is removed as well; otherwise it would stay beside
        // the new catalogue.
        if (withDigests)
            File.WriteAllBytes(digests, _digests.Write());
        else
            File.Delete(digests);
    }

    /// <summary>Ships the server's present catalogue with the program.</summary>
    public void PackageCatalogue()
    {
        // The pattern takes the digest file along if there is one. The copy doesn't overwrite, so
        // a second call for the same files throws.
        foreach (string file in Directory.GetFiles(ServerFolder, "VersionInfo*"))
            File.Copy(file, Path.Combine(PackageFolder, Path.GetFileName(file)));
    }

    /// <summary>Starts the client anew, as after a crash or a quit. True when the version catalogue could be loaded.</summary>
    public bool Start(string? server = null)
    {
        StopClient();
        _run = new TestRun(SecondsPerFrame);
        DeploymentSettings.Current = Settings;
        ResourceLoaderManager.bUseCacheVersion = TakesPackagedCatalogue;
        // Subscribed before Initialize so that messages from loading the catalogue are caught. The
        // log isn't emptied by a restart.
        _run.Runtime.Log.Written += entry => Log.Add($"{entry.Kind}: {entry.Text}");
        _run.Runtime.Folders.Application = Path.Combine(_folder, "app");
        _run.Runtime.Folders.Persistent = Path.Combine(_folder, "user");
        _run.Runtime.Folders.ReadOnlyData = Path.Combine(_folder, "data");
        ResourceLoaderManager.SetSourceAssetBundleURL(server ?? $"http://127.0.0.1:{Server.Port}");
        LoadVersionInfoOperation catalogue = ResourceLoaderManager.Initialize();
        // Runs frames until the operation is done, whether it succeeded or not; the result is
        // asked for afterwards.
        Until(catalogue.IsDone);
        return ResourceLoaderManager.IsVersionLoaded();
    }

    public void Until(Func<bool> isSo) => _run.Until(isSo);

    public void Frames(int count) => _run.Frames(count);

    public void Dispose()
    {
        StopClient();
        Server.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private void StopClient()
    {
        // A rig may be disposed without ever having been started.
        if (_run == null)
            return;
        ResourceLoaderManager.Destory();
        _run.Dispose();
    }

    /// <summary>
    /// The check value is the first four bytes of the SHA-256 digest: it changes with the content,
    /// which is what the tests need. Needs are given as paths and stored as resource names; null
    /// stays null.
    /// </summary>
    private static ResourceInfo Describe(string path, byte[] content, string[]? needs) => new()
    {
        Name = ResourceName.Of(path),
        CRCValue = BitConverter.ToUInt32(SHA256.HashData(content)),
        Size = (uint)content.Length,
        Deps = needs?.Select(ResourceName.Of).ToArray(),
    };
}
