/*
 * Plays generated clips through the runtime's sound system and checks what comes out as numbers.
 * Most tests build a clip with Constant or Tone, put it on a new source with Source and pull
 * interleaved stereo samples straight from the mixer with Mix, so no device or real time is
 * involved. The first test counts frames instead, and the wave tests build small files byte by
 * byte for AudioClip.FromBytes. Only the last sound test opens a device, the SDL disk driver, and
 * therefore has to wait for files to grow.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;

namespace Engine.Tests.Sound;

public sealed class SoundTests : RuntimeTest
{
    private const int Rate = Mixer.Rate;

    [Fact]
    public void Without_a_device_a_sound_lasts_as_long_as_its_clip()
    {
        // A frame lasts 0.1 s, so nine frames reach 0.9 s of the one second clip and two more pass
        // its end at 1.1 s.
        AudioSource source = Source(Tone(seconds: 1, rate: 8000));
        source.Play();
        Frames(9);
        Assert.True(source.IsPlaying);
        Frames(2);
        Assert.False(source.IsPlaying);

        source.Loop = true;
        source.Play();
        // 2.5 s is well past the end of the clip, so only the loop can keep it playing.
        Frames(25);
        Assert.True(source.IsPlaying);
        source.SceneObject.SetActive(false);
        Assert.False(source.IsPlaying);
        // Deactivating the object has stopped the source. With this set, activating the object
        // starts it again without a call to Play.
        source.PlaysByItself = true;
        source.SceneObject.SetActive(true);
        Assert.True(source.IsPlaying);
    }

    /// <summary>
    /// Full level is 1 for each ear. Ten units to one side the near ear gets 0.8 and the far ear a
    /// fifth of that, 0.16; straight ahead both ears get the same, falling to 0 by a distance of
    /// 40.
    /// </summary>
    [Theory]
    [InlineData(0, 3, 1, 1)]
    [InlineData(10, 0, 0.16f, 0.8f)]
    [InlineData(-10, 0, 0.8f, 0.16f)]
    [InlineData(0, 17.5f, 0.5f, 0.5f)]
    [InlineData(0, 40, 0, 0)]
    public void A_positional_sound_is_heard_from_its_side_and_distance(float x, float z, float left, float right)
    {
        new SceneObject("ears").AddComponent<AudioListener>();
        AudioSource source = Source(Constant(1));
        source.Positional = true;
        source.Transform.Position = new Vector3(x, 0, z);
        source.Play();
        float[] heard = Mix(0.1f);
        // Samples alternate left and right, so the last two are the final left and right. The end
        // is taken because a sound fades in when it starts.
        Assert.Equal((left, right), (MathF.Round(heard[^2], 2), MathF.Round(heard[^1], 2)));
    }

    [Fact]
    public void Starts_stops_volumes_and_ends_do_not_click()
    {
        // The clip is at full level throughout, so a start, stop or volume change without a ramp
        // would show up as a jump between neighbouring samples.
        AudioSource source = Source(Constant(0.5f));
        source.Play();
        var heard = new List<float>(Mix(0.1f));
        source.Volume = 0.2f;
        source.Follow(ears: null);
        heard.AddRange(Mix(0.1f));
        source.Stop();
        heard.AddRange(Mix(0.1f));
        source.Volume = 1;
        source.Play();
        // 0.6 s outlasts the 0.5 s clip, which brings its natural end into the recording too.
        heard.AddRange(Mix(0.6f));
        Assert.False(source.IsPlaying);
        Assert.Equal(1, heard.Max(), 0.001);
        // The sample before last belongs to the same ear. A step of at most 0.005 means that going
        // from silence to full level takes at least 200 samples per ear.
        for (int i = 2; i < heard.Count; i++)
            Assert.InRange(heard[i] - heard[i - 2], -0.005f, 0.005f);
    }

    [Fact]
    public void Sounds_that_add_up_beyond_full_scale_are_turned_down_and_not_cut_off()
    {
        // Six equal tones in step add up to a peak of 6.
        for (int i = 0; i < 6; i++)
            Source(Tone(seconds: 1, rate: 22050)).Play();
        // This first stretch is thrown away, so that only the level after the mixer has turned
        // itself down is judged.
        Mix(0.05f);

        float[] heard = Mix(0.1f);

        Assert.InRange(heard.Max(), 0.9f, 1);
        // A pure sine with peak 1 is above 0.99 for about 9% of the time, which is below the
        // eighth allowed here. A sine of peak 6 that is merely cut off would be there for nearly
        // 90%.
        Assert.InRange(heard.Count(sample => Math.Abs(sample) > 0.99f), 0, heard.Length / 8);
    }

    [Fact]
    public void A_loop_has_no_seam()
    {
        // 0.1 s holds ten whole waves, so the end of the clip fits its beginning and any jump
        // comes from the looping. Half a second of output crosses that point several times.
        AudioSource source = Source(Tone(seconds: 0.1f, rate: 22050));
        source.Loop = true;
        source.Play();
        float[] heard = Mix(0.5f);
        // The first 1000 samples per ear are skipped because they contain the fade at the start.
        for (int i = 2000; i < heard.Length; i++)
            Assert.InRange(heard[i] - heard[i - 2], -0.03f, 0.03f);
    }

    [Fact]
    public void A_loop_may_be_shorter_than_a_step()
    {
        // One output sample advances 192,000 / Rate clip samples, which is more than the whole
        // clip of two when Rate is below 96,000. The position must then wrap round more than once
        // in a step.
        AudioSource source = Source(new AudioClip("tick", [1, 0.5f], 2, 1, 192_000));
        source.Loop = true;
        source.Play();
        Assert.True(Mix(0.1f).Max() > 0.4f);
    }

    [Fact]
    public void Wave_files_are_read_and_damaged_sounds_are_null()
    {
        // A 16 bit mono file at 8000 Hz (0x1F40). The two samples are little endian: 0x4000 is
        // 16384, or 0.5 of full scale, and 0xC000 is -16384, or -0.5. The length after RIFF is
        // left at zero, and the file must be read all the same.
        byte[] wave = [.. "RIFF"u8, 0, 0, 0, 0, .. "WAVEfmt "u8, 16, 0, 0, 0, 1, 0, 1, 0, 0x40, 0x1F, 0, 0, 0x80, 0x3E, 0, 0, 2, 0, 16, 0,
            .. "data"u8, 4, 0, 0, 0, 0, 0x40, 0, 0xC0];
        AudioClip clip = AudioClip.FromBytes(wave, "two")!;
        float[] samples = new float[4];
        clip.GetSamples(samples, 0);
        Assert.Equal((2, 8000, 0.5f, -0.5f), (clip.FrameCount, clip.Rate, MathF.Round(samples[0], 3), MathF.Round(samples[1], 3)));
        // Byte 30 lies inside the format chunk, whose content runs from byte 20 to 36.
        Assert.Null(AudioClip.FromBytes(wave[..30], "cut"));
        Assert.Null(AudioClip.FromBytes("OggS and nothing else"u8.ToArray(), "ogg"));
    }

    /// <summary>
    /// 0xFFFE says that the real encoding stands in the sub-format near the end of the format
    /// chunk, given here by inner. Float (3) is read there and 7 is refused, just as 6 and 7 are
    /// when given directly. A null sample means that a refusal is expected, with the reason in the
    /// log.
    /// </summary>
    [Theory]
    [InlineData(0xFFFE, 3, 1, 0.5f)]
    [InlineData(0xFFFE, 7, 1, null)]
    [InlineData(6, 0, 1, null)]
    [InlineData(7, 0, 1, null)]
    [InlineData(3, 0, 6, null, "can't be read: 6 channels")]
    public void A_wave_file_is_decoded_by_its_real_encoding_or_refused_with_the_reason(
        int encoding, byte inner, byte channels, float? sample, string reason = "encoding")
    {
        byte[] wave = [.. "RIFF"u8, 0, 0, 0, 0, .. "WAVEfmt "u8, 40, 0, 0, 0, (byte)encoding, (byte)(encoding >> 8), channels, 0,
            0x40, 0x1F, 0, 0, 0, 0, 0, 0, 4, 0, 32, 0, 22, 0, 32, 0, 0, 0, 0, 0, inner, .. new byte[15], .. "data"u8, 4, 0, 0, 0,
                .. BitConverter.GetBytes(0.5f)];
        AudioClip? clip = null;

        List<string> log = Logged(() => clip = AudioClip.FromBytes(wave, "odd"));

        // Clips hold 16 bit samples, so the float 0.5 from the file is compared after dividing by
        // 32768.
        Assert.Equal(sample, clip is null ? null : MathF.Round(clip.Samples[0] / 32768f, 3));
        Assert.Equal(sample is null, log.Exists(line => line.Contains(reason, StringComparison.Ordinal)));
    }

    [Fact]
    public void Samples_of_twelve_bits_take_two_bytes()
    {
        // Twelve bits are rounded up to two whole bytes, so the data is one sample, 0x4000, and
        // gives 16384 / 32768 = 0.5.
        byte[] wave = [.. "RIFF"u8, 0, 0, 0, 0, .. "WAVEfmt "u8, 16, 0, 0, 0, 1, 0, 1, 0, 0x40, 0x1F, 0, 0, 0, 0, 0, 0, 2, 0, 12, 0,
            .. "data"u8, 2, 0, 0, 0, 0, 0x40];

        Assert.Equal(0.5f, Assert.Single(AudioClip.FromBytes(wave, "old")!.Samples) / 32768f, 0.001f);
    }

    [Fact]
    public void The_file_driver_takes_sound_and_gives_a_recording()
    {
        string folder = Runtime.Folders.Temporary;
        string output = Path.Combine(folder, "heard.raw");
        string input = Path.Combine(folder, "spoken.raw");

        // The driver reads on while the device is being opened, which may take a while on a busy machine.
        File.WriteAllBytes(input, MemoryMarshal.AsBytes<float>([.. Enumerable.Repeat(0.25f, 30 * Rate)]));
        // The hints must be in place before Open, since SDL reads them when it starts its audio
        // driver.
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, output);
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_INPUT_FILE, input);
        try
        {
            Runtime.Sound.Open();
            Assert.True(Runtime.Sound.HasDevice);
            Source(Constant(1)).Play();
            long silence = new FileInfo(output).Length;
            AudioClip recording = Runtime.Microphone.Start(null, 1)!;
            // The driver runs on its own thread, so the test waits for both directions: 800
            // recorded samples, which are read below, and 40,000 more bytes of output, or 10,000
            // floats.
            Waiting.Until(() => Runtime.Microphone.Position >= 800 && new FileInfo(output).Length >= silence + 40_000);
            Runtime.Microphone.Stop();
            float[] samples = new float[800];
            recording.GetSamples(samples, 0);
            Assert.Equal(0.25f, samples.Max(), 0.01);
            Assert.False(Runtime.Microphone.IsRecording);
        }
        finally
        {
            // The device is closed before the output is read, and the driver hint is reset so that
            // later tests don't get the disk driver.
            Runtime.Sound.Dispose();
            SDL3.SDL_ResetHint(SDL3.SDL_HINT_AUDIO_DRIVER);
        }

        byte[] heard = File.ReadAllBytes(output);
        // The length is rounded down to whole floats of four bytes. An exact 1 shows that the clip
        // got past its fade to full level.
        Assert.Contains(1f, MemoryMarshal.Cast<byte, float>(heard.AsSpan(0, heard.Length & ~3)).ToArray());
    }

    /// <summary>
    /// Each call makes a new scene object, so several sources can play side by side.
    /// </summary>
    private static AudioSource Source(AudioClip clip)
    {
        AudioSource source = new SceneObject("source").AddComponent<AudioSource>();
        source.Clip = clip;
        return source;
    }

    /// <summary>
    /// Asks the mixer directly for two samples per moment, left and right, without running a frame.
    /// </summary>
    private float[] Mix(float seconds)
    {
        float[] heard = new float[(int)(seconds * Rate) * 2];
        Runtime.Sound.Mixer.Mix(heard);
        return heard;
    }

    /// <summary>The worst case for clicks: full level from the first sample to the last.</summary>
    private static AudioClip Constant(float seconds)
    {
        float[] samples = new float[(int)(seconds * Rate)];
        Array.Fill(samples, 1);
        return new AudioClip("constant", samples, samples.Length, 1, Rate);
    }

    /// <summary>Whole waves of 100 Hz.</summary>
    private static AudioClip Tone(float seconds, int rate)
    {
        float[] samples = [.. Enumerable.Range(0, (int)(seconds * rate)).Select(i => MathF.Sin(i * 2 * MathF.PI * 100 / rate))];
        return new AudioClip("tone", samples, samples.Length, 1, rate);
    }
}
