using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Queues what the gate's sockets bring for a world's next tick.</summary>
/// <param name="posted">Called on the socket's thread after each.</param>
public sealed class WorldGate(GameWorld world, Action? posted = null) : IGateRules
{
    public void OnCall(GateClient client, string name, object?[] arguments)
    {
        ToServer call = CallRecords.Read(name, arguments);
        if (call is ToServer.Enter enter)
            client.Player = enter.Name;
        Post(() => world.Players.Receive(new Link(client), call));
    }

    public void OnMessage(GateClient client, ByteBuffer message) => Post(() => world.Players.Receive(new Link(client), message));

    public void OnClosed(GateClient client) => Post(() => world.Players.Drop(new Link(client)));

    private void Post(Action work)
    {
        world.Post(work);
        posted?.Invoke();
    }

    /// <summary>Two links to the same client are equal.</summary>
    private sealed record Link(GateClient Client) : IPlayerLink
    {
        public void Send(ReadOnlySpan<byte> message) => Client.SendMessage(message.ToArray());

        public void Call(ToClient call)
        {
            (string name, object?[] arguments) = CallRecords.Write(call);
            Client.Call(name, arguments);
        }

        public void Close() => Client.Close();
    }
}
