using System.Diagnostics;
using Corelay.Demo.Server;

// Server FOLDER [PROCESS]
// Serves what the packer wrote to FOLDER, on free ports of the loopback address, and prints a line for each service.
// Runs until it is stopped, or until the process with that number ends.
if (args.Length == 0)
{
    Console.Error.WriteLine("Server FOLDER [PROCESS]");
    return 2;
}
using var files = new FileServer(args[0]);
Console.WriteLine($"files {files.Port}");

var calls = new CallList(files.ReadPacked("configs/calls.csv"));
using var gate = new GateServer(calls, new VillageRules(calls));
Console.WriteLine($"gate {gate.Port}");

if (args.Length > 1)
    await Process.GetProcessById(int.Parse(args[1], null)).WaitForExitAsync();
else
    await Task.Delay(Timeout.Infinite);
return 0;
