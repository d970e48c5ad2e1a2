namespace Corelay.Demo.Packer;

/// <summary>Collects samples of one channel and writes them as a file.</summary>
internal sealed class SoundWriter(float seconds)
{
    private const int Rate = 44_100;

    private readonly float[] _samples = new float[(int)(seconds * Rate)];

    /// <summary>Mixes in a wave, given by its height at each time in seconds.</summary>
    public void Add(Func<float, float> wave, float from = 0)
    {
        for (int i = (int)(from * Rate); i < _samples.Length; i++)
            _samples[i] += wave(((float)i / Rate) - from);
    }

    /// <summary>16 bits for a sample.</summary>
    public byte[] ToWav()
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        int size = _samples.Length * 2;
        writer.Write("RIFF"u8);
        writer.Write(36 + size);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)1);
        writer.Write(Rate);
        writer.Write(Rate * 2);
        writer.Write((short)2);
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(size);
        foreach (float sample in _samples)
            writer.Write((short)(Math.Clamp(sample, -1, 1) * short.MaxValue));
        writer.Flush();
        return stream.ToArray();
    }
}
