using System.Collections.Concurrent;
using System.Text;
using System.Text.RegularExpressions;

namespace Corelay.Demo.Server;

/// <summary>Keeps the players' voice messages while the server runs, and recognises all speech as one line.</summary>
public sealed partial class VoiceService
{
    public const string UploadPath = "/voice/upload";
    public const string DownloadPath = "/voice/";
    private const string Token = "t1";

    private readonly ConcurrentDictionary<string, byte[]> _files = [];
    private readonly Lazy<byte[]?> _meisTune = new(MeisTune.Hum);

    /// <summary>Raised on the server's threads for every request that is this service's.</summary>
    public event Action<HttpRequest>? Asked;

    public string RecognitionReply { get; set; } = """{"err_msg":"success.","result":["Hello, Mei!"]}""";

    public void Store(string serverId, string voiceId, byte[] file) => _files[$"{serverId}/{voiceId}.amr"] = file;

    /// <summary>Null for a request that is not about voices.</summary>
    internal HttpReply? Answer(HttpRequest request)
    {
        HttpReply? reply = (request.Method, request.Path) switch
        {
            ("POST", UploadPath) => Upload(request.Body),
            ("GET", var path) when path.StartsWith(DownloadPath, StringComparison.Ordinal) => Download(path[DownloadPath.Length..]),
            ("POST", "/oauth/2.0/token") => HttpReply.Text($$"""{"access_token":"{{Token}}"}"""),
            ("POST", "/server_api") =>
                HttpReply.Text(request.Query.Split('&').Contains($"token={Token}") ? RecognitionReply : """{"err_msg":"wrong token."}"""),
            _ => null,
        };
        if (reply is not null)
            Asked?.Invoke(request);
        return reply;
    }

    private HttpReply Upload(byte[] body)
    {
        // Latin-1 gives one character for each byte, so the file can be cut out of the text.
        Match form = UploadForm().Match(Encoding.Latin1.GetString(body));
        if (!form.Success)
            return new HttpReply(400, []);
        byte[] Part(string name) => Encoding.Latin1.GetBytes(form.Groups[name].Value);
        Store(Encoding.UTF8.GetString(Part("server")), form.Groups["id"].Value, Part("file"));
        return HttpReply.Text("");
    }

    /// <summary>Mei hums on every server.</summary>
    private HttpReply Download(string name) =>
        (name.EndsWith($"/{Chat.MeisVoice}.amr", StringComparison.Ordinal) ? _meisTune.Value : _files.GetValueOrDefault(name)) is { } file
            ? new HttpReply(200, [.. file])
            : HttpReply.NotFound;

    [GeneratedRegex("""
        \A--(?<boundary>[^\r]+)\r\n(?:[^\r]+\r\n)*?[^\r]+name="server"\r\n\r\n(?<server>[^\r]*)\r\n
        --\k<boundary>\r\n(?:[^\r]+\r\n)*?[^\r]+name="voice";\ filename="(?<id>[\w-]+)\.amr"\r\n\r\n(?<file>.*)\r\n
        --\k<boundary>--\r\n\z
        """, RegexOptions.Singleline | RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex UploadForm();
}
