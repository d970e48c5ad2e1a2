using Corelay.Formats;
using Engine;
using Sarvil;

/// <summary>
/// Hands everything that the network thread received to the game, once in a frame and within budgets, so that a burst
/// of traffic doesn't stall the frame. Scripts can pause it, for example while a scene loads.
/// </summary>
[CustomLuaClass]
public class NetworkManager : Manager
{
    // With so much waiting, the network thread stops reading. Its last read may add up to 64 KB of frames.
    private const int MaxQueuedPackets = 20_000;
    private const int MaxQueuedBytes = 8 << 20;

    private readonly ByteBuffer procBuffer = new();

    /// <summary>Milliseconds of dispatch in a frame; 0 is no limit.</summary>
    public static int MaxProcessTime { get => State.MaxProcessTime; set => State.MaxProcessTime = value; }

    /// <summary>Dispatch stops for the frame when more actors than this were made; 0 is no limit.</summary>
    public static int MaxActorCount { get => State.MaxActorCount; set => State.MaxActorCount = value; }

    /// <summary>A longer backlog is worked off in one frame, whatever it takes; 0 lets the other two limits always hold.</summary>
    public static int MaxPacketCount { get => State.MaxPacketCount; set => State.MaxPacketCount = value; }

    /// <summary>Pauses or resumes the dispatch. Packets wait in order.</summary>
    public static void Dispatch(bool flag) => State.NetDispatch = flag;

    internal static bool IsDispatching => State.NetDispatch;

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
        connection.IsReceiverFull = IsQueueFull;
        ByteBuffer.Faults = Log.Assertion;
    }

    protected override void OnFrame() => processs();

    protected override void OnDestroyed()
    {
        GameConnection.Instance.Stop();
        GameConnection.Instance.Wait();
        ByteBuffer.Faults = null;
        Log.Info("~NetworkManager was destroy");
    }

    public static void AddNetEvent(NetPacket packet)
    {
        RunState state = State;
        lock (state.LockObject)
            state.RecvPackets.Put(packet);
    }

    public static void AddLuaNetPacket(NetPacket packet) => AddPacket(packet, raw: false);

    public static void AddRawNetPacket(NetPacket packet) => AddPacket(packet, raw: true);

    /// <summary>One frame's dispatch.</summary>
    internal void processs()
    {
        RunState state = State;
        if (!state.NetDispatch)
            return;
        var budget = new FrameBudget(MaxProcessTime);
        if (state.ProcessPackets.Count == 0)
            swap();
        if (state.ProcessPackets.Count == 0)
            return;

        bool budgeted = MaxPacketCount == 0 || state.ProcessPackets.Count <= MaxPacketCount;
        (GameConnection link, ActorMgr actors) = (GameConnection.Instance, ActorMgr.Instance);
        int actorsBefore = actors.Count;
        while (state.ProcessPackets.Take() is { } packet)
        {
            if (packet.connId != link.GetConnId())
            {
                link.FreePacket(packet);
                continue;
            }

            using FrameBudget.TimedPiece timed = budget.Time(BudgetedStep.Packets, isOwed: !budgeted);
            if (!Handle(packet, link) || !state.NetDispatch)
                return;
            if (budgeted && IsOverBudget(state, actors.Count - actorsBefore, budget))
                return;
        }
    }

    internal static bool IsQueueFull()
    {
        RunState state = State;
        lock (state.LockObject)
        {
            return state.RecvPackets.Count + state.ProcessPackets.Count >= MaxQueuedPackets
                || state.RecvPackets.Bytes + state.ProcessPackets.Bytes >= MaxQueuedBytes;
        }
    }

    private static bool IsOverBudget(RunState state, int newActors, FrameBudget budget) =>
        (state.MaxActorCount != 0 && newActors > state.MaxActorCount) || (state.MaxProcessTime != 0 && budget.IsSpent);

    /// <summary>False when the packet failed. Those behind it wait for the next frame.</summary>
    private bool Handle(NetPacket packet, GameConnection link)
    {
        uint connId = packet.connId;
        switch (packet.ev)
        {
            case NetworkEvent.Packet:
                return HandlePayload(packet, link);
            case NetworkEvent.Connected:
                InitializeManagers(connId);
                CallScripts(packet.ev, connId);
                break;
            case NetworkEvent.Disconnect:
                UninitializeManagers();
                while (State.ProcessPackets.Take() is { } dropped)
                    link.FreePacket(dropped);
                State.NetDispatch = true;
                CallScripts(packet.ev, connId);
                break;
            default:
                CallScripts(packet.ev, connId);
                break;
        }
        return true;
    }

    private bool HandlePayload(NetPacket packet, GameConnection link)
    {
        procBuffer.Monopolize(packet.buffer, packet.len);
        int id = packet.raw ? procBuffer.ReadByte() : procBuffer.ReadUShort();
        procBuffer.ReadPosition = 0;
        try
        {
            if (packet.raw)
                MessageDispatcher.CltLogicDispatcher.Dispatch(procBuffer);
            else
                LuaRpc.CltLogicLuaRpc?.UnPackProtocol(packet.connId, procBuffer);
            return true;
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, packet.raw ? $"Scene message {id}" : $"Script call {id}");
            return false;
        }
        finally
        {
            link.FreePacket(packet);
        }
    }

    // An older link may have ended without its event getting through.
    private void InitializeManagers(uint connId)
    {
        if (State.Init && State.InitConnId != connId)
            UninitializeManagers();
        if (State.Init)
            return;
        State.Init = true;
        State.InitConnId = connId;
        TellManagers(NotiConst.INIT_MANAGERS);
    }

    private void UninitializeManagers()
    {
        if (!State.Init)
            return;
        State.Init = false;
        TellManagers(NotiConst.UNINIT_MANAGERS);
    }

    // A manager that fails must not keep the link's event from the scripts.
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
        lock (State.LockObject)
            (State.RecvPackets, State.ProcessPackets) = (State.ProcessPackets, State.RecvPackets);
    }

    /// <summary>
    /// First in, first out. The network thread fills one under the lock while the main thread drains the other without. Count and bytes
    /// may be read from both.
    /// </summary>
    private sealed class PacketQueue
    {
        private readonly Queue<NetPacket> _packets = new();
        private int _bytes;

        public int Bytes => Volatile.Read(ref _bytes);

        public int Count => _packets.Count;

        public void Put(NetPacket packet)
        {
            _packets.Enqueue(packet);
            _bytes += packet.len;
        }

        public NetPacket? Take()
        {
            if (_packets.TryDequeue(out NetPacket? packet))
                _bytes -= packet.len;
            return packet;
        }
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public readonly Lock LockObject = new();
        public PacketQueue RecvPackets = new();
        public PacketQueue ProcessPackets = new();
        public bool NetDispatch = true;
        public bool Init;
        // Whose connection the managers were initialised for.
        public uint InitConnId;
        public int MaxProcessTime;
        public int MaxActorCount;
        public int MaxPacketCount;
    }
}
