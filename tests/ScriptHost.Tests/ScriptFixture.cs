using Engine;
using Sarvil;

namespace ScriptHost.Tests;

/// <summary>A script state in a running engine, and what it logs.</summary>
public abstract class ScriptFixture : IDisposable
{
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.02f });

    protected ScriptFixture()
    {
        _runtime.Log.Written += entry => Logged.Add(entry.Text);
        State = new SarvilState();
    }

    protected SarvilState State { get; }

    protected List<string> Logged { get; } = [];

    protected object? Run(string script) => State.doString(script);

    /// <summary>Makes a host function a global of the scripts. It answers a success flag first.</summary>
    protected void Define(string name, LuaCSFunction function)
    {
        SarvilState.pushcsfunction(State.L, function);
        LuaDLL.lua_setglobal(State.L, name);
    }

    public virtual void Dispose()
    {
        SarvilState.Reset();
        _runtime.Dispose();
        GC.SuppressFinalize(this);
    }
}
