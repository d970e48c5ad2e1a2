/*
 * Computes a few sounds straight from formulas, without Instruments. Each recipe reads its
 * parameters or their defaults, mixes its waves into a new SoundWriter and returns the file in the
 * format that the name asks for. Nothing is normalized here, so "volume" acts directly on the
 * level, and a WAV file clips whatever adds up to more than full scale.
 */
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>Recipes for sounds.</summary>
internal static class Sounds
{
    /// <summary>A plucked tone: "hertz" (440), "seconds" (1), "volume" (0.5).</summary>
    [Recipe("tone")]
    public static byte[] Tone(JsonObject parameters)
    {
        float hertz = (float?)parameters["hertz"] ?? 440, seconds = (float?)parameters["seconds"] ?? 1,
            volume = (float?)parameters["volume"] ?? 0.5f;
        var sound = new SoundWriter(seconds);
        // Decay is measured against the length, so a tone of any duration has sunk to e^-4, about
        // 2 percent, at its end.
        sound.Add(t => volume * MathF.Exp(-4 * t / seconds)
            * (MathF.Sin(MathF.Tau * hertz * t) + (0.3f * MathF.Sin(2 * MathF.Tau * hertz * t))));
        return sound.ToFile((string)parameters["file"]!);
    }

    /// <summary>Water that goes on for ever: "seconds" (12), "volume" (0.5).</summary>
    [Recipe("river sound")]
    public static byte[] River(JsonObject parameters)
    {
        float seconds = (float?)parameters["seconds"] ?? 12, volume = (float?)parameters["volume"] ?? 0.5f;
        var sound = new SoundWriter(seconds);
        // The fixed seed makes the sound repeatable. Murmurs and drops draw from the same
        // sequence, so a change to the murmurs also moves the drops.
        var random = new Random(21);
        // Deep and high murmur swell in turn; both begin and end at the same height.
        foreach ((float share, float loud, float swell) in new[] { (0.012f, 3.2f, 2f), (0.05f, 0.9f, 3f), (0.2f, 0.16f, 5f) })
        {
            float low = 0, lower = 0;
            sound.AddEndless(t =>
            {
                // Two low-pass steps in a row dull the noise. A smaller share leaves a deeper but
                // weaker sound, which the larger loudness makes up for.
                low += (((float)random.NextDouble() * 2) - 1 - low) * share;
                lower += (low - lower) * share;
                // The swell must be a whole number of turns, or the level would jump where the
                // sound repeats.
                return volume * loud * lower * (0.75f + (0.25f * MathF.Sin(MathF.Tau * swell * t / seconds)));
            });
        }
        // Drops and small waves at the posts.
        for (int i = 0; i < seconds * 5; i++)
        {
            // Starting at least 0.3 s before the end leaves each drop room to finish.
            float at = (float)random.NextDouble() * (seconds - 0.3f), hertz = 320 + (700 * (float)random.NextDouble()),
                loud = volume * 0.05f * (float)random.NextDouble();
            // The factor on t makes the pitch climb, to 1 + 4.4 * 0.3 = 2.32 times its start at
            // the cut, where the level is near zero.
            sound.Add(t => t > 0.3f ? 0 : loud * MathF.Exp(-22 * t) * Math.Min(1, t * 200)
                * MathF.Sin(MathF.Tau * hertz * t * (1 + (2.2f * t))), at);
        }
        return sound.ToFile((string)parameters["file"]!);
    }

    /// <summary>Two crickets, one near and one far: "seconds" (8), "volume" (0.2).</summary>
    [Recipe("crickets")]
    public static byte[] Crickets(JsonObject parameters)
    {
        float seconds = (float?)parameters["seconds"] ?? 8, volume = (float?)parameters["volume"] ?? 0.2f;
        var sound = new SoundWriter(seconds);
        foreach ((float hertz, float pause, float start, float loud) in new[] { (4300f, 1f, 0.1f, 1f), (3800f, 1.6f, 0.5f, 0.45f) })
        {
            // A chirp lasts 0.32 s, so the margin of 0.4 keeps the last one whole. Only the
            // positive halves of the 14 Hz wave sound, which gives five pulses, and the half sine
            // over 0.32 s brings them in and out without a click.
            for (float at = start; at < seconds - 0.4f; at += pause)
                sound.Add(t => t > 0.32f ? 0 : volume * loud * MathF.Pow(Math.Max(0, MathF.Sin(MathF.Tau * 14 * t)), 2)
                    * MathF.Sin(MathF.PI * t / 0.32f) * MathF.Sin(MathF.Tau * hertz * t), at);
        }
        return sound.ToFile((string)parameters["file"]!);
    }

    /// <summary>A finger on a wooden box: "hertz" (420), "volume" (0.6).</summary>
    [Recipe("knock")]
    public static byte[] Knock(JsonObject parameters)
    {
        float hertz = (float?)parameters["hertz"] ?? 420, volume = (float?)parameters["volume"] ?? 0.6f;
        // Long enough for the slowest partial, which has fallen to e^-7, below a thousandth, by
        // then.
        var sound = new SoundWriter(0.22f);
        foreach ((float tone, float loud, float fade) in new[] { (1f, 0.7f, 32f), (2.41f, 0.3f, 55f), (4.9f, 0.14f, 110f) })
            sound.Add(t => volume * loud * Math.Min(1, t * 1500) * MathF.Exp(-fade * t) * MathF.Sin(MathF.Tau * hertz * tone * t));
        return sound.ToFile((string)parameters["file"]!);
    }
}
