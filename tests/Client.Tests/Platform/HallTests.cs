/*
 * Checks the link to a game hall, with the hall's end of the pipe held by the test. A frame is a
 * header of three ints (the body length, that length XORed with the check constant, and 0)
 * followed by the encrypted body, which holds the command, the data length and the data. Frame and
 * ReadBody write and read this form, and StartGame or Connect opens the link. The client greets as
 * soon as it connects, so HearGreeting has to take that frame out before a test reads another.
 */
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Text;
using Engine;

namespace Client.Tests.Platform;

/// <summary>The test plays the game hall at the other end of a named pipe.</summary>
[Collection("Runtime")]
public sealed class HallTests : IDisposable, INamedPipeClientCallBack
{
    private const int Check = 0x1234ABCD;

    /// <summary>
    /// s_key is made from this field, and static fields are set in the order they are written, so
    /// this one must stay first.
    /// </summary>
    private static readonly HallSettings s_settings = new() { PipeKey = "TRELLISWAVEHARBORKEY", CheckConstant = Check };
    private static readonly byte[] s_key = Encoding.ASCII.GetBytes(s_settings.PipeKey);

    private readonly TestRun _run = new();
    private readonly string _pipeName = Guid.NewGuid().ToString("N");
    private readonly NamedPipeServerStream _hall;
    private readonly List<string> _heard = [];

    public HallTests()
    {
        DeploymentSettings.Current = new DeploymentSettings { Hall = s_settings };
        // The pipe exists before a client tries to connect, and the client is given the name
        // without DOVRA. The buffers of 131,072 bytes have room for the largest frame, 12 +
        // 65,536.
        _hall = new NamedPipeServerStream($"DOVRA{_pipeName}", PipeDirection.InOut, 1, PipeTransmissionMode.Byte, 0, 1 << 17, 1 << 17);
    }

    /// <summary>
    /// A body has 16 to 65,536 bytes, so 15 and 65,537 are refused. A check word of 0 is let
    /// through, but a wrong one, as 16, is not. The fifth row brings 4 of 16 body bytes and has to
    /// time out. In the last four the data length is missing, greater than the data, negative, or
    /// so large that adding to it would overflow.
    /// </summary>
    public static TheoryData<byte[], string> BadFrames => new()
    {
        { Words(15, 0, 0), "接收到的加密数据错误！" },
        { Words(65537, 0, 0), "接收到的加密数据错误！" },
        { Words(16, 16, 0), "接收到的加密数据错误！" },
        { Words(16, 0, 0, 1, 2, 3, 4), "tail is not filled correct." },
        { Words(16, 0, 0, 1), "接收数据超时" },
        { Frame(Words(3)), "解密后的数据格式错误！" },
        { Frame(Words(3, 5, 0)), "解密后的数据格式错误！" },
        { Frame(Words(3, -1, 0)), "解密后的数据格式错误！" },
        { Frame(Words(3, int.MaxValue, 0)), "解密后的数据格式错误！" },
    };

    public void Dispose()
    {
        _run.Dispose();
        _hall.Dispose();
    }

    void INamedPipeClientCallBack.OnReceiveMsg(int cmd, byte[] data) => _heard.Add($"{cmd}:{data.Length}");

    void INamedPipeClientCallBack.OnConnectionBroken(object sender) => _heard.Add("broken");

    /// <summary>
    /// The expected bytes are fixed, so encryption may not mix in anything random.
    /// </summary>
    [Fact]
    public void The_cipher_gives_the_bytes_that_the_hall_expects() =>
        Assert.Equal("BE53C921856083FF196DF12854305360612755ECCB809029",
            Convert.ToHexString(Crypter.Encrypt("HELLO DOVRA"u8.ToArray(), s_key)));

    [Fact]
    public void Every_length_comes_back_from_the_cipher_and_damage_does_not()
    {
        byte[] text = [.. Enumerable.Range(1, 40).Select(i => (byte)(i * 37))];
        // Thirty lengths in a row pass through every remainder of the 8-byte blocks. The first 16
        // bytes of the key are enough to decrypt, and the changed last byte hits the filling at
        // the end, which decryption checks.
        for (int length = 0; length < 30; length++)
        {
            byte[] body = Crypter.Encrypt(text, 2, length, s_key);
            Assert.Equal(text[2..(2 + length)], Crypter.Decrypt([9, .. body], 1, body.Length, s_key[..16]));
            body[^1] ^= 1;
            Assert.Throws<CrypterException>(() => Crypter.Decrypt(body, s_key));
        }
        Assert.Equal("len is not correct.", Assert.Throws<CrypterException>(() => Crypter.Decrypt(new byte[20], s_key)).Message);
        Assert.Equal("key is null.", Assert.Throws<CrypterException>(() => Crypter.Encrypt(text, null)).Message);
    }

    [Fact]
    public void The_game_greets_the_hall_keeps_its_keys_out_of_the_log_and_says_goodbye()
    {
        MsgHandler game = StartGame($"ID=7,Key=hush,PfKey=hush==,X=1=2,PROCPARA={_pipeName}");
        // PfKey is empty because its value contains further equals signs, and such an entry is
        // dropped.
        Assert.Equal(("7", "hush", ""), (MsgHandler.openID, MsgHandler.openKey, MsgHandler.PfKey));
        Assert.True(_run.Logged("ID == 7"));
        Assert.False(_run.Logged("hush"));

        game.ReqestNewConnection();
        Assert.Equal(Words(11, 0, 0), ReadBody());
        // The second game gets the first one's ID and key with its own pipe name, cut at the zero
        // byte. A comma would let that name add arguments, so it is refused.
        Assert.Equal(["ID=7,Key=hush,PROCPARA=p2"], MsgHandler.SecondGame("p2\0"u8.ToArray())!.ArgumentList);
        Assert.Null(MsgHandler.SecondGame("p2,Key=mine\0"u8.ToArray()));
        Assert.False(_run.Runtime.IsQuitting);
        game.GameExit();
        Assert.Equal(Words(1, 0, 0), ReadBody());
        Assert.True(_run.Runtime.IsQuitting);
    }

    [Theory]
    [InlineData(false, "管道由大厅侧断开")]
    [InlineData(true, "Specified argument")]
    public void The_game_ends_with_the_hall_or_with_a_boss_key_that_is_too_short(bool shortBossKey, string failure)
    {
        NamedPipeClient pipe = StartGame($"PROCPARA={_pipeName}").pipe!;
        // Command 99 is unknown and passed over. Command 3 needs 4 bytes of data; with 3 bytes
        // that failure is the one kept, though the pipe breaks as well.
        _hall.Write([.. Frame(Words(3, 4, 0, 0)), .. Frame(Words(99, 0, 0)), .. shortBossKey ? Frame(Words(3, 3, 0)) : []]);
        _hall.Dispose();
        _run.Until(() => _run.Runtime.IsQuitting);
        Assert.StartsWith(failure, pipe.Failure);
    }

    [Fact]
    public void Without_the_key_the_link_is_off_and_the_game_runs()
    {
        DeploymentSettings.Current = new DeploymentSettings();
        MsgHandler game = AddHandler($"ID=7,Key=k,PROCPARA={_pipeName}");
        Assert.Null(game.pipe);
        Assert.Contains("hall.pipeKey", Assert.Single(_run.Entries, entry => entry.Kind == LogKind.Warning).Text);
        Assert.False(_run.Runtime.IsQuitting);
    }

    [Fact]
    public void A_hall_that_is_not_there_breaks_nothing()
    {
        using var client = new NamedPipeClient(this, s_settings);
        Assert.False(client.Connect($"{_pipeName}gone", 20));
        client.SendMsg(1, null);
        client.UpdateMsg();
        Assert.Empty(_heard);
    }

    [Fact]
    public void Commands_arrive_one_in_a_frame_up_to_the_largest()
    {
        using NamedPipeClient client = Connect();
        byte[] largest = Frame([.. Words(5, 65518), .. new byte[65518]]);
        // Clears the check word, which may be 0. The plain 8 + 65,518 bytes encrypt to 65,536, the
        // most a body may have.
        Array.Clear(largest, 4, 4);
        _hall.Write([.. Frame(Words(3, 4, 1, 0)), .. Frame(Words(4, 0, 0)), .. largest]);
        int before = 0;
        _run.Until(() =>
        {
            // UpdateMsg runs once a frame and hands over at most one command.
            Assert.InRange(_heard.Count - before, 0, 1);
            return (before = _heard.Count) == 3;
        });
        Assert.Equal(["3:4", "4:0", "5:65518"], _heard);
    }

    [Theory]
    [MemberData(nameof(BadFrames))]
    public void A_bad_frame_ends_the_link(byte[] frame, string failure)
    {
        using NamedPipeClient client = Connect();
        // The row about the timeout gets a short one; elsewhere a slow machine must not turn
        // another failure into it.
        client.FrameTimeout = failure == "接收数据超时" ? TimeSpan.FromMilliseconds(50) : Waiting.Limit;
        _hall.Write(frame);
        _run.Until(() => _heard.Count > 0);
        // Two more frames would show a second report of the break.
        _run.Frames(2);
        Assert.Equal(("broken", failure), (Assert.Single(_heard), client.Failure));
    }

    private static byte[] Words(params int[] words) => MemoryMarshal.AsBytes<int>(words).ToArray();

    private static byte[] Frame(byte[] plain)
    {
        byte[] body = Crypter.Encrypt(plain, s_key);
        return [.. Words(body.Length, body.Length ^ Check, 0), .. body];
    }

    private MsgHandler AddHandler(string argument)
    {
        MsgHandler handler = new SceneObject("Hall").AddComponent<MsgHandler>();
        // The arguments have to be set before the frame in which the handler reads them.
        handler.LaunchArguments = ["game", argument];
        _run.Frames(1);
        return handler;
    }

    private MsgHandler StartGame(string argument)
    {
        Assert.Null(GameClient.Refusal([argument]));
        MsgHandler handler = AddHandler(argument);
        HearGreeting();
        return handler;
    }

    private NamedPipeClient Connect()
    {
        var client = new NamedPipeClient(this, s_settings);
        Assert.True(client.Connect(_pipeName, 5000));
        HearGreeting();
        _run.Stepped += client.UpdateMsg;
        return client;
    }

    private void HearGreeting()
    {
        Assert.True(_hall.WaitForConnectionAsync().Wait(Waiting.Limit));
        Assert.Equal("HELLO DOVRA"u8, ReadBody());
    }

    private byte[] ReadBody()
    {
        byte[] header = new byte[12];
        _hall.ReadExactly(header);
        byte[] body = new byte[BitConverter.ToInt32(header)];
        Assert.Equal(Words(body.Length, body.Length ^ Check, 0), header);
        _hall.ReadExactly(body);
        return Crypter.Decrypt(body, s_key);
    }
}
