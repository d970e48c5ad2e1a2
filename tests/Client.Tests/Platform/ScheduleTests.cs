/*
 * Checks the reminders that CatchPushNotifyMsg keeps in the settings, both through its calls and
 * through the raw text stored under one key. Each test sets the runtime's clock by hand, pushes
 * reminders or writes the stored text itself, and compares the outcome with entries that Entry
 * builds. Runtime.Current is shared static state, so the class joins the Runtime collection, whose
 * tests xUnit does not run in parallel.
 */
using Engine;

namespace Client.Tests.Platform;

/// <summary>The reminders that are kept across runs.</summary>
[Collection("Runtime")]
public sealed class ScheduleTests : IDisposable
{
    private const string Key = "_HAIWAI_TAIWAN_CATCH_PUSH_NOTIFY_MSG_";

    /// <summary>
    /// Local, because the stored date fields are local; SetClock converts it to UTC for the clock.
    /// </summary>
    private static readonly DateTime s_noon = new(2030, 1, 10, 12, 0, 0, DateTimeKind.Local);

    private readonly TestRun _run = new();

    public ScheduleTests() => SetClock(0.5);

    private static string? Stored
    {
        get => Runtime.Current.Settings.Has(Key) ? Runtime.Current.Settings.GetText(Key) : null;
        set => Runtime.Current.Settings.SetText(Key, value!);
    }

    public void Dispose() => _run.Dispose();

    [Fact]
    public void An_entry_stays_through_its_second_and_the_first_of_equals_wins()
    {
        Push(1, "late", 120);
        Push(1, "first", 60);
        Push(1, "second", 60);
        // Due times are stored in whole seconds: 60 s after 12:00:00.5 becomes 12:01:00, which is
        // 59.5 s away and reported as 59.
        Assert.Equal(("first", 59), Nearest(1));
        // Now 0.9 s past due, which still counts as 0 seconds left; at 61 a full second has passed
        // and both equal entries go.
        SetClock(60.9);
        CatchPushNotifyMsg.SavePushMsg();
        Assert.Equal(("first", 0), Nearest(1));
        SetClock(61);
        CatchPushNotifyMsg.SavePushMsg();
        Assert.Equal(Entry(1, "late", minute: 2), Stored);
        CatchPushNotifyMsg.ClearNotificationById(1);
        Assert.Null(Stored);
    }

    [Fact]
    public void A_bar_in_a_title_survives_the_store()
    {
        Push(2, "灯|笼", 60);
        Push(1, "b", 120);
        string? stored = Stored;
        Assert.Equal($"{Entry(2, @"灯\u007c笼", minute: 1)}|{Entry(1, "b", minute: 2)}", stored);
        CatchPushNotifyMsg.Clear();
        Stored = stored;
        Assert.Equal(["灯|笼", "b"], CatchPushNotifyMsg.Init().Select(reminder => reminder.title));
    }

    [Fact]
    public void What_is_past_empty_or_unreadable_is_dropped_in_loading()
    {
        // Five of the six entries must go, yet only three warnings are expected. Minute 61 makes a
        // date that does not exist.
        Stored = string.Join('|', Entry(1, "past", minute: 0, day: 9), Entry(2, "", 1), """{"notifyId":""", "null", Entry(3, "no date", 61),
            Entry(4, "kept", 5));
        Assert.Equal(4, Assert.Single(CatchPushNotifyMsg.Init()).notifyId);
        Assert.Equal(Entry(4, "kept", 5), Stored);
        Assert.Equal(3, _run.Entries.Count(entry => entry.Kind == LogKind.Warning));
    }

    private static void SetClock(double seconds) => Runtime.Current.Clock.UtcNow = s_noon.AddSeconds(seconds).ToUniversalTime();

    private static void Push(int id, string title, int seconds) =>
        CatchPushNotifyMsg.PushMsg(new LocalPushParams { notifyId = id, title = title, content = "", timeInterval = seconds });

    private static (string?, int?) Nearest(int id) =>
        CatchPushNotifyMsg.GetNearlyNotifyMsg(id) is { } found ? (found.title, found.timeInterval) : default;

    /// <summary>
    /// The title goes into the JSON unescaped, so a caller has to pass it already escaped.
    /// </summary>
    private static string Entry(int id, string title, int minute, int day = 10) =>
        $$"""{"notifyId":{{id}},"title":"{{title}}","content":"","year":2030,"month":1,""" +
        $$"""
        "day":{{day}},"hour":12,"minute":{{minute}},"second":0}
        """;
}
