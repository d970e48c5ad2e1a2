using Sarvil;

/// <summary>Music and sound effects. It plays nothing yet.</summary>
[CustomLuaClass]
public class SoundManager : Manager
{
    public static float CommonLoadExpireTime;

    public void InitPrefabs() { }
    public void SetMusicMute(bool mute) { }
    public void SetMusicVolume(float volume) { }
    public void SetEffectMute(bool mute) { }
    public void SetEffectVolume(float volume) { }
}
