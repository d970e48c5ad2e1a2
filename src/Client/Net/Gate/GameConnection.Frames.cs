using Corelay.Formats;
using Engine;

namespace Corelay.Net;

/// <summary>Splits what the gate sends into frames, and frames what goes out.</summary>
public sealed partial class GameConnection
{
    private const int PingReplySize = 8;

    private readonly Gate2CltHandler[] _arrGate2CltHandlers;
    private readonly PacketEncryptor _encryptor;
    private readonly PacketEncryptor _decryptor;
    private readonly ByteBuffer _sendByteBuffer = new();
    private readonly ByteBuffer _messageBuffer = new();
    private readonly byte[] _keyBlock = new byte[GateFrames.KeyBlockSize];

    /// <summary>True when it took a whole frame, false when the rest of the frame is still to come.</summary>
    private delegate bool Gate2CltHandler();

    /// <summary>Sends a message to the scene server. Main thread.</summary>
    public void Send<T>(in T message)
        where T : struct, IMessage<T>
    {
        _messageBuffer.Reset(null);
        _messageBuffer.Write(message);
        SendMessage(_messageBuffer, Clt2GateProtocol.eRawPacket);
    }

    /// <summary>
    /// Sends what was written into the buffer. The buffer is scrambled in place: write it anew for each message.
    /// Without a link nothing is sent. Main thread.
    /// </summary>
    public void SendMessage(ByteBuffer buffer, Clt2GateProtocol type)
    {
        Loopback?.Invoke(type, buffer.Bytes.AsSpan(0, buffer.WritePosition));
        if (_context._status != ConnectionStatus.eConnected)
            return;
        if (buffer.WritePosition > GateFrames.MaxPayload)
        {
            Log.Error($"A message of {buffer.WritePosition} bytes is too long for the gate and was not sent");
            return;
        }

        _sendByteBuffer.Reset(null);
        GateFrames.WriteClientPacket(_sendByteBuffer, type, buffer.Bytes.AsSpan(0, buffer.WritePosition), _encryptor, _context.PacketKey);
        SendData(_sendByteBuffer.Bytes!, 0, _sendByteBuffer.WritePosition);
    }

    /// <summary>Takes the next bytes of the stream and handles every frame that is whole. False for a frame that nobody knows.</summary>
    internal bool _dispatchPackets(ReadOnlySpan<byte> received)
    {
        _readerBuffer.Shrink();
        _readerBuffer.WriteSpan(received);
        while (_readerBuffer.UnReadCount >= 2)
        {
            int start = _readerBuffer.ReadPosition;
            byte type = _readerBuffer.ReadByte();
            if (type >= _arrGate2CltHandlers.Length)
            {
                Log.Error($"_dispatchPackets prototype >= _arrGate2CltHandlers.Length {type} {_arrGate2CltHandlers.Length}");
                return false;
            }

            if (!_arrGate2CltHandlers[type]())
            {
                _readerBuffer.ReadPosition = start;
                break;
            }

            if (_tempDestroy)
                break;
        }

        return true;
    }

    private bool _handlePingback()
    {
        if (_context.Pinging)
            LogLine("____handlePingback___");
        _context.Pinging = false;
        if (_readerBuffer.UnReadCount < PingReplySize)
            return false;
        _readerBuffer.ReadULong();
        return true;
    }

    private bool _handleInitKey()
    {
        if (_readerBuffer.UnReadCount < GateFrames.KeyBlockSize)
            return false;
        _readerBuffer.ReadBytes(_keyBlock, GateFrames.KeyBlockSize);
        if (!GateFrames.TryReadKeyBlock(_keyBlock, _constants, out ushort key))
            throw new InvalidDataException("The gate's key lies outside its block");
        _context.PacketKey = key;
        _postNetEvent(NetworkEvent.InitKey);
        return true;
    }

    private bool _handleServerStatus()
    {
        _postNetEvent(NetworkEvent.ServerNotReady);
        return true;
    }

    private bool _handleLuaPacket() => HandlePacket(LuaPacketCallBack);

    private bool _handleRawPacket() => HandlePacket(RawPacketCallBack);

    private bool HandlePacket(Action<NetPacket>? callback)
    {
        if (_readerBuffer.UnReadCount <= 2)
            return false;
        byte keyByte = _readerBuffer.ReadByte();
        int size = _readerBuffer.ReadUShort();
        if (_readerBuffer.UnReadCount < size)
            return false;

        ReadOnlySpan<byte> scrambled = _readerBuffer.ReadSpan(size);
        if (callback is null || size == 0)
            return true;

        byte[] payload = _dataPool.Get(size);
        scrambled.CopyTo(payload);
        _decryptor.DecryptGatePacket(payload.AsSpan(0, size), _decryptor.DecrpytGateKey(keyByte, size));

        NetPacket packet = TakePacket();
        packet.buffer = payload;
        packet.connId = _context.ConnId;
        packet.len = size;
        callback(packet);
        return true;
    }
}
