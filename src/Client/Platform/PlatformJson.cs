using System.Text.Encodings.Web;
using System.Text.Json;

namespace Corelay.Platform;

/// <summary>JSON as the platform side and the web services speak it.</summary>
internal static class PlatformJson
{
    private static readonly JsonSerializerOptions s_compact = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, s_compact);

    /// <summary>Null for a text that is anything but a JSON object.</summary>
    public static JsonElement? ReadObject(string? text)
    {
        try
        {
            return JsonSerializer.Deserialize<JsonElement>(text ?? "") is { ValueKind: JsonValueKind.Object } found ? found : null;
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
        JsonValueKind.String => Unescaped(value),
        _ => value.GetRawText(),
    };

    /// <summary>A name that a service has cut in the middle of an emoji can't be unescaped, and is given as it was written.</summary>
    private static string? Unescaped(JsonElement text)
    {
        try
        {
            return text.GetString();
        }
        catch (InvalidOperationException)
        {
            return text.GetRawText()[1..^1];
        }
    }
}
