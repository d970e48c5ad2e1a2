using Corelay.Formats;

namespace Corelay.LocalPlay;

// Whom the player aims at, and whom he may attack at all.
public partial class LocalPlayer
{
    private const int NoTracing = -1;
    private const int ChooseSkill = 0;

    /// <summary>Whom the casts aim at; 0 for nobody.</summary>
    public uint skillTargetId;

    /// <summary>The last skill target; it stays when that is dropped.</summary>
    public uint targetIdFromHp;

    /// <summary>The skill to cast once the target is in reach, <see cref="ChooseSkill"/> or <see cref="NoTracing"/>.</summary>
    public int traceSkillId = NoTracing;

    /// <summary>The player clicked the target, or the server chose it: he strikes it until it falls.</summary>
    public bool lockTarget;

    public uint nTiredValue;

    private readonly Dictionary<byte, int> m_specialTiredMap = [];
    private readonly HashSet<int> forbitAckMonId = [];
    private uint lockTargetId;

    public enum CheckTargetExCondition
    {
        eSuccess = 0,
        eBossTiredValue = 1,
        eForbitAckMonster = 2,
        eForbitFightMonster = 3,
    }

    /// <param name="param">The kind of special fatigue that is too low; else 0.</param>
    public readonly record struct CheckTargetEx(CheckTargetExCondition code, int param = 0);

    public uint GetSkillTargetId() => skillTargetId;

    public uint GetTargetIdFromHp() => targetIdFromHp;

    /// <summary>A target that can't be attacked any more is answered one last time.</summary>
    public CustomActor? getSkillTarget()
    {
        if (skillTargetId == 0)
            return null;
        CustomActor? target = ActorMgr.GetActor(skillTargetId);
        if (target == null || !CanAttack(target, true))
            skillTargetId = 0;
        return target;
    }

    public void SetSkillTarget(uint targetId, int skillId, bool lockTarget)
    {
        if (targetId != skillTargetId || lockTarget)
            this.lockTarget = lockTarget;
        if (targetId != 0)
            targetIdFromHp = targetId;
        (traceSkillId, skillTargetId) = (skillId, targetId);
    }

    public void CancelTraceSkill() => traceSkillId = ChooseSkill;

    public void CancelSkillTarget() => (traceSkillId, skillTargetId) = (NoTracing, 0);

    /// <summary>The server names an opponent. While he lives the player strikes him without a key, and can select nobody else.</summary>
    public void SetLockTargetId(uint id)
    {
        CustomActor? opponent = id == 0 ? null : ActorMgr.GetActor(id);

        // A live lock keeps every selection out, also that of its own target.
        lockTargetId = 0;
        if (opponent != null)
            ActorMgr.SetCurrentSelectTarget(opponent, false);
        lockTargetId = id;
        if (opponent != null && CanAttack(opponent, true))
            SetSkillTarget(id, ChooseSkill, true);
    }

    /// <summary>0 while the opponent is dead or out of view.</summary>
    public uint GetLockTargetId() => lockTargetId != 0 && ActorMgr.GetActor(lockTargetId)?.IsDead() == false ? lockTargetId : 0;

    public override bool CanAttack(CustomActor target, bool bCheckState) =>
        CheckTargetAckExCondition(target).code == CheckTargetExCondition.eSuccess && base.CanAttack(target, bCheckState);

    /// <summary>What speaks against attacking a monster, besides the rules of camps and modes.</summary>
    public CheckTargetEx CheckTargetAckExCondition(CustomActor target)
    {
        bool costsFatigue = target.IsJudgeTiredValue();
        byte specialKind = target.GetJudgeSpcTiredType(), specialCost = target.GetJudgeSpcTiredValue();
        if (costsFatigue && nTiredValue < target.GetnBossFatigueValue())
            return new(CheckTargetExCondition.eBossTiredValue);
        if (specialKind != 0 && specialCost != 0 && m_specialTiredMap.GetValueOrDefault(specialKind) < specialCost)
            return new(CheckTargetExCondition.eBossTiredValue, specialKind);
        if (IsMonsterForbitAck(target.configId))
            return new(CheckTargetExCondition.eForbitAckMonster);
        if ((costsFatigue || specialKind != 0) && target.GetCanFightLevel() > level)
            return new(CheckTargetExCondition.eForbitFightMonster);
        return new(CheckTargetExCondition.eSuccess);
    }

    /// <summary>Lets the scripts say why the clicked actor can't be attacked.</summary>
    public void CheckTargetSelectNotify(CustomActor target)
    {
        CheckTargetEx check = CheckTargetAckExCondition(target);
        if (check.code == CheckTargetExCondition.eForbitFightMonster)
            ScriptCall.Run("CBattleModule.MonsterForbitFight", target.configId);
        else if (check.code == CheckTargetExCondition.eForbitAckMonster)
            ScriptCall.Run("CBattleModule.MonsterForbitAck", target.configId);
        else if (check is { code: CheckTargetExCondition.eBossTiredValue, param: var fatigueKind })
            ScriptCall.Run("CBattleModule.JudgeTiredValueNotify", fatigueKind);

        if (target.actorType == ActorType.eArenaRobot && target.campId == 0)
            ScriptCall.Run("BigCrossModule.OnShowDiaoXiang", target.globalId);
    }

    public bool IsMonsterForbitAck(int configId) => forbitAckMonId.Contains(configId);

    public void AddForbitAckMonId(int configId) => forbitAckMonId.Add(configId);

    public void ClearForbitAckMonId() => forbitAckMonId.Clear();

    public void SetTiredValue(uint value) => nTiredValue = value;

    public void SetSpecialTiredValue(byte type, int value) => m_specialTiredMap[type] = value;

    /// <summary>The player walks away from his fight.</summary>
    private void DropSkillTarget() => SetSkillTarget(0, NoTracing, false);
}
