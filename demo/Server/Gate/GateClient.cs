/*
 * Carries frames between one client's socket and the rules of the game. RunAsync queues the
 * greeting with the key, then runs a receiving and a sending loop side by side; when one ends, the
 * link ends. Received bytes collect in a buffer, from which ReadFrame cuts whole frames and
 * ReadPayload decrypts and checks them before the rules hear of them. In the other direction Call
 * and SendMessage pack, SendRaw queues and the sending loop writes. Frames that make no sense
 * raise an exception, which leaves RunAsync and makes the server drop the client.
 */
using System.Net.Sockets;
using System.Threading.Channels;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>What the game's server does with the messages of a client. Called on that client's socket task.</summary>
public interface IGateRules
{
    /// <summary>
    /// Runs inside the receiving loop: the client's next frame waits until this returns, and an
    /// exception from it ends the link.
    /// </summary>
    void OnCall(GateClient client, string name, object?[] arguments);

    /// <summary>A whole message to the scene server, with its id.</summary>
    void OnMessage(GateClient client, ByteBuffer message);

    void OnClosed(GateClient client);
}

/// <summary>One connected client, seen from the gate.</summary>
public sealed class GateClient : IDisposable
{
    /// <summary>
    /// Counts queue entries, one for each SendRaw. Several copies of an answer that were packed
    /// together take one place.
    /// </summary>
    private const int MaxWaitingFrames = 20_000;

    private static int s_lastId;

    private readonly GateServer _server;
    private readonly CallList _calls;
    private readonly TcpClient _socket;
    private readonly PacketEncryptor _encryptor;
    private readonly ByteBuffer _received = new() { Granularity = 4096 };
    private readonly Channel<byte[]> _outgoing = Channel.CreateBounded<byte[]>(MaxWaitingFrames);
    private readonly ushort _key = (ushort)Random.Shared.Next(65536);
    private long _bytesSent, _bytesReceived;

    internal GateClient(GateServer server, CallList calls, TcpClient socket)
    {
        _server = server;
        _calls = calls;
        _socket = socket;
        _socket.NoDelay = true;
        _encryptor = new PacketEncryptor(server.Constants);
    }

    public int Id { get; } = Interlocked.Increment(ref s_lastId);

    /// <summary>For the rules: who it is.</summary>
    public string Player { get; set; } = "";

    /// <summary>Counted when they are queued.</summary>
    public long BytesSent => Volatile.Read(ref _bytesSent);

    /// <summary>Counted when the rules have heard of them.</summary>
    public long BytesReceived => Volatile.Read(ref _bytesReceived);

    public void Call(string name, params object?[] arguments) => SendPacket(Gate2CltProtocol.eLuaPacket, _calls.Write(name, arguments));

    /// <summary>A message of the scene server; its first byte is the message's id.</summary>
    public void SendMessage(byte[] payload) => SendPacket(Gate2CltProtocol.eRawPacket, payload);

    /// <summary>Bytes as they are, for bad days. Never waits: a client that has stopped reading loses its link.</summary>
    public void SendRaw(ReadOnlySpan<byte> bytes)
    {
        // The span may belong to a buffer that the caller uses again, hence the copy. TryWrite
        // fails for two reasons: after Close the bytes are just dropped, while 20,000 waiting
        // entries mean that the client doesn't keep up.
        if (_outgoing.Writer.TryWrite(bytes.ToArray()))
            Interlocked.Add(ref _bytesSent, bytes.Length);
        else if (_outgoing.Reader.Count == MaxWaitingFrames)
            Dispose();
    }

    /// <summary>Ends the link after all that was sent.</summary>
    public void Close() => _outgoing.Writer.TryComplete();

    /// <summary>Ends the link without a word.</summary>
    public void Dispose()
    {
        // Completing the queue first makes later sends fail quietly. Closing the socket then
        // breaks a pending read or write, which brings RunAsync to its end.
        Close();
        _socket.Dispose();
    }

    internal async Task RunAsync(IGateRules rules, CancellationToken stop)
    {
        NetworkStream stream = _socket.GetStream();
        // Queued before the loops start, so no reply to a received frame can overtake the key.
        Greet();
        // WhenAny yields the loop that finished first; the second await passes that loop's
        // exception, if any, on to the server. The other loop runs on until the server disposes
        // the client.
        await await Task.WhenAny(ReceiveAsync(stream, rules, stop), SendAsync(stream, stop));
    }

    private async Task ReceiveAsync(NetworkStream stream, IGateRules rules, CancellationToken stop)
    {
        byte[] chunk = new byte[16384];
        while (await stream.ReadAsync(chunk, stop) is var count and > 0)
        {
            _received.Shrink();
            _received.WriteSpan(chunk.AsSpan(0, count));
            while (ReadFrame(rules))
            {
            }
            // Adds the whole chunk, even the bytes of a last frame that is still incomplete.
            Interlocked.Add(ref _bytesReceived, count);
        }
    }

    private async Task SendAsync(NetworkStream stream, CancellationToken stop)
    {
        // Ends when the queue is completed and empty, so Close still lets waiting entries out.
        await foreach (byte[] frames in _outgoing.Reader.ReadAllAsync(stop))
        {
            int atOnce = _server.Faults.BytesAtOnce == 0 ? frames.Length : _server.Faults.BytesAtOnce;
            for (int sent = 0; sent < frames.Length; sent += atOnce)
                await stream.WriteAsync(frames.AsMemory(sent, Math.Min(atOnce, frames.Length - sent)), stop);
        }
    }

    private void Greet()
    {
        byte[] block = GateFrames.MakeKeyBlock(_key, Random.Shared, _server.Constants);
        if (_server.Faults.WrongKey)
            block[0] = (byte)(200 - _server.Constants.KeyOffset);
        SendRaw([(byte)Gate2CltProtocol.eInitKey, .. block]);

        if (_server.Faults.Unknown)
            SendRaw([77, 77]);

        // A client looks at a frame only when a byte follows it; an unasked ping reply does no harm.
        if (_server.Faults.NotReady)
            SendRaw([(byte)Gate2CltProtocol.eServerStatus, (byte)Gate2CltProtocol.ePingback, 0, 0, 0, 0, 0, 0, 0, 0]);
    }

    private void SendPacket(Gate2CltProtocol type, byte[] payload)
    {
        var frames = new ByteBuffer();
        // Each round packs its own copy of the payload, so nothing done to the bytes on the way
        // reaches the next frame or the caller's array. The frames together become one queue
        // entry.
        for (int i = 0; i < _server.Faults.Answers; i++)
            GateFrames.WriteGatePacket(frames, type, (byte)Random.Shared.Next(256), (byte[])payload.Clone(), _encryptor);
        SendRaw(frames.Written);
    }

    private bool ReadFrame(IGateRules rules)
    {
        int start = _received.ReadPosition;
        // The known frames read 9 bytes below without another check: 1 + 8 for a ping, 1 + 4 + 2 +
        // 2 for a packet's header.
        if (_received.UnReadCount < GateFrames.ClientHeaderSize)
            return false;

        var type = (Clt2GateProtocol)_received.ReadByte();
        switch (type)
        {
            case Clt2GateProtocol.ePing:
                _received.ReadULong();
                if (!_server.Faults.Silent)
                    SendRaw([(byte)Gate2CltProtocol.ePingback, .. BitConverter.GetBytes(DateTimeOffset.UtcNow.ToUnixTimeSeconds())]);
                return true;
            case Clt2GateProtocol.eRawPacket or Clt2GateProtocol.eLuaPacket:
                uint wireIndex = _received.ReadUInt();
                ushort check = _received.ReadUShort();
                int size = _received.ReadUShort();
                // With a size of 100 and 60 bytes there, the header is given back too, and read
                // again after the next chunk.
                if (_received.UnReadCount < size)
                {
                    _received.ReadPosition = start;
                    return false;
                }

                ReadPayload(rules, type, wireIndex, check, _received.ReadBytes(size));
                return true;
            default:
                // An unknown frame has no known length, so the start of the next one can't be
                // found and the link must end.
                throw new InvalidDataException($"unknown frame type {(int)type}");
        }
    }

    private void ReadPayload(IGateRules rules, Clt2GateProtocol type, uint wireIndex, ushort check, byte[] payload)
    {
        // Until the client has read its key it uses 0.
        ushort key = _key;
        byte[] plain = Unscramble(wireIndex, payload, key);
        if (_encryptor.CalcPacketDataVerify(plain, key) != check)
        {
            key = 0;
            plain = Unscramble(wireIndex, payload, key);
            if (_encryptor.CalcPacketDataVerify(plain, key) != check)
                throw new InvalidDataException("a packet's check is wrong");
        }

        var body = new ByteBuffer(plain, takeOver: true);
        if (type == Clt2GateProtocol.eRawPacket)
            rules.OnMessage(this, body);
        else if (_server.Faults.HangsUp)
            Dispose();
        else if (_calls.Read(body) is { } call)
            rules.OnCall(this, call.Name, call.Arguments);
        else
            throw new InvalidDataException("a call that nobody knows");
    }

    private byte[] Unscramble(uint wireIndex, byte[] payload, ushort key)
    {
        // Decryption changes the array in place. The copy keeps the payload scrambled for a second
        // try with key 0.
        byte[] plain = [.. payload];
        _encryptor.DecryptClientPacket(plain, _encryptor.DecryptPacketIndex(wireIndex, key, payload.Length));
        return plain;
    }
}
