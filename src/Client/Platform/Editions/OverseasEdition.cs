using Engine;

namespace Corelay.Platform;

/// <summary>
/// What the Taiwan and Korea editions share. Their activities take rows of texts where the generic one takes JSON, and are only
/// called when the build has an SDK. They schedule reminders from the stored schedule.
/// </summary>
public abstract class OverseasEdition : UlvoSDKInterface
{
    private string? _userIdPrefix;

    /// <summary>The activity.</summary>
    public DeviceHandle? ajoObj => SystemDefine.usingSdk ? AndroidTool.aContext : null;

    /// <summary>What the game puts before the SDK's account ids.</summary>
    public string userIdPrefix =>
        _userIdPrefix ??= $"{(GetGameCustomParam(SystemParamDefine.sUniteSPID) is { Length: > 0 } united ? united : GetSpId())}_";

    /// <summary>Names the region's resources.</summary>
    protected abstract string ResourceKey { get; }

    /// <summary>The one channel id for all the stores of the region.</summary>
    protected abstract string UnitedChannel { get; }

    public override void Init() => Log.Info($"{GetType().Name}::Init");

    public override void Login() => Call("login");

    public override void Logout() => Call("logout");

    public override bool SDKExit() => false;

    public override bool IsSupportExit() => false;

    public override bool HasUserCenter() => false;

    public override void ShowUserCenter() { }

    public override void setNotchScreen() { }

    public override string GetGameCustomParam(string key) =>
        key == SystemParamDefine.sSpeResKey ? ResourceKey : key == SystemParamDefine.sUniteSPID ? UnitedChannel : "";

    public void onRoleLogout() => Call("onRoleLogout");

    /// <summary>Stores the reminder and schedules the nearest one of its id.</summary>
    public void AddLocalPushNotification(LocalPushParams param)
    {
        CatchPushNotifyMsg.PushMsg(param);
        if (CatchPushNotifyMsg.GetNearlyNotifyMsg(param.notifyId) is { } nearest)
            Schedule(nearest);
        else
            Log.Info($"error! can't found {param.notifyId}");
    }

    public void ClearNotificationById(int nNoticeID) => CatchPushNotifyMsg.ClearNotificationById(nNoticeID);

    protected abstract void Schedule(LocalPushParams reminder);

    protected static void Call(string method, params object?[] args) => Ask<object>(method, args);

    /// <summary>For arguments that a record may lack: what goes wrong in making them is logged, and nothing is sent.</summary>
    protected static void CallWith(string method, Func<object?[]> makeArgs)
    {
        if (SystemDefine.usingSdk && AndroidTool.Guard<object?[]>(method, makeArgs) is { } args)
            Call(method, args);
    }

    protected static T? Ask<T>(string method, params object?[] args) => SystemDefine.usingSdk ? AndroidTool.Call<T>(method, args) : default;

    protected static string Required(string? value, string what) =>
        value ?? throw new InvalidOperationException($"The {what} is missing.");
}
