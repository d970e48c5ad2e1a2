using Engine;

// Each sound is loaded once for all its plays, and unloaded when nobody has played it for a while.
public partial class SoundManager
{
    /// <summary>So many sounds and plays have room from the start: the first growth of each table would be compiled in mid-fight.</summary>
    private const int UsualSounds = 256;

    private readonly Dictionary<(SoundType Type, string Name), AudioAsset> _sounds = new(UsualSounds);
    private readonly ResHelper _files = ResHelper.Get();
    private float _loadExpireTime;
    private float _idleSeconds = 30;

    /// <summary>Seconds that a play waits for its sound before it is too late for it; 0 is for ever. Music always waits.</summary>
    public static float CommonLoadExpireTime { get => Managers.Sound._loadExpireTime; set => Managers.Sound._loadExpireTime = value; }

    /// <summary>Seconds for which a sound without plays stays loaded. Music is unloaded at once.</summary>
    public static float ExpireLimitTime { get => Managers.Sound._idleSeconds; set => Managers.Sound._idleSeconds = value; }

    /// <summary>The archive of a tune, or the file of any other sound.</summary>
    public string GetSoundName(SoundType type, string name) => type switch
    {
        SoundType.Music => "Sound/Scene/",
        SoundType.Scene => "sound/scene/",
        SoundType.UI => "sound/ui/",
        SoundType.Fight => "sound/skill/",
        SoundType.NPC => "sound/npc/",
        SoundType.Plot => "sound/plot/",
        SoundType.Mon => "sound/mon/",
        _ => "sound/other/",
    } + name;

    private AudioAsset GetAudioAsset(SoundType type, string name) => _sounds.GetValueOrDefault((type, name)) ?? LoadSound(type, name);

    private AudioAsset LoadSound(SoundType type, string name)
    {
        var sound = new AudioAsset(GetSoundName(type, name)) { ExpireTime = Runtime.Current.Clock.Time + _idleSeconds };
        _sounds.Add((type, name), sound);
        if (type == SoundType.Music)
            _files.Load<AudioClip>(sound.AssetPath, name, clip => processAudioClip(sound, clip));
        else
            _files.AsyncLoadAudio(sound.AssetPath, isWav: type is SoundType.Fight or SoundType.Mon, clip => processAudioClip(sound, clip));
        return sound;
    }

    /// <summary>Answers whether the file is kept.</summary>
    private static bool processAudioClip(AudioAsset sound, AudioClip? clip)
    {
        (sound.Clip, sound.LoadError) = (clip, clip == null);
        foreach (AudioSession session in sound.Sessions)
        {
            if (clip == null)
                session.LoadError = true;
            else if (!session.Destroyed && !session.IsLoadExpire())
                session.Start(clip);
        }
        return clip != null && !sound.IsDropped;
    }

    private void TendSounds(double now)
    {
        foreach (((SoundType type, string name), AudioAsset sound) in _sounds)
        {
            if (sound.Sessions.Count > 0)
            {
                TendPlays(sound.Sessions);
                sound.ExpireTime = now + _idleSeconds;
            }
            else if (type == SoundType.Music || now >= sound.ExpireTime)
            {
                _sounds.Remove((type, name));
                Unload(sound);
            }
        }
    }

    private void TendPlays(List<AudioSession> sessions)
    {
        for (int i = sessions.Count - 1; i >= 0; i--)
        {
            if (!sessions[i].IsLoadExpire() && sessions[i].IsValid())
            {
                sessions[i].FollowParent();
                continue;
            }
            Recycle(sessions[i]);
            sessions.RemoveAt(i);
        }
    }

    private void Unload(AudioAsset sound)
    {
        sound.IsDropped = true;
        if (sound.Clip != null)
            _files.UnloadPrefab(sound.AssetPath, isThorough: true);
    }

    /// <summary>One sound with its plays. While it has a clip it holds the file.</summary>
    private sealed class AudioAsset(string path)
    {
        public string AssetPath { get; } = path;

        public List<AudioSession> Sessions { get; } = [];

        public AudioClip? Clip { get; set; }

        public bool LoadError { get; set; }

        /// <summary>A clip that arrives now is given back.</summary>
        public bool IsDropped { get; set; }

        public double ExpireTime { get; set; }
    }
}
