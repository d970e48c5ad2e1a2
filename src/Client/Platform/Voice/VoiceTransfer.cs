using System.Text;
using Engine;

namespace Corelay.Platform;

/// <summary>One upload or download of one voice. Each ends, and its outcome is read on the main thread.</summary>
internal sealed class VoiceTransfer : IDisposable
{
    /// <summary>Ten minutes of speech.</summary>
    private const int MaxBytes = 1 << 20;

    private readonly WebRequest _request;
    private readonly bool _isSent;

    private VoiceTransfer(WWWSpeechManager.ManagedVoice voice, WebRequest request, float seconds)
    {
        (Voice, _request, _isSent) = (voice, request, WebAddress.IsHttp(request.Url));
        (request.MaxBytes, request.TimeoutSeconds) = (MaxBytes, seconds);
        if (_isSent)
            request.Send();
    }

    public WWWSpeechManager.ManagedVoice Voice { get; }

    public bool IsDone => !_isSent || _request.IsDone;

    public static VoiceTransfer Download(WWWSpeechManager.ManagedVoice voice, string baseAddress, float seconds) =>
        new(voice, WebRequest.Get($"{baseAddress}{voice.serverId}/{voice.voiceId}.amr"), seconds);

    /// <summary>The voice service expects this body byte for byte, so it is not left to the HTTP library.</summary>
    public static VoiceTransfer Upload(WWWSpeechManager.ManagedVoice voice, string address, string serverId, float seconds)
    {
        string boundary = $"{Runtime.Current.Clock.Now.Ticks:x}";
        string head =
            $"--{boundary}\r\nContent-Type: text/plain; charset=\"utf-8\"\r\nContent-disposition: form-data; name=\"server\"\r\n\r\n" +
            $"{serverId}\r\n" +
            $"--{boundary}\r\nContent-Type: application/octet-stream\r\n" +
            $"Content-disposition: form-data; name=\"voice\"; filename=\"{voice.voiceId}.amr\"\r\n\r\n";
        byte[] body = [.. Encoding.UTF8.GetBytes(head), .. voice.data!, .. Encoding.UTF8.GetBytes($"\r\n--{boundary}--\r\n")];
        return new VoiceTransfer(voice, WebRequest.Post(address, body,
        [
            new("User-Agent", "Qorvane Game Voice Manager"),
            new("Accept", "*/*"),
            new("Accept-Encoding", "identity"),
            new("Content-Type", $"multipart/form-data; boundary=\"{boundary}\""),
        ]), seconds);
    }

    /// <summary>The reply of a transfer that is done. Null, and a log line, when it has failed.</summary>
    public byte[]? Finish()
    {
        Dispose();
        if (_request is { Result: WebResult.Success, Status: < 300 })
            return _request.Bytes;
        string reason = _isSent ? _request.Error ?? $"status {_request.Status}" : "that is no HTTP address";
        Log.Warning($"The transfer of voice {Voice.voiceId} through \"{_request.SafeUrl}\" has failed: {reason}");
        return null;
    }

    /// <summary>Cancels it if it still runs.</summary>
    public void Dispose() => _request.Dispose();
}
