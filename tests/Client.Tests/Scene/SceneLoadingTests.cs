/*
 * Checks the road from a script's request for a scene to the finished level: the order of events,
 * the progress, the answers, and what is held or released afterwards. SceneRig's Enter starts a
 * load and waits for its answer, while BeginEntering leaves it running so that a test can step in.
 * TestContent's Holds and Fails delay or break single archives, and ReleaseAll lets the held ones
 * through. Results are read from Answers ("scene succeeded same"), from Columns, the tiles that
 * stand, and from SceneArchives, the archives still held.
 */
using System.Numerics;
using Engine;
using static Client.Tests.Scene.SceneRig;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class SceneLoadingTests : IDisposable
{
    /// <summary>
    /// Appends one entry per answer to the global "shown", so a test can see both how often the
    /// callback ran and whether the scene was new each time. The "or" covers the first answer, when
    /// the global is still nil.
    /// </summary>
    private const string ShowStage = """
        LuaHelper.GetResManager():LoadUIScene(7, "Scene/Stage", "Stage", function(root, isNew)
          shown = (shown or "") .. root.Name .. " " .. tostring(isNew) .. "; "
        end, nil)
        """;

    private readonly SceneRig _rig = new();

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void The_ground_is_announced_before_the_tiles_come_and_the_bar_waits_for_them()
    {
        string? announced = null;
        // The text is put together inside the listener, because it must record the state at the
        // moment of the event: the level is active and the ground is known (150 = 5 tiles of 30),
        // but no tile stands yet.
        Managers.Events.AddEventListener(EventName.OnMateReady, (_, args) => announced = args is SceneEventArgs e
            ? $"{e.oldSceneId} {e.newSceneId} {e.x} {World.Runtime.Scenes.ActiveLevel.Name} {World.Logic.MateScene.mateWidth} [{Columns}]"
            : null);
        // With one effect tile held back the load cannot finish, so the three seconds that follow
        // show the waiting state.
        _rig.Content.Holds = path => path == Tile(2, "Effect");
        _rig.BeginEntering(Heath, x: 45.9f);
        World.Advance(3);
        // The position 45.9 arrives as 45 in the event.
        Assert.Equal("0 901 45 Heath_s 150 []", announced);
        Assert.Equal("", _rig.Answers);
        // The bar may not pass 0.8 while a tile is missing; the extra 0.0001 only absorbs
        // rounding.
        Assert.InRange((double)World.Lua("return shares[#shares]")!, 0, 0.8001);

        _rig.Content.ReleaseAll();
        _rig.WaitForAnswers();
        Assert.Equal(("901 true false", "012"), (_rig.Answers, Columns));
        // The last share of a fresh level is 0.9. Entering a level that already stands ends at 1.0
        // instead.
        Assert.Equal(0.9, (double)World.Lua("return shares[#shares]")!, 0.001);
        // The index 2 comes from the SceneGroupInfo in the tile's archive, so it proves that the
        // light map data was applied to the renderer.
        Assert.Equal(2, SceneObject.Find("Map/Group_1_0/tree")!.GetComponent<Renderer>()!.LightMapIndex);
    }

    [Theory]
    [InlineData("not in the catalogue")]
    [InlineData("can't be loaded")]
    [InlineData("holds another level")]
    public void A_level_that_is_missing_is_answered_with_no_and_can_be_asked_for_again(string fault)
    {
        _rig.Enter(Cove);
        // The three faults strike at different steps: the archive is unknown, its load fails, or
        // it loads but holds no level named Heath_s.
        if (fault == "not in the catalogue")
            _rig.Content["Scene/Heath"] = null;
        else if (fault == "can't be loaded")
            _rig.Content.Fails = path => path == "Scene/Heath";
        else
            _rig.Content.AddArchive("Scene/Heath", ("Other.level.json", "{}"));
        _rig.Enter(Heath);
        Assert.NotEmpty(World.TakeErrors());
        Assert.Empty(_rig.SceneArchives);

        _rig.Enter(Cove);
        // The last answer says "false" for same, so Cove was really loaded anew: the failed
        // attempt had already taken the old level down.
        Assert.Equal(("902 true false, 901 false false, 902 true false", "0"), (_rig.Answers, Columns));
    }

    [Fact]
    public void A_level_without_its_ground_and_some_tiles_has_holes_but_is_loaded_once()
    {
        _rig.Content["configs/block/Heath/Heath.block"] = null;
        _rig.Content[Tile(0)] = null;
        _rig.Content.Fails = path => path == Tile(2, "Effect");
        _rig.Enter(Heath, x: 45);
        _rig.Enter(Heath, x: 45);
        // Holes do not count as failure. The second Enter finds the same level, and the error list
        // below has one entry per broken tile, so the missing ones are not asked for again.
        Assert.Equal(("901 true false, 901 true true", "12"), (_rig.Answers, Columns));
        Assert.Equal(
            ["Error on load effect node Heath, 2, 0", "Error on load node Heath, 0, 0"],
            World.TakeErrors().Where(error => error.StartsWith("Error on", StringComparison.Ordinal)).Order(StringComparer.Ordinal));
        Assert.DoesNotContain(Tile(2, "Effect"), _rig.SceneArchives);
    }

    [Theory]
    [InlineData(Cove)]
    [InlineData(Heath)]
    public void A_second_load_wins_at_whatever_moment_it_begins(int second)
    {
        string level = second == Cove ? "Cove" : "Heath";
        // The second load begins 0 to 11 frames after the first, so that it hits the first one in
        // many different stages.
        for (int frames = 0; frames < 12; frames++)
        {
            World.Lua("Export2Lua.UnloadCurScene()");
            _rig.BeginEntering(Heath);
            World.Frames(frames);
            // Enter waits until both loads are answered, the overtaken one included, so the last
            // answer belongs to the second load.
            _rig.Enter(second);
            World.Settle();
            Assert.Contains($"{second} true", _rig.Answers.Split(", ")[^1]);
            Assert.Equal((level + "_s", second == Cove ? "0" : "01"), (World.Runtime.Scenes.ActiveLevel.Name, Columns));
            // The list equals its own distinct entries for this level only if no archive is held
            // twice and none of the overtaken level is left.
            Assert.Equal(_rig.SceneArchives.Distinct().Where(path => path.Contains(level)), _rig.SceneArchives);
            Assert.Single(SceneObject.FindComponents<AttachCamera>());
        }
        Assert.StartsWith("901 false false", _rig.Answers);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_reconnect_the_same_scene_comes_with_its_tiles_and_closed_areas(bool isStillLoading)
    {
        // In the second case tile 0 is held back, so the link breaks while the load is still
        // running.
        _rig.Content.Holds = path => isStillLoading && path == Tile(0);
        _rig.BeginEntering(Heath);
        World.Advance(1);
        World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");
        World.Disconnect();
        World.Connect();
        _rig.Content.ReleaseAll();
        // The load that was begun before the break must still be answered, or this wait does not
        // end.
        _rig.WaitForAnswers();
        _rig.Enter(Heath);
        World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");

        Assert.Equal(("901 true false, 901 true false", "01"), (_rig.Answers, Columns));
        // Five archives are the level itself plus a Group and an Effect for each of the two tiles.
        Assert.Equal(5, _rig.SceneArchives.Count());
        Assert.NotNull(LogicManager.cameraRoot);
        // The ground changes its area at x = 10, so 9 is the last free metre and 10 the first
        // closed one.
        Assert.Equal((false, true), (World.Logic.MateScene.IsBlock(9, 5, false), World.Logic.MateScene.IsBlock(10, 5, false)));
        Transform wall = Assert.Single(Named("zudang")).Transform;
        // The wall spans points 1 and 2 of the area row, counted from zero: (10, 0) to (10, 18).
        // Its middle is z = 9 and its scale 18 / 4.5 = 4. It may face either way along x, hence
        // the absolute value.
        Assert.Equal((new Vector3(10, 1, 9), 18 / 4.5f, 1f), (wall.Position, wall.LocalScale.X, MathF.Round(Math.Abs(wall.Forward.X), 3)));
    }

    /// <summary>
    /// At x = 15 the needed tiles already stand, so the answer comes almost at once. At x = 135
    /// tiles 3 and 4 have to be loaded, which takes at least a second, and the old tiles 0 and 1
    /// stay.
    /// </summary>
    [Theory]
    [InlineData(15, "01", 0, 0.3)]
    [InlineData(135, "0134", 1, 1.3)]
    public void A_scene_on_the_same_level_keeps_it_and_changes_the_areas(float x, string columns, double min, double max)
    {
        _rig.Enter(Heath);
        World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");
        Level level = World.Runtime.Scenes.ActiveLevel;
        double start = World.Runtime.Clock.Time;
        _rig.Enter(Heath, x);
        Assert.InRange(World.Runtime.Clock.Time - start, min, max);
        // The loop fails inside Lua if the bar ever steps back.
        Assert.Equal(1.0, World.Lua("for i = 2, #shares do assert(shares[i] >= shares[i - 1]) end return shares[#shares]"));

        _rig.Enter(HeathByNight, x);
        Assert.EndsWith("901 true true, 903 true true", _rig.Answers);
        Assert.Equal((level, columns), (World.Runtime.Scenes.ActiveLevel, Columns));
        Assert.Empty(Named("zudang"));
        World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");
        // Scene 903 shares the level but has no row in the table of areas, so the flag closes
        // nothing there.
        Assert.False(World.Logic.MateScene.IsBlock(10, 5, false));

        // The way back leads to the other end of the level (15 becomes 135 and the reverse). The
        // flag is set before the load is answered and must outlast it.
        _rig.BeginEntering(Heath, 150 - x);
        World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");
        _rig.WaitForAnswers();
        Assert.True(World.Logic.MateScene.IsBlock(10, 5, false));
    }

    [Fact]
    public void Objects_may_bring_values_that_only_the_tools_of_the_artists_read()
    {
        // This takes the place of the rig's Cove archive, so the level inside has to keep the name
        // Cove_s to be found.
        _rig.Content.AddArchive("Scene/Cove", ("Cove_s.level.json", """
            {"objects": [{"name": "Map"}, {"active": false, "components": [
              {"type": "RadialBlurControl", "iteration": 2}, {"type": "UISound", "Name": "bell"}]}]}
            """));
        _rig.Enter(Cove);
        Assert.DoesNotContain(World.Entries, entry => entry.Text.Contains("has no \"", StringComparison.Ordinal));
    }

    [Fact]
    public void Changing_scenes_again_and_again_leaves_nothing_behind()
    {
        Managers.Quality.level = QualityLevels.High;
        (int, string)? first = null;
        for (int round = 0; round < 10; round++)
        {
            _rig.Enter(Heath, x: 75);
            World.Lua("Export2Lua.SetAreaAloneFlag(1, 1, true)");
            _rig.Enter(Cove);
            (int, string) now = (SceneObject.FindComponents<Transform>(inactiveToo: true).Length, string.Join(' ', _rig.Content.Users));
            // The first round only sets the measure and compares it with itself; from the second
            // round on, a leaked object or archive makes the numbers differ.
            Assert.Equal(first ??= now, now);
        }
        RenderTexture shadows = ShadowCamera.instance!.camera.Target!;
        World.Lua("Export2Lua.UnloadCurScene()");
        World.Frames(1);
        Assert.Empty(_rig.SceneArchives);
        Assert.Null(ShadowCamera.instance);
        // Asking for a target of the same size and getting the same object back shows that the
        // unloaded camera returned its texture for reuse.
        Assert.Same(shadows, RenderTexture.Take(shadows.Width, shadows.Height, 0, withAlpha: false));
    }

    [Theory]
    [InlineData("LuaHelper.GetResManager():UnloadUIScene(7, 'Stage', true)")]
    [InlineData("Export2Lua.UnloadCurScene()")]
    public void A_ui_scene_is_loaded_once_and_gives_its_archive_back_when_it_goes(string ending)
    {
        AddStage();
        _rig.Enter(Cove);
        Light sun = SceneObject.Find("Directional light")!.GetComponent<Light>()!;
        // Both requests go out in one script, so the second arrives while the first is still
        // loading; it must join that load and be told "false".
        World.Lua(ShowStage + " " + ShowStage);
        World.Settle();
        Assert.Equal(("Stage_s", 0u), (World.Runtime.Scenes.ActiveLevel.Name, sun.LayerMask));
        // The walls are made while Stage is the active level, yet they must belong to Cove. Named
        // looks only at the active level, so the count of four below proves it.
        SceneAreaAloneBlock.LoadLimitArea(default, 2, 2);

        World.Lua("LuaHelper.GetResManager():UnloadUIScene(7, 'Stage', false)");
        Assert.Equal(4, Named("zudang").Length);
        Assert.Equal(("Cove_s", uint.MaxValue, null),
            (World.Runtime.Scenes.ActiveLevel.Name, sun.LayerMask, SceneObject.Find("UISceneRoot")));
        // After an unload with "false" the scene is hidden but kept, so it comes back without a
        // settle and is not new.
        World.Lua(ShowStage);
        Assert.Equal("UISceneRoot true; UISceneRoot false; UISceneRoot false; ", World.Lua("return shown"));

        World.Lua(ending);
        Assert.DoesNotContain("Scene/Stage", _rig.SceneArchives);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_kept_ui_scene_can_still_be_hidden_after_a_level_came_or_the_link_broke(bool linkBreaks)
    {
        AddStage();
        // Without a broken link, tile 0 is held so that the level is still loading when the UI
        // scene appears and finishes on top of it.
        _rig.Content.Holds = path => !linkBreaks && path == Tile(0);
        _rig.BeginEntering(Heath);
        World.Advance(2);
        World.Lua(ShowStage);
        World.Advance(1);
        Assert.NotNull(SceneObject.Find("UISceneRoot"));

        if (linkBreaks)
            World.Disconnect();
        _rig.Content.ReleaseAll();
        _rig.WaitForAnswers();
        World.Lua("LuaHelper.GetResManager():UnloadUIScene(7, 'Stage', false)");
        Assert.Null(SceneObject.Find("UISceneRoot"));
    }

    [Fact]
    public void Packets_wait_for_the_new_scene_also_when_a_listener_fails()
    {
        Managers.Events.AddEventListener(EventName.OnSwitchScene, (_, _) => throw new InvalidOperationException("on purpose"));
        Managers.Events.AddEventListener(EventName.OnSceneReady, (_, _) => throw new InvalidOperationException("on purpose"));
        // The parentheses cut pcall's results down to the first, so only the success flag is
        // compared. It is false because the listener throws, and yet dispatching must have been
        // stopped.
        Assert.Equal(false, World.Lua("return (pcall(Export2Lua.OnSwitchScene, 0, 901))"));
        Assert.False(NetworkManager.IsDispatching);
        Assert.Equal(false, World.Lua("return (pcall(Export2Lua.OnSceneReady, 0, 901, 5, 5))"));
        Assert.True(NetworkManager.IsDispatching);
    }
    private void AddStage() =>
        _rig.Content.AddArchive("Scene/Stage", ("Stage_s.level.json", """{"objects": [{"name": "UISceneRoot"}]}"""));
}
