using System.Runtime.CompilerServices;
using Engine;
using Sarvil;

// Calls into the scripts, and the clearing of memory.
public static partial class Util
{
    private static readonly ConditionalWeakTable<UiEvent<float>, List<(LuaFunction Function, Action<float> Listener)>> s_luaListeners = [];

    /// <summary>Gives back what its owner can do without.</summary>
    public delegate void ClearMemoryAction();

    private static LuaManager? Scripts => AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua);

    /// <summary>Calls "module.func". Null when there is no such function.</summary>
    public static object? CallMethod(string module, string func, params object?[]? args) => Scripts?.CallFunction($"{module}.{func}", args);

    /// <summary>
    /// Calls "module.func", or a global function when the module is empty. One result comes as it is, several as an array.
    /// </summary>
    public static object? PCallMethod(string module, string func, params object?[]? args)
    {
        if (Scripts is not { } scripts)
            return null;
        if (!scripts.Svr.luaState!.isMainThread())
        {
            if (!SystemDefine.usingSdk)
                Engine.Log.Error($"PCallMethod module={module}, func={func} ");
            return null;
        }
        return scripts.CallFunction(module.Length == 0 ? func : $"{module}.{func}", args);
    }

    /// <summary>The name of a rank in a family. The scripts are asked once for each.</summary>
    public static string GetFamilyPosName(byte pos)
    {
        if (!State.FamilyPosNames.TryGetValue(pos, out string? name))
        {
            name = PCallMethod("", "GetDefaultPosName", (int)pos)?.ToString() ?? "";
            State.FamilyPosNames[pos] = name;
        }
        return name;
    }

    /// <summary>Lets a function of the scripts hear of an engine event that carries a number.</summary>
    public static void AddLuaEvent(UiEvent<float> ev, LuaFunction fun)
    {
        Action<float> listener = value => fun.call([value]);
        s_luaListeners.GetOrCreateValue(ev).Add((fun, listener));
        ev.AddListener(listener);
    }

    /// <summary>Takes back what <see cref="AddLuaEvent"/> did for the same function.</summary>
    public static void RemoveLuaEvent(UiEvent<float> ev, LuaFunction fun)
    {
        if (!s_luaListeners.TryGetValue(ev, out var listeners))
            return;
        int index = listeners.FindLastIndex(l => l.Function == fun);
        if (index < 0)
            return;
        ev.RemoveListener(listeners[index].Listener);
        listeners.RemoveAt(index);
    }

    public static void AddClearMemoryAction(ClearMemoryAction proc) => State.ClearMemoryActions.Add(proc);

    public static void RemoveClearMemoryAction(ClearMemoryAction? proc) => State.ClearMemoryActions.Remove(proc!);

    /// <summary>Frees what nobody needs: in the scripts, in the subsystems (the newest first), in the host and in the engine.</summary>
    public static void ClearMemory()
    {
        Scripts?.LuaGC();
        Scripts?.LuaGC();
        // An action may take itself or others off the list.
        for (int i = State.ClearMemoryActions.Count - 1; i >= 0; i--)
        {
            try
            {
                if (i < State.ClearMemoryActions.Count)
                    State.ClearMemoryActions[i]();
            }
            catch (Exception e)
            {
                // A change of scene waits for this call, behind its loading screen.
                Engine.Log.Exception(e, nameof(ClearMemory));
            }
        }
        CollectHostObjects();
        Runtime.Current.Assets.UnloadUnused();
        CollectHostObjects();
    }

    private static void CollectHostObjects()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public string Channel = "";
        public string? SpeRes;
        public readonly Dictionary<byte, string> FamilyPosNames = [];
        public readonly List<ClearMemoryAction> ClearMemoryActions = [];
    }
}
