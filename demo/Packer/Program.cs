using System.Diagnostics;
using Corelay.Demo.Packer;

// Packer CONTENT OUTPUT [PLATFORM]
// Fills OUTPUT/data (what ships with the program) and OUTPUT/server (what the file server offers).
// Packer make FOLDER
// Makes what the "make.json" of a folder orders, beside it: for pictures that are built into the client.
if (args.Length < 2)
{
    Console.Error.WriteLine("Packer CONTENT OUTPUT [PLATFORM]\nPacker make FOLDER");
    return 2;
}
try
{
    if (args[0] == "make")
    {
        foreach (Order order in Order.ReadList(Path.Combine(args[1], Order.ListName)))
            File.WriteAllBytes(Path.Combine(args[1], order.File), order.Make());
        return 0;
    }

    var time = Stopwatch.StartNew();
    var packer = new ContentPacker(args[0], args[1], args.ElementAtOrDefault(2) ?? "Linux");
    packer.Pack();
    Console.WriteLine(
        $"Packed {packer.ChangedCount} of {packer.FileCount} files in {time.Elapsed.TotalSeconds:0.0} s, version {packer.Version}");
    return 0;
}
catch (Exception e) when (e is ContentException or IOException or UnauthorizedAccessException)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}
