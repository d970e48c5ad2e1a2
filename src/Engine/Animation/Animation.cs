namespace Engine;

public enum ClipEnd
{
    /// <summary>Stops; the pose stays, time goes back to 0.</summary>
    Once,
    Loop,

    /// <summary>Holds the last frame and counts as playing.</summary>
    Hold,
}

public sealed class AnimationClip : EngineObject
{
    public float Length { get; internal set; }

    public ClipEnd End { get; set; }
}

/// <summary>One clip on one component; scripts may hold it.</summary>
public sealed class AnimationState
{
    internal AnimationState(AnimationClip clip, string name) => (Clip, Name) = (clip, name);

    public AnimationClip Clip { get; }

    public string Name { get; }

    public float Length => Clip.Length;

    public float Time { get; set; }

    public float NormalizedTime { get; set; }

    /// <summary>Negative plays backwards.</summary>
    public float Speed { get; set; } = 1;

    public float Weight { get; set; }

    public bool Enabled { get; set; }

    public ClipEnd End { get; set; }
}

/// <summary>Plays named clips on the tree below its object. No state graph.</summary>
public sealed class Animation : Component
{
    public AnimationClip? DefaultClip { get; set; }

    public bool PlaysByItself { get; set; }

    /// <summary>Skips the bones of an unseen model; time always runs on.</summary>
    public bool OnlyWhileRendered { get; set; }

    public AnimationState? this[string name] => throw new NotImplementedException(name);

    public void AddClip(AnimationClip clip, string name) => throw new NotImplementedException(name);

    public void RemoveClip(string name) => throw new NotImplementedException(name);

    /// <summary>The others stop; it goes on from the state's time. False when there is no such clip.</summary>
    public bool Play(string? name = null) => throw new NotImplementedException(name);

    public void CrossFade(string name, float seconds = 0.3f) => throw new NotImplementedException(name);

    public void PlayQueued(string name) => throw new NotImplementedException(name);

    public void Stop(string? name = null) => throw new NotImplementedException(name);

    public void Rewind(string? name = null) => throw new NotImplementedException(name);

    /// <summary>Writes the present pose now.</summary>
    public void Sample() => throw new NotImplementedException();

    public bool IsPlaying(string? name = null) => throw new NotImplementedException(name);
}
