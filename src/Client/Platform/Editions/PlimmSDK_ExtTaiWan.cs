/*
 * Gives scripts one component on which to register for the results of the Taiwan publisher's
 * extension. The static setters wrap a script function in a delegate and add it to a handler of
 * Instance. The request methods reach no SDK and raise none of these handlers: they write one
 * common log line or do nothing. The handlers therefore run only when other code invokes them on
 * the component.
 */
using Engine;
using Sarvil;

/// <summary>
/// The Taiwan publisher's extension as scripts see it. They hear the results of binding and sharing; its requests only log.
/// </summary>
[CustomLuaClass]
public class PlimmSDK_ExtTaiWan : Component
{
    /// <summary>
    /// Plain delegate fields and not events, so other classes of the assembly can invoke them. Each
    /// is null until a function is registered, so a caller must check for that.
    /// </summary>
    internal BindHandler? OnHadBindPhone;
    internal BindHandler? OnUnBindPhone;
    internal BindHandler? OnHadBindAccount;
    internal BindHandler? OUnBindAccount;
    internal BindHandler? OnLocalShareSuc;
    internal BindHandler? OnLinkUrlShareSuc;
    internal BindHandler? OnRequestExternalStoragePermissionSuccess;

    internal delegate void BindHandler();

    /// <summary>
    /// The setters all come through here, so their functions land on the component that Ensure
    /// gives for this name.
    /// </summary>
    public static PlimmSDK_ExtTaiWan Instance => Receivers.Ensure<PlimmSDK_ExtTaiWan>("(PlimmSDK_ExtTaiWan)");

    /// <summary>
    /// Functions add up: registering one twice calls it twice, and no setter removes one. A null
    /// function adds a delegate that does nothing when called. The other setters work the same way.
    /// </summary>
    public static void SetOnHadBindPhoneHandle(LuaFunction? fn) => Instance.OnHadBindPhone += () => fn?.call();

    public static void SetOnUnBindPhoneHandle(LuaFunction? fn) => Instance.OnUnBindPhone += () => fn?.call();

    public static void SetOnHadBindAccountHandle(LuaFunction? fn) => Instance.OnHadBindAccount += () => fn?.call();

    public static void SetOUnBindAccountHandle(LuaFunction? fn) => Instance.OUnBindAccount += () => fn?.call();

    public static void SetOnLocalShareSucHandle(LuaFunction? fn) => Instance.OnLocalShareSuc += () => fn?.call();

    public static void SetOnLinkUrlShareSucHandle(LuaFunction? fn) => Instance.OnLinkUrlShareSuc += () => fn?.call();

    public static void SetOnRequestExternalStoragePermissionSuccess(LuaFunction? fn) =>
        Instance.OnRequestExternalStoragePermissionSuccess += () => fn?.call();

    /// <summary>
    /// The arguments of this and the following requests are dropped, and the caller gets no answer.
    /// </summary>
    public void SwitchRole(int roleLevel) => OnlyLog();

    public void isBindPhone(string? userID) => OnlyLog();

    public void ShowBindPhonePage(string? userID) => OnlyLog();

    public void ShowScoreInApp() => OnlyLog();

    public void LocalToShare(string? type, string? content, string? picPath, string? linkUrl) => OnlyLog();

    public void LinkUrlToShare(string? type, string? title, string? description, string? linkUrl, string? pictureUrl) => OnlyLog();

    public void TriggerForATTAuthorized(string? triggerName) => OnlyLog();

    public void FirstPurchase(string? roleId, string? roleName, string? roleLevel, int serverId, string? serverName, string? userId) =>
        OnlyLog();

    public void GetVerifyCode(string? userId, string? phoneNum, string? serverId, string? roleId) => OnlyLog();

    public void bindPhoneWithCode(string? userID, string? phoneNum, string? code, string? serverID, string? roleID) => OnlyLog();

    public void isBindAccount() => OnlyLog();

    public void showPlatform(string? userID, string? serverID, string? roleID, string? roleName, string? roleLevel, string? extraData) =>
        OnlyLog();

    public void destoryPlatform() => OnlyLog();

    public void onRoleLogin(string? userID, string? serverID, string? serverName, string? roleID, string? roleName, string? roleLevel) =>
        OnlyLog();

    /// <summary>
    /// Leaves no log line either, unlike the requests above.
    /// </summary>
    public void insertPicIntoAlbum(string? picPath) { }

    public void OnSavePicture(string? picPath) { }

    /// <summary>
    /// The text is the same for all callers, so the log shows that a request was made but not which
    /// one.
    /// </summary>
    private static void OnlyLog() => Log.Info("do plimm func");
}
