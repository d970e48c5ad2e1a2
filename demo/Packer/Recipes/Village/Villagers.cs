/*
 * Builds villagers as models with bones, and the pictures that go with them. Figure sends one
 * Shape through Robe, Limbs and Skull, then fills a ModelWriter from it and adds the clips. Shape
 * keeps its Bones and Picture until they are set anew, so a part sets them before its surfaces and
 * the order of these lines matters. Clothes paints the picture that the model's corners point
 * into, so its layout must agree with Swatch, Of and the numbers in Robe and Skull. Portrait draws
 * a flat face with the same Face method as Clothes.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Packer;

/// <summary>
/// People, four heads tall, in robes with wide sleeves. They look towards +z. The picture holds the face in its upper left quarter,
/// plain colours below it, and the robe on its right half.
/// </summary>
internal static class Villagers
{
    /// <summary>
    /// Positions in s_bones; moving a bone there means changing these too. ArmL is shoulderL (6),
    /// so armL is 7 and handL is 9.
    /// </summary>
    private const int Hips = 0, Spine = 1, Chest = 2, Neck = 3, Head = 4, Hair = 5, ArmL = 6, ArmR = 10, LegL = 14, LegR = 17;

    /// <summary>After a shoulder come the upper arm, the elbow and the hand; after a leg the knee and the foot.</summary>
    private static readonly Bone[] s_bones =
    [
        new("hips", -1, new(0, 0.46f, 0)), new("spine", Hips, new(0, 0.56f, 0)), new("chest", Spine, new(0, 0.68f, 0)), new("neck", Chest, new(0, 0.85f, 0)),
        new("head", Neck, new(0, 0.9f, 0)), new("hair", Head, new(0, 1.2f, -0.08f)),
        new("shoulderL", Chest, new(-0.05f, 0.8f, 0)), new("armL", ArmL, new(-0.1f, 0.79f, 0)), new("elbowL", ArmL + 1, new(-0.19f, 0.655f, 0)), new("handL", ArmL + 2, new(-0.265f, 0.53f, 0.02f)),
        new("shoulderR", Chest, new(0.05f, 0.8f, 0)), new("armR", ArmR, new(0.1f, 0.79f, 0)), new("elbowR", ArmR + 1, new(0.19f, 0.655f, 0)), new("handR", ArmR + 2, new(0.265f, 0.53f, 0.02f)),
        new("legL", Hips, new(-0.065f, 0.45f, 0)), new("kneeL", LegL, new(-0.07f, 0.25f, 0.005f)), new("footL", LegL + 1, new(-0.07f, 0.05f, 0)),
        new("legR", Hips, new(0.065f, 0.45f, 0)), new("kneeR", LegR, new(0.07f, 0.25f, 0.005f)), new("footR", LegR + 1, new(0.07f, 0.05f, 0)),
    ];

    /// <summary>
    /// The number of a plain colour is its strip in the lower left quarter of the picture, 32 of
    /// 512 pixels wide. Of points at the strip's middle: Sash is 2, so (2.5 / 8) * 0.5 = 0.156,
    /// which is pixel 80 in the strip from 64 to 96. The array in Clothes must keep this order.
    /// </summary>
    private enum Swatch
    {
        Skin,
        Hair,
        Sash,
        Trousers,
        Shoes,
        Straw,
        Lining,
        Ornament,
    }

    private static readonly Vector3 s_skull = new(0, 1.065f, 0.005f);
    private static readonly Vector3 s_skullSize = new(0.178f, 0.17f, 0.168f);

    /// <summary>
    /// Made once and used by both Clothes and Portrait, so a model and its portrait have the same
    /// skin whatever the wishes are.
    /// </summary>
    private static Vector3 Skin { get; } = Palette.Mix(Palette.Paper, Palette.Mix(Palette.Lantern, Palette.Red, 0.5f), 0.42f) * 1.04f;

    /// <summary>"hair": "knot", "buns", "hat" or "beard"; "clips": the wanted ones, the first is the one that plays by itself; "detail": less than 1 for people far away.</summary>
    public static byte[] Figure(JsonObject wishes)
    {
        // Less than 1 thins out the surfaces, but Shape keeps at least 4 columns or rows where
        // that many were asked: at 0.5 the hair's 28 by 9 becomes 14 by 4.
        var shape = new Shape { Detail = (float?)wishes["detail"] ?? 1 };
        Robe(shape);
        Limbs(shape);
        Skull(shape, (string?)wishes["hair"] ?? "knot");
        var model = new ModelWriter("villager", s_bones);
        // No light is passed, since corners made while Bones is set carry no colour of their own
        // to paint it into.
        shape.Fill(model);
        foreach (JsonNode? clip in wishes["clips"]?.AsArray() ?? ["idle", "walk", "sit"])
            VillagerClips.Add(model, (string)clip!);
        return model.ToGlb();
    }

    /// <summary>
    /// Robe, lining, sash and its two ends keep Cloth as their Bones, so they bend by their place
    /// just as the robe beside them does.
    /// </summary>
    private static void Robe(Shape shape)
    {
        (float Y, float Wide, float Deep)[] rings =
        [
            (0.085f, 0.185f, 0.17f), (0.13f, 0.178f, 0.163f), (0.25f, 0.155f, 0.14f), (0.36f, 0.135f, 0.118f), (0.47f, 0.115f, 0.1f),
            (0.55f, 0.108f, 0.092f), (0.64f, 0.12f, 0.098f), (0.72f, 0.125f, 0.1f), (0.79f, 0.108f, 0.088f), (0.835f, 0.078f, 0.07f), (0.875f, 0.05f, 0.052f),
        ];
        shape.Bones = (place, _, _) => Cloth(place);
        // Stays 0.02 inside the right half, about 10 pixels, so that the colours next to it don't
        // bleed in.
        shape.Picture = (_, u, v) => new Vector2(0.52f + (0.46f * u), 0.02f + (0.96f * v));
        shape.Surface(20, rings.Length - 1, (u, v) => Ring(u, v, 0));
        // The inside of the hem, for whoever looks from below.
        shape.Picture = (_, _, _) => Of(Swatch.Lining, 0.2f);
        // 1 - u turns the surface round to face inwards. 0.1 of v is one step between rings, so
        // the lining climbs from 0.085 to 0.13 and sits 0.012 to 0.022 inside the cloth.
        shape.Surface(16, 1, (u, v) => Ring(1 - u, v * 0.1f, -0.012f - (v * 0.01f)));
        shape.Picture = (_, _, v) => Of(Swatch.Sash, v);
        shape.Surface(18, 3, (u, v) =>
        {
            (float sin, float cos) = Around(u);
            // Even at its edges this makes the sash 0.124 wide, more than the robe's 0.115 at
            // height 0.47, so the cloth doesn't poke through.
            float bulge = 0.012f + (0.012f * MathF.Sin(v * MathF.PI));
            return new Vector3(cos * (0.112f + bulge), 0.485f + (v * 0.075f), sin * (0.097f + bulge));
        });
        // The ends of the sash hang in front.
        foreach (int side in (int[])[-1, 1])
        {
            shape.Surface(1, 3, (u, v) => new Vector3(0.035f + (side * 0.02f) - ((u - 0.5f) * 0.035f), 0.5f - ((1 - v) * (0.17f + (side * 0.02f))), 0.128f + ((1 - v) * 0.026f)));
        }

        Vector3 Ring(float u, float v, float wider)
        {
            float at = v * (rings.Length - 1);
            // The last pair of rings also serves v = 1, where part + 1 would otherwise point past
            // the end. Example: v = 0.25 gives at = 2.5, halfway between rings 2 and 3, at height
            // 0.305.
            int part = Math.Min((int)at, rings.Length - 2);
            (float y, float wide, float deep) = rings[part];
            (float nextY, float nextWide, float nextDeep) = rings[part + 1];
            at -= part;
            (float sin, float cos) = Around(u);
            return new Vector3(cos * (float.Lerp(wide, nextWide, at) + wider), float.Lerp(y, nextY, at), sin * (float.Lerp(deep, nextDeep, at) + wider));
        }
    }

    /// <summary>u = 0.5 is the front; u grows to the right of someone who looks at it.</summary>
    private static (float Sin, float Cos) Around(float u) => MathF.SinCos((u * MathF.Tau) - (MathF.PI / 2));

    /// <summary>Below the sash the cloth follows the legs, above it the back.</summary>
    private static Hold Cloth(Vector3 place)
    {
        if (place.Y < 0.46f)
        {
            // legs grows from 0 at height 0.46 to 1 at 0.3, shins from 0 at 0.3 to 0.8 at 0.18,
            // and right from 0 at x = -0.1 to 1 at 0.1, so the cloth between the legs is shared by
            // both.
            float legs = Smooth((0.46f - place.Y) / 0.16f), shins = 0.8f * Smooth((0.3f - place.Y) / 0.12f), right = Smooth((place.X + 0.1f) / 0.2f);
            // The first bone gets what the others leave. At 0.3 the hips' share has run out, so
            // dropping them below makes no jump and no corner needs more than four bones. At x = 0
            // and height 0.24, shins is 0.4 and right 0.5, which gives 0.3 to each leg and 0.2 to
            // each knee.
            return shins > 0
                ? new Hold(LegL, LegR, right * (1 - shins), LegL + 1, shins * (1 - right), LegR + 1, shins * right)
                : new Hold(Hips, LegL, legs * (1 - right), LegR, legs * right);
        }
        // Each pair takes over where the one before has reached 1: the spine comes in from 0.48 to
        // 0.58, the chest from 0.62 to 0.72, then the neck from 0.83, at most 0.6 so that the
        // collar still follows the chest.
        return place.Y < 0.62f ? new Hold(Hips, Spine, Math.Clamp((place.Y - 0.48f) / 0.1f, 0, 1))
            : place.Y < 0.8f ? new Hold(Spine, Chest, Math.Clamp((place.Y - 0.62f) / 0.1f, 0, 1))
            : new Hold(Chest, Neck, Math.Clamp((place.Y - 0.83f) / 0.08f, 0, 0.6f));
    }

    private static void Limbs(Shape shape)
    {
        foreach ((int arm, int leg, int side) in new[] { (ArmL, LegL, -1), (ArmR, LegR, 1) })
        {
            Vector3 shoulder = s_bones[arm + 1].Place, elbow = s_bones[arm + 2].Place, hand = s_bones[arm + 3].Place;
            // Two directions square to the arm, in which Sleeve draws its circles; ahead points
            // mostly to +z. This needs an arm that doesn't run along z.
            Vector3 way = Vector3.Normalize(hand - shoulder), across = Vector3.Normalize(Vector3.Cross(way, Vector3.UnitZ)), ahead = Vector3.Cross(across, way);

            // A sleeve that opens like a bell; it hangs on the arm by the elbow.
            Hold OnArm(float v) => v < 0.2f ? new Hold(Chest, arm + 1, Math.Clamp((v * 6) - 0.2f, 0, 1)) : new Hold(arm + 1, arm + 2, Math.Clamp((v - 0.42f) * 4, 0, 1));
            // The chest gives way to the upper arm until v = 0.2, and that to the elbow between
            // 0.42 and 0.67: half and half near 0.55, where Sleeve's middle line passes the elbow.
            shape.Bones = (_, _, v) => OnArm(v);
            shape.Picture = (_, u, v) => new Vector2(0.6f + (0.08f * u), 0.55f - (0.3f * v));
            shape.Surface(14, 10, (u, v) => Sleeve(u, v, 1));
            // Trim and lining hang on the elbow bone alone, like the end of the sleeve, so the
            // hand can turn without dragging them along.
            shape.Bones = (_, _, _) => OnArm(1);
            shape.Picture = (_, _, v) => Of(Swatch.Sash, v);
            shape.Surface(14, 1, (u, v) => Sleeve(u, 0.9f + (v * 0.1f), 1.03f));
            shape.Picture = (_, _, v) => Of(Swatch.Lining, v);
            shape.Surface(14, 2, (u, v) => Sleeve(1 - u, 1 - (v * 0.3f), 0.94f));

            shape.Bones = (_, _, _) => new Hold(arm + 3);
            shape.Picture = (_, _, v) => Of(Swatch.Skin, 0.4f + (0.4f * v));
            shape.Ball(hand + (way * 0.012f), new Vector3(0.031f, 0.04f, 0.034f), 10, 7);
            shape.Ball(hand + new Vector3(-side * 0.006f, 0, 0.03f), new Vector3(0.012f, 0.022f, 0.014f), 6, 4);

            // The knee is at 0.25, where both cases give each bone 0.5, so they meet without a
            // jump. From 0.06 above or below it one bone holds alone.
            shape.Bones = (place, _, _) => place.Y > 0.25f ? new Hold(leg, leg + 1, Math.Clamp((0.31f - place.Y) / 0.12f, 0, 0.5f)) : new Hold(leg + 1, leg, Math.Clamp((place.Y - 0.19f) / 0.12f, 0, 0.5f));
            shape.Picture = (_, _, v) => Of(Swatch.Trousers, v);
            shape.Surface(8, 5, (u, v) =>
            {
                (float sin, float cos) = Around(u);
                float radius = 0.04f + (0.008f * v);
                return new Vector3((side * (0.068f - (0.016f * v))) + (cos * radius), 0.05f + (v * 0.34f), sin * radius);
            });
            shape.Bones = (_, _, _) => new Hold(leg + 2);
            shape.Picture = (_, _, v) => Of(Swatch.Shoes, v);
            shape.Surface(10, 5, (u, v) =>
            {
                (float sin, float cos) = Around(u);
                float wide = MathF.Sin((0.15f + (v * 0.85f)) * MathF.PI * 0.98f);
                return new Vector3((side * 0.072f) + (cos * 0.047f * wide), v * 0.075f, 0.022f + (sin * 0.08f * wide) + (sin > 0 ? 0.012f * (1 - v) : 0));
            });

            Vector3 Sleeve(float u, float v, float size)
            {
                (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
                Vector3 middle = v < 0.2f ? Vector3.Lerp(new Vector3(side * 0.045f, 0.785f, 0), shoulder, v * 5)
                    : v < 0.55f ? Vector3.Lerp(shoulder, elbow, (v - 0.2f) / 0.35f)
                    : Vector3.Lerp(elbow, hand, (v - 0.55f) / 0.45f);
                float wide = (0.03f + (0.022f * Smooth(v / 0.2f)) + (0.014f * Smooth((v - 0.2f) / 0.8f))) * size;
                // The last term draws the opening back by 0.022, which leaves the hand in sight.
                return middle + (((across * cos) + (ahead * sin)) * (wide * side)) - (way * 0.022f * v);
            }
        }
    }

    private static void Skull(Shape shape, string hair)
    {
        // The rows of the neck lie at 0.85, 0.895 and 0.94, so only the top one follows the head.
        shape.Bones = (place, _, _) => place.Y < 0.9f ? new Hold(Neck) : new Hold(Head);
        shape.Picture = (_, _, v) => Of(Swatch.Skin, v * 0.5f);
        shape.Surface(10, 2, (u, v) =>
        {
            (float sin, float cos) = Around(u);
            return new Vector3(cos * 0.04f, 0.85f + (v * 0.09f), sin * 0.04f);
        });

        shape.Bones = (_, _, _) => new Hold(Head);
        shape.Picture = (place, _, _) =>
        {
            // Lays the face on from the front, in head radii: 1 is 0.235 of the picture, just
            // inside its quarter. x is turned round because -x is on the right of someone who
            // looks at the face. The back of the head gets the same face, but the hair covers its
            // features.
            Vector3 at = (place - s_skull) / s_skullSize;
            return new Vector2(0.25f - (at.X * 0.235f), 0.75f + (at.Y * 0.235f));
        };
        shape.Surface(20, 14, (u, v) => OnSkull(u, (v - 0.5f) * MathF.PI, 1));
        shape.Picture = (_, _, v) => Of(Swatch.Skin, 0.3f + (v * 0.4f));
        foreach (int side in (int[])[-1, 1])
            shape.Ball(s_skull + new Vector3(side * 0.176f, -0.018f, -0.005f), new Vector3(0.02f, 0.036f, 0.026f), 8, 6);

        shape.Picture = (_, u, v) => Of(Swatch.Hair, 0.15f + (0.7f * v) + (0.07f * MathF.Sin(u * 60)));
        shape.Surface(28, 9, (u, v) =>
        {
            // The parting is high above the face; at the back the hair reaches the neck.
            float fromFront = MathF.Abs(u - 0.5f) * 2;
            // The lower edge of the hair, as an angle above the head's middle: 0.62 in front, 0.2
            // at the sides, where fromFront is 0.42 to 0.5, and -0.95 from 0.7 to the back.
            float line = 0.62f - (0.42f * Smooth(fromFront / 0.42f)) - (1.15f * Smooth((fromFront - 0.5f) / 0.2f));
            // 1 at the edge, so the hair starts on the skin without a gap, and 1.085 from v = 0.2
            // on.
            float thick = 1.0f + (0.085f * MathF.Sqrt(Math.Min(1, v * 5)));
            return OnSkull(u, float.Lerp(line, MathF.PI / 2, v), thick);
        });
        // Anything but "buns" and "hat" gets the knot, "beard" and unknown words included.
        switch (hair)
        {
            case "buns":
                foreach (int side in (int[])[-1, 1])
                {
                    Vector3 bun = s_skull + new Vector3(side * 0.125f, 0.155f, -0.03f);
                    // Set again for each bun, since Ribbon leaves Picture at its own colour.
                    shape.Picture = (_, _, v) => Of(Swatch.Hair, 0.2f + (0.6f * v));
                    shape.Ball(bun, new Vector3(0.062f, 0.058f, 0.06f), 12, 8);
                    Ribbon(shape, bun - new Vector3(side * 0.03f, 0.036f, 0), 0.05f);
                }
                break;
            case "hat":
                Hat(shape);
                break;
            default:
                // Knot and ribbon hang on the hair bone, so they can move apart from the head.
                shape.Bones = (_, _, _) => new Hold(Hair);
                shape.Picture = (_, _, v) => Of(Swatch.Hair, 0.2f + (0.6f * v));
                shape.Ball(s_skull + new Vector3(0, 0.21f, -0.035f), new Vector3(0.058f, 0.052f, 0.058f), 12, 8);
                Ribbon(shape, s_skull + new Vector3(0, 0.176f, -0.035f), 0.043f);
                break;
        }
        if (hair == "beard")
        {
            // Back to the head, as the knot has left Bones on the hair bone.
            shape.Bones = (_, _, _) => new Hold(Head);
            shape.Picture = (_, _, v) => Of(Swatch.Hair, 0.25f + (0.6f * v));
            shape.Surface(8, 6, (u, v) =>
            {
                (float sin, float cos) = Around(u);
                float wide = MathF.Sqrt(v) * (1 - (v * 0.15f));
                return s_skull + new Vector3(cos * 0.095f * wide, -0.31f + (0.23f * v), 0.105f + (sin * 0.055f * wide));
            });
        }
    }

    /// <summary>
    /// Eases from 0 to 1 with level ends, so shares of bones start and stop without a crease: 0.25
    /// gives 0.156. Callers pass values outside 0 to 1 and rely on the clamp.
    /// </summary>
    private static float Smooth(float share)
    {
        share = Math.Clamp(share, 0, 1);
        return share * share * (3 - (2 * share));
    }

    /// <summary>
    /// Uses the Bones that the caller has set, and leaves Picture changed.
    /// </summary>
    private static void Ribbon(Shape shape, Vector3 middle, float radius)
    {
        shape.Picture = (_, _, v) => Of(Swatch.Ornament, v);
        shape.Surface(10, 2, (u, v) =>
        {
            (float sin, float cos) = Around(u);
            float wide = radius + (0.007f * MathF.Sin(v * MathF.PI));
            return middle + new Vector3(cos * wide, (v - 0.5f) * 0.026f, sin * wide);
        });
    }

    private static void Hat(Shape shape)
    {
        shape.Bones = (_, _, _) => new Hold(Head);
        Vector3 middle = s_skull + new Vector3(0, 0.075f, -0.012f);
        // Two cones, so the hat shows from above and from below: the inner one is turned round by
        // 1 - u and lies 0.012 lower.
        foreach (bool inside in (bool[])[false, true])
        {
            shape.Picture = (_, u, v) => Of(Swatch.Straw, inside ? 0.05f : 0.35f + (0.5f * v) + (0.12f * MathF.Sin(v * 42)));
            shape.Surface(24, 6, (u, v) =>
            {
                (float sin, float cos) = Around(inside ? 1 - u : u);
                float wide = 0.335f * (1 - v), sunk = inside ? 0.012f : 0;
                return middle + new Vector3(cos * wide, (0.2f * MathF.Pow(v, 0.85f)) - sunk, sin * wide);
            });
        }
    }

    /// <summary>
    /// u runs around the head, and height is an angle in radians from -π/2 below to π/2 on top.
    /// thick is 1 for the skin and more for hair that lies on it.
    /// </summary>
    private static Vector3 OnSkull(float u, float height, float thick)
    {
        (float sin, float cos) = Around(u);
        (float up, float wide) = MathF.SinCos(height);
        // Full cheeks, a small chin.
        float cheeks = 1 + (0.05f * MathF.Exp(-8 * (up + 0.3f) * (up + 0.3f))) - (0.1f * Math.Max(0, -up - 0.55f));
        return s_skull + (new Vector3(cos * wide * cheeks, up, sin * wide) * s_skullSize * thick);
    }

    /// <summary>A point of a plain colour, which is a little darker below.</summary>
    private static Vector2 Of(Swatch swatch, float height) =>
        new((((int)swatch + 0.5f) / 8) * 0.5f, 0.03f + (0.42f * Math.Clamp(height, 0, 1)));

    /// <summary>The picture of a figure: "robe", "sash", "trousers", "ribbon" as colours of the palette, "hair" ("night").</summary>
    public static byte[] Clothes(JsonObject wishes) => Pictures.Draw(512, 512, canvas =>
    {
        Vector3 robe = Color("robe", "red"), sash = Color("sash", "lantern"), hair = Color("hair", "night");
        // Without the wish the hair is a dark mix instead of plain night, the same one that
        // Portrait uses.
        if ((string?)wishes["hair"] is null)
            hair = Palette.Mix(Palette.Night, Palette.Earth, 0.45f) * 0.7f;
        Vector3[] swatches = [Skin, hair, sash, Color("trousers", "river"), Palette.Mix(Palette.Night, Palette.Earth, 0.5f), Palette.Mix(Palette.Lantern, Palette.Paper, 0.35f) * 0.9f, Palette.Mix(robe, Palette.Night, 0.45f), Color("ribbon", "red")];
        using var paint = new SKPaint { IsAntialias = true };
        for (int i = 0; i < swatches.Length; i++)
        {
            for (int y = 256; y < 512; y++)
            {
                paint.Color = Palette.ToColor(swatches[i] * float.Lerp(1.08f, 0.78f, (y - 256) / 255f));
                canvas.DrawRect(i * 32, y, 32, 1, paint);
            }
        }
        Face(canvas, Skin, hair);
        RobeCloth(canvas, robe, sash);

        Vector3 Color(string part, string otherwise)
        {
            SKColor color = Palette.Find(wishes[part], otherwise);
            return new Vector3(color.Red, color.Green, color.Blue) / 255;
        }
    });

    /// <summary>A face in a round frame: "robe" ("red"), "ribbon" ("lantern"), "size" (96).</summary>
    public static byte[] Portrait(JsonObject wishes)
    {
        int size = (int?)wishes["size"] ?? 96;
        return Pictures.Draw(size, size, canvas =>
        {
            // What follows is drawn as if the picture were 256 wide, the size that Face works in:
            // at 96 the scale is 0.375.
            canvas.Scale(size / 256f);
            using var paint = new SKPaint { IsAntialias = true, Color = Palette.ToColor(Palette.Mix(Palette.Night, Palette.River, 0.5f)) };
            canvas.DrawCircle(128, 128, 124, paint);
            canvas.Save();
            using SKPath frame = SKPath.ParseSvgPathData("M 4 128 A 124 124 0 1 1 252 128 A 124 124 0 1 1 4 128 Z");
            // Holds until the last Restore, so shoulders and hair can't reach past the circle,
            // while the ring is drawn free of it.
            canvas.ClipPath(frame, SKClipOperation.Intersect, true);
            paint.Color = Palette.Find(wishes["robe"], "red");
            canvas.DrawOval(128, 262, 96, 62, paint);
            Vector3 hair = Palette.Mix(Palette.Night, Palette.Earth, 0.45f) * 0.7f;
            paint.Color = Palette.ToColor(hair);
            canvas.DrawCircle(128, 34, 27, paint);
            canvas.DrawOval(128, 122, 92, 88, paint);
            using (SKPath head = SKPath.ParseSvgPathData("M 48 128 A 80 76 0 1 1 208 128 A 80 76 0 1 1 48 128 Z"))
            {
                canvas.Save();
                canvas.ClipPath(head, SKClipOperation.Intersect, true);
                Face(canvas, Skin, hair);
                canvas.Restore();
            }
            canvas.Save();
            // Cuts the oval off at 92, which leaves a straight fringe over the forehead. paint
            // still has the hair's colour, since Face uses a paint of its own.
            canvas.ClipRect(new SKRect(0, 0, 256, 92));
            canvas.DrawOval(128, 108, 90, 74, paint);
            canvas.Restore();
            paint.Color = Palette.Find(wishes["ribbon"], "lantern");
            canvas.DrawRoundRect(106, 50, 44, 9, 4, 4, paint);
            canvas.Restore();
            (paint.IsStroke, paint.StrokeWidth, paint.Color) = (true, 8, Palette.Find("lantern", ""));
            canvas.DrawCircle(128, 128, 122, paint);
        });
    }

    /// <summary>In the upper left quarter; the middle is the tip of the nose.</summary>
    private static void Face(SKCanvas canvas, Vector3 skin, Vector3 hair)
    {
        canvas.Save();
        // Clear fills whatever the clip allows, so without this line it would wipe the strips that
        // Clothes has drawn.
        canvas.ClipRect(new SKRect(0, 0, 256, 256));
        canvas.Clear(Palette.ToColor(skin));
        using var paint = new SKPaint { IsAntialias = true };
        SKColor blush = Palette.ToColor(Palette.Red, 0.34f), dark = Palette.ToColor(Palette.Mix(Palette.Night, Palette.Earth, 0.35f) * 0.75f);
        foreach (int side in (int[])[-1, 1])
        {
            float x = 128 + (side * 46);
            using (SKShader soft = SKShader.CreateRadialGradient(new SKPoint(128 + (side * 62), 166), 26, [blush, blush.WithAlpha(0)], SKShaderTileMode.Clamp))
            {
                paint.Shader = soft;
                canvas.DrawCircle(128 + (side * 62), 166, 26, paint);
                // While a shader is set it replaces the colour, so it must go before the eyes are
                // filled and before it is disposed.
                paint.Shader = null;
            }
            paint.Color = dark;
            canvas.DrawOval(x, 138, 11.5f, 16, paint);
            paint.Color = Palette.ToColor(Palette.Mix(Palette.Earth, Palette.Lantern, 0.25f), 0.75f);
            canvas.DrawOval(x, 145, 7.5f, 7, paint);
            paint.Color = SKColors.White.WithAlpha(240);
            canvas.DrawCircle(x - 3.5f, 131.5f, 4.2f, paint);
            canvas.DrawCircle(x + 4, 144, 1.9f, paint);

            paint.IsStroke = true;
            paint.StrokeCap = SKStrokeCap.Round;
            paint.Color = dark;
            paint.StrokeWidth = 3.6f;
            // Multiplying by side mirrors the curve: for side = 1, x is 174 and the lid runs from
            // 162 near the nose to 189.
            Draw(canvas, paint, $"M {x - (side * 12)} 127 Q {x + (side * 2)} 116 {x + (side * 15)} 129");
            paint.Color = Palette.ToColor(hair * 1.1f);
            paint.StrokeWidth = 4.5f;
            Draw(canvas, paint, $"M {x - (side * 13)} 104 Q {x + (side * 3)} 96 {x + (side * 17)} 103");
            paint.IsStroke = false;
        }
        paint.Color = Palette.ToColor(Palette.Mix(skin, Palette.Red, 0.35f));
        canvas.DrawOval(128, 158, 4.5f, 3, paint);
        paint.IsStroke = true;
        paint.StrokeWidth = 3.4f;
        paint.Color = Palette.ToColor(Palette.Mix(Palette.Red, Palette.Earth, 0.45f));
        Draw(canvas, paint, $"M 113 177 Q 128 191 143 177");
        canvas.Restore();
    }

    /// <summary>The right half: once around the body from the back over the left side, from the hem below to the neck.</summary>
    private static void RobeCloth(SKCanvas canvas, Vector3 robe, Vector3 trim)
    {
        canvas.Save();
        canvas.ClipRect(new SKRect(256, 0, 512, 512));
        using var paint = new SKPaint { IsAntialias = true };
        for (int y = 0; y < 512; y++)
        {
            paint.Color = Palette.ToColor(robe * float.Lerp(1.06f, 0.84f, y / 511f));
            canvas.DrawRect(256, y, 256, 1, paint);
        }
        paint.Color = Palette.ToColor(trim);
        // The model counts v from below, so the trim ends near the robe's second ring, at a height
        // of about 0.13, with the dark hem under it.
        canvas.DrawRect(256, 452, 256, 22, paint);
        paint.Color = Palette.ToColor(Palette.Mix(robe, Palette.Night, 0.35f));
        canvas.DrawRect(256, 474, 256, 38, paint);

        // The right side lies over the left one, edged with a light band.
        const float Middle = 384;
        paint.IsStroke = true;
        paint.StrokeWidth = 13;
        // First both lines dark and wide, then both light and narrower: 3 pixels of dark remain on
        // each side as a shadow.
        foreach ((SKColor color, float width) in new[] { (Palette.ToColor(Palette.Mix(robe, Palette.Night, 0.4f)), 19f), (Palette.ToColor(Palette.Paper * 0.96f), 13f) })
        {
            (paint.Color, paint.StrokeWidth) = (color, width);
            // Middle is 0.75 of the picture's width, which Robe gives to u = 0.5, the front.
            Draw(canvas, paint, $"M {Middle - 46} 0 L {Middle + 6} 150");
            Draw(canvas, paint, $"M {Middle + 46} 0 L {Middle - 14} 190 L {Middle - 18} 452");
        }
        canvas.Restore();
    }

    /// <summary>A line in the words of SVG.</summary>
    private static void Draw(SKCanvas canvas, SKPaint paint, FormattableString line)
    {
        using SKPath path = SKPath.ParseSvgPathData(FormattableString.Invariant(line));
        // Invariant has written fractions with a point whatever the machine's language, as SVG
        // needs.
        canvas.DrawPath(path, paint);
    }
}
