using System.Net.Sockets;

namespace Corelay.Net;

/// <summary>A TCP socket that answers with numbers instead of exceptions, and can connect again after it was closed.</summary>
public sealed class NSocket : IDisposable
{
    /// <summary>A receive or send would have to wait.</summary>
    public const int SOCKET_ERROR_AGAIN = -2;

    private const int OtherError = -1;

    private Socket? _socket;

    public bool IsConnected { get; private set; }

    public bool IsNonBlocking
    {
        set
        {
            if (_socket is not null)
                _socket.Blocking = !value;
        }
    }

    /// <summary>Returns when the attempt has ended: connected, failed, timed out or cancelled.</summary>
    public void Connect(string host, int port, TimeSpan limit, CancellationToken cancel)
    {
        Close();
        _socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        using var attempt = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        attempt.CancelAfter(limit);
        try
        {
            _socket.ConnectAsync(host, port, attempt.Token).AsTask().GetAwaiter().GetResult();
            IsConnected = true;
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException)
        {
            Close();
        }
    }

    /// <summary>How many bytes came, 0 when the peer has closed, <see cref="SOCKET_ERROR_AGAIN"/>, or another negative number.</summary>
    public int Recv(byte[] buffer, int offset, int len)
    {
        if (_socket is null)
            return OtherError;
        int count = _socket.Receive(buffer, offset, len, SocketFlags.None, out SocketError error);
        return Answer(count, error);
    }

    /// <summary>As <see cref="Recv"/>, for the bytes that were taken.</summary>
    public int Send(byte[] buffer, int offset, int len)
    {
        if (_socket is null)
            return OtherError;
        int count = _socket.Send(buffer, offset, len, SocketFlags.None, out SocketError error);
        return Answer(count, error);
    }

    public void Close()
    {
        IsConnected = false;
        _socket?.Dispose();
        _socket = null;
    }

    /// <summary>A closed socket holds nothing of the system's.</summary>
    public void Destroy() => Close();

    public void Dispose() => Destroy();

    private static int Answer(int count, SocketError error) => error switch
    {
        SocketError.Success => count,
        SocketError.WouldBlock or SocketError.IOPending => SOCKET_ERROR_AGAIN,
        _ => OtherError,
    };
}
