using System.Diagnostics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Puts a world behind a gate: the sockets' threads queue what comes, and one thread of its own ticks.</summary>
public sealed class WorldServer : IGateRules, IDisposable
{
    private const int MillisecondsBetweenTicks = 10;

    // After the machine has slept, the world doesn't catch up.
    private const double LongestTick = 5;

    private readonly AutoResetEvent _wake = new(false);
    private readonly Thread _thread;
    private volatile bool _stopped;

    /// <param name="clock">Seconds from any moment on; the wall clock if null. Read on the world's thread.</param>
    public WorldServer(GameData data, Func<double>? clock = null, Random? dice = null)
    {
        World = new GameWorld(data, dice ?? new Random());
        long start = Stopwatch.GetTimestamp();
        _thread =
            new Thread(() => Run(clock ?? (() => Stopwatch.GetElapsedTime(start).TotalSeconds))) { IsBackground = true, Name = "World" };
        _thread.Start();
    }

    private GameWorld World { get; }

    /// <summary>Looks at the world or changes it from another thread, between two ticks.</summary>
    public Task<T> InWorld<T>(Func<GameWorld, T> work)
    {
        var task = new Task<T>(() => work(World), TaskCreationOptions.RunContinuationsAsynchronously);
        Post(task.RunSynchronously);
        return task;
    }

    public Task InWorld(Action<GameWorld> work) => InWorld(world =>
    {
        work(world);
        return true;
    });

    public void OnCall(GateClient client, string name, object?[] arguments)
    {
        ToServer call = CallRecords.Read(name, arguments);
        if (call is ToServer.Enter enter)
            client.Player = enter.Name;
        Post(() => World.Players.Receive(new Link(client), call));
    }

    public void OnMessage(GateClient client, ByteBuffer message) => Post(() => World.Players.Receive(new Link(client), message));

    public void OnClosed(GateClient client) => Post(() => World.Players.Drop(new Link(client)));

    public void Dispose()
    {
        _stopped = true;
        _wake.Set();
        _thread.Join();
    }

    private void Post(Action work)
    {
        World.Post(work);
        _wake.Set();
    }

    private void Run(Func<double> clock)
    {
        for (double before = clock(); !_stopped; _wake.WaitOne(MillisecondsBetweenTicks))
        {
            double now = clock();
            World.Tick(Math.Clamp(now - before, 0, LongestTick));
            before = now;
        }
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
