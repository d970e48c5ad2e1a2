/*
 * Builds plants, rocks, puddles and hills, mostly from surfaces given as functions of u and v. In
 * the round ones u runs about the middle, and v from the rim or foot at 0 to the centre or top at
 * 1. Clump makes the foliage of Tree, Bush and Willow, and Petals the flowers of Lilies and
 * RiverLamp. Variety comes from site.Random, whose draws are taken in sequence, so a draw added or
 * moved changes the values that later ones get.
 */
using System.Numerics;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

internal static partial class PropKit
{
    /// <summary>"leaves": "blossom", "dark" or green.</summary>
    private static void Tree(Site site)
    {
        site.Solid.In(Wood).Tube(5, [(new(0, -0.3f, 0), 0.3f), (new(0.1f, 0.8f, 0), 0.17f), (new(-0.05f, 2.2f, 0), 0.13f)]);
        Clump(site, new Vector3(0, 3.1f, 0), 1.25f);
        for (int i = 0; i < 3; i++)
            Clump(site, (Noise.Circle(i / 3f) * 1.05f) with { Y = site.Random.Between(2.1f, 2.5f) }, site.Random.Between(0.95f, 1.15f));
        site.Block(0.4f);
        site.Shade(2.1f, 0.45f);
    }

    private static void Bush(Site site)
    {
        Clump(site, new Vector3(0, 0.35f, 0), 1.05f, rings: 3);
        site.Block(1.15f);
        site.Shade(1.2f);
    }

    /// <summary>
    /// Makes a ball of leaves that is open below, coloured by the entry's "leaves"; other text, or
    /// none, gives green. With three rings it starts higher up the ball, so the few rings go to the
    /// upper part.
    /// </summary>
    private static void Clump(Site site, Vector3 middle, float radius, int rings = 4)
    {
        (Vector3 below, Vector3 above) = site.Text("leaves") switch
        {
            "blossom" => (Mix(Blossom, Red, 0.55f) * 1.5f, Blossom * new Vector3(2.5f, 1.75f, 1.6f)),
            "dark" => (Mix(Moss, Night, 0.45f), Mix(Moss, River, 0.35f) * 1.4f),
            _ => (Mix(Moss, River, 0.25f) * 0.85f, Mix(Moss, Lantern, 0.14f) * 1.65f),
        };
        float phase = site.Random.NextSingle(), shade = site.Random.Between(0.88f, 1.1f), lowest = rings > 3 ? 0.14f : 0.36f;
        site.Solid.In(above, Pattern.Leaves).Surface(7, rings, (u, v) =>
        {
            Vector3 on = Shape.OnSphere(u + phase, float.Lerp(lowest, 1, v));
            // The bulge is strongest at the foot and fades to 0 at v = 1, where the columns must
            // meet in one point. Three whole waves fit into u from 0 to 1, so the seam closes as
            // well.
            return middle + (on * new Vector3(1, 0.78f, 1) * radius * (1 + (0.09f * Noise.Wave((u * 3) + v) * (1 - v))));
        }, (_, v) => Mix(below, above, v) * shade);
    }

    private static void Willow(Site site)
    {
        site.Solid.In(Wood).Tube(5, [(new(0, -0.7f, 0), 0.38f), (new(0.15f, 1.5f, 0), 0.21f), (new(-0.1f, 4.2f, 0), 0.12f)]);
        // The twigs hang from a dome, which is open to a camera that looks down.
        Clump(site, new Vector3(0, 4.35f, 0), 1.15f, rings: 3);
        site.Leaves.Detail = 0.8f;
        Plants.Willow(site.Leaves, 1.9f);
        site.Block(0.6f);
        site.Shade(2.3f, 0.4f);
    }

    private static void DeadTree(Site site)
    {
        Shape shape = site.Solid.In(Mix(Earth, Mist, 0.22f));
        shape.Tube(5, [(new(0, -0.7f, 0), 0.5f), (new(0.1f, 0.6f, 0), 0.26f), (new(-0.25f, 1.9f, 0.1f), 0.17f), (new(0.2f, 3.4f, 0), 0)]);
        for (int i = 0; i < 3; i++)
        {
            // A third of a turn plus at most 0.15 keeps the branches at least 0.18 of a turn
            // apart, with forks at heights 1.1, 1.52 and 1.94.
            Vector3 outward = Noise.Circle((i / 3f) + site.Random.Between(0, 0.15f)), fork = new(-0.05f, 1.1f + (i * 0.42f), 0);
            shape.Tube(3, [(fork, 0.13f), (fork + (outward * 0.9f) + new Vector3(0, 0.3f, 0), 0.08f),
                (fork + (outward * 1.3f) + Vector3.UnitY, 0)]);
        }
        site.Block(0.45f);
        site.Shade(1, 0.35f);
    }

    private static void Reeds(Site site)
    {
        for (int i = 0; i < 9; i++)
        {
            // Steps of 0.382 of a turn give 0, 0.382, 0.764, 0.146 and so on, so no two of the
            // nine blades share a direction.
            Vector3 outward = Noise.Circle(i * 0.382f), foot = outward * site.Random.Between(0.1f, 0.6f),
                across = Noise.Circle(i * 0.23f) * 0.075f;
            Vector3 tip = foot + (outward * site.Random.Between(0.15f, 0.5f)) + new Vector3(0, site.Random.Between(0.9f, 1.7f), 0);
            // At v = 1 the whole width falls on the tip, which makes the blade a triangle. Its
            // foot is 0.15 wide and 0.25 below the ground.
            site.Solid.Sheet(1, 1, (u, v) => Vector3.Lerp(foot + (across * ((2 * u) - 1)) - new Vector3(0, 0.25f, 0), tip, v),
                (_, v) => Mix(Moss * 0.9f, Mix(Moss, Straw, 0.45f) * 1.7f, v));
            if (i % 5 == 0)
                site.Solid.In(Mud * 1.7f).Rod(Vector3.Lerp(foot, tip, 0.8f), Vector3.Lerp(foot, tip, 1.02f), 0.05f, 0.04f, 3,
                    closed: false);
        }
        site.Shade(0.8f, 0.3f);
    }

    private static void Lilies(Site site)
    {
        for (int i = 0; i < 5; i++)
        {
            // The square root evens out the spread over the area: 0, 0.62, 0.88, 1.07 and 1.24
            // from the middle. The step of 0.004 in height keeps overlapping leaves out of one
            // plane.
            Vector3 middle = (Noise.Circle(i * 0.382f) * MathF.Sqrt(i) * 0.62f) with { Y = 0.03f + (i * 0.004f) };
            float radius = site.Random.Between(0.22f, 0.42f), notch = site.Random.NextSingle();
            Vector3 color = Mix(Moss, Lantern, site.Random.Between(0, 0.15f)) * site.Random.Between(1, 1.35f);
            // Only 0.92 of the turn is drawn; the rest is the leaf's notch, about 29 degrees wide.
            site.Solid.Surface(7, 1, (u, v) => middle + (Noise.Circle(notch + (u * 0.92f)) * radius * (1 - v)), (_, v) =>
                color * (1 - (0.22f * v)));
        }
        if (site.Random.NextSingle() < 0.55f)
            Petals(site.Solid, 0.22f, Blossom * 1.7f);
    }

    private static void Petals(Shape shape, float radius, Vector3 color) => shape.Surface(10, 1, (u, v) =>
    {
        // With a Wave that repeats once per 1, Abs folds 2.5 waves into five petals, and the ten
        // columns fall by turns on tips and gaps. Where tip is 1 the petal has its full radius,
        // where it is 0 only 0.55 of it.
        float tip = MathF.Abs(Noise.Wave((u * 2.5f) + 0.25f));
        return (Noise.Circle(u) * radius * (0.55f + (0.45f * tip)) * (1 - v)) with { Y = 0.07f + (radius * 0.7f * tip * (1 - v)) };
    }, (_, v) => Mix(color, Gold * 1.3f, v));

    private static void Rock(Site site)
    {
        // Drawn into an array first, because a column needs the same bump in all its rings. Along
        // asks for seven values and the seventh is the first again, which closes the ring; v * v
        // brings the columns to one factor, 0.9, at the top.
        float[] bumps = [.. Enumerable.Range(0, 6).Select(_ => site.Random.Between(0.75f, 1.1f))];
        site.Solid.In(default).Surface(6, 2, (u, v) =>
        {
            Vector3 on = Shape.OnSphere(u, 0.42f + (v * 0.58f)) * new Vector3(0.8f, 0.6f, 0.65f);
            return on * float.Lerp(Shape.Along(u, 7, i => new Vector4(bumps[i % 6])).X, 0.9f, v * v);
        }, (_, v) => Mix(Mix(Stone(0.3f), Moss, 0.35f), Stone(0.8f), v));
        site.Block(0.6f);
        site.Shade(0.85f);
    }

    /// <summary>Toadstools that shine: the marsh's own lanterns.</summary>
    private static void Glowcaps(Site site)
    {
        for (int i = 0; i < 3; i++)
        {
            site.Solid.At(Noise.Circle(i * 0.37f) * 0.42f * Math.Min(i, 1), 0, 1 - (i * 0.24f));
            // Put back for each stem, since the cap of the round before left the shape shining.
            site.Solid.Emissive = false;
            site.Solid.In(Paper).Rod(new(0, -0.2f, 0), new(0, 0.42f, 0), 0.08f, 0.05f, 3, closed: false);
            site.Solid.Emissive = true;
            site.Solid.Lathe(new(0, 0.38f, 0), 7, (_, v) => Mix(Mix(Lantern, Red, 0.25f), new Vector3(1, 0.92f, 0.62f), v), (0.29f, 0),
                (0.19f, 0.14f), (0, 0.2f));
        }
        site.Light(new Vector3(0, 0.6f, 0), 0.85f);
    }

    private static void Puddle(Site site)
    {
        float phase = site.Random.NextSingle();
        site.Puddles.Surface(18, 1, (u, v) =>
        {
            // Whole numbers of waves, 2 and 3, make the edge meet itself at u = 1, whatever the
            // phase.
            float radius = 1 + (0.16f * Noise.Wave((u * 2) + phase)) + (0.1f * Noise.Wave((u * 3) - (phase * 3)));
            return (Noise.Circle(u) * radius * (1 - v)) with { Y = 0.008f };
        });
    }

    private static void Hill(Site site)
    {
        int seed = site.Random.Next(100);
        site.Solid.Surface(9, 5, (u, v) =>
        {
            Vector3 at = Noise.Circle(u) * (1 - v) * 1.6f;
            // The noise is read at the ground position, so the columns agree where they meet at v
            // = 1. The 0.05 sinks the rim into the ground.
            return at with { Y = (Noise.Smooth(v) * (0.6f + (0.6f * Noise.Value(at.Ground() * 1.7f, seed)))) - 0.05f };
        }, (_, v) => Mix(Mix(Moss, Night, 0.4f), River * 0.8f, v));
    }
}
