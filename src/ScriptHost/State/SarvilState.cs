using System.Collections;
using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine;

namespace Sarvil;

/// <summary>
/// One Lua VM as the host sees it. It belongs to the thread that created it; only <see cref="gcRef"/> may be called elsewhere.
/// </summary>
public partial class SarvilState : IDisposable
{
    /// <summary>The global table from a script function to the reference that its delegate handle holds.</summary>
    public const string DelgateTable = "__LuaDelegate";

    private static readonly Dictionary<nint, SarvilState> s_states = [];
    private static nint s_lastPointer;
    private static SarvilState? s_lastState;

    private readonly Queue<UnrefPair> _releases = new();
    private readonly Dictionary<Type, PushVarDelegate> _pushers = [];
    private nint _pointer;
    private int _mainThread;
    private bool _closeAsked;
    private bool _openedTolkLib;
    private SarvilSvrProxy? _proxy;

    public SarvilState(bool enableQNT = false)
    {
        Runtime.Current.Get<Lifetime>();
        _mainThread = Environment.CurrentManagedThreadId;
        _pointer = LuaDLL.luaL_newstate();
        s_states.Add(_pointer, this);
        ObjectCache.make(_pointer);
        LuaDLL.luaL_openlibs(_pointer);
        AddPushers();
        RunPrelude(_pointer);
        _proxy = SarvilSvrProxy.Create(this);
    }

    /// <summary>Gives back one registry reference.</summary>
    public delegate void UnRefAction(nint luaState, int reference);

    /// <summary>Pushes a host value of the type it is registered for.</summary>
    public delegate void PushVarDelegate(nint luaState, object value);

    private readonly record struct UnrefPair(UnRefAction act, int r);

    public string Name { get; set; } = "";

    /// <summary>The script server's one state.</summary>
    public static SarvilState? main => SarvilSvr.mainState;

    /// <summary>The native state. Refuses other threads and a closed state.</summary>
    public nint L
    {
        get
        {
            if (!isMainThread()) throw Refused("Can't access lua in bg thread");
            return _pointer != 0 ? _pointer : throw Refused("SarvilState had been destroyed, can't used yet");
        }
    }

    public nint handle => L;

    public int Top => LuaDLL.lua_gettop(L);

    /// <summary>Delegate handles by the reference they hold.</summary>
    internal WeakDictionary<int, LuaDelegate> delgateMap { get; } = new();

    public int cachedDelegateCount => delgateMap.AliveCount;

    /// <summary>Where the instance metatables of the value types are, in the order of <see cref="ValueType"/>.</summary>
    internal nint[] ValueMetatables { get; } = new nint[Reserved.ValueTypeCount];

    /// <summary>The component whose routines and frames drive this state; null once closed.</summary>
    internal SarvilSvrProxy? Proxy => _proxy;

    /// <summary>Where the routines run that coroutines wait for; see <see cref="LuaCoroutine"/>.</summary>
    internal Component? RoutineRunner { get; set; }

    /// <summary>The coroutine that host code is running through a <see cref="Tolk.LuaThreadWrapper"/>, or 0.</summary>
    internal nint RoutineThread { get; set; }

    private static LuaException Refused(string message)
    {
        Logger.LogError(message);
        return new LuaException(message);
    }

    // Finding a state

    /// <summary>Finds the state for a native pointer, also for a coroutine's. Null if the bridge didn't make it.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static SarvilState? get(nint l) => l == s_lastPointer ? s_lastState : Find(l);

    private static SarvilState? Find(nint l)
    {
        nint main = MainPointer(l);
        if (!s_states.TryGetValue(main, out SarvilState? state)) return null;
        (s_lastPointer, s_lastState) = (main, state);
        return state;
    }

    internal static SarvilState Of(nint l) => get(l) ?? throw new LuaException("This script state doesn't belong to the bridge.");

    /// <summary>A coroutine's main state. The pointer is kept where scripts can't reach it.</summary>
    internal static nint MainPointer(nint l)
    {
        if (s_states.ContainsKey(l)) return l;
        LuaDLL.lua_getref(l, Reserved.MainState);
        nint main = LuaDLL.lua_touserdata(l, -1);
        LuaDLL.lua_pop(l, 1);
        return main;
    }

    public bool isMainThread() => Environment.CurrentManagedThreadId == _mainThread;

    public void UpdateMainThreadId() => _mainThread = Environment.CurrentManagedThreadId;

    public int GetMainThreadId() => _mainThread;

    // Pushing by type

    public void regPushVar(Type type, PushVarDelegate push) => _pushers[type] = push;

    public bool tryGetTypePusher(Type type, [NotNullWhen(true)] out PushVarDelegate? push) => _pushers.TryGetValue(type, out push);

    private void AddPushers()
    {
        Add<float>(SarvilObject.pushValue);
        Add<double>(SarvilObject.pushValue);
        Add<int>(SarvilObject.pushValue);
        Add<uint>(SarvilObject.pushValue);
        Add<short>(SarvilObject.pushValue);
        Add<ushort>(SarvilObject.pushValue);
        Add<sbyte>(SarvilObject.pushValue);
        Add<byte>(SarvilObject.pushValue);
        Add<long>(SarvilObject.pushValue);
        Add<ulong>(SarvilObject.pushValue);
        Add<char>(SarvilObject.pushValue);
        Add<string>(SarvilObject.pushValue);
        Add<bool>(SarvilObject.pushValue);
        Add<LuaTable>(SarvilObject.pushValue);
        Add<LuaFunction>(SarvilObject.pushValue);
        Add<LuaDelegate>(SarvilObject.pushValue);
        Add<LuaThread>(SarvilObject.pushValue);
        Add<LuaCSFunction>(SarvilObject.pushValue);
        Add<Vector2>(SarvilObject.pushValue);
        Add<Vector3>(SarvilObject.pushValue);
        Add<Vector4>(SarvilObject.pushValue);
        Add<Quaternion>(SarvilObject.pushValue);
        Add<Color>(SarvilObject.pushValue);

        void Add<T>(Action<nint, T> push) => regPushVar(typeof(T), (l, value) => push(l, (T)value));
    }

    /// <summary>Pushes a host function that answers a success flag first; scripts get the results, or the message as an error.</summary>
    public static void pushcsfunction(nint l, LuaCSFunction function) => HostFunctions.PushChecked(l, function);

    // Giving references back

    /// <summary>Queues a release for the next step. From any thread, finalisers included.</summary>
    public void gcRef(UnRefAction act, int r)
    {
        lock (_releases) _releases.Enqueue(new UnrefPair(act, r));
    }

    /// <summary>Runs the releases that are queued now; what they queue themselves waits for the next time.</summary>
    public void checkRef()
    {
        nint l = L;
        int count;
        lock (_releases) count = _releases.Count;
        for (; count > 0; count--)
        {
            UnrefPair release;
            lock (_releases) release = _releases.Dequeue();
            release.act(l, release.r);
        }
    }

    // Frames

    /// <summary>The work of one frame.</summary>
    public virtual void tick()
    {
        if (!isMainThread()) return;
        checkRef();
        LuaTimer.tick(Runtime.Current.Clock.DeltaTime);
    }

    /// <summary>From now on every frame calls <see cref="tick"/>.</summary>
    public void startTick()
    {
        if (_proxy == null) return;
        _proxy.onUpdate = () =>
        {
            tick();
            // A timer or a listener may have asked to close the state, and no outer call is left to do it.
            CloseIfAsked();
        };
    }

    // Libraries

    /// <summary>Opens the bridge's own script libraries, once the host's classes are bound.</summary>
    public void openTolkLib()
    {
        nint l = L;
        SarvilArray.init(l);
        SarvilVarObject.init(l);
        LuaDLL.lua_newtable(l);
        LuaDLL.lua_setglobal(l, DelgateTable);
        LuaTimer.reg(l);
        LuaCoroutine.reg(l, _proxy!);
        Helper.reg(l);
        _openedTolkLib = true;
    }

    /// <summary>Binds every class and opens the libraries, for a state that is used without the script server.</summary>
    public void bindAll()
    {
        PrepareBinding();
        SarvilSvr.doBind(L);
        SarvilValueType.reg(L);
    }

    /// <summary>The same as a routine, which reports its progress in percent.</summary>
    public IEnumerator bindAll(Action<int>? progress, Action? complete)
    {
        PrepareBinding();
        yield return SarvilSvr.doBind(L, progress, complete);
        SarvilValueType.reg(L);
    }

    private void PrepareBinding()
    {
        if (_openedTolkLib) return;
        SarvilObject.init(L);
        openTolkLib();
    }

    public void openExtLib() => LuaDLL.luaS_openextlibs(L);

    // Closing

    /// <summary>Ends the state. While one of its scripts runs, the end waits until the outermost call has returned.</summary>
    public void Close()
    {
        nint l = L;
        if (LuaDLL.RunningCalls > 0)
        {
            _closeAsked = true;
            return;
        }
        _closeAsked = false;
        _proxy?.Remove();
        _proxy = null;
        LuaTimer.DeleteAllOf(l);
        Logger.Log("Finalizing Lua State.");
        LuaDLL.lua_close(l);
        ObjectCache.del(l);
        ObjectCache.clear();
        s_states.Remove(l);
        (s_lastPointer, s_lastState) = (0, null);
        _pointer = 0;
    }

    internal void CloseIfAsked()
    {
        if (_closeAsked && LuaDLL.RunningCalls == 0) Close();
    }

    /// <summary>
    /// Closes every state and puts back what all states share. That is static because native callbacks have only a pointer.
    /// </summary>
    private static void EndAll()
    {
        foreach (SarvilState state in s_states.Values.ToArray())
        {
            state.UpdateMainThreadId();
            state.Close();
        }
        SarvilSvr.mainState = null;
        if (s_states.Count == 0) HostFunctions.Clear();
        LuaTimer.Clear();
        LuaDLL.AllowCompiledChunks = false;
        (errorFunc, loaderDelegate, printTrace) = (errorReport, null, false);
    }

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposing) Close();
    }

    /// <summary>Ends the Lua states with the run.</summary>
    private sealed class Lifetime : IDisposable
    {
        public void Dispose() => EndAll();
    }
}
