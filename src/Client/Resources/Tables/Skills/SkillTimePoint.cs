using Corelay.Game.Skill;

namespace Corelay.Resources;

public enum SkillActionType
{
    None = 0,
    WGAttack = 1,
    NGAttack = 2,
    TargetEffect = 3,
    ShockCamera = 4,
    StartTrace = 5,
    EndTrace = 6,
    StartBullet = 7,
    EndBullet = 8,
    WorldEffect = 9,
    TraceEffect = 10,
    AudioSelf = 11,
    AudioTarget = 12,
    OutOfControl = 13,
    ShowCamara = 14,
    ModelGhost = 15,
    WarnRect = 16,
    WarnCircle = 17,
    WarnFan = 18,
    MoveSelf = 19,
    SelfEffect = 20,
    CastProgress = 21,
    Bullet = 22,
    SelfRotate = 23,
}

public enum SkillConditionType
{
    None = 0,
    CheckTianFu = 1,
    LifeCheck = 2,
}

public enum SkillGroupCheckType
{
    CheckReturn = 0,
}

/// <summary>A row of the time-point table as it stands.</summary>
public sealed class SkillTimePointDef
{
    public ushort PostureId;
    public byte Level;
    public ushort Time;
    public byte Repeat;
    public ushort Interval;
    public string StrAction = "";
    public string StrValue1 = "";
    public string StrValue2 = "";
    public string StrValue3 = "";
    public string StrValue4 = "";
    public string StrValue5 = "";
    public string StrValue6 = "";
    public string StrValue7 = "";
    public string StrValue8 = "";
    public byte RangeType;
    public float RangeValue1;
    public float RangeValue2;
    public float RangeValue3;
    public float RangeValue4;
    public byte TargetCenter;
    public ushort EffectCount;
    public short EffectCountExt;
    public string Condition = "";
    public uint Filter;
}

/// <summary>A moment of a posture with what happens then.</summary>
public sealed class SkillTimePoint : BaseSkillTimePoint
{
    public byte Level;

    /// <summary>
    /// A <see cref="SkillActionType"/>, <see cref="SkillConditionType"/> or <see cref="SkillGroupCheckType"/>, by block type.
    /// </summary>
    public uint actionType;

    public CombineValue? value1;
    public CombineValue? value2;
    public CombineValue? value3;
    public CombineValue? value4;
    public CombineValue? value5;
    public CombineValue? value6;
    public CombineValue? value7;
    public CombineValue? value8;

    /// <summary>The shape in which a group looks for targets: 1 rectangle, 2 circle, 3 sector.</summary>
    public byte RangeType;

    public float RangeValue1;
    public float RangeValue2;
    public float RangeValue3;
    public float RangeValue4;
    public uint Filter;
    public byte TargetCenter;
    public ushort EffectCount;

    /// <summary>The skill value that adds to <see cref="EffectCount"/>; below zero there is none.</summary>
    public short EffectCountExt = -1;
}
