/*
 * Runs every upload and script request as an iterator that StartReport hands to StartRoutine, so
 * the outcome is dealt with after the yield. SendFirstActive starts SendActivation, which clears
 * _activationSettled when it fails; the frame loop's CheckSendFirstActive then starts it again.
 * Activations and marks go to uploadPath as signed JSON records and need MayReport, while errors
 * go to errorUploadPath as plain form fields with a check of their own. Review mode (bPingIOS)
 * holds back all of these, but not the scripts' Get and Post.
 */
using System.Collections;
using System.Text.Encodings.Web;
using System.Text.Json;
using Engine;
using Sarvil;

namespace Corelay.Startup;

// What the client tells the services: how far a device got, its first activation, errors. And the requests of the scripts.
public partial class Main
{
    /// <summary>
    /// Must stay below 256, because _errorUploads counts in a byte and the cast in LogError would
    /// wrap to 0.
    /// </summary>
    private const int MaxUploadsOfOneError = 200;
    private const double SecondsBetweenActivations = 5;
    private const string FirstActive = "FirstActive";

    /// <summary>How often each message has been uploaded in this run, by its digest.</summary>
    private readonly Dictionary<string, byte> _errorUploads = [];

    /// <summary>The first activation is confirmed, under way or not needed.</summary>
    private bool _activationSettled = true;
    /// <summary>
    /// Clock time of the last retry, not of the first attempt. It starts at 0, so if the first
    /// attempt fails at second 3, the retry comes in the first frame after second 5.
    /// </summary>
    private double _lastActivation;

    /// <summary>Sends a mark: its kind, value, state and count.</summary>
    public void Rig(int mark, string markValue, int state, int mark_num)
    {
        // In review mode the mark only replaces ReviewNote and no request is made. Otherwise a
        // mark that MayReport refuses is dropped without a log line.
        if (SystemDefine.bPingIOS)
            CrashReports.Instance.ReviewNote = $"{(RbiType)mark} markValue: {markValue} RbiState: {(RbiState)state} mark_num: {mark_num}";
        else if (MayReport)
            StartReport(SendMark(mark, markValue, state, mark_num));
    }

    public void Rig(RbiType mark, string markValue, RbiState state, int mark_num = 0) => Rig((int)mark, markValue, (int)state, mark_num);

    /// <summary>
    /// Before a Main has started there is nobody to send the frame rate, and the value is dropped.
    /// </summary>
    public static void OnTickFpsHandle(int fps) => main?.Rig(RbiType.eFrameRate, $"{fps}", RbiState.eStart);

    /// <summary>Uploads an error. The same one is sent 200 times in a run at most.</summary>
    public void LogError(string str)
    {
        // Returns before counting, so errors held back here use up none of their 200 uploads.
        if (SystemDefine.bPingIOS || !WebAddress.IsConfidential(SystemDefine.errorUploadPath))
            return;
        // The digest keeps the keys short however long the message is. Texts that differ in a
        // single character count as different errors.
        string digest = Util.GetMD5Str(str);
        byte uploads = _errorUploads.GetValueOrDefault(digest);
        if (uploads >= MaxUploadsOfOneError)
            return;
        // Counted before the request starts, so a failed upload counts too. The 200th call finds
        // 199 and stores 200; the 201st finds 200 and sends nothing.
        _errorUploads[digest] = (byte)(uploads + 1);
        StartReport(SendError(str));
    }

    /// <summary>Gets a text for the scripts. Without an argument the callback learns that it failed.</summary>
    public void Get(string path, LuaFunction? callback) => StartReport(GetText(path, callback));

    /// <summary>
    /// Works like Get: the callback receives the reply text, or no argument on failure, and is
    /// disposed afterwards.
    /// </summary>
    public void Post(string path, IEnumerable<KeyValuePair<string, string>> form, LuaFunction? callback) =>
        StartReport(PostForm(path, form, callback));

    /// <summary>
    /// In review mode the call ends without any answer for voiceId.
    /// </summary>
    public void PostGetVoiceRecognitonToken(string voiceId, byte[] voiceData)
    {
        if (!SystemDefine.bPingIOS)
            StartReport(LogicManager.SpeechManager.getStrAccessToken(voiceId, voiceData));
    }

    public void PostGetVoiceRecogniton(string para_API_access_token, string voiceId, byte[] voiceData)
    {
        if (!SystemDefine.bPingIOS)
            StartReport(LogicManager.SpeechManager.getStrFromVoiceRecogniton(para_API_access_token, voiceId, voiceData));
    }

    /// <summary>Tells the telemetry service of this installation, until it has confirmed it once.</summary>
    private void SendFirstActive()
    {
        if (!_versionKnown || !_reviewModeKnown)
            return;
        Log.Info("_SendActiveInfo_");
        // Set before the test below, so the frame loop stays quiet both while the request runs and
        // when none is needed. SendActivation sets it back to false on failure.
        _activationSettled = true;
        if (Runtime.Current.Settings.GetInt(FirstActive) == 0 && !SystemDefine.bPingIOS && MayReport)
            StartReport(SendActivation());
    }

    private void CheckSendFirstActive(double now)
    {
        if (_activationSettled || now - _lastActivation <= SecondsBetweenActivations)
            return;
        // The pause counts from the start of an attempt. If a request fails after 7 seconds, the
        // next frame may already try again.
        _lastActivation = now;
        SendFirstActive();
    }

    private IEnumerator SendActivation()
    {
        long date = Util.GetTimeStamp();
        string record = Record([
            ("log_type", "active"), ("appid", SystemDefine.appId), ("group_id", Util.GetGroup()), ("server_id", "0"),
            .. DeviceMembers(date), ("idfa", "")]);
        using (WebRequest request = WebRequest.PostForm(SystemDefine.uploadPath, [new("data", record)]))
        {
            yield return request;
            if (request.Result != WebResult.Success)
            {
                // Reopens the matter for CheckSendFirstActive, which otherwise returns at once.
                _activationSettled = false;
                Log.Error($"error log active  error: {request.Error} ");
            }
            else if (request.Text.Contains("\"ret\":0", StringComparison.Ordinal))
            {
                // The stored 1 outlasts the run and keeps SendFirstActive from sending again at
                // later starts.
                Runtime.Current.Settings.SetInt(FirstActive, 1);
                _activationSettled = true;
            }
            else
            {
                // The reply is searched as text, not parsed: one with a space after the colon of
                // "ret" also lands here and is retried.
                _activationSettled = false;
                Log.Info($"error log active: a reply of {request.Bytes.Length} bytes without \"ret\":0");
            }
        }
        // Reached after success and failure alike, so retries repeat it; the stored key in
        // SendMark lets it out only once.
        Rig(RbiType.eClient, "1", RbiState.eStart);
    }

    private static IEnumerator SendMark(int mark, string markValue, int state, int markNum)
    {
        // A mark of the start-up counts as sent from here on, whatever becomes of the request.
        if (mark == (int)RbiType.eClient && state < 10 && markNum < 10)
        {
            // The parts have no separators; state and count below 10 take one digit each. The mark
            // that SendActivation sends, with kind 1, state 1, count 0 and value "1", gives
            // "Ri1101".
            string key = $"Ri{mark}{state}{markNum}{markValue}";
            if (Runtime.Current.Settings.Has(key))
                yield break;
            Runtime.Current.Settings.SetInt(key, 1);
        }

        string record = Record([
            ("log_type", "rbi"), ("appid", SystemDefine.appId), ("group_id", Util.GetGroup()), .. DeviceMembers(Util.GetTimeStamp()),
            ("user_id", ActorMgr.sAccountId), ("role_id", ActorMgr.sCharID), ("mark", mark), ("mark_value", markValue), ("state", state),
            ("server_id", SystemDefine.serverId), ("mark_nums", markNum), ("ver", 1)]);
        using WebRequest request = WebRequest.PostForm(SystemDefine.uploadPath, [new("data", record)]);
        // The result is not looked at, so a failed mark is neither logged nor repeated.
        yield return request;
    }

    /// <summary>
    /// The role field carries the character's id, or the account's id as long as the character's id
    /// is "0".
    /// </summary>
    private static IEnumerator SendError(string text)
    {
        using WebRequest request = WebRequest.PostForm(SystemDefine.errorUploadPath, [
            new("projectId", $"{SystemDefine.bugId}"),
            new("profileName", Util.GetOsVer()),
            new("version", $"{SystemDefine.version}"),
            new("bugDesc", text),
            new("role", ActorMgr.sCharID != "0" ? ActorMgr.sCharID : ActorMgr.sAccountId)]);
        yield return request;
        // An error line would be uploaded in its turn.
        if (request.Error != null)
            Log.Info("error log error" + request.Error);
    }

    /// <summary>
    /// Takes over the callback: the using disposes it when the routine ends, even if the call
    /// throws, so the caller must not use it again. A null callback is allowed, and the request is
    /// still made.
    /// </summary>
    private static IEnumerator GetText(string path, LuaFunction? callback)
    {
        using LuaFunction? calledOnce = callback;
        using WebRequest request = WebRequest.Get(path);
        yield return request;
        if (request.Result == WebResult.Success)
        {
            callback?.call(request.Text);
        }
        else
        {
            Log.Error($"_Get error {request.SafeUrl} {request.Error} succ: {request.Result}");
            callback?.call();
        }
    }

    private static IEnumerator PostForm(string path, IEnumerable<KeyValuePair<string, string>> form, LuaFunction? callback)
    {
        using LuaFunction? calledOnce = callback;
        using WebRequest request = WebRequest.PostForm(path, form);
        yield return request;
        if (request.Result == WebResult.Success)
        {
            Log.Info($"_Post text {request.SafeUrl} {request.Bytes.Length} bytes");
            callback?.call(request.Text);
        }
        else
        {
            Log.Error($"_Post error {request.Error} succ: {request.Result}");
            callback?.call();
        }
    }

    /// <summary>What both kinds of records say about the device, signed.</summary>
    private static (string Name, object Value)[] DeviceMembers(long date) =>
    [
        ("channel_id", Util.GetChannel()), ("date", date), ("version", SystemDefine.version),
        ("device_operators", Util.GetDeviceOperators()), ("device_os_ver", Util.GetOsVer()), ("device_net_info", Util.GetNetStr()),
        ("device_name", Util.GetDeviceModelName()),
        ("device_resolution", $"{Runtime.Current.ScreenWidth}*{Runtime.Current.ScreenHeight}"),
        ("device_id", Util.GetDeviceId()),
        ("sign", Util.GetMD5Str($"{SystemDefine.appId}{date}{SystemDefine.key}").ToLowerInvariant()),
    ];

    /// <summary>A JSON object whose values are all texts, in this order.</summary>
    private static string Record(IEnumerable<(string Name, object Value)> members) => "{" + string.Join(',', members.Select(
        m => $"\"{m.Name}\":\"{JsonEncodedText.Encode($"{m.Value}", JavaScriptEncoder.UnsafeRelaxedJsonEscaping)}\"")) + "}";

    /// <summary>
    /// The key goes into the sign of each record, so without one no activation or mark is sent.
    /// Evaluated at each call, so a later change of key or path takes effect at once.
    /// </summary>
    private static bool MayReport => SystemDefine.key.Length > 0 && WebAddress.IsConfidential(SystemDefine.uploadPath);

    /// <summary>Whoever reports something never gets an error back.</summary>
    private void StartReport(IEnumerator steps)
    {
        // An iterator's body does not run when it is created, so its errors can't arise before
        // this try. Errors in steps resumed after StartRoutine has returned do not pass through
        // here.
        try
        {
            StartRoutine(steps);
        }
        catch (Exception e)
        {
            Log.Info($"A report was not sent: {e.Message}");
        }
    }
}
