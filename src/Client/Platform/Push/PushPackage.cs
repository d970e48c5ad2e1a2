namespace Corelay.Platform;

/// <summary>The phone's notification package. On a desktop the stand-in records the calls, and nothing is shown.</summary>
public static class PushPackage
{
    public const string ClassName = "com.android.vexa.tool.LocalPush";

    private const int Builder = 0;

    /// <param name="receiver">The scene object that hears when a notification is opened.</param>
    internal static void Init(string receiver) => Call("init", receiver);

    internal static void Clear(int id) => Call("clearNotificationById", id);

    internal static void ShowAfterDelay(LocalPushParams p, string? extras) =>
        Call("addLocalNotification", Builder, p.content, p.title, p.notifyId, p.timeInterval, extras);

    internal static void ShowAtDate(LocalPushParams p, string? extras) =>
        Call("addLocalNotificationByDate", Builder, p.content, p.title, p.notifyId,
            p.year, p.month, p.day, p.hour, p.minute, p.second, extras);

    private static void Call(string method, params object?[] args) => AndroidTool.CallStatic<object>(ClassName, method, args);
}
