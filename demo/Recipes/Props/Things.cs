/*
 * Makes the models of actors and returns them as GLB bytes. Thing looks up "kind" in s_kinds,
 * calls the builder found there and encodes its Figure, while RoundLantern is a recipe of its own
 * with parameters. A builder sets up bones, clips and shadow, then draws into the figure's Shape;
 * Still does the first part for things that do not move. Emissive, Alpha and the position set by
 * At hold for what is drawn after them, so the order of drawing matters. Clips are functions that
 * give a pose as text for a time t, which runs from 0 to 1 over the clip.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Noise;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

/// <summary>Things that the server puts into the world as actors. They are lit like figures, and face +z.</summary>
internal static class Things
{
    /// <summary>
    /// Holds functions and not figures, so only the kind asked for is built, and anew for each
    /// call.
    /// </summary>
    private static readonly Dictionary<string, Func<Figure>> s_kinds = new()
    {
        ["gate light"] = GateLight,
        ["ring"] = Ring,
        ["barrier"] = Barrier,
        ["peach bush"] = () => Still(1, PeachBush),
        ["peach"] = () => Still(0.3f, shape => Peach(shape, new Vector3(0, 0.2f, 0), 0.2f)),
        ["mound"] = () => Still(0, Mound),
        ["bonfire"] = () => Fire(1.25f, _ => { }),
        ["roast"] = () => Fire(0.55f, Spit),
        ["shrine lamp"] = () => Still(0.7f, ShrineLamp),
        ["purse"] = () => Still(0.36f, Purse),
        ["jar"] = () => Still(0.42f, shape => Jar(shape, Mix(Lantern, Earth, 0.25f))),
        ["basket"] = () => Still(0.4f, Basket),
        ["tombstone"] = () => Still(0.95f, Tombstone),
        ["straw man"] = StrawMan,
        ["sedan chair"] = SedanChair,
    };

    /// <summary>"kind": which one.</summary>
    [Recipe("thing")]
    public static byte[] Thing(JsonObject parameters) => s_kinds.TryGetValue((string?)parameters["kind"] ?? "", out Func<Figure>? make)
        ? make().ToGlb()
        : throw new ArgumentException($"there is no thing \"{parameters["kind"]}\", only {string.Join(", ", s_kinds.Keys)}");

    /// <summary>
    /// A round, golden lantern that sways: "radius" (0.25), "at" (its middle, [0, 0, 0]), "bobs" (how far it floats up and down).
    /// </summary>
    [Recipe("lantern")]
    public static byte[] RoundLantern(JsonObject parameters)
    {
        float radius = (float?)parameters["radius"] ?? 0.25f, bobs = (float?)parameters["bobs"] ?? 0;
        // Without "at" the middle is the origin; a given array needs at least three numbers, or
        // the constructor throws.
        var middle = new Vector3([.. (parameters["at"]?.AsArray() ?? [0f, 0f, 0f]).Select(length => (float)length!)]);
        // The bone sits 1.3 radii above the middle, close to the top of the cap at 1.34, so the
        // lantern swings from where it hangs and not about its centre.
        var figure = new Figure(new Bone("root", -1, middle + new Vector3(0, radius * 1.3f, 0)))
        {
            // Only a lantern that floats, with its middle above 0, gets a shadow.
            Shadow = new Vector2(bobs > 0 && middle.Y > 0 ? 0.3f : 0),
            Clips = [Swaying("Idle", 3, 0), Swaying("Run", 1, 16)],
        };
        Shape shape = figure.Shape;
        // The scale is the radius, so the numbers below count in radii: the ball is 1 wide from
        // its middle, and the tassel starts 1.9 below it.
        shape.At(middle, 0, radius);
        shape.In(Red).Lathe(new(0, 0.74f, 0), 8, (0.5f, 0), (0.46f, 0.2f), (0.06f, 0.3f), (0.04f, 0.6f));
        shape.Lathe(new(0, -1.9f, 0), 6, (0.17f, 0), (0.05f, 0.85f), (0.44f, 0.95f), (0.48f, 1.15f));
        shape.Emissive = true;
        // The colour goes from pale yellow at half height to orange red at both poles. Odd columns
        // of the 16 get 0.22 more red, which draws the ribs; column 16 is even like column 0, so
        // the seam does not show.
        shape.Ball(default, new(1, 0.88f, 1), 16, 6, (u, v) =>
            Mix(new Vector3(1, 0.9f, 0.58f), Mix(Lantern, Red, 0.35f), MathF.Pow(MathF.Abs((v * 2) - 1), 1.4f)
                + ((int)MathF.Round(u * 16) % 2 * 0.22f)));
        return figure.ToGlb();

        // The lean is a constant tilt with the sway on top: "Run" swings between 13 and 19 degrees
        // if Wave stays within -1 and 1. Whole waves over t let the clip repeat without a jump.
        Clip Swaying(string name, float seconds, float lean) =>
            new(name, seconds, t => $"root {lean + (3 * Wave(t))} 0 {4 * Wave(t + 0.3f)}, root move 0 {bobs * Wave(t)} 0");
    }

    /// <summary>0.62 high, with a cloth over its mouth.</summary>
    public static void Jar(Shape shape, Vector3 glaze)
    {
        // Builds at the shape's current origin and scale, which callers set with At. The cloth
        // starts at 0.5, under the mouth at 0.53, and is wider, so no gap shows.
        shape.In(glaze).Lathe(default, 8, (0.15f, 0), (0.27f, 0.24f), (0.24f, 0.42f), (0.12f, 0.53f));
        shape.In(Red).Lathe(new(0, 0.5f, 0), 8, (0.18f, 0), (0.14f, 0.09f), (0, 0.12f));
    }

    private static Figure Still(float shadow, Action<Shape> build)
    {
        var figure = new Figure { Shadow = new Vector2(shadow) };
        build(figure.Shape);
        return figure;
    }

    /// <summary>A curtain of light between the posts of a gate, which are scenery.</summary>
    private static Figure GateLight()
    {
        var figure = new Figure(new Bone("root", -1, default)) { Clips = [new("Idle", 2, t => $"root scale 1 {1 + (0.1f * Wave(t))} 1")] };
        Shape shape = figure.Shape;
        (shape.Emissive, shape.Color) = (true, Mix(River, Mist, 0.2f) * 1.3f);
        // Fades to nothing at the top and at both sides, where the sine is 0, so the curtain has
        // no hard edge except at the ground. It must be set before Surface, and is replaced below
        // for the glow on the ground.
        shape.Alpha = (u, v) => (1 - v) * (1 - v) * MathF.Sin(u * MathF.PI) * (0.7f + (0.25f * Wave(u * 4)));
        shape.Surface(16, 3, (u, v) => new Vector3((u - 0.5f) * 4.4f, v * 3.4f, 0));
        shape.Alpha = (_, v) => v * 0.55f;
        shape.Disc(new(0, 0.05f, 0), new(2.6f, 1.8f), 14);
        return figure;
    }

    /// <summary>Bars of cold light. The client stretches its 4.5 units to the length of a wall.</summary>
    private static Figure Barrier()
    {
        var figure = new Figure(new Bone("root", -1, default))
        {
            Clips = [new("Idle", 1.6f, t => $"root scale 1 {1 + (0.12f * Wave(t))} 1")]
        };
        Shape shape = figure.Shape;
        (shape.Emissive, shape.Color) = (true, Mix(River, Mist, 0.2f) * 1.2f);
        // At column i of 28 the wave's argument is i / 2 + 0.25, so the columns fall by turns on
        // two points half a wave apart: these are the light and dark bars. A change of one of the
        // numbers 14 and 28 needs a change of the other.
        shape.Alpha = (u, v) => (1 - v) * (1 - (v / 2)) * (0.55f + (0.25f * Wave((u * 14) + 0.25f)));
        shape.Surface(28, 2, (u, v) => new Vector3((u - 0.5f) * 4.5f, v * 2.4f, 0));
        // Alpha is 0 at both long edges and 0.5 between them. The strip needs its two rows for
        // this, as only the line at v = 0.5 carries the light.
        shape.Alpha = (_, v) => 0.5f - MathF.Abs(v - 0.5f);
        shape.Surface(1, 2, (u, v) => new Vector3((u - 0.5f) * 4.5f, 0.06f, (v - 0.5f) * 0.8f));
        return figure;
    }

    private static Figure Ring()
    {
        var figure = new Figure(new Bone("root", -1, default))
        {
            Clips = [new("Idle", 4, t => $"root 0 {360 * t} 0, root scale 1 {1 + (0.3f * Wave(t * 2))} 1")],
        };
        Shape shape = figure.Shape;
        (shape.Emissive, shape.Color, shape.Alpha) = (true, Lantern, (_, v) => 0.95f - MathF.Abs((v * 1.9f) - 0.95f));
        // Flat bands that reach inwards, from 1.5 to 1.05 and from 0.85 to 0.65. The alpha above
        // is 0 at both edges and 0.95 in the middle, so two rows are needed here too.
        foreach ((float radius, float width) in new[] { (1.5f, 0.45f), (0.85f, 0.2f) })
            shape.Surface(24, 2, (u, v) => (Circle(u) * (radius - (v * width))) with { Y = 0.06f });
        // Replaces the alpha of the bands for the upright wall, which rises from inside the outer
        // band and fades out at its top.
        shape.Alpha = (u, v) => (1 - v) * (0.3f + (0.25f * Wave(u * 6)));
        shape.Surface(24, 1, (u, v) => (Circle(u) * 1.28f) with { Y = v * 1.1f });
        return figure;
    }

    private static void PeachBush(Shape shape)
    {
        shape.In(Wood).Rod(default, new(0, 0.6f, 0), 0.1f, 0.07f, 5, closed: false);
        Painter leaves = (u, v) => Mix(Moss * 0.95f, Mix(Moss, Lantern, 0.25f) * 1.35f, v)
            * (0.85f + (0.3f * Value(new Vector2(u * 14, v * 8))));
        // X, Y and Z are the middle of a ball of leaves and W is its radius, pressed to 0.82 in
        // height.
        foreach (Vector4 clump in (Vector4[])[new(0, 0.98f, 0, 0.5f), new(-0.38f, 0.7f, 0.1f, 0.4f), new(0.36f, 0.72f, 0.2f, 0.4f),
            new(0.05f, 0.7f, -0.36f, 0.42f)])
            shape.Ball(clump.AsVector3(), new Vector3(1, 0.82f, 1) * clump.W, 8, 5, leaves);
        // The peaches climb in a spiral that narrows with the bush: from 0.72 out at height 0.78
        // to 0.3 out at 1.34.
        for (int i = 0; i < 9; i++)
            Peach(shape, (Circle(i * 0.382f) * (0.72f - (i * 0.052f))) with { Y = 0.78f + (i * 0.07f) }, 0.115f);
    }

    private static void Peach(Shape shape, Vector3 middle, float radius) =>
        shape.Ball(middle, new Vector3(radius), 6, 4, (_, v) => Mix(Mix(Lantern, Paper, 0.5f), Mix(Blossom, Red, 0.45f) * 1.15f, v));

    private static void Mound(Shape shape)
    {
        shape.Lathe(default, 9, (u, v) => Earth * (1.1f + (0.5f * Value(new Vector2(u * 12, v * 5)))), (0.75f, 0),
            (0.45f, 0.2f), (0, 0.3f));
        shape.In(Straw).Rod(new(0.2f, 0.2f, 0), new(0.5f, 1.1f, -0.1f), 0.03f, 0.03f, 4);
        shape.In(Mist).Ball(new(0.22f, 0.3f, 0), new(0.14f, 0.2f, 0.03f), 6, 3);
        // Sinks the jar into the earth: its foot is at -0.14 and its top at 0.62 * 0.9 - 0.14 =
        // 0.42, which is still above the mound's 0.3. This comes last, as At is not put back.
        shape.At(new(-0.2f, -0.14f, 0.1f), 0, 0.9f);
        Jar(shape, Mix(Lantern, Earth, 0.25f));
    }

    private static Figure Fire(float size, Action<Shape> more)
    {
        // The root is bone 0 and flame i is bone i + 1, a child of the root. The calls of On below
        // rely on this order.
        var figure = new Figure([new("root", -1, default), .. Enumerable.Range(0, 3).Select(i => new Bone($"flame{i}", 0, default))])
        {
            Clips = [new("Idle", 1.2f, t => Flickering(0, t) + Flickering(1, t) + Flickering(2, t))],
        };
        Shape shape = figure.Shape;
        // Runs before At sets the scale, so "size" shrinks the fire but not what stands over it:
        // the spit keeps its full height over a fire of 0.55.
        more(shape);
        shape.At(default, 0, size);
        for (int i = 0; i < 8; i++)
        {
            shape.In(Stone(0.5f + (0.1f * (i % 3)))).Ball((Circle(i / 8f) * 0.72f) with { Y = 0.06f }, new(0.19f, 0.14f, 0.19f), 5, 3);
            shape.In(Wood).Rod(Circle((i + 0.5f) / 8) * 0.56f, new Vector3(0, 0.42f, 0), 0.07f, 0.05f, 4, closed: false);
        }
        shape.Emissive = true;
        for (int i = 0; i < 3; i++)
        {
            // Each flame hangs on its own bone so that it flickers by itself. The bones rest at
            // the origin, so a flame stretches from the ground up.
            shape.On(i + 1).Lathe(Circle(i / 3f) * 0.13f, 6, (_, v) => Mix(new Vector3(1, 0.92f, 0.6f), Mix(Lantern, Red, 0.6f) * 1.15f, v),
                (0.1f, 0.15f), (0.27f, 0.42f), (0.15f, 0.75f), (0, 1.25f - (i * 0.16f)));
        }
        shape.Alpha = (_, v) => v * v * 0.6f;
        // Back on the root, so the glow on the ground does not flicker with the last flame. Its
        // alpha is set only now, which leaves the flames without it.
        shape.On(0).In(Lantern * 0.8f).Disc(new(0, 0.04f, 0), new(3), 14, 3);
        return figure;

        // The speeds of 2, 3 and 4 waves are whole numbers, so the loop closes, and the offsets by
        // i keep the flames out of step. The text ends with a comma because the three are joined
        // into one pose.
        static string Flickering(int i, float t) => $"flame{i} scale 1 {1 + (0.2f * Wave((t * (i + 2)) + (i * 0.3f)))} 1, "
            + $"flame{i} {6 * Wave((t * 2) + (i * 0.4f))} 0 {6 * Wave(t + (i * 0.3f))}, ";
    }

    private static void Spit(Shape shape)
    {
        foreach (int side in (int[])[-1, 1])
            shape.In(Wood * 1.2f).Rod(new(side * 0.8f, 0, 0), new(side * 0.75f, 1.1f, 0), 0.045f, 0.035f, 4);
        shape.Rod(new(-0.95f, 1, 0), new(0.95f, 1, 0), 0.025f, 0.025f, 4);
        // The carp.
        shape.Tube(7, [(new(-0.62f, 1, 0), 0.17f), (new(-0.42f, 1, 0), 0.05f), (new(0, 1, 0), 0.2f), (new(0.35f, 1, 0), 0.17f),
            (new(0.58f, 1, 0), 0)],
            (_, v) => Mix(Lantern, Earth, 0.3f + (0.25f * Wave(v * 6))));
    }

    private static void ShrineLamp(Shape shape)
    {
        shape.In(Mix(Lantern, Earth, 0.5f)).Lathe(default, 6, (0.45f, 0), (0.4f, 0.16f), (0.16f, 0.3f), (0.14f, 0.8f), (0.38f, 0.95f),
            (0, 0.96f));
        // The roof's profile starts at radius 0, which closes it from below. Only the core, drawn
        // after Emissive is set, shines.
        shape.Lathe(new(0, 1.32f, 0), 6, (0, 0), (0.56f, 0.03f), (0.2f, 0.2f), (0, 0.48f));
        shape.Emissive = true;
        shape.In(Lantern).Lathe(new(0, 0.95f, 0), 6, (0.22f, 0), (0.25f, 0.4f));
    }

    private static void Purse(Shape shape)
    {
        // The red band is the string at the neck: with the five profile points spaced evenly in v,
        // the narrowest, 0.07, lies at 0.75.
        shape.Lathe(default, 8, (_, v) => v is > 0.66f and < 0.82f ? Red : Gold, (0.1f, 0), (0.24f, 0.1f), (0.21f, 0.27f), (0.07f, 0.38f),
            (0.15f, 0.48f));
        shape.In(Earth).Disc(new(0, 0.46f, 0), new(0.13f), 8);
    }

    private static void Basket(Shape shape)
    {
        // The parity of the two cell numbers makes a chequered weave: cells 3 and 2 add up to 5,
        // which is odd and darker.
        shape.Lathe(default, 10, (u, v) => Straw * (((int)(u * 12) + (int)(v * 6)) % 2 == 0 ? 1 : 0.75f), (0.18f, 0), (0.28f, 0.2f),
            (0.17f, 0.42f), (0.22f, 0.5f));
        shape.In(DarkWood).Disc(new(0, 0.46f, 0), new(0.19f));
    }

    private static void Tombstone(Shape shape)
    {
        shape.In(Stone(0.55f)).Box(new(0, 0.1f, 0), new(1.2f, 0.2f, 0.7f));
        // Dark strokes in a narrow middle column look like an inscription. At v = 0.6 the
        // remainder of 3.6 is 0.6, over 0.35 and so dark; at v = 0.5 it is 0 and the stone stays
        // light.
        shape.Box(new(0, 0.7f, 0), new(0.8f, 1, 0.26f), (u, v) =>
            Stone(MathF.Abs(u - 0.5f) < 0.14f && v is > 0.15f and < 0.85f && v * 6 % 1 > 0.35f ? 0.2f : 0.85f));
        shape.In(Stone(0.65f)).Lathe(new(0, 1.2f, 0), 4, (0.6f, 0), (0, 0.26f));
    }

    private static Figure StrawMan()
    {
        // One bone at the ground carries the whole figure, so it tips over its foot. "Hurt" starts
        // and ends in this pose and swings back ever less, from -20 to 11 to -5 degrees, while
        // "Die" ends lying at -84.
        Pose upright = "hips 0 0 0";
        var figure = new Figure(new Bone("hips", -1, default))
        {
            Shadow = new Vector2(0.6f),
            Clips =
            [
                new("Idle", 3, t => $"hips 0 {3 * Wave(t)} {1.5f * Wave(t + 0.2f)}"),
                Clip.Keyed("Hurt", (0, upright), (0.07f, "hips -20 14 0"), (0.2f, "hips 11 -8 0"), (0.32f, "hips -5 0 0"),
                    (0.45f, upright)),
                Clip.Keyed("Die", (0, upright), (0.5f, "hips -84 0 0")),
            ],
        };
        Shape shape = figure.Shape;
        Painter straw = (u, v) => v is > 0.42f and < 0.52f ? Red : Straw * (0.9f + (0.14f * Wave(u * 7)));
        shape.In(Wood).Rod(default, new(0, 0.7f, 0), 0.06f, 0.06f, 5, closed: false);
        shape.Lathe(new(0, 0.45f, 0), 9, straw, (0.34f, 0), (0.17f, 0.36f), (0.26f, 0.66f), (0.05f, 0.82f));
        foreach (int side in (int[])[-1, 1])
            shape.Tube(6, [(new(0, 1.1f, 0), 0.11f), (new(side * 0.52f, 1.14f, 0), 0.06f), (new(side * 0.74f, 1.15f, 0), 0.13f)], straw);
        shape.In(Paper * 0.92f).Ball(new(0, 1.42f, 0), new(0.21f), 8, 5);
        shape.In(Mix(Straw, Earth, 0.35f)).Lathe(new(0, 1.54f, 0), 10, (0.42f, 0), (0, 0.26f));
        return figure;
    }

    /// <summary>
    /// Open on all sides and with a small roof, so that the bride is seen from above. The bearers stand at the seats "ride_11" and so on.
    /// </summary>
    private static Figure SedanChair()
    {
        // These two are patterns without a name; the figure below copies them under the names of
        // the ride clips. When carried, the chair bobs twice for each sway to the sides.
        Clip standing = new("", 3, t => $"chair 0 0 {0.5f * Wave(t)}");
        Clip carried = new("", 0.6f, t => $"chair move 0 {0.035f * Wave(t * 2)} 0, chair 0 0 {1.8f * Wave(t)}");
        // "ride" is a child of the chair, so the bride sways with it, and its height of 1.42 is
        // just over the seat's top at 1.41. The four places of the bearers have no parent and stay
        // still on the ground.
        var figure = new Figure(
            new("chair", -1, new(0, 1.1f, 0)), new("ride", 0, new(0, 1.42f, -0.05f)), new("ride_11", -1, new(-0.78f, 0, 1.45f)),
            new("ride_12", -1, new(0.78f, 0, 1.45f)), new("ride_21", -1, new(-0.78f, 0, -1.45f)), new("ride_22", -1, new(0.78f, 0, -1.45f)))
        {
            Shadow = new Vector2(1.1f, 1.3f),
            Clips =
            [
                .. ((string[])["RideIdle", "RideSitIdle", "RideWeddingIdle"]).Select(name => standing with { Name = name }),
                .. ((string[])["RideRun", "RideSitWalk", "RideWeddingWalk"]).Select(name => carried with { Name = name }),
            ],
        };
        Shape shape = figure.Shape;
        // Gold within 0.07 of the edges in u and 0.12 in v, which frames the red panels.
        Painter lacquer = (u, v) => MathF.Abs(u - 0.5f) > 0.43f || MathF.Abs(v - 0.5f) > 0.38f ? Gold : Red * 1.05f;
        shape.Box(new(0, 0.92f, 0), new(1.1f, 0.36f, 1.3f), lacquer);
        shape.Box(new(0, 1.25f, -0.15f), new(0.8f, 0.32f, 0.6f), lacquer);
        shape.Box(new(0, 1.7f, -0.5f), new(0.9f, 1.2f, 0.1f), lacquer);
        shape.In(Gold).Rod(new(0, 2.2f, -0.55f), new(0, 3, -0.45f), 0.03f, 0.03f, 4, closed: false);
        shape.Lathe(new(0, 2.8f, -0.4f), 10, (_, v) => v is < 0.2f or > 0.85f ? Gold : Red * 1.1f, (0.62f, 0), (0.62f, 0.14f),
            (0.2f, 0.3f), (0, 0.5f));
        foreach (int side in (int[])[-1, 1])
        {
            // Must be switched off again for the second pole, as the lanterns of the first side
            // left it on. The lanterns rest on the poles: their underside is at 1.15, the pole's
            // top at 1.145.
            shape.Emissive = false;
            shape.In(Red * 0.8f).Rod(new(side * 0.56f, 1.1f, -1.95f), new(side * 0.56f, 1.1f, 1.95f), 0.045f, 0.045f, 5);
            shape.Emissive = true;
            foreach (float z in (float[])[-0.62f, 0.62f])
                shape.Ball(new(side * 0.56f, 1.3f, z), new(0.15f), 7, 4, (_, v) => Mix(Lantern, Paper, v * 0.6f));
        }
        return figure;
    }
}
