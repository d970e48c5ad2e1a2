using Engine;

namespace Corelay.Platform;

public delegate void AndroidOrientationChange(int orientation);

/// <summary>
/// Calls the phone's activity and helper classes by name; on a desktop the engine's stand-in answers. No call throws:
/// a failure is logged and gives false, 0 or null.
/// </summary>
public sealed class AndroidTool
{
    private const string DeviceUtil = "com.android.vexa.tool.DeviceUtil";
    private const string ManifestUtil = "com.android.vexa.tool.ManifestUtil";
    private const string AdManager = "com.qtx.zandle.ZandleManagerAlias";
    private const string MediaScanner = "android.media.MediaScannerConnection";

    private readonly Dictionary<string, DeviceHandle> _classes = [];
    private DeviceHandle? _context;
    private DeviceHandle? _adManager;
    private DeviceHandle? _mediaScanner;
    private AndroidOrientationChange? _orientationChange;
    private string _advertisingId = "";

    private AndroidTool() => Guard<object>("InitOAID", () => Bridge.CallStatic(Class(DeviceUtil), "InitOAID", Context));

    public static AndroidTool instance => Runtime.Current.Get(static () => new AndroidTool());

    public static AndroidOrientationChange? fAndroidOrientationChange
    {
        get => instance._orientationChange;
        set => instance._orientationChange = value;
    }

    /// <summary>The device's advertising id; empty until the platform side has reported it.</summary>
    public static string sOAID { get => instance._advertisingId; set => instance._advertisingId = value; }

    /// <summary>The current activity. While there is none, every read asks again.</summary>
    public static DeviceHandle? aContext => instance.Context;

    public static DeviceHandle ajcDeviceUtil => instance.Class(DeviceUtil);

    public static DeviceHandle aManifestUtil => instance.Class(ManifestUtil);

    private static DeviceBridge Bridge => Runtime.Current.Bridge;

    private DeviceHandle? Context => _context ??= Guard<DeviceHandle>("currentActivity", () => Bridge.Activity);

    /// <summary>A static method of the device utility.</summary>
    public static T? SDKCall<T>(string method, params object?[] args) => CallStatic<T>(DeviceUtil, method, args);

    public static void SDKCall(string method, params object?[] args) => SDKCall<object>(method, args);

    /// <summary>A static method of the manifest reader.</summary>
    public static T? ManifestCall<T>(string method, params object?[] args) => CallStatic<T>(ManifestUtil, method, args);

    /// <summary>A method of the activity.</summary>
    public static T? Call<T>(string method, params object?[] args) =>
        Guard<T>(method, () => Bridge.Call(aContext ?? throw new InvalidOperationException("There is no activity."), method, args));

    public static void Call(string method, params object?[] args) => Call<object>(method, args);

    /// <summary>Gets the object that takes ad-attribution reports. False when there is none.</summary>
    public static bool InitNewAd()
    {
        instance._adManager = Guard<DeviceHandle>("getInstance", () =>
        {
            DeviceHandle type = Bridge.Class(AdManager);
            try
            {
                return Bridge.CallStatic(type, "getInstance");
            }
            finally
            {
                Bridge.Release(type);
            }
        });
        return instance._adManager is not null;
    }

    /// <summary>Nothing happens before <see cref="InitNewAd"/>.</summary>
    public static void NewAdManagerCall(string method, params object?[] args)
    {
        if (instance._adManager is { } reporter)
            Guard<object>(method, () => Bridge.Call(reporter, method, args));
    }

    /// <summary>Has the files indexed, so that the gallery shows them.</summary>
    public static void ScanFile(string[] paths) => Guard<object>("scanFile", () =>
    {
        DeviceHandle scanner = instance._mediaScanner ??= Bridge.New(MediaScanner, aContext, null);
        return Bridge.CallStatic(scanner, "scanFile", aContext, paths, null, null);
    });

    /// <summary>A static method of any class, which is looked up once.</summary>
    internal static T? CallStatic<T>(string className, string method, params object?[] args) =>
        Guard<T>(method, () => Bridge.CallStatic(instance.Class(className), method, args));

    /// <summary>The arguments may be personal, so a failure names only the method.</summary>
    internal static T? Guard<T>(string method, Func<object?> call)
    {
        try
        {
            return call() is T result ? result : default;
        }
        catch (Exception e)
        {
            Log.Exception(e, $"The platform call \"{method}\"");
            return default;
        }
    }

    private DeviceHandle Class(string name) =>
        _classes.TryGetValue(name, out DeviceHandle? known) ? known : _classes[name] = Bridge.Class(name);
}
