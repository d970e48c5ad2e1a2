namespace Corelay.Resources;

public sealed class Skill
{
    public ushort Id;
    public string Name = "";
    public ushort Icon;
    public byte Job;
    public bool OneKeyLaunch;
    public bool NotAllowAutoLaunch;
    public int OpenValue;
    public ushort OpenCond;
    public string OpenDesc1 = "";
    public string SkillTip = "";
    public readonly DictionaryContainer<SkillLevel> Levels = new();

    /// <summary>The steps of the skill by their place in it.</summary>
    public readonly DictionaryContainer<SkillPosture> Postures = new();

    /// <summary>A bit for each group that the skill is in.</summary>
    public uint GroupMask;
}

public sealed class SkillLevel
{
    public ushort SkillId;
    public byte Level;
    public uint CD;
    public int CDExt = -1;
}

/// <summary>One step of a skill: a movement of the caster with the script of what it does.</summary>
public sealed class SkillPosture
{
    public ushort PostureId;
    public ushort SkillId;
    public byte Pos;
    public readonly DictionaryContainer<SkillPostureLevel> Levels = new();
    public readonly List<SkillTimePoint> TimePoints = [];
}

public sealed class SkillPostureLevel
{
    public ushort PostureId;
    public byte Level;

    /// <summary>Seconds; the table has milliseconds.</summary>
    public float Time;

    /// <summary>Seconds; the table has milliseconds.</summary>
    public float OMTime;

    public byte Flag;
    public byte Distance;
    public ushort ActionId;

    /// <summary>Milliseconds.</summary>
    public ushort PrepareTime;

    public ushort GivenOCTime;

    /// <summary>Nothing interrupts the caster until the posture ends.</summary>
    public byte PostureAsSuperBody;

    public ushort EndTime;
    public ushort MoveActionId;
    public ushort nTargetEffectId;
    public ushort HitEffectId;
    public byte nMinDistance;
    public SkillPosture Posture = null!;
}

/// <summary>The skills that a job starts with.</summary>
public sealed class BornSkill
{
    public byte JobId;
    public ushort NormalSkillId;
    public ushort Skill1;
    public ushort Skill2;
    public ushort Skill3;
    public ushort Skill4;
    public ushort nMagicNormalSkillId;
}

public sealed class SkillGroup
{
    public uint GroupType;
    public uint SkillId;
}

public sealed class BuffData
{
    public uint Id;
    public string Desc = "";
    public uint Effect;
    public uint EffectOffset;
    public bool Show = true;
    public ushort Icon;
    public bool IsOnTop;
    public string EffectFunc = "";
}

public sealed class PassiveSkill
{
    public uint Id;
    public string Name = "";

    /// <summary>The icon of its floating tip. Two global keys that begin with this name give the tip's colours.</summary>
    public string FrieEffectIcon = "";
}
