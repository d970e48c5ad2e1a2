/*
 * Checks how a plot starts, keeps time and ends: by itself, by a script, the skip button, a lost
 * link, a mistake in the file or content that never arrives. The rig collects sounds, dialogs and
 * callbacks as words in Calls, so a test can compare the whole order of events as one text.
 * Whatever the ending, AssertAllIsBack then verifies that cameras, controls and the like are as
 * before. Play leaves the plot running, whereas Start also serves for plots that are refused or
 * still waiting.
 */
using System.Numerics;
using Client.Tests.LocalPlay;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Plot;

/// <summary>The clock, and the many ways in which a play ends.</summary>
[Collection("Runtime")]
public sealed class PlayTests : IDisposable
{
    /// <summary>
    /// Occupies many things at once, such as hero, own actor, time scale, fade and effect, so that
    /// an ending has much to undo. PreEnd lies between the sounds a and b and brings the word
    /// "complete". When the plot is stopped early, b is still fired but the dialog isn't spoken,
    /// hence "unsaid".
    /// </summary>
    private static readonly string[] s_busy =
    [
        "starteffect:2", "-1 CharacterLoad 1,-1,,0,0,0,0,0,0,True", "-1 CharacterLoad 2,20,Toad,22,0,22", "0 TimeScale 0.5,9",
        "0 ScreenFadeIn", "0 EffectPlay 900", "0.2 AudioPlay a", "0.4 PreEnd", "5 DialogPlay 1,unsaid", "5 AudioPlay b", "6 End",
    ];

    private readonly PlotRig _rig = new();

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void Events_fire_in_the_order_of_the_file_and_the_appended_end_follows_at_once()
    {
        // The event due at 2 stands behind the one due at 3 and has to wait for it, so b comes
        // before c. There is no End line; the end follows the last event.
        _rig.Play("1 AudioPlay a", "3 DialogPlay 0,b", "2 NewDialogPlay 0,c");
        Assert.Equal((0u, false), (Camera.Main!.LayerMask, LogicManager.UiCamera!.Enabled));
        Assert.True(SceneObject.Find("TopCanvas")!.GetComponent<Canvas>()!.WorldCamera!.Enabled);
        Assert.Equal(-1, _rig.Hero.GetActorController().EnableControlRefer);
        // A second start during a running plot has no effect: neither its sound nor another end
        // shows up in Calls.
        _rig.Start("0 AudioPlay ignored");
        World.Advance(2.9f);
        Assert.Equal("a", _rig.Calls);
        World.Advance(0.2f);
        Assert.Equal("a b c end finished", _rig.Calls);
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void A_script_reads_its_event_and_holds_the_clock_from_the_outermost_hold()
    {
        // The script overwrites "seen" at each event, so after Play it holds the dialog at second
        // 0. The manager is kept in a global for the calls further down.
        World.Lua("""
            function on.Event(m, e)
              manager = manager or m
              seen = {
                e:GetType(), e:GetParam("time").value, e:GetObject("char_id"), m:GetChar(1):GetName(), m:GetCanvas().Name,
                e.m_type, e.m_time, e.m_params.time.value, e.m_index, tostring(e.m_fired), tostring(e.m_complete),
              }
            end
            """);
        _rig.Play("-1 CharacterLoad 1,20,Toad", "0 DialogPlay 1,a,2.5", "1 AudioPlay b", "9 End");
        // The index is 1 because events are counted from 0 and the load comes first. The dialog is
        // fired but not yet complete. Clearing the hook keeps "seen" from changing again.
        Assert.Equal(
            "14 2.5 1 Toad Canvas 14 0 2.5 1 true false", World.Lua("on.Event = nil return table.concat(seen, ' ')"));
        World.Lua("manager:PauseTime()");
        World.Advance(2);
        World.Lua("manager:PauseTime()");
        World.Advance(2);
        // Two holds and three resumes: the surplus one must do no harm. Time reads 0 after four
        // seconds, so the clock goes on from where the first hold stopped it.
        World.Lua("manager:ResumeTime() manager:ResumeTime() manager:ResumeTime()");
        Assert.Equal(("a", 0f), (_rig.Calls, _rig.Plots.GetTime()));
        World.Lua("manager:SkipTime(1)");
        World.Frames(1);
        Assert.Equal("a b", _rig.Calls);
    }

    /// <summary>
    /// The place of "end" shows when the stop came: ahead of everything for Update and Ready, after
    /// a for Event, after "complete" for Complete. For End and Finished the plot has already run
    /// its course, so the dialog was spoken.
    /// </summary>
    [Theory]
    [InlineData("Update", "end a complete b finished")]
    [InlineData("Ready", "end a complete b finished")]
    [InlineData("Event", "a end complete b finished")]
    [InlineData("Complete", "a complete end b finished")]
    [InlineData("End", "a complete unsaid b end finished")]
    [InlineData("Finished", "a complete unsaid b end finished")]
    public void A_script_may_stop_the_plot_from_any_callback(string hook, string calls)
    {
        // The game's own time scale isn't 1 here, so a plot that simply reset it to 1 after its
        // TimeScale event would be caught.
        World.Runtime.Clock.TimeScale = 2;
        World.Lua($"function on.{hook}() Export2Lua.StopPlot() end");
        _rig.Start(s_busy);
        _rig.UntilEnd();
        Assert.Equal(calls, _rig.Calls);
        _rig.AssertAllIsBack(timeScale: 2);
    }

    [Fact]
    public void A_plot_that_a_script_starts_after_stopping_one_gets_nothing_of_the_old()
    {
        World.Content[PlotScript.PathOf(5)] = PlotRig.Write("1 AudioPlay next", "2 End");
        World.Lua("function on.Complete() Export2Lua.StopPlot() Export2Lua.PlayPlot(5) end");
        _rig.Start(s_busy);
        World.Until(() => _rig.Plots.playingId == 5);
        World.Advance(0.5f);
        // The old plot was past its PreEnd and had slowed time to 0.5; neither may carry over to
        // plot 5.
        Assert.Equal((5, false, 1f), (_rig.Plots.playingId, _rig.Plots.IsPreStop(), World.Runtime.Clock.TimeScale));
        _rig.UntilEnd();
        _rig.AssertAllIsBack();
    }

    [Theory]
    [InlineData("lost link")]
    [InlineData("error flag")]
    [InlineData("skip button")]
    public void A_busy_plot_gives_everything_back(string ending)
    {
        // An object with this name that ends up below the plot's transform has to outlive the
        // plot.
        var pools = new SceneObject("ObjectPool");
        _rig.Play([.. s_busy.Where(line => line != "0 ScreenFadeIn")]);
        pools.Transform.SetParent(_rig.Plots.Transform);
        World.Advance(0.5f);
        if (ending == "lost link")
            World.Disconnect();
        else if (ending == "error flag")
            _rig.Plots.SetErrorFlag();
        else
            _rig.ClickSkip();
        World.Advance(1.2f);
        Assert.EndsWith("b finished", _rig.Calls);
        Assert.DoesNotContain("unsaid", _rig.Calls);
        Assert.False(pools.IsDestroyed);
        // The object belongs to the test, so it is removed before the check for leftovers.
        EngineObject.DestroyNow(pools);
        _rig.AssertAllIsBack();
    }

    /// <summary>
    /// The first two mistakes concern an event's place or parameters, the third an event name that
    /// can't be read at all. In each case "end" and "finished" are still called, so scripts waiting
    /// for them go on.
    /// </summary>
    [Theory]
    [InlineData("0 CharacterLoad 1,-1", "loads character 1 twice")]
    [InlineData("0 CameraMove x", "no usable \"pos_x\"")]
    [InlineData("0 Dance", "plot_901.txt:8: there is no event type")]
    public void A_mistake_ends_the_plot(string line, string logged)
    {
        _rig.Start("-1 CharacterLoad 1,-1", line, "9 End");
        World.Advance(1);
        Assert.Contains(World.Entries, entry => entry.Text.Contains(logged));
        World.TakeErrors();
        Assert.Equal("end finished", _rig.Calls);
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void Auto_fight_rests_during_a_plot_and_goes_on_also_when_the_file_is_missing()
    {
        uint mask = Camera.Main!.LayerMask;
        _rig.Hero.StartAutoFight(null);
        _rig.Start(77);
        Assert.Equal(["plot 77 not exist"], World.TakeErrors());
        // With no file the plot doesn't begin: no callbacks, the fight goes on and the camera
        // keeps its mask.
        Assert.Equal(("", true, mask), (_rig.Calls, _rig.Hero.IsOnAutoFight(), Camera.Main.LayerMask));
        _rig.Play("1 End");
        Assert.False(_rig.Hero.IsOnAutoFight());
        _rig.UntilEnd();
        Assert.True(_rig.Hero.IsOnAutoFight());
    }

    [Fact]
    public void Without_a_main_camera_time_goes_on()
    {
        Camera.Main!.Enabled = false;
        _rig.Start("1 End");
        Assert.StartsWith("PlayPlot 901 error:", Assert.Single(World.TakeErrors()));
        // The start fails, yet both callbacks have come without a frame passing.
        Assert.Equal("end finished", _rig.Calls);
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void Without_its_skip_button_a_plot_plays_all_the_same()
    {
        // This archive holds the skip button; its failure is logged but doesn't stop the events.
        World.Content.Fails = path => path == "UI/Builds/Task";
        _rig.Play("0 UIBossDescShow a,b,c,d,1,0.5", "1 AudioPlay a");
        _rig.UntilEnd();
        Assert.NotEmpty(World.TakeErrors());
        Assert.Equal("a end finished", _rig.Calls);
        _rig.AssertAllIsBack();
    }

    [Theory]
    [InlineData("-1 ScreenBlack 9,9|||Dusk")]
    [InlineData("0 ScreenBlack 9,9|||Dusk")]
    [InlineData("0 ScreenBlack 0.1,9|||Dusk")]
    public void The_skip_button_can_be_clicked_during_a_caption_and_after_it(string caption)
    {
        _rig.Play(caption, "20 End");
        World.Advance(1);
        _rig.ClickSkip();
        // The End is due at 20, so a plot that is over by now was ended by the click.
        World.Advance(0.6f);
        _rig.AssertAllIsBack();
    }

    [Theory]
    [InlineData("UI/Builds/Task")]
    [InlineData(PlotRig.Film)]
    public void A_plot_does_not_wait_for_ever_for_an_archive(string archive)
    {
        World.Content.Holds = path => path == archive;
        _rig.Start("0 FullAnimation film", "1 End");
        // Leaves room for the longest wait, the one second of the plot and some margin.
        World.Advance(PlotEventBase.MaxWaitSeconds + 3);
        Assert.Equal("end finished", _rig.Calls);
        // The archive arrives after the plot has ended, and must not bring anything back into the
        // scene.
        World.Content.ReleaseAll();
        _rig.AssertAllIsBack();
    }

    [Fact]
    public void The_next_plot_keeps_its_shadows_when_it_begins_in_the_same_frame()
    {
        _rig.Play("-1 CharacterLoad 1,-1", "9 End");
        _rig.Plots.Stop();
        // No frame lies between Stop and this start, so whatever the first plot restores must not
        // overwrite the shadow mask of the second: bits 10 and 20.
        _rig.Play("hide actors:True", "-1 CharacterLoad 1,-1", "9 End");
        Assert.Equal((1u << 10) | (1u << 20), ShadowCamera.instance!.camera.LayerMask);
    }

    [Fact]
    public void A_running_plot_leaves_no_garbage()
    {
        // All walks outlast the measurement, so the frames measured are those of a busy plot.
        _rig.Play(
            "-1 CharacterLoad 1,-1", "-1 CharacterLoad 2,20,Toad,22,0,22", "0 CameraMove 5,5,5,50", "0 CharacterMove 1,30,0,30,50,Walk",
            "0 CharacterMove 2,9,0,9,50,Run", "0 CharacterMoveReal 2,9,9,True,", "99 End");
        // Loading and first-time work allocate memory and have to be over before the count begins.
        World.Advance(3);
        long before = GC.GetAllocatedBytesForCurrentThread();
        World.Frames(100);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1000);
    }

    /// <summary>
    /// The scene changes at 0.5, so the first walk is under way by then and the second falls due
    /// just after. In both cases the arrival at 5,5 counts, not the goal 30,30.
    /// </summary>
    [Theory]
    [InlineData("0 CharacterMove 1,30,0,30,50,Walk")]
    [InlineData("0.57 CharacterMoveReal 1,30,30,False,")]
    public void A_walk_before_or_during_a_change_of_scene_leaves_the_hero_where_he_arrives(string walk)
    {
        _rig.Play("-1 CharacterLoad 1,-1", walk, "3 End");
        World.Advance(0.5f);
        World.ChangeScene(2, 5, 5);
        _rig.UntilEnd();
        _rig.AssertAllIsBack();
        AssertNear(new Vector3(5, 0, 5), _rig.Hero.GetPositon());
    }

    [Fact]
    public void The_fade_of_a_late_skip_spares_the_next_plot()
    {
        // The plot ends by itself shortly after the click, whose fade must not darken the plot
        // that follows.
        _rig.Play("0.3 End");
        _rig.ClickSkip();
        _rig.UntilEnd();
        _rig.Start("starteffect:1", "not skip:True", "5 End");
        World.Advance(2);
        Assert.Equal((true, 0f), (_rig.Plots.IsPlaying(), PlotRig.Darkness));
        Assert.Empty(_rig.Plots.SceneObject.GetComponentsInChildren<Button>());
    }

    /// <summary>
    /// The camera event would end at second 3. After SceneLoad the game camera starts from the
    /// plot's last view, 5,6,7, and glides back within 3 seconds; after PreEnd it stays at its own
    /// place.
    /// </summary>
    [Theory]
    [InlineData("SceneLoad 1", true)]
    [InlineData("PreEnd", false)]
    public void The_game_camera_takes_the_view_over_unless_the_plot_has_ended_ahead(string last, bool takesOver)
    {
        Vector3 before = Camera.Main!.Transform.Position;
        _rig.Play("1 CameraMoveAndRotate 5,6,7,0,90,0,2", $"4 {last}", "5 End");
        _rig.Plots.Stop();
        AssertNear(takesOver ? new Vector3(5, 6, 7) : before, Camera.Main.Transform.Position);
        World.Advance(3);
        AssertNear(before, Camera.Main.Transform.Position);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_server_does_not_give_back_the_controls_that_a_plot_has_taken(bool changesScene)
    {
        _rig.Play("3 End");
        if (changesScene)
            World.ChangeScene(2, 5, 5);
        // Outside a plot this message may hand the player his controls. Here the counter must stay
        // at -1 until the plot ends, also when a change of scene came before.
        World.Receive(new S2C.ReadyForRun());
        Assert.Equal(-1, _rig.Hero.GetActorController().EnableControlRefer);
        _rig.UntilEnd();
        _rig.AssertAllIsBack();
    }
}
