namespace Corelay.Battle;

// The slots that the scripts fill, and their cooldowns. 1 to 9 are the buttons of the skill bar.
// A skill without a slot, as the normal attack usually is, has level 1 and no cooldown.
public sealed partial class SkillModule
{
    private readonly Dictionary<uint, SkillInfo> _slots = [];
    private SkillInfo? _rushSkill;

    /// <summary>A combo's cooldown waits for its last posture, for another skill, or for <see cref="_waitTimeOut"/>.</summary>
    private uint _waitCDSkillId;

    private float _waitTimeOut;

    /// <summary>Skill 0 empties the slot. A slot that gets another skill keeps its cooldown.</summary>
    public SkillInfo updateCastedSkill(uint slot, uint skillId, uint level, bool release)
    {
        if (!_slots.TryGetValue(slot, out SkillInfo? info))
            _slots[slot] = info = new SkillInfo();
        else if (skillId == 0)
            _slots.Remove(slot);
        (info.skillId, info.level, info.release) = (skillId, level, release);
        return info;
    }

    /// <summary>Swaps two slots. One of them may be empty.</summary>
    public void changeCastedSkillIndex(uint slotA, uint slotB)
    {
        (SkillInfo? a, SkillInfo? b) = (GetSkillInfo(slotA), GetSkillInfo(slotB));
        Put(slotA, b);
        Put(slotB, a);

        void Put(uint slot, SkillInfo? info)
        {
            if (info is null)
                _slots.Remove(slot);
            else
                _slots[slot] = info;
        }
    }

    public SkillInfo UpdateRushSkill(uint skillId, uint level, bool release)
    {
        _rushSkill ??= new SkillInfo();
        (_rushSkill.skillId, _rushSkill.level, _rushSkill.release) = (skillId, level, release);
        return _rushSkill;
    }

    public SkillInfo? GetSkillInfo(uint slot) => _slots.GetValueOrDefault(slot);

    public uint GetSkillId(uint slot) => GetSkillInfo(slot)?.skillId ?? 0;

    public uint GetRushSkillId() => _rushSkill?.skillId ?? 0;

    public SkillInfo? GetCastedSkill(uint skillId)
    {
        if (_rushSkill?.skillId == skillId)
            return _rushSkill;
        foreach (SkillInfo info in _slots.Values)
        {
            if (info.skillId == skillId)
                return info;
        }
        return null;
    }

    public uint getSkillLevel(uint skillId) => GetCastedSkill(skillId)?.level ?? 1;

    /// <summary>Whether automatic fighting may cast the skill now.</summary>
    public bool GetNextAutoFightSkillId(uint skillId) =>
        DataManager.skillDataProvider.GetSkillData(skillId) != null
        && GetCastedSkill(skillId) is { release: true } info
        && GameTime.Now > info.cdEndTime;

    /// <summary>Stays true after the cooldown until a button has shown its end.</summary>
    public bool IsInSkillCD(uint skillId) => GetCastedSkill(skillId)?.cdEndTime > 0;

    /// <summary>The whole cooldown, in seconds.</summary>
    public float GetSkillCD(uint skillId)
    {
        Skill? skill = DataManager.skillDataProvider.GetSkillData(skillId);
        if (GetCastedSkill(skillId) is not { } info || skill?.GetLevel(info.level) is not { } row)
            return 0;
        float extraMs = row.CDExt > 0 ? actor.battleModule.GetSyncedValue(skillId, (uint)row.CDExt) : 0;
        return (row.CD + extraMs) / 1000;
    }

    public void ChangeCD(uint skillId, int changeMs)
    {
        if (GetCastedSkill(skillId) is { } info && !Util.IsZero(info.cdEndTime))
            info.cdEndTime += changeMs * 0.001f;
    }

    /// <summary>Starts the cooldown that waits.</summary>
    public void applySkillCD()
    {
        if (_waitCDSkillId == 0 || GetCastedSkill(_waitCDSkillId) is not { } info)
            return;
        info.cdEndTime = GameTime.Now + GetSkillCD(_waitCDSkillId);
        (_waitCDSkillId, _waitTimeOut) = (0, 0);
    }

    /// <summary>Once a frame.</summary>
    public void UpdateSkill()
    {
        if (GameTime.Now >= _waitTimeOut)
            applySkillCD();
    }
}
