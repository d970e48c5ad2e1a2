/*
 * Checks what a change of the quality level does to scenery, shadows, figures, frame rate and
 * callbacks, and how the shadow camera, the scene brightness and the shaders' clock behave. xUnit
 * builds a new instance for every test case, so each case gets its own SceneRig and Dispose tears
 * it down. The tests write to static state such as Managers.Quality and read the effect back from
 * materials, global shader values and the runtime. Expected frame rates and effect limits come
 * from the three quality rows in SceneRig, which stand for Low, Medium and High in that order.
 */
using Corelay.Formats;
using Engine;
using static Client.Tests.Scene.SceneRig;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class QualityTests : IDisposable
{
    private readonly SceneRig _rig = new();

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    /// <summary>
    /// Medium comes last so that the levels are left both upwards and downwards. The resolution of
    /// 1600 in the Medium row and the absent one in the High row both end as 1334px.
    /// </summary>
    [Fact]
    public void The_level_changes_scenery_shadows_and_cost_while_playing_and_in_tiles_that_come_later()
    {
        (QualityLevels Level, string Looks)[] levels =
        [
            (QualityLevels.Low, "Terrain3 Cutout shadows:False effects:False 1000px 0x 50"),
            (QualityLevels.High, "ShadowTerrain Tree shadows:True effects:True 1334px 4x 200"),
            (QualityLevels.Medium, "Terrain3 Cutout shadows:False effects:True 1334px 0x 100"),
        ];
        _rig.Enter(Heath);
        // Each level is checked twice, on a tile that already stands and on one that loads
        // afterwards. The first round looks at tile 1, moves to x = 30 and then looks at tile 2;
        // the last round moves to x = 90 and ends at tile 4, the last one Heath has.
        int column = 1;
        foreach ((QualityLevels level, string looks) in levels)
        {
            Managers.Quality.level = level;
            Assert.Equal(looks, Looks(column));
            Managers.Tiles.SetPosition(30 * column++, 5);
            World.Settle();
            Assert.Equal(looks, Looks(column));
        }

        string Looks(int tile)
        {
            Material ground = MaterialAt($"Map/Group_{tile}_0/ground");
            // Shadows count only if the keyword is on, the camera is active and the ground samples
            // that very camera's target. The keyword is tested first, so the camera is not touched
            // while shadows are off.
            bool hasShadows = Shader.IsKeywordEnabled("SHADOW_ON") && ShadowCamera.instance!.camera is { IsActiveAndEnabled: true } camera
                && ground.GetTexture("_Shadow") == camera.Target;
            // Skipping eight characters drops "Kaldrun/" from a shader's name, so
            // "Kaldrun/Terrain3" reads as "Terrain3".
            return $"{ground.Shader.Name[8..]} {MaterialAt($"Map/Group_{tile}_0/tree").Shader.Name[8..]} shadows:{hasShadows} "
                + $"effects:{Managers.Tiles.FindRoot("Effect")!.IsActive} {World.Runtime.Settings.GetInt("SAVE_RESOLUTION")}px "
                + $"{World.Runtime.Drawing.AntiAliasing}x {Managers.Effect.nMaxUseTotolEffect}";
        }
    }

    [Fact]
    public void Callbacks_run_before_the_level_is_stored_and_the_frame_rate_waits_for_its_mode()
    {
        Managers.Quality.level = QualityLevels.Medium;
        Managers.Quality.SetHighFrameMode(true);
        // The callback reads the stored level, so "2" shows that Medium was still stored when it
        // ran. That it is a single digit shows that setting Low a second time calls nobody.
        World.Lua("""
            local quality = LuaHelper.GetQualityManager()
            seen = ""
            quality:AddChangeCallback(function() seen = seen .. LuaHelper.GetSettingManager().quality_level end)
            quality.level = QualityLevels.Low
            quality.level = QualityLevels.Low
            """);
        // The target is still 50, the high rate of Medium, although Low is stored by now. Only the
        // next SetHighFrameMode picks a rate from the Low row, here the normal 20.
        Assert.Equal(("2", 1, 50), (World.Lua("return seen"), Managers.Settings.quality_level, World.Runtime.Clock.TargetFrameRate));
        Managers.Quality.SetHighFrameMode(false);
        Assert.Equal(20, World.Runtime.Clock.TargetFrameRate);
    }

    /// <summary>
    /// The last two rows must pass through both levels unchanged: one shader is already the cheap
    /// one, the other has no cheap form.
    /// </summary>
    [Theory]
    [InlineData("Kaldrun/Character", "_MainTex", "Kaldrun/CharacterLow")]
    [InlineData("Kaldrun/CharacterPBRCombine", "_SpecRefSmoothnessEmissive", "Kaldrun/CharacterCombineLow")]
    [InlineData("KPX/Charactors/Char-BRDF", "sam_diffuse", "Kaldrun/CharacterLow")]
    [InlineData("Kaldrun/CharacterLow", "_MainTex", "Kaldrun/CharacterLow")]
    [InlineData("Kaldrun/Diffuse", "_MainTex", "Kaldrun/Diffuse")]
    public void A_figure_is_lowered_and_comes_back_as_it_was_made_also_out_of_a_cache(string made, string texture, string low)
    {
        var material = new Material(Shader.Find(made)!);
        material.SetTexture(texture, new Texture(1, 1));
        MeshRenderer figure = new SceneObject().AddComponent<MeshRenderer>();
        figure.SharedMaterial = material;
        Managers.Quality.level = QualityLevels.Low;
        Managers.Quality.ApplyActorQuality(5, figure.SceneObject);
        Assert.Equal(low, figure.Material!.Shader.Name);

        Managers.Quality.level = QualityLevels.High;
        // The number goes from 5 to 6 while the node stays, so the way back must not depend on it.
        // CharacterLow with a _MainTex must also remain CharacterLow at High, which rules out
        // choosing the shader by its textures here.
        Managers.Quality.ApplyActorQuality(6, figure.SceneObject);
        Assert.Equal(made, figure.Material.Shader.Name);
    }

    /// <summary>
    /// The first two rows start from the same cheap shader and differ only in the texture, so the
    /// texture alone decides the result.
    /// </summary>
    [Theory]
    [InlineData("Kaldrun/CharacterLow", "sam_diffuse", "KPX/Charactors/Char-BRDF")]
    [InlineData("Kaldrun/CharacterLow", "_MainTex", "Kaldrun/Character")]
    [InlineData("Kaldrun/CharacterCombineLow", "_SpecRefSmoothnessEmissive", "Kaldrun/CharacterPBRCombine")]
    public void The_hero_s_cheap_material_is_raised_to_the_shader_that_its_textures_ask_for(string made, string texture, string raised)
    {
        Managers.Quality.level = QualityLevels.Low;
        var material = new Material(Shader.Find(made)!);
        material.SetTexture(texture, new Texture(1, 1));
        World.SpawnHero().model!.GetComponentInChildren<SkinnedRenderer>()!.SharedMaterial = material;

        Managers.Quality.level = QualityLevels.Medium;

        // The assertion reads the material that the test made, so the shader has to be changed on
        // that object and not on a replacement.
        Assert.Equal(raised, material.Shader.Name);
    }

    [Fact]
    public void Actors_who_stand_in_the_scene_follow_a_change_of_the_level()
    {
        Managers.Quality.level = QualityLevels.High;
        World.SpawnHero();
        uint toad = World.Announce(ActorType.eMonster, 22, 20);
        // The toad's model is dereferenced on the next line, so its load has to finish first.
        World.Settle();
        Renderer body = ActorMgr.GetActor(toad)!.model!.GetComponentInChildren<SkinnedRenderer>()!;
        Managers.Quality.level = QualityLevels.Low;
        Assert.Equal("Kaldrun/CharacterLow", body.SharedMaterial!.Shader.Name);
        Managers.Quality.level = QualityLevels.Medium;
        Assert.Equal("Kaldrun/Character", body.SharedMaterial.Shader.Name);
    }

    /// <summary>
    /// The Low row sets no sceneUseShadow, so the keyword and the changed floor shader can only
    /// come from the UI scene's own camera.
    /// </summary>
    [Fact]
    public void A_ui_scene_has_its_shadow_at_the_lowest_level_too()
    {
        Managers.Quality.level = QualityLevels.Low;
        var floor = new SceneObject("floor");
        floor.AddComponent<MeshCollider>();
        floor.AddComponent<MeshRenderer>().SharedMaterial = new Material(Shader.Find("Kaldrun/Diffuse")!);
        ShadowUISceneCamera shadows = new SceneObject().AddComponent<ShadowUISceneCamera>();
        // OnInitDone swaps the shaders below MapRoot, so the root has to be set before the call.
        shadows.MapRoot = floor.Transform;
        shadows.OnInitDone();
        Assert.True(Shader.IsKeywordEnabled("SHADOW_ON"));
        Assert.Equal("Kaldrun/ShadowDiffuse", MaterialAt("floor").Shader.Name);
        Assert.Same(shadows.camera!.Target, MaterialAt("floor").GetTexture("_Shadow"));
    }

    [Fact]
    public void A_cut_scene_borrows_the_shadow_camera_and_gives_it_back()
    {
        _rig.Enter(Cove);
        ShadowCamera shadows = ShadowCamera.instance!;
        shadows.Push(null, 1 << 20);
        Assert.Equal((null, 1u << 20), (shadows.followTarget, shadows.camera.LayerMask));
        shadows.Pop();
        // One Pop more than there were Pushes must leave the camera as it was: following the
        // camera root, with layers 9 to 13 (0x3E00) in its mask.
        shadows.Pop();
        Assert.Equal((LogicManager.cameraRoot!.Transform, 0x3E00u), (shadows.followTarget, shadows.camera.LayerMask));
    }

    [Fact]
    public void Brightness_fades_in_two_seconds_from_the_last_value_that_was_reached()
    {
        Assert.Equal((0.5f, Color.White), (Shader.GetGlobalColor("_Brightness").R, Export2Lua.GetSceneBrightness()));
        Export2Lua.SetSceneBrightness(Color.Black, immediate: false);
        World.Advance(0.5f);
        // The fade runs from White, the last value reached, and not from the 0.5 that the shader
        // holds at first: after 0.5 of 2 seconds, 1 - 0.25 = 0.75.
        Assert.Equal(0.75, Shader.GetGlobalColor("_Brightness").R, 0.02);
        World.Advance(1.6f);
        Assert.Equal(Color.Black, Shader.GetGlobalColor("_Brightness"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_shaders_clock_begins_anew_each_hour(bool withLightOfItsOwn)
    {
        if (withLightOfItsOwn)
            new SceneObject().AddComponent<SceneLightingParam>();
        World.Runtime.Clock.ManualStep = 3610;
        World.Frames(1);
        // 3610 seconds wrap at 3600 to 10; the room up to 20 covers the time that ran before this
        // frame.
        Assert.InRange(Shader.GetGlobalFloat("FrameTime"), 10, 20);
    }

    private static Material MaterialAt(string path) => SceneObject.Find(path)!.GetComponent<Renderer>()!.SharedMaterial!;
}
