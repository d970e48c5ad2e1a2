using Engine;

// The player's settings reach every registered source; and the limit on hurt sounds.
public partial class SoundManager
{
    private readonly Dictionary<uint, (SoundType Type, AudioSource Source)> _sources = new(UsualSounds);
    private uint _lastSourceKey;
    private bool _isEffectMute;
    private bool _isMusicMute;
    private float _effectVolume = 1;
    private float _musicVolume = 1;
    private int _hurtCount;
    private double _firstHurtTime;
    private int? _maxHurtCount;
    private float? _hurtWindow;

    /// <summary>How many hurt sounds may start within <see cref="nPlayHurtTimeTick"/> seconds.</summary>
    public int nMaxPlayHurtCount => _maxHurtCount ??= GlobalValues.Integer("nMaxPlayHurtCount", 3);

    public float nPlayHurtTimeTick => _hurtWindow ??= GlobalValues.Real("nPlayHurtTimeTick", 1);

    public void SetEffectMute(bool mute) => SetMute(ref _isEffectMute, mute, ofMusic: false);

    public void SetMusicMute(bool mute) => SetMute(ref _isMusicMute, mute, ofMusic: true);

    /// <summary>0 to 1.</summary>
    public void SetEffectVolume(float volume) => SetVolume(ref _effectVolume, volume, ofMusic: false);

    /// <summary>0 to 1.</summary>
    public void SetMusicVolume(float volume) => SetVolume(ref _musicVolume, volume, ofMusic: true);

    public bool IsSoundMute(SoundType type) => (type == SoundType.Music ? _isMusicMute : _isEffectMute) || GetSoundVolume(type) <= 0;

    public float GetSoundVolume(SoundType type) => type == SoundType.Music ? _musicVolume : _effectVolume;

    /// <summary>Puts a source under the player's settings. Answers the key for <see cref="RemoveExtSource"/>.</summary>
    public uint AddExtSource(SoundType type, AudioSource source) => AddExtSource(type, source, fullVolume: false);

    /// <summary>Full volume lasts until the player changes the volume.</summary>
    public uint AddExtSource(SoundType type, AudioSource source, bool fullVolume)
    {
        float volume = GetSoundVolume(type);
        (source.Mute, source.Volume) = (IsSoundMute(type), fullVolume && volume != 0 ? 1 : volume);
        _sources.Add(++_lastSourceKey, (type, source));
        return _lastSourceKey;
    }

    public void RemoveExtSource(SoundType type, uint handle)
    {
        if (_sources.TryGetValue(handle, out (SoundType Type, AudioSource) known) && known.Type == type)
            _sources.Remove(handle);
    }

    /// <summary>Whether another hurt sound may start now. Ask before playing one.</summary>
    public bool GetCurrentPlayHurtState()
    {
        if (_hurtCount < nMaxPlayHurtCount)
            return true;
        if (Runtime.Current.Clock.Time - _firstHurtTime <= nPlayHurtTimeTick)
            return false;
        _hurtCount = 0;
        return true;
    }

    private void CountHurtSound()
    {
        if (_hurtCount++ == 0)
            _firstHurtTime = Runtime.Current.Clock.Time;
    }

    private void ReadSettings()
    {
        if (SettingManager is not { } settings)
            return;
        (_isEffectMute, _effectVolume) = (!settings.effect_on, settings.effect_amount / 100f);
        (_isMusicMute, _musicVolume) = (!settings.music_on, settings.music_amount / 100f);
    }

    private void SetMute(ref bool setting, bool mute, bool ofMusic)
    {
        setting = mute;
        foreach ((SoundType type, AudioSource source) in _sources.Values)
        {
            if (type == SoundType.Music == ofMusic)
                source.Mute = IsSoundMute(type);
        }
    }

    private void SetVolume(ref float setting, float volume, bool ofMusic)
    {
        if (setting == volume)
            return;
        setting = volume;
        foreach ((SoundType type, AudioSource source) in _sources.Values)
        {
            // What began at volume 0 was muted for that reason alone.
            if (type == SoundType.Music == ofMusic)
                (source.Volume, source.Mute) = (volume, IsSoundMute(type));
        }
    }
}
