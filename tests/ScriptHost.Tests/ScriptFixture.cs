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
        SarvilState.Reset();
        Runtime.Dispose();
        GC.SuppressFinalize(this);
    }
}
