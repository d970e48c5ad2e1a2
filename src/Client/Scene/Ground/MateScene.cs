using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// The ground of the scene that the player is in: where one can walk and how high it is. Cell (x, y) is the square metre from
/// world x, z = (x, y) on. Main thread only.
/// </summary>
public sealed partial class MateScene
{
    // Neighbours of a cell, in the order in which heights and paths look at them.
    private static readonly (int X, int Y)[] s_neighbours = [(-1, -1), (0, -1), (1, -1), (-1, 0), (1, 0), (-1, 1), (0, 1), (1, 1)];

    private WalkGrid? _grid;
    private GridPathFinder? _paths;

    public uint mateWidth { get; private set; }

    public uint mateHeight { get; private set; }

    /// <summary>Takes the grid of a scene file. When that fails, the ground stays as it was.</summary>
    public bool LoadMateInfo(string fileName)
    {
        try
        {
            byte[] file = DataManager.GetConfigByte(fileName) ?? throw new FormatException("the file is missing");
            _grid = WalkGrid.Read(file);
            (mateWidth, mateHeight) = ((uint)_grid.Width, (uint)_grid.Height);
            _paths = new GridPathFinder(_grid.Width, _grid.Height);
            return true;
        }
        catch (FormatException error)
        {
            Log.Error($"{fileName}: {error.Message}");
            return false;
        }
    }

    /// <summary>
    /// Whether nobody can stand on the cell; outside the grid that is so. With <paramref name="checkAreaAlone"/> only the
    /// closed areas count, not the ground itself.
    /// </summary>
    public bool IsBlock(uint x, uint y, bool checkAreaAlone)
    {
        if (x >= mateWidth || y >= mateHeight)
            return true;
        int cell = (int)(x + (y * mateWidth));
        return checkAreaAlone ? Free.IsClosed(cell) : !Free.Contains(cell);
    }

    public bool IndexOK(int x, int y) => (uint)x < mateWidth && (uint)y < mateHeight;

    public bool IndexOK(float x, float y) => x >= 0 && y >= 0 && x < mateWidth && y < mateHeight;

    public bool checkPosition(Vector2 pos) => IndexOK(pos.X, pos.Y);

    /// <summary>
    /// Walks straight from one point towards another. Answers whether there is a way to go; it ends at
    /// <paramref name="lastPoint"/>, which is the corner of the last free cell when something stands in the way.
    /// </summary>
    public bool BresenhamLine(Vector3 start, Vector3 end, out Vector3 lastPoint, bool checkAreaAlone)
    {
        lastPoint = start;
        if (float.IsNaN(start.X + start.Z + end.X + end.Z))
            return false;
        var line = new GridLine(Planar(start), Planar(end));
        (int X, int Y) first = (line.X, line.Y), last = first;
        while (line.MoveNext())
        {
            if (IsBlock((uint)line.X, (uint)line.Y, checkAreaAlone))
            {
                lastPoint = new Vector3(last.X, 0, last.Y);
                return last != first;
            }
            last = (line.X, line.Y);
        }
        lastPoint = end;
        return true;
    }
}
