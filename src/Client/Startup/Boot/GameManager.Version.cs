using System.Collections;
using Corelay.DLL;
using Corelay.Game;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

// The first stage of the start: which resources does this client have to load?
public partial class GameManager
{
    private const int RetriesBeforeAsking = 3;
    private const float SecondsBetweenTries = 2;
    private const float NoticeSeconds = 4;

    /// <summary>The service's answer to a client that must not start.</summary>
    private const string ClosedVersion = "111";

    private enum VersionAnswer
    {
        Found,
        NoAnswer,
        Malformed,
        Closed,
    }

    private VersionAnswer _versionAnswer;

    /// <summary>A server that stays silent for so long counts as away.</summary>
    internal static float SecondsToAnswer { get; set; } = 10;

    /// <summary>From the notice to the catalogue, and on to <see cref="LoadResources"/>.</summary>
    private IEnumerator InitializeAssetBundleManager()
    {
        Log.Info("InitializeAssetBundleManager");
        StartLoadViewLoaderBg("loadingbg", _viewLoader.SetLoadViewBg);
        SarvilSvr.Prepare();
        yield return ShowNotice();

        ResManager.SimulateAssetBundle = !Directory.Exists("Assets/NOEResources") && Directory.Exists("Assets/EResources");
        ResourceLoaderManager.SetDevelopmentAssetBundleServer();
        bool usingCrc = SystemDefine.usingCrc = ResourceLoaderManager.UsesStampedNames;
        yield return null;
        yield return null;

        Log.Info($"InitializeAssetBundleManager usingCrc {usingCrc}");
        if (usingCrc)
        {
            yield return FindVersion();
            if (_versionAnswer == VersionAnswer.Closed)
            {
                Log.Error("The version service has closed this version of the client (reply |111).");
                ShowFailure("this version of the client is no longer served.", AppConst.sTextQuitGame, AppConst.sTextQuitGameTitle);
                yield break;
            }
        }
        Mark(RbiType.eClient, "2", RbiState.eStep2);
        yield return LoadCatalogue(usingCrc);
    }

    /// <summary>
    /// The notice that every start begins with: its background fades in, then its text, then all of it fades into the loading screen.
    /// </summary>
    private static IEnumerator ShowNotice()
    {
        SceneObject? template = Runtime.Current.Assets.BuiltIn<SceneObject>("PreventTips");
        if (template == null || SceneObject.Find("TopCanvas") is not { } canvas)
            yield break;
        SceneObject notice = SceneObject.Copy(template, canvas.Transform);
        notice.Transform.MatchRect();

        Clock clock = Runtime.Current.Clock;
        double start = clock.Time;
        for (float seconds = 0; seconds < NoticeSeconds; seconds = (float)(clock.Time - start))
        {
            Fade(Util.Get<CanvasGroup>(notice, "Evening"), seconds);
            Fade(Util.Get<CanvasGroup>(notice, "Tips"), seconds - 0.3f);

            // A message box lies on the canvas beneath, and must be seen and clicked.
            bool makesWay = SceneObject.Find("Canvas/MsgBox") is not null;
            CanvasGroup? whole = notice.GetComponent<CanvasGroup>();
            whole?.TakesHits = !makesWay;
            Fade(whole, makesWay ? 0 : (NoticeSeconds - seconds) / 1.5f);
            yield return null;
        }
        EngineObject.Destroy(notice);

        static void Fade(CanvasGroup? part, float strength)
        {
            if (part != null)
                part.Alpha = Maths.SmoothStep(0, 1, strength);
        }
    }

    /// <summary>
    /// Asks the version service, and the resource server when that doesn't answer, several times; then asks the player.
    /// </summary>
    private IEnumerator FindVersion()
    {
        _viewLoader.SetProcessVersionStepText(0, 0);
        string address = SignedVersionAddress();
        Mark(RbiType.eClient, "2", RbiState.eStart);

        string fallback = $"{ResourceLoaderManager.ServerAddress}/{GameDefines.GetPlatformName()}/ResVersion";
        int retries = RetriesBeforeAsking;
        while (true)
        {
            yield return AskForVersion(address, isService: true);
            if (_versionAnswer == VersionAnswer.NoAnswer)
                yield return AskForVersion(fallback, isService: false);
            if (_versionAnswer is VersionAnswer.Found or VersionAnswer.Closed)
                yield break;

            if (_versionAnswer == VersionAnswer.NoAnswer && retries > 0)
            {
                retries--;
                yield return new WaitSeconds(SecondsBetweenTries);
            }
            else
            {
                yield return _versionAnswer == VersionAnswer.Malformed
                    ? AskToRetry("the version service gives a wrong answer.", Language.TipsResError)
                    : AskToRetry("neither the version service nor the file server answers.", Language.TipsNetError);
            }
        }
    }

    private IEnumerator AskForVersion(string address, bool isService)
    {
        using WebRequest request = WebRequest.Get(address);
        request.TimeoutSeconds = SecondsToAnswer;
        yield return request;
        Log.Info($"InitializeAssetBundleManager {request.SafeUrl}");
        _versionAnswer = request.Result == WebResult.Success ? TakeVersion(request.Text.Trim(), isService) : VersionAnswer.NoAnswer;
    }

    /// <summary>
    /// The service answers "|" and the version. The file on the resource server has one character, whatever it is, in that place.
    /// </summary>
    private static VersionAnswer TakeVersion(string reply, bool isService)
    {
        if (reply.Length < 2 || (isService && reply[0] != '|'))
            return VersionAnswer.Malformed;
        string version = reply[1..].Trim();
        if (isService && version == ClosedVersion)
            return VersionAnswer.Closed;
        // The version becomes part of an address, and other servers answer with pages of their own.
        if (!version.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '_' or '-'))
            return VersionAnswer.Malformed;
        ResourceLoaderManager.VersionInfoName = "VersionInfo_" + version;
        Log.Info($"InitializeAssetBundleManager VersionInfoName {ResourceLoaderManager.VersionInfoName}");
        return VersionAnswer.Found;
    }

    private static string SignedVersionAddress()
    {
        long time = Util.GetTimeStamp();
        int random = Util.Random(100000, 999999);
        string sign = Util.md5(Util.md5($"{SystemDefine.key}{time}{random}"));
        return Language.Fill(SystemDefine.versionFormatStr,
            Util.GetChannel(), SystemDefine.version, Util.GetGroup(), sign, time, random);
    }

    /// <summary>Lets the loader fetch the catalogue, as often as the player wants to try.</summary>
    private IEnumerator LoadCatalogue(bool usingCrc)
    {
        _viewLoader.SetGetVersionInfoText();
        NoteForReview(" ___request___0 ready exc rlMrg:init ");
        LoadVersionInfoOperation catalogue = ResourceLoaderManager.Initialize();
        NoteForReview(" ___request___1 ", catalogue);
        yield return catalogue;
        NoteForReview(" ___request___2 ", catalogue);
        ResourceLoaderManager.SetCheckCRC(usingCrc);
        while (!ResourceLoaderManager.IsVersionLoaded())
        {
            yield return AskToRetry("the list of files can't be loaded from the file server.", AppConst.sTextCannotConnect);
            yield return ResourceLoaderManager.LoadVersionInfo();
        }
        yield return LoadResources();
    }

    /// <summary>In the stores' review mode nothing is uploaded; a crash report then tells how far the start got.</summary>
    private static void NoteForReview(string step, LoadVersionInfoOperation? request = null)
    {
        if (!SystemDefine.bPingIOS)
            return;
        if (request != null)
        {
            step += $"{request.Name} ab: {request.LoadedAssetBundle?.Archive.Name ?? "request.LoadedAssetBundle is null"}"
                + $" request.IsDone: {request.IsDone()}  CacheDataPath: {Brisa.Store.CacheFolder}";
        }
        CrashReports.Instance.ReviewLog.Add($"{step} review: True sdk: {SystemDefine.usingSdk} crc: {SystemDefine.usingCrc}");
    }

    /// <summary>Fills the bar at an even pace while the catalogue loads, and empties it when both are done.</summary>
    internal IEnumerator LoadVersionProgress(BaseLoadOperation? request)
    {
        const int Total = 338;
        if (request == null)
        {
            Util.LogError("LoadVersionProgress  request=== is null");
            yield break;
        }
        for (int received = 0; received < Total || !request.IsDone();)
        {
            received = Math.Min(Total, received + (Total / 20));
            _viewLoader.SetProgress((float)received / Total);
            _viewLoader.SetProcessVersionStepText(received, Total);
            yield return null;
        }
        _viewLoader.SetProgress(0);
        yield return null;
    }

    /// <summary>Waits for the player's answer. "Quit" ends the client, so that only "retry" comes back from here.</summary>
    private static IEnumerator AskToRetry(string reason, string text)
    {
        StartOutcome.Current.Stop($"{reason} The gold button tries again, the other ends the game.");
        bool retry = false;
        var box = new MsgBox();
        box.Setup(AppConst.sTextCannotConnectTitle, text, AppConst.sTextReTry, AppConst.sTextQuit, () => retry = true, Quit);
        yield return box.Update();
        box.Discard();
        while (!retry)
            yield return null;
        StartOutcome.Current.Resume();
    }
}
