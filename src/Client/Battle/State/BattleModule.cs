using Corelay.Formats;
using Engine;

namespace Corelay.Battle;

/// <summary>
/// An actor's side of the fight, as the server last told it: states, health, buffs, and the skill that it plays. Nothing is decided
/// here. This file holds the frame step and the states.
/// </summary>
public sealed partial class BattleModule : ActorModule
{
    private const int StateCount = (int)BattleState.eStateCount;

    /// <summary>How many causes each state has. A removal that comes before its addition leaves a debt.</summary>
    private readonly int[] _states = new int[StateCount];

    /// <summary>When the timed cause of each state ends; NaN without one.</summary>
    private readonly float[] _limitTimeStates = new float[StateCount];

    /// <summary>No timed cause ends before this.</summary>
    private float _nextStateEnd = float.PositiveInfinity;

    private uint _forbidSkillMask;

    public BattleModule(CustomActor owner)
    {
        actor = owner;
        skillRunner.Setup(owner, this);
        ClearState();
    }

    public override ModuleId GetModuleId() => ModuleId.eBattle;

    public override void OnDestroy()
    {
        clearBuff();
        CancelCasts();
    }

    /// <summary>Once a frame, after the actor's action and before its movement.</summary>
    public void UpdateBattle()
    {
        float now = GameTime.Now;
        ExpireStates(now);
        skillRunner.Run(now);
        processAttack(now);
        processBullet();
        UpdateCurHpWithTime(now);
    }

    /// <summary>What <see cref="UpdateBattle"/> is about to read; see <see cref="CpuCache"/>.</summary>
    internal void Prefetch()
    {
        CpuCache.Prefetch(skillRunner, lines: 2);
        CpuCache.Prefetch(_currPostureList, lines: 2);
    }

    public void AddState(BattleState state)
    {
        _states[(int)state]++;
        if (state == BattleState.eCanNotMove && actor.IsInitiativeMoving())
            actor.StopMove(true);
    }

    public void RemoveState(BattleState state) => _states[(int)state]--;

    public bool GetState(BattleState state) => _states[(int)state] > 0;

    public void ClearState()
    {
        Array.Clear(_states);
        Array.Fill(_limitTimeStates, float.NaN);
    }

    /// <summary>A second call may lengthen the time, never shorten it, and doesn't count as a second cause.</summary>
    public void SetTimeLimitState(BattleState state, float seconds)
    {
        ref float end = ref _limitTimeStates[(int)state];
        bool isNew = float.IsNaN(end);
        end = float.MaxNumber(end, GameTime.Now + seconds);
        _nextStateEnd = float.MinNumber(_nextStateEnd, end);
        if (isNew)
            AddState(state);
    }

    /// <summary>Whether the server forbids one of the skill's groups.</summary>
    public bool HasForbid(uint skillId) => ((DataManager.skillDataProvider.GetSkillData(skillId)?.GroupMask ?? 0) & _forbidSkillMask) != 0;

    public bool CanMove() => !GetState(BattleState.eCanNotMove) && (!IsAttacking() || IsMovingSkill());

    public bool CanAttack() => !GetState(BattleState.eCanNotUseSkill) && !IsAttacking();

    /// <summary>A super body shrugs off hits. Players always do.</summary>
    public bool IsSuperBody() =>
        (actor is Monster monster && monster.IsSuperBody())
        || GetState(BattleState.eSuperBody)
        || actor.actorType == ActorType.ePlayer
        || PostureInAction is { PostureAsSuperBody: not 0 };

    public bool IsInvicibility() => (actor is Monster monster && monster.IsInvicibility()) || GetState(BattleState.eInvincible);

    /// <summary>An actor is also rigid while it winds up for a posture.</summary>
    public bool IsRigidBody() =>
        GetState(BattleState.eRigidBody)
        || (PostureInAction is { } posture && GameTime.Now - _currPostureStartTime < posture.PrepareTime * 0.001f);

    private void ExpireStates(float now)
    {
        if (now < _nextStateEnd)
            return;
        _nextStateEnd = float.PositiveInfinity;
        for (int state = 0; state < StateCount; state++)
        {
            if (_limitTimeStates[state] <= now)
            {
                RemoveState((BattleState)state);
                _limitTimeStates[state] = float.NaN;
            }
            _nextStateEnd = float.MinNumber(_nextStateEnd, _limitTimeStates[state]);
        }
    }
}
