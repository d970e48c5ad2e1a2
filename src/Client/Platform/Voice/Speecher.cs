using Corelay.Formats;
using Engine;

namespace Corelay.Platform;

/// <summary>The microphone and the codec. Encoding and decoding run on a thread; all events are raised in <see cref="Update"/>.</summary>
public sealed class Speecher : IDisposable
{
    public const string VoiceAudioClipName = "@SpeechVoice";

    /// <summary>Files come from other players, and one byte can stand for 160 samples.</summary>
    private const int MaxSeconds = 300;
    private const int MinFileRoom = 64;

    /// <summary>A recording is raised to full level only when that makes it louder by more than this.</summary>
    private const float MinGain = 1.2f;

    private readonly AmrCodec? _codec;
    private readonly CodecThread _thread = new();
    private readonly BufferPool<float> _samplePool = new();
    private readonly BufferPool<byte> _filePool = new();
    private AudioClip? _recording;
    private int _stopPosition;

    public Speecher() : this(AmrCodec.Load()) { }

    internal Speecher(AmrCodec? codec)
    {
        _codec = codec;
        if (codec is null)
            Log.Error($"Voice messages are off: the AMR codec is missing. {AmrCodec.InstallHint}");
    }

    /// <summary>
    /// The file, its length and the recorded seconds. The array goes back to the pool after the call: copy what you keep.
    /// </summary>
    public event Action<byte[], int, float>? RecordComplete;

    public event Action<object, AudioClip>? DecodeComplete;

    /// <summary>The data given with this identifier holds no sound.</summary>
    public event Action<object>? DecodeFailed;

    /// <summary>Null takes the system's default microphone.</summary>
    public string? DeviceName { get; set; }

    public int SampleRate => AmrCodec.SampleRate;

    public bool IsRecording => _recording is not null;

    public bool HasCodec => _codec is not null;

    private static Microphone Microphone => Runtime.Current.Microphone;

    /// <summary>Without a microphone or the codec nothing starts: ask <see cref="IsRecording"/>.</summary>
    public void StartVoiceRecording(int maxSeconds)
    {
        if (IsRecording || !HasCodec)
            return;
        AndroidPermission.CheckOrRequest(AndroidPermission.RECORD_AUDIO, AndroidPermissionCode.RECORD_AUDIO);
        maxSeconds = Math.Clamp(maxSeconds, 0, MaxSeconds);

        // The limit is only looked at once in a frame. The clip has room for a long frame, and a longer one overwrites nothing.
        _recording = Microphone.Start(DeviceName, 2 * maxSeconds, SampleRate, loops: false);
        _stopPosition = Microphone.Position + (SampleRate * maxSeconds);
    }

    /// <summary>A recording that is cancelled or empty is dropped without an event.</summary>
    public void EndVoiceRecording(bool cancel)
    {
        if (_recording is not { } clip)
            return;
        _recording = null;
        Microphone.Stop();
        int count = Microphone.Position;
        if (cancel || count < 1)
            return;

        float[] samples = _samplePool.Take(count);
        byte[] file = _filePool.Take(Math.Max(count, MinFileRoom));
        clip.GetSamples(samples, 0);
        _thread.Queue(() => Encode(samples.AsSpan(0, count), file), length =>
        {
            _samplePool.GiveBack(samples);
            try
            {
                if (length > 0)
                    RecordComplete?.Invoke(file, length, count / (float)SampleRate);
            }
            finally
            {
                _filePool.GiveBack(file);
            }
        });
    }

    /// <summary>Ends in <see cref="DecodeComplete"/> or <see cref="DecodeFailed"/>. Leave the data alone until then.</summary>
    public void AsyncDecodeVoice(object ident, byte[] voiceData, int voiceDataLen)
    {
        float[] samples = [];
        _thread.Queue(() => Decode(voiceData, voiceDataLen, out samples), count =>
        {
            if (MakeClip(samples, count) is { } clip)
                DecodeComplete?.Invoke(ident, clip);
            else
                DecodeFailed?.Invoke(ident);
        });
    }

    /// <summary>On the caller's thread. Null when the data holds no sound.</summary>
    public AudioClip? DecodeVoice(byte[] voiceData, int voiceDataLen)
    {
        int count = Decode(voiceData, voiceDataLen, out float[] samples);
        return MakeClip(samples, count);
    }

    public void Update()
    {
        if (IsRecording && Microphone.Position >= _stopPosition)
            EndVoiceRecording(cancel: false);
        _thread.CompleteFinished();
    }

    public void Dispose()
    {
        EndVoiceRecording(cancel: true);
        _thread.Dispose();
    }

    /// <summary>Brings the loudest sample of a quiet recording to full scale. Silence stays silence.</summary>
    internal static void RaiseLevel(Span<float> samples)
    {
        float peak = 0;
        foreach (ref float sample in samples)
        {
            if (!float.IsFinite(sample))
                sample = 0;
            peak = Math.Max(peak, Math.Abs(sample));
        }
        float gain = 1 / peak;
        if (!float.IsFinite(gain) || gain <= MinGain)
            return;
        foreach (ref float sample in samples)
            sample *= gain;
    }

    private int Encode(Span<float> samples, byte[] file)
    {
        RaiseLevel(samples);
        return _codec!.EncodePCMF32(samples, file);
    }

    private int Decode(byte[] file, int length, out float[] samples)
    {
        int room = (int)Math.Min((long)length * AmrCodec.SamplesPerFrame, MaxSeconds * SampleRate);
        samples = _samplePool.Take(room);
        return _codec?.DecodePCMF32(file.AsSpan(0, length), samples.AsSpan(0, room)) ?? 0;
    }

    /// <summary>The clip copies the samples, and they go back to the pool.</summary>
    private AudioClip? MakeClip(float[] samples, int count)
    {
        AudioClip? clip = count > 0 ? new AudioClip(VoiceAudioClipName, samples, count, channels: 1, SampleRate) : null;
        _samplePool.GiveBack(samples);
        return clip;
    }
}
