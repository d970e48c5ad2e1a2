/*
 * Tests ByteArray, a buffer that scripts fill and read at a moving Position. The first two tests
 * pin the byte format in each direction, and the others cover growth, failures and copying between
 * buffers. Most cases call the buffer from a script through the global `b`, so they also cover the
 * conversion of script numbers, strings and tables.
 */
using Sarvil;

namespace ScriptHost.Tests.Libraries;

[Collection("Runtime")]
public sealed class ByteArrayTests : ScriptFixture
{
    /// <summary>
    /// Numbers are written low byte first. A VarInt holds seven bits per byte, with the high bit
    /// set when more follow: 300 is 2 * 128 + 44, so AC (44 + 128) and then 02. -1 is taken as 64
    /// bits and needs ten bytes. Strings begin with their length in UTF-8 bytes, byte arrays with a
    /// two-byte count, and WriteByte keeps only the low eight bits.
    /// </summary>
    [Theory]
    [InlineData("WriteVarInt(0)", "00")]
    [InlineData("WriteVarInt(127)", "7F")]
    [InlineData("WriteVarInt(300)", "AC02")]
    [InlineData("WriteVarInt(-1)", "FFFFFFFFFFFFFFFFFF01")]
    [InlineData("WriteString('')", "00")]
    [InlineData("WriteString('é')", "02C3A9")]
    [InlineData("WriteInt48(-1)", "FFFFFFFFFFFF")]
    [InlineData("WriteInt48(2 ^ 40)", "000000000001")]
    [InlineData("WriteInt(-2)", "FEFFFFFF")]
    [InlineData("WriteByte(257)", "01")]
    [InlineData("WriteFloat(1)", "0000803F")]
    [InlineData("WriteNum(1)", "000000000000F03F")]
    [InlineData("WriteBytes({ 1, 2, 3 })", "0300010203")]
    public void Values_are_written_in_their_bytes(string call, string bytes)
    {
        Run($"b = Sarvil.ByteArray()  b:{call}");
        ByteArray buffer = (ByteArray)State["b"]!;
        // Only the bytes up to Position were written; the array behind them may be longer.
        Assert.Equal(bytes, Convert.ToHexString(buffer.GetData(), 0, buffer.Position));
    }

    /// <summary>
    /// The sixth byte of an Int48 carries the sign, so 80 there gives -(2 ^ 47). A bool byte of 2
    /// reads as false, yet Position still moves on.
    /// </summary>
    [Theory]
    [InlineData("8001", "ReadVarInt()", "128 2")]
    [InlineData("FFFFFFFFFFFFFFFFFF01", "ReadVarInt()", "-1 10")]
    [InlineData("000000000080", "ReadInt48()", "-1.4073748835533e+14 6")]
    [InlineData("02", "ReadBool()", "false 1")]
    [InlineData("03616263", "ReadString()", "abc 4")]
    [InlineData("FEFF", "ReadShort()", "-2 2")]
    [InlineData("0300010203", "ReadBytes()", "Array<Byte> 5")]
    public void Values_are_read_from_their_bytes(string bytes, string call, string valueAndPosition)
    {
        State["b"] = new ByteArray(Convert.FromHexString(bytes));
        // The read runs before Position is asked for, so the second value shows how many bytes it
        // consumed.
        Assert.Equal(valueAndPosition, $"{Text($"b:{call}")} {Text("b.Position")}");
    }

    [Fact]
    public void A_buffer_grows_with_what_is_written_and_covers_its_position()
    {
        Run("b = Sarvil.ByteArray()  for i = 1, 40 do b:WriteByte(i) end");
        // Length is the room in the buffer, not the amount written: 1057 against 40.
        Assert.Equal("1057 40", Text("b.Length, b.Position"));
        // Position may be set beyond Length; the next write makes the buffer large enough.
        Run("b.Position = 5000  b:WriteByte(7)  b.Position = 5000");
        Assert.Equal("7", Text("b:ReadByte()"));
    }

    [Fact]
    public void A_read_past_the_end_and_a_store_outside_fail()
    {
        State["b"] = new ByteArray([1, 2]);
        Assert.StartsWith("System.ArgumentOutOfRangeException", Text("b:ReadInt()"));
        // The failed ReadInt has already moved Position by four, past the two bytes. ReadChar then
        // fails without moving it, and ReadByteArray finds a rest of 2 - 4 = -2 bytes.
        Assert.Equal("4", Text("b.Position"));
        Assert.StartsWith("System.IndexOutOfRangeException", Text("b:ReadChar()"));
        Assert.Equal("4", Text("b.Position"));
        Assert.StartsWith("System.OverflowException", Text("b:ReadByteArray()"));
        Run("b.Position = -3");
        Assert.StartsWith("System.ArgumentOutOfRangeException", Text("b:WriteInt(1)"));
        Run("b:Clear()  b:WriteByte(9)");
        // One more than a two-byte count can hold. The write must be refused before anything is
        // stored, so Position stays at 1.
        State["long"] = new byte[65536];
        Assert.StartsWith("System.ArgumentException: 65536 bytes are too many", Text("b:WriteBytes(long)"));
        Assert.Equal("1", Text("b.Position"));
    }

    [Fact]
    public void Buffers_append_what_was_written_and_split_off_their_rest()
    {
        // `a` appends its own two written bytes and ends at 4. `b` gives up one byte, and the
        // other three go to `rest`. Splitting `b` again at its end gives an empty buffer with room
        // for 32 bytes.
        Run("""
            a, b = Sarvil.ByteArray(), Sarvil.ByteArray({ 5, 6, 7, 8 })
            a:WriteUShort(513)
            a:WriteByteArray(a)
            b:ReadByte()
            rest = b:ReadByteArray()
            filled = Tolk.MakeArray("System.Byte", { 0, 0 })
            """);
        Assert.Equal("4 3 6 32 true",
            Text("a.Position, rest.Length, rest:ReadByte(), b:ReadByteArray().Length, rest:Read(filled) == filled"));
        Assert.Equal("7 8", Text("filled[1], filled[2]"));
        // Read needs a real byte array, since it fills the one it is given; a script table is not
        // converted here.
        Assert.StartsWith("Sarvil.LuaException: arg 2 is not type of Byte[]", Text("rest:Read({ 1 })"));
        Assert.Equal("No matched override function SetData to call", Text("rest:SetData({ 1 }, 2)"));
    }
}
