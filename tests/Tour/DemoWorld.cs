using Corelay.Demo.Launcher;
using Corelay.Demo.Server;

namespace Corelay.Tour;

/// <summary>The packed demo with its servers, and a folder of its own for the game that plays in it.</summary>
internal sealed class DemoWorld : IDisposable
{
    private readonly CallList _calls;
    private readonly int _gatePort;

    public DemoWorld(string repository, string folder)
    {
        var demo = new DemoFolders(Path.Combine(repository, "demo", "Content"), Path.Combine(repository, "run"));
        using (demo.TakeTurn())
            demo.Pack();
        Package = demo.Package;
        Files = new FileServer(demo.Served);
        var data = new GameData(Files.ReadPacked);
        _calls = data.Calls;
        World = new WorldServer(data);
        Gate = new GateServer(_calls, World);
        _gatePort = Gate.Port;

        // Each tour begins as on a new machine.
        Game = Path.Combine(folder, "game");
        if (Directory.Exists(Game))
            Directory.Delete(Game, recursive: true);
        GameFolder.Prepare(Game, Files.Port, Gate.Port, Files.Photos.Keys);
    }

    public FileServer Files { get; }

    public WorldServer World { get; }

    public GateServer Gate { get; private set; }

    /// <summary>What ships with the program.</summary>
    public string Package { get; }

    /// <summary>Where the game is started.</summary>
    public string Game { get; }

    public void StopGate() => Gate.Dispose();

    /// <summary>On the same port as before, as a server that was started again.</summary>
    public void StartGate() => Gate = new GateServer(_calls, World, _gatePort);

    public void Dispose()
    {
        Gate.Dispose();
        World.Dispose();
        Files.Dispose();
    }
}
