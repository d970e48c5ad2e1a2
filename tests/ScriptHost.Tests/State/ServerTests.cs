using Corelay.DLL.QNT;
using Engine;
using Sarvil;

namespace ScriptHost.Tests.State;

[Collection("Runtime")]
public sealed class ServerTests : ScriptFixture
{
    [Fact]
    public void Binding_with_progress_takes_a_frame_at_every_step_of_five_percent()
    {
        List<int> reports = [];
        bool completed = false;
        new SarvilSvr().init(reports.Add, () => completed = true);
        Assert.Equal([0, 2], reports.Take(2));
        Assert.False(completed);
        int frames = 0;
        for (; !completed && frames < 100; frames++) Frames(1);
        Assert.Equal([0, 2, .. Enumerable.Range(1, 19).Select(step => step * 5), 100], reports);
        Assert.InRange(frames, 1, 20);
    }

    [Fact]
    public void Lists_types_and_adapters_are_found_by_name_and_signature()
    {
        Assert.NotEmpty(SarvilSvr.getBindList(typeof(Ship).Assembly, "Tolk.BindCustom"));
        Assert.Empty(SarvilSvr.getBindList(typeof(Ship).Assembly, "Tolk.BindNothing"));
        Assert.Equal((typeof(Steamer), null), (ObjectCache.getTypeInGlobal("Steamer"), ObjectCache.getTypeInGlobal("Submarine")));
        ObjectCache cache = ObjectCache.get(State.L)!;
        Assert.StartsWith("SarvilDelegates.", SarvilObject.GetMethodName(cache.getDelegateMethod(typeof(ThreadStart))!));
        Assert.Null(cache.getDelegateMethod(typeof(Func<Ship, Cabin>)));
    }

    [Fact]
    public void The_tracer_knows_where_the_living_objects_were_made()
    {
        ProfilerTracer tracer = new();
        SceneObject sunk = new("Buoy");
        tracer.RecordCustomAlloc(sunk, "harbour", 0);
        tracer.RecordCustomAlloc(new SceneObject("Pier"), "harbour", 0);
        tracer.RecordCustomFree(sunk);
        ProfilerTracer.Allocation left = Assert.Single(tracer.Living);
        Assert.Equal(("Pier", $"{GetType().FullName}.{nameof(The_tracer_knows_where_the_living_objects_were_made)}()"),
            (left.Name, left.Frames[0]));
    }

    [Fact]
    public void Modules_of_the_host_and_built_in_scripts_can_be_required()
    {
        Runtime.Assets.AddBuiltIn(typeof(Compass).Assembly);
        new SarvilSvr().init(null, null, LuaSvrFlag.LSF_3RDDLL);
        Assert.Equal("north river", Text("require 'compass', require 'chart'"));
    }

    [Fact]
    public void The_first_file_runs_before_main()
    {
        SarvilState.loaderDelegate = (string name, ref string _) =>
            name == "Main.lua" ? "order = 'file' function main() return order end"u8.ToArray() : null;
        Assert.Equal("file", Server.start("Main.lua"));
        Assert.Null(Server.start(null));
    }

    [Fact]
    public void A_value_left_on_the_stack_is_reported_once_for_each_height()
    {
        LuaDLL.lua_pushnumber(State.L, 1);
        LuaDLL.lua_pushstring(State.L, "left");
        Frames(3);
        Assert.Equal(["Some function not remove temp value(string) from lua stack. You should fix it."], Logged);
        LuaDLL.lua_settop(State.L, 0);
    }
}
