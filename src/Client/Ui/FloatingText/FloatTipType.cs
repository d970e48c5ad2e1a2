using Sarvil;

/// <summary>What a floating tip tells.</summary>
[CustomLuaClass]
public enum FloatTipType
{
    /// <summary>Experience gained.</summary>
    eExp = 0,

    /// <summary>A critical hit.</summary>
    eBaoji = 1,

    /// <summary>A dodge: the number is 0 for the local player's own.</summary>
    eShanbi = 2,

    eNum = 3,
    eRecover = 4,

    /// <summary>A critical hit on the local player.</summary>
    eBeiBaoji = 5,

    /// <summary>Damage taken.</summary>
    eBeiShanghai = 6,

    /// <summary>Damage absorbed.</summary>
    eXiShou = 7,

    /// <summary>The banner of a passive skill. The number is the skill's id, the place is one on the canvas.</summary>
    eFireSkill = 8,

    /// <summary>A general's hit.</summary>
    eWuJiang = 9,

    /// <summary>Shield used up.</summary>
    eCostHuDun = 10,

    eInvincible = 11,
}
