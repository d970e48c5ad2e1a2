/*
 * Checks how NetworkManager queues packets and network events and hands them on when processs is
 * called, which stands for one frame. Receive puts small packets into the static queue; Handle,
 * registered for one message id, notes each value it has dealt with and lets special values throw,
 * take time or pause the dispatch. The time budget reads a clock that only Handle moves, so no
 * result depends on the machine's speed.
 */
using Corelay.Formats;

namespace Client.Tests.Net;

[Collection("Runtime")]
public sealed class DispatchTests : IDisposable
{
    private const byte Message = 250;

    private readonly TestRun _run = new();
    private readonly NetworkManager _manager = new();
    private readonly List<byte> _handled = [];
    private readonly MessageHandle _handler;
    private double _milliseconds;

    public DispatchTests()
    {
        // A new connection has id 0, the same as a NetPacket without a connId, so the packets of
        // Receive belong to it.
        GameConnection.Instance = new GameConnection();
        _run.Runtime.Clock.BudgetClock = () => _milliseconds;
        // The delegate is kept so that Dispose can unregister the very one that was registered.
        _handler = Handle;
        MessageDispatcher.CltLogicDispatcher.RegisterHandler(Message, _handler);
    }

    public void Dispose()
    {
        MessageDispatcher.CltLogicDispatcher.UnregisterHandler(Message, _handler);
        _run.Dispose();
    }

    [Fact]
    public void A_paused_dispatch_keeps_everything_in_order()
    {
        NetworkManager.Dispatch(false);
        Receive(1, 2, 3);
        _manager.processs();
        Assert.Empty(_handled);

        NetworkManager.Dispatch(true);
        _manager.processs();
        Assert.Equal([1, 2, 3], _handled);
    }

    /// <summary>
    /// Two ways to drain the queue must both obey the pause: with 0 the time budget rules, with 1
    /// the three waiting packets exceed the count.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_handler_that_pauses_the_dispatch_stops_the_packets_behind_it(int maxPacketCount)
    {
        NetworkManager.MaxPacketCount = maxPacketCount;
        Receive(1, 88, 2);
        _manager.processs();
        // The pausing packet itself is still finished; only what follows it waits.
        Assert.Equal([1, 88], _handled);

        NetworkManager.Dispatch(true);
        _manager.processs();
        Assert.Equal([1, 88, 2], _handled);
    }

    [Fact]
    public void A_bad_packet_ends_the_frame_but_costs_only_itself_and_an_old_connection_counts_for_nothing()
    {
        Receive(1, 66, 2);
        // Connection 7 is not the current one, so its value 9 must not reach the handler.
        NetworkManager.AddRawNetPacket(new NetPacket { connId = 7, buffer = [Message, 9], len = 2 });
        Receive(3);
        _manager.processs();
        // The exception does not leave processs; it ends this frame's work, and the next call goes
        // on with 2.
        Assert.Equal([1], _handled);
        _manager.processs();
        Assert.Equal([1, 2, 3], _handled);
    }

    /// <summary>
    /// The first packet uses 40 ms of a budget of 1, so normally it is the only one in its frame.
    /// Four waiting packets are more than a limit of 3, and then all are handled despite the time;
    /// a limit of 4 is not exceeded, and 0 sets none.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(4, 1)]
    [InlineData(3, 4)]
    public void A_long_backlog_is_worked_off_whatever_it_takes(int maxPacketCount, int handledInOneFrame)
    {
        NetworkManager.MaxProcessTime = 1;
        NetworkManager.MaxPacketCount = maxPacketCount;
        Receive(77, 2, 3, 4);
        _manager.processs();
        Assert.Equal(handledInOneFrame, _handled.Count);
    }

    /// <summary>
    /// Either bound is enough: 20,000 packets of 2 bytes, or 256 of 32 KiB, together 8 MiB. The
    /// check before each packet shows that only the last one fills the queue.
    /// </summary>
    [Theory]
    [InlineData(20_000, 2)]
    [InlineData(256, 32_768)]
    public void The_queue_is_full_by_packets_or_by_bytes_until_it_is_worked_off(int packets, int length)
    {
        for (int i = 0; i < packets; i++)
        {
            Assert.False(NetworkManager.IsQueueFull());
            NetworkManager.AddRawNetPacket(new NetPacket { buffer = new byte[length], len = length });
        }
        Assert.True(NetworkManager.IsQueueFull());
        _manager.processs();
        Assert.False(NetworkManager.IsQueueFull());
    }

    [Fact]
    public void The_end_of_the_link_drops_what_waits_behind_it()
    {
        Receive(1);
        NetworkManager.AddNetEvent(new NetPacket { ev = NetworkEvent.Disconnect });
        Receive(2);
        _manager.processs();
        // A second call shows that 2 is dropped and not merely put off to the next frame.
        _manager.processs();
        Assert.Equal([1], _handled);
    }

    [Fact]
    public void Managers_change_over_when_the_end_of_their_link_was_never_heard_of()
    {
        // The list is static and outlives a test, so it starts empty here.
        Command.Heard.Clear();
        AppFacade.Instance.RegisterCommand(NotiConst.INIT_MANAGERS, typeof(Command));
        AppFacade.Instance.RegisterCommand(NotiConst.UNINIT_MANAGERS, typeof(Command));
        NetworkManager.AddNetEvent(new NetPacket { ev = NetworkEvent.Connected, connId = 0 });
        _manager.processs();

        // Every attempt is a new connection.
        using GameConnection link = GameConnection.Instance;
        link.Connect("", 0);
        // The event below must carry the id of the current connection, so the test waits until
        // that is 1.
        Waiting.Until(() => link.GetConnId() == 1);
        NetworkManager.AddNetEvent(new NetPacket { ev = NetworkEvent.Connected, connId = 1 });
        _manager.processs();

        // No Disconnect was queued, yet the new link first takes down the managers of the old one
        // and then sets up its own.
        Assert.Equal([NotiConst.INIT_MANAGERS, NotiConst.UNINIT_MANAGERS, NotiConst.INIT_MANAGERS], Command.Heard);
    }

    private static void Receive(params byte[] values)
    {
        // The third byte lies beyond len and is not part of the message.
        foreach (byte value in values)
            NetworkManager.AddRawNetPacket(new NetPacket { buffer = [Message, value, 0], len = 2 });
    }

    private void Handle(ByteBuffer buffer)
    {
        byte value = buffer.ReadByte();
        // Thrown before the value is noted, so 66 never shows up among the handled ones.
        if (value == 66)
            throw new InvalidDataException("on purpose");
        if (value == 77)
            _milliseconds += 40;
        if (value == 88)
            NetworkManager.Dispatch(false);
        _handled.Add(value);
    }

    private sealed class Command : ControllerCommand
    {
        /// <summary>
        /// Static because the facade is given only the type, so the test has no instance to ask.
        /// </summary>
        public static List<string> Heard { get; } = [];

        public override void Execute(IMessage message) => Heard.Add(message.Name);
    }
}
