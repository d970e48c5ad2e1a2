using Engine;
using static Corelay.Platform.Receivers;

namespace Corelay.Platform;

/// <summary>Receives the results of the Taiwan edition's SDK. The platform side calls the methods by their names.</summary>
public class TaiWanAndroidCallback : Component
{
    public static TaiWanAndroidCallback InitCallback()
    {
        Log.Info("TaiWanAndroidCallback--Callback->InitCallback");
        return Ensure<TaiWanAndroidCallback>("zorv_gt_android_callback");
    }

    public void OnInitSuccess() => Heard("Callback->OnInitSuc").OnInitSuc?.Invoke();

    public void OnLoginSuccess(string userId) => Heard("------Callback->OnLoginSuc").OnLoginSuc?.Invoke(LoginResult.OfUser(userId));

    public void OnLogoutSuccess() => Heard("Callback->OnLogout").OnLogout?.Invoke();

    public void OnRequestAudioPermissionSuccess() =>
        Heard("Callback->OnRequestAudioPermissionSuccess").OnRequestPermissionSuc?.Invoke(AndroidPermissionCode.RECORD_AUDIO);

    /// <summary>The handlers for pictures and those for links both hear of it, whatever was shared.</summary>
    public void OnShareSuccess()
    {
        UlvoSDKCallback generic = Forward("Callback->OnShareSuccess");
        generic.OnLocalShareSuc();
        generic.OnLinkUrlShareSuc();
    }

    public void PhoneBound() => Forward("Callback->PhoneBound").HadBindPhone();

    public void PhoneUnbound() => Forward("Callback->PhoneUnbound").UnBindPhone();

    public void PhoneBindSuccess() => Forward("Callback->PhoneBindSuccess").HadBindPhone();

    public void PhoneBindFailed() => Forward("Callback->PhoneBindFailed").UnBindPhone();

    public void OnRequestExternalStoragePermissionSuccess() =>
        Forward("Callback->OnRequestExternalStoragePermissionSuccess").OnRequestExternalStoragePermissionSuccess();

    private static UlvoSDKCallback Forward(string logLine)
    {
        Log.Info(logLine);
        return UlvoSDKCallback.InitCallback();
    }
}
