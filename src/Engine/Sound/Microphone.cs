using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Records one channel into a clip.</summary>
public sealed unsafe class Microphone : IDisposable
{
    private readonly float[] _block = new float[4096];
    private readonly AudioDevice _device = new();
    private AudioClip? _clip;
    private long _recorded;
    private bool _loops;

    internal Microphone() { }

    public bool IsRecording => _device.IsOpen;

    /// <summary>The frame that is written next; the length of a full clip that doesn't loop. It stays readable after the stop.</summary>
    public int Position
    {
        get
        {
            Read();
            return _clip is null ? 0 : (int)(_loops ? _recorded % _clip.FrameCount : _recorded);
        }
    }

    /// <summary>Null, and one log line, when there is no such device.</summary>
    /// <param name="device">A device's name; null or empty takes the system's default.</param>
    /// <param name="loops">A full clip begins again at its start; otherwise what follows is dropped.</param>
    public AudioClip? Start(string? device, float seconds, int rate = 8000, bool loops = true)
    {
        Stop();
        if (!_device.Open(() => Find(device), channels: 1, rate))
        {
            Runtime.Current.Log.WriteOnce(LogKind.Warning,
                $"No microphone{(string.IsNullOrEmpty(device) ? "" : $" named {device}")}: {SDL_GetError()}. " +
                "Connect one; on Linux also install a sound library (Debian, Ubuntu: apt install libpulse0 libasound2).");
            Stop();
            return null;
        }

        int frames = Math.Max(1, (int)(seconds * rate));
        (_recorded, _loops) = (0, loops);
        return _clip = new AudioClip("Microphone", new float[frames], frames, 1, rate);
    }

    /// <summary>What was recorded stays in the clip.</summary>
    public void Stop()
    {
        Read();
        _device.Close();
    }

    public void Dispose() => Stop();

    /// <summary>Takes over what the device recorded since the last call.</summary>
    internal void Read()
    {
        if (!_device.IsOpen || _clip is null)
            return;
        fixed (float* first = _block)
        {
            for (int bytes; (bytes = SDL_GetAudioStreamData(_device.Stream, (IntPtr)first, _block.Length * sizeof(float))) > 0;)
                Write(_block.AsSpan(0, bytes / sizeof(float)));
        }
    }

    private static SDL_AudioDeviceID Find(string? device)
    {
        if (string.IsNullOrEmpty(device))
            return SDL_AUDIO_DEVICE_DEFAULT_RECORDING;
        using SDLArray<SDL_AudioDeviceID>? all = SDL_GetAudioRecordingDevices();
        for (int i = 0; i < (all?.Count ?? 0); i++)
        {
            if (SDL_GetAudioDeviceName(all![i]) == device)
                return all[i];
        }

        return default;
    }

    private void Write(ReadOnlySpan<float> samples)
    {
        while (!samples.IsEmpty && (_loops || _recorded < _clip!.FrameCount))
        {
            int at = (int)(_recorded % _clip!.FrameCount);
            int count = Math.Min(samples.Length, _clip.FrameCount - at);
            _clip.SetSamples(samples[..count], at);
            _recorded += count;
            samples = samples[count..];
        }
    }
}
