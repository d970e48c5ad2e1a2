namespace Corelay.Battle;

/// <summary>Why the local player's cast didn't start.</summary>
public enum SkillError
{
    eOK = 0,
    eCooldown = 1,
    eTargetTooFar = 2,
    eSkillNotLearn = 3,
    eSkillConfigError = 4,
    eNoTarget = 5,
    eNotReady = 6,
    eCanNotUseSkill = 7,
    eForbid = 8,
    eCanNotSkillMove = 9,
}

/// <summary>The slots of the three advanced skills.</summary>
public enum AdvanceSkillDefine
{
    eBFSkill = 100,
    eAQSkill = 101,
    eJNSkill = 102,
}

/// <summary>The slots of a transformed player.</summary>
public static class ActorChangeSkillConst
{
    /// <summary>The skill that opens the transformation.</summary>
    public const int Birth_Skill_Index = 10;

    public const int ChangeShow_Skill_Start = 6;
}

/// <summary>A skill in one of the local player's slots.</summary>
public sealed class SkillInfo
{
    public uint skillId;
    public uint level;

    /// <summary>Game time; 0 until the first cooldown. The skill's button sets it back to 0 when it has shown the end.</summary>
    public float cdEndTime;

    /// <summary>Automatic fighting may cast it.</summary>
    public bool release = true;
}
