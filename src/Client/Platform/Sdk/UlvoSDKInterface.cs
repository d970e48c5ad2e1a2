using Engine;

namespace Corelay.Platform;

public delegate void InitSucHandler();

public delegate void LoginSucHandler(LoginResult result);

public delegate void SwitchSucHandler(LoginResult result);

public delegate void LogoutHandler();

public delegate void PaySucHandler();

public delegate void RequestPermissionHandler(int requestCode);

public delegate void GetNotchScreenHandler(int state);

/// <summary>
/// The publisher's platform SDK: login, role reports, payment, permissions. Each edition has its adapter. No operation throws or waits:
/// results come later, as messages to a receiver such as <see cref="UlvoSDKCallback"/>, which calls the handlers here.
/// </summary>
public abstract class UlvoSDKInterface
{
    public InitSucHandler? OnInitSuc;
    public LoginSucHandler? OnLoginSuc;
    public SwitchSucHandler? OnSwitchSuc;
    public LogoutHandler? OnLogout;
    public PaySucHandler? OnPaySuc;
    public GetNotchScreenHandler? OnGetNotchScreenSuc;

    /// <summary>One slot, unlike the others: whoever asks for a permission puts his handler in the place of the last.</summary>
    public RequestPermissionHandler? OnRequestPermissionSuc;

    /// <summary>The generic Android adapter, unless an edition sets its own before the first read. The first one stays.</summary>
    public static UlvoSDKInterface Instance
    {
        get => Runtime.Current.Get<UlvoSDKInterface>(static () => new SDKInterfaceAndroid());
        set => Runtime.Current.Get(() => value);
    }

    public abstract void Init();

    public abstract void Login();

    public abstract void Logout();

    /// <summary>Reports an event in a role's life.</summary>
    public abstract void SubmitExtraData(ExtraGameData data);

    /// <summary>Offers the SDK's exit dialog. True when the SDK has taken over the exit.</summary>
    public abstract bool SDKExit();

    public abstract void Pay(PayParams data);

    public abstract bool IsSupportExit();

    public abstract bool HasUserCenter();

    public abstract void ShowUserCenter();

    /// <summary>The channel that this installation came through. Null or empty: not set.</summary>
    public abstract string? GetSpId();

    /// <summary>See <see cref="SystemParamDefine"/> for keys. Null or empty: not set.</summary>
    public abstract string? GetGameCustomParam(string key);

    /// <param name="requestCode">Comes back with the answer.</param>
    /// <param name="permissions">Several are joined by "|".</param>
    public abstract void RequestPermission(int requestCode, string permissions);

    public abstract void setNotchScreen();
}
