namespace Engine;

/// <summary>Small values that outlive a run. Answered from memory, written safely at the end of the frame that changed them.</summary>
public sealed class StoredSettings
{
    public bool Has(string key) => throw new NotImplementedException(key);

    public int GetInt(string key, int defaultValue = 0) => throw new NotImplementedException(key);

    public string GetText(string key, string defaultValue = "") => throw new NotImplementedException(key);

    public void SetInt(string key, int value) => throw new NotImplementedException(key);

    public void SetText(string key, string value) => throw new NotImplementedException(key);

    public void Delete(string key) => throw new NotImplementedException(key);
}

/// <summary>The folders the program works in; a test or a start option sets others.</summary>
public sealed class Folders
{
    /// <summary>Survives updates and restarts: caches, settings.</summary>
    public string Persistent { get; set; } = "";

    /// <summary>Ships with the program: the package.</summary>
    public string ReadOnlyData { get; set; } = "";

    public string Temporary { get; set; } = "";

    public string Application { get; set; } = "";
}

/// <summary>One shared random source with a seed that can be set.</summary>
public sealed class RandomSource
{
    private Random source = new();

    public void Seed(int seed) => source = new Random(seed);

    /// <summary>Without the upper end; equal ends give the lower.</summary>
    public int Range(int low, int high) => high <= low ? low : source.Next(low, high);

    /// <summary>With both ends.</summary>
    public float Range(float low, float high) => low + ((high - low) * (float)(source.Next(1 << 24) / (double)((1 << 24) - 1)));
}

public enum DevicePlatform
{
    Linux,
    Windows,
    Mac,
    Android,
    Ios,
    Web,
}

/// <summary>Facts about the machine. Platform and network reach can be set, so that other paths can be tried.</summary>
public sealed class Device
{
    public DevicePlatform Platform { get; set; }

    /// <summary>0 none, 1 carrier, 2 local network.</summary>
    public int NetworkReach { get; set; } = 2;

    public string SystemText { get; internal set; } = "";

    public string Name { get; internal set; } = "";

    public string Model { get; internal set; } = "";

    /// <summary>3: a desktop.</summary>
    public int DeviceType { get; internal set; } = 3;

    /// <summary>A random id of this installation.</summary>
    public string UniqueId { get; internal set; } = "";

    public string ProcessorName { get; internal set; } = "";

    public int ProcessorCount { get; internal set; }

    public int ProcessorMegahertz { get; internal set; }

    public int MemoryMegabytes { get; internal set; }

    public string GraphicsName { get; internal set; } = "";

    public int GraphicsShaderLevel { get; internal set; }

    public int GraphicsMemoryMegabytes { get; internal set; }
}
