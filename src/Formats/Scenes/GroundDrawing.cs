using System.Globalization;
using System.Numerics;

namespace Corelay.Formats;

/// <summary>
/// A scene's ground as a text that people can draw. First come the kinds of ground, one a line: a sign, the height in metres,
/// "free" or "blocked", and the areas it belongs to. After an empty line follows the map, a sign for each square metre, north at
/// the top. Lines that begin with two slashes are notes. Neighbours of different heights are joined by a slope; where that would be
/// too steep, the upper cell becomes a blocked cliff edge.
/// <code>
/// . 0.5 free 1
/// ~ -0.4 blocked
///
/// ..~~
/// ....
/// </code>
/// </summary>
public sealed class GroundDrawing
{
    private const int NoRectangle = -1;

    // A step is spread over two cells, so this one makes a slope of 45 degrees.
    private const float MaxStep = 2;

    private readonly Kind[] _cells;

    private GroundDrawing(int width, int height, Kind[] cells)
    {
        (Width, Height, _cells) = (width, height, cells);
        foreach (int i in Enumerable.Range(0, cells.Length).Where(i => IsCliffEdge(i % width, i / width)).ToArray())
            cells[i] = cells[i] with { IsFree = false };
    }

    public int Width { get; }

    public int Height { get; }

    /// <summary>A ground that a program works out: what each cell is, by its x and z.</summary>
    public static GroundDrawing Of(int width, int height, Func<int, int, (float Height, bool IsFree, uint Areas)> cellAt) =>
        new(width, height, [.. Enumerable.Range(0, width * height)
            .Select(i => cellAt(i % width, i / width))
            .Select(cell => new Kind(' ', cell.Height, cell.IsFree, cell.Areas))]);

    public static GroundDrawing Parse(string text)
    {
        string[] lines = [.. text.ReplaceLineEndings("\n").Split('\n').Where(line => !line.StartsWith("//", StringComparison.Ordinal))];
        int gap = Array.FindIndex(lines, line => line.Length == 0);
        if (gap < 0)
            throw new FormatException("an empty line has to stand between the kinds of ground and the map");
        var kinds = lines[..gap].Select(Kind.Parse).ToDictionary(kind => kind.Sign);
        string[] map = [.. lines[gap..].Where(line => line.Length > 0).Reverse()];

        int width = map.Length == 0 ? 0 : map[0].Length;
        if (width == 0 || Array.Exists(map, line => line.Length != width))
            throw new FormatException("the lines of the map differ in length, or there are none");
        Kind[] cells = [.. map.SelectMany(line => line).Select(sign =>
            kinds.GetValueOrDefault(sign) ?? throw new FormatException($"the map has the sign {sign}, which is no kind of ground"))];
        return new GroundDrawing(width, map.Length, cells);
    }

    public WalkGrid ToWalkGrid()
    {
        // Flat ground of one height needs two triangles, however large it is; only slopes take two for each cell.
        var heights = new Dictionary<float, int>();
        int slopes = _cells.Length;
        CellRectangle[] rectangles = Cover(KindOf, out int[] owners);
        if (2 * rectangles.Length > ushort.MaxValue + 1)
            throw new FormatException($"the ground needs {2 * rectangles.Length} triangles; {ushort.MaxValue + 1} are the most");

        return new WalkGrid
        {
            Width = Width,
            Height = Height,
            Walk = [.. _cells.Select(cell => cell.IsFree ? (byte)0 : WalkGrid.Blocked)],
            Heights = [.. _cells.Select(cell => cell.Height)],
            Triangles = [.. rectangles.SelectMany(TrianglesOf)],
            Rects = [.. owners.Select(owner => new NavRect(2 * owner, (2 * owner) + 2))],
            TriangleNumbers = [.. Enumerable.Range(0, 2 * rectangles.Length).Select(number => (ushort)number)],
        };

        int KindOf(int x, int y)
        {
            if (FlatHeight(x, y) is not { } flat)
                return slopes++;
            heights.TryAdd(flat, heights.Count);
            return heights[flat];
        }
    }

    public AreaMasks ToAreaMasks() => new(Width, Height, [.. _cells.Select(cell => cell.Areas)]);

    public WalkMesh ToWalkMesh()
    {
        // Only cells in one plane share a polygon, or its corners wouldn't tell the heights inside it.
        var planes = new Dictionary<Vector3, int>();
        int bentCells = _cells.Length;
        CellRectangle[] rectangles = Cover(KindOf, out int[] owners);
        var vertices = new Dictionary<(int X, int Z), int>();
        var edges = new List<WalkMeshEdge>();
        var firstEdges = new List<int>();
        foreach (CellRectangle area in rectangles)
        {
            firstEdges.Add(edges.Count);

            // Anticlockwise as the mesh sees it, with x mirrored. Each side is cut where another neighbour begins.
            AddSide(area.Width, step => (area.Right - step, area.Bottom), step => Owner(area.Right - 1 - step, area.Bottom - 1));
            AddSide(area.Height, step => (area.Left, area.Bottom + step), step => Owner(area.Left - 1, area.Bottom + step));
            AddSide(area.Width, step => (area.Left + step, area.Top), step => Owner(area.Left + step, area.Top));
            AddSide(area.Height, step => (area.Right, area.Top - step), step => Owner(area.Right, area.Top - 1 - step));
        }
        firstEdges.Add(edges.Count);
        return new WalkMesh
        {
            Vertices = [.. vertices.OrderBy(vertex => vertex.Value).Select(vertex => vertex.Key)
                .Select(corner => new Vector3(-corner.X, CornerHeight(corner.X, corner.Z), corner.Z))],
            FirstEdges = [.. firstEdges],
            Edges = [.. edges],
        };

        int KindOf(int x, int y)
        {
            if (!At(x, y).IsFree)
                return NoRectangle;
            if (PlaneOf(x, y) is not { } plane)
                return bentCells++;
            planes.TryAdd(plane, planes.Count);
            return planes[plane];
        }

        int Owner(int x, int y) => Contains(x, y) ? owners[x + (y * Width)] : NoRectangle;

        void AddSide(int length, Func<int, (int X, int Z)> point, Func<int, int> neighbour)
        {
            for (int step = 0; step < length; step++)
            {
                if (step > 0 && neighbour(step) == neighbour(step - 1))
                    continue;
                if (!vertices.TryGetValue(point(step), out int vertex))
                    vertices.Add(point(step), vertex = vertices.Count);
                edges.Add(new WalkMeshEdge(vertex, neighbour(step)));
            }
        }
    }

    /// <summary>Covers the cells with rectangles of one kind each. Cells of kind −1 stay uncovered.</summary>
    private CellRectangle[] Cover(Func<int, int, int> kindOf, out int[] owners)
    {
        var kinds = new int[_cells.Length];
        for (int i = 0; i < kinds.Length; i++)
            kinds[i] = kindOf(i % Width, i / Width);

        var rectangles = new List<CellRectangle>();
        int[] owner = new int[_cells.Length];
        Array.Fill(owner, NoRectangle);
        for (int i = 0; i < kinds.Length; i++)
        {
            if (kinds[i] == NoRectangle || owner[i] != NoRectangle)
                continue;
            int left = i % Width, bottom = i / Width, width = 1, height = 1;

            // As square as possible: the path search misjudges distances in long strips.
            for (bool grows = true; grows;)
            {
                grows = false;
                if (left + width < Width && Enumerable.Range(bottom, height).All(y => IsOpen(left + width, y)))
                    (width, grows) = (width + 1, true);
                if (bottom + height < Height && Enumerable.Range(left, width).All(x => IsOpen(x, bottom + height)))
                    (height, grows) = (height + 1, true);
            }
            for (int y = bottom; y < bottom + height; y++)
                owner.AsSpan((y * Width) + left, width).Fill(rectangles.Count);
            rectangles.Add(new CellRectangle(left, bottom, width, height));

            bool IsOpen(int x, int y) => kinds[x + (y * Width)] == kinds[i] && owner[x + (y * Width)] == NoRectangle;
        }
        owners = owner;
        return [.. rectangles];
    }

    private IEnumerable<NavTriangle> TrianglesOf(CellRectangle area)
    {
        Vector3 a = Corner(area.Left, area.Bottom), b = Corner(area.Right, area.Bottom);
        Vector3 c = Corner(area.Right, area.Top), d = Corner(area.Left, area.Top);
        return [new(a, b, c), new(a, c, d)];

        Vector3 Corner(int x, int z) => new(x, CornerHeight(x, z), z);
    }

    private float? FlatHeight(int x, int y)
    {
        float height = CornerHeight(x, y);
        return CornerHeight(x + 1, y) == height && CornerHeight(x, y + 1) == height && CornerHeight(x + 1, y + 1) == height ? height : null;
    }

    /// <summary>The cell's slopes along x and z and its plane's height at the origin; null when its corners lie in no plane.</summary>
    private Vector3? PlaneOf(int x, int y)
    {
        float height = CornerHeight(x, y), alongX = CornerHeight(x + 1, y) - height, alongZ = CornerHeight(x, y + 1) - height;
        return CornerHeight(x + 1, y + 1) == height + alongX + alongZ ? new(alongX, alongZ, height - (x * alongX) - (y * alongZ)) : null;
    }

    private bool IsCliffEdge(int x, int y)
    {
        for (int i = 0; i < 9; i++)
        {
            (int nearX, int nearY) = (x + (i % 3) - 1, y + (i / 3) - 1);
            if (Contains(nearX, nearY) && At(nearX, nearY) is { IsFree: true } near && At(x, y).Height - near.Height > MaxStep)
                return true;
        }
        return false;
    }

    /// <summary>The mean of the cells around a corner. Water and walls don't pull the ground beside them up or down.</summary>
    private float CornerHeight(int x, int z)
    {
        (int X, int Y)[] places = [(x - 1, z - 1), (x, z - 1), (x - 1, z), (x, z)];
        Kind[] around = [.. places.Where(place => Contains(place.X, place.Y)).Select(place => At(place.X, place.Y))];
        Kind[] free = [.. around.Where(cell => cell.IsFree)];
        return (free.Length > 0 ? free : around).Average(cell => cell.Height);
    }

    private bool Contains(int x, int y) => (uint)x < (uint)Width && (uint)y < (uint)Height;

    private Kind At(int x, int y) => _cells[x + (y * Width)];

    private readonly record struct CellRectangle(int Left, int Bottom, int Width, int Height)
    {
        public int Right => Left + Width;

        public int Top => Bottom + Height;
    }

    private sealed record Kind(char Sign, float Height, bool IsFree, uint Areas)
    {
        public static Kind Parse(string line)
        {
            string[] words = line[1..].Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words is not [string height, "free" or "blocked", ..]
                || !float.TryParse(height, CultureInfo.InvariantCulture, out float metres))
                throw new FormatException($"\"{line}\" isn't a sign, a height and free or blocked");
            uint areas = 0;
            foreach (string area in words[2..])
                areas |= 1u << (int.Parse(area, CultureInfo.InvariantCulture) - 1);
            return new Kind(line[0], metres, words[1] == "free", areas);
        }
    }
}
