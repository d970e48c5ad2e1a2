using System.Collections;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

/// <summary>
/// Where host code and scripts get resources: objects out of archives, loose textures and sounds, levels. Every load
/// answers later, on the main thread, through a callback. A file that the server's catalogue doesn't know ends with a
/// log line and no callback; who counts arrivals asks <see cref="ResourceLoaderManager.IsInResource"/> first.
/// </summary>
/// <remarks>
/// Each load makes the caller one more user of the archive. The caller gives that back with <see cref="UnloadAssetBundle"/>,
/// or leaves the counting to a <see cref="ResHelper"/>.
/// </remarks>
[CustomLuaClass]
public partial class ResourceManager : Manager
{
    private const float AtlasShareOfBar = 0.2f;

    private ILoadingProgress? _loadingScreen;
    private int _startedAtlases;
    private int _finishedAtlases;

    /// <summary>While set, nothing is unloaded.</summary>
    public bool SimulateAssetBundle { get; set; }

    /// <summary>From now on, finished atlases move the bar of that loading screen.</summary>
    public void StartNotify(ILoadingProgress? loadingScreen)
    {
        _loadingScreen = loadingScreen;
        // Atlases that are still loading will finish on this screen.
        (_startedAtlases, _finishedAtlases) = (_startedAtlases - _finishedAtlases, 0);
    }

    /// <summary>Fills the loading screen's bar. <see cref="GameManager.SetViewLoaderAutoRemove"/> lets the screen go then.</summary>
    public void EndNotify()
    {
        _loadingScreen?.SetProgress(1);
        _loadingScreen = null;
    }

    /// <summary>One user less for the archive or file. Thorough: when it was the last, the loaded objects go too.</summary>
    public void UnloadAssetBundle(string name, bool isThorough) => UnloadAssetBundleByRefCount(name, isThorough, 1);

    public void UnloadAssetBundleByRefCount(string name, bool isThorough, int count)
    {
        if (!SimulateAssetBundle)
            ResourceLoaderManager.UnloadResource(EditionName(name), isThorough, count);
    }

    /// <summary>Gives back the memory of all objects that nothing refers to, after so many seconds of game time.</summary>
    public void UnloadUnusedRes(float delay)
    {
        StartRoutine(Unload());

        IEnumerator Unload()
        {
            yield return new WaitSeconds(delay);
            yield return Runtime.Current.Assets.UnloadUnused();
        }
    }

    /// <summary>Loads an object that is built into the program. Without such an object the callback is not called.</summary>
    public void LoadRes(string path, LuaFunction? callback)
    {
        if (callback is not null && Runtime.Current.Assets.BuiltIn<EngineObject>(path) is { } found)
            callback.call(found);
        callback?.Dispose();
    }

    /// <summary>Whether a load of this archive or file will be answered. False comes with a log line.</summary>
    [NotForScripts]
    public bool Knows(string name) => IsListed(EditionName(name));

    protected override void OnFrame() => Update();

    /// <summary>The name of the edition's own variant, if there is one, else the name itself.</summary>
    private static string EditionName(string name)
    {
        string edition = Util.GetSpeRes();
        if (edition.Length == 0)
            return name;
        // Loose textures and sounds have theirs within their own folder, archives and all else in the edition's.
        bool isLoose = name.StartsWith("icons/", StringComparison.Ordinal) || name.StartsWith("sound/", StringComparison.Ordinal);
        string[] variants = isLoose ? [$"{name[..6]}{edition}/{name[6..]}", $"{edition}/{name}"] : [$"{edition}/{name}"];
        return variants.FirstOrDefault(v => ResourceLoaderManager.IsInResource(ResourceLoaderManager.GetResMD5Name(v))) ?? name;
    }

    /// <summary>False, with a log line, for a file that the catalogue doesn't know.</summary>
    private static bool IsListed(string name)
    {
        string hashedName = ResourceLoaderManager.GetResMD5Name(name);
        bool isListed = ResourceLoaderManager.IsInResource(hashedName);
        if (!isListed)
            Log.Error($"Load {hashedName} ({name}) file not exist");
        return isListed;
    }
}
