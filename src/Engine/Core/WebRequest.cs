namespace Engine;

public enum WebResult
{
    InProgress,
    Success,
    ConnectionError,

    /// <summary>The server answered with a status of 400 or more.</summary>
    ProtocolError,
    DataError,
}

/// <summary>One HTTP, HTTPS or file request. Wait for it in a routine; it runs on other threads.</summary>
public sealed class WebRequest : IWaitable, IDisposable
{
    private WebRequest(string url) => Url = url;

    public string Url { get; }

    /// <summary>The address without the part after "?", for logs.</summary>
    public string SafeUrl => Url.Split('?')[0];

    public float TimeoutSeconds { get; set; } = 30;

    public long MaxBytes { get; set; } = 256 << 20;

    public bool IsDone { get; internal set; }

    public float Progress { get; internal set; }

    /// <summary>Null when all went well.</summary>
    public string? Error { get; internal set; }

    public WebResult Result { get; internal set; }

    public int Status { get; internal set; }

    public byte[] Bytes { get; internal set; } = [];

    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);

    public Texture? Texture => throw new NotImplementedException();

    public AudioClip? AudioClip => throw new NotImplementedException();

    public static WebRequest Get(string url) => new(url);

    public static WebRequest PostForm(string url, IEnumerable<KeyValuePair<string, string>> fields) => throw new NotImplementedException(url);

    public static WebRequest Post(string url, byte[] body, IEnumerable<KeyValuePair<string, string>>? headers = null) =>
        throw new NotImplementedException(url);

    /// <summary>Starts it; a routine that yields the request starts it too.</summary>
    public WebRequest Send() => throw new NotImplementedException();

    /// <summary>Starts it and blocks until it is done.</summary>
    public WebRequest SendAndWait() => throw new NotImplementedException();

    public void Cancel() => throw new NotImplementedException();

    public void Dispose() { }
}
