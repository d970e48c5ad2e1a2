namespace Engine;

/// <summary>The folder for settings and caches can't be written. The message is for the player.</summary>
public sealed class NoDataFolderException(string message, Exception cause) : Exception(message, cause);

/// <summary>The folders the program works in; a test or a start option sets others.</summary>
public sealed class Folders
{
    private readonly string? _ofThisRun;
    private readonly string? _cache;

    internal Folders(RuntimeOptions options)
    {
        if (options.DataFolder is null)
            _ofThisRun = Directory.CreateTempSubdirectory("engine-").FullName;
        Persistent = Path.GetFullPath(options.DataFolder ?? _ofThisRun!);
        Temporary = Path.Combine(Persistent, "temporary");
        Application = AppContext.BaseDirectory.TrimEnd(Path.DirectorySeparatorChar);
        ReadOnlyData = Path.GetFullPath(options.ReadOnlyDataFolder ?? Path.Combine(Application, "data"));
        _cache = options.CacheFolder is null ? null : Path.GetFullPath(options.CacheFolder);
        try
        {
            Directory.CreateDirectory(Temporary);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new NoDataFolderException($"The data folder {Persistent} can't be written: {e.Message}", e);
        }
    }

    /// <summary>Survives updates and restarts: caches, settings.</summary>
    public string Persistent { get; set; }

    /// <summary>Ships with the program: the package.</summary>
    public string ReadOnlyData { get; set; }

    public string Temporary { get; set; }

    public string Application { get; set; }

    /// <summary>The user's own pictures. Without such a folder, or in a run that keeps nothing, one beside the settings.</summary>
    public string Pictures => _ofThisRun is null && Environment.GetFolderPath(Environment.SpecialFolder.MyPictures) is { Length: > 0 } own
        ? own
        : Path.Combine(Persistent, "pictures");

    /// <summary>Downloads that can be fetched again.</summary>
    public string Cache => _cache ?? Path.Combine(Application, ".Cache");

    internal void RemoveThoseOfThisRun()
    {
        try
        {
            if (_ofThisRun is not null)
                Directory.Delete(_ofThisRun, recursive: true);
        }
        catch (IOException e)
        {
            Log.Print(Console.Error, $"{_ofThisRun} stays behind: {e.Message}");
        }
    }
}
