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
    private (int Cell, int Next)[] _entries = new (int, int)[1024];
    private int _used;
    private int _waiting;
    private int _lowest = int.MaxValue;
    private int _highest = -1;

    public void Clear()
    {
        _heads.AsSpan(0, _highest + 1).Fill(None);
        (_used, _waiting, _lowest, _highest) = (0, 0, int.MaxValue, -1);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Add(int cell, uint cost)
    {
        int list = (int)(cost / CostStep);
        if (list >= _heads.Length)
            MakeRoom(list);
        if (_used == _entries.Length)
            Array.Resize(ref _entries, 2 * _used);

        _entries[_used] = (cell, _heads[list]);
        _heads[list] = _used++;
        _waiting++;
        _lowest = Math.Min(_lowest, list);
        _highest = Math.Max(_highest, list);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool TryTake(out int cell)
    {
        cell = None;
        if (_waiting == 0)
            return false;
        while (_heads[_lowest] == None)
            _lowest++;
        (cell, _heads[_lowest]) = _entries[_heads[_lowest]];
        if (--_waiting == 0)
            _lowest = int.MaxValue;
        return true;
    }

    private void MakeRoom(int list)
    {
        int before = _heads.Length;
        Array.Resize(ref _heads, Math.Max(2 * before, list + 4096));
        _heads.AsSpan(before).Fill(None);
    }
}
