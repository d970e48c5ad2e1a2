using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Corelay.Platform;

/// <summary>JSON as the platform side and the web services speak it.</summary>
internal static partial class PlatformJson
{
    private static readonly JsonSerializerOptions s_compact = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, s_compact);

    /// <summary>Null for a text that is anything but a JSON object.</summary>
    public static JsonElement? ReadObject(string? text)
    {
        try
        {
            string json = WithoutHalfCharacters(text ?? "");
            return JsonSerializer.Deserialize<JsonElement>(json) is { ValueKind: JsonValueKind.Object } found ? found : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>Null when the object has no such member, or null in it.</summary>
    public static string? Text(this JsonElement json, string member) =>
        json.TryGetProperty(member, out JsonElement value) ? value.Text() : null;

    /// <summary>A value that is no string is given as it was written, so that an id beyond 2^53 keeps all its digits.</summary>
    public static string? Text(this JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.Null => null,
        JsonValueKind.String => value.GetString(),
        _ => value.GetRawText(),
    };

    /// <summary>
    /// A service may cut a name in the middle of an emoji. The JSON reader refuses the half that is left, so the sign for an unreadable
    /// character takes its place.
    /// </summary>
    public static string WithoutHalfCharacters(string json) => json.Contains(@"\ud", StringComparison.OrdinalIgnoreCase)
        ? EscapedHalf().Replace(json, found => found.Groups["whole"].Success ? found.Value : "\uFFFD")
        : json;

    /// <summary>Two halves that belong together, and a backslash that is text, are whole.</summary>
    [GeneratedRegex(@"(?<whole>\\u(?i:d[89ab][0-9a-f]{2})\\u(?i:d[c-f])|\\[^u])|\\u(?i:d[89a-f][0-9a-f]{2})")]
    private static partial Regex EscapedHalf();
}
