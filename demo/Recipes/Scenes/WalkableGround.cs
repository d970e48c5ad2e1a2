/*
 * Finds by flood fill which one-unit cells of a planned scene can be reached on foot from its
 * entries, and hands their heights to a GroundDrawing together with a bit mask of areas.
 * FreeHeight decides for one cell whether it can be stood on, from the sites near its middle and
 * then from the terrain. Colliders does not use the fill: it turns the stone and water of a
 * terrain into flat strips.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Recipes;

/// <summary>Where one can walk in a planned scene: on land and decks, between the props, as far as one gets from an entry.</summary>
internal static class WalkableGround
{
    public static GroundDrawing Of(ScenePlan plan)
    {
        Dictionary<(int X, int Z), float> reached = [];
        var open = new Stack<(int X, int Z)>();
        foreach (Vector2 entry in plan.Entries)
        {
            // Each entry is tested at once, so a blocked one fails loudly instead of leaving its
            // surroundings unreached.
            open.Push(((int)entry.X, (int)entry.Y));
            if (FreeHeight(plan, open.Peek()) is null)
                throw new FormatException($"nobody can stand at the entry {entry.X}, {entry.Y}");
        }
        while (open.TryPop(out (int X, int Z) cell))
        {
            // A cell may be pushed by several neighbours; this test lets it in once and ends the
            // fill at blocked cells.
            if (reached.ContainsKey(cell) || FreeHeight(plan, cell) is not { } height)
                continue;
            reached.Add(cell, height);
            foreach ((int, int) next in ((int, int)[])[(cell.X + 1, cell.Z), (cell.X - 1, cell.Z), (cell.X, cell.Z + 1),
                (cell.X, cell.Z - 1)])
                open.Push(next);
        }
        // Each area sets the bit of its index: a cell whose middle lies in areas 0 and 2 gets 1 +
        // 4 = 5.
        return GroundDrawing.Of(plan.Width, plan.Depth, (x, z) =>
        (
            reached.GetValueOrDefault((x, z), Terrain.LandHeight),
            reached.ContainsKey((x, z)),
            (uint)plan.Areas.Index().Where(area => area.Item.Distance(Middle((x, z))) < 0).Sum(area => 1 << area.Index)
        ));
    }

    /// <summary>Where the ground isn't earth, the ray under a foot meets these first: rows of cells that lie just above it.</summary>
    public static IEnumerable<(Footing Footing, Geometry Geometry)> Colliders(Terrain terrain, Region region)
    {
        const float Height = Terrain.LandHeight + 0.02f;
        Dictionary<Footing, Shape> shapes = new() { [Footing.Stone] = new Shape(), [Footing.Water] = new Shape() };
        for (float z = region.Min.Y; z < region.Max.Y; z++)
        {
            float start = region.Min.X;
            for (float x = start + 1; x <= region.Max.X; x++)
            {
                // Equal cells grow into one strip. At Max.X the run is closed whatever follows, or
                // the last strip of a row would be lost.
                if (x < region.Max.X && Under(x, z) == Under(start, z))
                    continue;
                shapes.GetValueOrDefault(Under(start, z))?.Quad(new(start, Height, z), new(start, Height, z + 1), new(x, Height, z + 1),
                    new(x, Height, z));
                start = x;
            }
        }
        return shapes.Select(shape => (shape.Key, shape.Value.Bake()));

        Footing Under(float x, float z) => terrain.FootingAt(new Vector2(x + 0.5f, z + 0.5f));
    }

    private static float? FreeHeight(ScenePlan plan, (int X, int Z) cell)
    {
        Vector2 at = Middle(cell);
        // The outermost ring of cells is closed, which also bounds the fill: with a width of 10, X
        // runs from 1 to 8.
        if (cell.X < 1 || cell.Z < 1 || cell.X >= plan.Width - 1 || cell.Z >= plan.Depth - 1 || Near(plan, at).Any(site => site.Blocks(at)))
            return null;
        // A site's floor comes before the terrain, so a deck can be walked on where the ground
        // below is not exactly at land height.
        return FloorAt(plan, at) ?? (plan.Terrain.HeightAt(at) == Terrain.LandHeight ? Terrain.LandHeight : null);
    }

    private static float? FloorAt(ScenePlan plan, Vector2 at) => Near(plan, at).Max(site => site.FloorAt(at));

    /// <summary>No prop reaches further than ten units.</summary>
    private static IEnumerable<Site> Near(ScenePlan plan, Vector2 at) =>
        plan.Sites.Where(site => Vector2.DistanceSquared(site.Position.Ground(), at) < 100);

    private static Vector2 Middle((int X, int Z) cell) => new(cell.X + 0.5f, cell.Z + 0.5f);
}
