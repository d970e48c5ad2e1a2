using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>Numbers, checks and scrambles packets, one object for each direction. It protects nothing: every client knows how.</summary>
public sealed class PacketEncryptor(GateConstants? constants = null, Random? random = null)
{
    private readonly GateConstants _constants = constants ?? GateConstants.Default;
    private readonly Random _random = random ?? new Random();

    private uint _packetIndex;

    /// <summary>The number of the next outgoing packet. It grows by 1, 2 or 3 and never starts again.</summary>
    public uint GetPacketIndex() => _packetIndex += (uint)Math.Max(1, _random.Next() % 4);

    /// <summary>The check over the plain payload.</summary>
    public ushort CalcPacketDataVerify(ReadOnlySpan<byte> data, ushort key)
    {
        byte a = _constants.CheckStartA, b = _constants.CheckStartB;
        foreach (byte x in data)
        {
            a ^= x;
            b ^= a;
        }

        return (ushort)~(((b << 8) | a) ^ key);
    }

    /// <summary>Scrambles a payload to the gate in place: words in a chain, then up to four single bytes.</summary>
    public void EncryptClientPacket(Span<byte> data, uint index)
    {
        uint chain = (uint)data.Length ^ index ^ _constants.ChainMask;
        while (data.Length > 4)
        {
            chain ^= index ^ BinaryPrimitives.ReadUInt32LittleEndian(data);
            BinaryPrimitives.WriteUInt32LittleEndian(data, chain);
            data = data[4..];
        }

        Xor(data, (byte)((byte)index ^ _constants.ClientByte));
    }

    /// <summary>The gate's way back.</summary>
    public void DecryptClientPacket(Span<byte> data, uint index)
    {
        uint chain = (uint)data.Length ^ index ^ _constants.ChainMask;
        while (data.Length > 4)
        {
            uint scrambled = BinaryPrimitives.ReadUInt32LittleEndian(data);
            BinaryPrimitives.WriteUInt32LittleEndian(data, scrambled ^ chain ^ index);
            chain = scrambled;
            data = data[4..];
        }

        Xor(data, (byte)((byte)index ^ _constants.ClientByte));
    }

    public uint EncrpytPacketIndex(uint index, ushort key, int size) => SpreadLowByte(Masked(index, key, size));

    /// <summary>The gate's way back.</summary>
    public uint DecryptPacketIndex(uint wireIndex, ushort key, int size) => Masked(SpreadLowByte(wireIndex), key, size);

    /// <summary>The key of a packet from the gate, made of its key byte and its length.</summary>
    public uint DecrpytGateKey(byte randomKey, int len) =>
        (randomKey * 0x01010101u) ^ ((uint)len + ((uint)len << 16)) ^ _constants.IndexMask;

    /// <summary>Unscrambles a packet from the gate in place; the gate scrambles with it too.</summary>
    public void DecryptGatePacket(Span<byte> data, uint key) => Xor(data, (byte)((byte)key ^ _constants.GateByte));

    private uint Masked(uint index, ushort key, int size) => index ^ (key + ((uint)size << 16)) ^ _constants.IndexMask;

    // Doing it twice gives the value back.
    private static uint SpreadLowByte(uint v) => v ^ ((v & 0xFF) * 0x01010100u);

    private static void Xor(Span<byte> data, byte with)
    {
        Span<Vector<byte>> blocks = MemoryMarshal.Cast<byte, Vector<byte>>(data);
        var mask = new Vector<byte>(with);
        for (int i = 0; i < blocks.Length; i++)
            blocks[i] ^= mask;
        data = data[(blocks.Length * Vector<byte>.Count)..];
        foreach (ref ulong word in MemoryMarshal.Cast<byte, ulong>(data))
            word ^= with * 0x0101010101010101UL;
        for (int i = data.Length & ~7; i < data.Length; i++)
            data[i] ^= with;
    }
}
