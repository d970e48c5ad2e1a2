using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Resources;

/// <summary>
/// Remembers which archives one owner uses, so that a single call releases them all. Each load asks the owner whether it keeps
/// the result; what it refuses is given back at once.
/// </summary>
/// <remarks>Take one with <see cref="Get"/>, return it with <see cref="Put"/>. What arrives after that is refused.</remarks>
public sealed class ResHelper
{
    private readonly Dictionary<string, int> _uses = [];

    /// <summary>Counts the owners, so that a late result can't reach the next one.</summary>
    private int _lease;

    private bool _isLeased;

    private static TSObjectPool<ResHelper> Pool => Runtime.Current.Get(static () => new TSObjectPool<ResHelper>(autoAlloc: true));

    private static ResourceManager? Manager => AppFacade.Instance.GetManager<ResourceManager>(ManagerName.Resource);

    public static ResHelper Get()
    {
        ResHelper helper = Pool.Get()!;
        helper._isLeased = true;
        return helper;
    }

    public static void Put(ResHelper? helper)
    {
        if (helper is not { _isLeased: true })
            return;
        helper._isLeased = false;
        helper._lease++;
        helper.ClearCache();
        Pool.Put(helper);
    }

    public void AsyncLoadPrefab(string archive, string? name, Actions.BoolAction<EngineObject?[]>? keep,
        Action<string, string?>? fail = null) =>
        Manager?.LoadPrefab(archive, name, Offer(archive, keep, () => fail?.Invoke(archive, name)));

    public void AsyncLoadPrefabs(string archive, string[] names, Actions.BoolAction<EngineObject?[]>? keep,
        Action<string, string[]>? fail = null) =>
        Manager?.LoadPrefab(archive, names, Offer(archive, keep, () => fail?.Invoke(archive, names)));

    public void AsyncLoadAnima(string archive, string? name, Actions.BoolAction<EngineObject?[]>? keep,
        Action<string, string?>? fail = null) =>
        Manager?.LoadAnima(archive, name, Offer(archive, keep, () => fail?.Invoke(archive, name)));

    public void AsyncLoadAnimas(string archive, string[] names, Actions.BoolAction<EngineObject?[]>? keep,
        Action<string, string[]>? fail = null) =>
        Manager?.LoadAnima(archive, names, Offer(archive, keep, () => fail?.Invoke(archive, names)));

    public void AsyncLoadResource<T>(string archive, string name, Actions.BoolAction<EngineObject?[]>? keep,
        Action<string, string>? fail = null)
        where T : EngineObject =>
        Manager?.LoadObject<T>(archive, name, Offer(archive, keep, () => fail?.Invoke(archive, name)));

    /// <summary>An atlas as a map by name. What isn't a sprite, such as the texture itself, is null there.</summary>
    public void AsyncLoadSprites(
        string archive, string atlas, Actions.BoolAction<Dictionary<string, Sprite?>>? keep, Action<string, string>? fail = null)
    {
        Action<Dictionary<string, Sprite?>?> offer = Offer(archive, keep, () => fail?.Invoke(archive, atlas), isThorough: false);
        Manager?.LoadAtlasPrefab(archive, atlas, objects => offer(objects == null ? null : ByName(objects)));
    }

    /// <summary>The owner always gets an answer, in a later frame: null when the sound is unknown or can't be loaded.</summary>
    public void AsyncLoadAudio(string path, bool isWav, Actions.BoolAction<AudioClip?>? keep)
    {
        Action<AudioClip?> offer = Offer<AudioClip>(path, keep, () => keep?.Invoke(null));
        if (Manager is { } manager && manager.Knows(path))
            manager.LoadAudio(path, isWav, offer);
        else
            Runtime.Current.Post(() => offer(null));
    }

    /// <summary>The owner gets null when the archive can't be loaded.</summary>
    public void AsyncLoadTexture(string archive, string name, Actions.BoolAction<Texture?>? keep)
    {
        Action<EngineObject?[]?> offer =
            Offer<EngineObject?[]>(archive, objects => keep?.Invoke(objects[0] as Texture) ?? false, () => keep?.Invoke(null));
        Manager?.LoadTexture(archive, name, offer);
    }

    /// <summary>
    /// One asset of an archive. The owner always gets an answer, in a later frame: null when the archive is unknown, can't be loaded
    /// or lacks the asset.
    /// </summary>
    public void Load<T>(string archive, string name, Actions.BoolAction<T?> keep) where T : EngineObject
    {
        Action<EngineObject?[]?> offer = Offer<EngineObject?[]>(archive, found => keep(found[0] as T) && found[0] is T, () => keep(null));
        if (Manager is { } manager && manager.Knows(archive))
            manager.LoadObject<T>(archive, name, offer);
        else
            Runtime.Current.Post(() => offer(null));
    }

    /// <summary>
    /// All the clips of an archive. The owner always gets an answer, in a later frame: none when the archive can't be loaded.
    /// </summary>
    public void LoadClips(string archive, Actions.BoolAction<AnimationClip[]> keep)
    {
        Action<EngineObject?[]?> offer = Offer<EngineObject?[]>(archive, found => keep([.. found.OfType<AnimationClip>()]), () => keep([]));
        if (Manager is { } manager && manager.Knows(archive))
            manager.LoadAnima(archive, (string?)null, offer);
        else
            Runtime.Current.Post(() => offer(null));
    }

    /// <summary>
    /// A loose image. The owner always gets an answer, in a later frame: null when the file is unknown or can't be loaded.
    /// </summary>
    public void LoadIcon(string path, Actions.BoolAction<Texture?> keep)
    {
        Action<Texture?> offer = Offer<Texture>(path, keep, () => keep(null));
        if (Manager is { } manager && manager.Knows(path))
            manager.LoadIcon(path, offer);
        else
            Runtime.Current.Post(() => offer(null));
    }

    /// <summary>Gives one use of the archive back.</summary>
    public void UnloadPrefab(string archive, bool isThorough)
    {
        if (!_uses.TryGetValue(archive, out int count))
            return;
        if (count == 1)
            _uses.Remove(archive);
        else
            _uses[archive] = count - 1;
        Manager?.UnloadAssetBundle(archive, isThorough);
    }

    /// <summary>Gives one use of the archive back and forgets all its other uses: they stay loaded for good.</summary>
    public void UnloadAssetBundle(string archive, bool isThorough)
    {
        _uses.Remove(archive);
        Manager?.UnloadAssetBundle(archive, isThorough);
    }

    /// <summary>Gives everything back.</summary>
    public void ClearCache()
    {
        foreach ((string name, int count) in _uses)
            Manager?.UnloadAssetBundleByRefCount(name, true, count);
        _uses.Clear();
    }

    /// <summary>What a load calls with its result: it asks the present owner, then counts or gives back.</summary>
    private Action<T?> Offer<T>(string name, Actions.BoolAction<T>? keep, Action fail, bool isThorough = true) where T : class
    {
        int lease = _lease;
        return loaded =>
        {
            bool isOwned = lease == _lease;
            if (loaded == null)
            {
                // A load that failed counts as a user all the same.
                Manager?.UnloadAssetBundle(name, isThorough);
                if (isOwned)
                    fail();
            }
            // The owner may end while it is asked.
            else if (isOwned && keep != null && keep(loaded) && lease == _lease)
            {
                _uses[name] = _uses.GetValueOrDefault(name) + 1;
            }
            else
            {
                Manager?.UnloadAssetBundle(name, isThorough);
            }
        };
    }

    private static Dictionary<string, Sprite?> ByName(List<EngineObject> objects)
    {
        var sprites = new Dictionary<string, Sprite?>();
        foreach (EngineObject o in objects)
            sprites[o.Name] = o as Sprite;
        return sprites;
    }
}
