/*
 * Starts the client either on the player's own game folder, if the first argument doesn't begin
 * with a dash, or on the demo. For the demo it joins or starts the servers first, because the game
 * folder can be prepared only once their ports are known. The exit code is what ClientProcess.Run
 * returns, 0 after the help, 1 after an expected mistake and 2 for refused options.
 */
using Corelay.Demo.Launcher;
using Corelay.Demo.Packer;
using Corelay.Startup;

if (args.Any(option => option is "--help" or "-h"))
{
    Console.Write(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Usage.txt")));
    return 0;
}

// Ctrl+C reaches the client too, which ends in order. This program waits for that.
Console.CancelKeyPress += (_, key) => key.Cancel = ClientProcess.IsRunning;
try
{
    // "--station=F3" becomes the two words "--station" and "F3", so PlayDemo has only one form to
    // look for.
    return args is [string folder, .. string[] rest] && !folder.StartsWith('-')
        ? PlayOwnGame(folder, rest)
        : PlayDemo([.. args.SelectMany(word => word.StartsWith("--station=", StringComparison.Ordinal) ? word.Split('=', 2) : [word])]);
}
catch (Exception e) when (e is LaunchException or ContentException)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}

static int PlayOwnGame(string folder, string[] options) => File.Exists(Path.Combine(folder, "settings.json"))
    ? ClientProcess.Run(folder, options, Console.Error)
    : throw new LaunchException($"{Path.Combine(folder, "settings.json")} is missing: the README tells what belongs there.");

static int PlayDemo(List<string> options)
{
    string? station = null;
    if (options.IndexOf("--station") is >= 0 and int at)
    {
        station = options.ElementAtOrDefault(at + 1) ?? throw new LaunchException("--station needs a name: 1 to 14, F1 to F8.");
        options.RemoveRange(at, 2);
    }
    // The station has been taken out by now, and no server has been started yet.
    if (GameClient.Refusal([.. options]) is { } refusal)
    {
        Console.Error.WriteLine($"{refusal}\n\"./play --help\" tells the options of the demo.");
        return 2;
    }

    var demo = DemoFolders.Find();
    using RunningWorld world = RunningWorld.JoinOrStart(demo, station, Console.Out);
    using FileStream seat = demo.TakeGameFolder(out string game);
    GameFolder.Prepare(game, world.FilesPort, world.GatePort, world.PhotoKeys);
    return ClientProcess.Run(game, ["--package", demo.Package, "--cache", "cache", .. options], Console.Error);
}
