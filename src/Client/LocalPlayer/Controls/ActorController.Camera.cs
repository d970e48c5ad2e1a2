/*
 * Turns touches into camera movement, and steers the player towards a point on the ground.
 * InitCamera has to run first: it makes the anchor the camera follows and hooks the handlers to
 * the touch control. A finger passes through begin, move and end, and cameraStart, decided at the
 * begin, tells whether its moves turn the view. A pinch arrives through Zoom and ZoomCancel, after
 * which updateZoom carries the movement on for a moment.
 */
using System.Numerics;
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

// The follow camera: what it looks at, and turning and zooming it by touch.
public partial class ActorController
{
    // After a pinch the zoom coasts on.
    private const float _zoomSpeedV0 = 1;
    private const float _zoomTime = 0.3f;
    /// <summary>
    /// Gives 0.7 / 0.09, about 7.8, so the coasting rate climbs from 1 to about 3.3 a second within
    /// 0.3 seconds and adds up to roughly 0.65.
    /// </summary>
    private const float _zoomAcce = (1 - (_zoomSpeedV0 * _zoomTime)) / (_zoomTime * _zoomTime);

    private TouchControl _touchControl = null!;
    private AttachCamera? _camera;
    private SceneObject _offset = null!;
    private Vector2 _dragPoint;
    private bool cameraStart;
    private int curTouchFingerId;
    private bool shiftDown;
    private bool _zoom;
    private int _zoomDir = 1;
    private float _zoomStartTime;

    public AttachCamera? MainCamera => _camera.IsAlive() ? _camera : null;

    private static int ScreenWidth => Runtime.Current.ScreenWidth;

    private static int ScreenHeight => Runtime.Current.ScreenHeight;

    public void OnMateReady() => SetCameraTarget();

    /// <summary>
    /// Looks the camera up afresh, so it can be repeated when the mate is ready. It reads _offset,
    /// which InitCamera therefore creates before calling this.
    /// </summary>
    public void SetCameraTarget()
    {
        _camera = LogicManager.cameraRoot?.GetComponent<AttachCamera>();
        _camera?.SetTarget(_offset.Transform);
    }

    public void SetCameraOffsetPosY(float y) => _offset.Transform.LocalPosition = new Vector3(0, y, 0);

    public void SetCameraLogicForceFollow(bool force) => MainCamera?.SetLogicForceFollow(force);

    public void DupCameraDisableRotate() => MainCamera?.DisableRotate();

    /// <summary>While it is down, a drag also tilts the view.</summary>
    public void OnShiftPress(bool down) => shiftDown = down;

    public void OnTouchFingerBegin(int fingerId, float x, float y)
    {
        if (IsOnStick(fingerId))
            return;
        curTouchFingerId = fingerId;
        OnMoveCameraBegin(x, y);
    }

    public void OnTouchFingerMove(int fingerId, float x, float y)
    {
        if (!IsOnStick(fingerId) && fingerId == curTouchFingerId)
            OnMoveCamera(x, y);
    }

    public void OnTouchFingerEnd(int fingerId, float x, float y) => OnMoveCameraStop(x, y);

    /// <summary>The lower left quarter belongs to the thumb on the stick.</summary>
    public void OnMoveCameraBegin(float x, float y)
    {
        // On a 1920 by 1080 screen a touch at (500, 300) turns nothing, while (500, 700) and
        // (1000, 300) do. No drag begins during a pinch.
        cameraStart = !_zoom && (x > ScreenWidth / 2 || y > ScreenHeight / 2);
        _dragPoint = new Vector2(x, y);
    }

    /// <summary>A drag across the whole screen is a full turn.</summary>
    public void OnMoveCamera(float x, float y)
    {
        if (!cameraStart || MainCamera is not { } camera)
            return;
        float yaw = (x - _dragPoint.X) * 360 / ScreenWidth, pitch = (_dragPoint.Y - y) * 360 / ScreenHeight;

        // A recording turns around one axis at a time.
        bool turns = !_isOnRec || MathF.Abs(yaw) > MathF.Abs(pitch);
        // Each axis moves its part of the drag point only when it turns, so travel on the other
        // axis adds up. While recording, a yaw of 3 against a pitch of 2 turns sideways and keeps
        // the 2 for the next move; a tie tilts.
        if (turns)
        {
            _dragPoint.X = x;
            camera.Rotate(CameraRotateInfo.Axis.eY, Math.Clamp(yaw, -360, 360), CameraRotateInfo.Space.World);
        }
        if (_isOnRec ? !turns : shiftDown)
        {
            _dragPoint.Y = y;
            camera.Rotate(CameraRotateInfo.Axis.eX, pitch);
        }
    }

    public void OnMoveCamera(Vector3 point) => OnMoveCamera(point.X, point.Z);

    public void OnMoveCameraStop(float x, float y) => cameraStart = false;

    /// <summary>
    /// Once a step is accepted the flag stays set until ZoomCancel, even if a later step is
    /// refused.
    /// </summary>
    public void Zoom(float distance) => _zoom |= _Zoom(distance);

    public void ZoomCancel() => (_zoom, _zoomStartTime) = (false, GameTime.Now);

    /// <summary>The view gets flatter as it comes nearer. Refused while the player steers.</summary>
    public bool _Zoom(float distance)
    {
        if (controlByJoyStick)
            return false;
        LogicManager.Zoom(distance, -distance);
        _zoomDir = distance > 0 ? 1 : -1;
        return true;
    }

    public void updateZoom(float time)
    {
        if (_zoomStartTime == 0)
            return;
        float seconds = time - _zoomStartTime;
        // Calls _Zoom and not Zoom, because the coast must not set _zoom: the pinch is over, and
        // drags would stay blocked until the next ZoomCancel.
        if (seconds < _zoomTime)
            _Zoom(Runtime.Current.Clock.DeltaTime * (_zoomSpeedV0 + (_zoomAcce * seconds)) * _zoomDir);
        else
            _zoomStartTime = 0;
    }

    public void OnClick(float x, float y) => _player.MoveByTouch(x, y);

    /// <summary>Steers from the middle of the screen towards a point on the ground.</summary>
    public void TouchMove(float x, float y)
    {
        if (controlByJoyStick || TouchControl.GroundUnder(x, y) == null)
            return;
        // At 1920 by 1080 the point (1260, 940) lies (300, 400) from the middle and gives (0.6, 0,
        // 0.8). The key stays down after the return; TouchStop releases it.
        JoyDesMovePos = new Vector3(x - (ScreenWidth / 2), 0, y - (ScreenHeight / 2)).normalized;
        SetKeyDown(EControl.eJoyMove);
    }

    public void TouchStop() => SetKeyUp(EControl.eJoyMove);

    private bool IsOnStick(int fingerId) => controlByJoyStick && fingerId == joyStickFingerId;

    private void InitCamera()
    {
        _offset = new SceneObject("CameraOffsetPos");
        _offset.Transform.SetParent(Transform, keepWorldPlacement: false);
        SetCameraTarget();

        _touchControl = AddControl<TouchControl>();
        _touchControl.OnClick = OnClick;
        _touchControl.OnTouchFingerBegin = OnTouchFingerBegin;
        _touchControl.OnTouchFingerMove = OnTouchFingerMove;
        _touchControl.OnTouchFingerEnd = OnTouchFingerEnd;
        _touchControl.OnTouchZoom = Zoom;
        _touchControl.OnTouchZoomCancel = ZoomCancel;
    }
}
