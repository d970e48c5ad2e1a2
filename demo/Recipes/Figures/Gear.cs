/*
 * Builds what a player holds or wears as models: swords, wings, an aura, a fishing rod and an
 * empty one. A recipe makes a Figure, gives it clips if the piece moves, draws on its Shape and
 * returns the bytes of ToGlb. The Shape keeps its bone, colour, skinning and placement from call
 * to call, so these must be set before the pieces they are for. Blade draws on a Shape handed to
 * it, and so serves Sword as well as the sword that People puts into a hand.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

/// <summary>What a player holds and wears. Each piece has its origin where it hangs on his bone.</summary>
internal static class Gear
{
    /// <summary>"golden": the warden's. "size" (1). "circles": it flies about by itself, as a hidden weapon.</summary>
    [Recipe("sword")]
    public static byte[] Sword(JsonObject parameters)
    {
        bool circles = (bool?)parameters["circles"] ?? false;
        // Only the circling sword needs a clip. There t is the share of the 3 seconds that has
        // passed, so 360 * t is one whole turn and the end meets the start.
        Figure figure = !circles ? new Figure() : new Figure(new Bone("root", -1, default))
        {
            Clips = [new("Idle", 3, t => $"root 75 {360 * t} 0, root move 0 {0.25f + (0.08f * Wave(t))} 0")],
        };
        // Blade draws in fixed units, so the size has to be in the placement before it is called.
        figure.Shape.At(default, 0, (float?)parameters["size"] ?? 1);
        Blade(figure.Shape, (bool?)parameters["golden"] ?? false);
        return figure.ToGlb();
    }

    /// <summary>The client shows no player without a weapon, so an empty hand holds this.</summary>
    [Recipe("nothing")]
    public static byte[] Nothing(JsonObject parameters) => new Figure().ToGlb();

    /// <summary>
    /// Lies along +z with the grip around the origin. It sets colours but neither bone nor
    /// placement; the caller must have chosen those.
    /// </summary>
    public static void Blade(Shape shape, bool golden)
    {
        Vector3 steel = golden ? Palette.Gold * 1.1f : Palette.Mist * 1.15f;
        (float Z, float Width)[] outline = [(0.12f, 0.045f), (0.8f, 0.055f), (1, 0)];
        // Rounding picks an outline point: v = 0, 0.5 and 1 give 0, 1 and 2. The added v * 0.01f
        // keeps rows that round to the same point apart. With 3.99 instead of 4, u = 1 stays in
        // the last facet, 3.
        shape.Surface(4, 2, (u, v) =>
        {
            (float z, float width) = outline[(int)MathF.Round(v * 2)];
            return new Vector3(Circle(u).Z * width * 0.55f, Circle(u).X * width, z + (v * 0.01f));
        }, (u, _) => steel * ((int)(u * 3.99f) % 2 == 0 ? 1 : 0.8f));
        shape.In(Palette.Gold).Ball(new(0, 0, 0.11f), new(0.05f, 0.115f, 0.035f), 4, 3);
        shape.In(Palette.Red * 0.9f).Rod(new(0, 0, 0.1f), new(0, 0, -0.15f), 0.024f, 0.028f, 4);
    }

    /// <summary>Feathers of light. They beat to the body's clips of the same names.</summary>
    [Recipe("wings")]
    public static byte[] Wings(JsonObject parameters)
    {
        // The loop below draws on bones 1 and 2 by number, so their order here matters.
        var figure = new Figure(new("root", -1, default), new("left", 0, new(-0.05f, 0, 0)), new("right", 0, new(0.05f, 0, 0)))
        {
            Clips = [Beating("Idle", 2.4f, 22, 9), Beating("Run", 0.5f, 44, 14), Beating("Jump1", 0.35f, 8, 30),
                Beating("Jump4", 0.35f, 8, 30)],
        };
        Shape shape = figure.Shape;
        shape.Emissive = true;
        foreach ((int bone, int side) in new[] { (1, -1), (2, 1) })
        {
            // The feathers fan from 0.72 radians down to 0.72 - 6 * 0.25 = -0.78, while their
            // length factor falls from 1.4 to 0.65.
            for (int i = 0; i < 7; i++)
            {
                (float up, float outward) = MathF.SinCos(0.72f - (i * 0.25f));
                Vector3 way = new Vector3(side * outward, up, -0.1f - (i * 0.045f)) * (1.4f - (i * 0.125f));
                Vector3 across = Vector3.Normalize(new Vector3(-side * up, outward, 0.5f)) * 0.115f;
                float shade = 1 - (0.07f * (i % 2));
                // The sine makes the feather narrow at both ends and widest near v = 0.64; the
                // term v * (1 - v) * 3 shifts both edges alike and so curves it.
                shape.On(bone).Sheet(1, 4, (u, v) =>
                    (way * v) + (across * (((u * 2) - 1) * MathF.Sin(MathF.Pow(v, 1.5f) * 3.1f) + (v * (1 - v) * 3))),
                    (_, v) => Palette.Mix(Palette.Lantern, Palette.Paper, Smooth(v * 1.3f)) * shade);
            }
        }
        return figure.ToGlb();

        // Opposite signs mirror the wings: where Wave is 1, Idle turns them by -31 and 31 degrees,
        // from 22 + 9.
        static Clip Beating(string name, float seconds, float folded, float beat) => new(name, seconds, t =>
            $"left 0 {-folded - (beat * Wave(t))} {-beat * 0.6f * Wave(t + 0.2f)}, "
                + $"right 0 {folded + (beat * Wave(t))} {beat * 0.6f * Wave(t + 0.2f)}");
    }

    /// <summary>Arcs of light that circle a player's feet.</summary>
    [Recipe("aura")]
    public static byte[] Aura(JsonObject parameters)
    {
        var figure = new Figure(new Bone("root", -1, default)) { Clips = [new("Idle", 1.5f, t => $"root 0 {-360 * t} 0")] };
        (figure.Shape.Emissive, figure.Shape.Alpha) = (true, (u, v) => u * u * (1 - MathF.Abs((2 * v) - 1)));
        // Arc i starts at i / 3 of a turn and covers 0.9 / 3 = 0.3 of one, which leaves a gap. Its
        // alpha grows from 0 at u = 0, so it trails off at that end.
        for (int i = 0; i < 3; i++)
            figure.Shape.In(Palette.Gold)
                .Surface(8, 2, (u, v) => (Circle((i + (u * 0.9f)) / 3) * (0.55f + (0.22f * v))) with { Y = 0.15f + (u * 0.5f) });
        return figure.ToGlb();
    }

    /// <summary>
    /// With line and float. In the clips of the fishing steps its tip bends, and the line sinks or runs out so far that the float
    /// stays on the water.
    /// </summary>
    [Recipe("fishing rod")]
    public static byte[] Rod(JsonObject parameters)
    {
        // These are the places of the bones in the Figure below and must follow their order.
        const int Tip = 1, Line = 2, Float = 3;
        Vector3 end = new(-0.5f, 0.35f, 2.5f), way = new(0.5f, -2.55f, 2), bob = end + way;
        (float Seconds, float Bend, float Shake, float Sinks, float RunsOut)[] steps =
            [(1.2f, 0, 0, 12, 0), (3, 2, 1, 35, 0), (1, 9, 5, 3, 0), (0.8f, 24, 4, 47, 0.54f), (1.4f, 12, 2, 0, 0), (1.5f, 4, 0, 8, 0)];
        var figure = new Figure(new("grip", -1, default), new("tip", 0, end * 0.45f), new("line", Tip, end), new("float", Line, bob))
        {
            Clips = [.. steps.Select((step, i) => new Clip($"DiaoYu{i + 1}", step.Seconds, t =>
                $"tip {step.Bend + (step.Shake * Wave(t * 3))} 0 0, line {step.Sinks} 0 0, "
                + $"float move {way.X * step.RunsOut} {way.Y * step.RunsOut} {way.Z * step.RunsOut}"))],
        };
        Shape shape = figure.Shape;
        // The weight moves from grip to tip between v = 0.3 and 0.7, so the rod bends in its
        // middle and the handle stays stiff.
        shape.Skinning = (_, v) => new Skin(0, Tip, Smooth((v - 0.3f) * 2.5f));
        shape.In(Palette.Straw).Tube(4, [(end * -0.12f, 0.026f), (end * 0.3f, 0.024f), (end * 0.65f, 0.018f), (end, 0.011f)]);
        // Weighted by v itself, the line stretches evenly when the float moves away from the rod's
        // end.
        shape.Skinning = (_, v) => new Skin(Line, Float, v);
        shape.In(Palette.Mist).Rod(end, bob, 0.007f, 0.007f, 3, closed: false);
        shape.On(Float).Ball(bob, new(0.07f, 0.09f, 0.07f), 6, 4, (_, v) => v > 0.5f ? Palette.Red * 1.2f : Palette.Paper);
        return figure.ToGlb();
    }
}
