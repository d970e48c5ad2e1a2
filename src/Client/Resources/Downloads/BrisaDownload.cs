using Corelay.Formats;
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Transfers one file at a time into the cache folder, beside the main thread.</summary>
internal sealed class BrisaDownload(Action<Download.ReqInfo> onComplete) : IDisposable
{
    private readonly CancellationTokenSource _disposed = new();
    private Task? _transfer;

    public bool isFree => _transfer is null or { IsCompleted: true };

    /// <summary>Starts the transfer, unless one is running. The request comes back through the callback, on any thread.</summary>
    public bool DownloadFile(string address, string savePath, Download.ReqInfo request)
    {
        if (!isFree)
            return false;
        _transfer = Task.Run(async () =>
        {
            try
            {
                await TransferAsync(new Uri(address), savePath, request);
                (request.errorMsg, request.retryAfter) = (null, null);
            }
            catch (Exception e)
            {
                request.errorMsg = $"Download {request.url} error: {Log.Reason(e)}";
                request.retryAfter = (e as ServerBusyException)?.RetryAfter;
            }
            onComplete(request);
        });
        return true;
    }

    /// <summary>Breaks a running transfer off; nothing of it stays behind.</summary>
    public void Dispose()
    {
        _disposed.Cancel();
        _transfer?.Wait();
        _disposed.Dispose();
    }

    private async Task TransferAsync(Uri address, string savePath, Download.ReqInfo request)
    {
        if (request.isCatalogue)
            request.digests = await ResourceServer.ReadDigestsAsync(new Uri(address.AbsoluteUri + DigestList.Extension), _disposed.Token);
        byte[]? digest = request.digests?.Find(request.isCatalogue ? DigestList.Catalogue : request.saveName);
        if (request.digests != null && digest == null)
            throw new InvalidDataException("the server's list of digests lacks the file");
        await ResourceServer.SaveAsync(
            address, savePath, request.totalSize, digest, request.OnProgress, request.beforeReplacing, _disposed.Token);
    }
}
