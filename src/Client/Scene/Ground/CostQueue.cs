using System.Runtime.CompilerServices;

namespace Corelay.Scene;

/// <summary>
/// Gives back the cheapest cell first; of equal ones the latest, which is the one nearest to the goal. A list for each cost,
/// because costs are small whole numbers: adding and taking need no search.
/// </summary>
internal sealed class CostQueue
{
    private const int None = -1;

    // All costs on the grid are even.
    private const int CostStep = 2;

    private int[] _heads = [];
    private Entry[] _entries = new Entry[1024];
    private int _used;
    private int _waiting;
    private int _lowest = int.MaxValue;

    /// <summary>The lists beyond it hold what an earlier search left.</summary>
    private int _highest = -1;

    public void Clear() => (_used, _waiting, _lowest, _highest) = (0, 0, int.MaxValue, -1);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Add(int x, int y, uint cost)
    {
        int list = (int)(cost / CostStep);
        if (list > _highest || _used == _entries.Length)
            MakeRoom(list);
        ref int head = ref _heads[list];
        _entries[_used] = new Entry(x, y, head);
        head = _used++;
        _waiting++;
        _lowest = Math.Min(_lowest, list);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool TryTake(out int x, out int y)
    {
        (x, y) = (None, None);
        if (_waiting == 0)
            return false;
        (int[] heads, int list) = (_heads, _lowest);
        while (heads[list] == None)
            list++;
        (x, y, heads[list]) = _entries[heads[list]];
        _lowest = --_waiting == 0 ? int.MaxValue : list;
        return true;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private void MakeRoom(int list)
    {
        const int ListsAhead = 256;
        if (_used == _entries.Length)
            Array.Resize(ref _entries, 2 * _used);
        if (list <= _highest)
            return;
        int firstNew = _highest + 1;
        _highest = list + ListsAhead;
        if (_highest >= _heads.Length)
            Array.Resize(ref _heads, 2 * _highest);
        _heads.AsSpan(firstNew..(_highest + 1)).Fill(None);
    }

    private readonly record struct Entry(int X, int Y, int Next);
}
