using System.Globalization;
using System.Net.NetworkInformation;
using System.Runtime.InteropServices;

namespace Engine;

public enum DevicePlatform
{
    Linux,
    Windows,
    Mac,
    Android,
    Ios,
    Web,
}

/// <summary>Facts about the machine. Those that differ on a phone can be set, so that its paths can be tried.</summary>
public sealed class Device
{
    private const string IdKey = "installation";
    private readonly StoredSettings _settings;
    private int? _reach;
    private bool _isAnyNetworkUp;
    private double _networkReadAt = double.NegativeInfinity;

    internal Device(StoredSettings settings, DevicePlatform? platform)
    {
        _settings = settings;
        Platform = platform
            ?? (OperatingSystem.IsWindows() ? DevicePlatform.Windows
                : OperatingSystem.IsMacOS() ? DevicePlatform.Mac : DevicePlatform.Linux);
        MemoryMegabytes = (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);
        ProcessorName = ProcessorFact("model name") ?? RuntimeInformation.ProcessArchitecture.ToString();
        ProcessorMegahertz = double.TryParse(ProcessorFact("cpu MHz"), CultureInfo.InvariantCulture, out double mhz) ? (int)mhz : 0;
    }

    public DevicePlatform Platform { get; set; }

    /// <summary>0 none, 1 carrier, 2 local network.</summary>
    public int NetworkReach { get => _reach ?? (IsAnyNetworkUp() ? 2 : 0); set => _reach = value; }

    /// <summary>1 upright, 2 upside down, 3 landscape with the top to the left, 4 with the top to the right. A window stays at 3.</summary>
    public int ScreenOrientation { get; set; } = 3;

    /// <summary>The name of a phone's chipset. A desktop has none.</summary>
    public string? Hardware { get; set; }

    /// <summary>A phone shows another application. Components are paused as for a minimised window.</summary>
    public bool IsInBackground { get; set; }

    public string SystemText { get; } = RuntimeInformation.OSDescription;

    public string Name { get; } = Environment.MachineName;

    public string Model { get; } = RuntimeInformation.RuntimeIdentifier;

    /// <summary>3: a desktop.</summary>
    public int DeviceType { get; } = 3;

    /// <summary>A random id of this installation.</summary>
    public string UniqueId
    {
        get
        {
            if (!_settings.Has(IdKey))
                _settings.SetText(IdKey, Guid.NewGuid().ToString("N"));
            return _settings.GetText(IdKey);
        }
    }

    public string ProcessorName { get; }

    public int ProcessorCount { get; } = Environment.ProcessorCount;

    public int ProcessorMegahertz { get; }

    public int MemoryMegabytes { get; }

    public string GraphicsName { get; internal set; } = "none";

    /// <summary>The OpenGL version times ten; 0 without a window.</summary>
    public int GraphicsShaderLevel { get; internal set; }

    /// <summary>0: the driver does not tell.</summary>
    public int GraphicsMemoryMegabytes { get; internal set; }

    /// <summary>Asking the system takes long; once a second is enough.</summary>
    private bool IsAnyNetworkUp()
    {
        if (Clock.WallMilliseconds - _networkReadAt > 1000)
            (_networkReadAt, _isAnyNetworkUp) = (Clock.WallMilliseconds, NetworkInterface.GetIsNetworkAvailable());
        return _isAnyNetworkUp;
    }

    private static string? ProcessorFact(string name)
    {
        const string File = "/proc/cpuinfo";
        string? line = System.IO.File.Exists(File)
            ? System.IO.File.ReadLines(File).FirstOrDefault(l => l.StartsWith(name, StringComparison.Ordinal))
            : null;
        return line?[(line.IndexOf(':', StringComparison.Ordinal) + 1)..].Trim();
    }
}
