namespace Engine;

/// <summary>One clip on one component; scripts may hold it.</summary>
public sealed class AnimationState
{
    private readonly Animation _owner;
    private Transform?[]? _targets;

    /// <summary>What hangs on the moved nodes without a track of its own.</summary>
    private List<Transform>? _others;
    private int? _treeVersion;
    private int _row;
    private bool _checksTargets;

    /// <summary>Precise enough for a clip that loops for days.</summary>
    private double _time;

    internal AnimationState(Animation owner, AnimationClip clip, string name)
    {
        (_owner, Clip, Name) = (owner, clip, name);
        End = clip.End;
    }

    public AnimationClip Clip { get; }

    public string Name { get; }

    public float Length => Clip.Length;

    /// <summary>Seconds from the clip's beginning; goes on growing while it loops.</summary>
    public float Time { get => (float)_time; set => _time = value; }

    public float NormalizedTime { get => Length > 0 ? Time / Length : 0; set => Time = value * Length; }

    /// <summary>Negative plays backwards.</summary>
    public float Speed { get; set; } = 1;

    public float Weight { get; set; }

    /// <summary>Its time runs and its pose counts.</summary>
    public bool Enabled
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            _owner.Switched(this);
        }
    }

    public ClipEnd End { get; set; }

    /// <summary>The next clip of the same component.</summary>
    internal AnimationState? Next { get; set; }

    /// <summary>Of the clips that play, the one that was started next.</summary>
    internal AnimationState? NextPlaying { get; set; }

    /// <summary>Change of weight in a second; faded out, the clip stops.</summary>
    internal float FadeSpeed { get; set; }

    /// <summary>Its last pose is still due, then it stops.</summary>
    internal bool HasEnded { get; private set; }

    internal AnimationState CopyFor(Animation other) =>
        new(other, Clip, Name) { Speed = Speed, End = End, Weight = Weight };

    internal void Start(float weight, float fadeSpeed)
    {
        (Enabled, Weight, FadeSpeed, HasEnded) = (true, weight, fadeSpeed, false);

        // Nodes may have been replaced since the clip last played. The next pose looks, as an unseen model needs none.
        _checksTargets = true;
    }

    internal void Stop() => (Enabled, Time, FadeSpeed, HasEnded) = (false, 0, 0, false);

    internal void ForgetAttachments()
    {
        _others?.Clear();
        _treeVersion = null;
    }

    /// <summary>Moves time and weight on.</summary>
    internal void Advance(float seconds)
    {
        if (FadeSpeed != 0)
        {
            Weight = Math.Clamp(Weight + (FadeSpeed * seconds), 0, 1);
            HasEnded = FadeSpeed < 0 && Weight == 0;
            if (FadeSpeed > 0 && Weight == 1)
                FadeSpeed = 0;
        }

        _time += seconds * Speed;
        bool isOver = Speed >= 0 ? _time >= Length : _time <= 0;
        if (End == ClipEnd.Loop || !isOver)
            return;
        _time = Speed >= 0 ? Length : 0;
        HasEnded |= End == ClipEnd.Once;
    }

    /// <summary>Before several clips write one pose together.</summary>
    internal void ClearShares()
    {
        foreach (Transform? target in Targets())
        {
            if (target is not null)
                target.PoseWeight = 0;
        }
    }

    /// <param name="weight">0: this clip alone decides.</param>
    internal void Pose(float weight)
    {
        double place = _time;
        if (End == ClipEnd.Loop && Length > 0 && (place < 0 || place > Length))
            place -= Math.Floor(place / Length) * Length;
        float inClip = Math.Clamp((float)place, 0, Length);
        if (weight == 0)
        {
            MarkOthersStale();
            Clip.Pose(inClip, ref _row, Targets());
        }
        else
        {
            Clip.Mix(inClip, ref _row, Targets(), weight);
        }

        foreach (ValueTrack track in Clip.Values)
            track.Apply(_owner.Transform, inClip);
    }

    /// <summary>The last pose of a clip that has stopped.</summary>
    internal void PoseEnd()
    {
        _time = Speed >= 0 ? Length : 0;
        Pose(weight: 0);
        _time = 0;
    }

    internal void PrefetchLists()
    {
        CpuCache.Prefetch(_targets, lines: 3);
        CpuCache.Prefetch(_others, lines: 2);
    }

    internal void PrefetchNodes()
    {
        foreach (Transform? target in _targets ?? [])
            CpuCache.PrefetchTransform(target);
    }

    /// <summary>The moved nodes themselves get new matrices anyway.</summary>
    private void MarkOthersStale()
    {
        if (_treeVersion != _owner.Transform.TreeVersion)
            FindOthers();
        foreach (Transform other in _others!)
            other.MarkStale();
    }

    private void FindOthers()
    {
        const float Moved = -1;
        _treeVersion = _owner.Transform.TreeVersion;
        _others ??= [];
        _others.Clear();
        Transform?[] moved = Targets();
        foreach (Transform? target in moved)
        {
            if (target is not null)
                target.PoseWeight = Moved;
        }

        foreach (Transform? target in moved)
        {
            for (Transform? child = target?.FirstChild; child is not null; child = child.NextSibling)
            {
                if (child.PoseWeight != Moved)
                    _others.Add(child);
            }
        }

        ClearShares();
    }

    private Transform?[] Targets()
    {
        if (_checksTargets && _targets is not null && !Array.TrueForAll(_targets, static target => target.IsAlive()))
            _targets = null;
        _checksTargets = false;
        return _targets ??= Clip.Bind(_owner.Transform);
    }
}
