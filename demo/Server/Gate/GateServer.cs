using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>How the gate behaves on a bad day. Everything can be changed while it runs.</summary>
public sealed class GateFaults
{
    /// <summary>Takes pings and never answers.</summary>
    public bool Silent { get; set; }

    /// <summary>Says "not ready" to each new client.</summary>
    public bool NotReady { get; set; }

    /// <summary>Sends at most this many bytes at once; 0 sends whole frames.</summary>
    public int BytesAtOnce { get; set; }

    /// <summary>Sends a key block that points outside itself.</summary>
    public bool WrongKey { get; set; }

    /// <summary>Greets with a frame that no client knows.</summary>
    public bool Unknown { get; set; }

    /// <summary>Ends the link without a word at the first call.</summary>
    public bool HangsUp { get; set; }

    /// <summary>Gives every answer this many times at once.</summary>
    public int Answers { get; set; } = 1;

    /// <summary>Reads words such as "silent", "bytes=1" or "answers=500", separated by commas.</summary>
    public static GateFaults Parse(string words)
    {
        var faults = new GateFaults();
        foreach (string word in words.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            string[] parts = word.Split('=');
            int number = parts.Length > 1 ? int.Parse(parts[1], CultureInfo.InvariantCulture) : 1;
            switch (parts[0])
            {
                case "silent": faults.Silent = true; break;
                case "notready": faults.NotReady = true; break;
                case "wrongkey": faults.WrongKey = true; break;
                case "unknown": faults.Unknown = true; break;
                case "hangup": faults.HangsUp = true; break;
                case "bytes": faults.BytesAtOnce = number; break;
                case "answers": faults.Answers = number; break;
                default: throw new ArgumentException($"The gate knows no fault \"{word}\"");
            }
        }

        return faults;
    }
}

/// <summary>The demo's gate: many clients, real frames in both directions. What it does with a call is told by its rules.</summary>
public sealed class GateServer : IDisposable
{
    private readonly TcpListener _listener;
    private readonly CancellationTokenSource _stop = new();
    private readonly List<GateClient> _clients = [];
    private readonly CallList _calls;
    private readonly IGateRules _rules;

    public GateServer(CallList calls, IGateRules rules, int port = 0, GateConstants? constants = null)
    {
        _calls = calls;
        _rules = rules;
        Constants = constants ?? GateConstants.Default;
        _listener = new TcpListener(IPAddress.Loopback, port);
        _listener.Start();
        _ = AcceptAsync();
    }

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    public GateFaults Faults { get; init; } = new();

    public GateConstants Constants { get; }

    public GateClient[] Clients
    {
        get
        {
            lock (_clients)
                return [.. _clients];
        }
    }

    public void Dispose()
    {
        _stop.Cancel();
        _listener.Dispose();
        foreach (GateClient client in Clients)
            client.Dispose();
    }

    private async Task AcceptAsync()
    {
        try
        {
            while (!_stop.IsCancellationRequested)
                _ = ServeAsync(new GateClient(this, _calls, await _listener.AcceptTcpClientAsync(_stop.Token)));
        }
        catch (Exception e) when (e is OperationCanceledException or ObjectDisposedException or SocketException)
        {
            // The server ends.
        }
    }

    private async Task ServeAsync(GateClient client)
    {
        lock (_clients)
            _clients.Add(client);
        try
        {
            await client.RunAsync(_rules, _stop.Token);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException or OperationCanceledException)
        {
            // The client went away.
        }
        catch (Exception e)
        {
            Console.Error.TryWriteLine($"Gate: client {client.Id} dropped: {(e is InvalidDataException ? e.Message : e)}");
        }
        finally
        {
            lock (_clients)
                _clients.Remove(client);
            client.Dispose();
            _rules.OnClosed(client);
        }
    }
}
