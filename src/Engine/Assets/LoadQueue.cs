using System.Diagnostics;

namespace Engine;

/// <summary>Loads whose files are decoded. Their objects are made on the main thread, a few in each frame.</summary>
internal sealed class LoadQueue
{
    private readonly List<Load> _loads = [];

    /// <summary>Main thread.</summary>
    public void Add(Archive archive, AssetEntry[] entries, Type type, AssetOperation operation) =>
        _loads.Add(new Load(archive, entries, type, operation, Runtime.Current.Drawing.QueuedUploads));

    /// <summary>Goes on until the time is used up, but always with at least one object.</summary>
    public void Run(double milliseconds)
    {
        long end = Stopwatch.GetTimestamp() + (long)(milliseconds * Stopwatch.Frequency / 1000);
        for (int i = 0; i < _loads.Count;)
        {
            if (_loads[i].MakeUntil(end))
                _loads.RemoveAt(i);
            else
                i++;
            if (Stopwatch.GetTimestamp() >= end)
                return;
        }
    }

    private sealed class Load(Archive archive, AssetEntry[] entries, Type type, AssetOperation operation, long uploads)
    {
        private readonly List<EngineObject> _made = [];
        private int _next;

        /// <summary>True when the operation is done.</summary>
        public bool MakeUntil(long end)
        {
            while (_next < entries.Length)
            {
                if (archive.Finish(entries[_next++], type) is { } one)
                    _made.Add(one);
                if (Stopwatch.GetTimestamp() >= end)
                    return false;
            }

            // Textures that are still on their way to the GPU would cost the frame that draws them.
            if (Runtime.Current.Drawing.FinishedUploads < uploads)
                return false;
            operation.Finish([.. _made]);
            return true;
        }
    }
}
