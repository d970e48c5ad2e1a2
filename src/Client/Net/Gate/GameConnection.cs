using Corelay.Formats;
using Engine;

namespace Corelay.Net;

/// <summary>
/// The client's one link to the gate. Its own thread connects, receives, sends and pings; the main thread asks for a
/// connection and queues messages. Nothing reconnects by itself: the scripts decide.
/// </summary>
public sealed partial class GameConnection : IDisposable
{
    public const int MAX_RECV_COUNT = 65535;

    /// <summary>Seconds between two pings.</summary>
    public const ulong PING_INTERVAL = 30;

    /// <summary>Seconds after which an unanswered ping ends the link.</summary>
    public const ulong PING_TIMEOUT = 10;

    private static readonly TimeSpan s_connectLimit = TimeSpan.FromSeconds(10);

    private readonly TimeProvider _time;
    private readonly GateConstants _constants;
    private readonly NSocket _socket = new();
    private readonly byte[] _receiveBuffer = new byte[MAX_RECV_COUNT];
    private readonly ByteBuffer _readerBuffer = new() { Granularity = 131072 };
    private readonly ByteBuffer _pingBuffer = new();
    private readonly ByteArrayPool _dataPool;
    private readonly Context _context = new();
    private readonly DisconnectLogInfo disLogInfo = new();

    private readonly Lock _writeLock = new();
    private byte[] _writeBuffer = new byte[MAX_RECV_COUNT];
    private int _writeOffset;
    private long _bytesSent, _bytesReceived;

    // Dispatched packets come back without a lock, and the network thread takes them all at once.
    private NetPacket? _spentPackets;
    private NetPacket? _idlePackets;

    private Thread? _thread;
    private volatile bool _stop;
    private volatile bool _tempDestroy;
    private CancellationTokenSource _attempt = new();

    internal GameConnection(TimeProvider? time = null, GateConstants? constants = null)
    {
        _time = time ?? TimeProvider.System;
        _constants = constants ?? GateConstants.Default;
        _encryptor = new PacketEncryptor(_constants);
        _decryptor = new PacketEncryptor(_constants);
        _dataPool = new ByteArrayPool(_time) { Faults = Log.Error };
        _arrGate2CltHandlers = [_handlePingback, _handleInitKey, _handleServerStatus, _handleLuaPacket, _handleRawPacket];
    }

    public static GameConnection Instance
    {
        get => Runtime.Current.Get(static () => new GameConnection(null, DeploymentSettings.Current.Gate));
        internal set => Runtime.Current.Set(value);
    }

    /// <summary>Called on the network thread with each script call, scene message and event of the link.</summary>
    public Action<NetPacket>? LuaPacketCallBack { get; set; }

    public Action<NetPacket>? RawPacketCallBack { get; set; }

    public Action<NetPacket>? EventCallBack { get; set; }

    /// <summary>Asked on the network thread. While it answers true nothing is read, and TCP makes the gate wait.</summary>
    public Func<bool>? IsReceiverFull { get; set; }

    /// <summary>Takes every message in place of the gate, as it is written. For a world without a socket.</summary>
    internal Action<Clt2GateProtocol, ReadOnlySpan<byte>>? Loopback { get; set; }

    /// <summary>Hears in place of the network thread that a link is wanted, or wanted no more.</summary>
    internal Action<bool>? LoopbackSwitch { get; set; }

    internal bool IsConnected => _context._status == ConnectionStatus.eConnected;

    /// <summary>On the present link, counted when they are queued.</summary>
    internal long BytesSent => Volatile.Read(ref _bytesSent);

    /// <summary>On the present link, counted when their packets wait for the dispatch.</summary>
    internal long BytesReceived => Volatile.Read(ref _bytesReceived);

    /// <summary>Grows with every attempt to connect.</summary>
    public uint GetConnId() => _context.ConnId;

    /// <summary>Asks the network thread for one attempt. Only while there is no link.</summary>
    public void Connect(string host, int port)
    {
        if (LoopbackSwitch is { } loopback)
        {
            _context.ConnId++;
            loopback(true);
            return;
        }

        if (_context._status != ConnectionStatus.eDisconnected)
        {
            Log.Info($"Connect Status Error {_context._status}");
            return;
        }

        _context.Host = host;
        _context.Port = port;
        _context.Inited = true;

        // A call of Disconnect while there was no link must not end the next one.
        _tempDestroy = false;
        if (_attempt.IsCancellationRequested)
            _attempt = new CancellationTokenSource();
        _context.Initiaitve = true;
        Start();
    }

    public void Start()
    {
        if (_thread is not null)
            return;
        _stop = false;
        _thread = new Thread(ThreadProc) { Name = "NetworkThread", IsBackground = true };
        _thread.Start();
    }

    /// <summary>The network thread drops the link at its next pass; the "Disconnect" event tells when.</summary>
    public void Disconnect()
    {
        Log.Info("Disconnect initiaite");
        LoopbackSwitch?.Invoke(false);
        _tempDestroy = true;
        _attempt.Cancel();
    }

    public void Stop()
    {
        LogLine("set stop state true");
        _stop = true;
        _attempt.Cancel();
    }

    /// <summary>Waits for the network thread after <see cref="Stop"/>.</summary>
    public void Wait()
    {
        _thread?.Join();
        _thread = null;
    }

    public void Dispose()
    {
        Stop();
        Wait();
        _socket.Dispose();
        _attempt.Dispose();
    }

    /// <summary>Queues bytes from any thread. A size of 0 is the whole array.</summary>
    public void SendData(byte[] bytes, int offset, int size)
    {
        int count = Math.Min(size == 0 ? bytes.Length : size, bytes.Length - offset);
        if (count <= 0)
            return;
        lock (_writeLock)
        {
            int needed = _writeOffset + count;
            if (_writeBuffer.Length < needed)
                Array.Resize(ref _writeBuffer, needed * 2);
            bytes.AsSpan(offset, count).CopyTo(_writeBuffer.AsSpan(_writeOffset));
            _writeOffset = needed;
            _bytesSent += count;
        }
    }

    /// <summary>Gives a packet and its payload back after the dispatch, once.</summary>
    public void FreePacket(NetPacket packet)
    {
        if (packet.buffer is null)
        {
            NetPacketPool.Put(packet);
            return;
        }

        NetPacket? newest;
        do
            packet.Next = newest = _spentPackets;
        while (Interlocked.CompareExchange(ref _spentPackets, packet, newest) != newest);
    }

    private void ThreadProc()
    {
        while (!_stop)
        {
            try
            {
                Pass();
            }
            catch (Exception e)
            {
                LogLine($"ThreadProc_error errormsg: {e.Message}");
                Log.Exception(e, "NetworkThread");
                disconnect(initiative: true);
            }

            Thread.Sleep(1);
        }

        HangUp();
    }

    /// <summary>What was queued before the end, such as a logout, still leaves, as far as the socket takes it at once.</summary>
    private void HangUp()
    {
        _sendPackets();
        disconnect(initiative: true);
    }

    /// <summary>Makes the payload arrays that were given back available again. Network thread only.</summary>
    internal void FilePayloads()
    {
        for (NetPacket? spent = Interlocked.Exchange(ref _spentPackets, null); spent is not null;)
        {
            NetPacket packet = spent;
            _dataPool.File(packet.buffer!);
            (spent, packet.buffer, packet.Next, _idlePackets) = (packet.Next, null, _idlePackets, packet);
        }

        _dataPool.SubmitFree();
    }

    private NetPacket TakePacket()
    {
        if (_idlePackets is not { } packet)
            return NetPacketPool.Get();
        (_idlePackets, packet.Next) = (packet.Next, null);
        return packet;
    }

    private void Pass()
    {
        if (_tempDestroy)
        {
            _tempDestroy = false;
            HangUp();
        }

        ulong now = Seconds();
        disLogInfo.Pass(now, _context._status);
        if (_context._status == ConnectionStatus.eDisconnected)
        {
            _connectServer(now);
        }
        else
        {
            if (IsReceiverFull?.Invoke() == true)
                _context.LastFullTime = now;
            else
                _recvPackets();
            if (_context._status == ConnectionStatus.eDisconnected)
                Log.Info("Net ThreadProc disconnect after recv");
            _sendPackets();
            if (_context._status == ConnectionStatus.eConnected)
                _checkConnection(now);
        }

        FilePayloads();
    }

    private void _connectServer(ulong now)
    {
        if (!_context.Inited || !_context.Initiaitve)
            return;
        _context.Initiaitve = false;
        _context._status = ConnectionStatus.eConnecting;
        _context.ConnId++;
        _readerBuffer.Reset(null);
        _context.Pinging = false;
        try
        {
            LogLine($"_socket.Connectip:{_context.Host} port:{_context.Port}");
            _socket.Connect(_context.Host, _context.Port, s_connectLimit, _attempt.Token);
            _socket.IsNonBlocking = true;
            if (_socket.IsConnected)
            {
                _context.LastPingTime = now;

                // Drop what was queued for an older link first: once the status changes, new messages are queued.
                lock (_writeLock)
                    (_writeOffset, _bytesSent, _bytesReceived) = (0, 0, 0);
                _context._status = ConnectionStatus.eConnected;
                _postNetEvent(NetworkEvent.Connected);
                return;
            }

            Log.Info($"connect {_context.Host}:{_context.Port} failure");
        }
        catch (Exception e)
        {
            Log.Error($"catch exception->{e.Message}, current status:{_context._status}");
        }

        disconnect(initiative: false);
    }

    private void disconnect(bool initiative)
    {
        LogLine($"disconnect:{initiative}, _Pinging:{_context.Pinging}, LastPingTime:{_context.LastPingTime}, disLogInfoMsg:{disLogInfo}");
        ConnectionStatus before = _context._status;
        if (before == ConnectionStatus.eDisconnected)
            return;

        _context._status = ConnectionStatus.eDisconnected;
        _socket.Close();
        if (before == ConnectionStatus.eConnecting)
        {
            LogLine(":disconnect2");
            _postNetEvent(NetworkEvent.ConnectFailure);
        }
        else
        {
            LogLine(":disconnect1");
            _readerBuffer.Reset(null);
            _postNetEvent(NetworkEvent.Disconnect);
        }

        Log.Info("Disconnect");
    }

    private void _postNetEvent(NetworkEvent type) =>
        EventCallBack?.Invoke(new NetPacket { connId = _context.ConnId, ev = type });

    private void _recvPackets()
    {
        int n = _socket.Recv(_receiveBuffer, 0, MAX_RECV_COUNT);
        if (n == NSocket.SOCKET_ERROR_AGAIN)
            return;

        disLogInfo.Received(n, step: 0);
        if (n > 0)
        {
            if (_dispatchPackets(_receiveBuffer.AsSpan(0, n)))
            {
                Interlocked.Add(ref _bytesReceived, n);
                return;
            }

            disLogInfo.Received(n, step: 1);
        }
        else if (n < 0)
        {
            Log.Info("_recvPackets len < 0");
            disLogInfo.Received(n, step: 3);
        }
        else
        {
            Log.Info("_recvPackets len = 0");
            disLogInfo.Received(n, step: 2);
        }

        disconnect(initiative: false);
    }

    private void _sendPackets()
    {
        if (_context._status != ConnectionStatus.eConnected)
            return;
        lock (_writeLock)
        {
            if (_writeOffset == 0)
                return;
            int k = _socket.Send(_writeBuffer, 0, _writeOffset);
            if (k > 0)
            {
                _writeOffset -= k;
                _writeBuffer.AsSpan(k, _writeOffset).CopyTo(_writeBuffer);
            }
            else if (k != NSocket.SOCKET_ERROR_AGAIN)
            {
                Log.Info(k < 0 ? $"Socket Send Error ({k})" : "Socket Send Peer Closed");
                disLogInfo.sSendPackets = k < 0 ? " bytesSend < 0 and bytesSend != NSocket.SOCKET_ERROR_AGAIN " : " bytesSend == 0";
                disconnect(initiative: false);
            }
        }
    }

    private void _checkConnection(ulong now)
    {
        ulong since = now - _context.LastPingTime;

        // The reply may wait among what isn't being read, so that time doesn't count against the gate.
        if (_context.Pinging && Math.Min(since, now - _context.LastFullTime) >= PING_TIMEOUT)
        {
            LogLine($"_Pinging:{_context.Pinging}, LastPingTime={_context.LastPingTime}_");
            _context.Pinging = false;
            disconnect(initiative: false);
        }
        else if (since >= PING_INTERVAL)
        {
            _context.LastPingTime = now;
            _pingBuffer.Reset(null);
            GateFrames.WritePing(_pingBuffer, (ulong)_time.GetUtcNow().ToUnixTimeSeconds());
            SendData(_pingBuffer.Bytes!, 0, _pingBuffer.WritePosition);
            _context.Pinging = true;
        }
    }

    /// <summary>Whole seconds of a clock that nobody can set back.</summary>
    private ulong Seconds() => (ulong)(_time.GetTimestamp() / _time.TimestampFrequency);

    private static void LogLine(string message) => Log.Info($"___GameConnection:{message}___");

    /// <summary>The state of the link. Each field is written by one thread; a late read costs one pass.</summary>
    private sealed class Context
    {
        public volatile ConnectionStatus _status;
        public volatile bool Inited;
        public volatile uint ConnId;
        public volatile string Host = "";
        public volatile int Port;
        public volatile bool Initiaitve;
        public volatile ushort PacketKey;
        public ulong LastPingTime;
        public ulong LastFullTime;
        public bool Pinging;
    }

    /// <summary>What the network thread did last. When a link drops, this goes into the log.</summary>
    private sealed class DisconnectLogInfo
    {
        private ulong _now;
        private ConnectionStatus _status;
        private int _received;
        private int _step;

        public string sSendPackets { private get; set; } = "";

        public void Pass(ulong now, ConnectionStatus status) => (_now, _status) = (now, status);

        public void Received(int length, int step) => (_received, _step) = (length, step);

        public override string ToString() =>
            $"_sThreadProc:now:{_now}, curStatus:{_status} sSendPackets:{sSendPackets} sReceivePackets:len:{_received} step:{_step}";
    }
}
