/*
 * Answers platform calls from a dictionary keyed by target and method name, and keeps a bounded
 * record of them. The constructor fills the dictionary, and later entries replace earlier ones.
 * New, Call and CallStatic meet in the private Call, which records first and then looks up the
 * answer. Results that a phone would deliver later go through Report and Send to a scene object,
 * so they arrive after the call itself has returned null.
 */
using System.Text.Json;

namespace Engine;

/// <summary>One call that reached the stand-in.</summary>
public sealed record DeviceCall(string Target, string Method, object?[] Arguments);

/// <summary>Takes the place of a phone's platform side: answers from a table, does nothing else, and keeps a record.</summary>
public sealed class DeviceStandIn : DeviceBridge
{
    public const string ActivityName = "activity";
    /// <summary>
    /// Report sends to the scene object of this name, and ReportStart holds back until one exists.
    /// </summary>
    private const string ResultReceiver = "(ulvosdk_callback)";
    private const string DeviceUtility = "com.android.vexa.tool.DeviceUtil";
    private const string ManifestUtility = "com.android.vexa.tool.ManifestUtil";
    private const string SystemLog = "android.util.Log";
    private const string AdReporter = "com.qtx.zandle.ZandleManagerAlias";
    private const int PermissionGranted = 0;
    private const int CallsKept = 1000;

    /// <summary>
    /// Both names must match exactly, including case: "isEmulator" and "GetWifiLevel" differ in
    /// style on purpose of the lookup. A pair without an entry answers null.
    /// </summary>
    private readonly Dictionary<(string Target, string Method), Func<object?[], object?>> _answers = [];
    private readonly List<DeviceCall> _calls = [];

    public DeviceStandIn(Runtime runtime)
    {
        // The values are texts, "false" and "18" included, because the dictionary is serialised as
        // text to text. The lambda runs at each login, so the id is read then and not in the
        // constructor.
        Answer(ActivityName, "login", _ => Report("OnLoginSuc", JsonSerializer.Serialize(new Dictionary<string, string>
        {
            ["isSwitchAccount"] = "false",
            ["userId"] = runtime.Device.UniqueId,
            ["username"] = Environment.UserName,
            ["loginSign"] = "",
            ["age"] = "18",
        })));
        Answer(ActivityName, "logout", _ => Report("OnLogout"));
        Answer(ActivityName, "pay", _ => Report("OnPaySuc"));
        // Sends the first argument back as the result; a call without arguments throws.
        Answer(ActivityName, "requestPermission", a => Report("OnRequestPermissionSuc", $"{a[0]}"));
        Answer(ActivityName, "checkSelfPermission", _ => PermissionGranted);
        Answer(ActivityName, "isSupportExit", _ => true);
        Answer(ActivityName, "exit", _ =>
        {
            runtime.Quit();
            return null;
        });
        Answer(ActivityName, "getSpId", _ => "");
        Answer(ActivityName, "getGameCustomParam", _ => "");

        Answer(DeviceUtility, "isEmulator", _ => false);
        Answer(DeviceUtility, "GetWifiLevel", _ => 4);
        Answer(DeviceUtility, "GetCurBatteryVal", _ => 100);
        Answer(DeviceUtility, "GetMobilePhoneNetWorkLevel", _ => 4);
        foreach (string unknown in (string[])["getCountryCode", "getPhoneNumber", "getImei", "GetOAID"])
            Answer(DeviceUtility, unknown, _ => "");
        // Gives the last argument back: a call with ("channel", "none") answers "none". An empty
        // argument list throws.
        Answer(ManifestUtility, "getString", a => a[^1]);
        // The handle bears the class name, so calls on the instance are looked up under the same
        // target as static ones.
        Answer(AdReporter, "getInstance", _ => new DeviceHandle(AdReporter));
        foreach (string level in (string[])["i", "w", "e"])
            Answer(SystemLog, level, a => WriteLine(level, a));
    }

    public override DeviceHandle? Activity { get; } = new(ActivityName);

    /// <summary>Plays a platform SDK also in a program without the built-in resource "SDK". Set it before the first frame.</summary>
    public bool ReportsStart { get; set; }

    /// <summary>The last ones, in order.</summary>
    public IReadOnlyList<DeviceCall> Calls => _calls;

    /// <summary>Changes what a method answers. The target is "activity" or a class name.</summary>
    public void Answer(string target, string method, Func<object?[], object?> answer) => _answers[(target, method)] = answer;

    public override DeviceHandle Class(string dottedName) => new(dottedName);

    /// <summary>
    /// Recorded as a method called "new", whose answer is dropped. Instances of one class share its
    /// answers, since a handle carries only the name.
    /// </summary>
    public override DeviceHandle New(string className, params object?[] arguments)
    {
        Call(className, "new", arguments);
        return new DeviceHandle(className);
    }

    public override object? Call(DeviceHandle target, string method, params object?[] arguments) => Call(target.Name, method, arguments);

    public override object? CallStatic(DeviceHandle type, string method, params object?[] arguments) => Call(type.Name, method, arguments);

    public override void Release(DeviceHandle handle) { }

    /// <summary>An edition with a platform SDK begins only when that has reported its start: as soon as somebody listens.</summary>
    internal void ReportStart(Runtime runtime)
    {
        if (!ReportsStart && !runtime.Assets.HasBuiltIn("SDK"))
            return;
        // Posts itself again until the receiver is found, then reports a single time and stops.
        if (SceneObject.Find(ResultReceiver) is null)
            runtime.Post(() => ReportStart(runtime));
        else
            Report("OnInitSuc");
    }

    private object? Call(string target, string method, object?[] arguments)
    {
        // Drops the older half at once instead of one entry per call: at 1000 records the first
        // 500 go, and the new one makes 501.
        if (_calls.Count >= CallsKept)
            _calls.RemoveRange(0, CallsKept / 2);
        // Recorded before the answer runs, so calls that throw or have no answer appear too.
        _calls.Add(new DeviceCall(target, method, arguments));
        return _answers.TryGetValue((target, method), out Func<object?[], object?>? answer) ? answer(arguments) : null;
    }

    /// <summary>
    /// Returns null so that a table entry can consist of this call alone.
    /// </summary>
    private object? Report(string method, string text = "")
    {
        Send(ResultReceiver, method, text);
        return null;
    }

    /// <summary>
    /// Level "w" with the arguments ("Net", "lost") prints "w Net: lost".
    /// </summary>
    private static object? WriteLine(string level, object?[] arguments)
    {
        Log.Print(Console.Out, $"{level} {string.Join(": ", arguments)}");
        return 0;
    }
}
