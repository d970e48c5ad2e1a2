/*
 * Turns messages from the platform side into handler calls. InitCallback must have put the
 * component on its scene object before a message can arrive. The general results go through Heard,
 * which logs them and gives the current adapter, whose handlers are then invoked; the Taiwan
 * results go to that extension's handlers without a log line. Arguments arrive as text and are
 * parsed here, and a text that doesn't parse is logged and reaches no handler.
 */
using Engine;
using static Corelay.Platform.Receivers;

namespace Corelay.Platform;

/// <summary>Receives the results of the platform SDK. The platform side calls the methods by their names.</summary>
public class UlvoSDKCallback : Component
{
    /// <summary>
    /// Messages are addressed to a scene object by name, so this must equal the name that the
    /// platform side uses.
    /// </summary>
    internal const string ObjectName = "(ulvosdk_callback)";

    private bool _hasSdkStarted;

    /// <summary>The SDK has reported its start.</summary>
    public static bool bInitComplete => Runtime.Current.Find<UlvoSDKCallback>() is { _hasSdkStarted: true };

    private static PlimmSDK_ExtTaiWan Taiwan => PlimmSDK_ExtTaiWan.Instance;

    public static UlvoSDKCallback InitCallback()
    {
        Log.Info("Callback->InitCallback");
        return Ensure<UlvoSDKCallback>(ObjectName);
    }

    public void OnInitSuc()
    {
        // Set before the handlers run, so one that reads bInitComplete already sees true.
        _hasSdkStarted = true;
        Heard("Callback->OnInitSuc").OnInitSuc?.Invoke();
    }

    public void OnLoginSuc(string json)
    {
        UlvoSDKInterface sdk = Heard("Callback->OnLoginSuc");
        // The text itself stays out of the log, since a login result holds personal data.
        if (LoginResult.Parse(json) is not { } result)
            Log.Info("The login result parse error.");
        else if (result.isSwitchAccount)
            sdk.OnSwitchSuc?.Invoke(result);
        else
            sdk.OnLoginSuc?.Invoke(result);
    }

    /// <summary>The player leaves his account for another. To the game that is a logout; the new login follows by itself.</summary>
    public void OnSwitchLogin() => Heard("Callback->OnSwitchLogin").OnLogout?.Invoke();

    public void OnLogout() => Heard("Callback->OnLogout").OnLogout?.Invoke();

    public void OnPaySuc() => Heard("Callback->OnPaySuc").OnPaySuc?.Invoke();

    public void OnRequestPermissionSuc(string requestCode)
    {
        if (Heard("Callback->OnRequestPermissionSuc").OnRequestPermissionSuc is not { } handler)
            return;
        // "7" calls handler(7); "x" is only logged.
        if (int.TryParse(requestCode, out int code))
            handler(code);
        else
            Log.Info($"Callback->OnRequestPermissionSuc requestCode error:{requestCode}");
    }

    /// <param name="stateCode">"1": the display has a cut-out.</param>
    public void OnGetNotchScreenSuc(string stateCode)
    {
        UlvoSDKInterface sdk = Heard("Callback->OnGetNotchScreenSuc");
        // Compared as text and ahead of the handler check, so the adapter is told of a cut-out
        // even when nobody listens. "1" does both: setNotchScreen, then handlers(1).
        if (stateCode == "1")
            sdk.setNotchScreen();
        if (sdk.OnGetNotchScreenSuc is not { } handlers)
            return;
        if (int.TryParse(stateCode, out int state))
            handlers(state);
        else
            Log.Info($"Callback->OnGetNotchScreenSuc stateCode error:{stateCode}");
    }

    public void HadBindPhone() => Taiwan.OnHadBindPhone?.Invoke();

    public void UnBindPhone() => Taiwan.OnUnBindPhone?.Invoke();

    public void HadBindAccount() => Taiwan.OnHadBindAccount?.Invoke();

    public void UnBindAccount() => Taiwan.OUnBindAccount?.Invoke();

    public void OnLocalShareSuc() => Taiwan.OnLocalShareSuc?.Invoke();

    public void OnLinkUrlShareSuc() => Taiwan.OnLinkUrlShareSuc?.Invoke();

    public void OnRequestExternalStoragePermissionSuccess() => Taiwan.OnRequestExternalStoragePermissionSuccess?.Invoke();
}
