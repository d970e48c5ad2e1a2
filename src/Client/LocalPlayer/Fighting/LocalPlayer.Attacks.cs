using Corelay.Formats;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

// From the attack keys to casts, and the fight stance.
public partial class LocalPlayer
{
    private const int FightStanceSeconds = 6;

    // What the keys of two advanced skills try when those fail.
    private const uint SlotBehindBF = 13;
    private const uint SlotBehindJN = 15;

    private float toFightEndTime;

    /// <summary>The player draws his weapon before the first cast of a fight.</summary>
    public static bool OpenToFightAction { get => Values.PlaysToFight; set => Values.PlaysToFight = value; }

    /// <summary>Also breaks a posture that new input may break, so that the input acts in this frame.</summary>
    public override bool ActionCanComplete(float time)
    {
        if (currentAction == ActionType.Attack && battleModule.CanBreakPosture() && InputBreaksPosture())
        {
            StopSkillAttack();
            StopAction();
        }
        return base.ActionCanComplete(time);
    }

    /// <summary>One step of the dispatch: acts on the attack key that was pressed last.</summary>
    public bool processAttack()
    {
        if (battleModule.GetState(BattleState.eCanNotUseSkill))
            return false;
        EControl key = actorController.GetLastInputAttackKey();
        if (key == EControl.eNone)
            return GetLockTargetId() != 0 && StartNormalHit();

        SetAutoDoActionWait(0);
        return key switch
        {
            EControl.eSkillChangeShow => SelfChangeShow(false),
            EControl.eSkillSpecial => SelfUseSpecialSkill(false),
            EControl.eSkillJump => SelfJump(),
            _ => CastFor(key),
        };
    }

    public bool StartNormalHit() => skillModule.StartNormalHit();

    public bool StartSkillHit(uint slot) => skillModule.StartSkillHit(slot);

    public override void OnSkillMoveEnd(uint skillId) => skillModule.StartAttack(skillId);

    /// <summary>Renews the fight stance. True when the cast must wait until the weapon is drawn.</summary>
    public bool EnterFightState()
    {
        ResetFightOverTime(FightStanceSeconds);
        if (!OpenToFightAction)
            return false;
        SetAction(ActionType.Idle, (int)IdleType.ToFight);
        toFightEndTime = actionCompleteTime;
        return true;
    }

    /// <summary>The player's own stance always lasts the same time.</summary>
    public override void ResetFightOverTime(float time) => fightStateOverTime = Now + FightStanceSeconds;

    public int GetResetFightTime() => FightStanceSeconds;

    public void ClearFightOverTime() => fightStateOverTime = 0;

    private static uint SlotOf(EControl key) => key >= EControl.eSkillBF
        ? (uint)AdvanceSkillDefine.eBFSkill + (uint)(key - EControl.eSkillBF)
        : (uint)(key - EControl.eSkillNormal);

    private bool CastFor(EControl key)
    {
        bool hasCast = key switch
        {
            EControl.eSkillNormal => StartNormalHit() || StartSkillHit(0),
            EControl.eSkillBF => StartBFSkill(false, true) || StartSkillHit(SlotBehindBF),
            EControl.eSkillAQ => StartAQSkill(false, true),
            EControl.eSkillJN => StartJNSkill(false, true) || StartSkillHit(SlotBehindJN),
            _ => StartSkillHit(SlotOf(key)),
        };
        if (hasCast)
            StopPathing();
        return hasCast;
    }

    private bool InputBreaksPosture()
    {
        if (actorController.IsKeyDown(EControl.eJump))
            return true;
        if (actorController.IsKeyDown(EControl.eJoyMove))
            return !battleModule.IsMovingSkill();
        EControl key = actorController.GetLastInputAttackKey();
        if (key == EControl.eNone)
            return m_bIsOnAutoFight && GetNextSkill() != 0;

        SetAutoDoActionWait(0);
        if (key is EControl.eSkillNormal or EControl.eSkillJump)
            return true;
        if (key is >= EControl.eSkill5 and <= EControl.eSkillSpecial)
            return false;
        uint skill = skillModule.GetSkillId(SlotOf(key));
        return skill != 0 && !skillModule.IsInSkillCD(skill) && !battleModule.IsMovingSkill();
    }

    /// <summary>A skill's own move may leave a second skill behind, which goes before everything else.</summary>
    private bool PlayQueuedSkill()
    {
        if (nextSkillId == 0)
            return false;
        (uint skill, byte skillLevel) = (nextSkillId, nextSkillLevel);
        (nextSkillId, nextSkillLevel) = (0, 0);
        battleModule.StartRemoteSkill(skill, skillLevel, GetDir(), 0);
        return true;
    }

    /// <summary>Drops what was to follow the drawing of the weapon, a rush or a dash. A walk that the scripts ordered still waits.</summary>
    private void ForgetWaitingCasts()
    {
        setNextSkillId(0, 0);
        InputWaitAction2 = null;
        if (InputWaitAction == _afterRush)
            InputWaitAction = null;
    }

    private bool FinishToFight()
    {
        if (Util.IsZero(toFightEndTime) || toFightEndTime > Now)
            return false;
        doFightAction();
        toFightEndTime = 0;
        return true;
    }
}
