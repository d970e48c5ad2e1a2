using Engine;

namespace Client.Tests.Platform;

/// <summary>The phone's side of a test: what it was asked, and what it sends.</summary>
internal static class StandIn
{
    public const string Activity = DeviceStandIn.ActivityName;
    public const string DeviceUtil = "com.android.vexa.tool.DeviceUtil";

    public static DeviceStandIn Phone => (DeviceStandIn)Runtime.Current.Bridge;

    /// <summary>The calls that it gets meanwhile, as "method(1,'text',null,activity)". The helper classes' own start is left out.</summary>
    public static string[] CallsOf(Action action)
    {
        _ = AndroidTool.instance;
        int before = Phone.Calls.Count;
        action();
        return [.. Phone.Calls.Skip(before).Select(call => $"{call.Method}({string.Join(',', call.Arguments.Select(Shown))})")];
    }

    public static void Fails(string target, string method) => Phone.Answer(target, method, _ => throw new IOException("the phone says no"));

    public static void Sends(this TestRun run, string receiver, string method, string text = "")
    {
        Phone.Send(receiver, method, text);
        run.Frames(1);
    }

    public static bool Logged(this TestRun run, string part) => run.Entries.Exists(e => e.Text.Contains(part, StringComparison.Ordinal));

    private static string Shown(object? value) => value switch
    {
        null => "null",
        string text => $"'{text}'",
        string[] texts => $"[{string.Join(',', texts.Select(Path.GetFileName))}]",
        DeviceHandle handle => handle.Name,
        _ => $"{value}",
    };
}
