using System.Text.Json;
using Corelay.Demo.Packer;
using Corelay.Demo.Server;

namespace Corelay.Tour;

/// <summary>The packed demo with its servers, and a folder of its own for the game that plays in it.</summary>
internal sealed class DemoWorld : IDisposable
{
    private readonly CallList _calls;
    private readonly int _gatePort;

    public DemoWorld(string repository, string folder)
    {
        string packed = Path.Combine(repository, "run", "packed");
        using (FileStream turn = WaitForTurn(Path.Combine(repository, "run", "packing")))
            new ContentPacker(Path.Combine(repository, "demo", "Content"), packed, "Linux").Pack();
        Package = Path.Combine(packed, "data");
        Files = new FileServer(Path.Combine(packed, "server"));
        var data = new GameData(Files.ReadPacked);
        _calls = data.Calls;
        World = new WorldServer(data);
        Gate = new GateServer(_calls, World);
        _gatePort = Gate.Port;

        // Each tour begins as on a new machine.
        Game = Path.Combine(folder, "game");
        if (Directory.Exists(Game))
            Directory.Delete(Game, recursive: true);
        Directory.CreateDirectory(Path.Combine(Game, "data"));
        string files = $"http://127.0.0.1:{Files.Port}";
        File.WriteAllText(Path.Combine(Game, "AssetBundleServerURL.txt"), $"|{files}");
        File.WriteAllText(Path.Combine(Game, "settings.json"),
            JsonSerializer.Serialize(new { versionServer = files, telemetryServer = files, bugLogServer = files, signingKey = new string('0', 32) }));
        File.WriteAllText(Path.Combine(Game, "data", "gate.txt"), $"127.0.0.1 {Gate.Port}");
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

    /// <summary>Games that start side by side pack one after the other. The start script holds the same lock.</summary>
    private static FileStream WaitForTurn(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        while (true)
        {
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(50);
            }
        }
    }
}
