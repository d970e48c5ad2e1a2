using System.Text.Json;
using Engine;

namespace Corelay.Platform;

/// <summary>Hands reminders to the phone, and hears through which one the player opened the game.</summary>
public class NotifyPushMono : Component
{
    /// <summary>The extras of the notification that opened the game, until the scripts take them.</summary>
    public static Dictionary<string, string?>? openActiveParam { get => State.Extras; set => State.Extras = value; }

    private static RunState State => Runtime.Current.Get<RunState>();

    /// <summary>Takes the place of the reminder with the same id.</summary>
    public static void AddLocalPushNotification(LocalPushParams param)
    {
        string? extras = param.extras is null ? null : PlatformJson.Write(param.extras);
        PushPackage.Clear(param.notifyId);
        if (param.timeInterval < 1)
            PushPackage.ShowAtDate(param, extras);
        else
            PushPackage.ShowAfterDelay(param, extras);
    }

    // These three are for iOS, which has notifications of its own. Elsewhere they do nothing.
    public static void NotificationIOSMessage(string title, string message, int hour, int min, int sec, bool isRepeatDay) =>
        NotificationMessage(title, message, Runtime.Current.Clock.Now.Date + new TimeSpan(hour, min, sec), isRepeatDay);

    public static void NotificationMessage(string title, string message, DateTime newDate, bool isRepeatDay) { }

    public void CleanNotification() { }

    public void InitPush(string receiver) => PushPackage.Init(receiver);

    /// <summary>The push package calls it by this name.</summary>
    public void OnOpenNotification(string jsonStr)
    {
        if (PlatformJson.ReadObject(PlatformJson.ReadObject(jsonStr)?.Text("extras")) is not { } extras)
            return;
        openActiveParam = [];
        foreach (JsonProperty extra in extras.EnumerateObject())
            openActiveParam[extra.Name] = extra.Value.Text();
    }

    protected override void OnFirstFrame() => InitPush(Name);

    private sealed class RunState
    {
        public Dictionary<string, string?>? Extras;
    }
}
