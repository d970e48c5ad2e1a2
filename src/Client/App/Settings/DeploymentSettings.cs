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

    /// <summary>Lets the client load resources over plain HTTP from servers on other machines.</summary>
    public bool AllowPlainHttp { get; init; }

    /// <summary>Runs scripts that were compiled beforehand. A damaged one can end the client, so allow it only for packages you trust.</summary>
    public bool AllowCompiledScripts { get; init; }

    /// <summary>Starts as an edition with a platform SDK, which logs in and takes payments. On a desktop a stand-in answers for it.</summary>
    public bool WithPlatform { get; init; }

    /// <summary>What a phone's platform side would answer to "getSpId": the shop or partner that the client came from.</summary>
    public string SpId { get; init; } = "";

    /// <summary>What it would answer to "getGameCustomParam".</summary>
    public string GameCustomParam { get; init; } = "";

    // Keys.

    /// <summary>Signs telemetry and the request for the resource version: 32 hexadecimal characters in lower case.</summary>
    public string SigningKey { get; init; } = "";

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
            return JsonSerializer.Deserialize<DeploymentSettings>(File.ReadAllText(path), s_format) ?? new DeploymentSettings();
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            // The message of a JSON error tells place and kind, not the text around it.
            Log.Error($"{path} can't be read: {e.Message}");
            return new DeploymentSettings();
        }
    }

    private static readonly JsonSerializerOptions s_format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
    };
}
