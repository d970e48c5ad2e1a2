using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Carries its object from the pose of one object to that of another, on an arc around the world's origin.</summary>
[CustomLuaClass]
public class MoveObject2Object : Component
{
    private bool _isMoving;
    private double _startTime;
    private float _seconds;
    private (Vector3 Position, Quaternion Rotation) _start;
    private (Vector3 Position, Quaternion Rotation) _end;
    private LuaFunction? _onArrival;

    /// <summary>Both poses are taken now. A move under way is dropped, and its function is never called.</summary>
    public void SetMoveInfo(SceneObject start, SceneObject end, float time, LuaFunction? callback = null)
    {
        _start = (start.Transform.Position, start.Transform.Rotation);
        _end = (end.Transform.Position, end.Transform.Rotation);
        (_isMoving, _startTime, _seconds) = (true, Runtime.Current.Clock.Time, time);
        if (!ReferenceEquals(_onArrival, callback))
            _onArrival?.Dispose();
        _onArrival = callback;
    }

    protected override void OnFrame()
    {
        if (!_isMoving)
            return;
        float share = _seconds > 0 ? (float)(Runtime.Current.Clock.Time - _startTime) / _seconds : 1;
        if (share >= 1)
        {
            Arrive();
            return;
        }

        Transform.Position = Vector3.Slerp(_start.Position, _end.Position, share);
        Transform.Rotation = Quaternion.Slerp(_start.Rotation, _end.Rotation, share);
    }

    protected override void ForgetListeners()
    {
        _onArrival?.Dispose();
        _onArrival = null;
    }

    /// <summary>The function may start the next move.</summary>
    private void Arrive()
    {
        (Transform.Position, Transform.Rotation) = _end;
        LuaFunction? onArrival = _onArrival;
        (_isMoving, _onArrival) = (false, null);
        onArrival?.call();
        if (!ReferenceEquals(onArrival, _onArrival))
            onArrival?.Dispose();
    }
}
