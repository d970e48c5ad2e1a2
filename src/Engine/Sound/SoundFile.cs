/*
 * Turns the bytes of a sound file into an AudioClip. Read picks ReadWav for a file that starts
 * with RIFF and ReadOgg for the rest; both bring the samples to interleaved floats, and the
 * AudioClip constructor checks channels and rate and stores them in 16 bits. AudioClip.FromBytes
 * catches only InvalidDataException, so Read turns other failures, such as a slice past the end of
 * a short header, into that type.
 */
using System.Buffers.Binary;
using NVorbis;

namespace Engine;

/// <summary>Reads OGG and WAV files. Whatever is wrong with one ends in an <see cref="InvalidDataException"/>.</summary>
internal static class SoundFile
{
    /// <summary>Half an hour at 48,000 frames a second.</summary>
    private const long MaxFrames = 30 * 60 * 48_000;

    private const int Pcm = 1;
    private const int FloatPcm = 3;

    /// <summary>The real encoding stands further down in the header.</summary>
    private const int Extensible = 0xFFFE;

    public static AudioClip Read(byte[] file, string name)
    {
        try
        {
            return file.AsSpan().StartsWith("RIFF"u8) ? ReadWav(file, name) : ReadOgg(file, name);
        }
        catch (Exception e) when (e is not (OutOfMemoryException or InvalidDataException))
        {
            throw new InvalidDataException($"a damaged sound, or neither OGG nor WAV ({e.Message})", e);
        }
    }

    private static AudioClip ReadOgg(byte[] file, string name)
    {
        using var reader = new VorbisReader(new MemoryStream(file), closeOnDispose: true);
        RefuseSurround(reader.Channels);
        if (reader.Channels < 1 || reader.TotalSamples is < 0 or > MaxFrames)
            throw new InvalidDataException($"{reader.TotalSamples} frames of {reader.Channels} channels");

        // The length is only what the file says: a small one must not ask for hundreds of megabytes.
        long claimed = reader.TotalSamples * reader.Channels;
        // Starts with at most 262,144 floats and doubles when full, up to the claim: 600,000
        // samples take arrays of 262,144, 524,288 and 600,000. Once the claim is reached, the next
        // read asks for 0 samples, gets 0 and ends the loop.
        float[] samples = new float[Math.Min(claimed, 1 << 18)];
        int count = 0;
        for (int read; (read = reader.ReadSamples(samples, count, samples.Length - count)) > 0;)
        {
            count += read;
            if (count == samples.Length)
                Array.Resize(ref samples, (int)Math.Min(claimed, count * 2L));
        }

        // Counts the frames that were decoded, not those claimed, so a stream that ends early
        // gives a shorter clip.
        return new AudioClip(name, samples, count / reader.Channels, reader.Channels, reader.SampleRate);
    }

    private static AudioClip ReadWav(ReadOnlySpan<byte> file, string name)
    {
        ReadOnlySpan<byte> format = Chunk(file, "fmt "u8);
        ReadOnlySpan<byte> data = Chunk(file, "data"u8);
        int encoding = BinaryPrimitives.ReadUInt16LittleEndian(format);
        if (encoding == Extensible)
            encoding = BinaryPrimitives.ReadUInt16LittleEndian(format[24..]);
        if (encoding is not (Pcm or FloatPcm))
            throw new InvalidDataException($"WAV encoding {encoding} is not supported, only PCM and float");
        bool isFloat = encoding == FloatPcm;
        int channels = BinaryPrimitives.ReadInt16LittleEndian(format[2..]);
        RefuseSurround(channels);
        int rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]);

        // Samples of 12 or 20 bits fill the high bits of whole bytes.
        int bytes = (BinaryPrimitives.ReadInt16LittleEndian(format[14..]) + 7) / 8;
        // Rounded up, 12 bits take 2 bytes and 20 bits take 3. Floats are read only at 4.
        if (bytes is < 1 or > 4 || (isFloat && bytes != 4))
            throw new InvalidDataException($"{bytes} bytes for a sample");
        // Both divisions drop an incomplete end: 7 bytes of 16-bit stereo give 3 samples, and
        // those give 1 frame.
        float[] samples = new float[data.Length / bytes];
        for (int i = 0; i < samples.Length; i++)
            samples[i] = Sample(data.Slice(i * bytes, bytes), isFloat);
        return new AudioClip(name, samples, samples.Length / channels, channels, rate);
    }

    private static void RefuseSurround(int channels)
    {
        if (channels > 2)
            throw new InvalidDataException($"{channels} channels are not supported, only one or two");
    }

    /// <summary>
    /// One byte is unsigned with its middle at 128; wider samples are signed. Three bytes go into
    /// the top of an int, so that their highest bit becomes the sign: 00 00 80 gives -1.
    /// </summary>
    private static float Sample(ReadOnlySpan<byte> bytes, bool isFloat) => bytes.Length switch
    {
        1 => (bytes[0] - 128) / 128f,
        2 => BinaryPrimitives.ReadInt16LittleEndian(bytes) / 32768f,
        3 => ((bytes[0] << 8) | (bytes[1] << 16) | (bytes[2] << 24)) / 2147483648f,
        _ => isFloat ? BinaryPrimitives.ReadSingleLittleEndian(bytes) : BinaryPrimitives.ReadInt32LittleEndian(bytes) / 2147483648f,
    };

    /// <summary>A file whose last part was cut off still plays as far as it goes.</summary>
    private static ReadOnlySpan<byte> Chunk(ReadOnlySpan<byte> file, ReadOnlySpan<byte> kind)
    {
        for (long at = 12; at + 8 <= file.Length;)
        {
            uint length = BinaryPrimitives.ReadUInt32LittleEndian(file[((int)at + 4)..]);
            if (file.Slice((int)at, 4).SequenceEqual(kind))
                return file.Slice((int)at + 8, (int)Math.Min(length, file.Length - at - 8));
            // An odd length is followed by one byte of padding: 5 bytes of data move on by 14.
            at += 8 + length + (length & 1);
        }

        throw new InvalidDataException($"No part named {System.Text.Encoding.ASCII.GetString(kind)}");
    }
}
