namespace Corelay.Resources;

/// <summary>
/// Parses the tables that scripts will ask for on a thread of its own, so that the frames go on meanwhile.
/// The main thread starts, stops and empties it.
/// </summary>
public static class CsvLoaderManager
{
    private static readonly HashSet<string> s_loaded = [];
    private static Thread? s_thread;
    private static volatile bool s_stop;

    public static bool IsLoading => s_thread is { IsAlive: true };

    /// <summary>Reads the tables into the cache of <see cref="DataManager"/>. A list still being read is given up.</summary>
    public static void LoadCsv(IReadOnlyList<string> names)
    {
        StopLoadCsv();
        s_stop = false;
        string[] paths = [.. names];
        s_thread = new Thread(() => Load(paths)) { IsBackground = true, Name = "Table preload" };
        s_thread.Start();
    }

    public static void StopLoadCsv()
    {
        s_stop = true;
        s_thread?.Join();
        s_thread = null;
    }

    /// <summary>Drops every table that was read ahead.</summary>
    public static void Unload()
    {
        StopLoadCsv();
        foreach (string name in s_loaded)
            DataManager.RemoveCsvCache(name);
        s_loaded.Clear();
    }

    private static void Load(string[] names)
    {
        foreach (string name in names)
        {
            if (s_stop)
                return;
            if (s_loaded.Add(name))
                DataManager.GetCSVLoader(name, cache: true);
        }
    }
}
