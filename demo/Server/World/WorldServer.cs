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
    private readonly WorldGate _gate;
    private readonly Thread _thread;
    private volatile bool _stopped;

    /// <param name="clock">Seconds from any moment on; the wall clock if null. Read on the world's thread.</param>
    public WorldServer(GameData data, Func<double>? clock = null, Random? dice = null)
    {
        World = new GameWorld(data, dice ?? new Random());
        _gate = new WorldGate(World, () => _wake.Set());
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
        World.Post(task.RunSynchronously);
        _wake.Set();
        return task;
    }

    public Task InWorld(Action<GameWorld> work) => InWorld(world =>
    {
        work(world);
        return true;
    });

    public void OnCall(GateClient client, string name, object?[] arguments) => _gate.OnCall(client, name, arguments);

    public void OnMessage(GateClient client, ByteBuffer message) => _gate.OnMessage(client, message);

    public void OnClosed(GateClient client) => _gate.OnClosed(client);

    public void Dispose()
    {
        _stopped = true;
        _wake.Set();
        _thread.Join();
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
}
