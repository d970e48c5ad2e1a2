using System.Collections;
using System.Globalization;
using Engine;

namespace Corelay.Startup;

/// <summary>
/// The first own code that runs: it sits on the entry object of the first scene, finds out which edition this is and hands over
/// to the facade. From then on it looks after what needs a step in every frame. All reports of the client leave through it.
/// </summary>
public partial class Main : Component
{
    private const float SecondsBetweenOrientationChecks = 0.3f;
    private const string PermissionAsked = "__OnRequestPermission__";

    /// <summary>The one that started. The scene may bring in others later; they only describe the device.</summary>
    public static Main? main { get => State.Main; internal set => State.Main = value; }

    private bool _versionKnown = true;
    private bool _reviewModeKnown = true;

    protected override void OnFirstFrame()
    {
        DescribeDevice();
        if (main != null)
            return;
        main = this;

        FindEdition();
        _versionKnown = false;
        StartRoutine(CheckUpdateVersion());
        SetUpPlatform();
        SendFirstActive();
        HandOver();
        UlvoSDKInterface.Instance.OnGetNotchScreenSuc += state => SystemDefine.bLiuhaiPing = state == 1;

        SceneObject.Find("UICamera")?.KeepAcrossLevels();
        SceneObject.AddComponent<NotifyPushMono>();
        SceneObject.AddComponent<FPSUtil>();
    }

    private static void DescribeDevice()
    {
        Device device = Runtime.Current.Device;
        Log.Info($"@@!!DeviceInfo| DeviceType: {(device.DeviceType == 3 ? "Desktop" : "Handheld")} OsName: {device.SystemText} " +
            $"memorySize: {device.MemoryMegabytes} deviceName: {device.Name} deviceModel: {device.Model}");
        Log.Info($"@@!!ProcessInfo| procCount: {device.ProcessorCount} processorFrequency: {device.ProcessorMegahertz}  " +
            $"processorType {device.ProcessorName}");
        Log.Info($"@@!!GfxInfo| gfxDeviceName: {device.GraphicsName} gfxShaderLevel: {device.GraphicsShaderLevel} " +
            $"gfxMemorySize {device.GraphicsMemoryMegabytes}");
    }

    /// <summary>The built-in resource "SDK" marks an edition with a platform SDK, and so can the deployment's settings.</summary>
    private void FindEdition()
    {
        SystemDefine.usingSdk = Runtime.Current.Assets.HasBuiltIn("SDK") || DeploymentSettings.Current.WithPlatform;
        if (SystemDefine.usingSdk)
        {
            _reviewModeKnown = false;
            FindReviewMode();
            if (Fields("vosh_extraparams") is { } extra && int.TryParse(extra[0], out int recharge))
            {
                SystemDefine.bIsSupperTamskExtraRecharge = recharge == 1;
                Log.Info($"bIsSupperTamskExtraRech {SystemDefine.bIsSupperTamskExtraRecharge} ");
            }
        }
        Log.Info($"usingSdk {SystemDefine.usingSdk} ");
    }

    /// <summary>Until the end of the day that the package names, the client shows itself as the stores' reviewers want it.</summary>
    private void FindReviewMode()
    {
        if (Fields("vosh_packinfo") is { } info)
        {
            if (DateTime.TryParseExact(info[0], "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out DateTime lastDay))
                SystemDefine.bPingIOS = Runtime.Current.Clock.Now <= lastDay.AddDays(1).AddSeconds(-1);
            else
                Log.Error($"vosh_packinfo: \"{info[0]}\" is no date");
            Log.Info($"bInPingShen={SystemDefine.bPingIOS} az");
        }
        _reviewModeKnown = true;
        SendFirstActive();
    }

    private static string[]? Fields(string resource) => Runtime.Current.Assets.BuiltIn<TextAsset>(resource)?.Text.Trim().Split('|');

    private static void SetUpPlatform()
    {
        FromAndroidCallback.InitCallback();
        UlvoSDKCallback.InitCallback();
        UlvoSDKInterface.Instance.Init();
        NewAdManager.init();
        IOSCallBackController.InitCallback();
        LogSaver.Start();
    }

    /// <summary>Reads the version file of the package. Whatever comes of it, the start goes on.</summary>
    private IEnumerator CheckUpdateVersion()
    {
        string address = $"{AppConst.GetStreamingProtocol()}{AppConst.realStreamingPath}/version.txt";
        using (WebRequest request = WebRequest.Get(address))
        {
            yield return request;
            if (request.Result == WebResult.Success)
                TakeVersion(request.Text.Trim().Split('|'));
            else if (!SystemDefine.usingSdk)
            {
                Log.Error($"loadingBgPath={address} result:{request.Result} load Error");
                Log.Error($"The package's version.txt can't be read: {request.Error}");
            }
        }
        _versionKnown = true;
        SendFirstActive();
    }

    /// <summary>Version, then three fields for the review mode, one that others read, and the payment switch.</summary>
    internal static void TakeVersion(string[] fields)
    {
        try
        {
            long old = SystemDefine.version;
            SystemDefine.version = Util.IpToLong(fields[0]);
            Log.Info($"initVersion old={old} newversion={SystemDefine.version} ");
        }
        catch (Exception e) when (e is FormatException or OverflowException or IndexOutOfRangeException)
        {
            Log.Error($"version.txt: \"{fields[0]}\" is no version");
        }

        if (SystemDefine.bPingIOS)
        {
            if (fields.Length < 4)
                return;
            SystemDefine.sPingIOSResVersion = fields[1];
            SystemDefine.sPingIOSProduct = fields[2];
            if (int.TryParse(fields[3], out int server))
            {
                SystemDefine.nPingIOSServerId = server;
                Log.Info($"sPingIOSResVersion={fields[1]} sPingIOSProduct={fields[2]} ServerId = {server}");
            }
            else
            {
                Log.Error($"CheckUpdateVersion:\"{fields[3]}\" is no number");
            }
        }
        if (fields.Length > 5)
        {
            SystemDefine.bPingIOSPayState = fields[5] == "1";
            Log.Info($" bPingIOSPayState: {SystemDefine.bPingIOSPayState}");
        }
    }

    /// <summary>With a platform SDK, the game waits until the SDK is ready.</summary>
    private static void HandOver()
    {
        if (!SystemDefine.usingSdk)
            OnWritePermissionSuc();
        else if (UlvoSDKCallback.bInitComplete)
            ReqWritePermission();
        else
            UlvoSDKInterface.Instance.OnInitSuc += ReqWritePermission;
    }

    /// <summary>Starts the game, and asks for the storage permission once per installation. Nobody waits for the answer.</summary>
    private static void ReqWritePermission()
    {
        // Each of the receivers can report the start, but the game starts once.
        UlvoSDKInterface.Instance.OnInitSuc -= ReqWritePermission;
        Log.Info("__UlvoSDKInterface.Instance.OnInitSuc__");
        OnWritePermissionSuc();
        StoredSettings store = Runtime.Current.Settings;
        if (store.Has(PermissionAsked))
            return;
        store.SetInt(PermissionAsked, 1);
        UlvoSDKInterface.Instance.RequestPermission(
            AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE, AndroidPermission.READ_WRITE_EXTERNAL_STORAGE);
    }

    internal static void OnWritePermissionSuc()
    {
        AppFacade.Instance.StartUp();
        var driver = new SceneObject("UpdateObject");
        driver.KeepAcrossLevels();
        driver.AddComponent<UpdateComponent>().OnUpdateHandle = OnUpdateHandle;
        driver.AddComponent<QuitComponent>();
    }

    /// <summary>Every frame, in every scene, from the hand-over on.</summary>
    private static void OnUpdateHandle()
    {
        KeyMgr.UpdateKey();
        double now = Runtime.Current.Clock.Time;
        if (main.IsAlive())
            main.CheckSendFirstActive(now);

        float time = (float)now;
        HeadTitleControllerPool.singleton.FrameUpdate(time);
        TalkControllerPool.singleton.FrameUpdate(time);
        PanelFloatTipPool.noIcon.FrameUpdate(time);
        PanelFloatTipPool.withIcon.FrameUpdate(time);
        ShadowCamera.instance?.UpdateOnce();
        WatchOrientation(now);
        if (Runtime.Current.Input.WasPressed(Key.Escape))
            OnBackKey();
    }

    private static void WatchOrientation(double now)
    {
        if (State.OrientationCheck == 0)
            State.OrientationCheck = now;
        if (now - State.OrientationCheck <= SecondsBetweenOrientationChecks)
            return;
        State.OrientationCheck = now;
        int orientation = Runtime.Current.Device.ScreenOrientation;
        if (orientation == SystemDefine.curDeviceOrientation)
            return;
        SystemDefine.curDeviceOrientation = orientation;
        AndroidTool.fAndroidOrientationChange?.Invoke(orientation);
    }

    /// <summary>Until the scripts take the key over, it asks whether to quit.</summary>
    private static void OnBackKey()
    {
        if (AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua) is { luaLoadComplete: true })
            return;
        if (SystemDefine.usingSdk)
        {
            UlvoSDKInterface.Instance.SDKExit();
            return;
        }
        if (State.QuitBox != null)
            return;

        void Close()
        {
            State.QuitBox?.Discard();
            State.QuitBox = null;
        }

        State.QuitBox = new MsgBox();
        State.QuitBox.Setup(AppConst.sTextQuitGameTitle, AppConst.sTextQuitGame, AppConst.sTextOK, AppConst.sTextCancel,
            () =>
            {
                Runtime.Current.Quit();
                Close();
            },
            Close);
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public Main? Main;
        public MsgBox? QuitBox;
        public double OrientationCheck;
    }
}
