/*
 * Registers script functions for four results of the Korea SDK. Account switches and logouts are
 * added to the events of the current UlvoSDKInterface; guest binding and review go to a Handlers
 * object that the current Runtime holds, where HanGuoAndroidCallback raises them.
 */
using Engine;
using Sarvil;

/// <summary>What only the Korea edition's scripts call. They hear its results; the requests are for iOS and reach no SDK here.</summary>
[CustomLuaClass]
public class SDKInterfaceHanGuoSDKExtra
{
    internal delegate void HanGuoBindHandler();

    /// <summary>
    /// Passes through to the runtime's state, so += reads the delegate, combines it and writes it
    /// back.
    /// </summary>
    internal static HanGuoBindHandler? onGuestBindSuccess { get => State.GuestBound; set => State.GuestBound = value; }

    internal static HanGuoBindHandler? onInAppReviewSuccess { get => State.Reviewed; set => State.Reviewed = value; }

    private static Handlers State => Runtime.Current.Get<Handlers>();

    /// <summary>
    /// The login result isn't passed on; the script function gets no arguments. Each call adds a
    /// function beside the earlier ones, as in the other setters.
    /// </summary>
    public static void SetOnSwitchAccountSuccessHandle(LuaFunction? fn) => UlvoSDKInterface.Instance.OnSwitchSuc += _ => fn?.call();

    public static void SetOnLogoutSuccessHandle(LuaFunction? fn) => UlvoSDKInterface.Instance.OnLogout += () => fn?.call();

    public static void SetOnGuestBindSuccessHandle(LuaFunction? fn) => onGuestBindSuccess += () => fn?.call();

    public static void SetOnInAppReviewSuccessHandle(LuaFunction? fn) => onInAppReviewSuccess += () => fn?.call();

    /// <summary>Counts as reviewed at once.</summary>
    public static void Review() => onInAppReviewSuccess?.Invoke();

    /// <summary>
    /// A fixed answer; no SDK is asked.
    /// </summary>
    public static bool IsBandPhone() => true;

    /// <summary>
    /// Sends nothing and doesn't read the data, so null is accepted.
    /// </summary>
    public static void SubmitExtraData(ExtraGameData? data) => Log.Error("func should not exits here! except ios platform");

    public static void Exit() { }

    public static void GuestBind() { }

    public static void ShowCustomer() { }

    public static void ShowHistoryAccount() { }

    public static void SwitchAccount() { }

    public static void ShowNeverCafe() { }

    internal static void logDoFunc() { }

    /// <summary>
    /// Held through the Runtime and not in static fields, so the handlers belong to that runtime.
    /// </summary>
    private sealed class Handlers
    {
        public HanGuoBindHandler? GuestBound;
        public HanGuoBindHandler? Reviewed;
    }
}
