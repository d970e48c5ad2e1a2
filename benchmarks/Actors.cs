using System.Numerics;
using Corelay.TestSupport;
using Engine;

namespace Corelay.Bench;

/// <summary>The frames of the crowded fight without a window: all of our own code up to the finished draw lists.</summary>
[Benchmark("actors", "our own code in a fight of 200 actors, beside one matrix product for each bone; how it grows; the worst frame")]
internal static class Actors
{
    private const int Rounds = 30, FramesPerTurn = 10, ProductsPerTurn = 100;

    public static void Run()
    {
        using var game = new DemoGame(withWindow: false);
        var fight = new CrowdedFight(game);
        int n = int.Parse(Environment.GetEnvironmentVariable("SP") ?? "200"), v = int.Parse(Environment.GetEnvironmentVariable("SV") ?? $"{n}");
        fight.Gather(n, inView: v);
        ProcessorTime.OfFrames(game, 1000);
        var products = new BoneProducts();
        Paired usual = Paired.Measure(Rounds, () => ProcessorTime.OfFrames(game, FramesPerTurn),
            () => ProcessorTime.Of(products.Multiply, ProductsPerTurn));
        Console.WriteLine($"{usual} {products.Count} bones {1 / usual.Ratio}");
        long sum = 0; int zero = 0;
        for (int i = 0; i < 300; i++) { game.Serve(); long a = GC.GetAllocatedBytesForCurrentThread(); game.Frame(); a = GC.GetAllocatedBytesForCurrentThread() - a; sum += a; zero += a == 0 ? 1 : 0; }
        Console.WriteLine($"{sum / 300} B a frame, {zero} clean");
        if (Environment.GetEnvironmentVariable("SP") is null) return;
        Console.WriteLine($"PID {Environment.ProcessId}");
        var w = System.Diagnostics.Stopwatch.StartNew();
        while (w.Elapsed.TotalSeconds < 5) ProcessorTime.OfFrames(game, 10);
    }

    /// <summary>A plain loop over as many matrices as the actors have bones just now.</summary>
    private sealed class BoneProducts
    {
        private readonly Matrix4x4[] _local;
        private readonly Matrix4x4[] _world;
        private readonly int[] _parents;

        public BoneProducts()
        {
            List<Transform> bones = [.. ActorMgr.Root.GetComponentsInChildren<SkinnedRenderer>()
                .SelectMany(renderer => renderer.Bones).OfType<Transform>().Distinct()];
            _local = [.. bones.Select(bone => Matrix4x4.CreateFromQuaternion(bone.LocalRotation))];
            _parents = [.. bones.Select(bone => bones.IndexOf(bone.Parent!) + 1)];
            _world = [.. Enumerable.Repeat(Matrix4x4.Identity, bones.Count + 1)];
        }

        public int Count => _local.Length;

        public void Multiply()
        {
            for (int i = 0; i < _local.Length; i++)
                _world[i + 1] = _local[i] * _world[_parents[i]];
        }
    }
}
