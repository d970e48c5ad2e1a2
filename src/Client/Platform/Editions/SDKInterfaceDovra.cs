using System.Collections;

namespace Corelay.Platform;

/// <summary>
/// The desktop edition inside the game hall. It knows its channel; login, payment and reports are the hall's business and do nothing
/// here. The link to the hall is <see cref="MsgHandler"/>.
/// </summary>
public sealed class SDKInterfaceDovra : SDKInterfaceDefault
{
    /// <summary>The base address of the hall's web interface.</summary>
    public static string gatePath => DeploymentSettings.Current.Hall.GatePath;

    public override void Login() { }

    public override void SubmitExtraData(ExtraGameData data)
    {
        UlvoSDKCallback.InitCallback().StartRoutine(SubitData(data));
        base.SubmitExtraData(data);
    }

    public override string GetSpId() => SystemDefine.usingSdk ? DeploymentSettings.Current.Channels.Hall : SystemDefine.sDefaultChanel;

    public void CheckIsLogin() { }

    public void RealPay(string goodstokenurl) { }

    public IEnumerator IsLogin() => Nothing();

    public IEnumerator DovraPay(PayParams data) => Nothing();

    public IEnumerator SubitData(ExtraGameData data) => Nothing();

    private static IEnumerator Nothing()
    {
        yield break;
    }
}
