/*
 * Runs WWWSpeechManager against a real HTTP server on this machine, which stores voices and
 * answers the upload, token and recognition requests. The constructor wires the manager's events
 * to lists and its Update to each frame, so a test queues or records voices and then steps frames
 * with Until. What happened is read back from those lists, mostly as a string of state numbers
 * made by States. Dispose fails a test that logged an error, so failures a test provokes must be
 * logged at a lower level.
 */
using System.Collections.Concurrent;
using System.Text;
using Corelay.Demo.Server;
using Engine;
using VoiceState = Corelay.Platform.WWWSpeechManager.VoiceState;

namespace Client.Tests.Platform;

/// <summary>Voice messages between the client and the demo's web services.</summary>
[Collection("Runtime")]
public sealed class VoiceTests : IDisposable
{
    private const float SecondsPerFrame = 0.01f;

    /// <summary>
    /// 1600 samples are 0.2 s at 8000 Hz, the length that Record reports; s_long has 4800, so the
    /// clip's length tells which voice is playing.
    /// </summary>
    private static readonly byte[] s_short = Tones.AmrFile(Tones.Sine(1600, 0.5f));
    private static readonly byte[] s_long = Tones.AmrFile(Tones.Sine(4800, 0.5f));

    private readonly FileServer _server = new(Path.GetTempPath());
    /// <summary>
    /// Filled by the server, possibly from its own threads, while the test reads it.
    /// </summary>
    private readonly ConcurrentQueue<HttpRequest> _asked = [];
    private readonly TestRun _run = new(SecondsPerFrame);
    private readonly WWWSpeechManager _voices;
    private readonly List<(string Id, VoiceState State)> _changes = [];
    private readonly List<string> _recorded = [];
    private readonly List<string> _recognised = [];

    public VoiceTests()
    {
        DeploymentSettings.Current = new DeploymentSettings { RecognitionServer = Address, RecognitionSecret = "hush" };
        // Supplies the object that routines are started on. It is disabled, and the manager gets
        // its updates through Stepped instead.
        Main.main = new SceneObject("Main").AddComponent<Main>();
        Main.main.Enabled = false;
        _server.Voices.Asked += _asked.Enqueue;
        // 999 is the server that the manager asks when a voice is queued with server 0, as the
        // paths in the sweep test show.
        _server.Voices.Store("999", "a", s_short);
        _server.Voices.Store("999", "b", s_long);
        // Downloads without trouble but is not AMR, so it fails later than a missing voice does.
        _server.Voices.Store("999", "page", "<html>"u8.ToArray());
        // 2 MiB, more than the manager accepts as a voice; its download ends like that of a
        // missing one.
        _server.Voices.Store("999", "huge", new byte[2 << 20]);

        _voices = LogicManager.SpeechManager;
        (_voices.VoiceUploadURL, _voices.VoiceDownloadURL) = (Address + VoiceService.UploadPath, Address + VoiceService.DownloadPath);
        _voices.VoiceStateChanged += (id, state) => _changes.Add((id, state));
        _voices.VoiceVoiceRecogniton += (text, _) => _recognised.Add(text);
        // The return value decides whether the recording is kept. With several handlers the last
        // one's value counts, as with every multicast delegate, so a test can overrule this one by
        // adding its own.
        _voices.VoiceRecordEnd += (id, _) =>
        {
            _recorded.Add(id);
            return true;
        };
        _run.Stepped += _voices.Update;
    }

    private string Address => $"http://127.0.0.1:{_server.Port}";

    public void Dispose()
    {
        // Collected before the run is disposed, and checked only after both objects are released,
        // so a failed check leaks neither the server nor the run.
        string[] errors = [.. _run.Errors];
        _run.Dispose();
        _server.Dispose();
        Assert.Empty(errors);
    }

    [Fact]
    public void What_one_player_says_another_hears_at_full_level()
    {
        using var microphone = new FileMicrophone();
        Assert.True(_voices.LaunchRecord(1));
        // A second recording is refused while the first is still running.
        Assert.False(_voices.LaunchRecord(1));
        Until(() => _recognised.Count > 0 && _changes.Count == 3);
        string id = Assert.Single(_recorded);
        Assert.Equal(("420", "Hello, Mei!"), (States(id), _recognised[0]));

        // A second player on server 12, who has to fetch the voice from server 999 by its id.
        using var other = new WWWSpeechManager { AudioSource = new SceneObject("Other").AddComponent<AudioSource>() };
        (other.ServerID, other.VoiceDownloadURL) = ("12", _voices.VoiceDownloadURL);
        _run.Stepped += other.Update;
        other.QueueVoicePlay(id, 999);
        Until(() => other.AudioSource.IsPlaying);
        Assert.InRange(other.AudioSource.Clip!.Length, 1, 2);
        float[] heard = new float[4000];
        // Skips the first 2000 samples, a quarter of a second, and measures the next half second.
        // There 400 Hz gives 200 crossings, each worth 2 Hz, so the tolerance of 10 Hz allows for
        // five.
        other.AudioSource.Clip.GetSamples(heard, 2000);
        Assert.Equal(400, Tones.Measure(heard).Pitch, 10.0);
        Assert.InRange(Tones.Measure(heard).Level, 0.6, 1.1);
        _run.Until(() => other.GetVoiceState(id) == VoiceState.Ready);
    }

    [Fact]
    public void The_requests_are_those_that_the_services_expect()
    {
        (_voices.ServerID, _voices.VoiceRecognitionAPIId, _voices.VoiceRecognitionAPIKey) = ("河1", "app&1", "key");
        string id = Record();
        // Waits for the upload as well as the text, so the second recording begins only when the
        // first is finished.
        Until(() => _recognised.Count == 1 && States(id) == "420");
        Record();
        Until(() => _recognised.Count == 2);

        HttpRequest upload = _asked.First(request => request.Path == VoiceService.UploadPath);
        string boundary = upload.Headers.Single(h => h.StartsWith("Content-Type: multipart/", StringComparison.Ordinal)).Split('"')[1];
        Assert.Matches("^[1-9a-f][0-9a-f]+$", boundary);
        // Superset takes the expected part first: further headers are allowed, but these have to
        // be present.
        Assert.Superset(new HashSet<string> { "User-Agent: Qorvane Game Voice Manager", "Accept: */*", "Accept-Encoding: identity" },
            upload.Headers.ToHashSet());
        // Ends with the blank line that closes the part's headers, so the voice's bytes follow
        // directly. HTTP needs CRLF, whatever line endings the source is saved with.
        string form = $"""
            --{boundary}
            Content-Type: text/plain; charset="utf-8"
            Content-disposition: form-data; name="server"

            河1
            --{boundary}
            Content-Type: application/octet-stream
            Content-disposition: form-data; name="voice"; filename="{id}.amr"


            """.ReplaceLineEndings("\r\n");
        Assert.Equal([.. Encoding.UTF8.GetBytes(form), .. s_short, .. Encoding.UTF8.GetBytes($"\r\n--{boundary}--\r\n")], upload.Body);

        // Two recordings were recognised but only one token was requested, so the token is reused.
        // The secret travels in the body, not in the address.
        HttpRequest token = Assert.Single(_asked, request => request.Path == "/oauth/2.0/token");
        Assert.Equal(("grant_type=client_credentials", "client_id=key&client_secret=hush"),
            (token.Query, Encoding.UTF8.GetString(token.Body)));
        HttpRequest speech = _asked.Last(request => request.Path == "/server_api");
        Assert.Equal("lan=zh&cuid=app%261&token=t1", speech.Query);
        Assert.Contains("Content-Type: audio /amr;rate=8000", speech.Headers);
        Assert.Equal(s_short, speech.Body);
        Assert.False(_run.Logged("hush") || _run.Logged("t1"));
    }

    /// <summary>
    /// The text is the first result, and only when err_msg is exactly "success." with its full
    /// stop. Half of a surrogate pair becomes U+FFFD. A reply that is not JSON raises no event at
    /// all, hence null rather than an empty text.
    /// </summary>
    [Theory]
    [InlineData("""{"err_msg":"success.","result":["你好","hello"]}""", "你好")]
    [InlineData("""{"err_msg":"success.","result":[]}""", "")]
    [InlineData("""{"err_msg":"success.","result":7}""", "")]
    [InlineData("""{"err_msg":"success","result":["hello"]}""", "")]
    [InlineData("""{"err_msg":"success.","result":["hi\u6cb3\ud83d"]}""", "hi河\uFFFD")]
    [InlineData("busy", null)]
    public void Only_a_success_has_a_text(string reply, string? text)
    {
        _server.Voices.RecognitionReply = reply;
        Routine request = Main.main!.StartRoutine(_voices.getStrFromVoiceRecogniton("t1", "id", s_short));
        Until(() => request.IsDone);
        Assert.Equal(text, _recognised.SingleOrDefault());
    }

    [Fact]
    public void The_secret_does_not_leave_the_machine_in_the_clear()
    {
        DeploymentSettings.Current = DeploymentSettings.Current with { RecognitionServer = "http://speech.example" };
        // The routine ends at its first step, before any request. Plain HTTP works in the other
        // tests, where the address is this machine's own.
        Assert.False(_voices.getStrAccessToken("id", s_short).MoveNext());
        Assert.True(_run.Logged("HTTPS"));
    }

    /// <summary>
    /// An id that contains path or query characters is refused without a download and ends as "1"
    /// alone. The constructor does not store mei-tune, so the server has to supply it.
    /// </summary>
    [Theory]
    [InlineData("a", null, "35372")]
    [InlineData("mei-tune", null, "35372")]
    [InlineData("page", null, "3532")]
    [InlineData("gone", null, "351")]
    [InlineData("huge", null, "351")]
    [InlineData("silent", null, "351")]
    [InlineData("a", "", "351")]
    [InlineData("a", "file:///", "351")]
    [InlineData("../999/a", null, "1")]
    [InlineData("a.amr?", null, "1")]
    public void Whatever_becomes_of_one_voice_the_next_is_heard(string id, string? address, string states)
    {
        string usual = _voices.VoiceDownloadURL;
        // The server accepts this request but never replies, so only the short time limit of 0.05
        // s ends it.
        _server.Faults = new() { Path = "silent", Silent = true };
        (_voices.VoiceDownloadURL, _voices.SecondsPerTransfer) = (address ?? usual, id == "silent" ? 0.05f : 30);
        // The address and time limit are put back before a frame runs, so the manager has to take
        // the address at this call for the bad ones to have an effect.
        _voices.QueueVoicePlay(id, 0);
        (_voices.VoiceDownloadURL, _voices.SecondsPerTransfer) = (usual, 30);
        _voices.QueueVoicePlay("b", 0);
        // Queued twice but played once: the states of "b" show a single pass.
        _voices.QueueVoicePlay("b", 0);
        Until(() => States("b").EndsWith('2'));
        Assert.Equal((states, "35372"), (States(id), States("b")));
    }

    [Theory]
    [InlineData(VoiceState.Downloading, "350")]
    [InlineData(VoiceState.Decoding, "3532")]
    [InlineData(VoiceState.Playing, "35372")]
    public void A_voice_that_is_taken_back_is_not_played_as_the_next(VoiceState when, string states)
    {
        _voices.QueueVoicePlay("a", 0);
        _voices.QueueVoicePlay("b", 0);
        Until(() => _voices.GetVoiceState("a") == when);
        _voices.DequeueVoicePlay("a");
        // The sound stops within the call, not on the next frame.
        Assert.False(_voices.AudioSource!.IsPlaying);
        Until(() => _voices.AudioSource.IsPlaying);
        // 4800 samples identify "b"; if the clip of "a" had been left in the source, it would have
        // 1600.
        Assert.Equal((4800, states, "3537"), (_voices.AudioSource.Clip!.FrameCount, States("a"), States("b")));
    }

    [Fact]
    public void Voices_and_failures_are_remembered_until_the_sweep()
    {
        // The first frame sweeps, too, and a quick answer could be there before it.
        _run.Frames(1);
        // The second round has to manage without requests, for the failed voice too. After 71 s
        // the sweep has forgotten both, so the third asks again, which makes four requests in all.
        foreach (int seconds in (int[])[0, 0, 71])
        {
            _run.Advance(seconds);
            _changes.Clear();
            _voices.QueueVoicePlay("gone", 0);
            _voices.QueueVoicePlay("a", 0);
            Until(() => States("a").EndsWith('2'));
        }
        Assert.Equal(["/voice/999/gone.amr", "/voice/999/a.amr", "/voice/999/gone.amr", "/voice/999/a.amr"], _asked.Select(r => r.Path));
    }

    [Fact]
    public void Each_recording_is_posted_once_and_a_failure_is_its_own()
    {
        // Only the first upload is turned down. Three requests for three recordings show that it
        // is not tried again.
        _server.Faults = new() { Path = VoiceService.UploadPath, BusyTries = 1 };
        string[] ids = [Record(), Record(), Record()];
        // Uploads run in the order of recording, so when the last is done the others are as well.
        Until(() => States(ids[2]).EndsWith('0'));
        Assert.Equal(["41", "420", "420"], ids.Select(States));
        Assert.Equal(3, _server.Requests.Count(request => request == $"POST {VoiceService.UploadPath}"));
    }

    [Theory]
    [InlineData(false, 0, "3720")]
    [InlineData(false, 1, "3721")]
    [InlineData(true, 0, "35720")]
    public void A_recording_that_is_queued_at_once_is_heard_and_uploaded(bool byItsHandler, int failures, string states)
    {
        _server.Faults = new() { Path = VoiceService.UploadPath, BusyTries = failures };
        _voices.VoiceRecordEnd += (id, _) =>
        {
            // Here the voice is queued while the recording is still being handed over; the call
            // after Record then finds it queued already and must not play it twice.
            if (byItsHandler)
                _voices.QueueVoicePlay(id, 0);
            return true;
        };
        string id = Record();
        _voices.QueueVoicePlay(id, 0);
        Until(() => States(id)[^1] is '0' or '1');
        Assert.Equal(states, States(id));
    }

    [Fact]
    public void A_recording_that_the_last_handler_refuses_leaves_no_trace()
    {
        // Added after the constructor's handler, which still notes the id, so Record can return
        // it.
        _voices.VoiceRecordEnd += (_, _) => false;
        string id = Record();
        _run.Frames(3);
        Assert.Equal((VoiceState.Undefined, ""), (_voices.GetVoiceState(id), States(id)));
    }

    /// <summary>The clock only runs while a voice plays, or a slow server would bring on the sweep that forgets voices.</summary>
    private void Until(Func<bool> isSo)
    {
        _run.Until(() =>
        {
            _run.Runtime.Clock.ManualStep = _voices.AudioSource!.IsPlaying ? SecondsPerFrame : 0;
            return isSo();
        });
        // Restored so that waits made directly on the run, such as the one for the end of playing,
        // see time pass.
        _run.Runtime.Clock.ManualStep = SecondsPerFrame;
    }

    /// <summary>
    /// One digit per change, in the order they were raised; this is readable only while the values
    /// of VoiceState stay below 10.
    /// </summary>
    private string States(string id) => string.Concat(_changes.Where(change => change.Id == id).Select(change => (int)change.State));

    /// <summary>As the recorder hands it over: in a longer array that it uses again.</summary>
    private string Record()
    {
        // The three extra bytes lie beyond the given length and must not be uploaded.
        byte[] pooled = [.. s_short, 1, 2, 3];
        _voices.OnVoiceRecordComplete(pooled, s_short.Length, 0.2f);
        // Wiped at once, so the manager has to copy the bytes before OnVoiceRecordComplete
        // returns.
        Array.Clear(pooled);
        // Relies on VoiceRecordEnd being raised within that call.
        return _recorded[^1];
    }
}
