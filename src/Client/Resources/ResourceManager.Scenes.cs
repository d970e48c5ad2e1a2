using System.Collections;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

// Replacing the level. Of two changes that overlap the newer one counts, and the older one tells its caller that it failed.
public partial class ResourceManager
{
    private const string EmptyScene = "EmptyScene";

    /// <summary>Rises with every change of level.</summary>
    private int _sceneChange;

    /// <summary>The level that is on its way, and the archive that is held for it.</summary>
    private (LoadLevelOperation Operation, string Archive)? _levelLoad;

    /// <summary>The engine's work on the last level, which goes on when nobody wants that level any more.</summary>
    private LevelOperation? _levelInTheMaking;

    /// <summary>
    /// Loads a whole level out of the archive "Scene/NAME.tevra" in place of the present one. Scripts learn the progress from
    /// 0 to 1, and at the end whether it worked.
    /// </summary>
    public void LoadOriginalScene(string sceneName, LuaFunction? done, LuaFunction? progress) =>
        LoadOriginalScene(sceneName, succeeded => Finish(done, progress, succeeded), value => progress?.call(value));

    [NotForScripts]
    public void LoadOriginalScene(string sceneName, Action<bool>? done, Action<float>? progress = null)
    {
        ArgumentNullException.ThrowIfNull(sceneName);
        int change = BeginSceneChange(tiledScene: null);
        ReleaseSceneArchive();
        StartRoutine(Load());

        IEnumerator Load()
        {
            var notify = new DownloadNotify();
            yield return ReplaceLevel(change, EditionName($"Scene/{sceneName}.tevra"), sceneName, notify, levelShare => progress?.Invoke(
                notify.BytesReceived < notify.TotalBytes ? notify.BytesReceived * 0.5f / notify.TotalBytes : 0.5f + (0.5f * levelShare)));
            done?.Invoke(HasLevelOf(change));
        }
    }

    /// <summary>Loads a level that is built into the program. The callback gets the number 1.</summary>
    public void AppLoadScene(string sceneName, LuaFunction? done) =>
        StartRoutine(AppAsyncLoadScene(sceneName ?? throw new ArgumentNullException(nameof(sceneName)), done));

    /// <summary>The same as a routine that the caller starts.</summary>
    public IEnumerator AppAsyncLoadScene(string sceneName, LuaFunction? done)
    {
        int change = BeginSceneChange(tiledScene: null);
        while (_levelInTheMaking is { IsDone: false })
            yield return null;
        if (change == _sceneChange)
            yield return _levelInTheMaking = Runtime.Current.Scenes.Load(sceneName);
        ReleaseGoneUiLevels();
        Finish(done, null, 1);
    }

    /// <summary>Leaves the level for an empty one, within the call.</summary>
    public void UnloadCurScene()
    {
        BeginSceneChange(tiledScene: null);
        SceneAreaAloneBlock.UnloadBlocks();
        LogicManager.sceneConfigId = 0;
        Runtime.Current.Scenes.LoadNow(EmptyScene);
        ReleaseGoneUiLevels();
        ReleaseSceneArchive();
    }

    /// <summary>Calls a script's "done" and lets go of both its functions.</summary>
    private static void Finish(LuaFunction? done, LuaFunction? progress, params object?[] results)
    {
        done?.call(results);
        done?.Dispose();
        progress?.Dispose();
    }

    /// <summary>Calls off the change that is under way, and answers the number of the new one.</summary>
    private int BeginSceneChange(string? tiledScene)
    {
        EndLevelLoad(keepsArchive: false);
        CustomSceneManager.SetSceneName(tiledScene);
        ActorMgr.DestroySceneTriggers();
        return ++_sceneChange;
    }

    /// <summary>Ends when the level stands, has failed or is not wanted any more. <see cref="HasLevelOf"/> then tells which.</summary>
    private IEnumerator ReplaceLevel(int change, string archive, string level, DownloadNotify notify, Action<float> progress)
    {
        // An abandoned level that opened after this one would replace it.
        while (_levelInTheMaking is { IsDone: false })
            yield return null;
        if (change != _sceneChange || StartLevelLoad(archive, level, isAdditive: false, notify) is not { } load)
            yield break;
        _levelLoad = (load, archive);
        while (change == _sceneChange && !load.IsDone())
        {
            progress(load.GetProgress);
            yield return null;
        }
        if (change == _sceneChange)
            EndLevelLoad(keepsArchive: load.Succeeded);
        ReleaseGoneUiLevels();
    }

    private static LoadLevelOperation? StartLevelLoad(string archive, string level, bool isAdditive, DownloadNotify notify) =>
        IsListed(archive) ? ResourceLoaderManager.LoadLevelAsync(archive, level, isAdditive, notify) : null;

    private bool HasLevelOf(int change) => change == _sceneChange && LogicManager.sceneAssetBundle != null;

    private void EndLevelLoad(bool keepsArchive)
    {
        if (_levelLoad is not var (operation, archive))
            return;
        (_levelLoad, _levelInTheMaking) = (null, operation.Level);
        operation.OnRelease();
        if (keepsArchive)
            LogicManager.sceneAssetBundle = archive;
        else
            ResourceLoaderManager.UnloadResource(archive, isThorough: false, 1);
    }

    /// <summary>The level's objects live on until another level replaces them.</summary>
    private void ReleaseSceneArchive()
    {
        if (LogicManager.sceneAssetBundle is { } archive)
            ResourceLoaderManager.UnloadResource(archive, isThorough: false, 1);
        LogicManager.sceneAssetBundle = null;
    }
}
