using System.Diagnostics;
using System.Globalization;
using Corelay.Demo.Server;

// Server FOLDER [PROCESS] [busy=TRIES] [silent] [cutoff] [damaged] [path=PART] [gate=MOODS]
// Serves what the packer wrote to FOLDER, on free ports of this machine, and prints a line for each service.
// Runs until it is stopped, or until the process with that number ends. The next five give the file server a bad day,
// for all addresses or for those that contain PART. The gate's moods are listed in GateMoods: gate=silent,bytes=1
if (args.Length == 0)
{
    Console.Error.WriteLine("Server FOLDER [PROCESS] [busy=TRIES] [silent] [cutoff] [damaged] [path=PART] [gate=MOODS]");
    return 2;
}
Dictionary<string, string> options = args.Skip(1).Where(a => !int.TryParse(a, out _)).Select(a => a.Split('=', 2)).ToDictionary(a => a[0], a => a.ElementAtOrDefault(1) ?? "");

using var files = new FileServer(args[0]);
files.Moods = new FileMoods
{
    Path = options.GetValueOrDefault("path", ""),
    BusyTries = int.Parse(options.GetValueOrDefault("busy", "0"), CultureInfo.InvariantCulture),
    Silent = options.ContainsKey("silent"),
    CutOff = options.ContainsKey("cutoff"),
    Damaged = options.ContainsKey("damaged"),
};
Console.WriteLine($"files {files.Port}");

var data = new GameData(files.ReadPacked);
using var world = new WorldServer(data);
using var gate = new GateServer(data.Calls, world) { Moods = GateMoods.Parse(options.GetValueOrDefault("gate", "")) };
Console.WriteLine($"gate {gate.Port}");

if (int.TryParse(args.ElementAtOrDefault(1), out int process))
    await Process.GetProcessById(process).WaitForExitAsync();
else
    await Task.Delay(Timeout.Infinite);
return 0;
