using Engine;

namespace Corelay.Platform;

/// <summary>The generic Android edition: each operation is a method of the activity. Role reports and orders travel as JSON.</summary>
public class SDKInterfaceAndroid : UlvoSDKInterface
{
    public override void Init() => Log.Info("SDKInterfaceAndroid::Init");

    public override void Login() => AndroidTool.Call("login");

    public override void Logout() => AndroidTool.Call("logout");

    // The platform side relies on the order of the members, and on which are numbers and which texts.
    public override void SubmitExtraData(ExtraGameData data) => AndroidTool.Call("submitExtraData", PlatformJson.Write(new
    {
        data.dataType, data.roleId, data.roleName, data.roleLevel, data.serverId, data.serverName, data.coinNum,
        data.roleCreateTime, data.roleLevelUpTime, data.vip,
    }));

    public override void Pay(PayParams data) => AndroidTool.Call("pay", PlatformJson.Write(new
    {
        data.buyNum, data.coinNum, data.extData, data.price, data.productId, data.productName, data.productDesc,
        data.roleId, data.roleName, data.roleLevel, data.serverId, data.serverName, data.vip, data.orderNo, data.orderName, data.notifyUrl,
    }));

    public override bool SDKExit()
    {
        if (!IsSupportExit())
            return false;
        AndroidTool.Call("exit");
        return true;
    }

    public override bool IsSupportExit() => AndroidTool.Call<bool>("isSupportExit");

    public override bool HasUserCenter() => false;

    public override void ShowUserCenter() { }

    public override string? GetSpId() => AndroidTool.Call<string>("getSpId");

    public override string? GetGameCustomParam(string key) => AndroidTool.Call<string>("getGameCustomParam", key);

    public override void RequestPermission(int requestCode, string permissions) =>
        AndroidTool.Call("requestPermission", requestCode, permissions);

    public override void setNotchScreen() => AndroidTool.Call("setNotchScreen");
}
