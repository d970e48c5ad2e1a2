/*
 * Builds the parts of a river village as GLB models from constants and two tables, one of lantern
 * posts and one of houses. Part picks a builder by name, lets it add geometry to a fresh Shape and
 * exports the result. The Shape keeps its state: origin, colour, edge length, detail and emission
 * apply to what is added afterwards, so builders set them first and reset the origin when they
 * change it. Lanterns is derived from both tables and feeds the light of the parts, the template
 * from Glows and the quads of Shine.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>
/// The village at the river, as seen from the pier: x runs along the river, z across it, and the water lies at height 0. The far bank
/// begins at z = 20 with a quay; a canal leads into the village under a bridge.
/// </summary>
internal static class Riverside
{
    /// <summary>
    /// The canal is 6.8 wide, with its middle at x = 3.2; banks, quays, walls and bridge take their
    /// ends from these values.
    /// </summary>
    private const float QuayHeight = 1, QuayFront = 20, CanalLeft = -0.2f, CanalRight = 6.6f;

    /// <summary>
    /// How far walls and banks go on beneath the water, so that their lower edges lie under its
    /// surface.
    /// </summary>
    private const float Below = Buildings.Draught;

    /// <summary>
    /// Lantern posts on the quay and, as the last one, on the pier; the lantern hangs to the right (1) or to the left (-1).
    /// </summary>
    private static readonly (Vector3 Foot, int Side)[] s_posts =
    [
        (new(-4.6f, QuayHeight, 20.7f), 1), (new(9, QuayHeight, 20.7f), -1), (new(14.2f, QuayHeight, 20.7f), 1),
        (new(20.5f, QuayHeight, 20.7f), -1),
        (new(-1, QuayHeight, 36), 1), (new(7.4f, QuayHeight, 42), -1), (new(2.75f, PierHeight, 0.1f), -1),
    ];

    /// <summary>
    /// It must stay below QuayHeight, because Lanterns recognises the post on the pier by its lower
    /// foot.
    /// </summary>
    private const float PierHeight = 0.55f;

    /// <summary>
    /// A row here does more than place a house: its lanterns also enter the light of every part and
    /// the quads of Shine.
    /// </summary>
    private static readonly (Vector3 Foot, float Turn, Vector3 Size, int Floors)[] s_houses =
    [
        (new(11.4f, QuayHeight, 25.2f), 0, new(6, 2.6f, 4.6f), 2),
        (new(18.2f, QuayHeight, 25.6f), 4, new(5.6f, 2.5f, 4.4f), 1),
        (new(25.4f, QuayHeight, 26.6f), 8, new(6.2f, 2.6f, 4.6f), 2),
        (new(-4.4f, QuayHeight, 25.6f), -4, new(5.2f, 2.5f, 4.4f), 1),
        (new(-11.2f, QuayHeight, 30.5f), -16, new(5.6f, 2.5f, 4.6f), 1),
        (new(-4.2f, QuayHeight, 34), 90, new(5.6f, 2.6f, 4.4f), 2),
        (new(10.6f, QuayHeight, 35.5f), -90, new(5.6f, 2.6f, 4.4f), 1),
        (new(-4.4f, QuayHeight, 44), 90, new(5.6f, 2.6f, 4.4f), 1),
        (new(10.8f, QuayHeight, 46), -90, new(5.8f, 2.6f, 4.6f), 2),
        (new(19.4f, QuayHeight, 38), 0, new(4.4f, 2.9f, 4.4f), 4),
        (new(3.4f, QuayHeight, 58), 0, new(7, 2.8f, 5), 2),
        (new(-19, QuayHeight, 40), -20, new(5.4f, 2.5f, 4.6f), 1),
    ];

    /// <summary>One part of it: "land", "river", "houses", "pier", "hills", "stars", "shine" or "mist".</summary>
    [Recipe("riverside")]
    public static byte[] Part(JsonObject parameters)
    {
        // A missing "part" becomes an empty name and ends in the exception below, like an unknown
        // one.
        var shape = new Shape();
        string part = (string?)parameters["part"] ?? "";
        (part switch
        {
            "land" => (Action<Shape>)Land,
            "river" => River,
            "houses" => Houses,
            "pier" => Pier,
            "hills" => Hills,
            "stars" => Stars,
            "shine" => Shine,
            "mist" => Mist,
            _ => throw new ArgumentException($"the riverside has no part \"{part}\""),
        })(shape);
        // Parts are built one at a time but lit by the full set of lanterns, so the light agrees
        // where they meet.
        return shape.ToGlb(part, new EveningLight(Lanterns), part == "river" ? null : SeenFromPier);
    }

    /// <summary>The pier, and the same places mirrored in the water.</summary>
    private static Stage SeenFromPier { get; } = new(new(0, 1.9f, -6), new(-4, 3, -7), new(4, 3, -7), new(0, -1.9f, -6), new(-3, 1, -2),
        new(3, 1, -2));

    /// <summary>A template with a flickering glow at each lantern post. Those at the houses shine steadily, by the part "shine".</summary>
    [Recipe("lantern glows")]
    public static byte[] Glows(JsonObject parameters) => System.Text.Encoding.UTF8.GetBytes(new JsonObject
    {
        ["children"] = new JsonArray([.. Lanterns.Take(s_posts.Length).Select(lantern => (JsonNode)new JsonObject
        {
            // Posts come first in Lanterns, so Take picks exactly them. Their strengths of 1 and
            // 1.9 both reach the cap, which gives a scale of 0.9.
            ["copy"] = "Glow",
            ["position"] = new JsonArray(lantern.Place.X, lantern.Place.Y, lantern.Place.Z),
            ["scale"] = 0.5f + (0.4f * Math.Min(1, lantern.Strength)),
        })]),
    }.ToJsonString());

    /// <summary>
    /// Posts must come before houses, since Glows takes and Shine skips s_posts.Length entries.
    /// Static initialisers run in the order of the text, so this has to stay below both tables.
    /// </summary>
    private static IReadOnlyList<(Vector3 Place, float Strength)> Lanterns { get; } =
    [
        .. s_posts.Select(post => (Buildings.LanternOf(post.Foot, post.Side), post.Foot.Y < QuayHeight ? 1.9f : 1f)),
        .. s_houses.SelectMany(house => Buildings.LanternsOf(house.Foot, house.Turn, house.Size, house.Floors))
        .Select(place => (place, 0.7f)),
    ];

    private static void Land(Shape shape)
    {
        // The two banks stop at the canal and leave a gap, which the walls, the end wall and the
        // strip of grass below fill in.
        Bank(shape, -130, CanalLeft);
        Bank(shape, CanalRight, 130);
        Quay(shape, -7.5f, CanalLeft);
        Quay(shape, CanalRight, 34);
        // The walls face each other across the canal. The side reverses the order of the corners,
        // so that each quad turns its front to the water.
        foreach ((float x, float side) in new[] { (CanalLeft, -1f), (CanalRight, 1f) })
        {
            shape.At(new Vector3(x, 0, 0));
            shape.MaxEdge = 1.5f;
            shape.Color = Palette.Stone(0.45f);
            Vector3 near = new(0, -Below, QuayFront), far = new(0, -Below, 56), up = new(0, QuayHeight + Below, 0);
            if (side < 0)
                shape.Quad(near, near + up, far + up, far);
            else
                shape.Quad(far, far + up, near + up, near);
        }
        // The loop moved the origin to a wall; what follows is in world coordinates again. The
        // canal's end wall keeps the stone colour and edge length set there.
        shape.At(Vector3.Zero);
        shape.Quad(new(CanalLeft, -Below, 56), new(CanalLeft, 1, 56), new(CanalRight, 1, 56), new(CanalRight, -Below, 56));
        shape.Color = Palette.Grass;
        shape.Quad(new(CanalLeft, 1, 56), new(CanalLeft, 1.6f, 130), new(CanalRight, 1.6f, 130), new(CanalRight, 1, 56));
        Buildings.Bridge(shape, new Vector3((CanalLeft + CanalRight) / 2, QuayHeight, 21.4f), CanalRight - CanalLeft);
    }

    /// <summary>
    /// The sheet runs on beneath the land, so the visible shoreline is where banks and quay rise
    /// above height 0.
    /// </summary>
    private static void River(Shape shape) => shape.Quad(new(-200, 0, -12), new(-200, 0, 110), new(200, 0, 110), new(200, 0, -12));

    /// <summary>Where the land begins. On the left the river opens into a wide bend.</summary>
    private static float Shore(float x) => QuayFront + (x < -7 ? MathF.Pow(-7 - x, 1.35f) * 0.62f : 0) + (x > 33 ? (x - 33) * 0.3f : 0);

    /// <summary>
    /// Serves both sides of the canal and tells them apart by the sign of from, so the left bank
    /// must start at a negative x and the right one at a positive x.
    /// </summary>
    private static void Bank(Shape shape, float from, float to)
    {
        shape.At(Vector3.Zero);
        shape.Surface(24, 9, At, (u, v) =>
        {
            Vector3 place = At(u, v);
            // Along the quay the ground is pure stone up to z = 22 and fades to earth and grass by
            // z = 24.
            float paved = place.X is > -8 and < 34 ? Math.Clamp((24 - place.Z) / 2, 0, 1) : 0;
            return Palette.Mix(Palette.Mix(Palette.Earth, Palette.Grass, Math.Clamp((place.Y + 0.1f) * 3, 0.2f, 1)),
                Palette.Stone(0.6f), paved);
        });

        Vector3 At(float u, float v)
        {
            // Closer rows near the canal and the water, where one looks.
            float x = from < 0 ? float.Lerp(to, from, MathF.Pow(1 - u, 1.8f)) : float.Lerp(from, to, MathF.Pow(u, 1.8f));
            // The start 0.05 behind the shore keeps the ground behind the quay's front and its
            // joints. The power crowds the rows near the water: halfway through v, z has covered
            // about 24 of 110 units.
            float shore = Shore(x), z = shore + 0.05f + (MathF.Pow(v, 2.2f) * 110);
            // 0 along the quay, 1 from x = -10.4 leftwards and from x = 37 rightwards, with a
            // slope of 3 units between, so the quay's level passes smoothly into the open shore.
            float natural = Math.Clamp((-7.4f - x) / 3, 0, 1) + Math.Clamp((x - 34) / 3, 0, 1);
            float rise = Math.Clamp((z - shore) / 5, 0, 1);
            // Where natural is 0 the ground is level with the quay right from the edge. Where it
            // is 1 it climbs from under the water to that level within 5 units, steeply at first.
            float y = float.Lerp(QuayHeight, float.Lerp(-Below, QuayHeight, MathF.Sin(rise * MathF.PI / 2)), natural);
            // Behind z = 60 the land rises by 0.03 for each unit, so z = 110 lies 1.5 higher.
            return new Vector3(x, y + (Math.Max(0, z - 60) * 0.03f), z);
        }
    }

    /// <summary>Big hewn stones with a paler edge.</summary>
    private static void Quay(Shape shape, float from, float to)
    {
        shape.At(Vector3.Zero);
        shape.MaxEdge = 1.2f;
        // The joints behind the stones.
        shape.Color = Palette.Stone(0.2f);
        // This dark sheet stands 0.02 behind the stones and shows through the gaps between them.
        shape.Quad(new(from, -Below, QuayFront + 0.02f), new(from, QuayHeight, QuayFront + 0.02f), new(to, QuayHeight, QuayFront + 0.02f),
            new(to, -Below, QuayFront + 0.02f));
        // Rounding down and then dividing evenly fills the length without a remainder: 7.3 units
        // give 4 stones of 1.825 each.
        int stones = (int)((to - from) / 1.7f);
        for (int i = 0; i < stones; i++)
        {
            float width = (to - from) / stones, x = from + ((i + 0.5f) * width);
            for (int row = 0; row < 2; row++)
            {
                // The upper row moves by half a stone, so its upright joints do not continue those
                // below.
                float shift = row * width / 2, low = (row * 0.5f) - Below;
                shape.Color = Palette.Stone(0.42f + (0.14f * Noise.Hash(i, row)));
                // Gaps of 0.04 beside the stones and 0.02 above them form the joints; the upper
                // edge leans 0.03 towards the water.
                shape.Quad(
                    new(x - (width / 2) + shift + 0.02f, low, QuayFront),
                        new(x - (width / 2) + shift + 0.02f, low + 0.48f, QuayFront - 0.03f),
                    new(x + (width / 2) + shift - 0.02f, low + 0.48f, QuayFront - 0.03f),
                        new(x + (width / 2) + shift - 0.02f, low, QuayFront));
            }
            shape.Color = Palette.Stone(0.75f + (0.1f * Noise.Hash(i, 7)));
            shape.Box(new Vector3(x, QuayHeight - 0.04f, QuayFront + 0.15f), new Vector3(width, 0.24f, 0.5f));
        }
    }

    private static void Houses(Shape shape)
    {
        foreach ((Vector3 foot, float turn, Vector3 size, int floors) in s_houses)
        {
            // The row at the front, with feet nearer than z = 28, gets the higher value. House
            // builds with the current Detail, so it is set before the call.
            shape.Detail = foot.Z < 28 ? 0.7f : 0.5f;
            Buildings.House(shape, foot, turn, size, floors);
        }
        // The last post stands on the pier and is built by Pier; including it here would put it
        // into two parts.
        foreach ((Vector3 foot, int side) in s_posts[..^1])
            Buildings.LanternPost(shape, foot, side);
    }

    private static void Pier(Shape shape)
    {
        Buildings.Pier(shape, new Vector3(1, PierHeight, -2.4f), new Vector2(3.8f, 5.4f));
        Buildings.LanternPost(shape, s_posts[^1].Foot, s_posts[^1].Side);
        FishingThings(shape);
        Cargo(shape);
    }

    /// <summary>What the man at the end of the pier has with him.</summary>
    private static void FishingThings(Shape shape)
    {
        // Heights now count from the planks, so the water lies at -PierHeight.
        shape.At(new Vector3(-0.35f, PierHeight, 0.15f));
        shape.Color = Palette.Mix(Palette.Earth, Palette.Lantern, 0.3f);
        Vector3 tip = new(-0.25f, 1.35f, 2.3f);
        shape.Rod(new Vector3(0.02f, 0.3f, 0.25f), tip, 0.012f, 0.005f, 5);
        shape.Color = Palette.Mist * 0.8f;
        // The line hangs straight down from the rod's tip and ends at the water's surface, where
        // the float sits.
        shape.Rod(tip with { Y = -PierHeight }, tip, 0.003f, 0.003f, 3);
        shape.Color = Palette.Red;
        shape.Ball(tip with { Y = 0.02f - PierHeight }, new Vector3(0.035f, 0.05f, 0.035f), 6, 4);
        shape.At(new Vector3(0.2f, PierHeight, -0.05f));
        shape.Color = Palette.Mix(Palette.Earth, Palette.Red, 0.15f);
        // Pairs are radius and height. The outline climbs the outside, crosses the rim, goes down
        // inside to half the height and closes at the axis, which makes an open bucket.
        shape.Lathe(Vector3.Zero, 12, (0.11f, 0), (0.14f, 0.24f), (0.125f, 0.24f), (0.11f, 0.12f), (0, 0.12f));
    }

    /// <summary>Fruit and jars that wait for the boat.</summary>
    private static void Cargo(Shape shape)
    {
        shape.MaxEdge = 0.4f;
        shape.At(new Vector3(2.35f, PierHeight, -0.85f));
        Vector3 straw = Palette.Mix(Palette.Lantern, Palette.Earth, 0.35f);
        // The chequered weave follows the 20 by 6 cells. The extra 0.01 keeps a rounded 3/20 from
        // falling into column 2, and column 20 has the parity of column 0, so the seam matches.
        shape.Surface(20, 6, (u, v) =>
        {
            (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
            float wide = 0.2f + (0.07f * v);
            return new Vector3(cos * wide, v * 0.24f, sin * wide);
        }, (u, v) => straw * (((int)(u * 20.01f) + (int)(v * 6.01f)) % 2 == 0 ? 1.05f : 0.78f));
        shape.Color = straw * 1.2f;
        // The outline forms the rim and then closes at the axis at a height of 0.19, a floor on
        // which the fruit rests.
        shape.Lathe(new Vector3(0, 0.22f, 0), 16, (0.265f, 0), (0.29f, 0.015f), (0.285f, 0.04f), (0.24f, 0.035f), (0.2f, -0.02f),
            (0, -0.03f));
        // Six pieces lie in a ring, 60 degrees apart; the last three reuse the angles 0, 60 and
        // 120, closer in and higher up.
        for (int i = 0; i < 9; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 6);
            float far = i < 6 ? 0.145f : 0.07f;
            shape.Color = Palette.Mix(Palette.Red, Palette.Lantern, 0.15f + (0.5f * Noise.Hash(i, 4)));
            shape.Ball(new Vector3(cos * far, i < 6 ? 0.25f : 0.32f, sin * far), new Vector3(0.07f, 0.066f, 0.07f), 9, 6);
        }
        foreach ((Vector3 foot, float size, Vector3 glaze) in new[]
        {
            (new Vector3(2.02f, PierHeight, -0.32f), 1f, Palette.Mix(Palette.River, Palette.Mist, 0.25f)),
            (new(1.72f, PierHeight, -0.08f), 0.72f, Palette.Mix(Palette.Red, Palette.Earth, 0.4f)),
        })
        {
            // The scale applies to everything until the next At, so one outline makes both jars,
            // the second at 0.72 of the size.
            shape.At(foot, 0, size);
            shape.Color = glaze;
            shape.Lathe(Vector3.Zero, 14, (0.1f, 0), (0.17f, 0.12f), (0.18f, 0.24f), (0.12f, 0.35f), (0.085f, 0.39f), (0.105f, 0.42f));
            shape.Color = Palette.Paper * 0.85f;
            // The lid starts 0.02 below the lip and is slightly wider, 0.11 against 0.105, so it
            // closes the jar.
            shape.Lathe(new Vector3(0, 0.4f, 0), 12, (0.11f, 0), (0.115f, 0.03f), (0.06f, 0.07f), (0, 0.08f));
        }
    }

    /// <summary>Three ranges, one behind the other; the fog parts them.</summary>
    private static void Hills(Shape shape)
    {
        // The start shifts the waves, so the three crest lines differ.
        foreach ((float distance, float height, float start) in new[] { (105f, 19f, 0f), (165f, 39f, 2.1f), (250f, 68f, 4.4f) })
        {
            // Further ranges take on more of the river's colour: the share is 0.37 at a distance
            // of 105 and 0.53 at 250.
            shape.Color = Palette.Mix(Palette.Night, Palette.River, 0.25f + (distance / 900)) * 0.85f;
            shape.Emissive = true;
            shape.At(Vector3.Zero);
            shape.Surface(64, 1, (u, v) =>
            {
                // The width grows with the distance, so each range spans the same angle, about 60
                // degrees to either side of the origin.
                float x = (u - 0.5f) * distance * 3.4f, way = u * 9;
                // The waves keep the crest between 0.12 and 0.98 of the height, so it does not
                // sink to the foot.
                float crest = 0.55f + (0.25f * MathF.Sin(way + start)) + (0.13f * MathF.Sin((way * 2.3f) + (start * 3)))
                    + (0.05f * MathF.Sin((way * 5.9f) + start));
                // Low on the left, where the sun went down.
                crest *= 0.45f + (0.55f * Math.Clamp((u - 0.18f) * 3.2f, 0, 1));
                // One row of cells is enough: v = 0 is the foot, 1 below the water's level, and v
                // = 1 the crest, set 14 further back.
                return new Vector3(x, (crest * height * v) - 1, distance + (v * 14));
            });
        }
    }

    /// <summary>
    /// Small lights on a dome around the eye. It is nearer than the fog and all houses, so there are none where roofs are.
    /// </summary>
    private static void Stars(Shape shape)
    {
        const float Distance = 20;
        // The same point opens SeenFromPier and is used in Shine; if the view moves, the three
        // have to move together.
        Vector3 eye = new(0, 1.9f, -6);
        shape.Emissive = true;
        for (int i = 0; i < 90; i++)
        {
            // Angles are in radians. The fourth power keeps most stars small: a hash of 0.5 adds
            // only 0.004 to the size, a hash of 1 adds 0.07.
            float around = (Noise.Hash(i, 1) - 0.35f) * 1.5f, up = 0.2f + (0.17f * Noise.Hash(i, 2)),
                size = 0.03f + (0.07f * MathF.Pow(Noise.Hash(i, 3), 4));
            // Leaves out a strip to the right and what lies under a slanting skyline: at -0.5 a
            // star must stand above 0.29, at 0 above 0.24. Fewer than 90 may therefore remain.
            if (around is > 0.24f and < 0.5f || up < 0.24f - (0.1f * around))
                continue;
            Vector3 ahead = new(MathF.Sin(around) * MathF.Cos(up), MathF.Sin(up), MathF.Cos(around) * MathF.Cos(up));
            // Both edges are perpendicular to the line of sight, so the quad faces the eye
            // squarely.
            Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, ahead)) * size,
                top = Vector3.Normalize(Vector3.Cross(ahead, right)) * size;
            Vector3 middle = eye + (ahead * Distance);
            shape.Color = Palette.Mix(Palette.Mist, Palette.Lantern, 0.4f * Noise.Hash(i, 4)) * (0.6f + (0.4f * Noise.Hash(i, 5)));
            shape.Quad(middle - right - top, middle - right + top, middle + right + top, middle + right - top);
        }
    }

    /// <summary>Light around the lanterns of the houses, turned to the pier.</summary>
    private static void Shine(Shape shape)
    {
        shape.Emissive = true;
        // Skips the posts at the head of the list, which leaves the lanterns of the houses.
        foreach ((Vector3 place, _) in Lanterns.Skip(s_posts.Length))
        {
            // Moving the quad 0.25 towards the eye keeps it in front of its lantern without
            // shifting it in the view.
            Vector3 ahead = Vector3.Normalize(place - new Vector3(0, 1.9f, -6)), middle = place - (ahead * 0.25f);
            // Ahead has length 1 and is perpendicular to right, so up gets the length 0.95 too and
            // the quad is a square with sides of 1.9.
            Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, ahead)) * 0.95f, up = Vector3.Cross(ahead, right);
            shape.Quad(middle - right - up, middle - right + up, middle + right + up, middle + right - up);
        }
    }

    /// <summary>Long bands that hang over the water.</summary>
    private static void Mist(Shape shape)
    {
        shape.Emissive = true;
        // Three tenths of each band lie below the water's level: a height of 1.5 reaches from
        // -0.45 to 1.05, so the surface hides the lower edge.
        foreach ((float x, float z, float width, float height) in new[] { (-9f, 19f, 20f, 1.5f), (6.5f, 18.5f, 22f, 1.3f),
            (-20f, 23f, 26f, 2.2f) })
            shape.Quad(new(x - (width / 2), -height * 0.3f, z), new(x - (width / 2), height * 0.7f, z),
                new(x + (width / 2), height * 0.7f, z), new(x + (width / 2), -height * 0.3f, z));
    }
}
