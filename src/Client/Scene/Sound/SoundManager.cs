using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Plays music and sounds on pooled sources, and carries the listener along with the player.</summary>
[CustomLuaClass]
public partial class SoundManager : Manager, SoundMgrInterFace
{
    private const string TemplateArchive = "Sound/Prefab";
    private const float SecondsBetweenPasses = 0.1f;

    private readonly Dictionary<int, AudioSession> _sessions = [];
    private readonly Stack<AudioSession> _spareSessions = [];
    private readonly SourcePool _flatSources = new(isPositional: false);
    private readonly SourcePool _positionalSources = new(isPositional: true);
    private Transform _listener = null!;
    private Transform _idleRoot = null!;
    private Transform _playingRoot = null!;
    private AudioSession? _music;
    private int _nextSessionId;
    private int _maxPlayCount = 5;
    private double _nextPass;

    /// <summary>Takes the two templates that the preloads brought. They say how far a sound carries.</summary>
    public void InitPrefabs()
    {
        _flatSources.SetTemplate(GameManager.GetPrefabObject(TemplateArchive, "2DSound"), _listener);
        _positionalSources.SetTemplate(GameManager.GetPrefabObject(TemplateArchive, "3DSound"), _listener);
    }

    /// <summary>Plays a sound as soon as it has loaded: at a node, at the offset as a point in the world, or flat without both.</summary>
    /// <param name="unmanaged">The play lasts until the caller stops it, also after the sound has ended.</param>
    /// <returns>Null for an empty name, a sound that failed to load, and for all but music while effects are silent.</returns>
    public AudioSession? PlaySound(
        SoundType type, string? name, bool loop = false, Transform? parent = null, Vector3 offset = default, float duration = 0,
        bool unmanaged = false, bool fullVolume = false, SoundFuncType funcType = SoundFuncType.eCommon) =>
        Play(type, name, loop, parent, offset, duration, unmanaged, fullVolume, funcType, isHandedOut: true);

    /// <summary>For the many short sounds of a fight. Nobody gets the play, so it can be used again and leaves no garbage.</summary>
    internal void PlayOneShot(SoundType type, string name, Transform? parent, Vector3 offset, SoundFuncType funcType) =>
        Play(type, name, loop: false, parent, offset, duration: 0, unmanaged: false, fullVolume: false, funcType, isHandedOut: false);

    private AudioSession? Play(
        SoundType type, string? name, bool loop, Transform? parent, Vector3 offset, float duration,
        bool unmanaged, bool fullVolume, SoundFuncType funcType, bool isHandedOut)
    {
        if (string.IsNullOrEmpty(name) || (type != SoundType.Music && IsSoundMute(type)))
            return null;
        AudioAsset sound = GetAudioAsset(type, name);
        if (sound.LoadError)
            return null;

        AudioSession session = !isHandedOut && _spareSessions.TryPop(out AudioSession? spare) ? spare : new AudioSession();
        (session.Id, session.Type, session.Name, session.Parent, session.offset) = (_nextSessionId++, type, name, parent, offset);
        (session.IsUnmanaged, session.IsHandedOut) = (unmanaged, isHandedOut);
        (session.IsLoading, session.LoadError, session.Destroyed) = (true, false, false);
        session.ExpireTime = duration == 0 ? 0 : Runtime.Current.Clock.DeltaTime + duration;
        session.SetLoadExpireTime(type == SoundType.Music ? 0 : _loadExpireTime);
        AudioSource source = GetSoundObject(session);
        source.Loop = loop;
        session.Handle = AddExtSource(type, source, fullVolume);
        sound.Sessions.Add(session);
        _sessions.Add(session.Id, session);
        if (sound.Clip != null)
            session.Start(sound.Clip);
        if (funcType == SoundFuncType.eHurt)
            CountHurtSound();
        return session;
    }

    public AudioSession? Play2DSound(SoundType type, string? name) => PlaySound(type, name);

    /// <summary>Loops a tune in place of the present one. The one that is playing goes on undisturbed.</summary>
    public void PlayBGM(string? name, bool fullVolume = false)
    {
        if (_music is { Destroyed: false, LoadError: false } && _music.Name == name)
            return;
        StopBGM();
        _music = PlaySound(SoundType.Music, name, loop: true, fullVolume: fullVolume);
    }

    public void StopBGM()
    {
        _music?.Destroyed = true;
        _music = null;
    }

    public void StopSoundById(int id) => _sessions.GetValueOrDefault(id)?.Destroyed = true;

    public int GetCurrentPlayCount() => _sessions.Count;

    /// <summary>A number that the scripts keep here for themselves; the manager goes by no such limit.</summary>
    public int GetMaxPlayCount() => _maxPlayCount;

    public void SetMaxPlayCount(int count) => _maxPlayCount = count;

    protected override void OnCreated()
    {
        SoundSourceMgr.SoundMgr = this;
        _listener = KeptRoot("SoundLisener");
        _listener.SceneObject.AddComponent<AudioListener>();
        _idleRoot = new SceneObject("CacheRoot").Transform;
        _idleRoot.SetParent(_listener);
        _playingRoot = KeptRoot("PlayingRoot");
        ReadSettings();

        static Transform KeptRoot(string name)
        {
            var root = new SceneObject(name);
            root.KeepAcrossLevels();
            return root.Transform;
        }
    }

    protected override void OnFrame()
    {
        double now = Runtime.Current.Clock.Time;
        if (now < _nextPass)
            return;
        _nextPass = now + SecondsBetweenPasses;
        MoveListener();
        TendSounds(now);
    }

    private void MoveListener()
    {
        if (ActorMgr.localPlayer?.TF is { IsDestroyed: false } player)
            _listener.Position = player.Position;
        if (Camera.Main is { } camera)
            _listener.EulerAngles = new Vector3(0, camera.Transform.EulerAngles.Y, 0);
    }

    private AudioSource GetSoundObject(AudioSession session)
    {
        session.bInitBy3DSound = session.Is3DSound();
        AudioSource source = PoolOf(session).Take(_playingRoot);
        source.Name = session.Name;
        source.Transform.LocalPosition = session.offset;
        (session.Obj, session.Source) = (source.SceneObject, source);
        session.FollowParent();
        return source;
    }

    private void Recycle(AudioSession session)
    {
        _sessions.Remove(session.Id);
        RemoveExtSource(session.Type, session.Handle);
        PoolOf(session).Put(session.Source, _idleRoot);
        (session.Obj, session.Source, session.Parent) = (null, null, null);
        (session.bPlayState, session.IsLoading, session.Destroyed) = (false, false, true);
        if (!session.IsHandedOut)
            _spareSessions.Push(session);
    }

    private SourcePool PoolOf(AudioSession session) => session.bInitBy3DSound ? _positionalSources : _flatSources;

    private sealed class SourcePool(bool isPositional)
    {
        private readonly Stack<AudioSource> _idle = [];
        private SceneObject? _template;

        public void SetTemplate(SceneObject? template, Transform parent)
        {
            _template = template;
            template?.Transform.SetParent(parent);
        }

        public AudioSource Take(Transform parent)
        {
            AudioSource source = _idle.TryPop(out AudioSource? idle) && idle.IsAlive() ? idle : Make();
            source.Transform.SetParent(parent, keepWorldPlacement: false);
            return source;
        }

        public void Put(AudioSource? source, Transform parent)
        {
            if (!source.IsAlive())
                return;
            source.Stop();
            source.Clip = null;
            source.Transform.SetParent(parent, keepWorldPlacement: false);
            _idle.Push(source);
        }

        /// <summary>A package without the templates gets the engine's plain source.</summary>
        private AudioSource Make()
        {
            if (_template?.GetComponent<AudioSource>() != null)
                return SceneObject.Copy(_template).GetComponent<AudioSource>()!;
            AudioSource source = new SceneObject().AddComponent<AudioSource>();
            source.Positional = isPositional;
            return source;
        }
    }
}
