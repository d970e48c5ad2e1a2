/*
 * Runs short scripts against the engine and the client's helpers and checks what comes back to C#.
 * Most tests pass a script to the world's Lua method and compare its return value, or let the
 * script store globals that a later call reads after the clock has moved. The rest call the
 * helpers directly from C#. Script and test share one world per test, so objects created on one
 * side can be found by name on the other.
 */
using Corelay.Formats;
using Engine;
using Sarvil;

namespace Client.Tests.App;

/// <summary>Helpers of the application frame as scripts call them.</summary>
[Collection("Runtime")]
public sealed class ScriptHelperTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// Only the returned value is compared, so most scripts join a case that must hold and one that
    /// must not with "and". The tolerances show here: 0.00001 still counts as zero, and 1.00005 as
    /// equal to 1.
    /// </summary>
    [Theory]
    [InlineData("return Engine.Vector3(0, 0.00001, 0):IsZero() and not Engine.Vector3(0, 1, 0):IsZero()")]
    [InlineData("local v = Engine.Vector2(1, 2) return v:AlmostEquals(Engine.Vector2(1.00005, 2)) and not v:AlmostEquals(v * 2)")]
    [InlineData("local v = Engine.Vector3(1, 2, 3) return v:AlmostEquals(v) and not v:AlmostEquals(Engine.Vector3(1, 5, 3))")]
    [InlineData("local v = Engine.Vector4(1, 2, 3, 4) return v:AlmostEquals(v) and not v:AlmostEquals(Engine.Vector4(1, 2, 3, 5))")]
    [InlineData("return Engine.SceneObject('a'):AddComponent(LuaHelper.GetType('DelayDestroy')) ~= nil and LuaHelper.GetType('No') == nil")]
    [InlineData("local s = LuaHelper.GetSettingManager() s:BuildQualityLevel({ { Name = '*', Quality = 1 } }) return s.quality_level == 1")]
    public void Scripts_reach_them(string script) => Assert.Equal(true, _world.Lua(script));

    /// <summary>
    /// Each line hands the listener to another kind of owner on the node. The listener refers to
    /// the node and the node's component to the listener, a ring across both languages that neither
    /// garbage collector can see as a whole.
    /// </summary>
    [Theory]
    [InlineData("node:AddComponent(UpdateComponent).OnLuaUpdateHandle = listener")]
    [InlineData("node:SetActive(false) node:AddComponent(Engine.Button).Clicked:AddListener(listener)")]
    [InlineData("node:AddComponent(Engine.Slider).Changed:AddListener(listener)")]
    [InlineData("LuaHandle():AddEventListener(node, Engine.UiEventKind.PointerDown, listener)")]
    [InlineData("local data = ListData() data:Add({ listener }) node:AddComponent(LuaListBox):Data(data)")]
    [InlineData("node:AddComponent(EffectFade):SetFade(1, 0, 9, listener)")]
    [InlineData("node:AddComponent(UISceneModel).onModelLoadedCallBack = listener")]
    [InlineData("node:SetActive(false) node:AddComponent(UISceneModel).onLuaLoadedCallBack = listener")]
    [InlineData("node:SetActive(false) node:AddComponent(UISceneModel):SetCollider(nil, nil, nil, listener, listener)")]
    [InlineData("node:SetActive(false) node:AddComponent(LuaAnimationCallBack):SetFinishCallBack(listener)")]
    [InlineData("node:SetActive(false) node:AddComponent(MoveObject2Object):SetMoveInfo(node, node, 9, listener)")]
    [InlineData("node:SetActive(false) node:AddComponent(LuaHelper.GetType('Corelay.App.LuaBehaviour')):AddClick(node, listener)")]
    [InlineData("local t = Engine.Tween.Alpha(node:AddComponent(Engine.CanvasGroup), 0, 9) t.Completed = function() listener(t) end")]
    [InlineData("local s, t = Engine.TweenSequence(), Engine.Tween.Alpha(node:AddComponent(Engine.CanvasGroup), 0, 9) "
        + "t.Completed = function() listener(t) end s:Append(t):Kill()")]
    public void A_listener_that_mentions_its_own_object_is_freed_with_it(string listen)
    {
        // With two dollar signs only the doubled braces insert the tested line, and single ones
        // remain Lua tables. The table "alive" holds its values weakly, so it can report the
        // listener without keeping it. The node and the listener are locals, so no global variable
        // of this script holds them.
        _world.Lua($$"""
            local node = Engine.SceneObject("Node")
            local function listener() node:SetActive(true) end
            alive = setmetatable({ listener }, { __mode = "v" })
            {{listen}}
            Engine.EngineObject.Destroy(node)
            """);
        // The frames let the destruction take effect before memory is cleared. Several rounds are
        // allowed, because what one collector frees may be the last thing that held an object of
        // the other.
        for (int pass = 0; pass < 3; pass++)
        {
            _world.Frames(2);
            Util.ClearMemory();
        }
        Assert.Null(_world.Lua("return alive[1]"));
    }

    [Fact]
    public void A_script_hears_once_that_an_animation_has_ended()
    {
        SceneObject model = _world.Spawn(ActorType.eMonster, 5, 5).model!;
        SceneObject figure = SceneObject.Copy(model);
        // The script can find the copy only by this name, which tells it from the model it was
        // copied from.
        figure.Name = "Figure";
        Animation clips = figure.GetComponent<Animation>()!;
        clips["Hurt"]!.End = ClipEnd.Once;
        clips.Play("Hurt");
        _world.Lua("""
            ends = 0
            Engine.SceneObject.Find("Figure"):AddComponent(LuaAnimationCallBack):SetFinishCallBack(function() ends = ends + 1 end)
            """);
        // The clip is still running after 0.5 s and has ended by 2.5 s. Script numbers arrive as
        // double, hence 0.0 and 1.0.
        _world.Advance(0.5f);
        Assert.Equal(0.0, _world.Lua("return ends"));
        _world.Advance(2);
        Assert.Equal(1.0, _world.Lua("return ends"));
    }

    [Fact]
    public void A_protocol_definition_reaches_the_parser_of_the_scripts()
    {
        // The loader gets only the file name and looks under script/protobufs. The script replaces
        // the global parser with a stub that joins its two arguments, so the result also proves
        // their order: first the text, then the name.
        _world.Content["script/protobufs/bag.proto"] = "message Bag {}";
        Assert.Equal("bag.proto: message Bag {}", _world.Lua("""
            parser = { register_text = function(text, name) parsed = name .. ": " .. text end }
            Engine.SceneObject.Find("GameManager"):GetComponent(LuaManager):LoadPBCProto("bag.proto")
            return parsed
            """));
    }

    /// <summary>
    /// Removing another function must leave the listener in place, so 0.25 is heard. After the same
    /// function has been removed, 0.5 must not be.
    /// </summary>
    [Fact]
    public void A_script_listens_to_a_slider_until_it_takes_the_same_function_back() => Assert.Equal("0.25", _world.Lua("""
        local heard, slider = "", Engine.SceneObject("volume"):AddComponent(Engine.Slider)
        local function listen(value) heard = heard .. value end
        Util.AddLuaEvent(slider.Changed, listen)
        Util.RemoveLuaEvent(slider.Changed, function() end)
        slider.Changed:Invoke(0.25)
        Util.RemoveLuaEvent(slider.Changed, listen)
        slider.Changed:Invoke(0.5)
        return heard
        """));

    [Fact]
    public void A_timer_of_the_scripts_may_stop_itself_and_start_another()
    {
        _world.Lua("""
            heard, timers = "", LuaHelper.GetTimerManager()
            timers:StartLuaTimer(0.1, function()
              heard = heard .. "a"
              timers:StopLuaTimer()
              timers:StartLuaTimer(1, function() heard = heard .. "b" end)
            end)
            """);
        // Two calls of "b" fit into 1.5 s at an interval of 1 s only if a new timer makes its
        // first call without waiting for a whole interval.
        _world.Advance(1.5f);
        Assert.Equal("abb", _world.Lua("return heard"));
    }

    [Fact]
    public void An_added_component_replaces_those_of_its_kind()
    {
        var lamp = new SceneObject("lamp");
        CanvasGroup old = lamp.AddComponent<CanvasGroup>();
        _world.Lua("Util.Add(Engine.SceneObject.Find('lamp'), Engine.CanvasGroup)");
        // The check waits a frame, so a replaced component may take until then to disappear.
        _world.Frames(1);
        Assert.NotSame(old, Assert.Single(lamp.GetComponents<CanvasGroup>()));
    }

    [Fact]
    public void A_copied_texture_has_pixels_of_its_own()
    {
        var original = new Texture(1, 1, [Color.White], readable: true);
        var copy = (Texture)Util.TracedInstantiate(original, "test");
        // The original changes after the copy was made, so shared pixels would turn the copy black
        // as well.
        original.SetPixels([Color.Black]);
        Assert.Equal(Color.White, copy.GetPixel(0, 0));
    }

    [Theory]
    [InlineData(Key.RightMouseButton, 1)]
    [InlineData(Key.MiddleMouseButton, 2)]
    public void Every_mouse_button_has_its_number(Key key, int button)
    {
        _world.Runtime.Input.Queue.KeyChange(key, down: true);
        _world.Frames(1);
        // Asking for four numbers shows that the key sets its own button and no other. A queued
        // key change counts from the next frame on, hence the frame before each question.
        Assert.Equal([button], Enumerable.Range(0, 4).Where(Util.GetMouseButton));
        _world.Runtime.Input.Queue.KeyChange(key, down: false);
        _world.Frames(1);
        Assert.Equal([button], Enumerable.Range(0, 4).Where(Util.GetMouseButtonUp));
    }

    [Fact]
    public void A_later_script_state_reports_its_errors_through_the_second_handler()
    {
        // The error inside the script must not leave doString as an exception, which would end the
        // test here. It is expected in the log, with the prefix checked below.
        using (var later = new SarvilState())
            later.doString("error('in a later state')");
        Assert.Contains(_world.TakeErrors(), e => e.StartsWith("LuaError : ", StringComparison.Ordinal));
    }

    [Fact]
    public void A_read_position_behind_the_data_is_logged()
    {
        // The new buffer is empty, so even position 1 lies behind its data. The setter logs this
        // and does not throw.
        _ = new ByteBuffer { ReadPosition = 1 };
        Assert.Equal(["ByteBuffer set ReadPosition over bound"], _world.TakeErrors());
    }
}
