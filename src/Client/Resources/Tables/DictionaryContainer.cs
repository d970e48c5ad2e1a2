namespace Corelay.Resources;

/// <summary>Configuration rows by id.</summary>
public sealed class DictionaryContainer<T>
    where T : class
{
    private readonly Dictionary<uint, T> _rows = [];
    private int _maxIndex = -1;

    /// <summary>The largest id ever stored plus one: whoever walks from 0 to here meets every row, and gaps between them.</summary>
    public uint Count => (uint)(_maxIndex + 1);

    public T? Get(uint index) => _rows.GetValueOrDefault(index);

    public void Set(uint index, T row)
    {
        _rows[index] = row;
        _maxIndex = Math.Max(_maxIndex, (int)index);
    }

    public void Clear() => _rows.Clear();
}
