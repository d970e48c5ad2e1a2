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
        ("LoadCsvMap", LoadCsvMap),
        ("Pay", Pay),
        ("RegisterLocalPushNotification", RegisterLocalPushNotification),
        ("GetNotifyOpenAct", GetNotifyOpenAct),
        ("IOSPay", OnlyOnIos),
        ("IOSPaySendURL", OnlyOnIos),
        ("IOSSubmitRoleData", OnlyOnIos),
        ("QueueVoicePlayWithServerID", QueueVoicePlayWithServerID),
        ("GetOAID", GetOAID),
    ];

    /// <summary>Puts the raw functions into a script state. Called once, before the first script runs.</summary>
    public static void Export(nint L) => ExportGlobal(L);

    internal static void ExportGlobal(nint L)
    {
        foreach ((string name, LuaCSFunction function) in s_rawFunctions)
            RegisterFunc(L, function, name, _globalName);
    }

    /// <summary>Registers one raw function in a global table, or as a global of its own. A name counts once.</summary>
    internal static void RegisterFunc(nint L, LuaCSFunction func, string funcName, string? tableName)
    {
        if (!CheckFuncName(funcName, tableName))
            return;
        if (string.IsNullOrEmpty(tableName))
        {
            LuaDLL.lua_pushcfunction(L, func);
            LuaDLL.lua_setglobal(L, funcName);
            return;
        }

        LuaDLL.lua_getglobal(L, tableName);
        if (!LuaDLL.lua_istable(L, -1))
        {
            LuaDLL.lua_newtable(L);
            LuaDLL.lua_setglobal(L, tableName);
            LuaDLL.lua_getglobal(L, tableName);
        }

        LuaDLL.lua_pushstring(L, funcName);
        LuaDLL.lua_pushcfunction(L, func);
        LuaDLL.lua_settable(L, -3);
        LuaDLL.lua_settop(L, 0);
    }

    internal static bool CheckFuncName(string funcName, string? tableName) =>
        Raw.Registered.Add(string.IsNullOrEmpty(tableName) ? funcName : $"{tableName}.{funcName}");

    private static RawState Raw => Runtime.Current.Get<RawState>();

    private sealed class RawState : IDisposable
    {
        public readonly HashSet<string> Registered = [];
        public readonly Dictionary<string, StreamWriter> OpenFiles = [];

        public void Dispose()
        {
            foreach (StreamWriter file in OpenFiles.Values)
                file.Dispose();
        }
    }
}
