using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>A running stream to a loudspeaker or from a microphone, with its share in SDL's audio subsystem.</summary>
internal sealed unsafe class AudioDevice
{
    private bool _isSubsystemUp;

    public SDL_AudioStream* Stream { get; private set; }

    public bool IsOpen => Stream != null;

    /// <summary>False when the device doesn't start: ask SDL for the reason, then close it.</summary>
    /// <param name="find">Runs when the subsystem is up, since devices can't be listed before.</param>
    public bool Open(Func<SDL_AudioDeviceID> find, int channels, int rate,
        delegate* unmanaged[Cdecl]<IntPtr, SDL_AudioStream*, int, int, void> callback = null)
    {
        var format = new SDL_AudioSpec { format = SDL_AudioFormat.SDL_AUDIO_F32LE, channels = channels, freq = rate };
        _isSubsystemUp = SDL_Init(SDL_InitFlags.SDL_INIT_AUDIO);
        if (_isSubsystemUp)
            Stream = SDL_OpenAudioDeviceStream(find(), &format, callback, IntPtr.Zero);
        return IsOpen && SDL_ResumeAudioStreamDevice(Stream);
    }

    public void Close()
    {
        if (IsOpen)
            SDL_DestroyAudioStream(Stream);
        if (_isSubsystemUp)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        Stream = null;
        _isSubsystemUp = false;
    }
}
