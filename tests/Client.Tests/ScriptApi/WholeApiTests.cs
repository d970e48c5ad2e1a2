/*
 * Calls the whole script API with arguments that name nothing, to show that a script may get an
 * error but can't break the game. Reflection lists the members of Export2Lua, and CallEverything
 * calls them one after the other through pcall, then the raw functions of GlobalExport. The tests
 * differ in the moment: with or without a hero, during a scene load and during a cut scene. Others
 * check that all names are there and what nil means as an argument.
 */
using System.Numerics;
using System.Reflection;
using Client.Tests.Plot;
using Client.Tests.Scene;
using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

/// <summary>Every member of both doors, called from Lua at moments and with arguments for which it wasn't meant.</summary>
[Collection("Runtime")]
public sealed class WholeApiTests
{
    /// <summary>These end or stop the run, or reach outside it.</summary>
    private static readonly string[] s_spared = ["ApplicationQuit", "Break", "GetPingVal", "SaveQRcode"];

    /// <summary>
    /// Property accessors and operators have special names and are left out. Overloads are listed
    /// one by one, so each is called with its own arguments.
    /// </summary>
    private static readonly MethodInfo[] s_members =
        [.. typeof(Export2Lua).GetMethods(BindingFlags.Public | BindingFlags.Static).Where(method => !method.IsSpecialName)];

    [Fact]
    public void Scripts_find_every_member()
    {
        using var world = new TestWorld();
        string[] names = [.. s_members.Select(NameOf).Distinct()];
        // Overloads share a name and count once. Whoever adds or removes a script function has to
        // change this number, and the one for GlobalExport below.
        Assert.Equal(325, names.Length);
        Assert.All([.. names, "PickAllDrop"], name => Assert.Equal("function", world.Lua($"return type(Export2Lua.{name})")));
        // Lua numbers arrive as double, so the expected count has to be one as well.
        Assert.Equal(50.0, world.Lua("local count = 0 for _ in pairs(GlobalExport) do count = count + 1 end return count"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void No_call_breaks_on_ids_that_name_nothing(bool withHero)
    {
        using var world = new TestWorld();
        if (withHero)
            world.SpawnHero();
        CallEverything(world, () => { });
    }

    [Fact]
    public void A_call_without_a_name_is_refused_and_leaves_no_trace()
    {
        using var world = new TestWorld();
        world.Lua("Heard = {} Export2Lua.SetUnPackName('Heard') key = Export2Lua.GetUnpackKey()");
        // The call has to raise an error, and the key read before it must still be the current one
        // afterwards, so a refused call uses up no key.
        Assert.Equal(true, world.Lua("return not pcall(Export2Lua.AddUnPackProtocol, 1, nil, '') and key == Export2Lua.GetUnpackKey()"));
    }

    /// <summary>Whatever these calls leave behind has two seconds to count up or to fail.</summary>
    [Theory]
    [InlineData("text.text = nil", "return text.text, text.preferredHeight", " 0")]
    [InlineData("text.font = nil", "return text.preferredHeight", "40")]
    [InlineData("ending:SetFinishCallBack(count) ending:SetFinishCallBack(nil)", "return counted", "0")]
    [InlineData("timers:StartLuaTimer(1, count) timers:StartLuaTimer(1, nil)", "return counted", "0")]
    [InlineData("timers:StopTimerEvent(nil) timers:ResumeTimerEvent(nil) timers:RemoveTimerEvent(nil)", "return counted", "0")]
    [InlineData("events:AddEventListener('Rain', count) events:RemoveEventListener('Rain', nil) events:RemoveEventListener(nil, count)",
        "events:FireEvent('Rain', nil, nil) return counted", "1")]
    [InlineData("LuaHelper.GetQualityManager():RemoveChangeCallback(nil)", "return counted", "0")]
    [InlineData("Util.RemoveClearMemoryAction(nil)", "return counted", "0")]
    [InlineData("LuaHelper.GetResManager():StartNotify(nil)", "return counted", "0")]
    [InlineData("list:SetCellTransform(nil)", "list:UpdateList() return counted", "0")]
    [InlineData("game = LuaHelper.GetGameManager()", "return game:GetSprite(nil, nil), game:GetTexture(nil)", "nil nil")]
    public void Nil_is_taken_where_a_missing_value_has_a_meaning(string call, string question, string answer)
    {
        using var world = new TestWorld();
        // Both managers are parts of the same scene object, so they are fetched from there. The
        // names without local are globals, since the question is asked in a later piece of script.
        // count shows whether a callback ran.
        world.Lua($"""
            {LuaText.Describe}
            local parts, managers = Engine.SceneObject("Parts"), LuaHelper.GetTimerManager().SceneObject
            text, ending, list = parts:AddComponent(LuaRichText), parts:AddComponent(LuaAnimationCallBack), parts:AddComponent(LuaListBox)
            text.text, text.horizontalOverflow, text.verticalOverflow = "River", 1, 1
            timers, events = managers:GetComponent(TimerManager), managers:GetComponent(EventManager)
            counted = 0
            function count() counted = counted + 1 end
            {call}
            """);
        // Long enough for the timer of the fourth case to fire if the nil call had not cancelled
        // it.
        world.Advance(2);
        // The function around the question lets it hold statements before its return, such as
        // firing an event, and passes on several results. An empty text and a height of 0 are
        // described as " 0".
        Assert.Equal(answer, world.Lua($"return describe((function() {question} end)())"));
    }

    [Fact]
    public void No_call_breaks_a_scene_that_is_loading()
    {
        using var rig = new SceneRig();
        rig.Enter(SceneRig.Cove);
        rig.World.SpawnHero(5, 5);
        // Content of the scene is held back, so the load that begins next stays unfinished while
        // everything is called.
        rig.Content.Holds = path => path.StartsWith("Scene", StringComparison.Ordinal);
        rig.BeginEntering(SceneRig.Heath);
        CallEverything(rig.World, () => { });

        // Holding ends before the release, as files asked for after it would otherwise be held
        // again.
        rig.Content.Holds = _ => false;
        rig.Content.ReleaseAll();
        rig.WaitForAnswers();
        // Entering one more scene shows that the interrupted load left nothing behind that blocks
        // the next.
        rig.Enter(SceneRig.Cove);
        Assert.EndsWith($"{SceneRig.Cove} true false", rig.Answers, StringComparison.Ordinal);
    }

    [Fact]
    public void No_call_breaks_a_cut_scene()
    {
        using var rig = new PlotRig();
        CallEverything(rig.World, () =>
        {
            // Some of the calls end a cut scene, so it is started again whenever it is no longer
            // playing.
            if (!rig.Plots.IsPlaying())
                rig.Play("hide actors:True", "-1 CharacterLoad 1,-1", "999 End");
        });
        // After all the calls, stopping must still work and give the UI camera back.
        rig.Plots.Stop();
        Assert.Equal((false, true), (rig.Plots.IsPlaying(), LogicManager.UiCamera!.Enabled));
    }

    /// <summary>The members with plain arguments, and the raw functions with arguments of the wrong kinds.</summary>
    /// <param name="keepMoment">Runs before each call, since the one before may have ended what the test is about.</param>
    private static void CallEverything(TestWorld world, Action keepMoment)
    {
        List<string> broken = [];
        // Spared members are matched by their C# name, not by the name that Lua sees.
        foreach (MethodInfo member in s_members.Where(member => !s_spared.Contains(member.Name)))
        {
            keepMoment();
            // Ids become 77, which names nothing in these worlds. A type without a plain value
            // gives "", and its member is not called.
            string[] arguments = [.. member.GetParameters().Select(parameter => Plain(parameter.ParameterType))];
            // Function and arguments are joined as pcall takes them: a member F with an int and a
            // bool becomes "Export2Lua.F, 77, true".
            string call = string.Join(", ", [$"Export2Lua.{NameOf(member)}", .. arguments]);
            // Success comes back as a boolean and a refusal as its message, so only a refusal is
            // looked at below.
            object? answer = arguments.Contains("") ? null : world.Lua($"local ok, why = pcall({call}) return ok or tostring(why)");

            // A member may refuse with a script error, but must not stumble over what isn't there.
            if (answer is string why && why.Contains(nameof(NullReferenceException), StringComparison.Ordinal))
                broken.Add($"{call}: {why.Split('\n')[0]}");
            // A frame after each call lets work that it put off run, and fail, before the next
            // one.
            world.Frames(1);
        }

        keepMoment();
        // The sets go from no arguments at all through NaN, -1 and a huge number to texts and
        // nested tables. What pcall returns is ignored; here only exceptions in the log count.
        world.Lua("""
            local odd = { {}, { 0 / 0, -1, 1e300 }, { "x", "y", "z" }, { true, print, {} }, { { 1, { "a" }, k = print }, { 2 }, {} } }
            for _, raw in pairs(GlobalExport) do
              for _, arguments in ipairs(odd) do pcall(raw, unpack(arguments)) end
            end
            """);
        world.Settle();
        // The log is read before TakeErrors takes the errors away. Plain errors are expected with
        // such arguments, so only entries of the kind Exception are failures.
        broken.AddRange(world.Entries.Where(entry => entry.Kind == LogKind.Exception).Select(entry => entry.Text));
        world.TakeErrors();
        Assert.True(broken.Count == 0, string.Join('\n', broken));
    }

    /// <summary>
    /// The name given in LuaOverride goes first, as that is the one scripts use; without it the
    /// method's own name holds.
    /// </summary>
    private static string NameOf(MethodInfo member) => member.GetCustomAttribute<LuaOverrideAttribute>()?.fn ?? member.Name;

    /// <summary>Empty for a type of which a script has no plain value.</summary>
    private static string Plain(Type type) =>
        type == typeof(bool) ? "true"
        : type == typeof(string) ? "'77'"
        : type.IsPrimitive ? "77"
        : type.IsEnum ? "0"
        : type == typeof(Vector3) ? "Engine.Vector3(1, 0, 1)"
        : type == typeof(LuaFunction) ? "function() end"
        : "";
}
