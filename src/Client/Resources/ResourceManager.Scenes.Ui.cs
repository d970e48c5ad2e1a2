using System.Collections;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

// UI scenes: small levels that are loaded beside the world for a screen, such as a stage for a figure.
public partial class ResourceManager
{
    private readonly List<(Level Level, string Archive)> _uiLevels = [];
    private readonly HashSet<int> _loadingUiScenes = [];

    /// <summary>
    /// Shows a UI scene and puts the world's light out. "done" gets its object "UISceneRoot", or nil without one, and whether it was
    /// loaded just now.
    /// </summary>
    public void LoadUIScene(int uiSceneId, string archive, string sceneName, LuaFunction? done, LuaFunction? progress)
    {
        ArgumentNullException.ThrowIfNull(archive);
        string level = CustomSceneManager.LevelName(sceneName);
        StartRoutine(ShowUiScene(
            uiSceneId, archive, level, (root, isNew) => Finish(done, progress, root, isNew), share => progress?.call(share)));
    }

    /// <summary>Hides a UI scene and brings the world's light back. Unless it is destroyed, it stays loaded for the next time.</summary>
    public void UnloadUIScene(int uiSceneId, string sceneName, bool destroy)
    {
        Scenes scenes = Runtime.Current.Scenes;
        LogicManager.GetUISceneInfo(uiSceneId)?.root?.SetActive(false);
        if (destroy)
        {
            string level = CustomSceneManager.LevelName(sceneName);
            if (_uiLevels.Exists(ui => ui.Level.Name == level))
                scenes.Unload(level);
            LogicManager.RemoveUISceneInfo(uiSceneId);
            ReleaseGoneUiLevels();
        }
        scenes.SetActive(scenes.Levels[0].Name);
        SceneWeatherUtil.SetSceneWeather(true);
        ShadowCamera.instance?.Resume();
    }

    private IEnumerator ShowUiScene(int id, string archive, string levelName, Action<SceneObject?, bool> done, Action<float> progress)
    {
        while (_loadingUiScenes.Contains(id))
            yield return null;
        if (LogicManager.GetUISceneInfo(id)?.root is { IsDestroyed: false } kept)
        {
            Runtime.Current.Scenes.SetActive(levelName);
            SceneWeatherUtil.SetSceneWeather(false);
            kept.SetActive(true);
            kept.GetComponentInChildren<SceneLightingParam>()?.SetupParams();
            done(kept, false);
            yield break;
        }

        double start = Runtime.Current.Clock.RealTime;
        _loadingUiScenes.Add(id);
        yield return AddUiLevel(archive, levelName, progress);
        _loadingUiScenes.Remove(id);
        if (_uiLevels.FindLast(ui => ui.Level.Name == levelName).Level is not { } level)
        {
            done(null, false);
            yield break;
        }
        Log.Info($"Finished loading scene {levelName} in {Runtime.Current.Clock.RealTime - start:0.000} seconds");
        Runtime.Current.Scenes.SetActive(levelName);
        SceneObject? root = level.Roots.Select(top => top.FindInTree("UISceneRoot")).FirstOrDefault(found => found != null);
        LogicManager.RemoveUISceneInfo(id);
        if (root != null)
            LogicManager.AddUISceneInfo(id, levelName, root);
        SceneWeatherUtil.SetSceneWeather(false);
        done(root, true);
    }

    private IEnumerator AddUiLevel(string archive, string levelName, Action<float> progress)
    {
        if (StartLevelLoad(archive, levelName, isAdditive: true, new DownloadNotify()) is not { } load)
            yield break;
        while (!load.IsDone())
        {
            progress(LevelShareOfBar * load.GetProgress);
            yield return null;
        }
        if (load.Succeeded && Runtime.Current.Scenes.Levels.LastOrDefault(level => level.Name == levelName) is { } added)
            _uiLevels.Add((added, archive));
        else
            ResourceLoaderManager.UnloadResource(archive, isThorough: false, 1);
        load.OnRelease();
        progress(BarWithTiles);
        yield return null;
    }

    /// <summary>A UI level also goes when the world's level is replaced.</summary>
    private void ReleaseGoneUiLevels()
    {
        foreach ((Level level, string archive) in _uiLevels.ToArray())
        {
            if (Runtime.Current.Scenes.Levels.Contains(level))
                continue;
            _uiLevels.Remove((level, archive));
            ResourceLoaderManager.UnloadResource(archive, isThorough: false, 1);
        }
    }
}
