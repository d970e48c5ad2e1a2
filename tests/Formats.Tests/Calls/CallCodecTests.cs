/*
 * Checks that script calls are packed into bytes as a signature string describes, and that they
 * are read back from them. CallSignature parses the string, CallValues.Pack writes a two-byte call
 * number and then the values, and CallValues.Unpack reads the values alone. A separate test covers
 * the checksum over lists of calls.
 */
using Corelay.Formats;

namespace Formats.Tests.Calls;

public class CallCodecTests
{
    /// <summary>
    /// Numbers are little-endian. A lower-case t or s is preceded by a count of one byte, an
    /// upper-case T or S by one of two bytes: "ab" as S is 0200 6162, while "x" as s is 01 78.
    /// </summary>
    public static TheoryData<string, object[], string> Calls => new()
    {
        { "IS", [7, "ab"], "070000000200" + "6162" },
        { "t{I}", [new object[] { 1, 2 }], "020100000002000000" },
        { "T{Cs}", [new object[] { new object[] { 1, "x" } }], "0100" + "01" + "0178" },
        { "t{I}", [Array.Empty<object>()], "00" },
        { "cCh", [-1, -1, -2], "ffff" + "feff" },
        { "bd", [true, 0.5], "01000000000000e03f" },
        { "P", [new CallMessage("Hi", [9])], "020100" + "4869" + "09" },
        { "t{It{b}}", [new object[] { new object[] { 3, new object[] { true, false } } }], "01" + "03000000" + "020100" },
    };

    [Theory]
    [MemberData(nameof(Calls))]
    public void A_call_is_written_as_its_signature_says_and_read_back(string signature, object[] values, string bytes)
    {
        var parsed = new CallSignature(signature);
        byte[] payload = CallValues.Pack(0x0102, parsed, values);
        Assert.Equal("0201" + bytes, Convert.ToHexStringLower(payload));

        // The call number takes the first two bytes and is not part of the signature, so it is cut
        // off before reading.
        object?[]? read = CallValues.Unpack(new ByteBuffer(payload[2..], takeOver: true), parsed);
        // Packing the result again compares nested lists by their bytes, which plain equality of
        // object arrays would not do.
        Assert.Equal(payload, CallValues.Pack(0x0102, parsed, read!));
    }

    [Theory]
    [InlineData("t{}", 2)]
    [InlineData("t{P}", 3)]
    [InlineData("Ix", 1)]
    [InlineData("Is", 1)]
    [InlineData("t{IS}", 4)]
    public void What_does_not_fit_names_its_place(string signature, int place)
    {
        // One character more than a count of one byte can express.
        string tooLong = new('x', 256);
        var wrong = Assert.Throws<ArgumentException>(() =>
            CallValues.Pack(1, new CallSignature(signature), signature[0] == 't' ? new object[] { 1 } : 1, tooLong));
        // The place is a zero-based index into the signature: the closing brace in the rows with a
        // list, the second letter in the others.
        Assert.Contains($"at {place} ", wrong.Message, StringComparison.Ordinal);
    }

    [Fact]
    public void Damaged_bytes_never_do_harm()
    {
        // A fixed seed makes a failing input come back in each run.
        var random = new Random(11);
        var signature = new CallSignature("IST{It{sb}}Pd");
        byte[] good = CallValues.Pack(1, signature, 1, "text",
            new object[] { new object[] { 2, new object[] { new object[] { "y", true } } } }, new CallMessage("m", [1, 2, 3]), 4.5);
        for (int i = 0; i < 20_000; i++)
        {
            // Each round cuts a fresh copy to a random length, possibly zero, and then flips up to
            // three bits.
            byte[] bytes = good[..random.Next(good.Length + 1)];
            for (int flips = random.Next(4); flips > 0 && bytes.Length > 0; flips--)
                bytes[random.Next(bytes.Length)] ^= (byte)(1 << random.Next(8));
            // Nothing is asserted about the values; an exception is what would fail the test.
            CallValues.Unpack(new ByteBuffer(bytes, takeOver: true), signature);
        }
    }

    [Theory]
    [InlineData("", 0u)]
    [InlineData("123456789", 0xCBF43926u)]
    [InlineData("abI", 4003432468u)]
    public void Lists_of_calls_are_compared_by_a_common_checksum(string text, uint crc)
    {
        Assert.Equal(crc, CRC32.hash(0, text));
        // The checksum of the first part serves as the start value for the second, so a list can
        // be hashed piece by piece.
        Assert.Equal(crc, CRC32.hash(CRC32.hash(0, text[..(text.Length / 2)]), text[(text.Length / 2)..]));
    }
}
