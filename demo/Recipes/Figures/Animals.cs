/*
 * Builds a buffalo, with or without its cart, and a duck, each as a figure of bones, clips and
 * coloured shapes that ends in ToGlb. Each recipe first lists the bones, then hangs shapes on them
 * by their index in that list, so the index constants and the list must change together. The shape
 * keeps the place, bone and colour last set by At, On and In, which makes the order of the drawing
 * calls matter. Clips give poses as text, with three angles for a bone or an offset after "move",
 * and take the steps of the legs from a Gait.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

internal static class Animals
{
    /// <summary>
    /// These lengths return as plain numbers in the models: the buffalo's legs start at a height of
    /// 0.62, and the cart's wheels have their hub at 0.52 and that radius too. Change them
    /// together, or feet and wheels leave the ground.
    /// </summary>
    private const float BuffaloLeg = 0.62f, DuckLeg = 0.16f, WheelRadius = 0.52f, CartSpeed = 1.5f;
    private const int StepsOfWheel = 3;

    private static readonly Gait s_gallop = new(Speed: 8, Seconds: 0.5f, Stance: 0.17f, Lift: 0.26f);
    /// <summary>
    /// The wheel rolls 2π * 0.52 = 3.27 in one turn, which takes 2.18 seconds at a speed of 1.5.
    /// Three cycles of steps share that time, 0.73 seconds each, so that wheels and feet keep to
    /// the same ground.
    /// </summary>
    private static readonly Gait s_plod = new(CartSpeed, MathF.Tau * WheelRadius / CartSpeed / StepsOfWheel, Stance: 0.6f, Lift: 0.1f);
    private static readonly Gait s_patter = new(Speed: 5, Seconds: 0.2f, Stance: 0.2f, Lift: 0.09f);

    /// <summary>A water buffalo to ride on. "cart": it draws the oil cart instead, and the two stand around the actor's position.</summary>
    [Recipe("buffalo")]
    public static byte[] Buffalo(JsonObject parameters)
    {
        // Places in the list of bones below. Legs is the first of four, which is why Wheels is 8.
        const int Hips = 1, Head = 2, Tail = 3, Legs = 4, Wheels = 8;
        bool hasCart = (bool?)parameters["cart"] ?? false;
        // Forward is +z. The cart stands around z = -1.05, so the buffalo moves 1.1 ahead to
        // balance the pair around the origin.
        Vector3 shift = new(0, 0, hasCart ? 1.1f : 0), hide = Palette.Mix(Palette.River, Palette.Stone(0.6f), 0.7f) * 1.12f;
        // Front pair, then hind pair, with negative x first in each. The landings given to
        // FourLegs follow this order.
        Vector3[] legs = [new(-0.29f, 0.62f, 0.48f), new(0.29f, 0.62f, 0.48f), new(-0.29f, 0.62f, -0.55f), new(0.29f, 0.62f, -0.55f)];
        Clip idle = new("Idle", 3,
            t => $"head {4 + (5 * Wave(t))} {9 * Wave(t + 0.2f)} 0, tail 8 0 {22 * Wave(t * 2)}, hips move 0 {0.008f * Wave(t * 2)} 0");
        // Positions count from the figure's origin, not from the parent: the head is at 0.98
        // although the hips are at 0.8. The legs hang from the root, so that swaying hips don't
        // drag the feet along. The wheels' bone is there without a cart too, which keeps the list
        // the same for both.
        var figure = new Figure(
        [
            new("root", -1, default), new("hips", 0, shift + new Vector3(0, 0.8f, 0)),
                new("head", Hips, shift + new Vector3(0, 0.98f, 0.7f)),
            new("tail", Hips, shift + new Vector3(0, 1, -0.85f)), .. legs.Select((leg, i) => new Bone($"leg{i}", 0, shift + leg)),
            new("wheels", 0, new(0, 0.52f, -1.05f)), new("ride", Hips, shift + new Vector3(0, 1.27f, -0.08f)),
        ])
        {
            Shadow = new Vector2(hasCart ? 1.1f : 0.85f, hasCart ? 2.5f : 1.4f),
            Clips = hasCart
                ? [idle, new("Run", s_plod.Seconds * StepsOfWheel, Plodding)]
                : [idle with { Name = "RideIdle" }, new("RideRun", s_gallop.Seconds, Galloping) { MinKeys = Gait.Keys }, idle],
        };
        Shape shape = figure.Shape;
        // Moves all that follows along with the bones, until Cart sets the place back.
        shape.At(shift);
        shape.On(Hips).Tube(10,
            [(new(0, 0.86f, -0.92f), 0), (new(0, 0.83f, -0.74f), 0.34f), (new(0, 0.78f, -0.25f), 0.47f), (new(0, 0.83f, 0.38f), 0.46f),
                (new(0, 0.93f, 0.85f), 0.22f)],
            (u, _) => hide * (0.95f + (0.12f * Wave(u + 0.5f))));
        // A saddle cloth: v bends it over the back from side to side, u runs from front to rear.
        // At v = 0.5 it is 1.3 high, just above the body's 1.25, and its middle at z = -0.08 is
        // where the "ride" bone sits.
        shape.Surface(2, 6, (u, v) => new Vector3(MathF.Cos((0.04f + (0.92f * v)) * MathF.PI) * -0.51f,
            0.8f + (MathF.Sin((0.04f + (0.92f * v)) * MathF.PI) * 0.5f), 0.28f - (u * 0.72f)),
            (u, v) => MathF.Abs(u - 0.5f) > 0.4f || MathF.Abs(v - 0.5f) > 0.44f ? Palette.Gold : Palette.Red);
        shape.On(Head).In(hide).Ball(new(0, 1, 1), new(0.26f, 0.26f, 0.33f), 8, 5);
        shape.In(Palette.Mix(hide, Palette.Paper, 0.5f)).Ball(new(0, 0.89f, 1.26f), new(0.18f, 0.145f, 0.15f), 7, 4);
        foreach (int side in (int[])[-1, 1])
        {
            // The last radius of 0 closes the horn in a point.
            shape.In(Palette.Paper).Tube(5,
            [
                (new(side * 0.12f, 1.18f, 0.98f), 0.085f), (new(side * 0.48f, 1.22f, 0.96f), 0.08f),
                (new(side * 0.72f, 1.36f, 0.82f), 0.055f),
                (new(side * 0.66f, 1.54f, 0.6f), 0),
            ]);
            shape.In(hide * 0.8f).Ball(new(side * 0.34f, 1.03f, 0.9f), new(0.13f, 0.05f, 0.07f), 5, 2);
            shape.In(Palette.Night * 0.6f).Ball(new(side * 0.185f, 1.08f, 1.18f), new(0.04f), 5, 3);
        }
        shape.On(Tail).In(hide * 0.7f).Tube(4,
            [(new(0, 0.36f, -0.98f), 0), (new(0, 0.52f, -0.98f), 0.06f), (new(0, 0.66f, -0.97f), 0.022f), (new(0, 1, -0.86f), 0.03f)]);
        // The tube starts at the ground, so a low v is the hoof.
        Painter hoofed = (_, v) => v < 0.16f ? Palette.Night * 1.3f : hide * 0.9f;
        // The upper end at 0.78 lies inside the body and above the joint at 0.62, so that no gap
        // opens when the leg swings.
        foreach ((int i, Vector3 leg) in legs.Index())
            shape.On(Legs + i)
                .Tube(6, [(leg with { Y = 0 }, 0.11f), (leg with { Y = 0.26f }, 0.095f), (leg with { Y = 0.78f }, 0.17f)], hoofed);
        // Comes last, because it changes the shape's place and detail and doesn't set them back.
        if (hasCart)
            Cart(shape, Wheels);
        return figure.ToGlb();

        static Pose Galloping(float t) =>
            $"hips {6 * Wave(t - 0.2f)} 0 0, hips move 0 {-0.03f + (0.04f * Wave(t + 0.1f))} 0, head {8 - (9 * Wave(t - 0.2f))} 0 0, "
            + $"tail {60 + (18 * Wave(t))} 0 0, {FourLegs(s_gallop, t, [0.3f, 0.4f, 0.7f, 0.8f])}";

        static Pose Plodding(float t)
        {
            // The clip lasts one turn of the wheel, so t counts turns and this counts cycles of
            // steps. At t = 1 the wheels are at 360 degrees and the legs at 3 whole cycles, and
            // the loop closes.
            float steps = t * StepsOfWheel;
            return $"wheels {360 * t} 0 0, hips 0 0 {2 * Wave(steps)}, head {10 + (4 * Wave(steps * 2))} 0 0, "
                + $"tail 10 0 {18 * Wave(steps)}, {FourLegs(s_plod, steps, [0, 0.5f, 0.5f, 0])}";
        }

        // Each leg runs late by its landing, so its own cycle begins when cycles equals that
        // number. Plodding moves the diagonal pairs together: legs 0 and 3 at 0, legs 1 and 2 at
        // 0.5.
        static string FourLegs(Gait gait, float cycles, float[] landings) =>
            string.Join(", ", landings.Select((lands, i) => gait.StiffLeg($"leg{i}", BuffaloLeg, cycles - lands)));
    }

    [Recipe("duck")]
    public static byte[] Duck(JsonObject parameters)
    {
        const int Root = 0, Hips = 1, Head = 2;
        // In the idle clip the sixth power keeps the head nearly still until the wave is close to
        // its top: half a wave gives 0.7 degrees, a full one 42, a short peck. The negative half
        // of the wave turns the head to the sides instead.
        var figure = new Figure(
            new("root", -1, default), new("hips", Root, new(0, 0.22f, 0)), new("head", Hips, new(0, 0.32f, 0.13f)),
            new("wing_l", Hips, new(-0.13f, 0.33f, 0)), new("wing_r", Hips, new(0.13f, 0.33f, 0)),
            new("leg_l", Root, new(-0.07f, DuckLeg, 0)), new("leg_r", Root, new(0.07f, DuckLeg, 0)))
        {
            Shadow = new Vector2(0.34f, 0.4f),
            Clips =
            [
                new("Idle", 3, t => $"head {42 * MathF.Pow(Math.Max(0, Wave(t)), 6)} {30 * Math.Min(0, Wave(t)) * Wave(t * 2)} 0, "
                    + $"hips 0 {4 * Wave(t * 3)} 0"),
                new("Run", s_patter.Seconds, t => $"hips 12 0 {9 * Wave(t)}, hips move 0 {-0.02f * Wave((t * 2) + 0.05f)} 0, "
                    + $"head 6 0 {-7 * Wave(t)}, wing_l 0 0 {-60 - (35 * Wave(t))}, wing_r 0 0 {60 + (35 * Wave(t))}, "
                    + $"{s_patter.StiffLeg("leg_l", DuckLeg, t)}, {s_patter.StiffLeg("leg_r", DuckLeg, t + 0.5f)}") { MinKeys = Gait.Keys },
            ],
        };
        Shape shape = figure.Shape;
        shape.On(Hips).In(Palette.Paper).Tube(8,
            [(new(0, 0.39f, -0.33f), 0), (new(0, 0.27f, -0.17f), 0.125f), (new(0, 0.24f, 0), 0.165f), (new(0, 0.26f, 0.15f), 0.125f),
                (new(0, 0.28f, 0.22f), 0)]);
        // The neck can stay open, since its ends are hidden in the body and the head.
        shape.On(Head).Rod(new(0, 0.3f, 0.12f), new(0, 0.5f, 0.17f), 0.075f, 0.06f, 6, closed: false);
        shape.Ball(new(0, 0.54f, 0.18f), new(0.105f), 8, 5);
        shape.In(Palette.Lantern).Ball(new(0, 0.515f, 0.3f), new(0.058f, 0.026f, 0.08f), 6, 3);
        // Wing and leg are indices in the list of bones above.
        foreach ((int side, int wing, int leg) in new[] { (-1, 3, 5), (1, 4, 6) })
        {
            shape.On(Head).In(Palette.Night).Ball(new(side * 0.075f, 0.575f, 0.24f), new(0.018f), 4, 3);
            shape.On(wing).In(Palette.Mist).Ball(new(side * 0.155f, 0.25f, -0.04f), new(0.035f, 0.1f, 0.16f), 6, 3);
            shape.On(leg).In(Palette.Lantern).Rod(new(side * 0.07f, 0, 0), new(side * 0.07f, 0.14f, 0), 0.014f, 0.014f, 3, closed: false);
            // Centre and half height are both 0.015, so the foot rests on the ground.
            shape.Ball(new(side * 0.07f, 0.015f, 0.04f), new(0.05f, 0.015f, 0.07f), 5, 2);
        }
        return figure.ToGlb();
    }

    private static void Cart(Shape shape, int wheels)
    {
        shape.At(default);
        // The top is at 0.72 + 0.13 = 0.85, where the jars stand. The factor 5.99 gives six
        // planks, 0 to 5, in two shades; with 6, u = 1 would begin a seventh.
        shape.On(0).Box(new(0, 0.72f, -1.05f), new(1.2f, 0.26f, 1.6f), (u, _) => Palette.Wood * (1.35f + (0.15f * ((int)(u * 5.99f) % 2))));
        foreach (int side in (int[])[-1, 1])
        {
            shape.On(0).In(Palette.Wood * 1.3f).Rod(new(side * 0.55f, 0.74f, -0.3f), new(side * 0.5f, 0.95f, 1.5f), 0.04f, 0.035f, 4);
            Vector3 hub = new(side * 0.7f, 0.52f, -1.05f);
            // Each wheel is a flat cone: v = 0 is the rim and v = 1 the hub, pushed out by 0.052.
            // The colours make a rim, a hub and six spokes. Both wheels share one bone and turn as
            // one.
            shape.On(wheels)
                .Sheet(10, 1, (u, v) => hub + (new Vector3(side * 0.1f * v, Circle(u).X * (1 - v), Circle(u).Z * (1 - v)) * 0.52f),
                (u, v) => v is < 0.2f or > 0.75f || (u * 6 % 1) < 0.3f ? Palette.Wood * 1.5f : Palette.DarkWood * 0.6f);
        }
        shape.On(0).Detail = 0.7f;
        foreach (Vector3 foot in (Vector3[])[new(-0.27f, 0.85f, -0.7f), new(0.27f, 0.85f, -0.85f), new(-0.05f, 0.85f, -1.42f)])
        {
            shape.At(foot, 0, 1.05f);
            Things.Jar(shape, Palette.Mix(Palette.Lantern, Palette.Earth, 0.25f));
        }
    }
}
