/*
 * Numbers the messages and commands that travel between client and scene server. The implicit
 * conversions of MessageId turn a member into the bytes before a body: a message id converts
 * alone, while a command enum supplies its own leading message byte as well. ByteBuffer writes
 * those bytes and compares them when it reads, so a changed number no longer matches a peer that
 * uses the old one. The two directions overlap, as 3 is eStopMove from the server but eBattleCmd
 * from the client, so a byte means something only once the direction is known.
 */
namespace Corelay.Formats;

/// <summary>What the scene server sends: the first byte of a raw packet.</summary>
public enum Logic2CltProtocol : byte
{
    /// <summary>
    /// Zero is a real id here, whereas a command of 0 in MessageId means that no command byte
    /// follows.
    /// </summary>
    eMoveBegin = 0,
    eMoveEnd = 1,
    eChangePath = 2,
    eStopMove = 3,
    eChangeDirction = 4,
    eSetPos = 5,
    eCreateStaticFollower = 6,
    eCreateMovingFollower = 7,
    eDestroyFollower = 8,
    eSetSpeed = 9,
    eGetControl = 10,
    eReleaseControl = 11,
    eSetLevel = 12,
    eActorDesc = 13,
    eReadyForRun = 14,
    eSyncDataEnd = 15,
    /// <summary>
    /// An S2CBattleCMD converts to this byte plus the command, without a length: eStruck is sent as
    /// 16, 4 and then its body.
    /// </summary>
    eBattleCmd = 16,
    eAbility = 17,
    eSceneObjDesc = 18,
    ePlayerExtDesc = 19,
    eUpdatePlayerDesc = 20,
    eSyncBattleData = 21,
    eSyncSelfGlobalId = 22,
    eSyncSkillSpeedUp = 23,
    eRemoteLineMove = 24,
    eSyncFamilyName = 25,
    eUpdateActorDesc = 26,
    eValues = 27,
    eSyncFirstDamageInfo = 28,
    eSyncFamilyPosName = 29,
    eArenaActorDesc = 30,
    ePlayerFamily = 31,
    eSyncCityPoint = 32,
    eUpdatePetDesc = 33,
    eSyncLockTarget = 34,
    eSceneNameObjDesc = 35,
    eSceneObjNameChange = 36,
    eSetDirction = 37,
    eUpDateWuJiangDesc = 38,
    ePetExtDesc = 39,
    eLine = 40,
    eFirstShow = 41,
    eUpdateMonsterDesc = 42,
    eUpdateEscortDesc = 43,
    eUpdatePlayerState = 44,
    eSyncMonName = 45,
    eSyncScale = 46,
    eChangeDirction2 = 47,
    eFirstShowEffect = 48,
    SyncMonRunActionName = 49,
    SyncMonIdleName = 50,
    eDropDesc = 51,
    SyncMonTitleName = 52,
    eGroupId = 53,
    SceneObjModuleId = 54,
    SyncAnger = 55,
    SyncMilitaryName = 56,
    eSceneShowObjDesc = 57,
    UpdateArenaActorDesc = 58,
    eUpdateAdvanceBFActorDesc = 59,
}

/// <summary>The byte after <see cref="Logic2CltProtocol.eBattleCmd"/>.</summary>
public enum S2CBattleCMD : byte
{
    /// <summary>
    /// Commands start at 1, since MessageId would leave out a 0 and the packet would lose its
    /// second byte.
    /// </summary>
    eLaunchPosture = 1,
    eAddBattleState = 2,
    eRemoveBattleState = 3,
    eStruck = 4,
    eSkillError = 5,
    eSyncHP = 6,
    eSkillEffect = 7,
    eDie = 8,
    eBuffEvent = 9,
    eReviviscent = 10,
    eSkillMove = 11,
    eLaunchPostureTarget = 12,
    eForbidSkillMask = 13,
    eRemoteSkill = 14,
    eRecoverHP = 15,
    eBreakSkill = 16,
    eChangeCD = 17,
    eXiShou = 18,
    eBreakOut = 19,
    SyncBuff = 20,
    eShanDian = 21,
    eSay = 22,
    ePlayAction = 23,
    ePlayEffect = 24,
    ePlaySound = 25,
    eNotify = 26,
    eSyncTarget = 27,
    eSelfFightSound = 28,
    eJump = 29,
    eChangeCampId = 30,
    eBigJump = 31,
    eWorldEffect = 32,
    eTraceEffect = 33,
    eTargetEffect = 34,
    eChangeShow = 35,
    eChangeShowWaitCD = 36,
    eSpecialSkillCD = 37,
    eFirePassiveSkill = 38,
    eHuDunDiDang = 39,
    SyncHuDun = 40,
    RecoverHuDun = 41,
}

/// <summary>The byte after <see cref="Logic2CltProtocol.eAbility"/>.</summary>
public enum AbilityCommand : byte
{
    Abilities = 1,
    Shield = 2,
}

/// <summary>The byte after <see cref="Logic2CltProtocol.eValues"/>.</summary>
public enum ValueCommand : byte
{
    Values = 1,
    /// <summary>
    /// The explicit 3 matters: counting on from Values would give 2.
    /// </summary>
    SkillValues = 3,
}

/// <summary>The byte after <see cref="Logic2CltProtocol.eLine"/>.</summary>
public enum LineCommand : byte
{
    Add = 1,
    Remove = 2,
    List = 3,
}

/// <summary>What the client sends to the scene server: the first byte of a raw packet.</summary>
public enum Clt2LogicProtocol : byte
{
    eMoveBegin = 0,
    eMoveEnd = 1,
    eChangePath = 2,
    /// <summary>
    /// Unlike the battle messages of the server, these carry a 16-bit body length after the
    /// command, so four bytes stand before the body.
    /// </summary>
    eBattleCmd = 3,
    eChangeDir = 4,
    eSetPos = 5,
    eMove = 6,
}

/// <summary>The byte after <see cref="Clt2LogicProtocol.eBattleCmd"/>.</summary>
public enum C2SBattleCMD : byte
{
    eNormalAttack = 1,
    eSkillAttack = 2,
    eTrigger = 3,
    /// <summary>
    /// Shares its name with a server command but not its number: a jump is 4 here and 29 in
    /// S2CBattleCMD.
    /// </summary>
    eJump = 4,
    eBigJump = 5,
    eChangeShow = 6,
    eSpecialSkill = 7,
}
