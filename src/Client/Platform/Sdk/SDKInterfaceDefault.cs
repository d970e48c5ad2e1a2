/*
 * Every operation ends in logDoFunc, and those that owe a result reach it through Answer, which
 * hands back the fixed value given at the call. No handler of the base class is invoked.
 */
using System.Runtime.CompilerServices;
using Engine;

namespace Corelay.Platform;

/// <summary>An edition without an SDK: it logs what it is asked for and never answers, not even a request for a permission.</summary>
public class SDKInterfaceDefault : UlvoSDKInterface
{
    public override void Init() => logDoFunc();

    public override void Login() => logDoFunc();

    public override void Logout() => logDoFunc();

    public override void SubmitExtraData(ExtraGameData data) => logDoFunc();

    public override bool SDKExit() => Answer(true);

    public override void Pay(PayParams data) => logDoFunc();

    public override bool IsSupportExit() => Answer(false);

    public override bool HasUserCenter() => Answer(false);

    public override void ShowUserCenter() => logDoFunc();

    public override string GetSpId() => Answer("");

    public override string GetGameCustomParam(string key) => Answer("");

    public override void RequestPermission(int requestCode, string permissions) => logDoFunc();

    public override void setNotchScreen() => logDoFunc();

    /// <summary>
    /// CallerMemberName supplies the calling member's name, so Login logs "Login"; GetType gives
    /// the runtime class, so a subclass logs under its own name.
    /// </summary>
    private void logDoFunc([CallerMemberName] string operation = "") => Log.Info($"{GetType().Name} Do Function: {operation}");

    private T Answer<T>(T answer, [CallerMemberName] string operation = "")
    {
        // Passed on explicitly: left out, the log would say "Answer" instead of, say, "GetSpId".
        logDoFunc(operation);
        return answer;
    }
}
