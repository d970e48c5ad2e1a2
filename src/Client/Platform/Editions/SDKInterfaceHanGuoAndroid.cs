/*
 * Drives the Korea SDK by method names and ordered texts. The constructor asks the platform side
 * for the store's number, SetSdkType checks it, and Store maps it to a channel and a payment app
 * id. GetSpId and GetPayAppId keep the first answer that isn't empty, so a store named late still
 * counts, but a later change no longer reaches them. Role reports are built inside CallWith, which
 * logs a gap in the record and sends nothing.
 */
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Platform;

/// <summary>
/// The Korea edition. It is sold in three stores; which one this installation came from decides its channel and its payments.
/// </summary>
public sealed class SDKInterfaceHanGuoAndroid : OverseasEdition
{
    /// <summary>
    /// SetSdkType checks the range from the first of these numbers to the last, so they must stay
    /// without gaps, and a new store needs a row in Store too.
    /// </summary>
    public const int googleSdkType = 1;
    public const int oneSdkType = 2;
    public const int samsungSdkType = 3;

    /// <summary>
    /// Empty means not known yet; KeepFirst fills each of them once.
    /// </summary>
    private string _channel = "";
    private string _payAppId = "";

    public SDKInterfaceHanGuoAndroid()
    {
        // Without an SDK the store stays 0, and both ids stay empty.
        if (!SystemDefine.usingSdk)
            return;
        GetSdkType();
        // Goes through the reminders that Init returns; Schedule only logs them here.
        CatchPushNotifyMsg.Init().ForEach(Schedule);
    }

    /// <summary>The store; 0 until the platform side has named one.</summary>
    public int sdkType { get; private set; }

    protected override string ResourceKey => PkgResKey.eHanGuo;

    protected override string UnitedChannel => DeploymentSettings.Current.Channels.Korea;

    /// <summary>
    /// An unnamed store gives empty texts, which KeepFirst takes as not known yet.
    /// </summary>
    private (string Channel, string PayAppId) Store => sdkType switch
    {
        googleSdkType => (DeploymentSettings.Current.Channels.GoogleStore, "10007"),
        oneSdkType => (DeploymentSettings.Current.Channels.OneStore, "10010"),
        samsungSdkType => (DeploymentSettings.Current.Channels.SamsungStore, "10011"),
        _ => ("", ""),
    };

    /// <summary>Asks the platform side for the store.</summary>
    public void GetSdkType() => SetSdkType(Ask<string>("getSdkType"));

    /// <summary>
    /// Text that is no number, null included, or a number outside 1 to 3 is logged and leaves the
    /// store as it was: "2" selects oneSdkType, "7" changes nothing.
    /// </summary>
    public void SetSdkType(string? text)
    {
        Log.Info($"___SetSdkType___{text}");
        if (!int.TryParse(text, out int store))
            Log.Error($"sdk type error 2 :{text}");
        else if (store is < googleSdkType or > samsungSdkType)
            Log.Error($"sdk type error 1 :{text}");
        else
            sdkType = store;
    }

    /// <summary>
    /// Before a store is known this returns an empty text and logs an error.
    /// </summary>
    public override string GetSpId() => KeepFirst(ref _channel, Store.Channel, "__GetSpId__Error");

    public string GetPayAppId() => KeepFirst(ref _payAppId, Store.PayAppId, "__GetPayAppId__Error");

    public override void Pay(PayParams data)
    {
        // Replaces whatever extData held; the value then goes out as the tenth text.
        data.extData = GetPayAppId();
        Call("pay", data.orderNo, data.roleId, data.roleName, $"{data.roleLevel}", data.serverId, data.serverName,
            data.productId, data.productName, data.productDesc, data.extData, "", "");
    }

    public override void SubmitExtraData(ExtraGameData data) => CallWith("submitExtraData", () =>
    {
        // A missing extension, level, level-up time or creation time throws in here, where
        // CallWith catches it.
        ExExtraGameData more = ExExtraGameData.Read(data.extension) ?? throw new InvalidOperationException("The extension is missing.");
        // Seventeen values that only their position tells apart, so the order must stay.
        return
        [
            $"{data.dataType}", data.roleId, data.roleName, Required(data.roleLevel, "role's level"), $"{data.serverId}", data.serverName,
            Required(data.roleLevelUpTime, "time of the level-up"), Required(data.roleCreateTime, "time of the role's creation"),
            more.onlineTime, $"{data.vip}", more.power, more.roleGender, more.partyId, more.partyName, more.jobId, more.jobName,
            $"{data.coinNum}",
        ];
    });

    /// <summary>
    /// Goes by the code alone: the permissions text isn't used, and other codes are ignored.
    /// </summary>
    public override void RequestPermission(int requestCode, string permissions)
    {
        if (requestCode == AndroidPermissionCode.RECORD_AUDIO)
            Call("requestAudioPermission");
        else if (requestCode == AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE)
            Call("requestExternalStoragePermission");
    }

    public void Exit() => Call("exit");

    public void GuestBind() => Call("guestBind");

    public void ShowCustomer() => Call("showCustomer");

    public void Review() => Call("review");

    public void ShowHistoryAccount() => Call("showHistoryAccount");

    public void SwitchAccount() => Call("switchAccount");

    public void ShowNeverCafe() => Call("showForum");

    /// <summary>True for a guest's account, whatever the name says.</summary>
    public bool IsBandPhone() => Ask<bool>("isGuest");

    /// <summary>This SDK shows no reminders.</summary>
    protected override void Schedule(LocalPushParams reminder) => Log.Info(
        $"pushScheduleLocal__: notifyId:{reminder.notifyId} title:{reminder.title} content:{reminder.content} " +
        $"timeInterval:{reminder.timeInterval}");

    /// <summary>
    /// Takes the store's text only while nothing is kept. With store 0 the first call returns ""
    /// and logs the error; once the store is 1, GetPayAppId returns "10007" and keeps it even if
    /// the store becomes 2.
    /// </summary>
    private string KeepFirst(ref string kept, string ofStore, string error)
    {
        if (kept.Length == 0)
            kept = ofStore;
        if (kept.Length == 0)
            Log.Error($"{error}  {sdkType}");
        return kept;
    }
}
