namespace Sarvil;

/// <summary>
/// Delayed and repeating script callbacks, in four wheels of 256 slots: adding and cancelling cost the same for any number of timers.
/// Timer time runs at twice the speed of the game's clock, because the main state advances it twice in each frame; scripts count on it.
/// </summary>
public static class LuaTimer
{
    private const int TickMilliseconds = 20;

    // The frame times are floats, so the tick is the float nearest to 0.02: fifty frames of 0.02 seconds are fifty ticks.
    private const double TickSeconds = 0.02f;

    private static readonly Wheel[] s_wheels = new Wheel[4];
    private static readonly Dictionary<int, Timer> s_timers = [];
    private static readonly List<Timer> s_due = new(16);
    private static int s_lastSerial;
    private static int s_lastCreator;

    // Doubles: a float falls behind after two hours of play and stands still after two days.
    private static double s_seconds;
    private static double s_unusedSeconds;

    static LuaTimer() => Clear();

    internal static void Clear()
    {
        int milliseconds = TickMilliseconds;
        for (int i = 0; i < s_wheels.Length; i++, milliseconds *= Wheel.SlotCount) s_wheels[i] = new Wheel(milliseconds);
        s_timers.Clear();
        s_due.Clear();
        s_lastSerial = s_lastCreator = 0;
        s_seconds = s_unusedSeconds = 0;
    }

    /// <summary>Timer time in milliseconds. The margin keeps 20 ms, which as a float is a little less, from reading as 19.</summary>
    public static long now() => (long)((s_seconds * 1000) + 0.01);

    // For the host

    /// <summary>Calls back once, with the timer's serial number.</summary>
    public static int add(nint l, int delay, Action<int> callback) => add(l, delay, 0, serial =>
    {
        callback(serial);
        return false;
    });

    /// <summary>Calls back after the delay, then every cycle for as long as the handler answers true.</summary>
    public static int add(nint l, int delay, int cycle, Func<int, bool> handler)
    {
        Timer timer = new(++s_lastSerial, cycle, handler, NumberOf(l));
        s_timers.Add(timer.Serial, timer);
        Place(timer, now() + delay);
        return timer.Serial;
    }

    public static void del(int serial)
    {
        if (s_timers.Remove(serial, out Timer? timer)) timer.Cancel();
    }

    /// <summary>Advances timer time and calls everything that has come due, after all ticks of the step.</summary>
    public static void tick(float deltaTime)
    {
        s_seconds += deltaTime;
        for (s_unusedSeconds += deltaTime; s_unusedSeconds >= TickSeconds; s_unusedSeconds -= TickSeconds)
        {
            foreach (Timer timer in s_wheels[0].NextSlot()) s_due.Add(timer);
            s_wheels[0].EmptySlot();
            MoveDown();
        }
        RunDue();
    }

    /// <summary>A wheel that has gone round takes the next slot of the coarser one.</summary>
    private static void MoveDown()
    {
        for (int i = 0; i < s_wheels.Length && s_wheels[i].HasGoneRound; i++)
        {
            s_wheels[i].StartAgain();
            if (i + 1 == s_wheels.Length) return;
            Timer[] nearer = [.. s_wheels[i + 1].NextSlot()];
            s_wheels[i + 1].EmptySlot();
            foreach (Timer timer in nearer) Place(timer, timer.Deadline);
        }
    }

    private static void RunDue()
    {
        // What a callback adds goes into the wheels, so this list stays as it is.
        foreach (Timer timer in s_due)
        {
            if (!timer.IsCancelled && AsksForMore(timer) && timer.Cycle >= 1 && !timer.IsCancelled) Place(timer, now() + timer.Cycle);
            else s_timers.Remove(timer.Serial);
        }
        s_due.Clear();
    }

    /// <summary>Script errors are no exceptions here. What throws, such as a call into a closed state, would do so every time.</summary>
    private static bool AsksForMore(Timer timer)
    {
        try { return timer.Handler(timer.Serial); }
        catch (Exception failure)
        {
            Logger.LogError($"Timer {timer.Serial}: {failure}");
            return false;
        }
    }

    private static void Place(Timer timer, long deadline)
    {
        timer.Deadline = deadline;
        long remaining = Math.Max(0, deadline - now());
        int wheel = 0;
        while (wheel < s_wheels.Length - 1 && remaining >= s_wheels[wheel].Range) wheel++;
        s_wheels[wheel].Add(remaining, timer);
    }

    // For scripts

    public static void reg(nint l)
    {
        SarvilObject.getTypeTable(l, nameof(LuaTimer));
        SarvilObject.addMember(l, Add, false);
        SarvilObject.addMember(l, Delete, false);
        SarvilObject.addMember(l, DeleteAll, false);
        SarvilObject.createTypeMetatable(l, typeof(LuaTimer));
    }

    /// <summary>LuaTimer.Add(delay, f) and LuaTimer.Add(delay, cycle, f), in milliseconds; the serial number.</summary>
    public static int Add(nint l)
    {
        int count = LuaDLL.lua_gettop(l);
        if (count is not (2 or 3)) return SarvilObject.error(l, "Argument error");
        SarvilObject.checkType(l, 1, out int delay);
        int cycle = 0;
        if (count == 3) SarvilObject.checkType(l, 2, out cycle);
        SarvilObject.checkType(l, count, out LuaDelegate function);
        int serial;
        if (count == 2)
        {
            function.d ??= new Action<int>(timer => Call(function, timer));
            serial = add(l, delay, (Action<int>)function.d);
        }
        else
        {
            function.d ??= new Func<int, bool>(timer => Call(function, timer));
            serial = add(l, delay, cycle, (Func<int, bool>)function.d);
        }
        SarvilObject.ok(l);
        LuaDLL.lua_pushinteger(l, serial);
        return 2;
    }

    public static int Delete(nint l)
    {
        SarvilObject.checkType(l, 1, out int serial);
        del(serial);
        return SarvilObject.ok(l);
    }

    /// <summary>Cancels every timer that the calling coroutine has added.</summary>
    public static int DeleteAll(nint l)
    {
        DeleteAllOf(l);
        return SarvilObject.ok(l);
    }

    internal static void DeleteAllOf(nint l)
    {
        int creator = NumberOf(l);
        foreach (Timer timer in s_timers.Values.Where(timer => timer.Creator == creator).ToArray()) del(timer.Serial);
    }

    /// <summary>Tells the coroutine from all others. Its address doesn't: Lua gives that of a collected one out again.</summary>
    private static int NumberOf(nint l)
    {
        LuaDLL.lua_getref(l, Reserved.TimerOwners);
        LuaDLL.lua_pushthread(l);
        LuaDLL.lua_rawget(l, -2);
        int number = LuaDLL.lua_tointeger(l, -1);
        if (number == 0)
        {
            number = ++s_lastCreator;
            LuaDLL.lua_pushthread(l);
            LuaDLL.lua_pushinteger(l, number);
            LuaDLL.lua_rawset(l, -4);
        }
        LuaDLL.lua_pop(l, 2);
        return number;
    }

    /// <summary>
    /// Calls the script function and answers whether its last result was true. A function that answers nothing or fails counts as true,
    /// so its timer goes on.
    /// </summary>
    private static bool Call(LuaDelegate function, int serial)
    {
        nint l = function.L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            int handler = SarvilObject.pushTry(l);
            LuaDLL.lua_pushinteger(l, serial);
            bool succeeded = function.pcall(1, handler);
            return !succeeded || LuaDLL.lua_gettop(l) == handler || LuaDLL.lua_toboolean(l, -1);
        }
        finally { LuaDLL.lua_settop(l, top); }
    }

    private sealed class Timer(int serial, int cycle, Func<int, bool> handler, int creator)
    {
        public int Serial { get; } = serial;
        public int Cycle { get; } = cycle;
        public Func<int, bool> Handler { get; } = handler;

        /// <summary>The number of the coroutine that added it.</summary>
        public int Creator { get; } = creator;

        public long Deadline { get; set; }
        public List<Timer>? Slot { get; set; }
        public bool IsCancelled { get; private set; }

        public void Cancel()
        {
            IsCancelled = true;
            Slot?.Remove(this);
            Slot = null;
        }
    }

    private sealed class Wheel(int slotMilliseconds)
    {
        public const int SlotCount = 256;

        private readonly List<Timer>[] _slots = [.. Enumerable.Range(0, SlotCount).Select(_ => new List<Timer>())];
        private int _head;

        /// <summary>Delays below this many milliseconds fit into the wheel.</summary>
        public long Range { get; } = (long)slotMilliseconds * SlotCount;

        public bool HasGoneRound => _head == SlotCount;

        public void StartAgain() => _head = 0;

        public List<Timer> NextSlot() => _slots[_head++];

        /// <summary>Empties the slot taken last.</summary>
        public void EmptySlot()
        {
            foreach (Timer timer in _slots[_head - 1]) timer.Slot = null;
            _slots[_head - 1].Clear();
        }

        public void Add(long delay, Timer timer)
        {
            long slots = (delay - slotMilliseconds + TickMilliseconds) / slotMilliseconds;
            timer.Slot = _slots[(_head + slots) % SlotCount];
            timer.Slot.Add(timer);
        }
    }
}
