/*
 * Turns a key press or an automatic choice into a cast. The key methods take aim first; then
 * StartAttack checks the skill, stops the walk, and casts at once or after the weapon is drawn.
 * Cast picks the posture, plays it through the battle module, sends it and fires the cast event.
 * The combo rests on the last skill, its last posture index and the combo's end time, while the
 * waiting cooldown and its timeout are shared with the slot code, whose UpdateSkill has to run
 * each frame.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Battle;

/// <summary>
/// The local player's skills. A cast is played at once and then told to the server, which confirms nothing. This file holds the cast
/// and the combo: each press that comes soon enough plays the skill's next posture.
/// </summary>
public sealed partial class SkillModule : ActorModule
{
    /// <summary>Seconds after a posture's end in which a press still goes on with the combo.</summary>
    private const float ComboGrace = 0.2f;

    /// <summary>Seconds after which an unfinished combo starts its cooldown.</summary>
    private const float ComboTimeout = 2;

    /// <summary>
    /// Reused by one-key casts; its contents hold only until the next one.
    /// </summary>
    private readonly List<SkillPostureLevel> _postures = [];
    private LocalPlayer _player = null!;
    private uint _lastSkillId;
    private uint _lastPostureIndex;
    private float _comboEndTime;

    /// <summary>A skill that waits to be cast. Casting or walking drops it.</summary>
    public uint pendingSkillId { get; private set; }

    private BornSkill? JobSkills => DataManager.skillDataProvider.GetBornSkill(actor.configId);

    public override ModuleId GetModuleId() => ModuleId.eSkill;

    public override void OnInit()
    {
        // Throws for any other kind of actor: the module works for the local player only.
        _player = (LocalPlayer)actor;
        if (DataManager.attrDataProvider.GetPlayerDef(actor.configId) is { } job)
            MAX_SEARCH_TARGET_DISTANCE = job.SearchDist;
    }

    public bool StartNormalHit()
    {
        if (JobSkills is not { } job)
            return false;
        uint skillId = _player.bMagicJob ? job.nMagicNormalSkillId : job.NormalSkillId;
        Aim(skillId, isNormalAttack: true);
        return StartAttack(skillId) == SkillError.eOK;
    }

    public bool StartSkillHit(uint slot) => AimSlot(slot) && CastSlot(slot);

    /// <summary>With <paramref name="isAuto"/> it only takes aim, like the other two: automatic fighting casts later.</summary>
    public bool StartBFSkill(bool isAuto)
    {
        const uint Slot = (uint)AdvanceSkillDefine.eBFSkill;
        if (!AimSlot(Slot))
            return false;
        // Runs after aiming and before the cast, and for automatic fighting too.
        ScriptCall.Run("CheckSceneBFObject");
        return isAuto || CastSlot(Slot);
    }

    public bool StartAQSkill(bool isAuto) => StartAdvancedSkill(AdvanceSkillDefine.eAQSkill, isAuto);

    public bool StartJNSkill(bool isAuto) => StartAdvancedSkill(AdvanceSkillDefine.eJNSkill, isAuto);

    public bool StartSkillRush(Vector3 position, bool hasTarget)
    {
        uint skillId = GetRushSkillId();
        if (skillId == 0)
            return false;
        // With a target, the one already set is used. Otherwise the search starts from the given
        // position, and if it finds nobody, the rush is refused below.
        if (!hasTarget)
            SetFixPosSkillTarget(skillId, position);
        return _player.GetSkillTargetId() != 0 && StartAttack(skillId) == SkillError.eOK;
    }

    /// <summary>Unlike a key, automatic fighting doesn't cut a posture short.</summary>
    public SkillError StartAutoAttack(uint skillId) =>
        actor.battleModule.GetState(BattleState.eCanNotSkillMove) ? SkillError.eCanNotSkillMove : StartAttack(skillId);

    public SkillError StartAttack(uint skillId)
    {
        // The check may change the target: a posture that locks on sets it even when the answer is
        // eTargetTooFar.
        SkillError error = canUseSkill(skillId);
        if (error != SkillError.eOK)
            return error;

        _player.StopMove(true);
        // A cast that waits for the weapon also counts as started and answers eOK. FindCastable
        // can't give null here, because canUseSkill has just found a posture through it.
        if (!_player.IsInFightState && _player.EnterFightState())
            CastAfterDrawing(skillId);
        else
            Cast(FindCastable(skillId)!);
        return SkillError.eOK;
    }

    public void BreakPendingSkill() => pendingSkillId = 0;

    /// <summary>The posture that the next press would play, or null when the tables have none.</summary>
    public SkillPostureLevel? GetSkillPosture(uint skillId) =>
        FindCastable(skillId) is { } skill ? PostureAt(skill, getSkillPostureIndex(skillId)) : null;

    public uint getSkillPostureIndex(uint skillId)
    {
        // Another skill, a late press or a one-key skill begins at posture 0. Otherwise the index
        // goes round: with three postures, presses play 0, 1, 2 and then 0 again.
        if (skillId != _lastSkillId || GameTime.Now > _comboEndTime || FindCastable(skillId) is not { OneKeyLaunch: false } skill)
            return 0;
        return (_lastPostureIndex + 1) % skill.Postures.Count;
    }

    public bool isNormalSkill(uint skillId) => JobSkills?.NormalSkillId == skillId;

    public bool isMagicNormalSkill(uint skillId) => JobSkills?.nMagicNormalSkillId == skillId;

    /// <summary>
    /// A skill without levels or postures counts as missing. This also keeps the remainder in
    /// getSkillPostureIndex from dividing by zero.
    /// </summary>
    private static Skill? FindCastable(uint skillId) =>
        DataManager.skillDataProvider.GetSkillData(skillId) is { Levels.Count: > 0, Postures.Count: > 0 } skill ? skill : null;

    private bool IsNormalAttack(uint skillId) => isNormalSkill(skillId) || isMagicNormalSkill(skillId);

    /// <summary>A normal attack needs rows for its first level only.</summary>
    private SkillPostureLevel? PostureAt(Skill skill, uint index)
    {
        SkillPosture? posture = skill.GetPostureByIndex(index);
        // A normal attack at level 5 that has rows for level 1 only gets that row. For another
        // skill the answer is null, which canUseSkill reports as eSkillConfigError.
        return posture?.GetLevel(getSkillLevel(skill.Id)) ?? (IsNormalAttack(skill.Id) ? posture?.GetLevel(1) : null);
    }

    private bool StartAdvancedSkill(AdvanceSkillDefine slot, bool isAuto) => AimSlot((uint)slot) && (isAuto || CastSlot((uint)slot));

    private bool CastSlot(uint slot) => StartAttack(GetSkillId(slot)) == SkillError.eOK;

    private SkillError canUseSkill(uint skillId)
    {
        // A combo's cooldown hasn't started while it waits for further postures, so this check
        // lets the next press through.
        if (GetCastedSkill(skillId) is { } slot && GameTime.Now <= slot.cdEndTime)
            return SkillError.eCooldown;
        if (actor.battleModule.GetState(BattleState.eCanNotUseSkill))
            return SkillError.eCanNotUseSkill;
        if (actor.battleModule.HasForbid(skillId))
            return SkillError.eForbid;
        if (GetSkillPosture(skillId) is not { } posture)
            return SkillError.eSkillConfigError;
        // Comes last because LockOn sets the target: a skill refused for one of the reasons above
        // leaves the target as it was.
        return posture.Has(SkillPostureLevelFlag.LockTarget) ? LockOn(skillId, posture.Distance) : SkillError.eOK;
    }

    /// <summary>The player draws his weapon first, and casts when that is done.</summary>
    private void CastAfterDrawing(uint skillId) => _player.InputWaitAction2 = () =>
    {
        // Runs all the checks again, since things may have changed while the weapon was drawn. If
        // they fail now, the cast is dropped without a message.
        StartAttack(skillId);
        return true;
    };

    private void Cast(Skill skill)
    {
        pendingSkillId = 0;
        // Must come before _lastSkillId changes, because the index depends on whether this is
        // still the same skill. In the other order, a new skill could start in the middle of its
        // postures.
        _lastPostureIndex = getSkillPostureIndex(skill.Id);
        if (skill.Id != _lastSkillId)
        {
            // The change of skill cuts the old combo short, so its cooldown starts now. This has
            // to happen before _waitCDSkillId takes the new id, or the old skill would get no
            // cooldown.
            applySkillCD();
            _comboEndTime = 0;
        }
        _waitCDSkillId = _lastSkillId = skill.Id;

        uint targetId = _player.GetSkillTargetId();
        // The message carries whole numbers, cut off by the casts below. A direction of length 1
        // would mostly turn into zeros; at length 100 it keeps about two digits.
        Vector3 dir = DirectionTo(targetId);
        if (skill.OneKeyLaunch)
            PlayAllPostures(skill, dir, targetId);
        else
            PlayComboStep(skill, dir, targetId);

        (int dirX, int dirZ) = ((int)dir.X, (int)dir.Z);
        if (IsNormalAttack(skill.Id))
            BattleModule.SendNormalAttack(dirX, dirZ, _lastPostureIndex, targetId);
        else
            BattleModule.SendSkillAttack(dirX, dirZ, skill.Id, _lastPostureIndex, targetId);
        Managers.Events.FireEvent(EventName.OnPlayerCastSkill, this, new SkillEventArgs(skill.Id, targetId));
        _player.CancelTraceSkill();
    }

    private void PlayAllPostures(Skill skill, Vector3 dir, uint targetId)
    {
        _postures.Clear();
        for (uint index = 0; index < skill.Postures.Count; index++)
        {
            // Postures without a row are left out, so the list may be shorter than the skill's
            // own.
            if (PostureAt(skill, index) is { } posture)
                _postures.Add(posture);
        }
        actor.battleModule.StartAttack(_postures, dir, targetId, actor.GetSkillSpeedUpById(skill.Id));
        // No later press belongs to this cast, so the cooldown doesn't wait.
        applySkillCD();
    }

    private void PlayComboStep(Skill skill, Vector3 dir, uint targetId)
    {
        // Not null: canUseSkill has looked up the same posture.
        SkillPostureLevel posture = PostureAt(skill, _lastPostureIndex)!;
        actor.battleModule.StartAttack(posture, dir, targetId, actor.GetSkillSpeedUpById(skill.Id));
        // Say a posture with a Time of 0.8 starts at 10.0: presses up to 11.0 go on with the
        // combo, and without one UpdateSkill starts the cooldown at 12.0. The last posture starts
        // it at once.
        if (_lastPostureIndex + 1 < skill.Postures.Count)
            (_waitTimeOut, _comboEndTime) = (GameTime.Now + ComboTimeout, GameTime.Now + posture.Time + ComboGrace);
        else
            applySkillCD();
    }
}
