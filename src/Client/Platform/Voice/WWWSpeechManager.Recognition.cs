using System.Collections;
using System.Text.Json;
using Engine;

namespace Corelay.Platform;

// Speech recognition: an outside service turns the player's own recordings into text.
public sealed partial class WWWSpeechManager
{
    private const int MaxReplyBytes = 64 << 10;

    /// <summary>Kept for the run. It and the secret stay out of the log.</summary>
    private string _accessToken = "";

    /// <summary>Gets the text, which is empty when nothing was understood, and the voice's id.</summary>
    public event Action<string, string>? VoiceVoiceRecogniton;

    public string VoiceRecognitionAPIId { get; set; } = "";

    public string VoiceRecognitionAPIKey { get; set; } = "";

    public string VoiceRecognitionAPISecretKey { get; set; } = DeploymentSettings.Current.RecognitionSecret;

    /// <summary>Null when the deployment has none that secrets and speech may be sent to.</summary>
    private static string? RecognitionServer
    {
        get
        {
            string address = DeploymentSettings.Current.RecognitionServer.TrimEnd('/');
            if (WebAddress.IsConfidential(address))
                return address;
            if (address.Length > 0)
                Runtime.Current.Log.WriteOnce(LogKind.Warning, "Speech recognition is off: its server must be reached over HTTPS.");
            return null;
        }
    }

    /// <summary>Asks for an access token, then has the voice recognised, also when none came.</summary>
    public IEnumerator getStrAccessToken(string voiceId, byte[] voiceData)
    {
        if (RecognitionServer is not { } server)
            yield break;
        using WebRequest request = WebRequest.PostForm($"{server}/oauth/2.0/token?grant_type=client_credentials",
            [new("client_id", VoiceRecognitionAPIKey), new("client_secret", VoiceRecognitionAPISecretKey)]);
        request.MaxBytes = MaxReplyBytes;
        yield return request;

        if (request.Error is not null)
            Log.Info($"getStrAccess error {request.Error}");
        else if (request.Bytes.Length == 0)
            Log.Info("getStrAccess error downloadHandler is null");
        _accessToken = (request.Error is null ? PlatformJson.ReadObject(request.Text)?.Text("access_token") : null) ?? "";
        Main.main?.PostGetVoiceRecogniton(_accessToken, voiceId, voiceData);
    }

    /// <summary>Reports nothing unless the service answers with a JSON object.</summary>
    public IEnumerator getStrFromVoiceRecogniton(string token, string voiceId, byte[] voiceData)
    {
        if (RecognitionServer is not { } server)
            yield break;
        string query = $"lan=zh&cuid={Uri.EscapeDataString(VoiceRecognitionAPIId)}&token={Uri.EscapeDataString(token)}";

        // The service wants the blank in the content type.
        using WebRequest request = WebRequest.Post($"{server}/server_api?{query}", voiceData,
            [new("Content-Type", "audio /amr;rate=8000")]);
        request.MaxBytes = MaxReplyBytes;
        yield return request;

        if (request.Status == 200 && PlatformJson.ReadObject(request.Text) is { } reply)
            VoiceVoiceRecogniton?.Invoke(RecognisedText(reply) ?? "", voiceId);
    }

    private static string? RecognisedText(JsonElement reply) =>
        reply.Text("err_msg") == "success." && reply.TryGetProperty("result", out JsonElement guesses)
            && guesses.ValueKind == JsonValueKind.Array && guesses.GetArrayLength() > 0 ? guesses[0].Text() : null;

    private void Recognise(string voiceId, byte[] file)
    {
        if (_accessToken.Length == 0)
            Main.main?.PostGetVoiceRecognitonToken(voiceId, file);
        else
            Main.main?.PostGetVoiceRecogniton(_accessToken, voiceId, file);
    }
}
