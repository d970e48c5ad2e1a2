using System.Collections;
using Corelay.DLL;
using Corelay.Game.ResourceLoader;
using Engine;

// The second stage of the start: downloads, scripts, tables, preloads.
public partial class GameManager
{
    private const string DownloadTable = "configs/ResourcesDownLoad";
    private const int PreloadsAtOnce = 10;
    private const int BootFrameRate = 60;
    private const double MillisecondsForSteps = 12;

    /// <summary>What the tables and the preloads add to the bar when the downloads have emptied it.</summary>
    private const float StepAfterDownloads = 0.25f;
    private const float ProgressWithoutDownloads = 0.3f;

    private long _bootStart;
    private long _lastMark;
    private int _markCount;

    private IEnumerator LoadResources()
    {
        Mark(RbiType.eClient, "2", RbiState.eStep3);
        DataManager.InitStaticInfo();
        _bootStart = _lastMark = Brisa.GetRealTime();
        SetPackagePath();
        ResourceLoaderManager.ErrorCallBack = DownloadError;

        int preloadsBefore = Download.instance.maxPreLoadingCount;
        int frameRateBefore = Runtime.Current.Clock.TargetFrameRate;
        Download.instance.maxPreLoadingCount = PreloadsAtOnce;
        Runtime.Current.Clock.TargetFrameRate = BootFrameRate;

        var notify = new DownloadNotify();
        yield return LoadDownloadTable(notify);
        LoadMainDepsOperation files = QueueStartFiles(notify);
        yield return ShowDownloads(files, notify);
        ResourceLoaderManager.isPrintLoadError = false;
        LogMark();
        if (files.HasError())
        {
            Log.Error("Load base source error!");
            Log.Info(files.Error!);
            ShowFailure("the first files can't be downloaded.", Language.Fill(Language.TipsCanNotDownload, ""));
            yield break;
        }

        StartScripts();
        yield return InFewFrames(DataManager.Init(_viewLoader));
        LogMark();
        yield return ProcessPreLoad();
        LogMark();

        Download.instance.maxPreLoadingCount = preloadsBefore;
        Runtime.Current.Clock.TargetFrameRate = frameRateBefore;
        ResManager.StartLoad = true;
        ResManager.StartNotify(_viewLoader);
        _viewLoader.SetTipsReadyStartGame();
        yield return null;

        FinishBoot();
    }

    /// <summary>
    /// The start when every file is at hand: no notice, no server, no worker. It takes the place of the manager's first frame.
    /// </summary>
    internal IEnumerator BootInPlace()
    {
        LuaManager.InitInPlace();
        for (IEnumerator tables = DataManager.Init(_viewLoader); tables.MoveNext();)
        {
        }
        yield return ProcessPreLoad();
        FinishBoot();
    }

    private void FinishBoot()
    {
        HandOutGlobalValues();
        OnMainFinish();
        LogMark();
        OnResourceInited();
        LogMark();
        UIParticle.SetUICamera(SceneObject.Find("UICamera")?.GetComponent<Camera>());
        ActorMgr.Instance.Init();
        FadeComponent.PreInit();
    }

    private static void SetPackagePath()
    {
        string path = Runtime.Current.Folders.Application;
        Log.Info($"SteamingPath {path}");
        int result = Brisa.SetAPKPath(path);
        if (result != 1)
            Log.Error($"Corelay.DLL.Brisa.SetAPKPath errorcdoe={result}");
    }

    /// <summary>The table that names what a small package leaves out comes before everything else.</summary>
    private static IEnumerator LoadDownloadTable(DownloadNotify notify)
    {
        Log.Info("Start load data ResourcesDownLoad");
        ResourceLoaderManager.PreloadResource(DownloadTable, notify);
        // The byte count won't do: the last byte comes before the file is checked and in its place.
        while (ResourceLoaderManager.PreloadSetCount() > 0)
            yield return null;
    }

    private static LoadMainDepsOperation QueueStartFiles(DownloadNotify notify)
    {
        Log.Info("===========Start load data loadPreMinDownLoadPaths");
        List<string> paths = ReadPreMiniDownloads();
        Log.Info("===========Start LoadAllDeps=====");
        // Nothing moves until everything is queued: the sum has to be known first.
        ResourceLoaderManager.WatiForPlayerSure = true;
        LoadMainDepsOperation files = ResourceLoaderManager.LoadAllDeps(notify);
        Log.Info($"=======LoadAllDeps Size={notify.TotalBytes}");
        // The first call queues a file, the second one has it watched.
        for (int pass = 0; pass < 2; pass++)
        {
            foreach (string path in paths)
                ResourceLoaderManager.PreloadResourceMD5(path, null, notify);
        }
        Log.Info($"=======ResourceLoaderManager Allzie={notify.TotalBytes}");
        ResourceLoaderManager.WatiForPlayerSure = false;
        return files;
    }

    /// <summary>Hashed names of files that the game wants before it begins. The list may be missing.</summary>
    private static List<string> ReadPreMiniDownloads()
    {
        const string List = "configs/ResourcesDownLoad/PreMiniDownload.csv";
        if (Brisa.GetPkgFileData(List, true) == null || DataManager.GetCSVLoader(List, false) is not { } document)
            return [];
        return [.. document.Read<PathData>().Select(row => row.Path)];
    }

    private IEnumerator ShowDownloads(LoadMainDepsOperation files, DownloadNotify notify)
    {
        Log.Info("StartLoading ViewLoader=============1111");
        _viewLoader.StartLoading((Action?)null);
        if (notify.TotalBytes == 0)
        {
            _viewLoader.SetLoadingText(Language.Fill(Language.TipsDownloadConfig, 100));
            _viewLoader.SetProgress(ProgressWithoutDownloads);
            yield break;
        }

        _viewLoader.SetResourceText("");
        _viewLoader.PreProcessStep = StepAfterDownloads;
        (float divisor, string unit) = DownloadUnit(notify.TotalBytes);
        while (!files.IsDone() || ResourceLoaderManager.PreloadSetCount() > 0)
        {
            float received = notify.BytesReceived;
            float total = notify.TotalBytes;
            _viewLoader.SetProgress(received / total);
            _viewLoader.SetResourceText(
                Language.Fill(Language.TipsResourceText, $"{received / divisor:F2}", $"{total / divisor:F2}", unit));
            _viewLoader.SetLoadingText(Language.Fill(Language.TipsDownload, received * 100 / total));
            yield return null;
        }
        _viewLoader.SetProgress(0);
    }

    internal static (float Divisor, string Unit) DownloadUnit(long totalBytes) => totalBytes switch
    {
        > 1 << 20 => (1 << 20, "M"),
        > 1 << 10 => (1 << 10, "KB"),
        _ => (1, "B"),
    };

    /// <summary>From here on the scripts load beside the tables.</summary>
    private void StartScripts()
    {
        Log.Info("Start load data");
        Mark(RbiType.eClient, "2", RbiState.eStep4);
        _viewLoader.SetLoadingText(Language.TipsStartScript);
        _viewLoader.SetResourceText("");
        LuaManager.InitStart();
        Mark(RbiType.eClient, "2", RbiState.eStep5);
        Mark(RbiType.eLoad, RbiLogDefine.sLoadData, RbiState.eStart);
        ResManager.Reset();
    }

    /// <summary>
    /// Takes as many steps in each frame as fit into it: the loading screen moves, and short steps don't add up to a long wait.
    /// </summary>
    private static IEnumerator InFewFrames(IEnumerator steps)
    {
        var budget = new FrameBudget(MillisecondsForSteps);
        while (steps.MoveNext())
        {
            if (!budget.IsSpent)
                continue;
            yield return null;
            budget = new FrameBudget(MillisecondsForSteps);
        }
    }

    private void HandOutGlobalValues()
    {
        NetworkManager.MaxProcessTime = GlobalValues.Integer("nMaxProcessNet", NetworkManager.MaxProcessTime);
        NetworkManager.MaxActorCount = GlobalValues.Integer("nMaxActorCount", NetworkManager.MaxActorCount);
        NetworkManager.MaxPacketCount = GlobalValues.Integer("nMaxPacketCount", NetworkManager.MaxPacketCount);
        SoundManager.CommonLoadExpireTime = GlobalValues.Real("nLoadSoundExpireTime", SoundManager.CommonLoadExpireTime);
        ActorMgr.nMaxReadyModelTick = GlobalValues.Integer("nMaxReadyModelTick", ActorMgr.nMaxReadyModelTick);
        QualityManager.Init();
        EffectManager.Init();
        LocalPlayer.MaxAutoFighDist = GlobalValues.Integer("nAutoFightMaxDis", (int)LocalPlayer.MaxAutoFighDist);
        LogicManager.packetInvalidDistance = GlobalValues.Real("nPacketInvalidDistance", LogicManager.packetInvalidDistance);
    }

    /// <summary>The loader reports a file that failed. Until the game begins, every file is needed.</summary>
    private void DownloadError(string md5Name)
    {
        ResourceLoaderManager.ErrorCallBack = null;
        ShowFailure($"the file {md5Name} can't be downloaded.", Language.Fill(Language.TipsCanNotDownload, md5Name));
    }

    private void LogMark()
    {
        LogCost($"{_markCount++}", _lastMark);
        _lastMark = Brisa.GetRealTime();
    }

    private sealed class PathData
    {
        public string Path = "";
    }
}
