using System.Numerics;

namespace Engine;

/// <summary>Where positional sounds are heard. The oldest active one counts; without any, the main camera hears.</summary>
public sealed class AudioListener : Component;

/// <summary>Plays one clip at a time.</summary>
public sealed class AudioSource : Component
{
    private Voice? _voice;
    private Voice? _lastVoice;

    public AudioClip? Clip { get; set; }

    public bool Loop { get; set; }

    /// <summary>0 to 1.</summary>
    public float Volume { get; set; } = 1;

    /// <summary>Runs on silently.</summary>
    public bool Mute { get; set; }

    /// <summary>Whenever its object becomes active.</summary>
    public bool PlaysByItself { get; set; }

    /// <summary>A 3D sound: panned and attenuated by its position.</summary>
    public bool Positional { get; set; }

    /// <summary>Up to here it has its full volume; from there it falls evenly.</summary>
    public float FullDistance { get; set; } = 5;

    public float SilentDistance { get; set; } = 30;

    /// <summary>False as soon as the clip has ended or the object is inactive.</summary>
    public bool IsPlaying => _voice is { HasEnded: false };

    /// <summary>From the start.</summary>
    public void Play()
    {
        Stop();
        if (!Clip.IsAlive() || !IsActiveAndEnabled)
            return;
        (float left, float right) = Gains(Runtime.Current.Sound.Ears);
        _voice = _lastVoice = Runtime.Current.Sound.Mixer.Start(Clip, Loop, left, right, _lastVoice);
    }

    public void Stop()
    {
        if (_voice is not null)
            Runtime.Current.Sound.Mixer.Stop(_voice);
        _voice = null;
    }

    protected internal override void OnEnabled()
    {
        if (PlaysByItself)
            Play();
    }

    protected internal override void OnDisabled() => Stop();

    /// <summary>Follows a change of volume or place.</summary>
    internal void Follow(Transform? ears)
    {
        if (_voice is null)
            return;
        (float left, float right) = Gains(ears);
        Runtime.Current.Sound.Mixer.Set(_voice, Loop, left, right);
    }

    private (float Left, float Right) Gains(Transform? ears)
    {
        float volume = Mute ? 0 : Math.Clamp(Volume, 0, 1);
        if (!Positional || ears is null)
            return (volume, volume);
        Vector3 way = Transform.Position - ears.Position;
        float distance = way.Length();
        volume *= Math.Clamp((SilentDistance - distance) / Math.Max(SilentDistance - FullDistance, 0.001f), 0, 1);

        // Panning fades within one unit, or a source that passes the listener would jump from ear to ear.
        float side = Vector3.Dot(way, ears.Right) / Math.Max(distance, 1);
        const float FarEar = 0.8f;
        return (volume * (1 - Math.Max(0, side * FarEar)), volume * (1 - Math.Max(0, -side * FarEar)));
    }
}
