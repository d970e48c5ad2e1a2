/*
 * Drives LuaRpc from both ends: bytes come in through Receive and must end in a Lua function of
 * the Client table, and Lua calls on the Server table must pack or else fail inside the script.
 * Each test registers its own protocols on a fresh state. The Lua function Take leaves its
 * arguments in the global taken, where the test reads them back.
 */
using Corelay.Formats;
using Sarvil;

namespace Client.Tests.Net;

[Collection("Runtime")]
public sealed class LuaRpcTests : IDisposable
{
    private readonly TestRun _run = new();
    private readonly SarvilState _scripts = new();
    private readonly LuaRpc _rpc;

    public LuaRpcTests()
    {
        GameConnection.Instance = new GameConnection();
        _rpc = new LuaRpc(_scripts.L) { PackTableName = "Server", UnPackTableName = "Client" };
        // The script adds to Client without creating it, so LuaRpc has to be set up first.
        _scripts.doString("function Client.Take(id, ...) taken = {id, ...} end  function Client.Fail() error('on purpose') end");
    }

    public void Dispose()
    {
        _scripts.Dispose();
        _run.Dispose();
    }

    /// <summary>
    /// Integers are little-endian: in the first row 02000000 is 2, then 02 is the length of 'ab'. T
    /// counts its elements in two bytes, t in one.
    /// </summary>
    [Theory]
    [InlineData("Is", "02000000026162", "taken[2] == 2 and taken[3] == 'ab'")]
    [InlineData("T{Cs}b", "020001017802017901", "#taken[2] == 2 and taken[2][2][2] == 'y' and taken[3] == true")]
    [InlineData("t{c}d", "01ff000000000000f03f", "taken[2][1] == -1 and taken[3] == 1")]
    [InlineData("P", "01020061" + "0001", "taken[2].a == '\\0\\1'")]
    public void A_received_call_reaches_its_handler(string signature, string bytes, string seen)
    {
        // The two-byte number at the front of the message, here 1, is the place in the order of
        // registration and not this 9.
        _rpc.AddUnPackProtocol(9, "Take", signature);
        Assert.Equal(0, Receive("0100" + bytes));
        Assert.Equal(true, _scripts.doString($"return {seen}"));
    }

    [Fact]
    public void What_nobody_can_take_is_answered_with_its_reason()
    {
        _rpc.AddUnPackProtocol(1, "Take", "I");
        _rpc.AddUnPackProtocol(2, "Missing", "");
        _rpc.AddUnPackProtocol(3, "Fail", "");
        int top = _scripts.Top;

        Assert.Equal(-1, Receive("0000"));
        Assert.Equal(-1, Receive("0400"));
        Assert.Equal(-3, Receive("0200"));
        Assert.Equal(-6, Receive("0300"));
        Assert.Contains("param index: 0", Assert.Throws<InvalidDataException>(() => Receive("0100020000")).Message,
            StringComparison.Ordinal);
        Assert.Equal(top, _scripts.Top);
    }

    [Theory]
    [InlineData("Is", "7, 'ab'", null)]
    [InlineData("Is", "7, {}", 1)]
    [InlineData("s", "string.rep('x', 256)", 0)]
    [InlineData("t{IS}", "{ {1, 'a'}, 5 }", 4)]
    [InlineData("t{I}", "{}", null)]
    [InlineData("P", "{ Hero = { name = 'a' } }", null)]
    [InlineData("P", "{ 1 }", 0)]
    public void A_sent_call_that_does_not_fit_fails_in_the_script(string signature, string arguments, int? wrongPlace)
    {
        // encode makes a call of its own while the outer one is still being packed, so packing
        // must stand being entered again.
        _scripts.doString("protobuf = { encode = function(name, fields) Server.Other(connection, name) return name .. fields.name end }");
        _rpc.AddPackProtocol(3, "Other", "s");
        _rpc.AddPackProtocol(4, "Do", signature);
        object? answer = _scripts.doString($"connection = 0 local ok, why = pcall(Server.Do, 0, {arguments}) return ok and 'sent' or why");
        if (wrongPlace is null)
            Assert.Equal("sent", answer);
        else
            Assert.Contains($"Rpc serialize error, param index: {wrongPlace}", (string)answer!, StringComparison.Ordinal);
        Assert.Equal("sent", _scripts.doString($"return pcall(Server.Do, 99) and 'sent'"));
    }

    [Fact]
    public void A_sent_call_leaves_no_garbage()
    {
        _rpc.AddPackProtocol(4, "Do", "It{s}");
        // Send(1) gets one-time allocations done before the count starts. 10,000 bytes for 10,000
        // calls then leave no room for an object per call.
        _scripts.doString("function Send(times) for i = 1, times do Server.Do(0, 7, { 'ab' }) end end Send(1)");
        long before = GC.GetAllocatedBytesForCurrentThread();
        _scripts.doString("Send(10000)");
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 10_000);
    }

    [Fact]
    public void Both_sides_compare_their_lists_by_a_checksum()
    {
        _rpc.AddPackProtocol(1, "ab", "I");
        _rpc.AddUnPackProtocol(1, "ab", "I");
        Assert.Equal((4003432468u, 4003432468u), (_rpc.GetPackKey(), _rpc.GetUnpackKey()));
    }

    private sbyte Receive(string hex) => _rpc.UnPackProtocol(0, new ByteBuffer(Convert.FromHexString(hex), takeOver: true));
}
