namespace Corelay.Scene;

/// <summary>Plays the sounds of screens and cut-scenes, with a handle that tells the script when the sound is over.</summary>
public sealed class UISoundManager : Manager
{
    private readonly SelfEndingHandles _handles = new();

    /// <summary>Null when the <see cref="SoundManager"/> refuses the sound.</summary>
    public UIAudioSession? PlaySound(SoundType type, string? name, bool fullVolume = false)
    {
        if (SoundManager.PlaySound(type, name, unmanaged: true, fullVolume: fullVolume) is not { } session)
            return null;
        var handle = new UIAudioSession { session = session };
        _handles.Add(handle);
        return handle;
    }

    public void DestroyUIAudioSession(UIAudioSession handle) => _handles.End(handle);

    protected override void OnFrame() => _handles.EndWhatIsOver();
}
