using Corelay.Demo.Launcher;
using Corelay.Demo.Server;

namespace Corelay.Tour;

/// <summary>
/// The packed demo with its servers, and a folder of its own for the game that plays in it. The world ticks between the client's frames,
/// on its thread; they still talk through the real gate.
/// </summary>
internal sealed class DemoWorld : IDisposable
{
    private readonly Queue<string> _errors = [];
    private readonly int _gatePort;
    private readonly string _folder;

    public DemoWorld(string repository, string folder, int seed)
    {
        var demo = new DemoFolders(Path.Combine(repository, "demo", "Content"), Path.Combine(repository, "run"));
        using (demo.TakeTurn())
            demo.Pack();
        Package = demo.Package;
        Files = new FileServer(demo.Served);
        Data = new GameData(Files.ReadPacked);
        Server = new GameWorld(Data, new Random(seed))
        {
            Failed = error => _errors.Enqueue($"Server: {error.Message} {error.StackTrace?.TrimStart()}"),
        };
        Gate = new GateServer(Data.Calls, new WorldGate(Server));
        _gatePort = Gate.Port;

        _folder = folder;
        Game = NewGameFolder("game");
    }

    public FileServer Files { get; }

    public GameData Data { get; }

    public GameWorld Server { get; }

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

    /// <summary>The world goes on by one frame. However busy the machine is, a message takes no time of the game on its way.</summary>
    public void CatchUp(double seconds)
    {
        UntilDelivered();
        Server.Tick(seconds);
        UntilDelivered();
    }

    public IEnumerable<string> TakeErrors()
    {
        while (_errors.TryDequeue(out string? error))
            yield return error;
    }

    public void StopGate() => Gate.Dispose();

    /// <summary>On the same port as before, as a server that was started again.</summary>
    public void StartGate() => Gate = new GateServer(Data.Calls, new WorldGate(Server), _gatePort);

    public void Dispose()
    {
        Gate.Dispose();
        Files.Dispose();
    }

    private void UntilDelivered()
    {
        GameConnection link = GameConnection.Instance;
        Checks.Expect(SpinWait.SpinUntil(IsDelivered, Tourist.LongestStall), "bytes are lost between client and gate");

        bool IsDelivered() => !link.IsConnected
            || Array.Find(Gate.Clients, client => client.Player != Meeting.Guest) is not { } own
            || (own.BytesReceived >= link.BytesSent && link.BytesReceived >= own.BytesSent);
    }
}
