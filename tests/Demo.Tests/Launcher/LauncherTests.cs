/*
 * Starts the demo's servers and client through the launcher's own entry points and judges them
 * from outside: by open ports, exit codes, terminal text and the log. Each test has a temporary
 * folder with its own copy of the tables, which it may spoil before RunningWorld.JoinOrStart reads
 * them. A RunningWorld is a share in the servers, and disposing the last share ends them.
 * ClientProcess.Run blocks until the client has ended and returns its exit code.
 */
using System.IO.Pipes;
using System.Net;
using System.Net.Sockets;
using Corelay.Demo.Launcher;

namespace Demo.Tests.Launcher;

/// <summary>The real servers and the real client as processes, on the demo's tables with a script of the test's own.</summary>
public sealed class LauncherTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("launch").FullName;
    private readonly StringWriter _terminal = new();
    private readonly DemoFolders _demo;

    public LauncherTests()
    {
        _demo = new DemoFolders(Path.Combine(_folder, "content"), Path.Combine(_folder, "run"));
        Repository.CopyDemoTables(_demo.Content);
    }

    public void Dispose()
    {
        _terminal.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void A_second_game_joins_the_world_which_ends_with_the_last_of_them()
    {
        RunningWorld first = RunningWorld.JoinOrStart(_demo, null, _terminal), second = RunningWorld.JoinOrStart(_demo, null, _terminal);
        Assert.Equal(first.GatePort, second.GatePort);
        first.Dispose();
        // The one who started the world has left, yet a newcomer still finds it: the second share
        // keeps it alive.
        using (RunningWorld third = RunningWorld.JoinOrStart(_demo, null, _terminal))
            Assert.Equal(first.GatePort, third.GatePort);
        Assert.True(Answers(first.GatePort));

        second.Dispose();
        // The servers take a moment to end, so the port is asked again until it no longer answers.
        Waiting.Until(() => !Answers(first.GatePort));
        using RunningWorld next = RunningWorld.JoinOrStart(_demo, null, _terminal);
        Assert.True(Answers(next.GatePort));
    }

    /// <summary>
    /// 15 is no station. Finding "14 F1" in the message shows that the list of known ones is in it.
    /// </summary>
    [Fact]
    public void An_unknown_station_is_answered_with_the_known_ones() =>
        Assert.Contains("14 F1", Assert.Throws<LaunchException>(() => RunningWorld.JoinOrStart(_demo, "15", _terminal)).Message);

    [Theory]
    [InlineData("monster/monster", "101,Small Toad", "configs/monster/monster.csv has two rows for 101")]
    [InlineData("scene/sceneMonster", "2,10", "configs/scene/sceneMonster.csv names monster 0, which configs/monster/monster.csv lacks")]
    [InlineData("rules/skills", "399,Nip", "configs/skill/posture.csv has no row for skill 399")]
    public void A_mistake_in_the_tables_of_the_world_is_named(string table, string row, string told)
    {
        string file = Path.Combine(_demo.Content, "configs", table + ".csv");
        string text = File.ReadAllText(file);
        // Fills the row up to the header's width. Each given row has one comma already, so a
        // header with 5 commas gets 4 more. The cells added are empty, which is how the second
        // case comes to name monster 0.
        File.WriteAllText(file, text + row + new string(',', text.Split('\n')[0].Count(letter => letter == ',') - 1) + "\n");
        Assert.Equal($"The demo's servers did not start. {told}",
            Assert.Throws<LaunchException>(() => RunningWorld.JoinOrStart(_demo, null, _terminal)).Message);
    }

    [Theory]
    [InlineData(true, "function Main() Engine.Runtime.Current:Quit() end", 0, "Starting the game")]
    [InlineData(false, "function Main() Engine.Runtime.Current:Quit() end", 0, "Starting the game")]
    [InlineData(true, "function Main() Export2Lua.PlayPlot('nine') end", 1,
        "expect number, got string", "Main.lua:1: in function", "The start has stopped: the scripts", "Send its log")]
    public async Task A_start_with_or_without_a_platform_tells_its_outcome_on_the_terminal_and_in_its_exit_code(
        bool withPlatform, string script, int code, params string[] told)
    {
        Write("script/Main.lua", script);
        using RunningWorld world = RunningWorld.JoinOrStart(_demo, null, _terminal);
        using FileStream seat = _demo.TakeGameFolder(out string game);
        // Must come before the settings are edited below, since it prepares the folder that holds
        // them.
        GameFolder.Prepare(game, world.FilesPort, world.GatePort, world.PhotoKeys);
        if (!withPlatform)
        {
            string settings = Path.Combine(game, "settings.json");
            // Replace changes nothing if the setting is written differently. The check of usingSdk
            // in the log would then fail.
            File.WriteAllText(settings, File.ReadAllText(settings).Replace("\"withPlatform\": true", "\"withPlatform\": false"));
        }

        string[] options = ["--no-window", "--package", _demo.Package, "--cache", "cache"];
        // Run blocks, so it goes to another thread, where WaitAsync can give up on a client that
        // never ends.
        Assert.Equal(code, await Task.Run(() => ClientProcess.Run(game, options, _terminal)).WaitAsync(Waiting.Limit));
        Assert.All(told, text => Assert.Contains(text, _terminal.ToString()));
        // The terminal is for the player: information entries and the stack lines of .NET belong
        // in the log.
        Assert.DoesNotContain("Information", _terminal.ToString());
        Assert.DoesNotContain("   at ", _terminal.ToString());
        Assert.DoesNotContain("- stack1", _terminal.ToString());
        Assert.Contains($"usingSdk {withPlatform}", File.ReadAllText(Path.Combine(game, "log.txt")));
    }

    [Fact]
    public void A_client_that_cannot_begin_says_why_and_asks_for_no_report()
    {
        // A file stands where the client is told to keep its data, so no folder can be made there.
        File.WriteAllText(Path.Combine(_folder, "taken"), "");

        Assert.Equal(1, ClientProcess.Run(_folder, ["--no-window", "--data", "taken"], _terminal));
        Assert.Contains("--data", _terminal.ToString());
        Assert.DoesNotContain("Send its log", _terminal.ToString());
    }

    [Fact]
    public void A_full_disk_and_a_closed_terminal_only_cost_the_lines_of_the_log()
    {
        // Writing to /dev/full fails as on a disk without space. Elsewhere than on Linux only the
        // closed terminal is tried.
        if (OperatingSystem.IsLinux())
            File.CreateSymbolicLink(Path.Combine(_folder, "log.txt"), "/dev/full");
        using var pipe = new AnonymousPipeServerStream(PipeDirection.Out);
        // Closes the reading end, so whatever is written to this terminal fails. The exit code
        // must still be the 2 of an unknown option.
        pipe.DisposeLocalCopyOfClientHandle();

        Assert.Equal(2, ClientProcess.Run(_folder, ["--no-such-option"], new StreamWriter(pipe) { AutoFlush = true }));
    }

    /// <summary>
    /// True if something accepts a connection on the port. A refusal arrives as a SocketException
    /// and counts as no.
    /// </summary>
    private static bool Answers(int port)
    {
        using var link = new TcpClient();
        try
        {
            link.Connect(IPAddress.Loopback, port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private void Write(string path, string text)
    {
        string file = Path.Combine(_demo.Content, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
