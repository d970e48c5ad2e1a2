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

    [Theory]
    [InlineData("return Engine.Vector3(0, 0.00001, 0):IsZero() and not Engine.Vector3(0, 1, 0):IsZero()")]
    [InlineData("local v = Engine.Vector2(1, 2) return v:AlmostEquals(Engine.Vector2(1.00005, 2)) and not v:AlmostEquals(v * 2)")]
    [InlineData("local v = Engine.Vector3(1, 2, 3) return v:AlmostEquals(v) and not v:AlmostEquals(Engine.Vector3(1, 5, 3))")]
    [InlineData("local v = Engine.Vector4(1, 2, 3, 4) return v:AlmostEquals(v) and not v:AlmostEquals(Engine.Vector4(1, 2, 3, 5))")]
    [InlineData("return Engine.SceneObject('a'):AddComponent(LuaHelper.GetType('DelayDestroy')) ~= nil and LuaHelper.GetType('No') == nil")]
    [InlineData("local s = LuaHelper.GetSettingManager() s:BuildQualityLevel({ { Name = '*', Quality = 1 } }) return s.quality_level == 1")]
    public void Scripts_reach_them(string script) => Assert.Equal(true, _world.Lua(script));

    [Fact]
    public void An_added_component_replaces_those_of_its_kind()
    {
        var lamp = new SceneObject("lamp");
        CanvasGroup old = lamp.AddComponent<CanvasGroup>();
        _world.Lua("Util.Add(Engine.SceneObject.Find('lamp'), Engine.CanvasGroup)");
        _world.Frames(1);
        Assert.NotSame(old, Assert.Single(lamp.GetComponents<CanvasGroup>()));
    }

    [Fact]
    public void A_copied_texture_has_pixels_of_its_own()
    {
        var original = new Texture(1, 1, [Color.White], readable: true);
        var copy = (Texture)Util.TracedInstantiate(original, "test");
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
        Assert.Equal([button], Enumerable.Range(0, 4).Where(Util.GetMouseButton));
        _world.Runtime.Input.Queue.KeyChange(key, down: false);
        _world.Frames(1);
        Assert.Equal([button], Enumerable.Range(0, 4).Where(Util.GetMouseButtonUp));
    }

    [Fact]
    public void An_unknown_processor_speed_leaves_the_quality_to_the_memory() =>
        Assert.Equal((3, 1, 1),
            (SettingManager.DeviceLevel(8000, 0), SettingManager.DeviceLevel(1000, 0), SettingManager.DeviceLevel(8000, 1)));

    [Fact]
    public void A_later_script_state_reports_its_errors_through_the_second_handler()
    {
        using (var later = new SarvilState())
            later.doString("error('in a later state')");
        Assert.Contains(_world.TakeErrors(), e => e.StartsWith("LuaError : ", StringComparison.Ordinal));
    }

    [Fact]
    public void A_read_position_behind_the_data_is_logged()
    {
        _ = new ByteBuffer { ReadPosition = 1 };
        Assert.Equal(["ByteBuffer set ReadPosition over bound"], _world.TakeErrors());
    }
}
