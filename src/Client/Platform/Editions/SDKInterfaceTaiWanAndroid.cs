/*
 * Sends payments, milestones, shares, phone binding and reminders to the Taiwan publisher's SDK as
 * rows of values. Payments and the requests that take an account id go through CallWith, because
 * SdkUserId throws when the id is missing; that is logged and nothing is sent. SubmitExtraData
 * works differently: it fills the gaps in the record, has Milestone pick a name, and uses the
 * settings to report each name once for a role.
 */
using System.Globalization;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Platform;

/// <summary>The Taiwan edition. Of a role's life it reports only the milestones; it also shares pictures and binds phone numbers.</summary>
public sealed class SDKInterfaceTaiWanAndroid : OverseasEdition
{
    public SDKInterfaceTaiWanAndroid()
    {
        // Hands the stored reminders to the SDK again whenever the edition is made.
        if (SystemDefine.usingSdk)
            CatchPushNotifyMsg.Init().ForEach(Schedule);
    }

    protected override string ResourceKey => PkgResKey.eTaiWan;

    protected override string UnitedChannel => DeploymentSettings.Current.Channels.Taiwan;

    /// <summary>
    /// The user id prefix uses this only if UnitedChannel is empty; otherwise that one comes first.
    /// </summary>
    public override string GetSpId() => DeploymentSettings.Current.Channels.GoogleStore;

    /// <summary>
    /// Ten values told apart by position. SdkUserId takes the game's prefix off the account: with
    /// the prefix "ab_", "ab_77" goes out as "77".
    /// </summary>
    public override void Pay(PayParams data) => CallWith("pay", () =>
    [
        data.currencyType, SdkUserId(data.userId), data.serverId, data.roleId, data.roleName, $"{data.roleLevel}",
        data.orderNo, data.productId, $"{data.payStone}", $"{data.price}",
    ]);

    /// <summary>Each milestone is reported once for each role on this device, whatever becomes of the call.</summary>
    public override void SubmitExtraData(ExtraGameData data)
    {
        // Defaults keep the later steps from failing on a gap: "0" can be parsed as a level and
        // matches no milestone, and an empty user id passes SdkUserId, which throws only on null.
        data.roleLevel ??= "0";
        data.roleId ??= "0";
        data.roleName ??= "";
        data.serverName ??= "";
        data.userId ??= "";
        // Null has two causes, and both end here: the record is no milestone, or its level is no
        // number and int.Parse threw inside Guard.
        if (AndroidTool.Guard<string>("trackEvent", () => Milestone(data)) is not { } milestone)
            return;

        // The key joins role and milestone: role 1001 at level 30 gets "1001_" followed by the
        // value of upgradeRole30. Changing either part would make milestones already reported go
        // out again.
        string reported = $"{data.roleId}_{milestone}";
        if (Runtime.Current.Settings.Has(reported))
            return;
        // Written before the call, which gives back no result that could be checked.
        Runtime.Current.Settings.SetInt(reported, 1);
        Call("trackEvent", milestone, SdkUserId(data.userId), $"{data.serverId}", data.serverName,
            data.roleId, data.roleName, data.roleLevel);
    }

    /// <summary>
    /// Storage codes do nothing here; that permission has a method of its own below.
    /// </summary>
    public override void RequestPermission(int requestCode, string permissions)
    {
        if (requestCode == AndroidPermissionCode.RECORD_AUDIO)
            Call("requestAudioPermission");
    }

    public void requestExternalstoragePermission() => Call("requestExternalStoragePermission");

    /// <summary>
    /// The id is converted inside the lambda, so that CallWith can catch the exception for a null
    /// one. The other methods that take a user id do the same.
    /// </summary>
    public void onRoleLogin(string? userID, string serverID, string serverName, string roleID, string roleName, string roleLevel) =>
        CallWith("onRoleLogin", () => [SdkUserId(userID), serverID, serverName, roleID, roleName, roleLevel]);

    /// <param name="platform">See <see cref="SharePlatformType"/>.</param>
    public void shareLocalPic(string platform, string content, string picPath, string linkUrl) =>
        Call("shareLocalPic", platform, content, picPath, linkUrl);

    public void shareLinkUrl(string type, string title, string description, string linkUrl) =>
        Call("shareLinkUrl", type, title, description, linkUrl);

    /// <summary>Shows the publisher's own panel.</summary>
    public void showPlatform(string? userID, string serverID, string roleID, string roleName, string roleLevel, string extraData) =>
        CallWith("showPlatform", () => [SdkUserId(userID), serverID, roleID, roleName, roleLevel, extraData]);

    public void destoryPlatform() => Call("destoryPlatform");

    public void checkPhoneBindingState(string? userID) => CallWith("checkPhoneBindingState", () => [SdkUserId(userID)]);

    public void showBindPhone(string? userID) => CallWith("showBindPhone", () => [SdkUserId(userID)]);

    public void getVerifyCodeOfBind(string? userId, string phoneNum, string serverId, string roleId) =>
        CallWith("getVerifyCodeOfBind", () => [SdkUserId(userId), phoneNum, serverId, roleId]);

    public void bindPhoneWithVerifyCode(string? userId, string phoneNum, string code, string serverId, string roleId) =>
        CallWith("bindPhoneWithVerifyCode", () => [SdkUserId(userId), phoneNum, code, serverId, roleId]);

    public void rateTheApp(string sBundleId) => Call("rateTheApp", sBundleId);

    public void insertPicIntoAlbum(string picPath) => Call("insertPicIntoAlbum", picPath);

    /// <summary>"HK" or "TW".</summary>
    public string GetCountryCode() => Ask<string>("getCountryCode") == "HK" ? "HK" : "TW";

    /// <summary>
    /// Serves the stored reminders at construction and, through AddLocalPushNotification, the
    /// nearest one of an id. Only the id is turned into text here.
    /// </summary>
    protected override void Schedule(LocalPushParams reminder) =>
        Call("pushScheduleLocal", $"{reminder.notifyId}", reminder.title, reminder.content, reminder.timeInterval);

    /// <summary>
    /// Levels count only on an exact match: 30 gives upgradeRole30, while 29 and 31 give null. The
    /// level is parsed for level-ups alone, so a bad one doesn't disturb the other types.
    /// </summary>
    private static string? Milestone(ExtraGameData data) => data.dataType switch
    {
        ExtraGameData.TYPE_CREATE_ROLE => TrachEventName.createRole,
        ExtraGameData.TYPE_FINISHGUIDE => TrachEventName.finishGuide,
        ExtraGameData.TYPE_RECHARGED => TrachEventName.firstPruchase,
        ExtraGameData.TYPE_LEVEL_UP => int.Parse(data.roleLevel!, CultureInfo.InvariantCulture) switch
        {
            10 => TrachEventName.upgradeRole10,
            30 => TrachEventName.upgradeRole30,
            160 => TrachEventName.upgradeRole160,
            190 => TrachEventName.upgradeRole190,
            260 => TrachEventName.upgradeRole260,
            320 => TrachEventName.upgradeRole320,
            350 => TrachEventName.upgradeRole350,
            _ => null,
        },
        _ => null,
    };

    /// <summary>Every occurrence of the prefix goes, not only the leading one: the publisher's records know the ids so.</summary>
    private string SdkUserId(string? userId) => Required(userId, "user id").Replace(userIdPrefix, "", StringComparison.Ordinal);
}
