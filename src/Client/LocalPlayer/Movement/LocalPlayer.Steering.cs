using System.Numerics;
using Corelay.Formats;
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

// Walking by stick, keys and taps, and the box that may hold the player in.
public partial class LocalPlayer
{
    private const float StickDeadZoneSquared = 0.21f;
    private const float SameHeadingDegrees = 30;
    private const int SlideStepDegrees = 10;
    private const int MaxSlideDegrees = 50;
    private const float MinSlideSquared = 0.01f;
    private const float PostureReach = 0.5f;

    /// <summary>A panel of the scripts is open which a tap on the ground closes.</summary>
    public bool m_bOpenCommonPanel;

    /// <summary>The NPC whose dialogue opens when he comes into reach.</summary>
    public uint trackNpcId;

    private Vector2 _limitCentre;
    private Vector2 _limitHalfSize;

    public Vector3 lastJoyMovement { get; set; }

    private bool HasMoveLimit => _limitHalfSize is { X: > 1, Y: > 1 };

    private bool IsRooted => battleModule.GetState(BattleState.eCanNotMove);

    private bool MayMoveFreely => !IsRooted && !battleModule.GetState(BattleState.eCanNotSkillMove);

    /// <summary>Starts or steers a move while stick or keys are held. False when they aren't, or the player can't obey.</summary>
    public bool enterMoveStatement(bool changeAction)
    {
        if (!actorController.IsKeyDown(EControl.eJoyMove) || !MayMoveFreely)
            return false;
        StopPathing();

        // The camera's pitch counts too: it shortens "up", and scripts have tuned their cameras to that.
        Quaternion view = actorController.MainCamera?.Transform.Rotation ?? Quaternion.Identity;
        moveByJoy(Vector3.Transform(actorController.JoyDesMovePos, view) with { Y = 0 }, changeAction);
        SetAutoDoActionWait(0);
        skillModule.BreakPendingSkill();
        return true;
    }

    /// <summary>A move that heads nearly the same way goes on, which spares the server a packet in every frame.</summary>
    public void moveByJoy(Vector3 movement, bool changeAction)
    {
        if (!IsPathing || ReachCorner() || Vector3.Angle(movement, GetDir()) > SameHeadingDegrees)
            doJoyMove(GetPositon(), movement, changeAction);
        else if (changeAction)
            playRunAction();
    }

    public void doJoyMove(Vector3 origin, Vector3 movement, bool changeAction)
    {
        if (AreControlsDisabled || movement.LengthSquared() <= StickDeadZoneSquared)
            return;
        lastJoyMovement = movement;
        if (changeAction)
            playRunAction();

        bool goesStraight = StartMove(origin + (speed * movement), MoveAcceleratorTime, true, true, false, true);
        if (!goesStraight && FindSlide(origin, movement) is { } alongWall)
        {
            if (!RayCast(origin, alongWall, out Vector3 reached))
                return;
            StartMove(reached, MoveAcceleratorTime, true, true, false, false);
        }
        DropSkillTarget();
    }

    /// <summary>Walks to the ground under a point of the screen, as soon as the player is free.</summary>
    public void MoveByTouch(float x, float y)
    {
        if (IsRooted)
            return;
        if (m_bOpenCommonPanel)
        {
            m_bOpenCommonPanel = false;
            ScriptCall.Run("CloseCommonPanel");
        }
        if (AreControlsDisabled)
            return;
        setAutoFightWait();
        InputWaitAction = () =>
        {
            if (TouchControl.GroundUnder(x, y) is not { } ground || battleModule.IsMovingSkill())
                return false;
            if (PathTo(LogicManager.sceneId, ground.X, ground.Z, cancelSkillTarget: true) == PathStarted)
                addMoveClickEffect(pathTargetPos);
            return true;
        };
    }

    public void SetCommonPanelVisible(bool visible) => m_bOpenCommonPanel = visible;

    /// <summary>Some skills let the player walk while he casts them.</summary>
    public override void readPostureMoveInput()
    {
        if (battleModule.GetCurrentPosture() is not { } posture)
            return;
        if (enterMoveStatement(false))
        {
            if (posture.MoveActionId != 0 && !IsDoing(ActionType.Attack, posture.MoveActionId))
                SwitchPostureClip(posture, posture.MoveActionId);
        }
        else if (!m_bIsOnAutoFight)
        {
            StopLocalMove();
        }
        else if ((getSkillTarget() ?? ActorMgr.GetSkillTargetByName(m_sAutoFightTarget, targetType)) is { } target
            && Vector3.Distance(target.GetPositon(), GetPositon()) > PostureReach && KeepsAt(target, UnderPathing, StrikeReach))
        {
            PathTo(LogicManager.sceneId, target.GetPositon().X, target.GetPositon().Z);
            moveToNextWayPoint(false);
        }
    }

    public override void StopMove(bool localStop)
    {
        base.StopMove(localStop);
        actorController?.StopJoyStick();
    }

    public override void SetPosition(float x, float z)
    {
        base.SetPosition(x, z);
        OnPlaced();
    }

    public override void SetPosition(Vector3 v)
    {
        base.SetPosition(v);
        OnPlaced();
    }

    /// <summary>Every step of every move comes through here.</summary>
    public override void _SetPosition(Vector3 v)
    {
        base._SetPosition(v);
        sceneMgr.SetPosition(v.X, v.Z);
        ActorMgr.UpdateLocalPlayerPosition();
        trackNpcId = 0;
    }

    /// <summary>Holds the player within so many units of where he stands. A size of 1 or less lifts the limit.</summary>
    public void SetPlayerMoveLimit(float w, float h) => (_limitHalfSize, _limitCentre) = (new Vector2(w, h), Planar(GetPositon()));

    /// <summary>A dash or a blow can carry him out of the box. He may then walk towards it, or he could never move again.</summary>
    public override bool IsPlayerMoveLimit(float x, float z) =>
        HasMoveLimit && (MathF.Abs(x - _limitCentre.X) >= _limitHalfSize.X || MathF.Abs(z - _limitCentre.Y) >= _limitHalfSize.Y)
        && DistanceToLimit(new Vector2(x, z)) >= DistanceToLimit(Planar(GetPositon()));

    private float DistanceToLimit(Vector2 point) => Vector2.Max(Vector2.Abs(point - _limitCentre) - _limitHalfSize, Vector2.Zero).Length();

    private float PlanarDistanceTo(Vector3 point) => Vector2.Distance(Planar(GetPositon()), Planar(point));

    /// <summary>Whoever has placed him knows where he is, so no end of a flight is reported.</summary>
    private void OnPlaced()
    {
        _landing = null;
        checkContinuePath();
    }

    /// <summary>Stands still and forgets where he was going.</summary>
    private void Halt()
    {
        StopMove(true);
        ReportCutFlight();
        StopPathing();
    }

    /// <summary>A point to walk to in the free direction that is nearest to the wanted one.</summary>
    private Vector3? FindSlide(Vector3 origin, Vector3 movement)
    {
        for (int degrees = 0; degrees <= MaxSlideDegrees; degrees += SlideStepDegrees)
        {
            if (Probe(degrees) is { } right)
                return right;
            if (Probe(-degrees) is { } left)
                return left;
        }
        return null;

        Vector3? Probe(int degrees)
        {
            Vector3 aim = origin + (2 * Vector3.Transform(movement, Quaternion.AngleAxis(degrees, Vector3.UnitY)));
            bool isFree = RayCast(origin, aim, out Vector3 reached)
                && Vector2.DistanceSquared(Planar(reached), Planar(origin)) > MinSlideSquared;
            return isFree ? aim : null;
        }
    }
}
