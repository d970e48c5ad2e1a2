/*
 * Puts buildings, decks and market stalls on a Site. Each builder reads its parameters from the
 * site, adds geometry to Solid or Deck, and then reports what the place needs besides the model,
 * such as lights, blocked ground, shade and floor heights. Planks, Posts and Wares are shared
 * parts, and house, lanterns and curved roofs come from Buildings. Parts are given in the site's
 * own coordinates, so the transform goes back to default after anything that moved it.
 */
using System.Numerics;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

internal static partial class PropKit
{
    /// <summary>Roofs, windows and lanterns with the few triangles that a view from above needs.</summary>
    private const float FromAbove = 0.5f;

    private static readonly Vector3 s_blueTiles = Mix(Night, River, 0.7f) * 1.75f, s_redTiles = Red * 1.25f, s_lacquer = Red * 1.1f;
    private static readonly Vector3 s_planks = Mix(Mix(Wood, Straw, 0.15f), Mist, 0.14f) * 1.12f;

    /// <summary>"width" (6), "depth" (4.4), "floors" (1), "roof": "red" or blue; "smoke".</summary>
    private static void House(Site site)
    {
        // Only width and depth can be chosen; each floor starts from the wall height of 2.6.
        var size = new Vector3(site.Number("width", 6), 2.6f, site.Number("depth", 4.4f));
        int floors = (int)site.Number("floors", 1);
        // Must come before House. Being below 0.6, it selects single window bars, fewer rods on
        // the roof and the short form of the lantern.
        site.Solid.Detail = FromAbove;
        Buildings.House(site.Solid, default, 0, size, floors, site.Text("roof") == "red" ? s_redTiles : s_blueTiles);
        // The same arguments as for House, so that each light sits in a lantern that was drawn.
        foreach (Vector3 lantern in Buildings.LanternsOf(default, 0, size, floors))
            site.Light(lantern, 0.7f);
        // House leaves the transform at its last lantern, scaled by 0.8; the step would land there
        // without this.
        site.Solid.At(default);
        site.Solid.In(Stone(0.7f)).Box(new(0, 0.06f, (-size.Z / 2) - 0.55f), new(2, 0.22f, 0.5f));
        if (site.Number("smoke", 0) > 0)
            site.Effect("Smoke", new Vector3(size.X / 4, 4.6f, 0));
        // Block gets whole extents and Shade half extents, each with a margin: the default width
        // of 6 gives 6.9 and 3.7.
        site.Block(size.Ground() + new Vector2(0.9f));
        site.Shade((size.Ground() / 2) + new Vector2(0.7f));
    }

    /// <summary>Two red posts and a roof. The light between them is the server's.</summary>
    private static void Gate(Site site)
    {
        Shape shape = site.Solid;
        shape.Detail = FromAbove;
        foreach (int side in (int[])[-1, 1])
        {
            shape.At(default);
            shape.In(Stone(0.7f)).Box(new(side * 2.5f, 0.2f, 0), new(0.8f, 0.5f, 0.8f));
            // The profile is pairs of radius and height. It starts at 0.4, hidden in the stone
            // foot that ends at 0.45, and closes at radius 0.
            shape.In(s_lacquer).Lathe(new(side * 2.5f, 0, 0), 12, (0.24f, 0.4f), (0.22f, 2), (0.2f, 3.8f), (0, 3.95f));
            Hang(site, new Vector3(side * 3.1f, 2.5f, -0.3f), 1.3f, 1);
            // Only the posts block the ground, so the way between them stays open.
            site.Block(0.4f, new Vector2(side * 2.5f, 0));
        }
        shape.At(default);
        shape.In(s_lacquer).Box(new(0, 3.1f, 0), new(6.6f, 0.26f, 0.24f));
        shape.In(Gold, Pattern.Lattice).Box(new(0, 3.45f, -0.05f), new(1.5f, 0.55f, 0.2f));
        // The height of the size may be 0, because Roof reads only its X and Z.
        if (site.Text("roof") != "none")
            Buildings.Roof(shape.In(default), 4, new Vector3(4.8f, 0, 0.7f), isTop: true, s_blueTiles);
    }

    private static void Shrine(Site site)
    {
        Shape shape = site.Solid;
        (shape.Detail, shape.MaxEdge) = (FromAbove, 2.5f);
        shape.In(Stone(0.8f), Pattern.Masonry).Box(new(0, 0.2f, 0), new(4.6f, 0.5f, 3.6f));
        shape.In(Paper * 0.9f).Box(new(0, 1.7f, 1), new(3.4f, 2.6f, 0.6f));
        shape.In(s_lacquer).Box(new(0, 0.85f, 0.1f), new(1.8f, 0.8f, 0.8f));
        shape.In(Gold * 1.2f).Lathe(new(0, 1.25f, 0.2f), 12, (0.42f, 0), (0.3f, 0.5f), (0.1f, 0.62f), (0.22f, 0.8f), (0, 1.05f));
        Posts(shape.In(s_lacquer), new Vector2(3.4f, 2.4f), 3, 0.16f);
        // The same 3.4 by 2.4 as the posts, so the underside of the roof ends right above them. It
        // comes down to 2.8, and the posts, 3 high, reach into it.
        Buildings.Roof(shape, 3.1f, new Vector3(3.4f, 0, 2.4f), isTop: true, s_redTiles);
        foreach (int side in (int[])[-1, 1])
            Hang(site, new Vector3(side * 2.1f, 2.3f, -1.7f), 1.1f, 0.9f);
        site.Block(new Vector2(4.6f, 3.6f));
        site.Shade(new Vector2(2.8f, 2.3f));
    }

    private static void Stable(Site site)
    {
        Shape shape = site.Solid;
        (shape.Detail, shape.MaxEdge) = (FromAbove, 2.5f);
        Posts(shape.In(Wood * 1.3f), new Vector2(6, 3), 2.5f, 0.13f);
        // Boards close only the back at +z; trough and lantern are on the open front.
        shape.In(s_planks, Pattern.Boards).Box(new(0, 1.1f, 1.5f), new(6, 2.2f, 0.15f));
        shape.Box(new(-1, 0.3f, -1.3f), new(2.6f, 0.55f, 0.6f));
        shape.In(Straw * 1.2f, Pattern.Weave).Box(new(-1, 0.55f, -1.3f), new(2.4f, 0.14f, 0.45f));
        // Two slopes from the eaves at 2.3 up to 3.6 in the middle, bulging a little. The factor
        // -side keeps both facing outwards, and the rod at 3.62 covers their seam.
        foreach (int side in (int[])[-1, 1])
            shape.Sheet(3, 2, (u, v) => new Vector3((u - 0.5f) * -7.2f * side, 2.3f + (1.3f * v * (1.2f - (0.2f * v))),
                side * 2.2f * (1 - v)));
        shape.In(Wood).Rod(new(-3.7f, 3.62f, 0), new(3.7f, 3.62f, 0), 0.13f, 0.13f, 4);
        Hang(site, new Vector3(2.4f, 1.9f, -2.1f), 1.1f, 1);
        site.Block(new Vector2(6.2f, 3.2f));
        site.Shade(new Vector2(3.4f, 2));
    }

    /// <summary>"cloth": a colour of the palette; "wares": "robes", "picture", "jars", "sky" or "notes".</summary>
    private static void Booth(Site site)
    {
        Shape shape = site.Solid;
        SkiaSharp.SKColor named = Find(site.Text("cloth"), "red");
        // Dividing by 170 instead of 255 brightens the cloth: a full channel becomes 1.5.
        Vector3 cloth = new Vector3(named.Red, named.Green, named.Blue) / 170;
        shape.MaxEdge = 1.8f;
        Posts(shape.In(Wood * 1.3f), new Vector2(3.2f, 1.4f), 2.5f, 0.07f);
        shape.In(s_planks, Pattern.Boards).Box(new(0, 0.42f, -0.5f), new(3.2f, 0.84f, 0.8f));
        shape.Box(new(0, 1.3f, 0.7f), new(3.2f, 2.6f, 0.08f));
        // The first of three rows is the front flap, rising from 2.25 to 2.5 with z almost still
        // at -0.85. From v = 1/3 on, the Max lets the cloth run back, to height 3.3 and z 0.96.
        shape.In(cloth, Pattern.Stripes).Sheet(2, 3, (u, v) =>
            new Vector3((u - 0.5f) * 3.8f, v < 0.3f ? 2.25f + (v * 0.7f) : 2.3f + (0.9f * v * v) + 0.1f,
                -0.85f + (2.7f * Math.Max(0, v - 0.33f))));
        Wares(shape, site.Text("wares"));
        Hang(site, new Vector3(1.95f, 1.9f, -1.1f), 1, 0.9f);
        site.Block(new Vector2(3.4f, 1.8f));
        site.Shade(new Vector2(2, 1.2f));
    }

    /// <summary>
    /// Sets four goods side by side at x from -1.08 to 1.08, on the counter top at 0.84. Robes,
    /// jars and sky have forms of their own; all else, an unknown name included, becomes upright
    /// panels, and notes are paper whatever their colour. Detail stays at 0.7 afterwards.
    /// </summary>
    private static void Wares(Shape shape, string wares)
    {
        Vector3[] colors = [Red * 1.2f, Paper, River * 1.5f, Lantern];
        shape.Detail = 0.7f;
        foreach ((int i, Vector3 color) in colors.Index())
        {
            shape.At(new Vector3((i - 1.5f) * 0.72f, 0.84f, -0.55f), 0, wares == "jars" ? 0.9f : 1);
            shape.In(color);
            if (wares == "robes")
                shape.Lathe(default, 7, (0.27f, 0), (0.15f, 0.4f), (0.24f, 0.66f), (0, 0.8f));
            else if (wares == "jars")
                Things.Jar(shape, color);
            else if (wares == "sky")
                shape.Lathe(default, 8, (0.02f, 0), (0.02f, 0.5f), (0.36f, 0.5f), (0, 0.72f));
            else
                shape.In(wares == "notes" ? Paper : color, wares == "notes" ? Pattern.Boards : Pattern.Lattice)
                    .Box(new(0, 0.36f, 0), new(0.56f, 0.72f, 0.05f));
        }
        shape.At(default);
    }

    /// <summary>Boards level with the ground, and a painted screen behind them.</summary>
    private static void Theatre(Site site)
    {
        Shape shape = site.Solid;
        Planks(site, new Vector2(6, 5), _ => 0.025f);
        shape.MaxEdge = 1.5f;
        shape.In(Mix(River, Paper, 0.25f) * 1.2f, Pattern.Stripes).Box(new(0, 1.2f, 2.5f), new(5.6f, 2.2f, 0.1f));
        shape.Emissive = true;
        // A glowing disc, drawn from the rim (v = 0) to the centre (v = 1). At z 2.42 it floats
        // just before the screen, whose front is at 2.45.
        shape.In(Mix(Paper, Lantern, 0.3f)).Surface(24, 1, (u, v) =>
            new Vector3(Noise.Circle(u).X * 0.6f * (1 - v), 1.4f + (Noise.Circle(u).Z * 0.6f * (1 - v)), 2.42f));
        shape.Emissive = false;
        shape.In(s_lacquer).Box(new(0, 2.4f, 2.5f), new(6.6f, 0.2f, 0.25f));
        foreach (int side in (int[])[-1, 1])
        {
            shape.At(default);
            shape.In(s_lacquer).Rod(new(side * 2.9f, 0, 2.5f), new(side * 2.9f, 2.7f, 2.5f), 0.14f, 0.13f, 5);
            Hang(site, new Vector3(side * 3.1f, 2, 2.1f), 1.1f, 1);
        }
        // Only the screen blocks; the boards stay free to walk on.
        site.Block(new Vector2(6, 0.4f), new Vector2(0, 2.5f));
    }

    /// <summary>Planks on piles: "width", "length".</summary>
    private static void Deck(Site site)
    {
        Vector2 size = new(site.Number("width", 4), site.Number("length", 4));
        // The boards reach 0.25 past the walkable floor on each side and lie 0.004 below its
        // height.
        Planks(site, size + new Vector2(0.5f), _ => -0.004f);
        site.Floor(size, _ => 0);
        site.Solid.In(DarkWood * 1.2f).Box(new(0, -0.18f, 0), new(size.X + 0.4f, 0.3f, size.Y + 0.4f));
        // Here this counts the gaps between piles: width 4 gives 2, so 3 piles in a row, at x =
        // -2.25, 0 and 2.25.
        int piles = (int)MathF.Round(size.X / 2.5f);
        for (int i = 0; i < (piles + 1) * 2; i++)
        {
            Vector3 head = new((((float)(i / 2) / piles) - 0.5f) * (size.X + 0.5f), 0.35f, ((i % 2) - 0.5f) * (size.Y + 0.5f));
            // The row at -z gets all its piles, the row at +z only the first and the last.
            if (i % 2 == 0 || i / 2 % piles == 0)
                site.Solid.In(Wood * 1.2f).Rod(head with { Y = site.WaterLevel - 0.1f }, head, 0.15f, 0.14f, 6);
        }
    }

    /// <summary>An arch of planks between red railings: "width", "length", "rise".</summary>
    private static void Bridge(Site site)
    {
        Vector2 size = new(site.Number("width", 4), site.Number("length", 12));
        float rise = site.Number("rise", 1);
        int posts = (int)(size.Y / 2);
        // Planks and floor share Height, so what is walked on follows what is seen. The extra 0.9
        // of width carries the railings, which stand 0.25 outside the floor.
        Planks(site, size + new Vector2(0.9f, 0), Height);
        site.Floor(size, Height);
        Shape shape = site.Solid;
        foreach (int side in (int[])[-1, 1])
        {
            shape.At(default);
            // The side board follows the posts' line, as Post also takes fractions. U is reversed
            // on one side so that both boards face outwards.
            shape.In(Wood).Surface(posts, 1, (u, v) => Post(side, (side > 0 ? u : 1 - u) * posts)
                + new Vector3(side * 0.2f, (v - 1) * 0.4f, 0));
            for (int i = 0; i <= posts; i++)
            {
                shape.At(default);
                Vector3 foot = Post(side, i), next = Post(side, i + 1), up = Vector3.UnitY;
                // Each fourth post carries a lantern and is taller: posts 0 and 4 of the 7 at
                // length 12.
                bool isLit = i % 4 == 0;
                shape.In(s_lacquer).Rod(foot with { Y = site.WaterLevel - 0.1f }, foot + (up * (isLit ? 1.35f : 1)), 0.12f, 0.1f, 4);
                foreach (float rail in i < posts ? (float[])[0.42f, 0.8f] : [])
                    shape.Rod(foot + (up * rail), next + (up * rail), 0.055f, 0.055f, 3, closed: false);
                if (isLit)
                    Hang(site, foot + (up * 1.55f), 1.15f, 0.65f);
            }
        }

        // A squared cosine, level at the middle and at both ends: for length 12, z = 3 gives half
        // the rise. Beyond the ends the clamp holds 0, where the square would climb again.
        float Height(float z) => rise * MathF.Pow(MathF.Cos(Math.Clamp(z / size.Y, -0.5f, 0.5f) * MathF.PI), 2);

        Vector3 Post(int side, float number)
        {
            float z = ((number / posts) - 0.5f) * size.Y;
            return new Vector3(side * ((size.X / 2) + 0.25f), Height(z), z);
        }
    }

    /// <summary>Five units of it, with the water in front. It stands on the water's level.</summary>
    private static void QuayWall(Site site)
    {
        site.Solid.In(Stone(0.75f), Pattern.Masonry).Surface(2, 1, (u, v) => new Vector3((u - 0.5f) * 5, (v * 0.75f) - 0.1f, -0.12f));
        // The top joins the front's upper edge at height 0.65 and runs back from z -0.12 to 0.5.
        site.Solid.In(Stone(1), Pattern.Masonry).Surface(2, 1, (u, v) => new Vector3((u - 0.5f) * 5, 0.65f, -0.12f + (v * 0.62f)));
    }

    /// <summary>Two units of it.</summary>
    private static void Fence(Site site)
    {
        site.Solid.In(s_planks).Rod(new(-1, 0, 0), new(-1, 1, 0.03f), 0.08f, 0.07f, 4);
        // A unit has only its left post; a neighbour two units further on brings the next. Rails
        // reach 0.1 past both ends to overlap, and chance tilts each one slightly.
        foreach (float height in (float[])[0.4f, 0.78f])
            site.Solid.Rod(new(-1.1f, height, 0), new(1.1f, height + site.Random.Between(-0.06f, 0.06f), 0), 0.05f, 0.05f, 3,
                closed: false);
        site.Block(new Vector2(2, 0.3f));
        site.Shade(new Vector2(1.1f, 0.35f), 0.25f);
    }

    /// <summary>
    /// Covers the area with pieces of about 3.2 by 1.5, each in a slightly different shade, and
    /// bends them by the height at their z. Counts are rounded and the pieces stretched to fit: 4.5
    /// by 4.5 gives 3 strips of 1 piece. A side that rounds to 0 gives no planks.
    /// </summary>
    private static void Planks(Site site, Vector2 size, Func<float, float> height)
    {
        int strips = (int)MathF.Round(size.Y / 1.5f), lengths = (int)MathF.Round(size.X / 3.2f);
        for (int i = 0; i < strips * lengths; i++)
        {
            (int strip, int length) = (i / lengths, i % lengths);
            site.Deck.In(s_planks * site.Random.Between(0.94f, 1.06f), Pattern.Boards).Surface(3, 2, (u, v) =>
            {
                float z = (((strip + v) / strips) - 0.5f) * size.Y;
                return new Vector3((((length + u) / lengths) - 0.5f) * size.X, height(z), z);
            });
        }
    }

    private static void Posts(Shape shape, Vector2 apart, float height, float radius)
    {
        for (int i = 0; i < 4; i++)
        {
            // I % 2 chooses the side in x and i / 2 the one in z, so the posts stand half of apart
            // from the middle: 6 by 3 gives x ±3 and z ±1.5.
            Vector2 foot = new Vector2((i % 2) - 0.5f, (i / 2) - 0.5f) * apart;
            shape.Rod(foot.AtHeight(0), foot.AtHeight(height), radius, radius, 4, closed: false);
        }
    }
}
