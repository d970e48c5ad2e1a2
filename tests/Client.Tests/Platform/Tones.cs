/*
 * Makes sine tones, encodes them as AMR files and measures decoded sound. Measure counts rising
 * zero crossings for the pitch, so a longer sample gives a finer result.
 */
using Corelay.Formats;

namespace Client.Tests.Platform;

internal static class Tones
{
    /// <summary>
    /// Loaded once, on first use; without the native library, whatever touches this class fails.
    /// </summary>
    public static AmrCodec Codec { get; } =
        AmrCodec.Load() ?? throw new DllNotFoundException($"The codec is missing. {AmrCodec.InstallHint}");

    /// <summary>400 Hz.</summary>
    public static float[] Sine(int count, float level, int rate = AmrCodec.SampleRate) =>
        [.. Enumerable.Range(0, count).Select(i => level * (float)Math.Sin(i * Math.Tau * 400 / rate))];

    public static byte[] AmrFile(float[] samples)
    {
        // One byte per sample, and at least 64 for very short input; the encoder's return value
        // then cuts the array to the bytes used.
        byte[] file = new byte[Math.Max(samples.Length, 64)];
        return file[..Codec.EncodePCMF32(samples, file)];
    }

    /// <summary>Pitch in Hz and level of a sine.</summary>
    public static (double Pitch, double Level) Measure(float[] samples) => (
        samples.Zip(samples.Skip(1)).Count(pair => pair is { First: < 0, Second: >= 0 }) * AmrCodec.SampleRate / (double)samples.Length,
        Math.Sqrt(2 * samples.Average(sample => sample * sample)));
}
