using Engine;
using Sarvil;

/// <summary>Fades the particle output of its object's tree over time. Destroying it gives the full output back.</summary>
[CustomLuaClass]
public class EffectFade : Component
{
    private SubSystem[] _systems = [];
    private float _from = 0.1f;
    private float _to = 1;
    private float _duration = 3;
    private double _startTime;
    private Action? _finished;

    /// <summary>Shares of the full output, and seconds. Call it in the frame in which the component is added.</summary>
    public void SetFade(float from, float to, float duration, Action? finished) =>
        (_from, _to, _duration, _finished) = (from, to, duration, finished);

    internal static void SetFadeValue(SubSystem system, float share)
    {
        system.Particles.MaxCount = (int)(system.MaxCount * share);
        // A rate that follows a curve stays.
        if (system.Particles.RateOverTime.Length == 0)
            system.Particles.Rate = system.Rate * share;
    }

    protected override void OnFirstFrame()
    {
        _systems = [.. SceneObject.GetComponentsInChildren<ParticleSystem>().Select(s => new SubSystem(s, s.MaxCount, s.Rate))];
        _startTime = Runtime.Current.Clock.Time;
        Apply(_from);
    }

    protected override void OnFrame()
    {
        if (_duration <= 0)
            return;
        float progress = (float)(Runtime.Current.Clock.Time - _startTime) / _duration;
        Apply(progress < 1 ? float.Lerp(_from, _to, progress) : _to);
        if (progress < 1)
            return;
        _duration = 0;
        _finished?.Invoke();
    }

    protected override void OnDestroyed() => Apply(1);

    protected override void ForgetListeners() => _finished = null;

    private void Apply(float share)
    {
        foreach (SubSystem system in _systems)
            SetFadeValue(system, share);
    }

    /// <summary>A particle system with its full output.</summary>
    internal readonly record struct SubSystem(ParticleSystem Particles, int MaxCount, float Rate);
}
