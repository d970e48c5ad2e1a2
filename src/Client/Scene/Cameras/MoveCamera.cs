using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Lets a drag swing the camera of a UI scene a little way around a figure.</summary>
[CustomLuaClass]
public class MoveCamera : Component
{
    public float turnSpeed = 4;
    public Transform? player;

    /// <summary>What swings: its own object, from the first frame on.</summary>
    public Transform? self;

    /// <summary>Degrees turned since <see cref="SetTarget"/>.</summary>
    public float angle;

    public float maxAngle = 15;
    public float minAngle = -15;

    public void Start() => self = Transform;

    public void SetTarget(Transform? target) => (player, angle) = (target, 0);

    public void LateUpdate()
    {
        Input input = Runtime.Current.Input;
        if (!player.IsAlive() || !input.MouseHeld)
            return;
        float turned = Math.Max(minAngle, Math.Min(maxAngle, angle + (input.GetAxis("Mouse X") * turnSpeed)));
        self?.RotateAround(player.Position, Vector3.UnitY, turned - angle);
        angle = turned;
    }

    protected override void OnFirstFrame() => Start();

    protected override void OnLateFrame() => LateUpdate();
}
