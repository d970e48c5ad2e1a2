namespace Corelay.Platform;

/// <summary>A reminder that the phone is to show while the game is closed: after a delay, or at a date in local time.</summary>
public class LocalPushParams
{
    /// <summary>Scripts set it, but every reminder is shown in style 0.</summary>
    public int builderId;
    public int year;
    public int month;
    public int day;
    public int hour;
    public int minute;
    public int second;

    public string? title { get; set; }
    public string? content { get; set; }
    public int notifyId { get; set; }

    /// <summary>Seconds from now. Below 1 the date counts.</summary>
    public int timeInterval { get; set; }

    /// <summary>Handed to the scripts when the player opens the game through the reminder.</summary>
    public Dictionary<string, string?>? extras { get; set; }
}
