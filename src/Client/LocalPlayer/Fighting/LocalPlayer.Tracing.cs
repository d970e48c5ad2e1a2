using System.Numerics;

namespace Corelay.LocalPlay;

// Getting within reach of the skill target: on foot, and the last stretch with a rush.
public partial class LocalPlayer
{
    private const float SecondsBetweenRushTries = 0.3f;
    private const float SecondsAfterRush = 1;

    /// <summary>A follower who falls farther behind leaves the fight.</summary>
    private const float MaxDistanceFromLeader = FollowPlayerDist * 1.5f;

    private float nTryToRushTick;
    private WaitAction? _afterRush;

    // Read once from the rush skill; 0 until then.
    private float nRushMinDisSqr;
    private float nRushMaxDisSqr;

    /// <summary>One step of the dispatch: walks towards the skill target, or casts. True when a cast started.</summary>
    public bool traceSkillTarget()
    {
        if (getSkillTarget() is not { } target)
            return false;
        if (ActorMgr.SelectedTarget != target.globalId || !actorController.IsTargetHeadVisible())
            ActorMgr.SetCurrentSelectTarget(target, false);
        if (followPlayerName != null && !LeaderStaysWith(followPlayerName, target))
        {
            CancelSkillTarget();
            return false;
        }
        if (ChooseTraceSkill() is not { } skill || skillModule.GetSkillPosture(skill) is not { } posture)
            return false;

        Vector3 place = target.GetPositon();
        if (posture.Distance != 0 && Vector3.Distance(GetPositon(), place) > posture.Distance)
        {
            PathReasonValue purpose = getSkillTarget() != null ? PathReasonValue.eKillMon : PathReasonValue.eCommon;

            // Who cuts a corner crosses a blocked cell, and is on free ground again in a moment.
            bool cutsCorner = target.IsMoving() && IsBlocked(place);
            if (!KeepsAt(target, cutsCorner || (UnderPathing && pathReasonValue == PathReasonValue.eKillMon), posture.Distance))
            {
                if (IsOwnChoice(target.globalId))
                    CancelSkillTarget();
            }
            else if (!cutsCorner)
            {
                PathTo(LogicManager.sceneId, place.X, place.Z, pathReasonValue: purpose);
            }
            return false;
        }

        _pursuit = default;
        Halt();
        bool hasCast = CastChosen(skill);
        traceSkillId = (int)GetNextSkill();
        return hasCast;
    }

    /// <summary>One step of the dispatch: on a path into a fight, rushes when the distance fits.</summary>
    public bool processRushAttack()
    {
        if (pathReasonValue != PathReasonValue.eKillMon || pathTargetSceneId != LogicManager.sceneId || IsChangeRoleStateIng()
            || Now < nTryToRushTick)
            return false;
        nTryToRushTick = Now + SecondsBetweenRushTries;
        if (skillModule.GetRushSkillId() == 0)
            return false;

        CustomActor? target = getSkillTarget();
        Vector3 place = target?.GetPositon() ?? pathTargetPos with { Y = GetPositon().Y };
        return TryToRush(place.X, place.Y, place.Z, target != null);
    }

    public bool TryToRush(float x, float y, float z, bool bExistTarget)
    {
        uint rush = skillModule.GetRushSkillId();
        if (nRushMaxDisSqr == 0 && skillModule.GetSkillPosture(rush) is { } posture)
            (nRushMinDisSqr, nRushMaxDisSqr) = (posture.nMinDistance * posture.nMinDistance, posture.Distance * posture.Distance);
        var place = new Vector3(x, y, z);
        float squared = Vector3.DistanceSquared(GetPositon(), place);
        if (nRushMaxDisSqr == 0 || squared < nRushMinDisSqr || squared > nRushMaxDisSqr)
            return false;

        (int traced, PathCallBack? arrived) = (traceSkillId, pathCallBack);
        if (!skillModule.StartSkillRush(place, bExistTarget))
        {
            CancelTraceSkill();
            return false;
        }
        nTryToRushTick = Now + SecondsAfterRush;
        InputWaitAction = _afterRush = arrived != null ? ArriveAfterRush(arrived, rush) : CastAfterRush((uint)traced);
        return true;
    }

    private WaitAction CastAfterRush(uint skill) => () => CastChosen(skill);

    private WaitAction ArriveAfterRush(PathCallBack arrived, uint rush) => () =>
    {
        // The rush stands for the rest of the path, which must not report a second arrival.
        if (ReferenceEquals(pathCallBack, arrived))
            StopPathing();
        arrived();
        if (traceSkillId == rush)
            CancelTraceSkill();
        return true;
    };

    private bool LeaderStaysWith(string name, CustomActor target) =>
        ActorMgr.GetPlayerByName(name) is { } leader
        && PlanarDistanceTo(leader.GetPositon()) <= MaxDistanceFromLeader
        && (leader.GetRemoteTarget() ?? target) == target;

    private uint? ChooseTraceSkill()
    {
        if (traceSkillId != ChooseSkill)
            return traceSkillId > 0 ? (uint)traceSkillId : null;
        if (!lockTarget)
            return GetNextSkill() is not 0 and var next ? next : null;
        return IsChangeRoleStateIng() ? GetChangeShowNormalSkill() : NormalSkillId;
    }
}
