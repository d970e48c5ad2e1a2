using Engine;
using Entry = Corelay.Platform.CatchPushParamsDateForHaiWai;

namespace Corelay.Platform;

/// <summary>
/// The reminders that lie ahead, kept across runs for SDKs that hold only one of each id and are told it again at every start.
/// </summary>
public static class CatchPushNotifyMsg
{
    public const string sSaveKey = "_HAIWAI_TAIWAN_CATCH_PUSH_NOTIFY_MSG_";

    private const char Separator = '|';

    private static OrderedDictionary<int, List<Entry>> msgMap => Runtime.Current.Get<OrderedDictionary<int, List<Entry>>>();

    /// <summary>Local time in whole seconds, so that an entry of this very second isn't past.</summary>
    private static DateTime Now
    {
        get
        {
            DateTime now = Runtime.Current.Clock.Now;
            return now.AddTicks(-(now.Ticks % TimeSpan.TicksPerSecond));
        }
    }

    /// <summary>Loads the schedule and gives the nearest reminder of each id.</summary>
    public static List<LocalPushParams> Init()
    {
        LoadMsg();
        return [.. msgMap.Keys.Select(GetNearlyNotifyMsg).OfType<LocalPushParams>()];
    }

    /// <summary>Dates the request by its delay and stores it.</summary>
    public static void PushMsg(LocalPushParams param)
    {
        DateTime due = Now.AddSeconds(param.timeInterval);
        (param.year, param.month, param.day) = (due.Year, due.Month, due.Day);
        (param.hour, param.minute, param.second) = (due.Hour, due.Minute, due.Second);
        Add(Entry.From(param));
        SavePushMsg();
    }

    /// <summary>The earliest that isn't past; of several with one date, the first that was added.</summary>
    public static LocalPushParams? GetNearlyNotifyMsg(int notifyId) =>
        msgMap.GetValueOrDefault(notifyId)?.Where(entry => entry.Date >= Now).MinBy(entry => entry.Date)?.ToParams();

    public static void ClearNotificationById(int id)
    {
        if (msgMap.Remove(id))
            SavePushMsg();
    }

    /// <summary>Drops what is past and stores the rest.</summary>
    public static void SavePushMsg()
    {
        foreach ((int id, List<Entry> entries) in msgMap.ToArray())
        {
            entries.RemoveAll(entry => entry.Date < Now);
            if (entries.Count == 0)
                msgMap.Remove(id);
        }
        if (msgMap.Count == 0)
            Clear();
        else
            Runtime.Current.Settings.SetText(sSaveKey, string.Join(Separator, msgMap.Values.SelectMany(e => e).Select(e => e.Write())));
    }

    /// <summary>Adds what is stored to what is held.</summary>
    public static void LoadMsg()
    {
        string stored = Runtime.Current.Settings.GetText(sSaveKey);
        if (stored.Length == 0)
            return;
        foreach (string piece in stored.Split(Separator))
        {
            if (Entry.Read(piece) is not { } entry)
                Log.Warning("A stored reminder can't be read and is dropped.");
            else if (!string.IsNullOrEmpty(entry.title) || !string.IsNullOrEmpty(entry.content))
                Add(entry);
        }
        SavePushMsg();
    }

    public static void Clear()
    {
        msgMap.Clear();
        Runtime.Current.Settings.Delete(sSaveKey);
    }

    private static void Add(Entry entry)
    {
        msgMap.TryAdd(entry.notifyId, []);
        msgMap[entry.notifyId].Add(entry);
    }
}
