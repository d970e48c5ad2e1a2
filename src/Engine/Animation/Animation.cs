namespace Engine;

/// <summary>Plays named clips on the tree below its object. No state graph.</summary>
public sealed partial class Animation : Component
{
    private AnimationState? _first;

    /// <summary>Whoever starts a clip asks for it several times.</summary>
    private AnimationState? _lastFound;
    private AnimationClip? _defaultClip;

    /// <summary>The clips that play, linked in order of their starts.</summary>
    private AnimationState? _firstPlaying;
    private List<string>? _queued;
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
            _lastFound = null;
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
        for (AnimationState? other = _firstPlaying, next; other is not null; other = next)
        {
            next = other.NextPlaying;
            if (other != state)
                other.Stop();
        }

        _queued?.Clear();
        state.Start(weight: 1, fadeSpeed: 0);
        return true;
    }

    /// <summary>Fades this clip in and all others out.</summary>
    public void CrossFade(string name, float seconds = 0.3f)
    {
        if (seconds <= 0 || _firstPlaying is null)
        {
            Play(name);
            return;
        }

        if (Find(name) is not { } state || IsDestroyed)
            return;
        for (AnimationState? other = _firstPlaying; other is not null; other = other.NextPlaying)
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
        _radius = 0;
        int counting = 0;
        for (AnimationState? state = _firstPlaying; state is not null; state = state.NextPlaying)
            counting += state.Weight > 0 ? 1 : 0;
        for (AnimationState? state = _firstPlaying; state is not null && counting > 1; state = state.NextPlaying)
            state.ClearShares();

        // A clip may switch its own object off and so end all others.
        for (AnimationState? state = _firstPlaying; state is not null; state = state.NextPlaying)
        {
            if (state.Weight > 0)
                state.Pose(counting > 1 ? state.Weight : 0);
        }
    }

    /// <summary>A certain clip, or any.</summary>
    public bool IsPlaying(string? name = null) => name is null ? _firstPlaying is not null : Find(name) is { Enabled: true };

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
        ForgetRenderers();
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
        AnimationState? before = null;
        for (AnimationState? other = _firstPlaying; other is not null && other != state; other = other.NextPlaying)
            before = other;
        AnimationState? follower = state.Enabled ? state : state.NextPlaying;
        state.NextPlaying = null;
        if (before is null)
            _firstPlaying = follower;
        else
            before.NextPlaying = follower;
    }

    internal void Advance(float seconds)
    {
        if (_firstPlaying is not null)
        {
            AdvancePlaying(seconds);
        }
        else if (_endedUnseen is not null && (!OnlyWhileRendered || IsRendered()))
        {
            _endedUnseen.PoseEnd();
            (_endedUnseen, _radius) = (null, 0);
        }

        if (_queued is not { Count: > 0 } || IsPlaying())
            return;
        string next = _queued[0];
        _queued.RemoveAt(0);
        Find(next)?.Start(weight: 1, fadeSpeed: 0);
    }

    /// <summary>Prefetches for those that come after the one at <paramref name="turn"/>; see <see cref="CpuCache"/>.</summary>
    internal static void Prefetch(ReadOnlySpan<Animation> all, int turn)
    {
        if (turn + 8 < all.Length)
            CpuCache.Prefetch(all[turn + 8], lines: 4);
        if (turn + 4 < all.Length)
        {
            CpuCache.Prefetch(all[turn + 4]._firstPlaying, lines: 3);
            if (all[turn + 4] is { _isPosed: true } posed)
            {
                CpuCache.Prefetch(posed._lastSeen, lines: 3);
                CpuCache.PrefetchTransform(posed.Transform);
            }
        }

        if (turn + 2 < all.Length && all[turn + 2] is { _firstPlaying: { } soon } owner)
        {
            CpuCache.Prefetch(soon.NextPlaying, lines: 3);
            if (owner._isPosed)
            {
                soon.PrefetchLists();
                CpuCache.PrefetchTransform(owner.Transform.Parent);
            }
        }

        if (turn + 1 < all.Length && all[turn + 1] is { _isPosed: true, _firstPlaying: { } next })
        {
            next.PrefetchNodes();
            next.NextPlaying?.PrefetchLists();
        }
    }

    private void AdvancePlaying(float seconds)
    {
        bool anyEnded = false;
        for (AnimationState? state = _firstPlaying; state is not null; state = state.NextPlaying)
        {
            state.Advance(seconds);
            anyEnded |= state.HasEnded;
        }

        _isPosed = !OnlyWhileRendered || IsRendered();
        _endedUnseen = null;
        if (_isPosed)
            Sample();
        for (AnimationState? state = _firstPlaying, next; state is not null && anyEnded; state = next)
        {
            next = state.NextPlaying;
            if (!state.HasEnded)
                continue;
            if (!_isPosed && state.Weight > 0)
                _endedUnseen = state;
            state.Stop();
        }
    }

    private AnimationState? Find(string? name)
    {
        if (_lastFound is not null && _lastFound.Name == name)
            return _lastFound;
        AnimationState? state = _first;
        while (state is not null && state.Name != name)
            state = state.Next;
        return _lastFound = state;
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
}

public sealed partial class Runtime
{
    private void Animate()
    {
        float seconds = Clock.DeltaTime;
        ReadOnlySpan<Animation> all = Scenes.Running<Animation>().BeginPass();
        for (int i = 0; i < all.Length; i++)
        {
            Animation.Prefetch(all, i);
            if (!all[i].IsRunning || all[i].IsDestroyed)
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
