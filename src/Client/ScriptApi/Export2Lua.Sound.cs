// Sounds and music.
public partial class Export2Lua
{
    /// <summary>Plays a file of "sound/ui/", named with its extension. Nil while effects are muted.</summary>
    public static UIAudioSession? PlaySound(string? name) => Managers.UISound.PlaySound(SoundType.UI, name);

    /// <summary>Plays a file of "sound/plot/" at full volume. Nil while effects are muted.</summary>
    public static UIAudioSession? PlayPlotSound(string? name) => Managers.UISound.PlaySound(SoundType.Plot, name, fullVolume: true);

    /// <summary>Loops the tune of the archive "Sound/Scene/NAME" in place of the present one.</summary>
    public static void PlayBgSound(string? name)
    {
        if (!string.IsNullOrEmpty(name))
            Managers.Sound.PlayBGM(name);
    }

    /// <summary>Stops the music.</summary>
    public static void StopBgSound() => Managers.Sound.StopBGM();
}
