/*
 * Ends a cut-scene as soon as it is asked for: PlayPlot only calls the given function, before it
 * returns.
 */
using Sarvil;

public partial class Export2Lua
{
    public static void PlayPlot(int plotId, LuaFunction? done) => done?.call();

    public static void StopPlot() { }
}
