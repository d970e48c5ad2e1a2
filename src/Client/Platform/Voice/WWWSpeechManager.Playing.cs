/*
 * Moves each queued voice through download, decoding and playback. QueueVoicePlay appends to the
 * play list and DownloadNext fetches one missing file at a time; FinishDownload and PlayNext poll,
 * so they have to be called again and again for the list to advance. Only the head is decoded or
 * played: _decodeTicket and _clip belong to _playList[0]. Voices leave through TakeOut, which
 * resets that state when the head goes and starts the next download.
 */
using Engine;

namespace Corelay.Platform;

// The play list: voices are downloaded one by one and heard in turn.
public sealed partial class WWWSpeechManager
{
    private readonly List<ManagedVoice> _playList = [];
    private VoiceTransfer? _download;

    /// <summary>Stands for the head's decoding. A result that comes with another ticket is no longer wanted.</summary>
    private object? _decodeTicket;
    /// <summary>
    /// Set while the head is playing, null otherwise.
    /// </summary>
    private AudioClip? _clip;

    /// <summary>Without one nothing is played.</summary>
    public AudioSource? AudioSource { get; set; }

    /// <summary>Ends with "/"; the server's id and the file's name follow.</summary>
    public string VoiceDownloadURL { get; set; } = "";

    /// <summary>A voice that is under way or in <see cref="VoiceState.Error"/> is not queued.</summary>
    /// <param name="serverId">Where it was recorded; 0 is <see cref="ServerID"/>.</param>
    public void QueueVoicePlay(string voiceId, int serverId)
    {
        ManagedVoice voice = GetOrAdd(voiceId);
        voice.serverId = serverId == 0 ? ServerID : $"{serverId}";
        // A voice in Ready that still has its data skips the download: it goes to Waiting, and
        // DownloadNext passes over it.
        if (voice.state is not (VoiceState.Undefined or VoiceState.Ready))
            return;
        if (!IsPlainId(voiceId) || !Speecher.HasCodec)
        {
            Announce(voice, VoiceState.Error);
            return;
        }
        _playList.Add(voice);
        Announce(voice, VoiceState.Waiting);
        DownloadNext();
    }

    public void DequeueVoicePlay(string voiceId)
    {
        if (_voices.TryGetValue(voiceId, out ManagedVoice? voice))
            TakeOut(voice);
    }

    /// <summary>Ids come from other players and become part of an address.</summary>
    private static bool IsPlainId(string id) => id.Length > 0 && id.All(c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_');

    private void DownloadNext()
    {
        // The first in list order that lacks data, and only while no other transfer holds the
        // slot.
        if (_download is not null || _playList.Find(v => v is { state: VoiceState.Waiting, data: null }) is not { } voice)
            return;
        _download = VoiceTransfer.Download(voice, VoiceDownloadURL, SecondsPerTransfer);
        Announce(voice, VoiceState.Downloading);
    }

    private void FinishDownload()
    {
        if (_download is not { IsDone: true, Voice: var voice } download)
            return;
        _download = null;
        voice.data = download.Finish();
        if (voice.data is not null)
            voice.playTime = Now;
        // Waiting again, but now with data, which is what PlayNext looks for. A failed voice keeps
        // its place until it becomes the head and is taken out there.
        Announce(voice, voice.data is null ? VoiceState.Error : VoiceState.Waiting);
        DownloadNext();
    }

    private void CancelDownloadOf(ManagedVoice voice)
    {
        if (_download?.Voice != voice)
            return;
        _download.Dispose();
        _download = null;
    }

    private void PlayNext()
    {
        // The source has run out, so the head is finished. TakeOut clears _clip, which lets the
        // next head start in this same call.
        if (_clip is not null && !AudioSource!.IsPlaying)
            TakeOut(_playList[0]);
        if (_clip is not null || _playList is not [ManagedVoice head, ..])
            return;
        if (head is { state: VoiceState.Waiting, data: { } file })
        {
            // Leaving Waiting keeps the next call from decoding the same file twice.
            head.state = VoiceState.Decoding;
            Speecher.AsyncDecodeVoice(_decodeTicket = new object(), file, file.Length);
        }
        else if (head.state == VoiceState.Error)
        {
            TakeOut(head);
        }
    }

    private void OnVoiceDecodeComplete(object ticket, AudioClip clip)
    {
        // Tickets are compared by reference. Once the head is taken out the field is null or holds
        // a newer object, so a late result is dropped; a match means that _playList[0] is the
        // voice decoded.
        if (ticket != _decodeTicket || !AudioSource.IsAlive())
            return;
        Log.Warning($"OnVoiceDecodeComplete {clip.FrameCount}");
        AudioSource.Clip = _clip = clip;
        AudioSource.Play();
        _playList[0].playTime = Now;
        Announce(_playList[0], VoiceState.Playing);
    }

    private void OnVoiceDecodeFailed(object ticket)
    {
        if (ticket != _decodeTicket)
            return;
        Log.Warning($"Voice {_playList[0].voiceId} is no AMR file, or an empty one.");
        TakeOut(_playList[0]);
    }

    private void TakeOut(ManagedVoice voice)
    {
        int place = _playList.IndexOf(voice);
        if (place < 0)
            return;
        _playList.RemoveAt(place);
        // Frees the transfer slot, so that DownloadNext below can fill it.
        CancelDownloadOf(voice);
        if (place == 0)
            StopPlaying();
        // The place is the one before removal. A head that was Playing becomes Ready; a voice at
        // place 2 becomes Ready with data and Undefined without.
        Announce(voice, (place, voice.state) switch
        {
            (0, VoiceState.Error) => VoiceState.Error,
            (0, VoiceState.Decoding or VoiceState.Playing) => VoiceState.Ready,
            ( > 0, _) when voice.data is not null => VoiceState.Ready,
            _ => VoiceState.Undefined,
        });
        AnnounceUpload(voice);
        DownloadNext();
    }

    private void StopPlaying()
    {
        (_clip, _decodeTicket) = (null, null);
        // The fields above are cleared first, so a decoding under way is disowned even when the
        // source is gone.
        if (!AudioSource.IsAlive())
            return;
        AudioSource.Stop();
        AudioSource.Clip = null;
    }
}
