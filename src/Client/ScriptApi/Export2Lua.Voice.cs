using Sarvil;

// Voice messages. Every handler that is registered stays for the run, beside those before it.
public partial class Export2Lua
{
    private static WWWSpeechManager Speech => LogicManager.SpeechManager;

    /// <summary>Records for at most so many seconds. False while a recording runs, and without a microphone or the codec.</summary>
    public static bool LaunchRecord(int maxSeconds) => Speech.LaunchRecord(maxSeconds);

    /// <summary>Ends the recording; a cancelled one is dropped without a word.</summary>
    public static void StopRecord(bool cancel) => Speech.StopRecord(cancel);

    /// <summary>Downloads a voice of this server and plays it after those that wait.</summary>
    public static void QueueVoicePlay(string? voiceId) => Speech.QueueVoicePlay(voiceId ?? "", serverId: 0);

    /// <summary>Stops a voice, or takes it out of those that wait.</summary>
    public static void DequeueVoicePlay(string? voiceId) => Speech.DequeueVoicePlay(voiceId ?? "");

    /// <summary>Adds a function that is called when a recording starts.</summary>
    public static void RegisteVoiceRecordBegin(LuaFunction? handler) => Speech.VoiceRecordBegin += () => handler?.call();

    /// <summary>Adds a function(voiceId, seconds) for a finished recording. Unless it answers true, the recording is dropped.</summary>
    public static void RegisteVoiceRecordEnd(LuaFunction? handler)
    {
        if (handler is not null)
            Speech.VoiceRecordEnd += (voiceId, seconds) => handler.call(voiceId, seconds) is true or object?[] and [true, ..];
    }

    /// <summary>Adds a function(voiceId, state): 0 idle, 1 failed, 2 ready, 3 waiting, 4 uploading, 5 downloading, 7 playing.</summary>
    public static void RegisteVoiceStateChanged(LuaFunction? handler) =>
        Speech.VoiceStateChanged += (voiceId, state) => handler?.call(voiceId, (int)state);

    /// <summary>Adds a function(text, voiceId) that gets what was recognised in the player's own recording.</summary>
    public static void RegisteVoiceRecognitonEnd(LuaFunction? handler) =>
        Speech.VoiceVoiceRecogniton += (text, voiceId) => handler?.call(text, voiceId);

    /// <summary>Where recordings are posted.</summary>
    public static void SetVoiceUploadURL(string? url) => Speech.VoiceUploadURL = url ?? "";

    /// <summary>Where voices are fetched. It ends with "/"; the server's id and the file's name follow.</summary>
    public static void SetVoiceDownloadURL(string? url) => Speech.VoiceDownloadURL = url ?? "";

    /// <summary>The game server under which voices are kept; "999" unless set.</summary>
    public static void SetVoiceServerId(string? serverId) => Speech.ServerID = serverId ?? "";

    /// <summary>The game's id at the recognition service.</summary>
    public static void SetVoiceRecognitionAPIId(string? id) => Speech.VoiceRecognitionAPIId = id ?? "";

    /// <summary>The game's key at the recognition service.</summary>
    public static void SetVoiceRecognitionAPIKey(string? key) => Speech.VoiceRecognitionAPIKey = key ?? "";

    /// <summary>Its secret there, in place of the one in the deployment's settings.</summary>
    public static void SetVoiceRecognitionSecretKey(string? secret) => Speech.VoiceRecognitionAPISecretKey = secret ?? "";
}
