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

    public SkillLevel? GetLevel(uint level) => Levels.Get(level);

    public SkillPosture? GetPostureByIndex(uint slot) => Postures.Get(slot);
}

/// <summary>What opens a skill. The scripts judge it.</summary>
public enum SkillOpenCondType
{
    None = 0,
    eLevel = 1,
    eZqmStar = 2,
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

    public SkillPostureLevel? GetLevel(uint level) => Levels.Get(level);

    public SkillPostureLevel? GetLastLevel() => Levels.Get(Levels.Count - 1);
}

public static class SkillPostureLevelFlag
{
    /// <summary>The caster may walk meanwhile.</summary>
    public const uint CanMove = 1;

    /// <summary>The target must be within reach, and the posture isn't played once it is gone.</summary>
    public const uint LockTarget = 2;

    /// <summary>A charge.</summary>
    public const uint Chongfeng = 4;

    /// <summary>With one of these the clip loops.</summary>
    public const uint LoopMask = CanMove | Chongfeng;
}

/// <summary>The shapes in which a group looks for targets.</summary>
public static class SkillRangeType
{
    public const byte RECTANGLE = 1;
    public const byte CIRCULAR = 2;
    public const byte SECTOR = 3;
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

    /// <summary>Whether one of these <see cref="SkillPostureLevelFlag"/> bits is set.</summary>
    public bool Has(uint flags) => (Flag & flags) != 0;

    public List<SkillTimePoint> GetTimePoints() => Posture.TimePoints;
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

    /// <summary>Empty before <see cref="SkillDataProvider.LoadBuffTimePoints"/>.</summary>
    public readonly List<BuffEffectPoint> timePoints = [];
}

public enum BuffEffectType : uint
{
    eNone = 0,
    eChangeAttr = 1,
    eChangeCurrentHp = 2,
    eAddBattleState = 3,
    eForbidSkill = 4,
    ePlayAction = 5,
    Max = 6,
}

/// <summary>One thing that a buff does, once or again and again.</summary>
public sealed class BuffEffectPoint
{
    public uint buffId;
    public uint time;
    public uint interval;
    public uint repeated;
    public BuffEffectType effectType;
    public string strEffectParam1 = "";
    public string strEffectParam2 = "";

    /// <summary>The two parameters as numbers. A text, such as the name of a clip, is 0.</summary>
    public (uint n1, uint n2) effectParam =>
        (effectType == BuffEffectType.ePlayAction ? 0 : Number(strEffectParam1), Number(strEffectParam2));

    private static uint Number(string text) => uint.TryParse(text, out uint number) ? number : 0;
}

public sealed class PassiveSkill
{
    public uint Id;
    public string Name = "";

    /// <summary>The icon of its floating tip. Two global keys that begin with this name give the tip's colours.</summary>
    public string FrieEffectIcon = "";
}
