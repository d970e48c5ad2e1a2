using System.Diagnostics;
using Corelay.Tour;

// Tour FOLDER [--watch] [--size=1000x740] [--seed=2] [STATION ...]
// Plays the demo from its first start to its end and keeps a picture of each station in FOLDER; with names of
// story/stations.csv, only those. The seed sets the dice of client and world.
// Somebody who watches sees it at a player's pace. The last line tells how many stations passed.
const string OnlyFirstStart = "--first-start", SizeOption = "--size=", SeedOption = "--seed=";

string[] words = [.. args.Where(a => !a.StartsWith('-'))];
string folder = Path.GetFullPath(words.FirstOrDefault() ?? Path.Combine("run", "tour"));
bool isWatched = args.Contains("--watch");
var checks = new Checks();
if (args.Contains(OnlyFirstStart))
{
    // The same command again, in a process of its own: the second start is measured as a player meets it.
    using var visitor = new Tourist(Path.Combine(folder, "game"), args[^1], folder, isWatched);
    checks.Witness = visitor;
    FirstStart.Walk(visitor, checks);
    return checks.Failed;
}

if (args.Contains(SecondStart.Option))
{
    using var visitor = new Tourist(Path.Combine(folder, "game"), args[^1], folder, isWatched);
    SecondStart.Measure(visitor, isWatched).Print();
    return 0;
}

if (args.Contains(Meeting.Option))
{
    using var guest = new Tourist(folder, args[^1], folder, isWatched: false);
    checks.Witness = guest;
    checks.Visit("the guest meets the host", () => Meeting.Visit(guest));
    return checks.Failed;
}

string repository = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(repository, "Corelay.slnx")))
    repository = Path.GetDirectoryName(repository) ?? throw new InvalidOperationException("The tour runs inside its repository.");

string[] wanted = [.. words.Skip(1)];
if (wanted.FirstOrDefault(name => !Itinerary.Names.Contains(name, StringComparer.OrdinalIgnoreCase)) is { } unknown)
{
    Console.WriteLine($"There is no station {unknown}, only {string.Join(' ', Itinerary.Names)}");
    return 2;
}

bool isWhole = wanted.Length == 0;
Directory.CreateDirectory(folder);
foreach (string old in Directory.GetFiles(folder, "*.png"))
    File.Delete(old);
int seed = int.Parse(ValueOf(SeedOption) ?? "1", provider: null);
using var world = new DemoWorld(repository, folder, seed);
if (isWhole)
{
    checks.Visit("the first start fetches what is missing", () =>
    {
        string[] watch = isWatched ? ["--watch"] : [];
        world.Files.Faults = new() { BusyTries = int.MaxValue };
        using var first = Process.Start(
            new ProcessStartInfo(Environment.ProcessPath!,
                [folder, OnlyFirstStart, .. watch, world.Package])
            { RedirectStandardOutput = true })!;
        while (first.StandardOutput.ReadLine() is { } line)
        {
            Console.WriteLine(line);
            if (line.Contains(FirstStart.BoxStands, StringComparison.Ordinal))
                world.Files.Faults = new();
        }
        first.WaitForExit();
        Checks.Expect(first.ExitCode == 0, "see above");
    });
}

SecondStart start = default;
using (var player = new Tourist(world.Game, world.Package, folder, isWatched))
{
    player.FrameEnded += world.CatchUp;
    using var recording = new Recording(folder);
    checks.Witness = player;
    Engine.Runtime.Current.Random.Seed(seed);
    checks.Visit("the start leads to the login screen", () =>
    {
        start = SecondStart.Measure(player, isWatched);
        if (ValueOf(SizeOption)?.Split('x') is [var w, var h])
            player.Resize(int.Parse(w, provider: null), int.Parse(h, provider: null));
    });
    Itinerary.Walk(new Trip(player, world), checks, wanted);
}

checks.Witness = null;
if (isWhole && start.Seconds > 0)
    start.Judge(checks, folder, world.Package);

Console.WriteLine($"The pictures are in {Path.GetRelativePath(repository, folder)}");
Console.WriteLine($"{checks.Passed} passed, {checks.Failed} failed");
return checks.Failed == 0 ? 0 : 1;

string? ValueOf(string option) => args.FirstOrDefault(a => a.StartsWith(option, StringComparison.Ordinal))?[option.Length..];
