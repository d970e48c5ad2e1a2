using Sarvil;

namespace ScriptHost.Tests;

/// <summary>A boat that scripts row: its members call back, fail and make objects.</summary>
[CustomLuaClass("Boat")]
public class Boat
{
    public int Crew { get; set; }

    public int Broken => throw new InvalidOperationException("no such oar");

    public Boat Next() => new() { Crew = Crew + 1 };

    public void Sink() => throw new InvalidOperationException("sunk");

    public object? Call(LuaFunction function)
    {
        using (function) return function.call(this);
    }
}
