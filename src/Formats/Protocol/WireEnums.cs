/*
 * Gives names to the numeric codes for actors, scene objects, camps, fighting and skill results.
 * PlayerState is a set of bits in a uint; the other enums are one byte wide and hold one value at
 * a time. C# doesn't check a cast from a number, so a code without a member passes silently.
 */
namespace Corelay.Formats;

public enum ActorType : byte
{
    ePlayer = 0,
    eFunNpc = 1,
    eMonster = 2,
    ePet = 3,
    eSceneObj = 4,
    eTotom = 5,
    eTaskNpc = 6,
    eWujiang = 7,
    eViewActor = 8,
    eArenaRobot = 9,
    eLine = 10,
    eActorData = 11,
    eEscort = 12,
    ePlot = 13,
    eActorWeddingObj = 14,
    eActorOffLinePlayer = 15,
    eAdvanceBF = 16,
    eChangePlayer = 17,
    /// <summary>
    /// The largest byte, well clear of the run from 0 to 17.
    /// </summary>
    eInValid = 255,
}

public enum SceneObjType : byte
{
    eNull = 0,
    eGate = 1,
    eDrop = 2,
    eCollect = 3,
    eBonFire = 4,
    eFamilyRoast = 5,
    eFish = 6,
    eShowModel = 7,
}

public enum CampDefine : byte
{
    None = 0,
    Player = 1,
    Monster = 2,
    PvpA = 3,
    PvpB = 4,
    GvGA = 5,
    GvGB = 6,
    PlayerPeace = 7,
}

/// <summary>Whom a player may attack.</summary>
public enum BattleMode : byte
{
    eFreePK = 0,
    ePeace = 1,
    eFamily = 2,
    eCamp = 3,
}

/// <summary>What a player is busy with.</summary>
[Flags]
public enum PlayerState : uint
{
    None = 0,
    /// <summary>
    /// One bit for each state, so they combine: 5 is eSitdown with eCollect (1 | 4).
    /// </summary>
    eSitdown = 1,
    eDig = 2,
    eCollect = 4,
    eFish = 8,
    eBigJump = 16,
}

/// <summary>
/// Plain numbers, not bits: 3 is eCanNotUseSkill, not eSuperBody with eInvincible.
/// </summary>
public enum BattleState : byte
{
    eSuperBody = 1,
    eInvincible = 2,
    eCanNotUseSkill = 3,
    eCanNotMove = 4,
    eCanNotSkillMove = 5,
    eOnFight = 6,
    eRigidBody = 7,
    eNo_XiXue = 8,
    eNo_FanShe = 9,
    /// <summary>
    /// One above the highest state, 9, so an array of this length can be indexed by state, with
    /// index 0 left over.
    /// </summary>
    eStateCount = 10,
}

public enum BuffEvent : byte
{
    /// <summary>
    /// Starts at 1, so a zeroed value matches no member.
    /// </summary>
    Add = 1,
    Del = 2,
    Change = 3,
}

/// <summary>What became of a blow. Baoji is a critical hit.</summary>
public enum SkillEffect : byte
{
    eMiss = 1,
    Baoji = 2,
    Invincible = 3,
}

public enum S2CSkillError : byte
{
    eOK = 0,
    eCanNotUseSkill = 1,
    eCDNotReady = 2,
    eNotTarget = 3,
}
