using Sarvil;

/// <summary>The styles of sprite digits. A style's number is part of the names of its sprites.</summary>
[CustomLuaClass]
public enum NumTextType
{
    eRed = 0,
    eBlue = 1,
    eGreen = 2,
    eYellow = 3,
    eDeepYellow = 4,
    ePower = 5,
    eFightPower = 6,
    eVip = 7,
    ePactLevel = 8,
    eNine = 9,
    eTen = 10,
    ePowerChange = 11,
    eExp = 12,
    eVip2 = 13,
    eUIPower = 14,
    ePurple = 15,
    eBlood = 16,
    eSevenTeen = 17,
    eCashBonus = 18,
    Count = 19,
}
