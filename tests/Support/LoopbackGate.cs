using Corelay.Demo.Server;
using Corelay.Formats;

namespace Corelay.TestSupport;

/// <summary>The gate between a client and the demo's world on one thread. The client gets scrambled bytes, as from a socket.</summary>
public sealed class LoopbackGate(GameWorld world)
{
    private readonly PacketEncryptor _encryptor = new();
    private readonly ByteBuffer _stream = new() { Granularity = 1 << 16 };

    /// <summary>A message of the scene server. It is scrambled where it stands.</summary>
    public void Send(Span<byte> message) => Scramble(Gate2CltProtocol.eRawPacket, message);

    public void Call(ToClient call)
    {
        (string name, object?[] arguments) = CallRecords.Write(call);
        Scramble(Gate2CltProtocol.eLuaPacket, world.Data.Calls.Write(name, arguments));
    }

    /// <summary>The network thread's work on all that was sent and called since the last time.</summary>
    public void Deliver()
    {
        GameConnection.Instance._dispatchPackets(_stream.Written);
        _stream.Reset(null);
    }

    /// <summary>Hands a packet of the client's to the world.</summary>
    public void PassOn(IPlayerLink from, Clt2GateProtocol type, byte[] packet)
    {
        var body = new ByteBuffer(packet, takeOver: true);
        if (type == Clt2GateProtocol.eRawPacket)
            world.Players.Receive(from, body);
        else if (world.Data.Calls.Read(body) is { } call)
            world.Players.Receive(from, CallRecords.Read(call.Name, call.Arguments));
    }

    private void Scramble(Gate2CltProtocol type, Span<byte> payload) =>
        GateFrames.WriteGatePacket(_stream, type, keyByte: 7, payload, _encryptor);
}
