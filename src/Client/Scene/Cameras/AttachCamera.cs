using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// The follow camera, on the root of the camera rig. Late in each frame it moves the root to its target and only then lets actors
/// and floating tips place what hangs on the screen, so that they see the frame's final camera.
/// </summary>
public sealed partial class AttachCamera : Base
{
    private const float StartPitch = 35;
    private const float StartFieldOfView = 40;
    private const float SmoothSeconds = 0.2f;
    private const float SnapDistance = 10;
    private const float MaxShakeFrequency = 40;
    private const float ShakeFrequencyPerSecond = 33.33f;

    /// <summary>No snapping to a far target until the camera is near again: set when a cut-scene hands the view back.</summary>
    public bool force_follow;

    /// <summary>The global id of an actor to follow as soon as it exists; 0 for none.</summary>
    public uint lockTargetId;

    private readonly CameraParam _startView = new();
    private Camera? _camera;
    private SceneObject _shadowCamera = null!;
    private Vector3 _targetOffset = Vector3.UnitY;
    private bool _snapsNext = true;
    private bool _followsRigidly = true;
    private Vector3 _velocity;
    private float _fieldOfViewSpeed;
    private CameraShake? _shake;
    private double _shakeStart;
    private Vector3 _shakeOffset;
    private Vector3? _targetPositionAfterShake;

    internal bool IsShaking => _shake is not null;

    public Transform? target { get; private set; }

    /// <summary>False before there is somebody to follow, and for a camera that is its own target.</summary>
    internal bool FollowsAnother => target.IsAlive() && target != Transform;

    public void SetTarget(Transform? followed)
    {
        (target, _targetPositionAfterShake) = (followed, null);
        if (followed != null)
            Transform.Position = followed.Position;
    }

    /// <summary>For a camera that is its own target, whose shake would carry it away: where it stands afterwards.</summary>
    public void SetOrgTargetPosition(Vector3 position) => _targetPositionAfterShake = position;

    public void SetTargetRootOffY(float y) => _targetOffset.Y = y;

    public void SetLockTargetId(uint globalId) => lockTargetId = globalId;

    /// <summary>True keeps the root on its target, as from the start; false lets it trail behind softly.</summary>
    public void SetLogicForceFollow(bool force) => _followsRigidly = force;

    /// <summary>Back to the view that it began with, but for the pitch that the player has chosen.</summary>
    public void ResetInitParam()
    {
        TurnAtOnce(_startView.rotation);
        ResetXAngleParam();
        _snapsNext = true;
    }

    /// <summary>Shakes along the direction, or when that is zero along the forward axis turned by the Euler angles.</summary>
    public void Shock(Vector3 rotation, float amplitude, float seconds, Vector3 direction = default)
    {
        if (direction == Vector3.Zero)
            direction = Vector3.Transform(Vector3.UnitZ, Quaternion.Euler(rotation));
        _shake = new CameraShake(direction, amplitude, Math.Min(MaxShakeFrequency, seconds * ShakeFrequencyPerSecond), seconds);
        _shakeStart = Runtime.Current.Clock.Time;
    }

    /// <summary>
    /// Shakes a camera that has nobody to follow: that of the login, which hangs in no rig, or that of a world without the player.
    /// It follows itself and ends where it stood.
    /// </summary>
    public static void ShakeInPlace(Camera camera, Vector3 rotation, float amplitude, float seconds, Vector3 direction)
    {
        // A follow camera also steps the actors, so there must never be two.
        if (SceneObject.FindComponents<AttachCamera>() is not [var follower, ..])
        {
            (Quaternion facing, float fieldOfView) = (camera.Transform.LocalRotation, camera.FieldOfView);
            follower = camera.SceneObject.AddComponent<AttachCamera>();
            camera.Transform.LocalRotation = facing;
            camera.FieldOfView = follower._startView.fieldOfView = fieldOfView;
        }
        // In the middle of another shake the camera is off its place.
        Vector3 rest = follower._targetPositionAfterShake ?? follower.Transform.Position;
        follower.SetTarget(follower.Transform);
        follower.Shock(rotation, amplitude, seconds, direction);
        follower.SetOrgTargetPosition(rest);
    }

    /// <summary>Puts the camera back to its place in the rig, where a clip may have left it elsewhere.</summary>
    public void ResetPos()
    {
        _camera?.Transform.LocalPosition = Vector3.Zero;
        _camera?.Transform.LocalRotation = Quaternion.Identity;
    }

    /// <summary>A faint, narrow glow around all but the darkest parts of the picture.</summary>
    public void AddBloomEffect()
    {
        if (ShaderManager.FindShader(ShaderManager.ShaderImageEffectBloom) is not { } shader)
            return;
        var bloom = new Material(shader);
        bloom.SetFloat("_Threshold", 0.2f);
        bloom.SetFloat("_Intensity", 0.2f);
        bloom.SetFloat("_BlurSize", 0.25f);
        _camera?.Effects.Add(new ScreenEffect(bloom, passes: 1));
    }

    /// <summary>The yaw that it began with.</summary>
    public float GetEulerAngles() => _startView.rotation.Y;

    protected override void OnCreated()
    {
        _camera = Camera.Main;
        _camera?.FieldOfView = StartFieldOfView;
        Transform.EulerAngles = Transform.EulerAngles with { X = StartPitch };
        (_startView.fieldOfView, _startView.rotation) = (StartFieldOfView, Transform.EulerAngles);
        PrepareClips();
        AddShadowCamera();
        (_isRotationDisabled, ActorMgr.bDisableCameraRotateCache) = (ActorMgr.bDisableCameraRotateCache, false);
    }

    protected override void OnLateFrame()
    {
        double now = Runtime.Current.Clock.Time;
        if (lockTargetId != 0 && ActorMgr.GetActor(lockTargetId) is { } actor)
            (target, lockTargetId) = (actor.TF, 0);
        if (target.IsAlive())
        {
            ApplyTurnRequests();
            Follow(target, now);
        }
        _turnRequests.Clear();
        RestoreFieldOfView();
        ContinueTimedTurn(now);

        ActorMgr.LateUpdateActor((float)now);
        CameraRelatedMgr.Instance().onUpdate((float)now);
    }

    protected override void OnDestroyed()
    {
        Destroy(_shadowCamera);
        ReleaseClips();
    }

    private void AddShadowCamera()
    {
        _shadowCamera = new SceneObject("Shadow Camera");
        _shadowCamera.KeepAcrossLevels();
        _shadowCamera.Transform.Position = Transform.Position;
        _shadowCamera.AddComponent<ShadowCamera>().followTarget = Transform;
    }

    private void Follow(Transform followed, double now)
    {
        Vector3 place = followed == Transform ? followed.Position : followed.Position + _targetOffset;
        float squaredDistance = Vector3.DistanceSquared(Transform.Position, place);
        if (squaredDistance <= 0.000001f && _shake == null)
            return;
        bool isFar = squaredDistance >= SnapDistance * SnapDistance;
        force_follow &= isFar;
        if (_snapsNext || (isFar && !force_follow))
        {
            (Transform.Position, _velocity, _shakeOffset, _snapsNext) = (place, Vector3.Zero, Vector3.Zero, false);
            return;
        }

        // A camera that trails behind shakes where it is, or every hit would jerk it onto its target.
        float deltaTime = Runtime.Current.Clock.DeltaTime;
        if (_followsRigidly)
            _velocity = Vector3.Zero;
        else
            place = Maths.SmoothDamp(Transform.Position - _shakeOffset, place, ref _velocity, SmoothSeconds, deltaTime);
        float shakeAge = (float)(now - _shakeStart);
        _shakeOffset = _shake?.OffsetAt(shakeAge) ?? Vector3.Zero;
        Transform.Position = place + _shakeOffset;
        if (shakeAge < _shake?.Seconds)
            return;
        if (_targetPositionAfterShake is { } position)
            followed.Position = position;
        (_shake, _targetPositionAfterShake) = (null, null);
    }

    private void RestoreFieldOfView()
    {
        if (_camera == null || _camera.FieldOfView == _startView.fieldOfView)
            return;
        _camera.FieldOfView = Maths.SmoothDamp(
            _camera.FieldOfView, _startView.fieldOfView, ref _fieldOfViewSpeed, SmoothSeconds, Runtime.Current.Clock.DeltaTime);
    }
}
