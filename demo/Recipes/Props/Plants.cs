/*
 * Makes plant models and the leaf texture of the willow. Plant chooses a builder by kind, lets it
 * fill a new shape and exports that; Trunk makes the bare wood separately, and WillowLeaves paints
 * through Textures.Draw. Willow also takes a brightness, so that it can be drawn into a larger
 * shape. Where chance is used, it starts from a fixed seed and gives the same plant on each run;
 * one more or one fewer random call changes what follows it.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>Trees, reeds and the texture of their leaves. Wind and light come from the tree shader.</summary>
internal static class Plants
{
    /// <summary>"kind": "willow", "pine", "branch" (hangs into the picture from above) or "reeds".</summary>
    [Recipe("plant")]
    public static byte[] Plant(JsonObject parameters)
    {
        var shape = new Shape { MaxEdge = 1 };
        // A missing kind becomes an empty text and ends in the exception below, like an unknown
        // one.
        string kind = (string?)parameters["kind"] ?? "";
        (kind switch
        {
            "willow" => (Action<Shape>)(twigs => Willow(twigs, 1)),
            "pine" => Pine,
            "branch" => Branch,
            "reeds" => Reeds,
            _ => throw new ArgumentException($"nobody grows a \"{kind}\""),
        })(shape);
        // Exported without an EveningLight, unlike the trunk, which gets one without lamps.
        return shape.ToGlb(kind, null);
    }

    /// <summary>Bare wood, for the trees that need a trunk: "kind".</summary>
    [Recipe("trunk")]
    public static byte[] Trunk(JsonObject parameters)
    {
        var shape = new Shape { Color = Palette.Earth * 0.8f };
        // Any other kind, or none, gets the single straight trunk.
        if ((string?)parameters["kind"] == "willow")
        {
            shape.Rod(new Vector3(0, -0.2f, 0), new Vector3(0.15f, 1.5f, 0), 0.3f, 0.2f, 8);
            // Both limbs start at 1.4, a little inside the stem that ends at 1.5, so no gap shows
            // at the fork. The stem itself starts 0.2 below the ground.
            shape.Rod(new Vector3(0.15f, 1.4f, 0), new Vector3(-0.3f, 3.1f, 0.1f), 0.2f, 0.12f, 7);
            shape.Rod(new Vector3(0.15f, 1.4f, 0), new Vector3(0.9f, 3, -0.2f), 0.15f, 0.08f, 6);
        }
        else
        {
            shape.Rod(new Vector3(0, -0.2f, 0), new Vector3(0, 2.4f, 0), 0.2f, 0.12f, 7);
        }
        return shape.ToGlb("trunk", new EveningLight([]));
    }

    /// <summary>Hanging twigs with narrow leaves, on a clear sheet.</summary>
    [Recipe("willow leaves")]
    public static byte[] WillowLeaves(JsonObject parameters) => Textures.Draw(256, 512, canvas =>
    {
        var random = new Random(7);
        using var paint = new SKPaint { IsAntialias = true };
        for (int twig = 0; twig < 9; twig++)
        {
            // Twigs are 330 to 499 pixels long and so end inside the sheet of 512; the tip bends
            // by at most 8 pixels to either side.
            float x = 18 + (twig * 27), length = 330 + (random.Next(170)), bend = random.Next(-8, 9);
            for (float y = 4; y < length; y += 13)
            {
                // Share goes from 0 at the top to nearly 1 at the tip. Squared, it leaves the
                // upper twig straight and bends the lower part.
                float share = y / length, at = x + (bend * share * share);
                foreach (int side in (int[])[-1, 1])
                {
                    paint.Color = Palette.ToColor(Palette.Mix(Palette.Moss, Palette.Lantern, 0.1f + (0.2f * (float)random.NextDouble()))
                        * (0.8f + (0.35f * (float)random.NextDouble())));
                    canvas.Save();
                    canvas.Translate(at, y);
                    canvas.RotateDegrees(side * (24 + random.Next(14)));
                    // The leaf hangs from the twig at the moved and turned origin: centre 13
                    // below, half length 14 at the top, so it overlaps the twig by one. Towards
                    // the tip it shrinks to about 2.8 by 10. Save and Restore keep the turn from
                    // adding up over the leaves.
                    canvas.DrawOval(0, 13, 3.8f - share, 14 - (4 * share), paint);
                    canvas.Restore();
                }
            }
        }
    });

    /// <summary>
    /// Brightness changes only the colours, not the random calls, so the strips hang alike at each
    /// value.
    /// </summary>
    public static void Willow(Shape shape, float brightness)
    {
        var random = new Random(11);
        // Strips hang from a dome like a curtain, outside and inside.
        foreach ((float radius, float top, int count, float length) in new[] { (2.1f, 3.6f, 11, 3.1f), (1.25f, 4.3f, 8, 3),
            (0.5f, 4.7f, 4, 2.4f) })
        {
            for (int i = 0; i < count; i++)
            {
                // Each strip may move by up to half a step, so neighbours keep their order around
                // the trunk; its length varies from 75 % to 110 %.
                float angle = (i + (0.5f * (float)random.NextDouble())) * MathF.Tau / count,
                    long_ = length * (0.75f + (0.35f * (float)random.NextDouble()));
                (float sin, float cos) = MathF.SinCos(angle);
                Vector3 outward = new(cos, 0, sin), along = new(-sin, 0, cos);
                float half = 0.75f + (radius * 0.12f);
                shape.Surface(1, 5, (u, v) =>
                {
                    float fall = 1 - v;
                    // V is 1 at the top and 0 at the lower end. The root spreads the strip
                    // quickly, from 0.45 to 1.1 of the radius, and lets it fall steeply after
                    // that. In the outer ring a strip of length 3.1 falls from 4.15 to 0.75.
                    Vector3 place = outward * (radius * (0.45f + (0.65f * MathF.Sqrt(fall))))
                        + new Vector3(0, top + 0.55f - (fall * fall * 0.3f) - (fall * long_), 0);
                    return place + (along * ((u - 0.5f) * 2 * half));
                }, (_, v) => new Vector3(0.75f + (0.45f * v)) * brightness);
            }
        }
    }

    /// <summary>Rounded clouds of needles, the lower ones wider.</summary>
    private static void Pine(Shape shape)
    {
        (Vector3 Middle, float Size)[] clouds =
        [
            (new(-0.9f, 2.6f, 0.2f), 0.95f), (new(0.95f, 2.9f, -0.1f), 0.9f), (new(0, 2.9f, 0.8f), 0.9f), (new(0.1f, 2.8f, -0.8f), 0.85f),
            (new(-0.4f, 3.7f, 0.1f), 0.95f), (new(0.5f, 3.9f, 0), 0.8f), (new(0, 4.6f, 0), 0.7f),
        ];
        foreach ((Vector3 middle, float size) in clouds)
        {
            shape.Surface(11, 6, (u, v) =>
            {
                (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
                (float up, float wide) = MathF.SinCos((v - 0.5f) * MathF.PI);
                // Three whole waves around the cloud, so the seam between u = 0 and u = 1 stays
                // closed. Wide is 0 at the poles and fades the bumps there; the middle's x shifts
                // the waves from cloud to cloud.
                float bump = 1 + (0.07f * MathF.Sin((u * MathF.Tau * 3) + (middle.X * 5)) * wide);
                return middle + (new Vector3(cos * wide * bump, up * 0.72f, sin * wide * bump) * size);
            }, (_, v) => Palette.Mix(Palette.Moss, Palette.River, 0.25f) * (0.5f + (0.6f * v)));
        }
    }

    private static void Branch(Shape shape)
    {
        var random = new Random(4);
        for (int i = 0; i < 9; i++)
        {
            // Strips get longer with i, from about 0.5 at the near end to about 2 at the far one.
            // All hang from height 3.
            float x = (i * 0.33f) + (0.1f * (float)random.NextDouble()), z = (float)random.NextDouble() * 0.5f,
                length = 0.5f + (0.17f * i) + (0.4f * (float)random.NextDouble());
            shape.Surface(1, 4, (u, v) => new Vector3(x + ((u - 0.5f) * 0.6f) + (0.1f * (1 - v) * (1 - v)), 3 - ((1 - v) * length), z),
                (_, v) => new Vector3(0.7f + (0.3f * v)));
        }
    }

    /// <summary>Bent blades and a few brown heads.</summary>
    private static void Reeds(Shape shape)
    {
        // Some draws from this one generator, so the order of its calls below decides the shape of
        // each blade.
        var random = new Random(2);
        float Some(float from, float to) => from + ((to - from) * (float)random.NextDouble());
        for (int i = 0; i < 28; i++)
        {
            Vector3 foot = new(Some(-0.75f, 0.75f), -0.2f, Some(-0.35f, 0.35f));
            float height = Some(0.7f, 1.5f), turn = Some(0, MathF.Tau), bend = Some(0.1f, 0.5f), width = Some(0.022f, 0.036f);
            Vector3 lean = new(MathF.Cos(turn) * bend, 0, MathF.Sin(turn) * bend);
            // V squared bends the blade mostly near its tip, and the width shrinks to 5 % there.
            // The foot lies 0.2 below the ground.
            shape.Surface(1, 3, (u, v) => foot + (lean * v * v) + new Vector3((u - 0.5f) * 2 * width * (1 - (v * 0.95f)), height * v, 0),
                (_, v) => Palette.Mix(Palette.Moss * 0.6f, Palette.Mix(Palette.Moss, Palette.Lantern, 0.25f), v));
            // Blades 0, 6, 12, 18 and 24 go on to get a head: five of 28.
            if (i % 6 != 0)
                continue;
            shape.Color = Palette.Earth;
            shape.Rod(foot + new Vector3(0, 0, 0.02f), foot + new Vector3(0, height + 0.2f, 0.02f), 0.009f, 0.007f, 3);
            // The head covers the end of the stem: it reaches from 0.05 to 0.26 above the blade's
            // height, the stem to 0.2.
            shape.Rod(foot + new Vector3(0, height + 0.05f, 0.02f), foot + new Vector3(0, height + 0.26f, 0.02f), 0.032f, 0.028f, 6);
        }
    }
}
