using Engine;

namespace Corelay.Resources;

/// <summary>
/// Parses the tables that scripts will ask for on a thread of its own, so that the frames go on meanwhile.
/// The main thread starts, stops and empties it.
/// </summary>
public static class CsvLoaderManager
{
    public static bool IsLoading => State.Thread is { IsAlive: true };

    /// <summary>Reads the tables into the cache of <see cref="DataManager"/>. A list still being read is given up.</summary>
    public static void LoadCsv(IReadOnlyList<string> names)
    {
        StopLoadCsv();
        State.Stop = false;
        string[] paths = [.. names];
        State.Thread = new Thread(() => Load(paths)) { IsBackground = true, Name = "Table preload" };
        State.Thread.Start();
    }

    public static void StopLoadCsv()
    {
        State.Stop = true;
        State.Thread?.Join();
        State.Thread = null;
    }

    /// <summary>Drops every table that was read ahead.</summary>
    public static void Unload()
    {
        StopLoadCsv();
        foreach (string name in State.Loaded)
            DataManager.RemoveCsvCache(name);
        State.Loaded.Clear();
    }

    private static void Load(string[] names)
    {
        foreach (string name in names)
        {
            if (State.Stop)
                return;
            try
            {
                if (State.Loaded.Add(name))
                    DataManager.GetCSVLoader(name, cache: true);
            }
            catch (Exception e)
            {
                // On this thread an exception would end the process.
                Log.Exception(e, $"Reading {name} ahead");
            }
        }
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState : IDisposable
    {
        public readonly HashSet<string> Loaded = [];
        public Thread? Thread;
        public volatile bool Stop;

        public void Dispose() => StopLoadCsv();
    }
}
