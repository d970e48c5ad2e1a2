using System.Globalization;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Engine;

// The device, its network and the edition's channel.
public static partial class Util
{
    private static readonly string[] s_networks = ["2G/3G/4G", "Wifi", "NotConnected"];
    private static string s_mac = "";

    private static Device Device => Runtime.Current.Device;

    public static bool NetAvailable => Device.NetworkReach != 0;

    public static bool IsWifi => Device.NetworkReach == 2;

    /// <summary>0 through the carrier, 1 through a local network, 2 not at all.</summary>
    public static int GetNetInfo() => Device.NetworkReach switch { 1 => 0, 2 => 1, _ => 2 };

    public static string GetNetStr() => s_networks[GetNetInfo()];

    /// <summary>The third address of this machine, where phones keep the outer one; else the first that others can reach, or "".</summary>
    public static string GetIpAddress()
    {
        IPAddress[] addresses;
        try
        {
            addresses = Dns.GetHostAddresses(Dns.GetHostName());
        }
        catch (SocketException e)
        {
            // Some machines can't look up their own name.
            Engine.Log.Info(e.Message);
            return "";
        }
        IPAddress? address = addresses.Length > 2 ? addresses[2] : addresses.FirstOrDefault(a => !IPAddress.IsLoopback(a));
        return address?.ToString() ?? "";
    }

    /// <summary>Four numbers with dots between, a byte for each.</summary>
    public static long IpToLong(string ip)
    {
        string[] parts = ip.Split('.');
        long Part(int i) => long.Parse(parts[i], CultureInfo.InvariantCulture);
        return (Part(0) << 24) | (Part(1) << 16) | (Part(2) << 8) | Part(3);
    }

    /// <summary>The hardware address of the first network card, or "notfound".</summary>
    public static string GetMac()
    {
        if (s_mac.Length > 0)
            return s_mac;
        try
        {
            // Linux gives the loopback an address of zeros.
            s_mac = NetworkInterface.GetAllNetworkInterfaces()
                .Where(network => network.NetworkInterfaceType != NetworkInterfaceType.Loopback)
                .Select(network => network.GetPhysicalAddress().ToString())
                .FirstOrDefault(address => address.Length > 0, "notfound");
        }
        catch (NetworkInformationException e)
        {
            Engine.Log.Info(e.Message);
            s_mac = "notfound";
        }
        return s_mac;
    }

    public static string GetDeviceId() => Device.UniqueId;
    public static string GetOsVer() => Device.SystemText;
    public static string GetDeviceName() => Device.Name;
    public static string GetDeviceModelName() => Export2Lua.IsSimulate() ? "Simulate" : Device.Model;

    /// <summary>0 unknown, 1 phone or tablet, 2 console, 3 desktop.</summary>
    public static int GetDeviceType() => Device.DeviceType;
    public static string GetDeviceCpu() => Device.ProcessorName;

    // Null when the platform has no answer.
    public static string? GetPhoneNum() => AndroidTool.SDKCall<string>("getPhoneNumber", AndroidTool.aContext);
    public static string? GetPhoneImei() => AndroidTool.SDKCall<string>("getImei", AndroidTool.aContext);
    public static string? GetCountryCode() => AndroidTool.SDKCall<string>("getCountryCode", AndroidTool.aContext);
    public static string? GetOAID() => AndroidTool.SDKCall<string>("GetOAID");
    public static void OpenPackage(string pkgName) => AndroidTool.SDKCall("OpenPackage", pkgName);

    // The same answer in every edition.
    public static string GetPhoneIdfa() => "";
    public static string GetDeviceOperators() => "CHINA MOBILE";
    public static string GetGroup() => "az";
    public static int GetIosTimePingShen() => 0;
    public static int GetSDKLoginType() => 0;
    public static bool IsIphoneX() => false;

    /// <summary>The id of the channel through which this edition reached the player.</summary>
    public static string GetChannel()
    {
        if (State.Channel.Length == 0)
            State.Channel = SystemDefine.usingSdk ? SdkChannel() : OwnChannel();
        if (State.Channel.Length == 0)
            State.Channel = SystemDefine.sDefaultChanel;
        return State.Channel;
    }

    public static string GetSpeRes() => State.SpeRes ??= GetGameCustomParam(SystemParamDefine.sSpeResKey) ?? "";

    public static string GetUniteSPID() => GetGameCustomParam(SystemParamDefine.sUniteSPID) ?? "";

    public static string? GetGameCustomParam(string key) => UlvoSDKInterface.Instance.GetGameCustomParam(key);

    public static bool UsingSDK() => SystemDefine.usingSdk;
    public static bool IsHaiWai() => SystemDefine.bHaiWai;
    public static int GetPkgCountyCode() => SystemDefine.ePkgCountyCode;
    public static long GetVersion() => SystemDefine.version;
    public static bool HasAndroidLiuhai() => SystemDefine.bLiuhaiPing;
    public static string GetIOSAppID() => SystemDefine.IOSAppId;
    public static string GetIOSAppClientSecret() => SystemDefine.IOSAppClientSecret;

    private static string OwnChannel() => Runtime.Current.Assets.BuiltIn<TextAsset>("SPID")?.Text ?? DeploymentSettings.Current.SpId;

    /// <summary>What the package's manifest says counts before what the SDK says.</summary>
    private static string SdkChannel()
    {
        string id = UlvoSDKInterface.Instance.GetSpId() ?? "";
        string? manifest = AndroidTool.ManifestCall<string>("getString", AndroidTool.aContext, "SPID", id);
        return string.IsNullOrEmpty(manifest) ? id : manifest;
    }
}
