using System.Net;
using System.Net.Sockets;

namespace Corelay.Demo.Server;

/// <summary>
/// Keeps the servers running while somebody uses them. Each launcher holds a connection to this port for as long as its game
/// runs; the system closes it however the launcher ends. The links of the games themselves may come and go.
/// </summary>
public sealed class SharedWorld : IDisposable
{
    private static readonly byte[] s_greeting = "world"u8.ToArray();
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(30);

    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly Lock _counting = new();
    private int _users;

    public SharedWorld()
    {
        _listener.Start();
        _ = AcceptAsync();

        // The launcher that started the servers may end before it joins.
        Task.Delay(s_patience).ContinueWith(_ => EndIfUnused(), TaskScheduler.Default);
    }

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    /// <summary>When the last user has left. Nobody can join after that.</summary>
    public Task Ended => _ended.Task;

    /// <summary>Counts as a user until the result is disposed. Null when no world answers there.</summary>
    public static IDisposable? TryJoin(int port)
    {
        var link = new TcpClient { ReceiveTimeout = 5000 };
        try
        {
            link.Connect(IPAddress.Loopback, port);
            byte[] heard = new byte[s_greeting.Length];
            link.GetStream().ReadExactly(heard);
            if (heard.SequenceEqual(s_greeting))
                return link;
        }
        catch (Exception e) when (e is SocketException or IOException)
        {
            // That world has ended.
        }
        link.Dispose();
        return null;
    }

    public void Dispose() => _listener.Dispose();

    private async Task AcceptAsync()
    {
        try
        {
            while (true)
                _ = HoldAsync(await _listener.AcceptTcpClientAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // The server ends.
        }
    }

    private async Task HoldAsync(TcpClient user)
    {
        using (user)
        {
            lock (_counting)
            {
                if (Ended.IsCompleted)
                    return;
                _users++;
            }
            try
            {
                await user.GetStream().WriteAsync(s_greeting);
                await user.GetStream().CopyToAsync(Stream.Null);
            }
            catch (IOException)
            {
                // He has left all the same.
            }
            lock (_counting)
                _users--;
            EndIfUnused();
        }
    }

    private void EndIfUnused()
    {
        lock (_counting)
        {
            if (_users == 0)
                _ended.TrySetResult();
        }
    }
}
