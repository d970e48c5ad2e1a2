/*
 * Boots the whole client in a folder of its own against a local file server and checks the way
 * from the notice to the scripts' Main, with the failures that can stop it. Each test makes a
 * BootRig, with its own script or version reply where needed, sets the server's faults before
 * Start if the first requests must meet them, and then drives the frames with Until or Frames.
 * Results are read from the rig: printed lines, errors, loading texts and the message box. The rig
 * changes the current directory and static state, so its disposal has to come before the next run.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Startup;

/// <summary>From the first frame to the scripts' "Main", and everything that can go wrong on the way.</summary>
[Collection("Runtime")]
public class BootTests
{
    /// <summary>
    /// The rig packs this as the package's Main.lua, so it runs in each test that gives no script
    /// of its own. The "&gt; " prefix is what BootRig.Printed filters on and strips. The top-level
    /// print shows that the chunk was executed, and the two calls in Main let the loading panel go.
    /// </summary>
    public const string BeginsTheGame = """
        print("> loaded")
        function main() print("> main") end
        function Main()
          print("> Main")
          LuaHelper.GetResManager():EndNotify()
          LuaHelper.GetGameManager():SetViewLoaderAutoRemove()
        end
        """;

    /// <summary>
    /// Title and text are joined with ": ", because that is how BootRig.Box reports a message box.
    /// </summary>
    private const string AskToRetry = "网络错误: 无法连接网络,是否重试?";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_client_goes_from_the_notice_to_the_scripts(bool withVersionService)
    {
        using var boot = new BootRig();
        boot.Start(withVersionService);
        // The rig steps 0.1 seconds a frame, so this is 3.5 seconds of game time. The notice must
        // still be up then, and the server must not have been asked for anything.
        boot.Frames(35);
        Assert.NotNull(SceneObject.Find("PreventTips"));
        Assert.Empty(boot.Server.Requests);

        // Main alone is not enough to wait for, as the panel may still be there when it prints.
        boot.Until(() => boot.Printed.Contains("Main") && SceneObject.Find("oLoadingPanel") == null);
        Assert.Equal(["loaded", "main", "Main"], boot.Printed);
        Assert.Equal(withVersionService, boot.Server.Requests.Contains("GET /res/version.php"));
        // Takes the changing progress off each text so that equal steps compare equal: what
        // follows a bracket goes first, then a closing percent sign, then the digits before it. A
        // text that ends in "40%" loses both.
        string[] lines = [.. boot.LoadingLines.Select(line => line.Split('(')[0].TrimEnd('%').TrimEnd("0123456789".ToCharArray()))];
        // Distinct keeps the order of first appearance, so this also checks the order of the
        // steps. The version number step comes first, and only with a version service.
        Assert.Equal(
            [
                .. withVersionService ? (string[])["正在获取版本号"] : [], "正在获取版本信息",
                "正在初始化资源", "正在初始化字体", "正在启动游戏",
            ],
            // A fast machine reads the tables within one frame.
            lines.Distinct().Where(line => line != "正在加载配置表"));
        // This package has no archives of shaders or effects: the boot says so and goes on.
        Assert.Equal(["(Props/Shader)", "(PropsUI/Shader)"],
            boot.Errors.Where(e => !e.Contains("version.txt") && !e.Contains("/Effect/")).Select(e => e.Split(' ')[2]));
        Assert.Null(boot.Box);
    }

    [Fact]
    public void A_server_that_is_away_is_asked_again_when_the_player_wants_it()
    {
        using var boot = new BootRig();
        // The server stays busy until the faults are replaced below, so the box cannot be missed
        // by a lucky late answer.
        boot.Server.Faults = new() { BusyTries = int.MaxValue };
        boot.Start();
        boot.Until(() => boot.Box == AskToRetry);
        Assert.True(StartOutcome.Current.HasStopped);
        Assert.Contains(boot.Entries, entry => entry.Text.Contains("The gold button tries again", StringComparison.Ordinal));
        // The server has to recover before the button is pressed, or the new try would meet the
        // same fault.
        boot.Server.Faults = new();
        boot.Press("OK");
        boot.Until(() => boot.Printed.Contains("Main"));
        Assert.False(boot.HasQuit || StartOutcome.Current.HasStopped);
    }

    [Fact]
    public void What_the_package_lacks_is_downloaded_before_the_game_begins()
    {
        using var boot = new BootRig();
        // The read-only folder then points into the rig's own folder, where no package was
        // written, so the necessary files can come only from the server.
        boot.Start(withPackage: false);
        boot.Until(() => boot.Printed.Contains("Main"));
        Assert.Contains(boot.LoadingLines, line => line.StartsWith("正在下载必要资源(", StringComparison.Ordinal));
        Assert.Null(boot.Box);
    }

    [Fact]
    public void A_file_that_never_arrives_ends_the_start_with_one_box()
    {
        using var boot = new BootRig();
        // The same name selects the damaged file on the server and is expected in the text of the
        // box.
        string name = ResourceName.Of("configs/monster/monster.csv");
        boot.Server.Faults = new() { Path = name, Damaged = true };
        boot.Start(withPackage: false);
        // Waits for the logged error and not for the box, so the assertion below also proves that
        // the box is there by then.
        boot.Until(() => boot.Errors.Contains("Load base source error!"));
        Assert.Equal($"请重新进入游戏: 无法下载资源{name}", boot.Box);
        boot.Press("OK");
        Assert.True(boot.HasQuit);
    }

    [Fact]
    public void A_table_that_cannot_be_read_ends_the_start_with_a_box()
    {
        using var boot = new BootRig();
        boot.Start();
        // The reader is wrapped after Start. The other names go on to the reader found there, so
        // just this one table is missing.
        Func<string, byte[]?> read = DataManager.ReadFile;
        DataManager.ReadFile = name => name == "configs/monster/monster.csv" ? null : read(name);
        boot.Until(() => boot.Box != null);
        Assert.Equal("请重新进入游戏: 游戏启动失败", boot.Box);
    }

    [Fact]
    public void Nothing_of_a_run_is_left_for_the_next()
    {
        // The first of all runs makes the scripts' functions, which later ones use again.
        new TestWorld().Dispose();
        // A snapshot of static fields by name and value. Except at the end compares whole pairs,
        // so a field is named if it is new or its value has changed, but not if it has
        // disappeared.
        Dictionary<string, string> before = StaticSwitches.DescribeOthers();
        for (int run = 0; run < 2; run++)
        {
            // Two runs, so that the second begins on whatever the first has left. Each must find
            // the scripts' GlobalExport table in place.
            using var boot = new BootRig("function Main() print('> ' .. type(GlobalExport)) end");
            boot.Start();
            boot.Until(boot.Printed.Any);
            Assert.Equal(["table"], boot.Printed);
        }
        // A run of the other kind follows, as leftovers of a boot could also disturb a TestWorld.
        using (var world = new TestWorld())
            world.Advance(1);
        Assert.Empty(StaticSwitches.DescribeOthers().Except(before).Select(field => field.Key));
    }

    [Theory]
    [InlineData("<html>log in first</html>", 0)]
    [InlineData("|../../secrets", 0)]
    [InlineData("|", 0)]
    [InlineData(null, 3)]
    public void A_version_service_that_says_nothing_useful_leads_to_a_question(string? reply, int retries)
    {
        using var boot = new BootRig(versionReply: reply);
        // Must come before Start, which reads Silent to choose how long the client waits for an
        // answer: 0.05 seconds for a silent server. The path fragment leaves out the first letter,
        // so it occurs in "version.php" as well as in "ResVersion".
        boot.Server.Faults = new() { Silent = reply == null, Path = "ersion" };
        boot.Start(withVersionService: true);
        boot.Until(() => boot.Box != null);
        Assert.Equal(reply == null ? "网络错误: 网络异常,请检查网络状况" : "网络错误: 请求资源格式错误", boot.Box);
        // A silent service is asked four times before the box appears, the first try and three
        // more. An unusable reply is not asked for again, so it makes one request.
        Assert.Equal(1 + retries, boot.VersionRequests);

        // Every further answer of the player is worth one more try.
        boot.Press("OK");
        // Lets the answered box go. Without this frame the wait below could take the old box for
        // the new one.
        boot.Frames(1);
        boot.Until(() => boot.Box != null);
        // One answer adds one request, 4 to 5 or 1 to 2. The three automatic tries are not
        // repeated.
        Assert.Equal(2 + retries, boot.VersionRequests);
        boot.Press("Cancel");
        Assert.True(boot.HasQuit);
    }

    [Theory]
    [InlineData("|111")]
    [InlineData("\uFEFF|111\r\n")]
    public void A_closed_version_says_so_and_ends(string reply)
    {
        // The second reply has a byte order mark in front and a line break behind. Both must be
        // ignored, or it would count as a malformed reply instead of a closed version.
        using var boot = new BootRig(versionReply: reply);
        boot.Start(withVersionService: true);
        boot.Until(() => boot.Box != null);
        Assert.Equal("退出游戏: 是否退出游戏", boot.Box);
        Assert.Contains(boot.Errors, e => e.Contains("|111", StringComparison.Ordinal));
        boot.Press("OK");
        Assert.True(boot.HasQuit);
    }

    [Theory]
    [InlineData("function Main( print(1) end")]
    [InlineData("error('broken') function Main() end")]
    [InlineData("print('no Main here')")]
    [InlineData("function Main() nobody.knows() end")]
    [InlineData("function Main() LuaTimer.Add(100, function() nobody.knows() end) end")]
    public void Scripts_that_cannot_run_are_reported_once(string script)
    {
        // The scripts fail at different moments: while parsing, while the chunk runs, because Main
        // is missing, inside Main, and in a timer after Main has returned. All must lead to the
        // same box.
        using var boot = new BootRig(script);
        boot.Start();
        boot.Until(() => boot.Box != null);
        Assert.Equal("请重新进入游戏: 脚本启动失败", boot.Box);

        // Scripts and tables load side by side, so the preloads may miss this package's archives before the box or after it.
        int Errors() => boot.Errors.Count(error => !error.EndsWith("file not exist", StringComparison.Ordinal));
        // Counted once the box is up and again after 100 frames, or ten seconds, so a failure that
        // repeats in each frame would show.
        int errors = Errors();
        boot.Frames(100);
        Assert.Equal(errors, Errors());
        // Cancel quits here as well, since there is no game to go back to. In the question of the
        // back key it only closes the box.
        boot.Press("Cancel");
        Assert.True(boot.HasQuit);
    }

    [Theory]
    [InlineData(2, false)]
    [InlineData(8, true)]
    public void A_script_error_leaves_no_box_over_a_game_that_runs(int secondsUntilReady, bool showsBox)
    {
        // Main prints and then fails, so it never ends the loading. Ready is a global function
        // that the test calls later, to play a game that becomes ready in spite of the error.
        using var boot = new BootRig("""
            function Ready() LuaHelper.GetResManager():EndNotify() LuaHelper.GetGameManager():SetViewLoaderAutoRemove() end
            function Main() print("> Main") nobody.knows() end
            """);
        boot.Start();
        boot.Until(boot.Printed.Any);
        // Ten frames make a second. After 2 seconds there is no box yet, after 8 there is one, so
        // the client gives the scripts some time before it complains.
        boot.Frames(10 * secondsUntilReady);
        Assert.Equal(showsBox, boot.Box != null);

        Util.CallMethod("_G", "Ready");
        boot.Frames(3);
        // The second object is looked up only if the first is gone, so null means that neither is
        // left.
        Assert.Null(SceneObject.Find("oLoadingPanel") ?? SceneObject.Find("oProgress"));
        // In the short case this reaches 20 + 3 + 60 = 83 frames after the print, past the 80 at
        // which the other case has its box. A box that was merely delayed would be seen.
        boot.Frames(60);
        Assert.Null(boot.Box);
        Assert.False(StartOutcome.Current.HasStopped);
    }

    [Fact]
    public void A_box_during_the_notice_can_be_clicked()
    {
        using var boot = new BootRig();
        boot.Start();
        boot.Frames(2);
        boot.Strike(Key.Escape);
        // Goes through the real mouse input, unlike BootRig.Press, which calls the click listener
        // directly. Anything of the notice that lay over the button would therefore make this
        // fail.
        Transform button = SceneObject.Find("MsgBox")!.FindChild("Panel/OK/Text")!.Transform;
        Vector3 place = button.SceneObject.GetComponentInParent<Canvas>()!.Root.WorldCamera!.WorldToScreen(button.Position);
        Runtime.Current.Input.Queue.MouseMove(new Vector2(place.X, place.Y));
        // Press and release get a frame each, so that the input sees two separate changes.
        foreach (bool down in (bool[])[true, false])
        {
            Runtime.Current.Input.Queue.MouseButton(down);
            boot.Frames(1);
        }
        Assert.NotNull(SceneObject.Find("PreventTips"));
        Assert.True(boot.HasQuit);
    }

    /// <summary>
    /// Refusal gives null if the options fit, otherwise a text whose first line names the wrong one
    /// after "Wrong option: ". A value may itself hold an equals sign, as in "--data=a=b". With two
    /// mistakes the first is named: "--fulscreen" comes before the "--data" that lacks its value.
    /// </summary>
    [Theory]
    [InlineData(null, "--size", "1600x900", "--full-screen")]
    [InlineData(null, "--size=1600x900", "--data=a=b")]
    [InlineData("--fulscreen", "--size", "1600x900", "--fulscreen", "--data")]
    [InlineData("--size 1600", "--size=1600")]
    [InlineData("--data without a value", "--data")]
    public void A_wrong_option_is_named(string? wrong, params string[] options) =>
        Assert.Equal(wrong, GameClient.Refusal(options)?.Split('\n')[0]["Wrong option: ".Length..]);

    /// <summary>
    /// No folder can be made below a file, and the path leads below the test assembly itself. Run
    /// must turn that into exit code 1 and not throw.
    /// </summary>
    [Fact]
    public void A_data_folder_that_cannot_be_written_ends_the_program_in_order() =>
        Assert.Equal(1, GameClient.Run(["--no-window", "--data", Path.Combine(typeof(BootTests).Assembly.Location, "below a file")]));

    [Fact]
    public void The_back_key_asks_before_the_scripts_are_ready_and_then_belongs_to_them()
    {
        using var boot = new BootRig("""
            function LaunchKeyHandler(key) print("> key " .. key) end
            function OnQuit() print("> bye") end
            function Main() LuaHelper.GetLuaManager():SetLuaLoadComplete() print("> Main") end
            """);
        boot.Start();
        boot.Frames(2);
        boot.Strike(Key.Escape);
        // The second strike must not stack another box: a single Cancel has to leave the screen
        // empty.
        boot.Strike(Key.Escape);
        Assert.Equal("退出游戏: 是否退出游戏", boot.Box);
        boot.Press("Cancel");
        boot.Frames(1);
        Assert.Null(boot.Box);

        boot.Until(() => boot.Printed.Contains("Main"));
        // Main has called SetLuaLoadComplete, so the key now goes to LaunchKeyHandler and opens no
        // box.
        boot.Strike(Key.Escape);
        Assert.Null(boot.Box);
        Assert.Equal(["Main", "key 27"], boot.Printed);
        // Ending the runtime calls OnQuit while the scripts can still print. The log stays
        // readable afterwards.
        boot.End();
        Assert.Equal("bye", boot.Printed.Last());
    }

    [Fact]
    public void With_a_platform_SDK_the_game_waits_until_that_is_ready()
    {
        using var boot = new BootRig();
        boot.Start(withSdk: true);
        // Starts as true, so the test also fails if the event never comes. The handler looks at
        // the very moment of readiness whether the game's UpdateObject exists already.
        bool beganEarly = true;
        UlvoSDKInterface.Instance.OnInitSuc += () => beganEarly = SceneObject.Find("UpdateObject") != null;
        boot.Until(() => boot.Printed.Contains("Main"));
        Assert.False(beganEarly);

        // Readiness is announced again after the game has begun. The log line and the request for
        // the permission must still occur just once.
        FromAndroidCallback.InitCallback().OnInitSuc();
        Assert.Single(boot.Entries, entry => entry.Text == "__UlvoSDKInterface.Instance.OnInitSuc__");
        DeviceCall asked = Assert.Single(((DeviceStandIn)Runtime.Current.Bridge).Calls, call => call.Method == "requestPermission");
        Assert.Equal(AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE, asked.Arguments[0]);
    }

    [Theory]
    [InlineData(5, true)]
    [InlineData(6, false)]
    public void The_review_mode_lasts_through_the_day_that_the_package_names(int day, bool inReview)
    {
        using var boot = new BootRig();
        boot.Start(withSdk: true);
        // The two rows lie an hour apart, at 23:59 on the fifth and 00:59 on the sixth. The time
        // is given as local and then converted, so the result does not depend on the time zone of
        // the machine.
        Runtime.Current.Clock.UtcNow = new DateTime(2001, 1, day, inReview ? 23 : 0, 59, 0, DateTimeKind.Local).ToUniversalTime();
        boot.Until(() => boot.Printed.Contains("Main"));
        Assert.Equal((inReview, true), (SystemDefine.bPingIOS, SystemDefine.bIsSupperTamskExtraRecharge));
        Assert.Equal(inReview ? 3 : 0, CrashReports.Instance.ReviewLog.Count);
    }

    [Fact]
    public void The_first_start_reports_each_of_its_steps()
    {
        using var boot = new BootRig();
        boot.Start(withVersionService: true);
        // Set after Start, which hands in deployment settings of its own, and before the first
        // frame that the test drives.
        DeploymentSettings.Current = DeploymentSettings.Current with { TelemetryServer = $"http://127.0.0.1:{boot.Server.Port}" };
        // Keeps only the "rbi" records and sorts them, because the reports need not arrive in the
        // order of the steps.
        string[] Marks() => [.. boot.Server.Reports.Select(report => ReportTests.Record(report.Form))
            .Where(record => record["log_type"] == "rbi").Select(mark => $"{mark["mark"]}.{mark["mark_value"]}.{mark["state"]}").Order()];

        // Kind, value and state: the activation, the eight steps of the client, and the loads with their beginnings and ends.
        string[] expected = "1.1.1 1.2.1 1.2.2 1.2.3 1.2.4 1.2.5 1.2.6 1.2.7 1.2.8 7.1.1 7.2.0 7.2.1 7.3.0 7.3.1 7.4.0 7.4.1".Split(' ');
        // Reports may arrive after Main, hence the wait for their number. It accepts more than the
        // 16 expected, so that the comparison below can show a surplus one.
        boot.Until(() => boot.Printed.Contains("Main") && Marks().Length >= expected.Length);
        Assert.Equal(expected, Marks());
    }

    [Fact]
    public void The_first_activation_is_reported_again_until_it_is_confirmed()
    {
        using var boot = new BootRig();
        boot.Start();
        // Nothing is expected to answer at this address, so the first report fails and is logged.
        DeploymentSettings.Current = DeploymentSettings.Current with { TelemetryServer = "http://127.0.0.1:1" };
        boot.Until(() => boot.Errors.Any(error => error.StartsWith("error log active", StringComparison.Ordinal)));
        DeploymentSettings.Current = DeploymentSettings.Current with { TelemetryServer = $"http://127.0.0.1:{boot.Server.Port}" };
        // The setting marks the confirmation. The 100 frames after it give a needless repetition
        // ten seconds to arrive.
        boot.Until(() => Runtime.Current.Settings.GetInt("FirstActive") == 1);
        boot.Frames(100);
        // The form is URL-encoded, and %22 is the double quote, so this looks for the quoted word
        // "active".
        Assert.Single(boot.Server.Reports, report => report.Form.Contains("%22active%22", StringComparison.Ordinal));
    }

    [Theory]
    [InlineData("Post(server .. '/echo', { fish = 3 }, Answer)", "fish=3")]
    [InlineData("Post('no address', {}, Answer)", "nil")]
    [InlineData("Get(server .. '/nothing', Answer)", "nil")]
    [InlineData("Get(nil, Answer)", "nil")]
    public void A_request_of_the_scripts_is_answered_once_whatever_comes_of_it(string request, string answer)
    {
        // With two dollar signs only double braces insert a value, so the braces of the Lua tables
        // stay as they are.
        using var boot = new BootRig($$"""
            function Answer(text) print("> " .. tostring(text)) end
            function Ask(server) GlobalExport.{{request}} end
            function Main() print("> Main") end
            """);
        boot.Start();
        boot.Until(boot.Printed.Any);
        Util.PCallMethod("", "Ask", $"http://127.0.0.1:{boot.Server.Port}");
        boot.Until(() => boot.Printed.Count() > 1);
        // Leaves time for a second answer, which would make the list below too long.
        boot.Frames(5);
        Assert.Equal(["Main", answer], boot.Printed);
    }

    [Fact]
    public void A_preload_of_the_scripts_is_asked_in_every_frame_until_it_answers_true()
    {
        using var boot = new BootRig("""
            asked = 0
            function Preload() asked = asked + 1 return asked == 3 or 1 end
            function Main() print("> Main") end
            """);
        boot.Start();
        boot.Until(boot.Printed.Any);
        // Preload returns 1 in its first two calls and true in the third. Lua takes 1 for true in
        // a condition, but here only a real true may end the asking, so the count stops at 3
        // within ten frames.
        Managers.Game.luaPreLoadFunc = Sarvil.SarvilState.main!.getFunction("Preload");
        boot.Frames(10);
        Assert.Equal(3.0, Sarvil.SarvilState.main["asked"]);
    }

    [Fact]
    public void Loose_scripts_replace_the_package()
    {
        using var boot = new BootRig("function Main() print('> from a loose file') end");
        boot.Start();
        boot.Until(() => boot.Printed.Any());
        // The package's script would also have printed "loaded" and "main", so this single line
        // shows that it did not run.
        Assert.Equal(["from a loose file"], boot.Printed);
    }
}
