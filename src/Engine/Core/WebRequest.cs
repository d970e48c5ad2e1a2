using System.Net.Http.Headers;

namespace Engine;

public enum WebResult
{
    InProgress,
    Success,
    ConnectionError,

    /// <summary>The server answered with a status of 400 or more.</summary>
    ProtocolError,

    /// <summary>The reply is larger than allowed, or not the image or sound that was asked for.</summary>
    DataError,
}

/// <summary>One part of a multipart form: a field, or a file when it has a file name.</summary>
public sealed record WebPart(string Name, byte[] Bytes, string? FileName = null, string? ContentType = null)
{
    public WebPart(string name, string text) : this(name, System.Text.Encoding.UTF8.GetBytes(text)) { }
}

/// <summary>One HTTP, HTTPS or file request. Wait for it in a routine; it runs on other threads.</summary>
public sealed class WebRequest : IWaitable, IDisposable
{
    private static readonly HttpClient s_client = new(new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(5) })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    private readonly CancellationTokenSource _cancellation = new();
    private readonly HttpMethod _method;
    private readonly HttpContent? _body;
    private readonly List<KeyValuePair<string, string>> _headers = [];
    private Func<byte[], string, EngineObject?>? _decode;
    private EngineObject? _decoded;
    private Task<Reply>? _work;

    private WebRequest(string url, HttpMethod method, HttpContent? body = null) => (Url, _method, _body) = (url, method, body);

    public string Url { get; }

    /// <summary>The address without the part after "?", for logs.</summary>
    public string SafeUrl => Url.Split('?')[0];

    /// <summary>0: no limit.</summary>
    public float TimeoutSeconds { get; set; } = 30;

    public long MaxBytes { get; set; } = 256 << 20;

    public bool IsDone => Result != WebResult.InProgress;

    /// <summary>0 to 1 of the reply, as far as the server tells its length.</summary>
    public float Progress { get; private set; }

    /// <summary>Null when all went well.</summary>
    public string? Error { get; private set; }

    public WebResult Result { get; private set; }

    public int Status { get; private set; }

    public byte[] Bytes { get; private set; } = [];

    /// <summary>The reply as UTF-8, without a byte-order mark.</summary>
    public string Text => System.Text.Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');

    /// <summary>The reply as a texture; null when it is none.</summary>
    public Texture? Texture => (_decoded ??= Result == WebResult.Success ? Texture.FromBytes(Bytes, NameOfFile) : null) as Texture;

    public AudioClip? AudioClip => (_decoded ??= Result == WebResult.Success ? AudioClip.FromBytes(Bytes, NameOfFile) : null) as AudioClip;

    private string NameOfFile => Path.GetFileNameWithoutExtension(SafeUrl);

    public static WebRequest Get(string url, IEnumerable<KeyValuePair<string, string>>? headers = null)
    {
        var request = new WebRequest(url, HttpMethod.Get);
        request._headers.AddRange(headers ?? []);
        return request;
    }

    /// <summary>Like <see cref="Get"/>, but the texture is decoded on the way, not in the frame that reads it.</summary>
    public static WebRequest GetTexture(string url) =>
        new(url, HttpMethod.Get) { _decode = (bytes, name) => Texture.FromBytes(bytes, name) };

    public static WebRequest GetAudioClip(string url) => new(url, HttpMethod.Get) { _decode = SoundFile.Read };

    /// <summary>URL-encoded fields.</summary>
    public static WebRequest PostForm(string url, IEnumerable<KeyValuePair<string, string>> fields) =>
        new(url, HttpMethod.Post, new FormUrlEncodedContent(fields));

    /// <summary>Bytes with exactly these headers.</summary>
    public static WebRequest Post(string url, byte[] body, IEnumerable<KeyValuePair<string, string>>? headers = null)
    {
        var request = new WebRequest(url, HttpMethod.Post, new ByteArrayContent(body));
        request._headers.AddRange(headers ?? []);
        return request;
    }

    public static WebRequest PostParts(string url, IEnumerable<WebPart> parts)
    {
        var form = new MultipartFormDataContent();
        foreach (WebPart part in parts)
        {
            var content = new ByteArrayContent(part.Bytes);
            if (part.ContentType is not null)
                content.Headers.ContentType = MediaTypeHeaderValue.Parse(part.ContentType);
            if (part.FileName is null)
                form.Add(content, part.Name);
            else
                form.Add(content, part.Name, part.FileName);
        }

        return new WebRequest(url, HttpMethod.Post, form);
    }

    /// <summary>Starts it; a routine that yields the request starts it too.</summary>
    public WebRequest Send()
    {
        if (_work is not null || IsDone)
            return this;
        Runtime runtime = Runtime.Current;
        if (TimeoutSeconds > 0)
            _cancellation.CancelAfter(TimeSpan.FromSeconds(TimeoutSeconds));
        _work = Task.Run(Work);
        runtime.PostAfter(_work, () => Take(_work.Result));
        return this;
    }

    /// <summary>Starts it and blocks until it is done.</summary>
    public WebRequest SendAndWait()
    {
        Send();
        if (!IsDone)
            Take(_work!.GetAwaiter().GetResult());
        return this;
    }

    /// <summary>Ends at once, with an error.</summary>
    public void Cancel()
    {
        if (IsDone)
            return;
        _cancellation.Cancel();
        Take(new Reply(WebResult.ConnectionError, "Cancelled"));
    }

    /// <summary>Cancels it if it still runs. What was received stays readable.</summary>
    public void Dispose()
    {
        Cancel();
        _body?.Dispose();
    }

    private void Take(Reply reply)
    {
        if (IsDone)
            return;
        (Error, Status, Bytes, _decoded, Progress) = (reply.Error, reply.Status, reply.Bytes, reply.Decoded, 1);
        Result = reply.Result;
    }

    private async Task<Reply> Work()
    {
        try
        {
            Reply reply = Url.StartsWith("file://", StringComparison.OrdinalIgnoreCase) ? await ReadFile() : await Exchange();
            if (_decode is null || reply.Result != WebResult.Success)
                return reply;
            reply.Decoded = _decode(reply.Bytes, NameOfFile);
            return reply.Decoded is null ? reply with { Result = WebResult.DataError, Error = "The reply can't be decoded" } : reply;
        }
        catch (OperationCanceledException)
        {
            return new Reply(WebResult.ConnectionError, $"No complete reply within {TimeoutSeconds} s");
        }
        catch (InvalidDataException e)
        {
            return new Reply(WebResult.DataError, e.Message);
        }
        catch (Exception e)
        {
            return new Reply(WebResult.ConnectionError, Log.Reason(e));
        }
    }

    private async Task<Reply> ReadFile()
    {
        // The path stands there as it is: folders may be called "C#" or "100%".
        string path = Url["file://".Length..];
        await using FileStream file = File.OpenRead(OperatingSystem.IsWindows() ? path.TrimStart('/') : path);
        return new Reply(WebResult.Success, null, 200, await ReadAll(file, file.Length));
    }

    private async Task<Reply> Exchange()
    {
        using var message = new HttpRequestMessage(_method, Url) { Content = _body };
        foreach ((string name, string value) in _headers)
        {
            if (!message.Headers.TryAddWithoutValidation(name, value))
                _body?.Headers.TryAddWithoutValidation(name, value);
        }

        using HttpResponseMessage response =
            await s_client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, _cancellation.Token);
        await using Stream content = await response.Content.ReadAsStreamAsync(_cancellation.Token);
        byte[] bytes = await ReadAll(content, response.Content.Headers.ContentLength ?? 0);
        int status = (int)response.StatusCode;
        return status < 400
            ? new Reply(WebResult.Success, null, status, bytes)
            : new Reply(WebResult.ProtocolError, $"{status} {response.ReasonPhrase}", status, bytes);
    }

    private async Task<byte[]> ReadAll(Stream stream, long expected)
    {
        if (expected > MaxBytes)
            throw TooLong();
        using var all = new MemoryStream((int)expected);
        byte[] block = new byte[64 << 10];
        for (int read; (read = await stream.ReadAsync(block, _cancellation.Token)) > 0;)
        {
            if (all.Length + read > MaxBytes)
                throw TooLong();
            all.Write(block, 0, read);
            Progress = expected > 0 ? Math.Min(1, all.Length / (float)expected) : 0;
        }

        return all.Length == all.Capacity ? all.GetBuffer() : all.ToArray();
    }

    private InvalidDataException TooLong() => new($"The reply is longer than {MaxBytes} bytes");

    private sealed record Reply(WebResult Result, string? Error, int Status = 0, byte[]? Content = null)
    {
        public byte[] Bytes { get; } = Content ?? [];

        public EngineObject? Decoded { get; set; }
    }
}
