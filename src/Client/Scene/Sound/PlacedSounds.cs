using Engine;

namespace Corelay.Scene;

/// <summary>A clip that comes with a level or a screen and plays on its object's own source.</summary>
public abstract class PlacedSound(SoundType type) : Component
{
    public AudioClip? Clip;

    private uint _handle;

    protected AudioSource Source { get; private set; } = null!;

    protected override void OnCreated()
    {
        Source = GetComponent<AudioSource>() ?? SceneObject.AddComponent<AudioSource>();
        Source.Clip = Clip;
        _handle = SoundSourceMgr.AddExtSource(type, Source);
    }

    protected override void OnDestroyed() => SoundSourceMgr.RemoveExtSource(type, _handle);
}

/// <summary>Ambience: plays while its object is active.</summary>
public sealed class SceneSound() : PlacedSound(SoundType.Scene)
{
    protected override void OnEnabled() => Source.Play();

    protected override void OnDisabled() => Source.Stop();
}

/// <summary>Plays when its control is clicked.</summary>
public sealed class UISound() : PlacedSound(SoundType.UI)
{
    /// <summary>A label for whoever edits the screen; the game doesn't use it.</summary>
    public new string Name = "";

    private UIEventTriggerListener? _listener;

    protected override void OnCreated()
    {
        base.OnCreated();
        Source.PlaysByItself = false;
        Source.Stop();
        _listener = UIEventTriggerListener.Get(SceneObject);
        _listener?.OnClick = (_, _) => Source.Play();
    }

    protected override void OnDestroyed()
    {
        _listener?.OnClick = null;
        base.OnDestroyed();
    }
}
