/*
 * Ties the scene server's message ids to their handlers through one table. RegisterHandlers and
 * UnRegisterHandlers both walk that table, so what is added to the dispatcher is also what is
 * taken away. Once registered, a handler gets the message's buffer from the dispatcher and reads
 * its own structure from it. To support another message, add a row to the table; nothing else here
 * needs to change.
 */
using Corelay.Formats;
using static Corelay.Formats.Logic2CltProtocol;

// Which handler takes which message of the scene server. A message about an actor that isn't there, or of the wrong kind, is passed over.
public partial class LogicManager
{
    /// <summary>
    /// Built on first use and then kept in the property's backing field. A plain field initializer
    /// couldn't do this, because a few handlers, such as syncCityPoint and syncFirstDamageInfo, are
    /// instance methods and need this object. Battle commands, attributes, values and lines go
    /// straight to the static handlers of their modules. Each id has one row.
    /// </summary>
    private (Logic2CltProtocol Id, MessageHandle Handle)[] Handlers => field ??=
    [
        (eMoveBegin, syncMoveBegin),
        (eMoveEnd, syncMoveEnd),
        (eChangePath, syncChangedPath),
        (eStopMove, syncStopMove),
        (eChangeDirction, syncChangedDir),
        (eSetPos, syncSetPos),
        (eCreateStaticFollower, syncCreateStaticFollower),
        (eCreateMovingFollower, syncCreateMovingFollower),
        (eDestroyFollower, syncDestroyFollower),
        (eSetSpeed, syncSetSpeed),
        (eGetControl, syncGetControl),
        (eReleaseControl, syncReleaseControl),
        (eSetLevel, syncSetLevel),
        (eActorDesc, syncActorDesc),
        (eReadyForRun, syncReadyForRun),
        (eSyncDataEnd, syncDataEnd),
        (eBattleCmd, BattleModule.OnBattleCmd),
        (eAbility, AttrModule.OnAttrCmd),
        (eSceneObjDesc, syncSceneObjDesc),
        (ePlayerExtDesc, syncPlayerExtDesc),
        (eUpdatePlayerDesc, syncUpdatePlayerDesc),
        (eSyncBattleData, syncBattleData),
        (eSyncSelfGlobalId, syncSelfGlobalId),
        (eSyncSkillSpeedUp, syncSkillSpeedup),
        (eRemoteLineMove, syncRemoteLineMove),
        (eSyncFamilyName, syncFamilyName),
        (eUpdateActorDesc, syncUpdateActorDesc),
        (eValues, ValueModule.OnValueCmd),
        (eSyncFirstDamageInfo, syncFirstDamageInfo),
        (eSyncFamilyPosName, syncFamilyPosName),
        (eArenaActorDesc, syncArenaActorDesc),
        (ePlayerFamily, syncPlayerFamily),
        (eSyncCityPoint, syncCityPoint),
        (eUpdatePetDesc, syncUpdatePetDesc),
        (eSyncLockTarget, syncLockTarget),
        (eSceneNameObjDesc, syncSceneNameObjDesc),
        (eSceneObjNameChange, syncSceneObjNameChange),
        (eSetDirction, syncSetDir),
        (eUpDateWuJiangDesc, syncUpdateWuJiangDesc),
        (ePetExtDesc, syncPetExtDesc),
        (eLine, LineModule.OnLineCmd),
        (eFirstShow, syncFirstShow),
        (eUpdateMonsterDesc, syncUpdateMonsterDesc),
        (eUpdateEscortDesc, syncUpdateEscortDesc),
        (eUpdatePlayerState, syncUpdatePlayerState),
        (eSyncMonName, syncMonName),
        (eSyncScale, syncScale),
        (eChangeDirction2, changeDirection),
        (eFirstShowEffect, syncFirstShowEffect),
        (SyncMonRunActionName, syncRunActinName),
        (SyncMonIdleName, syncIdleActinName),
        (eDropDesc, syncDropDesc),
        (SyncMonTitleName, syncMonTitleName),
        (eGroupId, syncGroupId),
        (SceneObjModuleId, syncSceneObjModuleId),
        (SyncAnger, syncAnger),
        (SyncMilitaryName, syncMilitaryName),
        (eSceneShowObjDesc, syncSceneShowObjDesc),
        (UpdateArenaActorDesc, syncUpdateArenaRobotDesc),
        (eUpdateAdvanceBFActorDesc, syncUpdateAdvanceBFDesc),
    ];

    /// <summary>
    /// The delegates for instance methods hold this manager, so the dispatcher keeps it reachable
    /// while they are registered.
    /// </summary>
    private void RegisterHandlers()
    {
        foreach ((Logic2CltProtocol id, MessageHandle handle) in Handlers)
            MessageDispatcher.CltLogicDispatcher.RegisterHandler((uint)id, handle);
    }

    private void UnRegisterHandlers()
    {
        // Id and handler are both given, and the handler is the very delegate that was registered,
        // as the table is built only once.
        foreach ((Logic2CltProtocol id, MessageHandle handle) in Handlers)
            MessageDispatcher.CltLogicDispatcher.UnregisterHandler((uint)id, handle);
    }
}
