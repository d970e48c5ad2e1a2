using System.Collections;
using System.Runtime.CompilerServices;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

// Entering a scene of the world: its ground, its level and the tiles around the player.
public partial class ResourceManager
{
    /// <summary>A jump within one level that has to load keeps its loading screen this long, so that it doesn't flash.</summary>
    private const float SameSceneMinWaitSeconds = 1;

    /// <summary>So long after its start it waits at most for archives that it doesn't need in order to go on.</summary>
    private const float WaitBlockSeconds = 2;

    private const float LevelShareOfBar = 0.8f;
    private const float BarWithTiles = 0.9f;

    /// <summary>The ground that the last level has filled, if it could. A new link starts with another one, which is empty.</summary>
    private MateScene? _filledGround;

    /// <summary>While set, it counts the archive loads that start, until each has ended.</summary>
    private StrongBox<int>? _recordedLoads;

    /// <summary>
    /// Enters a scene at a point; call it between <c>OnSwitchScene</c> and <c>OnSceneReady</c>. "progress" gets shares from 0 to 1.
    /// "done" is always called, with whether it worked and whether the level was already there.
    /// </summary>
    public void LoadScene(
        string archive, uint configId, string sceneName, string gridName, float x, float y, LuaFunction? done, LuaFunction? progress)
    {
        ArgumentNullException.ThrowIfNull(archive);
        ArgumentNullException.ThrowIfNull(sceneName);
        var request = new SceneRequest(archive, configId, sceneName, gridName, x, y);
        LoadScene(request, (succeeded, wasLoaded) => Finish(done, progress, succeeded, wasLoaded), share => progress?.call(share));
    }

    [NotForScripts]
    public void LoadScene(SceneRequest request, Action<bool, bool>? done, Action<float>? progress = null)
    {
        // The scripts may have left the level, or begun to, without telling the logic manager.
        bool isLoaded = LogicManager.sceneAssetBundle != null && CustomSceneManager.sceneName == request.SceneName
            && LogicManager.sceneId != 0 && LogicManager.MateScene == _filledGround
            && DataManager.sceneDataProvider.GetSceneInfo(LogicManager.sceneId)?.sSceneFileName == request.SceneName;
        int change = BeginSceneChange(request.SceneName);
        done ??= static (_, _) => { };
        progress ??= static _ => { };
        StartRoutine(isLoaded ? MoveWithinLevel(change, request, done, progress) : EnterLevel(change, request, done, progress));
    }

    /// <summary>
    /// Whether memory is cleared behind the loading screen. A global key for each kind of device says so; without it, yes.
    /// </summary>
    public bool NeedFreeMemoryWhenSwitchScene()
    {
        string? key = Runtime.Current.Device.Platform switch
        {
            DevicePlatform.Linux or DevicePlatform.Windows or DevicePlatform.Mac => "bGCSSPCPlayer",
            DevicePlatform.Ios => "bGCSSiPhone",
            DevicePlatform.Android => "bGCSSAndroid",
            _ => null,
        };
        return key != null && (DataManager.globalDataProvider.GetGlobalInfo(key)?.BooleanValue ?? true);
    }

    private IEnumerator EnterLevel(int change, SceneRequest request, Action<bool, bool> done, Action<float> progress)
    {
        LoadGround(request);
        ReleaseSceneArchive();
        string level = CustomSceneManager.LevelName(request.SceneName);
        yield return ReplaceLevel(
            change, EditionName(request.Archive), level, new DownloadNotify(), share => progress(LevelShareOfBar * share));
        if (change == _sceneChange)
            yield return FillLevel(change, request, progress);
        if (change == _sceneChange)
            LogicManager.ForgetGoneUiScenes();
        done(HasLevelOf(change), false);
    }

    private IEnumerator FillLevel(int change, SceneRequest request, Action<float> progress)
    {
        AnnounceGround(request);
        CustomSceneManager.SetPosition(request.X, request.Y);
        while (HasLevelOf(change) && !AreTilesReady(request))
            yield return null;
        if (change != _sceneChange)
            yield break;
        progress(BarWithTiles);
        yield return null;
        ShaderManager.WarmThread();
        if (!NeedFreeMemoryWhenSwitchScene())
            yield break;
        Util.ClearMemory();
        yield return null;
    }

    private IEnumerator MoveWithinLevel(int change, SceneRequest request, Action<bool, bool> done, Action<float> progress)
    {
        Clock clock = Runtime.Current.Clock;
        double start = clock.Time;
        StrongBox<int> loads = _recordedLoads = new StrongBox<int>();
        CustomSceneManager.SetPosition(request.X, request.Y);
        _recordedLoads = null;
        LogicManager.MateScene.SetAreaAloneMaskFlag(0);
        // At once, because the scripts may close areas while the tiles come.
        if (request.ConfigId != LogicManager.sceneConfigId)
            InstallAreaMasks(request);

        float shortestWait = AreTilesReady(request) ? 0 : SameSceneMinWaitSeconds;
        while (change == _sceneChange && IsWaiting((float)(clock.Time - start)))
        {
            progress(BarWithTiles * Math.Min(1, (float)(clock.Time - start) / SameSceneMinWaitSeconds));
            yield return null;
        }
        yield return null;
        if (change != _sceneChange)
        {
            done(false, false);
            yield break;
        }
        progress(1);
        done(true, true);
        LogicManager.OnSameSceneChange();

        bool IsWaiting(float seconds) =>
            !AreTilesReady(request) || seconds < shortestWait || (loads.Value > 0 && seconds < WaitBlockSeconds);
    }

    /// <summary>The player may draw the window elsewhere meanwhile, and then its tiles would never come.</summary>
    private bool AreTilesReady(SceneRequest request)
    {
        if (!PlotManager.IsPlaying())
            CustomSceneManager.SetPosition(request.X, request.Y);
        return CustomSceneManager.CheckNodesReady(request.X, request.Y);
    }

    private void LoadGround(SceneRequest request)
    {
        _filledGround = LogicManager.MateScene;
        _filledGround.LoadMateInfo(request.GroundFile("block"));
        NavMesh.LoadNav(request.GroundFile("pav"));
        // Also for the same scene as before: after a reconnect the grid is a new one.
        InstallAreaMasks(request);
    }

    private void InstallAreaMasks(SceneRequest request)
    {
        LogicManager.MateScene.SetAreaAloneData(DataManager.GetConfigByte(request.MaskFile));
        SceneAreaAloneBlock.UnloadBlocks();
        LogicManager.sceneConfigId = request.ConfigId;
    }

    /// <summary>The listeners place the camera rig and the player. One that fails must not keep the loading screen up.</summary>
    private void AnnounceGround(SceneRequest request)
    {
        try
        {
            EventMgr.FireEvent(EventName.OnMateReady, null, new SceneEventArgs(0, (int)request.ConfigId, (int)request.X, (int)request.Y));
        }
        catch (Exception e)
        {
            Log.Exception(e, EventName.OnMateReady);
        }
    }

    /// <summary>Waits for an archive, as one of the recorded loads if they are being recorded now.</summary>
    private IEnumerator Counted(IEnumerator load)
    {
        StrongBox<int>? recorded = _recordedLoads;
        recorded?.Value += 1;
        yield return load;
        recorded?.Value -= 1;
    }
}
