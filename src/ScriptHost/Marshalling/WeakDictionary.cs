using System.Diagnostics.CodeAnalysis;

namespace Sarvil;

/// <summary>A map that keeps none of its values alive. The entry of a collected value stays until it is removed or used again.</summary>
public sealed class WeakDictionary<TKey, TValue> where TKey : notnull where TValue : class
{
    private readonly Dictionary<TKey, WeakReference<TValue>> _entries = [];

    /// <summary>Null when the value was collected; a missing key is an error.</summary>
    public TValue? this[TKey key]
    {
        get => _entries[key].TryGetTarget(out TValue? value) ? value : null;
        set => Add(key, value!);
    }

    public Dictionary<TKey, WeakReference<TValue>>.KeyCollection Keys => _entries.Keys;

    public IEnumerable<TValue?> Values => _entries.Values.Select(entry => entry.TryGetTarget(out TValue? value) ? value : null);

    public int AliveCount => _entries.Values.Count(entry => entry.TryGetTarget(out _));

    public void Add(TKey key, TValue value)
    {
        if (!_entries.TryGetValue(key, out WeakReference<TValue>? entry)) _entries.Add(key, new WeakReference<TValue>(value));
        else if (entry.TryGetTarget(out _)) throw new ArgumentException("key exists");
        else entry.SetTarget(value);
    }

    public bool TryGetValue(TKey key, [NotNullWhen(true)] out TValue? value)
    {
        value = null;
        return _entries.TryGetValue(key, out WeakReference<TValue>? entry) && entry.TryGetTarget(out value);
    }

    public bool ContainsKey(TKey key) => _entries.ContainsKey(key);

    public bool Remove(TKey key) => _entries.Remove(key);
}
