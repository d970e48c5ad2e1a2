/*
 * Times calls from Lua to a C# object through Sarvil's binding and through NLua. Run gives both
 * Lua states the same globals, o and v, and then Compare builds one loop per kind of call, loads
 * it into both and adds the pair to a shared Comparison. Target and its base types are only there
 * to be called.
 */
using System.Numerics;
using Engine;
using Sarvil;

[assembly: LuaBindList("BindBench", 9)]

namespace Corelay.Bench;

/// <summary>The object that both sides call, and its grandparent, which declares a method too.</summary>
[CustomLuaClass]
public class Ancestor
{
    public double AddOld(double value) => value + 1;
}

[CustomLuaClass]
public class Parent : Ancestor;

[CustomLuaClass]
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
        runtime.Log.LowestKind = LogKind.Warning;
        SarvilSvr server = new();
        server.init(null, null, LuaSvrFlag.LSF_EXTLIB);
        using SarvilState state = server.luaState!;
        using NLua.Lua nlua = new();
        state["o"] = new Target();
        nlua["o"] = new Target();
        state.doString("v = Engine.Vector3(1, 2, 3)");
        nlua["v"] = new Vector3(1, 2, 3);

        Comparison comparison = new("Corelay", "NLua");
        Compare("method of its own type", "o:Add(i)");
        Compare("method of its grandparent", "o:AddOld(i)");
        Compare("property read", "o.Value");
        Compare("string argument", "o:Call('Elsa')");
        Compare("vector argument", "o:MoveTo(v)");
        comparison.Finish();

        // Ten calls in a row, so that the loop itself doesn't count.
        void Compare(string work, string call)
        {
            string calls = string.Concat(Enumerable.Repeat($"r = {call} ", 10));
            // 20,000 calls make 2,000 turns of ten calls each, so Calls must stay a multiple of
            // ten. Running the chunk only returns the inner function, which keeps compiling out of
            // the timed part, and copying o and v into locals keeps lookups of globals out of the
            // loop.
            string loop = $"return function() local o, v, r = o, v for i = 1, {Calls / 10} do {calls} end end";
            LuaFunction ours = (LuaFunction)state.doString(loop)!;
            NLua.LuaFunction theirs = (NLua.LuaFunction)nlua.DoString(loop)[0];
            comparison.Add(work, Calls, () => ours.call(), () => theirs.Call());
        }
    }
}
