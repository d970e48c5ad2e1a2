/*
 * Keeps a list of component methods with the game time at which each is due, and calls them from
 * Run, once per frame. Start and Cancel may be used from inside such a call: Cancel only marks
 * entries, and Run removes them after its pass.
 */
using System.Reflection;

namespace Engine;

/// <summary>Methods of components that are called by name, again and again.</summary>
internal sealed class RepeatedCalls(Clock clock)
{
    private readonly List<Schedule> _schedules = [];

    public void Start(Component target, string method, float delaySeconds, float periodSeconds)
    {
        if (target.IsDestroyed)
            return;
        if (target.ComponentKind.FindMethod(method) is { } found)
            _schedules.Add(
                new Schedule(target, method, found.CreateDelegate<Action>(target), periodSeconds) { Due = clock.Time + delaySeconds });
        else
            Log.Error($"{target} has no method {method} without parameters to call again and again.");
    }

    public void Cancel(Component target, string? method)
    {
        // An entry keeps an earlier mark. Without a method name, all entries of the target end.
        foreach (Schedule schedule in _schedules)
            schedule.IsOver |= schedule.Target == target && (method is null || schedule.Method == method);
    }

    public void Run()
    {
        // Entries added during the pass wait for the next one.
        int count = _schedules.Count;
        for (int i = 0; i < count; i++)
            _schedules[i].RunIfDue(clock.Time);
        _schedules.RemoveAll(static s => s.IsOver || s.Target.IsDestroyed);
    }

    private sealed class Schedule(Component target, string method, Action call, float period)
    {
        public Component Target { get; } = target;

        public string Method { get; } = method;

        public double Due { get; set; }

        public bool IsOver { get; set; }

        /// <summary>A frame that comes several periods late makes one call, and the next follows a period later.</summary>
        public void RunIfDue(double now)
        {
            // Due stays put while the target is inactive, so an overdue call comes once it is
            // active again.
            if (IsOver || Due > now || !Target.IsActiveAndEnabled)
                return;
            // Set before the call, so that an exception can't skip it and a Cancel made inside the
            // call isn't overwritten. With period 1 and Due 5, a run at 5.1 sets 6, one at 8.3
            // sets 9.3.
            Due = Due + period > now ? Due + period : now + period;
            IsOver = period <= 0;
            try
            {
                call();
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{Target}, repeated call {Method}");
            }
        }
    }
}
