namespace Corelay.Game.ResourceLoader;

/// <summary>Byte progress that all files of one load share. Download workers and the main thread add to it.</summary>
public sealed class DownloadNotify
{
    private long _bytesReceived;

    public long BytesReceived => Volatile.Read(ref _bytesReceived);

    /// <summary>Main thread only. Files that are read after their download count twice, once for each.</summary>
    public long TotalBytes { get; internal set; }

    public void AddDownloadBytes(int bytes) => Interlocked.Add(ref _bytesReceived, bytes);
}
