/*
 * Tests the settings store and web requests against real files and a real HTTP listener. Start
 * makes a runtime over the temporary folder of the test, so a second call within a test stands for
 * the next run of a program and sees what the first one saved. SmallServer answers in the
 * background while the test waits for its request, and chooses the reply by the path.
 */
using System.Net;
using System.Net.Sockets;

namespace Engine.Tests.Core;

/// <summary>
/// xUnit does not run tests that share a collection name at the same time.
/// </summary>
[Collection("Runtime")]
public sealed class ServiceTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("engine-test-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Settings_outlive_a_run_and_a_damaged_file_is_put_aside()
    {
        using (Runtime first = Start())
        {
            first.Settings.SetInt("sound", 1);
            first.Settings.SetText("name", "小河");
            first.Settings.SetText("gone", "x");
            first.Settings.Delete("gone");
            first.Frame();
        }

        // The pattern does not match .settings.lock, whose name begins with a dot, so that file
        // can't disturb Single or the count below.
        string file = Directory.GetFiles(_folder, "settings*").Single();
        // The stored name is a text and no number, so GetInt gives the fallback, 7.
        using (Runtime second = Start())
            Assert.Equal((1, "小河", false, 7), (second.Settings.GetInt("sound"), second.Settings.GetText("name"),
                second.Settings.Has("gone"), second.Settings.GetInt("name", 7)));

        // The misspelt word makes the JSON invalid. The one log line about it must not quote the
        // content of the file.
        File.WriteAllText(file, """{ "sound": flase, "password": "secret" }""");
        using Runtime third = Start();
        List<string> logged = [];
        third.Log.Written += entry => logged.Add(entry.Text);
        Assert.False(third.Settings.Has("sound"));
        Assert.DoesNotContain("secret", Assert.Single(logged), StringComparison.Ordinal);
        third.Settings.SetInt("sound", 2);
        third.Frame();
        Assert.Equal(2, Directory.GetFiles(_folder, "settings*").Length);
    }

    [Fact]
    public void Settings_keep_what_another_program_has_stored_meanwhile()
    {
        string file = Path.Combine(_folder, "settings.stored.json");
        using (Runtime first = Start())
        {
            first.Settings.SetInt("ours", 1);
            // While this handle holds the lock file, the frame cannot save. The handle closes
            // before the runtime does, so the save at disposal gets through and has to merge with
            // the file written meanwhile.
            using (File.Open(Path.Combine(_folder, ".settings.lock"), FileMode.Create, FileAccess.Write, FileShare.None))
            {
                first.Frame();
                Assert.False(File.Exists(file));
                File.WriteAllText(file, """{ "theirs": "2" }""");
            }
        }
        using Runtime second = Start();
        Assert.Equal((1, 2), (second.Settings.GetInt("ours"), second.Settings.GetInt("theirs")));
    }

    [Fact]
    public void Settings_that_cannot_be_read_are_never_overwritten()
    {
        string file = Path.Combine(_folder, "settings.stored.json");
        File.WriteAllText(file, """{ "precious": "1" }""");
        // The runtime is disposed first and this handle last, so the final save also meets a file
        // it cannot read.
        using (File.Open(file, FileMode.Open, FileAccess.Write, FileShare.None))
        using (Runtime runtime = Start())
            runtime.Settings.SetInt("other", 2);
        // The old content may stay in place or move to another file, as long as the folder still
        // has it.
        Assert.Contains(Directory.GetFiles(_folder), kept => File.ReadAllText(kept).Contains("precious", StringComparison.Ordinal));
    }

    /// <summary>
    /// The reply to /long has 200 characters against a limit of 100 bytes, and /slow gets no reply
    /// within 0.05 s; both leave status 0 and no text. A 404 keeps the status and the text of the
    /// server.
    /// </summary>
    [Theory]
    [InlineData("/hello", WebResult.Success, 200, "GET /hello")]
    [InlineData("/missing", WebResult.ProtocolError, 404, "nothing here")]
    [InlineData("/long", WebResult.DataError, 0, "")]
    [InlineData("/slow", WebResult.ConnectionError, 0, "")]
    public void A_web_request_tells_how_it_ended(string path, WebResult result, int status, string text)
    {
        using Runtime runtime = Start();
        using var server = new SmallServer();
        using WebRequest request = WebRequest.Get(server.Address + path);
        (request.MaxBytes, request.TimeoutSeconds) = (100, path == "/slow" ? 0.05f : 30);
        request.SendAndWait();
        Assert.Equal(
            (result, status, text, result == WebResult.Success), (request.Result, request.Status, request.Text, request.Error is null));
    }

    [Fact]
    public void A_request_carries_exactly_its_headers_and_replies_arrive_at_the_start_of_a_frame()
    {
        using Runtime runtime = Start();
        using var server = new SmallServer();
        using WebRequest request =
            WebRequest.Post($"{server.Address}/echo", "body"u8.ToArray(), [new("Content-Type", "text/odd"), new("X-Sign", "7")]).Send();
        Waiting.Until(() => request.IsDone);

        Assert.Equal("POST /echo text/odd 7 body", request.Text);
        using WebRequest get = WebRequest.Get($"{server.Address}/echo", [new("X-Sign", "8")]).SendAndWait();
        // A GET without a content type leaves that place empty, hence two spaces, and the empty
        // body leaves the one at the end.
        Assert.Equal("GET /echo  8 ", get.Text);
    }

    [Fact]
    public void A_form_may_carry_a_file()
    {
        using Runtime runtime = Start();
        using var server = new SmallServer();
        using WebRequest request =
            WebRequest.PostParts($"{server.Address}/echo", [new("role", "7"), new("photo", [65, 66], "me.png", "image/png")]).SendAndWait();
        Assert.StartsWith("POST /echo multipart/form-data", request.Text, StringComparison.Ordinal);
        // Bytes 65 and 66 are "AB". The class [\s\S] also matches line breaks, which a dot would
        // not. The pattern fixes the order too: the content type comes before the file name.
        Assert.Matches("name=role\r\n\r\n7[\\s\\S]*image/png[\\s\\S]*filename=me.png[\\s\\S]*AB", request.Text);
    }

    [Fact]
    public void Files_are_read_by_address()
    {
        using Runtime runtime = Start();
        // In a URL, a percent sign starts an escape and # starts a fragment, so the path has to be
        // taken literally to find this file.
        File.WriteAllText(Path.Combine(_folder, "100% C#.txt"), "found");
        Assert.Equal("found", WebRequest.Get($"file://{_folder}/100% C#.txt").SendAndWait().Text);
        Assert.Equal(WebResult.ConnectionError, WebRequest.Get($"file://{_folder}/none.txt").SendAndWait().Result);
    }

    private Runtime Start() => new(new RuntimeOptions { DataFolder = _folder, ManualStep = 0.1f });

    /// <summary>Answers on the loopback address what the path asks for.</summary>
    private sealed class SmallServer : IDisposable
    {
        private readonly HttpListener _listener;

        public SmallServer()
        {
            _listener = Listen();
            Address = _listener.Prefixes.Single().TrimEnd('/');
            // Runs on without being awaited. It uses _listener, which therefore has to be set and
            // started before.
            _ = Answer();
        }

        public string Address { get; }

        public void Dispose() => _listener.Close();

        /// <summary>This listener can't choose a free port itself, and another program may take the one that was found for it.</summary>
        private static HttpListener Listen(int tries = 5)
        {
            var listener = new HttpListener();
            // Port 0 lets the system pick a free port. The probe must be closed before the
            // listener starts, or it would still hold that port.
            using (var probe = new TcpListener(IPAddress.Loopback, 0))
            {
                probe.Start();
                listener.Prefixes.Add($"http://{probe.LocalEndpoint}/");
            }

            // At the last try the filter no longer matches and the exception leaves the method, so
            // there are at most five attempts by default.
            try
            {
                listener.Start();
                return listener;
            }
            catch (HttpListenerException) when (tries > 1)
            {
                return Listen(tries - 1);
            }
        }

        private async Task Answer()
        {
            while (_listener.IsListening)
            {
                HttpListenerContext context;
                try
                {
                    // Closing the listener makes the pending call throw, which ends the loop.
                    context = await _listener.GetContextAsync();
                }
                catch (Exception e) when (e is HttpListenerException or ObjectDisposedException)
                {
                    return;
                }

                HttpListenerRequest request = context.Request;
                string path = request.Url!.AbsolutePath;
                // The request is left without a reply, so the client runs into its time limit.
                if (path == "/slow")
                    continue;
                string reply = path switch
                {
                    "/missing" => "nothing here",
                    "/long" => new string('x', 200),
                    "/echo" => $"{request.HttpMethod} /echo {request.ContentType} {request.Headers["X-Sign"]} "
                        + await new StreamReader(request.InputStream).ReadToEndAsync(),
                    _ => $"{request.HttpMethod} {path}",
                };
                context.Response.StatusCode = path == "/missing" ? 404 : 200;
                context.Response.Close(System.Text.Encoding.UTF8.GetBytes(reply), willBlock: false);
            }
        }
    }
}
