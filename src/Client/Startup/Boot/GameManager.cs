using System.Collections;
using Corelay.DLL;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

/// <summary>
/// Takes the client from its first frame to the scripts' "Main": version, downloads, tables, preloads. Afterwards it keeps the assets
/// that everybody shares.
/// </summary>
[CustomLuaClass]
public partial class GameManager : Manager
{
    private const int TaskWorkers = 5;

    /// <summary>After a script error, the scripts have so long to end the loading screen all the same.</summary>
    private const float SecondsToRecover = 5;

    private readonly ViewLoader _viewLoader = new();
    private ResHelper? _resHelper;

    // The start of the client and the load of the scripts run side by side. Whoever ends second starts the game.
    private bool _mainFinish;
    private bool _threadFinish;
    private MsgBox? _failureBox;

    /// <summary>Asked in every frame until it answers true.</summary>
    internal LuaFunction? luaPreLoadFunc { get; set; }

    protected override void OnCreated() => _resHelper = ResHelper.Get();

    protected override void OnFirstFrame()
    {
        SceneObject.KeepAcrossLevels();
        _viewLoader.Init();
        AppFacade.Instance.GetManager<TaskMgr>(ManagerName.Task)!.Setup(TaskWorkers);
        StartRoutine(Watched(InitializeAssetBundleManager()));
        LuaDebugger.Create();
    }

    protected override void OnFrame()
    {
        _viewLoader.Update();
        Runtime.Current.FavoursLoading = _viewLoader.IsShown;
        if (_viewLoader.UpdateChangeViewIndex())
            StartLoadViewLoaderBg($"loadingbg{_viewLoader.GetChangeViewIndex()}", _viewLoader.SetLoadViewBg);
        if (luaPreLoadFunc?.call() is true)
            EndScriptPreload();
    }

    protected override void OnDestroyed()
    {
        EndScriptPreload();
        LuaManager?.Close();

        // Its thread reads through the loader's store.
        CsvLoaderManager.StopLoadCsv();
        ResourceLoaderManager.Destory();
        if (_resHelper != null)
            ResHelper.Put(_resHelper);
        _resHelper = null;
        LuaDebugger.Destroy();
        Log.Info("~GameManager was destroyed");
    }

    /// <summary>The start of the client has done its part.</summary>
    public void OnMainFinish()
    {
        _mainFinish = true;
        StartGameWhenReady();
        LogCost(nameof(OnMainFinish), _bootStart);
    }

    /// <summary>The scripts are loaded.</summary>
    public void OnThreadFinish()
    {
        LogCost("OnThreadFinish1", _bootStart);
        _threadFinish = true;
        StartGameWhenReady();
        LogCost("OnThreadFinish2", _bootStart);
    }

    /// <summary>The shared assets are there: what needs them is set up.</summary>
    public void OnResourceInited()
    {
        Log.Info("Initialize OK!!!");
        QyvRichText.Init();
        QyvRichText.editorMode = false;
        QyvRichText.assetDelegate = AssetDelegate;
        SoundManager.InitPrefabs();
    }

    public void SetViewProgress(float progress) => _viewLoader.SetProgress(progress);

    /// <summary>Lets the loading screen go as soon as its bar is full. Without this call it stays for ever.</summary>
    public void SetViewLoaderAutoRemove() => _viewLoader.SetAutoRemove();

    /// <summary>Loads a texture from the package's read-only folder, for a loading screen.</summary>
    public void StartLoadViewLoaderBg(string loadBgPath, Action<Texture> func) => StartRoutine(LoadViewLoaderBg(loadBgPath, func));

    /// <summary>The main script can't be loaded or has no entry function, so there will be no game.</summary>
    [NotForScripts]
    public void OnScriptsFailed() => ShowFailure("the scripts can't be run.", Language.TipsScriptError);

    /// <summary>
    /// A script error may have broken the chain of callbacks that ends the loading screen, or it may be harmless. So a box comes
    /// only when the screen still stands a while later, and goes again if the scripts end the screen after all.
    /// </summary>
    private IEnumerator WatchScripts()
    {
        while (_viewLoader.IsShown && !Logger.HasErrors)
            yield return null;
        double deadline = Runtime.Current.Clock.RealTime + SecondsToRecover;
        while (_viewLoader.IsShown && Runtime.Current.Clock.RealTime < deadline)
            yield return null;
        if (!_viewLoader.IsShown || _failureBox != null)
            yield break;

        ShowFailure("the scripts have failed, and the loading screen still stands.", Language.TipsScriptError);
        while (_viewLoader.IsShown)
            yield return null;
        _failureBox!.Discard();
        _failureBox = null;
        StartOutcome.Current.Resume();
    }

    private void EndScriptPreload()
    {
        luaPreLoadFunc?.Dispose();
        luaPreLoadFunc = null;
    }

    /// <summary>
    /// Runs the start and everything it waits for. An error in any of it ends in a box, not in a screen that stands still.
    /// </summary>
    private IEnumerator Watched(IEnumerator start)
    {
        var stages = new Stack<IEnumerator>([start]);
        try
        {
            while (stages.TryPeek(out IEnumerator? stage))
            {
                if (!TryStep(stage, out bool goesOn))
                    yield break;
                if (!goesOn)
                    stages.Pop();
                else if (stage.Current is IEnumerator inner)
                    stages.Push(inner);
                else
                    yield return stage.Current;
            }
        }
        finally
        {
            foreach (IEnumerator stage in stages)
                (stage as IDisposable)?.Dispose();
        }
    }

    private bool TryStep(IEnumerator stage, out bool goesOn)
    {
        try
        {
            goesOn = stage.MoveNext();
            return true;
        }
        catch (Exception e)
        {
            Log.Exception(e, "The start of the game");
            ShowFailure("one of its steps has failed.", Language.TipsStartError);
            return goesOn = false;
        }
    }

    private void StartGameWhenReady()
    {
        if (!_mainFinish || !_threadFinish)
            return;
        ResourceLoaderManager.ErrorCallBack = null;
        LuaManager.OnMainStart();
        StartRoutine(WatchScripts());
    }

    /// <summary>The start can't go on: a box whose buttons both end the client. However much fails, there is one box.</summary>
    private void ShowFailure(string reason, string text, string? title = null)
    {
        if (_failureBox != null)
            return;
        _failureBox = new MsgBox();
        StartOutcome.Current.Stop($"{reason} Both buttons of the box end the game.");
        _failureBox.Setup(title ?? Language.TipsCanNotDownloadTitle, text, AppConst.sTextOK, AppConst.sTextQuit, Quit, Quit);
    }

    private static void Quit() => Runtime.Current.Quit();

    private static IEnumerator LoadViewLoaderBg(string name, Action<Texture> loaded)
    {
        using WebRequest request = WebRequest.GetTexture($"{AppConst.GetStreamingProtocol()}{AppConst.realStreamingPath}/{name}.jpg");
        yield return request;
        if (request.Result == WebResult.Success && request.Texture is { } texture)
            loaded(texture);
    }

    /// <summary>Tells the telemetry service how far this start has got.</summary>
    private static void Mark(RbiType mark, string value, RbiState state) => Main.main?.Rig(mark, value, state);

    private static void LogCost(string what, long since) => Log.Info($"-=--- cost time {what}, {Brisa.GetRealTime() - since}");
}
