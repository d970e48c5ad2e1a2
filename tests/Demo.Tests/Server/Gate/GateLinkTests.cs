/*
 * Runs a GameConnection against a GateServer over loopback sockets and checks connecting, pings,
 * dropped links, damaged input and the passage of calls. The link's callbacks put what arrives
 * into one queue, and Next takes it off in order, so a test reads as a script of expected events
 * and fails at the first one that differs. Connect has to run before GreetAndHearBack, because it
 * takes the two opening events off the queue. The link's clock stands still unless a test turns it
 * with ManualTime, while Next waits in real time, up to Waiting.Limit.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Corelay.Demo.Server;
using Corelay.Formats;

namespace Demo.Tests.Server.Gate;

/// <summary>The client's link against the demo's gate, over real sockets.</summary>
[Collection("Runtime")]
public sealed class GateLinkTests : IDisposable
{
    /// <summary>
    /// Directions are the client's: it sends 7, Greet, with a string and an integer, and receives
    /// 1, Greeted, with a string. GreetAndHearBack and Next repeat the 7 and both signatures by
    /// hand, so a change here has to be made there too.
    /// </summary>
    private static readonly CallList s_calls = new("""
        Direction:string,Id:u16,Name:string,Signature:string
        send,7,Greet,SI
        receive,1,Greeted,S
        """u8);

    private readonly TestRun _run = new();
    private readonly ManualTime _time = new();
    private readonly EchoRules _rules = new();
    private readonly GateServer _gate;
    private readonly GameConnection _link;
    /// <summary>
    /// Filled on the network thread by the callbacks and emptied on the test's thread by Next,
    /// hence a blocking collection and not a plain queue.
    /// </summary>
    private readonly BlockingCollection<NetPacket> _received = [];

    public GateLinkTests()
    {
        _gate = new GateServer(s_calls, _rules);
        _link = new GameConnection(_time)
        {
            EventCallBack = _received.Add,
            LuaPacketCallBack = Payload,
            RawPacketCallBack = Payload,
        };
    }

    /// <summary>
    /// The link goes before the queue, since its callbacks add to the queue and adding to a
    /// disposed one throws.
    /// </summary>
    public void Dispose()
    {
        _link.Dispose();
        _gate.Dispose();
        _run.Dispose();
        _received.Dispose();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(7)]
    public void Calls_travel_in_both_directions_wherever_the_stream_is_cut(int bytesAtOnce)
    {
        _gate.Faults.BytesAtOnce = bytesAtOnce;
        Connect();
        // The names try a text of no length, characters outside ASCII and 3000 characters, long
        // enough to be cut in many places.
        foreach (string name in new[] { "", "河边", new string('x', 3000) })
            GreetAndHearBack(name);
    }

    [Fact]
    public void A_silent_gate_is_noticed_and_the_next_one_is_reached()
    {
        _gate.Faults.Silent = true;
        Connect();
        // Two steps, not one of 40 seconds: the first lets the ping go out, the second lets its
        // answer become overdue.
        _time.Advance(30);
        _time.Advance(10);
        Next(NetworkEvent.Disconnect);

        _gate.Faults.Silent = false;
        Connect();
        // The id counts the calls of Connect on this link, so the second one gives 2.
        Assert.Equal(2u, _link.GetConnId());
        _time.Advance(30);

        // The first answer comes after the ping went out, the second after the ping's own answer.
        for (int i = 0; i < 2; i++)
            GreetAndHearBack("still here");
        // The same 10 seconds ended the silent link above; here the ping has been answered, so the
        // link has to live on.
        _time.Advance(10);
        GreetAndHearBack("and now");
    }

    [Fact]
    public void A_full_receiver_gets_nothing_and_keeps_its_link_however_long_it_takes()
    {
        Connect();
        _link.IsReceiverFull = () => true;
        // Eight rounds of 15 seconds make 120, three times the 40 that end a link to a silent
        // gate.
        for (int i = 0; i < 8; i++)
        {
            _time.Advance(15);
            // Sent in the first round, so that the message lies waiting through the other seven.
            if (i == 0)
                _gate.Clients[0].Call("Greeted", "late");
        }
        Assert.Empty(_received);

        _link.IsReceiverFull = null;
        Assert.Equal("late", Next(NetworkEvent.Packet));
        GreetAndHearBack("still here");
    }

    [Fact]
    public void A_bad_key_or_a_sudden_end_costs_the_link_and_nothing_else()
    {
        _gate.Faults.WrongKey = true;
        // Connect() can't be used here: it expects InitKey after Connected, and with a wrong key
        // Disconnect comes in its place.
        _link.Connect("127.0.0.1", _gate.Port);
        Next(NetworkEvent.Connected);
        Next(NetworkEvent.Disconnect);

        _gate.Faults.WrongKey = false;
        _gate.Faults.Unknown = true;
        Connect();
        Next(NetworkEvent.Disconnect);

        _gate.Faults.Unknown = false;
        _gate.Faults.NotReady = true;
        Connect();
        Next(NetworkEvent.ServerNotReady);

        // The gate may not have noticed yet that the two before him have gone.
        _gate.Clients[^1].Dispose();
        Next(NetworkEvent.Disconnect);

        _gate.Faults.NotReady = false;
        Connect();
        // Hanging up on his own side gives the same Disconnect event as being dropped by the gate.
        _link.Disconnect();
        Next(NetworkEvent.Disconnect);
    }

    [Fact]
    public void A_burst_arrives_whole()
    {
        _gate.Faults.Answers = 3000;
        Connect();
        GreetAndHearBack("all of it");
        // GreetAndHearBack has taken the first answer, so the loop starts at 1 and takes the other
        // 2999.
        for (int i = 1; i < 3000; i++)
            Next(NetworkEvent.Packet);
    }

    [Fact]
    public void Nobody_at_the_address_gives_a_failure()
    {
        // Bound, so that no other program gets the port, but not listening.
        using var deaf = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        deaf.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        _link.Connect("127.0.0.1", ((IPEndPoint)deaf.LocalEndPoint!).Port);
        Next(NetworkEvent.ConnectFailure);
        // An attempt that fails uses up a connection id as well.
        Assert.Equal(1u, _link.GetConnId());
    }

    [Fact]
    public void Hostile_bytes_end_in_a_dropped_link_at_worst()
    {
        // A fixed seed gives the same session and the same damage on each run, so a failure can be
        // repeated.
        var random = new Random(4);
        byte[] session = Session(random);
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        for (int round = 0; round < 60; round++)
        {
            _link.Connect("127.0.0.1", ((IPEndPoint)listener.LocalEndpoint).Port);
            using (TcpClient hostile = listener.AcceptTcpClient())
                hostile.Client.Send(Damage(session, random));
            // Damaged frames can still be read as packets, so whatever comes before the Disconnect
            // is handed back and not checked. Emptying the queue up to there also keeps one
            // round's events out of the next.
            while (_received.TryTake(out NetPacket? packet, Waiting.Limit) && packet.ev != NetworkEvent.Disconnect)
                _link.FreePacket(packet);
        }

        // Here lies the proof: after 60 damaged sessions the same link still connects to a proper
        // gate and talks to it.
        Connect();
        GreetAndHearBack("after all");
    }

    [Fact]
    public void What_is_sent_just_before_hanging_up_still_arrives()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();

        // On the network thread, so that none of its passes comes between the two calls.
        _link.EventCallBack = packet =>
        {
            if (packet.ev != NetworkEvent.Connected)
                return;
            _link.SendData([7], 0, 1);
            _link.Disconnect();
        };
        _link.Connect("127.0.0.1", ((IPEndPoint)listener.LocalEndpoint).Port);

        using TcpClient gate = listener.AcceptTcpClient();
        // ReadByte gives -1 when the stream ends without data, so a byte lost in hanging up fails
        // here instead of blocking.
        Assert.Equal(7, gate.GetStream().ReadByte());
    }

    /// <summary>
    /// Builds the bytes a gate would send after a connect: the key byte and key block first, then
    /// 50 frames, Lua and raw by turns, each with 0 to 599 random bytes. One encryptor writes all
    /// the frames in order.
    /// </summary>
    private static byte[] Session(Random random)
    {
        var encryptor = new PacketEncryptor();
        var frames = new ByteBuffer();
        frames.WriteByte((byte)Gate2CltProtocol.eInitKey);
        frames.WriteSpan(GateFrames.MakeKeyBlock(77, random, GateConstants.Default));
        for (int i = 0; i < 50; i++)
        {
            byte[] payload = new byte[random.Next(600)];
            random.NextBytes(payload);
            GateFrames.WriteGatePacket(frames, i % 2 == 0 ? Gate2CltProtocol.eLuaPacket : Gate2CltProtocol.eRawPacket, (byte)i, payload,
                encryptor);
        }

        return frames.Written.ToArray();
    }

    /// <summary>
    /// Keeps a beginning of 1 to Length - 1 bytes, turns it into pure noise about one time in four,
    /// then flips 0 to 7 bits. A draw of 3 for the bit, say, flips the one worth 8. The range makes
    /// a new array, so the session stays whole for the next round, and at least one byte is kept
    /// because the flips need an index.
    /// </summary>
    private static byte[] Damage(byte[] session, Random random)
    {
        byte[] damaged = session[..random.Next(1, session.Length)];
        if (random.Next(4) == 0)
            random.NextBytes(damaged);
        for (int flips = random.Next(8); flips > 0; flips--)
            damaged[random.Next(damaged.Length)] ^= (byte)(1 << random.Next(8));
        return damaged;
    }

    /// <summary>
    /// Leaves the queue just behind InitKey, so that the next event a test asks for is its own.
    /// </summary>
    private void Connect()
    {
        _link.Connect("127.0.0.1", _gate.Port);
        Next(NetworkEvent.Connected);
        Next(NetworkEvent.InitKey);
    }

    private void GreetAndHearBack(string name)
    {
        var message = new ByteBuffer(CallValues.Pack(7, new CallSignature("SI"), name, 5), takeOver: true);
        _link.SendMessage(message, Clt2GateProtocol.eLuaPacket);
        // EchoRules makes this text from the call's name and both arguments, so it shows that the
        // number 7 was resolved to Greet and that name and 5 came through.
        Assert.Equal($"Greet {name} 5", Next(NetworkEvent.Packet));
    }

    /// <summary>
    /// Serves both Lua and raw packets and overwrites ev, so that Next sees one kind of event for
    /// either.
    /// </summary>
    private void Payload(NetPacket packet)
    {
        packet.ev = NetworkEvent.Packet;
        _received.Add(packet);
    }

    /// <summary>
    /// Fails if nothing comes within the limit or if the next event is another one; it doesn't skip
    /// ahead to look for the expected one. Events without a buffer give an empty string, the others
    /// the one string argument of their call.
    /// </summary>
    private string Next(NetworkEvent expected)
    {
        Assert.True(_received.TryTake(out NetPacket? packet, Waiting.Limit), $"{expected} did not come");
        Assert.Equal(expected, packet.ev);
        if (packet.buffer is null)
            return "";
        var payload = new ByteBuffer();
        payload.Monopolize(packet.buffer, packet.len);
        // The call's number stands before its arguments and has to be read away before unpacking.
        payload.ReadUShort();
        string text = (string)CallValues.Unpack(payload, new CallSignature("S"))![0]!;
        // Only now, since the payload was reading from the packet's own buffer.
        _link.FreePacket(packet);
        return text;
    }

    private sealed class EchoRules : IGateRules
    {
        public void OnCall(GateClient client, string name, object?[] arguments) =>
            client.Call("Greeted", $"{name} {arguments[0]} {arguments[1]}");

        public void OnMessage(GateClient client, ByteBuffer message) { }

        public void OnClosed(GateClient client) { }
    }

    /// <summary>A clock that only the test turns.</summary>
    private sealed class ManualTime : TimeProvider
    {
        private long _seconds = 100;
        private int _reads;

        /// <summary>
        /// With one tick to the second, _seconds can serve as the timestamp as it stands.
        /// </summary>
        public override long TimestampFrequency => 1;

        /// <summary>Returns when the network thread, which looks twice in a pass, has made a whole pass at the new time.</summary>
        public void Advance(int seconds)
        {
            Interlocked.Add(ref _seconds, seconds);
            int before = Volatile.Read(ref _reads);
            // Four reads are needed, not two. If the thread was in the middle of a pass, the first
            // read ends that pass, the second and third make a whole one, and the fourth shows
            // that the whole one is over.
            Waiting.Until(() => Volatile.Read(ref _reads) - before > 3);
        }

        public override long GetTimestamp()
        {
            // Counted before the time is read, so a read that Advance counts has surely seen the
            // new time.
            Interlocked.Increment(ref _reads);
            return Interlocked.Read(ref _seconds);
        }
    }
}
