/*
 * Checks music, effects, ambience and click sounds, partly by what the sound device really puts
 * out. OpenDevice makes SDL write its output to a file, and Hear runs a script, lets the game go
 * on and compares one late sample in that file with the expected level. Levels add up when sounds
 * overlap, so a sum tells which sounds play. Tests that do not open the device look at the audio
 * sources and the play count instead. OpenDevice has to come before the first Hear.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using SDL;

namespace Client.Tests.Scene;

/// <summary>
/// Every sound here holds one level throughout, so the level that reaches the device tells which ones play, and how loud.
/// </summary>
[Collection("Runtime")]
public sealed class SoundTests : IDisposable
{
    private readonly TestWorld _world = new(content =>
    {
        content.Add("Sound/Scene/village", StandIns.Archive("village", [("village.wav", Wave(0.4f, seconds: 20))]));
        content.Add("Sound/Scene/marsh", StandIns.Archive("marsh", [("marsh.wav", Wave(0.3f, seconds: 20))]));
        content.Add("sound/mon/croak", Wave(0.1f, seconds: 20));
        content.Add("sound/plot/voice", Wave(0.2f, seconds: 20));
        content.Add("sound/ui/click", Wave(0.1f, seconds: 0.5f));
        // Of two rows with one name the first counts.
        string demo = content["configs/global.csv"]!;
        // SetRows replaces the table, so the demo rows were read beforehand. They are appended
        // again without their header line, and the three rows set here come first and win.
        content.SetRows(
            "configs/global.csv", "Name=nMaxPlayHurtCount;IntegerValue=3", "Name=nPlayHurtTimeTick;DoubleValue=1",
            "Name=nLoadSoundExpireTime;DoubleValue=1");
        content["configs/global.csv"] += demo.Split('\n', 2)[1];
    });

    private string? _deviceFile;

    private static SoundManager Sound => Managers.Sound;

    public void Dispose()
    {
        _world.Dispose();
        // The hint holds for the whole process; left in place, it would send the sound of later
        // tests to a file as well.
        SDL3.SDL_ResetHint(SDL3.SDL_HINT_AUDIO_DRIVER);
    }

    [Fact]
    public void The_players_settings_reach_what_plays_and_muted_music_runs_on()
    {
        OpenDevice();
        _world.Lua("settings = LuaHelper.GetSettingManager() settings.music_amount = 0 settings.effect_amount = 50");
        // The music starts at amount 0 and must run on silently, since the next step only raises
        // the amount and expects 0.4 × 0.5 = 0.2.
        Hear(0, "Export2Lua.PlayBgSound('village')");
        Hear(0.2f, "settings.music_amount = 50");
        // The voice comes in at its full 0.2 on top of the music's 0.2, although the effect amount
        // is 50. The next change of the amount reaches it: 0.2 + 0.2 × 0.25 = 0.25.
        Hear(0.4f, "Export2Lua.PlayPlotSound('voice')");
        Hear(0.25f, "settings.effect_amount = 25");
        Hear(0.05f, "settings.music_on = false");
        // A new sound is refused while effects are off, but the voice that was already playing
        // runs on muted. It is heard again in the next step: 0.2 + 0.05.
        Hear(0, "settings.effect_on = false assert(Export2Lua.PlayPlotSound('voice') == nil)");
        Hear(0.25f, "settings.music_on = true settings.effect_on = true");
    }

    [Fact]
    public void Music_goes_on_across_scenes_until_another_tune_or_silence_is_asked_for()
    {
        OpenDevice();
        Sound.SetMusicVolume(1);
        Hear(0.4f, "Export2Lua.PlayBgSound('village')");
        _world.Lua("Export2Lua.UnloadCurScene() Export2Lua.PlayBgSound('village')");
        Assert.Equal(1, Sound.GetCurrentPlayCount());
        // An empty name leaves the current tune alone; the music stops only with the change of
        // area below.
        Hear(0.4f, "Export2Lua.PlayBgSound('')");
        Hear(0.3f, "Export2Lua.PlayBgSound('marsh')");
        Hear(0, "Export2Lua.OnSceneAreaChange(901, 0)");
        Assert.DoesNotContain(_world.Content.Users.Keys, path => path.StartsWith("Sound/Scene", StringComparison.Ordinal));
    }

    [Fact]
    public void Only_three_hurt_sounds_start_within_a_second_of_the_first()
    {
        OpenDevice();
        Sound.SetEffectVolume(1);
        // The limit of three comes from nMaxPlayHurtCount: the state turns false after the third
        // start, so 3 × 0.1 is heard. The croaks last 20 seconds and still sound in the later
        // steps.
        Hurt(times: 5);
        Hear(0.3f);
        Hurt(times: 5);
        Hear(0.3f);
        // Two calls of Hear have used up about one second; this tenth carries the clock past the
        // limit of nPlayHurtTimeTick, so two more may start: 5 × 0.1.
        _world.Advance(0.1f);
        Hurt(times: 2);
        Hear(0.5f);

        static void Hurt(int times)
        {
            for (; times > 0 && Sound.GetCurrentPlayHurtState(); times--)
                Sound.PlaySound(SoundType.Mon, "croak", funcType: SoundFuncType.eHurt);
        }
    }

    [Fact]
    public void A_sound_is_heard_from_its_node()
    {
        OpenDevice();
        Sound.SetEffectVolume(1);
        Transform toad = new SceneObject().Transform;
        Sound.PlaySound(SoundType.Mon, "croak", parent: toad);
        Hear(0.1f);
        toad.Position = new Vector3(0, 0, 500);
        Hear(0);
    }

    [Fact]
    public void A_levels_ambience_plays_while_it_is_active_and_obeys_the_settings()
    {
        OpenDevice();
        var river = new SceneObject();
        river.SetActive(false);
        // The clip is set while the node is inactive, because the sound starts on activation and
        // needs its clip by then.
        river.AddComponent<SceneSound>().Clip = AudioClip.FromBytes(Wave(0.4f, seconds: 20), "river");
        river.SetActive(true);
        Hear(0.2f, "LuaHelper.GetSettingManager().effect_amount = 50");
        river.SetActive(false);
        Hear(0);
    }

    [Fact]
    public void A_tune_that_failed_stops_no_other_sound_and_is_tried_again()
    {
        _world.Content.Fails = path => path == "Sound/Scene/village";
        Sound.PlayBGM("village");
        _world.Settle();
        _world.TakeErrors();
        SoundManager.AudioSession croak = Sound.Play2DSound(SoundType.Mon, "croak")!;
        _world.Content.Fails = _ => false;
        Sound.PlayBGM("village");
        _world.Settle();
        // The two sources are the croak and the village tune, so the second PlayBGM did not take
        // the failed tune for one that is already playing.
        Assert.Equal(2, SceneObject.FindComponents<AudioSource>().Count(source => source.IsPlaying));
        Sound.StopBGM();
        _world.Settle();
        Assert.True(croak.IsPlaying());
    }

    /// <summary>
    /// The click lasts half a second. A file that does not arrive is given up after
    /// nLoadSoundExpireTime, one second, and a missing one is over nearly at once.
    /// </summary>
    [Theory]
    [InlineData("plays", 0.5, 0.8)]
    [InlineData("comes too late", 1, 1.2)]
    [InlineData("is missing", 0, 0.2)]
    public void A_script_hears_once_that_its_sound_is_over_and_the_file_goes_later(string sound, double min, double max)
    {
        _world.Content.Holds = _ => sound == "comes too late";
        if (sound == "is missing")
            _world.Content["sound/ui/click"] = null;
        double start = _world.Runtime.Clock.Time;
        _world.Lua("ends = 0 Export2Lua.PlaySound('click'):SetLuaDestroyCallback(function() ends = ends + 1 end)");
        _world.Until(() => (double)_world.Lua("return ends")! > 0);
        Assert.InRange(_world.Runtime.Clock.Time - start, min, max);

        // The late file arrives only now, after its sound was given up, and must not begin to
        // play.
        _world.Content.ReleaseAll();
        _world.Frames(5);
        Assert.DoesNotContain(SceneObject.FindComponents<AudioSource>(), source => source.IsPlaying);
        // Gives the unused file time to be let go, and a second callback time to show itself:
        // "ends" must still be 1.
        _world.Advance(31);
        Assert.Equal((1.0, 0), (_world.Lua("return ends"), Sound.GetCurrentPlayCount()));
        Assert.DoesNotContain("sound/ui/click", _world.Content.Users.Keys);
        Assert.Equal(sound == "is missing", _world.TakeErrors().Count > 0);
    }

    [Fact]
    public void A_control_sounds_when_it_is_clicked_and_follows_the_mute_setting()
    {
        var control = new SceneObject("control");
        control.SetActive(false);
        Sound.PlaySound(SoundType.Plot, "voice");
        _world.Settle();
        // The clip is borrowed from the voice that is playing, before the control has a source of
        // its own that could be found instead.
        control.AddComponent<UISound>().Clip = SceneObject.FindComponents<AudioSource>().First(source => source.IsPlaying).Clip;
        control.SetActive(true);
        _world.Frames(1);
        AudioSource source = control.GetComponent<AudioSource>()!;
        Assert.False(source.IsPlaying);

        Sound.SetEffectMute(true);
        UIEventTriggerListener.Get(control)!.OnClick!(control, Vector2.Zero);
        // Mute silences the source but does not keep it from starting.
        Assert.Equal((true, true), (source.IsPlaying, source.Mute));
    }

    /// <summary>
    /// Makes 8000 samples per second, all of one value: 0.4 gives 13107. The level must stay below
    /// 1, since 32768 does not fit into a short.
    /// </summary>
    private static byte[] Wave(float level, float seconds) =>
        StandIns.Wave([.. Enumerable.Repeat((short)(level * 32768), (int)(8000 * seconds))]);

    private void OpenDevice()
    {
        _deviceFile = Path.Combine(_world.Runtime.Folders.Temporary, "heard.raw");
        // The hints have to be set before the device is opened, as SDL reads them then.
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, _deviceFile);
        _world.Runtime.OpenSoundDevice();
    }

    /// <summary>Half a second of the game passes; then the device, which runs on its own clock, must put out that level.</summary>
    private void Hear(float level, string script = "")
    {
        // 4800 frames of two float channels are 38400 bytes.
        const int TenthOfASecond = 4800 * 2 * sizeof(float);
        _world.Lua(script);
        _world.Settle();
        // The device still has the file open for writing, so the reader has to allow that.
        using var file = new FileStream(_deviceFile!, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        // Aims a tenth of a second past the present end, so that the sample was written after the
        // script took effect. The mask rounds down to a whole frame of 8 bytes: a length of 100004
        // gives 138404 and then 138400.
        long heardUpTo = (file.Length + TenthOfASecond) & ~7;
        Waiting.Until(() => file.Length >= heardUpTo);
        float[] sample = new float[1];
        // Steps back one frame and reads its first channel.
        file.Position = heardUpTo - 8;
        file.ReadExactly(MemoryMarshal.AsBytes(sample.AsSpan()));
        Assert.Equal(level, sample[0], 0.005);
    }
}
