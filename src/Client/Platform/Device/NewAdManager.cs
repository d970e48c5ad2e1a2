/*
 * Forwards what players do, given as a numeric type and a flat list of values, to the attribution
 * calls of the platform side. NewAdSDKLog sends nothing until init has found a key and the
 * platform side has started the service. Both flags live in a RunState that the current Runtime
 * holds, so they belong to that runtime and not to the class. Report puts the activity in front of
 * the values and passes them on under the method's name.
 */
using Engine;

namespace Corelay.Platform;

/// <summary>Tells the ad-attribution service what players do, in editions that have a key for it.</summary>
public static class NewAdManager
{
    /// <summary>
    /// Callers pass these as plain ints that are cast, so the numbers must stay as they are.
    /// </summary>
    public enum tNewAdSDKLogType
    {
        /// <summary>
        /// No case below handles this type: a call with 2 sets bInit and sends nothing.
        /// </summary>
        eInit = 2,
        eUploadRegister = 3,
        eUploadLogin = 4,
        eUploadRoleCreate = 5,
        eUploadRoleUpgrade = 6,
        eUploadCharge = 7,
        eUploadEvent = 8,
        eUploadOnline = 9,
    }

    /// <summary>Reports are made.</summary>
    public static bool bUseFunc { get => State.IsOn; private set => State.IsOn = value; }

    /// <summary>The scripts have asked for a report.</summary>
    public static bool bInit { get => State.WasAsked; private set => State.WasAsked = value; }

    private static RunState State => Runtime.Current.Get<RunState>();

    public static void init()
    {
        // Switched off first, so a repeated init that finds no key leaves reports off.
        bUseFunc = false;
        if (string.IsNullOrEmpty(UlvoSDKInterface.Instance.GetGameCustomParam("QTX_NewAd_AppKey")))
            return;
        Log.Warning("NewAdSet:");
        bUseFunc = AndroidTool.InitNewAd();
    }

    /// <summary>Each type of report takes the values that it needs.</summary>
    public static void NewAdSDKLog(int type, string? sUserId, string? sRoleId, string? sRoleName, int nRoleLevel, int nServerId,
        string? sOrderId, int nAmount, int nPayTime, int nOnlineTime, string? sParam)
    {
        // Set before the check, so it also tells of requests that were dropped.
        bInit = true;
        if (!bUseFunc)
            return;
        int now = (int)Util.GetTimeStamp();
        // Level and server id go out as texts, the amount and the times as numbers. Charges carry
        // nPayTime and online reports nOnlineTime instead of the current time.
        switch ((tNewAdSDKLogType)type)
        {
            case tNewAdSDKLogType.eUploadRegister:
                Report("uploadRegister", sUserId, now);
                break;
            case tNewAdSDKLogType.eUploadLogin:
                Report("uploadLogin", sUserId, sRoleId, now);
                break;
            case tNewAdSDKLogType.eUploadRoleCreate:
                Report("uploadRoleCreate", sUserId, sRoleId, sRoleName, $"{nServerId}", now);
                break;
            case tNewAdSDKLogType.eUploadRoleUpgrade:
                Report("uploadRoleUpgrade", sUserId, sRoleId, $"{nRoleLevel}", $"{nServerId}", now);
                break;
            case tNewAdSDKLogType.eUploadCharge:
                Report("uploadCharge", sUserId, sRoleId, sOrderId, nAmount, nPayTime);
                break;
            case tNewAdSDKLogType.eUploadEvent:
                Report("uploadEvent", sParam, now);
                break;
            case tNewAdSDKLogType.eUploadOnline:
                Report("uploadOnline", sUserId, sRoleId, $"{nServerId}", nOnlineTime);
                break;
        }
    }

    private static void Report(string method, params object?[] values) =>
        AndroidTool.NewAdManagerCall(method, [AndroidTool.aContext, .. values]);

    private sealed class RunState
    {
        public bool IsOn;
        public bool WasAsked;
    }
}
