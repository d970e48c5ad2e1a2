using Engine;

namespace Corelay.Platform;

/// <summary>
/// Voice messages. A recording gets an id, is uploaded and sent to speech recognition. The scripts pass the id through the chat; whoever
/// queues it downloads and hears it. A handler may call back into the manager, so lists are changed first and changes announced last.
/// </summary>
public sealed partial class WWWSpeechManager : IDisposable
{
    private const double SecondsBetweenSweeps = 10;
    private const double SecondsKeptIdle = 60;

    private readonly Dictionary<string, ManagedVoice> _voices = [];
    private double _nextSweep;

    public WWWSpeechManager() : this(new Speecher()) { }

    internal WWWSpeechManager(Speecher speecher)
    {
        Speecher = speecher;
        speecher.RecordComplete += OnVoiceRecordComplete;
        speecher.DecodeComplete += OnVoiceDecodeComplete;
        speecher.DecodeFailed += OnVoiceDecodeFailed;
    }

    /// <summary>
    /// A voice that went idle long ago is forgotten, without an event; until then one in <see cref="Error"/> isn't queued.
    /// </summary>
    public enum VoiceState
    {
        /// <summary>No data is held and nothing runs.</summary>
        Undefined = 0,
        Error = 1,

        /// <summary>Its data is held, and nothing runs.</summary>
        Ready = 2,

        /// <summary>It will be played, but isn't here yet or others come first.</summary>
        Waiting = 3,
        Uploading = 4,
        Downloading = 5,

        /// <summary>Never announced.</summary>
        Decoding = 6,
        Playing = 7,
    }

    public event Action<string, VoiceState>? VoiceStateChanged;

    public Speecher Speecher { get; }

    /// <summary>Goes with every upload, and names the folder of downloads that name none.</summary>
    public string ServerID { get; set; } = "999";

    /// <summary>Only one upload and one download run at a time, so a silent server must not keep them for ever.</summary>
    internal float SecondsPerTransfer { get; set; } = 30;

    private static double Now => Runtime.Current.Clock.RealTime;

    public VoiceState GetVoiceState(string voiceId) => _voices.GetValueOrDefault(voiceId)?.state ?? VoiceState.Undefined;

    /// <summary>In this order, a recording that is kept in a frame is posted in the same frame.</summary>
    public void Update()
    {
        FinishUpload();
        FinishDownload();
        Speecher.Update();
        if (AudioSource.IsAlive())
        {
            PlayNext();
            Sweep();
        }
        UploadNext();
    }

    public void Dispose()
    {
        Speecher.Dispose();
        _upload?.Dispose();
        _download?.Dispose();
        (_upload, _download) = (null, null);
    }

    private ManagedVoice GetOrAdd(string voiceId) =>
        _voices.TryGetValue(voiceId, out ManagedVoice? known) ? known : _voices[voiceId] = new ManagedVoice(voiceId);

    private void Announce(ManagedVoice voice, VoiceState state)
    {
        if (voice.state == state)
            return;
        voice.state = state;
        try
        {
            VoiceStateChanged?.Invoke(voice.voiceId, state);
        }
        catch (Exception e)
        {
            Log.Exception(e, "A listener to the state of voices");
        }
    }

    private void Sweep()
    {
        if (Now < _nextSweep)
            return;
        _nextSweep = Now + SecondsBetweenSweeps;
        foreach ((string id, ManagedVoice voice) in _voices)
        {
            if (voice.state is VoiceState.Undefined or VoiceState.Error or VoiceState.Ready && Now - voice.playTime >= SecondsKeptIdle)
            {
                voice.data = null;
                _voices.Remove(id);
            }
        }
    }

    internal sealed class ManagedVoice(string id)
    {
        public readonly string voiceId = id;
        public string serverId = "";
        public VoiceState state;

        /// <summary>The AMR file.</summary>
        public byte[]? data;

        /// <summary>When it was last recorded, downloaded or started.</summary>
        public double playTime = double.NegativeInfinity;

        /// <summary>How its upload went, until that has been announced.</summary>
        public bool? uploaded;
    }
}
