/*
 * Plays short plots through PlotRig and checks what the viewer gets to see: camera moves, fades,
 * slow motion, films, effects, the card of a boss, animated scenery and shadows. A test writes its
 * events as lines, advances the clock to a moment between or after them and compares the state
 * there. A late End event keeps most plots running past the last check. Many tests close with
 * AssertAllIsBack, because a plot must also leave nothing changed when it is stopped or skipped.
 */
using System.Numerics;
using Engine;
using static Client.Tests.Plot.PlotRig;

namespace Client.Tests.Plot;

/// <summary>The events of camera and screen, films, effects and the boss's card.</summary>
[Collection("Runtime")]
public sealed class ViewTests : IDisposable
{
    /// <summary>
    /// Puts the camera at (0, 10, 0) without rotation in no time, which gives the moves after it a
    /// known start.
    /// </summary>
    private const string Cut = "0 CameraMoveAndRotate 0,10,0,0,0,0,0";

    private readonly PlotRig _rig = new();

    private TestWorld World => _rig.World;

    /// <summary>
    /// Looked up anew on each use and null once the film is gone, so a test that needs the camera
    /// afterwards must keep it.
    /// </summary>
    private Camera? FilmCamera => _rig.Plots.SceneObject.FindInTree("eye")?.GetComponent<Camera>();

    public void Dispose() => _rig.Dispose();

    /// <summary>
    /// Moves run evenly: 8 units in 2 seconds are 2 units after 0.5 seconds, and 80 degrees are 60
    /// after 1.5. A duration of 0 jumps to the goal. The yaw of 90 turns the shock onto the x axis,
    /// where a strength of 2 gives 1.5 after 0.25 seconds; after 1.1 seconds the camera is back in
    /// its place.
    /// </summary>
    [Theory]
    [InlineData("CameraMove 8,10,0,2", 0.5f, 2, 0)]
    [InlineData("CameraMove 8,10,0,0", 0.05f, 8, 0)]
    [InlineData("CameraRotate 0,80,0,2", 0.5f, 0, 20)]
    [InlineData("CameraMoveAndRotate 8,10,0,0,80,0,2", 1.5f, 6, 60)]
    [InlineData("CameraMoveAndRotate 8,10,0,0,80,0,2", 3, 8, 80)]
    [InlineData("CameraShock 0,90,0,2,1,1", 0.25f, 1.5f, 0)]
    [InlineData("CameraShock 0,90,0,2,1.2,1", 1.1f, 0, 0)]
    public void The_camera_follows_the_clock(string move, float seconds, float x, float yaw)
    {
        // The cut comes first among the events at 0, so the tested move starts from its position.
        _rig.Play(Cut, "0 " + move, "9 End");
        World.Advance(seconds);
        AssertNear(new Vector3(x, 10, 0), _rig.View.Position);
        Assert.Equal(yaw, _rig.View.EulerAngles.Y, 0.1f);
    }

    [Fact]
    public void A_release_glides_to_the_game_camera_until_another_move_takes_over()
    {
        // Read before the plot starts, as the place the release has to glide to.
        Vector3 game = Camera.Main!.Transform.Position;
        _rig.Play(
            Cut, "0 CameraMove 99,0,0,50", "0 CameraRelease 2", "1.5 CameraMove 1,2,3,0", "3 CameraSave", "3 CameraRelease 0", "9 End");
        World.Advance(1);
        // After one of two seconds the view is halfway between the cut and the game's camera. The
        // 50 second move begun just before the release no longer has a part in it.
        AssertNear((new Vector3(0, 10, 0) + game) / 2, _rig.View.Position);
        World.Advance(1.5f);
        // At 2.5 seconds the release would have arrived, but the move at 1.5 has taken the camera
        // from it.
        AssertNear(new Vector3(1, 2, 3), _rig.View.Position);
        Vector3 facing = _rig.View.Forward;
        World.Advance(2);
        // CameraSave hands the facing of the plot's camera to the game's camera, and the release
        // of 0 seconds then brings the view to that camera's position.
        AssertNear(facing, Camera.Main.Transform.Forward);
        AssertNear(Camera.Main.Transform.Position, _rig.View.Position);
    }

    /// <summary>
    /// The four numbers are the darkness after 0.25, 0.5, 0.75 and 1 second. ScreenFadeIn darkens
    /// and ScreenFadeOut clears. In the third row two fades in meet a single fade out, and the
    /// screen stays black; in the second an early fade out has nothing to clear and does not count
    /// against the later one.
    /// </summary>
    [Theory]
    [InlineData("0 ScreenFade", 0.5f, 1f, 0.5f, 0f)]
    [InlineData("0 ScreenFadeOut|0 ScreenFadeIn|0.5 ScreenFadeOut", 0.5f, 1f, 0.5f, 0f)]
    [InlineData("0 ScreenFadeIn|0 ScreenFadeIn|0.5 ScreenFadeOut", 0.5f, 1f, 1f, 1f)]
    [InlineData("0 ScreenBlack 0.5,", 1f, 1f, 0.5f, 0f)]
    public void Fades_take_half_a_second_each_and_none_outlasts_the_plot(string events, params float[] darkness)
    {
        _rig.Play([.. events.Split('|'), "9 End"]);
        foreach (float expected in darkness)
        {
            World.Advance(0.25f);
            // A frame of 0.05 seconds changes the darkness by 0.1, so the tolerance allows for
            // about two frames.
            Assert.Equal(expected, Darkness, 0.21f);
        }
        // In the third row the screen is still black here, so stopping has to clear it.
        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void A_black_screen_has_a_picture_and_a_caption_for_its_time()
    {
        SceneObject overlay = FadeComponent.GetInstance().SceneObject;
        (string, bool) Shown() => (overlay.FindChild("content")!.GetComponent<Text>()!.Value, overlay.FindChild("picture")!.IsActive);
        // The second value has no comma and so reaches the event whole.
        _rig.Play("is screenblack:True", "0 ScreenBlack 1,9|||Dusk", "3 End");
        World.Advance(0.9f);
        Assert.Equal(("Dusk", true), Shown());
        World.Advance(0.2f);
        Assert.Equal(("", false), Shown());
        _rig.UntilEnd();
        World.Advance(0.4f);
        // With this setting the screen is still dark 0.4 seconds after the plot has ended. It must
        // be clear by 0.7, counting the two frames that AssertAllIsBack runs.
        Assert.InRange(Darkness, 0.6f, 1);
        World.Advance(0.2f);
        _rig.AssertAllIsBack();
    }

    /// <summary>
    /// Two seconds at half speed last four real ones. A scale of 0 would never reach its end on its
    /// own clock; it runs at 0.01 instead, so 0.02 seconds last two.
    /// </summary>
    [Theory]
    [InlineData("0.5,2", 4)]
    [InlineData("0,0.02", 2)]
    public void Slow_motion_is_measured_on_the_slowed_clock(string parameters, float realSeconds)
    {
        _rig.Play("0 TimeScale " + parameters, "9 End");
        // The checks lie 0.1 seconds before and after the expected end.
        World.Advance(realSeconds - 0.1f);
        Assert.True(World.Runtime.Clock.TimeScale < 1);
        World.Advance(0.2f);
        Assert.Equal(1, World.Runtime.Clock.TimeScale);
    }

    [Fact]
    public void A_film_takes_the_view_turns_grey_with_it_and_holds_the_end_back()
    {
        // There is no End line, so one is appended at time 0, and the running film alone keeps the
        // plot going.
        _rig.Play("0 ScreenGray 1", "0 FullAnimation film,False,0");
        World.Advance(0.5f);
        // Both cameras are kept in variables, since the film's can't be found any more once the
        // film has been destroyed.
        Camera own = _rig.Plots.GetCamera()!, film = FilmCamera!;
        Assert.Equal((false, own.LayerMask, 1, 1), (own.Enabled, film.LayerMask, own.Effects.Count, film.Effects.Count));
        World.Advance(1);
        Assert.Equal((true, 0, 0), (_rig.Plots.IsPlaying(), own.Effects.Count, film.Effects.Count));
        World.Until(() => film.IsDestroyed);
        // The plot's camera takes over where the film's stopped: the last key of the clip and the
        // film's field of view.
        Assert.Equal((true, 25f, new Vector3(8, 5, 0)), (own.Enabled, own.FieldOfView, own.Transform.Position));
        World.Frames(1);
        _rig.AssertAllIsBack();
    }

    /// <summary>
    /// The film lasts 2 seconds. A click at 1.8 takes two frames, so the film ends while the screen
    /// is still fading.
    /// </summary>
    [Theory]
    [InlineData(0.5f)]
    [InlineData(1.8f)]
    public void Skipping_a_film_ends_the_plot_also_when_the_film_ends_during_the_fade(float seconds)
    {
        // Even with "not skip" set, ClickSkip has to find its one button during the film.
        _rig.Play("not skip:True", "0 FullAnimation film,False,0", "30 End");
        World.Advance(seconds);
        _rig.ClickSkip();
        World.Advance(0.8f);
        _rig.AssertAllIsBack();
    }

    /// <summary>
    /// True adds a suffix to the name, and there is no film of that name. The film "still" exists
    /// but has a camera without an animation.
    /// </summary>
    [Theory]
    [InlineData("film,True", "film_jian_ke")]
    [InlineData("still,False", "still")]
    public void A_film_that_is_missing_or_stands_still_is_passed_over(string parameters, string name)
    {
        World.Content.AddArchive("Props/Prefabs/Other/PlotAnim/still.prefab", ("still.json", """{"components": [{"type": "Camera"}]}"""));
        _rig.Play("0 FullAnimation " + parameters, "1 End");
        World.Advance(0.5f);
        // A film that can't play must not leave the plot's own camera switched off.
        Assert.True(_rig.Plots.GetCamera()!.Enabled);
        Assert.Contains(World.TakeErrors(), error => error.Contains($"\"{name}\""));
        World.Advance(0.6f);
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void An_effect_follows_its_character_and_goes_back_to_the_pool_as_it_was()
    {
        // The first effect stands 2 above character 1 at half speed. The character is moved after
        // the effect has begun, so the position shows whether the effect follows. The last effect
        // is not due before the stop.
        _rig.Play(
            "-1 CharacterLoad 1,-1", "0 EffectPlay 900,0,2,0,0,0,0,0.5,1,True", "0 EffectPlay 4711", "0.5 CharacterSetPositionReal 1,5,6",
            "8 EffectPlay 900", "9 End");
        World.Advance(1);
        // The child is named by the event's index, and index 0 is the loading of the character.
        ParticleSystem puff = Assert.Single(_rig.Plots.SceneObject.FindChild("event 1")!.GetComponentsInChildren<ParticleSystem>());
        AssertNear(new Vector3(5, 2, 6), puff.Transform.Position);
        Assert.Equal((20, 0.5f), (puff.SceneObject.Layer, puff.SimulationSpeed));
        // The event's own settings must not be written into the shared row of the effect.
        Assert.True(DataManager.effectDataProvider.GetEffectInfo(900)!.AttachPositon);

        _rig.Plots.Stop();
        _rig.AssertAllIsBack();
        // The pooled object survives and has its former layer again, or the next user would get
        // one on the plot's layer.
        Assert.Equal((false, 0), (puff.IsDestroyed, puff.SceneObject.Layer));
        Assert.DoesNotContain(SceneObject.FindComponents<ParticleSystem>(), s => s.Name.StartsWith("puff", StringComparison.Ordinal));
    }

    [Fact]
    public void An_effect_on_the_UI_ends_with_its_particles()
    {
        // The last value puts the effect on the plot's canvas, where 30 and 40 are its local
        // position.
        _rig.Play("0 EffectPlay 900,30,40,0,0,0,0,1,-1,False,True", "9 End");
        World.Advance(0.5f);
        ParticleSystem puff = Assert.Single(_rig.Plots.GetCanvas()!.SceneObject.GetComponentsInChildren<ParticleSystem>());
        Assert.Equal((5, new Vector3(30, 40, 0)), (puff.SceneObject.Layer, puff.Transform.LocalPosition));
        World.Advance(2.5f);
        // The plot runs on to 9, so here the effect has ended by itself.
        Assert.Equal((null, false), (_rig.Plots.SceneObject.FindChild("event 0"), puff.SceneObject.IsActive));
    }

    /// <summary>
    /// The number of stars is held between 1 and 5, whatever the difficulty says.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(9, 5)]
    public void The_card_of_a_boss_is_announced_and_shows_his_stars(int difficulty, int stars)
    {
        _rig.Play($"0 UIBossDescShow Lord,Toad,Spit,Run,{difficulty},3", "9 End");
        World.Advance(1);
        SceneObject card = _rig.Plots.GetCanvas()!.SceneObject.FindChild("boss_desc")!;
        // At first just the two effects are there; the texts come with the next 0.6 seconds.
        Assert.Equal((0, 2), (card.GetComponentsInChildren<Text>().Length, card.GetComponentsInChildren<ParticleSystem>().Length));
        World.Advance(0.6f);
        // Texts of a single character are left out of the comparison.
        Assert.Equal(["Lord", "Toad", "Spit", "Run"], card.GetComponentsInChildren<Text>().Select(t => t.Value).Where(t => t.Length > 1));
        Transform row = card.FindInTree("Stars")!.Transform;
        // Stars are 35 apart from 0 on, so the fifth is at 140.
        Assert.Equal((stars, 35f * (stars - 1)), (row.ChildCount, row.GetChild(stars - 1).LocalPosition.X));
        ParticleSystem[] effects = card.GetComponentsInChildren<ParticleSystem>();
        World.Advance(1.5f);
        Assert.True(card.IsDestroyed);
        Assert.All(effects, effect => Assert.False(effect.IsDestroyed || effect.SceneObject.IsActive));
    }

    [Fact]
    public void A_plot_animates_scenery_and_lends_scripts_a_camera_and_a_place_on_its_own()
    {
        Animation gate = new SceneObject("Gate").AddComponent<Animation>();
        Managers.Resources.LoadAnima(Film, "glide", clips => gate.AddClip((AnimationClip)clips![0]!, "open"));
        // The clip arrives through a callback and must be on the gate before the plot asks for it.
        World.Settle();
        // The first event names an object that doesn't exist, and the one after it must play all
        // the same.
        _rig.Play("0 SceneObjectAnim Nothing,open", "0 SceneObjectAnim Gate,open", "9 End");
        Assert.True(gate.IsPlaying("open"));

        World.Lua("Export2Lua.SetPlotEffect(Engine.SceneObject.Find('Gate'))");
        // The gate with its animation now hangs below the plot's camera.
        Assert.Equal(_rig.View, _rig.View.SceneObject.GetComponentInChildren<Animation>()!.Transform.Parent);
        Camera portrait = _rig.Plots.GetTextureCamera(64, 32, 30)!;
        // The second request gets the first camera back with its width of 64, and the new size has
        // no effect.
        Assert.Equal((portrait, 64, 1u << 22), (_rig.Plots.GetTextureCamera(1, 1, 1), portrait.PixelWidth, portrait.LayerMask));
        _rig.Plots.Stop();
        Assert.True(portrait.IsDestroyed);
    }

    [Theory]
    [InlineData(90, 0)]
    [InlineData(0, 1)]
    public void Shadows_are_drawn_where_the_plot_camera_looks(float pitch, float ahead)
    {
        BoxCollider ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        (ground.Center, ground.Size) = (new Vector3(0, -0.5f, 0), new Vector3(400, 1, 400));
        ShadowCamera shadows = ShadowCamera.instance!;
        shadows.SceneObject.SetActive(true);
        _rig.Play("-1 CharacterLoad 1,-1", $"0 CameraMoveAndRotate 50,10,60,{pitch},90,0,0", "9 End");
        World.Frames(2);

        // A level view is tilted as the game's camera is.
        float reach = 10 / MathF.Tan(Camera.Main!.Transform.EulerAngles.X / Maths.DegreesPerRadian);
        AssertNear(new Vector3(50, 10, 60) + (ahead * new Vector3(reach, -10, 0)), shadows.Transform.Position);
    }
}
