using Sarvil;

/// <summary>The families of models. The outfit table names them, and scripts pass their numbers.</summary>
[CustomLuaClass]
public enum CommonModelType
{
    Monster = 0,
    NPC = 1,
    Other = 2,
    Ride = 3,
    Weapon = 4,
    Back = 5,
    FlyBack = 6,
    Wing = 7,
    JianQi = 8,
    Shenbin = 9,
    Shouhu = 10,
    Effect = 11,
    Body = 12,
    ChangeShow = 13,
    Treasure = 14,
    eActorModel = 15,
    login = 16,
}
