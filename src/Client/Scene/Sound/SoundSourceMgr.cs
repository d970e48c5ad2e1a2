using Engine;

namespace Corelay.Scene;

/// <summary>What components see of the sound manager.</summary>
public interface SoundMgrInterFace
{
    uint AddExtSource(SoundType type, AudioSource source);

    void RemoveExtSource(SoundType type, uint handle);
}

/// <summary>Where components with a source of their own put it under the player's mute and volume settings.</summary>
public sealed class SoundSourceMgr
{
    private SoundMgrInterFace? _manager;

    /// <summary>Null until the sound manager exists.</summary>
    public static SoundMgrInterFace? SoundMgr
    {
        get => Runtime.Current.Get<SoundSourceMgr>()._manager;
        set => Runtime.Current.Get<SoundSourceMgr>()._manager = value;
    }

    /// <summary>The source's key; 0 without a sound manager.</summary>
    public static uint AddExtSource(SoundType type, AudioSource source) => SoundMgr?.AddExtSource(type, source) ?? 0;

    public static void RemoveExtSource(SoundType type, uint handle) => SoundMgr?.RemoveExtSource(type, handle);
}
