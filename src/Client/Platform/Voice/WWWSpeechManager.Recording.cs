namespace Corelay.Platform;

// The player's own voices: recording and upload.
public sealed partial class WWWSpeechManager
{
    private readonly Queue<ManagedVoice> _uploadList = [];
    private VoiceTransfer? _upload;

    public event Action? VoiceRecordBegin;

    /// <summary>Gets the new voice's id and its seconds. When the last handler answers false, the recording is dropped.</summary>
    public event Func<string, float, bool>? VoiceRecordEnd;

    public string VoiceUploadURL { get; set; } = "";

    /// <summary>False while a recording runs, and without a microphone or the codec. At the limit it stops by itself.</summary>
    public bool LaunchRecord(int maxSeconds)
    {
        if (Speecher.IsRecording)
            return false;
        Speecher.StartVoiceRecording(maxSeconds);
        if (!Speecher.IsRecording)
            return false;
        VoiceRecordBegin?.Invoke();
        return true;
    }

    public void StopRecord(bool cancel) => Speecher.EndVoiceRecording(cancel);

    internal void OnVoiceRecordComplete(byte[] file, int length, float seconds)
    {
        string id = Guid.NewGuid().ToString();
        if (VoiceRecordEnd?.Invoke(id, seconds) == false)
            return;
        ManagedVoice voice = GetOrAdd(id);
        (voice.data, voice.state, voice.playTime) = (file[..length], VoiceState.Ready, Now);
        _uploadList.Enqueue(voice);
        Recognise(id, voice.data);

        // The handler may have queued it for playing, and the server doesn't have it yet.
        CancelDownloadOf(voice);
        if (_playList.Contains(voice))
            voice.state = VoiceState.Waiting;
        DownloadNext();
    }

    private void UploadNext()
    {
        while (_upload is null && _uploadList.TryDequeue(out ManagedVoice? voice))
        {
            // One that has waited too long has lost its data in a sweep.
            if (voice.data is null)
                continue;
            _upload = VoiceTransfer.Upload(voice, VoiceUploadURL, ServerID, SecondsPerTransfer);
            if (!_playList.Contains(voice))
                Announce(voice, VoiceState.Uploading);
        }
    }

    private void FinishUpload()
    {
        if (_upload is not { IsDone: true } upload)
            return;
        _upload = null;
        upload.Voice.uploaded = upload.Finish() is not null;
        AnnounceUpload(upload.Voice);
    }

    /// <summary>
    /// An uploaded voice gives up its data. While it is in the play list, that and the news wait until it has been heard.
    /// </summary>
    private void AnnounceUpload(ManagedVoice voice)
    {
        if (voice.uploaded is not { } succeeded || _playList.Contains(voice))
            return;
        Announce(voice, succeeded ? VoiceState.Ready : VoiceState.Error);
        if (_playList.Contains(voice))
            return;
        voice.uploaded = null;
        if (!succeeded)
            return;
        voice.data = null;
        Announce(voice, VoiceState.Undefined);
    }
}
