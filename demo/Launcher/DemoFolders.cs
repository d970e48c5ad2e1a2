using Corelay.Demo.Packer;

namespace Corelay.Demo.Launcher;

/// <summary>Where the demo's sources lie and where its games work. Games that start side by side take turns through locked files.</summary>
/// <param name="Content">The sources.</param>
/// <param name="Run">Holds the packed demo, the note of the running world, and a folder for each game.</param>
public sealed record DemoFolders(string Content, string Run)
{
    /// <summary>What ships with the program.</summary>
    public string Package => Path.Combine(Run, "packed", "data");

    /// <summary>What the file server offers.</summary>
    public string Served => Path.Combine(Run, "packed", "server");

    /// <summary>In the repository in which this program was built.</summary>
    public static DemoFolders Find()
    {
        for (string? folder = AppContext.BaseDirectory; folder is not null; folder = Path.GetDirectoryName(folder))
        {
            if (File.Exists(Path.Combine(folder, "Corelay.slnx")))
                return new DemoFolders(Path.Combine(folder, "demo", "Content"), Path.Combine(folder, "run"));
        }
        throw new LaunchException("The demo's content wasn't found: run this program inside its repository.");
    }

    /// <summary>Waits until nobody else packs or starts a world.</summary>
    public FileStream TakeTurn()
    {
        Directory.CreateDirectory(Run);
        while (true)
        {
            if (TryLock(Path.Combine(Run, "packing")) is { } turn)
                return turn;
            Thread.Sleep(50);
        }
    }

    /// <summary>Packs what has changed, for the system that this program runs on.</summary>
    public void Pack()
    {
        string platform = OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "OSX" : "Linux";
        new ContentPacker(Content, Path.Combine(Run, "packed"), platform).Pack();
    }

    /// <summary>The first folder in which no game runs. It is the caller's until he disposes the result.</summary>
    public FileStream TakeGameFolder(out string game)
    {
        for (int number = 1; ; number++)
        {
            game = Directory.CreateDirectory(Path.Combine(Run, $"game{number}")).FullName;
            if (TryLock(Path.Combine(game, "lock")) is { } seat)
                return seat;
        }
    }

    private static FileStream? TryLock(string file)
    {
        try
        {
            return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException) when (File.Exists(file))
        {
            return null;
        }
    }
}
