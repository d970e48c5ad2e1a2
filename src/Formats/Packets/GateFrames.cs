namespace Corelay.Formats;

/// <summary>What the gate sends: the first byte of each frame.</summary>
public enum Gate2CltProtocol : byte
{
    ePingback,
    eInitKey,
    eServerStatus,
    eLuaPacket,
    eRawPacket,
}

/// <summary>What the client sends to the gate: the first byte of each frame.</summary>
public enum Clt2GateProtocol : byte
{
    ePing,

    /// <summary>For the scene server.</summary>
    eRawPacket,

    /// <summary>A script call.</summary>
    eLuaPacket,
}

/// <summary>The fixed numbers that client and gate must share. They hide nothing from anybody who listens.</summary>
public sealed record GateConstants
{
    public static GateConstants Default { get; } = new();

    public byte CheckStartA { get; init; } = 0x3D;

    public byte CheckStartB { get; init; } = 0xA6;

    /// <summary>Starts the chain of words in packets to the gate.</summary>
    public uint ChainMask { get; init; } = 0x6B1F94D3;

    /// <summary>For the single bytes at the end of packets to the gate.</summary>
    public byte ClientByte { get; init; } = 0x4E;

    /// <summary>For the packet index and for the key of packets from the gate.</summary>
    public uint IndexMask { get; init; } = 0x91C7352B;

    public byte GateByte { get; init; } = 0xB5;

    /// <summary>Added to the first two bytes of the key block.</summary>
    public byte KeyOffset { get; init; } = 0x0B;
}

/// <summary>The frames around payloads, in both directions. Client and gate build and read them here.</summary>
public static class GateFrames
{
    public const int KeyBlockSize = 128;
    public const int MaxPayload = ushort.MaxValue;

    /// <summary>Bytes of a client packet before its payload, the type included.</summary>
    public const int ClientHeaderSize = 9;

    /// <summary>Frames a payload to the gate. The payload is scrambled in place.</summary>
    public static void WriteClientPacket(ByteBuffer frame, Clt2GateProtocol type, Span<byte> payload, PacketEncryptor encryptor, ushort key)
    {
        uint index = encryptor.GetPacketIndex();
        ushort check = encryptor.CalcPacketDataVerify(payload, key);
        encryptor.EncryptClientPacket(payload, index);
        frame.WriteByte((byte)type);
        frame.WriteUInt(encryptor.EncrpytPacketIndex(index, key, payload.Length));
        frame.WriteUShort(check);
        frame.WriteUShort((ushort)payload.Length);
        frame.WriteSpan(payload);
    }

    public static void WritePing(ByteBuffer frame, ulong utcSeconds)
    {
        frame.WriteByte((byte)Clt2GateProtocol.ePing);
        frame.WriteULong(utcSeconds);
    }

    /// <summary>Frames a payload to the client. The payload is scrambled in place.</summary>
    public static void WriteGatePacket(ByteBuffer frame, Gate2CltProtocol type, byte keyByte, Span<byte> payload, PacketEncryptor encryptor)
    {
        encryptor.DecryptGatePacket(payload, encryptor.DecrpytGateKey(keyByte, payload.Length));
        frame.WriteByte((byte)type);
        frame.WriteByte(keyByte);
        frame.WriteUShort((ushort)payload.Length);
        frame.WriteSpan(payload);
    }

    /// <summary>The block that carries the key: its first two bytes tell where the key's bytes lie.</summary>
    public static byte[] MakeKeyBlock(ushort key, Random random, GateConstants constants)
    {
        byte[] block = new byte[KeyBlockSize];
        random.NextBytes(block);
        int low = random.Next(2, KeyBlockSize);
        int high = low == 2 ? KeyBlockSize - 1 : low - 1;
        block[0] = (byte)(low - constants.KeyOffset);
        block[1] = (byte)(high - constants.KeyOffset);
        block[low] = (byte)key;
        block[high] = (byte)(key >> 8);
        return block;
    }

    /// <summary>False when the block points outside itself.</summary>
    public static bool TryReadKeyBlock(ReadOnlySpan<byte> block, GateConstants constants, out ushort key)
    {
        Span<byte> adjusted = stackalloc byte[KeyBlockSize];
        block[..KeyBlockSize].CopyTo(adjusted);
        adjusted[0] += constants.KeyOffset;
        adjusted[1] += constants.KeyOffset;
        key = 0;
        if (adjusted[0] >= KeyBlockSize || adjusted[1] >= KeyBlockSize)
            return false;
        key = (ushort)(adjusted[adjusted[0]] | (adjusted[adjusted[1]] << 8));
        return true;
    }
}
