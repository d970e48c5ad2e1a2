namespace Corelay.App;

/// <summary>The client's fixed settings, and the few switches that the start of the client decides.</summary>
public static class SystemDefine
{
    private static DeploymentSettings Deployment => DeploymentSettings.Current;

    /// <summary>The application's id at the telemetry service.</summary>
    public static uint appId = 10022;

    /// <summary>The client's version number, "1.21.05.20" until version.txt tells the real one.</summary>
    public static long version = 18154772;

    /// <summary>Signs telemetry records and the request for the resource version.</summary>
    public static string key => Deployment.SigningKey;

    /// <summary>The project's id at the bug-log service.</summary>
    public static int bugId = 17;

    public static string uploadPath => Address(Deployment.TelemetryServer, "/report");
    public static string errorUploadPath => Address(Deployment.BugLogServer, "/api/bug_log.php");

    /// <summary>Channel, client version, group, sign, time and random number go into the six places.</summary>
    public static string versionFormatStr =>
        Address(Deployment.VersionServer, "/res/version.php?spid={0}&cpp={1}&group_id={2}&v=2&sign={3}&time={4}&random={5}");

    public static string downloadPicUrl => Address(Deployment.PhotoServer, "/down.php");
    public static string uploadPicUrl => Address(Deployment.PhotoServer, "/upload.php");

    /// <summary>An edition for overseas.</summary>
    public static bool bHaiWai;

    public static int ePkgCountyCode = PkgCountyCodeDefine.eChina;

    /// <summary>The game server that the player chose.</summary>
    public static int serverId;

    public static string IOSAppId = "10084";
    public static string IOSAppClientSecret => Deployment.IOSClientSecret;
    public static string IOSGameId = "10084";
    public static bool IOSIsLandscape = true;
    public static string IOSRyAppKey = "";
    public static string IOSTtAppId = "164789";
    public static string IOSTtChannel = "10000";
    public static string IOSTtAppName = "prlx";
    public static string IOSPackageName = "com.Qorvane.nzorv2020";

    /// <summary>The edition comes with a platform SDK.</summary>
    public static bool usingSdk;

    /// <summary>The display has a cut-out.</summary>
    public static bool bLiuhaiPing;

    /// <summary>Last seen screen orientation; 3 is landscape with the top to the left.</summary>
    public static int curDeviceOrientation = 3;

    /// <summary>When set, the scripts' protocol definitions come from this folder in place of the package.</summary>
    public static string? protoPath;

    public static string sDefaultChanel = ChanelDefine.eTest;

    /// <summary>The resource server's address asks for the signed version request and for names with a checksum.</summary>
    public static bool usingCrc;

    /// <summary>Store-review mode: nothing is reported and some features stay hidden.</summary>
    public static bool bPingIOS;

    public static int nPingIOSServerId;
    public static bool bUseCachePingIOS = true;
    public static string sPingIOSResVersion = "";
    public static string sPingIOSProduct = "";
    public static bool bPingIOSPayState = true;
    public static bool bUseVoshPackInfoInCheckPingS;
    public static bool bIsSupperTamskExtraRecharge;

    /// <summary>Key of the bonus address, for the scripts.</summary>
    public static string bonuskey => Deployment.BonusKey;

    public static bool bDovraHallUsingDefaultChannel;

    private static string Address(string server, string path) => server.Length == 0 ? "" : server.TrimEnd('/') + path;
}

/// <summary>The names of the platform SDK's custom parameters.</summary>
public static class SystemParamDefine
{
    public static string sSPID = "SPID";
    public static string sSpeResKey = "SPERES";
    public static string sUniteSPID = "UNITESPID";
    public static string sNewAdKey = "NewAdKey";
}

/// <summary>Channel ids of the builds made in house.</summary>
public static class ChanelDefine
{
    public static string eTest = "test";
    public static string eDevelop = "develop";
    public static string eOpenTest = "opentest";
    public static string eBanshu = "banshu";
}

/// <summary>Countries of the package editions.</summary>
public static class PkgCountyCodeDefine
{
    public static int eChina;
    public static int eTaiwan = 1;
    public static int eHanguo = 2;
    public static int eYuenan = 3;
}
