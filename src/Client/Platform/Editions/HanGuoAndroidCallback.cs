/*
 * Turns the messages of the Korea SDK into events of the game. InitCallback gets the component
 * under a fixed object name, and most messages are then passed to Heard, whose result holds the
 * event to raise. Guest binding and review go instead to the handlers that
 * SDKInterfaceHanGuoSDKExtra keeps. An event without listeners is skipped.
 */
using Engine;
using Sarvil;
using static Corelay.Platform.Receivers;

/// <summary>Receives the results of the Korea edition's SDK. That edition's scripts make it.</summary>
[CustomLuaClass]
public class HanGuoAndroidCallback : Component
{
    public static HanGuoAndroidCallback InitCallback()
    {
        Log.Info("HanGuoAndroidCallback--Callback->InitCallback");
        return Ensure<HanGuoAndroidCallback>("zorv_ko_android_callback");
    }

    public void OnInitSuccess() => Heard("Callback->OnInitSuc").OnInitSuc?.Invoke();

    public void OnLoginSuccess(string? userId) => Heard("------Callback->OnLoginSuc").OnLoginSuc?.Invoke(LoginResult.OfUser(userId));

    /// <summary>
    /// Marked as a switch, so that listeners can tell it from a plain login.
    /// </summary>
    public void OnSwitchAccountSuccess(string? userId) =>
        Heard("------Callback->OnSwitchAccountSuccess").OnSwitchSuc?.Invoke(LoginResult.OfUser(userId, isSwitch: true));

    public void onLogoutSuccess() => Heard("Callback->onLogoutSuccess").OnLogout?.Invoke();

    /// <summary>
    /// Both permission messages raise the same event; the code tells the listener which one was
    /// granted.
    /// </summary>
    public void OnRequestAudioPermissionSuccess() =>
        Heard("Callback->OnRequestAudioPermissionSuccess").OnRequestPermissionSuc?.Invoke(AndroidPermissionCode.RECORD_AUDIO);

    public void OnRequestExternalStoragePermissionSuccess() => Heard("Callback->OnRequestExternalStoragePermissionSuccess")
        .OnRequestPermissionSuc?.Invoke(AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE);

    public void OnGuestBindSuccess() => SDKInterfaceHanGuoSDKExtra.onGuestBindSuccess?.Invoke();

    public void OnInAppReviewSuccess() => SDKInterfaceHanGuoSDKExtra.onInAppReviewSuccess?.Invoke();
}
