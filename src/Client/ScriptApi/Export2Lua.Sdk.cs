using Sarvil;

// The edition's platform SDK: login, permissions and reports. A handler that is added stays for the run, beside those before it.
public partial class Export2Lua
{
    private static UlvoSDKInterface Sdk => UlvoSDKInterface.Instance;

    /// <summary>The channel through which the game reached the player.</summary>
    public static string GetSPID() => Util.GetChannel();

    /// <summary>Opens the platform's login; the login handlers hear the result.</summary>
    public static void SDKLogin() => Sdk.Login();

    /// <summary>Logs the account out; the logout handlers hear of it.</summary>
    public static void SDKLogout() => Sdk.Logout();

    /// <summary>Offers the platform's exit dialog. True when the platform has taken over the exit.</summary>
    public static bool SDKExit() => Sdk.SDKExit();

    /// <summary>Whether the platform has a page for the account.</summary>
    public static bool HasUserCenter() => Sdk.HasUserCenter();

    /// <summary>Opens that page.</summary>
    public static void ShowUserCenter() => Sdk.ShowUserCenter();

    /// <summary>Adds a function that is called when the platform reports its start.</summary>
    public static void SDKAddInitSucHandle(LuaFunction? handler) => Sdk.OnInitSuc += () => handler?.call();

    /// <summary>Adds a function(channel, userId, username, age, idCard, realName) that is called after a login.</summary>
    public static void SDKAddLoginSucHandle(LuaFunction? handler) => Sdk.OnLoginSuc += login => TellLogin(handler, login);

    /// <summary>The same for a login that takes the place of another account.</summary>
    public static void SDKAddSwitchSucHandle(LuaFunction? handler) => Sdk.OnSwitchSuc += login => TellLogin(handler, login);

    /// <summary>Adds a function that is called when the account has logged out.</summary>
    public static void SDKAddLogoutHandle(LuaFunction? handler) => Sdk.OnLogout += () => handler?.call();

    /// <summary>Adds a function that is called when a payment is done.</summary>
    public static void SDKAddPaySucHandle(LuaFunction? handler) => Sdk.OnPaySuc += () => handler?.call();

    /// <summary>Sets the one function that gets the code of a permission request once that is answered.</summary>
    public static void SDKAddOnPermissionSucHandle(LuaFunction? handler) => Sdk.OnRequestPermissionSuc = code => handler?.call(code);

    /// <summary>Asks for permissions, joined by "|". Some editions go by the code alone: 0 microphone, 1 camera, 3 storage.</summary>
    public static void requestPermission(int code, string permissions) => Sdk.RequestPermission(code, permissions);

    /// <summary>Tells the platform which server the player chose.</summary>
    public static void SDKLogSelectServer(int serverId, string? serverName) =>
        ReportRole(new ExtraGameData { dataType = ExtraGameData.TYPE_SELECT_SERVER, serverId = serverId, serverName = serverName });

    /// <summary>Tells the platform of a role's event: 2 created, 3 entered, 4 level gained, 5 left; see <c>ExtraGameData</c>.</summary>
    public static void SDKLog(int dataType, string? roleId, string? roleName, string? roleLevel, int serverId, string? serverName,
        int coinNum, string? roleCreateTime, string? roleLevelUpTime, int vip) =>
        SDKLogWithExt(dataType, roleId, roleName, roleLevel, serverId, serverName, coinNum, roleCreateTime, roleLevelUpTime, vip, "", "");

    /// <summary>The same with a JSON object of more role data and the account's id, which some editions want.</summary>
    public static void SDKLogWithExt(int dataType, string? roleId, string? roleName, string? roleLevel, int serverId, string? serverName,
        int coinNum, string? roleCreateTime, string? roleLevelUpTime, int vip, string? extension, string? userId) =>
        ReportRole(new ExtraGameData
        {
            dataType = dataType, roleId = roleId, roleName = roleName, roleLevel = roleLevel, serverId = serverId, serverName = serverName,
            coinNum = coinNum, roleCreateTime = roleCreateTime, roleLevelUpTime = roleLevelUpTime, vip = vip,
            extension = extension ?? "", userId = userId ?? "",
        });

    /// <summary>Reports to ad attribution: 3 registered, 4 logged in, 5 role made, 6 level, 7 paid, 8 own event, 9 time online.</summary>
    public static void NewAdSDKLog(int type, string? userId, string? roleId, string? roleName, int roleLevel, int serverId,
        string? orderId, int amount, int payTime, int onlineTime, string? param)
    {
        if (SystemDefine.usingSdk)
            NewAdManager.NewAdSDKLog(type, userId, roleId, roleName, roleLevel, serverId, orderId, amount, payTime, onlineTime, param);
    }

    /// <summary>Sends a telemetry mark.</summary>
    public static void Rig(int mark, string? value, int state) => RigGuide(mark, value, state, 0);

    /// <summary>Sends a telemetry mark with a count.</summary>
    public static void RigGuide(int mark, string? value, int state, int count) => Main.main?.Rig(mark, value ?? "", state, count);

    /// <summary>Takes back the reminder with this id.</summary>
    public static void ClearNotificationById(int id) => PushPackage.Clear(id);

    /// <summary>The game server for the store's reviewers.</summary>
    public static int GetIosTimeServerId() => SystemDefine.nPingIOSServerId;

    /// <summary>Whether payment is on while the store reviews the game.</summary>
    public static bool GetPingIOSPayState() => SystemDefine.bPingIOSPayState;

    /// <summary>Whether the iOS side has reported a review.</summary>
    public static bool IOSGetisInCheck() => IOSCallBackController.iosisInCheck;

    /// <summary>The name of the iOS package.</summary>
    public static string GetIOSPackageName() => SystemDefine.IOSPackageName;

    /// <summary>The key of the bonus address; empty unless the deployment's settings hold one.</summary>
    public static string GetBonusUrlKey() => SystemDefine.bonuskey;

    private static void TellLogin(LuaFunction? handler, LoginResult login) =>
        handler?.call(Util.GetChannel(), login.userId, login.username, login.age, login.idCard, login.realName);

    private static void ReportRole(ExtraGameData report)
    {
        if (SystemDefine.usingSdk)
            Sdk.SubmitExtraData(report);
    }
}
