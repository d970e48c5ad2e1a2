using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// Where an actor stands, where he faces and how big he is. In planar arguments Y is the world's z.
public abstract partial class CustomActor
{
    /// <summary>The share of what is left of a turn that he would make in a second.</summary>
    private const float TurnSpeed = 14;

    private bool _isTurning;
    private Vector3 _turnTarget;
    private float _scale = 1;

    /// <summary>Set in thousandths, read as a factor.</summary>
    public float Scale
    {
        get => _scale;
        set
        {
            _scale = value / 1000;
            TF.LocalScale = new Vector3(_scale);
            headTitleComp?.RefreshPos();
        }
    }

    public Vector3 GetPositon()
    {
        if (!IsDestroyed())
            return TF.Position;
        if (!SystemDefine.usingSdk)
            Log.Error("CustomActor.GetPositon TF is null");
        return Vector3.Zero;
    }

    public Vector2 GetPlanePositon() => Planar(GetPositon());

    public Vector3 GetDir() => TF.Forward;

    public Vector3 GetForward() => TF.Forward;

    public Quaternion GetRotation() => TF.Rotation;

    /// <summary>In the world, with his scale.</summary>
    public virtual float GetBodyHeight() => GetOriBodyHeight();

    public abstract float GetOriBodyHeight();

    public virtual float GetBodyScale() => 1;

    public virtual void SetPosition(float posX, float posY) => _SetPosition(posX, posY);

    public virtual void SetPosition(Vector3 pos) => _SetPosition(pos);

    public virtual void _SetPosition(float posX, float posY) => _SetPosition(new Vector3(posX, 0, posY));

    /// <summary>Every placement and every step ends here. A height of exactly 0 means the ground's.</summary>
    public virtual void _SetPosition(Vector3 pos) => TF.Position = pos.Y == 0 ? OnGround(Planar(pos), float.NaN) : pos;

    /// <summary>Places him at once and tells the server. For cut-scenes.</summary>
    public virtual void SetRemotePos(float x, float z)
    {
        StopMove(true);
        SetPosition(x, z);
        GameConnection.Instance.Send(new C2S.SetPos(globalId, (int)x, (int)z));
    }

    /// <summary>He stays upright: only the planar part of the direction counts.</summary>
    public virtual void SetDirection(Vector3 dir, bool immediately)
    {
        dir.Y = 0;
        _isTurning = !immediately;
        if (!immediately)
            _turnTarget = dir;
        else if (!dir.IsZero())
            TF.Rotation = Quaternion.LookRotation(dir);
    }

    /// <summary>Only stops the last turn or lets it go on; the angle doesn't count.</summary>
    public virtual void SetDirection(float angle, bool immediately) => _isTurning = !immediately;

    public void UpdateRotation()
    {
        if (_turnTarget.IsZero())
        {
            _isTurning = false;
            return;
        }
        (Quaternion from, Quaternion to) = (TF.Rotation, Quaternion.LookRotation(_turnTarget));
        _isTurning = !from.IsCloseTo(to) && !from.IsCloseTo(-to) && Quaternion.Angle(from, to) > CommonValue.CommonDiff;
        TF.Rotation = _isTurning ? Quaternion.SlerpClamped(from, to, _clock.DeltaTime * TurnSpeed) : to;
    }

    private protected Vector3 OnGround(Vector2 point, float defaultHeight) =>
        new(point.X, logicMgr.MateScene.GetPositionHeight(point.X, point.Y, defaultHeight), point.Y);
}
