/*
 * Checks a growing byte buffer with separate read and write positions. Writes append at
 * WritePosition in little-endian order, and reads advance ReadPosition up to it. Further tests
 * cover reading past the end, cutting ranges, growth of the storage and dropping what was already
 * read.
 */
using Corelay.Formats;

namespace Formats.Tests.Packets;

public class ByteBufferTests
{
    [Fact]
    public void What_was_written_is_read_back()
    {
        var buffer = new ByteBuffer();
        buffer.WriteSByte(-2);
        buffer.WriteShort(-300);
        buffer.WriteUInt(0x89ABCDEF);
        buffer.WriteDouble(1.0);
        // ReadString expects a length of two bytes before the text, so the byte count of the
        // character is written by hand.
        buffer.WriteUShort(3);
        buffer.WriteBytes("河"u8.ToArray(), 0, 3);

        // In order: fe, d4fe for -300, efcdab89, the eight bytes of 1.0, 0300 and the three UTF-8
        // bytes.
        Assert.Equal("fed4feefcdab89000000000000f03f0300e6b2b3", Convert.ToHexStringLower(buffer.Written));
        Assert.Equal(-2, buffer.ReadSByte());
        Assert.Equal(-300, buffer.ReadShort());
        Assert.Equal(0x89ABCDEF, buffer.ReadUInt());
        Assert.Equal(1.0, buffer.ReadDouble());
        Assert.Equal("河", buffer.ReadString());
        Assert.Equal(0, buffer.UnReadCount);
    }

    [Fact]
    public void Bytes_behind_the_end_read_as_zero()
    {
        var buffer = new ByteBuffer([0x34, 0x12], takeOver: true);
        // The two missing upper bytes count as zero, so the value is 0x00001234.
        Assert.Equal(0x1234u, buffer.ReadUInt());
        Assert.Equal(0, buffer.ReadByte());

        buffer = new ByteBuffer([5, 0, (byte)'a', (byte)'b', (byte)'c'], takeOver: true);
        // The length promises five bytes but three are left. The string is filled up with zeros,
        // and the position stops at the end of the data.
        Assert.Equal("abc\0\0", buffer.ReadString());
        Assert.Equal(5, buffer.ReadPosition);
    }

    [Theory]
    [InlineData(0, 0, 6)]
    [InlineData(2, 10, 4)]
    [InlineData(9, 2, 0)]
    public void A_range_is_cut_to_the_array(int offset, int count, int written)
    {
        var buffer = new ByteBuffer();
        // A count of 0 takes the whole rest of the array, 6 bytes. Offset 2 with count 10 leaves
        // 4, and an offset behind the end writes nothing.
        buffer.WriteBytes(new byte[6], offset, count);
        Assert.Equal(written, buffer.WritePosition);
    }

    [Theory]
    [InlineData(0, 0, 1, 32)]
    [InlineData(0, 32, 4, 64)]
    [InlineData(131072, 0, 5, 131072)]
    public void Storage_grows_in_steps(int granularity, int before, int more, int capacity)
    {
        var buffer = new ByteBuffer(new byte[before], takeOver: true) { Granularity = granularity };
        buffer.requireSpace(more);
        // With granularity 0 the need of 1 byte gives 32, and 32 + 4 gives 64. A set granularity
        // is the step itself.
        Assert.Equal(capacity, buffer.Bytes!.Length);
    }

    [Fact]
    public void Shrinking_keeps_the_unread_bytes()
    {
        var buffer = new ByteBuffer([1, 2, 3], takeOver: true);
        buffer.ReadByte();
        buffer.Shrink();
        // The read byte is dropped and the other two move to the front.
        Assert.Equal((0, 2, 2), (buffer.ReadPosition, buffer.WritePosition, buffer.Bytes![0]));
        buffer.ReadUShort();
        buffer.Shrink();
        Assert.Equal(0, buffer.WritePosition);
    }
}
