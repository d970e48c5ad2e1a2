using System.Diagnostics;

namespace Corelay.Bench;

/// <summary>
/// Two ways of doing the same work, run in turns. The work comes in parts, and the best time of each part counts: other
/// programs on the machine hardly ever disturb the same short part in every round.
/// </summary>
internal static class Duel
{
    private const int Rounds = 15;

    public static void Run(string ours, IReadOnlyList<Action> ourParts, string theirs, IReadOnlyList<Action> theirParts, double goal)
    {
        var result = new Result(ourParts);
        var theirResult = new Result(theirParts);
        for (int round = 0; round < Rounds; round++)
        {
            result.RunOnce();
            theirResult.RunOnce();
        }

        result.Print(ours);
        theirResult.Print(theirs);
        double ratio = theirResult.Milliseconds / result.Milliseconds;
        Console.WriteLine($"{ratio:0.0} times faster; the goal is {goal:0.#}: {(ratio >= goal ? "reached" : "MISSED")}");
    }

    private sealed class Result(IReadOnlyList<Action> parts)
    {
        private readonly double[] _best = [.. parts.Select(_ => double.MaxValue)];
        private long _allocated;

        public double Milliseconds => _best.Sum();

        public void RunOnce()
        {
            GC.Collect();
            long allocatedBefore = GC.GetTotalAllocatedBytes(true);
            for (int i = 0; i < parts.Count; i++)
            {
                long start = Stopwatch.GetTimestamp();
                parts[i]();
                _best[i] = Math.Min(_best[i], Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
            _allocated = GC.GetTotalAllocatedBytes(true) - allocatedBefore;
        }

        public void Print(string name) => Console.WriteLine($"{name,-24}{Milliseconds,10:0.00} ms{_allocated / 1024.0,12:0} KB allocated");
    }
}
