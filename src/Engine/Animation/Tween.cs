using System.Numerics;

namespace Engine;

/// <summary>How a tween gets from its first to its last value. The numbers are what scripts pass.</summary>
public enum Ease
{
    Linear = 0,
    In = 1,
    Out = 2,
    InOut = 3,
    OutBack = 4,
    OutBounce = 5,
}

/// <summary>One value on its way to another, in game time. It starts by itself and ends with its target.</summary>
public class Tween : IWaitable
{
    private Action? _begin;
    private Action<float>? _apply;
    private bool _hasBegun;

    /// <param name="begin">Runs once, when the tween's turn has come: time to read the first value.</param>
    /// <param name="apply">Gets how much of the way is done, after easing.</param>
    internal Tween(EngineObject? target, float seconds, Action? begin, Action<float>? apply)
    {
        (Target, Seconds, _begin, _apply) = (target, Math.Max(0, seconds), begin, apply);
        StartedAt = Runtime.Current.Clock.Time;
        Runtime.Current.Tweens.Add(this);
    }

    public float Seconds { get; private protected set; }

    public Ease Ease { get; set; }

    /// <summary>Reached its end or was killed.</summary>
    public bool IsDone { get; private protected set; }

    /// <summary>Runs when it has reached its end, also through <see cref="Kill"/> with completion.</summary>
    public Action? Completed { get; set; }

    /// <summary>Tweens are never used again, whatever is set here.</summary>
    public bool IsRecyclable { get; set; }

    internal EngineObject? Target { get; }

    internal double StartedAt { get; }

    /// <summary>A part of a sequence is moved by it.</summary>
    internal bool IsPart { get; set; }

    public static Tween Float(Func<float> get, Action<float> set, float to, float seconds, EngineObject? target = null)
    {
        float from = 0;
        return new Tween(target, seconds, () => from = get(), t => set(t == 1 ? to : from + ((to - from) * t)));
    }

    /// <summary>For numbers that a float can't hold, such as health points.</summary>
    public static Tween Number(Func<long> get, Action<long> set, long to, float seconds, EngineObject? target = null)
    {
        long from = 0;
        return new Tween(target, seconds, () => from = get(), t => set(t == 1 ? to : from + (long)((to - from) * (double)t)));
    }

    public static Tween Alpha(Graphic graphic, float to, float seconds) =>
        Float(() => graphic.Color.A, a => graphic.Color = graphic.Color with { A = a }, to, seconds, graphic);

    public static Tween Alpha(CanvasGroup group, float to, float seconds) =>
        Float(() => group.Alpha, a => group.Alpha = a, to, seconds, group);

    public static Tween Value(Slider slider, float to, float seconds) =>
        Float(() => slider.Value, v => slider.Value = v, to, seconds, slider);

    public static Tween Position(Transform transform, Vector3 to, float seconds)
    {
        Vector3 from = default;
        return new Tween(
            transform, seconds, () => from = transform.LocalPosition, t => transform.LocalPosition = Vector3.Lerp(from, to, t));
    }

    /// <summary>Ends it where it is, or first moves it to its end.</summary>
    public void Kill(bool complete = false)
    {
        if (complete)
            MoveTo(Seconds);
        IsDone = true;
        ForgetFunctions();
    }

    /// <summary>Goes to a time after its start, and ends there if that is its last.</summary>
    internal virtual void MoveTo(float time)
    {
        if (IsDone)
            return;
        if (Target is { IsDestroyed: true })
        {
            Kill();
            return;
        }
        IsDone = time >= Seconds;
        if (!_hasBegun)
            _begin?.Invoke();
        _hasBegun = true;
        _apply?.Invoke(IsDone ? 1 : Eased(time / Seconds));
        if (IsDone)
            Complete();
    }

    private protected void Complete()
    {
        Action? completed = Completed;
        IsDone = true;
        ForgetFunctions();
        completed?.Invoke();
    }

    /// <summary>A script's function may mention what holds the tween, and then each would keep the other.</summary>
    private protected virtual void ForgetFunctions() => (_begin, _apply, Completed) = (null, null, null);

    private float Eased(float t) => Ease switch
    {
        Ease.In => t * t,
        Ease.Out => t * (2 - t),
        Ease.InOut => t * t * (3 - (2 * t)),
        Ease.OutBack => 1 + (2.7f * MathF.Pow(t - 1, 3)) + (1.7f * MathF.Pow(t - 1, 2)),
        Ease.OutBounce => 1 - (MathF.Abs(MathF.Cos(t * MathF.PI * 2.5f)) * (1 - t) * (1 - t)),
        _ => t,
    };
}

/// <summary>Tweens, pauses and calls one after the other, and some beside them.</summary>
public sealed class TweenSequence() : Tween(null, 0, null, null)
{
    private readonly List<(float Start, Tween Tween)> _parts = [];

    public TweenSequence Append(Tween tween) => Insert(Seconds, tween);

    /// <summary>Begins together with the sequence.</summary>
    public TweenSequence Join(Tween tween) => Insert(0, tween);

    public TweenSequence AppendPause(float seconds)
    {
        Seconds += Math.Max(0, seconds);
        return this;
    }

    public TweenSequence AppendCall(Action call) => Append(new Tween(null, 0, call, null));

    /// <summary>
    /// Every part gets its turn, in order of the starts, also when a long frame covers several. A part may kill the sequence.
    /// </summary>
    internal override void MoveTo(float time)
    {
        bool ends = time >= Seconds;
        for (int i = 0; i < _parts.Count && !IsDone; i++)
        {
            (float start, Tween part) = _parts[i];
            if (ends || start <= time)
                part.MoveTo(ends ? part.Seconds : time - start);
        }

        if (!IsDone && ends)
            Complete();
    }

    private protected override void ForgetFunctions()
    {
        base.ForgetFunctions();
        foreach ((_, Tween part) in _parts)
            part.Kill();
        _parts.Clear();
    }

    private TweenSequence Insert(float start, Tween tween)
    {
        if (tween is TweenSequence sequence && sequence.Contains(this))
            throw new ArgumentException("A sequence can't be a part of itself.");
        tween.IsPart = true;
        int at = _parts.Count;
        while (at > 0 && _parts[at - 1].Start > start)
            at--;
        _parts.Insert(at, (start, tween));
        Seconds = Math.Max(Seconds, start + tween.Seconds);
        return this;
    }

    private bool Contains(TweenSequence other) =>
        other == this || _parts.Exists(part => part.Tween is TweenSequence sequence && sequence.Contains(other));
}

internal sealed class Tweens(Clock clock)
{
    private readonly List<Tween> _running = [];

    public int Count => _running.Count;

    public void Add(Tween tween) => _running.Add(tween);

    public void Run()
    {
        int count = _running.Count;
        for (int i = 0; i < count; i++)
        {
            Tween tween = _running[i];
            try
            {
                if (!tween.IsPart)
                    tween.MoveTo((float)(clock.Time - tween.StartedAt));
            }
            catch (Exception e)
            {
                tween.Kill();
                Runtime.Current.Log.WriteRepeated(e, $"{tween.Target}, tween");
            }
        }

        _running.RemoveAll(static tween => tween.IsDone || tween.IsPart);
    }
}
