using System.Diagnostics;
using Corelay.Demo.Server;

namespace Corelay.Demo.Launcher;

/// <summary>A share in the demo's servers. They are a process of their own, which ends when the last share is given back.</summary>
public sealed class RunningWorld : IDisposable
{
    private const int Services = 3, Lines = Services + 1;

    private readonly IDisposable _share;

    private RunningWorld(IDisposable share, Dictionary<string, int> ports, PhotoKeys photoKeys) =>
        (_share, FilesPort, GatePort, PhotoKeys) = (share, ports["files"], ports["gate"], photoKeys);

    public int FilesPort { get; }

    public int GatePort { get; }

    public PhotoKeys PhotoKeys { get; }

    /// <summary>A world that runs is joined as it is: packing would change the files under its players.</summary>
    public static RunningWorld JoinOrStart(DemoFolders demo, string? station, TextWriter terminal)
    {
        using FileStream turn = demo.TakeTurn();
        string note = Path.Combine(demo.Run, "world.txt");
        if (File.Exists(note) && TryJoin(File.ReadAllLines(note)) is { } running)
        {
            string change = station is null ? "changed content" : "changed content or another station";
            terminal.TryWriteLine($"Joining the world that runs. To play {change}, end all its games first.");
            return running;
        }

        terminal.TryWriteLine("Packing the demo ...");
        demo.Pack();
        using Process server = Process.Start(Sibling.StartInfo("Corelay.Demo.Server", demo.Run,
            [demo.Served, $"shared={Path.Combine(demo.Run, "world.log")}", $"station={station ?? "1"}"], readsOutput: true))!;
        string[] lines = [.. Enumerable.Range(0, Lines).Select(_ => server.StandardOutput.ReadLine()).OfType<string>()];
        if (lines.Length < Lines)
            throw new LaunchException($"The demo's servers did not start. {server.StandardError.ReadToEnd().Trim()}");
        File.WriteAllLines(note, lines);
        return TryJoin(lines) ?? throw new LaunchException("The demo's servers don't answer.");
    }

    public void Dispose() => _share.Dispose();

    /// <param name="lines">What the server printed: "name port" for each service, and the photo service's keys.</param>
    private static RunningWorld? TryJoin(string[] lines)
    {
        Dictionary<string, int> ports = [];
        PhotoKeys? keys = null;
        foreach (string line in lines)
        {
            if (line.Split(' ') is [string name, string number] && ushort.TryParse(number, out ushort port))
                ports[name] = port;
            else if (line.Split(' ') is ["photos", string key, string salt])
                keys = new PhotoKeys(key, salt);
        }
        return ports.Count == Services && keys is not null && SharedWorld.TryJoin(ports.GetValueOrDefault("shared")) is { } share
            ? new(share, ports, keys)
            : null;
    }
}
