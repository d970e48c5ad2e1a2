/*
 * Checks the general helpers for text, hashes, encryption, colours, geometry, bits, positions and
 * memory. Most tests compare a call with a fixed answer that servers or files of others rely on,
 * so a changed result means a broken exchange and not just another format. Only the tests of
 * positions and of memory use scene objects or the error log of the world.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class UtilTests : IDisposable
{
    private readonly TestRun _world = new();

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The calls run while xunit collects the data, outside the test instance and its world, so
    /// only helpers that need no engine belong here. Some rows hold limits: 7199 s would be 119:59
    /// and stops at 99:59, GetMD5Str trims its text before hashing, and 2.5 becomes 2. The address
    /// is read as four bytes with the first one highest: 1 * 16777216 + 21 * 65536 + 5 * 256 + 20 =
    /// 18154772.
    /// </summary>
    public static TheoryData<string, object> Answers => new()
    {
        { Util.Uid("role_12_3456"), "3456" },
        { Util.Uid("3456"), "3456" },
        { Util.BuildWaveNameString(123), "00123.wav" },
        { Util.BuildWaveNameString(98765), "98765.wav" },
        { Util.BuildMinuteSecondsString(75), "01:15" },
        { Util.BuildMinuteSecondsString(7199), "99:59" },
        { Util.UrlEncode("a b&c"), "a+b%26c" },
        { Util.UrlEncode("河(1)"), "%E6%B2%B3(1)" },
        { Util.md5("abc"), "900150983cd24fb0d6963f7d28e17f72" },
        { Util.GetMD5Str("  abc\n"), "900150983CD24FB0D6963F7D28E17F72" },
        { Util.HMAC_SHA1Base64("what do ya want for nothing?", "Jefe"), "7/zfauXrL6LSdBbV8YTfnCWafHk=" },
        { $"{Util.IpToLong("1.21.05.20")}", "18154772" },
        { $"{Util.Int("7")} {Util.Int(2.5)} {Util.Float(1.005)}", "7 2 1" },
    };

    [Theory]
    [MemberData(nameof(Answers))]
    public void Texts_come_out_as_others_expect_them(string answer, object expected) => Assert.Equal(expected, answer);

    /// <summary>
    /// Both prefixes are accepted. Six digits mean full opacity, and a fourth pair gives the alpha,
    /// here hex 80 = 128.
    /// </summary>
    [Theory]
    [InlineData("#FF000080", 1, 0, 0, 128 / 255f)]
    [InlineData("0x00FF00", 0, 1, 0, 1)]
    public void Colours_are_read_from_digits(string hex, float r, float g, float b, float a) =>
        Assert.Equal(new Color(r, g, b, a), Util.HexToColor(hex));

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void What_was_encrypted_can_be_read_again(int mode)
    {
        string secret = Util.AESEncrypt("灯火 lantern", "0123456789abcdef", "", 128, mode);
        Assert.DoesNotContain("lantern", secret);
        Assert.Equal("灯火 lantern", Util.AESDecrypt(secret, "0123456789abcdef", "", 128, mode));
        // A key that differs in its last character has to throw and must not return garbled text.
        Assert.ThrowsAny<Exception>(() => Util.AESDecrypt(secret, "0123456789abcdeX", "", 128, mode));
    }

    /// <summary>
    /// The second pair touches at (1, 1). The third lies on one line with a gap between, and the
    /// fourth is parallel although the second segment lies within the bounds of the first, so
    /// comparing bounds alone would not do.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 2, 2, 0, 2, 2, 0, true)]
    [InlineData(0, 0, 1, 1, 1, 1, 2, 0, true)]
    [InlineData(0, 0, 1, 1, 2, 2, 3, 3, false)]
    [InlineData(0, 0, 4, 4, 3, 0, 4, 1, false)]
    public void Segments_meet_where_they_cross_or_touch(float a, float b, float c, float d, float e, float f, float g, float h,
        bool meet) =>
        Assert.Equal(meet, Util.LineIntersect(a, b, c, d, e, f, g, h));

    [Fact]
    public void Membership_flags_and_level_share_a_word()
    {
        uint word = Util.SetTealor(1, 0, 1, 5);
        Assert.Equal([true, false, true], Enumerable.Range(0, 3).Select(flag => Util.IsTealor(word, flag)));
        Assert.Equal(5u, Util.GetTealorLv(word));
        // 5 is binary 101, so bit 2 is set. A negative index answers false.
        Assert.Equal([true, false], [Util.IsBid(5, 2), Util.IsBid(5, -1)]);
        // A shift in C# takes the index modulo 32, so bit 40 would set bit 8 and give 256. The
        // helper must leave the word unchanged.
        Assert.Equal([0, 8, 0], [Util.SetIntBit(0, 40, true), Util.SetIntBit(0, 3, true), Util.SetIntBit(8, 3, false)]);
    }

    [Fact]
    public void Hidden_objects_are_known_by_their_place()
    {
        var stone = new SceneObject("stone");
        var label = new SceneObject("label");
        label.Transform.MakeRect();
        Assert.True(stone.Transform.IsValidPos() && label.Transform.IsValidPos());
        stone.Transform.SetInvalidPos();
        label.Transform.SetInvalidPos();
        Assert.False(stone.Transform.IsValidPos() || label.Transform.IsValidPos());
        // A move of 5 is enough to make the object count as visible again, so the place itself is
        // the mark and no separate flag has to be reset.
        stone.Transform.Position += new Vector3(0, 0, 5);
        Assert.True(stone.Transform.IsValidPos());
    }

    [Fact]
    public void Memory_is_given_back_by_the_newest_first_and_past_one_that_fails()
    {
        var order = new List<string>();
        Util.AddClearMemoryAction(() => order.Add("A"));
        Util.AddClearMemoryAction(() => throw new InvalidOperationException("B"));
        Util.AddClearMemoryAction(() => order.Add("C"));
        Util.ClearMemory();
        // The second action throws between the other two, which costs one logged error and does
        // not keep the oldest from running.
        Assert.Equal(["C", "A"], order);
        Assert.Single(_world.Errors);
    }
}
