using System.Collections.Concurrent;
using Corelay.Formats;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>
/// Which version of which file a folder holds. The cache folder's catalogue grows with every download and is written
/// by a thread of its own; the package's is read only.
/// </summary>
/// <remarks>Files are recorded on the main thread; any thread may ask.</remarks>
public sealed class DiskInfo : IDisposable
{
    private readonly ConcurrentDictionary<string, (int Index, uint CRCValue)> _files = [];
    private readonly BlockingCollection<(long Position, byte[] Bytes, TaskCompletionSource? Written)> _writes = [];
    private FileStream? _file;
    private Thread? _writer;
    private int _recordCount;

    /// <summary>Reads a catalogue that stays as it is.</summary>
    public void Setup(ReadOnlySpan<byte> bytes)
    {
        foreach (DiskRecord record in DiskRecord.ReadAll(bytes))
            _files[record.Name] = (_recordCount++, record.CRCValue);
    }

    /// <summary>Opens or creates a catalogue file for writing. False when that is impossible, or another client has it open.</summary>
    public bool Setup(string path)
    {
        try
        {
            CheckCreateFilePathDirectory(path);
            // Unbuffered: a buffer would keep what a full disk refused, and fail again when the file is closed.
            return Setup(new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None, bufferSize: 0));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"DiskInfo: {path} : {e.Message}");
            _file?.Dispose();
            _file = null;
            return false;
        }
    }

    internal bool Setup(FileStream file)
    {
        _file = file;
        byte[] bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return Setup(new ByteBuffer(bytes, takeOver: true), readOnly: false);
    }

    /// <summary>Reads the buffer's unread bytes. Only a catalogue whose file is open can be made writable.</summary>
    public bool Setup(ByteBuffer buffer, bool readOnly)
    {
        Setup(buffer.ReadSpan(buffer.UnReadCount));
        if (readOnly || _file is null)
            return readOnly;

        // Cut off what follows a damaged record; it would be read again once a new record replaces that one.
        _file.SetLength(Position(_recordCount));
        _writer = new Thread(WriteQueued) { Name = "Cache catalogue", IsBackground = true };
        _writer.Start();
        return true;
    }

    /// <summary>Makes the folder that will hold the file.</summary>
    public static void CheckCreateFilePathDirectory(string path) => Directory.CreateDirectory(Path.GetDirectoryName(path)!);

    public bool HasFile(string name, uint crc) => _files.TryGetValue(name, out var file) && file.CRCValue == crc;

    /// <summary>0 for a name that isn't recorded.</summary>
    public uint GetCRC(string name) => _files.GetValueOrDefault(name).CRCValue;

    public bool Contains(string name) => _files.ContainsKey(name);

    /// <summary>Records a file's new version. False for a read-only catalogue and for names that don't fit.</summary>
    public bool AddFile(string name, uint crc)
    {
        if (_file is null || name.Length > DiskRecord.MaxNameLen)
            return false;
        var record = new DiskRecord(name, crc);
        if (_files.TryGetValue(name, out var known))
        {
            _files[name] = (known.Index, crc);
            _writes.Add((Position(known.Index) + DiskRecord.CRCOffset, BitConverter.GetBytes(crc), null));
        }
        else
        {
            _files[name] = (_recordCount, crc);
            _writes.Add((Position(_recordCount), record.ToBytes(), null));
            _recordCount++;
        }
        return true;
    }

    /// <summary>
    /// Clears a file's stamp, from any thread. Wait for it before the file is replaced: after a crash in between, the new
    /// content would pass for the recorded version. Throws once the catalogue is closed, so that a late copy replaces nothing.
    /// </summary>
    public Task WithdrawAsync(string name)
    {
        if (_writer is null || !_files.TryGetValue(name, out var known))
            return Task.CompletedTask;
        var written = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _files[name] = (known.Index, 0);
        _writes.Add((Position(known.Index) + DiskRecord.CRCOffset, new byte[sizeof(uint)], written));
        return written.Task;
    }

    /// <summary>Writes what is queued and closes the file.</summary>
    public void Destory()
    {
        if (_file is null)
            return;
        _writes.CompleteAdding();
        _writer!.Join();
        _file.Dispose();
        _file = null;
    }

    void IDisposable.Dispose() => Destory();

    private static long Position(int index) => (long)index * DiskRecord.FileInfoSize;

    private void WriteQueued()
    {
        // What a full disk refuses goes before the next record: behind a gap in the file, the next start would read nothing.
        var due = new Queue<(long Position, byte[] Bytes, TaskCompletionSource? Written)>();
        bool failed = false;
        foreach (var newest in _writes.GetConsumingEnumerable())
        {
            due.Enqueue(newest);
            try
            {
                for (; due.TryPeek(out var write); due.Dequeue())
                {
                    _file!.Position = write.Position;
                    _file.Write(write.Bytes);
                    write.Written?.TrySetResult();
                }
            }
            catch (IOException e)
            {
                newest.Written?.SetException(e);
                // A record that is lost only means that its file is fetched again.
                if (!failed)
                    Log.Error($"DiskInfo: {_file!.Name} : {e.Message}");
                failed = true;
            }
        }
    }
}
