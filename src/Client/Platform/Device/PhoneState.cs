/*
 * Reads the battery's charge from a system file and measures in the background how long a server
 * takes to answer. GetPingVal suits polling: a call returns what the ping before it found and
 * starts the next one. Only the latest ping is tracked; starting another or disposing cancels it.
 * Measure looks up the address, Echo tries ICMP, and TimeToConnect steps in when ICMP can't be
 * sent.
 */
using System.Diagnostics;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Engine;

namespace Corelay.Platform;

/// <summary>The battery's level and the echo time of a server.</summary>
public sealed class PhoneState : IDisposable
{
    private const int Unknown = -1;
    private const int WebPort = 80;
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(5);

    private CancellationTokenSource? _dropPing;

    public static PhoneState instance => Runtime.Current.Get<PhoneState>();

    /// <summary>The last one that was started; it gives milliseconds.</summary>
    internal Task<int>? ping { get; private set; }

    internal string BatteryFile { get; set; } = "/sys/class/power_supply/battery/capacity";

    /// <summary>In percent; -1 when the system doesn't tell.</summary>
    public int GetBatteryLevel()
    {
        try
        {
            // White space around the number is accepted, so "87" with a closing line break gives
            // 87. Text that is no number gives -1.
            return int.TryParse(File.ReadAllText(BatteryFile), out int percent) ? percent : Unknown;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return Unknown;
        }
    }

    /// <summary>Starts a ping and answers the one before: its milliseconds, 0 when it hasn't finished, -1 when no echo came.</summary>
    public int GetPingVal(string serverIp)
    {
        // Must be read before PingConnect, which replaces the task. The first call gives 0; a
        // later one gives 48 if the ping before took 48 ms.
        int milliseconds = ping is { IsCompletedSuccessfully: true } ? ping.Result : 0;
        PingConnect(serverIp);
        return milliseconds;
    }

    public void PingConnect(string serverIp)
    {
        DropPing();
        // The five seconds cover the lookup, the echo and the connection together.
        _dropPing = new CancellationTokenSource(s_timeout);
        // Taken out as a local, because the field may be disposed and replaced while the task
        // still runs.
        CancellationToken dropped = _dropPing.Token;
        // The token goes to Measure only. Given to Task.Run as well, it could cancel the task
        // before it starts, and GetPingVal would then read 0 instead of -1.
        ping = Task.Run(() => Measure(serverIp, dropped), CancellationToken.None);
    }

    public void Dispose() => DropPing();

    private void DropPing()
    {
        _dropPing?.Cancel();
        _dropPing?.Dispose();
        (_dropPing, ping) = (null, null);
    }

    private static async Task<int> Measure(string host, CancellationToken dropped)
    {
        try
        {
            // Only the first address that the lookup gives is tried.
            if (await Dns.GetHostAddressesAsync(host, dropped) is not [IPAddress address, ..])
                return Unknown;
            // 0 would read as "not finished".
            return await Echo(address, dropped) is { } milliseconds ? Math.Max(1, (int)milliseconds) : Unknown;
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException or ArgumentException)
        {
            return Unknown;
        }
    }

    private static async Task<long?> Echo(IPAddress address, CancellationToken dropped)
    {
        try
        {
            using var icmp = new Ping();
            PingReply reply = await icmp.SendPingAsync(address, s_timeout, cancellationToken: dropped);
            // An echo that fails with a status ends as -1 without trying TCP; only the exceptions
            // below lead there.
            return reply.Status == IPStatus.Success ? reply.RoundtripTime : null;
        }
        catch (Exception e) when (e is PingException or PlatformNotSupportedException)
        {
            return await TimeToConnect(address, dropped);
        }
    }

    /// <summary>For users who may not send ICMP.</summary>
    private static async Task<long> TimeToConnect(IPAddress address, CancellationToken dropped)
    {
        using var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
        var time = Stopwatch.StartNew();
        try
        {
            // Socket errors other than a refusal, and the timeout, leave this method and become -1
            // in Measure.
            await socket.ConnectAsync(address, WebPort, dropped);
        }
        catch (SocketException e) when (e.SocketErrorCode == SocketError.ConnectionRefused)
        {
            // A refusal has made the round trip too.
        }
        return time.ElapsedMilliseconds;
    }
}
