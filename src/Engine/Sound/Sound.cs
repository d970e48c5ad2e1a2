namespace Engine;

public sealed class AudioClip : EngineObject
{
    /// <summary>Filled from the first samples of a longer array, channels interleaved.</summary>
    public AudioClip(string name, float[] samples, int frameCount, int channels, int rate) => throw new NotImplementedException(name);

    public float Length => throw new NotImplementedException();

    public int Channels => throw new NotImplementedException();

    public int Rate => throw new NotImplementedException();

    public int FrameCount => throw new NotImplementedException();

    public static AudioClip? FromBytes(byte[] oggOrWav, string name) => throw new NotImplementedException(name);

    public void GetSamples(float[] target, int fromFrame) => throw new NotImplementedException();
}

public sealed class AudioSource : Component
{
    public AudioClip? Clip { get; set; }

    public bool Loop { get; set; }

    /// <summary>0 to 1.</summary>
    public float Volume { get; set; } = 1;

    public bool Mute { get; set; }

    public bool PlaysByItself { get; set; }

    /// <summary>Heard from its place in the world, else flat.</summary>
    public bool Positional { get; set; }

    public float FullDistance { get; set; } = 5;

    public float SilentDistance { get; set; } = 30;

    /// <summary>False as soon as the clip has ended or the object is inactive.</summary>
    public bool IsPlaying => throw new NotImplementedException();

    public void Play() => throw new NotImplementedException();

    public void Stop() => throw new NotImplementedException();
}

public sealed class AudioListener : Component;
