/*
 * Starts a TestWorld for each test and checks what is ready when the start is over, what the
 * frames then look after, and what the scripts are told. The callback given to the world changes
 * tables, archives and settings before the start reads them. The test then moves time on with
 * Advance, Frames or Until and looks at pools, managers or a Lua text that collects the calls.
 * Managers and pools are reached through statics, so a world has to be disposed before the next is
 * made.
 */
using Engine;
using Sarvil;

namespace Client.Tests.Startup;

/// <summary>What the start prepares for the game, what is looked after in every frame, and the end.</summary>
[Collection("Runtime")]
public class GameManagerTests
{
    /// <summary>
    /// Rows added to this table are carried out during the start, so tests must add them in the
    /// callback of the world.
    /// </summary>
    private const string Preloads = "configs/preload.csv";

    [Theory]
    [InlineData("Action=LoadTheMoon", "unknow action LoadTheMoon")]
    [InlineData("Action=LoadCommonPrefab;Arg1=UI/Gone;Arg2=Gone", "(UI/Gone) file not exist")]
    [InlineData("Action=LoadCommonPrefab;Arg1=UI/Builds/Common;Arg2=Gone", "has no template Gone")]
    [InlineData("Action=LoadCommonSprite;Arg1=UI/Broken;Arg2=Broken", "Broken of UI/Broken can't be loaded")]
    [InlineData("Action=LoadCommonTexture;Arg1=UI/Broken;Arg2=Broken", "Broken of UI/Broken can't be loaded")]
    [InlineData("Action=LoadPlayerDefaultModel;Arg1=two", "\"two\" is no id")]
    [InlineData("Action=LoadCommonEffect;Arg1=65000", "no effect 65000")]
    public void A_wrong_preload_is_logged_and_the_start_goes_on_at_once(string row, string error)
    {
        // The archives fail in two ways: UI/Gone does not exist, while UI/Broken exists but cannot
        // be loaded. By the time the constructor returns, the start has been through the wrong
        // row.
        using var world = new TestWorld(content =>
        {
            content.AddRows(Preloads, row);
            content["UI/Gone"] = null;
            content.AddArchive("UI/Broken");
            content.Fails = path => path == "UI/Broken";
        });
        Assert.Contains(world.TakeErrors(), text => text.Contains(error, StringComparison.Ordinal));
        // Game time must stay within 5 seconds, so a wrong row may not hold up the start until
        // some wait runs out.
        Assert.InRange(GameTime.Now, 0, 5);
    }

    [Fact]
    public void The_start_fills_the_reserves_and_the_frames_free_what_idles_above_them()
    {
        using var world = new TestWorld(secondsPerFrame: 1);
        (int, int, int, int) Idle() => (HeadTitleControllerPool.singleton.Count, TalkControllerPool.singleton.Count,
            PanelFloatTipPool.noIcon.Count, PanelFloatTipPool.withIcon.Count);
        // These are the sizes to which the start fills the pools, in the order of Idle.
        Assert.Equal((60, 10, 60, 15), Idle());

        // Each call leaves the pool one above its reserve, 61 instead of 60 for the first.
        UseOneTooMany(HeadTitleControllerPool.singleton);
        UseOneTooMany(TalkControllerPool.singleton);
        UseOneTooMany(PanelFloatTipPool.noIcon);
        UseOneTooMany(PanelFloatTipPool.withIcon);
        world.Advance(50);
        // After 50 seconds the talk pool is back at its 10, while the other three still keep their
        // surplus object. They drop it at some time in the next 30 seconds.
        Assert.Equal((61, 10, 61, 16), Idle());
        world.Advance(30);
        Assert.Equal((60, 10, 60, 15), Idle());

        // ToList makes all the Gets happen before the first Put. Put back one by one, the same
        // object could serve each Get and the pool would not grow.
        static void UseOneTooMany<T>(PoolEx<T> pool) where T : class, IPoolExObject, new() =>
            Enumerable.Range(0, pool.Count + 1).Select(_ => pool.Get()!).ToList().ForEach(pool.Put);
    }

    [Theory]
    [InlineData(QualityLevels.Low)]
    [InlineData(QualityLevels.High)]
    public void Preloaded_models_and_the_effects_of_the_stored_quality_wait_in_their_pools_for_good(QualityLevels quality)
    {
        // The quality is stored before the start, because the preload has to fetch the effects for
        // that level. Arg2 asks for three instances of effect 301, the three free ones counted at
        // the end.
        using var world = new TestWorld(content =>
        {
            content.AddRows(Preloads, "Action=LoadCommonEffect;Arg1=301;Arg2=3");
            Runtime.Current.Settings.SetInt(SettingManager.SETTING_QUALITY_LEVEL, (int)quality);
        });
        world.Settle();
        // Clearing the memory and letting ten seconds pass are what would remove unprotected idle
        // objects.
        Util.ClearMemory();
        world.Advance(10);

        // Besides the idle ones: the template, and the clone that keeps it loaded.
        Transform cache = ActorMgr.ModelCacheRoot.Transform;
        int Models(string name) => cache.Children().Count(model => model.Name == name);
        Assert.Equal((5 + 2, 10 + 2), (Models("hero"), Models("00000")));
        Assert.True(Managers.Effect.TryGetEffect(DataManager.effectDataProvider.GetEffectInfo(301)!, quality, false, out Effect? hit));
        Assert.Equal((3, 0), (hit.free.Count, hit.used.Count));
    }

    [Fact]
    public void A_turned_screen_is_reported_once()
    {
        using var world = new TestWorld();
        world.Lua("heard = '' Export2Lua.RegisteStatusBarOriEvent(function(orientation) heard = heard .. orientation end)");
        world.Advance(1);
        world.Runtime.Device.ScreenOrientation = 4;
        world.Advance(1);
        // A report in each frame would give "44" or more, and so would a first report before the
        // turn if it carried the same value. One "4" means one report of the change.
        Assert.Equal("4 4", world.Lua("return heard .. ' ' .. Export2Lua.GetStatusBarOri()"));
    }

    [Fact]
    public void The_scripts_hear_when_the_game_is_paused_and_goes_on()
    {
        using var world = new TestWorld();
        world.Lua("heard = '' function OnPauseStateChange(paused) heard = heard .. tostring(paused) .. ' ' end");
        foreach (bool isAway in (bool[])[true, false])
        {
            world.Runtime.Device.IsInBackground = isAway;
            // Three frames in each state, so a call per frame instead of per change would repeat
            // the words.
            world.Frames(3);
        }
        Assert.Equal("true false ", world.Lua("return heard"));
    }

    [Fact]
    public void A_monsters_archive_stays_loaded_after_its_preload()
    {
        const string Archive = "Props/Cave";
        using var world = new TestWorld(content => content.AddArchive(Archive));
        Routine load = world.Logic.StartRoutine(GameManager.LoadMonsterModel(Archive));
        world.Until(() => load.IsDone);
        Util.ClearMemory();
        // One user is still registered after the clearing, and that is what keeps the archive
        // loaded.
        Assert.Equal(1, world.Content.Users[Archive]);
    }

    [Fact]
    public void Rich_texts_get_their_pictures_from_the_preloaded_atlases()
    {
        using var world = new TestWorld(content => content.UsesDemoArt = true);
        // The name has the form "archive,sprite,", with the closing comma. An unknown sprite in a
        // loaded atlas gives null.
        Assert.IsType<Sprite>(QyvRichText.assetDelegate!("UI/Textures/Shared2,charIcon2,", typeof(Sprite)));
        Assert.Null(QyvRichText.assetDelegate("UI/Textures/Shared2,nothing,", typeof(Sprite)));
    }

    [Fact]
    public void The_first_quality_level_sets_the_number_of_shown_players_and_later_ones_leave_it()
    {
        using var world = new TestWorld();
        QualityLevels first = Managers.Quality.level;
        int shown = Managers.Quality.Info!.nShowPlayers;
        Assert.Equal(((int)first, shown), (Managers.Settings.check_device_level, ActorMgr.MaxViewPlayer));

        Managers.Quality.level = first == QualityLevels.Low ? QualityLevels.High : QualityLevels.Low;
        // Guards the next line: if both levels showed equally many players, an unchanged limit
        // would prove nothing.
        Assert.NotEqual(shown, Managers.Quality.Info!.nShowPlayers);
        Assert.Equal(((int)Managers.Quality.level, shown), (Managers.Settings.quality_level, ActorMgr.MaxViewPlayer));
    }

    [Fact]
    public void The_statistics_line_shows_the_memory_once_it_is_measured()
    {
        using var world = new TestWorld();
        Text line = new SceneObject("line").AddComponent<Text>();
        line.SceneObject.AddComponent<FPSCounter>();
        // The size is 0 until it has been measured. The wait goes by real time, since stepping
        // game time need not bring the measurement nearer.
        world.UntilInRealTime(() => Managers.Game.GetMemSize() > 0);
        world.Advance(2);
        // The frame rate may be off by 2 around 30, and the memory must not begin with a zero.
        Assert.Matches(@"^1334x750 False (28|30|32) mem:[1-9]\d*M$", line.Value);
    }

    [Fact]
    public void A_panel_tells_its_script_module_of_its_life_and_its_clicks()
    {
        using var world = new TestWorld();
        // The table has the name of the panel's object, which is how its functions are found. Each
        // one adds to "heard", so the final text shows which calls came and in what order.
        world.Lua("""
            heard = ""
            BagPanel = { Awake = function(go) heard = heard .. go.Name end, Start = function() heard = heard .. " start" end }
            function BagPanel.OnClick(go) heard = heard .. " on " .. (go and go.Name or "itself") end
            function Clicked(go) heard = heard .. " " .. go.Name end
            """);
        LuaBehaviour panel = new SceneObject("BagPanel").AddComponent<LuaBehaviour>();
        Button button = new SceneObject("Sort").AddComponent<Button>();
        panel.AddClick(button.SceneObject, SarvilState.main!.getFunction("Clicked"));
        // Awake has run by now, and Start follows in this frame, before the first click.
        world.Frames(1);
        button.Clicked.Invoke();
        // The click after this must add nothing, so "Sort" appears only once on its own.
        panel.RemoveClick(button.SceneObject);
        button.Clicked.Invoke();
        // Without an object OnClick receives nil and writes "itself". OnClickEvent passes the
        // button and writes its name.
        panel.OnClick();
        panel.OnClickEvent(button.SceneObject);
        panel.AddClick(button.SceneObject, SarvilState.main.getFunction("Clicked"));
        // Only the panel component is destroyed and the button lives on. Its last click must no
        // longer reach the script, although the listener was not removed by hand.
        EngineObject.DestroyNow(panel);
        button.Clicked.Invoke();
        Assert.Equal("BagPanel start Sort on itself on Sort", world.Lua("return heard"));
    }

    [Fact]
    public void Tables_are_no_longer_read_ahead_when_the_loader_closes()
    {
        using var world = new TestWorld();
        // Each read takes 10 milliseconds, so 1000 tables are ten seconds of reading in all and
        // the loader is still busy when the manager is destroyed. The bytes are a minimal table of
        // one column and one row.
        DataManager.ReadFile = _ =>
        {
            Thread.Sleep(10);
            return "id:i32\n1"u8.ToArray();
        };
        CsvLoaderManager.LoadCsv([.. Enumerable.Range(0, 1000).Select(number => $"{number}.csv")]);
        EngineObject.DestroyNow(Managers.Game);
        // Asked directly after the destruction, so the manager's end must itself stop the reading
        // and not leave it to run out.
        Assert.False(CsvLoaderManager.IsLoading);
    }
}
