using System.Collections;
using System.Reflection;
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
            if (top > 0) Logger.LogError($"Some function not remove temp value({LuaDLL.luaL_typename(L, top)}) from lua stack. You should fix it.");
        }
    }
}
