using System.Collections;
using System.Text;
using Engine;

namespace Sarvil;

/// <summary>Lets coroutines wait for the engine.</summary>
public class LuaCoroutine : SarvilObject
{
    /// <param name="m">Runs the routines that this state's scripts wait for.</param>
    public static void reg(nint l, Component m)
    {
        SarvilState.Of(l).RoutineRunner = m;
        reg(l, Yieldk, "Engine");
        reg(l, IsRoutine, "Engine");
        SarvilState.Of(l).doString(Encoding.UTF8.GetString(ScriptText.Bytes("Threads.lua")));
    }

    /// <summary>Waits for argument 1, then calls argument 2. The coroutine yields right after this call.</summary>
    public static int Yieldk(nint l)
    {
        bool isMainThread = LuaDLL.lua_pushthread(l);
        LuaDLL.lua_pop(l, 1);
        if (isMainThread) return error(l, "should put Yield call into lua coroutine.");
        checkType(l, 2, out LuaFunction? f);
        SarvilState.Of(l).RoutineRunner!.StartRoutine(yieldReturn(checkObj(l, 1), f));
        return ok(l);
    }

    /// <summary>Whether host code runs the calling coroutine and waits for what it yields. Only Threads.lua sees this function.</summary>
    private static int IsRoutine(nint l)
    {
        ok(l);
        LuaDLL.lua_pushboolean(l, l == SarvilState.Of(l).RoutineThread);
        return 2;
    }

    public static IEnumerator yieldReturn(object? y, LuaFunction? f)
    {
        long frame = Runtime.Current.Clock.FrameCount;
        yield return y;
        // A routine that ended at once: the coroutine has not yielded yet.
        if (y is IEnumerator && frame == Runtime.Current.Clock.FrameCount) yield return null;
        using (f) f!.call();
    }
}
