using Engine;
using Sarvil;

/// <summary>
/// The script API: through it the scripts reach everything that is not a manager. Its public methods are members of the
/// script table of the same name. The raw functions work on the script stack themselves and stand in "GlobalExport".
/// </summary>
[CustomLuaClass]
public partial class Export2Lua
{
    private const string _globalName = "GlobalExport";

    // What "GlobalExport" offers, in the order of registration.
    private static readonly (string Name, LuaCSFunction Function)[] s_rawFunctions =
    [
        ("LoadCSVObject", LoadCSVObject),
        ("LoadCSV", LoadCSV),
        ("GetGroupServers", GetGroupServers),
        ("SaveDataToLocal", SaveDataToLocal),
        ("LoadDataFromLocal", LoadDataFromLocal),
        ("OpenLocalFile", OpenLocalFile),
        ("CloseLocalFile", CloseLocalFile),
        ("DeleteLocalFile", DeleteLocalFile),
        ("GetCSVRow", GetCSVRow),
        ("Get", Get),
        ("Post", Post),
        ("JsonToLua", JsonToLua),
        ("JsonToLuaRec", JsonToLuaRec),
        ("LoadCsvMap", LoadCsvMap),
        ("Pay", Pay),
        ("RegisterLocalPushNotification", RegisterLocalPushNotification),
        ("GetNotifyOpenAct", GetNotifyOpenAct),
        ("IOSPay", OnlyOnIos),
        ("IOSPaySendURL", OnlyOnIos),
        ("IOSSubmitRoleData", OnlyOnIos),
        ("QueueVoicePlayWithServerID", QueueVoicePlayWithServerID),
        ("GetOAID", GetOAID),
        ("GetBattlePanel", GetBattlePanel),
        ("GetLocalPlayerAttr", GetLocalPlayerAttr),
        ("CheckNpcSensor", CheckNpcSensor),
        ("CheckCollectionShow", CheckCollectionShow),
        ("TrackNearestCollection", TrackNearestCollection),
        ("SetActorDisposeState", SetActorDisposeState),
        ("GetPlayerInfo", GetPlayerInfo),
        ("GetPlayerPosition", GetPlayerPosition),
        ("getNearNpcId", getNearNpcId),
        ("GetRevivedRule", GetRevivedRule),
        ("GetCityPoint", GetCityPoint),
        ("GetCurrentCityPoint", GetCurrentCityPoint),
        ("GetCurrentAreanTransfer", GetCurrentAreanTransfer),
        ("GetBuffList", GetBuffList),
        ("SyncTriggerInfo", SyncTriggerInfo),
        ("GetSceneWeatherDefine", GetSceneWeatherDefine),
        ("GetSceneWeatherConfig", GetSceneWeatherConfig),
        ("ShowGetItemEffect", ShowGetItemEffect),
        ("GetSceneInfo", GetSceneInfo),
        ("GetActorPosition", GetActorPosition),
        ("CheckActorExistBuff", CheckActorExistBuff),
        ("SyncTeamPos", SyncTeamPos),
        ("SetSkillReleaseSlot", SetSkillReleaseSlot),
        ("GetSettingQualityRuleValue", GetSettingQualityRuleValue),
        ("SetDynamicSkillReleaseSlot", SetDynamicSkillReleaseSlot),
        ("GetLeftTopPos", GetLeftTopPos),
        ("GetModelAction", GetModelAction),
        ("SetFuncTypeValue", SetFuncTypeValue),
    ];

    /// <summary>Registers "GlobalExport", as the host has done before the first script ran. The argument isn't used.</summary>
    [LuaOverride("Export")]
    public static void ExportAgain(object? state = null) => Export(SarvilState.main!.L);

    /// <summary>Puts the raw functions into a script state. Called once, before the first script runs.</summary>
    internal static void Export(nint L)
    {
        ExportGlobal(L);
        RawFunctions.RegisterFunc(L, PickAllDrop, nameof(PickAllDrop), nameof(Export2Lua));
    }

    private static void ExportGlobal(nint L)
    {
        foreach ((string name, LuaCSFunction function) in s_rawFunctions)
            RawFunctions.RegisterFunc(L, function, name, _globalName);
    }
}
