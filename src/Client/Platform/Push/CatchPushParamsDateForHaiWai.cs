using System.Text.Json;
using Engine;

namespace Corelay.Platform;

/// <summary>A stored reminder. Its members' names and order are those of the stored JSON.</summary>
public sealed record CatchPushParamsDateForHaiWai(
    int notifyId, string? title, string? content, int year, int month, int day, int hour, int minute, int second)
{
    /// <summary>In local time.</summary>
    internal DateTime Date => new(year, month, day, hour, minute, second);

    public static CatchPushParamsDateForHaiWai From(LocalPushParams p) =>
        new(p.notifyId, p.title, p.content, p.year, p.month, p.day, p.hour, p.minute, p.second);

    public LocalPushParams ToParams() => new()
    {
        notifyId = notifyId, title = title, content = content,
        year = year, month = month, day = day, hour = hour, minute = minute, second = second,
        timeInterval = (int)Math.Clamp((Date - Runtime.Current.Clock.Now).TotalSeconds, 0, int.MaxValue),
    };

    /// <summary>Null for a text that is no entry, or whose date doesn't exist.</summary>
    internal static CatchPushParamsDateForHaiWai? Read(string json)
    {
        try
        {
            CatchPushParamsDateForHaiWai? entry = JsonSerializer.Deserialize<CatchPushParamsDateForHaiWai>(json);
            _ = entry?.Date;
            return entry;
        }
        catch (Exception e) when (e is JsonException or ArgumentOutOfRangeException)
        {
            return null;
        }
    }

    /// <summary>A bar stands between the stored entries, so one in a title is escaped.</summary>
    internal string Write() => PlatformJson.Write(this).Replace("|", @"\u007c", StringComparison.Ordinal);
}
