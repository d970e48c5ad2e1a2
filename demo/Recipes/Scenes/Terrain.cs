using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>
/// A "box", a "disc" or a "way" with a "width". "round" rounds a box's corners; "rough" lets the edge wander by that much.
/// </summary>
/// <param name="Distance">From the edge, negative inside.</param>
internal sealed record Outline(Func<Vector2, float> Distance, Region Bounds)
{
    public static Outline Read(JsonNode json)
    {
        Outline even = json["box"] is { } box ? Box(ScenePlan.Numbers(box, 4), (float?)json["round"] ?? 0)
            : json["disc"] is { } disc ? Disc(ScenePlan.Numbers(disc, 3))
            : json["way"] is not null ? Way([.. ScenePlan.List(json, "way").Select(ScenePlan.Point)], ((float?)json["width"] ?? 5) / 2)
            : throw new FormatException($"{json.GetPath()} needs a \"box\", a \"disc\" or a \"way\"");
        return (float?)json["rough"] is not { } rough ? even : new Outline(
            at => even.Distance(at) + (rough * ((Noise.Value(at * 0.3f) * 1.4f) + (Noise.Value(at * 0.9f, 1) * 0.6f) - 1)),
                even.Bounds.Grown(rough));
    }

    private static Outline Box(float[] edges, float round)
    {
        var box = new Region(new Vector2(edges[0], edges[1]), new Vector2(edges[2], edges[3]));
        return new Outline(at =>
        {
            Vector2 outside = Vector2.Abs(at - box.Middle) - (box.Size / 2) + new Vector2(round);
            return Vector2.Max(outside, Vector2.Zero).Length() + Math.Min(Math.Max(outside.X, outside.Y), 0) - round;
        }, box);
    }

    private static Outline Disc(float[] disc) => Way([new Vector2(disc[0], disc[1])], disc[2]);

    private static Outline Way(Vector2[] points, float radius) => new(at =>
    {
        float nearest = Vector2.Distance(at, points[0]);
        for (int i = 1; i < points.Length; i++)
        {
            Vector2 leg = points[i] - points[i - 1], from = at - points[i - 1];
            nearest = Math.Min(nearest, (from - (leg * Math.Clamp(Vector2.Dot(from, leg) / leg.LengthSquared(), 0, 1))).Length());
        }
        return nearest - radius;
    }, new Region(points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max)).Grown(radius));
}

internal enum GroundKind
{
    Grass,
    Moor,
    Earth,
    Mud,
    Paving,
    Circle,
    Shallows,
}

/// <summary>The rows of "objectMaterialDesc.csv": what steps sound like.</summary>
internal enum Footing
{
    Earth = 1,
    Stone = 2,
    Wood = 3,
    Water = 4,
}

/// <param name="HasWall">It ends without a bank, where a quay's wall stands.</param>
internal sealed record GroundPatch(GroundKind Kind, Outline Outline, bool HasWall)
{
    public static GroundPatch Read(JsonNode json) => Enum.TryParse((string?)json["kind"], ignoreCase: true, out GroundKind kind)
        ? new GroundPatch(kind, Outline.Read(json), (bool?)json["wall"] ?? false)
        : throw new FormatException(
        $"{json.GetPath()}: there is no ground \"{json["kind"]}\", only {string.Join(", ", Enum.GetNames<GroundKind>())}");
}

/// <summary>Flat land in water. Later patches lie on earlier ones; grass and moor are what makes the land, and have banks.</summary>
internal sealed class Terrain(GroundPatch[] patches)
{
    public const float LandHeight = 0.6f, BedHeight = -0.4f;

    private const float BankWidth = 1.8f;

    public IReadOnlyList<GroundPatch> Patches => patches;

    public float HeightAt(Vector2 at)
    {
        float bank = 1;
        foreach (GroundPatch patch in patches)
        {
            if (patch.Kind is not (GroundKind.Grass or GroundKind.Moor) || !patch.Outline.Bounds.Grown(BankWidth).Contains(at))
                continue;
            float distance = patch.Outline.Distance(at);
            bank = Math.Min(bank, distance <= 0 ? 0 : patch.HasWall ? 1 : distance / BankWidth);
        }
        return float.Lerp(LandHeight, BedHeight, Noise.Smooth(bank));
    }

    public GroundPatch? PatchAt(Vector2 at) =>
        Array.FindLast(patches, patch => patch.Outline.Bounds.Contains(at) && patch.Outline.Distance(at) < 0);

    public Footing FootingAt(Vector2 at) => (HeightAt(at) < LandHeight ? null : PatchAt(at)?.Kind) switch
    {
        GroundKind.Paving or GroundKind.Circle => Footing.Stone,
        GroundKind.Shallows => Footing.Water,
        _ => Footing.Earth,
    };

    /// <summary>Cells of one unit on the banks, and large ones where the land is flat. What lies under water is left out.</summary>
    public Geometry Mesh(Region region, Func<Vector2, Vector2> uv)
    {
        const int Block = 6;
        List<Vertex> vertices = [];
        List<int> indices = [];
        foreach ((int column, int row) in region.Cells(new Vector2(Block)))
            Cover(new Vector2(column, row) * Block, Block);
        return new Geometry(vertices, indices);

        void Cover(Vector2 origin, int size)
        {
            if (size == 1)
            {
                if (Quad(origin, 1) is var quad && quad.Any(point => point.Y > -0.05f))
                    Add(quad);
            }
            else if (Parts(origin, size, 1).All(cell => Quad(cell, 1).All(point => point.Y == LandHeight)))
            {
                // A hair larger, or the water would sparkle through beside the small cells.
                Add([.. Quad(origin - new Vector2(0.005f), size + 0.01f).Select(point => point with { Y = LandHeight })]);
            }
            else
            {
                foreach (Vector2 part in Parts(origin, size, size / 2))
                    Cover(part, size / 2);
            }
        }

        static IEnumerable<Vector2> Parts(Vector2 origin, int size, int part) =>
            from y in Enumerable.Range(0, size / part)
            from x in Enumerable.Range(0, size / part)
            select origin + (new Vector2(x, y) * part);

        void Add(Vector3[] quad)
        {
            indices.AddRange(((int[])[0, 1, 2, 0, 2, 3]).Select(index => vertices.Count + index));
            vertices.AddRange(quad.Select(point => new Vertex(point, Vector3.UnitY, uv(point.Ground()), Vector4.One)));
        }
    }

    /// <summary>
    /// The cells of a grid over the sea, but for those in the tiles that lie well inland: water there would be drawn over the whole
    /// screen, only to be hidden. Neighbours share whole edges, so no seam shows.
    /// </summary>
    public IEnumerable<Region> WithoutLand(Region sea, Region tiles)
    {
        const int Block = 3, Margin = 1;
        float[] columns = Lines(sea.Min.X, tiles.Max.X, sea.Max.X), rows = Lines(sea.Min.Y, tiles.Max.Y, sea.Max.Y);
        return from x in Enumerable.Range(1, columns.Length - 1)
               from y in Enumerable.Range(1, rows.Length - 1)
               let cell = new Region(new Vector2(columns[x - 1], rows[y - 1]), new Vector2(columns[x], rows[y]))
               where !tiles.Contains((cell.Min + cell.Max) / 2)
                   || cell.Grown(Margin).Cells(Vector2.One).Any(at => HeightAt(new Vector2(at.Item1, at.Item2)) < 0.1f)
               select cell;

        static float[] Lines(float first, float tilesEnd, float last) =>
            [first, .. Enumerable.Range(0, ((int)tilesEnd / Block) + 1).Select(i => (float)(i * Block)), last];
    }

    /// <summary>Heights are taken just inside the square, so that one at a wall belongs to one side of it.</summary>
    private Vector3[] Quad(Vector2 origin, float size) =>
    [
        .. from step in (Vector2[])[new(0, 0), new(0, 1), new(1, 1), new(1, 0)]
           let at = origin + (step * size)
           select at.AtHeight(HeightAt(at + ((new Vector2(0.5f) - step) * 0.0002f))),
    ];
}
