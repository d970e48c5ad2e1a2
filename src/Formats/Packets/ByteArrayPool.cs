namespace Corelay.Formats;

/// <summary>
/// Recycles the arrays of received payloads. The network thread takes them and files returned ones back; any thread
/// may hand one back.
/// </summary>
public sealed class ByteArrayPool(TimeProvider? time = null)
{
    /// <summary>Arrays of this length or longer are neither kept nor rounded.</summary>
    public const int NoCacheSize = 512;

    private const int Rounding = 32;
    private const int MaxCachedBytes = 1 << 20;
    private static readonly TimeSpan s_trimInterval = TimeSpan.FromSeconds(10);

    private readonly TimeProvider _time = time ?? TimeProvider.System;

    // One for each rounded length.
    private readonly Stack<Idle>[] _idle = [.. Enumerable.Range(0, NoCacheSize / Rounding).Select(_ => new Stack<Idle>())];
    private readonly Lock _returnedLock = new();
    private List<Idle> _returned = [];
    private List<Idle> _filing = [];
    private int _lent;
    private long _lastTrim = long.MinValue;

    /// <summary>Told when more arrays come back than were taken; the pool goes on working.</summary>
    public Action<string>? Faults { get; set; }

    public int CachedBytes { get; private set; }

    /// <summary>The arrays that it keeps or expects back.</summary>
    public int SlotCount => _lent + _idle.Sum(arrays => arrays.Count);

    /// <summary>An array of at least that size. Network thread only.</summary>
    public byte[] Get(int size)
    {
        if (size >= NoCacheSize)
            return new byte[size];
        int fitting = (size + Rounding - 1) / Rounding;
        if (fitting < _idle.Length)
            _lent++;
        for (int i = fitting; i < _idle.Length; i++)
        {
            if (!_idle[i].TryPop(out Idle idle))
                continue;
            CachedBytes -= idle.Bytes.Length;
            return idle.Bytes;
        }

        return new byte[fitting * Rounding];
    }

    /// <summary>Hands an array back, from any thread.</summary>
    public void Put(byte[] bytes)
    {
        if (bytes.Length >= NoCacheSize)
            return;
        lock (_returnedLock)
            _returned.Add(new Idle(bytes));
    }

    /// <summary>Files what was handed back and trims the cache when that is due. Network thread only, once in a pass.</summary>
    public void SubmitFree()
    {
        lock (_returnedLock)
            (_returned, _filing) = (_filing, _returned);

        foreach (Idle idle in _filing)
            File(idle.Bytes);
        _filing.Clear();

        long now = _time.GetTimestamp();
        if (_lastTrim != long.MinValue && _time.GetElapsedTime(_lastTrim, now) < s_trimInterval)
            return;
        _lastTrim = now;
        FreeCacheMemorys();
    }

    /// <summary>Drops arrays, the longest first, until at most 1 MiB is kept.</summary>
    public void FreeCacheMemorys()
    {
        for (int i = _idle.Length - 1; i >= 0; i--)
        {
            while (CachedBytes > MaxCachedBytes && _idle[i].TryPop(out Idle dropped))
                CachedBytes -= dropped.Bytes.Length;
        }
    }

    /// <summary>Takes an array back at once. Network thread only.</summary>
    public void File(byte[] bytes)
    {
        if (bytes.Length >= NoCacheSize)
            return;
        if (_lent == 0)
        {
            Faults?.Invoke("ByteArrayPool Internal Error 211");
            return;
        }

        _lent--;
        CachedBytes += bytes.Length;
        _idle[bytes.Length / Rounding].Push(new Idle(bytes));
    }

    /// <summary>Storing an array in an array costs a type check each time; storing a struct doesn't.</summary>
    private readonly record struct Idle(byte[] Bytes);
}
