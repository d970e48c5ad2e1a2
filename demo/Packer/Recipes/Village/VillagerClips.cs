/*
 * Adds one named movement of a villager to a model as a clip that can loop. Add picks the length
 * in seconds, a function for the turns of the bones and one for the hips' position, then samples
 * both at even steps. Idle, Walk and Sit give a bone's turn at a share t of the clip, or null for
 * a bone they leave alone. Their waves run through whole turns between t = 0 and t = 1, so the
 * last pose meets the first.
 */
using System.Numerics;

namespace Corelay.Demo.Packer;

/// <summary>How villagers move. Each clip ends as it begins.</summary>
internal static class VillagerClips
{
    /// <summary>
    /// Steps in a clip. There are 17 keys, since the end is written too and repeats the start.
    /// </summary>
    private const int Keys = 16;

    /// <summary>
    /// An unknown name throws before the model is touched.
    /// </summary>
    public static void Add(ModelWriter model, string name)
    {
        (float seconds, Func<string, float, Vector3?> turn, Func<float, Vector3> hips) = name switch
        {
            "idle" => (4f, (Func<string, float, Vector3?>)Idle, (Func<float, Vector3>)(t => new Vector3(0.004f * Wave(t), 0.004f * Wave(t * 2), 0))),
            "walk" => (1f, Walk, t => new Vector3(0, 0.012f * Wave((t * 2) + 0.3f), 0)),
            "sit" => (5f, Sit, _ => new Vector3(0, -0.38f, 0)),
            _ => throw new ArgumentException($"villagers don't know how to \"{name}\""),
        };
        // A bone missing here stays out of the clip even if a pose turns it. Null at t = 0 drops a
        // bone, so a pose must give a turn for the whole clip or not at all.
        string[] bones = ["hips", "spine", "chest", "neck", "head", "hair", .. Pair("shoulder"), .. Pair("arm"), .. Pair("elbow"), .. Pair("hand"), .. Pair("leg"), .. Pair("knee"), .. Pair("foot")];
        model.Clip(
            name,
            bones.Where(bone => turn(bone, 0) is not null).ToDictionary(bone => bone, bone => Track(t => turn(bone, t)!.Value)),
            new Dictionary<string, IReadOnlyList<(float, Vector3)>> { ["hips"] = Track(hips) });

        IReadOnlyList<(float, Vector3)> Track(Func<float, Vector3> at) => [.. Enumerable.Range(0, Keys + 1).Select(i => ((float)i / Keys * seconds, at((float)i / Keys)))];
    }

    private static string[] Pair(string part) => [part + "L", part + "R"];

    /// <summary>
    /// One full swing per unit of t: 0 at 0, 1 at 0.25, -1 at 0.75.
    /// </summary>
    private static float Wave(float t) => MathF.Sin(t * MathF.Tau);

    /// <summary>Breathes, looks around a little, shifts the weight.</summary>
    private static Vector3? Idle(string bone, float t) => bone switch
    {
        "spine" => new(0.8f * Wave(t * 2), 1.5f * Wave(t), 0.8f * Wave(t)),
        "chest" => new(-1.6f * Wave(t * 2), 0, -0.8f * Wave(t)),
        "head" => new(1.5f * Wave((t * 2) + 0.15f), 5 * Wave(t + 0.1f), 1.5f * Wave(t + 0.3f)),
        "armL" => new(2 * Wave(t + 0.2f), 0, 12 + (1.5f * Wave(t * 2))),
        "armR" => new(-2 * Wave(t + 0.2f), 0, -12 - (1.5f * Wave(t * 2))),
        "elbowL" or "elbowR" => new(-14 + (2 * Wave((t * 2) + 0.1f)), 0, 0),
        _ => null,
    };

    private static Vector3? Walk(string bone, float t)
    {
        // Arm and leg of one side swing against each other. A knee bends beyond its 6 only while
        // its own leg's angle falls: the left reaches 40 at t = 0, the right at t = 0.5, and at
        // 0.25 both are at 6.
        float swing = Wave(t), liftL = Math.Max(0, MathF.Cos(t * MathF.Tau)), liftR = Math.Max(0, -MathF.Cos(t * MathF.Tau));
        return bone switch
        {
            "hips" => new(0, 5 * swing, 1.5f * swing),
            "spine" => new(3, -5 * swing, -1.5f * swing),
            "chest" => new(1, -4 * swing, 0),
            "head" => new(-3, 4 * swing, 0),
            "legL" => new(-24 * swing, 0, 0),
            "legR" => new(24 * swing, 0, 0),
            "kneeL" => new(6 + (34 * liftL), 0, 0),
            "kneeR" => new(6 + (34 * liftR), 0, 0),
            "footL" => new(-4 + (10 * swing), 0, 0),
            "footR" => new(-4 - (10 * swing), 0, 0),
            "armL" => new(24 * swing, 0, 13),
            "armR" => new(-24 * swing, 0, -13),
            "elbowL" => new(-18 + (8 * swing), 0, 0),
            "elbowR" => new(-18 - (8 * swing), 0, 0),
            _ => null,
        };
    }

    /// <summary>On an edge, with the feet hanging down and something held in both hands.</summary>
    private static Vector3? Sit(string bone, float t) => bone switch
    {
        "spine" => new(6 + (0.8f * Wave(t * 2)), 0, 0),
        "chest" => new(3 - (1.2f * Wave(t * 2)), 0, 0),
        "head" => new(6 + (1.5f * Wave(t)), 7 * Wave(t + 0.2f), 0),
        "legL" or "legR" => new(-82, 0, 0),
        "kneeL" => new(74 + (6 * Wave(t)), 0, 0),
        "kneeR" => new(74 - (6 * Wave(t)), 0, 0),
        "armL" => new(-34 + (1.5f * Wave(t * 2)), 0, 16),
        "armR" => new(-34 + (1.5f * Wave(t * 2)), 0, -16),
        "elbowL" => new(-42, 12, 0),
        "elbowR" => new(-42, -12, 0),
        _ => null,
    };
}
