/*
 * Runs a gate and a world on real sockets and lets several client links meet there. Link makes the
 * connection and goes through the whole entry in its constructor, so a test begins with heroes
 * already in the scene. The connection's callbacks put everything that arrives into one queue. The
 * Next methods take from it until the wanted thing comes and drop what they pass, so a test must
 * ask in the order in which things arrive.
 */
using System.Collections.Concurrent;
using Corelay.Demo.Server;
using Corelay.Formats;

namespace Demo.Tests.Server.World;

/// <summary>The client's own link against the world behind its gate, over real sockets.</summary>
[Collection("Runtime")]
public sealed class WorldServerTests : IDisposable
{
    private static readonly GameData s_data = new(path => TestContent.OfDemo(path)!);

    /// <summary>
    /// Rows of the call table; Find uses cell 1 as the number, cell 2 as the name and cell 3 as the
    /// signature.
    /// </summary>
    private static readonly string[][] s_calls =
        [.. File.ReadLines(Path.Combine(Repository.DemoContent, "configs", "calls.csv")).Select(line => line.Split(','))];

    private readonly TestRun _run = new();
    private readonly WorldServer _world = new(s_data);
    private readonly GateServer _gate;

    /// <summary>
    /// Made here because a field initializer can't refer to _world.
    /// </summary>
    public WorldServerTests() => _gate = new GateServer(s_data.Calls, _world);

    /// <summary>
    /// The gate goes before the world it passes calls to.
    /// </summary>
    public void Dispose()
    {
        _gate.Dispose();
        _world.Dispose();
        _run.Dispose();
    }

    [Fact]
    public async Task Two_links_meet_and_a_second_login_is_told_to_the_first_before_it_ends()
    {
        // Must be set before the first link enters, since it decides where new players begin; both
        // then stand in sight of each other.
        await _world.InWorld(world => world.Players.FirstStation = "3");
        using Link ann = new(_gate, "Ann"), bob = new(_gate, "Bob");
        // Bob learns Ann's actor id from her description, as the later messages carry only the id.
        uint annsId = bob.Next<S2C.PlayerExtDesc>(player => player.Name == "Ann").ActorId;
        ann.Connection.Send(new C2S.MoveBegin(4500, 1100, 4500, 1300, SceneMemId: 1));
        Assert.Equal(1300u, bob.Next<S2C.MoveBegin>(move => move.ActorId == annsId).EndY);
        ann.Call("Chat", "你好", "voice-1", 3);
        // Numbers in calls come back as double, so the 3 that was sent is expected as 3.0. The
        // speaker's id and name are put in front.
        Assert.Equal([(double)annsId, "Ann", "你好", "voice-1", 3.0], bob.Next("Said"));

        using var again = new Link(_gate, "Ann");
        // The order is part of the test: were the disconnect first, this wait would swallow it and
        // the next one would run out of time.
        ann.Next("Replaced");
        ann.Next(NetworkEvent.Disconnect);
        bob.Next<S2C.DestroyFollower>(gone => gone.ActorId == annsId);
    }

    private sealed class Link : IDisposable
    {
        private readonly BlockingCollection<(NetworkEvent Event, bool IsCall, byte[] Bytes)> _received = [];

        public Link(GateServer gate, string name)
        {
            // The callbacks are set before Connect, so no early event is lost. The ranges copy the
            // bytes out of the connection's buffer.
            Connection = new GameConnection(TimeProvider.System)
            {
                EventCallBack = packet => _received.Add((packet.ev, false, [])),
                LuaPacketCallBack = packet => _received.Add((NetworkEvent.Packet, true, packet.buffer![..packet.len])),
                RawPacketCallBack = packet => _received.Add((NetworkEvent.Packet, false, packet.buffer![..packet.len])),
            };
            Connection.Connect("127.0.0.1", gate.Port);
            Next(NetworkEvent.InitKey);
            Call("Enter", s_data.Calls.PackKey, s_data.Calls.UnpackKey, name);
            Call("Play");
            Next("LoadScene");
            Call("SceneLoaded");
        }

        public GameConnection Connection { get; }

        public void Call(string name, params object?[] arguments)
        {
            (ushort number, CallSignature signature) = Find(name);
            Connection.SendMessage(new ByteBuffer(CallValues.Pack(number, signature, arguments), takeOver: true),
                Clt2GateProtocol.eLuaPacket);
        }

        public void Next(NetworkEvent wanted) => Arrivals().First(arrival => arrival.Event == wanted);

        /// <summary>
        /// The predicate reads the number off the front, so the buffer that First returns stands
        /// just where Unpack has to begin.
        /// </summary>
        public object?[] Next(string call)
        {
            (ushort number, CallSignature signature) = Find(call);
            return CallValues.Unpack(Packets(calls: true).First(packet => packet.ReadUShort() == number), signature)!;
        }

        public T Next<T>(Predicate<T> wanted)
            where T : struct, IMessage<T>
        {
            T message = default;
            // TryRead overwrites the message with each packet; First stops at the match, so the
            // matching one is left in it.
            _ = Packets(calls: false).First(packet => packet.TryRead(out message) && wanted(message));
            return message;
        }

        public void Dispose() => Connection.Dispose();

        /// <summary>
        /// Single throws for a name that is missing or listed twice.
        /// </summary>
        private static (ushort Number, CallSignature Signature) Find(string name) =>
            s_calls.Where(row => row[2] == name).Select(row => ((ushort)Cells.Number(row[1]), new CallSignature(row[3]))).Single();

        private IEnumerable<ByteBuffer> Packets(bool calls) =>
            Arrivals().Where(arrival => arrival.IsCall == calls).Select(arrival => new ByteBuffer(arrival.Bytes, takeOver: true));

        /// <summary>
        /// One time limit holds for the whole search, not for each arrival; when it runs out, Take
        /// throws.
        /// </summary>
        private IEnumerable<(NetworkEvent Event, bool IsCall, byte[] Bytes)> Arrivals()
        {
            // The neighbours never stop walking, so silence is no sign that the wanted thing won't come.
            using var patience = new CancellationTokenSource(Waiting.Limit);
            while (true)
                yield return _received.Take(patience.Token);
        }
    }
}
