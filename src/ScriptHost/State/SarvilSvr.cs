using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;
using Engine;

namespace Sarvil;

/// <summary>Which libraries are opened after the host's classes were bound.</summary>
[Flags]
public enum LuaSvrFlag
{
    LSF_BASIC = 0,
    LSF_EXTLIB = 1,
    LSF_3RDDLL = 2,
}

/// <summary>The script server: it owns the main state, shows the host's classes to it and starts the first script.</summary>
public class SarvilSvr
{
    public static MainState? mainState;

    public SarvilSvr(bool enableQNT = false) => mainState = new MainState { Name = "main" };

    public MainState? luaState => mainState;

    /// <summary>JIT-compiles the registration functions on another thread, so that <see cref="init"/> is short.</summary>
    public static void Prepare() => Task.Run(() =>
    {
        foreach (Action<nint> registration in CollectBindLists())
            RuntimeHelpers.PrepareMethod(registration.Method.MethodHandle);
    });

    /// <summary>
    /// Binds the host's classes, opens the script libraries and then calls <paramref name="complete"/>: all inside this call, or, when
    /// somebody wants to see the progress in percent, spread over up to twenty frames.
    /// </summary>
    public void init(Action<int>? progress, Action? complete, LuaSvrFlag flag = LuaSvrFlag.LSF_BASIC)
    {
        MainState state = mainState!;
        SarvilObject.init(state.L);
        state.Proxy!.StartRoutine(doBind(state.L, progress, () =>
        {
            doinit(state, flag);
            complete?.Invoke();
            state.checkTop();
        }));
    }

    /// <summary>Runs every registration list at once.</summary>
    public static void doBind(nint l)
    {
        foreach (Action<nint> registration in CollectBindLists()) registration(l);
    }

    /// <summary>The registration functions of the list with this full name; none when the assembly has no such list.</summary>
    public static Action<nint>[] getBindList(Assembly assembly, string typeName) =>
        assembly.GetType(typeName)?.GetMethod("GetBindList")?.Invoke(null, null) as Action<nint>[] ?? [];

    internal static IEnumerator doBind(nint l, Action<int>? progress, Action? complete)
    {
        progress?.Invoke(0);
        List<Action<nint>> registrations = [.. CollectBindLists()];
        int reported = 2;
        progress?.Invoke(reported);
        for (int i = 0; i < registrations.Count; i++)
        {
            registrations[i](l);
            if (progress == null) continue;
            int percent = (int)((float)i / registrations.Count * 98.0) + 2;
            if (percent % 5 != 0 || percent == reported) continue;
            progress(reported = percent);
            yield return null;
        }
        progress?.Invoke(100);
        complete?.Invoke();
    }

    /// <summary>
    /// The registration functions of every list in the program, in the lists' order: base types come before what derives from them.
    /// </summary>
    private static IEnumerable<Action<nint>> CollectBindLists()
    {
        string bridge = typeof(SarvilSvr).Assembly.GetName().Name!;
        return from assembly in AppDomain.CurrentDomain.GetAssemblies()
               where !assembly.IsDynamic
                   && (assembly.GetName().Name == bridge || assembly.GetReferencedAssemblies().Any(used => used.Name == bridge))
               from type in assembly.GetTypes()
               let binder = type.GetCustomAttribute<LuaBinderAttribute>()
               where binder != null
               orderby binder.order
               from registration in getBindList(assembly, type.FullName!)
               select registration;
    }

    private static void doinit(SarvilState state, LuaSvrFlag flag)
    {
        state.openTolkLib();
        SarvilValueType.reg(state.L);
        if (flag.HasFlag(LuaSvrFlag.LSF_EXTLIB)) state.openExtLib();
        if (flag.HasFlag(LuaSvrFlag.LSF_3RDDLL)) Sarvil3rdDLL.open(state.L);
    }

    /// <summary>Runs a script file, then the global function "main" if there is one, and answers its result.</summary>
    public object? start(string? main)
    {
        if (main == null) return null;
        MainState state = mainState!;
        state.doFile(main);
        return state.run("main");
    }

    public class MainState : SarvilState
    {
        private int _reportedTop;

        public override void tick()
        {
            base.tick();
            // The second advance of this frame: scripts count on timers that run at twice the clock's speed.
            LuaTimer.tick(Runtime.Current.Clock.DeltaTime);
            checkTop();
        }

        /// <summary>Reports values that a host function left on the stack, once for each height.</summary>
        public void checkTop()
        {
            int top = Top;
            if (top == _reportedTop) return;
            _reportedTop = top;
            if (top > 0)
                Logger.LogError($"Some function not remove temp value({LuaDLL.luaL_typename(L, top)}) from lua stack. You should fix it.");
        }
    }
}
