/*
 * Loads objects, atlases and loose files for C# callers and scripts. The public overloads only
 * choose a type and wrap the names and the callback; the work is in LoadAssets, LoadAtlases and
 * LoadFile. Each of these turns the name into its edition name, checks that it is listed, and
 * starts a routine that waits for the loader and then calls back. A name that isn't listed, or one
 * for which the loader gives no operation, ends without a callback. Script functions go through
 * the CallWith wrappers, which dispose of them after one call. Atlas loads also share two counters
 * that move the loading screen.
 */
using System.Collections;
using System.Text;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

/// <summary>Loading objects out of archives, and loose files. The callbacks get null when the archive or file failed.</summary>
public partial class ResourceManager
{
    /// <summary>
    /// Parsed once, when the class is initialised, so a later change of the text has no effect
    /// here. Its argument is the percentage from ShowAtlasProgress.
    /// </summary>
    private static readonly CompositeFormat s_progressText = CompositeFormat.Parse(Language.TipsStartGame);

    // One name, or several in order. A name that the archive lacks gives null in its place; no names at all give every object.

    [NotForScripts]
    public void LoadPrefab(string archive, string? name, Action<EngineObject?[]?>? callback) =>
        LoadAssets(archive, name == null ? null : [name], typeof(SceneObject), callback);

    [NotForScripts]
    public void LoadPrefab(string archive, string[]? names, Action<EngineObject?[]?>? callback) =>
        LoadAssets(archive, names, typeof(SceneObject), callback);

    /// <summary>
    /// Gives the callback a template of an archive, or nil if there is none. SceneObject.Copy puts it into the scene. Give the
    /// archive back with <see cref="UnloadAssetBundle"/>.
    /// </summary>
    public void LoadPrefab(string archive, string name, LuaFunction? callback) => LoadPrefab(archive, [name], callback);

    /// <summary>The same for several templates, which the callback gets as one argument each, in the order of their names.</summary>
    public void LoadPrefab(string archive, string[] names, LuaFunction? callback) =>
        LoadAssets(archive, names, typeof(SceneObject), CallWithEach(callback));

    /// <summary>
    /// A null name is passed on as null, not as a list with one null, and so gives every clip of
    /// the archive.
    /// </summary>
    public void LoadAnima(string archive, string? name, Action<EngineObject?[]?>? callback) =>
        LoadAssets(archive, name == null ? null : [name], typeof(AnimationClip), callback);

    public void LoadAnima(string archive, string[]? names, Action<EngineObject?[]?>? callback) =>
        LoadAssets(archive, names, typeof(AnimationClip), callback);

    [NotForScripts]
    public void LoadTexture(string archive, string name, Action<EngineObject?[]?>? callback) => LoadTexture(archive, [name], callback);

    [NotForScripts]
    public void LoadTexture(string archive, string[]? names, Action<EngineObject?[]?>? callback) =>
        LoadAssets(archive, names, typeof(Texture), callback);

    public void LoadTexture(string archive, string name, LuaFunction? callback) => LoadTexture(archive, [name], callback);

    public void LoadTexture(string archive, string[] names, LuaFunction? callback) =>
        LoadAssets(archive, names, typeof(Texture), CallWithEach(callback));

    public void LoadObject(string archive, string name, Action<EngineObject?[]?>? callback) => LoadObjects(archive, [name], callback);

    /// <summary>
    /// EngineObject is the base type, so the type narrows nothing here; use the generic form to ask
    /// for one kind.
    /// </summary>
    public void LoadObjects(string archive, string[]? names, Action<EngineObject?[]?>? callback) =>
        LoadObjects<EngineObject>(archive, names, callback);

    [NotForScripts]
    public void LoadObject<T>(string archive, string name, Action<EngineObject?[]?>? callback) where T : EngineObject =>
        LoadObjects<T>(archive, [name], callback);

    [NotForScripts]
    public void LoadObjects<T>(string archive, string[]? names, Action<EngineObject?[]?>? callback) where T : EngineObject =>
        LoadAssets(archive, names, typeof(T), callback);

    // An atlas gives everything that lies under its name: the texture and its sprites. Scripts get a table by name.

    [NotForScripts]
    public void LoadAtlasPrefab(string archive, string name, Action<List<EngineObject>?>? callback) =>
        LoadAtlases(archive, [name], callback);

    /// <summary>
    /// The objects of all names arrive in one flat list, in the order of the names, with nothing to
    /// mark where one atlas ends.
    /// </summary>
    [NotForScripts]
    public void LoadAtlasPrefab(string archive, string[] names, Action<List<EngineObject>?>? callback) =>
        LoadAtlases(archive, names, callback);

    public void LoadAtlasPrefab(string archive, string name, LuaFunction? callback) => LoadAtlasPrefab(archive, [name], callback);

    public void LoadAtlasPrefab(string archive, string[] names, LuaFunction? callback) =>
        LoadAtlases(archive, names, CallWithTable(callback));

    // The same within the call, if the archive is on this machine and nobody is loading it; else it arrives later.

    [NotForScripts]
    public void LoadAtlasPrefabSync(string archive, string name, Action<List<EngineObject>?>? callback) =>
        LoadAtlases(archive, [name], callback, atOnce: true);

    [NotForScripts]
    public void LoadAtlasPrefabSync(string archive, string[] names, Action<List<EngineObject>?>? callback) =>
        LoadAtlases(archive, names, callback, atOnce: true);

    public void LoadAtlasPrefabSync(string archive, string name, LuaFunction? callback) => LoadAtlasPrefabSync(archive, [name], callback);

    public void LoadAtlasPrefabSync(string archive, string[] names, LuaFunction? callback) =>
        LoadAtlases(archive, names, CallWithTable(callback), atOnce: true);

    /// <summary>
    /// The cast gives null for content that isn't a texture, so the callback sees that just like a
    /// failed load. The script version passes the content on uncast.
    /// </summary>
    [NotForScripts]
    public void LoadIcon(string path, Action<Texture?>? callback) =>
        LoadFile(path, ResourceType.Texture, file => callback?.Invoke(file as Texture));

    public void LoadIcon(string path, LuaFunction? callback) => LoadFile(path, ResourceType.Texture, CallWith(callback));

    [NotForScripts]
    public void LoadAudio(string path, bool isWav, Action<AudioClip?>? callback) =>
        LoadFile(path, SoundType(isWav), file => callback?.Invoke(file as AudioClip));

    public void LoadAudio(string path, bool isWav, LuaFunction? callback) => LoadFile(path, SoundType(isWav), CallWith(callback));

    /// <summary>
    /// The caller's flag decides, not the path's extension: whatever isn't declared WAV is read as
    /// OGG.
    /// </summary>
    private static ResourceType SoundType(bool isWav) => isWav ? ResourceType.AudioClipWAV : ResourceType.AudioClipOGG;

    /// <summary>
    /// Null names ask for every object of the type; an empty array asks for none and calls back
    /// with an empty array.
    /// </summary>
    private void LoadAssets(string archive, string[]? names, Type type, Action<EngineObject?[]?>? callback)
    {
        // Replaced before the check, because the routine captures this variable and must load the
        // same name that was checked.
        archive = EditionName(archive);
        if (IsListed(archive))
            StartRoutine(Load());

        IEnumerator Load()
        {
            if (ResourceLoaderManager.LoadBundleAsync(archive) is not { } load)
                yield break;
            // Counted adds this load to the ones MoveWithinLevel waits for, if it begins while
            // that method is recording.
            yield return Counted(load);
            try
            {
                if (load.LoadedAssetBundle?.Archive is not { } opened)
                {
                    callback?.Invoke(null);
                    yield break;
                }
                var objects = new List<EngineObject?>();
                if (names == null)
                {
                    AssetOperation all = opened.LoadAllAsync(type);
                    yield return all;
                    objects.AddRange(all.Assets);
                }
                // All at once: one after the other, each would cost a frame. Scripts may hand over a nil among the names.
                foreach (AssetOperation one in Array.ConvertAll(names ?? [], name => opened.LoadAsync(name ?? "", type)))
                {
                    // They were started together, so a later one may be done before its turn.
                    // Results are still collected in the order of the names, not of their arrival.
                    if (!one.IsDone)
                        yield return one;
                    objects.Add(one.Asset);
                }
                callback?.Invoke([.. objects]);
            }
            finally
            {
                // Runs after the callback, and also when the archive failed or the callback threw,
                // so the operation is given back on each of these ways out.
                ResourceLoaderManager.ReleaseLoadBundleAsyncOperation(load);
            }
        }
    }

    private void LoadAtlases(string archive, string[] names, Action<List<EngineObject>?>? callback, bool atOnce = false)
    {
        archive = EditionName(archive);
        if (!IsListed(archive))
            return;
        // On this path the callback runs before the method returns, and the atlas counters stay
        // untouched. Without a bundle at once, the routine below does the work.
        if (atOnce && ResourceLoaderManager.LoadBundleSync(archive) is { Archive: var present })
            callback?.Invoke([.. names.SelectMany(name => present.LoadWithParts(name, typeof(EngineObject)))]);
        else
            StartRoutine(Load());

        IEnumerator Load()
        {
            if (ResourceLoaderManager.LoadBundleAsync(archive) is not { } load)
                yield break;
            // Raised before the wait, so that atlases loading side by side share the bar and the
            // percentage.
            _startedAtlases++;
            yield return Counted(load);
            // Comes before the check of the result, so a failed archive counts as finished too and
            // the percentage can still reach 100.
            ShowAtlasProgress();
            try
            {
                if (load.LoadedAssetBundle?.Archive is not { } opened)
                {
                    callback?.Invoke(null);
                    yield break;
                }
                var objects = new List<EngineObject>();
                foreach (string name in names)
                {
                    // Unlike in LoadAssets, each name is waited for before the next one starts.
                    AssetOperation parts = opened.LoadWithPartsAsync(name, typeof(EngineObject));
                    yield return parts;
                    objects.AddRange(parts.Assets);
                }
                callback?.Invoke(objects);
            }
            finally
            {
                ResourceLoaderManager.ReleaseLoadBundleAsyncOperation(load);
            }
        }
    }

    private void LoadFile(string path, ResourceType type, Action<object?> callback)
    {
        path = EditionName(path);
        if (IsListed(path))
            StartRoutine(Load());

        IEnumerator Load()
        {
            if (ResourceLoaderManager.LoadFileAsync(path, type) is not { } load)
                yield break;
            yield return load;
            callback(load.GetObject);
        }
    }

    private void ShowAtlasProgress()
    {
        _finishedAtlases++;
        if (_loadingScreen == null)
            return;
        // The bar moves on from where it stands by one atlas's share: with 4 started, a quarter of
        // AtlasShareOfBar.
        float progress = _loadingScreen.GetCurrentProgress() + (AtlasShareOfBar / _startedAtlases);
        _loadingScreen.SetProgress(progress);
        // Whole-number division rounds down: 1 of 3 gives 33, 3 of 4 gives 75. The percentage
        // falls when more atlases start meanwhile.
        int percent = Math.Min(100, _finishedAtlases * 100 / _startedAtlases);
        _loadingScreen.SetProcessStepText(progress, string.Format(null, s_progressText, percent));
    }

    /// <summary>
    /// The array itself becomes the argument list, so each object is an argument of its own. The
    /// function is disposed of afterwards, so every load needs its own.
    /// </summary>
    private static Action<EngineObject?[]?> CallWithEach(LuaFunction? callback) => objects =>
    {
        callback?.call(objects);
        callback?.Dispose();
    };

    private static Action<object?> CallWith(LuaFunction? callback) => content =>
    {
        // Wrapped in an array so that null content still counts as one argument.
        callback?.call([content]);
        callback?.Dispose();
    };

    private static Action<List<EngineObject>?> CallWithTable(LuaFunction? callback) => objects =>
    {
        if (callback is null)
            return;
        if (objects == null)
        {
            // A failed archive calls the function without arguments, whereas an archive without
            // matching objects gives an empty table.
            callback.call();
        }
        else
        {
            using var byName = new LuaTable(SarvilState.get(callback.L)!);
            // Objects are keyed by their own names, not by the requested ones; of two with the
            // same name, the later one stays.
            foreach (EngineObject o in objects)
                byName.set(o.Name, o, wholekey: true, rawset: true);
            callback.call(byName);
        }
        callback.Dispose();
    };
}
