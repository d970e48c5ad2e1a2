namespace Engine;

/// <summary>One play of a clip. Belongs to the mixer's lock.</summary>
internal sealed class Voice
{
    /// <summary>Every change of volume takes 5 ms, so that nothing clicks.</summary>
    private const float GainStep = 1 / (0.005f * Mixer.Rate);

    private short[] _samples = [];
    private int _frameCount;
    private bool _isStereo;
    private double _step;
    private double _position;
    private float _left;
    private float _right;

    public bool Loops { get; set; }

    public float Left { get; set; }

    public float Right { get; set; }

    /// <summary>Fades out and ends.</summary>
    public bool IsStopping { get; set; }

    public bool HasEnded
    {
        get;
        private set
        {
            field = value;
            // It waits with its source for the next sound, and must not keep a whole tune in memory meanwhile.
            if (value)
                _samples = [];
        }
    }

    public float Loudness => Math.Max(Math.Max(_left, _right), Math.Max(Left, Right));

    public void Begin(AudioClip clip)
    {
        (_samples, _frameCount, _isStereo, _step) = (clip.Samples, clip.FrameCount, clip.Channels == 2, clip.Rate / (double)Mixer.Rate);
        (_position, _left, _right, IsStopping) = (0, 0, 0, false);
        HasEnded = _frameCount == 0 || _samples.Length == 0;
    }

    /// <summary>Time passes, nothing is heard.</summary>
    public void Skip(double frames)
    {
        _position += frames * _step;
        (_left, _right) = (0, 0);
        if (_position >= _frameCount)
            _position = Loops && _frameCount > 0 ? _position % _frameCount : _frameCount;
        HasEnded = IsStopping || _position >= _frameCount;
    }

    public void AddTo(Span<float> stereo)
    {
        for (int i = 0; i + 1 < stereo.Length && !HasEnded; i += 2)
        {
            // The last 5 ms of a sound that was cut short fade out as well.
            bool fades = IsStopping || (!Loops && _frameCount - _position < _step / GainStep);
            _left = Approach(_left, fades ? 0 : Left);
            _right = Approach(_right, fades ? 0 : Right);

            int frame = (int)_position;
            int next = frame + 1 < _frameCount ? frame + 1 : Loops ? 0 : frame;
            float part = (float)(_position - frame);
            if (_isStereo)
            {
                stereo[i] += _left * Blend(_samples[frame * 2], _samples[next * 2], part);
                stereo[i + 1] += _right * Blend(_samples[(frame * 2) + 1], _samples[(next * 2) + 1], part);
            }
            else
            {
                float sample = Blend(_samples[frame], _samples[next], part);
                stereo[i] += _left * sample;
                stereo[i + 1] += _right * sample;
            }

            _position += _step;
            if (_position >= _frameCount)
                _position = Loops ? _position % _frameCount : _frameCount;
            HasEnded = _position >= _frameCount || (IsStopping && _left == 0 && _right == 0);
        }
    }

    private static float Approach(float now, float target) => now + Math.Clamp(target - now, -GainStep, GainStep);

    private static float Blend(short a, short b, float part) => (a + ((b - a) * part)) / short.MaxValue;
}

/// <summary>Adds up all voices. Used by the main thread and by the sound device's own.</summary>
internal sealed class Mixer
{
    public const int Rate = 48_000;
    private const int MaxHeard = 32;

    /// <summary>Gain for each sample: down within a millisecond, up within a tenth of a second.</summary>
    private const float LimiterAttack = 500f / Rate, LimiterRelease = 5f / Rate;

    private readonly Lock _gate = new();
    private readonly List<Voice> _voices = [];
    private float _gain = 1;

    /// <summary>Uses the spare voice again if it has died away.</summary>
    public Voice Start(AudioClip clip, bool loops, float left, float right, Voice? spare)
    {
        lock (_gate)
        {
            Voice voice = spare is { HasEnded: true } ? spare : new Voice();
            voice.Begin(clip);
            (voice.Loops, voice.Left, voice.Right) = (loops, left, right);
            if (!voice.HasEnded)
                _voices.Add(voice);
            return voice;
        }
    }

    public void Set(Voice voice, bool loops, float left, float right)
    {
        lock (_gate)
            (voice.Loops, voice.Left, voice.Right) = (loops, left, right);
    }

    public void Stop(Voice voice)
    {
        lock (_gate)
            voice.IsStopping = true;
    }

    /// <summary>Without a device: sounds end when their time has come.</summary>
    public void Skip(double seconds)
    {
        lock (_gate)
        {
            foreach (Voice voice in _voices)
                voice.Skip(seconds * Rate);
            _voices.RemoveAll(static v => v.HasEnded);
        }
    }

    /// <summary>Interleaved stereo. Only the loudest voices are heard; the others keep time.</summary>
    public void Mix(Span<float> stereo)
    {
        stereo.Clear();
        lock (_gate)
        {
            if (_voices.Count > MaxHeard)
                _voices.Sort(static (a, b) => b.Loudness.CompareTo(a.Loudness));
            for (int i = 0; i < _voices.Count; i++)
            {
                if (i < MaxHeard && _voices[i].Loudness > 0)
                    _voices[i].AddTo(stereo);
                else
                    _voices[i].Skip(stereo.Length / 2);
            }

            _voices.RemoveAll(static v => v.HasEnded);
        }

        Limit(stereo);
    }

    /// <summary>Hits that land together add up. The block is turned down for them: cutting the peaks off would crackle.</summary>
    private void Limit(Span<float> stereo)
    {
        float peak = 1;
        foreach (float sample in stereo)
            peak = Math.Max(peak, Math.Abs(sample));
        foreach (ref float sample in stereo)
        {
            _gain += Math.Clamp((1 / peak) - _gain, -LimiterAttack, LimiterRelease);
            sample = Math.Clamp(sample * _gain, -1, 1);
        }
    }
}
