using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>
/// Voice files: AMR narrow band, one channel of 8,000 samples a second. The system's library codes single frames of 160 samples;
/// this class makes files of them. Any thread may use it.
/// </summary>
public sealed unsafe class AmrCodec
{
    public const int SampleRate = 8000;
    public const int SamplesPerFrame = 160;

    /// <summary>What to tell the user when <see cref="Load()"/> finds nothing.</summary>
    public const string InstallHint = "Install it (Debian, Ubuntu: apt install libopencore-amrnb0; elsewhere the package is opencore-amr).";

    /// <summary>12.2 kbit/s, the best.</summary>
    private const int Mode = 7;
    private const int MaxFrameSize = 32;

    private readonly delegate* unmanaged[Cdecl]<int, nint> _openEncoder;
    private readonly delegate* unmanaged[Cdecl]<nint, int, short*, byte*, int, int> _encode;
    private readonly delegate* unmanaged[Cdecl]<nint, void> _closeEncoder;
    private readonly delegate* unmanaged[Cdecl]<nint> _openDecoder;
    private readonly delegate* unmanaged[Cdecl]<nint, byte*, short*, int, void> _decode;
    private readonly delegate* unmanaged[Cdecl]<nint, void> _closeDecoder;

    private AmrCodec(nint library)
    {
        nint Entry(string name) => NativeLibrary.GetExport(library, name);
        _openEncoder = (delegate* unmanaged[Cdecl]<int, nint>)Entry("Encoder_Interface_init");
        _encode = (delegate* unmanaged[Cdecl]<nint, int, short*, byte*, int, int>)Entry("Encoder_Interface_Encode");
        _closeEncoder = (delegate* unmanaged[Cdecl]<nint, void>)Entry("Encoder_Interface_exit");
        _openDecoder = (delegate* unmanaged[Cdecl]<nint>)Entry("Decoder_Interface_init");
        _decode = (delegate* unmanaged[Cdecl]<nint, byte*, short*, int, void>)Entry("Decoder_Interface_Decode");
        _closeDecoder = (delegate* unmanaged[Cdecl]<nint, void>)Entry("Decoder_Interface_exit");
    }

    private static ReadOnlySpan<byte> FileHead => "#!AMR\n"u8;

    /// <summary>By a frame's type: eight rates, comfort noise, and at the end "no data". 0: no narrow-band frame.</summary>
    private static ReadOnlySpan<byte> FrameSizes => [13, 14, 16, 18, 20, 21, 27, 32, 6, 0, 0, 0, 0, 0, 0, 1];

    /// <summary>Null when the library isn't installed.</summary>
    public static AmrCodec? Load() => Load("libopencore-amrnb.so.0", "libopencore-amrnb.0.dylib", "libopencore-amrnb-0.dll");

    public static AmrCodec? Load(params string[] fileNames)
    {
        foreach (string file in fileNames)
        {
            if (NativeLibrary.TryLoad(file, typeof(AmrCodec).Assembly, null, out nint library))
                return new AmrCodec(library);
        }
        return null;
    }

    /// <summary>Writes a file and gives its length. A byte for each sample, but at least 64, is always room enough.</summary>
    /// <param name="samples">From -1 to 1. The last frame is filled up with silence.</param>
    public int EncodePCMF32(ReadOnlySpan<float> samples, Span<byte> file)
    {
        FileHead.CopyTo(file);
        int length = FileHead.Length;
        short* speech = stackalloc short[SamplesPerFrame];
        byte* frame = stackalloc byte[MaxFrameSize];
        nint encoder = _openEncoder(0);
        try
        {
            for (int first = 0; first < samples.Length; first += SamplesPerFrame)
            {
                for (int i = 0; i < SamplesPerFrame; i++)
                    speech[i] = first + i < samples.Length ? (short)(Math.Clamp(samples[first + i], -1, 1) * short.MaxValue) : (short)0;
                int size = _encode(encoder, Mode, speech, frame, 0);
                new ReadOnlySpan<byte>(frame, size).CopyTo(file[length..]);
                length += size;
            }
            return length;
        }
        finally
        {
            _closeEncoder(encoder);
        }
    }

    /// <summary>Gives the number of samples: 0 for what is no AMR file. Stops at a frame that is unknown, cut off or doesn't fit.</summary>
    public int DecodePCMF32(ReadOnlySpan<byte> file, Span<float> samples)
    {
        if (!file.StartsWith(FileHead))
            return 0;
        int count = 0;
        short* speech = stackalloc short[SamplesPerFrame];

        // The library is told no length, so it never gets to see the file itself.
        byte* frame = stackalloc byte[MaxFrameSize];
        nint decoder = _openDecoder();
        for (file = file[FileHead.Length..]; !file.IsEmpty && count + SamplesPerFrame <= samples.Length;)
        {
            int size = FrameSizes[(file[0] >> 3) & 15];
            if (size == 0 || size > file.Length)
                break;
            file[..size].CopyTo(new Span<byte>(frame, MaxFrameSize));
            file = file[size..];
            _decode(decoder, frame, speech, 0);
            for (int i = 0; i < SamplesPerFrame; i++)
                samples[count++] = speech[i] / -(float)short.MinValue;
        }
        _closeDecoder(decoder);
        return count;
    }
}
