using Sarvil;

// For editions whose SDK is not in this build. One set of scripts serves all editions, so they must find these names.
public partial class Export2Lua
{
    /// <summary>Always false.</summary>
    public static bool IsDovra() => false;

    /// <summary>Always true.</summary>
    public static bool IsIOSZhiGou() => true;

    /// <summary>Always false.</summary>
    public static bool MarkScoreAppInIOS(string? appId) => false;

    /// <summary>Always false.</summary>
    public static bool getIsLinked(int channelType, string? channelName) => false;

    /// <summary>Always 0.</summary>
    public static int GetPushState(int pushType) => 0;

    /// <summary>Always false.</summary>
    public static bool IsSupperTamskExtraRecharge() => false;

    /// <summary>Does nothing.</summary>
    public static void SDKRealNameFuncCheck() { }

    /// <summary>Does nothing.</summary>
    public static void ClearAllLocalNotifications() { }

    /// <summary>Does nothing.</summary>
    public static void InitIapBuy() { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKLogout() { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKShowUserCenter() { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKFindPassWord() { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKCheckIdentityNoBind() { }

    /// <summary>Does nothing.</summary>
    public static void startNaverHome() { }

    /// <summary>Does nothing.</summary>
    public static void customerServiceCenter() { }

    /// <summary>Does nothing.</summary>
    public static void deleteMember() { }

    /// <summary>Does nothing.</summary>
    public static void goToStar() { }

    /// <summary>Does nothing.</summary>
    public static void OpenMoreTealor() { }

    /// <summary>Does nothing.</summary>
    public static void OpenTealor() { }

    /// <summary>Does nothing.</summary>
    public static void GetTealorInfo() { }

    /// <summary>Never calls the function.</summary>
    public static void RegPayPayBack(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void IOSSDKAddInitSucHandle(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void IOSSDKAddLoginSucHandle(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void IOSSDKAddLogoutSucHandle(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void IOSSDKAddIdentityBindCheckHandle(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void IOSSDKAddBindIdentityNoHandle(LuaFunction? handler) { }

    /// <summary>Never calls the function.</summary>
    public static void SDKAddCreateLinkHandle(LuaFunction? handler) { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKRegister(string? userName, string? password) { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKLogin(string? userName, string? password) { }

    /// <summary>Does nothing.</summary>
    public static void IOSSDKBindIdentityNo(string? identityNumber, string? legalName) { }

    /// <summary>Does nothing.</summary>
    public static void IOSSetPackageInCheck(bool inCheck) { }

    /// <summary>Does nothing.</summary>
    public static void AFRigLogWithJson(string? eventName, string? json) { }

    /// <summary>Does nothing.</summary>
    public static void setAdjustEvent(string? token) { }

    /// <summary>Does nothing.</summary>
    public static void setAdjustEvent(string? orderId, string? token, double price, string? currency) { }

    /// <summary>Does nothing.</summary>
    public static void createLinking(int channelType, string? channelName) { }

    /// <summary>Does nothing.</summary>
    public static void deleteLinking(int channelType, string? channelName) { }

    /// <summary>Does nothing.</summary>
    public static void setPushEnable(bool on) { }

    /// <summary>Does nothing.</summary>
    public static void setNightPushEnable(bool on) { }

    /// <summary>Does nothing.</summary>
    public static void setLocalPushEnable(bool on) { }

    /// <summary>Does nothing.</summary>
    public static void setLocalPushBuilder(string? title, string? message, string? time) { }

    /// <summary>Does nothing.</summary>
    public static void closeLocalPush(int pushId) { }

    /// <summary>Never calls the function.</summary>
    public static void CheckChatContent(string? message, LuaFunction? handler) { }
}
