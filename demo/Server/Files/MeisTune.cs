using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Mei's voice message: three seconds of humming.</summary>
internal static class MeisTune
{
    private const float SecondsPerBeat = 0.3f;
    private const float KeyNote = 294;

    private static readonly (int Semitones, int Beats)[] s_notes = [(4, 1), (7, 1), (9, 2), (7, 1), (4, 1), (2, 1), (0, 3)];

    /// <summary>An AMR file; null without the codec.</summary>
    public static byte[]? Hum()
    {
        float[] samples = [.. Samples()];
        byte[] file = new byte[samples.Length];
        return AmrCodec.Load() is { } codec ? file[..codec.EncodePCMF32(samples, file)] : null;
    }

    private static IEnumerable<float> Samples()
    {
        const float Step = 1f / AmrCodec.SampleRate;
        float phase = 0, pitch = KeyNote;
        foreach ((int semitones, int beats) in s_notes)
        {
            float seconds = beats * SecondsPerBeat, note = KeyNote * MathF.Pow(2, semitones / 12f);
            for (int i = 0; i < MathF.Round(seconds * AmrCodec.SampleRate); i++)
            {
                // A voice glides to each note and wavers on it; closed lips let few overtones out.
                float time = i * Step;
                pitch += (note - pitch) * 40 * Step;
                phase = (phase + (MathF.Tau * pitch * (1 + (0.012f * MathF.Sin(MathF.Tau * 5.5f * time))) * Step)) % MathF.Tau;
                float breath = Math.Min(1, Math.Min(time / 0.05f, (seconds - time) / 0.08f));
                yield return 0.35f * breath * (MathF.Sin(phase) + (0.35f * MathF.Sin(2 * phase)) + (0.12f * MathF.Sin(3 * phase)));
            }
        }
    }
}
