namespace Engine;

/// <summary>An open archive: a ZIP file with archive.json as its list of contents.</summary>
/// <remarks>Each asset is decoded once and shared as long as somebody holds it. A broken one is null, with one log line.</remarks>
public sealed class Archive : EngineObject
{
    private readonly AssetStore _store;
    private readonly AssetCollection _assets;

    internal Archive(AssetStore store, AssetCollection assets) => (_store, _assets, Name) = (store, assets, assets.Name);

    internal AssetCollection Assets => _assets;

    public bool HasLevel(string name) => _assets.Find(name, typeof(Level)) is not null;

    /// <summary>Null when there is no such name of that kind.</summary>
    public EngineObject? Load(string name, Type type) =>
        IsDestroyed || _assets.Find(name, type) is not { } entry ? null : _assets.Finish(entry, type);

    public T? Load<T>(string name) where T : EngineObject => (T?)Load(name, typeof(T));

    public EngineObject[] LoadAll(Type type) => FinishAll(_assets.FindAll(type), type);

    /// <summary>An asset with its parts: a texture and its sprites.</summary>
    public EngineObject[] LoadWithParts(string name, Type type) => FinishAll(_assets.FindWithParts(name, type), type);

    public AssetOperation LoadAsync(string name, Type type) => Start(_assets.Find(name, type) is { } entry ? [entry] : [], type);

    public AssetOperation LoadAllAsync(Type type) => Start([.. _assets.FindAll(type)], type);

    public AssetOperation LoadWithPartsAsync(string name, Type type) => Start([.. _assets.FindWithParts(name, type)], type);

    /// <summary>Loaded objects live on, unless <paramref name="thorough"/> destroys them too.</summary>
    public void Close(bool thorough)
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        _store.Forget(this);
        if (thorough)
            _assets.DestroyLoaded();
        _assets.Close();
    }

    internal override void ReleaseAsset() => Close(thorough: false);

    internal EngineObject? Finish(AssetEntry entry, Type type) => IsDestroyed ? null : _assets.Finish(entry, type);

    private EngineObject[] FinishAll(IEnumerable<AssetEntry> entries, Type type) =>
        IsDestroyed ? [] : [.. entries.Select(entry => _assets.Finish(entry, type)).OfType<EngineObject>()];

    private AssetOperation Start(AssetEntry[] entries, Type type)
    {
        var operation = new AssetOperation();
        if (IsDestroyed || entries.Length == 0)
        {
            operation.Finish([]);
            return operation;
        }

        _store.InBackground(() => _assets.Prepare(entries, operation), () => _store.Loads.Add(this, entries, type, operation));
        return operation;
    }
}

public sealed class AssetOperation : Operation
{
    public EngineObject? Asset => Assets.Length > 0 ? Assets[0] : null;

    public EngineObject[] Assets { get; private set; } = [];

    internal void Finish(EngineObject[] assets)
    {
        Assets = assets;
        Progress = 1;
        IsDone = true;
    }
}

public sealed class ArchiveOperation : Operation
{
    /// <summary>Null when the file is missing or damaged.</summary>
    public Archive? Archive { get; private set; }

    internal void Finish(Archive? archive)
    {
        Archive = archive;
        Progress = 1;
        IsDone = true;
    }
}
