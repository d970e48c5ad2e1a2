using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Faults to choose from. They hold for every address that contains <see cref="Path"/>.</summary>
public sealed class FileFaults
{
    public string Path { get; set; } = "";

    /// <summary>Answers 503 to so many first tries of each file.</summary>
    public int BusyTries { get; set; }

    /// <summary>The seconds that those answers ask for in "Retry-After"; null leaves the header out.</summary>
    public int? RetryAfter { get; set; }

    /// <summary>Takes the request and never answers.</summary>
    public bool Silent { get; set; }

    /// <summary>Closes the connection in the middle of a file.</summary>
    public bool CutOff { get; set; }

    /// <summary>Changes a byte in the middle of a file.</summary>
    public bool Damaged { get; set; }
}

/// <summary>
/// The demo's web services on the loopback address: the packed files with their version service, the photo service, the news,
/// the places that take telemetry and error reports, and "/echo", which answers a form with itself.
/// </summary>
public sealed class FileServer : IDisposable
{
    private readonly string _root;
    private readonly TcpListener _listener;
    private readonly CancellationTokenSource _stop = new();
    private readonly ConcurrentDictionary<string, int> _tries = [];

    /// <param name="root">What the packer wrote for the server.</param>
    /// <param name="port">0 takes a free one.</param>
    public FileServer(string root, int port = 0)
    {
        _root = Path.GetFullPath(root);
        Photos = new PhotoStore(id => FindPacked($"icons/photos/{id}.png") is { } file ? File.ReadAllBytes(file) : null);
        _listener = new TcpListener(IPAddress.Loopback, port);
        _listener.Start();
        _ = AcceptAsync();
    }

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    public FileFaults Faults { get; set; } = new();

    public VoiceService Voices { get; } = new();

    public PhotoStore Photos { get; }

    /// <summary>Every request so far, as method and path.</summary>
    public ConcurrentQueue<string> Requests { get; } = [];

    /// <summary>What clients reported: the path and the form they sent.</summary>
    public ConcurrentQueue<(string Path, string Form)> Reports { get; } = [];

    /// <summary>A file of the game by its logical path, for services that read the same tables as the client.</summary>
    public byte[] ReadPacked(string path) => File.ReadAllBytes(FindPacked(path) ?? throw new FileNotFoundException($"{path} isn't packed"));

    public void Dispose()
    {
        _stop.Cancel();
        _listener.Dispose();
    }

    private string? FindPacked(string path) =>
        Directory.EnumerateFiles(_root, ResourceName.Of(path), SearchOption.AllDirectories).FirstOrDefault();

    private async Task AcceptAsync()
    {
        while (!_stop.IsCancellationRequested)
        {
            TcpClient socket;
            try
            {
                socket = await _listener.AcceptTcpClientAsync(_stop.Token);
            }
            catch (Exception e) when (e is OperationCanceledException or SocketException or ObjectDisposedException)
            {
                return;
            }
            _ = ServeAsync(socket);
        }
    }

    private async Task ServeAsync(TcpClient socket)
    {
        using (socket)
        {
            socket.NoDelay = true;
            try
            {
                await new HttpConnection(socket).ServeAsync(AnswerAsync, _stop.Token);
            }
            catch (Exception e) when (e is IOException or OperationCanceledException)
            {
                // The client went away, or the server does.
            }
        }
    }

    private async Task<HttpReply> AnswerAsync(HttpRequest request)
    {
        Requests.Enqueue($"{request.Method} {request.Path}");
        FileFaults faults = request.Path.Contains(Faults.Path, StringComparison.Ordinal) ? Faults : new FileFaults();
        if (faults.Silent)
            await Task.Delay(Timeout.Infinite, _stop.Token);
        if (_tries.AddOrUpdate(request.Path, 1, (_, tries) => tries + 1) <= faults.BusyTries)
            return new HttpReply(503, [], RetryAfter: faults.RetryAfter);
        HttpReply reply = Answer(request);
        if (faults.Damaged && reply.Content.Length > 0)
            reply.Content[reply.Content.Length / 2] ^= 0x55;
        return faults.CutOff ? reply with { CutAfter = reply.Content.Length / 2 } : reply;
    }

    private HttpReply Answer(HttpRequest request)
    {
        if (Voices.Answer(request) is { } voiceReply)
            return voiceReply;
        if (request is { Method: "POST", Path: PhotoStore.Address })
            return Photos.Answer(request);
        if (request is { Method: "POST", Path: "/echo" })
            return new HttpReply(200, request.Body);
        if (request.Method == "POST")
        {
            Reports.Enqueue((request.Path, Encoding.UTF8.GetString(request.Body)));
            return HttpReply.Text("""{"ret":0}""");
        }
        if (request.Path == "/news")
            return FindPacked("web/news.json") is { } news ? new HttpReply(200, File.ReadAllBytes(news)) : HttpReply.NotFound;
        if (request.Path == "/res/version.php")
            return Directory.EnumerateFiles(_root, "ResVersion", SearchOption.AllDirectories).FirstOrDefault() is { } version
                ? new HttpReply(200, File.ReadAllBytes(version))
                : HttpReply.NotFound;
        string file = Path.GetFullPath(Path.Join(_root, request.Path));
        return file.StartsWith(_root + Path.DirectorySeparatorChar, StringComparison.Ordinal) && File.Exists(file)
            ? new HttpReply(200, File.ReadAllBytes(file))
            : HttpReply.NotFound;
    }
}
