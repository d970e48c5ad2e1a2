namespace Engine;

/// <summary>A sound, whole in memory. May be made on any thread.</summary>
public sealed class AudioClip : EngineObject
{
    /// <summary>Filled from the first samples of a longer array, channels interleaved.</summary>
    public AudioClip(string name, float[] samples, int frameCount, int channels, int rate)
    {
        if (channels is < 1 or > 2 || rate is < 1000 or > 200_000 || frameCount < 0 || samples.Length < (long)frameCount * channels)
            throw new ArgumentException($"{frameCount} frames of {channels} channels at {rate} Hz out of {samples.Length} samples");
        (Name, FrameCount, Channels, Rate) = (name, frameCount, channels, rate);
        Samples = new short[frameCount * channels];
        SetSamples(samples.AsSpan(0, Samples.Length), 0);
    }

    /// <summary>In seconds.</summary>
    public float Length => FrameCount / (float)Rate;

    public int Channels { get; }

    /// <summary>Frames a second; a frame has one sample for each channel.</summary>
    public int Rate { get; }

    public int FrameCount { get; }

    internal short[] Samples { get; private set; }

    /// <summary>Null, with the reason in the log, when it is neither or damaged.</summary>
    public static AudioClip? FromBytes(byte[] oggOrWav, string name)
    {
        try
        {
            return SoundFile.Read(oggOrWav, name);
        }
        catch (InvalidDataException e)
        {
            if (Runtime.IsRunning)
                Log.Warning($"Sound \"{name}\" can't be read: {e.Message}");
            return null;
        }
    }

    /// <summary>From -1 to 1, as many as fit into the target and are there.</summary>
    public void GetSamples(float[] target, int fromFrame)
    {
        ReadOnlySpan<short> from = Samples.AsSpan(Math.Clamp(fromFrame * Channels, 0, Samples.Length));
        for (int i = 0; i < from.Length && i < target.Length; i++)
            target[i] = from[i] / (float)short.MaxValue;
    }

    internal void SetSamples(ReadOnlySpan<float> samples, int fromFrame)
    {
        Span<short> to = Samples.AsSpan(fromFrame * Channels);
        for (int i = 0; i < samples.Length; i++)
            to[i] = (short)(Math.Clamp(samples[i], -1, 1) * short.MaxValue);
    }

    internal override void ReleaseAsset() => Samples = [];
}
