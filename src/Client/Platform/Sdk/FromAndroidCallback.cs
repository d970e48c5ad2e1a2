using Engine;
using static Corelay.Platform.Receivers;

namespace Corelay.Platform;

/// <summary>Receives the results of our own Android layer. The platform side calls the methods by their names.</summary>
public class FromAndroidCallback : Component
{
    public static FromAndroidCallback InitCallback()
    {
        Log.Info("FromAndroidCallback--Callback->InitCallback");
        return Ensure<FromAndroidCallback>("(from_android_callback)");
    }

    public void OnInitSuc() => Heard("Callback->OnInitSuc").OnInitSuc?.Invoke();

    public void OnLoginSuc(string userId) => Heard("------Callback->OnLoginSuc").OnLoginSuc?.Invoke(LoginResult.OfUser(userId));

    /// <summary>To the game a switch of accounts is a logout.</summary>
    public void OnSwitchSuc() => Heard("Callback->OnSwitchLogin").OnLogout?.Invoke();

    public void OnLogoutSuc() => Heard("Callback->OnLogout").OnLogout?.Invoke();

    public void OnPaySuc() => Heard("Callback->OnPaySuc").OnPaySuc?.Invoke();

    public void OnGetAvatarSuc(string path)
    {
        Log.Info($"----Callback->OnGetAvatarSuc:{path}");
        HWUtil.Instance.OnGetAvatar(path);
    }

    /// <summary>The advertising id follows a person about, so it stays out of the log.</summary>
    public void OnGetOaidSuc(string advertisingId)
    {
        Log.Info("----Callback->OnGetOaidSuc:");
        AndroidTool.sOAID = advertisingId;
    }
}
