using System.Collections;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

/// <summary>Changing the level.</summary>
public partial class ResourceManager
{
    private const string EmptyScene = "EmptyScene";

    /// <summary>The archive of the present level, which stays loaded with it.</summary>
    private string? _sceneArchive;

    /// <summary>Rises with every change of level. Of two that overlap, the newer one counts.</summary>
    private int _sceneChange;

    /// <summary>
    /// Loads a whole level out of the archive "Scene/NAME.tevra" in place of the present one. Scripts learn the progress from
    /// 0 to 1, and at the end whether it worked.
    /// </summary>
    public void LoadOriginalScene(string sceneName, LuaFunction? done, LuaFunction? progress) =>
        LoadOriginalScene(sceneName, succeeded =>
        {
            CallWith(done)(succeeded);
            progress?.Dispose();
        }, value => progress?.call(value));

    [NotForScripts]
    public void LoadOriginalScene(string sceneName, Action<bool>? done, Action<float>? progress = null)
    {
        string archive = EditionName($"Scene/{sceneName}.tevra");
        int change = ++_sceneChange;
        ReleaseSceneArchive();
        if (IsListed(archive))
            StartRoutine(Load());
        else
            done?.Invoke(false);

        IEnumerator Load()
        {
            var notify = new DownloadNotify();
            LoadLevelOperation load = ResourceLoaderManager.LoadLevelAsync(archive, sceneName, isAdditive: false, notify)!;
            while (!load.IsDone() && change == _sceneChange)
            {
                progress?.Invoke(notify.BytesReceived < notify.TotalBytes
                    ? notify.BytesReceived * 0.5f / notify.TotalBytes
                    : 0.5f + (0.5f * load.GetProgress));
                yield return null;
            }
            bool succeeded = load.Succeeded && change == _sceneChange;
            load.OnRelease();
            if (succeeded)
                _sceneArchive = archive;
            else
                ResourceLoaderManager.UnloadResource(archive, isThorough: false, 1);
            done?.Invoke(succeeded);
        }
    }

    /// <summary>Loads a level that is built into the program. The callback gets the number 1.</summary>
    public void AppLoadScene(string sceneName, LuaFunction? done) => StartRoutine(AppAsyncLoadScene(sceneName, done));

    /// <summary>The same as a routine that the caller starts.</summary>
    public IEnumerator AppAsyncLoadScene(string sceneName, LuaFunction? done)
    {
        _sceneChange++;
        yield return Runtime.Current.Scenes.Load(sceneName);
        CallWith(done)(1);
    }

    /// <summary>Leaves the level for an empty one, within the call.</summary>
    public void UnloadCurScene()
    {
        _sceneChange++;
        Runtime.Current.Scenes.LoadNow(EmptyScene);
        ReleaseSceneArchive();
    }

    private void ReleaseSceneArchive()
    {
        if (_sceneArchive != null)
            ResourceLoaderManager.UnloadResource(_sceneArchive, isThorough: false, 1);
        _sceneArchive = null;
    }
}
