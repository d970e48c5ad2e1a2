/*
 * Follows rain through its start, its end, a change of level and a reconnect, and also checks the
 * blending of a UI scene's light. Scripts change the weather through Export2Lua, the world's clock
 * is advanced, and the result is read from global shader values. Expect does the advancing and the
 * reading together, so the times in a row of Expect calls add up. A Lua stub in place of
 * WeatherModule writes down which weather was announced and with what delay.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class WeatherTests : IDisposable
{
    /// <summary>
    /// Not readonly, because one test replaces the rig. World reads through this field, so it
    /// follows the replacement.
    /// </summary>
    private SceneRig _rig = NewRig();

    public WeatherTests()
    {
        _rig.Enter(SceneRig.Cove);
        _rig.Enter(SceneRig.Heath);
        World.Lua("told = '' WeatherModule = {ChangeWeatherEffect = function(id, delay) told = told .. id .. ' in ' .. delay .. '; ' end}");
    }

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void The_ground_gets_wet_before_it_ripples_and_dries_last()
    {
        World.Lua("Export2Lua.SetWeahterChange(0, 2)");
        Expect(after: 1, shine: 0.3f, ripples: 0, smoothness: 0);
        // This is 1 + 3.5 = 4.5 seconds after the change: shine is at its full 0.6, ripples are at
        // a quarter of 0.4 and smoothness is at half of 0.3. Two seconds later all three are full.
        Expect(after: 3.5f, shine: 0.6f, ripples: 0.1f, smoothness: 0.15f);
        Expect(after: 2, shine: 0.6f, ripples: 0.4f, smoothness: 0.3f);

        // A UI scene with a dry light of its own comes and goes. Another one lay over it and goes first.
        SceneLightingParam dry = new SceneObject().AddComponent<SceneLightingParam>();
        (dry._brightness, dry._wave) = (0, 0);
        SceneWeatherUtil.SetSceneWeather(false);
        World.Frames(1);
        Assert.False(Shader.IsKeywordEnabled("RAIN_ENABLE"));
        SceneWeatherUtil.SetSceneWeather(true);
        dry.SceneObject.SetActive(false);
        SceneWeatherUtil.SetSceneWeather(true);
        // No row is set for weather 77, so the call must fail and leave the rain as it is. The
        // text checked at the end has no entry for it either.
        Assert.Equal(false, World.Lua("return (pcall(Export2Lua.SetWeahterChange, 2, 77))"));
        Expect(after: 8, shine: 0.6f, ripples: 0.4f, smoothness: 0.3f);

        World.Lua("Export2Lua.SetWeahterChange(2, 1)");
        // Drying runs the other way round: after 7 seconds the ripples are gone and half the shine
        // is left, and the keyword goes off only in the 1.3 seconds after that.
        Expect(after: 7, shine: 0.3f, ripples: 0, smoothness: 1);
        World.Advance(1.3f);
        Assert.False(Shader.IsKeywordEnabled("RAIN_ENABLE"));
        Assert.Equal("2 in 3; 1 in 5; ", World.Lua("return told"));
    }

    [Fact]
    public void Another_level_begins_dry_and_stays_so()
    {
        World.Lua("Export2Lua.SetWeahterChange(0, 2)");
        World.Advance(3);
        _rig.Enter(SceneRig.Cove);
        // Switching the scene's weather on must not bring back the rain of the level just left.
        // The 8 seconds that follow are more than the 6.5 in which rain reaches full strength.
        SceneWeatherUtil.SetSceneWeather(true);
        World.Advance(8);
        Assert.Equal((false, Vector4.Zero), (Shader.IsKeywordEnabled("RAIN_ENABLE"), Shader.GetGlobalVector("weather_intensity")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void After_a_reconnect_the_same_rain_begins_again(bool isSceneReady)
    {
        World.Lua("Export2Lua.SetWeahterChange(0, 2)");
        World.Advance(3);
        World.Disconnect();
        World.Connect();
        // The rain is asked for after the scene is ready in one case and before it in the other,
        // where the scene is entered further down.
        if (isSceneReady)
            _rig.Enter(SceneRig.Heath);
        World.Lua("Export2Lua.SetWeahterChange(0, 2)");
        World.Frames(2);
        if (!isSceneReady)
        {
            // Drops that fall already go with the old level.
            World.Lua("told = ''");
            _rig.Enter(SceneRig.Heath);
        }
        Expect(after: 7, shine: 0.6f, ripples: 0.4f, smoothness: 0.3f);
        Assert.EndsWith("2 in 3; ", (string)World.Lua("return told")!);
    }

    [Fact]
    public void Rain_that_begins_before_the_first_scene_is_ready_falls_there()
    {
        // The constructor has already entered two scenes, so a fresh rig is needed for a world
        // that has had none. The old one goes first.
        _rig.Dispose();
        _rig = NewRig();
        World.Lua("Export2Lua.SetWeahterChange(0, 2)");
        _rig.Enter(SceneRig.Cove);
        Expect(after: 7, shine: 0.6f, ripples: 0.4f, smoothness: 0.3f);
    }

    [Fact]
    public void The_light_of_a_ui_scene_blends_from_one_set_to_another()
    {
        SceneObject target = Set(0, 0), dusk = Set(strength: 1, yaw: 0), noon = Set(strength: 3, yaw: 90);
        World.Frames(1);
        Export2Lua.SetUISceneLightParmLerp(target, dusk, noon, seconds: 1);
        World.Advance(0.5f);
        // Half of the one-second blend has passed, so the strength lies midway between 1 and 3.
        Assert.Equal(2, Shader.GetGlobalVector("shadow_light_new").X, 0.01);
        World.Advance(1);
        // The blend is over by now, and a yaw of 90 degrees turns the forward axis (0, 0, 1) to
        // (1, 0, 0).
        Assert.Equal(0, Vector4.Distance(new Vector4(1, 0, 0, 1), Shader.GetGlobalVector("shadow_light_newdir")), 0.001);

        static SceneObject Set(float strength, float yaw)
        {
            SceneLightingParam set = new SceneObject().AddComponent<SceneLightingParam>();
            (set.shadowLightParam, set.shadowLightDir) = (new Vector3(strength), new Vector3(0, yaw, 0));
            return set.SceneObject;
        }
    }

    /// <summary>
    /// Weather 2 has its values in percent: 60, 40 and 30 come out as the 0.6, 0.4 and 0.3 that the
    /// tests expect.
    /// </summary>
    private static SceneRig NewRig() => new(content => content.SetRows(
        "configs/weather/weather_define.csv", "WeatherId=1", "WeatherId=2;bRain=1;nMingliang=60;nRaodong=40;nPinghuaRate=30"));

    private void Expect(float after, float shine, float ripples, float smoothness)
    {
        World.Advance(after);
        Assert.True(Shader.IsKeywordEnabled("RAIN_ENABLE"));
        Assert.Equal(shine, Shader.GetGlobalVector("weather_intensity").X, 0.025);
        Assert.Equal(ripples, Shader.GetGlobalVector("weather_intensity").Y, 0.025);
        Assert.Equal(smoothness, Shader.GetGlobalFloat("SmoothnessRate"), 0.025);
    }
}
