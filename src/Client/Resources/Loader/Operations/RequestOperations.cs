using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Waits until a file and everything it needs are loaded, or one of them has failed.</summary>
public abstract class RequestOperation : BaseLoadOperation
{
    private bool _isDone;

    public string? Error { get; private set; }

    public override bool IsDone() => _isDone;

    public override void OnRelease()
    {
        base.OnRelease();
        _isDone = false;
        Error = null;
    }

    public override bool Update()
    {
        if (_isDone)
            return false;
        LoadedResource = ResourceLoaderManager.GetLoadedResource(Name, out string? error);
        if (error != null)
            (Error, _isDone) = (error, true);
        else if (LoadedResource != null)
            _isDone = TryFinish(LoadedResource);
        return !_isDone;
    }

    /// <summary>What follows once the file is there. Called in every frame until it answers true.</summary>
    protected abstract bool OnLoaded(BaseLoadedResource resource);

    protected void Fail(string error)
    {
        Error = error;
        LoadedResource = null;
        _isDone = true;
        Log.Error(error);
    }

    private bool TryFinish(BaseLoadedResource resource)
    {
        try
        {
            return OnLoaded(resource);
        }
        catch (Exception e)
        {
            Log.Exception(e, Name);
            (Error, LoadedResource) = (e.Message, null);
            return true;
        }
    }
}

/// <summary>Waits for an archive. Give it back with <see cref="ResourceLoaderManager.ReleaseLoadBundleAsyncOperation"/>.</summary>
public sealed class JustLoadOperation : RequestOperation
{
    public new void OnInit(string name) => base.OnInit(name);

    protected override bool OnLoaded(BaseLoadedResource resource)
    {
        if (resource is not ResourceLoader.LoadedAssetBundle)
            Fail($"resource is not a LoadedAssetBundle {Name}");
        return true;
    }
}

/// <summary>Waits for an archive and then for one asset out of it.</summary>
public sealed class LoadAssetOperation : RequestOperation
{
    private readonly string _assetName;
    private readonly Type _type;
    private AssetOperation? _load;

    internal LoadAssetOperation(string name, string assetName, Type type)
    {
        OnInit(name);
        (_assetName, _type) = (assetName, type);
    }

    /// <summary>Null until it is done, and when the archive failed or lacks the asset.</summary>
    public EngineObject? Asset => _load is { IsDone: true } ? _load.Asset : null;

    protected override bool OnLoaded(BaseLoadedResource resource)
    {
        if (resource is LoadedAssetBundle { Archive: var archive })
            return (_load ??= archive.LoadAsync(_assetName, _type)).IsDone;
        Fail($"resource is not a LoadedAssetBundle {Name}");
        return true;
    }
}

/// <summary>Waits for a loose file and gives its content.</summary>
public sealed class LoadFileOperation : RequestOperation
{
    public LoadFileOperation(string name) => OnInit(name);

    /// <summary>A sound clip, texture, text or bytes; null when it failed.</summary>
    public object? GetObject { get; private set; }

    protected override bool OnLoaded(BaseLoadedResource resource)
    {
        // A start-up file that has just been downloaded is ready in the cache, but nobody has read it yet.
        GetObject = resource switch
        {
            LoadedCustomResource file => file.Content,
            ResourceLoader.LoadedAssetBundle => null,
            _ => DLL.Brisa.Store.Read(Name),
        };
        if (GetObject == null)
            Fail($"resource is not a LoadedCustomResource {Name}");
        return true;
    }
}

/// <summary>Waits for an archive and then for a level out of it.</summary>
public sealed class LoadLevelOperation : RequestOperation
{
    private readonly string _archivePath;
    private readonly string _levelName;
    private readonly bool _isAdditive;
    private ReadProgress _progress;
    private LevelOperation? _level;

    internal LoadLevelOperation(string name, string archivePath, string levelName, bool isAdditive, DownloadNotify? notify, uint size)
    {
        OnInit(name);
        (_archivePath, _levelName, _isAdditive) = (archivePath, levelName, isAdditive);
        _progress = new ReadProgress(notify, size);
    }

    /// <summary>The level is there, and not only its archive.</summary>
    public bool Succeeded => _level is { IsDone: true, Succeeded: true };

    /// <summary>The engine's work on the level, which can't be called off. Null until the archive is there.</summary>
    public LevelOperation? Level => _level;

    /// <summary>0 to 1; stays 0 until the archive is there.</summary>
    public float GetProgress => _level == null ? 0 : _level.IsDone ? 1 : _level.Progress;

    protected override bool OnLoaded(BaseLoadedResource resource)
    {
        if (_level == null)
        {
            if (resource is not LoadedAssetBundle { Archive: var archive } || !archive.HasLevel(_levelName))
            {
                Fail($"{_levelName} is not a level of {_archivePath}");
                return true;
            }
            _level = Runtime.Current.Scenes.Load(_levelName, _isAdditive);
        }
        _progress.Report(_level.Progress);
        return _level.IsDone;
    }
}

/// <summary>Waits for the version catalogue and reads it.</summary>
public sealed class LoadVersionInfoOperation : RequestOperation
{
    public LoadVersionInfoOperation(string name) => OnInit(name);

    protected override bool OnLoaded(BaseLoadedResource resource)
    {
        ResourceLoaderManager.OnLoadVersionInfo();
        return true;
    }
}

/// <summary>Waits until all start-up files are in the cache, and then gives them back.</summary>
public sealed class LoadMainDepsOperation : BaseLoadOperation
{
    private readonly List<string> _names;
    private bool _isDone;

    internal LoadMainDepsOperation(List<string> names)
    {
        OnInit("MainDeps");
        _names = names;
    }

    public string? Error { get; private set; }

    public bool HasError() => Error != null;

    public override bool IsDone() => _isDone;

    public override bool Update()
    {
        foreach (string name in _names)
        {
            BaseLoadedResource? resource = ResourceLoaderManager.GetLoadedResource(name, out string? error);
            if (error != null)
            {
                (Error, _isDone) = (error, true);
                return false;
            }
            if (resource == null)
                return true;
        }
        foreach (string name in _names)
            ResourceLoaderManager.UnloadResourceMD5(name, false, 1);
        _isDone = true;
        return false;
    }
}
