/*
 * Checks the framing and scrambling of packets between a client and a gate. GateFrames writes
 * whole frames, and PacketEncryptor supplies the packet index, the check value and the scrambling.
 * Two tests compare complete frames with agreed bytes, one runs both ends against each other, and
 * one hides a key in a block and finds it again.
 */
using Corelay.Formats;

namespace Formats.Tests.Packets;

public class GateFrameTests
{
    /// <summary>A random source whose packet steps are always 1.</summary>
    private sealed class StepsOfOne : Random
    {
        /// <summary>
        /// Removes chance from the packet index, so that the frame can be compared byte for byte.
        /// </summary>
        public override int Next() => 1;
    }

    [Fact]
    public void A_script_call_to_the_gate_looks_as_agreed()
    {
        byte[] payload = CallValues.Pack(5, new CallSignature("IS"), 7, "ab");
        var frame = new ByteBuffer();

        GateFrames.WriteClientPacket(frame, Clt2GateProtocol.eLuaPacket, payload, new PacketEncryptor(null, new StepsOfOne()), key: 0);

        // The bytes 0a 00 give the payload's length of 10, and the scrambled payload follows them.
        Assert.Equal("02 2a 1f e7 bb c1 3b 0a 00 dc 94 18 6b dd 94 1a 6b 2e 2d", Hex(frame.Written));
    }

    [Fact]
    public void A_packet_from_the_gate_looks_as_agreed()
    {
        byte[] payload = Convert.FromHexString("0dd207000000012300c2010100000164" + "00000000");
        var frame = new ByteBuffer();

        GateFrames.WriteGatePacket(frame, Gate2CltProtocol.eRawPacket, 0x22, payload, new PacketEncryptor());

        // The kind 22 stands in the clear, followed by the length 14 00, which is 20, and 20
        // scrambled bytes.
        Assert.Equal("04 22 14 00 a5 7a af a8 a8 a8 a9 8b a8 6a a9 a9 a8 a8 a9 cc a8 a8 a8 a8", Hex(frame.Written));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(8)]
    [InlineData(300)]
    public void The_gate_reads_what_the_client_scrambled(int size)
    {
        // The sizes include an empty packet and lengths that are and are not multiples of four.
        byte[] plain = new byte[size];
        new Random(size).NextBytes(plain);
        byte[] travelling = [.. plain];
        var client = new PacketEncryptor();
        var gate = new PacketEncryptor();
        const ushort Key = 0xBEEF;

        uint index = client.GetPacketIndex();
        // The check value covers the plain bytes, so it must be taken before the next call
        // scrambles the array in place. The gate can compare it only after unscrambling.
        ushort check = client.CalcPacketDataVerify(travelling, Key);
        client.EncryptClientPacket(travelling, index);
        uint wireIndex = client.EncrpytPacketIndex(index, Key, size);

        // The index comes first on the gate's side, since the payload cannot be unscrambled
        // without it.
        Assert.Equal(index, gate.DecryptPacketIndex(wireIndex, Key, size));
        gate.DecryptClientPacket(travelling, index);
        Assert.Equal(plain, travelling);
        Assert.Equal(check, gate.CalcPacketDataVerify(travelling, Key));
    }

    [Fact]
    public void The_key_lies_where_the_block_says()
    {
        var random = new Random(7);
        for (int i = 0; i < 500; i++)
        {
            ushort key = (ushort)random.Next(65536);
            byte[] block = GateFrames.MakeKeyBlock(key, random, GateConstants.Default);
            Assert.True(GateFrames.TryReadKeyBlock(block, GateConstants.Default, out ushort read));
            Assert.Equal(key, read);
        }

        byte[] pointsOutside = new byte[GateFrames.KeyBlockSize];
        pointsOutside[0] = 128 - 0x0B;
        // A block whose first byte leads to no valid place is answered with false and not with an
        // exception.
        Assert.False(GateFrames.TryReadKeyBlock(pointsOutside, GateConstants.Default, out _));
    }

    private static string Hex(ReadOnlySpan<byte> bytes) => string.Join(' ', bytes.ToArray().Select(b => b.ToString("x2")));
}
