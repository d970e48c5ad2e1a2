using Corelay.DLL;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

// The program and the device that it runs on: clocks, stored settings, quality, downloads and small helpers.
public partial class Export2Lua
{
    /// <summary>Seconds of game time since the start, as of this frame.</summary>
    public static float GetTime() => GameTime.Now;

    /// <summary>The millisecond part of the local time, 0 to 999.</summary>
    public static int GetDateTime() => Runtime.Current.Clock.Now.Millisecond;

    /// <summary>Milliseconds of a clock that never goes back. Only differences mean something.</summary>
    public static long GetRealTime() => Brisa.GetRealTime();

    /// <summary>The text stored under the key, or the default. The keys are shared with the host's settings.</summary>
    public static string? GetLocalData(string key, string? defaultValue) =>
        Runtime.Current.Settings.Has(key) ? Runtime.Current.Settings.GetText(key) : defaultValue;

    /// <summary>Stores a text for later runs.</summary>
    public static void SetLocalData(string key, string? value) => Runtime.Current.Settings.SetText(key, value ?? "");

    /// <summary>The quality in use: 1 low, 2 medium, 3 high; 0 before the start has chosen one.</summary>
    public static int GetQualityLevel() => (int)Managers.Quality.level;

    /// <summary>The stored quality; 2 when none is stored.</summary>
    public static int GetSettingQuality() => Managers.Settings.quality_level;

    /// <summary>Draws the world so many pixels wide; 0 is the screen's width.</summary>
    public static void SetResolutionWidth(uint width) => Managers.Quality.SetResolutionWidth(ushort.CreateSaturating(width));

    /// <summary>Frames a second, as last counted.</summary>
    public static float GetFpsCount() => FPSUtil.m_CurrentFps;

    /// <summary>The application's id at the telemetry service. For the client's version ask <c>Util.GetVersion</c>.</summary>
    public static long GetVersion() => SystemDefine.appId;

    /// <summary>Whether files are asked for by names with a checksum.</summary>
    public static bool IsUsingCrc() => SystemDefine.usingCrc;

    /// <summary>How the screen is turned; 3 is landscape with the top to the left.</summary>
    public static int GetStatusBarOri() => SystemDefine.curDeviceOrientation;

    /// <summary>Adds a function that gets the new orientation whenever the screen turns.</summary>
    public static void RegisteStatusBarOriEvent(LuaFunction? handler) =>
        AndroidTool.fAndroidOrientationChange += orientation => handler?.call(orientation);

    /// <summary>Whether the phone is an emulated one.</summary>
    public static bool IsSimulate() => AndroidTool.SDKCall<bool>("isEmulator");

    /// <summary>Always false.</summary>
    public static bool IsIPhone() => false;

    /// <summary>Asks the device utility for a number by a method's name; 0 for a name that it doesn't know.</summary>
    public static int CallAndroidToolsInt(string method) => AndroidTool.SDKCall<int>(method);

    /// <summary>The strength of the Wi-Fi signal.</summary>
    public static int GetWifiLevel() => AndroidTool.SDKCall<int>("GetWifiLevel");

    /// <summary>The battery's level in percent.</summary>
    public static int GetBatteryLevel() => AndroidTool.SDKCall<int>("GetCurBatteryVal");

    /// <summary>The strength of the carrier's signal, once <c>InitPhoneStateListener</c> was called.</summary>
    public static int GetMobilePhoneNetWorkLevel() => AndroidTool.SDKCall<int>("GetMobilePhoneNetWorkLevel");

    /// <summary>Has the phone watch the carrier's signal.</summary>
    public static void InitPhoneStateListener() => AndroidTool.SDKCall("InitPhoneStateListener", AndroidTool.aContext);

    /// <summary>Starts a ping and answers the one before: its milliseconds, 0 when it hasn't finished, -1 when no echo came.</summary>
    public static int GetPingVal(string serverIp) => PhoneState.instance.GetPingVal(serverIp);

    /// <summary>Ends the program.</summary>
    public static void ApplicationQuit() => Runtime.Current.Quit();

    /// <summary>Bytes of the files whose download is watched.</summary>
    public static int GetWatchFileTotalSize() => Managers.Resources.GetWatchFileTotalSize();

    /// <summary>How many of those bytes have arrived.</summary>
    public static int GetWatchFileDownloadedSize() => Managers.Resources.GetWatchFileDownloadedSize();

    /// <summary>True: the background download waits for a local network.</summary>
    public static void ResourceDownLoadToggleWifi(bool onlyWifi) => Managers.Resources.ToggleWifi = onlyWifi;

    /// <summary>The background download runs while this is true.</summary>
    public static void PreLoadEnable(bool runs) => ResourceManager.Running = runs;

    /// <summary>Whether files that fail to download during the game are logged.</summary>
    public static void SetOpenMiniPKGDownloadLog(bool logs) => ResourceLoaderManager.isPrintLoadError = logs;

    /// <summary>The lowest kind of line that is logged: 0 information, 1 warning, 2 error, 3 assertion, 4 exception.</summary>
    public static void SetLogType(int type)
    {
        if (!Enum.IsDefined((LogKind)type))
            throw new ArgumentOutOfRangeException(nameof(type), $"{type} is no kind of log line.");
        Util.Log($"Export2lua.SetLogType{(LogKind)type}");
        Runtime.Current.Log.LowestKind = (LogKind)type;
    }

    /// <summary>The scripts are ready: from now on they get the back key.</summary>
    public static void LuaLoadComplete() => LuaHelper.GetLuaManager()?.SetLuaLoadComplete();

    /// <summary>Stops in the debugger, if one is attached.</summary>
    public static void Break()
    {
        if (System.Diagnostics.Debugger.IsAttached)
            System.Diagnostics.Debugger.Break();
    }

    /// <summary>Bitwise "and" of two unsigned 32-bit numbers.</summary>
    public static uint AndOperation(uint a, uint b) => a & b;

    /// <summary>Bitwise "or" of two unsigned 32-bit numbers.</summary>
    public static uint OrOperation(uint a, uint b) => a | b;

    /// <summary>True for nil. An object that was destroyed is not nil: ask <c>Tolk.IsNull</c> for that.</summary>
    public static bool IsNull(object? value) => value is null;

    /// <summary>The text as it may stand in an address.</summary>
    public static string EscapeURL(string? text) => Uri.EscapeDataString(text ?? "");
}
