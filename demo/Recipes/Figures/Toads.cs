/*
 * Builds a toad as a binary model from its JSON parameters: skeleton, painted body and clips. Toad
 * scales the bones, lets Body and, for the boss, GlowingWarts draw on one Shape, then has the
 * Figure write everything out. Body and warts are drawn in units of a toad one wide. The Shape
 * keeps its bone, colour and other settings from call to call, so the order of drawing matters.
 * Clips scales its movements itself, through Lifted.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

/// <summary>Pale toads with golden eyes on top. They are built one unit wide; the boss is the same at four times the size.</summary>
internal static class Toads
{
    /// <summary>
    /// Indices into s_bones, so both have to keep the same order.
    /// </summary>
    private const int Root = 0, Hips = 1, Head = 2, Throat = 3, Tongue = 4, ArmL = 5, ArmR = 6, LegL = 7, LegR = 8;
    private const float BossSize = 4, Speed = 2.5f;

    /// <summary>
    /// Positions are measured from the model's origin, not from the parent; Body uses those of the
    /// arms directly as the ends of its tubes.
    /// </summary>
    private static readonly Bone[] s_bones =
    [
        new("root", -1, default), new("hips", Root, new(0, 0.25f, -0.1f)), new("head", Hips, new(0, 0.42f, 0.02f)),
        new("throat", Hips, new(0, 0.28f, 0.3f)), new("tongue", Hips, new(0, 0.41f, 0.2f)),
        new("arm_l", Hips, new(-0.27f, 0.3f, 0.22f)), new("arm_r", Hips, new(0.27f, 0.3f, 0.22f)),
        new("leg_l", Hips, new(-0.3f, 0.22f, -0.2f)), new("leg_r", Hips, new(0.3f, 0.22f, -0.2f)),
        new("mouth", Head, new(0, 0.42f, 0.5f)), new("back", Hips, new(0, 0.6f, -0.15f)),
    ];

    private static readonly Vector3 s_skin = Palette.Mix(Palette.Moss, Palette.Paper, 0.4f) * new Vector3(1.02f, 1.12f, 0.95f);
    private static readonly Vector3 s_belly = Palette.Mix(Palette.Paper, Palette.Lantern, 0.2f);

    /// <summary>From the belly to where the lantern shines through.</summary>
    private static readonly Vector3 s_glowing = Vector3.Normalize(new Vector3(0, 1, -0.45f));

    /// <summary>"boss": the one that swallowed the lantern, which shines through its back. "size": how wide it is.</summary>
    /// <remarks>A monster takes clicks one unit wide, times its row's scale. So the boss that fights is built small and scaled.</remarks>
    [Recipe("toad")]
    public static byte[] Toad(JsonObject parameters)
    {
        bool isBoss = (bool?)parameters["boss"] ?? false;
        float size = (float?)parameters["size"] ?? (isBoss ? BossSize : 1);
        // The bones are copied with scaled positions, so the shared s_bones stay one unit wide for
        // the next call.
        var figure = new Figure([.. s_bones.Select(bone => bone with { Position = bone.Position * size })])
        {
            // A boss built at size 1 gets a speed of 0.625, which is 2.5 again once it is scaled
            // by 4. Other toads keep 2.5 at any size.
            Shadow = new Vector2(0.78f * size),
            Clips = Clips(size, isBoss ? size / BossSize * Speed : Speed),
        };
        Shape shape = figure.Shape;
        shape.At(default, 0, size);
        shape.Detail = isBoss ? 1.7f : 1;
        Body(shape, isBoss);
        // Has to follow Body: the warts switch the shape to Emissive and leave it so, and whatever
        // came next would end up in the glowing mesh.
        if (isBoss)
            GlowingWarts(shape);
        return figure.ToGlb();
    }

    private static void Body(Shape shape, bool isBoss)
    {
        Vector3 skin = isBoss ? s_skin * new Vector3(0.86f, 0.9f, 0.95f) : s_skin;
        shape.On(Hips).Texels = 128;
        // The colour function gets a point on the unit sphere, so the limits in Trunk and Hide are
        // directions on the ball, not places in the model.
        shape.Ball(new(0, 0.31f, -0.08f), new(0.41f, 0.3f, 0.44f), 12, 7, (u, v) => Trunk(Shape.OnSphere(u, v)));
        shape.Texels = 64;
        // The head is a lid on the jaw: both are red inside.
        shape.On(Head).Surface(12, 4, (u, v) => Lid(u, v, 0.21f), (u, v) => v < 0.09f ? skin * 0.45f
            : Hide(Shape.OnSphere(u, 0.62f + (v * 0.38f))));
        // The roof of the mouth, from the lid's rim to a point in the middle. Still on the head,
        // so it opens with it; u runs backwards to make it face down.
        shape.In(Palette.Red * 0.6f).Surface(12, 1, (u, v) => Vector3.Lerp(Lid(1 - u, 0, 0), new Vector3(0, 0.42f, 0.2f), v));
        // The negative height mirrors the lid below the same rim, so the closed mouth has no gap.
        // Running v backwards undoes the mirroring of the faces, which would otherwise point
        // inwards.
        shape.On(Hips).In(s_belly).Surface(12, 3, (u, v) => Lid(u, 1 - v, -0.2f));
        shape.In(Palette.Red * 0.75f).Surface(12, 1, (u, v) => Vector3.Lerp(Lid(u, 0, 0), new Vector3(0, 0.4f, 0.2f), v));
        shape.On(Throat).In(s_belly * 1.03f).Ball(new(0, 0.27f, 0.3f), new(0.17f, 0.11f, 0.15f), 9, 6);
        // The tube starts at the tongue bone, so scaling along z stretches it out of the mouth:
        // 0.25 long at rest, about 2.4 at the 9.5 of Attack2.
        shape.On(Tongue).In(Palette.Blossom * 0.95f)
            .Tube(5, [(new(0, 0.41f, 0.2f), 0.04f), (new(0, 0.41f, 0.42f), 0.045f), (new(0, 0.41f, 0.45f), 0)]);
        foreach ((int side, int arm, int leg) in new[] { (-1, ArmL, LegL), (1, ArmR, LegR) })
        {
            // Multiplying by mirror flips x for the left side. The gaze points outwards, up and
            // ahead.
            Vector3 mirror = new(side, 1, 1), gaze = Vector3.Normalize(new Vector3(side * 0.35f, 0.45f, 0.8f));
            shape.On(Head).Ball(new Vector3(0.19f, 0.62f, 0.26f) * mirror, new Vector3(0.115f), 8, 5, (u, v) =>
                Eye(Shape.OnSphere(u, v), gaze));
            // From the foot over the elbow to the shoulder. The bone's position already lies on
            // its own side and must not be mirrored.
            shape.On(arm).In(skin * 0.92f).Tube(5,
                [(new Vector3(0.3f, 0.02f, 0.33f) * mirror, 0.045f), (new Vector3(0.38f, 0.17f, 0.24f) * mirror, 0.06f),
                    (s_bones[arm].Position, 0.08f)]);
            Foot(new Vector3(0.3f, 0.03f, 0.38f) * mirror, 0.1f);
            shape.On(leg).Ball(new Vector3(0.39f, 0.19f, -0.2f) * mirror, new(0.14f, 0.18f, 0.24f), 7, 4, (u, v) =>
                Hide(Shape.OnSphere(u, v)));
            Foot(new Vector3(0.47f, 0.03f, -0.02f) * mirror, 0.14f);
        }

        // Sets no bone, so the foot hangs on the one chosen last; call it right after drawing the
        // arm or leg it belongs to.
        void Foot(Vector3 at, float length) =>
            shape.In(Palette.Mix(skin, Palette.Lantern, 0.35f)).Ball(at, new Vector3(0.095f, 0.04f, length), 5, 2);

        // Its front lies in the mouth.
        Vector3 Trunk(Vector3 at) => at is { Z: > 0.48f, Y: > 0.3f } ? Palette.Red * 0.4f
            : Palette.Mix(Hide(at), Palette.Gold * 1.1f, isBoss ? Smooth((Vector3.Dot(at, s_glowing) - 0.55f) * 2.4f) : 0);

        Vector3 Hide(Vector3 at)
        {
            // The factor 14 makes the spots' edges sharp: the argument goes from 0 to 1 while the
            // noise rises from 0.62 to about 0.69.
            float spots = Smooth((Value(new Vector2(at.X, at.Z) * 4.2f + new Vector2(at.Y * 2, 7), 3) - 0.62f) * 14);
            Vector3 back = Palette.Mix(skin, Palette.Moss * 0.95f, spots * 0.8f);
            // The belly's colour gives way to the back's between heights -0.3 and 0.03. A strip
            // within 0.06 of the middle stays pale all the way.
            return Palette.Mix(s_belly, MathF.Abs(at.X) < 0.06f ? s_belly : back, Smooth((at.Y + 0.3f) * 3));
        }

        Vector3 Eye(Vector3 at, Vector3 gaze)
        {
            float facing = Vector3.Dot(at, gaze);
            // Facing is the cosine of the angle to the gaze. 0.3 is lid, 0.45 the dark rim and 0.6
            // gold; 0.9 is pupil only within 0.16 of the gaze's height, which makes the pupil a
            // level slit.
            return facing < 0.42f ? skin : facing < 0.5f ? Palette.Night
                : facing > 0.8f && MathF.Abs(at.Y - gaze.Y) < 0.16f ? Palette.Night * 0.6f : Palette.Lantern * 1.15f;
        }

        // Half an ellipsoid: v = 0 is the rim, where the height has no effect, and v = 1 the top.
        // Lid, jaw and the inside of the mouth share that rim.
        static Vector3 Lid(float u, float v, float height) =>
            new Vector3(0, 0.41f, 0.2f) + (Shape.OnSphere(u, 0.5f + (v / 2)) * new Vector3(0.37f, height, 0.33f));
    }

    private static void GlowingWarts(Shape shape)
    {
        (shape.Emissive, shape.Detail) = (true, 1);
        // Body ends on a leg bone; without this the warts would move with that leg.
        shape.On(Hips);
        for (int i = 0; i < 15; i++)
        {
            // Steps of 0.618 of the range scatter the warts without rows: u is 0.5, 0.809, 0.618
            // and so on, within half the turn. v sinks from 0.9 to 0.634. The radii are the
            // trunk's, so the warts sit on its skin.
            Vector3 at = new Vector3(0, 0.3f, -0.08f)
                + (Shape.OnSphere(0.5f + (i * 0.618f % 1 * 0.5f), 0.9f - (i * 0.019f)) * new Vector3(0.41f, 0.3f, 0.44f));
            shape.Ball(at, new Vector3(0.062f - (i * 0.002f)), 6, 3, (_, v) =>
                Palette.Mix(Palette.Lantern, new Vector3(1, 0.97f, 0.7f), v));
        }
        // Set after the warts, because a vertex with alpha below 1 moves its patch from the mesh
        // "glow" to the additive "halo".
        shape.Alpha = (_, v) => 0.4f * v * v;
        shape.In(Palette.Lantern).Disc(new(0, 0.66f, -0.15f), new(0.75f), 14, 3);
    }

    /// <param name="speed">In the model's own units.</param>
    private static Clip[] Clips(float size, float speed)
    {
        Pose rest = "head 0 0 0, hips scale 1 1 1, throat scale 1 1 1, tongue scale 1 1 1";
        // Wider while flatter, as if the body kept its volume; leap does the reverse in height and
        // width.
        Pose squat = rest + $"hips scale 1.14 0.74 1.06, {Lifted(-0.06f, -0.06f)}, hips 6 0 0";
        Pose leap = rest
            + $"hips scale 0.92 1.08 1.12, hips -22 0 0, leg_l 75 0 0, leg_r 75 0 0, arm_l -45 0 -20, arm_r -45 0 20, {Lifted(0.26f, 0)}";
        Pose reared = rest
            + $"hips -24 0 0, throat scale 1.5 1.7 1.6, hips scale 1.08 1.08 1, arm_l -25 0 0, arm_r -25 0 0, {Lifted(0.08f, -0.1f)}";
        Pose gaping = rest + $"head -48 0 0, hips 6 0 0, hips scale 0.96 0.96 1.12, {Lifted(0.02f, 0.1f)}";
        Pose flat = rest + $"hips scale 1.35 0.5 1.25, arm_l 0 0 -60, arm_r 0 0 60, leg_l 0 0 -40, leg_r 0 0 40, {Lifted(-0.12f, 0)}";
        Pose upturned = rest
            + $"hips 0 0 180, head -14 0 0, tongue scale 1 1 2, arm_l -20 0 -20, arm_r 15 0 20, leg_l 50 0 0, {Lifted(0.12f, 0)}";
        // The squat is held for the first 0.1 seconds, the time on the ground. The stance of the
        // gait below repeats that number, so change them together.
        Clip hop = Clip.Keyed("Run", (0, squat), (0.1f, squat), (0.2f, leap),
            (0.34f, leap + $"hips 14 0 0, leg_l 30 0 0, leg_r 30 0 0, {Lifted(0.2f, 0)}"), (0.44f, squat));
        // Stance is a share of the cycle, 0.1 / 0.44 = 0.23. The speed is already in the model's
        // units, so the root's way is not multiplied by size as Lifted does it.
        var gait = new Gait(speed, hop.Seconds, Stance: 0.1f / hop.Seconds, Lift: 0);
        // The attacks, Hurt and Gulp start and end in rest, so they join the idle clips without a
        // jump. Die stays upturned, and Born1 starts 0.9 below the ground.
        return
        [
            new("Idle", 2, t => Puffing(t)),
            new("FightIdle", 1, t => Puffing(t)),
            // The game moves it evenly, so it stays behind while it squats and catches up in the air.
            hop with { At = t => hop.At(t) + $"root move 0 0 {gait.Foot(t).X}", MinKeys = Gait.Keys },
            Clip.Keyed("Attack1", (0, rest), (0.28f, squat + Lifted(-0.06f, -0.18f)), (0.4f, leap + $"head -45 0 0, {Lifted(0.22f, 0.5f)}"),
                (0.52f, squat + Lifted(-0.04f, 0.42f)), (0.8f, rest)),
            Clip.Keyed("Attack2", (0, rest), (0.5f, reared), (1.36f, reared + "hips -30 0 0"), (1.5f, gaping + "tongue scale 1.5 1 9.5"),
                (1.7f, gaping + "tongue scale 1.5 1 9"), (1.9f, gaping), (2.2f, rest)),
            Clip.Keyed("Attack3", (0, rest), (0.7f, squat + "hips scale 1.22 0.62 1.1"), (1.05f, leap + Lifted(0.85f, 0)),
                (1.38f, flat + $"hips scale 1.05 1 1, {Lifted(0.95f, 0)}"), (1.52f, flat), (1.9f, flat + "hips scale 1.25 0.62 1.15"),
                (2.3f, rest)),
            Clip.Keyed("Attack4", (0, rest), (0.6f, reared), (1.36f, reared + "throat scale 1.9 2.1 2, hips scale 1.2 1.16 1.05"),
                (1.5f, gaping),
                (1.8f, gaping + "head -30 0 0"), (2.2f, rest)),
            Clip.Keyed("Hurt", (0, rest), (0.06f, squat + $"hips -16 0 8, head -22 0 0, {Lifted(0.02f, -0.14f)}"), (0.3f, rest)),
            Clip.Keyed("Die", (0, rest), (0.25f, leap + $"hips -20 0 100, head -40 0 0, {Lifted(0.5f, 0)}"), (0.5f, upturned),
                (0.6f, upturned + Lifted(0.19f, 0)), (0.8f, upturned)),
            Clip.Keyed("Born1", (0, leap + Lifted(-0.9f, 0)), (0.35f, leap + Lifted(0.55f, 0)), (0.58f, squat), (0.8f, rest)),
            Clip.Keyed("Gulp", (0, rest), (0.35f, reared), (0.55f, gaping + "hips -20 0 0, tongue scale 1.5 1 5"),
                (0.75f, gaping + "hips -20 0 0"),
                (0.9f, reared + "throat scale 2 2.2 2.1"), (1.25f, squat + "hips scale 1.2 1 1.1"), (1.6f, rest)),
        ];

        // Gives text, not a pose, and it replaces the whole earlier "hips move". At size 4,
        // Lifted(0.26f, 0) moves the hips up by 1.04.
        string Lifted(float up, float ahead) => $"hips move 0 {up * size} {ahead * size}";

        Pose Puffing(float t)
        {
            // The negative half of the wave is cut off, so the throat swells and then rests at its
            // own size instead of shrinking.
            float puff = 1 + (0.45f * Math.Max(0, Wave(t))), breath = 0.025f * Wave(t + 0.4f);
            return rest + $"throat scale {puff} {puff} {puff}, hips scale {1 + breath} {1 - breath} 1, hips {-2 * Wave(t)} 0 0";
        }
    }
}
