using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Where one can walk in a scene, seen from above. A point's Y is the world's z. Open areas of 0 mean all.</summary>
public sealed class Ground(WalkGrid grid, AreaMasks masks, IEnumerable<AreaRow> areas, bool hasWalls)
{
    private const float Stride = 0.25f;

    private static readonly Vector2[] s_around =
        [new(1, 0), new(-1, 0), new(0, 1), new(0, -1), new(1, 1), new(1, -1), new(-1, 1), new(-1, -1)];

    private readonly (int Id, Vector2[] Corners)[] _areas = [.. areas.Select(area => (area.nId, Cells.Points(area.sPoints)))];

    /// <summary>Whether the scene has areas that the story closes.</summary>
    public bool HasWalls { get; } = hasWalls;

    public bool IsFree(Vector2 point, uint openAreas = 0) =>
        CellOf(point) is >= 0 and int cell && grid.Walk[cell] != WalkGrid.Blocked && (openAreas == 0 || (MaskAt(point) & openAreas) != 0);

    /// <summary>A client walks right along the edges of the cells, and rounds what it reports.</summary>
    public bool IsNearlyFree(Vector2 point, uint openAreas) => FreeSpotAt(point, openAreas) is not null;

    /// <summary>The point if it is free, or else free ground right beside it.</summary>
    public Vector2? FreeSpotAt(Vector2 point, uint openAreas = 0) => IsFree(point, openAreas)
        ? point
        : s_around.Select(Vector2? (side) => point + (side * 0.6f)).FirstOrDefault(spot => IsFree(spot!.Value, openAreas));

    public uint MaskAt(Vector2 point) => masks.Masks.ElementAtOrDefault(CellOf(point));

    /// <summary>The last of the scene's named areas that holds the point, or else the first.</summary>
    public (int Index, int Id) AreaAt(Vector2 point)
    {
        int index = Math.Max(Array.FindLastIndex(_areas, area => Holds(area.Corners, point)), 0);
        return (index, _areas[index].Id);
    }

    /// <summary>How far a straight walk gets.</summary>
    public Vector2 Clip(Vector2 from, Vector2 to, uint openAreas = 0) => LastOn(from, to, point => IsFree(point, openAreas));

    /// <summary>How far a client's straight walk is believed.</summary>
    public Vector2 LastNearlyFree(Vector2 from, Vector2 to, uint openAreas) => LastOn(from, to, point => IsNearlyFree(point, openAreas));

    /// <summary>The corners of a way, its end last. Empty when there is none.</summary>
    public List<Vector2> Way(Vector2 from, Vector2 to)
    {
        if (Clip(from, to) == to)
            return [to];

        List<Vector2> cells = CellsBetween(from, to), corners = [];
        for (int i = 0; i < cells.Count; i++)
        {
            if (i == cells.Count - 1 || Clip(from, cells[i + 1]) != cells[i + 1])
                corners.Add(from = cells[i]);
        }
        return corners;
    }

    private static Vector2 LastOn(Vector2 from, Vector2 to, Func<Vector2, bool> isGround)
    {
        int strides = (int)MathF.Ceiling(Vector2.Distance(from, to) / Stride);
        for (int i = 1; i <= strides; i++)
        {
            if (!isGround(Vector2.Lerp(from, to, (float)i / strides)))
                return Vector2.Lerp(from, to, (float)(i - 1) / strides);
        }
        return to;
    }

    // Floods the ground from the end, so that each cell knows its next one.
    private List<Vector2> CellsBetween(Vector2 from, Vector2 to)
    {
        int start = CellOf(from);
        if (start < 0 || !IsFree(to))
            return [];
        var next = new Dictionary<int, Vector2> { [CellOf(to)] = to };
        var open = new Queue<Vector2>([to]);
        while (!next.ContainsKey(start) && open.TryDequeue(out Vector2 point))
        {
            foreach (Vector2 side in s_around.AsSpan(0, 4))
            {
                Vector2 beside = new Vector2(MathF.Floor(point.X) + 0.5f, MathF.Floor(point.Y) + 0.5f) + side;
                if ((IsFree(beside) || CellOf(beside) == start) && next.TryAdd(CellOf(beside), point))
                    open.Enqueue(beside);
            }
        }

        List<Vector2> cells = [];
        for (Vector2 at = from; at != to && next.TryGetValue(CellOf(at), out at);)
            cells.Add(at);
        return cells;
    }

    private int CellOf(Vector2 point) =>
        point.X >= 0 && point.Y >= 0 && point.X < grid.Width && point.Y < grid.Height ? (int)point.X + ((int)point.Y * grid.Width) : -1;

    private static bool Holds(Vector2[] corners, Vector2 point)
    {
        bool inside = false;
        for (int i = 0, before = corners.Length - 1; i < corners.Length; before = i++)
        {
            Vector2 a = corners[i], b = corners[before];
            if ((a.Y > point.Y) != (b.Y > point.Y) && point.X < a.X + ((point.Y - a.Y) / (b.Y - a.Y) * (b.X - a.X)))
                inside = !inside;
        }
        return inside;
    }
}
