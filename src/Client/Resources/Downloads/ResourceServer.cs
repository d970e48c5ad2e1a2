using System.Net;
using System.Net.Http.Headers;
using System.Security.Cryptography;
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The server asks for a pause. <paramref name="retryAfter"/> is zero when it names none.</summary>
internal sealed class ServerBusyException(HttpStatusCode status, TimeSpan retryAfter) : Exception($"the server is busy ({(int)status})")
{
    public TimeSpan RetryAfter { get; } = retryAfter;
}

/// <summary>Transfers files from the resource server, or from a local folder that stands in for it. Any thread.</summary>
internal static class ResourceServer
{
    private const int MaxConnections = 10;
    private const long MaxFileSize = 1L << 30;
    private const int MaxDigestListSize = 64 << 20;

    private static readonly HttpClient s_client = new(new SocketsHttpHandler
    {
        MaxConnectionsPerServer = MaxConnections,
        AutomaticDecompression = DecompressionMethods.None,
    })
    {
        Timeout = System.Threading.Timeout.InfiniteTimeSpan,
    };

    /// <summary>A server that stays silent for so long has failed.</summary>
    public static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(60);

    /// <summary>
    /// Saves a file of that size (0: unknown) and digest (null: unknown). Anything else that arrives is an error, and
    /// the file at the path stays as it was. <paramref name="beforeReplacing"/> runs when the new content is whole and checked.
    /// </summary>
    public static Task SaveAsync(
        Uri address, string path, uint size, byte[]? digest, Action<int> progress, Func<Task> beforeReplacing, CancellationToken cancel) =>
        SafeFile.WriteAsync(path, async file =>
        {
            using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
            long received = 0;
            await ReadAsync(address, size == 0 ? MaxFileSize : size, async part =>
            {
                await file.WriteAsync(part, cancel);
                hash.AppendData(part.Span);
                received += part.Length;
                progress((int)received);
            }, cancel);
            if (size != 0 && received != size)
                throw new InvalidDataException($"{received} bytes came in place of {size}");
            if (digest != null && !digest.AsSpan().SequenceEqual(hash.GetHashAndReset()))
                throw new InvalidDataException("the content doesn't match its digest");
            await file.FlushAsync(cancel);
            await beforeReplacing();
        });

    /// <summary>The list of digests at that address, or null when the server has none.</summary>
    public static async Task<DigestList?> ReadDigestsAsync(Uri address, CancellationToken cancel)
    {
        using var bytes = new MemoryStream();
        try
        {
            await ReadAsync(address, MaxDigestListSize, part => bytes.WriteAsync(part, cancel), cancel);
        }
        catch (Exception e) when (e is HttpRequestException { StatusCode: HttpStatusCode.NotFound } or FileNotFoundException)
        {
            return null;
        }
        return DigestList.Read(bytes.ToArray());
    }

    private static async Task ReadAsync(Uri address, long maxSize, Func<ReadOnlyMemory<byte>, ValueTask> take, CancellationToken cancel)
    {
        Refuse(address);
        using var silence = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        silence.CancelAfter(Patience);
        try
        {
            using HttpResponseMessage? reply =
                address.IsFile ? null : await s_client.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, silence.Token);
            if (reply != null)
            {
                if (reply.StatusCode is HttpStatusCode.TooManyRequests or HttpStatusCode.ServiceUnavailable)
                    throw new ServerBusyException(reply.StatusCode, RetryAfter(reply.Headers));
                reply.EnsureSuccessStatusCode();
                // The server may have sent us on to another address.
                Refuse(reply.RequestMessage!.RequestUri!);
            }
            await using Stream content =
                reply == null ? File.OpenRead(address.LocalPath) : await reply.Content.ReadAsStreamAsync(silence.Token);
            byte[] buffer = new byte[1 << 16];
            long total = 0;
            for (int count; (count = await content.ReadAsync(buffer, silence.Token)) > 0; silence.CancelAfter(Patience))
            {
                total += count;
                if (total > maxSize)
                    throw new InvalidDataException($"more than {maxSize} bytes came");
                await take(buffer.AsMemory(0, count));
            }
        }
        catch (OperationCanceledException) when (!cancel.IsCancellationRequested)
        {
            throw new TimeoutException($"the server was silent for {Patience.TotalSeconds:0.#} s");
        }
    }

    /// <summary>A date counts from the server's own clock.</summary>
    private static TimeSpan RetryAfter(HttpResponseHeaders headers) =>
        headers.RetryAfter?.Delta ?? headers.RetryAfter?.Date - headers.Date ?? TimeSpan.Zero;

    private static void Refuse(Uri address)
    {
        if (address.Scheme == Uri.UriSchemeHttp && !address.IsLoopback && !DeploymentSettings.Current.AllowPlainHttp)
            throw new InvalidOperationException($"{address.Host} has to be reached over HTTPS");
    }
}
