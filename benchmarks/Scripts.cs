using System.Numerics;
using Engine;
using Sarvil;

[assembly: LuaBindList("BindBench", 9)]

namespace Corelay.Bench;

/// <summary>The class whose members both sides call. What it inherits comes from its grandparent.</summary>
public class Ancestor
{
    public double AddOld(double value) => value + 1;
}

public class Parent : Ancestor;

[CustomLuaClass("Target")]
public class Target : Parent
{
    public double Value => 5;

    public double Add(double value) => value + 1;

    public int Call(string name) => name.Length;

    public float MoveTo(Vector3 position) => position.X;
}

[Benchmark("scripts", "a script's calls of a C# object, beside the same calls through NLua")]
internal static class Scripts
{
    private const int Calls = 20_000;

    public static void Run()
    {
        using Runtime runtime = new();
        using SarvilState state = new();
        SarvilObject.init(state.L);
        foreach (Action<nint> register in Tolk.BindBench.GetBindList()) register(state.L);
        using NLua.Lua nlua = new();
        state["o"] = new Target();
        nlua["o"] = new Target();

        Comparison comparison = new("Corelay", "NLua");
        Compare("method, number in and out", "local r = o:Add(i)");
        Compare("property read", "local r = o.Value");
        Compare("string argument", "local r = o:Call('Elsa')");
        comparison.Finish();

        void Compare(string work, string script)
        {
            string loop = $"return function() local o = o for i = 1, {Calls} do {script} end end";
            LuaFunction ours = (LuaFunction)state.doString(loop)!;
            NLua.LuaFunction theirs = (NLua.LuaFunction)nlua.DoString(loop)[0];
            comparison.Add(work, Calls, () => ours.call(), () => theirs.Call());
        }
    }
}
