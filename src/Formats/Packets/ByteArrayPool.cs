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
    private const int GoodFit = 32;
    private const int MaxCachedBytes = 1 << 20;
    private static readonly TimeSpan s_trimInterval = TimeSpan.FromSeconds(10);

    private readonly TimeProvider _time = time ?? TimeProvider.System;

    // Every array that is out has an empty slot waiting for it.
    private readonly List<byte[]?> _slots = [];
    private readonly List<int> _emptySlots = [];
    private readonly Lock _returnedLock = new();
    private List<byte[]> _returned = [];
    private List<byte[]> _filing = [];
    private long _lastTrim = long.MinValue;

    /// <summary>Told when the pool's own books don't add up; it goes on working.</summary>
    public Action<string>? Faults { get; set; }

    public int CachedBytes => _slots.Sum(slot => slot?.Length ?? 0);

    public int SlotCount => _slots.Count;

    /// <summary>An array of at least that size. Network thread only.</summary>
    public byte[] Get(int size)
    {
        if (size >= NoCacheSize)
            return new byte[size];

        int best = -1;
        int unseen = _slots.Count - _emptySlots.Count;
        for (int i = _slots.Count - 1; unseen > 0; i--)
        {
            if (_slots[i] is not { } cached)
                continue;
            unseen--;
            if (cached.Length < size)
                continue;
            if (best < 0 || cached.Length < _slots[best]!.Length)
                best = i;
            if (cached.Length - size <= GoodFit)
                break;
        }

        if (best >= 0)
        {
            byte[] taken = _slots[best]!;
            Empty(best);
            return taken;
        }

        int rounded = (size + Rounding - 1) / Rounding * Rounding;
        if (rounded < NoCacheSize)
        {
            _slots.Add(null);
            _emptySlots.Add(_slots.Count - 1);
        }

        return new byte[rounded];
    }

    /// <summary>Hands an array back, from any thread.</summary>
    public void Put(byte[] bytes)
    {
        if (bytes.Length >= NoCacheSize)
            return;
        lock (_returnedLock)
            _returned.Add(bytes);
    }

    /// <summary>Files what was handed back and trims the cache when that is due. Network thread only, once in a pass.</summary>
    public void SubmitFree()
    {
        lock (_returnedLock)
            (_returned, _filing) = (_filing, _returned);

        for (int i = _filing.Count - 1; i >= 0; i--)
            File(_filing[i]);
        _filing.Clear();

        long now = _time.GetTimestamp();
        if (_lastTrim != long.MinValue && _time.GetElapsedTime(_lastTrim, now) < s_trimInterval)
            return;
        _lastTrim = now;
        FreeCacheMemorys();
    }

    /// <summary>Drops arrays from the lowest slots until at most 1 MiB is kept.</summary>
    public void FreeCacheMemorys()
    {
        int cached = 0;
        foreach (byte[]? slot in _slots)
            cached += slot?.Length ?? 0;

        for (int i = 0; i < _slots.Count && cached > MaxCachedBytes; i++)
        {
            if (_slots[i] is not { } slot)
                continue;
            cached -= slot.Length;
            Empty(i);
        }
    }

    private void File(byte[] bytes)
    {
        if (_emptySlots.Count == 0)
        {
            Faults?.Invoke("ByteArrayPool Internal Error 211");
            return;
        }

        int slot = _emptySlots[^1];
        _emptySlots.RemoveAt(_emptySlots.Count - 1);
        if (_slots[slot] is not null)
            Faults?.Invoke("ByteArrayPool Internal Error 201");
        _slots[slot] = bytes;
    }

    private void Empty(int slot)
    {
        _slots[slot] = null;
        _emptySlots.Add(slot);
    }
}
