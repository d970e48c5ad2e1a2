using System.Numerics;

namespace Corelay.Actors;

/// <summary>One straight stretch of a way, seen from above: slopes don't slow anybody down.</summary>
internal struct MoveLeg
{
    private readonly Vector2 _start;
    private readonly Vector2 _direction;
    private readonly float _length;
    private readonly float _speed;
    private readonly float _rampSeconds;
    private float _elapsed;

    /// <param name="rampSeconds">So long it takes to get from standing to the speed.</param>
    public MoveLeg(Vector2 start, Vector2 end, float speed, float rampSeconds)
    {
        (_start, _speed, _rampSeconds) = (start, speed, rampSeconds);
        Remaining = _length = Vector2.Distance(start, end);
        _direction = _length > 0 ? (end - start) / _length : Vector2.Zero;
    }

    public float Remaining { get; private set; }

    /// <summary>Goes on for so many seconds, at most to the end, and answers where that is.</summary>
    public Vector2 Advance(float seconds)
    {
        _elapsed += seconds;
        float secondsAtFullSpeed = _elapsed < _rampSeconds ? _elapsed * _elapsed / (2 * _rampSeconds) : _elapsed - (_rampSeconds / 2);
        float covered = Math.Min(secondsAtFullSpeed * _speed, _length);
        Remaining = _length - covered;
        return _start + (_direction * covered);
    }
}
