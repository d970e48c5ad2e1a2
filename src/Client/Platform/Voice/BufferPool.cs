namespace Corelay.Platform;

/// <summary>Arrays for the next voice message. Any thread may use it.</summary>
internal sealed class BufferPool<T>
{
    private readonly Lock _lock = new();
    private readonly List<T[]> _oldestFirst = [];

    /// <summary>The array may be longer than asked for, and holds what its last user left.</summary>
    public T[] Take(int length)
    {
        lock (_lock)
        {
            // When none fits, the oldest goes all the same, so that short arrays don't pile up.
            T[]? fitting = _oldestFirst.Find(array => array.Length >= length);
            if (_oldestFirst.Count > 0)
                _oldestFirst.Remove(fitting ?? _oldestFirst[0]);
            return fitting ?? new T[length];
        }
    }

    public void GiveBack(T[] array)
    {
        lock (_lock)
            _oldestFirst.Add(array);
    }
}
