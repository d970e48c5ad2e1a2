using System.Runtime.CompilerServices;
using Corelay.Formats;

namespace Corelay.Scene;

/// <summary>Which cells of a grid can be walked on at the moment.</summary>
/// <param name="walk">The ground.</param>
/// <param name="areas">The areas of each cell, or nothing while no area is closed.</param>
/// <param name="openAreas">The areas that are open.</param>
internal readonly ref struct FreeCells(ReadOnlySpan<byte> walk, ReadOnlySpan<uint> areas, uint openAreas)
{
    private readonly ReadOnlySpan<byte> _walk = walk;
    private readonly ReadOnlySpan<uint> _areas = areas;
    private readonly uint _openAreas = openAreas;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Contains(int cell) => _walk[cell] != WalkGrid.Blocked && !IsClosed(cell);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool IsClosed(int cell) => !_areas.IsEmpty && (_areas[cell] & _openAreas) == 0;
}
