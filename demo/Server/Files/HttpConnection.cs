using System.Net.Sockets;
using System.Text;

namespace Corelay.Demo.Server;

/// <summary>A request as far as the demo's services look at it.</summary>
public sealed record HttpRequest(string Method, string Path, string Query, string[] Headers, byte[] Body);

/// <summary>Status, content and, when the connection is to break off early, how much of the content is sent.</summary>
public sealed record HttpReply(int Status, byte[] Content, int? CutAfter = null, int? RetryAfter = null)
{
    public static HttpReply Text(string text) => new(200, Encoding.UTF8.GetBytes(text));

    public static HttpReply NotFound => new(404, []);
}

/// <summary>Reads requests from one connection and answers them in turn. Just enough HTTP/1.1 for the client's own requests.</summary>
internal sealed class HttpConnection(TcpClient socket)
{
    private const int MaxHeaderSize = 16 << 10;
    private const int MaxBodySize = 4 << 20;

    private readonly NetworkStream _stream = socket.GetStream();
    private readonly byte[] _header = new byte[MaxHeaderSize];
    private int _received;

    public async Task ServeAsync(Func<HttpRequest, Task<HttpReply>> answer, CancellationToken stop)
    {
        while (await ReadRequestAsync(stop) is { } request)
        {
            HttpReply reply = await answer(request);
            string head = $"HTTP/1.1 {reply.Status} {(reply.Status == 200 ? "OK" : "Failed")}\r\n"
                + (reply.RetryAfter is { } seconds ? $"Retry-After: {seconds}\r\n" : "")
                + $"Content-Length: {reply.Content.Length}\r\n\r\n";
            await _stream.WriteAsync(Encoding.ASCII.GetBytes(head), stop);
            await _stream.WriteAsync(reply.Content.AsMemory(0, reply.CutAfter ?? reply.Content.Length), stop);
            if (reply.CutAfter != null)
                return;
        }
    }

    /// <summary>Null when the other side has closed the connection or speaks something else.</summary>
    private async Task<HttpRequest?> ReadRequestAsync(CancellationToken stop)
    {
        int end;
        while ((end = _header.AsSpan(0, _received).IndexOf("\r\n\r\n"u8)) < 0)
        {
            int count = _received == MaxHeaderSize ? 0 : await _stream.ReadAsync(_header.AsMemory(_received), stop);
            if (count == 0)
                return null;
            _received += count;
        }
        string[] lines = Encoding.ASCII.GetString(_header, 0, end).Split("\r\n");
        string[] first = lines[0].Split(' ');
        string? length = lines.FirstOrDefault(l => l.StartsWith("Content-Length:", StringComparison.OrdinalIgnoreCase))?[15..];
        if (first.Length != 3 || !int.TryParse(length ?? "0", out int bodySize) || bodySize is < 0 or > MaxBodySize)
            return null;

        byte[] body = new byte[bodySize];
        int bodyStart = end + 4;
        int present = Math.Min(_received - bodyStart, bodySize);
        _header.AsSpan(bodyStart, present).CopyTo(body);
        await _stream.ReadExactlyAsync(body.AsMemory(present), stop);
        _received -= bodyStart + present;
        _header.AsSpan(bodyStart + present, _received).CopyTo(_header);

        string[] target = first[1].Split('?', 2);
        return new HttpRequest(first[0], Uri.UnescapeDataString(target[0]), target.Length > 1 ? target[1] : "", lines[1..], body);
    }
}
