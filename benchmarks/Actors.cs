/*
 * Times the frames of a fight that runs without a window against a bare loop of matrix products,
 * one for each bone. After a warm-up, four single events are recorded as worst frames; then crowds
 * of 200, of 800 and of 800 with 160 in view take turns. One game and one fight serve all of it,
 * so what a step changes stays for the next, and each measurement gathers its own crowd first. The
 * events are printed last, since they are shown beside the usual frame.
 */
using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using Corelay.TestSupport;
using Engine;

namespace Corelay.Bench;

/// <summary>The frames of the crowded fight without a window: all of our own code, up to the finished draw lists.</summary>
[Benchmark("actors", "our own code in a fight of 200 actors, beside one matrix product for each bone; how it grows; the worst frames")]
internal static class Actors
{
    private const int Rounds = 20, FramesPerTurn = 5, ProductsPerTurn = 200, Portraits = 50;

    /// <summary>The crowds take turns too, but a change takes seconds.</summary>
    private const int RoundsOfCrowds = 3;

    /// <summary>Until the hot code has been compiled again, optimised.</summary>
    private const double SecondsOfWarmUp = 2;

    public static void Run()
    {
        using var game = new PackedDemo(withWindow: false);
        // Strikes stay off until the second event below turns them on, and on for the crowds after
        // it.
        var fight = new CrowdedFight(game) { Strikes = false };
        fight.Gather(150, inView: 150);
        WarmUp(game);
        // The entries are built in this order, each on the state that the one before left: 150
        // actors become 200, then they strike, then the hero moves. BorrowModels has loaded its
        // models before the last entry is built, so only giving them back belongs to the event.
        WorstFrames[] worst =
        [
            new(game, "50 arrivals at once", () => fight.Bring(50, areInView: true)),
            new(game, "the first skills", () => fight.Strikes = true),
            new(game, "crossing into new tiles", () => fight.PlaceHero(new Vector2(15, 31))),
            new(game, $"{Portraits} portraits' models given back", BorrowModels(game)),
        ];
        // The third event moved the hero, so he returns before the crowds are measured.
        fight.PlaceHero(CrowdedFight.HeroPlace);
        WarmUp(game);

        // Counts the bones once, with the 200 actors here now. That is why only the ratio of the
        // usual crowd is used below.
        var products = new BoneProducts();
        (Paired Usual, Paired Many, Paired Unseen)[] rounds =
            [.. Enumerable.Range(0, RoundsOfCrowds).Select(_ => (Measure(200, 200), Measure(800, 800), Measure(800, 160)))];
        // The last round ended with 800 actors.
        fight.Gather(200, inView: 200);
        double median = new WorstFrames(game, "the fight", static () => { }).Median;
        double frame = Paired.Median(rounds.Select(r => r.Usual.Ours)), ratio = Paired.Median(rounds.Select(r => r.Usual.Ratio));
        Console.WriteLine($"a frame of 200 actors          {frame,6:0.000} ms");
        Console.WriteLine($"products of their {products.Count,4} bones   {Paired.Median(rounds.Select(r => r.Usual.Theirs)),6:0.000} ms");
        // The ratio is theirs to ours, so it is turned over: 0.02 prints as 50 times.
        Console.WriteLine($"the frame costs                {1 / ratio,6:0.0} times the products (goal 50)");
        Console.WriteLine($"800 actors cost                {Growth(r => r.Many),6:0.00} times 200 (goal 4.5)");
        Console.WriteLine($"800, a fifth of them in view   {Growth(r => r.Unseen),6:0.00} times 200 (goal 1.5)");
        Console.WriteLine($"the median frame, with pauses  {median,6:0.000} ms");
        foreach (WorstFrames frames in worst)
            frames.Print(median, frame);
        Comparison.PrintRatio(ratio);

        Paired Measure(int actors, int inView)
        {
            // Outside the timed calls, so gathering the crowd costs neither side anything.
            fight.Gather(actors, inView);
            return Paired.Measure(
                Rounds, () => ProcessorTime.OfFrames(game, FramesPerTurn), () => ProcessorTime.Of(products.Multiply, ProductsPerTurn));
        }

        // Divides within a round before it takes the median, so a slow spell that covers a whole
        // round mostly cancels out.
        double Growth(Func<(Paired Usual, Paired Many, Paired Unseen), Paired> crowd) =>
            Paired.Median(rounds.Select(round => crowd(round).Ours / round.Usual.Ours));
    }

    private static void WarmUp(PackedDemo game)
    {
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < SecondsOfWarmUp;)
            ProcessorTime.OfFrames(game, 1);
    }

    /// <summary>The fight has no portraits, whose models go back within a budget of their own. The answer hands them all in.</summary>
    private static Action BorrowModels(PackedDemo game)
    {
        const CommonModelType Kind = CommonModelType.Monster;
        ushort id = (ushort)ActorMgr.GetMonster(CrowdedFight.SmallToad)!.modelId;
        List<SceneObject?> models = [];
        for (int i = 0; i < Portraits; i++)
        {
            ActorMgr.Instance.LoadCommonModel(Kind, id, model =>
            {
                models.Add(model);
                return true;
            });
        }
        // Runs the game until each callback has come; otherwise the answer could hand in only part
        // of the models.
        game.Until(() => models.Count == Portraits);
        return () => models.ForEach(model => ActorMgr.Instance.CacheDestoryModel(model, null, null, null, null, (int)Kind, id, -1, -1));
    }

    /// <summary>A plain loop over as many matrices as the actors have bones just now.</summary>
    private sealed class BoneProducts
    {
        private readonly Matrix4x4[] _local;
        private readonly Matrix4x4[] _world;
        private readonly int[] _parents;

        public BoneProducts()
        {
            // Renderers can share bones, and each bone may count only once.
            List<Transform> bones = [.. ActorMgr.Root.GetComponentsInChildren<SkinnedRenderer>()
                .SelectMany(renderer => renderer.Bones).OfType<Transform>().Distinct()];
            _local = [.. bones.Select(bone => Matrix4x4.CreateFromQuaternion(bone.LocalRotation))];
            // World matrices stand one place further on than their bones. A parent at index 4
            // gives 5; one outside the list gives -1 + 1 = 0, the identity that Multiply never
            // overwrites.
            _parents = [.. bones.Select(bone => bones.IndexOf(bone.Parent!) + 1)];
            _world = [.. Enumerable.Repeat(Matrix4x4.Identity, bones.Count + 1)];
        }

        public int Count => _local.Length;

        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        public void Multiply()
        {
            for (int i = 0; i < _local.Length; i++)
                _world[i + 1] = _local[i] * _world[_parents[i]];
        }
    }
}
