using System.Text.Json;
using Engine;

namespace Corelay.App;

/// <summary>
/// What differs between deployments: addresses, keys and switches. Read once at start from "settings.json" in the
/// folder where the client works. The keys are the names below in camel case, for example "telemetryServer".
/// A key that is missing turns its feature off. Keys and secrets are never logged.
/// </summary>
public sealed record DeploymentSettings
{
    public const string FileName = "settings.json";

    // Servers. Each address is the part before the service's own path, without a trailing "/".

    /// <summary>Takes telemetry marks and the report of the first activation.</summary>
    public string TelemetryServer { get; init; } = "";

    /// <summary>Takes error reports. Only an HTTPS address or one on this machine is used.</summary>
    public string BugLogServer { get; init; } = "";

    /// <summary>Tells which resource version this client has to load.</summary>
    public string VersionServer { get; init; } = "";

    /// <summary>Keeps the players' photos.</summary>
    public string PhotoServer { get; init; } = "";

    /// <summary>Turns the player's voice messages into text. Only an HTTPS address or one on this machine is used.</summary>
    public string RecognitionServer { get; init; } = "";

    /// <summary>Lets the client load resources over plain HTTP from servers on other machines.</summary>
    public bool AllowPlainHttp { get; init; }

    /// <summary>
    /// Runs scripts that were compiled beforehand. A damaged one can end the client, so allow it only for packages you trust.
    /// </summary>
    public bool AllowCompiledScripts { get; init; }

    /// <summary>
    /// Starts as an edition with a platform SDK, which logs in and takes payments. On a desktop a stand-in answers for it.
    /// </summary>
    public bool WithPlatform { get; init; }

    /// <summary>The channel: the shop or partner that the client came from. On a phone the platform side tells it.</summary>
    public string SpId { get; init; } = "";

    /// <summary>The edition's custom parameters by name, such as "SPERES". On a phone the platform side tells them.</summary>
    public IReadOnlyDictionary<string, string> GameCustomParam { get; init; } = new Dictionary<string, string>();

    /// <summary>The channel ids of the editions that have adapters of their own.</summary>
    public ChannelSettings Channels { get; init; } = new();

    /// <summary>The link to the game hall.</summary>
    public HallSettings Hall { get; init; } = new();

    /// <summary>The address that starts the messenger, when scripts ask for it.</summary>
    public string MessengerAddress { get; init; } = "";

    // Keys.

    /// <summary>Signs telemetry and the request for the resource version: 32 hexadecimal characters in lower case.</summary>
    public string SigningKey { get; init; } = "";

    /// <summary>The client secret at the recognition service, unless the scripts set one.</summary>
    public string RecognitionSecret { get; init; } = "";

    /// <summary>Signs the requests to the photo service: 32 hexadecimal characters in lower case.</summary>
    public string PhotoKey { get; init; } = "";

    /// <summary>The 13 characters that the photo service expects in the signature of a download.</summary>
    public string PhotoDownloadSalt { get; init; } = "";

    /// <summary>Handed to the scripts for the SDK of the iOS edition.</summary>
    public string IOSClientSecret { get; init; } = "";

    /// <summary>Handed to the scripts for the bonus address.</summary>
    public string BonusKey { get; init; } = "";

    // Wire constants.

    /// <summary>The numbers that client and gate share. What is missing here keeps the built-in value.</summary>
    public Corelay.Formats.GateConstants Gate { get; init; } = Corelay.Formats.GateConstants.Default;

    /// <summary>The settings of this run. A test sets its own.</summary>
    public static DeploymentSettings Current
    {
        get => Runtime.Current.Get(static () => Read(FileName));
        set => Runtime.Current.Set(value);
    }

    /// <summary>The settings in that file. Without a file, or with one that can't be read, every feature here is off.</summary>
    public static DeploymentSettings Read(string path)
    {
        if (!File.Exists(path))
            return new DeploymentSettings();
        try
        {
            string text = File.ReadAllText(path);
            DeploymentSettings settings = JsonSerializer.Deserialize<DeploymentSettings>(text, s_format) ?? new DeploymentSettings();
            JsonElement written = JsonSerializer.Deserialize<JsonElement>(text, s_format);
            foreach (string key in UnknownKeys(written, JsonSerializer.SerializeToElement(settings, s_format)))
                Log.Error($"{path} has the key \"{key}\", which means nothing. Is it misspelt?");
            return settings;
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} can't be read: {Log.Reason(e)}");
            return new DeploymentSettings();
        }
    }

    /// <summary>The keys of the file that didn't make it into the settings, at any depth.</summary>
    private static IEnumerable<string> UnknownKeys(JsonElement written, JsonElement taken) =>
        written.ValueKind != JsonValueKind.Object || taken.ValueKind != JsonValueKind.Object ? [] : written.EnumerateObject().SelectMany(
            key => taken.TryGetProperty(key.Name, out JsonElement inner)
                ? UnknownKeys(key.Value, inner).Select(innerKey => $"{key.Name}.{innerKey}")
                : [key.Name]);

    private static readonly JsonSerializerOptions s_format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        RespectNullableAnnotations = true,
    };
}

/// <summary>The object "channels" of the settings.</summary>
public sealed record ChannelSettings
{
    /// <summary>The one id for all stores of the Taiwan edition.</summary>
    public string Taiwan { get; init; } = "";

    /// <summary>The same for the Korea edition.</summary>
    public string Korea { get; init; } = "";

    /// <summary>The channel of the Taiwan edition, and of the Korea edition from store 1.</summary>
    public string GoogleStore { get; init; } = "";

    /// <summary>The Korea edition from store 2.</summary>
    public string OneStore { get; init; } = "";

    /// <summary>The Korea edition from store 3.</summary>
    public string SamsungStore { get; init; } = "";

    /// <summary>The edition inside the game hall.</summary>
    public string Hall { get; init; } = "";
}

/// <summary>The object "hall" of the settings. Without the key or the check constant the link is off.</summary>
public sealed record HallSettings
{
    /// <summary>Enciphers the pipe: at least 16 ASCII characters, which the hall fixes.</summary>
    public string PipeKey { get; init; } = "";

    /// <summary>Each frame carries its length XOR this number, the same at both ends.</summary>
    public uint? CheckConstant { get; init; }

    /// <summary>The base address of the hall's web interface.</summary>
    public string GatePath { get; init; } = "";
}
