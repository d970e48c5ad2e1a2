using System.Diagnostics;

namespace Engine;

/// <summary>Loads whose files are decoded. Their objects are made on the main thread, a few in each frame.</summary>
internal sealed class LoadQueue
{
    private readonly List<Load> loads = [];

    /// <summary>Main thread.</summary>
    public void Add(Archive archive, AssetEntry[] entries, Type type, AssetOperation operation) =>
        loads.Add(new Load(archive, entries, type, operation, Runtime.Current.Drawing.QueuedUploads));

    /// <summary>Goes on until the time is used up, but always with at least one object.</summary>
    public void Run(double milliseconds)
    {
        long end = Stopwatch.GetTimestamp() + (long)(milliseconds * Stopwatch.Frequency / 1000);
        for (int i = 0; i < loads.Count;)
        {
            if (loads[i].MakeUntil(end))
                loads.RemoveAt(i);
            else
                i++;
            if (Stopwatch.GetTimestamp() >= end)
                return;
        }
    }

    private sealed class Load(Archive archive, AssetEntry[] entries, Type type, AssetOperation operation, long uploads)
    {
        private readonly List<EngineObject> made = [];
        private int next;

        /// <summary>True when the operation is done.</summary>
        public bool MakeUntil(long end)
        {
            while (next < entries.Length)
            {
                if (archive.Finish(entries[next++], type) is { } one)
                    made.Add(one);
                if (Stopwatch.GetTimestamp() >= end)
                    return false;
            }

            // Pictures that are still on their way to the graphics card would cost the frame that draws them.
            if (Runtime.Current.Drawing.FinishedUploads < uploads)
                return false;
            operation.Finish([.. made]);
            return true;
        }
    }
}
