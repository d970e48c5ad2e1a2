using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>An effect on its arc to the player. It rises for half of the way, and comes down in the same time.</summary>
public sealed class FlyToPlayerEffectData(EffectInstance effect)
{
    private const float Gravity = 50;
    private const float ArrivalRadius = 0.5f;

    private Transform? _transform;
    private float _speed = 10;
    private float _riseSeconds;
    private float _secondsRisen;
    private float _launchPitch;
    private bool _isDescending;

    public void Start(Vector3 target)
    {
        _transform = effect.obj?.Transform;
        if (!_transform.IsAlive())
            return;
        _riseSeconds = Vector3.Distance(_transform.Position, target) / _speed * 0.5f;
        _launchPitch = MathF.Atan(_riseSeconds * Gravity / _speed) * Maths.DegreesPerRadian;
        _transform.LookAt(target);
        _transform.EulerAngles = _transform.EulerAngles with { X = -_launchPitch };
    }

    /// <summary>True when the flight is over.</summary>
    public bool Update(Vector3 target, float deltaTime)
    {
        if (!_transform.IsAlive() || Vector3.Distance(_transform.Position, target) < ArrivalRadius)
        {
            Destory();
            return true;
        }

        Vector3 position = _transform.Position;
        if (_secondsRisen < _riseSeconds)
        {
            position.Y += (_riseSeconds - _secondsRisen) * Gravity * deltaTime;
            _secondsRisen += deltaTime;
            _transform.EulerAngles = _transform.EulerAngles with { X = _launchPitch * ((_secondsRisen / _riseSeconds) - 1) };
        }
        else if (!_isDescending && position.Y >= target.Y)
        {
            _isDescending = true;
            _speed = Vector3.Distance(position, target) / _riseSeconds;
        }

        // Never beyond the target: with long frames it would swing around him for ever.
        _transform.Position = Vector3.MoveTowards(position, target, _speed * deltaTime);
        return false;
    }

    public void Destory() => effect.Destory();
}
