using Engine;
using Sarvil;

namespace ScriptHost.Tests;

/// <summary>A running engine with the script server's main state, and what was logged.</summary>
public abstract class ScriptFixture : IDisposable
{
    protected const float FrameSeconds = 0.02f;

    protected ScriptFixture()
    {
        Runtime = new Runtime(new RuntimeOptions { ManualStep = FrameSeconds });
        Runtime.Log.Written += entry => Logged.Add(entry.Text);
        Server = new SarvilSvr();
        Server.init(null, null);
        State.startTick();
    }

    protected Runtime Runtime { get; }

    protected SarvilSvr Server { get; }

    protected SarvilState State => SarvilSvr.mainState!;

    protected List<string> Logged { get; } = [];

    protected object? Run(string script) => State.doString(script);

    /// <summary>The values of an expression as one text, or the first line of the script error it ends in.</summary>
    protected string Text(string expression)
    {
        using LuaFunction text = (LuaFunction)Run("""
            return function(f)
              local function join(...)
                local texts = {}
                for i = 1, select("#", ...) do texts[i] = tostring((select(i, ...))) end
                return table.concat(texts, " ")
              end
              return join(select(2, pcall(f)))
            end
            """)!;
        using LuaFunction values = (LuaFunction)Run($"return function() return {expression} end")!;
        return ((string)text.call(values)!).Split('\n')[0];
    }

    protected void Frames(int count)
    {
        for (; count > 0; count--) Runtime.Frame();
    }

    /// <summary>Makes a host function a global of the scripts. It answers a success flag first.</summary>
    protected void Define(string name, LuaCSFunction function)
    {
        SarvilState.pushcsfunction(State.L, function);
        LuaDLL.lua_setglobal(State.L, name);
    }

    public virtual void Dispose()
    {
        Runtime.Dispose();
        GC.SuppressFinalize(this);
    }
}
