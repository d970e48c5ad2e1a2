using OggVorbisEncoder;

namespace Corelay.Demo.Recipes;

/// <summary>Collects samples of one channel and writes them as a file.</summary>
/// <param name="loops">What rings on beyond the end is heard at the beginning.</param>
internal sealed class SoundWriter(float seconds, bool loops = false)
{
    public const int Rate = 44_100;

    private readonly float[] _samples = new float[(int)(seconds * Rate)];

    /// <summary>Mixes in a wave, given by its height at each time in seconds.</summary>
    public void Add(Func<float, float> wave, float from = 0, float lasts = float.PositiveInfinity)
    {
        const int FadeOut = Rate / 100;
        int first = (int)(from * Rate), count = (int)Math.Min(lasts * Rate, loops ? _samples.Length : _samples.Length - first);
        for (int i = 0; i < count; i++)
            _samples[(first + i) % _samples.Length] += wave((float)i / Rate) * Math.Min(1, (float)(count - i) / FadeOut);
    }

    /// <summary>The echo of a valley: dull repeats at distances that have no rhythm.</summary>
    public void AddReverb(float amount)
    {
        float[] dry = [.. _samples];
        foreach (int delay in (int[])[2311, 3119, 4073, 5309, 6761])
        {
            float[] line = new float[delay];
            float dull = 0;
            // The first round of a loop only fills the line.
            for (int i = 0; i < dry.Length * (loops ? 2 : 1); i++)
            {
                dull += (line[i % delay] - dull) * 0.35f;
                line[i % delay] = dry[i % dry.Length] + (dull * 0.62f);
                if (!loops || i >= dry.Length)
                    _samples[i % dry.Length] += dull * amount * (loops ? 1 : Math.Min(1, (dry.Length - i) * 5f / Rate));
            }
        }
    }

    /// <summary>Makes the loudest sample that high; 1 is full scale.</summary>
    public void Normalize(float peak)
    {
        float gain = peak / _samples.Max(Math.Abs);
        for (int i = 0; i < _samples.Length; i++)
            _samples[i] *= gain;
    }

    /// <summary>Mixes in something without tones, so that its end leads into its beginning.</summary>
    public void AddEndless(Func<float, float> wave)
    {
        const int Overlap = Rate;
        float[] before = new float[Overlap];
        // What would have been heard just before the beginning comes under the last second.
        for (int i = 0; i < Overlap; i++)
            before[i] = wave((float)(_samples.Length - Overlap + i) / Rate);
        for (int i = 0; i < _samples.Length; i++)
        {
            float toEnd = (i - (_samples.Length - Overlap)) / (float)Overlap, sample = wave((float)i / Rate);
            _samples[i] += toEnd < 0 ? sample : (sample * MathF.Sqrt(1 - toEnd))
                + (before[i - (_samples.Length - Overlap)] * MathF.Sqrt(toEnd));
        }
    }

    /// <summary>In the format that the file's ending asks for.</summary>
    public byte[] ToFile(string name) => name.EndsWith(".ogg", StringComparison.Ordinal) ? ToOgg() : ToWav();

    private byte[] ToOgg()
    {
        const int Serial = 1;
        // The encoder swallows half a block at the start, and writes files of one channel correctly at this quality.
        const int Swallowed = 1024;
        var info = VorbisInfo.InitVariableBitRate(1, Rate, 0.8f);
        var stream = new OggStream(Serial);
        using var file = new MemoryStream();
        stream.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        stream.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        stream.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));
        WritePages(force: true);

        var encoder = ProcessingState.Create(info);
        encoder.WriteData([[.. new float[Swallowed], .. _samples]], _samples.Length + Swallowed);
        encoder.WriteEndOfStream();
        while (encoder.PacketOut(out OggPacket packet))
        {
            stream.PacketIn(packet);
            WritePages(force: false);
        }
        WritePages(force: true);
        return file.ToArray();

        void WritePages(bool force)
        {
            while (stream.PageOut(out OggPage page, force))
            {
                file.Write(page.Header);
                file.Write(page.Body);
            }
        }
    }

    /// <summary>16 bits for a sample.</summary>
    private byte[] ToWav()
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
