using System.Numerics;
using Corelay.Formats;

namespace Corelay.Actors;

public enum ActorMoveStatus
{
    eStop = 0,
    ePathing = 1,
}

// An actor walks in straight legs over the ground. The server, a skill or the player's controls start each of them.
public abstract partial class CustomActor
{
    /// <summary>So near to a leg's end the corner counts as reached.</summary>
    public const float CornnerDiff = 0.1f;

    private const float MinMoveToSeconds = 0.1f;

    /// <summary>World units a second. Writing it leaves the present leg alone; see <see cref="Speed"/>.</summary>
    public float speed;

    /// <summary>The skill that follows the present dash.</summary>
    public uint nextSkillId;

    public byte nextSkillLevel;

    public ActorMoveInfo actorMoveInfo = new();

    private ActorMoveStatus _moveStatus;
    private MoveLeg _leg;
    private bool _isInitiative;
    private bool _pausesAtCorner;

    /// <summary>The leg has a time of its own, whatever his speed.</summary>
    private bool _isMoveTo;

    /// <summary>Setting it while he walks changes the pace at once.</summary>
    public float Speed
    {
        get => speed;
        set
        {
            speed = value;
            if (IsWalking)
                _startMove(TargetPoint, speed, 0, _isInitiative, _pausesAtCorner, true);
        }
    }

    /// <summary>The end of the present or the last leg.</summary>
    public Vector3 TargetPoint { get; private set; }

    public bool IsPathing => _moveStatus == ActorMoveStatus.ePathing;

    /// <summary>The server or a skill moves him, not the player.</summary>
    public bool IsRemoteRunning { get; set; }

    /// <summary>He moves on his own legs, and isn't dashing or thrown.</summary>
    private protected bool IsWalking => IsPathing && !_isMoveTo;

    public bool IsMoving() => IsPathing;

    public bool IsInitiativeMoving() => IsPathing && _isInitiative;

    public bool ReachCorner() => IsPathing && _leg.Remaining < CornnerDiff;

    /// <summary>Walks towards a point as far as the way is free. Where it isn't, he only turns and the answer is false.</summary>
    /// <param name="initiative">This client wants the move, and tells the server.</param>
    /// <param name="pauseByCorner">Another leg follows, so he doesn't stop at the end.</param>
    /// <param name="forceRun">The way is known to be free.</param>
    public bool StartMove(Vector3 dist, float acceleratorTime, bool initiative, bool pauseByCorner, bool forceRun, bool rayCast = false)
    {
        if (!IsVisible())
        {
            StopRemoteMove();
            SetPosition(dist.X, dist.Z);
            return true;
        }

        Vector3 here = GetPositon();
        Vector3 end = dist;
        if (!forceRun && (!RayCast(here, dist, out end) || Vector3.Distance(here, end) <= CommonValue.CommonDiff))
        {
            SetDirection(dist - here, false);
            return false;
        }
        _isMoveTo = false;
        return _startMove(end, speed, acceleratorTime, initiative, pauseByCorner, true);
    }

    /// <summary>How far a straight walk from where he stands gets: over the walkable ground, and not into a closed area.</summary>
    public bool RayCast(Vector3 orign, Vector3 dest, out Vector3 lastPosition)
    {
        Vector3 here = lastPosition = GetPositon();
        if (NavMesh.HasFailed)
            return logicMgr.MateScene.BresenhamLine(here, dest, out lastPosition, false);
        if (!NavMesh.Raycast(-here.X, here.Y, here.Z, -dest.X, dest.Y, dest.Z, out float x, out float y, out float z))
            return false;
        logicMgr.MateScene.BresenhamLine(here, new Vector3(-x, y, z), out lastPosition, true);
        return true;
    }

    public void StartRemoteMove(float endX, float endY, float acceleratorTime, bool initiative) =>
        StartRemoteMove(OnGround(new Vector2(endX, endY), TF.Position.Y), acceleratorTime, initiative);

    public virtual void StartRemoteMove(Vector3 dist, float acceleratorTime, bool initiative)
    {
        if (!battleModule.IsMovingSkill())
        {
            battleModule.StopAttack();
            CancelLocalStatus();
        }

        // One who is hidden is there at once.
        if (!StartMove(dist, acceleratorTime, initiative, pauseByCorner: false, forceRun: true) || !IsPathing)
            return;
        IsRemoteRunning = true;

        // The end of a walk may be reported after the death that ended it.
        if (IsDead())
            return;
        if (!battleModule.IsMovingSkill())
            playRunAction();
        else if (battleModule.GetCurrentPosture() is { MoveActionId: not 0 } posture)
            SwitchPostureClip(posture, posture.MoveActionId);
    }

    public void StopRemoteMove()
    {
        IsRemoteRunning = false;
        StopMove(true);
    }

    /// <summary>Puts a newcomer where the server says, standing or walking.</summary>
    public void SetMoveInfo(ActorMoveInfo actorMoveInfo)
    {
        this.actorMoveInfo = actorMoveInfo;
        if (actorMoveInfo.moveType == ActorMoveInfo.MoveType.eStatic)
        {
            SetPosition(actorMoveInfo.endX, actorMoveInfo.endY);
        }
        else if (actorMoveInfo.moveType == ActorMoveInfo.MoveType.eMoving)
        {
            SetPosition(actorMoveInfo.startX, actorMoveInfo.startY);
            StartRemoteMove(actorMoveInfo.endX, actorMoveInfo.endY, 0, false);
        }
    }

    /// <summary>A dash or a knock-back: gets there, or as near as the ground allows, in the given time.</summary>
    public bool MoveTo(Vector3 position, int actionId, ref float moveTime, bool changeDir)
    {
        moveTime = Math.Max(moveTime, MinMoveToSeconds);
        Vector3 here = GetPositon();
        Vector3 end = OnGround(Planar(position), here.Y);
        FightUtil.FixLineMovePoint(here, ref end);
        if (!_startMove(end, Vector3.Distance(here, end) / moveTime, 0, false, false, changeDir))
            return false;

        IsRemoteRunning = true;
        if (actionId != 0)
            SetAction(ActionType.Attack, actionId, loopAnimation: true);
        _isMoveTo = true;
        return true;
    }

    /// <summary>Asks the server to walk him there. False where there is no ground. For cut-scenes.</summary>
    public bool RemoteMove(float endX, float endY, float acceleratorTime, bool initiative)
    {
        if (OnGround(new Vector2(endX, endY), -1).Y < 0)
            return false;
        GameConnection.Instance.Send(new C2S.Move(globalId, (int)endX, (int)endY));
        return true;
    }

    /// <summary>Begins a leg. Only one from standing takes time to get up to speed. False when he is there already.</summary>
    public bool _startMove(Vector3 targetPoint, float speed, float acceleratorTime, bool initiative, bool pauseByCorner, bool changeDir)
    {
        (TargetPoint, _isInitiative, _pausesAtCorner) = (targetPoint, initiative, pauseByCorner);
        Vector3 here = TF.Position;
        _leg = new MoveLeg(Planar(here), Planar(targetPoint), speed, IsPathing ? 0 : acceleratorTime);
        if (Util.IsZero(_leg.Remaining))
            return false;

        if (IsPathing)
            OnMoveChanged(targetPoint, initiative);
        else
            onMoveStarted(targetPoint, initiative);
        if (changeDir)
            SetDirection(targetPoint - here, false);
        _moveStatus = ActorMoveStatus.ePathing;
        return true;
    }

    public void UpdateMoving()
    {
        if (_isTurning)
            UpdateRotation();
        if (!IsPathing)
            return;
        if (!IsVisible())
        {
            StopRemoteMove();
            _SetPosition(TargetPoint.X, TargetPoint.Z);
            return;
        }
        if (_pausesAtCorner && Util.IsZero(_leg.Remaining))
            return;

        Vector2 next = _leg.Advance(_clock.DeltaTime);
        if (IsPlayerMoveLimit(next.X, next.Y))
        {
            StopMove(true);
            return;
        }
        bool hasArrived = Util.IsZero(_leg.Remaining);
        _SetPosition(OnGround(hasArrived ? Planar(TargetPoint) : next, TF.Position.Y));
        if (hasArrived && !_pausesAtCorner)
            StopMove(true);
        OnRemoteRuning();
    }

    /// <param name="localStop">This client ends the move. If it began it too, the server is told.</param>
    public virtual void StopMove(bool localStop)
    {
        IsRemoteRunning = false;
        if (IsPathing)
        {
            onMoveStoped(localStop && _isInitiative);
            if (battleModule.GetCurrentPosture() is { MoveActionId: not 0 } posture && !IsDoing(ActionType.Attack, posture.ActionId))
                SwitchPostureClip(posture, posture.ActionId);
        }
        (_moveStatus, _isInitiative) = (ActorMoveStatus.eStop, false);
    }

    /// <summary>Stops him only if this client made him walk.</summary>
    public void StopLocalMove()
    {
        if (_isInitiative)
            StopMove(true);
    }

    public void setNextSkillId(uint skillId, byte skillLevel) => (nextSkillId, nextSkillLevel) = (skillId, skillLevel);

    public virtual void onMoveStarted(Vector3 dist, bool initiative) { }

    public virtual void OnMoveChanged(Vector3 dist, bool initiative) { }

    public virtual void onMoveStoped(bool initiative) { }

    /// <summary>Asked before each step. True stops him.</summary>
    public virtual bool IsPlayerMoveLimit(float nTargetX, float nTargetY) => false;

    /// <summary>A skill that lets him walk has one clip for walking and one for standing. It ends when it would have.</summary>
    private protected void SwitchPostureClip(SkillPostureLevel posture, int actionId)
    {
        float completeTime = actionCompleteTime;
        LaunchPostureAction(actionId, posture.Time * SkillSpeedUp, true);
        actionCompleteTime = completeTime;
    }
}
