namespace Corelay.Demo.Recipes;

/// <summary>Waves for <see cref="SoundWriter.Add"/>. Some remember the samples before, so each is played once.</summary>
internal static class Instruments
{
    /// <summary>A silk string: its overtones die first.</summary>
    public static Func<float, float> Zither(float hertz, float volume) => Struck(hertz, volume, 400,
        (1, 1, 2.2f), (2.002f, 0.5f, 3.4f), (3.006f, 0.3f, 5), (4.012f, 0.14f, 8), (5.02f, 0.08f, 12), (7.04f, 0.04f, 20));

    public static Func<float, float> Bell(float hertz, float volume) =>
        Struck(hertz, volume, 900, (1, 1, 6), (2.76f, 0.22f, 12), (5.4f, 0.06f, 24));

    public static Func<float, float> Wood(float hertz, float volume) =>
        Struck(hertz, volume, 1500, (1, 0.7f, 42), (2.41f, 0.3f, 65), (4.9f, 0.14f, 120));

    /// <summary>Close overtones beat against each other, and the pitch sags.</summary>
    public static Func<float, float> Gong(float hertz, float volume)
    {
        Func<float, float> metal = Struck(hertz, volume, 150, (1, 1, 1.9f), (1.02f, 0.5f, 2.1f), (1.52f, 0.6f, 2.2f), (2.01f, 0.55f, 2.5f),
            (2.47f, 0.4f, 2.8f), (3.23f, 0.3f, 3.2f), (4.16f, 0.22f, 4), (5.43f, 0.14f, 5), (6.8f, 0.1f, 6), (8.9f, 0.06f, 8));
        return t => metal(t + (0.012f * (1 - MathF.Exp(-4 * t))));
    }

    /// <summary>A skin whose pitch falls to that after the stroke.</summary>
    public static Func<float, float> Drum(float hertz, float volume, float decay = 11)
    {
        Func<float, float> stick = Hiss(_ => hertz * 9, 1, t => 0.5f * Fall(t, 70));
        return t =>
        {
            float turns = hertz * (t + (0.03f * (1 - MathF.Exp(-35 * t))));
            return volume * ((Fall(t, decay) * Noise.Wave(turns)) + (0.45f * Fall(t, decay * 2) * Noise.Wave(turns * 2.3f)) + stick(t));
        };
    }

    /// <summary>Bamboo: breath at the start, a slide into the note, and vibrato once it stands.</summary>
    public static Func<float, float> Flute(float hertz, float volume, float seconds)
    {
        Func<float, float> breath = Hiss(_ => hertz * 2, 5, t => 0.06f + (0.25f * Fall(t, 14)));
        return t =>
        {
            float turns = hertz * (t + (0.0012f * MathF.Exp(-28 * t)) + (0.00022f * Noise.Smooth((t - 0.2f) * 2) * Noise.Wave(5.2f * t)));
            return volume * Held(t, seconds, 0.06f, 0.14f)
                * (Noise.Wave(turns) + (0.22f * Noise.Wave(2 * turns)) + (0.11f * Noise.Wave(3 * turns)) + breath(t));
        };
    }

    /// <summary>A voice behind closed lips, or a toad's when it rattles. Its pitch may change with time.</summary>
    public static Func<float, float> Throat(Func<float, float> hertz, float formant, Func<float, float> volume)
    {
        float turns = 0;
        return t =>
        {
            float pitch = hertz(t), sum = 0;
            turns = (turns + (pitch / SoundWriter.Rate)) % 1;
            for (int overtone = 1; overtone <= 14; overtone++)
                sum += Noise.Wave(turns * overtone) / (1 + MathF.Pow(((pitch * overtone) - formant) / (formant * 0.45f), 2));
            return sum * volume(t);
        };
    }

    /// <summary>Noise through a band-pass filter; the greater its sharpness, the nearer it comes to a whistle.</summary>
    public static Func<float, float> Hiss(Func<float, float> hertz, float sharpness, Func<float, float> volume)
    {
        float low = 0, band = 0;
        int sample = 0, seed = (int)hertz(0);
        return t =>
        {
            float step = 2 * MathF.Sin(MathF.PI * hertz(t) / SoundWriter.Rate);
            low += step * band;
            band += step * ((Noise.Hash(sample++, seed) * 2) - 1 - low - (band / sharpness));
            return band * volume(t) / MathF.Sqrt(step * sharpness);
        };
    }

    /// <summary>A bubble rises in pitch as it closes.</summary>
    public static Func<float, float> Bubble(float hertz, float volume) => t => volume * Fall(t, 30) * Noise.Wave(hertz * t * (1 + (6 * t)));

    /// <summary>Starts at once, without a click, and dies away.</summary>
    public static float Fall(float t, float decay) => Math.Min(1, t * 700) * MathF.Exp(-decay * t);

    public static float Held(float t, float seconds, float attack, float release) =>
        Noise.Smooth(t / attack) * Noise.Smooth((seconds - t) / release);

    private static Func<float, float> Struck(
        float hertz, float volume, float attack, params (float Ratio, float Level, float Decay)[] partials) => t =>
    {
        float sum = 0;
        foreach ((float ratio, float level, float decay) in partials)
        {
            if (decay * t < 8)
                sum += level * MathF.Exp(-decay * t) * Noise.Wave(hertz * ratio * t);
        }
        return sum * volume * Math.Min(1, t * attack);
    };
}
