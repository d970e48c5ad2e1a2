namespace Engine;

/// <summary>Plays named clips on the tree below its object. No state graph.</summary>
public sealed class Animation : Component
{
    private const int FramesBetweenRendererSearches = 60;

    private AnimationState? _first;
    private AnimationClip? _defaultClip;
    private List<AnimationState>? _playing;
    private List<string>? _queued;
    private List<Renderer>? _renderers;
    private int _framesToSearch;
    private int _searchedVersion;
    private bool _isPosed;

    /// <summary>Its last pose is owed, should the model come into view before another clip plays.</summary>
    private AnimationState? _endedUnseen;

    /// <summary>Need not have been added before.</summary>
    [NotCopied]
    public AnimationClip? DefaultClip
    {
        get => _defaultClip;
        set
        {
            _defaultClip = value;
            if (value is not null && Find(value.Name)?.Clip != value)
                AddClip(value, value.Name);
        }
    }

    /// <summary>Starts the default clip whenever the object becomes active.</summary>
    public bool PlaysByItself { get; set; }

    /// <summary>Skips the bones of an unseen model; time always runs on.</summary>
    public bool OnlyWhileRendered { get; set; }

    /// <summary>All clips under their own names.</summary>
    [NotCopied]
    public AnimationClip[] Clips
    {
        get
        {
            var clips = new List<AnimationClip>();
            for (AnimationState? state = _first; state is not null; state = state.Next)
                clips.Add(state.Clip);
            return [.. clips];
        }

        set
        {
            foreach (AnimationClip clip in value)
                AddClip(clip, clip.Name);
        }
    }

    /// <summary>Null when there is no clip of that name.</summary>
    public AnimationState? this[string name] => Find(name);

    /// <summary>Takes the place of another clip of that name.</summary>
    public void AddClip(AnimationClip clip, string name)
    {
        RemoveClip(name);
        Append(new AnimationState(this, clip, name));
    }

    public void RemoveClip(string name)
    {
        AnimationState? before = null;
        for (AnimationState? state = _first; state is not null; before = state, state = state.Next)
        {
            if (state.Name != name)
                continue;
            state.Stop();
            if (before is null)
                _first = state.Next;
            else
                before.Next = state.Next;
            return;
        }
    }

    /// <summary>The others stop; it goes on from the state's time. False when there is no such clip.</summary>
    /// <remarks>On a disabled component or an inactive object the clip waits, and runs as soon as both are on.</remarks>
    public bool Play(string? name = null)
    {
        if (Find(name ?? DefaultClip?.Name) is not { } state || IsDestroyed)
            return false;
        for (int i = (_playing?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (_playing![i] != state)
                _playing[i].Stop();
        }

        _queued?.Clear();
        state.Start(weight: 1, fadeSpeed: 0);
        return true;
    }

    /// <summary>Fades this clip in and all others out.</summary>
    public void CrossFade(string name, float seconds = 0.3f)
    {
        if (seconds <= 0 || _playing is not { Count: > 0 })
        {
            Play(name);
            return;
        }

        if (Find(name) is not { } state || IsDestroyed)
            return;
        foreach (AnimationState other in _playing)
            other.FadeSpeed = -1 / seconds;
        _queued?.Clear();
        state.Start(state.Enabled ? state.Weight : 0, 1 / seconds);
    }

    /// <summary>Plays it when all others have ended.</summary>
    public void PlayQueued(string name)
    {
        if (Find(name) is not null)
            (_queued ??= []).Add(name);
    }

    /// <summary>One clip, or all. Their time goes back to 0.</summary>
    public void Stop(string? name = null)
    {
        for (AnimationState? state = _first; state is not null; state = state.Next)
        {
            if (name is null || state.Name == name)
                state.Stop();
        }

        if (name is null)
            _queued?.Clear();
    }

    public void Rewind(string? name = null)
    {
        for (AnimationState? state = _first; state is not null; state = state.Next)
        {
            if (name is null || state.Name == name)
                state.Time = 0;
        }
    }

    /// <summary>Writes the present pose now.</summary>
    public void Sample()
    {
        if (_playing is null)
            return;
        int counting = 0;
        foreach (AnimationState state in _playing)
            counting += state.Weight > 0 ? 1 : 0;
        for (int i = 0; i < _playing.Count && counting > 1; i++)
            _playing[i].ClearShares();

        // A clip may switch its own object off and so end all others.
        for (int i = 0; i < _playing.Count; i++)
        {
            if (_playing[i].Weight > 0)
                _playing[i].Pose(counting > 1 ? _playing[i].Weight : 0);
        }
    }

    /// <summary>A certain clip, or any.</summary>
    public bool IsPlaying(string? name = null) => name is null ? _playing is { Count: > 0 } : Find(name) is { Enabled: true };

    protected internal override void OnEnabled()
    {
        if (PlaysByItself && !IsPlaying())
            Play();
    }

    /// <summary>Time stands still while the component is switched off. An inactive object's clips stop.</summary>
    protected internal override void OnDisabled()
    {
        if (Enabled)
            Stop();

        // A model that waits in a cache must not keep what once hung on its bones, with its meshes and textures.
        _renderers?.Clear();
        _framesToSearch = 0;
        for (AnimationState? state = _first; state is not null; state = state.Next)
            state.ForgetAttachments();
    }

    internal override void OnCopied(Component source)
    {
        _defaultClip = ((Animation)source)._defaultClip;
        for (AnimationState? state = ((Animation)source)._first; state is not null; state = state.Next)
            Append(state.CopyFor(this));
    }

    /// <summary>Keeps the list of what plays, in order of the starts.</summary>
    internal void Switched(AnimationState state)
    {
        if (state.Enabled)
            (_playing ??= []).Add(state);
        else
            _playing!.Remove(state);
    }

    internal void Advance(float seconds)
    {
        if (_playing is { Count: > 0 })
        {
            AdvancePlaying(_playing, seconds);
        }
        else if (_endedUnseen is not null && (!OnlyWhileRendered || IsRendered()))
        {
            _endedUnseen.PoseEnd();
            _endedUnseen = null;
        }

        if (_queued is not { Count: > 0 } || IsPlaying())
            return;
        string next = _queued[0];
        _queued.RemoveAt(0);
        Find(next)?.Start(weight: 1, fadeSpeed: 0);
    }

    private void AdvancePlaying(List<AnimationState> playing, float seconds)
    {
        bool anyEnded = false;
        foreach (AnimationState state in playing)
        {
            state.Advance(seconds);
            anyEnded |= state.HasEnded;
        }

        _isPosed = !OnlyWhileRendered || IsRendered();
        _endedUnseen = null;
        if (_isPosed)
            Sample();
        for (int i = playing.Count - 1; i >= 0 && anyEnded; i--)
        {
            if (!playing[i].HasEnded)
                continue;
            if (!_isPosed && playing[i].Weight > 0)
                _endedUnseen ??= playing[i];
            playing[i].Stop();
        }
    }

    internal void Prefetch()
    {
        if (_isPosed && _playing is { Count: > 0 })
            _playing[0].Prefetch();
    }

    private AnimationState? Find(string? name)
    {
        AnimationState? state = _first;
        while (state is not null && state.Name != name)
            state = state.Next;
        return state;
    }

    private void Append(AnimationState added)
    {
        AnimationState? last = _first;
        while (last?.Next is not null)
            last = last.Next;
        if (last is null)
            _first = added;
        else
            last.Next = added;
    }

    private bool IsRendered()
    {
        if (_framesToSearch-- <= 0 || _searchedVersion != Transform.TreeVersion)
        {
            _searchedVersion = Transform.TreeVersion;
            _renderers ??= [];
            _renderers.Clear();
            SceneObject.FillComponentsInChildren(_renderers);
            _framesToSearch = FramesBetweenRendererSearches;
        }

        foreach (Renderer renderer in _renderers!)
        {
            if (renderer.IsVisible)
                return true;
        }

        return false;
    }
}

public sealed partial class Runtime
{
    private void Animate()
    {
        float seconds = Clock.DeltaTime;
        ReadOnlySpan<Animation> all = Scenes.Running<Animation>().BeginPass();
        for (int i = 0; i < all.Length; i++)
        {
            // Hundreds of figures do not fit the cache: prefetch the next one while this one is posed.
            if (i + 1 < all.Length)
                all[i + 1].Prefetch();
            if (!all[i].IsActiveAndEnabled)
                continue;
            try
            {
                all[i].Advance(seconds);
            }
            catch (Exception e)
            {
                Log.WriteRepeated(e, $"{all[i]}, animation");
            }
        }
    }
}
