/*
 * Makes short sound effects by name, and a loop of rain, by mixing waves from Instruments into a
 * SoundWriter. The table gives each effect its length, its peak and the method that plays it; Make
 * looks it up, plays it, normalizes and writes the file. Because of the normalizing, volumes
 * inside an effect only set the balance between its layers. The table holds functions and not
 * finished waves, since some waves remember earlier samples and must be created afresh for each
 * sound.
 */
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Instruments;

namespace Corelay.Demo.Recipes;

/// <summary>Steps, blows, voices and signals.</summary>
internal static class Noises
{
    /// <summary>Seconds, peak level, and what is heard. Steps are quiet, since they come three times a second.</summary>
    private static readonly Dictionary<string, (float Seconds, float Peak, Action<SoundWriter> Play)> s_noises = new()
    {
        ["earth step"] = (0.16f, 0.16f, sound => Step(sound, Drum(85, 0.8f, 40), 900)),
        ["stone step"] = (0.14f, 0.17f, sound => Step(sound, Drum(170, 0.5f, 70), 2600)),
        ["wood step"] = (0.18f, 0.2f, sound => Step(sound, Wood(190, 2.4f), 1400)),
        ["water step"] = (0.3f, 0.16f, sound => Splash(sound, 0.3f, 4)),
        ["gallop"] = (0.5f, 0.24f, Gallop),
        ["swish"] = (0.24f, 0.28f, sound => Swish(sound, 0, 0.24f, 2000)),
        ["long swish"] = (0.55f, 0.4f, sound => Swish(sound, 0, 0.55f, 1400)),
        ["whirl"] = (1.6f, 0.38f, Whirl),
        ["hit"] = (0.24f, 0.36f, Hit),
        ["splash"] = (0.7f, 0.42f, sound => Splash(sound, 0.7f, 12)),
        ["thud"] = (0.9f, 0.5f, Thud),
        ["rumble"] = (2.2f, 0.55f, Rumble),
        ["croak"] = (0.42f, 0.38f, sound => Croak(sound, 135, 0.42f)),
        ["deep croak"] = (0.9f, 0.45f, sound => Croak(sound, 68, 0.9f)),
        ["squeak"] = (0.2f, 0.22f, sound => Croak(sound, 230, 0.2f)),
        ["gulp"] = (0.7f, 0.55f, Gulp),
        ["hum"] = (1.1f, 0.3f, Hum),
        ["chime"] = (1.1f, 0.3f, sound => Bells(sound, 0.075f, 1174.7f, 1480, 1760)),
        ["twinkle"] = (0.8f, 0.22f, sound => Bells(sound, 0.04f, 1760, 1975.5f, 2349.3f, 2960)),
        ["fanfare"] = (1.8f, 0.38f, sound => Bells(sound, 0.1f, 587.3f, 740, 880, 987.8f, 1174.7f, 1760)),
        ["gong"] = (2.8f, 0.4f, sound => sound.Add(Gong(146.8f, 1))),
    };

    /// <summary>"name": one of the list above.</summary>
    [Recipe("noise")]
    public static byte[] Make(JsonObject parameters)
    {
        // A missing name ends here too, with the known ones listed.
        if (!s_noises.TryGetValue((string?)parameters["name"] ?? "", out (float Seconds, float Peak, Action<SoundWriter> Play) noise))
            throw new ArgumentException($"there is no noise \"{parameters["name"]}\", only {string.Join(", ", s_noises.Keys)}");
        var sound = new SoundWriter(noise.Seconds);
        noise.Play(sound);
        // This must follow the playing, because the gain comes from the loudest sample of the
        // finished mix.
        sound.Normalize(noise.Peak);
        return sound.ToFile((string)parameters["file"]!);
    }

    /// <summary>Rain on leaves and puddles, without an end.</summary>
    [Recipe("rain sound")]
    public static byte[] Rain(JsonObject parameters)
    {
        const int Seconds = 6;
        var sound = new SoundWriter(Seconds, loops: true);
        // Noise has no phase to keep, so its end can be blended into its beginning; the drops
        // below wrap around the loop instead.
        sound.AddEndless(Hiss(_ => 2800, 0.8f, _ => 0.2f));
        sound.AddEndless(Hiss(_ => 600, 0.8f, _ => 0.1f));
        // There are 22 drops a second, 132 in all. The second argument of Hash gives each drop
        // separate values for pitch, loudness and time, the same ones at each run.
        for (int drop = 0; drop < Seconds * 22; drop++)
            sound.Add(Bubble(900 + (2200 * Noise.Hash(drop, 1)), 0.3f * Noise.Hash(drop, 2)), Seconds * Noise.Hash(drop, 3), 0.12f);
        sound.Normalize(0.07f);
        return sound.ToFile((string)parameters["file"]!);
    }

    /// <summary>The heel, then the scrape of the sole.</summary>
    private static void Step(SoundWriter sound, Func<float, float> heel, float scrapeHertz)
    {
        sound.Add(heel);
        sound.Add(Hiss(_ => scrapeHertz, 1.2f, t => 0.5f * Fall(t, 60)));
        // The second scrape comes 45 ms later, higher and weaker, but it dies more slowly.
        sound.Add(Hiss(_ => scrapeHertz * 1.3f, 1.2f, t => 0.22f * Fall(t, 45)), 0.045f);
    }

    /// <summary>As long as one stride of the buffalo.</summary>
    private static void Gallop(SoundWriter sound)
    {
        sound.Add(Wood(470, 0.6f));
        sound.Add(Wood(400, 0.55f), 0.11f);
        // The third beat is the loudest, and the drum falls on the same moment to give it weight.
        sound.Add(Wood(520, 1), 0.24f);
        sound.Add(Drum(95, 0.6f, 35), 0.24f);
    }

    /// <summary>
    /// The pitch follows half a turn of the wave over the whole length. Attack and release share
    /// out that length, so there is no steady part: a swish of 0.24 s swells for 0.084 s and fades
    /// for 0.156 s.
    /// </summary>
    private static void Swish(SoundWriter sound, float from, float seconds, float topHertz) => sound.Add(
        Hiss(t => topHertz * (0.3f + (0.7f * Noise.Wave(t / seconds / 2))), 3.5f, t => Held(t, seconds, seconds * 0.35f, seconds * 0.65f)),
        from, seconds);

    private static void Whirl(SoundWriter sound)
    {
        // Each swish lasts 0.03 s into the next, and the last ends at 3 * 0.39 + 0.42 = 1.59 s,
        // just inside the 1.6 s of the table.
        for (int turn = 0; turn < 4; turn++)
            Swish(sound, turn * 0.39f, 0.42f, 1300 + (turn * 180));
    }

    private static void Hit(SoundWriter sound)
    {
        sound.Add(Drum(130, 1, 24));
        // The noise drops from 3500 Hz towards 900 and is already near 1030 after 0.1 s.
        sound.Add(Hiss(t => 900 + (2600 * MathF.Exp(-30 * t)), 1.3f, t => 0.9f * Fall(t, 38)));
    }

    private static void Thud(SoundWriter sound)
    {
        sound.Add(Drum(58, 1.6f, 6));
        sound.Add(Hiss(t => 150 + (900 * MathF.Exp(-7 * t)), 1, t => 0.7f * Fall(t, 6)));
    }

    /// <summary>
    /// The 2.2 s here must match the length in the table; by then the pitch has sunk from 110 to 66
    /// Hz.
    /// </summary>
    private static void Rumble(SoundWriter sound) =>
        sound.Add(Hiss(t => 110 - (20 * t), 2, t => Held(t, 2.2f, 0.08f, 1.8f) * (1.4f + Noise.Wave(9 * t))));

    private static void Splash(SoundWriter sound, float seconds, int bubbles)
    {
        // Pitch and decay are scaled by the length, so short and long splashes take the same
        // course, from 2400 down to 1000 Hz.
        sound.Add(Hiss(t => 2400 - (1400 * t / seconds), 1.1f, t => Math.Min(1, t * 70) * MathF.Exp(-6 * t / seconds)));
        // The bubbles start within the first 60 percent and grow fainter: of 12 in 0.7 s, the last
        // comes at 0.385 s with about a quarter of the first one's level.
        for (int i = 0; i < bubbles; i++)
            sound.Add(Bubble(380 + (900 * Noise.Hash(i, bubbles)), 0.7f * (1 - (0.8f * i / bubbles))), seconds * 0.6f * i / bubbles, 0.2f);
    }

    /// <summary>A short rattle and a longer, higher one.</summary>
    private static void Croak(SoundWriter sound, float hertz, float seconds)
    {
        // A pause of 8 percent parts the two: for 0.9 s they run from 0 to 0.306 and from 0.378 to
        // 0.9.
        foreach ((float from, float lasts, float rise) in new[] { (0, seconds * 0.34f, 1), (seconds * 0.42f, seconds * 0.58f, 1.2f) })
        {
            // The squared factor makes the rattle, a quarter as fast as the base pitch: 17 times a
            // second at 68 Hz. Each part needs its own Throat, which keeps its phase between
            // samples.
            sound.Add(Throat(t => hertz * rise * (1 + (0.2f * Noise.Wave(t / lasts / 2))), hertz * 5.5f,
                t => Held(t, lasts, 0.015f, lasts / 2) * MathF.Pow(0.55f + (0.45f * Noise.Wave(hertz / 4 * t)), 2)), from, lasts);
        }
    }

    private static void Gulp(SoundWriter sound)
    {
        // The pitch falls to about 76 Hz at 0.22 s. The limit matters, as the formula would reach
        // zero at 0.365 s.
        sound.Add(Throat(t => 190 - (520 * t), 380, t => 0.5f * Held(t, 0.22f, 0.02f, 0.1f)), 0, 0.22f);
        sound.Add(t => 2 * Fall(t, 12) * Noise.Wave(110 * t * (1 + (5 * t))), 0.24f);
    }

    /// <summary>"Hm-hmm", rising at the end.</summary>
    private static void Hum(SoundWriter sound)
    {
        // This ends at 124 - 20 * 0.3 = 118 Hz, the pitch from which the second hum rises after a
        // gap of 0.06 s.
        sound.Add(Throat(t => 124 - (20 * t), 250, t => Held(t, 0.3f, 0.05f, 0.1f)), 0, 0.3f);
        sound.Add(Throat(t => 118 + (34 * Noise.Smooth(t * 2.2f)) + (2 * Noise.Wave(5.5f * t)), 270,
            t => Held(t, 0.7f, 0.06f, 0.35f)), 0.36f);
    }

    private static void Bells(SoundWriter sound, float pause, params float[] pitches)
    {
        for (int i = 0; i < pitches.Length; i++)
            sound.Add(Bell(pitches[i], 1), i * pause);
        // The echo is made from the samples mixed so far, so it has to come after the last bell.
        sound.AddReverb(0.12f);
    }
}
