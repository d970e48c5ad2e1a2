using System.Numerics;
using Engine;

namespace Corelay.Scene;

// The rotation of the root: the player's turns, the limits of the pitch, and turns that take their time.
public sealed partial class AttachCamera
{
    private const float DegreesPerSecond = 45;
    private const float ShortestTurn = 0.001f;

    private readonly List<CameraRotateInfo> _turnRequests = [];
    private bool _isRotationDisabled;
    private float _minPitch = 10;
    private float _maxPitch = 80;
    private float _chosenPitch;
    private (Quaternion From, Quaternion To, double Start, float Seconds)? _timedTurn;

    /// <summary>Degrees; 0 leaves that side open. Angles read from 0 to 360, so a pitch below 0 counts as a high one.</summary>
    public void SetCameraAngleXLimit(float min, float max) => (_minPitch, _maxPitch) = (min, max);

    /// <summary>Turns to a pitch (x) and yaw (y) within the time; with NaN at 45 degrees a second. There is never a roll.</summary>
    public void SetTargetRot(Vector3 eulerAngles, float seconds = float.NaN)
    {
        Quaternion from = Transform.Rotation, to = Quaternion.Euler(eulerAngles with { Z = 0 });
        seconds = float.IsNaN(seconds) ? Quaternion.Angle(from, to) / DegreesPerSecond
            : seconds <= ShortestTurn ? 2 * ShortestTurn : seconds;
        _timedTurn = seconds > ShortestTurn ? (from, to, Runtime.Current.Clock.Time, seconds) : null;
    }

    /// <summary>The player turns the view by so many degrees. It takes effect late in the frame and ends a timed turn.</summary>
    public void Rotate(CameraRotateInfo.Axis axis, float angle, CameraRotateInfo.Space space = CameraRotateInfo.Space.Self)
    {
        if (angle != 0 && !_rootAnimation.IsPlaying())
            _turnRequests.Add(new CameraRotateInfo(axis, angle, space));
    }

    /// <summary>Goes back to the pitch that the player chose last, if he ever did.</summary>
    public void ResetXAngleParam()
    {
        if (!Util.IsZero(_chosenPitch))
            Transform.EulerAngles = Transform.EulerAngles with { X = LimitPitch(_chosenPitch) };
    }

    public void SetCameraRotY(int yaw) => Transform.EulerAngles = Transform.EulerAngles with { Y = yaw };

    public void RotateToDest(float pitch, float yaw) => TurnAtOnce(Transform.EulerAngles with { X = LimitPitch(pitch), Y = yaw });

    /// <summary>The player can't turn the view any more, for as long as this rig lives.</summary>
    public void DisableRotate() => _isRotationDisabled = true;

    private void TurnAtOnce(Vector3 eulerAngles) => (Transform.EulerAngles, _timedTurn) = (eulerAngles, null);

    private float LimitPitch(float pitch) =>
        _minPitch != 0 && pitch < _minPitch ? _minPitch : _maxPitch != 0 && pitch > _maxPitch ? _maxPitch : pitch;

    private void ApplyTurnRequests()
    {
        if (_isRotationDisabled)
            return;
        foreach ((CameraRotateInfo.Axis axis, float angle, _) in _turnRequests)
        {
            Vector3 angles = Transform.EulerAngles;
            if (axis == CameraRotateInfo.Axis.eY)
                angles.Y += angle;
            else if (axis == CameraRotateInfo.Axis.eX)
                angles.X = _chosenPitch = LimitPitch(angles.X + angle);
            TurnAtOnce(angles);
        }
    }

    private void ContinueTimedTurn(double now)
    {
        if (_timedTurn is not var (from, to, start, seconds))
            return;
        float progress = (float)(now - start) / seconds;
        Transform.Rotation = Quaternion.Slerp(from, to, Maths.SmoothStep(0, 1, progress));
        if (progress >= 1)
            _timedTurn = null;
    }
}
