/*
 * Builds the clips of people from text poses, and picks one by name. Static base poses feed two
 * kinds of clip: keyed ones, which blend between poses at given seconds, and computed ones, which
 * call a function with t from 0 to 1. Planted sets hips and feet for standing poses, Breathing and
 * Streaming add small motion around a pose, and Stepping solves the legs of the two gaits. Added
 * text replaces what a pose said about the same bone and channel, so the order of additions
 * decides the result.
 */
using System.Numerics;
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

/// <summary>How people move. A sword points ahead from the hanging hand; "hand_r 80 0 0" lays it along the arm.</summary>
internal static partial class PersonClips
{
    /// <summary>
    /// Serves as the length of the shin too, so a straight leg measures 0.56.
    /// </summary>
    private const float Thigh = 0.28f;

    /// <summary>
    /// Stance is a share of the cycle. Two stands of 0.2 leave the runner in the air for 0.6 of it,
    /// while the walk's 0.55 makes the stands overlap.
    /// </summary>
    private static readonly Gait s_run = new(Speed: 5, Seconds: 0.5f, Stance: 0.2f, Lift: 0.27f);
    private static readonly Gait s_walk = new(Speed: 1.5f, Seconds: 0.6f, Stance: 0.55f, Lift: 0.09f);

    /// <summary>
    /// Static fields are set in the order they are written, so this one has to stay above the poses
    /// built on it, as s_crouch has to stay above s_stooping.
    /// </summary>
    private static readonly Pose s_stand =
        "arm_l 2 0 -9, arm_r 2 0 11, elbow_l -14 0 0, elbow_r -14 0 0, hand_r 42 0 0, leg_l 0 0 -3, leg_r 0 0 3";

    /// <summary>
    /// The left leg reaches 0.512 and the right one 0.511, so both feet touch the ground. Changing
    /// the angles of one leg alone lifts a foot.
    /// </summary>
    private static readonly Pose s_guard = Planted(s_stand
        + "hips 0 22 0, chest 8 -6 0, head -6 -16 0, arm_r -18 0 32, elbow_r -58 0 0, hand_r 48 0 0, arm_l -35 0 -28, elbow_l -70 0 0"
        + "leg_l -32 0 -8, knee_l 36 0 0, leg_r 2 0 12, knee_r 28 0 0, scarf 14 0 0");

    private static readonly Pose s_crouch = Planted(s_stand
        + "chest 28 0 0, head -16 0 0, arm_l 35 0 -25, arm_r 35 0 25, leg_l -58 0 -8, leg_r -58 0 8, knee_l 100 0 0, knee_r 100 0 0");

    /// <summary>
    /// Used in the air, so it is not Planted and leaves the hips at standing height.
    /// </summary>
    private static readonly Pose s_rising = s_stand
        + "chest -6 0 0, head -8 0 0, arm_l 10 0 -115, arm_r 10 0 115, leg_l -70 0 0, knee_l 95 0 0, leg_r 14 0 0, knee_r 22 0 0, "
        + "foot_r 35 0 0";

    private static readonly Pose s_falling = s_stand
        + "chest 10 0 0, arm_l -10 0 -80, arm_r -10 0 80, leg_l -30 0 -6, knee_l 36 0 0, leg_r -8 0 6, knee_r 40 0 0, scarf 120 0 0, "
        + "tail 70 0 0";

    /// <summary>
    /// The drop of the hips is written by hand, since Planted would measure only how far the legs
    /// reach down.
    /// </summary>
    private static readonly Pose s_seated = s_stand
        + "hips move 0 -0.5 0, leg_l -84 -38 0, leg_r -84 38 0, knee_l 14 0 118, knee_r 14 0 -118, arm_l -26 0 -14, arm_r -26 0 14"
        + "elbow_l -40 0 0, elbow_r -40 0 0, hand_r 62 60 0, scarf 22 0 0, scarf_end 50 0 0";

    /// <summary>
    /// s_crouch already carries a hip height and foot angles; Planted works from the new leg angles
    /// and replaces both.
    /// </summary>
    private static readonly Pose s_stooping = Planted(s_crouch
        + "chest 38 0 0, head -8 0 0, arm_l -72 0 -6, arm_r -20 0 30, elbow_l -20 0 0, leg_l -72 0 -8, knee_l 104 0 0, leg_r -36 0 8, "
        + "knee_r 116 0 0");

    private static readonly Pose s_astride = s_stand
        + "hips move 0 -0.58 0, leg_l -48 0 -50, leg_r -48 0 50, knee_l 50 0 30, knee_r 50 0 -30, arm_l -38 0 -4, elbow_l -48 0 0, "
        + "arm_r 5 0 30";

    /// <summary>What a player's body carries. Clips for fishing, weddings and plays are loaded when they are needed.</summary>
    public static IEnumerable<Clip> OfPlayers => [.. Everyday(), .. Postures(), .. Jumps(), .. Fighting()];

    public static IEnumerable<Clip> OfVillagers => Everyday();

    /// <summary>The same for all, so that any clip can follow any other.</summary>
    public static (string Bone, Channel Channel)[] Channels =>
    [
        .. People.Skeleton.SkipLast(3).Select(bone => (bone.Name, Channel.Rotation)), ("hips", Channel.Position),
        ("effect1", Channel.Position),
    ];

    /// <summary>
    /// Builds the whole set on each call. The first match wins, so a late clip that shares its name
    /// with one of OfPlayers cannot be reached.
    /// </summary>
    public static Clip Find(string name) => OfPlayers.Concat(LoadedLate()).FirstOrDefault(clip => clip.Name == name)
        ?? throw new ArgumentException($"people have no clip \"{name}\"");

    private static Clip[] Everyday()
    {
        Pose waving = s_stand + "arm_l -20 0 -135, head 0 0 8, chest 0 0 -5";
        Pose greeting = s_stand + "arm_l -52 28 0, arm_r -52 -28 0, elbow_l -48 30 0, elbow_r -48 -30 0, hand_r 170 0 0";
        Pose bowing = greeting + "chest 44 0 0, head 14 0 0, hips move 0 0 -0.05";
        // A pose keyed twice in a row is held, as in Bow from 0.8 to 1.2 seconds. Talk adds its
        // head after Breathing and so replaces that part of it. Cheer takes the absolute value so
        // that the hips rise from standing height and do not sink below it.
        return
        [
            new("Idle", 3, t => Breathing(s_stand, t)),
            Cycle("Run", s_run, Running),
            Cycle("Walk", s_walk, Walking),
            new("Talk", 2, t => Breathing(s_stand, t)
                + $"arm_l {-30 + (10 * Wave(t * 2))} 0 -22, elbow_l {-62 + (22 * Wave((t * 2) + 0.2f))} 0 0, "
                + $"head {5 * Wave(t * 3)} {8 * Wave(t)} 0"),
            Clip.Keyed("Wave", (0, s_stand), (0.25f, waving), (0.45f, waving + "elbow_l 0 0 -50"), (0.65f, waving + "elbow_l 0 0 15"),
                (0.85f, waving + "elbow_l 0 0 -50"), (1.05f, waving + "elbow_l 0 0 15"), (1.4f, s_stand)),
            Clip.Keyed("Bow", (0, s_stand), (0.35f, greeting), (0.8f, bowing), (1.2f, bowing), (1.6f, greeting), (2, s_stand)),
            new("Cheer", 0.6f, t => s_stand + $"hips move 0 {0.16f * MathF.Abs(Wave(t / 2))} 0, head -12 0 0"
                + $"arm_l -10 0 {-135 + (18 * Wave(t))}, arm_r -10 0 {135 - (18 * Wave(t))}, scarf {20 - (15 * Wave(t))} 0 0"),
        ];
    }

    /// <summary>
    /// SitDown ends in s_seated, around which SitLoop breathes, and CollectDown ends in s_stooping.
    /// CollectLoop repeats the chest's 38 and the arm's -72 from there as the middle of its motion.
    /// </summary>
    private static Clip[] Postures() =>
    [
        new("ShowIdle", 3, t => Breathing(s_stand + "arm_l 18 0 -34, elbow_l -20 0 75, arm_r -6 0 20, leg_l 0 -10 -6, leg_r 0 10 6", t)),
        Clip.Keyed("SitDown", (0, s_stand), (0.3f, s_crouch), (0.6f, s_seated)),
        new("SitLoop", 4, t => Breathing(s_seated, t)),
        Clip.Keyed("CollectDown", (0, s_stand), (0.35f, s_stooping)),
        new("CollectLoop", 0.9f,
            t => s_stooping + $"chest {38 + (7 * Wave(t))} 0 0, arm_l {-72 - (20 * Wave(t))} 0 -6, elbow_l {-30 + (28 * Wave(t))} 0 0"),
        new("RideIdle", 3, t => Breathing(s_astride, t)),
        new("RideRun", 0.5f,
            t => Streaming(s_astride, t) + $"chest {16 + (7 * Wave(t + 0.3f))} 0 0, head {-12 - (5 * Wave(t + 0.3f))} 0 0"),
    ];

    private static Clip[] Jumps()
    {
        // The hips' 0.1 replaces the drop that s_crouch got from Planted, because this pose is
        // used off the ground.
        Pose tucked = s_crouch
            + "hips move 0 0.1 0, chest 45 0 0, head 15 0 0, arm_l -60 0 -20, leg_l -105 0 0, leg_r -105 0 0, scarf 40 0 0";
        // Jump1 ends in the pose that starts Jump2, and Jump2 in the one that starts Jump3. Jump4
        // counts the somersault up to 340 and then 360 degrees, so it ends upright as s_rising is.
        return
        [
            Clip.Keyed("Jump1", (0, Pose.Lerp(s_crouch, s_stand, 0.5f)), (0.14f, s_rising), (0.35f, s_rising + "scarf 40 0 0")),
            Clip.Keyed("Jump2", (0, s_rising + "scarf 40 0 0"), (0.3f, s_falling)),
            Clip.Keyed("Jump3", (0, s_falling), (0.07f, s_crouch + "scarf 70 0 0"), (0.22f, s_stand)),
            Clip.Keyed("Jump4", (0, s_rising), (0.12f, tucked), (0.55f, tucked + "hips 340 0 0"), (0.7f, s_rising + "hips 360 0 0")),
            Clip.Keyed("JumpReady1", (0, s_stand), (0.25f, s_crouch)),
        ];
    }

    /// <summary>Lowers the hips until the lower foot touches the ground, and keeps the soles level.</summary>
    private static Pose Planted(Pose pose, float ahead = 0)
    {
        float reach = 0;
        foreach (char side in "lr")
        {
            Vector3 leg = Vector3.DegreesToRadians(pose[$"leg_{side}"]), knee = Vector3.DegreesToRadians(pose[$"knee_{side}"]);
            // Thigh and shin are projected onto the vertical, and leaning sideways shortens both.
            // The larger reach wins, because that foot is the lower one.
            reach = Math.Max(reach, Thigh * (MathF.Cos(leg.X) + MathF.Cos(leg.X + knee.X)) * MathF.Cos(leg.Z));
            // The foot turns back by four fifths of what leg and knee add up to: a leg at -58 with
            // a knee at 100 gives -33.6.
            pose += $"foot_{side} {-float.RadiansToDegrees(leg.X + knee.X) * 0.8f} 0 0";
        }
        // Straight legs give 0. For s_crouch the reach is 0.353, so the hips go down by 0.207.
        // This replaces an earlier "hips move"; a caller that wants another one has to add it
        // afterwards.
        return pose + $"hips move 0 {reach - (2 * Thigh)} {ahead}";
    }

    private static Pose Breathing(Pose pose, float t)
    {
        // Read first, because the text below replaces these bones: the motion is added around the
        // pose's own angles. The roll of chest, head and scarf is not kept.
        Vector3 chest = pose["chest"], head = pose["head"], scarf = pose["scarf"];
        return pose + $"chest {chest.X - (2 * Wave(t * 2))} {chest.Y + (2 * Wave(t))} 0, tail {4 * Wave(t * 2)} 0 {5 * Wave(t)}"
            + $"head {head.X - 5 + (2 * Wave((t * 2) + 0.15f))} {head.Y + (7 * Wave(t + 0.1f))} {2 * Wave(t + 0.3f)}"
            + $"scarf {scarf.X + 10 + (5 * Wave(t * 2))} 0 {12 + (7 * Wave(t))}, "
            + $"scarf_end {pose["scarf_end"].X + 10 + (10 * Wave((t * 2) - 0.2f))} 0 {14 * Wave(t - 0.2f)}";
    }

    /// <summary>Scarf and hair in the wind of running.</summary>
    private static Pose Streaming(Pose pose, float t) => pose
        + $"scarf {48 + (9 * Wave(t * 2))} {10 * Wave(t)} 0, scarf_end {16 + (22 * Wave((t * 2) - 0.25f))} 0 {18 * Wave(t - 0.2f)}"
        + $"tail {34 + (12 * Wave((t * 2) - 0.1f))} 0 {12 * Wave(t)}";

    /// <summary>
    /// The clip lasts exactly one cycle of the gait, which keeps its feet in step with its length.
    /// </summary>
    private static Clip Cycle(string name, Gait gait, Func<float, Pose> at) => new(name, gait.Seconds, at) { MinKeys = Gait.Keys };

    private static Pose Running(float t)
    {
        float swing = Wave(t + 0.05f);
        // Stepping comes last because it reads the hips' tilt and height. At full swing, hips 9,
        // chest -20 and head 10 leave the face only one degree off.
        return Stepping(s_run, t, Streaming(s_stand, t)
            + $"hips move 0 {-0.052f - (0.04f * Wave((t * 2) - 0.45f))} 0, hips 6 {9 * swing} 0, chest 12 {-20 * swing} 0, "
            + $"head -15 {10 * swing} 0"
            + $"arm_l {8 + (52 * swing)} 0 -16, elbow_l -70 0 0, arm_r {14 - (40 * swing)} 0 24, elbow_r -55 0 0, hand_r 50 0 0");
    }

    private static Pose Walking(float t)
    {
        float swing = Wave(t);
        // Hips 5, chest -9 and head 4 cancel out, so the face stays ahead. Stepping gets the
        // finished hips here too.
        return Stepping(s_walk, t, s_stand
            + $"hips move 0 {-0.04f - (0.024f * Wave((t * 2) - 0.3f))} 0, hips 0 {5 * swing} 0, chest 3 {-9 * swing} 0, "
            + $"head -5 {4 * swing} 0, arm_l {24 * swing} 0 -12, arm_r {-18 * swing} 0 14"
            + $"scarf {16 + (5 * Wave(t * 2))} 0 {8 * swing}, scarf_end {12 * Wave((t * 2) - 0.2f)} 0 0, tail 6 0 {8 * swing}");
    }

    /// <summary>Bends the legs to a gait. The left foot lands at a quarter of the clip, the right one at three quarters.</summary>
    private static Pose Stepping(Gait gait, float t, Pose pose)
    {
        const float ToesDown = 150;
        Vector3 hips = pose["hips"];
        foreach ((char side, float lands) in new[] { ('l', 0.25f), ('r', 0.75f) })
        {
            // The way from hip to foot: ahead, and down from the hip's current height. For t below
            // the landing time Foot gets a negative phase.
            Vector2 foot = gait.Foot(t - lands), reach = new(foot.X, (2 * Thigh) + pose["hips", Channel.Position].Y - foot.Y);
            // Thigh and shin are equally long, so half the way over the thigh is the cosine of the
            // bend: a reach of 0.5 gives 26.8 degrees and a knee of 53.5. Without the limit, a
            // foot out of reach would give NaN; now the leg just stays straight.
            float bend = float.RadiansToDegrees(MathF.Acos(Math.Min(1, reach.Length() / (2 * Thigh))));
            float thigh = -float.RadiansToDegrees(MathF.Atan2(reach.X, reach.Y)) - bend;
            // The hips' tilt and turn are taken out again, or the legs would swing with them. The
            // foot cancels thigh and knee, so it is level on the ground and tips by 13.5 degrees
            // at a height of 0.09.
            pose += $"leg_{side} {thigh - hips.X} {-hips.Y} 0, knee_{side} {2 * bend} 0 0, "
                + $"foot_{side} {(ToesDown * foot.Y) - thigh - (2 * bend)} 0 0";
        }
        return pose;
    }
}
