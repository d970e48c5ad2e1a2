/*
 * Serves one person clip as JSON and builds the fishing, wedding and acting clips that Find
 * searches after those of OfPlayers. ClipFile turns the requested file name into a clip name,
 * samples the clip that Find returns on the people's skeleton, and writes times and keys under
 * each bone's path. Poses are text added to a base pose, and a later entry for a bone replaces the
 * earlier one. The functions behind the clips take t as a share of the clip's length, not as
 * seconds.
 */
using System.Text;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

internal static partial class PersonClips
{
    /// <summary>One clip for the people's skeleton, as a file of its own. The file's name says which: "DiaoYu1.clip.json".</summary>
    [Recipe("person clip")]
    public static byte[] ClipFile(JsonObject parameters)
    {
        // Everything from the first dot on is dropped, so "DiaoYu1.clip.json" asks for "DiaoYu1".
        // Case matters, and Find throws for a name it does not know.
        Clip clip = Find(((string)parameters["file"]!).Split('.')[0]);
        // Channels names effect1, which WithSockets adds, so the sockets must be in place before
        // sampling. The bone index of a track refers to this array.
        Bone[] bones = Figure.WithSockets(People.Skeleton);
        IEnumerable<JsonNode> tracks = clip.Sample(bones, Channels).Select(track => new JsonObject
        {
            ["path"] = PathOf(bones[track.Bone]),
            ["of"] = track.Channel.ToString().ToLowerInvariant(),
            ["times"] = Numbers(track.Keys.Select(key => key.Time)),
            ["keys"] = new JsonArray([.. track.Keys.Select(key => Numbers([key.Value.X, key.Value.Y, key.Value.Z]))]),
        });
        return Encoding.UTF8.GetBytes(new JsonObject { ["length"] = clip.Seconds, ["tracks"] = new JsonArray([.. tracks]) }.ToJsonString());

        // Climbs until a parent index is below zero: a child of root becomes "root/child", while
        // the parentless effect1 stays "effect1".
        string PathOf(Bone bone) => bone.Parent < 0 ? bone.Name : $"{PathOf(bones[bone.Parent])}/{bone.Name}";

        // The float is rounded as a double, so 0.35f, which widens to 0.34999999, is written as
        // 0.35.
        static JsonArray Numbers(IEnumerable<float> numbers) => [.. numbers.Select(number => (JsonNode)Math.Round(number, 3))];
    }

    private static Clip[] LoadedLate() => [.. Fishing(), .. Wedding(), .. Acting()];

    /// <summary>The rod is in the left hand, since the sword stays in the right one.</summary>
    private static Clip[] Fishing()
    {
        Pose waiting = s_stand + "arm_l -32 14 0, elbow_l -48 0 0, hand_l 52 0 0, head 6 0 0, arm_r 12 0 14, hand_r 110 0 0";
        Pose swung = waiting + "chest -12 -20 0, arm_l -140 0 -10, elbow_l -50 0 0, hand_l 60 0 0";
        // The right leg reaches further, 0.28 * (cos 4 + cos 34) = 0.51 of 0.56, so Planted lowers
        // the hips by about 0.05.
        Pose pulling = Planted(waiting
            + "chest -16 0 0, arm_l -62 14 0, elbow_l -62 0 0, hand_l 68 0 0, leg_l -28 0 0, leg_r 4 0 0, knee_r 30 0 0");
        // The clips meet in shared poses: DiaoYu1, DiaoYu5 and DiaoYu6 end in waiting, around
        // which DiaoYu2 breathes, and the last two start from pulling, around which DiaoYu4 sways.
        // Numbers repeated in the text, such as the chest's -16, have to follow the pose.
        return
        [
            Clip.Keyed("DiaoYu1", (0, s_stand), (0.45f, swung), (0.7f, waiting + "chest 16 0 0, hand_l 60 0 0"), (1.2f, waiting)),
            new("DiaoYu2", 3, t => Breathing(waiting, t)),
            new("DiaoYu3", 1, t => waiting + $"chest 12 0 0, hand_l {58 + (5 * Wave(t * 3))} 0 0"),
            new("DiaoYu4", 0.8f, t => pulling + $"chest {-16 + (5 * Wave(t))} {7 * Wave(t * 2)} 0"),
            Clip.Keyed("DiaoYu5", (0, pulling), (0.35f, swung), (0.9f, swung + "arm_r 0 0 130, head -18 0 0"), (1.4f, waiting)),
            Clip.Keyed("DiaoYu6", (0, pulling), (0.5f, swung), (1, waiting + "chest 30 0 0, head 12 0 0"), (1.5f, waiting)),
            new("SitOnEdge", 5,
                t => Breathing(s_stand, t) + "hips move 0 -0.55 0, leg_l -82 0 0, leg_r -82 0 0, arm_l -34 20 0, arm_r -34 -20 0"
                + $"knee_l {74 + (6 * Wave(t))} 0 0, knee_r {74 - (6 * Wave(t))} 0 0, elbow_l -42 0 0, elbow_r -42 0 0"),
        ];
    }

    /// <summary>The bride has the "RideSit" clips from her archive; the bearers carry theirs, under the same names.</summary>
    private static Clip[] Wedding()
    {
        const string Hands = "arm_l -38 30 0, arm_r -38 -30 0, elbow_l -52 30 0, elbow_r -52 -30 0";
        const string Poles = "arm_l -50 0 -22, arm_r -50 0 22, elbow_l -110 0 0, elbow_r -110 0 0";
        Pose demure = s_stand + Hands, bowing = demure + "chest 46 0 0, head 16 0 0, hips move 0 0 -0.05";
        // The hips are lowered by hand because a seat carries her: from these leg angles Planted
        // would lower them by only 0.23.
        Pose enthroned = demure + "hips move 0 -0.56 0, leg_l -80 0 0, leg_r -80 0 0, knee_l 78 0 0, knee_r 78 0 0";
        // effect1 has no parent bone, so the ball does not follow the hands and each pose has to
        // place it.
        Pose holding = demure + "effect1 move 0 0.88 0.4";
        Pose tossing = s_stand + "chest -14 0 0, head -22 0 0, arm_l -150 0 -12, arm_r -150 0 12";
        // The ball leaves the hands at 0.8 seconds. The keys after that do not mention effect1;
        // its flight is added where the clip is returned.
        Clip throwing = Clip.Keyed("PaoXiuQiu", (0, holding),
            (0.6f, Planted(holding + "chest 20 0 0, leg_l -30 0 0, leg_r -30 0 0, knee_l 55 0 0, knee_r 55 0 0")
            + "effect1 move 0 0.62 0.42"), (0.8f, tossing + "effect1 move 0 1.6 0.45"), (1.6f, tossing), (2.2f, demure));
        // PaoXiuQiu turns t back into seconds with 2.2, the time of its last key, and spreads the
        // flight over the remaining 1.4. In CarryWalk the Poles come after Walking so that they
        // replace its swinging arms.
        return
        [
            new("RideSitIdle", 3, t => Breathing(enthroned, t)),
            new("RideSitWalk", 0.8f, t => enthroned + $"chest 0 0 {3 * Wave(t)}, head {2 * Wave(t * 2)} 0 {-3 * Wave(t)}"),
            new("RideWeddingIdle", 3, t => Breathing(enthroned, t)),
            new("RideWeddingWalk", 0.8f, t => enthroned + $"chest 0 0 {3 * Wave(t)}"),
            new("BaiTangIdle", 3, t => Breathing(demure, t)),
            Clip.Keyed("BaiTang", (0, demure), (0.7f, bowing), (1.3f, bowing), (2, demure)),
            throwing with { At = t => t * 2.2f < 0.8f ? throwing.At(t) : throwing.At(t) + BallInFlight(((t * 2.2f) - 0.8f) / 1.4f) },
            new("CarryIdle", 3, t => Breathing(s_stand + Poles, t)),
            Cycle("CarryWalk", s_walk, t => Walking(t) + Poles),
        ];

        // At 0 this gives height 1.6 and 0.45 ahead, just where the key at 0.8 seconds left the
        // ball. It peaks near 3.5 and ends at height 0.2, 4.95 ahead.
        static string BallInFlight(float t) => $"effect1 move 0 {1.6f + (9 * t) - (10.4f * t * t)} {0.45f + (4.5f * t)}";
    }

    private static Clip[] Acting()
    {
        // A hop backwards: "hips move" replaces all three numbers, so the later keys repeat the
        // way back as well as the height.
        Pose startled = s_stand
            + "hips move 0 0.14 -0.15, chest -18 0 0, head -12 0 0, arm_l -60 0 -60, arm_r -60 0 60, elbow_l -80 0 0, elbow_r -80 0 0";
        // The head turns back by the 20 degrees that the chest turns, so the face stays ahead.
        Pose pointing = s_stand + "chest 4 20 0, head -6 -20 0, arm_l -98 -20 0, elbow_l 0 0 0";
        return
        [
            Clip.Keyed("ju_qing1", (0, s_stand), (0.14f, startled), (0.32f, startled + "hips move 0 -0.03 -0.25"),
                (1, startled + "hips move 0 0 -0.25"),
                (1.5f, s_stand)),
            Clip.Keyed("ju_qing2", (0, s_stand), (0.3f, pointing), (1.3f, pointing), (1.7f, s_stand)),
        ];
    }
}
