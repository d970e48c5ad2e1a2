/*
 * Turns one entry of a plan into placed props. Build finds the builder by name in s_props, and
 * Places works out the spots from the entry's "at", its "along" or an outline. For each spot Build
 * makes a Site, lets the builder fill it and hands it on before it goes to the next. Variation and
 * scatter come from Noise.Hash over positions and not from a running random generator, so they do
 * not depend on what was placed before.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>The props that a plan can place, and the ways to place them.</summary>
internal static partial class PropKit
{
    private static readonly Dictionary<string, Action<Site>> s_props = new()
    {
        ["house"] = House,
        ["gate"] = Gate,
        ["shrine"] = Shrine,
        ["stable"] = Stable,
        ["booth"] = Booth,
        ["stage"] = Theatre,
        ["deck"] = Deck,
        ["bridge"] = Bridge,
        ["quay wall"] = QuayWall,
        ["fence"] = Fence,
        ["lantern post"] = LanternPost,
        ["lantern frame"] = LanternFrame,
        ["garland"] = Garland,
        ["stone lamp"] = StoneLamp,
        ["river lamp"] = RiverLamp,
        ["boat"] = Boat,
        ["table"] = Table,
        ["cargo"] = Cargo,
        ["hay"] = Hay,
        ["well"] = Well,
        ["tree"] = Tree,
        ["willow"] = Willow,
        ["dead tree"] = DeadTree,
        ["bush"] = Bush,
        ["reeds"] = Reeds,
        ["lilies"] = Lilies,
        ["rock"] = Rock,
        ["glowcaps"] = Glowcaps,
        ["puddle"] = Puddle,
        ["hill"] = Hill,
        ["fireflies"] = site => site.Effect("Fireflies", Vector3.UnitY),
    };

    /// <summary>The props of one entry of a plan.</summary>
    public static IEnumerable<Site> Build(JsonObject entry, Terrain terrain)
    {
        // Build is an iterator, so an unknown or missing name throws when the result is first
        // enumerated, not at the call.
        if (!s_props.TryGetValue((string?)entry["prop"] ?? "", out Action<Site>? build))
            throw new FormatException($"{entry.GetPath()}: there is no prop \"{entry["prop"]}\", only {string.Join(", ", s_props.Keys)}");
        float vary = (float?)entry["vary"] ?? 0;
        foreach ((Vector2 at, float heading) in Places(entry, terrain))
        {
            float chance = Noise.Hash((int)(at.X * 8), (int)(at.Y * 8));
            // One chance drives both turn and size; the ten turns in 3600 keep the two from going
            // hand in hand. With "vary" 0.2 and a chance of 0.75 the prop turns by 2700 degrees,
            // the same as 180, and its scale is 1.1.
            float yaw = heading + ((float?)entry["turn"] ?? 0) + (vary > 0 ? chance * 3600 : 0);
            float scale = ((float?)entry["size"] ?? 1) * (1 + (vary * ((2 * chance) - 1)));
            // Without "y" a prop stands on the ground, or at 0 where the ground is lower.
            var site = new Site(at.AtHeight((float?)entry["y"] ?? Math.Max(0, terrain.HeightAt(at))), yaw, scale, entry);
            build(site);
            yield return site;
        }
    }

    private static IEnumerable<(Vector2 At, float Heading)> Places(JsonObject entry, Terrain terrain)
    {
        float every = (float?)entry["every"] ?? 3;
        // An array of arrays is many points, a flat one a single point. It must not be empty, as
        // points[0] decides.
        if (entry["at"] is JsonArray points)
            return points[0] is JsonArray ? points.Select(point => (ScenePlan.Point(point), 0f)) : [(ScenePlan.Point(points), 0)];
        if (entry["along"] is not null)
            return Along([.. ScenePlan.List(entry, "along").Select(ScenePlan.Point)], every);

        Outline outline = Outline.Read(entry);
        (float lowest, float highest) = (string?)entry["on"] switch
        {
            "water" => (Terrain.BedHeight, Terrain.BedHeight),
            "bank" => (-0.3f, 0.55f),
            _ => (Terrain.LandHeight, Terrain.LandHeight),
        };
        // The sum of the letters gives props on the same ground different scatter, and stays the
        // same between runs, unlike a .NET string hash code: "bush" gives 434.
        int seed = ((string)entry["prop"]!).Sum(letter => letter);
        // Takes one candidate per cell, shifted by hashes, and keeps those inside the outline,
        // within the height range and off other kinds of ground. For water and land, lowest and
        // highest are one number, so the height is rounded to let the comparison succeed.
        return from cell in outline.Bounds.Cells(new Vector2(every))
               let at = new Vector2(cell.Column + Noise.Hash(cell.Column, cell.Row, seed),
                   cell.Row + Noise.Hash(cell.Row, cell.Column, seed)) * every
               let height = MathF.Round(terrain.HeightAt(at), 4)
               where outline.Distance(at) < 0 && height >= lowest && height <= highest
               where terrain.PatchAt(at)?.Kind is null or GroundKind.Grass or GroundKind.Moor
               select (at, 0f);
    }

    /// <summary>In the middle of each step, with the prop's x along the line.</summary>
    private static IEnumerable<(Vector2, float)> Along(Vector2[] line, float every)
    {
        foreach ((Vector2 from, Vector2 to) in line.Zip(line.Skip(1)))
        {
            // A stretch of 10 with "every" 3 gets 3 steps, with props at 1.67, 5 and 8.33; a very
            // short one still gets one.
            int steps = Math.Max(1, (int)MathF.Round(Vector2.Distance(from, to) / every));
            for (int i = 0; i < steps; i++)
                yield return (Vector2.Lerp(from, to, (i + 0.5f) / steps),
                    float.RadiansToDegrees(MathF.Atan2(from.Y - to.Y, to.X - from.X)));
        }
    }
}
