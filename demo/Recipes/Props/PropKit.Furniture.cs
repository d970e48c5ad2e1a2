/*
 * Builds the small man-made props: lanterns, a boat, a laid table, cargo, hay and a well. A method
 * gets a Site, adds shapes to its Solid around the site's own origin, and gives light, blocked
 * ground and shade through Light, Block and Shade. They are reached by name through s_props, and
 * three of them share Hang for their paper lanterns. Position, Detail and Emissive stay set on the
 * shape until changed, so the order of the calls matters.
 */
using System.Numerics;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

internal static partial class PropKit
{
    /// <summary>A paper lantern, with its light.</summary>
    private static void Hang(Site site, Vector3 at, float size, float strength)
    {
        // At moves the shape's origin to the lantern and At(default) puts it back, or what a
        // caller adds next would be displaced. Detail is not put back, so the callers build their
        // own solids first. The light takes the same point directly.
        site.Solid.At(at);
        site.Solid.In(default).Detail = FromAbove;
        Buildings.Lantern(site.Solid, size);
        site.Solid.At(default);
        site.Light(at, strength);
    }

    private static void LanternPost(Site site)
    {
        // The foot goes 0.7 below the origin: over water Build sets a prop at height 0, and the
        // sunk part then reaches down towards the bed.
        site.Solid.In(Wood).Rod(new(0, -0.7f, 0), new(0, 2.6f, 0), 0.09f, 0.06f, 4);
        site.Solid.Rod(new(-0.2f, 2.45f, 0), new(0.75f, 2.6f, 0), 0.045f, 0.035f, 3, closed: false);
        Hang(site, new Vector3(0.62f, 2.2f, 0), 1.35f, 1.15f);
        site.Block(0.1f);
        site.Shade(0.35f, 0.3f);
    }

    /// <summary>Where the great lantern hangs, until the toad comes.</summary>
    private static void LanternFrame(Site site)
    {
        foreach (int side in (int[])[-1, 1])
        {
            site.Solid.In(Stone(0.8f)).Box(new(side * 1.6f, 0.15f, 0), new(0.6f, 0.4f, 0.6f));
            site.Solid.In(s_lacquer)
                .Tube(6, [(new(side * 1.6f, 0, 0), 0.15f), (new(side * 1.55f, 2, 0), 0.14f), (new(side * 1.5f, 3.95f, 0), 0.12f)]);
            // One block at the foot of each post and none in the middle, so the way between them
            // stays open.
            site.Block(0.3f, new Vector2(side * 1.6f, 0));
        }
        site.Solid.In(Gold).Tube(4, [(new(-2.3f, 4.25f, 0), 0.06f), (new(-1.5f, 3.97f, 0), 0.13f), (new(1.5f, 3.97f, 0), 0.13f),
            (new(2.3f, 4.25f, 0), 0.06f)]);
    }

    /// <summary>Small lanterns on a rope between two poles: "length".</summary>
    private static void Garland(Site site)
    {
        float half = site.Number("length", 8) / 2;
        foreach (int side in (int[])[-1, 1])
        {
            site.Solid.In(s_lacquer).Rod(new(side * half, 0, 0), new(side * half, 3.3f, 0), 0.08f, 0.06f, 4);
            site.Block(0.1f, new Vector2(side * half, 0));
        }
        site.Solid.In(Straw).Tube(3, [.. Enumerable.Range(0, 5).Select(i => (Rope(i / 4f), 0.018f))]);
        // The default length 8 gives half 4 and (int)4.4 = 4 lanterns, at shares 0.2 to 0.8:
        // dividing by one more than their count keeps them off the poles. A length of 1.8 gives
        // none.
        int lanterns = (int)(half * 1.1f);
        for (int i = 1; i <= lanterns; i++)
            Hang(site, Rope(i / (lanterns + 1f)) - new Vector3(0, 0.22f, 0), 0.95f, 0.4f);

        // A parabola from pole to pole: height 3.2 at shares 0 and 1, and 2.65 in the middle. Rope
        // and lanterns both use it, so they keep together.
        Vector3 Rope(float share) => new(((2 * share) - 1) * half, 3.2f - (2.2f * share * (1 - share)), 0);
    }

    private static void StoneLamp(Site site)
    {
        Shape shape = site.Solid;
        shape.In(Stone(0.4f)).Lathe(default, 6, (0.42f, -0.4f), (0.34f, 0.14f), (0.15f, 0.26f), (0.15f, 0.58f), (0.32f, 0.72f));
        shape.In(Mix(Stone(0.75f), River, 0.2f)).Lathe(new(0, 1.2f, 0), 6, (0.42f, 0), (0.15f, 0.13f), (0, 0.34f));
        // Set after the foot and the roof, so only the core shines, in the gap between 0.72 and
        // 1.2.
        shape.Emissive = true;
        shape.In(new Vector3(1, 0.8f, 0.42f)).Lathe(new(0, 0.7f, 0), 6, (0.25f, 0), (0.27f, 0.52f));
        site.Light(new Vector3(0, 1, 0), 1.1f);
        site.Block(0.3f);
        site.Shade(0.5f, 0.3f);
    }

    /// <summary>A paper lotus with a candle, afloat.</summary>
    private static void RiverLamp(Site site)
    {
        site.Solid.Emissive = true;
        Petals(site.Solid, 0.36f, Mix(Red, Blossom, 0.45f) * 1.15f);
        site.Solid.In(new Vector3(1, 0.92f, 0.62f)).Lathe(new(0, 0.08f, 0), 4, (0.08f, 0), (0, 0.3f));
        site.Light(new Vector3(0, 0.45f, 0), 0.4f);
    }

    private static void Boat(Site site)
    {
        site.Solid.Detail = 0.58f;
        site.Light(Boats.Build(site.Solid, 1.5f), 0.7f);
    }

    /// <summary>Laid for the feast, with stools.</summary>
    private static void Table(Site site)
    {
        Shape shape = site.Solid;
        shape.In(Paper * 0.95f).Lathe(default, 9, (0.85f, 0.3f), (0.82f, 0.72f), (0.78f, 0.74f), (0, 0.74f));
        for (int i = 0; i < 4; i++)
        {
            Vector3 outward = Noise.Circle((i + 0.5f) / 4);
            shape.In(i % 2 == 0 ? Lantern : River * 1.4f).Lathe((outward * 0.48f) with { Y = 0.74f }, 6, (0.17f, 0), (0, 0.13f));
            shape.In(s_planks).Rod(outward * 1.2f, (outward * 1.2f) with { Y = 0.42f }, 0.19f, 0.23f, 5);
        }
        Hang(site, new Vector3(0, 0.92f, 0), 0.8f, 0.35f);
        site.Block(1.1f);
        site.Shade(1.3f, 0.4f);
    }

    private static void Cargo(Site site)
    {
        site.Solid.In(s_planks * 1.1f, Pattern.Boards).Box(new(-0.35f, 0.35f, 0.1f), new(0.8f, 0.7f, 0.75f));
        site.Solid.Detail = 0.8f;
        // Jar builds at the origin in a fixed size, so At gives place and scale: its 0.62 becomes
        // 0.71 here and 0.53 for the second jar.
        site.Solid.At(new Vector3(0.42f, 0, -0.2f), 0, 1.15f);
        Things.Jar(site.Solid, Mix(River, Mist, 0.3f) * 1.3f);
        site.Solid.At(new Vector3(0.35f, 0, 0.42f), 0, 0.85f);
        Things.Jar(site.Solid, Lantern);
        site.Block(0.7f);
        site.Shade(0.95f, 0.4f);
    }

    private static void Hay(Site site)
    {
        site.Solid.In(Straw * 1.25f, Pattern.Weave).Lathe(default, 8, (1, 0), (0.92f, 0.7f), (0.45f, 1.35f), (0, 1.6f));
        site.Block(0.9f);
        site.Shade(1.15f);
    }

    private static void Well(Site site)
    {
        site.Solid.In(Stone(0.9f), Pattern.Masonry).Lathe(default, 9, (0.85f, 0), (0.85f, 0.7f));
        site.Solid.In(Stone(1)).Lathe(default, 9, (0.86f, 0.7f), (0.6f, 0.72f));
        // The water lies 0.12 under the rim. Its radius of 0.75 exceeds the opening of 0.6, so the
        // rim covers its edge.
        site.Solid.In(Mix(Night, River, 0.5f)).Disc(new(0, 0.6f, 0), new(0.75f), 9);
        foreach (int side in (int[])[-1, 1])
            site.Solid.In(Wood * 1.3f).Rod(new(side * 0.75f, 0.7f, 0), new(side * 0.75f, 1.7f, 0), 0.06f, 0.06f, 4);
        site.Solid.Rod(new(-0.95f, 1.5f, 0), new(0.95f, 1.5f, 0), 0.09f, 0.09f, 5);
        site.Block(0.8f);
        site.Shade(1.1f);
    }
}
