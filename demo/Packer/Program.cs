using System.Diagnostics;
using Corelay.Demo.Packer;

// Packer CONTENT OUTPUT [PLATFORM]
// Fills OUTPUT/data (what ships with the program) and OUTPUT/server (what the file server offers).
if (args.Length < 2)
{
    Console.Error.WriteLine("Packer CONTENT OUTPUT [PLATFORM]");
    return 2;
}
try
{
    var time = Stopwatch.StartNew();
    var packer = new ContentPacker(args[0], args[1], args.ElementAtOrDefault(2) ?? "Linux");
    packer.Pack();
    Console.WriteLine($"Packed {packer.ChangedCount} of {packer.FileCount} files in {time.Elapsed.TotalSeconds:0.0} s, version {packer.Version}");
    return 0;
}
catch (ContentException e)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}
