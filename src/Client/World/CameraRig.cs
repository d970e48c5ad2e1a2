using System.Numerics;
using Engine;

namespace Corelay.World;

/// <summary>
/// The world's camera hangs on an arm: a root that follows the player and turns, and a middle that lies behind it by the distance.
/// Distances are negative. Without a rig, values are stored and nothing moves.
/// </summary>
internal sealed class CameraRig
{
    public const float NormalDistance = -14;
    private const float Farthest = -20;
    private const float Nearest = -5;
    private const float SecondsForOffset = 0.3f;

    private float _offset;

    /// <summary>Where a smooth change leads; 0 while none runs.</summary>
    private float _target;
    private float _smoothTime;
    private Vector3 _velocity;

    /// <summary>The root that this class built last, also after the link was lost.</summary>
    private WeakReference<SceneObject>? _built;

    public SceneObject? Root { get => field.IsAlive() ? field : null; set; }

    public SceneObject? Middle { get => field.IsAlive() ? field : null; set; }

    /// <summary>What the next rig starts with, before the offset: a rider keeps his into the next scene.</summary>
    public float NextDistance { get; set; } = NormalDistance;

    public AttachCamera? Follower => Root?.GetComponent<AttachCamera>();

    private Camera? RigCamera => Middle?.FindChild("Main Camera")?.GetComponent<Camera>();

    public void Build()
    {
        Root = new SceneObject("CameraRoot");
        Middle = new SceneObject("CameraMiddle");
        Middle.Transform.SetParent(Root.Transform, keepWorldPlacement: false);
        if (Camera.Main is { } camera)
        {
            EngineObject.Destroy(camera.GetComponent<AudioListener>());
            Root.Transform.Rotation = camera.Transform.Rotation;
            camera.Transform.SetParent(Middle.Transform, keepWorldPlacement: false);
            (camera.Transform.LocalPosition, camera.Transform.LocalRotation) = (Vector3.Zero, Quaternion.Identity);
        }
        // A follow camera also steps the actors, so there must never be two.
        if (_built?.TryGetTarget(out SceneObject? old) is true)
            EngineObject.DestroyNow(old);
        _built = new(Root);
        SetDistance(NextDistance + _offset, float.NaN);
    }

    public void Refresh(bool fromAbove)
    {
        if (Root is null)
            return;
        if (Follower is null)
        {
            Root.AddComponent<AttachCamera>();
            if (fromAbove)
                ZoomOut();
        }
        Follower!.SetTargetRootOffY(GlobalValues.Real("nCameraRootOffy"));
    }

    /// <summary>A smooth change during another one shifts that one's target by as much as it asks for.</summary>
    public void SetDistance(float distance, float seconds)
    {
        if (Middle is not { Transform: var middle } || !float.IsFinite(distance))
            return;
        if (float.IsNaN(seconds))
        {
            middle.LocalPosition = new Vector3(0, 0, distance);
            (_target, _smoothTime) = (0, 0);
            return;
        }
        _target = _target == 0 ? distance : _target - middle.LocalPosition.Z + distance;
        _smoothTime = seconds;
    }

    public void SetOffset(float offset)
    {
        float change = offset - _offset;
        _offset = offset;
        if (Middle is { } middle)
            SetDistance(middle.Transform.LocalPosition.Z + change, SecondsForOffset);
    }

    public void Zoom(float change, float degrees)
    {
        if (Middle is { } middle)
            ZoomTo(middle.Transform.LocalPosition.Z + change, degrees);
    }

    public void ZoomOut()
    {
        if (Middle is { } middle)
            ZoomTo(Farthest + _offset, middle.Transform.LocalPosition.Z - (Farthest + _offset));
    }

    public void Update(float deltaTime)
    {
        if (MathF.Abs(_target) <= Util.Epsilon || Middle is not { Transform: var middle })
            return;
        middle.LocalPosition = Maths.SmoothDamp(middle.LocalPosition, new Vector3(0, 0, _target), ref _velocity, _smoothTime, deltaTime);
        if (MathF.Abs(middle.LocalPosition.Z - _target) <= Util.Epsilon)
            (_target, _smoothTime) = (0, 0);
    }

    public void TakeOverFrom(Camera from, float seconds)
    {
        if (Root is null || RigCamera is not { } camera)
            return;
        camera.FieldOfView = from.FieldOfView;
        MoveOnto(from.Transform, turnTo: Root.Transform.EulerAngles, seconds);
    }

    public void PlaceAt(Transform place) => MoveOnto(place, turnTo: place.EulerAngles, float.NaN);

    private void ZoomTo(float distance, float degrees)
    {
        if (!(distance >= Farthest + _offset && distance <= Nearest + _offset))
            return;
        SetDistance(distance, float.NaN);
        NextDistance = distance - _offset;
        Follower?.Rotate(CameraRotateInfo.Axis.eX, degrees);
    }

    /// <summary>Moves the rig so that its camera takes the place, from where the follow camera goes on.</summary>
    private void MoveOnto(Transform place, Vector3 turnTo, float seconds)
    {
        if (Root is not { Transform: var root } || RigCamera is not { } camera)
            return;
        root.Rotation = place.Rotation;
        Follower?.SetTargetRot(turnTo, seconds);
        root.Position += place.Position - camera.Transform.Position;
        Follower?.force_follow = true;
    }
}
