/*
 * Builds a whole person from a Look and a choice of clips. Person resolves both, adds to each clip
 * what the look demands, then has the robe, limbs, head and belongings drawn on one Shape, and a
 * sword if asked. The parts take their places from Skeleton, whose positions are all in the space
 * of the body, not of the parent bone. Each part sets its own bone or skinning before it draws,
 * because the Shape keeps the last one.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>People, 1.7 units and a good three heads tall, on one skeleton. They look towards +z, with their arms hanging.</summary>
internal static partial class People
{
    /// <summary>
    /// Places in Skeleton, which must change together with it. The gaps are bones reached by
    /// adding: ArmR + 2 = 12 is hand_r, and Scarf + 1 = 6 is scarf_end.
    /// </summary>
    private const int Root = 0, Hips = 1, Chest = 2, Head = 3, Tail = 4, Scarf = 5, ArmL = 7, ArmR = 10, LegL = 13, LegR = 16;

    /// <summary>After an arm come the elbow and the hand; after a leg the knee and the foot.</summary>
    public static IReadOnlyList<Bone> Skeleton { get; } =
    [
        new("root", -1, default), new("hips", Root, new(0, 0.66f, 0)), new("chest", Hips, new(0, 0.8f, 0)),
        new("head", Chest, new(0, 1.17f, 0)), new("tail", Head, new(0, 1.66f, -0.14f)),
        new("scarf", Chest, new(0, 1.14f, -0.13f)), new("scarf_end", Scarf, new(0, 0.76f, -0.24f)),
        new("arm_l", Chest, new(-0.18f, 1.07f, 0)), new("elbow_l", ArmL, new(-0.215f, 0.87f, 0)),
            new("hand_l", ArmL + 1, new(-0.24f, 0.66f, 0)),
        new("arm_r", Chest, new(0.18f, 1.07f, 0)), new("elbow_r", ArmR, new(0.215f, 0.87f, 0)),
            new("hand_r", ArmR + 1, new(0.24f, 0.66f, 0)),
        new("leg_l", Hips, new(-0.09f, 0.64f, 0)), new("knee_l", LegL, new(-0.09f, 0.36f, 0)),
            new("foot_l", LegL + 1, new(-0.09f, 0.08f, 0)),
        new("leg_r", Hips, new(0.09f, 0.64f, 0)), new("knee_r", LegR, new(0.09f, 0.36f, 0)), new("foot_r", LegR + 1, new(0.09f, 0.08f, 0)),
        new("back", Chest, new(0, 0.95f, -0.17f)), new("wings", Chest, new(0, 1.02f, -0.15f)),
            new("diao_yu", ArmL + 2, new(-0.24f, 0.66f, 0)),
    ];

    /// <summary>
    /// "look": a name of <see cref="Look.All"/>. "player": with all of a player's clips and his shader. "clips": those of somebody else;
    /// the first is the default clip. "detail": 1 is good for 1,100 triangles. "sword": holds one that is part of the body.
    /// </summary>
    [Recipe("person")]
    public static byte[] Person(JsonObject parameters)
    {
        // A missing or unknown name fails here, and the message lists the valid ones.
        Look look = Look.All.GetValueOrDefault((string?)parameters["look"] ?? "")
            ?? throw new ArgumentException($"there is no look \"{parameters["look"]}\", only {string.Join(", ", Look.All.Keys)}");
        bool isPlayer = (bool?)parameters["player"] ?? false;
        // A list of clips wins over "player", which then still decides on the shader.
        IEnumerable<Clip> clips = parameters["clips"]?.AsArray().Select(name => Renamed((string)name!))
            ?? (isPlayer ? PersonClips.OfPlayers : PersonClips.OfVillagers);
        // Added after each clip's own pose, so it takes the place of what the clip does with these
        // bones. The pitches of the right arm, -22 - 68 + 90, add up to 0, which keeps the staff
        // about upright.
        string held = (look.HasStaff ? "arm_r -22 0 16, elbow_r -68 0 0, hand_r 90 0 0, " : "")
            + $"root scale {look.Size} {look.Size} {look.Size}";
        // The root's scale needs a channel of its own, or the size in held would not be among
        // those listed. Clips with the MinKeys of a gait last longer for a larger person: half a
        // second becomes 0.625 at a size of 1.25.
        var figure = new Figure([.. Skeleton])
        {
            Shader = isPlayer && look.Size == 1 ? Figure.PlayerShader : "Kaldrun/Character",
            Shadow = new Vector2(0.62f * look.Size),
            Clips = [.. clips.Select(clip => clip with { At = share => clip.At(share) + held, Seconds = SecondsOf(clip) })],
            Channels = [.. PersonClips.Channels, ("root", Channel.Scale)],
        };
        Shape shape = figure.Shape;
        // Has to be set before the first part is drawn.
        shape.Detail = 1.2f * ((float?)parameters["detail"] ?? 1);
        Robe(shape, look);
        foreach ((int arm, int leg) in new[] { (ArmL, LegL), (ArmR, LegR) })
        {
            Arm(shape, look, arm);
            Leg(shape, look, leg);
        }
        HeadOf(shape, look);
        Belongings(shape, look);
        // The blade is drawn around the origin, so the origin is moved to the right hand first.
        if ((bool?)parameters["sword"] == true)
        {
            shape.On(ArmR + 2).At(Skeleton[ArmR + 2].Position);
            Gear.Blade(shape, golden: true);
        }
        return figure.ToGlb();

        // Longer legs take fewer steps.
        float SecondsOf(Clip clip) => clip.MinKeys == Gait.Keys ? clip.Seconds * look.Size : clip.Seconds;
    }

    /// <summary>"Run=Walk" is the walk under the name of the run.</summary>
    private static Clip Renamed(string names) => PersonClips.Find(names.Split('=')[^1]) with { Name = names.Split('=')[0] };

    /// <summary>Around the body from the back: u = 0.5 is the front.</summary>
    private static Vector3 Around(float u) => Noise.Circle(u - 0.25f);

    /// <summary>
    /// Each ring holds half the width, the height and half the depth, from the hem up to the neck.
    /// A long robe differs only in its two lowest rings, so the fit from the waist up is the same
    /// for all looks.
    /// </summary>
    private static void Robe(Shape shape, Look look)
    {
        Vector4[] rings =
        [
            look.IsLong ? new(0.275f, 0.1f, 0.25f, 0) : new(0.255f, 0.37f, 0.225f, 0),
            look.IsLong ? new(0.22f, 0.42f, 0.195f, 0) : new(0.21f, 0.54f, 0.18f, 0),
            new(0.16f, 0.72f, 0.135f, 0), new(0.18f, 0.92f, 0.145f, 0), new(0.175f, 1.08f, 0.125f, 0), new(0.06f, 1.19f, 0.06f, 0),
        ];
        Vector4 Ring(float v) => Shape.Along(v, rings.Length, i => rings[i]);
        (shape.Skinning, shape.Texels) = ((position, _) => Cloth(position), 96);
        shape.Surface(12, 5, (u, v) => (Around(u) * Ring(v).AsVector3()) with { Y = Ring(v).Y }, (u, v) =>
        {
            // Here right is the distance from the middle of the front, and lapel grows with
            // height. The two edges run at lapel - 0.03 and 0.03 - lapel and cross near y = 0.89;
            // the second is drawn only above 0.9, so below that it vanishes under the first.
            float y = Ring(v).Y, right = u - 0.5f, lapel = (y - 0.8f) * 0.32f;
            // The right side lies over the left one; both are edged.
            bool isEdge = y - rings[0].Y < 0.06f || (y > 0.72f && MathF.Abs(right - lapel + 0.03f) < 0.02f)
                || (y > 0.9f && MathF.Abs(right + lapel - 0.03f) < 0.02f) || (y < 0.72f && MathF.Abs(right + 0.04f) < 0.012f);
            // Flags also mean armour: bands 1/14 high, each shifted by a quarter against the last,
            // darken the robe by up to a tenth.
            float plates = look.Flags is null ? 1 : 0.9f + (0.1f * MathF.Abs(Noise.Wave((u * 9) + ((int)(y * 14) * 0.25f))));
            return isEdge ? look.Trim : look.Robe * plates * (0.86f + (0.16f * v) + (0.035f * (1 - v) * Noise.Wave(u * 9)));
        });
        shape.Texels = 32;
        // Wider than the robe at this height, and stiff on the hips, it covers the place where the
        // cloth passes from the legs to the chest.
        shape.On(Hips).In(look.Sash)
            .Surface(10, 1, (u, v) => (Around(u) * new Vector3(0.182f, 0, 0.158f)) with { Y = 0.68f + (v * 0.11f) });
        // The loose end of the sash, in the bone and colour set just before.
        shape.Sheet(1, 1, (u, v) => new Vector3(0.1f - (u * 0.07f), 0.47f + (v * 0.24f), 0.225f - (v * 0.06f)));
    }

    /// <summary>Below the sash the cloth follows the legs, above it the chest.</summary>
    private static Skin Cloth(Vector3 position)
    {
        // Legs count from y = 0.7 downwards and reach 0.75 at 0.4, so a quarter stays with the
        // hips. Across the body the share of the right leg goes from 0 at x = -0.14 to 1 at 0.14,
        // which lets the cloth span both. From 0.7 to 0.72 only the hips count, so the two cases
        // meet without a jump.
        float legs = 0.75f * Noise.Smooth((0.7f - position.Y) / 0.3f), right = Noise.Smooth((position.X + 0.14f) / 0.28f);
        return legs > 0
            ? new Skin(Hips, LegL, legs * (1 - right), LegR, legs * right)
            : new Skin(Hips, Chest, Noise.Smooth((position.Y - 0.72f) / 0.18f));
    }

    /// <summary>
    /// Takes either arm, as the places come from the skeleton and the next two bones are its elbow
    /// and hand.
    /// </summary>
    private static void Arm(Shape shape, Look look, int arm)
    {
        Vector3 shoulder = Skeleton[arm].Position, elbow = Skeleton[arm + 1].Position, hand = Skeleton[arm + 2].Position;
        Vector3 cuff = Vector3.Lerp(hand, elbow, 0.2f), top = shoulder * new Vector3(0.8f, 1.055f, 1);
        // The elbow, at y = 0.87, lies in the middle of this blend: (0.95 - 0.87) / 0.16 = 0.5.
        shape.Skinning = (position, _) => new Skin(arm, arm + 1, Noise.Smooth((0.95f - position.Y) / 0.16f));
        // The first point has no radius and lies just inside the cuff, so it closes the sleeve;
        // the dark colour below v = 0.22 makes it look hollow.
        shape.Tube(7, [(cuff + new Vector3(0, 0.005f, 0), 0), (cuff, look.IsLong ? 0.11f : 0.088f), (elbow, 0.078f),
            (shoulder, 0.074f), (top, 0)],
            (_, v) => v < 0.22f ? look.Trim * 0.5f : v < 0.33f ? look.Trim : look.Robe);
        shape.On(arm + 2).In(look.Complexion).Ball(hand, new Vector3(0.052f, 0.06f, 0.056f), 6, 3);
        if (look.Flags is not null)
            shape.On(arm).In(look.Trim).Lathe(shoulder * new Vector3(1.1f, 1, 1), 7, (0.135f, -0.06f), (0.1f, 0.05f), (0, 0.1f));
    }

    private static void Leg(Shape shape, Look look, int leg)
    {
        Vector3 hip = Skeleton[leg].Position, knee = Skeleton[leg + 1].Position, foot = Skeleton[leg + 2].Position;
        Vector3 boots = Palette.Mix(Palette.Night, Palette.Earth, 0.7f);
        // As at the elbow, the knee at y = 0.36 gets half: (0.46 - 0.36) / 0.2 = 0.5.
        shape.Skinning = (position, _) => new Skin(leg, leg + 1, Noise.Smooth((0.46f - position.Y) / 0.2f));
        shape.Tube(5, [(foot, 0.05f), (knee, 0.072f), (hip, 0.07f)], (_, v) => v < 0.25f ? boots : v < 0.31f ? look.Trim : look.Trousers);
        shape.On(leg + 2).In(boots).Ball(foot + new Vector3(0, -0.025f, 0.035f), new Vector3(0.068f, 0.062f, 0.12f), 6, 3);
    }

    private static void Belongings(Shape shape, Look look)
    {
        if (look.Scarf is { } scarf)
        {
            shape.On(Chest).In(scarf).Lathe(new Vector3(0, 1.09f, 0), 8, (0.165f, 0), (0.175f, 0.07f), (0.09f, 0.14f));
            // Set after the piece around the neck, which follows the chest. Here v = 1 is at the
            // neck: down to 0.7 the first scarf bone leads, and from 0.3 on scarf_end.
            shape.Skinning = (_, v) => new Skin(Scarf, Scarf + 1, Noise.Smooth((0.7f - v) / 0.4f));
            foreach ((float x, float length) in new[] { (-0.07f, 0.82f), (0.08f, 0.64f) })
            {
                // Towards the end the strip moves outward, from 0.6 to 1.6 times x, and widens
                // from 0.12 to 0.19. The lengths differ, so the ends hang at y = 0.34 and 0.52.
                shape.Sheet(1, 3, (u, v) => new Vector3(
                    (x * (1.6f - v)) + ((u - 0.5f) * (0.19f - (0.07f * v))), 1.16f - ((1 - v) * length),
                        -0.16f - (0.17f * MathF.Sqrt(1 - v))));
            }
        }
        if (look.Flags is { } flags)
        {
            foreach (float lean in (float[])[-1, -0.36f, 0.36f, 1])
            {
                // The square of lean lowers the outer poles: their tops are at 1.75, those of the
                // inner ones at about 1.92.
                Vector3 foot = new(lean * 0.05f, 0.9f, -0.17f), top = new(lean * 0.52f, 1.95f - (0.2f * lean * lean), -0.4f);
                Vector3 tip = Vector3.Lerp(foot, top, 0.66f) + new Vector3(MathF.Sign(lean) * 0.3f, 0, -0.16f);
                shape.On(Chest).In(Palette.DarkWood).Rod(foot, top, 0.014f, 0.014f, 3, closed: false);
                // At u = 1 all values of v meet in tip, so the sheet becomes a triangle along the
                // upper 45% of the pole.
                shape.Sheet(1, 1, (u, v) => Vector3.Lerp(Vector3.Lerp(foot, top, 0.55f + (0.45f * v)), tip, u), (u, _) => u > 0.6f
                    ? look.Robe : flags);
            }
        }
        if (look.HasStaff)
        {
            // The staff is modelled upright through the hanging hand; the arm pose that Person
            // adds to the clips brings it to where it is carried.
            Vector3 hand = Skeleton[ArmR + 2].Position;
            shape.On(ArmR + 2).In(Palette.Wood * 1.3f).Tube(4,
                [(hand + new Vector3(0, -0.86f, 0), 0.02f), (hand, 0.024f), (hand + new Vector3(0.02f, 0.6f, 0), 0.03f),
                    (hand + new Vector3(0, 0.76f, 0.1f), 0.045f)]);
            shape.In(Palette.Lantern).Ball(hand + new Vector3(0, 0.62f, 0.13f), new Vector3(0.06f, 0.085f, 0.06f), 5, 3);
        }
    }
}
