/*
 * Checks the voice path from samples to AMR bytes and back, mostly with tones from Tones, and
 * recording with FileMicrophone in the microphone's place. The codec works in frames of 160
 * samples, 0.02 s at 8000 per second, and the expected lengths follow from that. A recording test
 * needs its TestRun first, since FileMicrophone writes into a folder of the current runtime.
 */
using Engine;

namespace Client.Tests.Platform;

/// <summary>The recorder and the codec.</summary>
[Collection("Runtime")]
public class CodecTests
{
    /// <summary>
    /// The head has 6 bytes and a full frame 32, and a begun frame is filled up: 161 samples need
    /// two frames, so 6 + 2 * 32 = 70.
    /// </summary>
    [Theory]
    [InlineData(10, 38)]
    [InlineData(161, 70)]
    [InlineData(40_000, 8006)]
    public void A_file_is_a_head_and_whole_frames(int samples, int bytes)
    {
        byte[] file = Tones.AmrFile(Tones.Sine(samples, 0.5f));
        Assert.Equal(bytes, file.Length);
        Assert.Equal("#!AMR\n<"u8, file.AsSpan(0, 7));
    }

    [Fact]
    public void Samples_beyond_full_scale_are_clipped_and_do_not_wrap()
    {
        float[] heard = new float[8000];
        Tones.Codec.DecodePCMF32(Tones.AmrFile(Tones.Sine(8000, 1.5f)), heard);
        Assert.Equal(400, Tones.Measure(heard[1600..]).Pitch, 10.0);
    }

    /// <summary>
    /// 7C is a whole frame of one byte and 44 starts one of 6, so the first row gives 3 * 160
    /// samples. 3C wants 32 bytes, and 4C has no valid frame type.
    /// </summary>
    [Theory]
    [InlineData("2321414D520A" + "7C" + "440000000000" + "7C", 480)]
    [InlineData("2321414D520A" + "7C" + "3C0000", 160)]
    [InlineData("2321414D520A" + "7C" + "4C7C7C", 160)]
    [InlineData("2321414D520A", 0)]
    [InlineData("3C68746D6C3E7C7C", 0)]
    [InlineData("", 0)]
    public void Decoding_stops_at_what_is_no_whole_frame(string file, int samples)
    {
        using var speecher = new Speecher(Tones.Codec);
        // The 40 zero bytes lie beyond the length passed in. If they were read all the same, they
        // would complete the cut frame of the second row.
        Assert.Equal(samples, speecher.DecodeVoice([.. Convert.FromHexString(file), .. new byte[40]], file.Length / 2)?.FrameCount ?? 0);
    }

    [Fact]
    public void A_damaged_voice_is_refused_or_gives_sound_of_its_own_length()
    {
        const int SamplesPerFrame = 160;
        using var speecher = new Speecher(Tones.Codec);
        byte[] voice = Tones.AmrFile(Tones.Sine(1600, 0.5f));
        var dice = new Random(1);
        Endurance.WithoutGrowth(few: 500, full: 200_000, _ =>
        {
            byte[] file = Mutation.Of(voice, dice);
            // The shortest frame is one byte.
            Assert.InRange(speecher.DecodeVoice(file, file.Length)?.FrameCount ?? 1, 1, file.Length * SamplesPerFrame);
        });
        Assert.Equal(1600, speecher.DecodeVoice(voice, voice.Length)!.FrameCount);
    }

    [Fact]
    public void A_file_of_empty_frames_cannot_fill_the_memory()
    {
        using var speecher = new Speecher(Tones.Codec);
        // Decoded in full, 1,048,576 frames of 160 samples would take about 671 MB as floats.
        byte[] file = [.. "#!AMR\n"u8, .. Enumerable.Repeat((byte)0x7C, 1 << 20)];
        Assert.Equal(300, speecher.DecodeVoice(file, file.Length)!.Length);
    }

    /// <summary>
    /// The peak sets the factor: 0.5 is doubled to 1, while 0.9 is left alone. Silence has no peak
    /// to divide by and stays as it is. Values that aren't finite become 0 and don't count as the
    /// peak.
    /// </summary>
    [Theory]
    [InlineData(new[] { 0.25f, -0.5f }, new[] { 0.5f, -1 })]
    [InlineData(new[] { 0.9f, 0.1f }, new[] { 0.9f, 0.1f })]
    [InlineData(new[] { 0f, 0f }, new[] { 0f, 0f })]
    [InlineData(new[] { float.NaN, float.PositiveInfinity, 0.5f }, new[] { 0f, 0f, 1f })]
    public void Only_a_quiet_recording_is_raised(float[] samples, float[] expected)
    {
        Speecher.RaiseLevel(samples);
        Assert.Equal(expected, samples);
    }

    [Fact]
    public void The_pool_gives_the_first_that_fits_and_a_miss_drops_the_oldest()
    {
        var pool = new BufferPool<byte>();
        pool.GiveBack(new byte[100]);
        pool.GiveBack(new byte[300]);
        // 200 passes over the 100 and takes the 300. 400 fits nothing, so a new array is made and
        // the 100 is dropped, which is why 50 gets a new one too.
        Assert.Equal((300, 400, 50), (pool.Take(200).Length, pool.Take(400).Length, pool.Take(50).Length));
    }

    [Fact]
    public void A_cancelled_recording_is_dropped_and_a_long_frame_loses_nothing()
    {
        using var run = new TestRun();
        using var microphone = new FileMicrophone();
        using var speecher = new Speecher();
        List<(AudioClip Clip, float Seconds)> recorded = [];
        speecher.RecordComplete += (file, length, seconds) => recorded.Add((speecher.DecodeVoice(file, length)!, seconds));

        speecher.StartVoiceRecording(5);
        run.Until(() => run.Runtime.Microphone.Position > 0);
        speecher.EndVoiceRecording(cancel: true);

        speecher.StartVoiceRecording(1);
        speecher.StartVoiceRecording(100);
        run.Until(() => run.Runtime.Microphone.Position >= 16_000);
        run.Frames(5);
        // Until here nothing has called Update, which stands for one long frame. All 16,000
        // samples, 2 s, must still come out.
        run.Stepped += speecher.Update;
        run.Until(() => recorded.Count > 0);
        Assert.Equal((16_000, 2f), (Assert.Single(recorded).Clip.FrameCount, recorded[0].Seconds));
        Assert.False(run.Runtime.Microphone.IsRecording);
    }

    [Theory]
    [InlineData(true, "libpulse0")]
    [InlineData(false, "libopencore-amrnb0")]
    public void Without_microphone_or_codec_one_line_says_what_to_install(bool hasCodec, string package)
    {
        using var run = new TestRun();
        using var microphone = new FileMicrophone(hasCodec ? "none" : "disk");
        using var voices = new WWWSpeechManager(new Speecher(hasCodec ? Tones.Codec : Corelay.Formats.AmrCodec.Load("no-such-library")));
        voices.VoiceRecordBegin += () => Assert.Fail("Nothing is recorded.");
        // Both calls run, since the first gives false, yet just one line may be logged.
        Assert.False(voices.LaunchRecord(10) || voices.LaunchRecord(10));
        Assert.Contains(package, Assert.Single(run.Entries).Text);
    }
}
