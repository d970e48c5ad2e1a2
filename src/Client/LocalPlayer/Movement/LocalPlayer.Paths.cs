using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>What a path is for.</summary>
public enum PathReasonValue
{
    eCommon = 0,

    /// <summary>It leads into a fight: the player rushes the last stretch.</summary>
    eKillMon = 1,
}

// Walking to a point of any scene. A path is walked in legs: to a gate, to a jump trigger, or to the target itself.
// It ends with one call of its callback, at the target, or it is cancelled.
public partial class LocalPlayer
{
    public const int PathStarted = 0;
    public const int PathNotStarted = 1;
    public const int PathRefused = 2;

    /// <summary>For a longer way the player mounts.</summary>
    public const float AutoMountDist = 5;

    private const uint MoveClickEffect = 103;
    private const float WayPointReach = 0.01f;

    /// <summary>0 while there is no path.</summary>
    public int pathTargetSceneId;

    public Vector3 pathTargetPos;

    /// <summary>The caller's name for this errand; 0 for none.</summary>
    public byte pathReason;

    public PathReasonValue pathReasonValue;

    private readonly List<Vector2> pathWayPoints = [];
    private PathCallBack? pathCallBack;
    private float pathTolerance;
    private float waypointTolerance;
    private Vector3 nextWayPoint;

    /// <summary>The way points lead to the target itself.</summary>
    private bool lastWay;

    /// <summary>The way points lead to the target, or to the closed area before it, and not first to a gate or a jump trigger.</summary>
    private bool _isDirectWay;

    /// <summary>Tells a path from the one that its callback started.</summary>
    private int _pathSerial;

    private EffectInstance? moveClickInstance;

    public delegate void PathCallBack();

    public delegate void ForEachWayPointDelegate(Vector2 point, bool isLast);

    public bool UnderPathing => pathTargetSceneId != 0;

    public byte PathReasonId => pathReason;

    /// <summary>Starts a walk to (x, y) on the ground of a scene.</summary>
    /// <param name="pathTolerance">How near the target is near enough.</param>
    /// <param name="bCheckAloneArea">Asks whether the target lies in a closed area, instead of whether one can stand there.</param>
    /// <param name="pathReason">A second call for an errand that is under way changes nothing.</param>
    /// <returns><see cref="PathStarted"/>, <see cref="PathNotStarted"/>, or <see cref="PathRefused"/> while he can't move.</returns>
    public int PathTo(
        int sceneId, float x, float y, float pathTolerance = 0, PathCallBack? pathCallBack = null, bool cancelSkillTarget = false,
        bool equipMount = false, bool showEffect = false, bool stopAutoFight = false, bool bCheckAloneArea = false, uint pathReason = 0,
        PathReasonValue pathReasonValue = PathReasonValue.eCommon)
    {
        if (IsRooted)
            return PathRefused;
        if (pathReason != 0 && pathReason == this.pathReason)
            return PathNotStarted;

        // A path that replaces another one loses its reason with the old one's end.
        this.pathReason = (byte)pathReason;
        StopPathing();
        if (stopAutoFight)
            StopAutoFight();
        var target = new Vector3(x, 0, y);
        if (equipMount && PlanarDistanceTo(target) > AutoMountDist)
        {
            EquipMount(false);
            tryMount = true;
        }

        _pathSerial++;
        (pathTargetSceneId, pathTargetPos, this.pathTolerance) = (sceneId, target, pathTolerance);

        // During a scene switch the ground and the scene's id don't belong together: the first leg is planned when it is over.
        if (stop ? !UnderPathing : !continuePath(out _, bCheckAloneArea))
        {
            cancelPathing();
            return PathNotStarted;
        }

        (this.pathCallBack, this.pathReasonValue) = (pathCallBack, pathReasonValue);
        if (cancelSkillTarget)
            DropSkillTarget();
        if (showEffect)
            ShowAutoPathUIEffect();
        return PathStarted;
    }

    public void StopPathing()
    {
        if (UnderPathing)
            cancelPathing();
    }

    public void cancelPathing()
    {
        ForgetLeg();
        (pathTargetSceneId, pathCallBack, pathReason, pathReasonValue) = (0, null, 0, PathReasonValue.eCommon);
        destoryMoveClickEffect();
        RemoveAutoPathUIEffect();
        RemoveAutoWabaoUIEffect();
    }

    /// <summary>Plans anew from where the player was put. During a scene switch that waits for the new scene's id.</summary>
    public void checkContinuePath()
    {
        if (!stop)
            Replan();
    }

    /// <summary>A door has opened or closed on his way. In the air he waits for the landing.</summary>
    internal void OnOpenAreasChanged()
    {
        if (!IsLeaping && (nextWayPoint != Vector3.Zero || pathWayPoints.Count > 0))
            checkContinuePath();
    }

    /// <summary>One step of the dispatch. True while the path keeps the player busy.</summary>
    public bool moveToNextWayPoint(bool changeAction)
    {
        if (IsRooted || !UnderPathing)
            return false;
        if (nextWayPoint != Vector3.Zero && PlanarDistanceTo(nextWayPoint) > MathF.Max(waypointTolerance, WayPointReach))
        {
            if (IsMoving())
                return true;
            if (!ResumeLeg())
                return false;
        }
        return continueWayPoint(changeAction);
    }

    public bool continueWayPoint(bool changeAction)
    {
        if (pathWayPoints.Count == 0)
        {
            // In the gate he waits for the scene to change.
            if (pathTargetSceneId != LogicManager.sceneId)
                return false;
            FinishPath();
            return true;
        }

        nextWayPoint = new Vector3(pathWayPoints[0].X, GetPositon().Y, pathWayPoints[0].Y);
        pathWayPoints.RemoveAt(0);
        waypointTolerance = lastWay && pathWayPoints.Count == 0 ? pathTolerance : 0;
        if (changeAction)
            playRunAction();
        StartMove(nextWayPoint, MoveAcceleratorTime, true, true, true, false);
        return true;
    }

    public void ForEachWayPoint(ForEachWayPointDelegate fun)
    {
        for (int i = 0; i < pathWayPoints.Count; i++)
            fun(pathWayPoints[i], i == pathWayPoints.Count - 1);
    }

    /// <summary>Without the one that he is walking to.</summary>
    public int GetWayPointsCount() => pathWayPoints.Count;

    /// <summary>Zero for none.</summary>
    public Vector3 GetNextWayPoint() => nextWayPoint;

    public void addMoveClickEffect(Vector3 pos)
    {
        destoryMoveClickEffect();
        pos.Y = Ground.GetPositionHeight(pos.X, pos.Z, float.NaN);
        moveClickInstance = Managers.Effect.PlayEffect(MoveClickEffect, unmanaged: true, offset: pos);
    }

    public void destoryMoveClickEffect()
    {
        moveClickInstance?.Destory();
        moveClickInstance = null;
    }

    /// <summary>The path leads to that very place, and not to another one that the player or a script has chosen meanwhile.</summary>
    private bool IsWalkingTo(Vector3 place) => UnderPathing && Planar(pathTargetPos).AlmostEquals(Planar(place));

    private void ForgetLeg()
    {
        pathWayPoints.Clear();
        (nextWayPoint, lastWay, _isDirectWay) = (Vector3.Zero, false, false);
    }

    private void Replan()
    {
        if (UnderPathing && !continuePath(out _, false))
            cancelPathing();
    }

    /// <summary>
    /// Something stopped the player short of his way point: a stun, a push, a cut-scene. The line to the point after it may lead
    /// through a wall, so he plans anew. A way that leaves the limit box would only be stopped again.
    /// </summary>
    private bool ResumeLeg()
    {
        Vector3 here = GetPositon();
        if (IsPlayerMoveLimit(nextWayPoint.X, nextWayPoint.Z) || IsPlayerMoveLimit(here.X, here.Z))
            cancelPathing();
        else
            Replan();
        return UnderPathing;
    }

    /// <summary>The leg is over. It may have ended at a closed area, or on a jump trigger that didn't fire.</summary>
    private void FinishPath()
    {
        bool hasArrived = lastWay || PlanarDistanceTo(pathTargetPos) <= pathTolerance || IsInCellOf(pathTargetPos.X, pathTargetPos.Z);
        PathCallBack? arrived = hasArrived ? pathCallBack : null;
        int serial = _pathSerial;
        pathCallBack = null;

        // The callback may still ask for the reason, and it may start the next path.
        arrived?.Invoke();
        if (serial == _pathSerial)
            cancelPathing();
    }
}
