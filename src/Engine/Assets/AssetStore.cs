using System.Reflection;

namespace Engine;

/// <summary>Opens archives and knows what is built into the program.</summary>
/// <remarks>
/// Templates are scene objects that live in no level; copy them with <see cref="SceneObject.Copy"/>.
/// Built-in objects are embedded files whose names begin with "Resources/": "UI/MsgBox" is Resources/UI/MsgBox.json.
/// </remarks>
public sealed class AssetStore
{
    private readonly List<Archive> _open = [];
    private readonly HashSet<Assembly> _builtInFrom = [];

    internal AssetStore()
    {
        BuiltInAssets = new AssetCollection(this, new BuiltInFiles(typeof(AssetStore).Assembly), "built in");
        _builtInFrom.Add(typeof(AssetStore).Assembly);
    }

    internal AssetCollection BuiltInAssets { get; }

    internal LoadQueue Loads { get; } = new();

    /// <summary>How many assets are being made inside each other.</summary>
    internal int Nesting { get; set; }

    /// <summary>At once. Null and one log line when the file is missing or damaged.</summary>
    public Archive? Open(string path) => Take(Read(path));

    /// <summary>An archive that lies in memory.</summary>
    public Archive? Open(string name, byte[] file) => Take(Read(name, file));

    public ArchiveOperation OpenAsync(string path)
    {
        var operation = new ArchiveOperation();
        AssetCollection? assets = null;
        InBackground(() => assets = Read(path), () => operation.Finish(Take(assets)));
        return operation;
    }

    /// <summary>Adds an assembly whose embedded resources count as built in.</summary>
    public void AddBuiltIn(Assembly assembly)
    {
        if (_builtInFrom.Add(assembly))
            BuiltInAssets.Add(new BuiltInFiles(assembly));
    }

    public T? BuiltIn<T>(string path) where T : EngineObject => (T?)BuiltIn(path, typeof(T));

    public EngineObject? BuiltIn(string path, Type type)
    {
        if (type == typeof(Font) && path == Font.BuiltInName)
            return Font.Default;
        return BuiltInAssets.Find(path, type) is { } entry ? BuiltInAssets.Finish(entry, type) : null;
    }

    public bool HasBuiltIn(string path) => BuiltInAssets.Find(path, typeof(EngineObject)) is not null;

    /// <summary>Gives back the memory of everything that nothing refers to.</summary>
    public Operation UnloadUnused()
    {
        var operation = new Operation();
        InBackground(Runtime.Current.Options.LoadsInline ? () => { } : CollectWithoutPause, () => operation.IsDone = true);
        return operation;
    }

    /// <summary>The collector works beside the running game; a frame hardly notices.</summary>
    private static void CollectWithoutPause()
    {
        const int MaxMilliseconds = 5000;
        static long Finished() => Math.Max(GC.GetGCMemoryInfo(GCKind.Background).Index, GC.GetGCMemoryInfo(GCKind.FullBlocking).Index);
        long before = Finished();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        for (int waited = 0; Finished() == before && waited < MaxMilliseconds; waited += 5)
            Thread.Sleep(5);
        GC.WaitForPendingFinalizers();
    }

    /// <summary>The newest archive of that name.</summary>
    internal AssetCollection? FindOpen(string name)
    {
        lock (_open)
            return _open.FindLast(a => a.Name == name)?.Assets;
    }

    internal (AssetCollection Owner, AssetEntry Entry)? FindLevel(string name)
    {
        lock (_open)
        {
            foreach (Archive archive in _open)
            {
                if (archive.Assets.Find(name, typeof(Level)) is { } entry)
                    return (archive.Assets, entry);
            }
        }

        return BuiltInAssets.Find(name, typeof(Level)) is { } builtIn ? (BuiltInAssets, builtIn) : null;
    }

    internal void CloseAll()
    {
        while (_open.Count > 0)
            _open[^1].Close(thorough: false);
    }

    internal void Forget(Archive archive)
    {
        lock (_open)
            _open.Remove(archive);
    }

    /// <summary>Runs the first part on another thread and the second on the main thread, in a later frame.</summary>
    internal void InBackground(Action work, Action afterwards)
    {
        Runtime runtime = Runtime.Current;
        if (runtime.Options.LoadsInline)
        {
            Work();
            runtime.Post(afterwards);
        }
        else
        {
            runtime.PostAfter(BackgroundJobs.Add(Task.Run(Work)), afterwards);
        }

        void Work()
        {
            try
            {
                work();
            }
            catch (Exception e)
            {
                Log.Exception(e, "Loading");
            }
        }
    }

    private AssetCollection? Read(string path, byte[]? bytes = null)
    {
        ZippedFiles? files = null;
        try
        {
            files = new ZippedFiles(path, bytes is null ? File.OpenRead(path) : new MemoryStream(bytes));
            return new AssetCollection(this, files, files.Name);
        }
        catch (Exception e)
        {
            files?.Dispose();
            Log.Error($"Archive {path} can't be opened: {e.Message}");
            return null;
        }
    }

    private Archive? Take(AssetCollection? assets)
    {
        if (assets is null)
            return null;
        var archive = new Archive(this, assets);
        lock (_open)
            _open.Add(archive);
        return archive;
    }
}
