using Engine;
using Sarvil;

/// <summary>Calls its entries every second, and a function of the scripts at the pace they choose.</summary>
[CustomLuaClass]
public class TimerManager : Manager
{
    private readonly List<TimerInfo> _entries = [];
    private LuaFunction? _luaCallBack;

    /// <summary>Seconds between two runs. A change counts from the next <see cref="StartTimer"/> on.</summary>
    public float Interval { get; set; }

    protected override void OnFirstFrame() => StartTimer(1);

    /// <summary>Runs the entries now and then every so many seconds, besides any schedule that runs already.</summary>
    public void StartTimer(float value)
    {
        Interval = value;
        RepeatCall(nameof(Run), 0, value);
    }

    public void StopTimer() => CancelRepeat(nameof(Run));

    public void AddTimerEvent(TimerInfo info)
    {
        if (!_entries.Contains(info))
            _entries.Add(info);
    }

    public void RemoveTimerEvent(TimerInfo? info) => Listed(info)?.delete = true;

    public void StopTimerEvent(TimerInfo? info) => Listed(info)?.stop = true;

    public void ResumeTimerEvent(TimerInfo? info) => Listed(info)?.stop = false;

    /// <summary>Calls the function now and then every so many seconds, besides any schedule that runs already.</summary>
    public void StartLuaTimer(float value, LuaFunction? func)
    {
        _luaCallBack = func;
        RepeatCall(nameof(LuaRun), 0, value);
    }

    public void StopLuaTimer()
    {
        CancelRepeat(nameof(LuaRun));
        _luaCallBack?.Dispose();
        _luaCallBack = null;
    }

    [NotForScripts]
    public void Run()
    {
        // Entries that a target adds take part in this same run.
        for (int i = 0; i < _entries.Count; i++)
        {
            TimerInfo entry = _entries[i];
            if (entry.delete || entry.stop)
                continue;
            try
            {
                ((ITimerBehaviour)entry.target).TimerUpdate();
                entry.tick++;
            }
            catch (Exception e)
            {
                Log.Exception(e, $"Timer entry {entry.className}");
            }
        }
        _entries.RemoveAll(entry => entry.delete);
    }

    /// <summary>An error in the function is reported by the script state; the schedule goes on.</summary>
    [NotForScripts]
    public void LuaRun() => _luaCallBack?.call();

    private TimerInfo? Listed(TimerInfo? info) => _entries.Find(entry => entry == info);
}
