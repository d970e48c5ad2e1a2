using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Follows the sources each frame and feeds the sound device. Without a device time still passes for every sound.</summary>
internal sealed unsafe class SoundSystem : IDisposable
{
    private static readonly float[] s_block = new float[2 * 4096];

    /// <summary>What the device's thread mixes; there is one device.</summary>
    private static Mixer? s_heard;
    private readonly AudioDevice _device = new();

    public Mixer Mixer { get; } = new();

    /// <summary>Whose place and right side decide how positional sounds are heard.</summary>
    public Transform? Ears
    {
        get
        {
            ReadOnlySpan<AudioListener> listeners = Runtime.Current.Scenes.Running<AudioListener>().Items;
            return listeners.IsEmpty ? Camera.Main?.Transform : listeners[0].Transform;
        }
    }

    public bool HasDevice => _device.IsOpen;

    public void Open()
    {
        s_heard = Mixer;
        if (_device.Open(static () => SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, channels: 2, Mixer.Rate, &Fill))
            return;
        Log.Warning($"No sound device, the game goes on in silence: {SDL_GetError()}");
        Dispose();
    }

    public void Update(float seconds)
    {
        ReadOnlySpan<AudioSource> sources = Runtime.Current.Scenes.Running<AudioSource>().Items;
        Transform? ears = sources.IsEmpty ? null : Ears;
        foreach (AudioSource source in sources)
            source.Follow(ears);
        if (!HasDevice)
            Mixer.Skip(seconds);
    }

    public void Dispose() => _device.Close();

    /// <summary>On the device's own thread, which no exception may leave.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(IntPtr user, SDL_AudioStream* stream, int bytes, int total)
    {
        try
        {
            for (int wanted = (bytes + 7) / 8 * 2; wanted > 0; wanted -= s_block.Length)
            {
                Span<float> part = s_block.AsSpan(0, Math.Min(wanted, s_block.Length));
                s_heard!.Mix(part);
                fixed (float* first = part)
                    SDL_PutAudioStreamData(stream, (IntPtr)first, part.Length * sizeof(float));
            }
        }
        catch (Exception e)
        {
            Log.Print(Console.Error, $"A piece of sound is missing: {e}");
        }
    }
}

public sealed partial class Runtime
{
    public Microphone Microphone { get; } = new();

    internal SoundSystem Sound { get; } = new();

    /// <summary>A run with a window does this by itself; one without is silent until then.</summary>
    public void OpenSoundDevice() => Sound.Open();
}
