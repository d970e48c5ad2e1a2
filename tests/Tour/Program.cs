using System.Diagnostics;
using Corelay.Tour;

// Tour FOLDER [--watch]
// Plays the demo from its first start to its end and keeps a picture of each station in FOLDER. Somebody who watches sees it at
// a player's pace. The last line tells how many stations passed.
const string OnlyFirstStart = "--first-start";

string folder = Path.GetFullPath(args.FirstOrDefault(a => !a.StartsWith('-')) ?? Path.Combine("run", "tour"));
bool isWatched = args.Contains("--watch");
var stations = new Stations();
if (args.Contains(OnlyFirstStart))
{
    // The same command again, in a process of its own: the second start is measured as a player meets it.
    using var visitor = new Tourist(Path.Combine(folder, "game"), args[^1], folder, isWatched);
    stations.Witness = visitor;
    FirstStart.Walk(visitor, stations, isWatched);
    return stations.Failed;
}

if (args.Contains(SecondStart.Option))
{
    using var visitor = new Tourist(Path.Combine(folder, "game"), args[^1], folder, isWatched);
    SecondStart.Measure(visitor, isWatched).Print();
    return 0;
}

string repository = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(repository, "Corelay.slnx")))
    repository = Path.GetDirectoryName(repository) ?? throw new InvalidOperationException("The tour runs inside its repository.");

Directory.CreateDirectory(folder);
foreach (string old in Directory.GetFiles(folder, "*.png"))
    File.Delete(old);
using var world = new DemoWorld(repository, folder);
stations.Visit("the first start fetches what is missing", () =>
{
    using var first = Process.Start(Environment.ProcessPath!, [folder, OnlyFirstStart, .. isWatched ? ["--watch"] : Array.Empty<string>(), world.Package]);
    first.WaitForExit();
    Stations.Expect(first.ExitCode == 0, "see above");
});
SecondStart start;
using (var player = new Tourist(world.Game, world.Package, folder, isWatched))
{
    stations.Witness = player;
    var road = new Road(player, world, isWatched);
    road.Walk(stations);
    start = road.Start;
}

stations.Witness = null;

// 0: the road ended before it; that station has failed already.
if (start.Seconds > 0)
    start.Judge(stations, folder, world.Package);

Console.WriteLine($"The pictures are in {Path.GetRelativePath(repository, folder)}");
Console.WriteLine($"{stations.Passed} passed, {stations.Failed} failed");
return stations.Failed == 0 ? 0 : 1;
