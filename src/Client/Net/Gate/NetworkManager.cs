using Corelay.Formats;
using Engine;
using Sarvil;

/// <summary>
/// Hands everything that the network thread received to the game, once in a frame and within budgets, so that a burst
/// of traffic doesn't stall the picture. Scripts can pause it, for example while a scene loads.
/// </summary>
[CustomLuaClass]
public class NetworkManager : Manager
{
    private static readonly Lock lockObject = new();
    private static PacketQueue recvPackets = new();
    private static PacketQueue processPackets = new();
    private static bool netDispatch = true;
    private static bool init;

    // Whose connection the managers were initialised for.
    private static uint s_initConnId;

    private readonly ByteBuffer procBuffer = new();

    /// <summary>Milliseconds of dispatch in a frame; 0 is no limit.</summary>
    public static int MaxProcessTime { get; set; }

    /// <summary>Dispatch stops for the frame when more actors than this were made; 0 is no limit.</summary>
    public static int MaxActorCount { get; set; }

    /// <summary>A longer backlog is worked off in one frame, whatever it takes; 0 lets the other two limits always hold.</summary>
    public static int MaxPacketCount { get; set; }

    /// <summary>Pauses or resumes the dispatch. Packets wait in order.</summary>
    public static void Dispatch(bool flag) => netDispatch = flag;

    public void Connect(string ip, int port) => GameConnection.Instance.Connect(ip, port);

    public void Disconnect() => GameConnection.Instance.Disconnect();

    public uint GetConnId() => GameConnection.Instance.GetConnId();

    public void OnInit() { }

    public void Unload() { }

    protected override void OnCreated()
    {
        GameConnection connection = GameConnection.Instance;
        connection.LuaPacketCallBack = AddLuaNetPacket;
        connection.RawPacketCallBack = AddRawNetPacket;
        connection.EventCallBack = AddNetEvent;
    }

    protected override void OnFrame() => processs();

    protected override void OnDestroyed()
    {
        GameConnection.Instance.Stop();
        GameConnection.Instance.Wait();
        Log.Info("~NetworkManager was destroy");
    }

    public static void AddNetEvent(NetPacket packet)
    {
        lock (lockObject)
            recvPackets.Put(packet);
    }

    public static void AddLuaNetPacket(NetPacket packet) => AddPacket(packet, raw: false);

    public static void AddRawNetPacket(NetPacket packet) => AddPacket(packet, raw: true);

    /// <summary>Forgets everything of this run, for tests.</summary>
    internal static void Reset()
    {
        recvPackets = new PacketQueue();
        processPackets = new PacketQueue();
        netDispatch = true;
        init = false;
        MaxProcessTime = MaxActorCount = MaxPacketCount = 0;
    }

    /// <summary>One frame's dispatch.</summary>
    internal void processs()
    {
        if (!netDispatch)
            return;
        long start = Environment.TickCount64;
        if (processPackets.Count == 0)
            swap();
        if (processPackets.Count == 0)
            return;

        bool budgeted = MaxPacketCount == 0 || processPackets.Count <= MaxPacketCount;
        int actors = ActorMgr.Instance.Count;
        while (processPackets.Take() is { } packet)
        {
            if (packet.connId != GetConnId())
            {
                GameConnection.Instance.FreePacket(packet);
                continue;
            }

            Handle(packet);
            if (!netDispatch)
                return;
            if (budgeted && IsOverBudget(actors, start))
                return;
        }
    }

    private static bool IsOverBudget(int actors, long start) =>
        (MaxActorCount != 0 && ActorMgr.Instance.Count - actors > MaxActorCount)
        || (MaxProcessTime != 0 && Environment.TickCount64 - start > MaxProcessTime);

    private void Handle(NetPacket packet)
    {
        uint connId = packet.connId;
        switch (packet.ev)
        {
            case NetworkEvent.Packet:
                HandlePayload(packet);
                break;
            case NetworkEvent.Connected:
                InitializeManagers(connId);
                CallScripts(packet.ev, connId);
                break;
            case NetworkEvent.Disconnect:
                UninitializeManagers();
                while (processPackets.Take() is { } dropped)
                    GameConnection.Instance.FreePacket(dropped);
                netDispatch = true;
                CallScripts(packet.ev, connId);
                break;
            default:
                CallScripts(packet.ev, connId);
                break;
        }
    }

    // One bad packet costs its own message only.
    private void HandlePayload(NetPacket packet)
    {
        try
        {
            procBuffer.Monopolize(packet.buffer, packet.len);
            if (packet.raw)
                MessageDispatcher.CltLogicDispatcher.Dispatch(procBuffer);
            else
                LuaRpc.CltLogicLuaRpc?.UnPackProtocol(packet.connId, procBuffer);
        }
        catch (Exception e)
        {
            Log.Exception(e, packet.raw ? "Scene message" : "Script call");
        }
        finally
        {
            GameConnection.Instance.FreePacket(packet);
        }
    }

    // An older link may have ended without its event getting through.
    private void InitializeManagers(uint connId)
    {
        if (init && s_initConnId != connId)
            UninitializeManagers();
        if (init)
            return;
        init = true;
        s_initConnId = connId;
        TellManagers(NotiConst.INIT_MANAGERS);
    }

    private void UninitializeManagers()
    {
        if (!init)
            return;
        init = false;
        TellManagers(NotiConst.UNINIT_MANAGERS);
    }

    // Whatever goes wrong in there, the scripts have to hear of the link.
    private void TellManagers(string command)
    {
        try
        {
            facade.SendMessageCommand(command);
        }
        catch (Exception e)
        {
            Log.Exception(e, command);
        }
    }

    private static void CallScripts(NetworkEvent ev, uint connId) => Util.CallMethod("Network", "OnSocket", (int)ev, connId);

    private static void AddPacket(NetPacket packet, bool raw)
    {
        packet.raw = raw;
        packet.ev = NetworkEvent.Packet;
        AddNetEvent(packet);
    }

    public static void swap()
    {
        lock (lockObject)
            (recvPackets, processPackets) = (processPackets, recvPackets);
    }

    /// <summary>First in, first out; the network thread fills one while the main thread drains the other.</summary>
    private sealed class PacketQueue
    {
        private readonly Queue<NetPacket> _packets = new();

        public int Count
        {
            get
            {
                lock (_packets)
                    return _packets.Count;
            }
        }

        public void Put(NetPacket packet)
        {
            lock (_packets)
                _packets.Enqueue(packet);
        }

        public NetPacket? Take()
        {
            lock (_packets)
                return _packets.TryDequeue(out NetPacket? packet) ? packet : null;
        }
    }
}
