using System.Numerics;
using Corelay.Formats;

namespace Corelay.Battle;

// An attack is a queue of postures, played one after the other with at least a frame between them.
// A time scale stretches a posture: bigger is slower.
public sealed partial class BattleModule
{
    /// <summary>The posture index by which the server asks for all postures of a skill.</summary>
    private const sbyte WholeSkill = -1;

    /// <summary>Empty while no attack runs.</summary>
    private readonly List<SkillPostureLevel> _currPostureList = [];

    private int _currPostureIndex;

    /// <summary>Null between two postures too.</summary>
    private SkillPostureLevel? _currPosture;

    private float _currPostureStartTime;
    private float _currPostureEndTime;
    private uint _currTargetId;

    private SkillPostureLevel? PostureInAction => GameTime.Now < _currPostureEndTime ? _currPosture : null;

    public SkillPostureLevel? GetCurrentPosture() => _currPosture;

    public bool IsAttacking() => _currPosture != null || HasWaitingPosture();

    /// <summary>The running posture counts.</summary>
    public bool HasWaitingPosture() => _currPostureIndex < _currPostureList.Count;

    public bool IsMovingSkill() => _currPosture?.Has(SkillPostureLevelFlag.CanMove) == true;

    /// <summary>Whether the local player may cut the posture short.</summary>
    public bool CanBreakPosture() => _currPosture == null || GameTime.Now - _currPostureStartTime >= _currPosture.OMTime;

    public void StartAttack(SkillPostureLevel posture, Vector3 dir, uint targetId, float timeScale)
    {
        StopAttack();
        _currPostureList.Add(posture);
        PlayQueue(dir, targetId, timeScale);
    }

    public void StartAttack(List<SkillPostureLevel> postures, Vector3 dir, uint targetId, float timeScale)
    {
        StopAttack();
        _currPostureList.AddRange(postures);
        PlayQueue(dir, targetId, timeScale);
    }

    /// <summary>Plays what the server saw somebody cast: one posture, or all for the index -1.</summary>
    public void StartRemoteAttack(Vector3 dir, uint skillId, sbyte postureIndex, byte level, uint targetId)
    {
        actor.StopMove(true);
        StopAttack();
        actor.CancelLocalStatus();
        if (DataManager.skillDataProvider.GetSkillData(skillId) is not { } skill)
            return;
        for (uint slot = 0; slot < skill.Postures.Count; slot++)
        {
            if ((postureIndex == WholeSkill || postureIndex == slot) && skill.GetPostureByIndex(slot)?.GetLevel(level) is { } posture)
                _currPostureList.Add(posture);
        }
        PlayQueue(dir, targetId, actor.SkillSpeedUp);
    }

    public void StartRemoteSkill(uint skillId, byte level, Vector3 dir, uint targetId) =>
        StartRemoteAttack(dir, skillId, WholeSkill, level, targetId);

    /// <summary>Ends the running posture and drops the waiting ones. The time lines of finished postures run on.</summary>
    public void StopAttack()
    {
        _currPostureList.Clear();
        (_currPostureIndex, _currTargetId) = (0, 0);
        EndPostureEarly();
    }

    /// <summary>Ends only the running posture; the next one follows in the next frame.</summary>
    public void BreakPosture()
    {
        if (EndPostureEarly())
            actor.SetAction(CustomActor.ActionType.Idle, 0, 0, 0, true, false);
    }

    /// <summary>A dash, a jump or a push. The local player goes on with the skill, if one is named.</summary>
    public void SkillMoveTo(Vector3 position, float time, uint skillId, byte level, uint actionId)
    {
        actor.StopMove(true);
        actor.CancelLocalStatus();
        if (actor.MoveTo(position, (int)actionId, ref time, false))
        {
            SetTimeLimitState(BattleState.eCanNotMove, time);
            SetTimeLimitState(BattleState.eCanNotUseSkill, time);
        }
        actor.setNextSkillId(skillId, level);
    }

    private void PlayQueue(Vector3 dir, uint targetId, float timeScale)
    {
        if (_currPostureList.Count == 0)
            return;
        actor.SetDirection(dir, true);
        _currTargetId = targetId;
        launchPosture(_currPostureList[0], timeScale);
    }

    private void processAttack(float now)
    {
        if (_currPosture != null)
        {
            if (now >= _currPostureEndTime)
                _currPosture = null;
        }
        else if (_currPostureIndex + 1 < _currPostureList.Count)
        {
            launchPosture(_currPostureList[++_currPostureIndex], actor.SkillSpeedUp);
        }
        else if (HasWaitingPosture())
        {
            StopAttack();
        }
    }

    private void launchPosture(SkillPostureLevel posture, float timeScale)
    {
        if (posture.GetTimePoints() is [var first, ..])
        {
            CustomActor? target = _currTargetId == 0 ? null : GetActorDelegate(_currTargetId);

            // A posture that has lost the target it needs is skipped.
            if (_currTargetId != 0 && target == null && posture.Has(SkillPostureLevelFlag.LockTarget))
                return;
            StartTimeline(first, posture, target, timeScale);
        }

        _currPostureStartTime = GameTime.Now;
        float length = actor.LaunchPostureAction(posture.ActionId, posture.Time * timeScale, posture.Has(SkillPostureLevelFlag.LoopMask));
        (_currPosture, _currPostureEndTime) = (posture, _currPostureStartTime + length);
        if (!posture.Has(SkillPostureLevelFlag.CanMove))
            SetTimeLimitState(BattleState.eCanNotSkillMove, posture.OMTime * timeScale);
    }

    /// <summary>Answers whether there was one.</summary>
    private bool EndPostureEarly()
    {
        if (_currPosture == null)
            return false;
        skillRunner.BreakPosture(_currPosture.PostureId);
        _currPosture = null;
        return true;
    }
}
