using System.Runtime.InteropServices;
using SDL;

namespace Client.Tests.Platform;

/// <summary>SDL's file driver as the microphone: it hears a quiet tone, ten times as fast as the clock.</summary>
internal sealed class FileMicrophone : IDisposable
{
    private const int Rate = 44100;

    /// <summary>The driver reads on while the device is being opened, which may take a while on a busy machine.</summary>
    private const int Seconds = 30;

    /// <param name="driver">One that doesn't exist makes a machine without a microphone.</param>
    public FileMicrophone(string driver = "disk")
    {
        string spoken = Path.Combine(Engine.Runtime.Current.Folders.Temporary, "spoken.raw");
        File.WriteAllBytes(spoken, MemoryMarshal.AsBytes<float>(Tones.Sine(Seconds * Rate, 0.1f, Rate)));
        SDL3.SDL_SetHintWithPriority(SDL3.SDL_HINT_AUDIO_DRIVER, driver, SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_INPUT_FILE, spoken);
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_TIMESCALE, "0.1");
    }

    public void Dispose()
    {
        SDL3.SDL_ResetHint(SDL3.SDL_HINT_AUDIO_DRIVER);
        SDL3.SDL_ResetHint(SDL3.SDL_HINT_AUDIO_DISK_INPUT_FILE);
        SDL3.SDL_ResetHint(SDL3.SDL_HINT_AUDIO_DISK_TIMESCALE);
    }
}
