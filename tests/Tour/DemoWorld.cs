using System.Collections.Concurrent;
using Corelay.Demo.Launcher;
using Corelay.Demo.Server;

namespace Corelay.Tour;

/// <summary>The packed demo with its servers, and a folder of its own for the game that plays in it.</summary>
internal sealed class DemoWorld : IDisposable
{
    private readonly ConcurrentQueue<string> _errors = [];
    private readonly int _gatePort;
    private readonly string _folder;
    private double _seconds;

    public DemoWorld(string repository, string folder)
    {
        var demo = new DemoFolders(Path.Combine(repository, "demo", "Content"), Path.Combine(repository, "run"));
        using (demo.TakeTurn())
            demo.Pack();
        Package = demo.Package;
        Files = new FileServer(demo.Served);
        Data = new GameData(Files.ReadPacked);
        World = new WorldServer(Data, () => Volatile.Read(ref _seconds), new Random(1));
        Ask(game => game.Failed = error => _errors.Enqueue($"Server: {error.Message} {error.StackTrace?.TrimStart()}"));
        Gate = new GateServer(Data.Calls, World);
        _gatePort = Gate.Port;

        _folder = folder;
        Game = NewGameFolder("game");
    }

    public FileServer Files { get; }

    public GameData Data { get; }

    public WorldServer World { get; }

    public GateServer Gate { get; private set; }

    /// <summary>What ships with the program.</summary>
    public string Package { get; }

    /// <summary>Where the game is started.</summary>
    public string Game { get; }

    /// <summary>A folder in which a game begins as on a new machine.</summary>
    public string NewGameFolder(string name)
    {
        string game = Path.Combine(_folder, name);
        if (Directory.Exists(game))
            Directory.Delete(game, recursive: true);
        GameFolder.Prepare(game, Files.Port, Gate.Port, Files.Photos.Keys);
        return game;
    }

    /// <summary>Looks at the world or changes it, between two of its ticks.</summary>
    public T Ask<T>(Func<GameWorld, T> work) => World.InWorld(work).GetAwaiter().GetResult();

    /// <summary>The world's clock is the client's: it goes on by one frame, and this waits until the world has followed.</summary>
    public void CatchUp(double seconds)
    {
        Volatile.Write(ref _seconds, _seconds + seconds);
        // The first question may be answered by a tick that had read the clock before.
        Ask(game => game.Now);
        Ask(game => game.Now);
    }

    public IEnumerable<string> TakeErrors()
    {
        while (_errors.TryDequeue(out string? error))
            yield return error;
    }

    public void StopGate() => Gate.Dispose();

    /// <summary>On the same port as before, as a server that was started again.</summary>
    public void StartGate() => Gate = new GateServer(Data.Calls, World, _gatePort);

    public void Dispose()
    {
        Gate.Dispose();
        World.Dispose();
        Files.Dispose();
    }
}
