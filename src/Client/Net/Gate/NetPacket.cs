using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Net;

/// <summary>The numbers reach the scripts.</summary>
public enum NetworkEvent
{
    Connected = 101,
    ConnectFailure = 102,
    Disconnect = 103,
    InitKey = 104,
    ServerNotReady = 105,
    Packet = 106,
}

public enum ConnectionStatus
{
    eDisconnected,
    eConnecting,
    eConnected,
}

/// <summary>A received payload or an event of the link, on its way from the network thread to the main thread.</summary>
public sealed class NetPacket
{
    /// <summary>The connection that it belongs to. What an older one left behind is thrown away.</summary>
    public uint connId;

    /// <summary>Null for events. Goes back to the pool after the dispatch.</summary>
    public byte[]? buffer;

    public int len;

    /// <summary>For the scene message handlers, else a script call.</summary>
    public bool raw;

    public NetworkEvent ev;

    /// <summary>Links the packets that are on their way back to the network thread, and those that it keeps at hand.</summary>
    internal NetPacket? Next;
}

/// <summary>Idle packets, shared by both threads.</summary>
public static class NetPacketPool
{
    private static TSObjectPool<NetPacket> Idle => Runtime.Current.Get(static () => new TSObjectPool<NetPacket>(autoAlloc: true));

    public static NetPacket Get() => Idle.Get()!;

    public static void Put(NetPacket packet) => Idle.Put(packet);
}
