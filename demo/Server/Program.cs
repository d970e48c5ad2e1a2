/*
 * Starts the demo's servers from one folder and keeps them alive. Options are checked first, then
 * the game's data is read through the file server, the world is built on the data and the gate on
 * both. The ports are printed when the gate is listening. After that the program waits for good,
 * or with "shared" until the shared world has ended; wrong options or data end it early with code
 * 2.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Corelay.Demo.Server;

const string Usage = """
    Server FOLDER [options]
    Serves what the packer wrote to FOLDER on free ports of this machine, and prints a line "name port" for each service.
    The line "photos" gives the photoKey and the photoDownloadSalt for the clients' settings.
      station=NAME    where new players begin: 1 to 14, F1 to F8
      shared=LOG      ends with its last launcher, whatever happens to the terminal, and writes its errors to that file
      busy=TRIES silent cutoff damaged [path=PART]
                      simulates faults of the file server: for all addresses, or those that contain PART
      gate=FAULTS     simulates faults of the gate, such as gate=silent,bytes=1; GateFaults lists them
    """;

if (args.Length == 0)
{
    Console.Error.WriteLine(Usage);
    return 2;
}

Dictionary<string, string> options;
FileFaults fileFaults;
GateFaults gateFaults;
try
{
    if (!Directory.Exists(args[0]))
        throw new ArgumentException($"There is no folder {args[0]}");
    // Splits at the first = alone, so gate=silent,bytes=1 keeps "silent,bytes=1" as its value. A
    // word without = gets an empty value, and an option given twice makes ToDictionary throw an
    // ArgumentException, which is reported below like other wrong options.
    options = args.Skip(1).Select(a => a.Split('=', 2)).ToDictionary(a => a[0], a => a.ElementAtOrDefault(1) ?? "");
    string[] known = ["station", "shared", "busy", "silent", "cutoff", "damaged", "path", "gate"];
    if (options.Keys.Except(known).FirstOrDefault() is { } wrong)
        throw new ArgumentException($"Wrong option: {wrong}");
    fileFaults = new FileFaults
    {
        Path = options.GetValueOrDefault("path", ""),
        BusyTries = int.TryParse(options.GetValueOrDefault("busy", "0"), CultureInfo.InvariantCulture, out int tries)
            ? tries
            : throw new ArgumentException("busy needs a number of tries"),
        Silent = options.ContainsKey("silent"),
        CutOff = options.ContainsKey("cutoff"),
        Damaged = options.ContainsKey("damaged"),
    };
    gateFaults = GateFaults.Parse(options.GetValueOrDefault("gate", ""));
}
catch (Exception e) when (e is ArgumentException or FormatException)
{
    Console.Error.WriteLine($"{e.Message}\n{Usage}");
    return 2;
}

using var files = new FileServer(args[0]) { Faults = fileFaults };
GameData data;
try
{
    data = new GameData(files.ReadPacked);
}
catch (Exception e) when (e is InvalidDataException or FileNotFoundException)
{
    Console.Error.WriteLine(e.Message);
    return 2;
}
string station = options.GetValueOrDefault("station", "1");
if (!data.Stations.ContainsKey(station))
{
    Console.Error.WriteLine($"There is no station {station}. These are: {string.Join(' ', data.Stations.Keys)}");
    return 2;
}
using var world = new WorldServer(data);
// Set before the gate opens, so even the first player begins at the chosen station.
await world.InWorld(inside => inside.Players.FirstStation = station);
using var gate = new GateServer(data.Calls, world) { Faults = gateFaults };
Console.WriteLine($"files {files.Port}");
Console.WriteLine($"gate {gate.Port}");
Console.WriteLine($"photos {files.Photos.Keys.Key} {files.Photos.Keys.DownloadSalt}");

if (!options.TryGetValue("shared", out string? log))
{
    await Task.Delay(Timeout.Infinite);
    return 0;
}

// Ctrl+C and a closed terminal are meant for the first player's game; a second one may still be playing.
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, signal => signal.Cancel = true);
using var hangUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal => signal.Cancel = true);
// The terminal may be gone by now, so errors go to the file; AutoFlush puts each line there
// without waiting for a full buffer.
Console.SetError(new StreamWriter(log) { AutoFlush = true });
using var shared = new SharedWorld();
Console.WriteLine($"shared {shared.Port}");
// Completes when the last launcher has left, or after 30 seconds if none is there by then.
// Returning disposes the servers in reverse order, the gate before its world.
await shared.Ended;
return 0;
