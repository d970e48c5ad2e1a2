using Engine;

namespace Corelay.Platform;

public delegate void AndroidLuaCallBackStr(string text);

/// <summary>Receives what the web window and the real-name check answer to the scripts.</summary>
public class AndroidExtraUtil : Component
{
    public static AndroidLuaCallBackStr? fAndroidLuaCallBackStrCall { get => State.WebWindow; set => State.WebWindow = value; }

    public static AndroidLuaCallBackStr? fAndroidLuaCallBackRealNameCall { get => State.RealName; set => State.RealName = value; }

    private static Handlers State => Runtime.Current.Get<Handlers>();

    public static AndroidExtraUtil InitCallback()
    {
        Log.Info("AndroidExtraUtil--Callback->InitCallback");
        return Receivers.Ensure<AndroidExtraUtil>("(AndroidExtraUtil)");
    }

    public static void CheckInit()
    {
        if (!Runtime.Current.Find<AndroidExtraUtil>().IsAlive())
            InitCallback();
    }

    public void OpenUrlWindwCallBack(string result)
    {
        Log.Info($"----Callback->OpenUrlWindwCallBack:{result}");
        fAndroidLuaCallBackStrCall?.Invoke(result);
    }

    /// <summary>The result holds a name and an identity number, so it stays out of the log.</summary>
    public void OnrealNameCallBack(string result)
    {
        Log.Info("----Callback->OnrealNameCallBack:");
        fAndroidLuaCallBackRealNameCall?.Invoke(result);
    }

    private sealed class Handlers
    {
        public AndroidLuaCallBackStr? WebWindow;
        public AndroidLuaCallBackStr? RealName;
    }
}
